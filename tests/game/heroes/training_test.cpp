#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/MercenaryPeiyangLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using peer::Body;

// The pages on which a hero grows. What they have asked for counts as answered when the test says so.
class Training : public HeroesTest {
 protected:
  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.freeTrainings = 2;
    Data::g_player.ingotTrainings = 10;
    goHome(40);
  }
  static void open(int tab, uint64_t hero = kPartner) {
    Data::g_Loading = 0;
    Game::OpenInterface(Page::HeroList);
    Data::g_heroes.chosen = {.uid = hero, .tab = tab};
    Game::OpenInterface(Page::Training);
    run(0.1f);
  }
  static void openPartner() {
    openPopup<CMercenaryPeiyangLayer>(kPartner);
    run(0.4f);
  }
};

TEST_F(Training, Pictures) {
  give(508, 100);
  give(509, 1);
  give(6001, 3);
  give(1500, 12);
  const char* names[] = {"aptitude", "spirit", "evolution", "breakthrough"};
  for (int tab = 0; tab < 4; ++tab) {
    open(tab, 0);
    save(std::string("training_") + names[tab] + "_nobody.png");
    open(tab);
    save(std::string("training_") + names[tab] + ".png");
  }
  openPartner();
  save("training_partner.png");
  tap("m_pBtnSpecialPY");
  run(0.5f);
  save("training_special.png");
}

}  // namespace
}  // namespace Halvorn
