#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/GameLogic/Player.h"

namespace Halvorn {

// A shop whose offers the server chooses for each player. The mall, the arena, the guild and the season have such
// shops.
//
// The screen of a shop defines a GoodsShop, which describes the shop, and shows its offers in a list (see
// HDSJMBItemLayer.h):
//
//   const GoodsShop kHonourShop{
//       .goods = [] { return &g_player.GetHonourSJMBParam(); },
//       .request = [](const GoodsShop::Offer& offer) { return buyWholeStock(BuyHonourGoods, offer); },
//       .event = "荣誉商品兑换"};
//
//   goods_ = createGoodsList(m_pGoodsLayer, kHonourShop);  // called in onNodeLoaded
//   goods_->setCount(kHonourShop.rows());                  // called in updateLayer
struct GoodsShop {
  // The content of one slot of the shop: one or more pieces of the same goods. Most shops sell all pieces at once. The
  // shops of the guild and the season sell them one by one.
  using Offer = GameNet::_SJMBItemParam;

  // --- Description of the shop ---

  // Returns the offers that the client has received. The server can replace them at any time.
  Data::CPlayer::ShopGoods* (*goods)();
  // Requests the purchase of an offer. Returns whether the request was sent.
  bool (*request)(const Offer& offer);
  // Name of the analytics event for a purchase.
  const char* event;

  // Request and analytics event for the purchase of all offers at once. Null if the shop doesn't allow this. The screen
  // of such a shop must not call askToBuyAll.
  bool (*requestAll)() = nullptr;
  const char* eventOfAll = nullptr;

  // --- Offers ---

  // Screens list the offers in rows of three. rows() returns the number of rows.
  static constexpr size_t kOffersPerRow = 3;
  int rows() const;

  // Returns the offer in a slot, or null if the shop has fewer slots.
  const Offer* findOffer(size_t slot) const;

  // Returns whether the player can see the offer. He can't see an empty slot, and new goods that the client's tables
  // lack. What he can't see, he can't buy.
  static bool canShow(const Offer& offer);

  // Returns whether two records describe the same offer. Ignores the stock, which falls with each purchase.
  static bool isSame(const Offer& one, const Offer& other);

  // --- Currencies ---

  // The currencies of the shops, with their numbers in _SJMBItemParam::currency.
  enum Currency : uint8_t { Silver = 1, Ingots = 2, Honour = 9, Contribution = 12, SeasonPoints = 14 };

  // Properties of a currency that the shops use.
  struct CurrencyInfo {
    Currency currency;
    uint32_t nameText;    // text id
    const char* picture;  // file, or null for none

    // Returns the amount that the player has.
    uint32_t (*balance)();
    // Tells the player that he has too little of the currency. For ingots and silver, asks whether he wants to get
    // more.
    void (*reportShortage)();

    // Whether the shops for this currency sell their goods one by one. Only the shop of the guild and that of the
    // season do this, and each has a currency of its own.
    bool sellsSinglePieces = false;
  };
  static const CurrencyInfo& currencyOf(const Offer& offer);

  // --- Purchases ---

  // Buys an offer. If the player has too little money, tells him so.
  void buy(const Offer& offer) const;

  // Asks whether the player wants to buy all offers, and shows the total price. If all offers are sold out, shows a
  // tip.
  void askToBuyAll() const;

 private:
  static bool isForSale(const Offer& offer);
  int64_t totalPrice(const CurrencyInfo& currency) const;
  void buyAll() const;
};

// Requests the purchase of all pieces of an offer. The main id of the request is 12, and each shop has its own `subId`.
bool buyWholeStock(uint8_t subId, const GoodsShop::Offer& offer);

}  // namespace Halvorn
