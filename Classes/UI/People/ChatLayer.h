#pragma once

#include <deque>

#include "Classes/Base/Chat.h"
#include "Classes/Base/Popups.h"
#include "Classes/UI/People/ChatRow.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/ScrollView.h"
#include "engine/TextInput.h"

namespace Halvorn {

// The chat. Shows the messages of one of the two channels, and lets the player send texts and voice messages. To record
// a voice message, he holds the voice button.
class CChatLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ChatLayer.layout"};

  CChatLayer();
  void Initialize(ChatChannel* channel);
  void onExit() override;
  void updateLayer() override;
  void update(float dt) override;

  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch& touch) override;

 private:
  void OnBtn_WordChat_Click();
  void OnBtn_TeamChat_Click();
  void showChannel(ChatChannel& channel);

  void removeOutdatedRows();
  void removeFirstRow();
  void addNextRow();
  void addRow(const ChatMessage& message);
  enum class Scroll { ToEnd, KeepPlace };
  void placeRows(Scroll scroll);

  void OnBtn_Send_Click();
  void beginRecording(engine::Touch& touch);
  enum class Recording { Send, Discard };
  void endRecording(const engine::Touch& touch, Recording recording);

  ChatChannel* channel_ = &g_worldChat;

  Part<engine::Button> m_BtnWordChat{this, "m_BtnWordChat"};  // tab of the server's channel
  Part<engine::Button> m_BtnTeamChat{this, "m_BtnTeamChat"};  // tab of the guild's channel

  Part<engine::ScrollView> m_ContentLayer{this, "m_ContentLayer"};
  std::deque<engine::Ref<CChatRow>> rows_;  // oldest message first
  // Number of the message in the first row (see ChatChannel::firstMessageNumber).
  int messageNumberOfFirstRow_ = 0;
  Part<engine::Label> empty{this, "empty"};  // says that there are no messages

  Part<engine::EditBox> m_pInput{this, "m_pInput"};

  Part<engine::Button> m_BtnVoice{this, "m_BtnVoice"};
  engine::Ref<engine::Touch> recordingFinger_;  // null if no finger holds the voice button
  // Shown during a recording. The bar is only an animation and doesn't measure the voice.
  Part<engine::Node> m_NodeSpeaking{this, "m_NodeSpeaking"};
  Part<engine::ProgressBar> m_VoiceLevel{this, "m_VoiceLevel"};
};

}  // namespace Halvorn
