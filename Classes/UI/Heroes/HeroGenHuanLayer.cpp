#include "Classes/UI/Heroes/HeroGenHuanLayer.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/PartnerPanel.h"
#include "Classes/UI/Heroes/PowerTransfer.h"
#include "Classes/UI/Heroes/SpareHeroes.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t chooseHero = 146, noGapsInLineup = 195, mostHeroesPicked = 399, namesakeInLineup = 592,
                   pickedHeroesAndExperience = 598, leadHeroCannotMove = 1691;
}

const Data::CHero* findHeroInSlot(int slot) { return g_player.GetHeroFromDisplayList(static_cast<size_t>(slot)); }

// Returns whether the hero can move to a slot of the lineup. The lead hero can't move, and the lineup never has gaps.
bool canMoveToSlot(const Data::CHero& hero, int slot) {
  const bool isLead = hero.position == 0;
  const bool isBehindGap = !findHeroInSlot(slot - 1);
  if (isLead || isBehindGap) return false;

  const bool isInLineup = hero.position >= 0;
  const bool wouldLeaveGap = isInLineup && !findHeroInSlot(slot);
  return !wouldLeaveGap;
}

}  // namespace

// --- A row ---

CHeroGenHuanItem::CHeroGenHuanItem() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    if (onPicked_) onPicked_();
  });
}

void CHeroGenHuanItem::show(const Data::CHero& hero, bool isPicked, const std::string& lockReason) {
  card->show(hero);
  lock->setText(lockReason);
  mBtnSelect->setVisible(lockReason.empty());
  mBtnSelect->setBackground(g_XuanZeFile[isPicked ? 1 : 0]);
}

// --- The page ---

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
    pickedUids_ = {g_player.GetHeroIDFromDisplayList(static_cast<size_t>(picking.place))};
  } else {
    pickedUids_ = {picking.before.begin(), picking.before.end()};
  }
}

void CHeroGenHuanLayer::onEnter() {
  CGameLayer::onEnter();
  listing_.reset();
  showFromTop();
  if (picking_.purpose == HeroPicking::Lineup) scrollToFirstCandidate();
  completeGuideAction(GuideAction::OpenHeroPicker);
}

// --- The list ---

void CHeroGenHuanLayer::updateLayer() {
  constexpr float kInfoWidth = 164;  // between two buttons

  heroUids_.clear();
  for (const Data::CHero* hero : listing_.heroes()) {
    if (isListed(*hero)) heroUids_.push_back(hero->uid);
  }
  const auto isUnlocked = [this](uint64_t uid) { return lineupLock(uid).empty(); };
  std::ranges::stable_partition(heroUids_, isUnlocked);
  std::erase_if(pickedUids_, [](uint64_t uid) { return !g_player.GetHero(uid); });

  const bool isForTransfer = picking_.purpose == HeroPicking::ConsumedHeroes;
  m_ChuanGongInfo->setVisible(isForTransfer);
  if (isForTransfer) {
    const int64_t experience = transferWorth({pickedUids_.begin(), pickedUids_.end()});
    setText(m_ChuanGongInfo, texts::pickedHeroesAndExperience, pickedUids_.size(), experience);
    shrinkToWidth(m_ChuanGongInfo, kInfoWidth);
  }

  mpBtnSorted->setTitle(listing_.orderButtonTitle());
  rows_->setCount(static_cast<int>(heroUids_.size()));
  empty->setVisible(heroUids_.empty());
}

// Only spare heroes take part in power transfers.
bool CHeroGenHuanLayer::isListed(const Data::CHero& hero) const {
  if (picking_.purpose == HeroPicking::Receiver) return isSpare(hero);
  if (picking_.purpose == HeroPicking::ConsumedHeroes) return isSpare(hero) && hero.uid != picking_.receiverUid;
  return true;
}

// Returns the reason why the hero can't join the lineup, or "". Always returns "" if the player picks heroes for
// something else.
std::string CHeroGenHuanLayer::lineupLock(uint64_t heroUid) const {
  if (picking_.purpose != HeroPicking::Lineup) return "";
  const Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return "";

  if (hasNamesakeInLineup(*hero, picking_.place)) return GameString(texts::namesakeInLineup);
  return heroLock(*hero);
}

void CHeroGenHuanLayer::showFromTop() {
  rows_->setCount(0);  // otherwise, the list would keep its scroll position
  updateLayer();
}

// Scrolls to the first hero who can move to the slot. The list begins with the heroes of the lineup, and most of them
// can't.
void CHeroGenHuanLayer::scrollToFirstCandidate() {
  const auto isCandidate = [this](uint64_t uid) {
    return lineupLock(uid).empty() && canMoveToSlot(*g_player.GetHero(uid), picking_.place);
  };
  const auto first = std::ranges::find_if(heroUids_, isCandidate);
  if (first != heroUids_.end()) rows_->scrollTo(static_cast<int>(first - heroUids_.begin()));
}

engine::Ref<engine::Node> CHeroGenHuanLayer::makeRow(int index) {
  const uint64_t uid = heroUids_[static_cast<size_t>(index)];
  const Data::CHero* hero = g_player.GetHero(uid);
  if (!hero) return nullptr;

  const auto row = createFromLayout<CHeroGenHuanItem>("layout/wj/HeroGenhuanItem.layout");
  row->show(*hero, pickedUids_.contains(uid), lineupLock(uid));
  row->onPick([this, uid] { pick(uid); });
  return row;
}

// --- Picking ---

// Picks a hero in place of the former one. For a power transfer, adds him to the picked heroes, or removes him from
// them.
void CHeroGenHuanLayer::pick(uint64_t heroUid) {
  playClickSound();
  const std::string lock = lineupLock(heroUid);
  if (!lock.empty()) return ShowSystemTips(lock);

  if (picking_.purpose != HeroPicking::ConsumedHeroes) {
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
  return mayTransfer(picking_.receiverUid, {pickedUids_.begin(), pickedUids_.end()});
}

void CHeroGenHuanLayer::OnBtn_Ok_Click() {
  playClickSound();
  // The beginner's guide lets the player put a hero into the first slot after the lead hero's, whatever the page was
  // opened for.
  if (guideAwaits(GuideAction::SaveLineup)) picking_ = {.purpose = HeroPicking::Lineup, .place = 1};

  const uint64_t pickedUid = pickedUids_.empty() ? 0 : *pickedUids_.begin();
  switch (picking_.purpose) {
    case HeroPicking::Training:
      return openPage<CHeroPYBaseLayer>(pickedUid);
    case HeroPicking::Receiver:
      return openPage<CHeroChuanGongLayer>(pickedUid);
    case HeroPicking::ConsumedHeroes:
      return openPage<CHeroChuanGongLayer>(picking_.receiverUid, pickedWeakestFirst());
    case HeroPicking::Lineup:
      return moveToSlot(pickedUid, picking_.place);
  }
}

std::vector<uint64_t> CHeroGenHuanLayer::pickedWeakestFirst() const {
  std::vector<uint64_t> uids;
  for (const Data::CHero* hero : sortedHeroes(heroQualityMask(kAllQualities), HeroOrder::WeakestFirst)) {
    if (pickedUids_.contains(hero->uid)) uids.push_back(hero->uid);
  }
  return uids;
}

// Requests that the hero moves to a slot of the lineup, and opens the lineup's page.
void CHeroGenHuanLayer::moveToSlot(uint64_t heroUid, int slot) {
  const Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return showTip(texts::chooseHero);
  if (isWaitingForReply()) return;

  if (hero->position != slot) {
    const bool wouldMoveLead = hero->position == 0 || slot == 0;
    if (wouldMoveLead) return showTip(texts::leadHeroCannotMove);

    if (canMoveToSlot(*hero, slot)) {
      GameNet::requestLineupSlot(heroUid, hero->position, slot);
    } else {
      showTip(texts::noGapsInLineup);
    }
  }
  Game::OpenInterface(Page::Lineup);
}

}  // namespace Halvorn
