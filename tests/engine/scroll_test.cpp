#include <SDL_image.h>

#include "engine/Sprite.h"
#include "engine/TableView.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;

namespace {

class ScrollViewTest : public StageTest {
 protected:
  // Vertical offset at which a list shows the top of its content. This is the lowest offset, because the offset rises
  // when the content moves up.
  static constexpr float kTop = -800;
  // Distance in points. A finger that has moved less may be about to tap, so the content doesn't follow this movement.
  static constexpr float kTapDistance = 7;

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
  struct Swipe {
    float distance;  // upwards
    int frames;      // duration
  };
  // Presses a finger on the list, and moves it. Returns the last location of the finger, which isn't lifted.
  static Point swipe(const Swipe& movement) {
    constexpr Point kStart{100, 150};
    Point finger = kStart;
    press(finger);
    for (int i = 1; i <= movement.frames; ++i) {
      finger.y = kStart.y + movement.distance * static_cast<float>(i) / static_cast<float>(movement.frames);
      drag(finger);
      frame();
    }
    return finger;
  }
};

TEST_F(ScrollViewTest, ContentFollowsTheFingerAndStopsIfTheFingerRests) {
  auto view = makeList();
  const Point finger = swipe({.distance = 140, .frames = 20});
  EXPECT_NEAR(view->offset().y, kTop + 140, kTapDistance);
  EXPECT_EQ(view->offset().x, 0);
  EXPECT_TRUE(view->isDragging());

  run(0.5f);  // the finger rests
  lift(finger);
  EXPECT_FALSE(view->isDragging());
  run(2);
  EXPECT_NEAR(view->offset().y, kTop + 140, kTapDistance) << "The content must not glide on.";
}

TEST_F(ScrollViewTest, ContentGlidesAfterAFlickUntilItIsTouched) {
  auto view = makeList();
  lift(swipe({.distance = 120, .frames = 6}));
  const float offsetWhenLifted = view->offset().y;
  run(0.1f);
  const float offsetWhenTouched = view->offset().y;
  EXPECT_GT(offsetWhenTouched, offsetWhenLifted + 30) << "The content must glide on.";

  press({100, 150});
  run(1);
  EXPECT_EQ(view->offset().y, offsetWhenTouched) << "The touch must stop the content.";
  lift({100, 150});
  run(1);
  EXPECT_NEAR(view->offset().y, offsetWhenTouched, 0.5f);
}

TEST_F(ScrollViewTest, ContentSpringsBackAfterADragPastItsEnd) {
  auto view = makeList();
  const Point finger = swipe({.distance = -100, .frames = 10});
  EXPECT_NEAR(view->offset().y, kTop - 100 / 2, kTapDistance / 2)
      << "Past the end, the content must move only half as far as the finger.";
  lift(finger);
  run(1.5f);
  EXPECT_EQ(view->offset(), view->minOffset());

  view->setBounces(false);
  swipe({.distance = -100, .frames = 10});
  EXPECT_EQ(view->offset(), view->minOffset()) << "Now the content can't be dragged past its end.";
}

TEST_F(ScrollViewTest, OffsetsAreLimitedToTheContent) {
  auto view = makeList();
  view->setOffset({30, 50});
  EXPECT_EQ(view->offset(), (Point{30, 0})) << "Only the scrolling direction has limits.";
  view->setOffset({0, -2000});
  EXPECT_EQ(view->offset(), (Point{0, kTop}));

  constexpr float kListHeight = 200;
  view->setContentSize({100, 500});
  EXPECT_EQ(view->offset(), (Point{0, kListHeight - 500}));
  view->setContentSize({100, 50});
  EXPECT_EQ(view->offset(), (Point{0, kListHeight - 50})) << "A short content must be at the top.";
}

TEST_F(ScrollViewTest, AnimatedScrollingTakesTheGivenTime) {
  auto view = makeList();
  constexpr float kTarget = -400;
  view->scrollToOffset({0, kTarget}, 0.5f);
  run(0.25f);
  EXPECT_NEAR(view->offset().y, (kTop + kTarget) / 2, 1) << "Half of the time has passed.";
  run(0.25f);
  EXPECT_EQ(view->offset().y, kTarget);
}

TEST_F(ScrollViewTest, AListThatIsRemovedWhileItScrollsArrivesAtOnce) {
  auto view = makeList();
  constexpr float kTarget = -100;
  view->scrollToOffset({0, kTarget}, 0.5f);
  run(0.1f);  // the list is still scrolling
  view->removeFromParent();
  scene_->addChild(view);
  EXPECT_EQ(view->offset().y, kTarget);
}

TEST_F(ScrollViewTest, DragsScrollAgainAfterTouchesWereDisabledDuringADrag) {
  auto view = makeList();
  const Point finger = swipe({.distance = 50, .frames = 5});
  view->setTouchEnabled(false);
  lift(finger);
  lift(swipe({.distance = 50, .frames = 5}));  // has no effect

  run(1);  // the content comes to rest
  const float offsetBefore = view->offset().y;

  view->setTouchEnabled(true);
  swipe({.distance = 50, .frames = 5});
  EXPECT_NEAR(view->offset().y, offsetBefore + 50, kTapDistance);
}

TEST_F(ScrollViewTest, ContentIsHiddenOutsideTheView) {
  auto view = makeList();
  view->content()->addChild(ColorLayer::create({255, 0, 0}, 255, {100, 1000}));
  frame();

  const TemporaryFolder folder;
  const std::string file = folder.path / "scroll.png";
  ASSERT_TRUE(director().saveScreenshot(file));
  const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(IMG_Load(file.c_str()), SDL_FreeSurface);
  // Returns whether the screen is red at a point. The screenshot begins with the top row, at y = 799.
  const auto isRed = [&](int x, int y) {
    const auto* row = static_cast<const uint8_t*>(picture->pixels) + (799 - y) * picture->pitch;
    return row[x * picture->format->BytesPerPixel] == 255;
  };

  constexpr int kLeft = 50, kRight = 149, kBottom = 100, kTopRow = 299;  // outermost pixels of the list
  EXPECT_TRUE(isRed(kLeft, kBottom) && isRed(kRight, kBottom) && isRed(kLeft, kTopRow) && isRed(kRight, kTopRow))
      << "The content must fill the list.";
  EXPECT_FALSE(isRed(kLeft - 1, 200) || isRed(kRight + 1, 200) || isRed(100, kBottom - 1) || isRed(100, kTopRow + 1));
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
  Size cellSizeForTable(TableView* view) override {
    return view->direction() == Direction::Vertical ? Size{100, kRowHeight} : Size{50, 200};
  }
  int numberOfCellsInTableView(TableView*) override { return rowCount_; }
  Ref<TableCell> tableCellAtIndex(TableView* view, int) override {
    if (auto cell = view->takeReusableCell()) return cell;
    ++createdCells_;
    return TableCell::create();
  }
  void tableCellTouched(TableView*, TableCell* cell) override { tappedRows_.push_back(cell->index()); }

  // Returns the indices of the rows for which the table has a cell now.
  static std::vector<int> existingCells(const TableView& view) {
    constexpr int kMoreThanAllRows = 200;
    std::vector<int> indices;
    for (int i = 0; i < kMoreThanAllRows; ++i) {
      if (view.cell(i)) indices.push_back(i);
    }
    return indices;
  }

  // Returns the distance by which the table has scrolled down from its first row.
  static float distanceFromTop(const TableView& view) { return view.offset().y - view.minOffset().y; }

  static constexpr float kRowHeight = 50;
  static constexpr Point kRow1{50, 125};  // middle of row 1 while the table shows its top

  int rowCount_ = 100, createdCells_ = 0;
  std::vector<int> tappedRows_;
};

TEST_F(TableViewTest, TopIsShownFirstAndOnlyVisibleRowsHaveCells) {
  constexpr Point kTopOfTable{10, 199};
  const auto topRow = [&](TableView& table) { return table.indexAt(table.content()->toNodeSpace(kTopOfTable)); };

  auto down = makeTable(TableView::Order::TopDown);
  EXPECT_EQ(existingCells(*down), (std::vector{0, 1, 2, 3}));
  EXPECT_EQ(topRow(*down), 0);

  auto up = makeTable(TableView::Order::BottomUp);
  EXPECT_EQ(existingCells(*up), (std::vector{96, 97, 98, 99}));
  EXPECT_EQ(topRow(*up), 99) << "In this order, the last row is at the top.";
}

TEST_F(TableViewTest, OnlyVisibleCellsOfAHorizontalTableExist) {
  auto across = makeTable(TableView::Order::BottomUp, Direction::Horizontal);
  EXPECT_EQ(existingCells(*across), (std::vector{0, 1}));
  EXPECT_EQ(across->indexAt({-1, 0}), -1) << "There is no cell to the left of the first one.";
  across->setOffset({-75, 0});
  EXPECT_EQ(existingCells(*across), (std::vector{1, 2, 3})) << "Half of cell 1 and half of cell 3 are visible.";
}

TEST_F(TableViewTest, CellsAreReused) {
  auto view = makeTable(TableView::Order::TopDown);
  for (float y = view->minOffset().y; y <= 0; y += 7) {
    view->setOffset({0, y});
  }
  EXPECT_EQ(existingCells(*view), (std::vector{95, 96, 97, 98, 99}))
      << "The table stops 5 points before its end, so it shows parts of five rows.";
  EXPECT_LE(createdCells_, 6) << "At most five rows are visible at the same time.";
}

TEST_F(TableViewTest, VisibleRowsStayInPlaceWhenTheNumberOfRowsChanges) {
  auto view = makeTable(TableView::Order::TopDown);
  view->setOffset({0, view->minOffset().y + 10 * kRowHeight});
  EXPECT_TRUE(view->cell(10));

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
  auto view = makeTable(TableView::Order::TopDown);
  view->setOffset({0, view->minOffset().y + 500});
  view->scrollToOffset(view->minOffset(), 0.2f);
  run(0.1f);

  rowCount_ += 3;
  view->reloadKeepingPlace();
  EXPECT_NEAR(distanceFromTop(*view), 500 / 2, 30) << "Half of the time has passed.";
  run(0.1f);
  EXPECT_EQ(view->offset(), view->minOffset()) << "The scrolling must end at the new first row.";
}

TEST_F(TableViewTest, ReloadDoesNotInterruptAGlide) {
  auto view = makeTable(TableView::Order::TopDown);
  press({50, 50});
  for (float y = 50; y <= 170; y += 20) {
    drag({50, y});
    frame();
  }
  lift({50, 170});
  const float distanceWhenLifted = distanceFromTop(*view);
  view->reloadKeepingPlace();
  EXPECT_EQ(distanceFromTop(*view), distanceWhenLifted);
  run(0.1f);
  EXPECT_GT(distanceFromTop(*view), distanceWhenLifted + 30) << "The table must continue to glide.";
}

TEST_F(TableViewTest, ReloadedTableStillSpringsBackSlowlyFromPastItsEnd) {
  auto view = makeTable(TableView::Order::TopDown);
  press({50, 150});
  drag({50, 50});
  lift({50, 50});
  constexpr float kDistancePastEnd = 100 / 2;  // half as far as the finger
  EXPECT_EQ(distanceFromTop(*view), -kDistancePastEnd);

  view->reloadKeepingPlace();
  EXPECT_EQ(distanceFromTop(*view), -kDistancePastEnd);
  run(1.5f);
  EXPECT_EQ(distanceFromTop(*view), 0);
}

TEST_F(TableViewTest, OnlyTouchesThatMoveLittleAreTaps) {
  constexpr Point kShortDistance{0, kTapDistance - 1}, kLongDistance{0, kTapDistance + 1};
  auto view = makeTable(TableView::Order::TopDown);
  tap(kRow1);

  press(kRow1);
  drag(kRow1 + kShortDistance);
  lift(kRow1 + kShortDistance);
  EXPECT_EQ(tappedRows_, (std::vector{1, 1})) << "Both touches must count as taps of row 1.";

  press(kRow1);
  drag(kRow1 + kLongDistance);
  lift(kRow1 + kLongDistance);
  EXPECT_EQ(tappedRows_.size(), 2u) << "This movement was too long for a tap.";

  view->reloadData();  // moves the table back
  press(kRow1);
  drag(kRow1 + kLongDistance);
  drag(kRow1);
  lift(kRow1);
  EXPECT_EQ(tappedRows_.size(), 3u) << "A finger that returns to its first position must count as a tap.";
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

TEST_F(TableViewTest, DraggingAButtonInARowDoesNotClickIt) {
  auto view = makeTable(TableView::Order::TopDown);
  int clicks = 0;
  auto button = Button::create();
  button->setSize({100, 50});
  button->setPosition(50, 25);
  button->onClick([&](Node*) { ++clicks; });
  view->cell(1)->addChild(button);

  tap(kRow1);
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(tappedRows_.size(), 0u) << "A click on a button must not tap the row.";

  press(kRow1);
  for (float y = 125; y < 145; ++y) {
    drag({50, y});
  }
  lift({50, 145});
  EXPECT_EQ(clicks, 1) << "The drag must not count as a second click.";
}

TEST_F(TableViewTest, TouchThatStopsTheScrollingIsNoTap) {
  auto view = makeTable(TableView::Order::TopDown);
  int clicks = 0;
  // Adds a button to each visible cell that has none. The table creates new cells while it scrolls.
  const auto addButtons = [&] {
    for (int i = 0; i < rowCount_; ++i) {
      if (!view->cell(i) || !view->cell(i)->children().empty()) continue;
      const auto button = Button::create();
      button->setSize({50, 50});
      button->setPosition(25, 25);
      button->onClick([&](Node*) { ++clicks; });
      view->cell(i)->addChild(button);
    }
  };
  // Moves a finger quickly by this distance, and lifts it while the table is still moving. A positive distance is
  // upwards.
  const auto flick = [&](float distance) {
    press({75, 100});
    for (int i = 1; i <= 5; ++i) {
      drag({75, 100 + distance * static_cast<float>(i) / 5});
      frame();
    }
    lift({75, 100 + distance});
    run(0.1f);
    addButtons();
  };
  // Taps a point, and returns how many buttons were clicked and rows tapped.
  const auto countTaps = [&](Point point) {
    clicks = 0;
    tappedRows_.clear();
    tap(point);
    return clicks + static_cast<int>(tappedRows_.size());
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
  int clicks = 0;
  // The button belongs to row 1, and covers this row and all visible ones below it.
  const auto button = Button::create();
  button->setSize({100, 200});
  button->setPosition(50, -50);
  button->onClick([&](Node*) { ++clicks; });
  view->cell(1)->addChild(button);
  auto& touches = director().touches();

  // A thumb already rests on the button when another finger begins to scroll.
  constexpr int kRestingThumb = 1, kOtherFinger = 2;
  touches.began(kRestingThumb, {95, 60});
  press({50, 60});
  for (float y = 60; y <= 90; y += 5) {
    drag({50, y});
    frame();
  }
  EXPECT_NEAR(distanceFromTop(*view), 30, kTapDistance);

  // During the scrolling, the thumb is lifted, and another finger taps the button.
  touches.ended(kRestingThumb, {95, 60});
  touches.began(kOtherFinger, {20, 60});
  touches.ended(kOtherFinger, {20, 60});
  run(0.3f);
  lift({50, 90});
  EXPECT_EQ(clicks, 0);
  EXPECT_TRUE(tappedRows_.empty());

  run(1);
  tap({50, 60});
  EXPECT_EQ(clicks, 1) << "The button must work again after the scrolling.";
}

// Table that stops only at the beginning of a cell, like some tables of the game.
struct SnappingTable : TableView {
  using TableView::TableView;
  void onTouchEnded(Touch& touch) override {
    constexpr float kCellWidth = 50;
    unscheduleAll();
    scrollToOffset({std::round(offset().x / kCellWidth) * kCellWidth, 0}, 0.25f);
    ScrollView::onTouchEnded(touch);
  }
};

TEST_F(TableViewTest, SubclassCanDecideWhereADragEnds) {
  auto view = make<SnappingTable>(this, Size{100, 200});
  view->setDirection(Direction::Horizontal);
  scene_->addChild(view);
  view->reloadData();
  press({90, 100});
  for (float x = 90; x >= 20; x -= 10) {
    drag({x, 100});
    frame();
  }
  lift({20, 100});
  run(0.25f);
  constexpr float kCell1 = -50;  // offset at which the table begins with cell 1
  EXPECT_EQ(view->offset().x, kCell1) << "The finger has moved the table by 70 points, and cell 1 is the nearest.";
  run(1);
  EXPECT_EQ(view->offset().x, kCell1);
}

}  // namespace
