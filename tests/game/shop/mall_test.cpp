#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/battle/BattleReplies.h"
#include "tests/game/events/NewDay.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;

namespace texts {
constexpr uint32_t noShakesLeft = 508, vipLevelTooLow = 1230;
}

// Sub ids of messages with main id 12. PaidGoods are those after the player has paid for a change.
enum ShopMessage : uint8_t { MoneyTree = 1, Purchase = 13 };
enum GoodsMessage : uint8_t { Goods = 10, GoodsHaveChanged = 11, PaidGoods = 12, VipGoods = 26 };

struct Offer {
  enum Kind : uint8_t { Item, Equipment, Skill, Hero };
  enum Currency : uint8_t { Silver = 1, Ingots = 2 };

  Kind kind;
  uint16_t id;  // 0 for an empty slot
  uint16_t stock;
  Currency currency;
  uint32_t price;
  uint8_t discount = 0;  // for example 8 for 20 % off
};
constexpr Offer kSilverOffer{Offer::Item, 502, 20, Offer::Silver, 6000};
constexpr Offer kIngotOffer{Offer::Item, 500, 1, Offer::Ingots, 900};
constexpr Offer kSoldOut{Offer::Equipment, 103, 0, Offer::Silver, 12000};
constexpr Offer kEmptySlot{Offer::Item, 0, 0, Offer::Silver, 0};
constexpr Offer kHeroOffer{Offer::Hero, 13, 1, Offer::Ingots, 880};
constexpr Offer kTooDear{Offer::Skill, 103, 1, Offer::Ingots, 200000};

Body goodsList(const std::vector<Offer>& offers) {
  Body body;
  body.u8(static_cast<uint8_t>(offers.size()));
  uint16_t offersSoFar = 0;
  for (const Offer& offer : offers) {
    const bool isSlotEmpty = offer.id == 0;
    if (!isSlotEmpty) ++offersSoFar;
    const uint16_t number = isSlotEmpty ? 0 : offersSoFar;
    body.u16(number).zeros(1).u8(offer.kind).u16(offer.id).zeros(2).u16(offer.stock);
    body.u8(offer.currency).u32(offer.price).u8(offer.discount);
  }
  return body;
}

// A rich player of level 60 in the mall.
class MallTest : public HeroesTest {
 protected:
  static constexpr const char* kBuyFirst = "row0/m_pGoods0/m_pBtnBuy";
  static constexpr const char* kConfirm = "mBtnBuy";
  const std::vector<Offer> kGoods = {kSilverOffer, kSoldOut, kEmptySlot, kHeroOffer, kTooDear};

  void SetUp() override {
    HeroesTest::SetUp();
    goHome(60);
    receiveGoods(kGoods);
    Game::OpenInterface(Page::Mall);
    skipPendingReplies();
  }
  // Sends the goods of the mall, or with VipGoods those of the VIP shop. `replacements` is the number of times that the
  // player has paid for other goods today.
  static void receiveGoods(const std::vector<Offer>& offers, GoodsMessage subId = Goods, uint16_t replacements = 0) {
    receive(12, subId, Body().u16(replacements).zeros(1).raw(goodsList(offers).bytes()));
  }
};

TEST_F(MallTest, OfferNeedsStockAndThePlayersMoney) {
  saveGalleryPicture("mall_goods.png");
  EXPECT_FALSE(find("row0/m_pGoods1/m_pBtnBuy")) << "this offer is sold out";
  EXPECT_FALSE(find("row0/m_pGoods2/m_pBtnBuy")) << "this place is empty";
  EXPECT_FALSE(find("row1/m_pGoods2")) << "the list has only five places";

  tap("row1/m_pGoods1/m_pBtnBuy");
  EXPECT_FALSE(isWaitingForReply()) << "the player can't pay for it";
}

TEST_F(MallTest, BoughtGoodsReachTheBagAndReduceTheStock) {
  constexpr uint16_t kFirstOffer = 1, kAllOffers = 0xFFFF, kStockLeft = 0, kRewards = 1;
  constexpr uint32_t kCount = 20;
  constexpr size_t kStats = 20;  // bytes
  tap(kBuyFirst);
  EXPECT_TRUE(isWaitingForReply());
  const Data::CItem* pile = g_player.GetItemById(kSilverOffer.id);
  const uint32_t countBefore = pile ? pile->GetPileNum() : 0;
  Body purchase;
  purchase.u16(kFirstOffer).u16(kStockLeft).u8(Thing::Item).u16(kSilverOffer.id).u32(kCount).u64(900).zeros(8);
  receive(12, Purchase, purchase.zeros(kStats));
  EXPECT_EQ(g_player.GetItemById(kSilverOffer.id)->GetPileNum(), countBefore + kCount);
  skipPendingReplies();
  EXPECT_FALSE(find(kBuyFirst));

  constexpr uint64_t kHeroUid = 901, kSkillUid = 902;
  purchase = Body().u16(kAllOffers).u16(kRewards).u8(Thing::Hero).u16(kHeroOffer.id).u32(1).u64(kHeroUid);
  receive(12, Purchase, purchase.u64(kSkillUid).zeros(kStats));
  const auto isSoldOut = [](const auto& offer) { return offer.stock == 0; };
  EXPECT_TRUE(std::ranges::all_of(g_player.GetSJMBParam(), isSoldOut)) << "the player has bought everything";
  EXPECT_TRUE(g_player.GetHero(kHeroUid));
}

TEST_F(MallTest, BuyingAllCostsOnlyWhatIsInStock) {
  const auto canBuyAllFor = [](uint32_t silver) {
    g_player.silver = silver;
    receiveGoods({kSilverOffer, kSoldOut});
    tap("m_BtnAll");
    EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("花费6000银两，"));
    tap(kConfirm);
    const bool isRequestSent = isWaitingForReply();
    skipPendingReplies();
    return isRequestSent;
  };
  EXPECT_TRUE(canBuyAllFor(kSilverOffer.price));
  EXPECT_FALSE(canBuyAllFor(kSilverOffer.price - 1));
}

// --- Goods that change while the player buys. He must never pay for something that he hasn't seen. ---

TEST_F(MallTest, TapBuysNothingIfTheOfferChangesUnderTheFinger) {
  const engine::Point buy = find(kBuyFirst)->toWorldSpace({5, 5});
  const auto tapWhileGoodsArrive = [&] {
    engine::director().touches().began(0, buy);
    receiveGoods({kIngotOffer});
    engine::director().touches().ended(0, buy);
  };
  tapWhileGoodsArrive();
  EXPECT_FALSE(isWaitingForReply());
  run(0.5f);
  tapWhileGoodsArrive();
  EXPECT_TRUE(isWaitingForReply()) << "the new goods are the same as before";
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
  EXPECT_FALSE(isWaitingForReply());
  run(1);
  tapAtOnce(buy);
  EXPECT_TRUE(isWaitingForReply());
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
      EXPECT_EQ(isWaitingForReply(), change.isConfirmationValid);
      EXPECT_FALSE(find(kConfirm));
    }
  }
}

// A purchase request contains only the number of the offer, so the server would sell what has this number today.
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

// While the connection was lost, a new day can have begun.
TEST_F(MallTest, GoodsAreRequestedAgainAfterAReconnection) {
  Game::OpenInterface(Page::Activities);
  skipPendingReplies();
  tap("m_pBtnDanchong");  // a tab that shows the goods of the mall, too
  skipPendingReplies();
  EXPECT_TRUE(find(kBuyFirst));
  GameNet::g_bReconnectBlag = true;  // the client is reconnecting
  constexpr uint16_t kLevel = 60;
  receive(2, PlayerReply::Player, Body().zeros(2).u16(kLevel).padTo(sizeof(GameNet::_SSCPlayerData)));
  EXPECT_FALSE(find(kBuyFirst));
  constexpr uint8_t kHeartbeatReply = 7;  // ends the login
  receive(2, kHeartbeatReply);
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

// --- The money tree, other goods for ingots, and the VIP shop ---

TEST_F(MallTest, DoubleTapShakesTheMoneyTreeOnce) {
  tap("m_BtnJinBi");
  run(0.5f);
  const engine::Point shake = find("m_BtnBuy")->toWorldSpace({20, 20});
  for (const bool isFirstTap : {true, false}) {
    tapAtOnce(shake);
    EXPECT_EQ(isWaitingForReply(), isFirstTap);
    Data::g_Loading = Data::WaitPhase::None;  // simulates the reply
    run(0.2f);
  }
}

TEST_F(MallTest, PriceOfOtherGoodsRisesDuringTheDay) {
  tap("m_BtnRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("20"));
  tap(kConfirm);
  EXPECT_TRUE(isWaitingForReply());
  receive(12, PaidGoods, goodsList({{Offer::Item, 500, 1, Offer::Silver, 100}}));
  skipPendingReplies();
  tap("m_BtnRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("40"));
}

TEST_F(MallTest, MoneyTreeOffersAllShakesOfTheSamePriceTogether) {
  g_player.vipLevel = 6;
  g_player.moneyTreeShakes = 3;
  tap("m_BtnJinBi");
  EXPECT_EQ(text("m_labelRD"), "11") << "of today's 14 shakes, three are used";
  EXPECT_EQ(text("m_silver"), "170000");
  saveGalleryPicture("mall_tree.png");
  tap("m_BtnAll_s");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("340000")) << "the next two shakes have the same price";
}

TEST_F(MallTest, MoneyTreeNeedsAShakeLeftToday) {
  constexpr uint32_t kAllShakes = 14, kSilver = 1000, kIngots = 10;
  g_player.vipLevel = 6;
  tap("m_BtnJinBi");
  g_player.ingots = kIngots - 5;
  receive(12, MoneyTree, Body().u32(kAllShakes).u32(kSilver).u32(kIngots));
  EXPECT_EQ(g_player.ingots, 0u) << "the balance must not fall below 0";
  skipPendingReplies();
  tap("m_BtnBuy");
  EXPECT_TRUE(wasTipShown(texts::noShakesLeft));
}

TEST_F(MallTest, VipShopNeedsVipLevelEight) {
  tap("m_BtnHighShop");
  EXPECT_TRUE(wasTipShown(texts::vipLevelTooLow));
  g_player.vipLevel = 8;
  tap("m_BtnHighShop");
  constexpr uint16_t kReplacements = 1;
  receiveGoods(
      {{Offer::Item, 750, 1, Offer::Ingots, 400}, {Offer::Equipment, 105, 1, Offer::Ingots, 500, 7}, kHeroOffer},
      VipGoods, kReplacements);
  saveGalleryPicture("mall_treasures.png");
  skipPendingReplies();
  tap("m_BtnHighRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("100")) << "the player has already paid for other goods today";
}

TEST_F(MallTest, VipShopClosesIfTheVipLevelFalls) {
  g_player.vipLevel = 8;
  tap("m_BtnHighShop");
  skipPendingReplies();
  g_player.vipLevel = 7;
  Game::OpenInterface(Page::Hub);
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find("m_BtnAll")) << "the mall shows its ordinary goods again";
  Game::OpenInterface(Page::Hub);
  g_ShoppingMallLayer->SwitchToHighShop();
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find("m_BtnHighRefresh")) << "after a sweep, the game can invite any player to the VIP shop";
}

}  // namespace
}  // namespace Halvorn
