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
constexpr uint32_t silver = 22, noShakesLeft = 508, askToBuyAll = 713, askAboutShakes = 838, vipLevelTooLow = 1230;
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
constexpr Offer kItemForSilver{.kind = Offer::Item, .id = 502, .stock = 20, .currency = Offer::Silver, .price = 6000};
constexpr Offer kItemForIngots{.kind = Offer::Item, .id = 500, .stock = 1, .currency = Offer::Ingots, .price = 900};
constexpr Offer kSoldOut{.kind = Offer::Equipment, .id = 103, .stock = 0, .currency = Offer::Silver, .price = 12000};
constexpr Offer kEmptySlot{.kind = Offer::Item, .id = 0, .stock = 0, .currency = Offer::Silver, .price = 0};
constexpr Offer kHeroForIngots{.kind = Offer::Hero, .id = 13, .stock = 1, .currency = Offer::Ingots, .price = 880};
constexpr Offer kTooDear{.kind = Offer::Skill, .id = 103, .stock = 1, .currency = Offer::Ingots, .price = 200000};
constexpr Offer kReducedSword{
    .kind = Offer::Equipment, .id = 105, .stock = 1, .currency = Offer::Ingots, .price = 500, .discount = 7};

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
  static constexpr int kSilverPerShake = 170000;  // at level 60, for the first five shakes of a day

  const std::vector<Offer> kGoods = {kItemForSilver, kSoldOut, kEmptySlot, kHeroForIngots, kTooDear};

  void SetUp() override {
    HeroesTest::SetUp();
    openHub(60);
    receiveGoods(kGoods);
    Game::OpenInterface(Page::Mall);
    allowNextTap();
  }
  // Simulates the server's list of the ordinary goods, or of the treasures if `id` is message::ViewTreasures.
  // `replacements` says how often the player has paid today to replace the goods.
  static void receiveGoods(const std::vector<Offer>& offers, peer::MessageId id = message::ViewMall,
                           uint16_t replacements = 0) {
    receive(id, Body().u16(replacements).zeros(1).raw(goodsList(offers).bytes()));
  }
  // Simulates a list with these offers, and gives the player a second to see them.
  static void letPlayerSee(const std::vector<Offer>& offers) {
    receiveGoods(offers);
    allowNextTap();
    run(1);
  }
  // Simulates the reply after the player has paid to replace the goods.
  static void receiveReplacement(const Offer& offer) { receive(message::RestockMall, goodsList({offer})); }
  // Taps the button that buys the first offer. While the finger is down, the server sends this offer in its place.
  static void tapBuyButtonWhileReceiving(const Offer& offer) {
    const engine::Point button = pointOn(kBuyFirst);
    engine::director().touches().began(0, button);
    receiveGoods({offer});
    engine::director().touches().ended(0, button);
  }
  static void confirm() {
    allowNextTap();
    tap(kYesButton);
    EXPECT_FALSE(find(kYesButton)) << "the confirmation box must close in any case";
  }
  // Returns whether the server receives this request from the game. Skips all other requests.
  static bool receivesRequest(Server& server, peer::MessageId id) { return !nextRequest(server, id).empty(); }
  // Simulate the server's first and last message of a login after the connection was lost.
  static void beginReconnection() {
    GameNet::g_bReconnectBlag = true;
    receive(message::PlayerRecord, Body().zeros(2).u16(g_player.level).padTo(sizeof(GameNet::_SSCPlayerData)));
  }
  static void endReconnection() { receive(message::Heartbeat); }
  static bool isRequestPending(peer::MessageId id) {
    return std::ranges::any_of(Data::g_pendingRequests, [id](const Data::PendingRequest& request) {
      return peer::MessageId(request.mainId, request.subId) == id;
    });
  }
  // Simulates the reply after the player has shaken the money tree.
  static void receiveShake(uint32_t shakesToday, uint32_t price = 10) {
    constexpr uint32_t kGainedSilver = 1000;
    receive(message::ShakeMoneyTree, Body().u32(shakesToday).u32(kGainedSilver).u32(price));
  }
  // Opens the tab of the page Page::Activities that also sells the goods of the mall.
  static void openGoodsOnPageOfActivities() {
    const char* const tabWithGoodsOfMall = "m_pBtnDanchong";
    Game::OpenInterface(Page::Activities);
    allowNextTap();
    tap(tabWithGoodsOfMall);
    allowNextTap();
  }
  static void acceptInvitationToTreasures() { g_ShoppingMallLayer->SwitchToHighShop(); }

  static constexpr uint64_t kUidOfBoughtHero = 901, kUidOfBoughtItem = 902;
  // Returns the record of an offer's whole stock in the reply to a purchase.
  static std::string boughtStock(const Offer& offer) {
    constexpr size_t kInnateSkillAndStats = 28;  // bytes
    const auto kind = static_cast<uint8_t>(Thing::fromRecord(offer.kind, offer.id, offer.stock).kind);
    const uint64_t uid = offer.kind == Offer::Hero ? kUidOfBoughtHero : kUidOfBoughtItem;
    return Body().u8(kind).u16(offer.id).u32(offer.stock).u64(uid).zeros(kInnateSkillAndStats).bytes();
  }
  // Simulate the reply after the player has bought the first offer, or both offers of the mall at once.
  static void receivePurchaseOfFirst(const Offer& offer) {
    constexpr uint16_t kFirstOffer = 1, kStockLeft = 0;
    receive(message::BuyInMall, Body().u16(kFirstOffer).u16(kStockLeft).raw(boughtStock(offer)));
  }
  static void receivePurchaseOfBoth(const Offer& first, const Offer& second) {
    constexpr uint16_t kAllOffers = 0xFFFF, kBoughtThings = 2;
    const std::string things = boughtStock(first) + boughtStock(second);
    receive(message::BuyInMall, Body().u16(kAllOffers).u16(kBoughtThings).raw(things));
  }
};

TEST_F(MallTest, OnlyOffersInStockHaveAButton) {
  const char *buySecond = "row0/m_pGoods1/m_pBtnBuy", *buyThird = "row0/m_pGoods2/m_pBtnBuy";
  receiveGoods({kItemForSilver, kSoldOut, kEmptySlot});
  EXPECT_TRUE(find(kBuyFirst));
  EXPECT_FALSE(find(buySecond)) << "the second offer is sold out";
  EXPECT_FALSE(find(buyThird)) << "there is no third offer";
}

TEST_F(MallTest, PlaceWithoutAnOfferIsHidden) {
  const char* const secondPlace = "row0/m_pGoods1";
  receiveGoods({kItemForSilver});
  EXPECT_FALSE(find(secondPlace));
}

TEST_F(MallTest, PlayerNeedsEnoughIngotsForAnOffer) {
  receiveGoods({kItemForIngots});
  g_player.ingots = kItemForIngots.price - 1;
  tap(kBuyFirst);
  EXPECT_FALSE(isWaitingForReply()) << "the game must not send a request";
}

TEST_F(MallTest, PurchaseBringsTheWholeStockOfAnOffer) {
  const uint32_t countBefore = g_player.CountOf(kItemForSilver.id);
  tap(kBuyFirst);
  EXPECT_TRUE(isWaitingForReply());
  receivePurchaseOfFirst(kItemForSilver);
  EXPECT_EQ(g_player.CountOf(kItemForSilver.id), countBefore + kItemForSilver.stock);
  EXPECT_FALSE(find(kBuyFirst)) << "the offer is sold out now";
}

TEST_F(MallTest, PurchaseOfAllOffersBringsTheGoodsAndLeavesNoStock) {
  receiveGoods({kHeroForIngots, kItemForIngots});
  receivePurchaseOfBoth(kHeroForIngots, kItemForIngots);
  const auto& offersOfMall = g_player.GetSJMBParam();
  EXPECT_TRUE(std::ranges::all_of(offersOfMall, [](const auto& offer) { return offer.stock == 0; }));
  EXPECT_TRUE(g_player.GetHero(kUidOfBoughtHero));
  EXPECT_TRUE(g_player.GetItem(kUidOfBoughtItem));
}

TEST_F(MallTest, BuyingAllCostsOnlyWhatIsInStock) {
  const std::string price = std::to_string(kItemForSilver.price) + GameString(texts::silver);
  g_player.silver = kItemForSilver.price;
  receiveGoods({kItemForSilver, kSoldOut});
  tap(kBuyAll);
  EXPECT_EQ(text(kQuestion), gameText(texts::askToBuyAll, price));
  tap(kYesButton);
  EXPECT_TRUE(isWaitingForReply()) << "the player has enough silver for the offer in stock";
}

TEST_F(MallTest, PlayerNeedsEnoughSilverToBuyAll) {
  receiveGoods({kItemForSilver});
  g_player.silver = kItemForSilver.price - 1;
  tap(kBuyAll);
  tap(kYesButton);
  EXPECT_FALSE(isWaitingForReply()) << "the game must not send a request";
}

// --- Goods that change while the player buys. He must never pay for something that he hasn't seen. ---

TEST_F(MallTest, TapBuysNothingIfTheOfferChangesUnderTheFinger) {
  letPlayerSee({kItemForSilver});
  tapBuyButtonWhileReceiving(kItemForIngots);
  EXPECT_FALSE(isWaitingForReply()) << "the player has tapped the former offer";

  letPlayerSee({kItemForIngots});
  tapBuyButtonWhileReceiving(kItemForIngots);
  EXPECT_TRUE(isWaitingForReply()) << "the tap must count, because the offer is still the same";
}

// An impatient player taps the same place of the empty mall again and again. Between two taps, an offer appears there.
TEST_F(MallTest, TapBuysNothingThatHasJustAppeared) {
  const auto tapOnce = [placeOfBuyButton = pointOn(kBuyFirst)] { tapImpatiently(placeOfBuyButton); };
  letPlayerSee({});
  tapOnce();
  run(0.4f);  // longer than a double tap
  receiveGoods({kItemForIngots});
  run(0.1f);
  tapOnce();
  EXPECT_FALSE(isWaitingForReply()) << "a tenth of a second is too short to see the offer";
  run(1);
  tapOnce();
  EXPECT_TRUE(isWaitingForReply()) << "a second is long enough to see the offer";
}

TEST_F(MallTest, ConfirmationIsVoidIfTheGoodsHaveChanged) {
  for (const char* buttonWithQuestion : {kBuyAll, kReplaceGoods}) {
    SCOPED_TRACE(buttonWithQuestion);
    letPlayerSee({kItemForSilver});
    tap(buttonWithQuestion);
    receiveGoods({kItemForIngots});
    confirm();
    EXPECT_FALSE(isWaitingForReply()) << "the question was about other goods";

    letPlayerSee({kItemForSilver});
    tap(buttonWithQuestion);
    receive(kGoodsHaveChanged);
    confirm();
    EXPECT_FALSE(isWaitingForReply()) << "the player doesn't know the new goods yet";

    letPlayerSee({kItemForSilver});
    tap(buttonWithQuestion);
    receiveGoods({kItemForSilver});
    confirm();
    EXPECT_TRUE(isWaitingForReply()) << "the goods are still the same";
  }
}

// At midnight, other goods get the numbers of the former offers. So a tap on a former offer would buy the wrong thing.
TEST_F(MallTest, YesterdaysGoodsDisappearAtMidnight) {
  const std::vector<Offer> yesterdaysGoods = {kItemForSilver}, todaysGoods = {kItemForIngots};
  const std::pair treasures{kTreasuresTab, message::ViewTreasures}, ordinaryGoods{kGoodsTab, message::ViewMall};
  g_player.vipLevel = kVipLevelForTreasures;
  for (const auto& [tab, messageWithGoods] : {treasures, ordinaryGoods}) {
    SCOPED_TRACE(tab);
    tap(tab);
    receiveGoods(yesterdaysGoods, messageWithGoods);
    NewDay::begin();
    EXPECT_FALSE(find(kBuyFirst)) << "today's goods haven't arrived yet";
    receiveGoods(todaysGoods, messageWithGoods);
    EXPECT_TRUE(find(kBuyFirst));
    allowNextTap();
  }
}

// While the connection was lost, the goods can have changed. So they disappear as soon as the game reconnects.
TEST_F(MallTest, PageOfActivitiesRequestsTheGoodsOfTheMallAgainAfterAReconnection) {
  openGoodsOnPageOfActivities();
  EXPECT_TRUE(find(kBuyFirst)) << "the game has had the goods since the login";

  beginReconnection();
  EXPECT_FALSE(find(kBuyFirst)) << "the goods may be those of yesterday";
  endReconnection();
  EXPECT_TRUE(isRequestPending(message::ViewMall));
  receiveGoods(kGoods);
  EXPECT_TRUE(find(kBuyFirst));
}

// The server has no message for changed treasures, so its message about the ordinary goods counts for both.
TEST_F(MallTest, GameRequestsTheTreasuresAgainWhenTheOrdinaryGoodsHaveChanged) {
  Server server;
  connectTo(server);
  receive(kGoodsHaveChanged);
  run(0.1f);
  EXPECT_TRUE(receivesRequest(server, message::ViewTreasures));
}

// --- Replacements of the goods, and the treasures ---

TEST_F(MallTest, EachReplacementOfTheGoodsRaisesThePriceOfTheNext) {
  const char *firstPrice = "20", *secondPrice = "40";  // ingots
  tap(kReplaceGoods);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr(firstPrice));
  tap(kYesButton);
  EXPECT_TRUE(isWaitingForReply());
  receiveReplacement(kItemForIngots);
  allowNextTap();

  tap(kReplaceGoods);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr(secondPrice));
}

TEST_F(MallTest, TreasuresNeedVipLevelEight) {
  g_player.vipLevel = kVipLevelForTreasures - 1;
  tap(kTreasuresTab);
  EXPECT_TRUE(wasTipShown(texts::vipLevelTooLow));
}

TEST_F(MallTest, SecondReplacementOfTheTreasuresCosts100Ingots) {
  constexpr uint16_t kReplacementsToday = 1;
  g_player.vipLevel = kVipLevelForTreasures;
  tap(kTreasuresTab);
  receiveGoods({kHeroForIngots, kReducedSword}, message::ViewTreasures, kReplacementsToday);
  saveGalleryPicture("mall_treasures.png");
  allowNextTap();
  tap(kReplaceTreasures);
  EXPECT_THAT(text(kQuestion), testing::HasSubstr("100"));
}

// The mall opens with the tab that the player has seen last.
TEST_F(MallTest, MallDoesNotOpenWithTheTreasuresAfterTheVipLevelHasFallen) {
  g_player.vipLevel = kVipLevelForTreasures;
  tap(kTreasuresTab);
  g_player.vipLevel = kVipLevelForTreasures - 1;
  Game::OpenInterface(Page::Hub);
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find(kBuyAll)) << "this button belongs to the ordinary goods, which must be open";
  saveGalleryPicture("mall_goods.png");
}

// Sometimes the game invites a player to the treasures, whatever his VIP level is.
TEST_F(MallTest, InvitedPlayerSeesTheTreasuresWithoutTheVipLevel) {
  g_player.vipLevel = kVipLevelForTreasures - 1;
  Game::OpenInterface(Page::Hub);
  acceptInvitationToTreasures();
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find(kReplaceTreasures)) << "this button belongs to the treasures, which must be open";
}

// --- The money tree ---

TEST_F(MallTest, DoubleTapShakesTheMoneyTreeOnce) {
  constexpr float kPauseOfADoubleTap = 0.2f;
  tap(kMoneyTreeTab);
  const auto tapOnce = [shakeButton = pointOn(kShakeMoneyTree)] { tapImpatiently(shakeButton); };
  tapOnce();
  EXPECT_TRUE(isWaitingForReply());
  forgetRequest();  // as if the reply had arrived
  run(kPauseOfADoubleTap);
  tapOnce();
  EXPECT_FALSE(isWaitingForReply()) << "the game must ignore the second half of a double tap";
}

TEST_F(MallTest, MoneyTreeShowsTheShakesLeftTodayAndTheSilverThatTheNextOneBrings) {
  constexpr int kShakesAllowed = 14, kShakesDone = 3;
  const char *shakesLeft = "m_labelRD", *silverFromNextShake = "m_silver";
  g_player.vipLevel = 6;  // allows 14 shakes a day
  g_player.moneyTreeShakes = kShakesDone;
  tap(kMoneyTreeTab);
  EXPECT_EQ(text(shakesLeft), std::to_string(kShakesAllowed - kShakesDone));
  EXPECT_EQ(text(silverFromNextShake), std::to_string(kSilverPerShake));
  saveGalleryPicture("mall_tree.png");
}

// The first five shakes of a day cost 10 ingots each. The next ones cost more.
TEST_F(MallTest, PlayerCanDoAllRemainingShakesOfTheSamePriceTogether) {
  constexpr int kShakesDone = 3, kCheapShakesLeft = 5 - kShakesDone, kPrice = 10;
  const char* const shakeSeveralTimes = "m_BtnAll_s";
  g_player.vipLevel = 6;  // also allows the more expensive shakes
  g_player.moneyTreeShakes = kShakesDone;
  tap(kMoneyTreeTab);
  tap(shakeSeveralTimes);
  EXPECT_EQ(text(kQuestion), gameText(texts::askAboutShakes, kCheapShakesLeft, kCheapShakesLeft * kPrice,
                                      kCheapShakesLeft * kSilverPerShake));
}

// The server decides about the price, and the client's balance can be outdated.
TEST_F(MallTest, BalanceDoesNotBecomeNegativeAfterAShakeOfTheMoneyTree) {
  constexpr uint32_t kShakesToday = 1, kPrice = 10;
  g_player.ingots = kPrice - 1;
  receiveShake(kShakesToday, kPrice);
  EXPECT_EQ(g_player.ingots, 0u);
}

TEST_F(MallTest, VipLevelSixAllowsOnlyFourteenShakesADay) {
  constexpr uint32_t kAllowedShakes = 14;
  g_player.vipLevel = 6;
  tap(kMoneyTreeTab);
  receiveShake(kAllowedShakes);  // the last one
  allowNextTap();
  tap(kShakeMoneyTree);
  EXPECT_TRUE(wasTipShown(texts::noShakesLeft));
}

}  // namespace
}  // namespace Halvorn
