#include <filesystem>

#include "Classes/Base/GuideMask.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/TextFieldLayer.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

// Pictures of what the screens share, to look at beside those of the gallery.
class Gallery : public GameTest {
 protected:
  static void save(const std::string& name) {
    run(0.1f);
    const std::filesystem::path folder = std::filesystem::path(HALVORN_CONTENT_DIR) / "../gallery";
    std::filesystem::create_directories(folder);
    EXPECT_TRUE(engine::director().savePicture(folder / name));
  }
};

TEST_F(Gallery, TheGuideSpeaksAndPoints) {
  root()->OpenInterface(Page::Hub);
  g_bIsFirstStep = false;
  guideTo(2001);
  save("guide_speaks.png");
  tap(engine::Point{240, 500});
  save("guide_points.png");
}

class Faces : public UIExt::CTableViewBaseLayer {
  int numberOfCellsInTableView(engine::TableView*) override { return 12; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override {
    const auto face = engine::Sprite::create(formatText("texture/wuj/a/wj_a_%04d.png", index % 3 + 1));
    face->setPosition(50, 50);
    cell.addChild(face);
  }
};

TEST_F(Gallery, ATableIsDraggedAndAListPulledPastItsEnd) {
  root()->HideBars();
  const auto page = engine::parseLayout(R"(
      <layer>
        <sprite at="240 400" picture="texture/pic/login.png"/>
        <slice at="240 500" box="460 480" like="panel"/>
        <layer name="list" at="40 300" box="400 400"/>
      </layer>)",
                                        "tables");
  root()->addChild(page);
  const auto rows = RowList::over(engine::Ref(page->find("list")), 60, [](int index) {
    const auto row = engine::Sprite::create("texture/pic/bg_select_cell.png");
    row->setAnchor(0, 0);
    const auto number = engine::Label::create(std::to_string(index));
    number->setPosition(200, 30);
    row->addChild(number);
    return row;
  });
  rows->setCount(20);
  const auto faces = engine::make<Faces>();
  faces->SetTableViewinfo(
      {.window = {300, 100}, .at = {90, 100}, .cell = {100, 100}, .direction = engine::Direction::Horizontal});
  faces->InitTableViewLayer();
  faces->table().setEnableAdjust(true);
  page->addChild(faces);

  auto& touches = engine::director().touches();
  touches.began(0, {300, 150});
  touches.moved(0, {160, 150});
  touches.began(1, {200, 500});
  touches.moved(1, {200, 350});
  save("tables_dragged.png");
  touches.ended(0, {160, 150});
  touches.ended(1, {200, 350});
  run(1);
  save("tables_at_rest.png");
  page->removeFromParent();
}

TEST_F(Gallery, ACursorStandsInATextOfTwoLines) {
  root()->HideBars();
  const auto page = engine::parseLayout(R"(<layer><slice at="240 105" box="400 80" like="field"/></layer>)", "text");
  const auto input = CTextFieldTTFLayer::create();
  input->SetSizePos({{58, 80}, {}});
  input->InitTextFieldInfoWithOutDimensions("", 256);
  input->setString("今晚八点，帮会试炼，请大家准时参加，不要迟到，谢谢各位");
  page->addChild(input);
  root()->addChild(page);
  tap(engine::Point{150, 125});
  save("text_field.png");
  page->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
