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

// --- The protocol of the SDK ---
//
// Classes/Base/Chat.cpp and Classes/Base/Recorder.cpp contain the game's side. The parameters of commands and reports
// are identified by numbers, the *tags*. Each command and each report has tags of its own.

// The types of commands and reports.
enum Type : uint32_t { Account = 1, Channel = 6, Voice = 9 };

// Commands, which the game sends, and reports, which it receives.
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

// Tags of a message's fields in a report, relative to the tag of the first field. That tag differs between the reports.
enum class MessageField : uint32_t {
  SenderId = 0,
  Text = 1,
  SenderName = 2,
  Extra = 3,
  Kind = 5,
  ChannelId = 6,
  Milliseconds = 8,
  File = 9
};

// URL of all recordings. Nothing is stored there.
constexpr const char* kRecordingUrl = "http://127.0.0.1/voice/1.amr";

// --- Senders ---

struct Bot {
  const char* name;
  uint32_t vipLevel;
};
constexpr std::array kBots = {Bot{"云边鹤影", 2},  Bot{"卖刀不卖鞘", 3}, Bot{"青衫客", 4}, Bot{"晚晴未晚", 5},
                              Bot{"醉卧沙场", 12}, Bot{"铁匠老王", 0},   Bot{"江南雨", 1}};
constexpr size_t kIndexOfVipBot = 4;  // the bot with the highest VIP level

// Ids of the senders in the chat. They have nothing to do with role ids. The ids of the bots follow that of the player.
constexpr uint32_t kPlayerId = 1;
constexpr uint32_t kFirstBotId = kPlayerId + 1;
constexpr uint32_t botIdAt(size_t index) { return kFirstBotId + static_cast<uint32_t>(index); }
const Bot& botWithId(uint32_t id) { return kBots.at(id - kFirstBotId); }

// --- Texts of the bots ---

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

// Whether a guild uses the channel. The ids of such channels have the form host_port_guild. The id of the channel for
// all players of a server is only host_port.
bool isGuildChannel(const std::string& channelId) {
  constexpr int kUnderscoresWithGuild = 2;
  return std::ranges::count(channelId, '_') >= kUnderscoresWithGuild;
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
  wakeThread_.notify_one();
  thread_.join();
}

// Does nothing, because the constructor has started everything.
void ChatServer::start(const std::string&, const std::string&) {}

// --- Tasks ---

// Lets the thread run the task after the delay.
void ChatServer::runLater(std::chrono::milliseconds delay, std::function<void()> task) {
  tasks_.emplace(Clock::now() + delay, std::move(task));
  wakeThread_.notify_one();
}

// Runs each task when it is due. The mutex is locked while a task runs.
void ChatServer::runThread() {
  std::unique_lock lock(mutex_);
  while (!isEnding_) {
    if (tasks_.empty()) {
      wakeThread_.wait(lock);
      continue;
    }
    const Clock::time_point dueTime = tasks_.begin()->first;
    if (dueTime > Clock::now()) {
      wakeThread_.wait_until(lock, dueTime);
      continue;
    }
    const std::function<void()> task = std::move(tasks_.begin()->second);
    tasks_.erase(tasks_.begin());
    task();
  }
}

// --- Commands of the game ---

void ChatServer::send(uint32_t type, uint32_t command, const voice::Parameters& parameters) {
  const std::lock_guard lock(mutex_);
  if (type == Account && command == LogIn) handleLogin(parameters);

  if (type == Channel && command == RequestHistory) handleHistoryRequest(parameters);
  if (type == Channel && command == SendText) handleText(parameters);
  if (type == Channel && command == SendVoice) handleVoiceMessage(parameters);

  if (type == Voice && command == StartRecording) recordingBegin_ = Clock::now();
  if (type == Voice && command == StopRecording) handleRecordingEnd();
  if (type == Voice && command == StartPlaying) {
    // The game doesn't read the parameters of this report.
    runLater(2s, [] { voice::report(Voice, PlayingEnded, {{1, 0u}, {2, std::string("end")}}); });
  }
}

void ChatServer::handleLogin(const voice::Parameters& parameters) {
  // Tags of the command's parameters.
  constexpr uint32_t kPlayerTag = 1;   // JSON object with the role id as "uid"
  constexpr uint32_t kChannelTag = 3;  // id of a channel; one parameter for each channel
  // Tag of the report's parameter, the sender id of the player's messages.
  constexpr uint32_t kSenderIdTag = 5;

  const auto player = nlohmann::json::parse(voice::text(parameters, kPlayerTag), nullptr, false);
  const std::string roleId = player.is_object() ? player.value("uid", "") : "";
  const bool isOtherRole = roleId != roleId_;
  roleId_ = roleId;
  if (isOtherRole) channels_.clear();  // the channels contain messages of the former role

  runLater(50ms, [] { voice::report(Account, LoggedIn, {{kSenderIdTag, kPlayerId}}); });
  for (const voice::Parameter& parameter : parameters) {
    const auto* channelId = std::get_if<std::string>(&parameter.value);
    if (parameter.tag == kChannelTag && channelId) openChannel(*channelId);
  }
}

void ChatServer::handleHistoryRequest(const voice::Parameters& parameters) {
  enum Tag : uint32_t { EndIndex = 1, Count = 2, ChannelId = 3 };
  const uint32_t endIndex = voice::number(parameters, EndIndex);
  // The game sends a negative count, because it requests messages from before the index.
  const auto signedCount = static_cast<int32_t>(voice::number(parameters, Count));
  const auto maxCount = static_cast<size_t>(std::abs(signedCount));
  runLater(100ms, [this, channelId = voice::text(parameters, ChannelId), endIndex, maxCount] {
    sendHistory(channelId, endIndex, maxCount);
  });
}

void ChatServer::handleText(const voice::Parameters& parameters) {
  enum Tag : uint32_t { Text = 1, ChannelId = 2, Extra = 3 };
  receiveMessage({.channelId = voice::text(parameters, ChannelId),
                  .text = voice::text(parameters, Text),
                  .extra = voice::text(parameters, Extra)});
}

void ChatServer::handleVoiceMessage(const voice::Parameters& parameters) {
  enum Tag : uint32_t { Url = 1, Milliseconds = 2, ChannelId = 3, Extra = 5 };
  receiveMessage({.channelId = voice::text(parameters, ChannelId),
                  .text = voice::text(parameters, Url),
                  .milliseconds = voice::number(parameters, Milliseconds),
                  .extra = voice::text(parameters, Extra)});
}

// Reports the end of the recording's upload after some time, as if there had been one.
void ChatServer::handleRecordingEnd() {
  enum Tag : uint32_t { Milliseconds = 1, Url = 2 };
  const auto duration = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - recordingBegin_);
  runLater(400ms, [milliseconds = static_cast<uint32_t>(duration.count())] {
    voice::report(Voice, Uploaded, {{Milliseconds, milliseconds}, {Url, std::string(kRecordingUrl)}});
  });
}

// --- Channels ---

// Fills a new channel with old messages of bots and of the player. Also lets bots write there from now on.
void ChatServer::openChannel(const std::string& channelId) {
  constexpr uint32_t kOldBotMessages = 100;
  std::vector<Message>& messages = channels_[channelId];
  const bool isNew = messages.empty();
  if (!isNew) return;

  for (uint32_t index = 1; index <= kOldBotMessages; ++index) {
    messages.push_back(oldBotMessage(index, channelId));
  }
  for (const PlayerMessage& message : savedMessages_[roleId_]) {
    if (message.channelId == channelId) addToChannel(message);
  }

  // If the player has logged in with another role, the channel is filled again, but the bots are writing there already.
  const bool hasBots = channelsWithBots_.contains(channelId);
  if (hasBots) return;
  channelsWithBots_.insert(channelId);
  runLater(8s, [this, channelId] { sendBotMessagesForever(channelId); });
}

// Sends at most `maxCount` messages from before `endIndex`, newest first. If `endIndex` is 0, sends the newest messages
// of the channel.
void ChatServer::sendHistory(const std::string& channelId, uint32_t endIndex, size_t maxCount) {
  // The report has a parameter for each message. Its value is a list of parameters: the index and the MessageFields.
  constexpr uint32_t kMessageTag = 1;
  constexpr uint32_t kIndexTag = 1;
  constexpr uint32_t kFirstFieldTag = 3;

  voice::Parameters page;
  for (const Message& message : std::views::reverse(channels_[channelId])) {
    if (page.size() >= maxCount) break;
    const bool isWanted = endIndex == 0 || message.index < endIndex;
    if (!isWanted) continue;

    voice::Parameters fields = toParameters(message, channelId, kFirstFieldTag);
    fields.push_back({kIndexTag, message.index});
    page.push_back({kMessageTag, std::move(fields)});
  }
  voice::report(Channel, HistoryReceived, std::move(page));
}

uint32_t ChatServer::nextIndex(const std::vector<Message>& messages) {
  return messages.empty() ? 1 : messages.back().index + 1;
}

// --- Messages of the player ---

// Adds the message to its channel, saves it, and lets a bot answer.
void ChatServer::receiveMessage(const PlayerMessage& message) {
  addToChannel(message);
  savedMessages_[roleId_].push_back(message);
  std::ofstream(file_) << nlohmann::json(savedMessages_);
  runLater(1500ms, [this, channelId = message.channelId] { sendBotMessage(channelId); });
}

void ChatServer::addToChannel(const PlayerMessage& message) {
  std::vector<Message>& messages = channels_[message.channelId];
  messages.push_back({.index = nextIndex(messages),
                      .senderId = kPlayerId,
                      .text = message.text,
                      .milliseconds = message.milliseconds,
                      .extra = message.extra});
}

// --- Messages of the bots ---

// Returns a bot's message from the time before the program was started. Of 20 messages in a row, one is a voice
// message, and one has a special text, for which the game shows a sentence.
ChatServer::Message ChatServer::oldBotMessage(uint32_t index, const std::string& channelId) {
  const std::span<const char* const> texts = botTexts(channelId);
  Message message{.index = index, .senderId = botIdAt(index % kBots.size()), .text = texts[index % texts.size()]};

  constexpr uint32_t kGroupSize = 20;
  const uint32_t positionInGroup = index % kGroupSize;
  const bool isVoice = positionInGroup == 17;
  const bool hasSpecialText = positionInGroup == 19;
  if (isVoice) {
    constexpr uint32_t kRecordingLength = 4200;  // milliseconds
    message.text = kRecordingUrl;
    message.milliseconds = kRecordingLength;
  }
  if (hasSpecialText && isGuildChannel(channelId)) {
    // The extra text names the escort: its team, which is another one each time, and its map.
    const uint32_t team = 1 + index / kGroupSize;
    constexpr const char* kMap = "2";
    message.text = Halvorn::kEscortNeedsHelp;
    message.extra = std::to_string(team) + "," + kMap;
  } else if (hasSpecialText) {
    message.text = Halvorn::kVipIsHere;
    message.senderId = botIdAt(kIndexOfVipBot);
  }
  return message;
}

// Sends a random text of a random bot.
void ChatServer::sendBotMessage(const std::string& channelId) {
  const auto randomIndex = [this](size_t count) {
    return std::uniform_int_distribution<size_t>(0, count - 1)(random_);
  };
  const std::span<const char* const> texts = botTexts(channelId);
  std::vector<Message>& messages = channels_[channelId];

  Message message{.index = nextIndex(messages), .senderId = botIdAt(randomIndex(kBots.size()))};
  do {
    message.text = texts[randomIndex(texts.size())];
  } while (isRepetition(message, messages));
  messages.push_back(message);

  constexpr uint32_t kFirstFieldTag = 1;
  voice::report(Channel, MessageReceived, toParameters(message, channelId, kFirstFieldTag));
}

// Whether the message repeats the last text of its sender, or one of the latest texts in the channel.
bool ChatServer::isRepetition(const Message& message, const std::vector<Message>& messages) {
  constexpr size_t kLatestMessages = 5;
  const auto newestFirst = std::views::reverse(messages);
  const auto lastOfSender = std::ranges::find(newestFirst, message.senderId, &Message::senderId);
  if (lastOfSender != newestFirst.end() && lastOfSender->text == message.text) return true;

  const auto latest = newestFirst | std::views::take(kLatestMessages);
  return std::ranges::find(latest, message.text, &Message::text) != latest.end();
}

// Sends a message of a bot now, and another one after each random delay.
void ChatServer::sendBotMessagesForever(const std::string& channelId) {
  sendBotMessage(channelId);

  // Messages are rare in a guild's channel, because each of them puts a marker on the player's chat button.
  const uint32_t minSeconds = isGuildChannel(channelId) ? 180 : 10;
  const auto additionalSeconds = random_() % (2 * minSeconds);
  const std::chrono::seconds delay(minSeconds + additionalSeconds);
  runLater(delay, [this, channelId] { sendBotMessagesForever(channelId); });
}

// --- Reports to the game ---

// Returns the MessageFields of a message. `firstTag` is the tag of the first field.
voice::Parameters ChatServer::toParameters(const Message& message, const std::string& channelId, uint32_t firstTag) {
  // The extra text of every message begins with the sender's VIP level and arena title. For the player's messages, the
  // game has added both, and it knows the player's name.
  std::string senderName;
  std::string extra = message.extra;
  const bool isFromBot = message.senderId != kPlayerId;
  if (isFromBot) {
    constexpr const char* kNoTitle = "0";
    const Bot& bot = botWithId(message.senderId);
    senderName = bot.name;
    extra = std::to_string(bot.vipLevel) + "," + kNoTitle + "," + message.extra;
  }

  const bool isVoice = message.milliseconds > 0;
  const uint8_t kind = isVoice ? Halvorn::ChatMessage::Voice : Halvorn::ChatMessage::Text;
  const std::string file = std::to_string(message.index) + ".amr";  // name for the recording on the device

  const auto tagOf = [&](MessageField field) { return firstTag + static_cast<uint32_t>(field); };
  return {{tagOf(MessageField::SenderId), message.senderId},
          {tagOf(MessageField::Text), message.text},
          {tagOf(MessageField::SenderName), senderName},
          {tagOf(MessageField::Extra), extra},
          {tagOf(MessageField::Kind), kind},
          {tagOf(MessageField::ChannelId), channelId},
          {tagOf(MessageField::Milliseconds), message.milliseconds},
          {tagOf(MessageField::File), file}};
}
