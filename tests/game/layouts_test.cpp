#include <filesystem>

#include "Classes/Base/Guide.h"
#include "engine/Button.h"
#include "engine/Layout.h"
#include "engine/Log.h"
#include "engine/Seen.h"
#include "tests/game/GameTest.h"
#include "tests/support/Places.h"

namespace Halvorn {
namespace {

using Layouts = GameTest;

// Returns the names of all layout files, such as "layout/HelpLayer.layout".
std::vector<std::string> layoutNames() {
  const std::filesystem::path content = kContentFolder;
  std::vector<std::string> names;
  for (const auto& file : std::filesystem::recursive_directory_iterator(content / "layout")) {
    if (file.path().extension() == ".layout") names.push_back(file.path().lexically_relative(content).string());
  }
  return names;
}

// Opens, refreshes and closes a screen twice: first it is kept, then it is cleaned up.
void openAndClose(const engine::Ref<engine::Node>& screen) {
  ASSERT_TRUE(screen);
  auto* layer = dynamic_cast<CGameLayer*>(screen.get());
  for (const auto cleanUp : {engine::Node::CleanUp::No, engine::Node::CleanUp::Yes}) {
    Game::g_RootScene->addChild(screen);
    engine::director().step(1.0f / 60);
    if (layer) layer->updateLayer();
    engine::director().step(1.0f / 60);
    screen->removeFromParent(cleanUp);
  }
  if (layer) layer->ReleaseRelative();
}

// The engine logs a line for each misspelt name and for each missing text or picture.
TEST_F(Layouts, CanBeReadWithoutErrors) {
  Data::g_player.level = 2;  // some screens read the table rows of this level and of the one before
  for (const std::string& name : layoutNames()) {
    // The frames of the kit are parts of other layouts. The screens of those layouts handle their buttons.
    if (name.starts_with("layout/kit/")) continue;
    std::vector<std::string> errors;
    const auto formerSink = engine::setLogSink([&](const std::string& line) { errors.push_back(line); });
    const auto screen = engine::cast<CGameLayer>(engine::readLayout(name));
    engine::setLogSink(formerSink);

    // Layouts without a screen of their own are also parts of other layouts.
    if (!screen) {
      std::erase_if(errors, [](const std::string& line) { return line.find("handler of the screen") != line.npos; });
    }
    // Some screens look for a table row with the id 0, because the test gives them no hero or item to show.
    std::erase_if(errors, [](const std::string& line) { return line.ends_with("[0] failed"); });
    EXPECT_THAT(errors, testing::IsEmpty()) << name;
  }
}

TEST_F(Layouts, OpenAndCloseWithoutLeavingObjectsBehind) {
  for (const std::string& name : layoutNames()) {
    SCOPED_TRACE(name);
    int objects = 0;
    bool hasNewObjects = true;
    for (int round = 1; hasNewObjects && round <= 4; ++round) {
      // If a screen's request gets no reply, the game returns to the login, and would keep showing tips about that.
      root()->setStatus(Game::CRootScene::Idle);
      openAndClose(engine::readLayout(name));
      root()->ClosePopups();
      root()->HideBars();
      g_RemoveGrayLayer();
      run(3);  // all tips disappear
      engine::director().textures().dropUnused();

      // The first round may create objects that the game keeps for the next ones.
      hasNewObjects = round == 1 || engine::Object::livingCount() > objects;
      objects = engine::Object::livingCount();
    }
    EXPECT_FALSE(hasNewObjects) << "there are " << objects << " objects, more than in each round before";
  }
}

// A downloaded layout can contain such a row in a place where no screen sets the function for its taps.
TEST_F(Layouts, TapsOnRowsWithoutAScreenDoNothing) {
  for (const char* name : {"layout/Active/ActiveItem.layout", "layout/Active/ClaimRow.layout",
                           "layout/Active/HongbaoItem.layout", "layout/Active/MerchantItem.layout",
                           "layout/hd/ReincarnationChapterBattle.layout", "layout/hd/ReincarnationChapterLayer.layout",
                           "layout/skill/SkillChangeItemLayer.layout", "layout/skill/SkillExchangeItemLayer.layout",
                           "layout/skill/SkillItemLayer.layout", "layout/skill/SkillMercenaryItemLayer.layout",
                           "layout/wj/HeartMethodItemLayer.layout", "layout/wj/HeartSlot.layout"}) {
    const auto row = engine::readLayout(name);
    ASSERT_TRUE(row) << name;
    root()->addChild(row);
    std::vector<engine::Ref<engine::Button>> buttons;
    engine::forEachSeen(*row, [&](engine::Node& node) {
      if (auto* button = dynamic_cast<engine::Button*>(&node)) buttons.emplace_back(button);
    });
    for (const auto& button : buttons) {
      EXPECT_NO_THROW(button->click()) << name << ": " << button->name();
    }
    row->removeFromParent();
  }
}

TEST_F(Layouts, FindScreensByTheNamesOfTheirClasses) {
  EXPECT_EQ(classNameInLayouts(typeid(CGameLayer)), "CGameLayer");
  for (const char* name : {"CHeroCard", "CHeroLayer", "NobleBattleLayer", "CHuodongLayer"}) {
    EXPECT_TRUE(engine::layoutClasses().find(name)) << name;
  }
}

// If the layout of a row or of a part of a page is missing, the page still creates the part and calls its functions.
TEST_F(Layouts, ScreensWorkWithoutTheirLayouts) {
  const auto formerSink = engine::setLogSink([](const std::string&) {});  // each missing node logs a line
  for (const std::string& name : layoutNames()) {
    const auto screen = engine::cast<CGameLayer>(engine::readLayout(name));
    const auto* create = screen ? engine::layoutClasses().find(classNameInLayouts(typeid(*screen))) : nullptr;
    if (!create) continue;
    SCOPED_TRACE(name);
    root()->setStatus(Game::CRootScene::Idle);
    const auto screenWithoutLayout = engine::cast<CGameLayer>((*create)());
    screenWithoutLayout->onLoaded();
    openAndClose(screenWithoutLayout);
    root()->ClosePopups();
  }
  engine::setLogSink(formerSink);
}

}  // namespace
}  // namespace Halvorn
