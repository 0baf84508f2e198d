#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <utility>
#include <vector>

// The chat. Players talk in two channels: one for the whole server, and one for each guild. The messages go through the
// voice SDK (sdk/Voice.h), not through the game server. The channels receive messages from the login on, even while the
// chat screen is closed. Call everything here on the main thread.
namespace Halvorn {

struct ChatMessage {
  enum Kind : uint8_t { Voice = 1, Text = 2 } kind = Text;

  // The sender.
  bool own = false;  // sent by the player
  std::string name;
  int vipLevel = 0;
  int specialTitle = 0;  // id of an arena title; 0 for none

  // The text, or the URL of a voice message.
  std::string text;

  // The recording of a voice message: its length, and the name of its file on the device.
  float seconds = 0;
  std::string file;

  // The escort that needs help, if the text is kEscortNeedsHelp.
  uint32_t helpTeam = 0;
  int helpMap = 0;
};

// Texts that stand for an event. The chat screen shows a sentence in their place, and players can't type them.
inline constexpr const char* kVipIsHere = "@0xffff";
inline constexpr const char* kEscortNeedsHelp = "@0xfffe";

class ChatChannel {
 public:
  // How a channel requests the messages that were sent before the player entered.
  struct HistoryRequest {
    int32_t count;    // negative, because the SDK counts back from the latest message
    bool isRepeated;  // until messages arrive
  };
  explicit ChatChannel(HistoryRequest historyRequest) : historyRequest_(historyRequest) {}

  // Connects the channel to the SDK's channel with this id; "" for none. Another id begins without messages.
  void enter(const std::string& id);
  const std::string& id() const { return id_; }

  // The latest messages, oldest first. They are numbered consecutively, so that a screen can tell which ones are new
  // and which ones are gone.
  static constexpr size_t kKept = 44;
  const std::deque<ChatMessage>& messages() const { return messages_; }
  int firstNumber() const { return firstNumber_; }

  // Whether others have sent messages since the player last looked at the channel.
  bool hasNews() const { return hasNews_; }

  // Marks all messages as read. Returns whether there were unread ones.
  bool see() { return std::exchange(hasNews_, false); }

  // The text that the player is typing. It stays while the chat screen is closed.
  std::string draft;

  void say(const std::string& text);
  void askForHelp(uint32_t escortTeam, int map);

  // Adds a recording of the player to the messages that he sees. Once it is uploaded, sendRecording sends it to others.
  void showRecording(float seconds, const std::string& file);
  void sendRecording(float seconds, const std::string& file, const std::string& url);

  // A part of the history, as the SDK sends it. The SDK gives each message an index; later messages have higher ones.
  struct HistoryPage {
    std::vector<ChatMessage> messages;  // newest first
    uint32_t newestIndex = 0;
    uint32_t oldestIndex = 0;
  };
  void onMessage(const ChatMessage& message);
  void onHistoryPage(HistoryPage page);

 private:
  void add(ChatMessage message);
  std::deque<ChatMessage> removeAllMessages();
  void requestHistory();
  void requestHistoryPage();

  const HistoryRequest historyRequest_;
  std::string id_;
  std::deque<ChatMessage> messages_;
  int firstNumber_ = 0;
  bool hasNews_ = false;

  // The part of the history that has arrived, until it is complete.
  std::vector<ChatMessage> history_;  // newest first
  uint32_t oldestHistoryIndex_ = 0;   // 0 before the first page
  int missingHistoryPages_ = 0;
};

inline ChatChannel g_worldChat({.count = -20, .isRepeated = true});
inline ChatChannel g_guildChat({.count = -9, .isRepeated = false});

// Connects both channels to the ids in g_SWildCard and g_UWildCard.
void enterChats();
void leaveChats();

}  // namespace Halvorn

namespace Halvorn::Data {

// The SDK's ids for the channels of the player's server and guild; "" for none.
extern std::string g_SWildCard, g_UWildCard;

}  // namespace Halvorn::Data

namespace Halvorn::GameNet {

void sendDeviceInfo();

// Logs in to the chat and enters the channels. Call it after the login, and when the player's name or guild has
// changed.
void thirdLoginWithTT();
void logout();

// --- Nobody calls these yet

void getChannelInfo();
void channelVoiceMsg(const std::string& url, uint32_t duration, const std::string& channel, const std::string& extra);
void setVoicePath(const std::string& path);  // folder for recordings

}  // namespace Halvorn::GameNet
