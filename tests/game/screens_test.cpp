#include "Classes/Base/Screens.h"
#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Guide.h"
#include "Classes/Extern/EffectNode.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using Screens = GameTest;

void visit(const std::string& className, engine::Node& stage) {
  const auto screen = engine::parseLayout("<layer class=\"" + className + "\"/>", className);
  ASSERT_TRUE(screen);
  for (int times = 0; times < 2; ++times) {
    stage.addChild(screen);
    engine::director().step(0.1f);
    if (auto* layer = dynamic_cast<CGameLayer*>(screen.get())) layer->updateLayer();
    screen->removeFromParent();
    g_RemoveGrayLayer();
  }
}

// Layouts are changed by hand and by downloads, and a screen may come and go in any state of the game.
TEST_F(Screens, LiveWithoutTheirPartsAndLeaveNothingBehind) {
  for (const auto& [name, create] : engine::layoutClasses().all()) {
    SCOPED_TRACE(name);
    visit(name, *root());  // loads what stays: pictures, and the bars of the hub
    run(0.1f);
    // The running text of the bars may change in between, but not every time.
    int left = 1;
    for (int times = 0; times < 3 && left > 0; ++times) {
      const int before = engine::Object::livingCount();
      visit(name, *root());
      run(0.1f);
      if (engine::Object::livingCount() > before) run(4);  // it may have said something in a tip
      left = engine::Object::livingCount() - before;
    }
    EXPECT_LE(left, 0);
  }
}

// Pages are kept: what one has begun goes on when it is shown again, but for effects, which are about a moment.
TEST_F(Screens, GoOnWhenTheyAreShownAgain) {
  engine::Node* page = root()->LoadInterfaceLayer(Page::Settings);
  int seconds = 0, turns = 0;
  page->schedule("count", [&](float) { ++seconds; }, {.interval = 1});
  page->run(engine::act::forever(engine::act::sequence(engine::act::delay(1), engine::act::call([&] { ++turns; }))));
  root()->OpenInterface(Page::Settings);
  UIExt::playEffect(*page, 902, {240, 400});
  const engine::Ref effect(page->children().back());
  run(0.2f);
  EXPECT_FALSE(effect->children().empty());
  root()->OpenInterface(Page::Mall);
  run(5);
  EXPECT_EQ(seconds + turns, 0) << "while nobody sees it";
  root()->OpenInterface(Page::Settings);
  EXPECT_TRUE(effect->children().empty());
  run(2.5f);
  EXPECT_EQ(seconds, 2);
  EXPECT_EQ(turns, 2);
}

int actionsIn(const engine::Node& node) {
  int actions = node.runningActionCount();
  for (const auto& child : node.children()) {
    actions += actionsIn(*child);
  }
  return actions;
}

// Whatever begins a movement with each visit would let it run twice as fast.
TEST_F(Screens, BeginNothingTwice) {
  Data::g_player.level = 60;
  for (int id = 1; id <= 156; ++id) {
    if (!Halvorn::Screens::hasPage(id)) continue;
    int second = 0;
    for (int visit = 1; visit <= 4; ++visit) {
      root()->OpenInterface(id);
      skipPendingReplies();
      run(0.5f);
      const int actions = actionsIn(*root());
      if (visit == 2) second = actions;
      if (visit == 4) {
        EXPECT_LE(actions, second) << "page " << id;
      }
      root()->OpenInterface(id == Page::Settings ? Page::Mall : Page::Settings);
      run(0.1f);
    }
  }
}

}  // namespace
}  // namespace Halvorn
