#include "host/ChatServer.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <fstream>
#include <ranges>
#include <span>
#include <string_view>
#include <utility>

#include "Classes/Base/Chat.h"

namespace voice = Halvorn::voice;
using namespace std::chrono_literals;

namespace {

// --- The protocol of the SDK: see also Classes/Base/Chat.cpp ---

enum Type : uint32_t { Account = 1, Channel = 6, Voice = 9 };

// Commands of the game, and reports of the SDK.
enum Command : uint32_t {
  LoggedIn = 69633,
  LogIn = 69634,

  SendText = 90114,
  SendVoice = 90115,
  MessageReceived = 90116,
  RequestHistory = 90117,
  HistoryReceived = 90118,

  StartRecording = 102400,
  StopRecording = 102401,
  Uploaded = 102402,
  StartPlaying = 102403,
  PlayingEnded = 102404
};

// Fields of a message, as the distance of their tags from the first one.
enum MessageField : uint32_t {
  SenderId = 0,
  Text = 1,
  SenderName = 2,
  Extra = 3,
  Kind = 5,
  ChannelId = 6,
  Milliseconds = 8,
  File = 9
};

constexpr const char* kRecordingUrl = "http://127.0.0.1/voice/1.amr";

// --- Senders ---

struct Bot {
  const char* name;
  uint32_t vipLevel;
};
constexpr std::array kBots = {Bot{"云边鹤影", 2},  Bot{"卖刀不卖鞘", 3}, Bot{"青衫客", 4}, Bot{"晚晴未晚", 5},
                              Bot{"醉卧沙场", 12}, Bot{"铁匠老王", 0},   Bot{"江南雨", 1}};
constexpr size_t kBotWithHighestVip = 4;  // index

// The chat's ids for the senders. The bots follow the player.
constexpr uint32_t kPlayerId = 1;
constexpr uint32_t botId(size_t bot) { return kPlayerId + 1 + static_cast<uint32_t>(bot); }
const Bot& findBot(uint32_t senderId) { return kBots.at(senderId - botId(0)); }

// --- What bots say ---

constexpr std::array kWorldTexts = {"有人一起打首领吗？",
                                    "刚出了一把紫剑，手都在抖。",
                                    "落霞镇的桂花酿涨价了。",
                                    "帮派招人，十八级以上，来者不拒。",
                                    "今天的签到别忘了领。",
                                    "请问元神要练到几级才值得？",
                                    "擂台第一那位，求放过。",
                                    "收寒铁砂，价格好说。",
                                    "刚入江湖，请各位前辈多多关照。",
                                    "昨晚护送又被劫了，气煞我也。",
                                    "心魔第三关怎么过？",
                                    "多带两瓶金疮药，慢慢磨。"};
constexpr std::array kGuildTexts = {"今天谁还没来聚义？帮主要点名了。", "护送的兄弟回来了没有？",
                                    "帮派首领还差一口气，快来补刀！",   "贡献攒够了，终于换到那把刀。",
                                    "新来的兄弟，有事尽管问。",         "后山的草药熟了，谁有空去采？",
                                    "帮派又升了一级，今晚喝两杯！",     "明天一起练功，别迟到。",
                                    "多谢昨天帮我护送的几位。",         "资金还差一点就能修营地了。"};

// The game makes the id of a channel from the server's host and port. The id of a guild's channel ends with the guild's
// number: host_port_107.
bool isGuildChannel(const std::string& channelId) {
  constexpr int kUnderscores = 2;
  return std::ranges::count(channelId, '_') >= kUnderscores;
}

std::span<const char* const> botTexts(const std::string& channelId) {
  if (isGuildChannel(channelId)) return kGuildTexts;
  return kWorldTexts;
}

}  // namespace

// --- Start and end ---

ChatServer::ChatServer(std::filesystem::path file) : file_(std::move(file)) {
  try {
    std::ifstream saved(file_);
    if (saved) nlohmann::json::parse(saved).get_to(savedMessages_);
  } catch (const nlohmann::json::exception&) {
    savedMessages_.clear();  // the file is damaged
  }
  thread_ = std::thread([this] { runThread(); });
}

ChatServer::~ChatServer() {
  {
    const std::lock_guard lock(mutex_);
    isEnding_ = true;
  }
  tasksChanged_.notify_one();
  thread_.join();
}

void ChatServer::start(const std::string&, const std::string&) {}

// --- Tasks ---

void ChatServer::runLater(std::chrono::milliseconds delay, std::function<void()> task) {
  tasks_.emplace(Clock::now() + delay, std::move(task));
  tasksChanged_.notify_one();
}

// Runs each task when it is due. The mutex is locked meanwhile.
void ChatServer::runThread() {
  std::unique_lock lock(mutex_);
  while (!isEnding_) {
    if (tasks_.empty()) {
      tasksChanged_.wait(lock);
      continue;
    }
    const Clock::time_point dueTime = tasks_.begin()->first;
    if (dueTime > Clock::now()) {
      tasksChanged_.wait_until(lock, dueTime);
      continue;
    }
    const std::function<void()> task = std::move(tasks_.extract(tasks_.begin()).mapped());
    task();
  }
}

// --- Commands of the game ---

void ChatServer::send(uint32_t type, uint32_t command, const voice::Parameters& parameters) {
  const std::lock_guard lock(mutex_);
  if (type == Account && command == LogIn) logIn(parameters);
  if (type == Channel && command == RequestHistory) requestHistory(parameters);
  if (type == Channel && command == SendText) {
    receiveMessage({.channelId = voice::text(parameters, 2),
                    .text = voice::text(parameters, 1),
                    .extra = voice::text(parameters, 3)});
  }
  if (type == Channel && command == SendVoice) {
    receiveMessage({.channelId = voice::text(parameters, 3),
                    .text = voice::text(parameters, 1),
                    .milliseconds = voice::number(parameters, 2),
                    .extra = voice::text(parameters, 5)});
  }
  if (type == Voice && command == StartRecording) recordingBegin_ = Clock::now();
  if (type == Voice && command == StopRecording) stopRecording();
  if (type == Voice && command == StartPlaying) {
    // The game doesn't use the values of this report.
    runLater(2s, [] { voice::report(Voice, PlayingEnded, {{1, 0u}, {2, std::string("end")}}); });
  }
}

void ChatServer::logIn(const voice::Parameters& parameters) {
  constexpr uint32_t kPlayerTag = 1;
  constexpr uint32_t kChannelTag = 3;
  constexpr uint32_t kSenderIdTag = 5;  // in the report

  const auto player = nlohmann::json::parse(voice::text(parameters, kPlayerTag), nullptr, false);
  const std::string roleId = player.is_object() ? player.value("uid", "") : "";
  const bool isOtherPlayer = roleId != roleId_;
  roleId_ = roleId;
  if (isOtherPlayer) channels_.clear();  // they have the messages of the former player

  runLater(50ms, [] { voice::report(Account, LoggedIn, {{kSenderIdTag, kPlayerId}}); });
  for (const voice::Parameter& parameter : parameters) {
    const auto* channelId = std::get_if<std::string>(&parameter.value);
    if (parameter.tag == kChannelTag && channelId) openChannel(*channelId);
  }
}

// Fills a new channel with old messages, and lets bots talk there.
void ChatServer::openChannel(const std::string& channelId) {
  constexpr uint32_t kOldMessages = 100;
  std::vector<Message>& messages = channels_[channelId];
  if (!messages.empty()) return;

  for (uint32_t index = 1; index <= kOldMessages; ++index) {
    messages.push_back(oldBotMessage(index, channelId));
  }
  for (const SavedMessage& message : savedMessages_[roleId_]) {
    if (message.channelId == channelId) addPlayerMessage(message);
  }

  const bool isWithoutBots = channelsWithBots_.insert(channelId).second;
  if (isWithoutBots) runLater(8s, [this, channelId] { sendBotMessagesForever(channelId); });
}

// Reports the end of the upload.
void ChatServer::stopRecording() {
  const auto duration = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - recordingBegin_);
  runLater(400ms, [milliseconds = static_cast<uint32_t>(duration.count())] {
    voice::report(Voice, Uploaded, {{1, milliseconds}, {2, std::string(kRecordingUrl)}});
  });
}

// --- Messages of the player ---

// Adds the message to its channel, saves it, and lets a bot answer.
void ChatServer::receiveMessage(const SavedMessage& message) {
  addPlayerMessage(message);
  savedMessages_[roleId_].push_back(message);
  std::ofstream(file_) << nlohmann::json(savedMessages_);
  runLater(1500ms, [this, channelId = message.channelId] { sendBotMessage(channelId); });
}

void ChatServer::addPlayerMessage(const SavedMessage& message) {
  std::vector<Message>& messages = channels_[message.channelId];
  messages.push_back({.index = nextIndex(messages),
                      .senderId = kPlayerId,
                      .text = message.text,
                      .milliseconds = message.milliseconds,
                      .extra = message.extra});
}

uint32_t ChatServer::nextIndex(const std::vector<Message>& messages) {
  return messages.empty() ? 1 : messages.back().index + 1;
}

// --- Messages of the bots ---

// Returns a bot's message from the time before the program was started. Of twenty messages, one is a recording, and one
// has a special text, for which the game shows a sentence or a button.
ChatServer::Message ChatServer::oldBotMessage(uint32_t index, const std::string& channelId) {
  const std::span<const char* const> texts = botTexts(channelId);
  Message message{.index = index, .senderId = botId(index % kBots.size()), .text = texts[index % texts.size()]};

  const uint32_t positionInTwenty = index % 20;
  const bool isRecording = positionInTwenty == 17;
  const bool isSpecialText = positionInTwenty == 19;
  if (isRecording) {
    message.text = kRecordingUrl;
    message.milliseconds = 4200;
  }
  if (isSpecialText && isGuildChannel(channelId)) {
    // The extra text has the escort's team and map. The team differs each time.
    const uint32_t team = 1 + index / 20 % 100;
    message.text = Halvorn::kEscortNeedsHelp;
    message.extra = std::to_string(team) + ",2";
  } else if (isSpecialText) {
    message.text = Halvorn::kVipIsHere;
    message.senderId = botId(kBotWithHighestVip);
  }
  return message;
}

// Sends a random message of a random bot.
void ChatServer::sendBotMessage(const std::string& channelId) {
  const auto randomIndex = [this](size_t count) {
    return std::uniform_int_distribution<size_t>(0, count - 1)(random_);
  };
  const std::span<const char* const> texts = botTexts(channelId);
  std::vector<Message>& messages = channels_[channelId];

  Message message{.index = nextIndex(messages), .senderId = botId(randomIndex(kBots.size()))};
  do {
    message.text = texts[randomIndex(texts.size())];
  } while (isRepetition(message, messages));
  messages.push_back(message);

  constexpr uint32_t kFirstTag = 1;
  voice::report(Channel, MessageReceived, toParameters(message, channelId, kFirstTag));
}

// Whether the text is that of the sender's last message, or of one of the latest messages of all senders.
bool ChatServer::isRepetition(const Message& message, const std::vector<Message>& messages) {
  constexpr size_t kLatestMessages = 5;
  const auto newestFirst = std::views::reverse(messages);
  const auto lastOfSender = std::ranges::find(newestFirst, message.senderId, &Message::senderId);
  if (lastOfSender != newestFirst.end() && lastOfSender->text == message.text) return true;

  const auto latest = newestFirst | std::views::take(kLatestMessages);
  return std::ranges::find(latest, message.text, &Message::text) != latest.end();
}

void ChatServer::sendBotMessagesForever(const std::string& channelId) {
  sendBotMessage(channelId);

  // Bots seldom talk in a guild, because each message there puts a marker on the player's chat button.
  const uint32_t leastSeconds = isGuildChannel(channelId) ? 180 : 10;
  const std::chrono::seconds delay(leastSeconds + random_() % (2 * leastSeconds));
  runLater(delay, [this, channelId] { sendBotMessagesForever(channelId); });
}

// --- Reports to the game ---

void ChatServer::requestHistory(const voice::Parameters& parameters) {
  const uint32_t endIndex = voice::number(parameters, 1);
  const auto count = static_cast<int32_t>(voice::number(parameters, 2));  // negative, because it counts back
  runLater(100ms, [this, channelId = voice::text(parameters, 3), endIndex, count] {
    sendHistory(channelId, endIndex, static_cast<size_t>(std::abs(count)));
  });
}

// Sends the last messages before the index, newest first. If the index is 0, sends the last messages of all.
void ChatServer::sendHistory(const std::string& channelId, uint32_t endIndex, size_t count) {
  constexpr uint32_t kMessageTag = 1;  // of a message in the page
  constexpr uint32_t kIndexTag = 1;    // of the index in a message
  constexpr uint32_t kFirstTag = 3;

  voice::Parameters page;
  for (const Message& message : std::views::reverse(channels_[channelId])) {
    if (page.size() >= count) break;
    const bool isInPage = endIndex == 0 || message.index < endIndex;
    if (!isInPage) continue;
    voice::Parameters fields = toParameters(message, channelId, kFirstTag);
    fields.push_back({kIndexTag, message.index});
    page.push_back({kMessageTag, std::move(fields)});
  }
  voice::report(Channel, HistoryReceived, std::move(page));
}

// Returns the fields of a message. The first tag is that of the sender's id.
voice::Parameters ChatServer::toParameters(const Message& message, const std::string& channelId, uint32_t firstTag) {
  // The game itself has the player's name. A bot's extra text begins with his VIP level and his arena title, which is 0
  // for none. That of the player has both already.
  std::string senderName;
  std::string extra = message.extra;
  if (message.senderId != kPlayerId) {
    const Bot& bot = findBot(message.senderId);
    senderName = bot.name;
    extra = std::to_string(bot.vipLevel) + ",0," + message.extra;
  }
  const bool isVoice = message.milliseconds > 0;
  const uint8_t kind = isVoice ? Halvorn::ChatMessage::Voice : Halvorn::ChatMessage::Text;

  return {{firstTag + SenderId, message.senderId},
          {firstTag + Text, message.text},
          {firstTag + SenderName, senderName},
          {firstTag + Extra, extra},
          {firstTag + Kind, kind},
          {firstTag + ChannelId, channelId},
          {firstTag + Milliseconds, message.milliseconds},
          {firstTag + File, std::to_string(message.index) + ".amr"}};
}
