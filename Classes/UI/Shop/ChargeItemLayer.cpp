#include "Classes/UI/Shop/ChargeItemLayer.h"

#include <cstdint>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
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
constexpr uint32_t ingotsEveryDay = 814, currency = 815, daysLeft = 816, cardLastsTooLong = 817,
                   supremeCardActive = 1388, tripledIngots = 2043;
}

// Ids of the offers that sell cards.
enum OfferId : int { WeekCard = 1, MonthCard = 2, SupremeCard = 10 };

const Offer* findOffer(int displayOrder) {
  return tables().shopRechargeData.GetShopRechargeDataByDisplayOrder(displayOrder);
}

// --- The player's cards ---

bool isDayCard(int offerId) { return offerId == WeekCard || offerId == MonthCard; }

// State of the player's week card or month card.
struct DayCard {
  int daysLeft = 0;  // including today
  bool isClaimedToday = false;

  // Returns whether the player can buy the card. If he already has it, he can only do this in its last three days.
  bool canBeBought() const { return daysLeft <= 3; }
  // Returns on how many days the player can still claim ingots.
  int claimsLeft() const { return isClaimedToday ? daysLeft - 1 : daysLeft; }
};

DayCard dayCard(int offerId) {
  constexpr size_t kMonthCardIndex = 0, kWeekCardIndex = 1;
  const size_t index = offerId == MonthCard ? kMonthCardIndex : kWeekCardIndex;
  const uint16_t packedState = g_player.vipCards[index];
  return {.daysLeft = packedState & 0xFF, .isClaimedToday = packedState >> 8 != 0};
}

bool hasSupremeCard() {
  constexpr int kOwnedBit = 0;
  return isBitSet(g_player.supremeCard, kOwnedBit);
}

// Returns the text about the state of the offered card. Returns an empty text if the offer isn't a card, or if the
// player doesn't have the supreme card.
std::string cardStatus(const Offer& offer) {
  // The number of the picture decides which card is meant. For the week card and the month card, this number is the id
  // of the offer that sells the card.
  const int cardId = offer.picture;
  if (isDayCard(cardId)) {
    const DayCard card = dayCard(cardId);
    return card.canBeBought() ? GameString(texts::ingotsEveryDay) : gameText(texts::daysLeft, card.claimsLeft());
  }

  const bool isActive = offer.id == SupremeCard && hasSupremeCard();
  return isActive ? GameString(texts::supremeCardActive) : "";
}

// --- Bonuses for the first purchase of an offer ---

// Returns whether a mask of offers contains the offer. Bit n of the mask stands for the offer with the id n + 1.
bool isInMask(int offerId, uint32_t mask) { return isBitSet(mask, offerId - 1); }

// Returns whether the first purchase of the offer usually brings additional ingots. The offer's description then
// announces only these ingots.
bool hasFirstPurchaseBonus(const Offer& offer) { return offer.tag > 1; }

// Returns whether the player gets additional ingots if he buys the offer now. Only the first purchase of an offer
// brings them. During the event with tripled ingots, all offers except the cards have such a bonus.
bool bringsBonus(const Offer& offer) {
  const bool isCard = isDayCard(offer.id) || offer.id == SupremeCard;
  if (isCard) return false;

  if (g_events.isTripleActOpen) {
    const auto offersBoughtInEvent = static_cast<uint32_t>(g_events.iTripleChargeFlag);
    return !isInMask(offer.id, offersBoughtInEvent);
  }
  return hasFirstPurchaseBonus(offer) && !isInMask(offer.id, g_player.rechargedOffers);
}

std::string descriptionOf(const Offer& offer) {
  const bool hasBonus = bringsBonus(offer);
  if (hasBonus && g_events.isTripleActOpen) return GameString(texts::tripledIngots);

  const bool isDescriptionOutdated = hasFirstPurchaseBonus(offer) && !hasBonus;
  return isDescriptionOutdated ? "" : offer.description;
}

// --- Buying an offer ---

// Returns whether the player can buy the offer. If it is a card that he already has, shows a tip and returns false.
bool requireAvailable(const Offer& offer) {
  if (isDayCard(offer.id) && !dayCard(offer.id).canBeBought()) {
    showTip(texts::cardLastsTooLong);
    return false;
  }

  // If this edition of the game doesn't sell the supreme card, the player gets the same tip as if he had the card.
  const bool isSupremeCardSold = Config::isVerExtreme;
  if (offer.id == SupremeCard && (hasSupremeCard() || !isSupremeCardSold)) {
    showTip(texts::supremeCardActive);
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

  constexpr const char* kAnalyticsChannel = "Velmont";
  const int priceWithoutCents = static_cast<int>(rechargePrice(*offer));
  report("充值", {{"money", formatText("%s: %d-%d", kAnalyticsChannel, priceWithoutCents, offer->ingots)}});
  doGetTransactionCode(*offer);  // starts the purchase
}

}  // namespace Halvorn
