#pragma once

#include "Classes/GameLogic/Player.h"

namespace Halvorn {

// A shop whose goods the server chooses for each player. Whoever has one says where the goods are and how they are
// asked for, and puts the list (see HDSJMBItemLayer.h) into a screen:
//
//   const GoodsShop kHonourShop{
//       .goods = [] { return &g_player.GetHonourSJMBParam(); },
//       .request = [](const GoodsShop::Goods& goods) { return buyStack(17, goods); },
//       .event = "荣誉商品兑换"};
//
//   goods_ = goodsList(m_pGoodsLayer, kHonourShop);  // in onNodeLoaded
//   goods_->setCount(kHonourShop.rows());            // in updateLayer
//
// The goods may change at any time, also under the finger: then a tap buys nothing.
struct GoodsShop {
  using Goods = GameNet::_SJMBItemParam;
  enum Currency : uint8_t { Silver = 1, Ingots = 2, Honour = 9, Contribution = 12, SeasonPoints = 14 };
  struct Money {
    Currency currency;
    uint32_t name;        // a text
    const char* picture;  // none: the price names it
    uint32_t (*balance)();
    void (*tellShort)();
    bool byPiece = false;  // guild and season sell one at a time, the others all that lies in a place
  };

  Data::CPlayer::ShopGoods* (*goods)();
  bool (*request)(const Goods& goods);
  const char* event;  // a purchase, for the statistics
  // Where all that lies there can be bought at once.
  bool (*requestAll)() = nullptr;
  const char* eventOfAll = nullptr;

  int rows() const;
  const Goods* at(size_t index) const;  // none past the end
  void buy(const Goods& goods) const;   // or tells what is missing
  void offerAll() const;                // asks with the price, or tells that all are sold
  // Whether the player can see what that is. Places with nothing in them, and goods that are newer than the tables
  // here, are not for sale.
  static bool isKnown(const Goods& goods);
  static bool isSame(const Goods& one, const Goods& other);  // whatever is left of them
  static const Money& moneyOf(const Goods& goods);

 private:
  static bool isForSale(const Goods& goods) { return isKnown(goods) && goods.stock != 0; }
  int64_t sumIn(const Money& money) const;  // of all that is left
  void buyAll() const;
};

// Asks for all that lies in one place of a shop of main id 12.
bool buyStack(uint8_t subId, const GoodsShop::Goods& goods);

// What the player is asked when money is short; a yes leads to where there is more.
void offerRecharge();
void offerSilver();
void rechargeInMall();  // without being asked

// To the goods of the day, whatever the mall has shown last. Whether they have that item, as far as is known here.
void openGoodsOfDay();
bool areInMall(int item);

}  // namespace Halvorn
