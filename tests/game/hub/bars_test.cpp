#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/UI/Hub/FrontHeroSelectedLayer.h"
#include "Classes/UI/Hub/RoleInfoLayer.h"
#include "Classes/UI/Hub/TopBars.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

class HubBars : public HubTest {};

TEST_F(HubBars, TheCardShowsThePlayer) {
  Data::g_player.experience = 28;
  Data::g_player.vipLevel = 200;  // no such title
  goHome(1);
  EXPECT_EQ(text("m_ExpText"), "28/112");
  EXPECT_EQ(find("m_NowExpPic")->scaleX(), 0.25f);
  Data::g_player.experience = 500;
  root()->updateScreens();
  EXPECT_EQ(text("m_ExpText"), "500/112");
  EXPECT_EQ(find("m_NowExpPic")->scaleX(), 1);

  Data::g_player.level = 999;
  Data::g_player.name = "Wang";
  root()->updateScreens();
  EXPECT_EQ(text("m_RoleName"), "Li") << "a level without a row changes nothing";

  // Where the player signs in, and claims what the day's tasks bring.
  const auto isWelfareMarked = [](bool isSigned, int32_t smelted) {
    Data::g_events.IsSigned = isSigned;
    Data::g_events.finishCount[4] = smelted;
    root()->updateScreens();
    return isMarked("m_pBtnAssist", Marker::RedPoint);
  };
  EXPECT_TRUE(isWelfareMarked(false, 0));
  EXPECT_FALSE(isWelfareMarked(true, 0));
  EXPECT_TRUE(isWelfareMarked(true, 99));
}

TEST_F(HubBars, TheTabsOpenTheirPagesAndTellOfAFullBag) {
  goHome(1);
  const float home = find("m_pHole")->x();
  tap("m_pBtnWugong");
  EXPECT_EQ(shownPage(), Page::Skills);
  EXPECT_EQ(find("m_pHole")->x(), find("m_pBtnWugong")->x());
  tap("m_pBtnStroy");
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(find("m_pHole")->x(), find("m_pBtnStroy")->x());
  tap("m_pBtnHome");
  EXPECT_EQ(shownPage(), Page::Hub);
  EXPECT_EQ(find("m_pHole")->x(), home);

  Data::g_player.bagExpansions = 3;
  addEquipment(79);
  EXPECT_FALSE(isMarked("m_pBtnBaoguo"));
  Data::g_player.Put(Data::CEquip::CreateEquip(kPiece, 7));
  EXPECT_TRUE(isMarked("m_pBtnBaoguo"));
  Data::g_player.DestoryAssignItem(7, Data::EType::Equip);
  EXPECT_FALSE(isMarked("m_pBtnBaoguo"));
}

TEST_F(HubBars, NewsRunAheadOfHints) {
  const auto bar = engine::cast<CMainTopLayer>(engine::readLayout("layout/MainTop.layout"));
  const auto next = [&] {  // lets the line run empty
    const std::string former = text(bar->find("mRunLightLabel"));
    for (int frames = 0; frames < 5000; ++frames) {
      bar->update(0);
      if (text(bar->find("mRunLightLabel")) != former) return text(bar->find("mRunLightLabel"));
    }
    return std::string("nothing new");
  };
  next();
  Data::g_hub.NormalAnnounce = "news";
  Data::g_hub.PlayerAnnounce = "a player's";
  Data::g_hub.ItemAnnounce = {.kind = 3, .player = "Mo", .objectKind = 2, .id = 101, .count = 1};
  EXPECT_EQ(next(), "news");
  EXPECT_EQ(next(), "a player's");
  EXPECT_EQ(next(), std::string(GameString(1083)) + "Mo" + GameString(1084));
  EXPECT_EQ(text(bar->find("mRunLightLabel2")) + text(bar->find("mRunLightLabel3")), "旧铁剑】*1");
  const std::string hint = next();
  EXPECT_EQ(next(), "news") << "once more, after others have run";
  EXPECT_NE(next(), hint);
  EXPECT_NE(next(), "news");
}

TEST_F(HubBars, TheSelectorTellsWhichOfFourHeroesIsTapped) {
  const auto selector = engine::make<CFrontHeroSelectedLayer>();
  selector->setSize(400, 100);
  std::array<engine::Ref<engine::Node>, 4> heroes;
  for (size_t i = 0; i < heroes.size(); ++i) {
    heroes[i] = engine::Node::create();
    heroes[i]->setX(40 + 80 * static_cast<float>(i));
  }
  selector->Initialize({heroes[0].get(), heroes[1].get(), heroes[2].get(), heroes[3].get()});
  std::vector<int> chosen;
  selector->setSelectCallback([&](int hero) { chosen.push_back(hero); });
  root()->popupNode()->addChild(selector);
  for (const float x : {10.0f, 76.0f, 77.0f, 236.5f, 390.0f, 410.0f}) {
    tap(engine::Point{x, 50});
  }
  EXPECT_THAT(chosen, testing::ElementsAre(0, 0, 1, 3, 3));
  selector->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
