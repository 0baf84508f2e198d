#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Strip.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using Direction = engine::Direction;

constexpr int kCells = 10;
constexpr float kCellLength = 100;  // distance from the start of a cell to that of the next one

// Windows of a horizontal table and of a vertical list. Each shows three and a half cells. The offset is negative: at
// -200, the table's window begins with cell 2.
constexpr engine::Size kTableWindow{350, 90}, kListWindow{100, 350};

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
  constexpr engine::Point kInTable{200, 50};
  CTableViewEX& table = show(kTableWindow, Direction::Horizontal);
  table.setEnableAdjust(true);
  for (const Case& each : kCases) {
    SCOPED_TRACE(each.drag);
    table.setOffset({each.offsetBefore, 0});
    drag(kInTable, kInTable + engine::Point{each.draggedDistance, 0});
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
}

TEST_F(TableViews, ListStopsAtAWholeCellAfterADrag) {
  CTableViewEX& list = show(kListWindow, Direction::Vertical);
  list.setEnableAdjust(true);
  const float offsetOfFirstCell = list.minOffset().y;
  drag({50, 100}, {50, 170});
  run(1);
  EXPECT_FLOAT_EQ(list.offset().y, offsetOfFirstCell + kCellLength)
      << "the list must go on to the second cell, because the drag was longer than half a cell";
}

TEST_F(TableViews, TableScrollsOnlyToACellThatIsntVisible) {
  CTableViewEX& table = show(kTableWindow, Direction::Horizontal);
  table.scrollToCell(2);
  EXPECT_FLOAT_EQ(table.offset().x, 0) << "the whole cell is visible already";
  table.scrollToCell(3);
  EXPECT_FLOAT_EQ(table.offset().x, -3 * kCellLength) << "the window must begin with cell 3";
  constexpr engine::Point kInSecondVisibleCell{150, 50};
  EXPECT_EQ(table.getCellByViewPoint(kInSecondVisibleCell), 4) << "the window must begin with cell 3";
  EXPECT_TRUE(cells_->isLeftArrowFlash()) << "the table continues to the left of cell 3";
  EXPECT_TRUE(cells_->isRightArrowFlash()) << "the table continues to the right of the window";

  constexpr engine::Point kTopOfList{50, 345};
  CTableViewEX& list = show(kListWindow, Direction::Vertical);
  list.scrollToCell(4);
  EXPECT_EQ(list.getCellByViewPoint(kTopOfList), 4) << "the window must begin with cell 4";
}

TEST_F(TableViews, TableReportsWhetherThePlayerHasMovedIt) {
  CTableViewEX& table = show(kTableWindow, Direction::Horizontal);
  EXPECT_TRUE(table.wasMovedByPlayer()) << "this is the value until the game scrolls the table";
  table.scrollToCell(2);
  EXPECT_FALSE(table.wasMovedByPlayer()) << "the game has moved the table";
  drag({200, 50}, {190, 50});
  EXPECT_TRUE(table.wasMovedByPlayer()) << "the player has dragged the table";
}

// The mouse wheel scrolls a list by simulated drags. Unlike a finger, they can't pull the list past its end.
TEST_F(TableViews, SimulatedDragNeitherTapsACellNorPassesTheEnd) {
  constexpr engine::Point kInList{50, 100}, kMovement{0, 60}, kMovementPastEnd{0, 6000};
  CTableViewEX& list = show(kListWindow, Direction::Vertical);
  const float start = list.offset().y;
  for (const float drags : {1.0f, 2.0f, 3.0f}) {
    list.simulateDrag(kInList, kMovement);
    run(0.1f);
    EXPECT_FLOAT_EQ(list.offset().y, start + drags * kMovement.y);
  }
  list.simulateDrag(kInList, kMovementPastEnd);
  EXPECT_FLOAT_EQ(list.offset().y, 0) << "the list must stop at its end";
  EXPECT_FALSE(list.isDragging());
  EXPECT_THAT(cells_->tappedCells, ElementsAre());
}

// The shadow becomes darker with the pulled distance. It is complete when this is half the height of the list.
TEST_F(TableViews, ListShowsAShadowWhileItIsPulledPastAnEnd) {
  constexpr int kHalf = 127, kFull = 255;  // opacities
  constexpr int kAnyOrder = 0;
  constexpr float kListHeight = 400, kQuarter = kListHeight / 4;
  CTableViewEX& list = show({100, kListHeight}, Direction::Vertical);
  const auto shadows = engine::Node::create();
  root()->addChild(shadows);
  list.addEndShadows(*shadows, kAnyOrder);
  const engine::Node &top = *shadows->children()[0], &bottom = *shadows->children()[1];

  auto& touches = engine::director().touches();
  touches.began(0, {50, 300});
  touches.moved(0, {50, 300 - kQuarter});
  EXPECT_EQ(top.opacity(), kHalf);
  touches.moved(0, {50, 300 - 2.5f * kQuarter});
  EXPECT_EQ(top.opacity(), kFull) << "the pulled distance is more than half the height";
  EXPECT_EQ(bottom.opacity(), 0);
  touches.ended(0, {50, 50});
  run(0.5f);
  EXPECT_EQ(top.opacity(), 0) << "the list has returned to its start";

  constexpr engine::Point kEndOfList{0, 0};
  list.setOffset(kEndOfList);
  touches.began(0, {50, 100});
  touches.moved(0, {50, 100 + kQuarter});
  EXPECT_EQ(bottom.opacity(), kHalf);
  touches.moved(0, {50, 60});
  run(0.5f);
  EXPECT_EQ(bottom.opacity(), 0) << "the list is no longer pulled past its end";
  touches.ended(0, {50, 60});
  shadows->removeFromParent();
}

TEST_F(TableViews, TableReportsTapsDragsAndSwipes) {
  CTableViewEX& table = show(kTableWindow, Direction::Horizontal);
  std::vector<std::string> reports;
  table.setScaleSpriteCallback([&](engine::TableCell& cell, bool isPressed) {
    reports.push_back((isPressed ? "pressed " : "released ") + std::to_string(cell.index()));
  });
  table.setSwitchPageCallback([&](bool isToTheRight) { reports.emplace_back(isToTheRight ? "right" : "left"); });
  const auto reportsOfDrag = [&](engine::Point from, engine::Point movement) {
    reports.clear();
    drag(from, from + movement);
    return reports;
  };
  constexpr engine::Point kCell1{150, 40}, kBottomOfCell1{150, 10}, kBottomOfCell2{250, 10};

  EXPECT_THAT(reportsOfDrag(kCell1, {6, 0}), ElementsAre("pressed 1")) << "such a short movement is a tap";
  EXPECT_THAT(cells_->tappedCells, ElementsAre(1));
  EXPECT_THAT(reportsOfDrag(kCell1, {8, 0}), ElementsAre("pressed 1", "released 1"))
      << "this movement is too long for a tap, and too short for a swipe";
  EXPECT_THAT(reportsOfDrag(kBottomOfCell1, {60, 40}), ElementsAre("pressed 1", "released 1", "right"));
  EXPECT_THAT(reportsOfDrag(kBottomOfCell1, {60, 60}), ElementsAre("pressed 1", "released 1"))
      << "the direction is too steep for a swipe";
  table.setOffset({});
  EXPECT_THAT(reportsOfDrag(kBottomOfCell2, {-60, 0}), ElementsAre("pressed 2", "released 2", "left"));
  EXPECT_THAT(cells_->tappedCells, ElementsAre(1)) << "drags and swipes must not tap a cell";
  EXPECT_EQ(cells_->endedTouches, 5) << "each of the five drags must end a touch";
}

TEST_F(TableViews, StripScrollsUntilTheWholeChosenCellIsVisible) {
  const auto strip = engine::make<Strip>(kTableWindow, kCellLength, [](int, bool) { return engine::Node::create(); });
  std::vector<int> chosenCells;
  strip->onChoose([&](int index) { chosenCells.push_back(index); });
  strip->setCount(kCells);
  root()->addChild(strip);

  // At the offset -50, the window shows the second half of cell 0, and the cells 1 to 3. At 0, it shows the cells 0 to
  // 2, and the first half of cell 3.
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
      kListWindow, [&](int index) { return engine::Label::create(names.at(index), "Song", 20); }, kCellLength);
  list->setCount(kCells);
  root()->addChild(list);
  auto& touches = engine::director().touches();
  touches.began(0, {50, 300});
  touches.moved(0, {50, 20});
  EXPECT_LT(list->table().offset().y, list->table().minOffset().y) << "the list must be pulled down past its start";
  EXPECT_FALSE(list->row(3)) << "the row isn't visible any more, and only visible rows exist";
  names.clear();  // from now on, the creation of a row throws an exception
  list->removeFromParent();
  touches.ended(0, {50, 20});  // must not create a row

  names.assign(kCells, "段清川");
  root()->addChild(list);
  run(0.1f);
  EXPECT_EQ(text(list->row(3)), "段清川") << "the list has returned to its start, so the row is visible again";
  list->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
