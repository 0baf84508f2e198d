#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Records.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// What battles have brought that nobody watched.
struct SweepResult {
  struct Amount {
    uint32_t caption;  // by its number
    std::function<std::string()> value;
  };
  std::string title, place;
  std::vector<Amount> amounts;
  uint32_t findsCaption = 1049;  // by its number
  std::vector<LogLine> finds;    // equipment, items and chests
  bool shop = false;             // shows the way to the VIP treasure shop
};

// Tells of them. Several can wait for the player, the newest on top.
class CBattleOffLineResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{
      .layout = "layout/zd/BattleOffLineResult.layout", .z = 10000, .parent = PopupPlace::RootScene};

  CBattleOffLineResultLayer();
  void Initialize(const SweepResult& result) { result_ = result; }
  void updateLayer() override;  // a login tells of its bonuses after the night

 private:
  void showAmounts();
  void showFinds();
  void OnBtn_HighShop_Click();

  SweepResult result_;

  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Label> m_lbMapName{this, "m_lbMapName"}, m_lbFindThing{this, "m_lbFindThing"};
  Part<engine::Layer> m_pAmounts{this, "m_pAmounts"};
  Part<engine::ScrollView> m_pResultLayer{this, "m_pResultLayer"};
  Part<engine::Button> m_BtnClose{this, "m_BtnClose"}, corner{this, "btnClose"};
  Part<engine::Button> m_BtnHighShop{this, "m_BtnHighShop"};
};

// Of a stage sweep, of quick battles, and of the time away from the game.
struct [[gnu::packed]] SweepAward {
  static constexpr size_t kTiers = 5;
  struct [[gnu::packed]] Tier {
    int16_t dropped, sold;
  };
  uint32_t experience, silver, seconds, battles;
  Tier equipment[kTiers];
};
static_assert(sizeof(SweepAward) == 36);
void showIdleResult(const SweepAward& award, const Chests& chests, bool isSweep);

// Of a boss, a noble house, a heart demon or the rush river, and a reincarnation stage. The drops have come before.
struct SweepGain {
  int experience = 0, silver = 0;
  int times = 1;
};
void showBossSweep(int chapter, const SweepGain& gain, const Chests& chests, bool shop);
void showNobleSweep(int stage, const SweepGain& gain);
void showTrialSweep(const GameNet::TrialSweep* swept, const SweepGain& gain);  // null when nobody knows any more
void showReincarnationSweep(int stage, const SweepGain& gain);

}  // namespace Halvorn
