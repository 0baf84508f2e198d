#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Strip.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using Direction = engine::Direction;

constexpr int kCells = 10;
constexpr float kCellLength = 100;  // distance from the start of a cell to that of the next one

// A table of empty cells. It records the tapped cells and counts the touches.
class Cells : public UIExt::CTableViewBaseLayer {
 public:
  explicit Cells(engine::Size window, Direction direction) {
    constexpr engine::Size kCellSize{100, 90};
    const float spacing = kCellLength - (direction == Direction::Vertical ? kCellSize.height : kCellSize.width);
    SetTableViewinfo({.window = window, .cell = kCellSize, .spacing = spacing, .direction = direction});
    InitTableViewLayer();
  }
  int numberOfCellsInTableView(engine::TableView*) override { return kCells; }
  void UpdateCellAtIndex(engine::TableCell&, int) override {}
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override {
    EXPECT_TRUE(table().getTheTouch()) << "during a notification, the table must give access to the touch";
    tappedCells.push_back(cell->index());
  }
  void tableTouchEnded(engine::TableView*) override { ++endedTouches; }

  std::vector<int> tappedCells;
  int endedTouches = 0;
};

class TableViews : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    root()->HideBars();
  }
  void TearDown() override {
    if (cells_) cells_->removeFromParent();
    GameTest::TearDown();
  }
  // Shows a new table in the bottom left corner of the screen, in place of the previous one.
  CTableViewEX& show(engine::Size window, Direction direction) {
    if (cells_) cells_->removeFromParent();
    cells_ = engine::make<Cells>(window, direction);
    root()->addChild(cells_);
    return cells_->table();
  }

  engine::Ref<Cells> cells_;
};

TEST_F(TableViews, TableStopsAtAWholeCellAfterADrag) {
  struct Case {
    const char* drag;
    float offsetBefore;
    float draggedDistance;  // negative towards the end of the table
    float secondsUntilStop;
    float finalOffset;
  };
  constexpr Case kCases[] = {
      {"forwards by more than half a cell", -200, -60, 0.25f, -300},
      {"backwards by less than half a cell", -300, 40, 0.25f, -300},
      {"forwards by less than half a cell", -200, -30, 0.19f, -200},
      {"backwards by more than half a cell", -300, 70, 0.19f, -200},
      {"to a point beside the start of a cell", -210, 9, 0.1f, -201},
      {"to the end of the table, where no cell begins", -600, -50, 0.1f, -650},
  };
  CTableViewEX& table = show({350, 90}, Direction::Horizontal);
  table.setEnableAdjust(true);
  for (const Case& each : kCases) {
    SCOPED_TRACE(each.drag);
    table.setOffset({each.offsetBefore, 0});
    drag({200, 50}, {200 + each.draggedDistance, 50});
    const float offsetAfterDrag = each.offsetBefore + each.draggedDistance;
    const bool mustScroll = offsetAfterDrag != each.finalOffset;
    if (mustScroll) {
      run(each.secondsUntilStop - 0.05f);
      EXPECT_NE(table.offset().x, each.finalOffset) << "the player must see the table scroll";
      run(0.08f);
    }
    EXPECT_FLOAT_EQ(table.offset().x, each.finalOffset);
    run(1);
    EXPECT_FLOAT_EQ(table.offset().x, each.finalOffset) << "the table must stay there";
  }

  CTableViewEX& list = show({100, 350}, Direction::Vertical);
  list.setEnableAdjust(true);
  drag({50, 100}, {50, 170});
  run(1);
  EXPECT_FLOAT_EQ(list.offset().y, list.minOffset().y + kCellLength) << "a drag by 70 points goes on to the next cell";
}

TEST_F(TableViews, TableScrollsOnlyToACellThatIsntVisible) {
  CTableViewEX& table = show({350, 90}, Direction::Horizontal);
  EXPECT_TRUE(table.wasMovedByPlayer()) << "this is the default, which only scrollToCell changes";
  table.scrollToCell(2);
  EXPECT_FLOAT_EQ(table.offset().x, 0) << "the whole cell is visible already";
  EXPECT_FALSE(table.wasMovedByPlayer());
  table.scrollToCell(3);
  EXPECT_FLOAT_EQ(table.offset().x, -3 * kCellLength);
  EXPECT_EQ(table.getCellByViewPoint({150, 50}), 4) << "cell 3 is at the left end of the window, and cell 4 follows";
  EXPECT_TRUE(cells_->isLeftArrowFlash() && cells_->isRightArrowFlash()) << "the table continues on both sides";
  drag({200, 50}, {190, 50});
  EXPECT_TRUE(table.wasMovedByPlayer());

  CTableViewEX& list = show({100, 350}, Direction::Vertical);
  list.scrollToCell(4);
  EXPECT_EQ(list.getCellByViewPoint({50, 345}), 4) << "the cell is at the top of the window";
}

// The mouse wheel scrolls a list by simulated drags. Unlike a finger, they can't pull the list past its end.
TEST_F(TableViews, SimulatedDragNeitherTapsACellNorPassesTheEnd) {
  CTableViewEX& list = show({100, 350}, Direction::Vertical);
  const float start = list.offset().y;
  for (const float expectedOffset : {start + 60, start + 120, start + 180}) {
    list.simulateDrag({50, 100}, {0, 60});
    run(0.1f);
    EXPECT_FLOAT_EQ(list.offset().y, expectedOffset);
  }
  list.simulateDrag({50, 100}, {0, 6000});
  EXPECT_FLOAT_EQ(list.offset().y, 0) << "the list must stop at its end";
  EXPECT_FALSE(list.isDragging());
  EXPECT_THAT(cells_->tappedCells, ElementsAre());
}

// The shadow becomes darker with the pulled distance. It is complete when this is half the height of the list.
TEST_F(TableViews, ListShowsAShadowWhileItIsPulledPastAnEnd) {
  constexpr int kHalf = 127, kFull = 255;  // opacities
  constexpr int kAnyOrder = 0;
  CTableViewEX& list = show({100, 400}, Direction::Vertical);
  const auto shadows = engine::Node::create();
  root()->addChild(shadows);
  list.addEndShadows(*shadows, kAnyOrder);
  const engine::Node &top = *shadows->children()[0], &bottom = *shadows->children()[1];

  auto& touches = engine::director().touches();
  touches.began(0, {50, 300});
  touches.moved(0, {50, 200});
  EXPECT_EQ(top.opacity(), kHalf);
  touches.moved(0, {50, 50});
  EXPECT_EQ(top.opacity(), kFull);
  EXPECT_EQ(bottom.opacity(), 0);
  touches.ended(0, {50, 50});
  run(0.5f);
  EXPECT_EQ(top.opacity(), 0);

  list.setOffset({0, 0});
  touches.began(0, {50, 100});
  touches.moved(0, {50, 200});
  EXPECT_EQ(bottom.opacity(), kHalf);
  touches.moved(0, {50, 60});
  run(0.5f);
  EXPECT_EQ(bottom.opacity(), 0) << "the list has left its end";
  touches.ended(0, {50, 60});
  shadows->removeFromParent();
}

TEST_F(TableViews, TableReportsTapsDragsAndSwipes) {
  CTableViewEX& table = show({350, 90}, Direction::Horizontal);
  std::vector<std::string> reports;
  table.setScaleSpriteCallback([&](engine::TableCell& cell, bool isPressed) {
    reports.push_back((isPressed ? "pressed " : "released ") + std::to_string(cell.index()));
  });
  table.setSwitchPageCallback([&](bool isToTheRight) { reports.emplace_back(isToTheRight ? "right" : "left"); });
  const auto reportsOfDrag = [&](engine::Point from, engine::Point to) {
    reports.clear();
    drag(from, to);
    return reports;
  };

  EXPECT_THAT(reportsOfDrag({150, 40}, {156, 40}), ElementsAre("pressed 1")) << "a movement by 6 points is a tap";
  EXPECT_THAT(cells_->tappedCells, ElementsAre(1));
  EXPECT_THAT(reportsOfDrag({150, 40}, {158, 40}), ElementsAre("pressed 1", "released 1"))
      << "a movement by 8 points is a drag";
  EXPECT_THAT(reportsOfDrag({150, 10}, {210, 50}), ElementsAre("pressed 1", "released 1", "right"));
  EXPECT_THAT(reportsOfDrag({150, 10}, {210, 70}), ElementsAre("pressed 1", "released 1"))
      << "the direction is too steep for a swipe";
  table.setOffset({});
  EXPECT_THAT(reportsOfDrag({250, 10}, {190, 10}), ElementsAre("pressed 2", "released 2", "left"));
  EXPECT_THAT(cells_->tappedCells, ElementsAre(1)) << "drags and swipes must not tap a cell";
  EXPECT_EQ(cells_->endedTouches, 5);
}

TEST_F(TableViews, StripScrollsUntilTheWholeChosenCellIsVisible) {
  const auto strip =
      engine::make<Strip>(engine::Size{350, 90}, kCellLength, [](int, bool) { return engine::Node::create(); });
  std::vector<int> chosenCells;
  strip->onChoose([&](int index) { chosenCells.push_back(index); });
  strip->setCount(kCells);
  root()->addChild(strip);
  struct Case {
    const char* tappedCell;
    float tappedX, expectedOffset;
  };
  for (const Case& each : {Case{"cell 3, of which a half is visible", 320, -50},
                           {"cell 3, which is chosen already", 320, -50},
                           {"cell 0, of which a half is visible", 20, 0},
                           {"cell 1, which is completely visible", 150, 0}}) {
    tap(engine::Point{each.tappedX, 40});
    EXPECT_FLOAT_EQ(strip->table().offset().x, each.expectedOffset) << each.tappedCell;
  }
  EXPECT_THAT(chosenCells, ElementsAre(3, 0, 1));
  strip->removeFromParent();
}

TEST_F(TableViews, ClosedListCreatesNoRows) {
  std::vector<std::string> names(kCells, "云边鹤");
  const auto list = engine::make<RowList>(
      engine::Size{100, 350}, [&](int index) { return engine::Label::create(names.at(index), "Song", 20); },
      kCellLength);
  list->setCount(kCells);
  root()->addChild(list);
  auto& touches = engine::director().touches();
  touches.began(0, {50, 300});
  touches.moved(0, {50, 20});
  EXPECT_LT(list->table().offset().y, list->table().minOffset().y) << "the list is pulled past its end";
  EXPECT_FALSE(list->row(3)) << "only visible rows exist";
  names.clear();  // from now on, the creation of a row throws an exception
  list->removeFromParent();
  touches.ended(0, {50, 20});

  names.assign(kCells, "段清川");
  root()->addChild(list);
  run(0.1f);
  EXPECT_EQ(text(list->row(3)), "段清川") << "the list is no longer pulled past its end, so this row is visible";
  list->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
