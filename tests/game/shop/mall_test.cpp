#include <algorithm>

#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

struct Offer {
  uint8_t type;
  uint16_t id, stock;
  uint8_t currency;
  uint32_t price;
  uint8_t discount = 0;
};

peer::Body goodsList(const std::vector<Offer>& offers) {
  peer::Body body;
  body.u8(static_cast<uint8_t>(offers.size()));
  uint16_t number = 0;
  for (const Offer& offer : offers) {
    body.u16(offer.id ? ++number : 0).u8(0).u8(offer.type).u16(offer.id).u16(0).u16(offer.stock);
    body.u8(offer.currency).u32(offer.price).u8(offer.discount);
  }
  return body;
}
peer::Body view(uint16_t refreshes, const std::vector<Offer>& offers) {
  return peer::Body().u16(refreshes).u8(0).raw(goodsList(offers).bytes());
}

// A rich player of level 60 in front of five goods: the second is sold out, the third place is empty.
class Mall : public HeroesTest {
 protected:
  const std::vector<Offer> kGoods = {
      {0, 502, 20, 1, 6000, 8}, {1, 103, 0, 1, 12000}, {0, 0, 0, 1, 0}, {3, 13, 1, 2, 880}, {2, 103, 1, 2, 200000}};

  void SetUp() override {
    HeroesTest::SetUp();
    goHome(60);
    receive(12, 10, view(0, kGoods));
    Game::OpenInterface(Page::Mall);
    skipPendingReplies();
  }
  // Whether the last tap has sent something.
  static bool asked() { return Data::g_Loading != 0; }
  static uint16_t stock(size_t place) { return Data::g_player.GetSJMBParam()[place].stock; }
};

TEST_F(Mall, ShowsAndSellsWhatThereIs) {
  saveGalleryPicture("mall_goods.png");
  EXPECT_FALSE(find("row0/m_pGoods1/m_pBtnBuy")) << "sold out";
  EXPECT_FALSE(find("row0/m_pGoods2/m_pBtnBuy")) << "nothing is there";
  EXPECT_FALSE(find("row1/m_pGoods2")) << "only five places";

  tap("row1/m_pGoods1/m_pBtnBuy");
  EXPECT_FALSE(asked()) << "too dear";
  tap("mBtnClose");
  tap("row0/m_pGoods0/m_pBtnBuy");
  EXPECT_TRUE(asked());
  const uint32_t before = Data::g_player.GetItemById(502) ? Data::g_player.GetItemById(502)->GetPileNum() : 0;
  receive(12, 13, peer::Body().u16(1).u16(0).u8(1).u16(502).u32(20).u64(900).u64(0).zeros(20));
  EXPECT_EQ(Data::g_player.GetItemById(502)->GetPileNum(), before + 20);
  skipPendingReplies();
  EXPECT_FALSE(find("row0/m_pGoods0/m_pBtnBuy"));

  receive(12, 13, peer::Body().u16(0xFFFF).u16(1).u8(4).u16(13).u32(1).u64(901).u64(902).zeros(20));
  EXPECT_EQ(stock(3) + stock(4), 0) << "everything is gone";
  EXPECT_TRUE(Data::g_player.GetHero(901));
}

TEST_F(Mall, SellsAllToWhoCanPayForWhatIsLeft) {
  for (const uint32_t missing : {0, 1}) {
    Data::g_player.silver = 6000 - missing;  // the dear one is sold out
    receive(12, 10, view(0, {{0, 502, 20, 1, 6000}, {1, 103, 0, 1, 12000}}));
    tap("m_BtnAll");
    EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("花费6000银两，"));
    tap("mBtnBuy");
    EXPECT_EQ(asked(), missing == 0);
    skipPendingReplies();
  }
}

TEST_F(Mall, SellsNothingThatHasChangedUnderTheFinger) {
  const engine::Point buy = find("row0/m_pGoods0/m_pBtnBuy")->toWorldSpace({5, 5});
  const auto buyWhile = [&](const std::vector<Offer>& offers) {
    engine::director().touches().began(0, buy);
    receive(12, 10, view(0, offers));
    engine::director().touches().ended(0, buy);
  };
  buyWhile({{0, 500, 1, 2, 900}});
  EXPECT_FALSE(asked());
  run(0.5f);
  buyWhile({{0, 500, 1, 2, 900}});
  EXPECT_TRUE(asked());
}

// Whoever taps again since yesterday's goods are gone doesn't mean those that come in between.
TEST_F(Mall, SellsNothingThatHasJustCome) {
  const engine::Point buy = find("row0/m_pGoods0/m_pBtnBuy")->toWorldSpace({5, 5});
  receive(12, 10, view(0, {}));
  run(1);
  tapAtOnce(buy);
  run(0.4f);
  receive(12, 10, view(0, {{0, 500, 1, 2, 900}}));
  run(0.1f);
  tapAtOnce(buy);
  EXPECT_FALSE(asked());
  run(1);
  tapAtOnce(buy);
  EXPECT_TRUE(asked());
}

TEST_F(Mall, SellsNothingThatHasComeWhileThePlayerWasAsked) {
  const std::vector<Offer> before = {{0, 502, 20, 1, 6000}}, after = {{0, 500, 1, 2, 900}};
  const std::function<void()> changes[] = {[&] { receive(12, 10, view(0, after)); }, [] { receive(12, 11); },
                                           [&] { receive(12, 10, view(0, before)); }};
  for (const char* button : {"m_BtnAll", "m_BtnRefresh"}) {
    for (const auto& change : changes) {
      SCOPED_TRACE(button + std::to_string(&change - changes));
      receive(12, 10, view(0, before));
      skipPendingReplies();
      tap(button);
      change();
      skipPendingReplies();
      tap("mBtnBuy");
      EXPECT_EQ(asked(), &change == std::end(changes) - 1) << "only what is still there";
      EXPECT_FALSE(find("mBtnBuy"));
    }
  }
}

// The servers lay out others as soon as they are asked, and know a ware by its place only.
TEST_F(Mall, SellsNothingOfYesterday) {
  Data::g_player.vipLevel = 8;
  for (const auto& [tab, answer] : {std::pair{"m_BtnHighShop", 26}, {"m_BtnDiJing", 10}}) {
    SCOPED_TRACE(tab);
    const auto goods = view(0, {{0, 500, 1, 2, 40}});
    tap(tab);
    receive(12, static_cast<uint8_t>(answer), goods);
    skipPendingReplies();
    receive(2, 80, peer::Body().u16(2).i32(10).u8(0));
    receive(2, 65, peer::Body().u8(21).zeros(21 * 5));  // tasks are counted from none again
    skipPendingReplies();
    EXPECT_FALSE(find("row0/m_pGoods0/m_pBtnBuy"));
    receive(12, static_cast<uint8_t>(answer), goods);
    EXPECT_TRUE(find("row0/m_pGoods0/m_pBtnBuy"));
  }
}

// Who has slept over midnight is told of no new day. The mall's goods lie in a tab of the events, too.
TEST_F(Mall, SellsNothingOfYesterdayToWhoComesBack) {
  const std::string buy = "row0/m_pGoods0/m_pBtnBuy";
  Game::OpenInterface(Page::Activities);
  skipPendingReplies();
  tap("m_pBtnDanchong");
  skipPendingReplies();
  EXPECT_TRUE(find(buy));
  GameNet::g_bReconnectBlag = true;
  receive(2, 8, peer::Body().zeros(2).u16(60).padTo(588));
  EXPECT_FALSE(find(buy));
  receive(2, 7);
  const auto asksForGoods = [](const Data::PendingRequest& request) {
    return request.mainId == 12 && request.subId == 10;
  };
  EXPECT_TRUE(std::ranges::any_of(Data::g_pendingRequests, asksForGoods));
  receive(12, 10, view(0, kGoods));
  EXPECT_TRUE(find(buy));
}

TEST_F(Mall, AsksForItsTreasuresBeforeSomebodyLooksAtThem) {
  Server server;
  connectTo(server);
  receive(12, 11);  // other goods lie there
  run(0.1f);
  std::string request;
  while (request != "12/26 " && !(request = server.request(1000)).empty()) {
  }
  EXPECT_EQ(request, "12/26 ");
}

TEST_F(Mall, SellsOnceToADoubleTap) {
  tap("m_BtnJinBi");
  run(0.5f);
  const engine::Point buy = find("m_BtnBuy")->toWorldSpace({20, 20});
  for (const bool isFirst : {true, false}) {
    engine::director().touches().began(0, buy);
    engine::director().touches().ended(0, buy);
    EXPECT_EQ(asked(), isFirst);
    Data::g_Loading = 0;  // the answer has come
    run(0.2f);
  }
}

TEST_F(Mall, CountsRefreshes) {
  tap("m_BtnRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("20"));
  tap("mBtnBuy");
  EXPECT_TRUE(asked());
  receive(12, 12, goodsList({{0, 500, 1, 1, 100}}));
  skipPendingReplies();
  tap("m_BtnRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("40")) << "the second one today";
}

TEST_F(Mall, ShakesTheTreeAsLongAsItPaysTheSame) {
  Data::g_player.vipLevel = 6;
  Data::g_player.moneyTreeShakes = 3;
  tap("m_BtnJinBi");
  EXPECT_EQ(text("m_labelRD"), "11");
  EXPECT_EQ(text("m_silver"), "170000");
  saveGalleryPicture("mall_tree.png");
  tap("m_BtnAll_s");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("340000")) << "two more of the first tier";
  tap("mBtnClose");
  Data::g_player.ingots = 5;
  receive(12, 1, peer::Body().u32(14).u32(1000).u32(10));
  EXPECT_EQ(Data::g_player.ingots, 0u);
  skipPendingReplies();
  tap("m_BtnBuy");
  EXPECT_TRUE(wasTipShown(508));
}

TEST_F(Mall, KeepsTreasuresForHighVipLevels) {
  tap("m_BtnHighShop");
  EXPECT_TRUE(wasTipShown(1230));
  Data::g_player.vipLevel = 8;
  tap("m_BtnHighShop");
  receive(12, 26, view(1, {{0, 750, 1, 2, 400}, {1, 105, 1, 2, 500, 7}, {3, 13, 1, 2, 880}}));
  saveGalleryPicture("mall_treasures.png");
  skipPendingReplies();
  tap("m_BtnHighRefresh");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("100")) << "the second one";
  tap("mBtnClose");

  Data::g_player.vipLevel = 7;
  Game::OpenInterface(Page::Hub);
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find("m_BtnAll")) << "back at the goods of the day";
  Game::OpenInterface(Page::Hub);
  g_ShoppingMallLayer->SwitchToHighShop();
  Game::OpenInterface(Page::Mall);
  EXPECT_TRUE(find("m_BtnHighRefresh")) << "a sweep has found them";
}

}  // namespace
}  // namespace Halvorn
