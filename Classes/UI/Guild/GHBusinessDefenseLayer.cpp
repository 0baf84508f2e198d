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
#include "Classes/UI/Guild/ChooseMapLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t tooManyEscorts = 1390, tapToJoin = 1395, tapToCallForHelp = 1396, helpRequested = 1397,
                   helpCallSent = 1403, tooLateForHelp = 1414, placeIsFree = 1969, alreadyHelping = 2197;
}

// Returns whether one of the player's heroes helps to protect this escort of another player. The player can't send a
// second hero to the same escort.
bool isHelping(const Escort& escort) {
  const auto isPlayer = [](const auto& member) { return member.roleId == g_player.roleId; };
  return !isOwnEscort(escort) && std::ranges::any_of(escort.members, isPlayer);
}

// Returns the id of the text on the free places of an escort.
uint32_t freePlaceTextId(const Escort& escort) {
  if (isHelping(escort)) return texts::placeIsFree;
  if (!isOwnEscort(escort)) return texts::tapToJoin;
  return escort.helpCountdown > 0 ? texts::helpRequested : texts::tapToCallForHelp;
}

}  // namespace

CGHBusinessDefenseLayer* g_GHBusinessDefenseLayer = nullptr;

CGHBusinessDefenseLayer::CGHBusinessDefenseLayer() : globalPointer_(g_GHBusinessDefenseLayer, this) {
  onClick("OnBtn_Begin_Click", &CGHBusinessDefenseLayer::OnBtn_Begin_Click);
  onClick("OnBtn_Confire_Click", &CGHBusinessDefenseLayer::OnBtn_Confire_Click);
}

void CGHBusinessDefenseLayer::Initialize(int bagSlot) { heroSlot_ = bagSlot; }

void CGHBusinessDefenseLayer::Initialize(const Escort& escort) {
  givenEscort_ = escort;
  givenEscortStart_ = engine::steadyClock() - escort.elapsed;
}

void CGHBusinessDefenseLayer::onEnter() {
  CGameLayer::onEnter();
  for (size_t i = 0; i < places_.size(); ++i) {
    places_[i]->onTap([this, i] { onPlaceTapped(i); });
  }
  // If the escort has arrived, this first call requests the report at once and not only after a second.
  onSecondPassed();
  schedule("time", [this](float) { onSecondPassed(); }, {.interval = 1});
}

void CGHBusinessDefenseLayer::setLeader(uint64_t heroUid) {
  for (int bagSlot = 0; bagSlot <= lastPartnerSlot(); ++bagSlot) {
    const Data::CHero* hero = g_player.GetBag().getHero(bagSlot);
    if (hero && hero->uid == heroUid) heroSlot_ = bagSlot;
  }
  updateLayer();
}

// Returns the shown escort. Returns null if the popup shows a hero without an escort.
const Escort* CGHBusinessDefenseLayer::findEscort() const {
  if (!givenEscort_) return findEscortOfHero(heroSlot_);
  const Escort* joinedEscort = g_united.getConvoyTeamById(givenEscort_->id);
  return joinedEscort ? joinedEscort : &*givenEscort_;
}

bool CGHBusinessDefenseLayer::showsEscort(uint32_t escortId) const {
  const Escort* escort = findEscort();
  return escort && escort->id == escortId;
}

// --- What the popup shows ---

void CGHBusinessDefenseLayer::updateLayer() {
  const Escort* escort = findEscort();
  const bool hasEscort = escort != nullptr;
  const bool hasRewards = escort && hasRewardsToCollect(*escort);
  setShown(m_pBeginLayer, !hasEscort);
  setShown(m_pBusinessLayer, hasEscort && !hasRewards);
  setShown(m_pEndLayer, hasRewards);

  if (!escort) {
    showLeader();
  } else if (!hasRewards) {
    showEscort(*escort);
  }
}

void CGHBusinessDefenseLayer::showLeader() {
  constexpr float kNameWidth = 290;
  const Data::CHero* hero = g_player.GetBag().getHero(heroSlot_);
  if (!hero) return;
  showHead(leader, HeroLook::of(*hero));
  leaderName->setText(formatText("%s %s", hero->GetItemName(), escortSkillName(*hero)));
  shrinkToWidth(leaderName, kNameWidth);
}

void CGHBusinessDefenseLayer::showEscort(const Escort& escort) {
  const auto* map = tables().businessMapData.GetBusinessMapInfoById(escort.mapId);
  m_Address->setPicture(mapPicture(escort.mapId));
  mapName->setText(map ? map->name : "");
  m_pTime->setText(formatTripTime(secondsUntilReturn(escort.mapId, escort.elapsed)));

  // The owner's VIP level decides how many heroes can protect the escort.
  const auto* limits = tables().businessVipData.GetBusinessVipData(escort.ownerVip);
  const char* freeText = GameString(freePlaceTextId(escort));
  for (size_t i = 0; i < places_.size(); ++i) {
    const bool isUsable = limits && static_cast<int>(i) < limits->members;
    setShown(places_[i], isUsable);
    places_[i]->show(escort.members[i], freeText);
  }
}

void CGHBusinessDefenseLayer::showReport(const TradeReport& report) { m_tips->setText(formatReport(report)); }

// --- Every second ---

void CGHBusinessDefenseLayer::onSecondPassed() {
  // The model updates `elapsed` only for the escorts in Data::g_united, and the given escort is a copy.
  if (givenEscort_) givenEscort_->elapsed = static_cast<uint32_t>(engine::steadyClock() - givenEscortStart_);

  const Escort* escort = findEscort();
  if (escort && hasRewardsToCollect(*escort)) {
    requestMissingReport(escort->id);
  } else {
    secondsWaited_ = 0;
    m_tips->setText("");  // removes the previous escort's report
  }
  updateLayer();
}

// Requests the report of an escort that has arrived. Repeats the request until the report is there, because a lost
// connection can lose the reply.
void CGHBusinessDefenseLayer::requestMissingReport(uint32_t escortId) {
  constexpr int kSecondsBetweenRequests = 5;
  const bool isReportMissing = m_tips->text().empty();
  if (!isReportMissing) return;
  // The player may be collecting the rewards at the moment. Once he has them, the server no longer has the report.
  if (isWaitingForReply()) return;

  const bool isRequestDue = secondsWaited_ % kSecondsBetweenRequests == 0;
  ++secondsWaited_;
  if (!isRequestDue) return;
  Request(25, EscortRequest::Report, 4).U32(escortId).Send(Wait::None, Data::ReportedEscort{escortId});
}

// Closes the popup if it was opened for this escort. If it was opened for a hero, it stays open and shows him, because
// he can now start another escort.
void CGHBusinessDefenseLayer::onRewardsReceived(uint32_t escortId) {
  const bool isGivenEscort = givenEscort_ && givenEscort_->id == escortId;
  if (isGivenEscort) return removeFromParent();
  updateLayer();
}

// --- Start and end ---

void CGHBusinessDefenseLayer::OnBtn_Begin_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = g_player.GetBag().getHero(heroSlot_);
  if (!hero) return;
  if (!requireCamp()) return;
  if (!canStartAnotherEscort()) return showTip(texts::tooManyEscorts);

  // A hero without the escort skill can't lead the escort, so the player chooses another one.
  if (requireEscortSkill(*hero)) {
    openPopup<CChooseMapLayer>(hero->uid);
  } else {
    openPopup<CChooseCharacterLayer>(kLeaderOfNewEscort);
  }
}

void CGHBusinessDefenseLayer::OnBtn_Confire_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Escort* escort = findEscort();
  if (escort) Request(25, EscortRequest::CollectRewards, 4).U32(escort->id).Send(Wait::SpinnerAfterSecond);
}

// --- Help ---

// Heroes can join an escort until one hour before its arrival. If the whole escort takes an hour or less, they can join
// it during the first half of this time. The server has the same rule.
bool CGHBusinessDefenseLayer::requireTimeForHelp() const {
  constexpr int64_t kHour = 3600;
  const Escort* escort = findEscort();
  const int64_t duration = escort ? tripDuration(escort->mapId) : 0;
  const int64_t requiredSecondsLeft = duration > kHour ? kHour : duration / 2;
  const bool isInTime = escort && secondsUntilReturn(escort->mapId, escort->elapsed) > requiredSecondsLeft;
  if (!isInTime) showTip(texts::tooLateForHelp);
  return isInTime;
}

// Handles a tap on one of the escort's places. If the place is free, the player asks for help with his own escort, or
// chooses a hero who joins the escort of another player.
void CGHBusinessDefenseLayer::onPlaceTapped(size_t placeIndex) {
  const Escort* escort = findEscort();
  const bool isFree = escort && escort->members[placeIndex].roleId == 0;
  if (!isFree || isWaitingForReply()) return;
  playClickSound();

  if (isHelping(*escort)) return showTip(texts::alreadyHelping);
  if (isOwnEscort(*escort)) return callForHelp(escort->id);
  if (!requireTimeForHelp()) return;
  openPopup<CChooseCharacterLayer>(EscortPlace{.escortId = escort->id, .mapId = escort->mapId, .index = placeIndex});
}

// Asks the other members for help in the guild's chat.
void CGHBusinessDefenseLayer::callForHelp(uint32_t escortId) {
  constexpr uint8_t kSecondsBetweenCalls = 180;
  Escort* escort = g_united.getConvoyTeamById(escortId);
  // If the player has opened the popup by a tap on an old call for help in the chat, his escort may have ended since.
  if (!escort) return;
  const bool hasJustCalled = escort->helpCountdown > 0;
  if (hasJustCalled) return;
  escort->helpCountdown = kSecondsBetweenCalls;
  g_guildChat.askForHelp(escort->id, escort->mapId);
  showTip(texts::helpCallSent);
  updateLayer();
}

}  // namespace Halvorn
