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

// Returns the names of all layout files, such as "layout/HelpLayer.layout".
std::vector<std::string> layoutNames() {
  const std::filesystem::path content = kContentFolder;
  std::vector<std::string> names;
  for (const auto& file : std::filesystem::recursive_directory_iterator(content / "layout")) {
    if (file.path().extension() == ".layout") names.push_back(file.path().lexically_relative(content).string());
  }
  return names;
}

// Opens, refreshes and closes a screen twice. The first time, closing it only pauses its actions and timers. The second
// time, they end.
void openAndClose(const engine::Ref<engine::Node>& screen) {
  ASSERT_TRUE(screen);

  // The requests of earlier screens got no reply, so the game may try to log in again. Each try would fail and show a
  // tip. This status ends the tries.
  Game::g_RootScene->setStatus(Game::CRootScene::Idle);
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

class Layouts : public GameTest {
 protected:
  // Reads a layout. Returns what the engine logs meanwhile: an error for each misspelt name, and for each missing text
  // or picture.
  static std::vector<std::string> errorsInLayout(const std::string& name) {
    // This folder contains frames that other layouts include. Only the screens of those layouts have handlers for the
    // buttons in the frames.
    if (name.starts_with("layout/kit/")) return {};

    Data::g_player.level = 2;  // some screens read the table rows of this level and of the one before
    std::vector<std::string> errors;
    const auto formerSink = engine::setLogSink([&](const std::string& line) { errors.push_back(line); });
    const auto screen = engine::cast<CGameLayer>(engine::readLayout(name));
    engine::setLogSink(formerSink);

    // A layout without a screen of its own is a part of another layout, whose screen has the handlers for both. So it's
    // no error if such a handler is missing.
    if (!screen) {
      std::erase_if(errors, [](const std::string& line) { return line.find("handler of the screen") != line.npos; });
    }
    // Some screens look for the table row of their hero or item. Here they have none, so they look for the id 0.
    std::erase_if(errors, [](const std::string& line) { return line.ends_with("[0] failed"); });
    return errors;
  }

  // Returns whether each visit of a screen leaves more objects behind than the one before. The first visit doesn't
  // count, because it may create objects that the game keeps.
  static bool leavesObjectsBehind(const std::string& layoutName) {
    int objects = objectsAfterVisit(layoutName);
    for (int tries = 0; tries < 3; ++tries) {
      const int objectsBefore = objects;
      objects = objectsAfterVisit(layoutName);
      if (objects <= objectsBefore) return false;
    }
    return true;
  }

  // Creates, opens and closes the screen of a layout, but without this layout. Does nothing if the layout has no screen
  // of its own.
  static void visitScreenWithoutLayout(const std::string& layoutName) {
    const auto formerSink = engine::setLogSink([](const std::string&) {});  // each missing node logs a line
    const auto screen = engine::cast<CGameLayer>(engine::readLayout(layoutName));
    const auto* createScreen = screen ? engine::layoutClasses().find(classNameInLayouts(typeid(*screen))) : nullptr;
    if (createScreen) {
      const auto screenWithoutLayout = engine::cast<CGameLayer>((*createScreen)());
      screenWithoutLayout->onLoaded();
      openAndClose(screenWithoutLayout);
      root()->ClosePopups();
    }
    engine::setLogSink(formerSink);
  }

 private:
  // Opens and closes the screen of a layout. Returns the number of objects that exist afterwards.
  static int objectsAfterVisit(const std::string& layoutName) {
    openAndClose(engine::readLayout(layoutName));
    root()->ClosePopups();
    root()->HideBars();
    g_RemoveGrayLayer();
    run(3);  // all tips disappear
    engine::director().textures().dropUnused();
    return engine::Object::livingCount();
  }
};

TEST_F(Layouts, AllFilesCanBeReadWithoutErrors) {
  for (const std::string& name : layoutNames()) {
    EXPECT_THAT(errorsInLayout(name), testing::IsEmpty()) << name;
  }
}

TEST_F(Layouts, ClosedScreensLeaveNoObjectsBehind) {
  for (const std::string& name : layoutNames()) {
    EXPECT_FALSE(leavesObjectsBehind(name)) << name;
  }
}

// Returns the visible buttons in the node. The result stays valid if a tap removes one of them.
std::vector<engine::Ref<engine::Button>> visibleButtons(engine::Node& node) {
  std::vector<engine::Ref<engine::Button>> buttons;
  engine::forEachSeen(node, [&](engine::Node& part) {
    if (auto* button = dynamic_cast<engine::Button*>(&part)) buttons.emplace_back(button);
  });
  return buttons;
}

// These layouts are parts of screens, and each screen sets the functions of the buttons in its parts. But a downloaded
// layout can contain such a part elsewhere. Its buttons then have no functions, and must ignore the tap.
TEST_F(Layouts, ButtonOutsideItsUsualScreenThrowsNoException) {
  for (const char* name :
       {"layout/Active/ActiveItem.layout", "layout/Active/ClaimRow.layout", "layout/Active/HongbaoItem.layout",
        "layout/Active/MerchantItem.layout", "layout/hd/ReincarnationChapterBattle.layout",
        "layout/hd/ReincarnationChapterCell.layout", "layout/hd/ReincarnationChapterLayer.layout",
        "layout/skill/SkillChangeItemLayer.layout", "layout/skill/SkillExchangeItemLayer.layout",
        "layout/skill/SkillItemLayer.layout", "layout/skill/SkillMercenaryItemLayer.layout",
        "layout/wj/HeartMethodItemLayer.layout", "layout/wj/HeartSlot.layout"}) {
    const auto part = engine::readLayout(name);
    ASSERT_TRUE(part) << name;
    root()->addChild(part);
    for (const auto& button : visibleButtons(*part)) {
      EXPECT_NO_THROW(button->click()) << name << ": " << button->name();
    }
    part->removeFromParent();
  }
}

TEST_F(Layouts, ClassNamesInLayoutsHaveNoNamespace) {
  EXPECT_EQ(classNameInLayouts(typeid(Halvorn::CGameLayer)), "CGameLayer");
}

TEST_F(Layouts, ScreensCanBeFoundByTheirNamesInLayouts) {
  for (const char* name : {"CHeroLayer",        // a page
                           "CHeroCard",         // a part of a page
                           "NobleBattleLayer",  // another name of CNobleBattleLayer, from the servers' layouts
                           "CHuodongLayer"}) {  // another name of CQiyuLayer, from the servers' layouts
    EXPECT_TRUE(engine::layoutClasses().find(name)) << name;
  }
}

// A page creates its rows and its other parts even if their layouts are missing, and calls their functions.
TEST_F(Layouts, ScreensDontCrashWithoutTheirLayouts) {
  for (const std::string& name : layoutNames()) {
    SCOPED_TRACE(name);
    visitScreenWithoutLayout(name);
  }
}

}  // namespace
}  // namespace Halvorn
