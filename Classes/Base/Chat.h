#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <utility>
#include <vector>

// The chat. It has two channels: one for all players of a server, and one for the members of a guild. The messages go
// through the voice SDK (sdk/Voice.h), not through the game server. The channels receive messages from the login on,
// even while the chat screen is closed. Call everything here on the main thread.
namespace Halvorn {

struct ChatMessage {
  enum Kind : uint8_t { Voice = 1, Text = 2 } kind = Text;

  // The sender.
  bool isOwn = false;  // true if the player is the sender
  std::string name;
  int vipLevel = 0;
  int specialTitle = 0;  // id of an arena title; 0 for none

  // The text. For a voice message, the URL of the recording.
  std::string text;

  // Only for a voice message: the length of the recording, and the name of its file on the device.
  float seconds = 0;
  std::string file;

  // Only for the text kEscortNeedsHelp: the escort that needs help.
  uint32_t helpTeam = 0;
  int helpMap = 0;
};

// Texts that the game itself sends. The chat screen shows a sentence in their place. If a player types one of these
// texts, it isn't sent.
inline constexpr const char* kVipIsHere = "@0xffff";
inline constexpr const char* kEscortNeedsHelp = "@0xfffe";

class ChatChannel {
 public:
  // How a channel requests its *history*: the messages from before the player entered. They arrive in pages.
  struct HistoryRequest {
    int32_t firstPageSize;  // number of messages
    bool isRepeated;        // until the channel has messages
  };
  explicit ChatChannel(HistoryRequest historyRequest) : historyRequest_(historyRequest) {}

  // Connects this channel to the SDK's channel with the id, or to none for "". If the id has changed, removes the
  // messages and the draft, and requests the history.
  void enter(const std::string& id);
  const std::string& id() const { return id_; }

  // The latest messages, oldest first. The messages have consecutive numbers. A screen compares firstMessageNumber()
  // with its former value to find out which messages have been removed.
  static constexpr size_t kMostMessages = 44;
  const std::deque<ChatMessage>& messages() const { return messages_; }
  int firstMessageNumber() const { return firstMessageNumber_; }

  // Whether other players have sent messages that the player hasn't seen.
  bool hasUnreadMessages() const { return hasUnreadMessages_; }

  // Marks all messages as read. Returns whether any were unread.
  bool markAsRead() { return std::exchange(hasUnreadMessages_, false); }

  // The text that the player is typing. It stays while the chat screen is closed.
  std::string draft;

  // Sends a message to the other players, and adds it to the messages.
  void send(const std::string& text);
  void askForHelp(uint32_t escortTeam, int map);

  // A recording has to be uploaded before the other players can get it. So the player's own screen shows it first:
  // showRecording adds it to the messages, and sendRecording sends it after the upload.
  void showRecording(float seconds, const std::string& file);
  void sendRecording(float seconds, const std::string& file, const std::string& url);

  // --- Reports of the SDK ---

  // A page of the history. The SDK gives each message of a channel an index, which grows with time.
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
  void insertHistory();

  const HistoryRequest historyRequest_;
  std::string id_;
  std::deque<ChatMessage> messages_;
  int firstMessageNumber_ = 0;
  bool hasUnreadMessages_ = false;

  // The pages of the history that have arrived. When the last page is here, they are added to the messages.
  std::vector<ChatMessage> history_;  // newest first
  uint32_t oldestHistoryIndex_ = 0;   // 0 before the first page
  int missingHistoryPages_ = 0;
};

inline ChatChannel g_worldChat({.firstPageSize = 20, .isRepeated = true});
inline ChatChannel g_guildChat({.firstPageSize = 9, .isRepeated = false});

// Connects both channels to the SDK's channels with the ids in g_SWildCard and g_UWildCard.
void enterChats();
// Disconnects both channels and removes their messages.
void leaveChats();

}  // namespace Halvorn

namespace Halvorn::Data {

// The SDK's ids for the channels of the player's server and guild; "" for none.
extern std::string g_SWildCard, g_UWildCard;

}  // namespace Halvorn::Data

namespace Halvorn::GameNet {

// Sends the SDK's report on the device. Call this when the game starts.
void sendDeviceInfo();

// Logs the player in to the SDK and enters the channels. Call this after the login, and when the player's name or guild
// has changed.
void thirdLoginWithTT();
void logout();

// --- Nobody calls these yet

void getChannelInfo();
void channelVoiceMsg(const std::string& url, uint32_t duration, const std::string& channel, const std::string& extra);
void setVoicePath(const std::string& path);  // folder for recordings

}  // namespace Halvorn::GameNet
