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

  struct FloatingTip {
    std::string text;
    int height;  // points between the screen's bottom and the tip's middle
  };
  // Returns the visible floating tips, from the highest to the lowest.
  static std::vector<FloatingTip> floatingTips() {
    std::vector<FloatingTip> tips;
    collectFloatingTips(*root(), tips);
    std::ranges::sort(tips, std::greater(), &FloatingTip::height);
    return tips;
  }

  // Returns the visible lines of the list that ShowTipLines shows.
  static std::vector<std::string> listLines() {
    std::vector<std::string> lines;
    for (const auto& child : g_pTipsMulLayer->find("m_TipNode")->children()) {
      if (child->isVisible() && child->name() != "ground") lines.push_back(text(child.get()));
    }
    return lines;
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

TEST_F(Tips, RequestedAtOnceRiseOneAfterAnother) {
  constexpr int kTipHeight = 30;
  for (const char* text : {"one", "", "two", "three"}) {
    ShowSystemTips(text);
  }
  EXPECT_THAT(floatingTips(), IsEmpty());
  run(0.08f);
  ASSERT_EQ(floatingTips().size(), 1u);
  run(0.8f);
  const auto tips = floatingTips();
  ASSERT_EQ(tips.size(), 3u) << "an empty text shows nothing";
  EXPECT_EQ(tips[0].text + tips[1].text + tips[2].text, "onetwothree");
  EXPECT_GE(tips[0].height - tips[1].height, kTipHeight) << "no tip may cover another one";
  EXPECT_GE(tips[1].height - tips[2].height, kTipHeight) << "no tip may cover another one";
  run(2);
  EXPECT_THAT(floatingTips(), IsEmpty());
}

TEST_F(Tips, NewTipPushesTheOldOneUp) {
  ShowSystemTips("old");
  run(0.6f);
  const int heightBefore = floatingTips().at(0).height;
  ShowSystemTips("new");
  run(0.5f);
  const auto tips = floatingTips();
  ASSERT_EQ(tips.size(), 2u);
  EXPECT_EQ(tips[0].text, "old");
  EXPECT_GE(tips[0].height, heightBefore + 20);
  EXPECT_GE(tips[0].height - tips[1].height, 20);
}

TEST_F(Tips, LinesOfAListAppearOneByOneAndDisappearTogether) {
  constexpr float kFrame = 1.0f / 60;
  ShowTipLines({{"first"}, {"second"}, {"third"}});
  run(kFrame);
  EXPECT_THAT(listLines(), ElementsAre("first"));
  run(14 * kFrame);
  EXPECT_THAT(listLines(), ElementsAre("first", "second", "third"));
  run(1);
  ShowTipLines({{"another list"}});
  run(0.1f);
  EXPECT_THAT(listLines(), ElementsAre("another list"));
  run(1);
  EXPECT_THAT(listLines(), ElementsAre("another list"));
  run(0.2f);
  EXPECT_THAT(listLines(), IsEmpty());
}

TEST_F(Tips, LongListFitsOnTheScreen) {
  constexpr float kScreenHeight = 800;
  ShowTipLines(std::vector<TipLine>(24, {"line"}));
  run(2);
  ASSERT_EQ(listLines().size(), 24u);
  const engine::Node* firstLine = g_pTipsMulLayer->find("m_TipNode")->children().at(1).get();
  EXPECT_LT(firstLine->toWorldSpace(engine::Point{0, firstLine->size().height}).y, kScreenHeight);
}

TEST_F(Tips, ListTheChangesInAHerosProperties) {
  // Text ids of properties' names.
  constexpr uint32_t kStrength = 636, kToughness = 650, kEnergyPerRound = 724;
  constexpr uint32_t kLessDamage = 723, kMoreLife = 725, kPenetration = 1162;
  struct Change {
    size_t property;
    float before, now;
  };
  Data::CHero hero;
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
  const auto line = [](uint32_t name, const std::string& change) { return GameString(name) + (": " + change); };

  EXPECT_THAT(linesAfter({}), IsEmpty());
  EXPECT_THAT(linesAfter({{Data::PROPERTY_STRENGTH, 1200.7f, 1201.2f},
                          {Data::PROPERTY_AGILITY, 7.1f, 7.9f},  // less than a point
                          {4, 1, 99},                            // changes of this property aren't shown
                          {Data::PROPERTY_TOUGHNESS, 20, 5},
                          {20, 1, 3},
                          {45, 1, 99}}),  // this property has no name
              ElementsAre(line(kStrength, "+1"), line(kToughness, "-15"), line(kEnergyPerRound, "+2")));
  EXPECT_THAT(linesAfter({{19, 0.15f, 0.1f}, {21, 0.1f, 0.25f}, {44, 0, 1}, {47, 0.5f, 0.504f}}),
              ElementsAre(line(kLessDamage, "-5%"), line(kMoreLife, "+15%"), line(kPenetration, "+100%")));

  ShowUpdateProp(hero, hero.properties, {{"further line", {}}});
  run(1);
  EXPECT_THAT(listLines(), ElementsAre("further line"));
}

}  // namespace
}  // namespace Halvorn
