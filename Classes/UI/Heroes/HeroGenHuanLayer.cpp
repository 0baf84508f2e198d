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

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t choose = 146, placeBefore = 195, eight = 399, sameName = 592, material = 598, leadStays = 1691;
}

constexpr size_t kMostMaterial = 8;

// Whether the hero may go to that place of the lineup, which has no gaps. The lead hero stays where he is.
bool mayTakePlace(const Data::CHero& hero, int place) {
  if (hero.position == 0) return false;
  const auto* there = g_player.GetHeroFromDisplayList(static_cast<size_t>(place));
  const bool hasGap = !g_player.GetHeroFromDisplayList(static_cast<size_t>(place - 1));
  return !hasGap && (there || hero.position < 0);
}

}  // namespace

// --- A row ---

CHeroGenHuanItem::CHeroGenHuanItem() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    if (pick_) pick_();
  });
}

void CHeroGenHuanItem::show(const Data::CHero& hero, bool picked, const std::string& reason) {
  card->show(hero);
  lock->setText(reason);
  mBtnSelect->setVisible(reason.empty());
  mBtnSelect->setBackground(g_XuanZeFile[picked]);
}

// --- The page ---

CHeroGenHuanLayer::CHeroGenHuanLayer() {
  onClick("OnBtn_Sorted_Click", [this](engine::Node*) { listing_.turnRound(); });
  onClick("OnBtn_ShaiXuan_Click", [this](engine::Node*) { listing_.chooseQualities(); });
  onClick("OnBtn_Ok_Click", &CHeroGenHuanLayer::OnBtn_Ok_Click);
}

void CHeroGenHuanLayer::onNodeLoaded() {
  rows_ = RowList::createAt(mHeroListLayer, [this](int index) { return makeRow(index); });
  rows_->onTap([this](int index) { pick(heroes_[static_cast<size_t>(index)]); });
}

void CHeroGenHuanLayer::Initialize(const HeroPicking& picking) {
  picking_ = picking;
  picked_ = {picking.before.begin(), picking.before.end()};
  if (picking.purpose == HeroPicking::Lineup) {
    picked_ = {g_player.GetHeroIDFromDisplayList(static_cast<size_t>(picking.place))};
  }
}

void CHeroGenHuanLayer::onEnter() {
  CGameLayer::onEnter();
  listing_.reset();
  showFromTop();
  if (picking_.purpose == HeroPicking::Lineup) showWhoMayCome();
  completeGuideAction(GuideAction::OpenHeroPicker);
}

// The lineup stands first, and most of it can't go there.
void CHeroGenHuanLayer::showWhoMayCome() {
  const auto first = std::ranges::find_if(heroes_, [this](uint64_t uid) {
    return lockOf(uid).empty() && mayTakePlace(*g_player.GetHero(uid), picking_.place);
  });
  if (first != heroes_.end()) rows_->scrollTo(static_cast<int>(first - heroes_.begin()));
}

// Spare ones take the strength of others, and give theirs away.
bool CHeroGenHuanLayer::isListed(const Data::CHero& hero) const {
  if (picking_.purpose == HeroPicking::Training || picking_.purpose == HeroPicking::Lineup) return true;
  return isSpare(hero) && (picking_.purpose == HeroPicking::Receiver || hero.uid != picking_.receiver);
}

// Why he can't stand in the lineup. It matters nowhere else.
std::string CHeroGenHuanLayer::lockOf(uint64_t uid) const {
  const Data::CHero* hero = picking_.purpose == HeroPicking::Lineup ? g_player.GetHero(uid) : nullptr;
  if (!hero) return "";
  return hasNamesakeInLineup(*hero, picking_.place) ? GameString(texts::sameName) : heroLock(*hero);
}

void CHeroGenHuanLayer::showFromTop() {
  rows_->setCount(0);
  updateLayer();
}

void CHeroGenHuanLayer::updateLayer() {
  heroes_.clear();
  for (const Data::CHero* hero : listing_.heroes()) {
    if (isListed(*hero)) heroes_.push_back(hero->uid);
  }
  std::ranges::stable_partition(heroes_, [this](uint64_t uid) { return lockOf(uid).empty(); });
  std::erase_if(picked_, [](uint64_t uid) { return !g_player.GetHero(uid); });
  const bool isMaterial = picking_.purpose == HeroPicking::Material;
  m_ChuanGongInfo->setVisible(isMaterial);
  if (isMaterial) {
    constexpr float kRoom = 164;  // between "back" and the order
    setText(m_ChuanGongInfo, texts::material, picked_.size(), transferWorth({picked_.begin(), picked_.end()}));
    shrinkToWidth(m_ChuanGongInfo, kRoom);
  }
  mpBtnSorted->setTitle(listing_.otherOrder());
  rows_->setCount(static_cast<int>(heroes_.size()));
  empty->setVisible(heroes_.empty());
}

engine::Ref<engine::Node> CHeroGenHuanLayer::makeRow(int index) {
  const uint64_t uid = heroes_[static_cast<size_t>(index)];
  const Data::CHero* hero = g_player.GetHero(uid);
  if (!hero) return nullptr;
  const auto row = createFromLayout<CHeroGenHuanItem>("layout/wj/HeroGenhuanItem.layout");
  row->show(*hero, picked_.contains(uid), lockOf(uid));
  row->onPick([this, uid] { pick(uid); });
  return row;
}

void CHeroGenHuanLayer::pick(uint64_t uid) {
  playClickSound();
  if (const std::string lock = lockOf(uid); !lock.empty()) return ShowSystemTips(lock);
  if (picking_.purpose != HeroPicking::Material) {
    picked_ = {uid};
  } else if (picked_.erase(uid) == 0) {
    if (picked_.size() >= kMostMaterial) return showTip(texts::eight);
    if (!mayTransfer(picking_.receiver, {picked_.begin(), picked_.end()})) return;
    picked_.insert(uid);
  }
  updateLayer();
  completeGuideAction(GuideAction::PickHero);
}

void CHeroGenHuanLayer::OnBtn_Ok_Click() {
  playClickSound();
  if (guideAwaits(GuideAction::SaveLineup)) picking_ = {.purpose = HeroPicking::Lineup, .place = 1};
  const uint64_t one = picked_.empty() ? 0 : *picked_.begin();
  switch (picking_.purpose) {
    case HeroPicking::Training:
      return openPage<CHeroPYBaseLayer>(one);
    case HeroPicking::Receiver:
      return openPage<CHeroChuanGongLayer>(one);
    case HeroPicking::Material: {
      std::vector<uint64_t> material;
      for (const Data::CHero* hero : sortedHeroes(heroQualityMask(kAllQualities), HeroOrder::WeakestFirst)) {
        if (picked_.contains(hero->uid)) material.push_back(hero->uid);
      }
      return openPage<CHeroChuanGongLayer>(picking_.receiver, material);
    }
    case HeroPicking::Lineup: {
      const Data::CHero* hero = g_player.GetHero(one);
      const int place = picking_.place;
      if (!hero) return showTip(texts::choose);
      if (isWaitingForReply()) return;
      if (hero->position != place) {
        if (hero->position == 0 || place == 0) return showTip(texts::leadStays);
        if (mayTakePlace(*hero, place)) {
          GameNet::requestLineupSlot(one, hero->position, place);
        } else {
          showTip(texts::placeBefore);
        }
      }
      return Game::OpenInterface(Page::Lineup);
    }
  }
}

}  // namespace Halvorn
