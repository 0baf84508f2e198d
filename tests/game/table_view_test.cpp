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

  // Shows a strip of ten cells. The strip adds each choice to chosenCells_.
  engine::Ref<Strip> showStrip() {
    auto strip = engine::make<Strip>(kTableWindow, kCellLength, [](int, bool) { return engine::Node::create(); });
    strip->onChoose([this](int index) { chosenCells_.push_back(index); });
    strip->setCount(kCells);
    root()->addChild(strip);
    return strip;
  }

  // Touches a cell of a new table, moves the finger and lifts it. Returns what the table reports.
  std::vector<std::string> reportsOfTouch(engine::Point movement) {
    constexpr engine::Point kInCell1{150, 10};
    std::vector<std::string> reports;
    CTableViewEX& table = show(kTableWindow, Direction::Horizontal);
    table.setScaleSpriteCallback([&](engine::TableCell& cell, bool isPressed) {
      EXPECT_EQ(cell.index(), 1);
      reports.emplace_back(isPressed ? "pressed" : "released");
    });
    table.setSwitchPageCallback(
        [&](bool isToTheRight) { reports.emplace_back(isToTheRight ? "swiped right" : "swiped left"); });
    drag(kInCell1, kInCell1 + movement);
    if (cells_->tappedCells == std::vector{1}) reports.emplace_back("tapped");
    EXPECT_EQ(cells_->endedTouches, 1);
    return reports;
  }

  engine::Ref<Cells> cells_;
  std::vector<int> chosenCells_;
};

// Tests of a horizontal table that stops at whole cells. Each cell is 100 points long.
class WholeCells : public TableViews {
 protected:
  void SetUp() override {
    TableViews::SetUp();
    show(kTableWindow, Direction::Horizontal).setEnableAdjust(true);
  }

  static constexpr int kCell = 2, kNextCell = 3;

  // Drags the table by some points towards its end or back. Before that, its window begins with the cell `fromCell`.
  struct Drag {
    int fromCell;
    float forwards = 0, back = 0;
  };
  void dragTable(const Drag& movement) {
    constexpr engine::Point kInTable{200, 50};
    cells_->table().setOffset({static_cast<float>(-movement.fromCell) * kCellLength, 0});
    drag(kInTable, kInTable + engine::Point{movement.back - movement.forwards, 0});
  }
  // Returns how many points of a cell are hidden before the start of the window.
  float hiddenPointsOf(int cell) const { return -cells_->table().offset().x - static_cast<float>(cell) * kCellLength; }
  // Returns the number of cells before the window. With 2.5, the window begins in the middle of cell 2.
  float cellsBeforeWindow() const { return -cells_->table().offset().x / kCellLength; }
  float firstCellAfterDrag(const Drag& movement) {
    dragTable(movement);
    run(1);
    return cellsBeforeWindow();
  }
};

TEST_F(WholeCells, TableScrollsToTheNextCellOnlyAfterADragOfMoreThanHalfACell) {
  constexpr float kMoreThanHalf = 60, kLessThanHalf = 40;
  EXPECT_FLOAT_EQ(firstCellAfterDrag({.fromCell = kCell, .forwards = kMoreThanHalf}), kNextCell);
  EXPECT_FLOAT_EQ(firstCellAfterDrag({.fromCell = kCell, .forwards = kLessThanHalf}), kCell);
  EXPECT_FLOAT_EQ(firstCellAfterDrag({.fromCell = kNextCell, .back = kMoreThanHalf}), kCell);
  EXPECT_FLOAT_EQ(firstCellAfterDrag({.fromCell = kNextCell, .back = kLessThanHalf}), kNextCell);
}

// After a drag, the table scrolls by itself to the start of a cell, at 160 points per second.
TEST_F(WholeCells, TableScrollsGraduallyToTheNextCell) {
  constexpr float kDistanceToNextCell = 40, kSecondsToNextCell = kDistanceToNextCell / 160, kMoment = 0.04f;
  dragTable({.fromCell = kCell, .forwards = kCellLength - kDistanceToNextCell});
  run(kSecondsToNextCell - kMoment);
  EXPECT_LT(cellsBeforeWindow(), kNextCell) << "a part of the previous cell must still be visible";
  run(2 * kMoment);
  EXPECT_FLOAT_EQ(cellsBeforeWindow(), kNextCell);
}

TEST_F(WholeCells, TableMayStopAtItsEndWhereHalfOfACellIsHidden) {
  constexpr int kHalfHiddenCell = 6;  // at the table's end, the window begins in the middle of this cell
  constexpr float kHalfACell = 50;
  dragTable({.fromCell = kHalfHiddenCell, .forwards = kHalfACell});
  run(1);
  EXPECT_FLOAT_EQ(hiddenPointsOf(kHalfHiddenCell), kHalfACell);
}

TEST_F(WholeCells, TableMayStopWhereASinglePointOfACellIsHidden) {
  constexpr float kOnePoint = 1;
  dragTable({.fromCell = kCell, .forwards = kCellLength + kOnePoint});
  run(1);
  EXPECT_FLOAT_EQ(hiddenPointsOf(kNextCell), kOnePoint)
      << "players hardly see a single point, so the table needn't correct it";
}

TEST_F(TableViews, ListStopsAtAWholeCellAfterADrag) {
  constexpr engine::Point kInList{50, 100}, kUpByMoreThanHalfACell{0, 70};
  CTableViewEX& list = show(kListWindow, Direction::Vertical);
  list.setEnableAdjust(true);  // lets the list stop only at whole cells
  const float offsetOfFirstCell = list.minOffset().y;
  drag(kInList, kInList + kUpByMoreThanHalfACell);
  run(1);
  EXPECT_FLOAT_EQ(list.offset().y, offsetOfFirstCell + kCellLength) << "the list must go on to the second cell";
}

TEST_F(TableViews, TableScrollsOnlyToACellThatIsntWhollyVisible) {
  constexpr int kVisibleCell = 2, kHalfVisibleCell = 3;  // the window has room for three and a half cells
  CTableViewEX& table = show(kTableWindow, Direction::Horizontal);
  table.scrollToCell(kVisibleCell);
  EXPECT_FLOAT_EQ(table.offset().x, 0);
  table.scrollToCell(kHalfVisibleCell);
  EXPECT_FLOAT_EQ(table.offset().x, -kHalfVisibleCell * kCellLength) << "the window must begin with this cell";
}

TEST_F(TableViews, TableFindsTheCellAtAPointOfItsWindow) {
  constexpr int kFirstVisibleCell = 4;
  constexpr engine::Point kInSecondVisibleCell{150, 50}, kInFirstVisibleCellOfList{50, kListWindow.height - 5};
  CTableViewEX& table = show(kTableWindow, Direction::Horizontal);
  table.scrollToCell(kFirstVisibleCell);
  EXPECT_EQ(table.getCellByViewPoint(kInSecondVisibleCell), kFirstVisibleCell + 1);

  CTableViewEX& list = show(kListWindow, Direction::Vertical);
  list.scrollToCell(kFirstVisibleCell);
  EXPECT_EQ(list.getCellByViewPoint(kInFirstVisibleCellOfList), kFirstVisibleCell);
}

TEST_F(TableViews, ArrowsShowWhereTheTableContinues) {
  show(kTableWindow, Direction::Horizontal).scrollToCell(3);
  EXPECT_TRUE(cells_->isLeftArrowFlash()) << "the cells before cell 3 are to the left of the window";
  EXPECT_TRUE(cells_->isRightArrowFlash()) << "the last cells are to the right of the window";
}

TEST_F(TableViews, TableCountsAsMovedByThePlayerUnlessTheGameHasMovedItLast) {
  constexpr engine::Point kInTable{200, 50}, kFurtherLeft{190, 50};
  CTableViewEX& table = show(kTableWindow, Direction::Horizontal);
  EXPECT_TRUE(table.wasMovedByPlayer()) << "this is also the answer for a table that nobody has moved";
  table.scrollToCell(2);  // by the game
  EXPECT_FALSE(table.wasMovedByPlayer());
  drag(kInTable, kFurtherLeft);
  EXPECT_TRUE(table.wasMovedByPlayer());
}

// The mouse wheel scrolls a list by simulated drags. Unlike a finger, they can't pull the list past its end.
TEST_F(TableViews, SimulatedDragsOnlyScrollTheListAndNotPastItsEnd) {
  constexpr engine::Point kInList{50, 100}, kMovement{0, 60}, kMovementPastEnd{0, 6000};
  constexpr float kOffsetAtEnd = 0;
  CTableViewEX& list = show(kListWindow, Direction::Vertical);
  for (int drags = 0; drags < 3; ++drags) {
    const float offsetBefore = list.offset().y;
    list.simulateDrag(kInList, kMovement);
    run(0.1f);
    EXPECT_FLOAT_EQ(list.offset().y, offsetBefore + kMovement.y) << "each further drag must also scroll the list";
  }
  list.simulateDrag(kInList, kMovementPastEnd);
  EXPECT_FLOAT_EQ(list.offset().y, kOffsetAtEnd) << "the list must stop at its end";
  EXPECT_FALSE(list.isDragging()) << "each simulated drag must end at once";
  EXPECT_THAT(cells_->tappedCells, ElementsAre());
}

// Tests of the shadows at the ends of a list. A shadow becomes darker while the player pulls the list past this end.
class EndShadowsOfAList : public TableViews {
 protected:
  static constexpr int kFullOpacity = 255;
  static constexpr float kListHeight = 400;

  void SetUp() override {
    TableViews::SetUp();
    constexpr int kAnyOrder = 0;
    show({100, kListHeight}, Direction::Vertical).addEndShadows(*shadows_, kAnyOrder);
    cells_->addChild(shadows_);
  }
  int topOpacity() const { return shadows_->children()[0]->opacity(); }
  int bottomOpacity() const { return shadows_->children()[1]->opacity(); }

  // Pulls the list down with a finger that has touched its middle. The distance counts from there.
  void pullDownTo(float distance) {
    constexpr engine::Point kMiddle{50, kListHeight / 2};
    if (!isTouched_) engine::director().touches().began(0, kMiddle);
    isTouched_ = true;
    finger_ = kMiddle - engine::Point{0, distance};
    engine::director().touches().moved(0, finger_);
  }
  void pullUp(float distance) { pullDownTo(-distance); }
  // Moves the finger back, and a little beyond the place where it has touched the list.
  void pullBack() { pullDownTo(0.1f * kListHeight); }
  void release() { engine::director().touches().ended(0, finger_); }

 private:
  bool isTouched_ = false;
  engine::Point finger_;
  const engine::Ref<engine::Node> shadows_ = engine::Node::create();
};

TEST_F(EndShadowsOfAList, TopShadowDarkensUntilTheListIsPulledDownByHalfItsHeight) {
  constexpr float kQuarter = 0.25f * kListHeight, kMoreThanHalf = 0.6f * kListHeight;
  pullDownTo(kQuarter);
  EXPECT_EQ(topOpacity(), kFullOpacity / 2);
  pullDownTo(kMoreThanHalf);
  EXPECT_EQ(topOpacity(), kFullOpacity);
  EXPECT_EQ(bottomOpacity(), 0);
  release();
  run(0.5f);
  EXPECT_EQ(topOpacity(), 0) << "the list has returned to its start";
}

TEST_F(EndShadowsOfAList, BottomShadowDisappearsWhenThePlayerPullsTheListBack) {
  constexpr float kDistanceToFullOpacity = kListHeight / 2;
  CTableViewEX& list = cells_->table();
  list.setOffset(list.maxOffset());  // the end of the list
  pullUp(kDistanceToFullOpacity / 2);
  EXPECT_EQ(bottomOpacity(), kFullOpacity / 2);
  pullBack();
  run(0.5f);
  EXPECT_EQ(bottomOpacity(), 0);
  release();
}

// A tap may move by less than 7 points. A swipe moves by more than 50 points to a side, and by less than 50 up or down.
TEST_F(TableViews, TableReportsTapsDragsAndSwipes) {
  struct Case {
    const char* touch;
    engine::Point movement;
    std::vector<std::string> reports;
  };
  const Case cases[] = {{"tap", {6, 0}, {"pressed", "tapped"}},
                        {"drag", {8, 0}, {"pressed", "released"}},
                        {"swipe to the right", {60, 40}, {"pressed", "released", "swiped right"}},
                        {"swipe to the left", {-60, 0}, {"pressed", "released", "swiped left"}},
                        {"steep drag", {60, 60}, {"pressed", "released"}}};
  for (const Case& each : cases) {
    EXPECT_EQ(reportsOfTouch(each.movement), each.reports) << each.touch;
  }
}

// Each cell is 100 points long. At first, the window shows the cells 0 to 2, and a half of cell 3.
TEST_F(TableViews, StripScrollsUntilTheWholeChosenCellIsVisible) {
  constexpr engine::Point kVisibleHalfOfCell3{320, 40}, kVisibleHalfOfCell0{20, 40}, kCell1{150, 40};
  constexpr float kStart = 0, kHalfACellFurther = -50;  // offsets
  const auto strip = showStrip();
  tap(kVisibleHalfOfCell3);
  EXPECT_FLOAT_EQ(strip->table().offset().x, kHalfACellFurther);
  tap(kVisibleHalfOfCell0);
  EXPECT_FLOAT_EQ(strip->table().offset().x, kStart);
  tap(kCell1);
  EXPECT_FLOAT_EQ(strip->table().offset().x, kStart) << "the whole cell is visible already";
  strip->removeFromParent();
}

TEST_F(TableViews, StripReportsEachNewChoiceOnce) {
  constexpr engine::Point kCell0{50, 40}, kCell1{150, 40};
  const auto strip = showStrip();
  tap(kCell1);
  tap(kCell1);
  tap(kCell0);
  EXPECT_THAT(chosenCells_, ElementsAre(1, 0));
  strip->removeFromParent();
}

// A list removes the rows that a drag moves out of its window. When the finger is lifted, the list returns to its
// start, where these rows are visible again.
TEST_F(TableViews, ListThatWasClosedDuringADragCreatesItsMissingRowsOnlyWhenItIsOpenedAgain) {
  constexpr int kLowestRow = 3;  // a drag down moves it out of the window
  constexpr engine::Point kTopOfWindow{50, 300}, kBottomOfWindow{50, 20};
  int createdRows = 0;
  const auto createRow = [&](int) {
    ++createdRows;
    return engine::Node::create();
  };
  const auto list = engine::make<RowList>(kListWindow, createRow, kCellLength);
  list->setCount(kCells);
  root()->addChild(list);
  engine::director().touches().began(0, kTopOfWindow);
  engine::director().touches().moved(0, kBottomOfWindow);
  const bool isPulledDown = list->table().offset().y < list->table().minOffset().y;
  ASSERT_TRUE(isPulledDown);
  ASSERT_FALSE(list->row(kLowestRow));
  list->removeFromParent();

  createdRows = 0;
  engine::director().touches().ended(0, kBottomOfWindow);
  EXPECT_EQ(createdRows, 0) << "the data of a closed list may no longer exist";

  root()->addChild(list);
  run(0.1f);
  EXPECT_TRUE(list->row(kLowestRow));
  list->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
