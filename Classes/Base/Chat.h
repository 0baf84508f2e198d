#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <utility>
#include <vector>

// The two channels in which players talk: all of a server, and a guild. They listen from the login on, whether somebody
// looks or not. Main thread.
namespace Halvorn {

struct ChatMessage {
  enum Kind : uint8_t { Voice = 1, Text = 2 } kind = Text;
  bool own = false;
  std::string name;
  std::string text;  // of a voice message: where it can be had
  int vipLevel = 0, specialTitle = 0;
  uint32_t helpTeam = 0;  // of the escort that asks for help, and its map
  int helpMap = 0;
  float seconds = 0;
  std::string file;  // of a voice message
};

// These texts mean something to the game itself.
inline constexpr const char* kVipIsHere = "@0xffff";
inline constexpr const char* kEscortNeedsHelp = "@0xfffe";

class ChatChannel {
 public:
  // How much is asked for of what was said before, in one go or until something comes.
  struct History {
    int32_t count;
    bool insists;
  };
  explicit ChatChannel(History history) : history_(history) {}

  // Where the player talks from now on; "" for nowhere. Another place begins empty.
  void enter(const std::string& id);
  const std::string& id() const { return id_; }

  // The last ones, oldest first. They are numbered through, so that who shows them sees what is new or gone.
  static constexpr size_t kKept = 44;
  const std::deque<ChatMessage>& messages() const { return messages_; }
  int firstNumber() const { return firstNumber_; }

  // Whether others have spoken since the player looked.
  bool hasNews() const { return hasNews_; }
  bool see() { return std::exchange(hasNews_, false); }  // whether there were any

  // What the player is typing there, also while the chat is closed.
  std::string draft;

  void say(const std::string& text);
  void askForHelp(uint32_t escortTeam, int map);
  // What the player has recorded. He sees it at once; the others hear of it when it can be had.
  void showRecording(float seconds, const std::string& file);
  void sendRecording(float seconds, const std::string& file, const std::string& url);

  // What the SDK reports. It numbers messages in their order.
  struct Page {
    std::vector<ChatMessage> messages;  // newest first
    uint32_t newest = 0, oldest = 0;
  };
  void heard(const ChatMessage& message);
  void readHistory(Page page);

 private:
  friend class Recorder;
  void add(ChatMessage message);
  std::deque<ChatMessage> forgetMessages();
  void askHistory();
  void askPage();

  const History history_;
  std::string id_;
  std::deque<ChatMessage> messages_;
  int firstNumber_ = 0;
  bool hasNews_ = false;
  // The history as far as it has come, newest first.
  std::vector<ChatMessage> pages_;
  int pagesLeft_ = 0;
  uint32_t oldest_ = 0;
};

inline ChatChannel g_worldChat({.count = -20, .insists = true});
inline ChatChannel g_guildChat({.count = -9, .insists = false});

// Into the channels that the login names, or the guild; and out of them when the player leaves the game.
void enterChats();
void leaveChats();

}  // namespace Halvorn

namespace Halvorn::Data {

// The channels of the chat: that of the player's server, and that of the guild; "" without one.
extern std::string g_SWildCard, g_UWildCard;

}  // namespace Halvorn::Data

namespace Halvorn::GameNet {

void sendDeviceInfo();
// Brings the player into the channels: after the login, and whenever the guild changes.
void thirdLoginWithTT();
void logout();

// --- Nobody calls these yet

void getChannelInfo();
void channelVoiceMsg(const std::string& url, uint32_t duration, const std::string& channel, const std::string& extra);
void setVoicePath(const std::string& path);  // for recordings

}  // namespace Halvorn::GameNet
