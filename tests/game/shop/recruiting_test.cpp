#include "Classes/UI/Shop/Recruiting.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/UI/Shop/GetPointHeroLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"
#include "tests/game/events/NewDay.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_shop;
using peer::Body;
namespace WaitPhase = Data::WaitPhase;

namespace texts {
constexpr uint32_t notEnoughIngots = 534, noDrawsLeft = 536;
}

// A player who recruits heroes. He has a free draw for ingots, and one draw for silver.
class RecruitingTest : public HeroesTest {
 protected:
  static constexpr const char* kDrawOne = "m_pBtnOne";
  static constexpr const char* kDrawTen = "m_pBtnTen";
  static constexpr const char* kDrawAgain = "m_pBtnContinue";
  static constexpr int kPrice = 280, kPriceOfTen = 2520, kReducedPriceOfTen = 2016;

  void SetUp() override {
    HeroesTest::SetUp();
    goHome(40);
    g_player.silverDrawsLeft = 1;
  }
  // Sends the reply to a draw: first the heroes, then the end of the draw.
  static void receiveHeroes(uint16_t count, uint64_t firstUid) {
    constexpr uint8_t kHero = 3;
    Body drops;
    drops.zeros(6).u16(count);  // no items, equipment and skills
    for (uint16_t i = 0; i < count; ++i) {
      const auto heroId = static_cast<uint16_t>(10 + i % 6);
      drops.u16(heroId).u32(1).u8(kHero).u64(firstUid + i).zeros(8);
    }
    receive(2, 16, drops.zeros(4));
    receive(12, 2);
  }
};

TEST_F(RecruitingTest, DrawsArePaidUntilTheNextFreeOne) {
  Game::OpenInterface(Page::Recruitment);
  saveGalleryPicture("recruiting.png");
  tap("gold");
  EXPECT_EQ(shownPage(), Page::IngotDraw);
  g_player.ingots = 0;
  tap(kDrawTen);
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
  tap(kDrawOne);
  EXPECT_NE(Data::g_Loading, WaitPhase::None) << "the first draw is free";
  receiveHeroes(1, 900);
  run(0.5f);
  saveGalleryPicture("recruiting_one.png");
  skipPendingReplies();
  EXPECT_EQ(text("m_pYuanbaoNum"), std::to_string(kPrice));
  tap(kDrawAgain);
  EXPECT_EQ(Data::g_Loading, WaitPhase::None) << "the player can't pay for the second draw";

  g_player.ingots = kPrice;
  for (const bool isPaid : {false, true}) {
    g_shop.GoldPointCoolTime = 1;
    tap(kDrawAgain);
    if (isPaid) g_player.ingots = 0;  // the server sends the new balance before the heroes
    receiveHeroes(1, isPaid ? 920 : 930);
    run(0.5f);
    skipPendingReplies();
    EXPECT_EQ(g_shop.GoldPointCoolTime <= 1, isPaid) << "only a free draw restarts the time until the next free one";
  }
  g_shop.GoldPointCoolTime = 0;
  root()->updateScreens();
  run(0.1f);
  EXPECT_FALSE(find("m_pYuanbaoIcon")) << "the next draw is free, so it shows no price";
  tap("m_pBtnOk");
  EXPECT_EQ(text("m_pSpendGoldTen"), std::to_string(kReducedPriceOfTen)) << "the player hasn't drawn ten today";
  saveGalleryPicture("recruiting_gold.png");

  // The draw for silver.
  tap("btnBack");
  tap("silver");
  saveGalleryPicture("recruiting_silver.png");
  tap(kDrawOne);
  receiveHeroes(1, 910);
  skipPendingReplies();
  EXPECT_FALSE(find(kDrawAgain));
  EXPECT_EQ(g_player.silverDrawsLeft, 0);
  const engine::Node& close = *find("m_pBtnOk");
  const float width = close.size().width, middle = close.size().height / 2;
  const engine::Point edgesOfClose[] = {close.toWorldSpace({1, middle}), close.toWorldSpace({width - 1, middle})};
  tap("m_pBtnOk");
  tap(kDrawOne);
  EXPECT_TRUE(wasTipShown(texts::noDrawsLeft));

  g_player.ingots = kPrice;
  for (const engine::Point& edge : edgesOfClose) {
    root()->ClosePopups();
    constexpr bool kCanDrawAgain = true;
    openPopup<CGetPointHeroLayer>(kCanDrawAgain);
    run(1);
    tap(edge);
    EXPECT_EQ(Data::g_Loading, WaitPhase::None) << "the button that pays must not be where the other popup closes";
  }
}

TEST_F(RecruitingTest, TenDrawsAreCheaperOnceADay) {
  Game::OpenInterface(Page::IngotDraw);
  tap(kDrawTen);
  receiveHeroes(10, 900);
  run(2);
  saveGalleryPicture("recruiting_ten.png");
  skipPendingReplies();
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), kPriceOfTen);
  EXPECT_EQ(drawPrice(GameNet::Draw::ForIngots), 0);
  g_shop.GoldPointCoolTime = 20 * 3600;
  NewDay::begin();
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), kReducedPriceOfTen);
  EXPECT_EQ(drawPrice(GameNet::Draw::ForIngots), 0);
  tap("m_pNode7");
  run(0.2f);
  EXPECT_TRUE(find("mHeroDetailInfo")) << "a tap on a drawn hero shows him";
}

// The first draw is free. Before a player pays for the next one, he must have seen its price.
TEST_F(RecruitingTest, FurtherTapsAfterTheFreeDrawCostNothing) {
  const auto tapRepeatedly = [](const char* button, const std::function<void()>& receiveReply) {
    const engine::Node* draw = root()->find(button);
    ASSERT_TRUE(draw) << button;
    const engine::Point place = engine::middleOf(*draw);
    tap(place);
    ASSERT_NE(Data::g_Loading, WaitPhase::None);
    receiveReply();
    skipPendingReplies();
    for (int i = 0; i < 3; ++i) {
      run(5);
      tap(place);
      EXPECT_EQ(Data::g_Loading, WaitPhase::None) << "further tap " << i;
    }
  };
  {
    SCOPED_TRACE("heroes");
    Game::OpenInterface(Page::IngotDraw);
    tapRepeatedly(kDrawOne, [] { receiveHeroes(1, 900); });
  }
  SCOPED_TRACE("skill books");
  Game::OpenInterface(Page::Hub);
  g_shop.GoldPointCoolTime = 0;
  openPopup<CSkillLotteryLayer>();
  run(0.5f);
  tapRepeatedly(kDrawOne, [] {
    constexpr uint16_t kItems = 1, kBook = 800;
    constexpr uint8_t kItem = 0;
    receive(2, 16, Body().u16(kItems).u16(kBook).u32(1).u8(kItem).u64(950).zeros(10));
    receive(12, 2);
  });
  saveGalleryPicture("books_draw.png");
}

}  // namespace
}  // namespace Halvorn
