#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "sdk/Analytics.h"

namespace Halvorn {

namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t nothing = 232, score = 609, fewPoints = 763, free = 764, price = 765, sure = 766, title = 1591,
                   aboutPiece = 1025, aboutItem = 1455;
}

constexpr int kFree = 2, kPrice = 20;

Thing offered() { return {.kind = Data::g_equipment.offer.kind, .id = Data::g_equipment.offer.id}; }

int priceOf(const Thing& thing) {
  const auto* item = thing.kind == Thing::Item ? tables().itemBaseDataList.GetItemBaseByID(thing.id) : nullptr;
  const auto* piece = thing.kind == Thing::Equip ? tables().equipBaseDataList.GetEquipBaseByID(thing.id) : nullptr;
  return item ? item->forgePrice : piece ? piece->forgePrice : 0;
}

std::string describe(const Thing& thing) {
  if (thing.kind == Thing::Item) {
    const auto* row = tables().itemBaseDataList.GetItemBaseByID(thing.id);
    return row ? row->description : "";
  }
  const auto piece = Data::CEquip::CreateEquip(static_cast<uint16_t>(thing.id), 0, Data::g_equipment.offer.stats);
  if (!piece) return "";
  std::string text = mainPropertyText(*piece);
  for (const std::string& stat : statTexts(*piece)) {
    text += "\n" + stat;
  }
  return formatText("%s\n%s   %s%d", text, characterClassText(*piece), GameString(texts::score), piece->GetScore());
}

void refresh() {
  const bool paid = g_player.forgeRefreshes >= kFree;
  if (isWaitingForReply() || (paid && !requireIngots(kPrice))) return;
  if (!GameNet::requestForgeAction(GameNet::ForgeAction::Refresh)) return;
  ignoreRepeatedTaps();
  report("普通打造刷新");
  analytics::reportPurchase("普通打造刷新", 1, kPrice);
}

}  // namespace

CEquipNormalForgeLayer::CEquipNormalForgeLayer() {
  onClick("OnBtn_Forge_Click", &CEquipNormalForgeLayer::OnBtn_Forge_Click);
  onClick("OnBtn_Refresh_Click", &CEquipNormalForgeLayer::OnBtn_Refresh_Click);
}

void CEquipNormalForgeLayer::requestData() { GameNet::requestForgeOffer(GameNet::ScreenRefresh{}); }

void CEquipNormalForgeLayer::updateLayer() {
  const Thing thing = offered();
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteEquipNode, thing, kLetTapThrough);
  m_EquipName->setText(look.name);
  m_EquipName->setColor(nameColor(look));
  setText(m_lbProhibitTips1, thing.kind == Thing::Item ? texts::aboutItem : texts::aboutPiece);
  m_pOwnerType->setText(describe(thing));
  setText(m_Price, texts::price, priceOf(thing), g_player.smeltingPoints);
  setGreenOrRed(m_Price, priceOf(thing) <= g_player.smeltingPoints);
  setText(m_pRefreshCount, texts::free, std::max(0, kFree - g_player.forgeRefreshes));
}

void CEquipNormalForgeLayer::OnBtn_Forge_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (lookOf(offered()).name.empty()) return showTip(texts::nothing);
  if (priceOf(offered()) > g_player.smeltingPoints) return showTip(texts::fewPoints);
  if (!GameNet::requestForgeAction(GameNet::ForgeAction::Forge)) return;
  ignoreRepeatedTaps();
  report("普通打造");
}

void CEquipNormalForgeLayer::OnBtn_Refresh_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (g_player.forgeRefreshes < kFree) return refresh();
  showConfirmationBox({.text = gameText(texts::sure, kPrice), .title = GameString(texts::title), .yes = refresh});
}

}  // namespace Halvorn
