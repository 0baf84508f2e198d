#include "Classes/UI/Guild/GHMainLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHCampLayer.h"
#include "Classes/UI/Guild/GHCheckinLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "Classes/UI/Guild/Trade.h"
#include "Classes/UI/Guild/TradeScreens.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_united;
using GameNet::Request, GameNet::Wait;

// --- Markers for features that the player has never opened ---

// Bits of Data::isShowNewFuture, a saved value with the features that the player has opened.
enum Feature : uint16_t { Trade = 2, ExerciseRoom = 4, HerbTrips = 8 };

bool wasOpened(Feature feature) { return (Data::isShowNewFuture & feature) != 0; }

// Saves that the player has opened the feature, and removes the marker from its button.
void markAsOpened(Feature feature) {
  if (wasOpened(feature)) return;
  Data::isShowNewFuture |= feature;
  saveLocalFlag();
  Game::g_RootScene->updateScreens();
}

// --- Functions of the buttons ---

// Requests the data of a popup from the server. The handler of the reply opens the popup.
void requestPopup(uint8_t subId) {
  playClickSound();
  Request(21, subId).Send(Wait::SpinnerAtOnce);
}

void openCheckIn() {
  playClickSound();
  openPopup<CGHCheckinLayer>();
}

void openHerbTrips() {
  playClickSound();
  const bool hasOpened = openMostUrgentHerbTrip();
  if (hasOpened) markAsOpened(HerbTrips);
}

// --- What the page shows ---

// Shows the guild's notice. There is room for only three lines, so if the notice has more, replaces its line breaks by
// spaces.
void showNotice(const engine::Ref<engine::Label>& label, std::string notice) {
  constexpr size_t kMostLines = 3;
  label->setText(notice);
  if (label->lines().size() <= kMostLines) return;
  std::ranges::replace(notice, '\n', ' ');
  label->setText(notice);
}

}  // namespace

CGHMainLayer::CGHMainLayer() {
  // requestPopup, openCheckIn and openHerbTrips play the click sound themselves.
  onClick("OnBtn_Shop_Click", [](engine::Node*) { requestPopup(GuildRequest::ShopGoods); });
  onClick("OnBtn_Chapter_Click", [](engine::Node*) { requestPopup(GuildDungeonRequest::ChapterList); });
  onClick("OnBtn_Member_Click", [](engine::Node*) { requestPopup(GuildRequest::MemberList); });
  onClick("OnBtn_Checkin_Click", [](engine::Node*) { openCheckIn(); });
  onClick("OnBtn_Rank_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGHExerciseRoomLayer>();
    markAsOpened(ExerciseRoom);
  });
  onClick("OnBtn_City_Click", [](engine::Node*) {
    playClickSound();
    openTradeMain();
    markAsOpened(Trade);
  });
  onClick("OnBtn_Caiyao_Click", [](engine::Node*) { openHerbTrips(); });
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
  constexpr int kGuildMusic = 12;
  CGameLayer::onEnter();
  Sound::playMusic(kGuildMusic);
}

void CGHMainLayer::requestData() {
  Request(21, GuildRequest::OwnGuild).Send(Wait::None, GameNet::ScreenRefresh{});
  Request(24, TradeSkillRequest::SkillList).Send();
  requestHerbTrips();
  Request(25, EscortRequest::OwnEscorts).Send();
}

void CGHMainLayer::updateLayer() {
  constexpr float kNameWidth = 195, kFundWidth = 70;
  m_pName->setText(g_united.name);
  shrinkToWidth(m_pName, kNameWidth);
  m_pUId->setText(std::to_string(g_united.id));
  m_pContribution->setText(std::to_string(g_united.fund));
  shrinkToWidth(m_pContribution, kFundWidth);
  showNotice(m_pTipsContent, g_united.notice);
  showLevel();
  showNewFeatures();
}

void CGHMainLayer::showLevel() {
  m_pLevel->setText(formatText("Lv. %d", g_united.level));
  const CUnitedBasedata& levels = tables().unitedBasedata;
  const auto* level = levels.GetSUnitedBasedataByID(g_united.level);
  if (!level) return;

  const int maxMembers = level->members;
  const int neededExperience = level->experience;
  m_pMemberNum->setText(formatText("%d/%d", g_united.members, maxMembers));
  m_pExp->setText(formatText("%d/%d", g_united.experience, neededExperience));
  const bool hasNextLevel = levels.GetSUnitedBasedataByID(g_united.level + 1) && neededExperience > 0;
  if (hasNextLevel) {
    m_pCurExp->setPercent(100 * static_cast<float>(g_united.experience) / static_cast<float>(neededExperience));
  } else {
    m_pCurExp->setPercent(100);
  }
}

void CGHMainLayer::showNewFeatures() {
  setMarker(m_pCityBtn, Marker::New, !wasOpened(Trade));
  setMarker(m_pRankBtn, Marker::New, !wasOpened(ExerciseRoom));
  setMarker(m_pCaiyaoBtn, Marker::New, hasHerbGatherer() && !wasOpened(HerbTrips));
}

void openRequestedHallPart() {
  // Values of GHEnterFlag, named after the daily tasks.
  enum HallPart { None = -1, ForHerbTrip = 9, ForEscort = 10, ForRobbery = 11, ForCheckIn = 12 };
  const int part = std::exchange(Data::g_guild.GHEnterFlag, None);
  switch (part) {
    case ForHerbTrip:
      return openHerbTrips();
    case ForEscort:
    case ForRobbery:
      return openTradeMain();
    case ForCheckIn:
      return openCheckIn();
    default:
      return;
  }
}

}  // namespace Halvorn
