#include "Classes/Base/Screens.h"
#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Guide.h"
#include "Classes/Extern/EffectNode.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using ScreenVisits = GameTest;

// Creates a screen from an empty layout. Shows, refreshes and closes it twice, together with the guide's mask, which
// the screen may have opened.
void visitWithEmptyLayout(const std::string& className) {
  const auto screen = engine::parseLayout("<layer class=\"" + className + "\"/>", className);
  ASSERT_TRUE(screen);
  for (int visit = 0; visit < 2; ++visit) {
    Game::g_RootScene->addChild(screen);
    engine::director().step(0.1f);
    if (auto* layer = dynamic_cast<CGameLayer*>(screen.get())) layer->updateLayer();
    screen->removeFromParent();
    g_RemoveGrayLayer();
  }
}

// Screens must work without the nodes of their layouts, because a changed or downloaded layout can lack some of them.
// They must also work in any state of the game.
//
// Each screen gets three tries to leave no new object behind. A single try can fail by chance, because a new text in
// the news line above the page can create objects, too.
TEST_F(ScreenVisits, ScreenWithAnEmptyLayoutWorksAndLeavesNoObjectsBehind) {
  for (const auto& [className, create] : engine::layoutClasses().all()) {
    SCOPED_TRACE(className);
    visitWithEmptyLayout(className);  // loads objects that stay, such as pictures and the bars of the hub
    run(0.1f);

    bool hasNewObjects = true;
    for (int tries = 0; tries < 3 && hasNewObjects; ++tries) {
      const int objectsBefore = engine::Object::livingCount();
      visitWithEmptyLayout(className);
      run(0.1f);
      if (engine::Object::livingCount() > objectsBefore) run(4);  // until the screen's tips have disappeared
      hasNewObjects = engine::Object::livingCount() > objectsBefore;
    }
    EXPECT_FALSE(hasNewObjects) << "a closed screen must leave no new objects behind";
  }
}

// The game keeps hidden pages, to show them again later. Their timers and actions continue then, but their effects
// don't: an effect shows that something has just happened.
TEST_F(ScreenVisits, HiddenPagePausesItsTimersAndEndsItsEffects) {
  constexpr int kAnyEffect = 902;
  engine::Node* page = root()->LoadInterfaceLayer(Page::Settings);
  int timerCalls = 0, actionCalls = 0;
  page->schedule("count", [&](float) { ++timerCalls; }, {.interval = 1});
  const auto countCall = engine::act::call([&] { ++actionCalls; });
  page->run(engine::act::forever(engine::act::sequence(engine::act::delay(1), countCall)));
  root()->OpenInterface(Page::Settings);
  UIExt::playEffect(*page, kAnyEffect, {240, 400});
  const engine::Ref effect(page->children().back());
  run(0.2f);
  EXPECT_FALSE(effect->children().empty()) << "the effect must play";

  root()->OpenInterface(Page::Mall);
  run(5);
  EXPECT_EQ(timerCalls, 0) << "the timers of a hidden page must pause";
  EXPECT_EQ(actionCalls, 0) << "the actions of a hidden page must pause";

  root()->OpenInterface(Page::Settings);
  EXPECT_TRUE(effect->children().empty()) << "the effect must not continue";
  run(2.5f);  // enough for two calls, because one comes after each second
  EXPECT_EQ(timerCalls, 2);
  EXPECT_EQ(actionCalls, 2);
}

// Returns the number of actions that run on the node and its descendants.
int countActions(const engine::Node& node) {
  int actions = node.runningActionCount();
  for (const auto& child : node.children()) {
    actions += countActions(*child);
  }
  return actions;
}

// If a page started the same movement again with each visit, the movement would become faster and faster. So the fourth
// visit must not have more actions than the second one. The first visit doesn't count, because it loads the page.
TEST_F(ScreenVisits, ReopenedPageStartsNoActionTwice) {
  Data::g_player.level = 60;
  for (int id = 1; id <= Page::kLastId; ++id) {
    if (!Screens::hasPage(id)) continue;
    int actionsAtSecondVisit = 0;
    for (int visit = 1; visit <= 4; ++visit) {
      root()->OpenInterface(id);
      skipPendingReplies();
      run(0.5f);
      const int actions = countActions(*root());
      if (visit == 2) actionsAtSecondVisit = actions;
      if (visit == 4) {
        EXPECT_LE(actions, actionsAtSecondVisit) << "page " << id << " has started actions again";
      }
      const int otherPage = id == Page::Settings ? Page::Mall : Page::Settings;
      root()->OpenInterface(otherPage);
      run(0.1f);
    }
  }
}

}  // namespace
}  // namespace Halvorn
