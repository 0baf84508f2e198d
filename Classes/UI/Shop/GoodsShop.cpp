/*
 * Holds the rules that the shops share: which offers can be shown and bought, what the currencies
 * are, and how one offer or the whole shop is bought. The methods read the current offers through
 * goods(), and currencyOf maps an offer to one of the constants below, whose functions give the
 * balance and react to a shortage. To buy one offer, the code checks that it is for sale, then the
 * balance, then sends the request, and reports to analytics only if the request was sent. Buying
 * everything begins with askToBuyAll, and buyAll runs once the player has confirmed.
 */
#include "Classes/UI/Shop/GoodsShop.h"

#include <algorithm>
#include <array>
#include <string>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/OpenMall.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t silver = 22, ingots = 56, honour = 201, contribution = 954, seasonPoints = 1340;
constexpr uint32_t tooLittleHonour = 770, tooLittleContribution = 869, tooFewSeasonPoints = 1501;
constexpr uint32_t askToBuyAll = 713, buyAll = 1010, soldOut = 1136;
}  // namespace texts

constexpr GoodsShop::CurrencyInfo kSilver = {.currency = GoodsShop::Silver,
                                             .nameText = texts::silver,
                                             .picture = "texture/picture/pic_tubiao_036.png",
                                             .balance = [] { return g_player.silver; },
                                             .reportShortage = askToShakeMoneyTree};

constexpr GoodsShop::CurrencyInfo kIngots = {.currency = GoodsShop::Ingots,
                                             .nameText = texts::ingots,
                                             .picture = "texture/picture/pic_tubiao_037.png",
                                             .balance = [] { return g_player.ingots; },
                                             .reportShortage = askToRecharge};

constexpr GoodsShop::CurrencyInfo kHonour = {.currency = GoodsShop::Honour,
                                             .nameText = texts::honour,
                                             .picture = "texture/picture/pic_tubiao_rongyu_xiao.png",
                                             .balance = [] { return g_player.honour; },
                                             .reportShortage = [] { showTip(texts::tooLittleHonour); }};

constexpr GoodsShop::CurrencyInfo kContribution = {.currency = GoodsShop::Contribution,
                                                   .nameText = texts::contribution,
                                                   .picture = "texture/picture/pic_union_currency.png",
                                                   .balance = [] { return Data::g_united.contribution; },
                                                   .reportShortage = [] { showTip(texts::tooLittleContribution); },
                                                   .sellsSinglePieces = true};

constexpr GoodsShop::CurrencyInfo kSeasonPoints = {.currency = GoodsShop::SeasonPoints,
                                                   .nameText = texts::seasonPoints,
                                                   .picture = nullptr,
                                                   .balance = [] { return uint32_t{Data::g_arena.PVPInfo.points}; },
                                                   .reportShortage = [] { showTip(texts::tooFewSeasonPoints); },
                                                   .sellsSinglePieces = true};

// A new currency must be added here, or currencyOf treats its offers as ingots. The order is also
// that of the prices in the question and of the balance checks in buyAll.
constexpr std::array kCurrencies = {&kSilver, &kIngots, &kHonour, &kContribution, &kSeasonPoints};

// Returns the name of the offer's goods. Returns an empty text if the client's tables lack them.
std::string nameOf(const GoodsShop::Offer& offer) {
  constexpr int64_t kAnyCount = 1;  // doesn't change the name
  return lookOf(Thing::fromRecord(offer.type, offer.id, kAnyCount)).name;
}

}  // namespace

bool buyWholeStock(uint8_t subId, const GoodsShop::Offer& offer) {
  return GameNet::Request(12, subId, 4).U16(offer.goodsId).U16(offer.stock).Send(GameNet::Wait::SpinnerAfterSecond);
}

// --- The offers of a shop ---

int GoodsShop::rows() const {
  // Rounds up, so that a partly filled last row counts: 7 offers give (7 + 2) / 3 = 3 rows, and no
  // offers give 0.
  const size_t roundedUp = (goods()->size() + kOffersPerRow - 1) / kOffersPerRow;
  return static_cast<int>(roundedUp);
}

const GoodsShop::Offer* GoodsShop::findOffer(size_t slot) const {
  const Data::CPlayer::ShopGoods& offers = *goods();
  // The pointer leads into the list itself. Don't keep it, because the server can replace the
  // offers at any time.
  return slot < offers.size() ? &offers[slot] : nullptr;
}

bool GoodsShop::canShow(const Offer& offer) {
  const bool isSlotEmpty = offer.goodsId == 0;
  return !isSlotEmpty && !nameOf(offer).empty();
}

// The price is compared too, so the same goods at a new price are another offer, and a tap on the
// old one buys nothing.
bool GoodsShop::isSame(const Offer& one, const Offer& other) {
  return one.goodsId == other.goodsId && one.type == other.type && one.id == other.id &&
         one.currency == other.currency && one.price == other.price;
}

bool GoodsShop::isForSale(const Offer& offer) { return canShow(offer) && offer.stock != 0; }

// Returns the properties of the offer's currency. An unknown currency counts as ingots.
const GoodsShop::CurrencyInfo& GoodsShop::currencyOf(const Offer& offer) {
  for (const CurrencyInfo* info : kCurrencies) {
    if (info->currency == offer.currency) return *info;
  }
  return kIngots;
}

// --- Buying one offer ---

void GoodsShop::buy(const Offer& offer) const {
  if (!isForSale(offer)) return;
  const CurrencyInfo& currency = currencyOf(offer);
  // The price isn't multiplied by the stock, because it already covers one purchase: the whole
  // stock, or a single piece in shops that sell by the piece.
  if (currency.balance() < offer.price) return currency.reportShortage();
  if (!request(offer)) return;

  ignoreRepeatedTaps();
  const std::string name = nameOf(offer);
  report(event, {{"goodsName", name}, {"number", std::to_string(offer.stock)}});

  // Spent ingots are reported once more, but only for items and equipment.
  constexpr uint8_t kItem = 0, kEquipment = 1;
  const bool isItemOrEquipment = offer.type == kItem || offer.type == kEquipment;
  if (currency.currency == Ingots && isItemOrEquipment) {
    analytics::reportPurchase(name, offer.stock, static_cast<int32_t>(offer.price));
  }
}

// --- Buying all offers ---

// Returns the total price of the offers for this currency.
int64_t GoodsShop::totalPrice(const CurrencyInfo& currency) const {
  int64_t sum = 0;
  for (const Offer& offer : *goods()) {
    // Goes through currencyOf instead of comparing the raw numbers, so offers in an unknown
    // currency add to the ingots, just as buy charges them against the ingots.
    const bool costsThisCurrency = currencyOf(offer).currency == currency.currency;
    if (costsThisCurrency && isForSale(offer)) sum += offer.price;
  }
  return sum;
}

void GoodsShop::askToBuyAll() const {
  if (std::ranges::none_of(*goods(), isForSale)) return showTip(texts::soldOut);

  std::string prices;
  for (const CurrencyInfo* currency : kCurrencies) {
    const int64_t price = totalPrice(*currency);
    // Leaves out currencies that nothing on sale costs. Offers for 1200 silver, 800 silver and 50
    // ingots give "2000" and "50", each followed by the currency's name, with "、" between them.
    if (price == 0) continue;
    if (!prices.empty()) prices += "、";
    prices += std::to_string(price) + GameString(currency->nameText);
  }
  // The callback holds `this`, so the shop must still exist when the player answers.
  showConfirmationBox(
      {.text = gameText(texts::askToBuyAll, prices), .title = GameString(texts::buyAll), .yes = [this] { buyAll(); }});
}

void GoodsShop::buyAll() const {
  // Offers and balances may have changed while the question was open, so the totals are computed
  // again. All currencies are checked before anything is requested, and the first shortage ends
  // the purchase. A currency without goods for sale has a total of 0 and can't fall short.
  for (const CurrencyInfo* currency : kCurrencies) {
    if (currency->balance() < totalPrice(*currency)) return currency->reportShortage();
  }

  // The request for all offers also buys hidden offers, which the client can't show. The player hasn't seen their
  // price. So if there are any, the client requests only the visible offers, one by one.
  const auto isHidden = [](const Offer& offer) { return offer.goodsId != 0 && !canShow(offer); };
  // Empty slots don't count as hidden. If they did, a single one would replace the request for
  // everything with many small ones.
  const bool hasHiddenOffers = std::ranges::any_of(*goods(), isHidden);
  if (hasHiddenOffers) {
    const Data::CPlayer::ShopGoods offers = *goods();  // a copy, in case a purchase changes the original
    for (const Offer& offer : offers) {
      // Skips hidden and sold-out offers by itself, and checks the balance again each time. It
      // also reports each purchase, so eventOfAll isn't reported on this path.
      buy(offer);
    }
    return;
  }

  // Taken before the request, because totalPrice skips sold-out offers and would miss the bought
  // ones as soon as the list shows the purchase.
  const int64_t spentIngots = totalPrice(kIngots);
  if (!requestAll()) return;
  report(eventOfAll);
  if (spentIngots > 0) analytics::reportPurchase(eventOfAll, 1, static_cast<double>(spentIngots));
}

}  // namespace Halvorn
