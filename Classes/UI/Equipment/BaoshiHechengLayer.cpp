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
constexpr uint32_t tooFew = 124, cost = 680, isHighest = 1471, merge = 1714, mergeTen = 1216, about = 907,
                   aboutTen = 1217;
}
constexpr int kMerged = 901;

int64_t costOf(uint16_t gem, int times) {
  const SGemMerge* row = tables().baoshiHechengBaseData.GetBaoshiHechengBase(gem);
  return row ? int64_t{10000} * times * row->costFactor * row->costFactor : 0;
}

}  // namespace

bool canMerge(int32_t gem) {
  const SItemBaseData* row = tables().itemBaseDataList.GetItemBaseByID(gem);
  return row && row->mergeCount > 0 && tables().itemBaseDataList.GetItemBaseByID(gem + 1);
}

CBaoshiHechengLayer::CBaoshiHechengLayer() {
  onClick("OnBtn_Hecheng_Click", &CBaoshiHechengLayer::OnBtn_Hecheng_Click);
}

void CBaoshiHechengLayer::Initialize(uint16_t gem, int times, GameNet::GemSlot place) {
  gem_ = gem;
  times_ = times;
  place_ = place;
  m_BtnHecheng->setTitle(GameString(times > 1 ? texts::mergeTen : texts::merge));
  setText(m_pProhibitTip, times > 1 ? texts::aboutTen : texts::about);
}

void CBaoshiHechengLayer::Initialize(uint64_t pile, int times) {
  const Data::CItem* gems = g_player.GetItem(pile);
  if (gems) Initialize(gems->GetID(), times, {});
  pile_ = pile;
}

const Data::CItem* CBaoshiHechengLayer::pile() const {
  return pile_ ? g_player.GetItem(pile_) : g_player.GetItemById(gem_);
}

void CBaoshiHechengLayer::playMergeEffect() { UIExt::playEffect(*this, kMerged, {240, 440}); }

void CBaoshiHechengLayer::updateLayer() {
  // The set gem has become another one.
  const Data::CEquip* piece = g_player.GetEquip(place_.pieceUid);
  if (isSet() && (!piece || piece->gems[place_.slot] != gem_)) return removeFromParent();
  if (!pile()) return removeFromParent();  // the last of them are used up

  const SItemBaseData* row = tables().itemBaseDataList.GetItemBaseByID(gem_);
  const SGemMerge* merge = tables().baoshiHechengBaseData.GetBaoshiHechengBase(gem_);
  if (!row) return;
  const Thing from{.kind = Thing::Item, .id = gem_}, to{.kind = Thing::Item, .id = merge ? merge->result : 0};
  showThing(m_Node1, from, kLetTapThrough);
  source->setText(row->name);
  showOwnedAndNeeded(held, pile()->GetPileNum() + isSet(), int64_t{row->mergeCount} * times_);
  if (merge) showThing(m_Node2, to, kLetTapThrough);
  result->setText(lookOf(to).name);
  owned->setText(merge ? formatText("x%d", g_player.CountOf(merge->result)) : "");
  m_pCostCoin->setVisible(merge);
  setText(m_pCostCoin, texts::cost, costOf(gem_, times_), g_player.silver);
  setGreenOrRed(m_pCostCoin, hasSilver(costOf(gem_, times_)));
}

void CBaoshiHechengLayer::OnBtn_Hecheng_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CItem* gems = pile();
  const SItemBaseData* row = tables().itemBaseDataList.GetItemBaseByID(gem_);
  if (!gems || !row) return showTip(texts::tooFew);
  if (!canMerge(gem_)) return showTip(texts::isHighest);
  const auto count = static_cast<uint32_t>(row->mergeCount * times_);
  if (gems->GetPileNum() + isSet() < count) return showTip(texts::tooFew);
  if (!requireSilver(costOf(gem_, times_))) return;
  Data::g_drops = {};
  if (GameNet::requestGemMerge(gems->uid, count, place_)) report("宝石合成");
}

}  // namespace Halvorn
