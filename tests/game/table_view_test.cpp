#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Strip.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using Direction = engine::Direction;

// Ten cells of 100 by 100.
class Cells : public UIExt::CTableViewBaseLayer {
 public:
  explicit Cells(engine::Size window, Direction direction) {
    SetTableViewinfo({.window = window,
                      .cell = {100, 90},
                      .spacing = direction == Direction::Vertical ? 10.0f : 0,
                      .direction = direction});
    InitTableViewLayer();
  }
  int numberOfCellsInTableView(engine::TableView*) override { return 10; }
  void UpdateCellAtIndex(engine::TableCell&, int) override {}
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override {
    EXPECT_TRUE(table().getTheTouch());
    touched.push_back(cell->index());
  }
  void tableTouchEnded(engine::TableView*) override { ++ended; }

  std::vector<int> touched;
  int ended = 0;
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
  CTableViewEX& show(engine::Size window, Direction direction) {
    if (cells_) cells_->removeFromParent();
    cells_ = engine::make<Cells>(window, direction);
    root()->addChild(cells_);
    return cells_->table();
  }

  engine::Ref<Cells> cells_;
};

TEST_F(TableViews, StopAtWholeCells) {
  struct Case {
    float from, way, seconds, to;
    const char* what;
  };
  constexpr Case kCases[] = {
      {-200, -60, 0.25f, -300, "more than half of the next cell is there"},
      {-300, 40, 0.25f, -300, "the same place, coming back"},
      {-200, -30, 0.19f, -200, "too little of the next cell"},
      {-300, 70, 0.19f, -200, "the same, coming back"},
      {-210, 9, 0.1f, -201, "one point beside a boundary is good enough"},
      {-600, -50, 0.1f, -650, "the end, where no cell begins"},
  };
  CTableViewEX& table = show({350, 90}, Direction::Horizontal);
  table.setEnableAdjust(true);
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.what);
    table.setOffset({c.from, 0});
    drag({200, 50}, {200 + c.way, 50});
    if (c.to != c.from + c.way) {
      run(c.seconds - 0.05f);
      EXPECT_NE(table.offset().x, c.to);
      run(0.08f);
    }
    EXPECT_FLOAT_EQ(table.offset().x, c.to);
    run(1);
    EXPECT_FLOAT_EQ(table.offset().x, c.to) << "it stays there";
  }

  CTableViewEX& list = show({100, 350}, Direction::Vertical);
  list.setEnableAdjust(true);
  drag({50, 100}, {50, 170});
  run(1);
  EXPECT_FLOAT_EQ(list.offset().y, list.minOffset().y + 100);
}

TEST_F(TableViews, ShowACellAndKnowWhoMovedThem) {
  CTableViewEX& table = show({350, 90}, Direction::Horizontal);
  EXPECT_TRUE(table.isInternalTrigger());
  table.triggerViewIdx(2);
  EXPECT_FLOAT_EQ(table.offset().x, 0) << "it can be seen already";
  EXPECT_FALSE(table.isInternalTrigger());
  table.triggerViewIdx(3);
  EXPECT_FLOAT_EQ(table.offset().x, -300);
  EXPECT_EQ(table.getCellByViewPoint({150, 50}), 4);
  EXPECT_TRUE(cells_->isLeftArrowFlash() && cells_->isRightArrowFlash());
  drag({200, 50}, {190, 50});
  EXPECT_TRUE(table.isInternalTrigger());

  CTableViewEX& list = show({100, 350}, Direction::Vertical);
  list.triggerViewIdx(4);
  EXPECT_EQ(list.getCellByViewPoint({50, 345}), 4) << "below the upper edge";
}

TEST_F(TableViews, AreNudgedWithoutATapOrAPullPastTheirEnds) {
  CTableViewEX& list = show({100, 350}, Direction::Vertical);
  const float top = list.offset().y;
  for (const float to : {top + 60, top + 120, top + 180}) {
    list.simulateDrag({50, 100}, {0, 60});
    run(0.1f);
    EXPECT_FLOAT_EQ(list.offset().y, to);
  }
  list.simulateDrag({50, 100}, {0, 6000});
  EXPECT_FLOAT_EQ(list.offset().y, 0);
  EXPECT_FALSE(list.isDragging());
  EXPECT_THAT(cells_->touched, ElementsAre());
}

TEST_F(TableViews, ShadeAnEndPastWhichTheyArePulled) {
  CTableViewEX& list = show({100, 400}, Direction::Vertical);
  const auto shading = engine::Node::create();
  root()->addChild(shading);
  list.creatLight(*shading, 0);
  const engine::Node &top = *shading->children()[0], &bottom = *shading->children()[1];

  auto& touches = engine::director().touches();
  touches.began(0, {50, 300});
  touches.moved(0, {50, 200});
  EXPECT_EQ(top.opacity(), 127);
  touches.moved(0, {50, 50});
  EXPECT_EQ(top.opacity(), 255);
  EXPECT_EQ(bottom.opacity(), 0);
  touches.ended(0, {50, 50});
  run(0.5f);
  EXPECT_EQ(top.opacity(), 0);

  list.setOffset({0, 0});
  touches.began(0, {50, 100});
  touches.moved(0, {50, 200});
  EXPECT_EQ(bottom.opacity(), 127);
  touches.moved(0, {50, 60});
  run(0.5f);
  EXPECT_EQ(bottom.opacity(), 0) << "the list has left its end";
  touches.ended(0, {50, 60});
  shading->removeFromParent();
}

TEST_F(TableViews, TellTapsDragsAndSwipesApart) {
  CTableViewEX& table = show({350, 90}, Direction::Horizontal);
  std::string told;
  table.setScaleSpriteCallback(
      [&](engine::TableCell& cell, bool pressed) { told += (pressed ? "+" : "-") + std::to_string(cell.index()); });
  table.setSwitchPageCallback([&](bool right) { told += right ? ">" : "<"; });

  drag({150, 40}, {156, 40});
  EXPECT_EQ(std::exchange(told, ""), "+1");
  EXPECT_THAT(cells_->touched, ElementsAre(1));
  drag({150, 40}, {158, 40});
  EXPECT_EQ(std::exchange(told, ""), "+1-1");
  drag({150, 10}, {210, 50});
  EXPECT_EQ(std::exchange(told, ""), "+1-1>");
  drag({150, 10}, {210, 70});
  EXPECT_EQ(std::exchange(told, ""), "+1-1");
  table.setOffset({});
  drag({250, 10}, {190, 10});
  EXPECT_EQ(std::exchange(told, ""), "+2-2<");
  EXPECT_THAT(cells_->touched, ElementsAre(1));
  EXPECT_EQ(cells_->ended, 5);
}

TEST_F(TableViews, BringAChosenCellInAndKeepItUnderTheFinger) {
  const auto strip =
      engine::make<Strip>(engine::Size{350, 90}, 100.0f, [](int, bool) { return engine::Node::create(); });
  std::vector<int> chosen;
  strip->onChoose([&](int index) { chosen.push_back(index); });
  strip->setCount(10);
  root()->addChild(strip);
  for (const auto& [at, offset] : {std::pair{320.0f, -50.0f}, {320.0f, -50.0f}, {20.0f, 0.0f}, {150.0f, 0.0f}}) {
    tap(engine::Point{at, 40});
    EXPECT_FLOAT_EQ(strip->table().offset().x, offset) << at;
  }
  EXPECT_THAT(chosen, ElementsAre(3, 0, 1));
  strip->removeFromParent();
}

TEST_F(TableViews, MakeNoRowsOfWhatIsGoneWhenTheyLeaveTheStage) {
  std::vector<std::string> names(10, "云边鹤");
  const auto list = engine::make<RowList>(
      engine::Size{100, 350}, [&](int index) { return engine::Label::create(names.at(index), "Song", 20); }, 100.0f);
  list->setCount(10);
  root()->addChild(list);
  auto& touches = engine::director().touches();
  touches.began(0, {50, 300});
  touches.moved(0, {50, 20});
  EXPECT_LT(list->table().offset().y, list->table().minOffset().y) << "pulled past its end";
  EXPECT_FALSE(list->row(3));
  names.clear();
  list->removeFromParent();
  touches.ended(0, {50, 20});

  names.assign(10, "段清川");
  root()->addChild(list);
  run(0.1f);
  EXPECT_EQ(text(list->row(3)), "段清川") << "it stands at its end again, without a gap";
  list->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
