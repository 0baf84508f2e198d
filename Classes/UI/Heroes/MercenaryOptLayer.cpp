#include "Classes/UI/Heroes/MercenaryOptLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/MercenaryOptSetting.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t usedUp = 874, left = 1315, needsVip = 1316;
}

constexpr int kVipLevels[] = {0, 1, 5, 8};  // by mode, counted from 0

}  // namespace

CMercenaryOptLayer::CMercenaryOptLayer() {
  static constexpr const char* kHandlers[] = {"OnBtn_Sliver_Click", "OnBtn_High_Click", "OnBtn_Gold_Click",
                                              "OnBtn_Extreme_Click"};
  for (int mode = 1; mode <= 4; ++mode) {
    onClick(kHandlers[mode - 1], [this, mode](engine::Node*) { EnterOptLayer(mode); });
  }
}

void CMercenaryOptLayer::updateLayer() {
  const int left = std::max(kMostSilverTrainings - g_player.silverTrainingsToday, 0);
  setText(m_pSliverOptLabel, texts::left, left, kMostSilverTrainings);
  setGreenOrRed(m_pSliverOptLabel, left > 0);
  const engine::Ref<engine::Label> others[] = {m_pHighOptLabel, m_pGoldOptLabel, m_pExtremeOptLabel};
  for (size_t i = 0; i < std::size(others); ++i) {
    const int vip = kVipLevels[i + 1];
    setText(others[i], texts::needsVip, vip);
    setGreenOrRed(others[i], g_player.vipLevel >= vip);
  }
}

void CMercenaryOptLayer::EnterOptLayer(int mode) {
  playClickSound();
  const int vip = kVipLevels[mode - 1];
  if (mode == 1 && g_player.silverTrainingsToday >= kMostSilverTrainings) return showTip(texts::usedUp);
  if (g_player.vipLevel < vip) return showTip(texts::needsVip, vip);
  openPopup<CMercenaryOptSetting>(hero_, mode);
}

}  // namespace Halvorn
