#include "Classes/Base/Tips.h"

#include "Classes/Base/TipsLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Tips : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    g_InitTipsMulLayer();
  }

  static void showTips(std::initializer_list<const char*> texts) {
    for (const char* text : texts) {
      ShowSystemTips(text);
    }
  }
  struct FloatingTip {
    std::string text;
    int y;  // position of the tip's middle on the screen
  };
  // Returns the visible floating tips, from the highest to the lowest.
  static std::vector<FloatingTip> floatingTips() {
    std::vector<FloatingTip> tips;
    collectFloatingTips(*root(), tips);
    std::ranges::sort(tips, std::greater(), &FloatingTip::y);
    return tips;
  }

  // Returns the visible lines of the list that ShowTipLines or ShowUpdateProp has shown.
  static std::vector<std::string> listLines() {
    std::vector<std::string> lines;
    for (const auto& child : g_pTipsMulLayer->find("m_TipNode")->children()) {
      if (child->isVisible() && child->name() != "ground") lines.push_back(text(child.get()));
    }
    return lines;
  }
  // Returns the height of the list's upper edge on the screen.
  static float topOfList() {
    constexpr size_t kFirstLine = 1;  // index 0 is the background
    const engine::Node* firstLine = g_pTipsMulLayer->find("m_TipNode")->children().at(kFirstLine).get();
    return firstLine->toWorldSpace({0, firstLine->size().height}).y;
  }

 private:
  static void collectFloatingTips(const engine::Node& node, std::vector<FloatingTip>& tips) {
    if (node.name() == "m_text" && node.isShown()) {
      const float height = node.toWorldSpace({0, node.size().height / 2}).y;
      tips.push_back({text(&node), static_cast<int>(std::lround(height))});
    }
    for (const auto& child : node.children()) {
      collectFloatingTips(*child, tips);
    }
  }
};

TEST_F(Tips, SeveralTipsAppearOneAfterAnother) {
  constexpr float kUntilFirstTip = 0.08f, kUntilLastTip = 0.8f, kUntilAllDisappear = 2;  // seconds
  showTips({"one", "two", "three"});
  EXPECT_THAT(floatingTips(), IsEmpty()) << "tips appear a moment after the request";
  run(kUntilFirstTip);
  EXPECT_EQ(floatingTips().size(), 1u) << "the second tip must wait";
  run(kUntilLastTip);
  EXPECT_EQ(floatingTips().size(), 3u);
  run(kUntilAllDisappear);
  EXPECT_THAT(floatingTips(), IsEmpty());
}

TEST_F(Tips, EachTipIsAboveTheNextOneAndDoesntCoverIt) {
  constexpr int kTipHeight = 30;
  showTips({"one", "two", "three"});
  run(0.4f);  // the third tip has appeared, but the second one hasn't risen away from it yet

  const auto tips = floatingTips();  // from the highest to the lowest
  ASSERT_EQ(tips.size(), 3u);
  EXPECT_EQ(tips[0].text, "one");
  EXPECT_EQ(tips[1].text, "two");
  EXPECT_EQ(tips[2].text, "three");
  EXPECT_GE(tips[0].y - tips[1].y, kTipHeight);
  EXPECT_GE(tips[1].y - tips[2].y, kTipHeight);
}

TEST_F(Tips, EmptyTextDoesntAppearAsATip) {
  showTips({"", "text"});
  run(0.9f);
  EXPECT_EQ(floatingTips().size(), 1u);
}

TEST_F(Tips, NewTipPushesTheOldOneUp) {
  constexpr int kLeastDistance = 20;
  ShowSystemTips("old");
  run(0.6f);
  const int yBefore = floatingTips().at(0).y;
  ShowSystemTips("new");
  run(0.5f);
  const auto tips = floatingTips();
  ASSERT_EQ(tips.size(), 2u) << "the old tip must stay visible";
  EXPECT_EQ(tips[0].text, "old");
  EXPECT_GE(tips[0].y - yBefore, kLeastDistance) << "the old tip must move up";
  EXPECT_GE(tips[0].y - tips[1].y, kLeastDistance) << "the new tip must be below the old one";
}

TEST_F(Tips, LinesOfAListAppearOneByOne) {
  constexpr float kFrame = engine::Director::kFrameInterval, kBetweenLines = 0.12f;  // seconds
  ShowTipLines({{"first"}, {"second"}, {"third"}});
  run(kFrame);
  EXPECT_THAT(listLines(), ElementsAre("first"));
  run(kBetweenLines);
  EXPECT_THAT(listLines(), ElementsAre("first", "second"));
  run(kBetweenLines);
  EXPECT_THAT(listLines(), ElementsAre("first", "second", "third"));
}

TEST_F(Tips, ListDisappearsAfterAMoment) {
  constexpr float kSecondsToStay = 1.2f;
  ShowTipLines({{"line"}});
  run(kSecondsToStay - 0.1f);
  EXPECT_THAT(listLines(), ElementsAre("line"));
  run(0.2f);
  EXPECT_THAT(listLines(), IsEmpty());
}

TEST_F(Tips, NewListReplacesTheOldOne) {
  ShowTipLines({{"old"}});
  run(0.1f);
  ShowTipLines({{"new"}});
  run(0.1f);
  EXPECT_THAT(listLines(), ElementsAre("new"));
}

TEST_F(Tips, LongListDoesntRiseAboveTheScreen) {
  constexpr float kScreenHeight = 800;
  constexpr size_t kLines = 24;
  ShowTipLines(std::vector<TipLine>(kLines, {"line"}));
  run(2);
  ASSERT_EQ(listLines().size(), kLines);
  EXPECT_LT(topOfList(), kScreenHeight);
}

TEST_F(Tips, ListShowsTheChangedPropertiesOfAHero) {
  // Text ids of properties' names.
  constexpr uint32_t kStrengthName = 636, kToughnessName = 650, kEnergyPerRoundName = 724;
  constexpr uint32_t kLessDamageName = 723, kMoreLifeName = 725, kPenetrationName = 1162;

  // Properties without constants in the client. The last three are fractions, which the list shows in percent.
  constexpr size_t kHitting = 4, kEnergyPerRound = 20, kUnnamed = 45;
  constexpr size_t kLessDamage = 19, kMoreLife = 21, kPenetration = 44;

  struct Change {
    size_t property;
    float before, now;
  };
  Data::CHero hero;
  // Returns the lines that appear after these changes. All other properties stay the same.
  const auto linesAfter = [&](std::initializer_list<Change> changes) {
    hero.properties.fill(1);
    auto formerProperties = hero.properties;
    for (const Change& change : changes) {
      formerProperties[change.property] = change.before;
      hero.properties[change.property] = change.now;
    }
    ShowUpdateProp(hero, formerProperties);
    run(1);
    return listLines();
  };
  const auto line = [](uint32_t nameId, const std::string& change) { return GameString(nameId) + (": " + change); };

  EXPECT_THAT(linesAfter({}), IsEmpty());
  EXPECT_THAT(linesAfter({{Data::PROPERTY_STRENGTH, 1200.7f, 1201.2f},
                          {Data::PROPERTY_TOUGHNESS, 20, 5},
                          {kEnergyPerRound, 1, 3},
                          // The player doesn't see the following changes.
                          {Data::PROPERTY_AGILITY, 7.1f, 7.9f},  // less than a point
                          {kHitting, 1, 99},
                          {kUnnamed, 1, 99}}),
              ElementsAre(line(kStrengthName, "+1"), line(kToughnessName, "-15"), line(kEnergyPerRoundName, "+2")));
  EXPECT_THAT(linesAfter({{kLessDamage, 0.15f, 0.1f},
                          {kMoreLife, 0.1f, 0.25f},
                          {kPenetration, 0, 1},
                          {Data::PROPERTY_MORE_SILVER, 0.5f, 0.504f}}),  // less than a percent, so it isn't shown
              ElementsAre(line(kLessDamageName, "-5%"), line(kMoreLifeName, "+15%"), line(kPenetrationName, "+100%")));

  ShowUpdateProp(hero, hero.properties, {{"further line", {}}});
  run(1);
  EXPECT_THAT(listLines(), ElementsAre("further line"));
}

}  // namespace
}  // namespace Halvorn
