#include "Classes/UI/Heroes/HeroListLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t level = 224, isFielded = 262, sell = 1648, sellChosen = 1649, leaveSale = 1063, isPartner = 1694,
                   sure = 2031, tickedBefore = 2233;
}

constexpr int kTrainingLevel = 22, kTransferLevel = 5;

// Those who are ticked, also on an earlier visit. Whoever has been fielded since is not for sale any more.
std::vector<uint64_t> chosenForSale() {
  std::vector<uint64_t> chosen;
  for (const Data::CHero* hero : sortedHeroes(heroQualityMask(kAllQualities), HeroOrder::WeakestFirst)) {
    if (hero->saleFlag && isSpare(*hero)) chosen.push_back(hero->uid);
  }
  return chosen;
}

}  // namespace

// --- A row ---

CHeroListItem::CHeroListItem() {
  onClick("OnBtn_PeiYang_Click", &CHeroListItem::OnBtn_PeiYang_Click);
  onClick("OnBtn_ChuanGong_Click", &CHeroListItem::OnBtn_ChuanGong_Click);
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    if (tick_) tick_();
  });
}

void CHeroListItem::show(const Data::CHero& hero, bool selling, bool ticked) {
  hero_ = hero.uid;
  card->show(hero);
  normal->setVisible(!selling);
  mBtnCG->setVisible(!sharesPlayersLevel(hero));
  if (!mBtnCG->isVisible()) mBtnPY->setY(50);  // alone in the middle
  sale->setVisible(selling);
  price->setVisible(isSpare(hero));
  mBtnSelect->setOpacity(isSpare(hero) ? 255 : 90);  // a tap says why he stays
  mBtnSelect->setBackground(g_XuanZeFile[ticked]);
  mTTFPrice->setText(std::to_string(hero.GetSellPrice()));
}

void CHeroListItem::OnBtn_PeiYang_Click() {
  playClickSound();
  if (g_player.level < kTrainingLevel) return showTip(texts::level, kTrainingLevel);
  openPage<CHeroPYBaseLayer>(hero_, CHeroPYBaseLayer::Aptitude);
}

void CHeroListItem::OnBtn_ChuanGong_Click() {
  playClickSound();
  if (g_player.level < kTransferLevel) return showTip(texts::level, kTransferLevel);
  openPage<CHeroChuanGongLayer>(hero_);
}

// --- The page ---

CHeroListLayer::CHeroListLayer() {
  onClick("OnBtn_SortUp_Click", [this](engine::Node*) { listing_.turnRound(); });
  onClick("OnBtn_Select_Click", [this](engine::Node*) { listing_.chooseQualities(); });
  onClick("OnBtn_Sale_Click", &CHeroListLayer::OnBtn_Sale_Click);
}

void CHeroListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(mRoleListLayer, [this](int index) { return makeRow(index); });
  rows_->onTap([this](int index) {
    if (selling_) tick(heroes_[static_cast<size_t>(index)]);
  });
}

void CHeroListLayer::onEnter() {
  CGameLayer::onEnter();
  selling_ = false;
  ticked_.clear();
  listing_.reset();
  rows_->setCount(0);
}

void CHeroListLayer::showFromTop() {
  rows_->setCount(0);
  updateLayer();
}

void CHeroListLayer::updateLayer() {
  heroes_.clear();
  for (const Data::CHero* hero : listing_.heroes()) {
    heroes_.push_back(hero->uid);
  }
  m_pTtfHeroNum->setText(std::to_string(g_player.GetObjects(Data::EType::Hero).size()));
  mSortedButton->setTitle(listing_.otherOrder());
  m_pSale->setTitle(GameString(!selling_                 ? texts::sell
                               : chosenForSale().empty() ? texts::leaveSale
                                                         : texts::sellChosen));
  rows_->setCount(static_cast<int>(heroes_.size()));
  empty->setVisible(heroes_.empty());
}

engine::Ref<engine::Node> CHeroListLayer::makeRow(int index) {
  const uint64_t uid = heroes_[static_cast<size_t>(index)];
  const Data::CHero* hero = g_player.GetHero(uid);
  if (!hero) return nullptr;
  const auto row = createFromLayout<CHeroListItem>("layout/wj/HeroListItem.layout");
  row->show(*hero, selling_, hero->saleFlag && isSpare(*hero));
  row->onTick([this, uid] { tick(uid); });
  return row;
}

void CHeroListLayer::tick(uint64_t uid) {
  playClickSound();
  Data::CHero* hero = g_player.GetHero(uid);
  if (!hero) return;
  if (hero->position >= 0) return showTip(texts::isFielded);
  if (!isSpare(*hero)) return showTip(texts::isPartner);
  hero->saleFlag = !hero->saleFlag;
  ticked_.insert(uid);
  updateLayer();
}

// Begins the sale, and ends it. Who was ticked on an earlier visit may lie out of sight.
void CHeroListLayer::OnBtn_Sale_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const std::vector<uint64_t> chosen = selling_ ? chosenForSale() : std::vector<uint64_t>{};
  const std::string missed =
      missedAmong(chosen, texts::tickedBefore, [this](const Data::CHero& hero) { return !ticked_.contains(hero.uid); });
  if (missed.empty()) return sell(chosen);
  showConfirmationBox(
      {.text = gameText(texts::sure, missed), .yes = [held = engine::Ref(this), chosen] { held->sell(chosen); }});
}

void CHeroListLayer::sell(const std::vector<uint64_t>& heroes) {
  std::vector<GameNet::Sale> sales;
  for (const uint64_t uid : heroes) {
    Data::CHero* hero = g_player.GetHero(uid);
    if (!hero || !isSpare(*hero)) continue;
    sales.push_back({.kind = Data::EType::Hero, .uid = uid, .count = 1});
    hero->saleFlag = false;
  }
  if (!sales.empty()) {
    GameNet::requestSale(sales);
    listing_.showAll();
  }
  selling_ = !selling_;
  updateLayer();
}

}  // namespace Halvorn
