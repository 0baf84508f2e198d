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

  // Returns whether the player can buy the card. If he already has it, he can only do this in its last three days.
  bool canBeBought() const { return daysLeft <= 3; }
  // Returns on how many days the player can still claim ingots.
  int claimsLeft() const { return isClaimedToday ? daysLeft - 1 : daysLeft; }
};

DayCard dayCard(int offerId) {
  const size_t index = offerId == MonthCard ? 0 : 1;
  const uint16_t packedState = g_player.vipCards[index];
  return {.daysLeft = packedState & 0xFF, .isClaimedToday = packedState >> 8 != 0};
}

bool hasSupremacyCard() { return (g_player.supremacyCard & 1) != 0; }

// Returns the text about the state of the offered card. Returns an empty text if the offer isn't a card, or if the
// player doesn't have the supremacy card.
std::string cardStatus(const Offer& offer) {
  // The week card and the month card are recognised by their pictures, which have the same numbers as their offers.
  const int offerOfPicture = offer.picture;
  if (isDayCard(offerOfPicture)) {
    const DayCard card = dayCard(offerOfPicture);
    return card.canBeBought() ? GameString(texts::ingotsEveryDay) : gameText(texts::daysLeft, card.claimsLeft());
  }

  const bool isActive = offer.id == SupremacyCard && hasSupremacyCard();
  return isActive ? GameString(texts::supremacyCardActive) : "";
}

// --- Bonuses ---

// Returns whether an offer's bit is set in a mask of offers. Bit n stands for the offer with the id n + 1.
bool isInMask(int offerId, uint32_t mask) { return isBitSet(mask, offerId - 1); }

// Returns whether the first purchase of the offer usually brings additional ingots. Its description then says so.
bool hasFirstPurchaseBonus(const Offer& offer) { return offer.tag > 1; }

// Returns whether the player gets additional ingots if he buys the offer now. Only the first purchase of an offer
// brings them. During the event with tripled ingots, all offers except the cards have such a bonus.
bool bringsBonus(const Offer& offer) {
  const bool isCard = isDayCard(offer.id) || offer.id == SupremacyCard;
  if (isCard) return false;

  if (g_events.isTripleActOpen) {
    const auto offersBoughtInEvent = static_cast<uint32_t>(g_events.iTripleChargeFlag);
    return !isInMask(offer.id, offersBoughtInEvent);
  }
  return hasFirstPurchaseBonus(offer) && !isInMask(offer.id, g_player.rechargedOffers);
}

std::string descriptionOf(const Offer& offer) {
  if (bringsBonus(offer)) return g_events.isTripleActOpen ? GameString(texts::tripledIngots) : offer.description;

  const bool announcesMissingBonus = hasFirstPurchaseBonus(offer);
  return announcesMissingBonus ? "" : offer.description;
}

// --- The purchase ---

// Returns whether the player can buy the offer. If it is a card that he already has, shows a tip and returns false.
bool requireAvailable(const Offer& offer) {
  if (isDayCard(offer.id) && !dayCard(offer.id).canBeBought()) {
    showTip(texts::cardLastsTooLong);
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
  const std::string channelPriceAndIngots = formatText("Velmont: %d-%d", wholePrice, offer->ingots);
  report("充值", {{"money", channelPriceAndIngots}});
  doGetTransactionCode(*offer);
}

}  // namespace Halvorn
