#include "Classes/UI/Shop/Recruiting.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/UI/Shop/GetPointHeroLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"
#include "tests/game/battle/BattleReplies.h"
#include "tests/game/events/NewDay.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_shop;
using peer::Body;

namespace texts {
constexpr uint32_t notEnoughIngots = 534, noDrawsLeft = 536;
}

constexpr uint8_t kDrawReply = 2;  // sub id of main id 12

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
  // Sends the drawn heroes, and then the reply to the draw.
  static void receiveHeroes(uint16_t count, uint64_t firstUid) {
    constexpr uint8_t kHero = 3;  // kind of a drop
    Body drops;
    drops.zeros(6).u16(count);  // no items, equipment and skills
    for (uint16_t i = 0; i < count; ++i) {
      const auto heroId = static_cast<uint16_t>(10 + i % 6);  // one of the six partners
      drops.u16(heroId).u32(1).u8(kHero).u64(firstUid + i).zeros(8);
    }
    receive(2, PlayerReply::Drops, drops.zeros(4));
    receive(12, kDrawReply);
  }
};

TEST_F(RecruitingTest, OnlyTheFirstDrawForIngotsIsFree) {
  Game::OpenInterface(Page::Recruitment);
  saveGalleryPicture("recruiting.png");
  tap("gold");
  EXPECT_EQ(shownPage(), Page::IngotDraw);
  g_player.ingots = 0;
  tap(kDrawTen);
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
  tap(kDrawOne);
  EXPECT_TRUE(isWaitingForReply()) << "the first draw is free";
  receiveHeroes(1, 900);
  run(0.5f);
  saveGalleryPicture("recruiting_one.png");
  skipPendingReplies();
  EXPECT_EQ(text("m_pYuanbaoNum"), std::to_string(kPrice));
  tap(kDrawAgain);
  EXPECT_TRUE(hasSentNothing()) << "the player can't pay for the second draw";

  // The reply doesn't say whether the draw was free. But the server sends the new balance before the heroes.
  int32_t& secondsUntilFreeDraw = g_shop.GoldPointCoolTime;
  g_player.ingots = kPrice;
  secondsUntilFreeDraw = 1;
  tap(kDrawAgain);
  receiveHeroes(1, 930);
  run(0.5f);
  skipPendingReplies();
  EXPECT_GT(secondsUntilFreeDraw, 1) << "the draw was free, because the player still has his ingots";
  secondsUntilFreeDraw = 1;
  tap(kDrawAgain);
  g_player.ingots = 0;
  receiveHeroes(1, 920);
  run(0.5f);
  skipPendingReplies();
  EXPECT_LE(secondsUntilFreeDraw, 1) << "the player has paid, so he still has his free draw";

  secondsUntilFreeDraw = 0;
  root()->updateScreens();
  run(0.1f);
  EXPECT_FALSE(find("m_pYuanbaoIcon")) << "the next draw is free, so it shows no price";
  tap("m_pBtnOk");
  EXPECT_EQ(text("m_pSpendGoldTen"), std::to_string(kReducedPriceOfTen)) << "the player hasn't drawn ten today";
  saveGalleryPicture("recruiting_gold.png");
}

TEST_F(RecruitingTest, SilverDrawsAreLimited) {
  Game::OpenInterface(Page::Recruitment);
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

  // After a draw for ingots, the same popup also has a button that pays for another one.
  g_player.ingots = kPrice;
  for (const engine::Point& edge : edgesOfClose) {
    root()->ClosePopups();
    constexpr bool kCanDrawAgain = true;
    openPopup<CGetPointHeroLayer>(kCanDrawAgain);
    run(1);
    tap(edge);
    EXPECT_TRUE(hasSentNothing()) << "this button must not be where the popup closes after a silver draw";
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
  g_shop.GoldPointCoolTime = 20 * 3600;  // seconds until a free draw
  NewDay::begin();
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), kReducedPriceOfTen);
  EXPECT_EQ(drawPrice(GameNet::Draw::ForIngots), 0);
  tap("m_pNode7");
  run(0.2f);
  EXPECT_TRUE(find("mHeroDetailInfo")) << "a tap on a drawn hero shows him";
}

// Before a player pays for a draw, he must have seen its price.
TEST_F(RecruitingTest, FurtherTapsAfterTheFreeDrawCostNothing) {
  const auto tapRepeatedly = [](const char* button, const std::function<void()>& receiveReply) {
    const engine::Node* draw = root()->find(button);
    ASSERT_TRUE(draw) << button;
    const engine::Point place = engine::middleOf(*draw);
    tap(place);
    ASSERT_TRUE(isWaitingForReply());
    receiveReply();
    skipPendingReplies();
    for (int i = 0; i < 3; ++i) {
      run(5);
      tap(place);
      EXPECT_TRUE(hasSentNothing()) << "further tap " << i;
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
    constexpr uint16_t kBook = 800;
    receive(2, PlayerReply::Drops, itemDrops({itemDrop(kBook, 1, 950)}));
    receive(12, kDrawReply);
  });
  saveGalleryPicture("books_draw.png");
}

}  // namespace
}  // namespace Halvorn
