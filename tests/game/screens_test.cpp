#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Guide.h"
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
      const int before = engine::Object::living();
      visit(name, *root());
      run(0.1f);
      left = engine::Object::living() - before;
    }
    EXPECT_LE(left, 0);
  }
}

}  // namespace
}  // namespace Halvorn
