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
  // Makes the symbol of a voice message blink while the message is being played.
  void setPlaying(bool isPlaying);

 private:
  void showTexts();
  void wrapText();
  void placeParts(float rowWidth);
  engine::Size bubbleSize() const;
  float xFromSide(float distance) const;
  void placeName(float y);
  void placeBubble(engine::Size size, float y);
  void OnBtn_Play_Click();
  void OnBtn_Assist_Click();

  ChatMessage message_;
  // The game itself sends the texts kEscortNeedsHelp (to the guild) and kVipIsHere (to the server). These are codes, in
  // place of which the row shows a sentence.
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
