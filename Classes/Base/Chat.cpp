#include "Classes/Base/Chat.h"

#include <algorithm>
#include <charconv>
#include <nlohmann/json.hpp>

#include "Classes/Base/Recorder.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Report.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/United.h"
#include "Classes/Requests/Login.h"
#include "engine/Audio.h"
#include "engine/Utf8.h"
#include "sdk/Voice.h"

namespace Halvorn {
namespace {

// Types and commands of the SDK. Recorder has those for recordings.
constexpr uint32_t kAccount = 1;
enum AccountCommand : uint32_t {
  LoggedIn = 69633,
  LogIn = 69634,
  LoggedInAgain = 69635,
  LogOut = 69636,
  DeviceInfo = 69650
};
constexpr uint32_t kChannel = 6;
enum ChannelCommand : uint32_t {
  ChannelInfo = 90112,
  SendText = 90114,
  SendVoice = 90115,
  MessageReceived = 90116,
  RequestHistory = 90117,
  HistoryReceived = 90118
};

// The player's id in the chat.
uint32_t playerChatId = 0;

// Channels that wait for a page of their history, in the order of their requests.
std::vector<ChatChannel*> channelsAwaitingHistory;

// --- The extra text of a message ---
// A list of numbers with commas: the sender's VIP level and special title. If an escort needs help, its team and map
// follow.

std::string playerExtra() {
  return formatText("%d,%d,", +Data::g_player.vipLevel, +Data::g_arena.specialTitleOf(Data::g_player.roleId));
}

void readExtra(std::string_view extra, ChatMessage& message) {
  std::array<int, 4> values{};
  size_t count = 0;
  while (count < values.size() && !extra.empty()) {
    const size_t comma = std::min(extra.find(','), extra.size());
    std::from_chars(extra.data(), extra.data() + comma, values[count]);
    ++count;
    extra.remove_prefix(std::min(comma + 1, extra.size()));
  }

  const bool isComplete = count >= 2;
  if (!isComplete) return;
  message.vipLevel = values[0];
  message.specialTitle = values[1];
  message.helpTeam = static_cast<uint32_t>(std::max(values[2], 0));
  message.helpMap = values[3];
}

// --- Messages from the player ---

void sendText(const std::string& text, const std::string& channelId, const std::string& extra) {
  voice::send(kChannel, SendText, {{1, text}, {2, channelId}, {3, extra}});
}

ChatMessage playerMessage(ChatMessage::Kind kind, const std::string& text, const std::string& extra) {
  ChatMessage message{.kind = kind, .own = true, .name = Data::g_player.name, .text = text};
  readExtra(extra, message);
  return message;
}

// --- Messages from the SDK ---

// Tags of a message's fields, counted from the tag of the first one. New messages and the history use different first
// tags.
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

// Returns the channel with the SDK's id, or null.
ChatChannel* findChannel(const std::string& id) {
  if (id.empty()) return nullptr;
  for (ChatChannel* channel : {&g_worldChat, &g_guildChat}) {
    if (channel->id() == id) return channel;
  }
  return nullptr;
}

// Shortens a text to at most `bytes`, and replaces its line breaks by spaces. Other programs can send texts that would
// fill the memory, or push all other messages off the screen.
std::string limitText(const std::string& text, size_t bytes) {
  std::string limited(engine::utf8::cut(text, bytes));
  std::ranges::replace(limited, '\n', ' ');
  return limited;
}

// Reads a message whose fields begin at tag `first`. The SDK adds `extraMilliseconds` to the length of a recording.
ChatMessage readMessage(const voice::Parameters& in, uint32_t first, int extraMilliseconds) {
  // More than the game lets players type.
  constexpr size_t kMostNameBytes = 24;
  constexpr size_t kMostTextBytes = 256;

  const bool isVoice = voice::number(in, first + Kind) == ChatMessage::Voice;
  ChatMessage message{.kind = isVoice ? ChatMessage::Voice : ChatMessage::Text,
                      .own = voice::number(in, first + SenderId) == playerChatId,
                      .name = limitText(voice::text(in, first + SenderName), kMostNameBytes),
                      .text = voice::text(in, first + Text)};
  if (!isVoice) message.text = limitText(message.text, kMostTextBytes);

  // The player may have had another name when he sent the message.
  if (message.own) message.name = Data::g_player.name;

  readExtra(voice::text(in, first + Extra), message);
  const int milliseconds = static_cast<int>(voice::number(in, first + Milliseconds));
  message.seconds = static_cast<float>(std::max(milliseconds, extraMilliseconds) - extraMilliseconds) / 1000;
  message.file = voice::text(in, first + File);
  return message;
}

void receiveMessage(const voice::Parameters& in) {
  constexpr uint32_t kFirstTag = 1;
  constexpr int kExtraMilliseconds = 450;
  const bool hasSender = voice::number(in, kFirstTag + SenderId) != 0;
  if (!hasSender) return;
  ChatChannel* channel = findChannel(voice::text(in, kFirstTag + ChannelId));
  if (channel) channel->onMessage(readMessage(in, kFirstTag, kExtraMilliseconds));
}

void receiveHistory(const voice::Parameters& in) {
  constexpr uint32_t kMessageTag = 1;  // of each message in the page
  constexpr uint32_t kIndexTag = 1;    // of the index in a message
  constexpr uint32_t kFirstTag = 3;

  // An empty page doesn't name its channel. It belongs to the channel that has waited longest.
  ChatChannel* channel = channelsAwaitingHistory.empty() ? nullptr : channelsAwaitingHistory.front();

  ChatChannel::HistoryPage page;
  for (const voice::Parameter& parameter : in) {
    const auto* object = std::get_if<voice::Parameters>(&parameter.value);
    const bool isMessage = parameter.tag == kMessageTag && object && voice::number(*object, kFirstTag + SenderId) != 0;
    if (!isMessage) break;
    channel = findChannel(voice::text(*object, kFirstTag + ChannelId));
    page.oldestIndex = voice::number(*object, kIndexTag);
    if (page.messages.empty()) page.newestIndex = page.oldestIndex;
    page.messages.push_back(readMessage(*object, kFirstTag, 0));
  }
  if (channel) channel->onHistoryPage(std::move(page));
}

// Handles everything that the SDK reports.
void VoImCallback(uint32_t type, uint32_t command, const voice::Parameters& in) {
  constexpr uint32_t kIdTag = 5;
  constexpr uint32_t kIdTagOfFurtherLogin = 3;
  switch (type) {
    case kAccount:
      if (command == LoggedIn) playerChatId = voice::number(in, kIdTag);
      if (command == LoggedInAgain) playerChatId = voice::number(in, kIdTagOfFurtherLogin);
      break;
    case kChannel:
      if (command == MessageReceived) receiveMessage(in);
      if (command == HistoryReceived) receiveHistory(in);
      break;
    case Recorder::kSdkType:
      g_recorder.onSdkReport(command, in);
      break;
    default:
      break;
  }
}

}  // namespace

// --- A channel ---

void ChatChannel::enter(const std::string& id) {
  if (id == id_) return;
  id_ = id;
  draft.clear();
  removeAllMessages();
  hasNews_ = false;

  std::erase(channelsAwaitingHistory, this);
  missingHistoryPages_ = 0;
  requestHistory();
}

void ChatChannel::say(const std::string& text) {
  const std::string extra = playerExtra();
  sendText(text, id_, extra);
  add(playerMessage(ChatMessage::Text, text, extra));
}

void ChatChannel::askForHelp(uint32_t escortTeam, int map) {
  const std::string extra = formatText("%s%u,%d", playerExtra(), escortTeam, map);
  sendText(kEscortNeedsHelp, id_, extra);
  add(playerMessage(ChatMessage::Text, kEscortNeedsHelp, extra));
}

void ChatChannel::showRecording(float seconds, const std::string& file) {
  ChatMessage message = playerMessage(ChatMessage::Voice, "", playerExtra());
  message.seconds = seconds;
  message.file = file;
  add(std::move(message));
}

void ChatChannel::sendRecording(float seconds, const std::string& file, const std::string& url) {
  const auto milliseconds = static_cast<uint32_t>(seconds * 1000);
  voice::send(kChannel, SendVoice, {{1, url}, {2, milliseconds}, {3, id_}, {4, file}, {5, playerExtra()}});
}

void ChatChannel::onMessage(const ChatMessage& message) {
  add(message);
  if (hasNews_) return;
  hasNews_ = true;
  Game::g_RootScene->updateScreens();
}

// Adds a message after the others. Drops the oldest one if there are too many.
void ChatChannel::add(ChatMessage message) {
  messages_.push_back(std::move(message));
  if (messages_.size() <= kKept) return;
  messages_.pop_front();
  ++firstNumber_;
}

// Removes all messages and returns them. Their numbers are not used again.
std::deque<ChatMessage> ChatChannel::removeAllMessages() {
  firstNumber_ += static_cast<int>(messages_.size());
  return std::exchange(messages_, {});
}

// --- The history of a channel ---

// Requests the messages before the player entered. Continues with the missing page if the SDK hasn't answered yet.
void ChatChannel::requestHistory() {
  constexpr int kPages = 2;
  constexpr float kSecondsBetweenRequests = 2;
  if (id_.empty() || !messages_.empty()) return;

  const bool isNewRequest = missingHistoryPages_ == 0;
  if (isNewRequest) {
    missingHistoryPages_ = kPages;
    oldestHistoryIndex_ = 0;
    history_.clear();
  }
  requestHistoryPage();
  if (historyRequest_.isRepeated) {
    Game::g_RootScene->scheduleOnce("chat history", kSecondsBetweenRequests, [this](float) { requestHistory(); });
  }
}

// Requests the messages before the oldest one that has arrived.
void ChatChannel::requestHistoryPage() {
  constexpr int32_t kCountOfFurtherPages = -20;
  const bool isFirstPage = oldestHistoryIndex_ == 0;
  const int32_t count = isFirstPage ? historyRequest_.count : kCountOfFurtherPages;

  const bool isWaiting = std::ranges::find(channelsAwaitingHistory, this) != channelsAwaitingHistory.end();
  if (!isWaiting) channelsAwaitingHistory.push_back(this);
  voice::send(kChannel, RequestHistory, {{1, oldestHistoryIndex_}, {2, static_cast<uint32_t>(count)}, {3, id_}});
}

void ChatChannel::onHistoryPage(HistoryPage page) {
  // A repeated request can have two replies.
  const bool isDuplicate = oldestHistoryIndex_ != 0 && page.newestIndex >= oldestHistoryIndex_;
  if (isDuplicate) return;
  const bool wasRequested = std::erase(channelsAwaitingHistory, this) > 0;
  if (!wasRequested) return;

  const bool isLastPage = page.messages.empty();
  std::ranges::move(page.messages, std::back_inserter(history_));
  oldestHistoryIndex_ = page.oldestIndex;
  missingHistoryPages_ = isLastPage ? 0 : missingHistoryPages_ - 1;
  if (missingHistoryPages_ > 0) return requestHistoryPage();

  // The history is older than the messages that have arrived since the request.
  const std::deque<ChatMessage> newMessages = removeAllMessages();
  for (auto message = history_.rbegin(); message != history_.rend(); ++message) {
    add(std::move(*message));
  }
  for (const ChatMessage& message : newMessages) {
    add(message);
  }
  history_.clear();
}

// --- Both channels ---

void enterChats() {
  constexpr int kAnnouncedVipLevel = 12;
  voice::onReport(VoImCallback);
  const bool isNewServer = g_worldChat.id() != Data::g_SWildCard;
  g_worldChat.enter(Data::g_SWildCard);
  g_guildChat.enter(Data::g_UWildCard);

  const bool isAnnounced = isNewServer && Data::g_player.vipLevel >= kAnnouncedVipLevel;
  if (isAnnounced) sendText(kVipIsHere, Data::g_SWildCard, playerExtra());
}

void leaveChats() {
  g_worldChat.enter("");
  g_guildChat.enter("");
}

std::string Data::g_SWildCard, Data::g_UWildCard;

// --- The player's account ---

namespace GameNet {

void sendDeviceInfo() { voice::send(kAccount, DeviceInfo); }

void thirdLoginWithTT() {
  const _SGameServerInfo* server = selectedServer();
  if (!server) return;
  const uint32_t guildId = Data::g_united.id;
  const bool hasGuild = guildId > 0;
  Data::g_SWildCard = formatText("%s_%d", server->host, server->port);
  Data::g_UWildCard = hasGuild ? formatText("%s_%d", Data::g_SWildCard, guildId) : "";

  const nlohmann::ordered_json player = {{"uid", std::to_string(Data::g_player.roleId)},
                                         {"nickname", Data::g_player.name}};
  const std::string playerText = player.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
  voice::Parameters parameters = {{1, playerText}, {2, std::to_string(server->number)}, {3, Data::g_SWildCard}};
  if (hasGuild) parameters.push_back({3, Data::g_UWildCard});
  parameters.push_back({4, uint8_t{1}});  // meaning unknown
  voice::send(kAccount, LogIn, parameters);
  enterChats();
}

void logout() { voice::send(kAccount, LogOut); }

void getChannelInfo() { voice::send(kChannel, ChannelInfo); }
void channelVoiceMsg(const std::string& url, uint32_t duration, const std::string& channel, const std::string& extra) {
  voice::send(kChannel, SendVoice, {{1, url}, {2, duration}, {3, channel}, {5, extra}});
}
void setVoicePath(const std::string& path) { Config::VoPath = path; }

}  // namespace GameNet
}  // namespace Halvorn
