#include "Classes/Base/Screens.h"

#include <algorithm>
#include <array>
#include <ranges>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Guide.h"
#include "Classes/Extern/EffectNode.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

// Returns the number of actions that run on the node and its descendants.
int countActions(const engine::Node& node) {
  int actions = node.runningActionCount();
  for (const auto& child : node.children()) {
    actions += countActions(*child);
  }
  return actions;
}

// Returns whether an effect is playing on the page. Only a playing effect has a picture.
bool isEffectPlaying(const engine::Node& page) {
  return std::ranges::any_of(page.children(), [](const auto& child) {
    return dynamic_cast<const UIExt::EffectNode*>(child.get()) && !child->children().empty();
  });
}

class ScreenVisits : public GameTest {
 protected:
  // Returns whether each visit of a screen with an empty layout leaves new objects behind. The first visit doesn't
  // count, because it loads objects that stay, such as pictures and the bars of the hub.
  static bool leavesObjectsBehindWithEmptyLayout(const std::string& className) {
    visitWithEmptyLayout(className);
    run(0.1f);

    // A single try can fail by chance, because a new text in the news line above the page can create objects, too.
    for (int tries = 0; tries < 3; ++tries) {
      const int objectsBefore = engine::Object::livingCount();
      visitWithEmptyLayout(className);
      run(0.1f);
      if (engine::Object::livingCount() > objectsBefore) run(4);  // until the screen's tips have disappeared
      if (engine::Object::livingCount() <= objectsBefore) return false;
    }
    return true;
  }

  // Returns whether more actions run at the fourth visit of the page than at the second one. The first visit doesn't
  // count, because it loads the page.
  static bool startsActionsAgain(int pageId) {
    std::array<int, 4> actionsAtVisits{};
    for (int& actions : actionsAtVisits) {
      root()->OpenInterface(pageId);
      allowNextTap();
      run(0.5f);
      actions = countActions(*root());
      const int otherPage = pageId == Page::Settings ? Page::Mall : Page::Settings;
      root()->OpenInterface(otherPage);
      run(0.1f);
    }
    return actionsAtVisits[3] > actionsAtVisits[1];
  }

 private:
  // Creates a screen from an empty layout. Shows, refreshes and closes it twice, together with the guide's mask, which
  // the screen may have opened.
  static void visitWithEmptyLayout(const std::string& className) {
    const auto screen = engine::parseLayout("<layer class=\"" + className + "\"/>", className);
    ASSERT_TRUE(screen);
    for (int visit = 0; visit < 2; ++visit) {
      root()->addChild(screen);
      engine::director().step(0.1f);
      if (auto* layer = dynamic_cast<CGameLayer*>(screen.get())) layer->updateLayer();
      screen->removeFromParent();
      g_RemoveGrayLayer();
    }
  }
};

// A changed or downloaded layout can lack nodes that its screen needs.
TEST_F(ScreenVisits, ScreenWithAnEmptyLayoutNeitherCrashesNorLeavesObjectsBehind) {
  for (const std::string& className : std::views::keys(engine::layoutClasses().all())) {
    SCOPED_TRACE(className);
    EXPECT_FALSE(leavesObjectsBehindWithEmptyLayout(className));
  }
}

// The game keeps hidden pages, to show them again later. Their timers and actions then go on where they were.
TEST_F(ScreenVisits, TimersAndActionsOfAPagePauseWhileItIsHidden) {
  engine::Node* page = root()->OpenGameNode(Page::Settings);
  int timerCalls = 0, actionCalls = 0;
  page->schedule("count", [&](float) { ++timerCalls; }, {.interval = 1});
  const auto countCall = engine::act::call([&] { ++actionCalls; });
  page->run(engine::act::forever(engine::act::sequence(engine::act::delay(1), countCall)));

  root()->OpenInterface(Page::Mall);  // hides the page
  run(5);
  EXPECT_EQ(timerCalls, 0);
  EXPECT_EQ(actionCalls, 0);

  root()->OpenInterface(Page::Settings);
  run(2.5f);  // enough for two calls, because one comes after each second
  EXPECT_EQ(timerCalls, 2);
  EXPECT_EQ(actionCalls, 2);
}

// An effect shows that something has just happened.
TEST_F(ScreenVisits, EffectOnAPageDoesntGoOnAtTheNextVisit) {
  constexpr int kAnyEffect = 902;
  engine::Node* page = root()->OpenGameNode(Page::Settings);
  UIExt::playEffect(*page, kAnyEffect, {240, 400});
  run(0.2f);
  EXPECT_TRUE(isEffectPlaying(*page));
  root()->OpenInterface(Page::Mall);  // hides the page
  root()->OpenInterface(Page::Settings);
  EXPECT_FALSE(isEffectPlaying(*page));
}

// Actions move and change things on a page. If a page started the same action again with each visit, a movement would
// become faster and faster.
TEST_F(ScreenVisits, ReopenedPageStartsNoActionTwice) {
  constexpr uint16_t kHighEnoughForAllPages = 60;
  Data::g_player.level = kHighEnoughForAllPages;
  for (int id = 1; id <= Page::kLastId; ++id) {
    if (!Screens::hasPage(id)) continue;
    EXPECT_FALSE(startsActionsAgain(id)) << "page " << id;
  }
}

}  // namespace
}  // namespace Halvorn
