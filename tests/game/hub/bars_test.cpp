#include <array>
#include <cstring>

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

class HubBars : public HubTest {
 protected:
  static void removePiece(uint64_t uid) { Data::g_player.DestoryAssignItem(uid, Data::EType::Equip); }
  static bool isWelfareButtonMarked() {
    root()->updateScreens();
    return isMarked("m_pBtnAssist", Marker::RedPoint);
  }
};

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

TEST_F(HubBars, PlayerCardIsNotUpdatedIfTheTablesLackThePlayersLevel) {
  constexpr uint16_t kLevelWithoutRow = 999;
  openHub(1);
  Data::g_player.level = kLevelWithoutRow;
  Data::g_player.name = "Wang";  // the former name was Li
  root()->updateScreens();
  EXPECT_EQ(text("m_RoleName"), "Li") << "an update of the card would show the new name";
}

TEST_F(HubBars, PlayerCardIsShownEvenIfItLacksAPictureForTheVipLevel) {
  constexpr uint8_t kVipLevelWithoutPicture = 200;
  Data::g_player.vipLevel = kVipLevelWithoutPicture;
  openHub(1);
  EXPECT_EQ(text("m_RoleName"), Data::g_player.name) << "the card must show everything else";
}

TEST_F(HubBars, WelfareButtonIsMarkedWhileThePlayerCanSignInOrClaimAReward) {
  constexpr int32_t kMoreThanEnough = 99;
  openHub(1);
  EXPECT_TRUE(isWelfareButtonMarked());
  Data::g_events.IsSigned = true;
  EXPECT_FALSE(isWelfareButtonMarked());
  Data::g_events.finishCount[DailyTask::PartnerTraining] = kMoreThanEnough;
  EXPECT_TRUE(isWelfareButtonMarked()) << "the player can claim the reward for this daily task";
}

TEST_F(HubBars, TabsOpenTheirPagesAndAreHighlighted) {
  constexpr const char* kHighlight = "m_pHole";
  const std::pair<const char*, int> tabsAndPages[] = {
      {"m_pBtnWugong", Page::Skills}, {"m_pBtnStroy", Page::Battle}, {"m_pBtnHome", Page::Hub}};
  openHub(1);
  for (const auto& [tab, page] : tabsAndPages) {
    SCOPED_TRACE(tab);
    tap(tab);
    EXPECT_EQ(shownPage(), page);
    EXPECT_EQ(find(kHighlight)->x(), find(tab)->x());
  }
}

TEST_F(HubBars, BagTabIsMarkedWhileTheBagIsFull) {
  constexpr const char* kBagTab = "m_pBtnBaoguo";
  constexpr int kRoom = 80;  // for equipment, with three expansions
  openHub(1);
  Data::g_player.bagExpansions = 3;
  EXPECT_FALSE(isMarked(kBagTab)) << "the bag is empty";
  addEquipment(kRoom);
  EXPECT_TRUE(isMarked(kBagTab));
  removePiece(kFirstPieceUid);
  EXPECT_FALSE(isMarked(kBagTab)) << "the bag has room for one piece again";
}

// The line that runs over the top bar. It shows a single text at a time.
class NewsLine {
 public:
  // Runs the line until it shows another text, and returns that text.
  std::string nextText() {
    const std::string formerText = shownText();
    for (int frame = 0; frame < 5000; ++frame) {
      bar_->update(0);
      if (shownText() != formerText) return shownText();
    }
    return "no other text";
  }

 private:
  // The name of an object has another colour. So it is in a label of its own, and the rest of the text in a third one.
  std::string shownText() const {
    std::string joined;
    for (const char* name : {"mRunLightLabel", "mRunLightLabel2", "mRunLightLabel3"}) {
      const auto* label = dynamic_cast<const engine::Label*>(bar_->find(name));
      if (label && label->isVisible()) joined += label->text();
    }
    return joined;
  }

  engine::Ref<CMainTopLayer> bar_ = engine::cast<CMainTopLayer>(engine::readLayout("layout/MainTop.layout"));
};

// Returns the announcement that a player has found a sword.
GameNet::_SItemAnnounce swordFoundBy(const char* player) {
  constexpr uint32_t kValuableFind = 3;  // kind of an announcement
  constexpr uint16_t kSword = 101;
  GameNet::_SItemAnnounce announcement{.kind = kValuableFind, .objectKind = Thing::Equip, .id = kSword, .count = 1};
  std::strcpy(announcement.player, player);
  return announcement;
}

TEST_F(HubBars, NewsLineShowsAllAnnouncementsBeforeTheNextHint) {
  NewsLine line;
  line.nextText();  // a hint
  Data::g_hub.NormalAnnounce = "news";
  Data::g_hub.PlayerAnnounce = "a player has won a duel";
  Data::g_hub.ItemAnnounce = swordFoundBy("Mo");
  EXPECT_EQ(line.nextText(), "news");
  EXPECT_EQ(line.nextText(), "a player has won a duel");
  EXPECT_EQ(line.nextText(), "恭喜Mo获得【旧铁剑】*1") << "Mo has found an old iron sword";
}

// The line shows hints while there is nothing to announce.
TEST_F(HubBars, NewsRunsOnceMoreIfAnotherAnnouncementHasFollowedIt) {
  const std::string news = "news", duel = "a player has won a duel";
  const auto isHint = testing::Not(testing::AnyOf(news, duel));
  NewsLine line;
  line.nextText();  // a hint
  Data::g_hub.NormalAnnounce = news;
  Data::g_hub.PlayerAnnounce = duel;
  EXPECT_EQ(line.nextText(), news);
  EXPECT_EQ(line.nextText(), duel);
  EXPECT_THAT(line.nextText(), isHint);
  EXPECT_EQ(line.nextText(), news) << "the duel has followed the news";
  EXPECT_THAT(line.nextText(), isHint);
  EXPECT_THAT(line.nextText(), isHint) << "this time, only a hint has followed the news";
}

TEST_F(HubBars, NewsLineContinuesWithAnotherHintAfterAnAnnouncement) {
  NewsLine line;
  const std::string firstHint = line.nextText();
  Data::g_hub.NormalAnnounce = "news";
  EXPECT_EQ(line.nextText(), "news");
  EXPECT_NE(line.nextText(), firstHint);
}

class HeroSelectorTest : public HubTest {
 protected:
  static constexpr float kWidth = 400;  // the selector begins at the left edge of the screen

  void SetUp() override {
    HubTest::SetUp();
    std::array<engine::Ref<engine::Node>, 4> heroes;
    for (size_t i = 0; i < heroes.size(); ++i) {
      heroes[i] = engine::Node::create();
      heroes[i]->setX(middleOfPicture(static_cast<int>(i)));
    }
    selector_->setSize(kWidth, 100);
    selector_->Initialize({heroes[0].get(), heroes[1].get(), heroes[2].get(), heroes[3].get()});
    selector_->setSelectCallback([this](int hero) { reportedHeroes_.push_back(hero); });
    root()->popupNode()->addChild(selector_);
  }
  void TearDown() override {
    selector_->removeFromParent();
    HubTest::TearDown();
  }

  // These functions return horizontal positions. `hero` is the index of a hero.
  static float middleOfPicture(int hero) { return 40 + 80 * static_cast<float>(hero); }
  static float endOfPicture(int hero) { return middleOfPicture(hero) + 36.5f; }

  std::vector<int> heroesReportedForTapAt(float x) {
    reportedHeroes_.clear();
    tap(engine::Point{x, 50});
    return reportedHeroes_;
  }

 private:
  engine::Ref<CFrontHeroSelectedLayer> selector_ = engine::make<CFrontHeroSelectedLayer>();
  std::vector<int> reportedHeroes_;
};

// The selector shows four heroes side by side. A tap on the gap between two pictures counts for the hero after it.
TEST_F(HeroSelectorTest, TapIsReportedWithTheIndexOfTheHero) {
  constexpr int kFirst = 0, kSecond = 1, kThird = 2, kFourth = 3;
  EXPECT_THAT(heroesReportedForTapAt(endOfPicture(kFirst) - 0.5f), ElementsAre(kFirst));
  EXPECT_THAT(heroesReportedForTapAt(endOfPicture(kFirst) + 0.5f), ElementsAre(kSecond));
  EXPECT_THAT(heroesReportedForTapAt(endOfPicture(kThird)), ElementsAre(kFourth)) << "the gap begins exactly here";
}

TEST_F(HeroSelectorTest, FirstAndLastHeroCanBeTappedUpToTheEdges) {
  constexpr int kFirst = 0, kLastOfFour = 3;
  constexpr float kNearLeftEdge = 10, kNearRightEdge = kWidth - 10, kOutside = kWidth + 10;
  EXPECT_THAT(heroesReportedForTapAt(kNearLeftEdge), ElementsAre(kFirst));
  EXPECT_THAT(heroesReportedForTapAt(kNearRightEdge), ElementsAre(kLastOfFour));
  EXPECT_THAT(heroesReportedForTapAt(kOutside), testing::IsEmpty());
}

}  // namespace
}  // namespace Halvorn
