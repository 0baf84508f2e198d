#pragma once

#include <deque>

#include "Classes/Base/Chat.h"
#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Progress.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/TextInput.h"

namespace Halvorn {

// A message: a name, and in a bubble what was said, or how long a recording is.
class CChatRow : public CGameLayer {
 public:
  CChatRow();
  void show(const ChatMessage& message, bool inGuild);
  void setWidth(float width) { width_ = width; }
  void setPlaying(bool playing);

 private:
  void showText(const ChatMessage& message);
  void OnBtn_Assist_Click();

  ChatMessage message_;
  bool asksForHelp_ = false, announcesVip_ = false;
  float width_ = 0;
  bool playing_ = false;
  Part<engine::Label> name{this, "name"}, body{this, "body"};
  Part<engine::Button> bubble{this, "bubble"}, help{this, "help"};
  Part<engine::Sprite> m_VoiceFlag{this, "m_VoiceFlag"}, titleMark{this, "titleMark"};
};

// What is said on a server, or in a guild. The channels keep their messages themselves; this shows them, one row at a
// time, and lets the player join in by text or voice.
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
  void choose(ChatChannel& channel);
  void addRow(const ChatMessage& message);
  void dropRow();
  void placeRows(bool toEnd);
  void OnBtn_Send_Click();
  void endRecording(const engine::Touch& touch, bool send);

  ChatChannel* channel_ = &g_worldChat;
  std::deque<engine::Ref<CChatRow>> rows_;  // oldest first
  int firstShown_ = 0;                      // its number in the channel
  engine::Ref<engine::Touch> speaker_;      // the finger that records
  Part<engine::ScrollView> m_ContentLayer{this, "m_ContentLayer"};
  Part<engine::Label> empty{this, "empty"};
  Part<engine::EditBox> m_pInput{this, "m_pInput"};
  Part<engine::Button> m_BtnVoice{this, "m_BtnVoice"}, m_BtnWordChat{this, "m_BtnWordChat"},
      m_BtnTeamChat{this, "m_BtnTeamChat"};
  Part<engine::Node> m_NodeSpeaking{this, "m_NodeSpeaking"};
  Part<engine::ProgressBar> m_VoiceLevel{this, "m_VoiceLevel"};
};

}  // namespace Halvorn
