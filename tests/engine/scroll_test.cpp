#include <SDL.h>

#include "engine/Sprite.h"
#include "engine/TableView.h"
#include "tests/support/Stage.h"

using namespace engine;

namespace {

class ScrollViewTest : public StageTest {
 protected:
  // Vertical offset at which a list shows the top of its content. This is the lowest offset, because the offset rises
  // when the content moves up.
  static constexpr float kOffsetAtTop = -800;
  static constexpr float kNoticeableDistance = 30;  // a flicked list glides further than this in 0.1 seconds
  // Creates a list of 100 x 200 points at (50, 100), whose content has a height of 1000 points. The list shows the top
  // of the content.
  Ref<ScrollView> makeList() {
    auto view = ScrollView::create({100, 200});
    view->setDirection(Direction::Vertical);
    view->setContentSize({100, 1000});
    view->setOffset(view->minOffset());
    view->setPosition(50, 100);
    scene_->addChild(view);
    return view;
  }
  struct Movement {
    float up = 0, down = 0;  // distance in one of the directions
    int frames;              // duration
  };
  // Presses a finger on the list, and moves it. Returns the last location of the finger, which isn't lifted.
  static Point pressAndDrag(const Movement& movement) {
    constexpr Point kStart{75, 150};
    Point finger = kStart;
    press(finger);
    for (int i = 1; i <= movement.frames; ++i) {
      finger.y = kStart.y + (movement.up - movement.down) * static_cast<float>(i) / static_cast<float>(movement.frames);
      drag(finger);
      frame();
    }
    return finger;
  }
  // Returns the distance by which the view has scrolled down from the top of its content. Negative if the top was
  // pulled down.
  static float distanceFromTop(const ScrollView& view) { return view.offset().y - view.minOffset().y; }
  // Returns whether the screen is red at a point.
  static bool isRed(int x, int y) {
    const SDL_Rect pixel{x, 799 - y, 1, 1};  // counted from the top-left corner
    uint32_t color = 0;
    SDL_RenderReadPixels(director().view().renderer(), &pixel, SDL_PIXELFORMAT_RGBA32, &color, 4);
    return color == 0xFF0000FF;
  }
};

TEST_F(ScrollViewTest, ContentFollowsTheFingerAndStopsIfTheFingerRests) {
  auto view = makeList();
  const Point finger = pressAndDrag({.up = 100, .frames = 10});
  EXPECT_EQ(distanceFromTop(*view), 100);
  EXPECT_EQ(view->offset().x, 0);
  EXPECT_TRUE(view->isDragging());

  run(0.5f);  // the finger rests
  lift(finger);
  EXPECT_FALSE(view->isDragging());
  run(2);
  EXPECT_NEAR(distanceFromTop(*view), 100, 1) << "The content must not glide on.";
}

TEST_F(ScrollViewTest, ContentGlidesAfterAFlickUntilItIsTouched) {
  auto view = makeList();
  lift(pressAndDrag({.up = 120, .frames = 6}));
  const float offsetWhenLifted = view->offset().y;
  run(0.1f);
  const float offsetWhenTouched = view->offset().y;
  EXPECT_GT(offsetWhenTouched, offsetWhenLifted + kNoticeableDistance) << "The content must glide on.";

  press({100, 150});
  run(1);
  EXPECT_EQ(view->offset().y, offsetWhenTouched) << "The touch must stop the content.";
  lift({100, 150});
  run(1);
  EXPECT_NEAR(view->offset().y, offsetWhenTouched, 0.5f);
}

TEST_F(ScrollViewTest, ContentSpringsBackAfterItsTopWasPulledDown) {
  auto view = makeList();
  const Point finger = pressAndDrag({.down = 100, .frames = 10});
  EXPECT_EQ(distanceFromTop(*view), -50) << "Past its top, the content must move only half as far as the finger.";
  lift(finger);
  run(1.5f);
  EXPECT_EQ(distanceFromTop(*view), 0);
}

TEST_F(ScrollViewTest, ContentThatDoesNotBounceCannotBePulledPastItsTop) {
  auto view = makeList();  // shows the top of its content
  view->setBounces(false);
  pressAndDrag({.down = 100, .frames = 10});
  EXPECT_EQ(distanceFromTop(*view), 0);
}

TEST_F(ScrollViewTest, OffsetsAreLimitedToTheContent) {
  auto view = makeList();
  constexpr float kLowest = kOffsetAtTop, kHighest = 0;  // at the top and at the bottom of the content
  view->setOffset({0, kLowest - 50});
  EXPECT_EQ(view->offset().y, kLowest);
  view->setOffset({0, kHighest + 50});
  EXPECT_EQ(view->offset().y, kHighest);
  view->setOffset({30, 0});
  EXPECT_EQ(view->offset().x, 30) << "A vertical list has no horizontal limits.";
}

TEST_F(ScrollViewTest, TopOfTheContentStaysVisibleWhenTheContentBecomesShorter) {
  auto view = makeList();  // shows the top of its content, which is 1000 points high
  constexpr float kListHeight = 200, kShorterThanList = 50;
  for (const float contentHeight : {500.0f, kShorterThanList}) {
    view->setContentSize({100, contentHeight});
    EXPECT_EQ(view->content()->boundingBox().top(), kListHeight) << "The top of the content must be that of the list.";
  }
}

TEST_F(ScrollViewTest, AnimatedScrollingTakesTheGivenTime) {
  auto view = makeList();
  constexpr float kTarget = -400;
  view->scrollToOffset({0, kTarget}, 0.5f);
  run(0.25f);
  EXPECT_NEAR(view->offset().y, (kOffsetAtTop + kTarget) / 2, 1) << "Half of the time has passed.";
  run(0.25f);
  EXPECT_EQ(view->offset().y, kTarget);
}

TEST_F(ScrollViewTest, ListThatIsRemovedWhileItScrollsIsAtItsTargetWhenItIsAddedAgain) {
  auto view = makeList();
  constexpr float kTarget = -100;
  view->scrollToOffset({0, kTarget}, 0.5f);
  run(0.1f);  // the list is still scrolling
  view->removeFromParent();
  scene_->addChild(view);
  EXPECT_EQ(view->offset().y, kTarget);
}

TEST_F(ScrollViewTest, ListThatWasDisabledDuringADragScrollsAgainWhenItIsEnabled) {
  auto view = makeList();
  const Point finger = pressAndDrag({.up = 50, .frames = 5});
  view->setTouchEnabled(false);
  lift(finger);  // the disabled list doesn't receive this
  run(2);        // the content comes to rest
  const float offsetBefore = view->offset().y;
  lift(pressAndDrag({.up = 50, .frames = 5}));
  EXPECT_EQ(view->offset().y, offsetBefore) << "A disabled list must not scroll.";

  view->setTouchEnabled(true);
  lift(pressAndDrag({.up = 50, .frames = 5}));
  EXPECT_EQ(view->offset().y, offsetBefore + 50)
      << "The list must scroll again, although it has missed the end of the first drag.";
}

TEST_F(ScrollViewTest, ContentIsHiddenOutsideTheView) {
  auto view = makeList();
  const auto red = ColorLayer::create({255, 0, 0}, 255, {300, 1000});
  red->setPosition(-100, 0);  // wider than the list on both sides
  view->content()->addChild(red);
  frame();
  constexpr int kLeft = 50, kRight = 149, kBottom = 100, kTop = 299;  // outermost pixels of the list
  for (const int x : {kLeft, kRight}) {
    EXPECT_TRUE(isRed(x, kBottom) && isRed(x, kTop)) << "The red content must fill the list.";
  }
  EXPECT_FALSE(isRed(kLeft - 1, 200)) << "to the left of the list";
  EXPECT_FALSE(isRed(kRight + 1, 200)) << "to the right of the list";
  EXPECT_FALSE(isRed(100, kBottom - 1)) << "below the list";
  EXPECT_FALSE(isRed(100, kTop + 1)) << "above the list";
}

// Creates tables of 100 rows. Each row is 50 points high, and the table is 200 points high.
class TableViewTest : public ScrollViewTest, public TableDataSource, public TableDelegate {
 protected:
  Ref<TableView> makeTable(TableView::Order order, Direction direction = Direction::Vertical) {
    auto view = TableView::create(this, {100, 200});
    view->setDirection(direction);
    view->setOrder(order);
    view->setTableDelegate(this);
    scene_->addChild(view);
    view->reloadData();
    return view;
  }
  // Creates a table whose cells lie side by side. Two of them fit into it.
  Ref<TableView> makeHorizontalTable() { return makeTable(TableView::Order::BottomUp, Direction::Horizontal); }
  Size cellSizeForTable(TableView* view) override {
    return view->direction() == Direction::Vertical ? Size{100, kRowHeight} : Size{kCellWidth, 200};
  }
  int numberOfCellsInTableView(TableView*) override { return rowCount_; }
  Ref<TableCell> tableCellAtIndex(TableView* view, int) override {
    if (auto cell = view->takeReusableCell()) return cell;
    ++createdCells_;
    return TableCell::create();
  }
  void tableCellTouched(TableView*, TableCell* cell) override { tappedRows_.push_back(cell->index()); }

  // Adds a button to a row, usually to its middle. Each click on the button increases `clicks_`.
  void addButton(TableCell& row, Size size, Point position = {50, kRowHeight / 2}) {
    const auto button = Button::create();
    button->setSize(size);
    button->setPosition(position);
    button->onClick([this](Node*) { ++clicks_; });
    row.addChild(button);
  }

  // Returns the indices of the rows for which the table has a cell now.
  static std::vector<int> existingCells(const TableView& view) {
    constexpr int kMoreThanAllRows = 200;
    std::vector<int> indices;
    for (int i = 0; i < kMoreThanAllRows; ++i) {
      if (view.cell(i)) indices.push_back(i);
    }
    return indices;
  }

  static int topmostRow(const TableView& view) {
    constexpr Point kTopOfTable{10, 199};
    return view.indexAt(view.content()->toNodeSpace(kTopOfTable));
  }

  static constexpr float kRowHeight = 50, kCellWidth = 50;
  static constexpr Point kRow1{50, 125};  // middle of row 1 while the table shows its top

  int rowCount_ = 100, createdCells_ = 0, clicks_ = 0;
  std::vector<int> tappedRows_;
};

// Each table has 100 rows. Four of them are visible.
TEST_F(TableViewTest, NewTableShowsItsTopAndHasOnlyVisibleCells) {
  const auto down = makeTable(TableView::Order::TopDown);
  EXPECT_EQ(existingCells(*down), (std::vector{0, 1, 2, 3}));
  EXPECT_EQ(topmostRow(*down), 0);

  const auto up = makeTable(TableView::Order::BottomUp);
  EXPECT_EQ(existingCells(*up), (std::vector{96, 97, 98, 99}));
  EXPECT_EQ(topmostRow(*up), 99) << "In this order, the last row is at the top.";
}

TEST_F(TableViewTest, OnlyVisibleCellsOfAHorizontalTableExist) {
  const auto table = makeHorizontalTable();
  EXPECT_EQ(existingCells(*table), (std::vector{0, 1}));
  table->setOffset({-1.5f * kCellWidth, 0});
  EXPECT_EQ(existingCells(*table), (std::vector{1, 2, 3})) << "Half of cell 1 and half of cell 3 are visible.";
}

TEST_F(TableViewTest, NoCellIsToTheLeftOfTheFirstOne) {
  constexpr Point kLeftOfContent{-1, 0};
  EXPECT_EQ(makeHorizontalTable()->indexAt(kLeftOfContent), -1);
}

TEST_F(TableViewTest, CellsAreReused) {
  const auto table = makeTable(TableView::Order::TopDown);
  for (float y = table->minOffset().y; y <= 0; y += 10) {
    table->setOffset({0, y});
  }
  EXPECT_EQ(existingCells(*table), (std::vector{96, 97, 98, 99})) << "The table has scrolled through all 100 rows.";
  EXPECT_LE(createdCells_, 5) << "At most five rows are visible at the same time.";
}

TEST_F(TableViewTest, VisibleRowsStayInPlaceWhenTheNumberOfRowsChanges) {
  auto view = makeTable(TableView::Order::TopDown);  // has 100 rows
  view->setOffset({0, view->minOffset().y + 10 * kRowHeight});
  EXPECT_EQ(topmostRow(*view), 10);

  rowCount_ = 150;
  view->reloadKeepingPlace();
  EXPECT_EQ(existingCells(*view), (std::vector{10, 11, 12, 13}));

  rowCount_ = 6;
  view->reloadKeepingPlace();
  EXPECT_EQ(existingCells(*view), (std::vector{2, 3, 4, 5})) << "The last rows must be visible.";

  rowCount_ = 0;
  view->reloadKeepingPlace();
  EXPECT_EQ(existingCells(*view), std::vector<int>());
}

TEST_F(TableViewTest, ReloadDoesNotInterruptScrolling) {
  constexpr float kDistance = 500, kSeconds = 0.2f;
  auto view = makeTable(TableView::Order::TopDown);
  const Point top = view->offset();  // a new table shows its top
  view->setOffset(top + Point{0, kDistance});
  view->scrollToOffset(top, kSeconds);
  run(kSeconds / 2);
  rowCount_ += 3;
  view->reloadKeepingPlace();
  EXPECT_NEAR(distanceFromTop(*view), kDistance / 2, 1) << "Half of the time has passed.";
  run(kSeconds / 2);
  EXPECT_EQ(distanceFromTop(*view), 0) << "The table must scroll on to its first row.";
}

TEST_F(TableViewTest, ReloadDoesNotInterruptAGlide) {
  auto view = makeTable(TableView::Order::TopDown);
  lift(pressAndDrag({.up = 120, .frames = 6}));
  const float distanceWhenLifted = distanceFromTop(*view);
  view->reloadKeepingPlace();
  EXPECT_EQ(distanceFromTop(*view), distanceWhenLifted);
  run(0.1f);
  EXPECT_GT(distanceFromTop(*view), distanceWhenLifted + kNoticeableDistance) << "The table must continue to glide.";
}

TEST_F(TableViewTest, ReloadDoesNotMoveATableThatSpringsBack) {
  auto view = makeTable(TableView::Order::TopDown);
  press({50, 150});
  drag({50, 50});
  lift({50, 50});
  constexpr float kPulledDown = -50;  // half as far as the finger
  EXPECT_EQ(distanceFromTop(*view), kPulledDown);

  view->reloadKeepingPlace();
  EXPECT_EQ(distanceFromTop(*view), kPulledDown) << "Only time must move the table back.";
  run(1.5f);
  EXPECT_EQ(distanceFromTop(*view), 0);
}

TEST_F(TableViewTest, TouchIsATapIfItEndsCloseToItsBeginning) {
  constexpr Point kShortDistance{0, 6}, kLongDistance{0, 8};  // a tap may move by less than 7 points
  auto view = makeTable(TableView::Order::TopDown);
  press(kRow1);
  drag(kRow1 + kShortDistance);
  lift(kRow1 + kShortDistance);
  EXPECT_EQ(tappedRows_, (std::vector{1}));

  tappedRows_.clear();
  press(kRow1);
  drag(kRow1 + kLongDistance);
  lift(kRow1 + kLongDistance);
  EXPECT_TRUE(tappedRows_.empty()) << "This was no tap, but has scrolled the table.";

  view->reloadData();  // shows the top again
  press(kRow1);
  drag(kRow1 + kLongDistance);
  drag(kRow1);
  lift(kRow1);
  EXPECT_EQ(tappedRows_, (std::vector{1})) << "The finger has returned to its first position.";
}

TEST_F(TableViewTest, ReloadedAndHiddenTablesReceiveNoTap) {
  auto view = makeTable(TableView::Order::TopDown);
  press(kRow1);
  view->reloadData();
  lift(kRow1);
  EXPECT_EQ(tappedRows_.size(), 0u) << "After a reload, another row may be under the finger.";
  view->setVisible(false);
  tap(kRow1);
  EXPECT_EQ(tappedRows_.size(), 0u) << "A hidden table can't be tapped.";
}

TEST_F(TableViewTest, OverlappingTablesBothReceiveTaps) {
  auto below = makeTable(TableView::Order::TopDown), above = makeTable(TableView::Order::TopDown);
  tap(kRow1);
  tap(kRow1);
  EXPECT_EQ(tappedRows_, (std::vector{1, 1, 1, 1})) << "Each of the two taps must reach both tables.";
}

TEST_F(TableViewTest, ButtonInARowIsClickedByATapButNotByADrag) {
  auto view = makeTable(TableView::Order::TopDown);
  addButton(*view->cell(1), {100, kRowHeight});  // fills the row
  tap(kRow1);
  EXPECT_EQ(clicks_, 1);
  EXPECT_EQ(tappedRows_.size(), 0u) << "A click on a button must not tap the row.";

  constexpr float kDistance = 20;
  press(kRow1);
  for (float distance = 0; distance < kDistance; ++distance) {
    drag(kRow1 + Point{0, distance});
  }
  lift(kRow1 + Point{0, kDistance});
  EXPECT_EQ(clicks_, 1) << "The drag must not count as a second click.";
}

TEST_F(TableViewTest, TouchThatStopsTheScrollingIsNoTap) {
  auto view = makeTable(TableView::Order::TopDown);
  // Adds a button to each visible cell that has none. The table creates new cells while it scrolls.
  const auto addButtons = [&] {
    for (int i = 0; i < rowCount_; ++i) {
      if (!view->cell(i) || !view->cell(i)->children().empty()) continue;
      addButton(*view->cell(i), {50, 50}, {25, 25});
    }
  };
  // Moves a finger quickly by this distance, and lifts it while the table is still moving. A positive distance is
  // upwards.
  const auto flick = [&](float distance) {
    lift(pressAndDrag({.up = distance, .frames = 5}));
    run(0.1f);
    addButtons();
  };
  // Taps a point, and returns how many buttons were clicked and rows tapped.
  const auto countTaps = [&](Point point) {
    clicks_ = 0;
    tappedRows_.clear();
    tap(point);
    return clicks_ + static_cast<int>(tappedRows_.size());
  };
  constexpr Point kButton{25, 110}, kBesideButton{75, 110};
  for (const Point point : {kButton, kBesideButton}) {
    flick(90);
    EXPECT_EQ(countTaps(point), 0) << "The table was gliding.";
    EXPECT_EQ(countTaps(point), 1) << "The first touch has stopped the table.";
    run(1);

    view->setOffset(view->minOffset());
    flick(-90);
    EXPECT_EQ(countTaps(point), 0) << "The table was springing back from past its end.";
    run(1);
    addButtons();
    EXPECT_EQ(countTaps(point), 1);

    view->scrollToOffset({0, view->minOffset().y + 600}, 0.5f);
    run(0.25f);
    addButtons();
    EXPECT_EQ(countTaps(point), 0) << "The table was scrolling by scrollToOffset.";
    run(1);
    EXPECT_EQ(countTaps(point), 1);

    // At the end of a glide, the table is so slow that players think it has stopped.
    flick(90);
    float previousOffset = 0;
    do {
      previousOffset = view->offset().y;
      frame();
    } while (view->offset().y - previousOffset > 0.8f);
    addButtons();
    EXPECT_EQ(countTaps(point), 1);
    run(1);
  }
}

TEST_F(TableViewTest, OtherFingersDoNotTapWhileOneScrolls) {
  auto view = makeTable(TableView::Order::TopDown);
  addButton(*view->cell(1), {1000, 1000});  // covers the whole table, even when it scrolls
  auto& touches = director().touches();

  // A thumb already rests on the button when another finger begins to scroll.
  constexpr int kThumb = 1, kScrollingFinger = 2, kTappingFinger = 3;
  constexpr Point kThumbPosition{95, 60}, kTappedPoint{20, 60}, kScrollStart{50, 60}, kScrollEnd{50, 90};
  touches.began(kThumb, kThumbPosition);
  touches.began(kScrollingFinger, kScrollStart);
  touches.moved(kScrollingFinger, kScrollEnd);
  EXPECT_EQ(distanceFromTop(*view), 30);

  // During the scrolling, the thumb is lifted, and a third finger taps the button.
  touches.ended(kThumb, kThumbPosition);
  EXPECT_EQ(clicks_, 0) << "The thumb must not click the button.";
  touches.began(kTappingFinger, kTappedPoint);
  touches.ended(kTappingFinger, kTappedPoint);
  run(0.3f);  // the scrolling finger rests, so that the table doesn't glide on
  touches.ended(kScrollingFinger, kScrollEnd);
  EXPECT_EQ(clicks_, 0) << "The third finger must not click the button, either.";
  EXPECT_TRUE(tappedRows_.empty()) << "The row that the button covers must not be tapped, either.";

  run(1);  // until the table rests, because a tap on a moving table only stops it
  tap(kScrollStart);
  EXPECT_EQ(clicks_, 1) << "The button must work again after the scrolling.";
}

// Some tables of the game stop only at the beginning of a cell.
struct TableThatStopsAtTheNearestCell : TableView {
  using TableView::TableView;
  void onTouchEnded(Touch& touch) override {
    unscheduleAll();
    scrollToOffset({std::round(offset().x / kCellWidth) * kCellWidth, 0}, kSecondsToNearestCell);
    ScrollView::onTouchEnded(touch);
  }
  static constexpr float kCellWidth = 50, kSecondsToNearestCell = 0.25f;
};

TEST_F(TableViewTest, SubclassCanDecideWhereADragEnds) {
  auto view = make<TableThatStopsAtTheNearestCell>(this, Size{100, 200});
  view->setDirection(Direction::Horizontal);
  scene_->addChild(view);
  view->reloadData();
  press({90, 100});
  for (float x = 90; x >= 20; x -= 10) {
    drag({x, 100});
    frame();
  }
  lift({20, 100});
  run(TableThatStopsAtTheNearestCell::kSecondsToNearestCell);
  constexpr float kOffsetOfCell1 = -kCellWidth;
  EXPECT_EQ(view->offset().x, kOffsetOfCell1)
      << "The finger has moved the table by 70 points. Cell 1 begins at 50 points, and cell 2 at 100.";
  run(1);
  EXPECT_EQ(view->offset().x, kOffsetOfCell1) << "The table must not glide on.";
}

}  // namespace
