#include <cmath>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/UI/Arena/ChallengeShopLayer.h"
#include "Classes/UI/Arena/CrossRealmHumanShopLayer.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Arena/CrossRealmRankLayer.h"
#include "Classes/UI/Arena/CrossReportLayer.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "Classes/UI/Shop/ChongzhiGiftLayer.h"
#include "Classes/UI/Shop/FirstChargeGiftLayer.h"
#include "Classes/UI/Shop/GetPointHeroLayer.h"
#include "Classes/UI/Shop/ShoppingMallContentLayer.h"
#include "Classes/UI/Shop/VipInfoLayer.h"
#include "sdk/Platform.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"
#include "tests/support/HttpServer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;

namespace texts {
constexpr uint32_t noPurchasesLeft = 250, notEnoughIngots = 257, buyStamina = 264, rechargeArrived = 278,
                   onlyForVips = 381, orderFailed = 455, vipPrivileges = 687, ingotsEachDay = 814, cardDaysLeft = 816,
                   cardStillValid = 817, vipLevelTooLow = 1098, cardLastsForever = 1388, firstTimeTriple = 2043;
}

// A player who looks at the offers for recharges, which are purchases of ingots or cards for real money. A card gives
// him ingots every day: the month card and the week card for some days, and the supreme card for ever.
class RechargeTest : public HeroesTest {
 protected:
  // The offers in the order of the list. Packs of ingots come after the cards, the smallest one first.
  enum Offer { MonthCard, WeekCard, SupremeCard, SmallIngotPack, LargerIngotPack };
  static constexpr uint32_t kSmallIngotPackBit = 1 << 2;  // bit of SmallIngotPack in masks of offers

  void SetUp() override {
    HeroesTest::SetUp();
    openHub(kPlayerLevel);
  }
  static constexpr const char* kVipTitle = "m_pVipTitle";  // names the VIP level that the popup describes

  static void showOffers() {
    openRecharge();
    run(0.2f);
  }
  // Returns the name of a node in the offer's row.
  static std::string nodeOf(Offer offer, const char* name) {
    return formatText("row%d/%s", static_cast<int>(offer), name);
  }
  static std::string statusOf(Offer offer) { return text(nodeOf(offer, "m_PStatusDesc")); }
  static std::string descriptionOf(Offer offer) { return text(nodeOf(offer, "m_PItemDesc")); }
  static void buy(Offer offer) { tap(nodeOf(offer, "m_PBtnCharge")); }
  static const SShopRechargeBaseData& tableRowOf(Offer offer) {
    return *tables().shopRechargeData.GetShopRechargeDataByDisplayOrder(offer + 1);  // the table counts from 1
  }

  // Asks for stamina in the popup that sells it. The popup then names the price, or why the player can't buy stamina.
  static void askForStamina() {
    Screens::openSharedPopup(Screens::SharedPopup::StaminaBox);
    run(0.1f);
    tap(kAgree);
    run(0.1f);
  }
  static constexpr const char* kAgree = "left";

  // Simulates the server's message that a payment for SmallIngotPack has arrived.
  static void receiveRecharge() {
    constexpr uint8_t kHasRecharged = 0x10;
    receive(message::RechargeReceived, Body().u8(kHasRecharged).u32(kSmallIngotPackBit));
  }

  // Simulates a message about the event with tripled ingots. `boughtOffers` are the player's purchases in the event.
  static void receiveTripleEvent(bool isOpen, uint32_t boughtOffers = 0) {
    constexpr peer::MessageId kTripleEvent{2, 50};
    receive(kTripleEvent, Body().u8(isOpen).u32(boughtOffers));
  }
  static void beginTripleEvent() { receiveTripleEvent(true); }
  static void endTripleEvent() { receiveTripleEvent(false); }
  static void receiveSmallIngotPackDuringEvent() {
    receiveRecharge();
    receiveTripleEvent(true, kSmallIngotPackBit);
  }
};

TEST_F(RechargeTest, PopupShowsHowMuchIsMissingForTheNextVipLevel) {
  constexpr int kNeeded = 100, kPaid = 75;  // for VIP level 3
  const char *missingAmount = "m_pTips1", *progress = "total";
  g_player.vipLevel = 2;
  g_player.rechargeTotal = kPaid;
  showOffers();
  EXPECT_EQ(text(missingAmount), std::to_string(kNeeded - kPaid));
  EXPECT_EQ(text(progress), formatText("%d/%d", kPaid, kNeeded));
}

TEST_F(RechargeTest, CardCanBeBoughtAgainOnlyInItsLastThreeDays) {
  constexpr uint16_t kTooManyDaysLeft = 4, kFewEnoughDaysLeft = 3;
  g_player.vipCards = {kTooManyDaysLeft, kFewEnoughDaysLeft};  // month card and week card
  showOffers();
  saveGalleryPicture("recharge.png");
  EXPECT_EQ(statusOf(MonthCard), gameText(texts::cardDaysLeft, kTooManyDaysLeft));
  EXPECT_EQ(statusOf(WeekCard), GameString(texts::ingotsEachDay)) << "the popup must offer this card like a new one";
  buy(MonthCard);
  EXPECT_TRUE(wasTipShown(texts::cardStillValid));
}

TEST_F(RechargeTest, SupremeCardCanBeBoughtOnlyOnce) {
  g_player.supremeCard = 1;
  showOffers();
  buy(SupremeCard);
  EXPECT_TRUE(wasTipShown(texts::cardLastsForever));
}

TEST_F(RechargeTest, MonthCardAndWeekCardShowTheirOwnNamesAndDays) {
  constexpr uint16_t kDaysOfMonthCard = 20, kDaysOfWeekCard = 5;
  const char *nameOfMonthCard = "月卡", *nameOfWeekCard = "周卡";
  const auto shownNameOf = [](Offer offer) { return text(nodeOf(offer, "m_PItemName")); };
  receive(message::MonthCard, Body().u16(kDaysOfMonthCard).u16(kDaysOfWeekCard));  // has the days of both cards
  showOffers();
  EXPECT_EQ(shownNameOf(MonthCard), nameOfMonthCard);
  EXPECT_EQ(statusOf(MonthCard), gameText(texts::cardDaysLeft, kDaysOfMonthCard));
  EXPECT_EQ(shownNameOf(WeekCard), nameOfWeekCard);
  EXPECT_EQ(statusOf(WeekCard), gameText(texts::cardDaysLeft, kDaysOfWeekCard));
}

// A card shows on how many days the player can still claim its ingots.
TEST_F(RechargeTest, CardShowsOneDayLessOnceTodaysIngotsAreClaimed) {
  constexpr uint16_t kDaysOfMonthCard = 20, kDaysOfWeekCard = 5;
  constexpr uint16_t kClaimedToday = 0x100;  // flag
  receive(message::MonthCard, Body().u16(kClaimedToday | kDaysOfMonthCard).u16(kClaimedToday | kDaysOfWeekCard));
  showOffers();
  EXPECT_EQ(statusOf(MonthCard), gameText(texts::cardDaysLeft, kDaysOfMonthCard - 1));
  EXPECT_EQ(statusOf(WeekCard), gameText(texts::cardDaysLeft, kDaysOfWeekCard - 1));
}

// Some offers bring additional ingots, but only with their first purchase.
TEST_F(RechargeTest, BonusIsNoLongerAnnouncedAfterTheFirstPurchase) {
  const std::string announcementOfBonus = nodeOf(SmallIngotPack, "m_pFirstChargeFlag");
  g_player.rechargedOffers = kSmallIngotPackBit;
  showOffers();
  EXPECT_FALSE(find(announcementOfBonus)) << "the player has bought this offer before";
}

// The first purchase of an ingot pack usually brings a bonus, but three times the ingots during an event.
TEST_F(RechargeTest, DescriptionAnnouncesTheBonusOfTheFirstPurchase) {
  const std::string usualDescription = tableRowOf(SmallIngotPack).description;
  showOffers();
  EXPECT_EQ(descriptionOf(SmallIngotPack), usualDescription);
  beginTripleEvent();
  EXPECT_EQ(descriptionOf(SmallIngotPack), GameString(texts::firstTimeTriple));

  receiveSmallIngotPackDuringEvent();
  EXPECT_EQ(descriptionOf(SmallIngotPack), "") << "only the first purchase brings tripled ingots";
  endTripleEvent();
  EXPECT_EQ(descriptionOf(SmallIngotPack), "") << "only the first purchase brings the usual bonus";
}

// --- Payments ---

// Stands in for the publisher's SDK, which takes the payments, and records them.
class RecordingPublisher : public Platform::Bridge {
 public:
  bool has(const Platform::Method& method) override { return method.name == "payment"; }
  Platform::Value call(const Platform::Method&, const std::vector<Platform::Value>& values) override {
    constexpr size_t kPrice = 3, kOrder = 4;
    receivedPrices.push_back(std::get<float>(values[kPrice]));
    receivedOrders.push_back(std::get<std::string>(values[kOrder]));
    return 0;
  }
  std::vector<float> receivedPrices;
  std::vector<std::string> receivedOrders;
};

// A player who pays for an offer. Before each payment, the game requests an order from a web server.
class PaymentTest : public RechargeTest {
 protected:
  void SetUp() override {
    RechargeTest::SetUp();
    Config::URL_TRANSACTIONCODE = web_.url("/order");
    Platform::setBridge(publisher_);
  }
  void TearDown() override {
    currency_ = formerCurrency_;
    Config::URL_TRANSACTIONCODE = formerUrl_;
    Platform::setBridge(nullptr);
    RechargeTest::TearDown();
  }
  static void tapOffer() {
    openRecharge();
    run(0.1f);
    buy(kPaidOffer);
  }
  // Taps the offer, and waits until the publisher's SDK receives the payment.
  void pay() {
    const size_t paymentsBefore = publisher_->receivedPrices.size();
    tapOffer();
    EXPECT_TRUE(runUntil([&] { return publisher_->receivedPrices.size() > paymentsBefore; }));
    root()->ClosePopups();
  }

  struct Login {
    bool hasRechargeArrived;
  };
  // Simulates the player's values that the server sends at a login. They contain the sum of all his recharges.
  static void receiveLogin(const Login& login) {
    constexpr int32_t kPaid = 6;
    forgetTips();
    GameNet::_SSCPlayerData player{};
    player.level = kPlayerLevel;
    player.rechargeTotal = login.hasRechargeArrived ? kPaid : 0;
    receive(message::PlayerRecord, Body().raw(peer::bytesOf(player)));
    allowNextTap();
  }

  static constexpr Offer kPaidOffer = LargerIngotPack;
  static constexpr bool kYuan = false, kDollars = true;  // values of currency_
  static constexpr const char* kOrder = "order7";
  test::HttpServer web_{[](const auto&) { return test::HttpServer::Reply{.body = kOrder}; }};
  const std::shared_ptr<RecordingPublisher> publisher_ = std::make_shared<RecordingPublisher>();
  const std::string formerUrl_ = Config::URL_TRANSACTIONCODE;
  bool& currency_ = Config::UsDollarOrCNY;
  const bool formerCurrency_ = currency_;
};

TEST_F(PaymentTest, PublisherReceivesTheOrderAndThePriceInYuan) {
  currency_ = kYuan;
  pay();
  EXPECT_EQ(publisher_->receivedOrders[0], kOrder);
  EXPECT_EQ(publisher_->receivedPrices[0], static_cast<float>(tableRowOf(kPaidOffer).price));
}

TEST_F(PaymentTest, PublisherReceivesAPriceInDollarsWithoutItsCents) {
  currency_ = kDollars;
  pay();
  EXPECT_EQ(publisher_->receivedPrices[0], std::trunc(tableRowOf(kPaidOffer).dollarPrice));
}

// To pay, the player leaves the game. So he can miss the message that his recharge has arrived.
TEST_F(PaymentTest, LoginReportsARechargeThatArrivedInTheMeantime) {
  pay();
  receiveLogin({.hasRechargeArrived = false});
  EXPECT_FALSE(wasTipShown(texts::rechargeArrived));
  receiveLogin({.hasRechargeArrived = true});
  EXPECT_TRUE(wasTipShown(texts::rechargeArrived));
  receiveLogin({.hasRechargeArrived = true});
  EXPECT_FALSE(wasTipShown(texts::rechargeArrived)) << "the former login has reported this recharge";
}

TEST_F(PaymentTest, LoginDoesNotReportARechargeThatThePlayerHasSeenArriving) {
  pay();
  receiveRecharge();
  receiveLogin({.hasRechargeArrived = true});
  EXPECT_FALSE(wasTipShown(texts::rechargeArrived));
}

TEST_F(PaymentTest, OrdersNeedAnEncryptedConnection) {
  Config::URL_TRANSACTIONCODE = "http://halvorn.example/order";
  tapOffer();
  EXPECT_TRUE(wasTipShown(texts::orderFailed)) << "the address begins with http, not https";
}

// --- VIP levels, gifts and stamina ---

TEST_F(RechargeTest, VipPopupShowsTheNextLevelButDoesNotSellItsPackageYet) {
  const char *vipLevels = "m_pVipBtn", *buyPackage = "m_pBuyBtn";
  g_player.vipLevel = 2;
  showOffers();
  tap(vipLevels);
  run(0.2f);
  saveGalleryPicture("vip.png");
  EXPECT_THAT(text(kVipTitle), testing::HasSubstr("3")) << "level 3 is the next one";
  tap(buyPackage);
  EXPECT_TRUE(wasTipShown(texts::vipLevelTooLow));
}

TEST_F(RechargeTest, VipPopupOfTheHighestLevelLeadsOnlyToLowerOnes) {
  const char *missingAmount = "m_pTips1", *noteAboutHighestLevel = "highest";
  const char *showNextLevel = "m_BtnRight", *showPreviousLevel = "m_BtnLeft";
  g_player.vipLevel = static_cast<uint8_t>(MAX_VIP_CLASS);
  openPopup<CVipInfoLayer>();
  run(0.1f);
  EXPECT_EQ(text(kVipTitle), gameText(texts::vipPrivileges, MAX_VIP_CLASS));
  EXPECT_FALSE(find(missingAmount));
  EXPECT_TRUE(find(noteAboutHighestLevel));
  EXPECT_FALSE(find(showNextLevel));

  tap(showPreviousLevel);
  run(0.1f);
  EXPECT_EQ(text(kVipTitle), gameText(texts::vipPrivileges, MAX_VIP_CLASS - 1));
}

// Gifts for recharges. They have tabs on the page Page::Activities, which these tests show without the page.
class GiftTest : public RechargeTest {
 protected:
  static constexpr const char* kFirstRecharge = "layout/jl/JiangliShouchongLayer.layout";
  static constexpr const char* kFurtherRecharges = "layout/sc/ScChongzhiGiftLayer.layout";

  void TearDown() override {
    root()->popupNode()->removeAllChildren();
    RechargeTest::TearDown();
  }
  static void showTab(const char* layout) {
    const auto tab = engine::readLayout(layout);
    ASSERT_TRUE(tab);
    tab->setPosition(0, 98);
    root()->popupNode()->addChild(tab);
    run(0.1f);
  }
  // Simulates the server's reply after the player has claimed a gift, which consists of items of one kind.
  static void receiveGift(uint16_t itemId, uint64_t count) {
    constexpr uint8_t kFirstTier = 0, kRewards = 1, kItem = 0;
    constexpr uint64_t kUid = 900;
    receive(message::ClaimRechargeGift, Body().u8(kFirstTier).u8(kRewards).u8(kItem).u16(itemId).u64(kUid).u64(count));
  }
};

TEST_F(GiftTest, GiftForTheFirstRechargeCanBeClaimedAfterIt) {
  const char *rechargeButton = "m_pBtnRec", *claimGift = "m_pBtnGet";
  showTab(kFirstRecharge);
  EXPECT_TRUE(find(rechargeButton)) << "the player has never recharged";
  receiveRecharge();
  saveGalleryPicture("gift_first.png");
  EXPECT_TRUE(find(claimGift));
}

TEST_F(GiftTest, GiftsForFurtherRechargesReachTheBag) {
  constexpr uint16_t kItemId = 502, kCount = 30;
  const char* const claimGift = "m_btnJiangli";
  Data::GiftCount& giftsForFurtherRecharges = g_player.gifts[0];
  giftsForFurtherRecharges = {.taken = 2, .allowed = 3};  // the player can claim a third gift
  showTab(kFurtherRecharges);
  saveGalleryPicture("gift_recharge.png");
  tap(claimGift);
  EXPECT_TRUE(isWaitingForReply());

  receiveGift(kItemId, kCount);
  EXPECT_EQ(giftsForFurtherRecharges.taken, 3);
  EXPECT_EQ(g_player.GetItemById(kItemId)->GetPileNum(), kCount);
}

// At VIP level 3, the player can buy stamina five times a day. The first purchase costs ten ingots.
TEST_F(RechargeTest, PlayerLearnsWhyHeCannotBuyStamina) {
  struct Buyer {
    uint8_t vipLevel = 3, purchasesToday = 0;
    uint32_t ingots = 999;
  };
  const auto answerTo = [](const Buyer& buyer) {
    const char* const questionOrRefusal = "text";
    g_player.vipLevel = buyer.vipLevel;
    g_player.staminaPurchases = buyer.purchasesToday;
    g_player.ingots = buyer.ingots;
    askForStamina();
    const std::string answer = text(questionOrRefusal);
    root()->ClosePopups();
    return answer;
  };
  EXPECT_THAT(answerTo({}), testing::StartsWith(GameString(texts::buyStamina))) << "this player can buy stamina";
  EXPECT_THAT(answerTo({.vipLevel = 0}), testing::StartsWith(GameString(texts::onlyForVips)));
  EXPECT_THAT(answerTo({.purchasesToday = 5}), testing::StartsWith(GameString(texts::noPurchasesLeft)));
  EXPECT_THAT(answerTo({.ingots = 9}), testing::StartsWith(GameString(texts::notEnoughIngots)));
}

// The reply only has the number of purchases of arena energy, so the game counts those of stamina itself.
TEST_F(RechargeTest, PurchaseOfStaminaCountsWhenTheServerReplies) {
  constexpr uint32_t kEnergyPurchases = 7;
  g_player.vipLevel = 3;  // allows purchases of stamina
  askForStamina();
  saveGalleryPicture("stamina.png");
  tap(kAgree);
  EXPECT_EQ(g_player.staminaPurchases, 0);
  receive(message::BuyStaminaOrArenaEnergy, Body().u32(kEnergyPurchases));
  EXPECT_EQ(g_player.staminaPurchases, 1);
  EXPECT_EQ(g_player.energyPurchases, kEnergyPurchases);
}

// An open popup takes all taps. A popup that isn't removed completely would still do so after it has closed.
TEST_F(RechargeTest, PagesCanBeChangedAfterAnyPopupOfShopOrArenaIsClosed) {
  struct Screen {
    const char* label;
    std::function<void()> open;
    const char* closeButton = "btnClose";
  };
  static constexpr bool kCanDrawAgain = true;
  const Screen screens[] = {
      {"recharge", openRecharge},
      {"VIP levels", [] { openPopup<CVipInfoLayer>(); }},
      {"stamina", [] { Screens::openSharedPopup(Screens::SharedPopup::StaminaBox); }},
      {"offer of the mall", [] { openPopup<CShoppingMallContentLayer>(); }},
      {"recruited heroes", [] { openPopup<CGetPointHeroLayer>(kCanDrawAgain); }, "m_pBtnOk"},
      {"shop of the arena", [] { openPopup<CChallengeShopLayer>(); }},
      {"ranking of the season", [] { openPopup<CCrossRealmRankLayer>(); }},
      {"reports of the season", [] { openPopup<CCrossReportLayer>(); }},
      {"shop of the season", [] { openPopup<CCrossRealmHumanShopLayer>(); }},
      {"season", [] { CCrossRealmLayer::open(); }, "m_pBtnHome"},
  };
  const auto logInAgain = [] {
    root()->ReleaseGameInterface();
    openHub(kPlayerLevel);
  };
  const char* const bagTab = "m_pBtnBaoguo";
  for (const Screen& screen : screens) {
    const std::pair<const char*, std::function<void()>> waysToClose[] = {
        {"its button", [&] { tap(screen.closeButton); }},
        {"ClosePopups", [] { root()->ClosePopups(); }},
        {"a new login", logInAgain}};
    for (const auto& [way, close] : waysToClose) {
      SCOPED_TRACE(std::string(screen.label) + ", closed by " + way);
      screen.open();
      allowNextTap();
      close();
      run(0.1f);
      tap(bagTab);
      EXPECT_EQ(shownPage(), Page::Bag) << "the closed popup must not take the tap";
      openHub(kPlayerLevel);
    }
  }
}

}  // namespace
}  // namespace Halvorn
