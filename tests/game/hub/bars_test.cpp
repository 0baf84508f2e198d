#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/UI/Events/DailyTasks.h"
#include "Classes/UI/Hub/FrontHeroSelectedLayer.h"
#include "Classes/UI/Hub/RoleInfoLayer.h"
#include "Classes/UI/Hub/TopBars.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

class HubBars : public HubTest {};

TEST_F(HubBars, ExperienceBarIsNeverLongerThanItsFrame) {
  // At level 1, the player needs 112 points of experience for the next level.
  const auto lengthOfBar = [] { return find("m_NowExpPic")->scaleX(); };
  Data::g_player.experience = 112 / 4;
  openHub(1);
  EXPECT_EQ(text("m_ExpText"), "28/112");
  EXPECT_EQ(lengthOfBar(), 0.25f);
  Data::g_player.experience = 500;  // more than he needs
  root()->updateScreens();
  EXPECT_EQ(text("m_ExpText"), "500/112");
  EXPECT_EQ(lengthOfBar(), 1);
}

TEST_F(HubBars, PlayerCardStaysAsItIsIfTheTablesLackThePlayersLevel) {
  constexpr uint16_t kLevelWithoutRow = 999;
  constexpr uint8_t kVipLevelWithoutPicture = 200;  // the client must survive this, too
  const std::string formerName = Data::g_player.name;
  Data::g_player.vipLevel = kVipLevelWithoutPicture;
  openHub(1);
  Data::g_player.level = kLevelWithoutRow;
  Data::g_player.name = "Wang";
  root()->updateScreens();
  EXPECT_EQ(text("m_RoleName"), formerName) << "the new name must not appear";
}

TEST_F(HubBars, WelfareButtonIsMarkedUntilThePlayerHasClaimedEverything) {
  openHub(1);
  struct Today {
    bool hasSignedIn = false;
    int32_t partnerTrainings = 0;  // progress in a daily task
  };
  const auto isWelfareMarked = [](const Today& today) {
    Data::g_events.IsSigned = today.hasSignedIn;
    Data::g_events.finishCount[DailyTask::PartnerTraining] = today.partnerTrainings;
    root()->updateScreens();
    return isMarked("m_pBtnAssist", Marker::RedPoint);
  };
  EXPECT_TRUE(isWelfareMarked({.hasSignedIn = false})) << "the player can sign in";
  EXPECT_FALSE(isWelfareMarked({.hasSignedIn = true}));
  EXPECT_TRUE(isWelfareMarked({.hasSignedIn = true, .partnerTrainings = 99}))
      << "the player can claim the reward for a daily task";
}

TEST_F(HubBars, TabsOpenTheirPages) {
  constexpr const char *kSkillsTab = "m_pBtnWugong", *kBattleTab = "m_pBtnStroy", *kHubTab = "m_pBtnHome";
  const auto highlightPosition = [] { return find("m_pHole")->x(); };
  openHub(1);
  const float positionOnHub = highlightPosition();
  tap(kSkillsTab);
  EXPECT_EQ(shownPage(), Page::Skills);
  EXPECT_EQ(highlightPosition(), find(kSkillsTab)->x()) << "the open tab is highlighted";
  tap(kBattleTab);
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(highlightPosition(), find(kBattleTab)->x()) << "the open tab is highlighted";
  tap(kHubTab);
  EXPECT_EQ(shownPage(), Page::Hub);
  EXPECT_EQ(highlightPosition(), positionOnHub);
}

TEST_F(HubBars, BagTabIsMarkedWhileTheBagIsFull) {
  constexpr const char* kBagTab = "m_pBtnBaoguo";
  constexpr int kRoom = 80;  // for equipment, with three expansions
  constexpr uint64_t kLastPiece = 7;
  openHub(1);
  Data::g_player.bagExpansions = 3;
  addEquipment(kRoom - 1);
  EXPECT_FALSE(isMarked(kBagTab)) << "one more piece fits in";
  Data::g_player.Put(Data::CEquip::CreateEquip(kPieceId, kLastPiece));
  EXPECT_TRUE(isMarked(kBagTab));
  Data::g_player.DestoryAssignItem(kLastPiece, Data::EType::Equip);
  EXPECT_FALSE(isMarked(kBagTab));
}

// A single text runs over the bar at a time.
TEST_F(HubBars, AnnouncementsAppearBeforeHints) {
  const auto bar = engine::cast<CMainTopLayer>(engine::readLayout("layout/MainTop.layout"));
  // Runs the bar until it shows another text, and returns that text.
  const auto nextText = [&] {
    const std::string formerText = text(bar->find("mRunLightLabel"));
    for (int frame = 0; frame < 5000; ++frame) {
      bar->update(0);
      const std::string shownText = text(bar->find("mRunLightLabel"));
      if (shownText != formerText) return shownText;
    }
    return std::string("no other text");
  };
  nextText();  // a hint

  // Three announcements arrive: the server's news, one about a player, and one about a player's valuable find.
  constexpr uint32_t kValuableFind = 3;                             // kind of an announcement
  constexpr uint32_t kCongratulations = 1083, kHasReceived = 1084;  // text ids
  Data::g_hub.NormalAnnounce = "news";
  Data::g_hub.PlayerAnnounce = "a player's";
  Data::g_hub.ItemAnnounce = {
      .kind = kValuableFind, .player = "Mo", .objectKind = Thing::Equip, .id = kPieceId, .count = 1};

  EXPECT_EQ(nextText(), "news");
  EXPECT_EQ(nextText(), "a player's");
  EXPECT_EQ(nextText(), std::string(GameString(kCongratulations)) + "Mo" + GameString(kHasReceived));
  const std::string found = text(bar->find("mRunLightLabel2")) + text(bar->find("mRunLightLabel3"));
  EXPECT_EQ(found, "旧铁剑】*1") << "the name of the item has another colour, so it is in a label of its own";

  const std::string hint = nextText();
  EXPECT_EQ(nextText(), "news") << "news appear again after the first hint";
  EXPECT_NE(nextText(), hint) << "the next hint must be another one";
  EXPECT_NE(nextText(), "news") << "news must not appear a third time";
}

TEST_F(HubBars, HeroSelectorReportsTheTappedHero) {
  // Horizontal positions of the heroes' pictures.
  constexpr float kFirstCentre = 40, kDistance = 80, kHalfWidth = 36.5f;
  constexpr float kWidth = 400;
  const auto selector = engine::make<CFrontHeroSelectedLayer>();
  selector->setSize(kWidth, 100);
  std::array<engine::Ref<engine::Node>, 4> heroes;
  for (size_t i = 0; i < heroes.size(); ++i) {
    heroes[i] = engine::Node::create();
    heroes[i]->setX(kFirstCentre + kDistance * static_cast<float>(i));
  }
  selector->Initialize({heroes[0].get(), heroes[1].get(), heroes[2].get(), heroes[3].get()});
  std::vector<int> reportedHeroes;
  selector->setSelectCallback([&](int hero) { reportedHeroes.push_back(hero); });
  root()->popupNode()->addChild(selector);

  const auto heroesReportedForTapAt = [&](float x) {
    reportedHeroes.clear();
    tap(engine::Point{x, 50});
    return reportedHeroes;
  };
  constexpr float kEndOfFirst = kFirstCentre + kHalfWidth, kEndOfThird = kEndOfFirst + 2 * kDistance;
  EXPECT_THAT(heroesReportedForTapAt(10), ElementsAre(0));
  EXPECT_THAT(heroesReportedForTapAt(kEndOfFirst - 0.5f), ElementsAre(0));
  EXPECT_THAT(heroesReportedForTapAt(kEndOfFirst + 0.5f), ElementsAre(1))
      << "the gap between two pictures belongs to the next hero";
  EXPECT_THAT(heroesReportedForTapAt(kEndOfThird), ElementsAre(3)) << "the gap begins here";
  EXPECT_THAT(heroesReportedForTapAt(kWidth - 10), ElementsAre(3));
  EXPECT_THAT(heroesReportedForTapAt(kWidth + 10), testing::IsEmpty()) << "this tap is outside the selector";
  selector->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
