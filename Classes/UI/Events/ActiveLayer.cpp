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

// Creates the content of a tab about recharges. The classes of these tabs are in Classes/UI/Shop. Their layouts begin
// above the bottom bar, not at the lower edge of the screen, so the content is moved up.
engine::Ref<engine::Node> makeRechargeTab(const std::string& layout) {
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

// Returns whether the race is running. If not, shows a tip.
bool requireRunningRace(GameNet::Race race) {
  const Data::ServerEvent* event = g_player.FindServerEvent(race);
  const bool isRunning = event && event->running != 0;
  if (isRunning) return true;

  const bool isOver = event && event->timeLeft <= 0;
  showTip(isOver ? texts::activityIsOver : texts::activityHasNotBegun);
  return false;
}

// Returns whether there are red packets. If not, shows a tip.
bool requireRedPackets() {
  const bool hasRedPackets = !g_events.vHbActivity.empty();
  if (!hasRedPackets) showTip(texts::activityHasNotBegun);
  return hasRedPackets;
}

// Returns whether the player can open the tab. If not, shows the reason as a tip.
bool requireOpenTab(int tab) {
  switch (tab) {
    case CActiveLayer::LevelRace:
      return requireRunningRace(GameNet::LevelRace);
    case CActiveLayer::PowerRace:
      return requireRunningRace(GameNet::PowerRace);
    case CActiveLayer::RedPackets:
      return requireRedPackets();
    default:
      return true;
  }
}

// --- The numbers on the badges ---

// Returns whether the player can claim the gift for his first recharge.
bool isFirstRechargeGiftReady() {
  constexpr uint8_t kClaimedBits = 0x0F;                    // the gift is claimed if any of them is set
  const bool hasRecharged = g_player.rechargedOffers != 0;  // each bit stands for a bought offer
  const bool isClaimed = (g_player.firstRecharge & kClaimedBits) != 0;
  return hasRecharged && !isClaimed;
}

// Returns the number of rewards that the player can claim in a race.
int countRaceRewards(GameNet::Race race) {
  return race == GameNet::LevelRace ? g_player.GetKfHuodongRewardCJNum() : g_player.GetKfHuodongRewardZLNum();
}

// Returns the number of red packets of which the player hasn't grabbed his share.
int countUngrabbedRedPackets() {
  const auto isUngrabbed = [](const Data::EventRedPacket& packet) { return !packet.grabbed; };
  return static_cast<int>(std::ranges::count_if(g_events.vHbActivity, isUngrabbed));
}

// Returns the number of rewards for invitations that the player can claim.
int countInvitationRewards() { return static_cast<int>(g_events.InviterAwardStatus.size()); }

}  // namespace

void CActiveLayer::onNodeLoaded() {
  const auto addTab = [this](const engine::Ref<engine::Button>& button, Tabs::MakeContent makeContent) {
    tabs_.add(button, std::move(makeContent), m_TableNode);
  };
  // In the order of the enum Tab.
  addTab(tabButtons_[FirstRecharge], [] { return makeRechargeTab("layout/jl/JiangliShouchongLayer.layout"); });
  addTab(tabButtons_[LevelRace], [] { return makeRaceTab(GameNet::LevelRace); });
  addTab(tabButtons_[PowerRace], [] { return makeRaceTab(GameNet::PowerRace); });
  addTab(tabButtons_[RedPackets], [] { return createFromLayout<CHongbaoLayer>("layout/Active/HongbaoLayer.layout"); });
  addTab(tabButtons_[Invitations],
         [] { return createFromLayout<CActiveInviteLayer>("layout/Active/ActiveInvite.layout"); });
  addTab(tabButtons_[Meal], [] { return createFromLayout<CChickenLayer>("layout/Active/ChickenLayer.layout"); });
  // RechargeGifts has a button of its own.
  addTab(m_pBtnDanchong, [] { return makeRechargeTab("layout/sc/ScChongzhiGiftLayer.layout"); });

  tabs_.setChoiceCheck(requireOpenTab);
  tabs_.onChoose([this](int tab) { onTabChosen(tab); });
  tabs_.choose(FirstRecharge);
}

void CActiveLayer::onTabChosen(int tab) {
  if (tab == Meal) GameNet::requestMealStatus();

  // The tab with the red packets begins with its list, even if it showed a single packet before.
  auto* redPackets = dynamic_cast<CHongbaoLayer*>(tabs_.content(tab));  // null for any other tab
  if (redPackets) redPackets->showList();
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
  const bool areInvitedPlayersKnown = !g_events.inviterList.empty();
  if (!areInvitedPlayersKnown) GameNet::requestInvitedPlayers();
  GameNet::requestMealStatus();  // needed for the meal tab's badge
}

void CActiveLayer::onTouchEnded(engine::Touch& touch) {
  const auto allowsSwipes = [](int tab) { return tab == FirstRecharge || tab == LevelRace || tab == PowerRace; };
  const int chosenTab = tabs_.chosenIndex();
  const int nextTab = chosenTab + swipeStep(touch);  // equals chosenTab if the touch was no swipe
  if (nextTab != chosenTab && allowsSwipes(chosenTab) && allowsSwipes(nextTab)) tabs_.tap(nextTab);
}

void CActiveLayer::updateLayer() {
  const bool canOpenRechargeGifts = tabs_.chosenIndex() == FirstRecharge;
  m_pBtnDanchong->setVisible(canOpenRechargeGifts);

  showBadge(FirstRecharge, isFirstRechargeGiftReady() ? 1 : 0);
  showBadge(LevelRace, countRaceRewards(GameNet::LevelRace));
  showBadge(PowerRace, countRaceRewards(GameNet::PowerRace));
  showBadge(RedPackets, countUngrabbedRedPackets());
  showBadge(Invitations, countInvitationRewards());
  showBadge(Meal, g_events.CanEatChicken ? 1 : 0);
}

void CActiveLayer::showBadge(Tab tab, int count) {
  badges_[tab]->setVisible(count > 0);
  badgeNumbers_[tab]->setText(std::to_string(count));
}

}  // namespace Halvorn
