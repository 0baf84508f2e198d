#include <cmath>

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
#include "tests/support/HttpServer.h"

namespace Halvorn {
namespace {

class Recharge : public HeroesTest {
 protected:
  void SetUp() override {
    HeroesTest::SetUp();
    goHome(40);
  }
};

TEST_F(Recharge, ShowsOffersAndTheWayToTheNextVipLevel) {
  Data::g_player.vipLevel = 2;
  Data::g_player.rechargeTotal = 75;
  Data::g_player.vipCards = {0x0109, 3};
  Data::g_player.rechargedOffers = 1 << 2;
  openRecharge();
  run(0.2f);
  saveGalleryPicture("recharge.png");
  EXPECT_EQ(text("m_pTips1"), "25");
  EXPECT_EQ(text("total"), "75/100");
  EXPECT_EQ(text("row0/m_PStatusDesc"), gameText(816, 8)) << "today's share is taken";
  EXPECT_EQ(text("row1/m_PStatusDesc"), GameString(814));
  EXPECT_FALSE(find("row3/m_pFirstChargeFlag")) << "that one was bought before";
  tap("row0/m_PBtnCharge");
  EXPECT_TRUE(wasTipShown(817));
  Data::g_player.supremacyCard = 1;
  tap("row2/m_PBtnCharge");
  EXPECT_TRUE(wasTipShown(1388)) << "it lasts for good";

  tap("m_pVipBtn");
  run(0.2f);
  saveGalleryPicture("vip.png");
  EXPECT_THAT(text("m_pVipTitle"), testing::HasSubstr("3"));
  tap("m_pBuyBtn");
  EXPECT_TRUE(wasTipShown(1098));
}

// The month card comes first on the wire, and is the second offer.
TEST_F(Recharge, TellsTheDayCardsApart) {
  receive(2, 40, peer::Body().raw(std::string("\x05\x00\x05\x01", 4)));
  const auto& offers = tables().shopRechargeData;
  openRecharge();
  run(0.2f);
  for (int order = 1; order <= 2; ++order) {
    const auto* offer = offers.GetShopRechargeDataByDisplayOrder(order);
    const std::string row = "row" + std::to_string(order - 1);
    EXPECT_EQ(text(row + "/m_PStatusDesc"), gameText(816, offer->id == 2 ? 5 : 4));
    EXPECT_EQ(text(row + "/m_PItemName"), offer->id == 2 ? "月卡" : "周卡");
  }
}

TEST_F(Recharge, TellsWhatIsPaidOnTop) {
  const int order = 4;  // 60 ingots
  const auto* offer = tables().shopRechargeData.GetShopRechargeDataByDisplayOrder(order);
  const auto description = [] { return text("row3/m_PItemDesc"); };
  openRecharge();
  run(0.2f);
  EXPECT_EQ(description(), offer->description);
  receive(2, 50, peer::Body().u8(1).i32(0));
  EXPECT_EQ(description(), GameString(2043));
  receive(12, 8, peer::Body().u8(0x10).u32(1u << (offer->id - 1)));
  receive(2, 50, peer::Body().u8(1).i32(1 << (offer->id - 1)));
  EXPECT_EQ(description(), "") << "once";
  receive(2, 50, peer::Body().u8(0).i32(0));
  EXPECT_EQ(description(), "") << "nor any other first time";
}

// The publisher's SDK.
class Till : public Platform::Bridge {
 public:
  bool has(const Platform::Method& method) override { return method.name == "payment"; }
  Platform::Value call(const Platform::Method&, const std::vector<Platform::Value>& values) override {
    prices.push_back(std::get<float>(values[3]));
    orders.push_back(std::get<std::string>(values[4]));
    return 0;
  }
  std::vector<float> prices;
  std::vector<std::string> orders;
};

TEST_F(Recharge, ThePublisherHearsThePriceThatTheButtonNames) {
  test::HttpServer web([](const auto&) { return test::HttpServer::Reply{.body = "order7"}; });
  const std::string url = std::exchange(Config::URL_TRANSACTIONCODE, web.url("/order"));
  const auto till = std::make_shared<Till>();
  Platform::setBridge(till);
  const auto* offer = tables().shopRechargeData.GetShopRechargeDataByDisplayOrder(5);
  const bool wereDollars = Config::UsDollarOrCNY;
  const auto pay = [&] {
    const size_t before = till->prices.size();
    openRecharge();
    run(0.1f);
    tap("row4/m_PBtnCharge");
    EXPECT_TRUE(runUntil([&] { return till->prices.size() > before; }));
    root()->ClosePopups();
  };
  for (const bool inDollars : {false, true}) {
    Config::UsDollarOrCNY = inDollars;
    pay();
  }
  EXPECT_THAT(till->prices, testing::ElementsAre(static_cast<float>(offer->price), std::trunc(offer->dollarPrice)));
  EXPECT_EQ(till->orders[0], "order7");

  const auto isToldByLogin = [](int32_t recharged) {
    run(6);  // until the tip before has gone
    GameNet::_SSCPlayerData record{};
    record.level = 40;
    record.rechargeTotal = recharged;
    receive(2, 8, peer::Body().raw({reinterpret_cast<const char*>(&record), sizeof record}));
    skipPendingReplies();
    return wasTipShown(278);
  };
  EXPECT_FALSE(isToldByLogin(0));
  EXPECT_TRUE(isToldByLogin(6)) << "nobody was there when it came";
  EXPECT_FALSE(isToldByLogin(6));
  pay();
  receive(12, 8, peer::Body().u8(0x10).u32(0));
  EXPECT_FALSE(isToldByLogin(12)) << "he has read it";

  // On an open line anybody could answer.
  Config::URL_TRANSACTIONCODE = "http://halvorn.example/order";
  openRecharge();
  run(0.1f);
  tap("row4/m_PBtnCharge");
  EXPECT_TRUE(wasTipShown(455));
  root()->ClosePopups();
  Config::UsDollarOrCNY = wereDollars;
  Config::URL_TRANSACTIONCODE = url;
  Platform::setBridge(nullptr);
}

TEST_F(Recharge, KnowsTheHighestVipLevelAndLevelsWithoutAGift) {
  Data::g_player.vipLevel = static_cast<uint8_t>(MAX_VIP_CLASS);
  Data::g_player.rechargeTotal = 100000;
  openPopup<CVipInfoLayer>();
  run(0.1f);
  EXPECT_EQ(text("m_pVipTitle"), gameText(687, MAX_VIP_CLASS));
  EXPECT_FALSE(find("m_pTips1"));
  EXPECT_TRUE(find("highest"));
  EXPECT_FALSE(find("m_BtnRight"));
  tap("m_BtnLeft");
  run(0.1f);
  EXPECT_EQ(text("m_pVipTitle"), gameText(687, MAX_VIP_CLASS - 1));
}

TEST_F(Recharge, GiftsWaitForARecharge) {
  const auto show = [](const char* layout) {
    const auto tab = engine::readLayout(layout);
    ASSERT_TRUE(tab);
    tab->setPosition(0, 98);
    root()->popupNode()->addChild(tab);
    run(0.1f);
  };
  show("layout/jl/JiangliShouchongLayer.layout");
  EXPECT_TRUE(find("m_pBtnRec"));
  receive(12, 8, peer::Body().u8(0x10).u32(4));
  saveGalleryPicture("gift_first.png");
  EXPECT_TRUE(find("m_pBtnGet"));
  root()->popupNode()->removeAllChildren();

  Data::g_player.gifts[0] = {.taken = 2, .allowed = 3};
  show("layout/sc/ScChongzhiGiftLayer.layout");
  saveGalleryPicture("gift_recharge.png");
  tap("m_btnJiangli");
  EXPECT_NE(Data::g_Loading, 0) << "asked";
  receive(12, 5, peer::Body().u8(0).u8(1).u8(0).u16(502).u64(900).u64(30));
  EXPECT_EQ(Data::g_player.gifts[0].taken, 3);
  EXPECT_EQ(Data::g_player.GetItemById(502)->GetPileNum(), 30u);
  root()->popupNode()->removeAllChildren();
}

TEST_F(Recharge, OffersStaminaByVipLevel) {
  struct Case {
    uint8_t vip, bought;
    uint32_t ingots, text;
  };
  for (const Case& c : {Case{0, 0, 999, 381}, {3, 5, 999, 250}, {3, 0, 5, 257}, {3, 0, 999, 264}}) {
    Data::g_player.vipLevel = c.vip;
    Data::g_player.staminaPurchases = c.bought;
    Data::g_player.ingots = c.ingots;
    Screens::openSharedPopup(Screens::SharedPopup::StaminaBox);
    run(0.1f);
    tap("left");
    run(0.1f);
    EXPECT_THAT(text("text"), testing::StartsWith(GameString(c.text)));
    if (c.text != 264) tap("right");
  }
  saveGalleryPicture("stamina.png");
  tap("left");
  EXPECT_EQ(Data::g_player.staminaPurchases, 0) << "not before the answer";
  receive(2, 22, peer::Body().u32(7));
  EXPECT_EQ(Data::g_player.staminaPurchases, 1);
  EXPECT_EQ(Data::g_player.energyPurchases, 7);
}

// However a screen of the shops or the arena is left, nothing that it had locked stays so.
TEST_F(Recharge, LeavesTheTabsAnswering) {
  struct Case {
    std::function<void()> open;
    const char* close = "btnClose";
  };
  const Case cases[] = {
      {openRecharge},
      {[] { openPopup<CVipInfoLayer>(); }},
      {[] { Screens::openSharedPopup(Screens::SharedPopup::StaminaBox); }},
      {[] { openPopup<CShoppingMallContentLayer>(); }},
      {[] { openPopup<CGetPointHeroLayer>(true); }, "m_pBtnOk"},
      {[] { openPopup<CChallengeShopLayer>(); }},
      {[] { openPopup<CCrossRealmRankLayer>(); }},
      {[] { openPopup<CCrossReportLayer>(); }},
      {[] { openPopup<CCrossRealmHumanShopLayer>(); }},
      {[] { CCrossRealmLayer::open(); }, "m_pBtnHome"},
  };
  const auto logInAnew = [] {
    root()->ReleaseGameInterface();
    goHome(40);
  };
  for (const Case& screen : cases) {
    const std::function<void()> ways[] = {[&] { tap(screen.close); }, [] { root()->ClosePopups(); }, logInAnew};
    for (const auto& leave : ways) {
      SCOPED_TRACE(std::to_string(&screen - cases) + ", way " + std::to_string(&leave - ways));
      screen.open();
      skipPendingReplies();
      leave();
      run(0.1f);
      tap("m_pBtnBaoguo");
      EXPECT_EQ(shownPage(), Page::Bag);
      goHome(40);
    }
  }
}

}  // namespace
}  // namespace Halvorn
