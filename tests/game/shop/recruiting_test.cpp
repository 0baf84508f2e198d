#include "Classes/UI/Shop/Recruiting.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/UI/Shop/GetPointHeroLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

class Recruiting : public HeroesTest {
 protected:
  void SetUp() override {
    HeroesTest::SetUp();
    goHome(40);
    Data::g_player.silverDrawsLeft = 1;
  }
  static void heroesCome(uint16_t count, uint64_t uid) {
    peer::Body body;
    body.u16(0).u16(0).u16(0).u16(count);
    for (uint16_t i = 0; i < count; ++i) {
      body.u16(10 + i % 6).u32(1).u8(3).u64(uid + i).u64(0);
    }
    receive(2, 16, body.u16(0).u16(0));
    receive(12, 2);
  }
};

TEST_F(Recruiting, CountsDrawsAndBeginsTheWaitAnew) {
  Game::OpenInterface(Page::Recruitment);
  saveGalleryPicture("recruiting.png");
  tap("gold");
  EXPECT_EQ(shownPage(), Page::IngotDraw);
  Data::g_player.ingots = 0;
  tap("m_pBtnTen");
  EXPECT_TRUE(wasTipShown(534));
  tap("m_pBtnOne");
  EXPECT_NE(Data::g_Loading, 0) << "the first one is free";
  heroesCome(1, 900);
  run(0.5f);
  saveGalleryPicture("recruiting_one.png");
  skipPendingReplies();
  EXPECT_EQ(text("m_pYuanbaoNum"), "280");
  tap("m_pBtnContinue");
  EXPECT_EQ(Data::g_Loading, 0) << "this one has a price";
  Data::g_player.ingots = 280;
  for (const bool pays : {false, true}) {
    Data::g_shop.GoldPointCoolTime = 1;
    tap("m_pBtnContinue");
    if (pays) Data::g_player.ingots = 0;  // the money comes first
    heroesCome(1, pays ? 920 : 930);
    run(0.5f);
    skipPendingReplies();
    EXPECT_EQ(Data::g_shop.GoldPointCoolTime <= 1, pays) << "whoever pays waits no longer for the free one";
  }
  Data::g_shop.GoldPointCoolTime = 0;
  root()->updateScreens();
  run(0.1f);
  EXPECT_FALSE(find("m_pYuanbaoIcon")) << "the next one is free";
  tap("m_pBtnOk");
  EXPECT_EQ(text("m_pSpendGoldTen"), "2016") << "the first ten are still cheaper";
  saveGalleryPicture("recruiting_gold.png");

  tap("btnBack");
  tap("silver");
  saveGalleryPicture("recruiting_silver.png");
  tap("m_pBtnOne");
  heroesCome(1, 910);
  skipPendingReplies();
  EXPECT_FALSE(find("m_pBtnContinue"));
  EXPECT_EQ(Data::g_player.silverDrawsLeft, 0);
  const engine::Node& close = *find("m_pBtnOk");
  const float width = close.size().width, middle = close.size().height / 2;
  const engine::Point edges[] = {close.toWorldSpace({1, middle}), close.toWorldSpace({width - 1, middle})};
  tap("m_pBtnOk");
  tap("m_pBtnOne");
  EXPECT_TRUE(wasTipShown(536));

  Data::g_player.ingots = 280;
  for (const engine::Point& edge : edges) {
    root()->ClosePopups();
    openPopup<CGetPointHeroLayer>(true);
    run(1);
    tap(edge);
    EXPECT_EQ(Data::g_Loading, 0) << "nobody pays who closes it where he always does";
  }
}

TEST_F(Recruiting, ShowsTenAtOnce) {
  Game::OpenInterface(Page::IngotDraw);
  tap("m_pBtnTen");
  heroesCome(10, 900);
  run(2);
  saveGalleryPicture("recruiting_ten.png");
  skipPendingReplies();
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), 2520);
  EXPECT_EQ(drawPrice(GameNet::Draw::ForIngots), 0);
  Data::g_shop.GoldPointCoolTime = 20 * 3600;
  receive(2, 80, peer::Body().u16(2).i32(10).u8(0));
  receive(2, 65, peer::Body().u8(21).zeros(21 * 5));  // tasks are counted from none again
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), 2016) << "on the next day";
  EXPECT_EQ(drawPrice(GameNet::Draw::ForIngots), 0);
  tap("m_pNode7");
  run(0.2f);
  EXPECT_TRUE(find("mHeroDetailInfo"));
}

// The first draw is free. Whoever taps on at that place, now and then, has to see what the next one costs.
TEST_F(Recruiting, TappingOnAfterTheFreeDrawPaysForNobody) {
  const auto tapOn = [](const char* button, const std::function<void()>& answer) {
    const engine::Node* draw = root()->find(button);
    ASSERT_TRUE(draw) << button;
    const engine::Point place = engine::middleOf(*draw);
    tap(place);
    ASSERT_NE(Data::g_Loading, 0);
    answer();
    skipPendingReplies();
    for (int i = 0; i < 3; ++i) {
      run(5);
      tap(place);
      EXPECT_EQ(Data::g_Loading, 0) << button << ", tap " << i;
    }
  };
  Game::OpenInterface(Page::IngotDraw);
  tapOn("m_pBtnOne", [] { heroesCome(1, 900); });
  Game::OpenInterface(Page::Hub);
  Data::g_shop.GoldPointCoolTime = 0;
  openPopup<CSkillLotteryLayer>();
  run(0.5f);
  tapOn("m_pBtnOne", [] {
    receive(2, 16, peer::Body().u16(1).u16(800).u32(1).u8(0).u64(950).zeros(10));
    receive(12, 2);
  });
  saveGalleryPicture("books_draw.png");
}

}  // namespace
}  // namespace Halvorn
