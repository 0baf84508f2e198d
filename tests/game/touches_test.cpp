#include <fstream>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

// A popup as most are: a list whose rows have a button each, an input, and a button that closes it.
class Goods : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Goods.layout"};
  void Initialize(std::vector<std::string>* heard) { heard_ = heard; }
  void onNodeLoaded() override {
    rows_ = RowList::createAt(list, 50, [this](int index) {
      const auto row = engine::Layer::create();
      const auto buy = engine::Button::create("Buy");
      buy->setName("buy");
      buy->setPreferredSize({80, 40});
      buy->setPosition(300, 25);
      buy->onClick([this, index](engine::Node*) { heard_->push_back("buy " + std::to_string(index)); });
      row->addChild(buy);
      return row;
    });
    rows_->onTap([this](int index) { heard_->push_back("row " + std::to_string(index)); });
    rows_->setCount(20);
  }
  void updateLayer() override {
    if (heard_) heard_->push_back("update");
    rows_->refresh();
  }

 private:
  Part<engine::Layer> list{this, "list"};
  engine::Ref<RowList> rows_;
  std::vector<std::string>* heard_ = nullptr;
};

class Touches : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    engine::files::setRoots({folder_.path, kContentFolder});
    std::filesystem::create_directories(folder_.path / "layout");
    std::ofstream(folder_.path / "layout/Goods.layout") << R"(<layer>
        <slice at="240 400" box="440 600" like="panel"/>
        <layer name="list" at="40 300" box="400 380"/>
        <input name="amount" at="160 200" box="200 50" like="field"/>
        <button name="btnClose" at="400 200" box="60 50" like="button" text="x" click="OnBtn_Close_Click"/>
      </layer>)";
    page_ = engine::parseLayout(R"(<layer>
        <input name="below" at="240 200" box="480 100" like="field"/>
        <button name="pageButton" at="240 500" box="480 500" like="button"/>
      </layer>)",
                                "page");
    engine::cast<engine::Button>(engine::Ref(page_->find("pageButton")))->onClick([this](engine::Node*) {
      heard_.push_back("page");
    });
    root()->addChild(page_, -1);
  }
  void TearDown() override {
    page_->removeFromParent();
    engine::files::setRoots({kContentFolder});
    GameTest::TearDown();
  }
  static engine::TouchDispatcher& touches() { return engine::director().touches(); }
  static void tapQuickly(engine::Point at, int times) {
    for (int i = 0; i < times; ++i) {
      touches().began(0, at);
      run(0.05f);
      touches().ended(0, at + engine::Point{3, 2});
      run(0.15f);
    }
  }

  std::vector<std::string> heard_;
  engine::Ref<engine::Node> page_;
};

TEST_F(Touches, ReachWhatLiesOnTopAndNothingBelow) {
  openPopup<Goods>(&heard_);
  saveGalleryPicture("popup.png");
  tap("row2/buy");
  tap("row1");
  EXPECT_THAT(heard_, ElementsAre("update", "buy 2", "row 1"));
  type("amount", "12");
  tap("amount");
  EXPECT_TRUE(engine::keyboard::receiver());
  tap(engine::Point{240, 240});  // the popup's ground, over the page's input
  EXPECT_FALSE(engine::keyboard::receiver());

  // A question over it, and another popup beside it.
  heard_.clear();
  showConfirmationBox({.text = "Sure?", .yes = [this] { heard_.push_back("yes"); }});
  tap(engine::Point{340, 600});  // a row's button under the question
  tap("mBtnBuy");
  EXPECT_THAT(heard_, ElementsAre("yes"));

  tap("btnClose");
  EXPECT_FALSE(find("btnClose"));
  tap(engine::Point{240, 500});
  EXPECT_EQ(heard_.back(), "page");
}

TEST_F(Touches, KeepTheirTapsWhenNewsRefreshTheScreen) {
  openPopup<Goods>(&heard_);
  heard_.clear();
  const engine::Point buy = find("row1/buy")->toWorldSpace({40, 20});
  touches().began(0, buy);
  root()->updateScreens();
  run(0.1f);
  EXPECT_THAT(heard_, ElementsAre());
  touches().ended(0, buy);
  run(0.1f);
  EXPECT_THAT(heard_, ElementsAre("buy 1", "update"));

  // In the middle of a drag it stays where the finger has it.
  touches().began(0, {100, 400});
  for (float y = 400; y < 500; y += 10) {
    touches().moved(0, {100, y});
    run(0.02f);
  }
  const engine::Point place = find("row5")->toWorldSpace({});
  root()->updateScreens();
  run(0.1f);
  EXPECT_EQ(find("row5")->toWorldSpace({}), place);
  touches().ended(0, {100, 500});
}

TEST_F(Touches, OfTheLayerBelowEndWhenAPopupOpens) {
  touches().began(0, {240, 500});
  openPopup<Goods>(&heard_);
  openPopup<Goods>(&heard_);
  touches().ended(0, {240, 500});
  EXPECT_THAT(heard_, ElementsAre("update", "update")) << "and nothing of the page";
  root()->ReleaseGameInterface();  // the player leaves
  EXPECT_FALSE(find("btnClose"));
}

TEST_F(Touches, OfADoubleTapDoNothingWhereTheFirstHasLed) {
  const auto button = engine::cast<engine::Button>(engine::Ref(page_->find("pageButton")));
  button->onClick([this](engine::Node*) { openPopup<Goods>(&heard_); });
  const engine::Point buy{340, 605};  // in the popup's second row
  tapQuickly(buy, 3);
  EXPECT_THAT(heard_, ElementsAre("update"));
  run(0.3f);
  heard_.clear();
  tapQuickly(buy, 10);
  EXPECT_THAT(heard_, testing::AllOf(testing::SizeIs(10), testing::Each(std::string("buy 1"))));

  heard_.clear();
  button->onClick([this](engine::Node*) { heard_.push_back("page"); });
  tapQuickly({400, 200}, 1);
  ASSERT_FALSE(find("btnClose"));
  openPopup<Goods>(&heard_);
  find("btnClose")->setPosition(240, 700);
  run(0.3f);
  tapQuickly({240, 700}, 2);
  EXPECT_THAT(heard_, ElementsAre("update")) << "and not the page, which shows again";
  run(0.3f);
  tapQuickly({240, 700}, 1);
  EXPECT_EQ(heard_.back(), "page");
}

TEST_F(Touches, OfADoubleTapDoNothingWhenTheButtonHasBecomeAnother) {
  const auto button = engine::cast<engine::Button>(engine::Ref(page_->find("pageButton")));
  const engine::Point at{240, 500};
  int taps = 0;
  button->onClick([&](engine::Node*) { ++taps; });
  tapQuickly(at, 3);
  EXPECT_EQ(taps, 3) << "a series on one button";

  button->onClick([&](engine::Node*) { button->setTitle(std::to_string(++taps)); });
  run(0.3f);
  tapQuickly(at, 3);
  EXPECT_EQ(taps, 4);
  run(0.3f);
  tapQuickly(at, 1);
  EXPECT_EQ(taps, 5) << "who has seen what it says now";

  button->onClick([&](engine::Node*) {
    ++taps;
    button->setName("another");
  });
  run(0.3f);
  tapQuickly(at, 2);
  EXPECT_EQ(taps, 6);

  run(0.3f);
  drag(at, at + engine::Point{100, 0});
  taps = 0;
  button->setName("a third");
  tapQuickly(at + engine::Point{100, 0}, 1);
  EXPECT_EQ(taps, 1) << "a drag is no tap";
}

TEST_F(Touches, BesideAButtonTakeNothingFromTheNextOnes) {
  tapQuickly({240, 760}, 2);
  tapQuickly({240, 740}, 2);
  EXPECT_THAT(heard_, ElementsAre("page", "page"));
  tapQuickly({240, 760}, 1);
  page_->find("pageButton")->setName("another");
  tapQuickly({240, 740}, 2);
  EXPECT_THAT(heard_, testing::SizeIs(2)) << "the series still means the first one";
}

TEST_F(Touches, LetScreensChangeWhileAThumbRestsOnThem) {
  openPopup<Goods>(&heard_);
  const auto refreshes = [this] {
    heard_.clear();
    root()->updateScreens();
    return !heard_.empty();
  };
  touches().began(1, {20, 290});  // the popup's edge
  EXPECT_TRUE(refreshes());
  touches().ended(1, {20, 290});
  touches().began(1, {60, 400});  // the list
  EXPECT_FALSE(refreshes());
  for (int i = 0; i < 21; ++i) {
    run(0.1f);
    touches().moved(1, engine::Point{60, 400} + engine::Point{i % 2 ? 2.0f : 0, 1});  // a thumb trembles
  }
  EXPECT_TRUE(refreshes());
  touches().began(2, find("row1/buy")->toWorldSpace({40, 20}));
  EXPECT_FALSE(refreshes()) << "this finger means something";
  touches().cancelAll();
}

}  // namespace
}  // namespace Halvorn
