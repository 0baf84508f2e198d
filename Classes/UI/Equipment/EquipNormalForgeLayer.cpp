/*
 * Shows the forge's current offer with its price, and asks the server to forge or replace it. The
 * offer, the smelting points and the number of used refreshes live in shared game state. The popup
 * keeps no copy of them, so updateLayer reads them again on each call. The button handlers don't
 * change this state themselves: they check it and send a request. A paid refresh makes a detour
 * through a confirmation box, whose yes button runs the same refreshOffer as a free one.
 */
#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"

#include <algorithm>
#include <string>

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
constexpr uint32_t noOffer = 232, score = 609, tooFewPoints = 763, freeRefreshesLeft = 764, priceAndPoints = 765,
                   confirmRefresh = 766, pieceHeading = 1025, itemHeading = 1455, confirmationTitle = 1591;
}

// --- The forge's offer ---

Thing offeredThing() { return {.kind = Data::g_equipment.offer.kind, .id = Data::g_equipment.offer.id}; }

// Returns the price of the offer in smelting points, or 0 without an offer.
int offerPrice() {
  // A kind other than Item and Equip, or an id without a table row, gives 0. So 0 doesn't prove
  // that an offer is free, and callers must check for an offer separately.
  const Thing thing = offeredThing();
  if (thing.kind == Thing::Item) {
    const SItemBaseData* item = tables().itemBaseDataList.GetItemBaseByID(thing.id);
    return item ? item->forgePrice : 0;
  }
  if (thing.kind == Thing::Equip) {
    const SEquipBaseData* piece = tables().equipBaseDataList.GetEquipBaseByID(thing.id);
    return piece ? piece->forgePrice : 0;
  }
  return 0;
}

std::string itemDescription(int32_t itemId) {
  const SItemBaseData* item = tables().itemBaseDataList.GetItemBaseByID(itemId);
  return item ? item->description : "";
}

// Returns a text with the properties of the offered piece, the character class that can wear it, and its score.
std::string offeredPieceDescription() {
  constexpr uint64_t kNoUid = 0;
  const auto& offer = Data::g_equipment.offer;
  // Builds a temporary piece from the offer's id and stats, so that the text functions for real
  // pieces also work for the offer. It isn't a piece of the player, hence the unique id 0.
  const auto piece = Data::CEquip::CreateEquip(offer.id, kNoUid, offer.stats);
  if (!piece) return "";

  std::string properties = mainPropertyText(*piece);
  for (const std::string& property : statTexts(*piece)) {
    properties += "\n" + property;
  }
  return formatText("%s\n%s   %s%d", properties, characterClassText(*piece), GameString(texts::score),
                    piece->GetScore());
}

// --- Replacing the offer ---

constexpr int kFreeRefreshesPerDay = 2;
constexpr int kRefreshPrice = 20;  // ingots

// With 0 or 1 refreshes used, the next one is free. From 2 on, it costs ingots.
bool isRefreshFree() { return g_player.forgeRefreshes < kFreeRefreshesPerDay; }

// Replaces the offer by another one.
void refreshOffer() {
  // A paid refresh gets here from the confirmation box, some time after the tap. So the checks of
  // OnBtn_Refresh_Click are repeated with the current state.
  if (isWaitingForReply()) return;
  // The order matters: requireIngots is only called if no free refresh is left.
  if (!isRefreshFree() && !requireIngots(kRefreshPrice)) return;

  const bool isSent = GameNet::requestForgeAction(GameNet::ForgeAction::Refresh);
  // A request that wasn't sent is neither reported nor followed by a block on taps.
  if (!isSent) return;
  ignoreRepeatedTaps();
  report("普通打造刷新");
  analytics::reportPurchase("普通打造刷新", 1, kRefreshPrice);  // free refreshes are reported, too
}

}  // namespace

CEquipNormalForgeLayer::CEquipNormalForgeLayer() {
  onClick("OnBtn_Forge_Click", &CEquipNormalForgeLayer::OnBtn_Forge_Click);
  onClick("OnBtn_Refresh_Click", &CEquipNormalForgeLayer::OnBtn_Refresh_Click);
}

void CEquipNormalForgeLayer::requestData() { GameNet::requestForgeOffer(GameNet::ScreenRefresh{}); }

void CEquipNormalForgeLayer::updateLayer() {
  const Thing thing = offeredThing();
  const ThingLook look = lookOf(thing);
  const bool isItem = thing.kind == Thing::Item;
  showThing(m_pSpriteEquipNode, thing, kLetTapThrough);
  m_EquipName->setText(look.name);
  m_EquipName->setColor(nameColor(look));
  setText(m_lbProhibitTips1, isItem ? texts::itemHeading : texts::pieceHeading);
  const auto& description = m_pOwnerType;
  // Everything that isn't an item takes the path for pieces, even a missing offer. The text is
  // empty if no piece can be created from it.
  description->setText(isItem ? itemDescription(thing.id) : offeredPieceDescription());

  const int price = offerPrice();
  setText(m_Price, texts::priceAndPoints, price, g_player.smeltingPoints);
  // Uses the same limit as OnBtn_Forge_Click: points equal to the price are enough.
  setGreenOrRed(m_Price, g_player.smeltingPoints >= price);
  // Without the lower limit, 3 used refreshes would show as -1 left.
  const int freeRefreshesLeft = std::max(0, kFreeRefreshesPerDay - g_player.forgeRefreshes);
  setText(m_pRefreshCount, texts::freeRefreshesLeft, freeRefreshesLeft);
}

void CEquipNormalForgeLayer::OnBtn_Forge_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const bool hasOffer = !lookOf(offeredThing()).name.empty();  // an unknown thing has no name
  // Must come before the price check. Without an offer the price is 0, so that check would let the
  // request through.
  if (!hasOffer) return showTip(texts::noOffer);
  if (g_player.smeltingPoints < offerPrice()) return showTip(texts::tooFewPoints);

  const bool isSent = GameNet::requestForgeAction(GameNet::ForgeAction::Forge);
  if (!isSent) return;
  ignoreRepeatedTaps();
  report("普通打造");
}

void CEquipNormalForgeLayer::OnBtn_Refresh_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (isRefreshFree()) return refreshOffer();
  showConfirmationBox({.text = gameText(texts::confirmRefresh, kRefreshPrice),
                       .title = GameString(texts::confirmationTitle),
                       .yes = refreshOffer});
}

}  // namespace Halvorn
