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
  // A number of equal goods, which lie in one place of the shop. Most shops sell all of them at once. The guild and the
  // season sell them one by one.
  using Offer = GameNet::_SJMBItemParam;

  // --- Description of the shop ---

  // Returns the offers that the client has received. The server can replace them at any time.
  Data::CPlayer::ShopGoods* (*goods)();
  // Requests the purchase of an offer. Returns whether the request was sent.
  bool (*request)(const Offer& offer);
  // Name of a purchase in the reports to the statistics.
  const char* event;

  // Request and name for the purchase of all offers at once. Null if the shop doesn't allow this.
  bool (*requestAll)() = nullptr;
  const char* eventOfAll = nullptr;

  // --- Offers ---

  // The list of offers has rows of three. rows() returns their number.
  static constexpr size_t kOffersPerRow = 3;
  int rows() const;

  // Returns the offer in a place, or null if the shop has fewer places.
  const Offer* findOffer(size_t place) const;

  // Returns whether the player can see the offer, and so can buy it. Returns false if the place is empty, or if the
  // goods are newer than the client's tables.
  static bool canShow(const Offer& offer);

  // Returns whether two records describe the same offer. Their stock can differ.
  static bool isSame(const Offer& one, const Offer& other);

  // --- Currencies ---

  // Numbers of the currencies in the records of offers.
  enum Currency : uint8_t { Silver = 1, Ingots = 2, Honour = 9, Contribution = 12, SeasonPoints = 14 };

  // Properties of a currency that the shops use.
  struct CurrencyInfo {
    Currency currency;
    uint32_t nameText;    // text id
    const char* picture;  // file, or null if the price shows the name instead

    // Returns the amount that the player has.
    uint32_t (*balance)();
    // Tells the player that he has too little. If he can buy more, asks whether he wants to.
    void (*reportShortage)();

    // Whether offers in this currency are sold one by one.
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

// Requests the purchase of all goods of an offer. The request has the main id 12. Each shop has its own `subId`.
bool buyWholeStock(uint8_t subId, const GoodsShop::Offer& offer);

}  // namespace Halvorn
