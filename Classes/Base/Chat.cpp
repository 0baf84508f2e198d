#include "Classes/Base/Chat.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "Classes/Base/Recorder.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Tools.h"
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

// The SDK's commands and reports have a type and a number (see sdk/Voice.h). Those for recordings are in Recorder.cpp.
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

// The SDK's id for the player.
uint32_t playerChatId = 0;

// Channels that wait for a page of their history. The channel that has waited longest is the first.
std::vector<ChatChannel*> channelsAwaitingHistory;

// --- The extra text of a message ---
// Each message has an extra text with numbers between commas: the VIP level and the special title of its sender. If the
// sender asks for help for an escort, the escort's team and map follow.

// Returns the extra text of the player's own messages.
std::string playerExtra() {
  const int vipLevel = Data::g_player.vipLevel;
  const int specialTitle = Data::g_arena.specialTitleOf(Data::g_player.roleId);
  return formatText("%d,%d,", vipLevel, specialTitle);
}

// Copies the numbers from a message's extra text into the message. Does nothing if the VIP level or the special title
// is missing.
void readExtra(std::string_view extra, ChatMessage& message) {
  constexpr size_t kNumbersOfSender = 2;
  std::array<int, 4> numbers{};
  size_t count = 0;
  while (count < numbers.size() && !extra.empty()) {
    const size_t comma = std::min(extra.find(','), extra.size());
    numbers[count] = CTools::toNumber(extra.substr(0, comma));
    extra.remove_prefix(std::min(comma + 1, extra.size()));
    ++count;
  }
  if (count < kNumbersOfSender) return;

  message.vipLevel = numbers[0];
  message.specialTitle = numbers[1];
  message.helpTeam = static_cast<uint32_t>(std::max(numbers[2], 0));
  message.helpMap = numbers[3];
}

// --- Messages from the player ---

void sendText(const std::string& text, const std::string& channelId, const std::string& extra) {
  voice::send(kChannel, SendText, {{1, text}, {2, channelId}, {3, extra}});
}

ChatMessage playerMessage(ChatMessage::Kind kind, const std::string& text, const std::string& extra) {
  ChatMessage message{.kind = kind, .isOwn = true, .name = Data::g_player.name, .text = text};
  readExtra(extra, message);
  return message;
}

// --- Messages from the SDK ---

// The fields of a message. Each number is the distance of the field's tag from the tag of the first field. New messages
// and those in the history have different first tags.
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

// Reads the fields of one message from a report.
struct MessageFields {
  const voice::Parameters& parameters;
  uint32_t firstTag;

  uint32_t number(MessageField field) const { return voice::number(parameters, tagOf(field)); }
  std::string text(MessageField field) const { return voice::text(parameters, tagOf(field)); }
  uint32_t tagOf(MessageField field) const { return firstTag + static_cast<uint32_t>(field); }
};

// Returns the channel with the SDK's id, or null.
ChatChannel* findChannel(const std::string& id) {
  if (id.empty()) return nullptr;
  for (ChatChannel* channel : {&g_worldChat, &g_guildChat}) {
    if (channel->id() == id) return channel;
  }
  return nullptr;
}

// Shortens a text to at most `bytes`, and replaces its line breaks by spaces. Players with another program can send any
// text: a long one would fill the memory, and one with many lines would push all others out of the window.
std::string limitText(const std::string& text, size_t bytes) {
  std::string limited(engine::utf8::truncated(text, bytes));
  std::ranges::replace(limited, '\n', ' ');
  return limited;
}

// Reads a message. The SDK reports recordings as too long by `extraMilliseconds`.
ChatMessage readMessage(const MessageFields& fields, int extraMilliseconds) {
  // More than the game lets players type.
  constexpr size_t kMostNameBytes = 24;
  constexpr size_t kMostTextBytes = 256;

  const bool isVoice = fields.number(MessageField::Kind) == ChatMessage::Voice;
  const std::string text = fields.text(MessageField::Text);
  ChatMessage message{.kind = isVoice ? ChatMessage::Voice : ChatMessage::Text,
                      .isOwn = fields.number(MessageField::SenderId) == playerChatId,
                      .name = limitText(fields.text(MessageField::SenderName), kMostNameBytes),
                      .text = isVoice ? text : limitText(text, kMostTextBytes)};

  // The player may have had another name when he sent the message.
  if (message.isOwn) message.name = Data::g_player.name;

  readExtra(fields.text(MessageField::Extra), message);
  const int reportedMilliseconds = static_cast<int>(fields.number(MessageField::Milliseconds));
  const int milliseconds = std::max(reportedMilliseconds, extraMilliseconds) - extraMilliseconds;  // at least 0
  message.seconds = static_cast<float>(milliseconds) / 1000;
  message.file = fields.text(MessageField::File);
  return message;
}

void receiveMessage(const voice::Parameters& in) {
  constexpr int kExtraMilliseconds = 450;  // not added to the history
  const MessageFields fields{.parameters = in, .firstTag = 1};
  const bool hasSender = fields.number(MessageField::SenderId) != 0;
  if (!hasSender) return;
  ChatChannel* channel = findChannel(fields.text(MessageField::ChannelId));
  if (channel) channel->onMessage(readMessage(fields, kExtraMilliseconds));
}

// Passes a page of the history to its channel. The page ends at the first parameter that isn't a message with a sender.
void receiveHistory(const voice::Parameters& in) {
  constexpr uint32_t kMessageTag = 1;
  constexpr uint32_t kIndexTag = 1, kFirstFieldTag = 3;  // tags inside a message
  constexpr int kNoExtraMilliseconds = 0;

  ChatChannel::HistoryPage page;
  std::string channelId;
  for (const voice::Parameter& parameter : in) {
    const auto* message = std::get_if<voice::Parameters>(&parameter.value);
    if (parameter.tag != kMessageTag || !message) break;
    const MessageFields fields{.parameters = *message, .firstTag = kFirstFieldTag};
    const bool hasSender = fields.number(MessageField::SenderId) != 0;
    if (!hasSender) break;

    channelId = fields.text(MessageField::ChannelId);
    page.oldestIndex = voice::number(*message, kIndexTag);  // the oldest message comes last
    if (page.messages.empty()) page.newestIndex = page.oldestIndex;
    page.messages.push_back(readMessage(fields, kNoExtraMilliseconds));
  }

  // Only messages name their channel. A page without messages belongs to the channel that has waited longest.
  ChatChannel* channel = findChannel(channelId);
  const bool isPageEmpty = page.messages.empty();
  if (isPageEmpty && !channelsAwaitingHistory.empty()) channel = channelsAwaitingHistory.front();
  if (channel) channel->onHistoryPage(std::move(page));
}

// Handles everything that the SDK reports.
void VoImCallback(uint32_t type, uint32_t command, const voice::Parameters& in) {
  // Tags of the player's id in the two reports on a login.
  constexpr uint32_t kIdTag = 5;
  constexpr uint32_t kIdTagOfRepeatedLogin = 3;
  switch (type) {
    case kAccount:
      if (command == LoggedIn) playerChatId = voice::number(in, kIdTag);
      if (command == LoggedInAgain) playerChatId = voice::number(in, kIdTagOfRepeatedLogin);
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
  hasUnreadMessages_ = false;

  std::erase(channelsAwaitingHistory, this);
  missingHistoryPages_ = 0;
  requestHistory();
}

void ChatChannel::send(const std::string& text) {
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
  if (hasUnreadMessages_) return;
  hasUnreadMessages_ = true;
  Game::g_RootScene->updateScreens();  // shows the markers for unread messages
}

// Adds the latest message. Removes the oldest one if there are too many.
void ChatChannel::add(ChatMessage message) {
  messages_.push_back(std::move(message));
  if (messages_.size() <= kMostMessages) return;
  messages_.pop_front();
  ++firstMessageNumber_;
}

// Removes all messages and returns them. Later messages get new numbers.
std::deque<ChatMessage> ChatChannel::removeAllMessages() {
  firstMessageNumber_ += static_cast<int>(messages_.size());
  return std::exchange(messages_, {});
}

// --- The history of a channel ---

// Requests the history, unless the channel has messages already. If the SDK hasn't sent all pages of an earlier
// request, continues with the next missing page.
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

// Requests the page before the oldest message that has arrived, or the first page.
void ChatChannel::requestHistoryPage() {
  constexpr int32_t kSizeOfFurtherPages = 20;
  const bool isFirstPage = oldestHistoryIndex_ == 0;
  const int32_t pageSize = isFirstPage ? historyRequest_.firstPageSize : kSizeOfFurtherPages;
  const auto count = static_cast<uint32_t>(-pageSize);  // negative, because the SDK counts back from the index

  const bool isWaiting = std::ranges::find(channelsAwaitingHistory, this) != channelsAwaitingHistory.end();
  if (!isWaiting) channelsAwaitingHistory.push_back(this);
  voice::send(kChannel, RequestHistory, {{1, oldestHistoryIndex_}, {2, count}, {3, id_}});
}

void ChatChannel::onHistoryPage(HistoryPage page) {
  // After a repeated request, the same page can arrive twice. Its messages then aren't older than those that are here.
  const bool isDuplicate = oldestHistoryIndex_ != 0 && page.newestIndex >= oldestHistoryIndex_;
  if (isDuplicate) return;
  const bool wasAwaited = std::erase(channelsAwaitingHistory, this) > 0;
  if (!wasAwaited) return;

  const bool isEndOfHistory = page.messages.empty();
  std::ranges::move(page.messages, std::back_inserter(history_));
  oldestHistoryIndex_ = page.oldestIndex;
  missingHistoryPages_ = isEndOfHistory ? 0 : missingHistoryPages_ - 1;
  if (missingHistoryPages_ > 0) return requestHistoryPage();
  insertHistory();
}

// Puts the history before the messages that have arrived since the request.
void ChatChannel::insertHistory() {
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
  voice::setReportHandler(VoImCallback);
  const bool isNewServer = g_worldChat.id() != Data::g_SWildCard;
  g_worldChat.enter(Data::g_SWildCard);
  g_guildChat.enter(Data::g_UWildCard);

  // Players with a high VIP level are announced to their server.
  constexpr int kAnnouncedVipLevel = 12;
  const bool isAnnounced = isNewServer && Data::g_player.vipLevel >= kAnnouncedVipLevel;
  if (isAnnounced) sendText(kVipIsHere, Data::g_SWildCard, playerExtra());
}

void leaveChats() {
  g_worldChat.enter("");
  g_guildChat.enter("");
}

std::string Data::g_SWildCard, Data::g_UWildCard;

// --- The player's login ---

namespace GameNet {

void sendDeviceInfo() { voice::send(kAccount, DeviceInfo); }

void thirdLoginWithTT() {
  const _SGameServerInfo* server = selectedServer();
  if (!server) return;

  const uint32_t guildId = Data::g_united.id;
  const bool hasGuild = guildId > 0;
  Data::g_SWildCard = formatText("%s_%d", server->host, server->port);
  Data::g_UWildCard = hasGuild ? formatText("%s_%d", Data::g_SWildCard, guildId) : "";

  // Names can have bytes that aren't UTF-8. The JSON library would refuse these bytes, so it has to replace them.
  constexpr int kOnOneLine = -1;
  constexpr bool kOnlyAscii = false;
  const nlohmann::ordered_json player = {{"uid", std::to_string(Data::g_player.roleId)},
                                         {"nickname", Data::g_player.name}};
  const std::string playerJson = player.dump(kOnOneLine, ' ', kOnlyAscii, nlohmann::json::error_handler_t::replace);

  enum Tag : uint32_t { Player = 1, Server = 2, Channel = 3, UnknownFlag = 4 };
  voice::Parameters parameters = {
      {Player, playerJson}, {Server, std::to_string(server->number)}, {Channel, Data::g_SWildCard}};
  if (hasGuild) parameters.push_back({Channel, Data::g_UWildCard});
  parameters.push_back({UnknownFlag, uint8_t{1}});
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
