#include "Classes/UI/Equipment/EquipFastForgeLayer.h"

#include <algorithm>
#include <string>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request, GameNet::Wait;
using Offer = _SpecialbuildBaseData::Offer;

enum EquipmentRequest : uint8_t { ForgeDivinePiece = 10 };

namespace texts {
constexpr uint32_t tooFewSmeltingPoints = 738, confirmForging = 767, damage = 929, tooFewForgePoints = 1185,
                   opensAtLevel = 1553, confirmationTitle = 1723, offersHaveChanged = 2182;
}

// Returns the offers for the player's character class and level, or null if there are none.
const _SpecialbuildBaseData* findOffers() {
  return tables().specialbuildBaseData.GetData(g_player.race, g_player.level);
}

// The player must have the forge points, but doesn't spend them.
bool hasForgePointsFor(const Offer& offer) { return static_cast<int64_t>(g_player.forgePoints) >= offer.forgePoints; }
bool hasSmeltingPointsFor(const Offer& offer) { return g_player.smeltingPoints >= offer.price; }

// Forges the offered piece that the player has confirmed. If he has reached a new level since then, the offers can have
// changed, and nothing is forged: the request contains only the offer's index, which can now stand for another piece
// with a higher price.
void forge(const Offer& confirmedOffer, int offerIndex) {
  const _SpecialbuildBaseData* currentOffers = findOffers();
  const Offer currentOffer = currentOffers ? currentOffers->offers[static_cast<size_t>(offerIndex)] : Offer{};
  const bool isUnchanged = currentOffer.equip == confirmedOffer.equip && currentOffer.price == confirmedOffer.price;
  if (!isUnchanged) return showTip(texts::offersHaveChanged);

  report("快速打造", {{"race", std::to_string(g_player.race)}});
  Request(4, ForgeDivinePiece, 4)
      .U8(g_player.race)
      .U8(static_cast<uint8_t>(g_player.level))
      .U16(static_cast<uint16_t>(offerIndex))
      .Send(Wait::SpinnerAfterSecond);
}

// Returns the main property of a new piece, such as "伤害 12 - 18" or "护甲 +8". The damage consists of two properties:
// the lowest and the highest damage.
std::string formatMainProperty(const SEquipBaseData& piece) {
  const auto& [mainProperty, highestDamage] = piece.baseProperties;
  if (mainProperty.kind == Data::PROPERTY_LOW_ATTACK) {
    return formatText("%s %d - %d", GameString(texts::damage), mainProperty.value, highestDamage.value);
  }
  return formatText("%s +%d", GameString(propertyText(mainProperty.kind)), mainProperty.value);
}

}  // namespace

// --- Listing the offers ---

void CEquipFastForgeLayer::onNodeLoaded() {
  list_ = RowList::createAt(m_pContentLayer, [this](int index) { return makeRow(index); });
  addScrollArrows(*list_);
}

void CEquipFastForgeLayer::updateLayer() {
  m_pTtfRealm->setText(std::to_string(g_player.forgePoints));
  m_pTtfSmeltValue->setText(std::to_string(g_player.smeltingPoints));

  constexpr int kFirstLevelWithOffers = 20;
  offers_ = findOffers();
  closed->setText(offers_ ? "" : gameText(texts::opensAtLevel, kFirstLevelWithOffers));

  // Empty entries come after all offers, so each row of the list has the same index as its offer.
  const auto isOffered = [](const Offer& offer) { return offer.equip > 0; };
  const auto offerCount = offers_ ? std::ranges::count_if(offers_->offers, isOffered) : 0;
  list_->setCount(static_cast<int>(offerCount));
}

engine::Ref<engine::Node> CEquipFastForgeLayer::makeRow(int index) {
  const auto row = createFromLayout<CEquipFastForgeItem>("layout/zb/EquipFastForgeItem.layout");
  row->Initialize(offers_->offers[static_cast<size_t>(index)], index);
  return row;
}

// --- Row of an offer ---

CEquipFastForgeItem::CEquipFastForgeItem() { onClick("OnBtn_Forge_Click", &CEquipFastForgeItem::OnBtn_Forge_Click); }

void CEquipFastForgeItem::Initialize(const Offer& offer, int offerIndex) {
  offer_ = offer;
  offerIndex_ = offerIndex;
  showPiece(offer.equip);
  showPrice();
}

void CEquipFastForgeItem::showPiece(int32_t equipId) {
  const Thing thing{.kind = Thing::Equip, .id = equipId};
  const ThingLook look = lookOf(thing);
  showThing(m_pEquipIcon, thing);
  m_pTtfEquipName->setText(look.name);
  m_pTtfEquipName->setColor(nameColor(look));

  const SEquipBaseData* piece = tables().equipBaseDataList.GetEquipBaseByID(equipId);
  if (!piece) return;
  m_pTtfEquipType->setText(equipKindName(piece->type));
  m_pTtfAttrBind->setText(formatMainProperty(*piece));
  m_pTtfAttrGod->setText(divineDescription(static_cast<uint16_t>(piece->divine[0])));
  m_pTtfAttrGodEx->setText(divineDescription(static_cast<uint16_t>(piece->divine[1])));
}

void CEquipFastForgeItem::showPrice() {
  m_pTtfCondition->setText(std::to_string(offer_.forgePoints));
  setGreenOrRed(m_pTtfCondition, hasForgePointsFor(offer_));
  m_pTtfCostSmelt->setText(std::to_string(offer_.price));
  setGreenOrRed(m_pTtfCostSmelt, hasSmeltingPointsFor(offer_));
}

void CEquipFastForgeItem::OnBtn_Forge_Click() {
  // The row has no name if the equipment table lacks the piece. The player then can't see what he would pay for.
  const bool hasName = !m_pTtfEquipName->text().empty();
  if (isWaitingForReply() || !hasName) return;
  playClickSound();
  if (!hasSmeltingPointsFor(offer_)) return showTip(texts::tooFewSmeltingPoints);
  if (!hasForgePointsFor(offer_)) return showTip(texts::tooFewForgePoints);
  showConfirmationBox({.text = gameText(texts::confirmForging, offer_.price, offer_.forgePoints),
                       .title = GameString(texts::confirmationTitle),
                       .yes = [offer = offer_, offerIndex = offerIndex_] { forge(offer, offerIndex); }});
}

}  // namespace Halvorn
