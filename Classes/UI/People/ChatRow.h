#pragma once

#include "Classes/Base/Chat.h"
#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A message in the chat: the sender's name, and below it a bubble with the text. The bubble of a voice message shows
// the length of the recording, and a tap on it plays the recording.
class CChatRow : public CGameLayer {
 public:
  CChatRow();
  // Shows a message of the channel. The row gets this width, and the height that the message needs.
  void show(const ChatMessage& message, const ChatChannel& channel, float width);
  // Sets whether the voice message is being played. Its symbol blinks meanwhile.
  void setPlaying(bool isPlaying);

 private:
  void showTexts();
  void placeParts(float rowWidth);
  void wrapText();
  engine::Size bubbleSize() const;
  void OnBtn_Play_Click();
  void OnBtn_Assist_Click();

  ChatMessage message_;
  // Whether the text is kEscortNeedsHelp in the guild's channel, or kVipIsHere in the server's channel. These texts are
  // codes. The chat shows a sentence in place of each.
  bool isCallForHelp_ = false;
  bool isVipAnnouncement_ = false;
  bool isPlaying_ = false;

  Part<engine::Label> name{this, "name"};
  Part<engine::Sprite> titleMark{this, "titleMark"};  // shown for players with special titles

  Part<engine::Button> bubble{this, "bubble"};
  Part<engine::Label> body{this, "body"};  // text in the bubble
  Part<engine::Sprite> m_VoiceFlag{this, "m_VoiceFlag"};
  Part<engine::Button> help{this, "help"};  // opens the escort that needs help
};

}  // namespace Halvorn
