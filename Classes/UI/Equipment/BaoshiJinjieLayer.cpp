/*
 * Lets the player turn a gem into one of four special gems for silver and a material. Initialize
 * stores only the unique id of the gem pile, and both the display and the button look up the pile
 * and its table row again each time. A tap on a check box stores the choice and redraws the popup.
 * The button then checks the choice, the silver and the material, in this order, before it sends
 * the request.
 */
#include "Classes/UI/Equipment/BaoshiJinjieLayer.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t notEnough = 441, priceAndSilver = 680, chooseSpecialGem = 1322, neededMaterial = 1323;
}

// Returns the special gems and the price of a gem's advancement. Returns null if the gem is null or can't be advanced.
const _SGemUpData* findAdvancement(const Data::CItem* gem) {
  return gem ? tables().gemUpData.GetSGemUpData(gem->GetID()) : nullptr;
}

// Owning exactly the needed number is enough: with 5 needed, 5 passes and 4 fails.
bool hasMaterial(const _SGemUpData& advancement) {
  const auto ownedCount = static_cast<int64_t>(g_player.CountOf(advancement.material));
  return ownedCount >= advancement.materialCount;
}

}  // namespace

CBaoshiJinjieLayer::CBaoshiJinjieLayer() {
  onClick("OnBtn_Jinjie_Click", &CBaoshiJinjieLayer::OnBtn_Jinjie_Click);
  onClick("OnBtn_Select_Click", &CBaoshiJinjieLayer::onSpecialGemTapped);
}

void CBaoshiJinjieLayer::Initialize(uint64_t gemPileUid) { gemPileUid_ = gemPileUid; }

// --- Showing the gems and the price ---

void CBaoshiJinjieLayer::updateLayer() {
  const Data::CItem* gem = g_player.GetItem(gemPileUid_);
  const _SGemUpData* advancement = findAdvancement(gem);
  // A missing pile and a gem without an advancement both end here, so `gem` can be dereferenced
  // below.
  if (!advancement) return removeFromParent();

  showThing(m_pBaoshiNode, Thing::of(*gem), kLetTapThrough);
  name->setText(gem->GetItemName());
  effect->setText(gem->GetItemDescription());
  for (size_t i = 0; i < specialGemIcons_.size(); ++i) {
    showSpecialGem(i, advancement->targets[i]);
  }
  showPrice(*advancement);
}

void CBaoshiJinjieLayer::showSpecialGem(size_t index, int32_t gemId) {
  constexpr float kMaxEffectWidth = 98;
  const SItemBaseData* gem = tables().itemBaseDataList.GetItemBaseByID(gemId);
  showThing(specialGemIcons_[index], {.kind = Thing::Item, .id = gemId}, kLetTapThrough);
  // An id that the item table doesn't contain gives empty texts.
  specialGemNames_[index]->setText(gem ? gem->name : "");
  specialGemEffects_[index]->setText(gem ? gem->description : "");
  shrinkToWidth(specialGemEffects_[index], kMaxEffectWidth);

  // The initial -1 equals no index, so no box is marked until the player chooses. The bool then
  // picks picture 0 or 1.
  const bool isChosen = static_cast<int>(index) == chosenIndex_;
  const char* checkBoxPicture = g_XuanZeFile[isChosen];
  checkBoxes_[index]->setBackground(checkBoxPicture);
}

void CBaoshiJinjieLayer::showPrice(const _SGemUpData& advancement) {
  setText(m_pCostCoin, texts::priceAndSilver, advancement.price, g_player.silver);
  setGreenOrRed(m_pCostCoin, hasSilver(advancement.price));

  const Thing materialThing{.kind = Thing::Item, .id = advancement.material};
  showThing(material, materialThing);
  setText(m_pCostItem, texts::neededMaterial, lookOf(materialThing).name, advancement.materialCount,
          g_player.CountOf(advancement.material));
  setGreenOrRed(m_pCostItem, hasMaterial(advancement));
}

// --- Choosing a special gem ---

// Chooses a special gem. The tag of its check box is its index.
void CBaoshiJinjieLayer::onSpecialGemTapped(engine::Node* checkBox) {
  playClickSound();
  chosenIndex_ = checkBox->tag();
  // Redraws all four boxes, so that the previously chosen one loses its mark.
  updateLayer();
}

void CBaoshiJinjieLayer::OnBtn_Jinjie_Click() {
  const _SGemUpData* advancement = findAdvancement(g_player.GetItem(gemPileUid_));
  // The pile can have changed since the popup was last drawn, so the result of the new lookup is
  // checked before its price is read.
  if (isWaitingForReply() || !advancement) return;
  playClickSound();

  if (chosenIndex_ < 0) return showTip(texts::chooseSpecialGem);
  if (!requireSilver(advancement->price)) return;
  if (!hasMaterial(*advancement)) {
    const ThingLook missing = lookOf({.kind = Thing::Item, .id = advancement->material});
    return ShowSystemTips(missing.name + GameString(texts::notEnough));
  }

  // The request counts from 1, but the tags count from 0: the third box has tag 2 and is sent as
  // 3. The check for a negative index above keeps -1 from becoming 0 here.
  const auto specialGemNumber = static_cast<uint16_t>(chosenIndex_ + 1);  // 1 to 4
  GameNet::requestGemAdvancement(gemPileUid_, specialGemNumber);
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
