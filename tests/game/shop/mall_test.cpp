#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/events/NewDay.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;

namespace texts {
constexpr uint32_t noShakesLeft = 508, vipLevelTooLow = 1230;
}

// The message that a shop has changed its goods by itself. The client then requests the new ones.
constexpr peer::MessageId kGoodsHaveChanged{12, 11};

struct Offer {
  enum Kind : uint8_t { Item, Equipment, Skill, Hero };
  enum Currency : uint8_t { Silver = 1, Ingots = 2 };

  Kind kind;
  uint16_t id;  // 0 for an empty slot
  uint16_t stock;
  Currency currency;
  uint32_t price;
  uint8_t discount = 0;  // tenths of the usual price
};
constexpr Offer kSilverOffer{Offer::Item, 502, 20, Offer::Silver, 6000};
constexpr Offer kIngotOffer{Offer::Item, 500, 1, Offer::Ingots, 900};
constexpr Offer kSoldOut{Offer::Equipment, 103, 0, Offer::Silver, 12000};
constexpr Offer kEmptySlot{Offer::Item, 0, 0, Offer::Silver, 0};
constexpr Offer kHeroOffer{Offer::Hero, 13, 1, Offer::Ingots, 880};
constexpr Offer kTooDear{Offer::Skill, 103, 1, Offer::Ingots, 200000};

// Returns the list of these offers as messages contain it. Offers are numbered from 1, and an empty slot has the number
// 0.
Body goodsList(const std::vector<Offer>& offers) {
  Body body;
  body.u8(static_cast<uint8_t>(offers.size()));
  uint16_t lastNumber = 0;
  for (const Offer& offer : offers) {
    const bool isSlotEmpty = offer.id == 0;
    if (!isSlotEmpty) ++lastNumber;
    const uint16_t number = isSlotEmpty ? 0 : lastNumber;
    body.u16(number).zeros(1).u8(offer.kind).u16(offer.id).zeros(2).u16(offer.stock);
    body.u8(offer.currency).u32(offer.price).u8(offer.discount);
  }
  return body;
}

// A rich player of level 60 in the mall. Its page has three tabs: the ordinary goods, the money tree, which gives
// silver for ingots, and the treasures, which are goods for players with a high VIP level.
class MallTest : public HeroesTest {
 protected:
  static constexpr const char *kGoodsTab = "m_BtnDiJing", *kMoneyTreeTab = "m_BtnJinBi";
  static constexpr const char* kTreasuresTab = "m_BtnHighShop";

  // Buttons for the ordinary goods. The player can pay to get other goods in their place.
  static constexpr const char* kBuyFirst = "row0/m_pGoods0/m_pBtnBuy";
  static constexpr const char *kBuyAll = "m_BtnAll", *kReplaceGoods = "m_BtnRefresh";

  static constexpr const char* kReplaceTreasures = "m_BtnHighRefresh";
  static constexpr const char* kShakeMoneyTree = "m_BtnBuy";

  const std::vector<Offer> kGoods = {kSilverOffer, kSoldOut, kEmptySlot, kHeroOffer, kTooDear};

  void SetUp() override {
    HeroesTest::SetUp();
    openHub(60);
    receiveGoods(kGoods);
    Game::OpenInterface(Page::Mall);
    skipPendingReplies();
  }
  // Passes the ordinary goods to the game, or the treasures if `id` is message::ViewTreasures. `replacements` says
  // how often the player has paid today to replace the goods.
  static void receiveGoods(const std::vector<Offer>& offers, peer::MessageId id = message::ViewMall,
                           uint16_t replacements = 0) {
    receive(id, Body().u16(replacements).zeros(1).raw(goodsList(offers).bytes()));
  }
};

TEST_F(MallTest, OfferNeedsStockAndThePlayersMoney) {
  saveGalleryPicture("mall_goods.png");
  EXPECT_FALSE(find("row0/m_pGoods1/m_pBtnBuy")) << "this offer is sold out";
  EXPECT_FALSE(find("row0/m_pGoods2/m_pBtnBuy")) << "this slot is empty";
  EXPECT_FALSE(find("row1/m_pGoods2")) << "the list has only five slots";

  const char* const buyTooDearOffer = "row1/m_pGoods1/m_pBtnBuy";
  tap(buyTooDearOffer);
  EXPECT_FALSE(isWaitingForReply());
}

TEST_F(MallTest, BoughtGoodsReachTheBagAndReduceTheStock) {
  constexpr uint16_t kFirstOffer = 1, kAllOffers = 0xFFFF, kStockLeft = 0, kRewards = 1;
  constexpr uint32_t kCount = 20;
  constexpr uint64_t kPile = 900, kNewHero = 901, kInnateSkill = 902, kNoSkill = 0;  // unique ids
  constexpr size_t kStats = 20;                                                      // bytes
  tap(kBuyFirst);
  EXPECT_TRUE(isWaitingForReply());
  const Data::CItem* pile = g_player.GetItemById(kSilverOffer.id);
  const uint32_t countBefore = pile ? pile->GetPileNum() : 0;
  Body purchase = Body().u16(kFirstOffer).u16(kStockLeft);
  purchase.u8(Thing::Item).u16(kSilverOffer.id).u32(kCount).u64(kPile).u64(kNoSkill).zeros(kStats);
  receive(message::BuyInMall, purchase);
  EXPECT_EQ(g_player.GetItemById(kSilverOffer.id)->GetPileNum(), countBefore + kCount);
  skipPendingReplies();
  EXPECT_FALSE(find(kBuyFirst));

  // The reply after the player has bought all offers at once. Here it contains only a hero.
  Body purchaseOfAll = Body().u16(kAllOffers).u16(kRewards);
  purchaseOfAll.u8(Thing::Hero).u16(kHeroOffer.id).u32(1).u64(kNewHero).u64(kInnateSkill).zeros(kStats);
  receive(message::BuyInMall, purchaseOfAll);
  const auto isSoldOut = [](const auto& offer) { return offer.stock == 0; };
  EXPECT_TRUE(std::ranges::all_of(g_player.GetSJMBParam(), isSoldOut)) << "the player has bought everything";
  EXPECT_TRUE(g_player.GetHero(kNewHero));
}

TEST_F(MallTest, BuyingAllCostsOnlyWhatIsInStock) {
  const auto canBuyAllFor = [](uint32_t silver) {
    g_player.silver = silver;
    receiveGoods({kSilverOffer, kSoldOut});
    tap(kBuyAll);
    EXPECT_THAT(text(kQuestion), testing::HasSubstr("花费6000银两，")) << "the other offer is sold out";
    tap(kYesButton);
    const bool isRequestSent = isWaitingForReply();
    skipPendingReplies();
    return isRequestSent;
  };
  EXPECT_TRUE(canBuyAllFor(kSilverOffer.price));
  EXPECT_FALSE(canBuyAllFor(kSilverOffer.price - 1));
}

// --- Goods that change while the player buys. He must never pay for something that he hasn't seen. ---

TEST_F(MallTest, TapBuysNothingIfTheOfferChangesUnderTheFinger) {
  const engine::Point buyButton = find(kBuyFirst)->toWorldSpace({5, 5});
  const auto tapWhileGoodsArrive = [&] {
    engine::director().touches().began(0, buyButton);
    receiveGoods({kIngotOffer});
    engine::director().touches().ended(0, buyButton);
  };
  tapWhileGoodsArrive();
  EXPECT_FALSE(isWaitingForReply());
  run(0.5f);
  tapWhileGoodsArrive();
  EXPECT_TRUE(isWaitingForReply()) << "the new goods are the same as before";
}

TEST_F(MallTest, TapBuysNothingThatHasJustAppeared) {
  const engine::Point buyButton = find(kBuyFirst)->toWorldSpace({5, 5});
  receiveGoods({});
  run(1);
  tapAtOnce(buyButton);
  run(0.4f);
  receiveGoods({kIngotOffer});
  run(0.1f);
  tapAtOnce(buyButton);
  EXPECT_FALSE(isWaitingForReply());
  run(1);
  tapAtOnce(buyButton);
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
      {"message that the goods have changed", [] { receive(kGoodsHaveChanged); }, false},
      {"the same goods", [] { receiveGoods({kSilverOffer}); }, true},
  };
  for (const char* buttonWithQuestion : {kBuyAll, kReplaceGoods}) {
    for (const Change& change : changes) {
      SCOPED_TRACE(std::string(buttonWithQuestion) + ", " + change.label);
      receiveGoods({kSilverOffer});
      skipPendingReplies();
      tap(buttonWithQuestion);
      change.receive();
      skipPendingReplies();
      tap(kYesButton);
      EXPECT_EQ(isWaitingForReply(), change.isConfirmationValid);
      EXPECT_FALSE(find(kYesButton)) << "the confirmation box closes in any case";
    }
  }
}

// A request for a purchase contains only the number of the offer. Today, the server would sell something else for the
// same number.
TEST_F(MallTest, YesterdaysGoodsDisappearAtMidnight) {
  g_player.vipLevel = 8;
  for (const auto& [tab, messageWithGoods] :
       {std::pair{kTreasuresTab, message::ViewTreasures}, {kGoodsTab, message::ViewMall}}) {
    SCOPED_TRACE(tab);
    tap(tab);
    receiveGoods({kIngotOffer}, messageWithGoods);
    skipPendingReplies();
    NewDay::begin();
    skipPendingReplies();
    EXPECT_FALSE(find(kBuyFirst));
    receiveGoods({kIngotOffer}, messageWithGoods);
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

  // The client has reconnected. The server sends the player's values again, and then the message that ends each login.
  GameNet::g_bReconnectBlag = true;
  constexpr uint16_t kLevel = 60;
  receive(message::PlayerRecord, Body().zeros(2).u16(kLevel).padTo(sizeof(GameNet::_SSCPlayerData)));
  EXPECT_FALSE(find(kBuyFirst));
  receive(message::Heartbeat);
  const auto isForGoods = [](const Data::PendingRequest& request) {
    return peer::MessageId(request.mainId, request.subId) == message::ViewMall;
  };
  EXPECT_TRUE(std::ranges::any_of(Data::g_pendingRequests, isForGoods));
  receiveGoods(kGoods);
  EXPECT_TRUE(find(kBuyFirst));
}

TEST_F(MallTest, TreasuresAreRequestedBeforeThePlayerOpensTheirTab) {
  Server server;
  connectTo(server);
  receive(kGoodsHaveChanged);
  run(0.1f);
  const std::string requestForTreasures = requestText(message::ViewTreasures);
  EXPECT_EQ(nextRequest(server, requestForTreasures), requestForTreasures);
}

// --- The money tree, replacements of the goods, and the treasures ---

TEST_F(MallTest, DoubleTapShakesTheMoneyTreeOnce) {
  tap(kMoneyTreeTab);
  run(0.5f);
  const engine::Point shakeButton = pointOn(kShakeMoneyTree);
  for (const bool isFirstTap : {true, false}) {
    tapAtOnce(shakeButton);
    EXPECT_EQ(isWaitingForReply(), isFirstTap);
    forgetRequest();  // as if the reply had arrived
    run(0.2f);
  }
}

TEST_F(MallTest, EachReplacementOfTheGoodsRaisesThePriceOfTheNext) {
  const char *firstPrice = "20", *secondPrice = "40";  // ingots
  tap(kReplaceGoods);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr(firstPrice));
  tap(kYesButton);
  EXPECT_TRUE(isWaitingForReply());
  receive(message::RestockMall, goodsList({kIngotOffer}));
  skipPendingReplies();
  tap(kReplaceGoods);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr(secondPrice));
}

TEST_F(MallTest, MoneyTreeOffersAllShakesOfTheSamePriceTogether) {
  const char *shakesLeft = "m_labelRD", *silverForNextShake = "m_silver", *shakeSeveralTimes = "m_BtnAll_s";
  g_player.vipLevel = 6;
  g_player.moneyTreeShakes = 3;
  tap(kMoneyTreeTab);
  EXPECT_EQ(text(shakesLeft), "11") << "of today's 14 shakes, three are used";
  EXPECT_EQ(text(silverForNextShake), "170000");
  saveGalleryPicture("mall_tree.png");
  tap(shakeSeveralTimes);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr("340000")) << "the next two shakes have the same price";
}

TEST_F(MallTest, MoneyTreeNeedsAShakeLeftToday) {
  constexpr uint32_t kAllShakes = 14, kGainedSilver = 1000, kPrice = 10;
  g_player.vipLevel = 6;
  tap(kMoneyTreeTab);
  g_player.ingots = kPrice - 5;
  receive(message::ShakeMoneyTree, Body().u32(kAllShakes).u32(kGainedSilver).u32(kPrice));
  EXPECT_EQ(g_player.ingots, 0u) << "the balance must not fall below 0, even if the client has counted too few ingots";
  skipPendingReplies();
  tap(kShakeMoneyTree);
  EXPECT_TRUE(wasTipShown(texts::noShakesLeft));
}

TEST_F(MallTest, TreasuresNeedVipLevelEight) {
  tap(kTreasuresTab);
  EXPECT_TRUE(wasTipShown(texts::vipLevelTooLow));
  g_player.vipLevel = 8;
  tap(kTreasuresTab);
  constexpr Offer kGem{Offer::Item, 750, 1, Offer::Ingots, 400};
  constexpr Offer kReducedSword{Offer::Equipment, 105, 1, Offer::Ingots, 500, 7};
  constexpr uint16_t kReplacementsToday = 1;
  receiveGoods({kGem, kReducedSword, kHeroOffer}, message::ViewTreasures, kReplacementsToday);
  saveGalleryPicture("mall_treasures.png");
  skipPendingReplies();
  tap(kReplaceTreasures);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr("100")) << "the second replacement of the day costs more";
}

TEST_F(MallTest, TreasuresCloseIfTheVipLevelFalls) {
  const auto leaveAndReturn = [] {
    Game::OpenInterface(Page::Hub);
    Game::OpenInterface(Page::Mall);
  };
  g_player.vipLevel = 8;
  tap(kTreasuresTab);
  skipPendingReplies();
  g_player.vipLevel = 7;
  leaveAndReturn();
  EXPECT_TRUE(find(kBuyAll)) << "the mall shows its ordinary goods again";

  // After a sweep, the game can invite any player to the treasures.
  Game::OpenInterface(Page::Hub);
  g_ShoppingMallLayer->SwitchToHighShop();
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find(kReplaceTreasures));
}

}  // namespace
}  // namespace Halvorn
