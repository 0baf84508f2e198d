#include "Classes/UI/Campaign/QiyuLayer.h"

#include "Classes/Base/LayoutFiles.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Campaign/HDBaiHuaGuLayer.h"
#include "Classes/UI/Campaign/HDExchangeLayer.h"
#include "Classes/UI/Campaign/HDQMHJLayer.h"
#include "Classes/UI/Campaign/LDLHLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t vipLevelTooLow = 1829;
}

// Returns whether the player can open the tab. Only the tab of the world boss requires a VIP level. If the player's VIP
// level is too low, shows a tip.
bool requireTab(int tab) {
  if (tab != CQiyuLayer::WorldBoss) return true;
  const WorldBossData* rules = tables().worldBossData.getWorldBossConfig();
  if (!rules) return false;
  if (Data::g_player.vipLevel >= rules->vipLevel) return true;
  showTip(texts::vipLevelTooLow, rules->vipLevel);
  return false;
}

}  // namespace

CQiyuLayer* g_pHuodongLayer = nullptr;

CQiyuLayer::CQiyuLayer() : globalPointer_(g_pHuodongLayer, this) {
  onClick("OnBtn_Exchange_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CHDExchangeLayer>();
  });
}

void CQiyuLayer::onNodeLoaded() {
  const auto makeRushRiver = [] { return createFromLayout<CLDLHLayer>("layout/hd/LDLHLayer.layout"); };
  const auto makeDreamland = [] { return createFromLayout<CHDQMHJLayer>("layout/hd/HDQMHJLayer.layout"); };
  const auto makeValley = [] { return createFromLayout<CHDBaiHuaGuLayer>("layout/hd/HDBaiHuaGuLayer.layout"); };

  // In the order of the enum Tab.
  tabs_.add(m_pBtnRiver, makeRushRiver, m_TableNode);
  tabs_.add(m_pBtnDreamland, makeDreamland, m_TableNode);
  tabs_.add(m_pBtnValley, makeValley, m_TableNode);
  tabs_.add(m_pBtnBoss);  // showBoss adds the content

  tabs_.setChoiceCheck(requireTab);
  tabs_.onChoose([this](int tab) { showTab(tab); });
  tabs_.choose(RushRiver);
}

void CQiyuLayer::onEnter() {
  CGameLayer::onEnter();
  m_pBtnBoss->setVisible(true);
}

void CQiyuLayer::SetHuoDongType(int tab) {
  // Callers should use showBoss for the tab of the world boss. If they don't, this logs an error, but the tab is chosen
  // all the same.
  HALVORN_CHECK(tab < WorldBoss, "SetHuoDongType() ID Error");
  const bool isTab = tab >= RushRiver && tab <= WorldBoss;
  if (!isTab) return;

  m_pBtnBoss->setVisible(tab == WorldBoss);
  if (requireTab(tab)) showTab(tab);
}

// Shows the tab that the player or another screen has chosen.
void CQiyuLayer::showTab(int tab) {
  if (tab == WorldBoss) {
    const bool isBossAwaited = Data::g_events.iBossHuodongCountdown > 0;
    return showBoss(isBossAwaited ? Page::WorldBossIntro : Page::WorldBoss);
  }
  tabs_.choose(tab);
  setShown(bossScreen_, false);
}

// --- The world boss ---

void CQiyuLayer::showBoss(int pageId) {
  if (bossPageId_ != pageId) {
    bossPageId_ = pageId;
    if (!loadBossScreen()) return;
  }
  tabs_.choose(WorldBoss);
  setShown(bossScreen_, true);
}

// Replaces the screen of the world boss with the one that belongs to bossPageId_. Returns false if the new screen can't
// be loaded.
bool CQiyuLayer::loadBossScreen() {
  if (bossScreen_) bossScreen_->removeFromParent();
  bossScreen_ = engine::readLayout(pageLayout(bossPageId_));
  if (!bossScreen_) return false;

  m_TableNode->addChild(bossScreen_);
  callScreens(bossScreen_, &CGameLayer::updateLayer);
  return true;
}

}  // namespace Halvorn
