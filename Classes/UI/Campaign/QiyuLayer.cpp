#include "Classes/UI/Campaign/QiyuLayer.h"

#include "Classes/Base/LayoutFiles.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Campaign/HDBaiHuaGuLayer.h"
#include "Classes/UI/Campaign/HDExchangeLayer.h"
#include "Classes/UI/Campaign/HDQMHJLayer.h"
#include "Classes/UI/Campaign/LDLHLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t needsVip = 1829;
}

// A tip says why not.
bool mayOpen(int tab) {
  const WorldBossData* boss = tables().worldBossData.getWorldBossConfig();
  if (tab != CQiyuLayer::WorldBoss) return true;
  if (!boss) return false;
  if (Data::g_player.vipLevel >= boss->vipLevel) return true;
  showTip(texts::needsVip, boss->vipLevel);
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
  tabs_.add(m_pBtnRiver, [] { return createFromLayout<CLDLHLayer>("layout/hd/LDLHLayer.layout"); }, m_TableNode);
  tabs_.add(
      m_pBtnDreamland, [] { return createFromLayout<CHDQMHJLayer>("layout/hd/HDQMHJLayer.layout"); }, m_TableNode);
  tabs_.add(
      m_pBtnValley, [] { return createFromLayout<CHDBaiHuaGuLayer>("layout/hd/HDBaiHuaGuLayer.layout"); }, m_TableNode);
  tabs_.add(m_pBtnBoss);
  tabs_.setChoiceCheck(mayOpen);
  tabs_.onChoose([this](int tab) { show(tab); });
  tabs_.choose(RushRiver);
}

void CQiyuLayer::onEnter() {
  CGameLayer::onEnter();
  m_pBtnBoss->setVisible(true);
}

void CQiyuLayer::SetHuoDongType(int tab) {
  HALVORN_CHECK(tab < WorldBoss, "SetHuoDongType() ID Error");
  if (tab < RushRiver || tab > WorldBoss) return;
  m_pBtnBoss->setVisible(tab == WorldBoss);
  if (mayOpen(tab)) show(tab);
}

void CQiyuLayer::show(int tab) {
  if (tab == WorldBoss)
    return showBoss(Data::g_events.iBossHuodongCountdown > 0 ? Page::WorldBossIntro : Page::WorldBoss);
  tabs_.choose(tab);
  setShown(boss_, false);
}

void CQiyuLayer::showBoss(int screen) {
  if (std::exchange(bossScreen_, screen) != screen) {
    if (boss_) boss_->removeFromParent();
    boss_ = engine::readLayout(pageLayout(screen));
    if (!boss_) return;
    m_TableNode->addChild(boss_);
    callScreens(boss_, &CGameLayer::updateLayer);
  }
  tabs_.choose(WorldBoss);
  setShown(boss_, true);
}

}  // namespace Halvorn
