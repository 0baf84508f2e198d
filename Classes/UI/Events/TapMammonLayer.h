#pragma once

#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Actions.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup of the wealth god. In a *run*, the player taps the god as often as he can while a countdown runs, and gets
// silver for each tap. A cool-down follows each run. After nine runs, the player can challenge the god. The challenge
// is a run in which the taps also take the god's life.
class TapMammonLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/TapManmon.layout"};

  TapMammonLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;
  bool onTouchBegan(engine::Touch& touch) override;

 private:
  // Handlers of the buttons
  void OnBtn_Start_Worship();
  void OnBtn_Worship_wu();
  void OnBtn_Please_God();
  void On_Btn_Update();

  // Functions that update the popup
  void showButtons();
  void showProperties();
  void showLife();
  void showCoolDown();

  // Timers and steps of a run
  void NumCountDownUpdate(float dt);
  void TapColdDown(float) { canTap_ = true; }  // timer that allows the next tap
  void endRun();
  void waitForReply(float);

  // Effects of a tap
  void showTap(engine::Point location);
  void hitGod(float textShift);
  void playEffect(const engine::act::ActionRef& effect, engine::Point position);
  void showRisingText(const std::string& text, engine::Color color, engine::Point position);

  bool isChallengeShown() const;

  // State of the run. After its end, the popup waits for the server's reply.
  enum { Idle, Running, WaitingForReply } state_ = Idle;
  bool isChallenge_ = false;  // whether the current run is the challenge; not used between the runs
  int countdown_ = 0;
  int taps_ = 0;
  bool canTap_ = true;  // false for a moment after each tap

  // The god's life in the challenge
  int64_t life_ = 0;
  int64_t fullLife_ = 0;

  GlobalScreenPointer<TapMammonLayer> globalPointer_;

  // Level of the god, and number of the run
  Part<engine::Label> title_manmon_lv{this, "title_manmon_lv"};
  Part<engine::Label> lb_manmon_guanka{this, "lb_manmon_guanka"};

  // The run: its countdown, and the chest for the silver, which is open and shines during the run
  Part<engine::Label> numCountDown{this, "numCountDown"};
  Part<engine::Sprite> m_pbox{this, "m_pbox"};              // chest
  Part<engine::Sprite> m_pLight_pos{this, "m_pLight_pos"};  // light of the chest

  // The god's life
  Part<engine::Node> m_pNode_progress{this, "m_pNode_progress"};
  Part<engine::ProgressBar> bg_progress_bar{this, "bg_progress_bar"};
  Part<engine::Label> lb_final_exp{this, "lb_final_exp"};

  // The properties that the god's level adds to the lead hero, and the hero's combat power
  Part<engine::Node> m_pNode_property{this, "m_pNode_property"};
  Part<engine::Label> lb_manmon_lv{this, "lb_manmon_lv"};
  Part<engine::Label> lb_property_zhanli{this, "lb_property_zhanli"};
  Parts<engine::Label, 4> properties_{this, {"lb_wg", "lb_sf", "lb_nl", "lb_qx"}};

  // The cool-down, and the price for ending it
  Part<engine::Node> m_pNode_time{this, "m_pNode_time"};
  Part<engine::Label> m_pTime{this, "m_pTime"};
  Part<engine::Label> m_pYuanBao_cost{this, "m_pYuanBao_cost"};

  // Content between the runs: an explanation of the run, and the buttons
  Part<engine::Node> m_pNode_hint{this, "m_pNode_hint"};
  Part<engine::Button> m_pStart_Worship{this, "m_pStart_Worship"};
  Part<engine::Button> m_pWorship_wu{this, "m_pWorship_wu"};
  Part<engine::Button> m_pPlease_God{this, "m_pPlease_God"};
};
extern TapMammonLayer* g_pTapMammonLayer;  // the open popup, or null

}  // namespace Halvorn
