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

// Types and commands are the SDK's.
constexpr uint32_t kAccount = 1, kChannel = 6, kVoice = 9;
enum AccountReport { LoggedIn = 69633, LoggedInAgain = 69635 };
enum ChannelCommand {
  ChannelInfo = 90112,
  SayText = 90114,
  SendVoice = 90115,
  Heard = 90116,
  AskHistory = 90117,
  HistoryPage = 90118
};

uint32_t ownChatId = 0;

// --- What travels with a message: VIP level, special title, and for an escort its team and map ---

std::string ownExtra() {
  return formatText("%d,%d,", +Data::g_player.vipLevel, +Data::g_arena.specialTitleOf(Data::g_player.roleId));
}

void readExtra(std::string_view extra, ChatMessage& message) {
  std::array<int, 4> values{};
  size_t read = 0;
  while (read < values.size() && !extra.empty()) {
    const size_t comma = std::min(extra.find(','), extra.size());
    std::from_chars(extra.data(), extra.data() + comma, values[read++]);
    extra.remove_prefix(std::min(comma + 1, extra.size()));
  }
  if (read < 2) return;  // no such list
  message.vipLevel = values[0];
  message.specialTitle = values[1];
  message.helpTeam = static_cast<uint32_t>(std::max(values[2], 0));
  message.helpMap = values[3];
}

ChatMessage ownMessage(ChatMessage::Kind kind, const std::string& text) {
  ChatMessage message{.kind = kind, .own = true, .name = Data::g_player.name, .text = text};
  readExtra(ownExtra(), message);
  return message;
}

// --- What the SDK reports ---

ChatChannel* channelOf(const std::string& id) {
  for (ChatChannel* channel : {&g_worldChat, &g_guildChat}) {
    if (!id.empty() && channel->id() == id) return channel;
  }
  return nullptr;
}

// What somebody says with another program can be longer than the screen, and the memory, has room for, or take it up
// with empty lines.
std::string cut(const std::string& text, size_t bytes) {
  std::string part(engine::utf8::cut(text, bytes));
  std::ranges::replace(part, '\n', ' ');
  return part;
}

// Live messages and those of the history have the same fields in the same order, from different tags on.
ChatMessage readMessage(const voice::Parameters& in, uint32_t first, int delay) {
  constexpr size_t kLongestName = 24, kLongestText = 256;  // more than the game lets anybody type
  ChatMessage message{
      .kind = voice::number(in, first + 5) == ChatMessage::Voice ? ChatMessage::Voice : ChatMessage::Text,
      .own = voice::number(in, first) == ownChatId,
      .name = cut(voice::text(in, first + 2), kLongestName),
      .text = voice::text(in, first + 1)};
  if (message.kind == ChatMessage::Text) message.text = cut(message.text, kLongestText);
  if (message.own) message.name = Data::g_player.name;  // whatever it was then
  readExtra(voice::text(in, first + 3), message);
  const int milliseconds = std::max(static_cast<int>(voice::number(in, first + 8)), delay) - delay;
  message.seconds = static_cast<float>(milliseconds) / 1000;
  message.file = voice::text(in, first + 9);
  return message;
}
std::string channelIn(const voice::Parameters& in, uint32_t first) { return voice::text(in, first + 6); }

void hearMessage(const voice::Parameters& in) {
  constexpr uint32_t kFirst = 1;
  constexpr int kDelay = 450;  // milliseconds that the SDK adds
  ChatChannel* channel = voice::number(in, kFirst) ? channelOf(channelIn(in, kFirst)) : nullptr;
  if (channel) channel->heard(readMessage(in, kFirst, kDelay));
}

// The channels that wait for a page of their history. An empty one names none: it is for who has waited longest.
std::vector<ChatChannel*> awaitingHistory;

void readHistory(const voice::Parameters& in) {
  constexpr uint32_t kObject = 1, kIndex = 1, kFirst = 3;
  ChatChannel* channel = awaitingHistory.empty() ? nullptr : awaitingHistory.front();
  ChatChannel::Page page;
  for (const voice::Parameter& parameter : in) {
    const auto* object = std::get_if<voice::Parameters>(&parameter.value);
    if (parameter.tag != kObject || !object || voice::number(*object, kFirst) == 0) break;
    channel = channelOf(channelIn(*object, kFirst));
    page.oldest = voice::number(*object, kIndex);
    if (page.messages.empty()) page.newest = page.oldest;
    page.messages.push_back(readMessage(*object, kFirst, 0));
  }
  if (channel) channel->readHistory(std::move(page));
}

void VoImCallback(uint32_t type, uint32_t command, const voice::Parameters& in) {
  switch (type) {
    case kAccount:
      if (command == LoggedIn) ownChatId = voice::number(in, 5);
      if (command == LoggedInAgain) ownChatId = voice::number(in, 3);
      break;
    case kChannel:
      if (command == Heard) hearMessage(in);
      if (command == HistoryPage) readHistory(in);
      break;
    case kVoice:
      g_recorder.report(command, in);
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
  forgetMessages();
  std::erase(awaitingHistory, this);
  pagesLeft_ = 0;
  hasNews_ = false;
  askHistory();
}

void ChatChannel::say(const std::string& text) {
  voice::send(kChannel, SayText, {{1, text}, {2, id_}, {3, ownExtra()}});
  add(ownMessage(ChatMessage::Text, text));
}

void ChatChannel::askForHelp(uint32_t escortTeam, int map) {
  const std::string extra = formatText("%s%u,%d", ownExtra(), escortTeam, map);
  voice::send(kChannel, SayText, {{1, std::string(kEscortNeedsHelp)}, {2, id_}, {3, extra}});
  ChatMessage message = ownMessage(ChatMessage::Text, kEscortNeedsHelp);
  readExtra(extra, message);
  add(std::move(message));
}

void ChatChannel::showRecording(float seconds, const std::string& file) {
  ChatMessage message = ownMessage(ChatMessage::Voice, "");
  message.seconds = seconds;
  message.file = file;
  add(std::move(message));
}
void ChatChannel::sendRecording(float seconds, const std::string& file, const std::string& url) {
  voice::send(kChannel, SendVoice,
              {{1, url}, {2, static_cast<uint32_t>(seconds * 1000)}, {3, id_}, {4, file}, {5, ownExtra()}});
}

void ChatChannel::heard(const ChatMessage& message) {
  add(message);
  if (!std::exchange(hasNews_, true)) Game::g_RootScene->updateScreens();
}

void ChatChannel::add(ChatMessage message) {
  messages_.push_back(std::move(message));
  if (messages_.size() <= kKept) return;
  messages_.pop_front();
  ++firstNumber_;
}

std::deque<ChatMessage> ChatChannel::forgetMessages() {
  firstNumber_ += static_cast<int>(messages_.size());
  return std::exchange(messages_, {});
}

void ChatChannel::askHistory() {
  constexpr int kPages = 2;
  constexpr float kPatience = 2;
  if (id_.empty() || !messages_.empty()) return;
  if (pagesLeft_ == 0) {  // otherwise the same page once more
    pagesLeft_ = kPages;
    oldest_ = 0;
    pages_.clear();
  }
  askPage();
  if (history_.insists) Game::g_RootScene->scheduleOnce("chat history", kPatience, [this](float) { askHistory(); });
}

void ChatChannel::askPage() {
  constexpr int32_t kMore = -20;
  const int32_t count = oldest_ == 0 ? history_.count : kMore;
  if (std::ranges::find(awaitingHistory, this) == awaitingHistory.end()) awaitingHistory.push_back(this);
  voice::send(kChannel, AskHistory, {{1, oldest_}, {2, static_cast<uint32_t>(count)}, {3, id_}});
}

void ChatChannel::readHistory(Page page) {
  const bool isAnsweredTwice = oldest_ != 0 && page.newest >= oldest_;
  if (isAnsweredTwice || std::erase(awaitingHistory, this) == 0) return;
  std::ranges::move(page.messages, std::back_inserter(pages_));
  oldest_ = page.oldest;
  pagesLeft_ = page.messages.empty() ? 0 : pagesLeft_ - 1;
  if (pagesLeft_ > 0) return askPage();
  // All of it was said before whatever has been heard meanwhile.
  const std::deque<ChatMessage> since = forgetMessages();
  for (auto message = pages_.rbegin(); message != pages_.rend(); ++message) {
    add(std::move(*message));
  }
  for (const ChatMessage& message : since) {
    add(message);
  }
  pages_.clear();
}

void enterChats() {
  constexpr int kAnnouncedVip = 12;
  voice::onReport(VoImCallback);
  const bool isNew = g_worldChat.id() != Data::g_SWildCard;
  g_worldChat.enter(Data::g_SWildCard);
  g_guildChat.enter(Data::g_UWildCard);
  if (isNew && Data::g_player.vipLevel >= kAnnouncedVip) {
    voice::send(kChannel, SayText, {{1, std::string(kVipIsHere)}, {2, Data::g_SWildCard}, {3, ownExtra()}});
  }
}

void leaveChats() {
  g_worldChat.enter("");
  g_guildChat.enter("");
}

// --- Who talks ---

std::string Data::g_SWildCard, Data::g_UWildCard;

namespace GameNet {
namespace {

constexpr uint32_t kLogin = 69634, kLogout = 69636, kDeviceInfo = 69650;

}  // namespace

void sendDeviceInfo() { voice::send(kAccount, kDeviceInfo); }

void logout() { voice::send(kAccount, kLogout); }

void getChannelInfo() { voice::send(kChannel, ChannelInfo); }
void channelVoiceMsg(const std::string& url, uint32_t duration, const std::string& channel, const std::string& extra) {
  voice::send(kChannel, SendVoice, {{1, url}, {2, duration}, {3, channel}, {5, extra}});
}
void setVoicePath(const std::string& path) { Config::VoPath = path; }

void thirdLoginWithTT() {
  const _SGameServerInfo* server = selectedServer();
  if (!server) return;
  Data::g_SWildCard = formatText("%s_%d", server->host, server->port);
  const uint32_t guild = Data::g_united.id;
  Data::g_UWildCard = guild > 0 ? formatText("%s_%d", Data::g_SWildCard, guild) : "";

  const nlohmann::ordered_json player = {{"uid", std::to_string(Data::g_player.roleId)},
                                         {"nickname", Data::g_player.name}};
  voice::Parameters parameters = {{1, player.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace)},
                                  {2, std::to_string(server->number)},
                                  {3, Data::g_SWildCard}};
  if (guild > 0) parameters.push_back({3, Data::g_UWildCard});
  parameters.push_back({4, uint8_t{1}});
  voice::send(kAccount, kLogin, parameters);
  enterChats();
}

}  // namespace GameNet
}  // namespace Halvorn
