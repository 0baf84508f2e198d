#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHBusinessSearchSelectMapLayer.h"

namespace Halvorn {
namespace {

using Data::HerbTrip;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t lowSkill = 1400;
}

enum Ask : uint8_t { State = 3, Start = 4, Report = 5, Award = 6 };

}  // namespace

CGHBusinessCaiyaoLayer::CGHBusinessCaiyaoLayer() {
  onClick("OnBtn_Begin_Click", &CGHBusinessCaiyaoLayer::OnBtn_Begin_Click);
  onClick("OnBtn_Confire_Click", [this](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    Request(24, Award, 8).U64(uid_).Send(Wait::SpinnerAfterSecond);
  });
}

void CGHBusinessCaiyaoLayer::Initialize(uint64_t uid) {
  const Data::CHero* hero = Data::g_player.GetHero(uid);
  if (!hero) return;
  uid_ = uid;
  hero_ = hero->GetID();
}

void CGHBusinessCaiyaoLayer::onEnter() {
  CGameLayer::onEnter();
  schedule("time", [this](float) { everySecond(); }, {.interval = 1});
}

void CGHBusinessCaiyaoLayer::requestData() {
  if (uid_) ask(State);
}

void CGHBusinessCaiyaoLayer::everySecond() {
  constexpr int kAgain = 5;  // seconds: an answer can be lost with the connection
  updateLayer();
  const HerbTrip& trip = Data::g_guild.HerbTrips[hero_];
  const bool isOver = trip.state == HerbTrip::Gathering && secondsLeft(trip.map, trip.elapsed) <= 0;
  if (!isOver && (trip.state != HerbTrip::Finished || !m_tips->text().empty())) {
    secondsWaited_ = 0;
  } else if (uid_ && secondsWaited_++ % kAgain == 0) {
    ask(isOver ? State : Report);
  }
}

void CGHBusinessCaiyaoLayer::updateLayer() {
  const std::vector<uint16_t> heroes = GetCaiyaoHeroVec();
  for (size_t i = 0; i < heads_.size(); ++i) {
    const Data::CHero* hero = i < heroes.size() ? Data::g_player.GetHeroById(heroes[i]) : nullptr;
    showHead(heads_[i], hero ? HeroLook::of(*hero) : HeroLook{});
    names_[i]->setText(hero ? formatText("%s\n%s", hero->GetItemName(), tradeQuality(*hero, TradeKind::Herbs)) : "");
    shrinkToWidth(names_[i], 48);
    setShown(marks_[i], hero && hero->uid == uid_);
  }
  const HerbTrip& trip = Data::g_guild.HerbTrips[hero_];
  setShown(m_pBeginLayer, trip.state == HerbTrip::Idle);
  setShown(m_pContentLayer, trip.state == HerbTrip::Gathering);
  setShown(m_pEndLayer, trip.state == HerbTrip::Finished && !m_tips->text().empty());  // with his report
  if (trip.state != HerbTrip::Gathering) return;
  m_pMapIcon->setPicture(mapPicture(trip.map));
  const int64_t left = secondsLeft(trip.map, trip.elapsed);
  m_pLeftTime->setText(left > 0 ? timeToGo(left) : "------------");
}

void CGHBusinessCaiyaoLayer::ask(uint8_t subId) const { Request(24, subId, 8).U64(uid_).Send(); }

void CGHBusinessCaiyaoLayer::onTripStateReceived(uint16_t hero) {
  if (hero != hero_) return;
  m_tips->setText("");
  if (Data::g_guild.HerbTrips[hero].state == HerbTrip::Finished) ask(Report);
}

void CGHBusinessCaiyaoLayer::showReport(const TradeReport& report) {
  if (report.hero == hero_) m_tips->setText(linesOf(report));
}

void CGHBusinessCaiyaoLayer::OnBtn_Begin_Click() {
  const Data::CHero* hero = Data::g_player.GetHero(uid_);
  const auto* skill = tradeSkill(TradeKind::Herbs);
  if (isWaitingForReply() || !hero || !skill) return;
  playClickSound();
  const size_t quality = qualityOf(*hero, TradeKind::Herbs);
  if (quality == 0 || quality >= skill->qualities.size()) return showTip(texts::lowSkill, skill->name);
  openPopup<CGHBusinessSearchSelectMapLayer>(CGHBusinessSearchSelectMapLayer::Purpose{
      .kind = TradeKind::Herbs,
      .isOpen = [open = skill->qualities[quality].maps](int map) { return open[static_cast<uint8_t>(map)]; },
      .chosen =
          [uid = uid_](int map) {
            Request(24, Start, 9).U64(uid).U8(static_cast<uint8_t>(map)).Send(Wait::SpinnerAfterSecond);
          }});
}

}  // namespace Halvorn
