#include "Classes/UI/Shop/ChargeItemLayer.h"

#include <cstdint>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Shop/RechargeOrder.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;
using Offer = SShopRechargeBaseData;

namespace texts {
constexpr uint32_t ingotsEveryDay = 814, currency = 815, daysLeft = 816, cardNotRenewableYet = 817,
                   supremacyCardActive = 1388, tripledIngots = 2043;
}

// Ids of the offers that sell cards.
enum OfferId : int { WeekCard = 1, MonthCard = 2, SupremacyCard = 10 };

const Offer* findOffer(int displayOrder) {
  return tables().shopRechargeData.GetShopRechargeDataByDisplayOrder(displayOrder);
}

// --- Cards ---

bool isDayCard(int offerId) { return offerId == WeekCard || offerId == MonthCard; }

// State of the player's week card or month card.
struct DayCard {
  int daysLeft = 0;  // including today
  bool isClaimedToday = false;

  // Returns whether the player can buy the card again. He can do this only in its last days.
  bool isRenewable() const { return daysLeft <= 3; }
  // Returns on how many days the player can still claim ingots.
  int claimsLeft() const { return isClaimedToday ? daysLeft - 1 : daysLeft; }
};

DayCard dayCard(int offerId) {
  const size_t index = offerId == MonthCard ? 0 : 1;
  const uint16_t packedState = g_player.vipCards[index];
  return {.daysLeft = packedState & 0xFF, .isClaimedToday = packedState >> 8 != 0};
}

bool hasSupremacyCard() { return (g_player.supremacyCard & 1) != 0; }

// Returns the state of the offer's card. Returns an empty text if the offer isn't a card, or if the player doesn't have
// the supremacy card.
std::string cardStatus(const Offer& offer) {
  // The pictures of the week card and the month card have the same numbers as the offers of these cards.
  if (isDayCard(offer.picture)) {
    const DayCard card = dayCard(offer.picture);
    return card.isRenewable() ? GameString(texts::ingotsEveryDay) : gameText(texts::daysLeft, card.claimsLeft());
  }
  const bool isActive = offer.id == SupremacyCard && hasSupremacyCard();
  return isActive ? GameString(texts::supremacyCardActive) : "";
}

// --- Bonuses ---

// Returns whether an offer's bit is set in a mask of offers. Bit n stands for the offer with the id n + 1.
bool isInMask(int offerId, uint32_t mask) {
  const bool hasBit = offerId >= 1 && offerId <= 32;
  return hasBit && (mask >> (offerId - 1) & 1) != 0;
}

// Returns whether the player gets additional ingots if he buys the offer now. Only the first purchase of an offer
// brings them. Usually, only some offers have such a bonus. During the event with tripled ingots, all offers except the
// cards have one.
bool bringsBonus(const Offer& offer) {
  const bool isCard = isDayCard(offer.id) || offer.id == SupremacyCard;
  if (isCard) return false;

  if (g_events.isTripleActOpen) {
    const auto offersBoughtInEvent = static_cast<uint32_t>(g_events.iTripleChargeFlag);
    return !isInMask(offer.id, offersBoughtInEvent);
  }
  const bool hasFirstPurchaseBonus = offer.tag > 1;
  return hasFirstPurchaseBonus && !isInMask(offer.id, g_player.rechargedOffers);
}

std::string descriptionOf(const Offer& offer) {
  if (bringsBonus(offer)) return g_events.isTripleActOpen ? GameString(texts::tripledIngots) : offer.description;

  // The description of these offers announces the bonus, which the player no longer gets.
  const bool hasFirstPurchaseBonus = offer.tag > 1;
  return hasFirstPurchaseBonus ? "" : offer.description;
}

// --- The purchase ---

// Returns whether the player can buy the offer. He can't buy a card that he already has. In this case, shows a tip.
bool requireAvailable(const Offer& offer) {
  if (isDayCard(offer.id) && !dayCard(offer.id).isRenewable()) {
    showTip(texts::cardNotRenewableYet);
    return false;
  }

  // An edition that doesn't sell the supremacy card treats it as owned.
  const bool isSupremacyCardSold = Config::isVerExtreme;
  if (offer.id == SupremacyCard && (hasSupremacyCard() || !isSupremacyCardSold)) {
    showTip(texts::supremacyCardActive);
    return false;
  }
  return true;
}

}  // namespace

CChargeItemLayer::CChargeItemLayer() { onClick("On_charge_click", &CChargeItemLayer::On_charge_click); }

void CChargeItemLayer::Initialize(int displayOrder) {
  displayOrder_ = displayOrder;
  const Offer* offer = findOffer(displayOrder);
  if (!offer) return;

  const double price = rechargePrice(*offer);
  const std::string status = cardStatus(*offer);
  m_PItemIcon->setPicture(formatText("texture/picture/ingots_%d.png", offer->picture));
  m_PItemName->setText(offer->name);
  m_PItemDesc->setText(descriptionOf(*offer));
  m_PStatusDesc->setText(status);
  m_PStatusDesc->setVisible(!status.empty());
  m_pFirstChargeFlag->setVisible(bringsBonus(*offer));
  m_PBtnCharge->setTitle(formatText("%s%.2f", GameString(texts::currency), price));
}

void CChargeItemLayer::On_charge_click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Offer* offer = findOffer(displayOrder_);
  if (!offer || !requireAvailable(*offer)) return;

  const int wholePrice = static_cast<int>(rechargePrice(*offer));
  report("充值", {{"money", formatText("Velmont: %d-%d", wholePrice, offer->ingots)}});
  doGetTransactionCode(*offer);
}

}  // namespace Halvorn
