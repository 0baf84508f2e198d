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
  static bool isSingleDrawFree() { return drawPrice(GameNet::Draw::ForIngots) == 0; }

  // These functions open the popup with a drawn hero.
  static void showHeroDrawnForSilver() {
    Game::OpenInterface(Page::Recruitment);
    tap(kSilverDraws);
    run(0.1f);
    tap(kDrawOne);
    receiveHeroes(1);
    allowNextTap();
  }
  static void showHeroDrawnForIngots() {
    constexpr bool kCanDrawAgain = true;
    root()->ClosePopups();
    g_player.ingots = kPrice;  // for the next draw
    openPopup<CGetPointHeroLayer>(kCanDrawAgain);
    run(1);
  }

  // Returns points at the left and the right end of a button.
  static std::vector<engine::Point> bothEndsOf(const char* button) {
    const engine::Node& node = *find(button);
    const float width = node.size().width, middle = node.size().height / 2;
    return {node.toWorldSpace({1, middle}), node.toWorldSpace({width - 1, middle})};
  }

  // Simulates the server's messages after a draw: the drawn heroes, and then the reply.
  static void receiveHeroes(uint16_t count) {
    static uint64_t nextUid = 900;
    constexpr uint8_t kHero = 3;                                                  // kind of a drop
    constexpr size_t kThreeEmptyLists = 6, kTwoEmptyLists = 4, kInnateSkill = 8;  // bytes
    Body drops;
    drops.zeros(kThreeEmptyLists).u16(count);
    for (uint16_t i = 0; i < count; ++i) {
      const auto heroId = static_cast<uint16_t>(kBeggar + i % kPartners);
      drops.u16(heroId).u32(1).u8(kHero).u64(nextUid++).zeros(kInnateSkill);
    }
    receive(message::Gains, drops.zeros(kTwoEmptyLists));
    receive(message::Recruit);
  }
  // Draws ten heroes, and waits until the popup shows all of them.
  static void drawTenHeroes() {
    Game::OpenInterface(Page::IngotDraw);
    tap(kDrawTen);
    receiveHeroes(10);
    run(2);
    allowNextTap();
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
  receiveHeroes(1);
  run(0.5f);
  saveGalleryPicture("recruiting_one.png");
  allowNextTap();
  EXPECT_EQ(text(priceOfNextDraw), std::to_string(kPrice));
  tap(kDrawAgain);
  EXPECT_TRUE(hasSentNothing()) << "the player can't pay for the second draw";

  // The reply doesn't say whether the draw was free. But the server sends the new balance before the heroes. If the
  // player still has his ingots, the draw was free, and the time until the next free draw begins.
  g_player.ingots = kPrice;
  secondsUntilFreeDraw() = 1;
  tap(kDrawAgain);
  receiveHeroes(1);
  run(0.5f);
  allowNextTap();
  EXPECT_GT(secondsUntilFreeDraw(), 1) << "the player still has his ingots, so he has used his free draw";

  secondsUntilFreeDraw() = 1;
  tap(kDrawAgain);
  g_player.ingots = 0;
  receiveHeroes(1);
  run(0.5f);
  allowNextTap();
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
  receiveHeroes(1);
  allowNextTap();
  EXPECT_FALSE(find(kDrawAgain)) << "the player has used his only draw for silver";
  EXPECT_EQ(g_player.silverDrawsLeft, 0);

  tap(kCloseHeroes);
  tap(kDrawOne);
  EXPECT_TRUE(wasTipShown(texts::noDrawsLeft));
}

// After a draw for silver, the popup with the drawn hero has only one button, which closes it. After a draw for ingots,
// it has another one, which pays for the next draw.
TEST_F(RecruitingTest, TapAtTheUsualPlaceOfTheCloseButtonDoesNotPayForTheNextDraw) {
  showHeroDrawnForSilver();
  const std::vector<engine::Point> usualPlaceOfCloseButton = bothEndsOf(kCloseHeroes);
  for (const engine::Point& point : usualPlaceOfCloseButton) {
    showHeroDrawnForIngots();
    tap(point);
    EXPECT_TRUE(hasSentNothing()) << "the button that pays must not even overlap this place";
  }
}

TEST_F(RecruitingTest, TenDrawsAreCheaperOnceADay) {
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), kReducedPriceOfTen);
  drawTenHeroes();
  saveGalleryPicture("recruiting_ten.png");
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), kPriceOfTen);
  NewDay::begin();
  EXPECT_EQ(drawPrice(GameNet::Draw::TenForIngots), kReducedPriceOfTen);
}

TEST_F(RecruitingTest, TenDrawsDoNotUseUpTheFreeSingleDraw) {
  drawTenHeroes();
  EXPECT_TRUE(isSingleDrawFree());
}

TEST_F(RecruitingTest, SingleDrawIsFreeAgainOnANewDay) {
  secondsUntilFreeDraw() = 20 * 3600;
  NewDay::begin();
  EXPECT_TRUE(isSingleDrawFree());
}

TEST_F(RecruitingTest, TapOnADrawnHeroShowsHim) {
  const char *oneOfTenHeroes = "m_pNode7", *informationAboutHero = "mHeroDetailInfo";
  drawTenHeroes();
  tap(oneOfTenHeroes);
  run(0.2f);
  EXPECT_TRUE(find(informationAboutHero));
}

// Before a player pays for a draw, he must have seen its price. After a free draw, the popup with the result covers the
// button, so further taps at its place must not draw again.
class FreeDrawTest : public RecruitingTest {
 protected:
  static engine::Point placeOfDrawButton() { return engine::middleOf(*root()->find(kDrawOne)); }
  // Taps three times at this place, with pauses. Stops as soon as a tap sends a request.
  static void tapAgainAndAgain(engine::Point place) {
    allowNextTap();
    for (int i = 0; i < 3 && hasSentNothing(); ++i) {
      run(5);
      tap(place);
    }
  }
  static void receiveSkillBook() {
    constexpr uint16_t kBook = 800;
    constexpr uint64_t kUid = 950;
    receive(message::Gains, itemDrops({itemDrop(kBook, 1, kUid)}));
    receive(message::Recruit);
  }
};

TEST_F(FreeDrawTest, TapsAfterAFreeDrawDoNotPayForFurtherHeroes) {
  Game::OpenInterface(Page::IngotDraw);
  const engine::Point drawButton = placeOfDrawButton();
  tap(drawButton);
  EXPECT_TRUE(isWaitingForReply());
  receiveHeroes(1);
  tapAgainAndAgain(drawButton);
  EXPECT_FALSE(isWaitingForReply()) << "these taps must not request another draw";
}

TEST_F(FreeDrawTest, TapsAfterAFreeDrawDoNotPayForFurtherSkillBooks) {
  openPopup<CSkillLotteryLayer>();
  const engine::Point drawButton = placeOfDrawButton();
  tap(drawButton);
  EXPECT_TRUE(isWaitingForReply());
  receiveSkillBook();
  tapAgainAndAgain(drawButton);
  EXPECT_FALSE(isWaitingForReply()) << "these taps must not request another draw";
  saveGalleryPicture("books_draw.png");
}

}  // namespace
}  // namespace Halvorn
