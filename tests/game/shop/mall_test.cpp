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
constexpr Offer kSilverOffer{.kind = Offer::Item, .id = 502, .stock = 20, .currency = Offer::Silver, .price = 6000};
constexpr Offer kIngotOffer{.kind = Offer::Item, .id = 500, .stock = 1, .currency = Offer::Ingots, .price = 900};
constexpr Offer kSoldOut{.kind = Offer::Equipment, .id = 103, .stock = 0, .currency = Offer::Silver, .price = 12000};
constexpr Offer kEmptySlot{.kind = Offer::Item, .id = 0, .stock = 0, .currency = Offer::Silver, .price = 0};
constexpr Offer kHeroOffer{.kind = Offer::Hero, .id = 13, .stock = 1, .currency = Offer::Ingots, .price = 880};
constexpr Offer kTooDear{.kind = Offer::Skill, .id = 103, .stock = 1, .currency = Offer::Ingots, .price = 200000};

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

  static constexpr uint8_t kVipLevelForTreasures = 8;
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
  // Simulates the server's list of the ordinary goods, or of the treasures if `id` is message::ViewTreasures.
  // `replacements` says how often the player has paid today to replace the goods.
  static void receiveGoods(const std::vector<Offer>& offers, peer::MessageId id = message::ViewMall,
                           uint16_t replacements = 0) {
    receive(id, Body().u16(replacements).zeros(1).raw(goodsList(offers).bytes()));
  }
  // Returns the record of a bought thing in the reply to a purchase.
  static Body reward(const Thing& thing) {
    constexpr size_t kInnateSkillAndStats = 28;  // bytes
    Body record = Body().u8(static_cast<uint8_t>(thing.kind)).u16(static_cast<uint16_t>(thing.id));
    return record.u32(static_cast<uint32_t>(thing.count)).u64(thing.uid).zeros(kInnateSkillAndStats);
  }
};

TEST_F(MallTest, OfferNeedsStockAndThePlayersMoney) {
  const char *buySoldOut = "row0/m_pGoods1/m_pBtnBuy", *buyFromEmptySlot = "row0/m_pGoods2/m_pBtnBuy";
  const char *buyTooDear = "row1/m_pGoods1/m_pBtnBuy", *sixthSlot = "row1/m_pGoods2";
  saveGalleryPicture("mall_goods.png");
  EXPECT_FALSE(find(buySoldOut)) << "sold-out offers have no button";
  EXPECT_FALSE(find(buyFromEmptySlot));
  EXPECT_FALSE(find(sixthSlot)) << "the list has only five slots";
  tap(buyTooDear);
  EXPECT_FALSE(isWaitingForReply()) << "the player has too few ingots";
}

TEST_F(MallTest, BoughtGoodsReachTheBagAndReduceTheStock) {
  constexpr uint16_t kFirstOffer = 1, kStockLeft = 0;
  constexpr uint32_t kCount = 20;
  constexpr uint64_t kPile = 900;
  tap(kBuyFirst);
  EXPECT_TRUE(isWaitingForReply());
  const uint32_t countBefore = g_player.CountOf(kSilverOffer.id);
  const Body items = reward({.kind = Thing::Item, .id = kSilverOffer.id, .count = kCount, .uid = kPile});
  receive(message::BuyInMall, Body().u16(kFirstOffer).u16(kStockLeft).raw(items.bytes()));
  EXPECT_EQ(g_player.GetItemById(kSilverOffer.id)->GetPileNum(), countBefore + kCount);
  skipPendingReplies();
  EXPECT_FALSE(find(kBuyFirst)) << "the offer is sold out now";
}

TEST_F(MallTest, AllOffersAreSoldOutAfterThePlayerHasBoughtThemAtOnce) {
  constexpr uint16_t kAllOffers = 0xFFFF, kRewards = 1;
  constexpr uint64_t kNewHero = 901;
  const Body hero = reward({.kind = Thing::Hero, .id = kHeroOffer.id, .count = 1, .uid = kNewHero});
  receive(message::BuyInMall, Body().u16(kAllOffers).u16(kRewards).raw(hero.bytes()));
  const auto isSoldOut = [](const auto& offer) { return offer.stock == 0; };
  EXPECT_TRUE(std::ranges::all_of(g_player.GetSJMBParam(), isSoldOut));
  EXPECT_TRUE(g_player.GetHero(kNewHero)) << "the player must get the bought hero";
}

TEST_F(MallTest, BuyingAllCostsOnlyWhatIsInStock) {
  const auto canBuyAllFor = [](uint32_t silver) {
    const char* const priceOfSilverOffer = "花费6000银两，";
    g_player.silver = silver;
    receiveGoods({kSilverOffer, kSoldOut});
    tap(kBuyAll);
    EXPECT_THAT(text(kQuestion), testing::HasSubstr(priceOfSilverOffer)) << "the other offer is sold out";
    tap(kYesButton);
    const bool isRequestSent = isWaitingForReply();
    skipPendingReplies();
    return isRequestSent;
  };
  EXPECT_TRUE(canBuyAllFor(kSilverOffer.price));
  EXPECT_FALSE(canBuyAllFor(kSilverOffer.price - 1)) << "one silver is missing";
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
  EXPECT_FALSE(isWaitingForReply()) << "the player has tapped another offer than the one that is there now";

  run(0.5f);
  tapWhileGoodsArrive();
  EXPECT_TRUE(isWaitingForReply()) << "the tap must count, because the new goods are the same as before";
}

TEST_F(MallTest, TapBuysNothingThatHasJustAppeared) {
  const engine::Point buyButton = find(kBuyFirst)->toWorldSpace({5, 5});
  receiveGoods({});
  run(1);
  tapAtOnce(buyButton);  // there is no offer yet

  run(0.4f);
  receiveGoods({kIngotOffer});
  run(0.1f);
  tapAtOnce(buyButton);
  EXPECT_FALSE(isWaitingForReply()) << "the player can't have seen the new offer yet";
  run(1);
  tapAtOnce(buyButton);
  EXPECT_TRUE(isWaitingForReply()) << "the player has had a second to look at the offer";
}

TEST_F(MallTest, ConfirmationIsVoidIfTheGoodsHaveChanged) {
  struct Change {
    const char* label;
    std::function<void()> receive;
    bool isConfirmationValid;
  };
  const Change changes[] = {
      {.label = "other goods", .receive = [] { receiveGoods({kIngotOffer}); }, .isConfirmationValid = false},
      {.label = "goods have changed", .receive = [] { receive(kGoodsHaveChanged); }, .isConfirmationValid = false},
      {.label = "the same goods", .receive = [] { receiveGoods({kSilverOffer}); }, .isConfirmationValid = true},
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
      EXPECT_FALSE(find(kYesButton)) << "the confirmation box must close in any case";
    }
  }
}

// A request for a purchase contains only the number of the offer. Today, the server would sell something else for the
// same number.
TEST_F(MallTest, YesterdaysGoodsDisappearAtMidnight) {
  g_player.vipLevel = kVipLevelForTreasures;
  for (const auto& [tab, messageWithGoods] :
       {std::pair{kTreasuresTab, message::ViewTreasures}, {kGoodsTab, message::ViewMall}}) {
    SCOPED_TRACE(tab);
    tap(tab);
    receiveGoods({kIngotOffer}, messageWithGoods);
    skipPendingReplies();
    NewDay::begin();
    skipPendingReplies();
    EXPECT_FALSE(find(kBuyFirst)) << "today's goods haven't arrived yet";
    receiveGoods({kIngotOffer}, messageWithGoods);
    EXPECT_TRUE(find(kBuyFirst));
  }
}

// While the connection was lost, a new day can have begun.
TEST_F(MallTest, GoodsAreRequestedAgainAfterAReconnection) {
  const char* const tabWithGoodsOfMall = "m_pBtnDanchong";
  bool& isReconnecting = GameNet::g_bReconnectBlag;
  const auto receivePlayer = [] {
    constexpr uint16_t kLevel = 60;
    receive(message::PlayerRecord, Body().zeros(2).u16(kLevel).padTo(sizeof(GameNet::_SSCPlayerData)));
  };
  const auto isForGoods = [](const Data::PendingRequest& request) {
    return peer::MessageId(request.mainId, request.subId) == message::ViewMall;
  };
  Game::OpenInterface(Page::Activities);
  skipPendingReplies();
  tap(tabWithGoodsOfMall);
  skipPendingReplies();
  EXPECT_TRUE(find(kBuyFirst));

  isReconnecting = true;
  receivePlayer();
  EXPECT_FALSE(find(kBuyFirst)) << "the goods may be those of yesterday";
  receive(message::Heartbeat);  // ends each login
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

// --- Replacements of the goods, and the treasures ---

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

TEST_F(MallTest, TreasuresNeedVipLevelEight) {
  tap(kTreasuresTab);
  EXPECT_TRUE(wasTipShown(texts::vipLevelTooLow));
}

TEST_F(MallTest, SecondReplacementOfTheTreasuresCosts100Ingots) {
  constexpr Offer kGem{.kind = Offer::Item, .id = 750, .stock = 1, .currency = Offer::Ingots, .price = 400};
  constexpr Offer kReducedSword{
      .kind = Offer::Equipment, .id = 105, .stock = 1, .currency = Offer::Ingots, .price = 500, .discount = 7};
  constexpr uint16_t kReplacementsToday = 1;
  g_player.vipLevel = kVipLevelForTreasures;
  tap(kTreasuresTab);
  receiveGoods({kGem, kReducedSword, kHeroOffer}, message::ViewTreasures, kReplacementsToday);
  saveGalleryPicture("mall_treasures.png");
  skipPendingReplies();
  tap(kReplaceTreasures);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr("100"));
}

TEST_F(MallTest, TreasuresCloseIfTheVipLevelFalls) {
  g_player.vipLevel = kVipLevelForTreasures;
  tap(kTreasuresTab);
  skipPendingReplies();
  g_player.vipLevel = kVipLevelForTreasures - 1;
  Game::OpenInterface(Page::Hub);
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find(kBuyAll)) << "the mall must show its ordinary goods again";
}

// After a sweep, the game can invite any player to the treasures.
TEST_F(MallTest, InvitedPlayerSeesTheTreasuresWithoutTheVipLevel) {
  g_player.vipLevel = kVipLevelForTreasures - 1;
  Game::OpenInterface(Page::Hub);
  g_ShoppingMallLayer->SwitchToHighShop();  // accepts the invitation
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find(kReplaceTreasures));
}

// --- The money tree ---

TEST_F(MallTest, DoubleTapShakesTheMoneyTreeOnce) {
  tap(kMoneyTreeTab);
  run(0.5f);
  const engine::Point shakeButton = pointOn(kShakeMoneyTree);
  tapAtOnce(shakeButton);
  EXPECT_TRUE(isWaitingForReply());
  forgetRequest();  // as if the reply had arrived
  run(0.2f);
  tapAtOnce(shakeButton);
  EXPECT_FALSE(isWaitingForReply()) << "the game must ignore the second half of a double tap";
}

TEST_F(MallTest, MoneyTreeOffersAllShakesOfTheSamePriceTogether) {
  constexpr int kSilver = 170000;  // for one shake
  const char *shakesLeft = "m_labelRD", *silverForNextShake = "m_silver", *shakeSeveralTimes = "m_BtnAll_s";
  g_player.vipLevel = 6;
  g_player.moneyTreeShakes = 3;
  tap(kMoneyTreeTab);
  EXPECT_EQ(text(shakesLeft), "11") << "of today's 14 shakes, three are used";
  EXPECT_EQ(text(silverForNextShake), std::to_string(kSilver));
  saveGalleryPicture("mall_tree.png");

  tap(shakeSeveralTimes);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr(std::to_string(2 * kSilver)))
      << "the next two shakes have the same price";
}

TEST_F(MallTest, LastShakeLeavesNoNegativeBalanceAndNoFurtherShake) {
  constexpr uint32_t kAllShakes = 14, kGainedSilver = 1000, kPrice = 10;
  g_player.vipLevel = 6;  // allows 14 shakes a day
  tap(kMoneyTreeTab);
  g_player.ingots = kPrice - 5;  // as if the client had counted too few
  receive(message::ShakeMoneyTree, Body().u32(kAllShakes).u32(kGainedSilver).u32(kPrice));
  EXPECT_EQ(g_player.ingots, 0u) << "the balance must not fall below 0";
  skipPendingReplies();
  tap(kShakeMoneyTree);
  EXPECT_TRUE(wasTipShown(texts::noShakesLeft));
}

}  // namespace
}  // namespace Halvorn
