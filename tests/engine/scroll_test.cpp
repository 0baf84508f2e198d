#include <SDL_image.h>

#include "engine/Sprite.h"
#include "engine/TableView.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;

namespace {

class ScrollTest : public StageTest {
 protected:
  // A window of 100 x 200 at (50, 100) onto a content of 100 x 1000, which shows its top.
  Ref<ScrollView> list() {
    auto view = ScrollView::create({100, 200});
    view->setDirection(Direction::Vertical);
    view->setContentSize({100, 1000});
    view->setOffset(view->minOffset());
    view->setPosition(50, 100);
    scene_->addChild(view);
    return view;
  }
  // Moves a finger upwards, over so many frames.
  static void swipe(float distance, int frames) {
    press({100, 150});
    for (int i = 1; i <= frames; ++i) {
      drag({100, 150 + distance * static_cast<float>(i) / static_cast<float>(frames)});
      frame();
    }
  }
};

TEST_F(ScrollTest, FollowsTheFingerAndStaysWhereItIsHeld) {
  auto view = list();
  swipe(140, 20);
  EXPECT_NEAR(view->offset().y, -660, 7);
  EXPECT_EQ(view->offset().x, 0);
  EXPECT_TRUE(view->isDragging());
  run(0.5f);
  lift({100, 290});
  EXPECT_FALSE(view->isDragging());
  run(2);
  EXPECT_NEAR(view->offset().y, -660, 7);
}

TEST_F(ScrollTest, GlidesOnAfterAFlickUntilItIsTouched) {
  auto view = list();
  swipe(120, 6);
  lift({100, 270});
  const float lifted = view->offset().y;
  run(0.1f);
  const float later = view->offset().y;
  EXPECT_GT(later, lifted + 30);
  press({100, 150});
  run(1);
  EXPECT_EQ(view->offset().y, later);
  lift({100, 150});
  run(1);
  EXPECT_NEAR(view->offset().y, later, 0.5f);
}

TEST_F(ScrollTest, SpringsBackFromPastAnEnd) {
  auto view = list();
  swipe(-100, 10);
  EXPECT_NEAR(view->offset().y, -850, 4) << "half the way past the end";
  lift({100, 50});
  run(1.5f);
  EXPECT_EQ(view->offset(), view->minOffset());

  view->setBounces(false);
  swipe(-100, 10);
  EXPECT_EQ(view->offset(), view->minOffset());
}

TEST_F(ScrollTest, KeepsEveryOffsetInsideItsRange) {
  auto view = list();
  view->setOffset({30, 50});
  EXPECT_EQ(view->offset(), (Point{30, 0})) << "only along the direction of scrolling";
  view->setOffset({0, -2000});
  EXPECT_EQ(view->offset(), (Point{0, -800}));
  view->setContentSize({100, 500});
  EXPECT_EQ(view->offset(), (Point{0, -300}));
  view->setContentSize({100, 50});
  EXPECT_EQ(view->offset(), (Point{0, 150})) << "a short content hangs from the top";
}

TEST_F(ScrollTest, ScrollsByItselfInTheGivenTime) {
  auto view = list();
  view->scrollToOffset({0, -400}, 0.5f);
  run(0.25f);
  EXPECT_NEAR(view->offset().y, -600, 1);
  run(0.25f);
  EXPECT_EQ(view->offset().y, -400);

  // Cut short by leaving the stage, it is found at its end.
  view->scrollToOffset({0, -100}, 0.5f);
  run(0.1f);
  view->removeFromParent();
  scene_->addChild(view);
  EXPECT_EQ(view->offset().y, -100);
}

TEST_F(ScrollTest, ScrollsAgainAfterItsTouchesWereSwitchedOffInMidDrag) {
  auto view = list();
  swipe(50, 5);
  view->setTouchEnabled(false);
  lift({100, 200});
  swipe(50, 5);
  lift({100, 200});
  run(1);
  const float before = view->offset().y;
  view->setTouchEnabled(true);
  swipe(50, 5);
  EXPECT_NEAR(view->offset().y, before + 50, 7);
}

TEST_F(ScrollTest, ShowsNothingOutsideTheWindow) {
  auto view = list();
  view->content()->addChild(ColorLayer::create({255, 0, 0}, 255, {100, 1000}));
  frame();
  const TemporaryFolder folder;
  const std::string file = folder.path / "scroll.png";
  ASSERT_TRUE(director().saveScreenshot(file));
  const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(IMG_Load(file.c_str()), SDL_FreeSurface);
  const auto isRed = [&](int x, int y) {  // in the design space
    const auto* row = static_cast<const uint8_t*>(picture->pixels) + (799 - y) * picture->pitch;
    return row[x * picture->format->BytesPerPixel] == 255;
  };
  EXPECT_TRUE(isRed(50, 100) && isRed(149, 100) && isRed(50, 299) && isRed(149, 299));
  EXPECT_FALSE(isRed(49, 200) || isRed(150, 200) || isRed(100, 99) || isRed(100, 300));
}

// A table of 100 numbered rows, 50 high, in a window of 200.
class TableTest : public ScrollTest, public TableDataSource, public TableDelegate {
 protected:
  Ref<TableView> table(TableView::Order order, Direction direction = Direction::Vertical) {
    auto view = TableView::create(this, {100, 200});
    view->setDirection(direction);
    view->setOrder(order);
    view->setTableDelegate(this);
    scene_->addChild(view);
    view->reloadData();
    return view;
  }
  Size cellSizeForTable(TableView* view) override {
    return view->direction() == Direction::Vertical ? Size{100, 50} : Size{50, 200};
  }
  int numberOfCellsInTableView(TableView*) override { return count_; }
  Ref<TableCell> tableCellAtIndex(TableView* view, int) override {
    if (auto cell = view->takeReusableCell()) return cell;
    ++made_;
    return TableCell::create();
  }
  void tableCellTouched(TableView*, TableCell* cell) override { tapped_.push_back(cell->index()); }

  static std::vector<int> live(const TableView& view) {
    std::vector<int> indices;
    for (int i = 0; i < 200; ++i) {
      if (view.cell(i)) indices.push_back(i);
    }
    return indices;
  }

  int count_ = 100, made_ = 0;
  std::vector<int> tapped_;
};

TEST_F(TableTest, ShowsTheTopFirstAndTheCellsOfTheWindowOnly) {
  auto down = table(TableView::Order::TopDown);
  EXPECT_EQ(live(*down), (std::vector{0, 1, 2, 3}));
  EXPECT_EQ(down->indexAt(down->content()->toNodeSpace({10, 199})), 0);
  auto up = table(TableView::Order::BottomUp);
  EXPECT_EQ(live(*up), (std::vector{96, 97, 98, 99}));
  EXPECT_EQ(up->indexAt(up->content()->toNodeSpace({10, 199})), 99);
  auto across = table(TableView::Order::BottomUp, Direction::Horizontal);
  EXPECT_EQ(live(*across), (std::vector{0, 1}));
  EXPECT_EQ(across->indexAt({-1, 0}), -1);

  across->setOffset({-75, 0});
  EXPECT_EQ(live(*across), (std::vector{1, 2, 3}));
}

TEST_F(TableTest, UsesCellsAgain) {
  auto view = table(TableView::Order::TopDown);
  for (float y = view->minOffset().y; y <= 0; y += 7) {
    view->setOffset({0, y});
  }
  EXPECT_EQ(live(*view), (std::vector{95, 96, 97, 98, 99}));
  EXPECT_LE(made_, 6);
}

TEST_F(TableTest, KeepsItsPlaceWhenRowsComeOrGo) {
  auto view = table(TableView::Order::TopDown);
  view->setOffset({0, view->minOffset().y + 500});
  EXPECT_TRUE(view->cell(10));
  count_ = 150;
  view->reloadKeepingPlace();
  EXPECT_EQ(live(*view), (std::vector{10, 11, 12, 13}));
  count_ = 6;
  view->reloadKeepingPlace();
  EXPECT_EQ(live(*view), (std::vector{2, 3, 4, 5}));
  count_ = 0;
  view->reloadKeepingPlace();
  EXPECT_EQ(live(*view), std::vector<int>());
}

TEST_F(TableTest, ScrollsOnWhenItIsFilledAnew) {
  auto view = table(TableView::Order::TopDown);
  const auto belowTop = [&] { return view->offset().y - view->minOffset().y; };
  view->setOffset({0, view->minOffset().y + 500});
  view->scrollToOffset(view->minOffset(), 0.2f);
  run(0.1f);
  count_ = 103;
  view->reloadKeepingPlace();
  EXPECT_NEAR(belowTop(), 250, 30);
  run(0.1f);
  EXPECT_EQ(view->offset(), view->minOffset()) << "it arrives at the new first row";

  press({50, 50});
  for (float y = 50; y <= 170; y += 20) {
    drag({50, y});
    frame();
  }
  lift({50, 170});
  const float lifted = belowTop();
  view->reloadKeepingPlace();
  EXPECT_EQ(belowTop(), lifted);
  run(0.1f);
  EXPECT_GT(belowTop(), lifted + 30);

  // Past an end it springs back, and does not jump.
  view->setOffset(view->minOffset());
  press({50, 150});
  drag({50, 50});
  lift({50, 50});
  EXPECT_EQ(belowTop(), -50);
  view->reloadKeepingPlace();
  EXPECT_EQ(belowTop(), -50);
  run(1.5f);
  EXPECT_EQ(belowTop(), 0);
}

TEST_F(TableTest, TellsTapsFromDrags) {
  auto view = table(TableView::Order::TopDown);
  tap({50, 125});
  press({50, 125});
  drag({50, 131});
  lift({50, 131});
  EXPECT_EQ(tapped_, (std::vector{1, 1}));
  press({50, 125});
  drag({50, 133});
  lift({50, 133});
  EXPECT_EQ(tapped_.size(), 2u);
  view->reloadData();
  press({50, 125});
  drag({50, 133});
  drag({50, 125});
  lift({50, 125});
  EXPECT_EQ(tapped_.size(), 3u) << "who comes back has thought better of it";

  // What the finger is on is another row after a reload.
  press({50, 125});
  view->reloadData();
  lift({50, 125});
  EXPECT_EQ(tapped_.size(), 3u);
  view->setVisible(false);
  tap({50, 125});
  EXPECT_EQ(tapped_.size(), 3u);
}

TEST_F(TableTest, TellsTapsWhereTwoTablesLieOverEachOther) {
  auto below = table(TableView::Order::TopDown), above = table(TableView::Order::TopDown);
  tap({50, 125});
  tap({50, 125});
  EXPECT_EQ(tapped_.size(), 4u);
}

TEST_F(TableTest, LetsAButtonInARowBeTappedButNotDragged) {
  auto view = table(TableView::Order::TopDown);
  int clicks = 0;
  auto button = Button::create();
  button->setPreferredSize({100, 50});
  button->setPosition(50, 25);
  button->onClick([&](Node*) { ++clicks; });
  view->cell(1)->addChild(button);
  tap({50, 125});
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(tapped_.size(), 0u) << "the row does not hear of it";
  press({50, 125});
  for (float y = 125; y < 145; ++y) {
    drag({50, y});
  }
  lift({50, 145});
  EXPECT_EQ(clicks, 1);
}

TEST_F(TableTest, TakesNoTouchThatStopsItForATap) {
  auto view = table(TableView::Order::TopDown);
  int clicks = 0;
  const auto addButtons = [&] {
    for (int i = 0; i < count_; ++i) {
      if (!view->cell(i) || !view->cell(i)->children().empty()) continue;
      const auto button = Button::create();
      button->setPreferredSize({50, 50});
      button->setPosition(25, 25);
      button->onClick([&](Node*) { ++clicks; });
      view->cell(i)->addChild(button);
    }
  };
  const auto flick = [&](float way) {
    press({75, 100});
    for (int i = 1; i <= 5; ++i) {
      drag({75, 100 + way * static_cast<float>(i) / 5});
      frame();
    }
    lift({75, 100 + way});
    run(0.1f);
    addButtons();
  };
  const auto taps = [&](Point at) {
    clicks = 0;
    tapped_.clear();
    tap(at);
    return clicks + static_cast<int>(tapped_.size());
  };
  constexpr Point kButton{25, 110}, kRow{75, 110};  // side by side in each row
  for (const Point at : {kButton, kRow}) {
    flick(90);
    EXPECT_EQ(taps(at), 0) << "it was gliding";
    EXPECT_EQ(taps(at), 1) << "and stands still now";
    run(1);
    view->setOffset(view->minOffset());
    flick(-90);
    EXPECT_EQ(taps(at), 0) << "it was springing back from past its end";
    run(1);
    addButtons();
    EXPECT_EQ(taps(at), 1);
    view->scrollToOffset({0, view->minOffset().y + 600}, 0.5f);
    run(0.25f);
    addButtons();
    EXPECT_EQ(taps(at), 0) << "it was scrolling by itself";
    run(1);
    EXPECT_EQ(taps(at), 1);

    // So slowly that the eye has arrived.
    flick(90);
    float before = 0;
    do {
      before = view->offset().y;
      frame();
    } while (view->offset().y - before > 0.8f);
    addButtons();
    EXPECT_EQ(taps(at), 1);
    run(1);
  }
}

TEST_F(TableTest, IsScrolledByOneFingerWhileOthersTapNothing) {
  auto view = table(TableView::Order::TopDown);
  int clicks = 0;
  const auto button = Button::create();
  button->setPreferredSize({100, 200});
  button->setPosition(50, -50);
  button->onClick([&](Node*) { ++clicks; });
  view->cell(1)->addChild(button);
  auto& touches = director().touches();

  touches.began(1, {95, 60});  // a thumb that only holds the phone
  press({50, 60});
  for (float y = 60; y <= 90; y += 5) {
    drag({50, y});
    frame();
  }
  EXPECT_NEAR(view->offset().y - view->minOffset().y, 30, 8);
  touches.ended(1, {95, 60});
  touches.began(2, {20, 60});
  touches.ended(2, {20, 60});
  run(0.3f);
  lift({50, 90});
  EXPECT_EQ(clicks + static_cast<int>(tapped_.size()), 0);
  run(1);
  tap({50, 60});
  EXPECT_EQ(clicks, 1);
}

// A table that stops at whole cells, as the game's own does.
struct Pager : TableView {
  using TableView::TableView;
  void onTouchEnded(Touch& touch) override {
    unscheduleAll();
    scrollToOffset({std::round(offset().x / 50) * 50, 0}, 0.25f);
    ScrollView::onTouchEnded(touch);
  }
};

TEST_F(TableTest, LetsASubclassDecideWhereADragEnds) {
  auto view = make<Pager>(this, Size{100, 200});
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
  EXPECT_EQ(view->offset().x, -50);
  run(1);
  EXPECT_EQ(view->offset().x, -50);
}

}  // namespace
