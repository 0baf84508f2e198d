#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"

#include <algorithm>

#include "Classes/Base/Chat.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/ChooseCharacterLayer.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t noMore = 1390, join = 1395, callHelp = 1396, called = 1397, helpCalled = 1403, tooLate = 1414,
                   free = 1969, helpsAlready = 2197;
}

// One hero each is enough.
bool helps(const GameNet::_SCConvoyTeamInfo& escort) {
  const auto isPlayer = [](const auto& member) { return member.roleId == g_player.roleId; };
  return !isOwn(escort) && std::ranges::any_of(escort.members, isPlayer);
}

}  // namespace

CGHBusinessDefenseLayer* g_GHBusinessDefenseLayer = nullptr;

CGHBusinessDefenseLayer::CGHBusinessDefenseLayer() : globalPointer_(g_GHBusinessDefenseLayer, this) {
  onClick("OnBtn_Begin_Click", &CGHBusinessDefenseLayer::OnBtn_Begin_Click);
  onClick("OnBtn_Confire_Click", &CGHBusinessDefenseLayer::OnBtn_Confire_Click);
}

void CGHBusinessDefenseLayer::Initialize(int slot) { slot_ = slot; }

void CGHBusinessDefenseLayer::Initialize(const GameNet::_SCConvoyTeamInfo& team) {
  foreign_ = team;
  foreignStart_ = engine::steadyClock() - team.elapsed;
}

void CGHBusinessDefenseLayer::setLeader(uint64_t hero) {
  const int partners = tables().heroBaseDataList.partnerCount();
  for (int slot = 0; slot <= partners; ++slot) {
    const Data::CHero* other = g_player.GetBag().getHero(slot);
    if (other && other->uid == hero) slot_ = slot;
  }
  updateLayer();
}

void CGHBusinessDefenseLayer::onEnter() {
  CGameLayer::onEnter();
  for (size_t i = 0; i < places_.size(); ++i) {
    places_[i]->onTap([this, i] { tapPlace(i); });
  }
  everySecond();
  schedule("time", [this](float) { everySecond(); }, {.interval = 1});
}

// What the server has told of it, as soon as the player belongs to it.
const GameNet::_SCConvoyTeamInfo* CGHBusinessDefenseLayer::team() const {
  if (!foreign_) return escortOf(slot_);
  const auto* known = g_united.getConvoyTeamById(foreign_->id);
  return known ? known : &*foreign_;
}

void CGHBusinessDefenseLayer::updateLayer() {
  const auto* escort = team();
  const bool isOver = escort && secondsLeft(escort->mapId, escort->elapsed) <= 0 && isOwn(*escort);
  setShown(m_pBeginLayer, !escort);
  setShown(m_pBusinessLayer, escort && !isOver);
  setShown(m_pEndLayer, isOver);
  if (const Data::CHero* hero = g_player.GetBag().getHero(slot_); hero && !escort) {
    showHead(leader, HeroLook::of(*hero));
    leaderName->setText(formatText("%s %s", hero->GetItemName(), escortQuality(*hero)));
    shrinkToWidth(leaderName, 290);
  }
  if (!escort || isOver) return;

  const auto* map = tables().businessMapData.GetBusinessMapInfoById(escort->mapId);
  m_Address->setPicture(mapPicture(escort->mapId));
  mapName->setText(map ? map->name : "");
  m_pTime->setText(timeToGo(secondsLeft(escort->mapId, escort->elapsed)));
  const auto* allowed = tables().businessVipData.GetBusinessVipData(escort->ownerVip);
  const uint32_t whenFree = helps(*escort)              ? texts::free
                            : !isOwn(*escort)           ? texts::join
                            : escort->helpCountdown > 0 ? texts::called
                                                        : texts::callHelp;
  for (size_t i = 0; i < places_.size(); ++i) {
    setShown(places_[i], allowed && static_cast<int>(i) < allowed->members);
    places_[i]->show(escort->members[i], GameString(whenFree));
  }
}

void CGHBusinessDefenseLayer::everySecond() {
  constexpr int kAgain = 5;  // seconds: an answer can be lost with the connection
  const auto* escort = team();
  if (foreign_) foreign_->elapsed = static_cast<uint32_t>(engine::steadyClock() - foreignStart_);
  const bool isOver = escort && isOwn(*escort) && secondsLeft(escort->mapId, escort->elapsed) <= 0;
  if (!isOver) {
    secondsWaited_ = 0;
    m_tips->setText("");  // of the one before
  } else if (m_tips->text().empty() && !isWaitingForReply() &&
             secondsWaited_++ % kAgain == 0) {  // it may just be collected
    Request(25, 8, 4).U32(escort->id).Send(Wait::None, Data::ReportedEscort{escort->id});
  }
  updateLayer();
}

// Until its last hour, or half of a shorter way.
bool CGHBusinessDefenseLayer::takesHelp() const {
  constexpr int64_t kHour = 3600;
  const auto* escort = team();
  const int64_t whole = escort ? secondsLeft(escort->mapId, 0) : 0;
  const bool isInTime = escort && secondsLeft(escort->mapId, escort->elapsed) > (whole > kHour ? kHour : whole / 2);
  if (!isInTime) showTip(texts::tooLate);
  return isInTime;
}

bool CGHBusinessDefenseLayer::isAbout(uint32_t escort) const { return team() && team()->id == escort; }

void CGHBusinessDefenseLayer::showReport(const TradeReport& report) { m_tips->setText(linesOf(report)); }

void CGHBusinessDefenseLayer::finished(uint32_t team) {
  if (foreign_ && foreign_->id == team) return removeFromParent();
  updateLayer();
}

void CGHBusinessDefenseLayer::OnBtn_Begin_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = g_player.GetBag().getHero(slot_);
  if (!hero || !hasCamp()) return;
  if (!mayLeadAnother()) return showTip(texts::noMore);
  leadEscort(*hero);
}

void CGHBusinessDefenseLayer::OnBtn_Confire_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (const auto* escort = team()) Request(25, 7, 4).U32(escort->id).Send(Wait::SpinnerAfterSecond);
}

void CGHBusinessDefenseLayer::tapPlace(size_t place) {
  constexpr uint8_t kHelpTakes = 180;
  const auto* escort = team();
  if (!escort || isWaitingForReply() || escort->members[place].roleId != 0) return;
  playClickSound();
  if (helps(*escort)) return showTip(texts::helpsAlready);
  if (!isOwn(*escort)) {
    if (!takesHelp()) return;
    openPopup<CChooseCharacterLayer>(EscortPlace{escort->id, escort->mapId, place});
    return;
  }
  auto* own = g_united.getConvoyTeamById(escort->id);
  if (!own || own->helpCountdown > 0) return;  // it has come back meanwhile
  own->helpCountdown = kHelpTakes;
  g_guildChat.askForHelp(own->id, own->mapId);
  showTip(texts::helpCalled);
  updateLayer();
}

}  // namespace Halvorn
