#include "Classes/UI/Shop/Recruiting.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/UI/Shop/GetPointHeroLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"
#include "tests/game/battle/BattleReplies.h"
#include "tests/game/events/NewDay.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_shop;
using peer::Body;

namespace texts {
constexpr uint32_t notEnoughIngots = 534, noDrawsLeft = 536;
}

// A player who recruits heroes. He has a free draw for ingots, and one draw for silver.
class RecruitingTest : public HeroesTest {
 protected:
  static constexpr const char *kDrawOne = "m_pBtnOne", *kDrawTen = "m_pBtnTen";
  static constexpr const char *kIngotDraws = "gold", *kSilverDraws = "silver";  // buttons of the page for recruiting
  static constexpr int kPrice = 280, kPriceOfTen = 2520, kReducedPriceOfTen = 2016;  // ingots

  // Buttons of the popup with the drawn heroes.
  static constexpr const char *kDrawAgain = "m_pBtnContinue", *kCloseHeroes = "m_pBtnOk";

  void SetUp() override {
    HeroesTest::SetUp();
    openHub(kPlayerLevel);
    g_player.silverDrawsLeft = 1;
  }
  static int32_t& secondsUntilFreeDraw() { return g_shop.GoldPointCoolTime; }

  // Simulates the server's messages after a draw: the drawn heroes, and then the reply. The heroes have the unique ids
  // from `firstUid` on.
  static void receiveHeroes(uint16_t count, uint64_t firstUid) {
    constexpr uint8_t kHero = 3;                                                  // kind of a drop
    constexpr size_t kThreeEmptyLists = 6, kTwoEmptyLists = 4, kInnateSkill = 8;  // bytes
    Body drops;
    drops.zeros(kThreeEmptyLists).u16(count);
    for (uint16_t i = 0; i < count; ++i) {
      const auto heroId = static_cast<uint16_t>(kBeggar + i % kPartners);
      drops.u16(heroId).u32(1).u8(kHero).u64(firstUid + i).zeros(kInnateSkill);
    }
    receive(message::Gains, drops.zeros(kTwoEmptyLists));
    receive(message::Recruit);
  }
};

TEST_F(RecruitingTest, OnlyTheFirstDrawForIngotsIsFree) {
  const char *priceOfNextDraw = "m_pYuanbaoNum", *symbolOfPrice = "m_pYuanbaoIcon", *priceOfTen = "m_pSpendGoldTen";
  Game::OpenInterface(Page::Recruitment);
  saveGalleryPicture("recruiting.png");
  tap(kIngotDraws);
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
  EXPECT_EQ(text(priceOfNextDraw), std::to_string(kPrice));
  tap(kDrawAgain);
  EXPECT_TRUE(hasSentNothing()) << "the player can't pay for the second draw";

  // The reply doesn't say whether the draw was free. But the server sends the new balance before the heroes. If the
  // player still has his ingots, the draw was free, and the time until the next free draw begins.
  g_player.ingots = kPrice;
  secondsUntilFreeDraw() = 1;
  tap(kDrawAgain);
  receiveHeroes(1, 930);
  run(0.5f);
  skipPendingReplies();
  EXPECT_GT(secondsUntilFreeDraw(), 1) << "the player still has his ingots, so he has used his free draw";

  secondsUntilFreeDraw() = 1;
  tap(kDrawAgain);
  g_player.ingots = 0;
  receiveHeroes(1, 920);
  run(0.5f);
  skipPendingReplies();
  EXPECT_LE(secondsUntilFreeDraw(), 1) << "the player has paid, so he still has his free draw";

  secondsUntilFreeDraw() = 0;
  root()->updateScreens();
  run(0.1f);
  EXPECT_FALSE(find(symbolOfPrice)) << "the next draw is free, so it shows no price";
  tap(kCloseHeroes);
  EXPECT_EQ(text(priceOfTen), std::to_string(kReducedPriceOfTen)) << "the player hasn't drawn ten today";
  saveGalleryPicture("recruiting_gold.png");
}

TEST_F(RecruitingTest, SilverDrawsAreLimited) {
  Game::OpenInterface(Page::Recruitment);
  tap(kSilverDraws);
  saveGalleryPicture("recruiting_silver.png");
  tap(kDrawOne);
  receiveHeroes(1, 910);
  skipPendingReplies();
  EXPECT_FALSE(find(kDrawAgain)) << "the player has used his only draw for silver";
  EXPECT_EQ(g_player.silverDrawsLeft, 0);

  tap(kCloseHeroes);
  tap(kDrawOne);
  EXPECT_TRUE(wasTipShown(texts::noDrawsLeft));
}

// The popup with the drawn heroes has a button that closes it. After a draw for ingots, another button pays for a
// further draw. A player who is used to silver draws must not tap that button by mistake.
TEST_F(RecruitingTest, ButtonForAPaidDrawIsNotWhereThePlayerClosesSilverDraws) {
  Game::OpenInterface(Page::Recruitment);
  tap(kSilverDraws);
  run(0.1f);
  tap(kDrawOne);
  receiveHeroes(1, 910);
  skipPendingReplies();
  const engine::Node* closeButton = find(kCloseHeroes);
  ASSERT_TRUE(closeButton);
  const float width = closeButton->size().width, middle = closeButton->size().height / 2;
  const engine::Point edgesOfCloseButton[] = {closeButton->toWorldSpace({1, middle}),
                                              closeButton->toWorldSpace({width - 1, middle})};
  g_player.ingots = kPrice;
  for (const engine::Point& edge : edgesOfCloseButton) {
    root()->ClosePopups();
    constexpr bool kCanDrawAgain = true;
    openPopup<CGetPointHeroLayer>(kCanDrawAgain);
    run(1);
    tap(edge);
    EXPECT_TRUE(hasSentNothing())
        << "the game must not draw again, because a tap here closes the popup of silver draws";
  }
}

TEST_F(RecruitingTest, TenDrawsAreCheaperOnceADay) {
  Game::OpenInterface(Page::IngotDraw);
  tap(kDrawTen);
  receiveHeroes(10, 900);
  run(2);
  saveGalleryPicture("recruiting_ten.png");
  skipPendingReplies();
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), kPriceOfTen) << "today's cheaper draws are used";
  EXPECT_EQ(drawPrice(GameNet::Draw::ForIngots), 0) << "the player still has his free single draw";

  secondsUntilFreeDraw() = 20 * 3600;  // as if that draw were used
  NewDay::begin();
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), kReducedPriceOfTen);
  EXPECT_EQ(drawPrice(GameNet::Draw::ForIngots), 0) << "a new day also brings a free single draw";
}

TEST_F(RecruitingTest, TapOnADrawnHeroShowsHim) {
  const char *seventhHero = "m_pNode7", *informationAboutHero = "mHeroDetailInfo";
  Game::OpenInterface(Page::IngotDraw);
  tap(kDrawTen);
  receiveHeroes(10, 900);
  run(2);
  skipPendingReplies();

  tap(seventhHero);
  run(0.2f);
  EXPECT_TRUE(find(informationAboutHero));
}

// Before a player pays for a draw, he must have seen its price. After a free draw, the popup with the result covers the
// button, so further taps at its place must not draw again.
class FreeDrawTest : public RecruitingTest {
 protected:
  static void drawAndTapAgain(const std::function<void()>& receiveReply) {
    const engine::Node* drawButton = root()->find(kDrawOne);
    ASSERT_TRUE(drawButton);
    const engine::Point place = engine::middleOf(*drawButton);
    tap(place);
    ASSERT_TRUE(isWaitingForReply());
    receiveReply();
    skipPendingReplies();
    for (int i = 0; i < 3; ++i) {
      run(5);
      tap(place);
      EXPECT_TRUE(hasSentNothing()) << "further tap " << i;
    }
  }
};

TEST_F(FreeDrawTest, FurtherTapsDrawNoHeroes) {
  Game::OpenInterface(Page::IngotDraw);
  drawAndTapAgain([] { receiveHeroes(1, 900); });
}

TEST_F(FreeDrawTest, FurtherTapsDrawNoSkillBooks) {
  openPopup<CSkillLotteryLayer>();
  run(0.5f);
  drawAndTapAgain([] {
    constexpr uint16_t kBook = 800;
    receive(message::Gains, itemDrops({itemDrop(kBook, 1, 950)}));
    receive(message::Recruit);
  });
  saveGalleryPicture("books_draw.png");
}

}  // namespace
}  // namespace Halvorn
