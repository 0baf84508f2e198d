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

  // The texts that can be seen, from the highest to the lowest, with the height of each.
  static std::vector<std::pair<std::string, int>> shown(const std::string& name) {
    std::vector<std::pair<std::string, int>> texts;
    collect(*root(), name, texts);
    std::ranges::sort(texts, std::greater(), [](const auto& text) { return text.second; });
    return texts;
  }
  static std::vector<std::string> lines() {
    std::vector<std::string> lines;
    for (const auto& child : g_pTipsMulLayer->find("m_TipNode")->children()) {
      if (child->isVisible() && child->name() != "ground") lines.push_back(text(child.get()));
    }
    return lines;
  }

 private:
  static void collect(const engine::Node& node, const std::string& name,
                      std::vector<std::pair<std::string, int>>& texts) {
    if (node.name() == name && node.isShown()) {
      texts.emplace_back(text(&node), static_cast<int>(std::lround(node.toWorldSpace({0, node.size().height / 2}).y)));
    }
    for (const auto& child : node.children()) {
      collect(*child, name, texts);
    }
  }
};

TEST_F(Tips, OfOneBurstRiseOneAfterAnother) {
  for (const char* text : {"one", "", "two", "three"}) {
    ShowSystemTips(text);
  }
  EXPECT_THAT(shown("m_text"), IsEmpty());
  run(0.08f);
  ASSERT_EQ(shown("m_text").size(), 1u);
  run(0.8f);
  const auto texts = shown("m_text");
  ASSERT_EQ(texts.size(), 3u);
  EXPECT_EQ(texts[0].first + texts[1].first + texts[2].first, "onetwothree");
  // Nothing covers a tip.
  EXPECT_GE(texts[0].second - texts[1].second, 30);
  EXPECT_GE(texts[1].second - texts[2].second, 30);
  run(2);
  EXPECT_THAT(shown("m_text"), IsEmpty());
}

TEST_F(Tips, ANewOnePushesTheOldOneUp) {
  ShowSystemTips("old");
  run(0.6f);
  const int height = shown("m_text").at(0).second;
  ShowSystemTips("new");
  run(0.5f);
  const auto texts = shown("m_text");
  ASSERT_EQ(texts.size(), 2u);
  EXPECT_EQ(texts[0].first, "old");
  EXPECT_GE(texts[0].second, height + 20);
  EXPECT_GE(texts[0].second - texts[1].second, 20);
}

TEST_F(Tips, ListsRiseLineByLineAndStayForAMoment) {
  ShowTipLines({{"first"}, {"second"}, {"third"}});
  run(1.0f / 60);
  EXPECT_THAT(lines(), ElementsAre("first"));
  run(14.0f / 60);
  EXPECT_THAT(lines(), ElementsAre("first", "second", "third"));
  run(1);
  ShowTipLines({{"another list"}});
  run(0.1f);
  EXPECT_THAT(lines(), ElementsAre("another list"));
  run(1);
  EXPECT_THAT(lines(), ElementsAre("another list"));
  run(0.2f);
  EXPECT_THAT(lines(), IsEmpty());
}

TEST_F(Tips, ALongListStaysOnTheScreen) {
  ShowTipLines(std::vector<TipLine>(24, {"line"}));
  run(2);
  ASSERT_EQ(lines().size(), 24u);
  const engine::Node* first = g_pTipsMulLayer->find("m_TipNode")->children().at(1).get();
  EXPECT_LT(first->toWorldSpace(engine::Point{0, first->size().height}).y, 800);
}

TEST_F(Tips, TellWhatHasChangedInAHero) {
  Data::CHero hero;
  const auto report = [&](std::initializer_list<std::tuple<size_t, float, float>> changes) {
    hero.properties.fill(1);
    auto old = hero.properties;
    for (const auto& [property, before, now] : changes) {
      old[property] = before;
      hero.properties[property] = now;
    }
    ShowUpdateProp(hero, old);
    run(1);
    return lines();
  };
  const auto line = [](uint32_t name, const std::string& change) { return GameString(name) + (": " + change); };

  EXPECT_THAT(report({}), IsEmpty());
  EXPECT_THAT(report({{0, 1200.7f, 1201.2f}, {1, 7.1f, 7.9f}, {4, 1, 99}, {17, 20, 5}, {20, 1, 3}, {45, 1, 99}}),
              ElementsAre(line(636, "+1"), line(650, "-15"), line(724, "+2")));
  EXPECT_THAT(report({{19, 0.15f, 0.1f}, {21, 0.1f, 0.25f}, {44, 0, 1}, {47, 0.5f, 0.504f}}),
              ElementsAre(line(723, "-5%"), line(725, "+15%"), line(1162, "+100%")));

  ShowUpdateProp(hero, hero.properties, {{"besides", {}}});
  run(1);
  EXPECT_THAT(lines(), ElementsAre("besides"));
}

}  // namespace
}  // namespace Halvorn
