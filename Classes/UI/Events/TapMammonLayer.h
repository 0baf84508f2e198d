#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The god of wealth pays for every tap while a count of eight runs down. Nine such runs, and he can be challenged: then
// every tap costs him as much life as the lead hero has combat power.
class TapMammonLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/TapManmon.layout"};

  TapMammonLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;
  bool onTouchBegan(engine::Touch& touch) override;

 private:
  void OnBtn_Start_Worship();
  void OnBtn_Worship_wu();
  void OnBtn_Please_God();
  void On_Btn_Update();

  void NumCountDownUpdate(float dt);
  void TapColdDown(float) { tapReady_ = true; }
  void endRun();
  void awaitAnswer(float);
  void showCoolDown();
  void showLife();
  void strike(engine::Point at);
  void rise(const std::string& text, engine::Color color, engine::Point from);

  enum { Idle, Running, Reporting } state_ = Idle;
  bool isChallenge_ = false, tapReady_ = true;
  int taps_ = 0, count_ = 0;
  int64_t life_ = 0, fullLife_ = 0;

  GlobalScreenPointer<TapMammonLayer> globalPointer_;
  Part<engine::Label> title_manmon_lv{this, "title_manmon_lv"};
  Part<engine::Label> lb_manmon_guanka{this, "lb_manmon_guanka"};
  Part<engine::Label> numCountDown{this, "numCountDown"};
  Part<engine::Sprite> m_pbox{this, "m_pbox"};
  Part<engine::Sprite> m_pLight_pos{this, "m_pLight_pos"};
  Part<engine::Node> m_pNode_progress{this, "m_pNode_progress"};
  Part<engine::ProgressBar> bg_progress_bar{this, "bg_progress_bar"};
  Part<engine::Label> lb_final_exp{this, "lb_final_exp"};
  Part<engine::Node> m_pNode_property{this, "m_pNode_property"};
  Part<engine::Label> lb_manmon_lv{this, "lb_manmon_lv"};
  Part<engine::Label> lb_property_zhanli{this, "lb_property_zhanli"};
  Part<engine::Label> lb_wg{this, "lb_wg"};
  Part<engine::Label> lb_sf{this, "lb_sf"};
  Part<engine::Label> lb_nl{this, "lb_nl"};
  Part<engine::Label> lb_qx{this, "lb_qx"};
  Part<engine::Node> m_pNode_time{this, "m_pNode_time"};
  Part<engine::Label> m_pTime{this, "m_pTime"};
  Part<engine::Label> m_pYuanBao_cost{this, "m_pYuanBao_cost"};
  Part<engine::Node> m_pNode_hint{this, "m_pNode_hint"};
  Part<engine::Button> m_pStart_Worship{this, "m_pStart_Worship"};
  Part<engine::Button> m_pWorship_wu{this, "m_pWorship_wu"};
  Part<engine::Button> m_pPlease_God{this, "m_pPlease_God"};
};
extern TapMammonLayer* g_pTapMammonLayer;

}  // namespace Halvorn
