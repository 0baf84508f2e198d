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
#include "tests/game/battle/BattleReplies.h"
#include "tests/game/heroes/HeroesTest.h"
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

// Sub ids of messages with main id 2.
enum OfferMessage : uint8_t { StaminaPurchase = 22, CardDays = 40, TripleEvent = 50 };
// Sub ids of messages with main id 12.
enum RechargeMessage : uint8_t { RechargeGift = 5, PaidRecharge = 8 };

class RechargeTest : public HeroesTest {
 protected:
  static constexpr uint16_t kClaimedToday = 0x100;  // flag of the month card and the week card
  // The cheapest ingots: their row in the list, and their bit in masks of offers.
  static constexpr const char* kFirstIngots = "row3";
  static constexpr uint32_t kFirstIngotsBit = 1 << 2;

  void SetUp() override {
    HeroesTest::SetUp();
    goHome(40);
  }
  static void showOffers() {
    openRecharge();
    run(0.2f);
  }
  // Sends the message that a recharge is paid. `offers` has a bit for each offer that the player has ever bought.
  static void receiveRecharge(uint32_t offers) {
    constexpr uint8_t kHasRecharged = 0x10;
    receive(12, PaidRecharge, Body().u8(kHasRecharged).u32(offers));
  }
};

TEST_F(RechargeTest, PopupShowsOffersAndTheWayToTheNextVipLevel) {
  constexpr int kNextVipLevelTotal = 100, kTotal = 75;
  g_player.vipLevel = 2;
  g_player.rechargeTotal = kTotal;
  g_player.vipCards = {kClaimedToday | 9, 3};  // days of month and week card
  g_player.rechargedOffers = kFirstIngotsBit;
  showOffers();
  saveGalleryPicture("recharge.png");
  EXPECT_EQ(text("m_pTips1"), std::to_string(kNextVipLevelTotal - kTotal));
  EXPECT_EQ(text("total"), "75/100");
  EXPECT_EQ(text("row0/m_PStatusDesc"), gameText(texts::cardDaysLeft, 8)) << "today's ingots are claimed";
  EXPECT_EQ(text("row1/m_PStatusDesc"), GameString(texts::ingotsEachDay)) << "this card can be bought again";
  EXPECT_FALSE(find(kFirstIngots + std::string("/m_pFirstChargeFlag"))) << "the player has bought this offer before";
  tap("row0/m_PBtnCharge");
  EXPECT_TRUE(wasTipShown(texts::cardStillValid));
  g_player.supremacyCard = 1;
  tap("row2/m_PBtnCharge");
  EXPECT_TRUE(wasTipShown(texts::cardLastsForever));

  tap("m_pVipBtn");
  run(0.2f);
  saveGalleryPicture("vip.png");
  EXPECT_THAT(text("m_pVipTitle"), testing::HasSubstr("3")) << "the next VIP level";
  tap("m_pBuyBtn");
  EXPECT_TRUE(wasTipShown(texts::vipLevelTooLow));
}

// The message contains the month card first, but its offer has a higher id than that of the week card.
TEST_F(RechargeTest, MonthCardAndWeekCardShowTheirOwnDays) {
  constexpr int kDays = 5;
  receive(2, CardDays, Body().u16(kDays).u16(kClaimedToday | kDays));
  showOffers();
  EXPECT_EQ(text("row0/m_PItemName"), "月卡");
  EXPECT_EQ(text("row0/m_PStatusDesc"), gameText(texts::cardDaysLeft, kDays));
  EXPECT_EQ(text("row1/m_PItemName"), "周卡");
  EXPECT_EQ(text("row1/m_PStatusDesc"), gameText(texts::cardDaysLeft, kDays - 1)) << "today's ingots are claimed";
}

TEST_F(RechargeTest, OffersDescribeTheExtraIngotsOfTheFirstPurchase) {
  constexpr int kPlaceOfFirstIngots = 4;  // in the list, from 1
  const auto* offer = tables().shopRechargeData.GetShopRechargeDataByDisplayOrder(kPlaceOfFirstIngots);
  const auto description = [] { return text(kFirstIngots + std::string("/m_PItemDesc")); };
  // In this event, the first purchase of each offer brings three times the ingots. `usedOffers` is a mask.
  const auto receiveTripleEvent = [](bool isOpen, uint32_t usedOffers) {
    receive(2, TripleEvent, Body().u8(isOpen).u32(usedOffers));
  };
  showOffers();
  EXPECT_EQ(description(), offer->description);
  receiveTripleEvent(true, 0);
  EXPECT_EQ(description(), GameString(texts::firstTimeTriple));
  receiveRecharge(kFirstIngotsBit);
  receiveTripleEvent(true, kFirstIngotsBit);
  EXPECT_EQ(description(), "") << "the player has used the event for this offer";
  receiveTripleEvent(false, 0);
  EXPECT_EQ(description(), "") << "it is no longer the player's first purchase of this offer";
}

// --- Payments ---

// The publisher's SDK, which takes the payments. It only records them.
class PaymentRecorder : public Platform::Bridge {
 public:
  bool has(const Platform::Method& method) override { return method.name == "payment"; }
  Platform::Value call(const Platform::Method&, const std::vector<Platform::Value>& values) override {
    constexpr size_t kPrice = 3, kOrder = 4;
    prices.push_back(std::get<float>(values[kPrice]));
    orders.push_back(std::get<std::string>(values[kOrder]));
    return 0;
  }
  std::vector<float> prices;
  std::vector<std::string> orders;
};

class PaymentTest : public RechargeTest {
 protected:
  static constexpr int kPlaceOfOffer = 5;  // in the list, from 1

  void SetUp() override {
    RechargeTest::SetUp();
    Config::URL_TRANSACTIONCODE = web_.url("/order");
    Platform::setBridge(payments_);
  }
  void TearDown() override {
    Config::UsDollarOrCNY = wereDollars_;
    Config::URL_TRANSACTIONCODE = formerUrl_;
    Platform::setBridge(nullptr);
    RechargeTest::TearDown();
  }
  static void tapOffer() {
    openRecharge();
    run(0.1f);
    tap("row4/m_PBtnCharge");
  }
  // Taps the offer, and waits until the publisher's SDK receives the payment.
  void pay() {
    const size_t paymentsBefore = payments_->prices.size();
    tapOffer();
    EXPECT_TRUE(runUntil([&] { return payments_->prices.size() > paymentsBefore; }));
    root()->ClosePopups();
  }

  test::HttpServer web_{[](const auto&) { return test::HttpServer::Reply{.body = "order7"}; }};
  const std::shared_ptr<PaymentRecorder> payments_ = std::make_shared<PaymentRecorder>();
  const std::string formerUrl_ = Config::URL_TRANSACTIONCODE;
  const bool wereDollars_ = Config::UsDollarOrCNY;
};

TEST_F(PaymentTest, PublisherReceivesThePriceInTheShownCurrency) {
  const auto* offer = tables().shopRechargeData.GetShopRechargeDataByDisplayOrder(kPlaceOfOffer);
  for (const bool inDollars : {false, true}) {
    Config::UsDollarOrCNY = inDollars;
    pay();
  }
  EXPECT_THAT(payments_->prices,
              testing::ElementsAre(static_cast<float>(offer->price), std::trunc(offer->dollarPrice)));
  EXPECT_EQ(payments_->orders[0], "order7");
}

// To pay, the player leaves the game. So he can miss the message that his recharge has arrived.
TEST_F(PaymentTest, LoginReportsARechargeThatArrivedInTheMeantime) {
  const auto isReportedByLogin = [](int32_t rechargeTotal) {
    run(6);  // the last tip disappears
    GameNet::_SSCPlayerData player{};
    player.level = 40;
    player.rechargeTotal = rechargeTotal;
    receive(2, PlayerReply::Player, Body().raw(peer::bytesOf(player)));
    skipPendingReplies();
    return wasTipShown(texts::rechargeArrived);
  };
  pay();
  EXPECT_FALSE(isReportedByLogin(0));
  EXPECT_TRUE(isReportedByLogin(6));
  EXPECT_FALSE(isReportedByLogin(6)) << "each recharge is reported once";
  pay();
  receiveRecharge(0);
  EXPECT_FALSE(isReportedByLogin(12)) << "the player has seen the tip when the recharge arrived";
}

TEST_F(PaymentTest, OrdersNeedAnEncryptedConnection) {
  Config::URL_TRANSACTIONCODE = "http://halvorn.example/order";
  tapOffer();
  EXPECT_TRUE(wasTipShown(texts::orderFailed));
  root()->ClosePopups();
}

// --- VIP levels, gifts and stamina ---

TEST_F(RechargeTest, HighestVipLevelHasNoNextOne) {
  g_player.vipLevel = static_cast<uint8_t>(MAX_VIP_CLASS);
  g_player.rechargeTotal = 100000;
  openPopup<CVipInfoLayer>();
  run(0.1f);
  EXPECT_EQ(text("m_pVipTitle"), gameText(texts::vipPrivileges, MAX_VIP_CLASS));
  EXPECT_FALSE(find("m_pTips1"));
  EXPECT_TRUE(find("highest"));
  EXPECT_FALSE(find("m_BtnRight"));
  tap("m_BtnLeft");
  run(0.1f);
  EXPECT_EQ(text("m_pVipTitle"), gameText(texts::vipPrivileges, MAX_VIP_CLASS - 1));
}

TEST_F(RechargeTest, GiftsCanBeClaimedAfterARecharge) {
  const auto showTab = [](const char* layout) {
    const auto tab = engine::readLayout(layout);
    ASSERT_TRUE(tab);
    tab->setPosition(0, 98);
    root()->popupNode()->addChild(tab);
    run(0.1f);
  };
  showTab("layout/jl/JiangliShouchongLayer.layout");
  EXPECT_TRUE(find("m_pBtnRec"));
  receiveRecharge(kFirstIngotsBit);
  saveGalleryPicture("gift_first.png");
  EXPECT_TRUE(find("m_pBtnGet"));
  root()->popupNode()->removeAllChildren();

  g_player.gifts[0] = {.taken = 2, .allowed = 3};
  showTab("layout/sc/ScChongzhiGiftLayer.layout");
  saveGalleryPicture("gift_recharge.png");
  tap("m_btnJiangli");
  EXPECT_TRUE(isWaitingForReply());
  constexpr uint8_t kTier = 0, kRewards = 1, kItem = 0;
  constexpr uint16_t kItemId = 502;
  constexpr uint64_t kUid = 900, kCount = 30;
  receive(12, RechargeGift, Body().u8(kTier).u8(kRewards).u8(kItem).u16(kItemId).u64(kUid).u64(kCount));
  EXPECT_EQ(g_player.gifts[0].taken, 3);
  EXPECT_EQ(g_player.GetItemById(kItemId)->GetPileNum(), kCount);
  root()->popupNode()->removeAllChildren();
}

TEST_F(RechargeTest, StaminaNeedsVipLevelIngotsAndAPurchaseLeftToday) {
  struct Case {
    uint8_t vipLevel, purchases;
    uint32_t ingots, textId;
  };
  const auto tryToBuy = [](const Case& c) {
    SCOPED_TRACE(GameString(c.textId));
    g_player.vipLevel = c.vipLevel;
    g_player.staminaPurchases = c.purchases;
    g_player.ingots = c.ingots;
    Screens::openSharedPopup(Screens::SharedPopup::StaminaBox);
    run(0.1f);
    tap("left");
    run(0.1f);
    EXPECT_THAT(text("text"), testing::StartsWith(GameString(c.textId)));
  };
  for (const Case& c :
       {Case{0, 0, 999, texts::onlyForVips}, {3, 5, 999, texts::noPurchasesLeft}, {3, 0, 5, texts::notEnoughIngots}}) {
    tryToBuy(c);
    tap("right");  // closes the popup
  }
  tryToBuy({3, 0, 999, texts::buyStamina});
  saveGalleryPicture("stamina.png");
  tap("left");
  EXPECT_EQ(g_player.staminaPurchases, 0) << "the purchase counts only after the reply";
  constexpr uint32_t kEnergyPurchases = 7;  // the reply also contains this number
  receive(2, StaminaPurchase, Body().u32(kEnergyPurchases));
  EXPECT_EQ(g_player.staminaPurchases, 1);
  EXPECT_EQ(g_player.energyPurchases, kEnergyPurchases);
}

TEST_F(RechargeTest, PagesCanBeChangedAfterAnyPopupOfShopOrArenaIsClosed) {
  struct Screen {
    const char* label;
    std::function<void()> open;
    const char* closeButton = "btnClose";
  };
  const Screen screens[] = {
      {"recharge", openRecharge},
      {"VIP levels", [] { openPopup<CVipInfoLayer>(); }},
      {"stamina", [] { Screens::openSharedPopup(Screens::SharedPopup::StaminaBox); }},
      {"offer of the mall", [] { openPopup<CShoppingMallContentLayer>(); }},
      {"recruited heroes", [] { openPopup<CGetPointHeroLayer>(true); }, "m_pBtnOk"},
      {"shop of the arena", [] { openPopup<CChallengeShopLayer>(); }},
      {"ranking of the season", [] { openPopup<CCrossRealmRankLayer>(); }},
      {"reports of the season", [] { openPopup<CCrossReportLayer>(); }},
      {"shop of the season", [] { openPopup<CCrossRealmHumanShopLayer>(); }},
      {"season", [] { CCrossRealmLayer::open(); }, "m_pBtnHome"},
  };
  const auto logInAgain = [] {
    root()->ReleaseGameInterface();
    goHome(40);
  };
  for (const Screen& screen : screens) {
    const std::pair<const char*, std::function<void()>> waysToClose[] = {
        {"its button", [&] { tap(screen.closeButton); }},
        {"ClosePopups", [] { root()->ClosePopups(); }},
        {"a new login", logInAgain}};
    for (const auto& [way, close] : waysToClose) {
      SCOPED_TRACE(std::string(screen.label) + ", closed by " + way);
      screen.open();
      skipPendingReplies();
      close();
      run(0.1f);
      tap("m_pBtnBaoguo");
      EXPECT_EQ(shownPage(), Page::Bag);
      goHome(40);
    }
  }
}

}  // namespace
}  // namespace Halvorn
