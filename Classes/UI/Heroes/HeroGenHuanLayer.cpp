#include "Classes/UI/Heroes/HeroGenHuanLayer.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/Partners.h"
#include "Classes/UI/Heroes/PowerTransfer.h"
#include "Classes/UI/Heroes/SpareHeroes.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t chooseHero = 146, noGapsInLineup = 195, mostHeroesPicked = 399, duplicateInLineup = 592,
                   pickedHeroesAndExperience = 598, leadHeroCannotMove = 1691;
}

const Data::CHero* findHeroInSlot(int slot) { return g_player.GetHeroFromDisplayList(static_cast<size_t>(slot)); }

// Returns whether the hero can move to a slot of the lineup. The lead hero can't, and no move may leave a gap between
// the heroes of the lineup.
bool canMoveToSlot(const Data::CHero& hero, int slot) {
  const bool isLead = hero.position == 0;
  const bool isPreviousSlotFree = !findHeroInSlot(slot - 1);
  if (isLead || isPreviousSlotFree) return false;

  // A hero who is in the lineup already changes places with the hero in the new slot. If the new slot is free, nobody
  // takes his former slot, which becomes a gap.
  const bool isInLineup = hero.position >= 0;
  const bool wouldLeaveGap = isInLineup && !findHeroInSlot(slot);
  return !wouldLeaveGap;
}

}  // namespace

// --- A row of the picker ---

CHeroGenHuanItem::CHeroGenHuanItem() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    if (onPicked_) onPicked_();
  });
}

void CHeroGenHuanItem::show(const Data::CHero& hero, bool isPicked, const std::string& lockReason) {
  card->show(hero);
  lock->setText(lockReason);
  mBtnSelect->setVisible(lockReason.empty());
  showCheckBox(mBtnSelect, isPicked);
}

// --- The picker ---

CHeroGenHuanLayer::CHeroGenHuanLayer() {
  onClick("OnBtn_Sorted_Click", [this](engine::Node*) { listing_.onOrderTapped(); });
  onClick("OnBtn_ShaiXuan_Click", [this](engine::Node*) { listing_.onFilterTapped(); });
  onClick("OnBtn_Ok_Click", &CHeroGenHuanLayer::OnBtn_Ok_Click);
}

void CHeroGenHuanLayer::onNodeLoaded() {
  rows_ = RowList::createAt(mHeroListLayer, [this](int index) { return makeRow(index); });
  rows_->onTap([this](int index) { pick(heroUids_[static_cast<size_t>(index)]); });
}

void CHeroGenHuanLayer::Initialize(const HeroPicking& picking) {
  picking_ = picking;
  if (picking.purpose == HeroPicking::Lineup) {
    const uint64_t uidInSlot = g_player.GetHeroIDFromDisplayList(static_cast<size_t>(picking.slot));
    pickedUids_ = {uidInSlot};
  } else {
    pickedUids_ = {picking.pickedUids.begin(), picking.pickedUids.end()};
  }
}

void CHeroGenHuanLayer::onEnter() {
  CGameLayer::onEnter();
  listing_.reset();
  showFromTop();
  if (picking_.purpose == HeroPicking::Lineup) scrollToFirstCandidate();
  completeGuideAction(GuideAction::OpenHeroPicker);
}

// --- The list of heroes ---

void CHeroGenHuanLayer::updateLayer() {
  heroUids_ = listedUids();
  // Removes lost heroes, and the uid 0 that a free slot of the lineup has.
  std::erase_if(pickedUids_, [](uint64_t uid) { return !g_player.GetHero(uid); });

  showTransferInfo();
  mpBtnSorted->setTitle(listing_.orderButtonTitle());
  rows_->setCount(static_cast<int>(heroUids_.size()));
  empty->setVisible(heroUids_.empty());
}

// Returns the uids of the heroes for the list. Heroes that the player can't pick come last.
std::vector<uint64_t> CHeroGenHuanLayer::listedUids() const {
  std::vector<uint64_t> uids;
  for (const Data::CHero* hero : listing_.heroes()) {
    if (isSuitable(*hero)) uids.push_back(hero->uid);
  }
  std::ranges::stable_partition(uids, [this](uint64_t uid) { return lineupLockReason(uid).empty(); });
  return uids;
}

// Returns whether the list contains the hero. This depends on the purpose for which the player picks: only spare heroes
// take part in power transfers.
bool CHeroGenHuanLayer::isSuitable(const Data::CHero& hero) const {
  if (picking_.purpose == HeroPicking::Receiver) return isSpare(hero);
  if (picking_.purpose == HeroPicking::ConsumedHeroes) return isSpare(hero) && hero.uid != picking_.receiverUid;
  return true;
}

// If the player picks a hero for the lineup, returns the reason why this hero can't join it, or "" if he can. For all
// other purposes, returns "".
std::string CHeroGenHuanLayer::lineupLockReason(uint64_t heroUid) const {
  if (picking_.purpose != HeroPicking::Lineup) return "";
  const Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return "";

  if (hasDuplicateInLineup(*hero, picking_.slot)) return GameString(texts::duplicateInLineup);
  return heroLockReason(*hero);
}

// Shows how many heroes a power transfer would consume, and how much experience they have. For all other purposes,
// hides this text.
void CHeroGenHuanLayer::showTransferInfo() {
  constexpr float kWidthBetweenButtons = 164;
  const bool isForTransfer = picking_.purpose == HeroPicking::ConsumedHeroes;
  m_ChuanGongInfo->setVisible(isForTransfer);
  if (!isForTransfer) return;

  const int64_t experience = totalExperienceOf({pickedUids_.begin(), pickedUids_.end()});
  setText(m_ChuanGongInfo, texts::pickedHeroesAndExperience, pickedUids_.size(), experience);
  shrinkToWidth(m_ChuanGongInfo, kWidthBetweenButtons);
}

void CHeroGenHuanLayer::showFromTop() {
  rows_->setCount(0);  // otherwise, the list would keep its scroll position
  updateLayer();
}

// Scrolls to the first hero who can move to the slot. The heroes of the lineup are at the top of the list, and most of
// them can't move there.
void CHeroGenHuanLayer::scrollToFirstCandidate() {
  const auto isCandidate = [this](uint64_t uid) {
    return lineupLockReason(uid).empty() && canMoveToSlot(*g_player.GetHero(uid), picking_.slot);
  };
  const auto first = std::ranges::find_if(heroUids_, isCandidate);
  if (first != heroUids_.end()) rows_->scrollTo(static_cast<int>(first - heroUids_.begin()));
}

engine::Ref<engine::Node> CHeroGenHuanLayer::makeRow(int index) {
  const uint64_t uid = heroUids_[static_cast<size_t>(index)];
  const Data::CHero* hero = g_player.GetHero(uid);
  if (!hero) return nullptr;

  const auto row = createFromLayout<CHeroGenHuanItem>("layout/wj/HeroGenhuanItem.layout");
  row->show(*hero, pickedUids_.contains(uid), lineupLockReason(uid));
  row->onPick([this, uid] { pick(uid); });
  return row;
}

// --- Picking heroes ---

// Handles a tap on a hero. For most purposes, the player picks a single hero, so the tapped hero replaces the previous
// choice. For the consumed heroes of a power transfer, a tap adds the hero to the picked ones, or removes him.
void CHeroGenHuanLayer::pick(uint64_t heroUid) {
  playClickSound();
  const std::string lockReason = lineupLockReason(heroUid);
  if (!lockReason.empty()) return ShowSystemTips(lockReason);

  const bool canPickSeveral = picking_.purpose == HeroPicking::ConsumedHeroes;
  if (!canPickSeveral) {
    pickedUids_ = {heroUid};
  } else if (pickedUids_.contains(heroUid)) {
    pickedUids_.erase(heroUid);
  } else {
    if (!requireRoomForAnother()) return;
    pickedUids_.insert(heroUid);
  }
  updateLayer();
  completeGuideAction(GuideAction::PickHero);
}

// Returns whether the power transfer can consume another hero besides the picked ones. If it can't, shows the reason as
// a tip.
bool CHeroGenHuanLayer::requireRoomForAnother() const {
  if (pickedUids_.size() >= kMostConsumedHeroes) {
    showTip(texts::mostHeroesPicked);
    return false;
  }
  return requirePossibleTransfer(picking_.receiverUid, {pickedUids_.begin(), pickedUids_.end()});
}

void CHeroGenHuanLayer::OnBtn_Ok_Click() {
  playClickSound();
  // At one step of the beginner's guide, OK always puts the hero into the first slot after the lead hero's, whatever
  // the page was opened for.
  constexpr int kFirstPartnerSlot = 1;
  const bool isGuidedChoice = guideAwaits(GuideAction::SaveLineup);
  if (isGuidedChoice) picking_ = {.purpose = HeroPicking::Lineup, .slot = kFirstPartnerSlot};

  constexpr uint64_t kNobody = 0;
  const uint64_t pickedUid = pickedUids_.empty() ? kNobody : *pickedUids_.begin();
  switch (picking_.purpose) {
    case HeroPicking::Training:
      return openPage<CHeroPYBaseLayer>(pickedUid);
    case HeroPicking::Receiver:
      return openPage<CHeroChuanGongLayer>(pickedUid);
    case HeroPicking::ConsumedHeroes:
      return openPage<CHeroChuanGongLayer>(picking_.receiverUid, pickedUidsWeakestFirst());
    case HeroPicking::Lineup:
      return moveToSlot(pickedUid, picking_.slot);
  }
}

std::vector<uint64_t> CHeroGenHuanLayer::pickedUidsWeakestFirst() const {
  std::vector<uint64_t> uids;
  for (const Data::CHero* hero : allHeroesWeakestFirst()) {
    if (pickedUids_.contains(hero->uid)) uids.push_back(hero->uid);
  }
  return uids;
}

// Requests that the hero moves to a slot of the lineup, and returns to the page of the lineup. If the move would leave
// a gap in the lineup, returns to the page, too, but shows a tip in place of the request.
void CHeroGenHuanLayer::moveToSlot(uint64_t heroUid, int slot) {
  const Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return showTip(texts::chooseHero);
  if (isWaitingForReply()) return;

  const bool isInSlotAlready = hero->position == slot;
  if (isInSlotAlready) return Game::OpenInterface(Page::Lineup);

  constexpr int kLeadSlot = 0;
  const bool wouldMoveLeadHero = hero->position == kLeadSlot || slot == kLeadSlot;
  if (wouldMoveLeadHero) return showTip(texts::leadHeroCannotMove);

  if (canMoveToSlot(*hero, slot)) {
    GameNet::requestLineupSlot(heroUid, hero->position, slot);
  } else {
    showTip(texts::noGapsInLineup);
  }
  Game::OpenInterface(Page::Lineup);
}

}  // namespace Halvorn
