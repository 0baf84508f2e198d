#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/PowerTransfer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

// With ten spare heroes besides: of level 1 to 10, and of different qualities.
class HeroLists : public HeroesTest {
 protected:
  static constexpr uint64_t kSpare = 100;
  void SetUp() override {
    HeroesTest::SetUp();
    for (uint16_t i = 0; i < 10; ++i)
      Data::g_player.Put(
          Data::CHero::CreateDropHero(static_cast<uint16_t>(10 + i % 6), kSpare + i, static_cast<uint16_t>(1 + i)));
  }
  static void open(int id) {
    Data::g_Loading = 0;
    Game::OpenInterface(id);
    run(0.1f);
  }
};

TEST_F(HeroLists, AreSortedWithTheLineupFirst) {
  const auto strongest = sortedHeroes(1023);
  ASSERT_EQ(strongest.size(), 17u);
  EXPECT_THAT((std::vector{strongest[0]->position, strongest[1]->position, strongest[2]->position}),
              ElementsAre(0, 1, 2));
  const auto weakest = sortedHeroes(1023, HeroOrder::WeakestFirst);
  EXPECT_EQ(weakest[0], strongest[0]);
  EXPECT_EQ(weakest[3], strongest.back());
}

TEST_F(HeroLists, KeepTicksWhileBattlesEndAndNeverSellWhoIsFielded) {
  goHome(40);
  open(Page::HeroList);
  save("heroes_list.png");
  tap("m_pSale");
  tap("row0/mBtnSelect");
  EXPECT_TRUE(wasTipShown(GameString(262)));
  tap("row3/mBtnSelect");
  EXPECT_TRUE(wasTipShown(GameString(1694))) << "there is one of each partner";
  tap("mSortedButton");
  tap("row3/mBtnSelect");
  run(3);
  save("heroes_sale.png");
  const std::string title = text("m_pSale");
  root()->updateScreens();
  EXPECT_EQ(text("m_pSale"), title);
  Data::g_player.GetHero(kSpare)->position = 3;  // fielded meanwhile
  root()->updateScreens();
  EXPECT_NE(text("m_pSale"), title);
}

TEST_F(HeroLists, LeadThroughPickerTransferAndLineup) {
  goHome(40);
  open(Page::HeroList);
  tap("row3/mBtnCG");
  EXPECT_EQ(page(), Page::PowerTransfer);
  const uint64_t receiver = Data::g_heroes.transfer.receiver;
  EXPECT_TRUE(Data::g_player.GetHero(receiver));
  tap(engine::Point{82, 384});
  EXPECT_EQ(page(), Page::HeroPicker);
  tap("row2/mBtnSelect");
  tap("row1");
  save("heroes_picker.png");
  tap(engine::Point{240, 138});
  EXPECT_EQ(page(), Page::PowerTransfer);
  EXPECT_EQ(Data::g_heroes.transfer.material.size(), 2u);
  save("heroes_transfer.png");

  open(Page::Lineup);
  save("heroes_lineup.png");
  tap(engine::Point{240, 524});
  tap(engine::Point{240, 146});
  EXPECT_EQ(page(), Page::HeroPicker);
  EXPECT_EQ(Data::g_heroes.picking.place, 1);

  openThing({Thing::Hero, 15});
  save("heroes_detail.png");
  EXPECT_FALSE(text("mHeroDescription").empty());
}

TEST_F(HeroLists, StrengthGoesOverUpToThePlayersLevel) {
  Data::CHero& hero = partnerHero(5);
  const std::vector<uint64_t> none, one = {kSpare + 9};
  EXPECT_EQ(transferTo(hero.uid, none).level, hero.GetLevel());
  EXPECT_EQ(transferTo(kSpare, one).experience, transferWorth(one));
  EXPECT_GT(transferTo(kSpare, one).level, 1);

  Data::g_player.level = 2;
  const TransferResult cut = transferTo(kSpare, one);
  EXPECT_EQ(cut.level, 2);
  EXPECT_LT(cut.experience, transferWorth(one));
  EXPECT_FALSE(mayTransfer(kSpare, one));
  EXPECT_TRUE(wasTipShown(GameString(594)));

  hero.SetLevel(hero.GetLevelUpLimit());
  Data::g_player.level = hero.GetLevel();
  EXPECT_TRUE(isFull(hero)) << "others would give their strength for nothing";
}

}  // namespace
}  // namespace Halvorn
