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

constexpr uint32_t kTooFew = 441, kCost = 680, kChoose = 1322, kCostItem = 1323;

const _SGemUpData* recipeOf(const Data::CItem* gem) {
  return gem ? tables().gemUpData.GetSGemUpData(gem->GetID()) : nullptr;
}

}  // namespace

CBaoshiJinjieLayer::CBaoshiJinjieLayer() {
  onClick("OnBtn_Jinjie_Click", &CBaoshiJinjieLayer::OnBtn_Jinjie_Click);
  onClick("OnBtn_Select_Click", [this](engine::Node* sender) {
    playClickSound();
    chosen_ = sender->tag();
    updateLayer();
  });
}

void CBaoshiJinjieLayer::Initialize(uint64_t gem) { gem_ = gem; }

void CBaoshiJinjieLayer::updateLayer() {
  const Data::CItem* gem = g_player.GetItem(gem_);
  const _SGemUpData* recipe = recipeOf(gem);
  if (!recipe) return removeFromParent();
  showThing(m_pBaoshiNode, Thing::of(*gem), kLetTapThrough);
  name->setText(gem->GetItemName());
  effect->setText(gem->GetItemDescription());
  for (size_t i = 0; i < targets_.size(); ++i) {
    constexpr float kWidth = 98;
    const auto* target = tables().itemBaseDataList.GetItemBaseByID(recipe->targets[i]);
    showThing(targets_[i], {.kind = Thing::Item, .id = recipe->targets[i]}, kLetTapThrough);
    names_[i]->setText(target ? target->name : "");
    effects_[i]->setText(target ? target->description : "");
    shrinkToWidth(effects_[i], kWidth);
    choices_[i]->setBackground(g_XuanZeFile[static_cast<int>(i) == chosen_]);
  }
  setText(m_pCostCoin, kCost, recipe->price, g_player.silver);
  setGreenOrRed(m_pCostCoin, hasSilver(recipe->price));
  const Thing needed{.kind = Thing::Item, .id = recipe->material};
  const auto held = static_cast<int64_t>(g_player.CountOf(recipe->material));
  showThing(material, needed);
  setText(m_pCostItem, kCostItem, lookOf(needed).name, recipe->materialCount, held);
  setGreenOrRed(m_pCostItem, held >= recipe->materialCount);
}

void CBaoshiJinjieLayer::OnBtn_Jinjie_Click() {
  const _SGemUpData* recipe = recipeOf(g_player.GetItem(gem_));
  if (isWaitingForReply() || !recipe) return;
  playClickSound();
  if (chosen_ < 0) return showTip(kChoose);
  if (!requireSilver(recipe->price)) return;
  if (static_cast<int64_t>(g_player.CountOf(recipe->material)) < recipe->materialCount) {
    const Thing missing{.kind = Thing::Item, .id = recipe->material};
    return ShowSystemTips(lookOf(missing).name + GameString(kTooFew));
  }
  GameNet::requestGemAdvancement(gem_, static_cast<uint16_t>(chosen_ + 1));
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
