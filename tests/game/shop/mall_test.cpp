#include <algorithm>

#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/events/NewDay.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;

namespace texts {
constexpr uint32_t noShakesLeft = 508, vipLevelTooLow = 1230;
}

// Sub ids of main id 12.
enum ShopMessage : uint8_t {
  MoneyTree = 1,
  Goods = 10,
  GoodsHaveChanged = 11,
  PaidGoods = 12,  // the player has paid for other goods
  Purchase = 13,
  VipGoods = 26
};

struct Offer {
  enum Kind : uint8_t { Item, Equipment, Skill, Hero };
  enum Currency : uint8_t { Silver = 1, Ingots = 2 };

  Kind kind;
  uint16_t id;  // 0 for an empty place
  uint16_t stock;
  Currency currency;
  uint32_t price;
  uint8_t discount = 0;  // 8 for 20 % off
};
constexpr Offer kSilverOffer{Offer::Item, 502, 20, Offer::Silver, 6000};
constexpr Offer kIngotOffer{Offer::Item, 500, 1, Offer::Ingots, 900};
constexpr Offer kSoldOut{Offer::Equipment, 103, 0, Offer::Silver, 12000};
constexpr Offer kEmptyPlace{Offer::Item, 0, 0, Offer::Silver, 0};
constexpr Offer kHeroOffer{Offer::Hero, 13, 1, Offer::Ingots, 880};
constexpr Offer kTooDear{Offer::Skill, 103, 1, Offer::Ingots, 200000};

Body goodsList(const std::vector<Offer>& offers) {
  Body body;
  body.u8(static_cast<uint8_t>(offers.size()));
  uint16_t number = 0;
  for (const Offer& offer : offers) {
    body.u16(offer.id ? ++number : 0).zeros(1).u8(offer.kind).u16(offer.id).zeros(2).u16(offer.stock);
    body.u8(offer.currency).u32(offer.price).u8(offer.discount);
  }
  return body;
}

// A rich player of level 60 in the mall.
class MallTest : public HeroesTest {
 protected:
  static constexpr const char* kBuyFirst = "row0/m_pGoods0/m_pBtnBuy";
  static constexpr const char* kConfirm = "mBtnBuy";
  const std::vector<Offer> kGoods = {kSilverOffer, kSoldOut, kEmptyPlace, kHeroOffer, kTooDear};

  void SetUp() override {
    HeroesTest::SetUp();
    goHome(60);
    receiveGoods(kGoods);
    Game::OpenInterface(Page::Mall);
    skipPendingReplies();
  }
  // Sends the goods of the mall, or those of the VIP shop. `refreshes` says how often the player has paid for others.
  static void receiveGoods(const std::vector<Offer>& offers, ShopMessage subId = Goods, uint16_t refreshes = 0) {
    receive(12, subId, Body().u16(refreshes).zeros(1).raw(goodsList(offers).bytes()));
  }
  static bool isRequestSent() { return Data::g_Loading != Data::WaitPhase::None; }
};

TEST_F(MallTest, PlayerBuysWhatIsInStockAndAffordable) {
  saveGalleryPicture("mall_goods.png");
  EXPECT_FALSE(find("row0/m_pGoods1/m_pBtnBuy")) << "this offer is sold out";
  EXPECT_FALSE(find("row0/m_pGoods2/m_pBtnBuy")) << "this place is empty";
  EXPECT_FALSE(find("row1/m_pGoods2")) << "the list has only five places";

  tap("row1/m_pGoods1/m_pBtnBuy");
  EXPECT_FALSE(isRequestSent()) << "the player can't pay for it";
  tap("mBtnClose");
  tap(kBuyFirst);
  EXPECT_TRUE(isRequestSent());
  const Data::CItem* pile = g_player.GetItemById(kSilverOffer.id);
  const uint32_t countBefore = pile ? pile->GetPileNum() : 0;
  constexpr uint16_t kFirstOffer = 1, kAllOffers = 0xFFFF, kStockLeft = 0, kRewards = 1;
  constexpr size_t kStats = 20;  // bytes
  Body purchase;
  purchase.u16(kFirstOffer).u16(kStockLeft).u8(Thing::Item).u16(kSilverOffer.id).u32(20).u64(900).zeros(8 + kStats);
  receive(12, Purchase, purchase);
  EXPECT_EQ(g_player.GetItemById(kSilverOffer.id)->GetPileNum(), countBefore + 20);
  skipPendingReplies();
  EXPECT_FALSE(find(kBuyFirst));

  purchase = Body().u16(kAllOffers).u16(kRewards).u8(Thing::Hero).u16(kHeroOffer.id).u32(1).u64(901).u64(902);
  receive(12, Purchase, purchase.zeros(kStats));
  const auto& goods = g_player.GetSJMBParam();
  EXPECT_EQ(goods[3].stock + goods[4].stock, 0) << "the player has bought everything";
  EXPECT_TRUE(g_player.GetHero(901));
}

TEST_F(MallTest, BuyingAllCostsOnlyWhatIsInStock) {
  for (const uint32_t missingSilver : {0, 1}) {
    g_player.silver = kSilverOffer.price - missingSilver;
    receiveGoods({kSilverOffer, kSoldOut});
    tap("m_BtnAll");
    EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("花费6000银两，"));
    tap(kConfirm);
    EXPECT_EQ(isRequestSent(), missingSilver == 0);
    skipPendingReplies();
  }
}

// --- Goods that change while the player buys: he must never pay for something that he hasn't seen. ---

TEST_F(MallTest, TapBuysNothingIfTheOfferChangesUnderTheFinger) {
  const engine::Point buy = find(kBuyFirst)->toWorldSpace({5, 5});
  const auto tapWhileGoodsArrive = [&] {
    engine::director().touches().began(0, buy);
    receiveGoods({kIngotOffer});
    engine::director().touches().ended(0, buy);
  };
  tapWhileGoodsArrive();
  EXPECT_FALSE(isRequestSent());
  run(0.5f);
  tapWhileGoodsArrive();
  EXPECT_TRUE(isRequestSent()) << "the new goods are the same as before";
}

TEST_F(MallTest, TapBuysNothingThatHasJustAppeared) {
  const engine::Point buy = find(kBuyFirst)->toWorldSpace({5, 5});
  receiveGoods({});
  run(1);
  tapAtOnce(buy);
  run(0.4f);
  receiveGoods({kIngotOffer});
  run(0.1f);
  tapAtOnce(buy);
  EXPECT_FALSE(isRequestSent());
  run(1);
  tapAtOnce(buy);
  EXPECT_TRUE(isRequestSent());
}

TEST_F(MallTest, ConfirmationIsVoidIfTheGoodsHaveChanged) {
  struct Change {
    const char* label;
    std::function<void()> receive;
    bool isConfirmationValid;
  };
  const Change changes[] = {
      {"other goods", [] { receiveGoods({kIngotOffer}); }, false},
      {"message that the goods have changed", [] { receive(12, GoodsHaveChanged); }, false},
      {"the same goods", [] { receiveGoods({kSilverOffer}); }, true},
  };
  for (const char* button : {"m_BtnAll", "m_BtnRefresh"}) {
    for (const Change& change : changes) {
      SCOPED_TRACE(std::string(button) + ", " + change.label);
      receiveGoods({kSilverOffer});
      skipPendingReplies();
      tap(button);
      change.receive();
      skipPendingReplies();
      tap(kConfirm);
      EXPECT_EQ(isRequestSent(), change.isConfirmationValid);
      EXPECT_FALSE(find(kConfirm));
    }
  }
}

// A purchase contains only the number of the offer, so the server would sell the offer that has this number today.
TEST_F(MallTest, YesterdaysGoodsDisappearAtMidnight) {
  g_player.vipLevel = 8;
  for (const auto& [tab, subId] : {std::pair{"m_BtnHighShop", VipGoods}, {"m_BtnDiJing", Goods}}) {
    SCOPED_TRACE(tab);
    tap(tab);
    receiveGoods({kIngotOffer}, subId);
    skipPendingReplies();
    NewDay::begin();
    skipPendingReplies();
    EXPECT_FALSE(find(kBuyFirst));
    receiveGoods({kIngotOffer}, subId);
    EXPECT_TRUE(find(kBuyFirst));
  }
}

// After a lost connection, the client can't know whether it has missed the start of a day.
TEST_F(MallTest, GoodsAreRequestedAgainAfterAReconnection) {
  Game::OpenInterface(Page::Activities);
  skipPendingReplies();
  tap("m_pBtnDanchong");  // a tab that shows the goods of the mall, too
  skipPendingReplies();
  EXPECT_TRUE(find(kBuyFirst));
  GameNet::g_bReconnectBlag = true;
  constexpr uint16_t kLevel = 60;
  receive(2, 8, Body().zeros(2).u16(kLevel).padTo(sizeof(GameNet::_SSCPlayerData)));
  EXPECT_FALSE(find(kBuyFirst));
  receive(2, 7);
  const auto isForGoods = [](const Data::PendingRequest& request) {
    return request.mainId == 12 && request.subId == Goods;
  };
  EXPECT_TRUE(std::ranges::any_of(Data::g_pendingRequests, isForGoods));
  receiveGoods(kGoods);
  EXPECT_TRUE(find(kBuyFirst));
}

TEST_F(MallTest, GoodsOfTheVipShopAreRequestedInAdvance) {
  Server server;
  connectTo(server);
  receive(12, GoodsHaveChanged);
  run(0.1f);
  const std::string requestForVipGoods = "12/26 ";
  EXPECT_EQ(nextRequest(server, requestForVipGoods), requestForVipGoods);
}

// --- The money tree, refreshes and the VIP shop ---

TEST_F(MallTest, DoubleTapShakesTheMoneyTreeOnce) {
  tap("m_BtnJinBi");
  run(0.5f);
  const engine::Point shake = find("m_BtnBuy")->toWorldSpace({20, 20});
  for (const bool isFirstTap : {true, false}) {
    tapAtOnce(shake);
    EXPECT_EQ(isRequestSent(), isFirstTap);
    Data::g_Loading = Data::WaitPhase::None;  // simulates the reply
    run(0.2f);
  }
}

TEST_F(MallTest, EachRefreshOfTheDayCostsMore) {
  tap("m_BtnRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("20"));
  tap(kConfirm);
  EXPECT_TRUE(isRequestSent());
  receive(12, PaidGoods, goodsList({{Offer::Item, 500, 1, Offer::Silver, 100}}));
  skipPendingReplies();
  tap("m_BtnRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("40"));
}

TEST_F(MallTest, MoneyTreeOffersAllShakesOfTheSamePriceTogether) {
  g_player.vipLevel = 6;
  g_player.moneyTreeShakes = 3;
  tap("m_BtnJinBi");
  EXPECT_EQ(text("m_labelRD"), "11");
  EXPECT_EQ(text("m_silver"), "170000");
  saveGalleryPicture("mall_tree.png");
  tap("m_BtnAll_s");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("340000")) << "the next two shakes have the same price";
  tap("mBtnClose");

  constexpr uint32_t kAllShakes = 14, kSilver = 1000, kIngots = 10;
  g_player.ingots = kIngots - 5;
  receive(12, MoneyTree, Body().u32(kAllShakes).u32(kSilver).u32(kIngots));
  EXPECT_EQ(g_player.ingots, 0u);
  skipPendingReplies();
  tap("m_BtnBuy");
  EXPECT_TRUE(wasTipShown(texts::noShakesLeft));
}

TEST_F(MallTest, VipShopNeedsVipLevelEight) {
  tap("m_BtnHighShop");
  EXPECT_TRUE(wasTipShown(texts::vipLevelTooLow));
  g_player.vipLevel = 8;
  tap("m_BtnHighShop");
  constexpr uint16_t kRefreshes = 1;
  receiveGoods(
      {{Offer::Item, 750, 1, Offer::Ingots, 400}, {Offer::Equipment, 105, 1, Offer::Ingots, 500, 7}, kHeroOffer},
      VipGoods, kRefreshes);
  saveGalleryPicture("mall_treasures.png");
  skipPendingReplies();
  tap("m_BtnHighRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("100")) << "the price of the second refresh";
  tap("mBtnClose");

  g_player.vipLevel = 7;
  Game::OpenInterface(Page::Hub);
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find("m_BtnAll")) << "the mall shows its ordinary goods again";
  Game::OpenInterface(Page::Hub);
  g_ShoppingMallLayer->SwitchToHighShop();
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find("m_BtnHighRefresh")) << "a sweep can open the VIP shop for any player";
}

}  // namespace
}  // namespace Halvorn
