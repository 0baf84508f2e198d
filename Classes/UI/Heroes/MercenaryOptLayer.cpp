/*
 * Shows what limits each of the four training modes, and applies the same limits when the player
 * picks one. Silver mode depends on a daily count, the other modes on the player's VIP level. Both
 * the labels and the taps read `g_player` afresh, so a tap is judged by the present values even if
 * the labels are older.
 */
#include "Classes/UI/Heroes/MercenaryOptLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/MercenaryOptSetting.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t noTrainingsLeft = 874, trainingsLeft = 1315, neededVipLevel = 1316;
}

// Returns the VIP level that the player needs for a mode of attribute training.
int neededVipLevel(int mode) {
  switch (mode) {
    case AdvancedMode:
      return 1;
    case MasterMode:
      return 5;
    case SupremeMode:
      return 8;
    default:
      // Silver mode ends up here. With 0, it passes the VIP check in EnterOptLayer, so only the
      // daily count limits it.
      return 0;
  }
}

void showNeededVipLevel(const engine::Ref<engine::Label>& label, int mode) {
  const int vipLevel = neededVipLevel(mode);
  setText(label, texts::neededVipLevel, vipLevel);
  setGreenOrRed(label, g_player.vipLevel >= vipLevel);
}

}  // namespace

CMercenaryOptLayer::CMercenaryOptLayer() {
  onClick("OnBtn_Sliver_Click", [this](engine::Node*) { EnterOptLayer(SilverMode); });
  onClick("OnBtn_High_Click", [this](engine::Node*) { EnterOptLayer(AdvancedMode); });
  onClick("OnBtn_Gold_Click", [this](engine::Node*) { EnterOptLayer(MasterMode); });
  onClick("OnBtn_Extreme_Click", [this](engine::Node*) { EnterOptLayer(SupremeMode); });
}

void CMercenaryOptLayer::updateLayer() {
  // A count above the daily limit shows as 0 left, not as a negative number.
  const int trainingsLeft = std::max(kSilverTrainingsPerDay - g_player.silverTrainingsToday, 0);
  setText(m_pSliverOptLabel, texts::trainingsLeft, trainingsLeft, kSilverTrainingsPerDay);
  setGreenOrRed(m_pSliverOptLabel, trainingsLeft > 0);

  showNeededVipLevel(m_pHighOptLabel, AdvancedMode);
  showNeededVipLevel(m_pGoldOptLabel, MasterMode);
  showNeededVipLevel(m_pExtremeOptLabel, SupremeMode);
}

// Opens the popup for a mode. If the player can't use this mode, only shows the reason as a tip.
void CMercenaryOptLayer::EnterOptLayer(int mode) {
  playClickSound();
  const bool isDailyLimitReached = g_player.silverTrainingsToday >= kSilverTrainingsPerDay;
  if (mode == SilverMode && isDailyLimitReached) return showTip(texts::noTrainingsLeft);

  const int vipLevel = neededVipLevel(mode);
  // With VIP level 4, advanced mode (1) opens, but master mode (5) only shows the tip.
  if (g_player.vipLevel < vipLevel) return showTip(texts::neededVipLevel, vipLevel);
  // `heroUid_` is 0 until setHero is called, so that call must come first.
  openPopup<CMercenaryOptSetting>(heroUid_, mode);
}

}  // namespace Halvorn
