#include "Classes/UI/Events/ActiveLayer.h"

#include <algorithm>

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
constexpr uint32_t notYet = 427, over = 1134;
}

// The pages of the shop stand above the bottom bar.
engine::Ref<engine::Node> shopPage(const std::string& layout) {
  const auto page = engine::readLayout(layout);
  if (!page) return nullptr;
  page->setPosition(0, 98);
  return page;
}

template <GameNet::Race Which>
engine::Ref<engine::Node> race() {
  const auto page = createFromLayout<CActiveRaceLayer>("layout/Active/ActiveRace.layout");
  page->show(Which);
  return page;
}

template <class Page>
engine::Ref<engine::Node> page(const char* layout) {
  return createFromLayout<Page>(layout);
}

bool raceRuns(int race) {
  const Data::ServerEvent* event = g_player.FindServerEvent(race);
  return event && event->running != 0;
}
bool isRaceOver(int race) {
  const Data::ServerEvent* event = g_player.FindServerEvent(race);
  return event && event->running == 0 && event->timeLeft <= 0;
}

}  // namespace

void CActiveLayer::onNodeLoaded() {
  const Tabs::MakeContent contents[] = {
      [] { return shopPage("layout/jl/JiangliShouchongLayer.layout"); },
      race<GameNet::LevelRace>,
      race<GameNet::PowerRace>,
      [] { return page<CHongbaoLayer>("layout/Active/HongbaoLayer.layout"); },
      [] { return page<CActiveInviteLayer>("layout/Active/ActiveInvite.layout"); },
      [] { return page<CChickenLayer>("layout/Active/ChickenLayer.layout"); },
  };
  for (size_t tab = 0; tab < buttons_.size(); ++tab) {
    tabs_.add(buttons_[tab], contents[tab], m_TableNode);
  }
  tabs_.add(m_pBtnDanchong, [] { return shopPage("layout/sc/ScChongzhiGiftLayer.layout"); }, m_TableNode);
  tabs_.setChoiceCheck([](int tab) {
    if (mayOpen(tab)) return true;
    showTip((tab == LevelRace || tab == PowerRace) && isRaceOver(tab) ? texts::over : texts::notYet);
    return false;
  });
  tabs_.onChoose([this](int tab) {
    if (tab == Meal) GameNet::requestMealStatus();
    if (auto* packets = dynamic_cast<CHongbaoLayer*>(tabs_.content(tab))) packets->showDetail(false);
    updateLayer();
  });
  tabs_.choose(FirstRecharge);
}

bool CActiveLayer::mayOpen(int tab) {
  if (tab == LevelRace || tab == PowerRace) return raceRuns(tab);
  return tab != RedPackets || !g_events.vHbActivity.empty();
}

void CActiveLayer::onEnter() {
  CGameLayer::onEnter();
  enableTouch();
}

void CActiveLayer::requestData() {
  if (g_events.inviteHigherLevel == 0 || g_events.inviteLowerLevel == 0) GameNet::requestInviteLevels();
  if (g_events.inviterList.empty()) GameNet::requestInvited();
  GameNet::requestMealStatus();  // its tab says whether one is served
}

void CActiveLayer::onExit() {
  disableTouch();
  CGameLayer::onExit();
}

// A swipe leads from one of the first three tabs to its neighbour.
void CActiveLayer::onTouchEnded(engine::Touch& touch) {
  const int next = tabs_.chosenIndex() + swipeStep(touch);
  if (next != tabs_.chosenIndex() && tabs_.chosenIndex() <= PowerRace && next >= FirstRecharge && next <= PowerRace) {
    tabs_.tap(next);
  }
}

void CActiveLayer::updateLayer() {
  constexpr uint8_t kGiftClaimed = 15;
  m_pBtnDanchong->setVisible(tabs_.chosenIndex() == FirstRecharge);
  showCount(FirstRecharge, g_player.rechargedOffers != 0 && (g_player.firstRecharge & kGiftClaimed) == 0);
  showCount(LevelRace, g_player.GetKfHuodongRewardCJNum());
  showCount(PowerRace, g_player.GetKfHuodongRewardZLNum());
  showCount(RedPackets,
            static_cast<int>(std::ranges::count(g_events.vHbActivity, false, &Data::EventRedPacket::grabbed)));
  showCount(Invitations, static_cast<int>(g_events.InviterAwardStatus.size()));
  showCount(Meal, g_events.CanEatChicken);
}

void CActiveLayer::showCount(size_t tab, int count) {
  badges_[tab]->setVisible(count > 0);
  counts_[tab]->setText(std::to_string(count));
}

}  // namespace Halvorn
