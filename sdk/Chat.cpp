/*
 * Keeps the messages of the world chat and the guild chat, and records, sends and plays voice
 * messages through the voice SDK. enterChats gives both channels their ids, which makes them ask
 * for their history. The SDK's answers arrive in VoImCallback, which passes messages to the
 * channel with the same id, and news about uploads and playback to g_recorder. What the player
 * says is added to his own list at once, without waiting for the SDK. A recording passes through
 * begin, end and uploaded, and only the last of these sends it to the others.
 */
#include "sdk/Chat.h"

#include <algorithm>
#include <charconv>
#include <ctime>

#include "Classes/Base/RootScene.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/NetWork/GameNet.h"
#include "engine/Audio.h"
#include "sdk/Voice.h"

namespace Halvorn {
namespace {

// Types and commands are the SDK's.
constexpr uint32_t kAccount = 1, kChannel = 6, kVoice = 9;
enum AccountReport { LoggedIn = 69633, LoggedInAgain = 69635 };
// SayText, SendVoice and AskHistory are sent to the SDK, while Heard and HistoryPage come from it.
enum ChannelCommand { SayText = 90114, SendVoice = 90115, Heard = 90116, AskHistory = 90117, HistoryPage = 90118 };
// The numbers count up from Record, so Uploaded is 102402 and StopPlaying 102405. Changing the
// order would change the commands.
enum VoiceCommand { Record = 102400, StopRecording, Uploaded, Play, Played, StopPlaying };

// 0 until the SDK reports the login. Messages whose sender is 0 are dropped, so before the login
// no message counts as the player's own.
uint32_t ownChatId = 0;

// --- What travels with a message: VIP level, special title, and for an escort its team and map ---

std::string ownExtra() {
  // The final comma lets askForHelp append the team and the map as the third and fourth value.
  return formatText("%d,%d,", +Data::g_player.vipLevel, +Data::g_arena.specialTitleOf(Data::g_player.roleId));
}

// Reads up to four numbers separated by commas. "12,0,5,3" gives VIP level 12, title 0, team 5 and
// map 3; "12,0," leaves team and map at 0. A part that isn't a number counts as 0.
void readExtra(std::string_view extra, ChatMessage& message) {
  std::array<int, 4> values{};
  size_t read = 0;
  while (read < values.size() && !extra.empty()) {
    const size_t comma = std::min(extra.find(','), extra.size());
    std::from_chars(extra.data(), extra.data() + comma, values[read++]);
    // The last part has no comma behind it, so the length is limited to what is left.
    extra.remove_prefix(std::min(comma + 1, extra.size()));
  }
  if (read < 2) return;  // no such list
  message.vipLevel = values[0];
  message.specialTitle = values[1];
  message.helpTeam = static_cast<uint32_t>(std::max(values[2], 0));
  message.helpMap = values[3];
}

// Reads the player's own list with readExtra, so that his copy of the message gets the same values
// as the others'.
ChatMessage ownMessage(ChatMessage::Kind kind, const std::string& text) {
  ChatMessage message{.kind = kind, .own = true, .name = Data::g_player.name, .text = text};
  readExtra(ownExtra(), message);
  return message;
}

// --- What the SDK reports ---

ChatChannel* channelOf(const std::string& id) {
  for (ChatChannel* channel : {&g_worldChat, &g_guildChat}) {
    // A channel that has been left has the id "", so a report without an id must not match it.
    if (!id.empty() && channel->id() == id) return channel;
  }
  return nullptr;
}

// Live messages and those of the history have the same fields in the same order, from different tags on.
ChatMessage readMessage(const voice::Parameters& in, uint32_t first, int delay) {
  // With `first` = 1, a live message has its sender in tag 1, its text in 2, its name in 3, its
  // kind in 6 and its file in 10. In the history, `first` is 3 and all these tags are higher by 2.
  ChatMessage message{
      .kind = voice::number(in, first + 5) == ChatMessage::Voice ? ChatMessage::Voice : ChatMessage::Text,
      .own = voice::number(in, first) == ownChatId,
      .name = voice::text(in, first + 2),
      .text = voice::text(in, first + 1)};
  readExtra(voice::text(in, first + 3), message);
  // Signed, because the delay can be longer than the recording: 3450 ms become 3 seconds, and 300
  // ms become 0.
  const int milliseconds = static_cast<int>(voice::number(in, first + 8)) - delay;
  message.seconds = static_cast<float>(std::max(milliseconds, 0)) / 1000;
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

void readHistory(const voice::Parameters& in) {
  constexpr uint32_t kObject = 1, kIndex = 1, kFirst = 3;
  // Without this, an empty second page would find no channel, and the first page would stay in
  // pages_ without being shown.
  static std::string channelId;  // an empty page belongs to the channel of the one before
  std::vector<ChatMessage> page;
  uint32_t lastIndex = 0;
  for (const voice::Parameter& parameter : in) {
    const auto* object = std::get_if<voice::Parameters>(&parameter.value);
    // The list ends at the first parameter that isn't a message with a sender.
    if (parameter.tag != kObject || !object || voice::number(*object, kFirst) == 0) break;
    page.push_back(readMessage(*object, kFirst, 0));
    channelId = channelIn(*object, kFirst);
    lastIndex = voice::number(*object, kIndex);
  }
  if (ChatChannel* channel = channelOf(channelId)) channel->readHistory(std::move(page), lastIndex);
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
      if (command == Uploaded) {
        g_recorder.uploaded(static_cast<float>(voice::number(in, 1)) / 1000, voice::text(in, 2));
      }
      if (command == Played) g_recorder.stopPlaying();
      break;
    default:
      break;
  }
}

// --- Recordings ---

std::string recordingPath(const std::string& file) { return formatText("%s/%s", Config::VoPath, file); }

// Others send names of files, too.
bool isPlainName(const std::string& file) {
  // The name is appended to Config::VoPath. A separator or ".." could lead out of that folder.
  return !file.empty() && file.find_first_of("/\\") == file.npos && file != "." && file != "..";
}

void resumeMusicSoon() {
  // The conditions are checked when the time is up, not now, so a recording or playback that
  // starts within these 0.3 seconds keeps the music paused.
  Game::g_RootScene->scheduleOnce("music after voice", 0.3f, [](float) {
    if (Sound::g_bMusicVolumeValid && !g_recorder.isRecording() && !g_recorder.isPlaying())
      engine::audio::resumeMusic();
  });
}

}  // namespace

// --- A channel ---

void ChatChannel::enter(const std::string& id) {
  // Entering the same channel again keeps its messages. The id "" leaves the channel, because
  // askHistory then asks for nothing.
  if (id == id_) return;
  id_ = id;
  // Must come before askHistory, which does nothing while there are messages.
  forgetMessages();
  pages_.clear();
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
  // ownMessage has set only the VIP level and the title. This adds the team and the map.
  readExtra(extra, message);
  add(std::move(message));
}

void ChatChannel::heard(const ChatMessage& message) {
  add(message);
  // Only the first news updates the screens; further messages find hasNews_ already set.
  if (!std::exchange(hasNews_, true)) Game::g_RootScene->updateScreens();
}

// Keeps at most kKept messages. firstNumber_ grows with each one dropped, so the number of a
// message, firstNumber_ plus its index, stays the same.
void ChatChannel::add(ChatMessage message) {
  messages_.push_back(std::move(message));
  if (messages_.size() <= kKept) return;
  messages_.pop_front();
  ++firstNumber_;
}

// Moves firstNumber_ past the removed messages, so that their numbers aren't used again: with 5
// and three messages, the next one gets 8.
std::deque<ChatMessage> ChatChannel::forgetMessages() {
  firstNumber_ += static_cast<int>(messages_.size());
  return std::exchange(messages_, {});
}

// Starts over with the first of two pages. A channel that insists repeats this every 2 seconds
// until it has a message or is left.
void ChatChannel::askHistory() {
  constexpr int kPages = 2;
  constexpr float kPatience = 2;
  if (id_.empty() || !messages_.empty()) return;
  pagesLeft_ = kPages;
  pages_.clear();
  voice::send(kChannel, AskHistory, {{1, 0u}, {2, static_cast<uint32_t>(history_.count)}, {3, id_}});
  if (history_.insists) Game::g_RootScene->scheduleOnce("chat history", kPatience, [this](float) { askHistory(); });
}

// Collects the pages and asks for the next one from lastIndex on. Once the last page is here, it
// rebuilds the list. Pages that nobody has asked for are ignored.
void ChatChannel::readHistory(std::vector<ChatMessage> page, uint32_t lastIndex) {
  constexpr int32_t kMore = -20;
  if (pagesLeft_ == 0) return;
  std::ranges::move(page, std::back_inserter(pages_));
  if (--pagesLeft_ > 0) {
    return voice::send(kChannel, AskHistory, {{1, lastIndex}, {2, static_cast<uint32_t>(kMore)}, {3, id_}});
  }
  // All of it was said before whatever has been heard meanwhile.
  const std::deque<ChatMessage> since = forgetMessages();
  // The pages run from the newest message to the oldest, so they are added backwards: 9, 8 and
  // then 7, 6 become 6, 7, 8, 9.
  for (auto message = pages_.rbegin(); message != pages_.rend(); ++message)
    add(std::move(*message));
  for (const ChatMessage& message : since)
    add(message);
  pages_.clear();
}

void enterChats() {
  constexpr int kAnnouncedVip = 12;
  voice::onReport(VoImCallback);
  // Must be determined before enter changes the id. Calling enterChats again for the same world
  // chat thus announces nothing.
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

// --- The recorder ---

bool Recorder::begin(ChatChannel& channel) {
  // An upload also blocks a new recording, because file_, channel_ and wanted_ still belong to the
  // old one.
  if (isPlaying_ || state_ != State::Idle) return false;
  state_ = State::Recording;
  sinceState_ = 0;
  // Only the pointer is kept, and uploaded still uses it, so the channel must live until then.
  channel_ = &channel;
  file_ = formatText("%d%d%d%lld.amr", Config::g_iPlatfromID, GameNet::g_ServerIndex, Data::g_player.roleId,
                     static_cast<long long>(std::time(nullptr)));
  engine::audio::pauseMusic();
  voice::send(kVoice, Record, {{1, recordingPath(file_)}});
  return true;
}

// Stops the recording. Without `send`, the state still becomes Uploading, but uploaded then
// discards the result.
void Recorder::end(bool send) {
  if (state_ != State::Recording) return;
  voice::send(kVoice, StopRecording);
  resumeMusicSoon();
  state_ = State::Uploading;
  wanted_ = send;
  if (send) {
    ChatMessage message = ownMessage(ChatMessage::Voice, "");
    // The time since begin is the length of the recording, so it must be read before the reset
    // below.
    message.seconds = sinceState_;
    message.file = file_;
    channel_->add(std::move(message));
  }
  sinceState_ = 0;
}

void Recorder::uploaded(float seconds, const std::string& url) {
  // A report that comes after update has given up finds the state Idle and sends nothing.
  if (std::exchange(state_, State::Idle) != State::Uploading || !wanted_) return;
  voice::send(kChannel, SendVoice,
              {{1, url}, {2, static_cast<uint32_t>(seconds * 1000)}, {3, channel_->id()}, {4, file_}, {5, ownExtra()}});
}

bool Recorder::play(const ChatMessage& message) {
  if (isPlaying_ || state_ == State::Recording) return false;
  if (!isPlainName(message.file)) {
    Logger::LogWarn("a voice message wants the file %s", message.file.c_str());
    return false;
  }
  isPlaying_ = true;
  engine::audio::pauseMusic();
  voice::send(kVoice, Play, {{1, recordingPath(message.file)}, {2, message.text}});
  return true;
}

void Recorder::stopPlaying() {
  // Both the player and the SDK's report Played can end the playback. The second call does
  // nothing.
  if (!std::exchange(isPlaying_, false)) return;
  voice::send(kVoice, StopPlaying);
  resumeMusicSoon();
  Game::g_RootScene->updateScreens();
}

// Counts the seconds since begin or end. Without the limit, a lost upload would block begin for
// good.
void Recorder::update(float dt) {
  constexpr float kPatience = 10;  // for an upload that never comes
  sinceState_ += dt;
  if (state_ == State::Uploading && sinceState_ > kPatience) state_ = State::Idle;
}

}  // namespace Halvorn
