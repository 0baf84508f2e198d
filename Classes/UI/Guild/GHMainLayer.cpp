#include "Classes/UI/Guild/GHMainLayer.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHCampLayer.h"
#include "Classes/UI/Guild/GHCheckinLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/Trade.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_united;
using GameNet::Request, GameNet::Wait;

constexpr int kMusic = 12;
// Houses that the player has been in, in isShowNewFuture.
enum Seen : uint16_t { TradeSeen = 2, ExerciseRoomSeen = 4, HerbsSeen = 8 };

// The houses that a daily task can send the player to, by the task's numbers.
enum House { Herbs = 9, Escorts = 10, Robberies = 11, CheckIn = 12 };

// The reply opens what was asked for.
void ask(uint8_t subId) {
  playClickSound();
  Request(21, subId).Send(Wait::SpinnerAtOnce);
}

// Three lines have room. Who has broken more reads on behind a space.
void showNotice(const engine::Ref<engine::Label>& label, std::string notice) {
  constexpr size_t kLines = 3;
  label->setText(notice);
  if (label->lines().size() <= kLines) return;
  std::ranges::replace(notice, '\n', ' ');
  label->setText(notice);
}

void setSeen(uint16_t feature) {
  if (Data::isShowNewFuture & feature) return;
  Data::isShowNewFuture |= feature;
  saveLocalFlag();
  Game::g_RootScene->updateScreens();
}

// Who is back from the mountains comes first, then who could go there, best of all if he has learnt it.
size_t gathererToSee() {
  const std::vector<uint16_t> heroes = GetCaiyaoHeroVec();
  if (heroes.empty()) return 0;
  const auto urgency = [&](size_t slot) {
    const Data::CHero* hero = Data::g_player.GetHeroById(heroes[slot]);
    if (!hero) return -1;
    const auto known = Data::g_guild.HerbTrips.find(heroes[slot]);
    if (known == Data::g_guild.HerbTrips.end() || known->second.state == Data::HerbTrip::Idle) {
      return qualityOf(*hero, TradeKind::Herbs) > 0 ? 2 : 1;
    }
    const Data::HerbTrip& trip = known->second;
    return trip.state == Data::HerbTrip::Finished || secondsLeft(trip.map, trip.elapsed) <= 0 ? 3 : 0;
  };
  return std::ranges::max(std::views::iota(size_t{0}, heroes.size()), {}, urgency);
}

void enter(int house) {
  if (house == CheckIn) {
    playClickSound();
    openPopup<CGHCheckinLayer>();
  } else if (house == Herbs) {
    playClickSound();
    if (openHerbs(gathererToSee())) setSeen(HerbsSeen);
  } else {
    openTradeMain();
  }
}

}  // namespace

CGHMainLayer::CGHMainLayer() {
  onClick("OnBtn_Shop_Click", [](engine::Node*) { ask(13); });
  onClick("OnBtn_Chapter_Click", [](engine::Node*) { ask(17); });
  onClick("OnBtn_Member_Click", [](engine::Node*) { ask(7); });
  onClick("OnBtn_Checkin_Click", [](engine::Node*) { enter(CheckIn); });
  onClick("OnBtn_Rank_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGHExerciseRoomLayer>();
    setSeen(ExerciseRoomSeen);
  });
  onClick("OnBtn_City_Click", [](engine::Node*) {
    playClickSound();
    openTradeMain();
    setSeen(TradeSeen);
  });
  onClick("OnBtn_Caiyao_Click", [](engine::Node*) { enter(Herbs); });
  onClick("OnBtn_Wendao_Click", [](engine::Node*) {
    playClickSound();
    openTradeSkills();
  });
  onClick("OnBtn_Camp_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGHCampLayer>();
  });
}

void CGHMainLayer::onEnter() {
  CGameLayer::onEnter();
  Sound::playMusic(kMusic);
}

void CGHMainLayer::requestData() {
  Request(21, 2).Send(Wait::None, GameNet::ScreenRefresh{});
  Request(24, 1).Send();
  for (const uint16_t id : GetCaiyaoHeroVec()) {
    if (const Data::CHero* hero = Data::g_player.GetHeroById(id)) Request(24, 3, 8).U64(hero->uid).Send();
  }
  Request(25, 9).Send();
}

void CGHMainLayer::updateLayer() {
  const CUnitedBasedata& levels = tables().unitedBasedata;
  const _SUnitedBasedata* level = levels.GetSUnitedBasedataByID(g_united.level);
  m_pName->setText(g_united.name);
  shrinkToWidth(m_pName, 195);
  m_pUId->setText(std::to_string(g_united.id));
  m_pLevel->setText(formatText("Lv. %d", +g_united.level));
  m_pContribution->setText(std::to_string(g_united.fund));
  shrinkToWidth(m_pContribution, 70);
  showNotice(m_pTipsContent, g_united.notice);
  if (level) {
    const bool isHighest = !levels.GetSUnitedBasedataByID(g_united.level + 1) || level->experience <= 0;
    m_pMemberNum->setText(formatText("%d/%d", +g_united.members, level->members));
    m_pExp->setText(formatText("%d/%d", g_united.experience, level->experience));
    m_pCurExp->setPercent(
        isHighest ? 100 : 100 * static_cast<float>(g_united.experience) / static_cast<float>(level->experience));
  }
  setMarker(m_pCityBtn, Marker::New, !(Data::isShowNewFuture & TradeSeen));
  setMarker(m_pRankBtn, Marker::New, !(Data::isShowNewFuture & ExerciseRoomSeen));
  setMarker(m_pCaiyaoBtn, Marker::New, hasGatherer() && !(Data::isShowNewFuture & HerbsSeen));
}

void openRequestedHallPart() {
  const int house = std::exchange(Data::g_guild.GHEnterFlag, -1);
  if (house >= Herbs && house <= CheckIn) enter(house);
}

}  // namespace Halvorn
