#include "Classes/UI/Equipment/BaoshiHechengLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t tooFewGems = 124, priceAndSilver = 680, mergedGemsStayMerged = 907, mergeTenTimes = 1216,
                   tenMergesCostTenfold = 1217, hasHighestLevel = 1471, merge = 1714;
}

// Returns the better gem and the price, or null if the gem can't be merged.
const SGemMerge* findMerge(uint16_t gemId) { return tables().baoshiHechengBaseData.GetBaoshiHechengBase(gemId); }

// Returns the price in silver, or 0 if the gem can't be merged.
int64_t mergePrice(uint16_t gemId, int merges) {
  constexpr int64_t kBasePrice = 10000;
  const SGemMerge* merge = findMerge(gemId);
  return merge ? kBasePrice * merges * merge->costFactor * merge->costFactor : 0;
}

}  // namespace

bool canMerge(int32_t gemId) {
  // The levels of a gem have consecutive ids.
  const SItemBaseData* gem = tables().itemBaseDataList.GetItemBaseByID(gemId);
  const SItemBaseData* nextLevel = tables().itemBaseDataList.GetItemBaseByID(gemId + 1);
  return gem && gem->mergeCount > 0 && nextLevel;
}

CBaoshiHechengLayer::CBaoshiHechengLayer() {
  onClick("OnBtn_Hecheng_Click", &CBaoshiHechengLayer::OnBtn_Hecheng_Click);
}

void CBaoshiHechengLayer::Initialize(uint64_t pileUid, int merges) {
  constexpr GameNet::GemSlot kNoSlot{};
  const Data::CItem* pile = g_player.GetItem(pileUid);
  if (pile) Initialize(pile->GetID(), merges, kNoSlot);
  pileUid_ = pileUid;
}

void CBaoshiHechengLayer::Initialize(uint16_t gemId, int merges, GameNet::GemSlot gemSlot) {
  gemId_ = gemId;
  merges_ = merges;
  gemSlot_ = gemSlot;

  const bool hasTenMerges = merges > 1;
  m_BtnHecheng->setTitle(GameString(hasTenMerges ? texts::mergeTenTimes : texts::merge));
  setText(m_pProhibitTip, hasTenMerges ? texts::tenMergesCostTenfold : texts::mergedGemsStayMerged);
}

void CBaoshiHechengLayer::playMergeEffect() {
  constexpr int kMergeEffect = 901;
  constexpr engine::Point kBetweenGems{240, 440};
  UIExt::playEffect(*this, kMergeEffect, kBetweenGems);
}

// --- Counting the gems ---

// Returns the pile from which the gems are taken, or null if the player has none. For a gem in a slot, this is any pile
// of equal gems.
const Data::CItem* CBaoshiHechengLayer::findPile() const {
  return pileUid_ != 0 ? g_player.GetItem(pileUid_) : g_player.GetItemById(gemId_);
}

// Returns false after a merge, because the slot then contains the better gem.
bool CBaoshiHechengLayer::isGemStillInSlot() const {
  const Data::CEquip* piece = g_player.GetEquip(gemSlot_.pieceUid);
  return piece && piece->gems[gemSlot_.slot] == gemId_;
}

// Returns the number of gems that can be merged: those of the pile, and the gem in the slot.
uint32_t CBaoshiHechengLayer::availableGems(const Data::CItem& pile) const {
  const uint32_t gemsInSlot = usesGemInSlot() ? 1 : 0;
  return pile.GetPileNum() + gemsInSlot;
}

uint32_t CBaoshiHechengLayer::neededGems(const SItemBaseData& gem) const {
  return static_cast<uint32_t>(gem.mergeCount * merges_);
}

// --- Showing the gems and the price ---

void CBaoshiHechengLayer::updateLayer() {
  const bool isGemReplaced = usesGemInSlot() && !isGemStillInSlot();
  const Data::CItem* pile = findPile();
  if (isGemReplaced || !pile) return removeFromParent();

  const SItemBaseData* gem = tables().itemBaseDataList.GetItemBaseByID(gemId_);
  if (!gem) return;
  showGemsToMerge(*gem, *pile);
  showBetterGem();
  showPrice();
}

void CBaoshiHechengLayer::showGemsToMerge(const SItemBaseData& gem, const Data::CItem& pile) {
  showThing(m_Node1, {.kind = Thing::Item, .id = gemId_}, kLetTapThrough);
  source->setText(gem.name);
  showOwnedAndNeeded(held, availableGems(pile), neededGems(gem));
}

void CBaoshiHechengLayer::showBetterGem() {
  const SGemMerge* merge = findMerge(gemId_);
  if (!merge) {
    result->setText("");
    owned->setText("");
    return;
  }

  const Thing betterGem{.kind = Thing::Item, .id = merge->result};
  showThing(m_Node2, betterGem, kLetTapThrough);
  result->setText(lookOf(betterGem).name);
  owned->setText(formatText("x%d", g_player.CountOf(merge->result)));
}

void CBaoshiHechengLayer::showPrice() {
  const bool hasPrice = findMerge(gemId_) != nullptr;
  const int64_t price = mergePrice(gemId_, merges_);
  m_pCostCoin->setVisible(hasPrice);
  setText(m_pCostCoin, texts::priceAndSilver, price, g_player.silver);
  setGreenOrRed(m_pCostCoin, hasSilver(price));
}

// --- Merging ---

void CBaoshiHechengLayer::OnBtn_Hecheng_Click() {
  if (isWaitingForReply()) return;
  playClickSound();

  const Data::CItem* pile = findPile();
  const SItemBaseData* gem = tables().itemBaseDataList.GetItemBaseByID(gemId_);
  if (!pile || !gem) return showTip(texts::tooFewGems);
  if (!canMerge(gemId_)) return showTip(texts::hasHighestLevel);
  if (availableGems(*pile) < neededGems(*gem)) return showTip(texts::tooFewGems);
  if (!requireSilver(mergePrice(gemId_, merges_))) return;

  // Also clears the drops of earlier battles. This has no known use, because a merge gives no drops.
  Data::g_drops = {};
  const bool isSent = GameNet::requestGemMerge(pile->uid, neededGems(*gem), gemSlot_);
  if (isSent) report("宝石合成");
}

}  // namespace Halvorn
