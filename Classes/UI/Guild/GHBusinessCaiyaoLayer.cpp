#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"

#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHBusinessSearchSelectMapLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::HerbTrip;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t skillTooLow = 1400;
}

// Returns the hero's name and, in a second line, the quality of his herb skill.
std::string nameAndSkill(const Data::CHero& hero) {
  return formatText("%s\n%s", hero.GetItemName(), tradeSkillQualityName(hero, TradeKind::Herbs));
}

}  // namespace

CGHBusinessCaiyaoLayer::CGHBusinessCaiyaoLayer() {
  onClick("OnBtn_Begin_Click", &CGHBusinessCaiyaoLayer::OnBtn_Begin_Click);
  onClick("OnBtn_Confire_Click", &CGHBusinessCaiyaoLayer::OnBtn_Confire_Click);
}

void CGHBusinessCaiyaoLayer::Initialize(uint64_t heroUid) {
  const Data::CHero* hero = Data::g_player.GetHero(heroUid);
  if (!hero) return;
  heroUid_ = heroUid;
  heroId_ = hero->GetID();
}

void CGHBusinessCaiyaoLayer::onEnter() {
  CGameLayer::onEnter();
  schedule("time", [this](float) { onSecondPassed(); }, {.interval = 1});
}

void CGHBusinessCaiyaoLayer::requestData() { requestAboutHero(HerbRequest::TripState); }

// Sends a request whose body is the uid of the shown hero. Does nothing if the popup shows no hero, because the player
// doesn't have the one that was given to Initialize.
void CGHBusinessCaiyaoLayer::requestAboutHero(uint8_t subId) const {
  if (heroUid_ != 0) Request(24, subId, 8).U64(heroUid_).Send();
}

// Updates the remaining time. Once the time is up, requests the trip's state and then its report. Repeats the requests
// until the replies arrive, because a lost connection can lose them.
void CGHBusinessCaiyaoLayer::onSecondPassed() {
  constexpr int kSecondsBetweenRequests = 5;
  updateLayer();

  const HerbTrip trip = herbTripOf(heroId_);
  const bool isTimeUp = trip.state == HerbTrip::Gathering && secondsUntilReturn(trip.map, trip.elapsed) <= 0;
  const bool isReportMissing = trip.state == HerbTrip::Finished && m_tips->text().empty();
  if (!isTimeUp && !isReportMissing) {
    secondsWaited_ = 0;
    return;
  }

  const bool isRequestDue = secondsWaited_ % kSecondsBetweenRequests == 0;
  ++secondsWaited_;
  if (isRequestDue) requestAboutHero(isTimeUp ? HerbRequest::TripState : HerbRequest::Report);
}

void CGHBusinessCaiyaoLayer::updateLayer() {
  showGatherers();
  showTrip();
}

void CGHBusinessCaiyaoLayer::showGatherers() {
  constexpr float kNameWidth = 48;
  const std::vector<const Data::CHero*> gatherers = herbGatherers();
  for (size_t i = 0; i < heads_.size(); ++i) {
    const Data::CHero* hero = i < gatherers.size() ? gatherers[i] : nullptr;
    showHead(heads_[i], hero ? HeroLook::of(*hero) : HeroLook{});
    names_[i]->setText(hero ? nameAndSkill(*hero) : "");
    shrinkToWidth(names_[i], kNameWidth);
    const bool isShownHero = hero && hero->uid == heroUid_;
    setShown(frames_[i], isShownHero);
  }
}

void CGHBusinessCaiyaoLayer::showTrip() {
  // Appears in place of the remaining time once the time is up. formatTripTime would return fewer dashes.
  constexpr const char* kTimeIsUp = "------------";
  const HerbTrip trip = herbTripOf(heroId_);
  const bool hasReport = !m_tips->text().empty();
  setShown(m_pBeginLayer, trip.state == HerbTrip::Idle);
  setShown(m_pContentLayer, trip.state == HerbTrip::Gathering);
  setShown(m_pEndLayer, trip.state == HerbTrip::Finished && hasReport);

  if (trip.state != HerbTrip::Gathering) return;
  const int64_t secondsLeft = secondsUntilReturn(trip.map, trip.elapsed);
  m_pMapIcon->setPicture(mapPicture(trip.map));
  m_pLeftTime->setText(secondsLeft > 0 ? formatTripTime(secondsLeft) : kTimeIsUp);
}

void CGHBusinessCaiyaoLayer::onTripStateReceived(uint16_t heroId) {
  if (heroId != heroId_) return;
  m_tips->setText("");  // the report can be that of an earlier trip
  if (herbTripOf(heroId).state == HerbTrip::Finished) requestAboutHero(HerbRequest::Report);
}

void CGHBusinessCaiyaoLayer::showReport(const TradeReport& report) {
  if (report.heroId == heroId_) m_tips->setText(formatReport(report));
}

// Lets the player choose a map, and sends the hero there.
void CGHBusinessCaiyaoLayer::OnBtn_Begin_Click() {
  const Data::CHero* hero = Data::g_player.GetHero(heroUid_);
  const auto* skill = findTradeSkill(TradeKind::Herbs);
  if (isWaitingForReply() || !hero || !skill) return;
  playClickSound();

  const size_t quality = tradeSkillQuality(*hero, TradeKind::Herbs);  // 0 without the skill
  const bool hasLearnedSkill = quality > 0 && quality < skill->qualities.size();
  if (!hasLearnedSkill) return showTip(texts::skillTooLow, skill->name);

  const auto isMapOpen = [openMaps = skill->qualities[quality].maps](int mapId) {
    return openMaps.test(static_cast<uint8_t>(mapId));
  };
  const auto startTrip = [heroUid = heroUid_](int mapId) {
    Request(24, HerbRequest::StartTrip, 9).U64(heroUid).U8(static_cast<uint8_t>(mapId)).Send(Wait::SpinnerAfterSecond);
  };
  openPopup<CGHBusinessSearchSelectMapLayer>(CGHBusinessSearchSelectMapLayer::Purpose{
      .kind = TradeKind::Herbs, .isMapOpen = isMapOpen, .onMapChosen = startTrip});
}

void CGHBusinessCaiyaoLayer::OnBtn_Confire_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  Request(24, HerbRequest::CollectRewards, 8).U64(heroUid_).Send(Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
