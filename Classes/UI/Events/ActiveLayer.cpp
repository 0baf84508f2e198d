#include "Classes/UI/Events/ActiveLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Swipe.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/Activities.h"
#include "Classes/UI/Events/ActiveInviteLayer.h"
#include "Classes/UI/Events/ActiveRaceLayer.h"
#include "Classes/UI/Events/ChickenLayer.h"
#include "Classes/UI/Events/HongbaoLayer.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t activityHasNotBegun = 427, activityIsOver = 1134;
}

// --- The contents of the tabs ---

// Loads a part of the shop. Its layout begins at the top of the bottom bar, not at the lower edge of the page.
engine::Ref<engine::Node> loadShopTab(const std::string& layout) {
  constexpr float kBottomBarHeight = 98;
  const auto content = engine::readLayout(layout);
  if (content) content->setPosition(0, kBottomBarHeight);
  return content;
}

engine::Ref<engine::Node> makeRaceTab(GameNet::Race race) {
  const auto content = createFromLayout<CActiveRaceLayer>("layout/Active/ActiveRace.layout");
  content->show(race);
  return content;
}

// --- Whether the player can open a tab ---

bool isRaceTab(int tab) { return tab == CActiveLayer::LevelRace || tab == CActiveLayer::PowerRace; }

// Returns whether the activity of a tab is running. If not, shows a tip.
bool requireRunningActivity(int tab) {
  if (isRaceTab(tab)) {
    const auto race = tab == CActiveLayer::LevelRace ? GameNet::LevelRace : GameNet::PowerRace;
    const Data::ServerEvent* event = g_player.FindServerEvent(race);
    const bool isRunning = event && event->running != 0;
    if (isRunning) return true;

    const bool isOver = event && event->timeLeft <= 0;
    showTip(isOver ? texts::activityIsOver : texts::activityHasNotBegun);
    return false;
  }

  const bool isWithoutPackets = tab == CActiveLayer::RedPackets && g_events.vHbActivity.empty();
  if (isWithoutPackets) showTip(texts::activityHasNotBegun);
  return !isWithoutPackets;
}

}  // namespace

void CActiveLayer::onNodeLoaded() {
  const auto addTab = [this](Tab tab, Tabs::MakeContent makeContent) {
    tabs_.add(tabButtons_[tab], std::move(makeContent), m_TableNode);
  };
  addTab(FirstRecharge, [] { return loadShopTab("layout/jl/JiangliShouchongLayer.layout"); });
  addTab(LevelRace, [] { return makeRaceTab(GameNet::LevelRace); });
  addTab(PowerRace, [] { return makeRaceTab(GameNet::PowerRace); });
  addTab(RedPackets, [] { return createFromLayout<CHongbaoLayer>("layout/Active/HongbaoLayer.layout"); });
  addTab(Invitations, [] { return createFromLayout<CActiveInviteLayer>("layout/Active/ActiveInvite.layout"); });
  addTab(Meal, [] { return createFromLayout<CChickenLayer>("layout/Active/ChickenLayer.layout"); });

  // The tab RechargeGifts has no button in the row of tabs, but one of its own.
  tabs_.add(m_pBtnDanchong, [] { return loadShopTab("layout/sc/ScChongzhiGiftLayer.layout"); }, m_TableNode);

  tabs_.setChoiceCheck(requireRunningActivity);
  tabs_.onChoose([this](int tab) { onTabChosen(tab); });
  tabs_.choose(FirstRecharge);
}

void CActiveLayer::onTabChosen(int tab) {
  if (tab == Meal) GameNet::requestMealStatus();

  // The red packets begin with the list of all packets, even if one of them was shown before.
  auto* redPackets = dynamic_cast<CHongbaoLayer*>(tabs_.content(tab));
  if (redPackets) redPackets->showDetail(false);
  updateLayer();
}

void CActiveLayer::onEnter() {
  CGameLayer::onEnter();
  enableTouch();
}

void CActiveLayer::onExit() {
  disableTouch();
  CGameLayer::onExit();
}

void CActiveLayer::requestData() {
  const bool areInviteLevelsKnown = g_events.inviteHigherLevel != 0 && g_events.inviteLowerLevel != 0;
  if (!areInviteLevelsKnown) GameNet::requestInviteLevels();
  if (g_events.inviterList.empty()) GameNet::requestInvited();
  GameNet::requestMealStatus();  // for the badge of its tab
}

void CActiveLayer::onTouchEnded(engine::Touch& touch) {
  const int chosenTab = tabs_.chosenIndex();
  const int nextTab = chosenTab + swipeStep(touch);
  if (nextTab == chosenTab) return;

  const bool canSwipeFrom = chosenTab <= PowerRace;
  const bool canSwipeTo = nextTab >= FirstRecharge && nextTab <= PowerRace;
  if (canSwipeFrom && canSwipeTo) tabs_.tap(nextTab);
}

void CActiveLayer::updateLayer() {
  m_pBtnDanchong->setVisible(tabs_.chosenIndex() == FirstRecharge);

  constexpr uint8_t kGiftClaimed = 0x0F;  // any of these bits of `firstRecharge`
  const bool hasRecharged = g_player.rechargedOffers != 0;
  const bool isGiftClaimed = (g_player.firstRecharge & kGiftClaimed) != 0;
  const auto openPackets = std::ranges::count(g_events.vHbActivity, false, &Data::EventRedPacket::grabbed);

  showBadge(FirstRecharge, hasRecharged && !isGiftClaimed ? 1 : 0);
  showBadge(LevelRace, g_player.GetKfHuodongRewardCJNum());
  showBadge(PowerRace, g_player.GetKfHuodongRewardZLNum());
  showBadge(RedPackets, static_cast<int>(openPackets));
  showBadge(Invitations, static_cast<int>(g_events.InviterAwardStatus.size()));
  showBadge(Meal, g_events.CanEatChicken ? 1 : 0);
}

void CActiveLayer::showBadge(Tab tab, int count) {
  badges_[tab]->setVisible(count > 0);
  badgeNumbers_[tab]->setText(std::to_string(count));
}

}  // namespace Halvorn
