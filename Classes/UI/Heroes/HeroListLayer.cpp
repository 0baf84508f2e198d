#include "Classes/UI/Heroes/HeroListLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/SpareHeroes.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t neededLevel = 224, lineupNotForSale = 262, partnersNotForSale = 1694, sellHeroes = 1648,
                   sellSelected = 1649, back = 1063, confirmSale = 2031, selectedEarlier = 2233;
}

// Player levels from which these features are available.
constexpr int kTrainingLevel = 22;
constexpr int kPowerTransferLevel = 5;

// Returns whether the player has selected the hero for sale, and can still sell him. He can't sell a hero who has
// joined the lineup since the selection.
bool isSelectedForSale(const Data::CHero& hero) { return hero.saleFlag && isSpare(hero); }

std::vector<uint64_t> heroesSelectedForSale() {
  std::vector<uint64_t> uids;
  for (const Data::CHero* hero : allHeroesWeakestFirst()) {
    if (isSelectedForSale(*hero)) uids.push_back(hero->uid);
  }
  return uids;
}

}  // namespace

// --- A row of the list ---

CHeroListItem::CHeroListItem() {
  onClick("OnBtn_PeiYang_Click", &CHeroListItem::OnBtn_PeiYang_Click);
  onClick("OnBtn_ChuanGong_Click", &CHeroListItem::OnBtn_ChuanGong_Click);
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    if (onSelected_) onSelected_();
  });
}

void CHeroListItem::show(const Data::CHero& hero, bool isSelling, bool isSelected) {
  heroUid_ = hero.uid;
  card->show(hero);

  // Outside of sales, the row has a button for training and one for a power transfer to the hero. Heroes who share the
  // player's level can't get experience. So they only have the first button, in the middle.
  constexpr float kMiddleOfRow = 50;
  const auto& trainingButton = mBtnPY;
  const auto& transferButton = mBtnCG;
  const bool canGetExperience = !sharesPlayersLevel(hero);
  normal->setVisible(!isSelling);
  transferButton->setVisible(canGetExperience);
  if (!canGetExperience) trainingButton->setY(kMiddleOfRow);

  // During a sale, the row has a check box and the hero's price. If the player can't sell the hero, the check box is
  // faded, but still receives taps, which then show the reason.
  constexpr uint8_t kOpaque = 255, kFaded = 90;
  const bool canBeSold = isSpare(hero);
  sale->setVisible(isSelling);
  price->setVisible(canBeSold);
  mTTFPrice->setText(std::to_string(hero.GetSellPrice()));
  mBtnSelect->setOpacity(canBeSold ? kOpaque : kFaded);
  showCheckBox(mBtnSelect, isSelected);
}

void CHeroListItem::OnBtn_PeiYang_Click() {
  playClickSound();
  if (g_player.level < kTrainingLevel) return showTip(texts::neededLevel, kTrainingLevel);
  openPage<CHeroPYBaseLayer>(heroUid_, CHeroPYBaseLayer::Aptitude);
}

void CHeroListItem::OnBtn_ChuanGong_Click() {
  playClickSound();
  if (g_player.level < kPowerTransferLevel) return showTip(texts::neededLevel, kPowerTransferLevel);
  openPage<CHeroChuanGongLayer>(heroUid_);
}

// --- The list of heroes ---

CHeroListLayer::CHeroListLayer() {
  onClick("OnBtn_SortUp_Click", [this](engine::Node*) { listing_.onOrderTapped(); });
  onClick("OnBtn_Select_Click", [this](engine::Node*) { listing_.onFilterTapped(); });
  onClick("OnBtn_Sale_Click", &CHeroListLayer::OnBtn_Sale_Click);
}

void CHeroListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(mRoleListLayer, [this](int index) { return makeRow(index); });
  rows_->onTap([this](int index) {
    if (isSelling_) toggleSelection(heroUids_[static_cast<size_t>(index)]);
  });
}

void CHeroListLayer::onEnter() {
  CGameLayer::onEnter();
  isSelling_ = false;
  tappedUids_.clear();
  listing_.reset();
  rows_->setCount(0);  // otherwise, the list would keep its scroll position
}

void CHeroListLayer::showFromTop() {
  rows_->setCount(0);  // otherwise, the list would keep its scroll position
  updateLayer();
}

void CHeroListLayer::updateLayer() {
  heroUids_.clear();
  for (const Data::CHero* hero : listing_.heroes()) {
    heroUids_.push_back(hero->uid);
  }

  m_pTtfHeroNum->setText(std::to_string(g_player.GetObjects(Data::EType::Hero).size()));
  mSortedButton->setTitle(listing_.orderButtonTitle());
  m_pSale->setTitle(saleButtonTitle());
  rows_->setCount(static_cast<int>(heroUids_.size()));
  empty->setVisible(heroUids_.empty());
}

std::string CHeroListLayer::saleButtonTitle() const {
  if (!isSelling_) return GameString(texts::sellHeroes);
  return GameString(heroesSelectedForSale().empty() ? texts::back : texts::sellSelected);
}

engine::Ref<engine::Node> CHeroListLayer::makeRow(int index) {
  const uint64_t uid = heroUids_[static_cast<size_t>(index)];
  const Data::CHero* hero = g_player.GetHero(uid);
  if (!hero) return nullptr;

  const auto row = createFromLayout<CHeroListItem>("layout/wj/HeroListItem.layout");
  row->show(*hero, isSelling_, isSelectedForSale(*hero));
  row->onSelect([this, uid] { toggleSelection(uid); });
  return row;
}

// --- Selling heroes ---

void CHeroListLayer::toggleSelection(uint64_t heroUid) {
  playClickSound();
  Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return;
  const bool isInLineup = hero->position >= 0;
  if (isInLineup) return showTip(texts::lineupNotForSale);
  if (!isSpare(*hero)) return showTip(texts::partnersNotForSale);

  hero->saleFlag = !hero->saleFlag;
  tappedUids_.insert(heroUid);
  updateLayer();
}

// Begins a sale, or ends it by selling the selected heroes. Asks for a confirmation first if some of them are worth
// keeping, or were selected on an earlier visit. The player may have forgotten such an early selection, and the hero
// may be out of sight in the list.
void CHeroListLayer::OnBtn_Sale_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!isSelling_) return beginSale();

  const std::vector<uint64_t> selectedUids = heroesSelectedForSale();
  const auto wasSelectedEarlier = [this](const Data::CHero& hero) { return !tappedUids_.contains(hero.uid); };
  const std::string warning =
      formatLossWarning(selectedUids, {.text = texts::selectedEarlier, .appliesTo = wasSelectedEarlier});
  if (warning.empty()) return sellAndEndSale(selectedUids);
  showConfirmationBox({.text = gameText(texts::confirmSale, warning),
                       .yes = [held = engine::Ref(this), selectedUids] { held->sellAndEndSale(selectedUids); }});
}

void CHeroListLayer::beginSale() {
  isSelling_ = true;
  updateLayer();
}

// Requests the sale of these heroes, and hides the check boxes again. Doesn't sell heroes who have joined the lineup
// while the confirmation box was open. After a sale, the list shows the remaining heroes of all qualities.
void CHeroListLayer::sellAndEndSale(const std::vector<uint64_t>& soldUids) {
  std::vector<GameNet::Sale> sales;
  for (const uint64_t uid : soldUids) {
    Data::CHero* hero = g_player.GetHero(uid);
    if (!hero || !isSpare(*hero)) continue;
    sales.push_back({.kind = Data::EType::Hero, .uid = uid, .count = 1});
    hero->saleFlag = false;
  }
  if (!sales.empty()) {
    GameNet::requestSale(sales);
    listing_.clearFilter();
  }
  isSelling_ = false;
  updateLayer();
}

}  // namespace Halvorn
