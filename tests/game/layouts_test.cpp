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

// Everything that a screen goes through, whatever it is.
void live(const engine::Ref<engine::Node>& screen) {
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

// A misspelt name, a missing text or picture: each is said in a line when the layout is read.
TEST_F(Layouts, HaveAllThatTheirScreensNameAndNothingIsMissing) {
  const std::filesystem::path content = kContentFolder;
  Data::g_player.level = 2;  // some screens take the numbers of the level, and of the one before, at once
  for (const auto& file : std::filesystem::recursive_directory_iterator(content / "layout")) {
    const std::string name = file.path().lexically_relative(content).string();
    // The frames of the kit stand in layouts of screens, who answer their buttons.
    if (file.path().extension() != ".layout" || name.starts_with("layout/kit/")) continue;
    std::vector<std::string> complaints;
    const auto sink = engine::setLogSink([&](const std::string& line) { complaints.push_back(line); });
    const auto screen = engine::cast<CGameLayer>(engine::readLayout(name));
    engine::setLogSink(sink);
    // What is no screen itself stands in one, who answers its buttons.
    if (!screen) {
      std::erase_if(complaints,
                    [](const std::string& line) { return line.find("handler of the screen") != line.npos; });
    }
    // Nobody has told the screen yet whom it is about.
    std::erase_if(complaints, [](const std::string& line) { return line.ends_with("[0] failed"); });
    EXPECT_THAT(complaints, testing::IsEmpty()) << name;
  }
}

TEST_F(Layouts, OpenAndCloseAndLeaveNothingBehind) {
  const std::filesystem::path content = kContentFolder;
  for (const auto& file : std::filesystem::recursive_directory_iterator(content / "layout")) {
    if (file.path().extension() != ".layout") continue;
    const std::string name = file.path().lexically_relative(content).string();
    SCOPED_TRACE(name);
    int living = 0;
    bool pilesUp = true;  // a first round may leave what is kept for the next ones
    for (int round = 1; pilesUp && round <= 4; ++round) {
      // Requests of screens that nobody answers end in a new login, which would tell again and again that it fails.
      root()->setStatus(Game::CRootScene::Idle);
      live(engine::readLayout(name));
      root()->ClosePopups();
      root()->HideBars();
      g_RemoveGrayLayer();
      run(3);  // until no tip is left
      engine::director().textures().dropUnused();
      pilesUp = round == 1 || engine::Object::livingCount() > living;
      living = engine::Object::livingCount();
    }
    EXPECT_FALSE(pilesUp) << "up to " << living << " objects";
  }
}

// Layouts come with updates, too, and may put a row where nobody tells it what a tap does.
TEST_F(Layouts, RowsWaitForWhoTellsThemWhatATapDoes) {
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

TEST_F(Layouts, CallScreensByTheNamesOfTheirClasses) {
  EXPECT_EQ(classNameInLayouts(typeid(CGameLayer)), "CGameLayer");
  for (const char* name : {"CHeroCard", "CHeroLayer", "NobleBattleLayer", "CHuodongLayer"}) {
    EXPECT_TRUE(engine::layoutClasses().find(name)) << name;
  }
}

// Rows and parts of pages stand in their places even then, and what they are told must not hurt.
TEST_F(Layouts, AreMissedWithoutHarm) {
  const auto sink = engine::setLogSink([](const std::string&) {});  // each part that is missing has its line
  const std::filesystem::path content = kContentFolder;
  for (const auto& file : std::filesystem::recursive_directory_iterator(content / "layout")) {
    if (file.path().extension() != ".layout") continue;
    const auto screen = engine::cast<CGameLayer>(engine::readLayout(file.path().lexically_relative(content).string()));
    const auto* make = screen ? engine::layoutClasses().find(classNameInLayouts(typeid(*screen))) : nullptr;
    if (!make) continue;
    SCOPED_TRACE(file.path().filename().string());
    root()->setStatus(Game::CRootScene::Idle);
    const auto bare = engine::cast<CGameLayer>((*make)());
    bare->onLoaded();
    live(bare);
    root()->ClosePopups();
  }
  engine::setLogSink(sink);
}

}  // namespace
}  // namespace Halvorn
