#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

// A typical popup. It has a list with a button in each row, an input field, and a button that closes the popup. It adds
// each refresh, each tap on a row and each tap on a row's button to `events`.
class Goods : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Goods.layout"};
  void Initialize(std::vector<std::string>* events) { events_ = events; }
  void onNodeLoaded() override {
    constexpr float kRowHeight = 50;
    rows_ = RowList::createAt(list, kRowHeight, [this](int index) {
      const auto row = engine::Layer::create();
      const auto buy = engine::Button::create("Buy");
      buy->setName("buy");
      buy->setSize({80, 40});
      buy->setPosition(300, kRowHeight / 2);
      buy->onClick([this, index](engine::Node*) { events_->push_back("buy " + std::to_string(index)); });
      row->addChild(buy);
      return row;
    });
    rows_->onTap([this](int index) { events_->push_back("row " + std::to_string(index)); });
    rows_->setCount(20);
  }
  void updateLayer() override {
    if (events_) events_->push_back("refresh");
    rows_->refresh();
  }

 private:
  Part<engine::Layer> list{this, "list"};
  engine::Ref<RowList> rows_;
  std::vector<std::string>* events_ = nullptr;
};

// Tests of a page that consists of a large button and an input field. The tests open the popup Goods above it.
class Touches : public GameTest {
 protected:
  static constexpr engine::Point kPageButton{240, 500};  // middle of the button
  static constexpr engine::Point kEdgeOfPageButton{240, 740}, kBesidePageButton{240, 760};

  void SetUp() override {
    GameTest::SetUp();
    engine::files::setRoots({folder_.path, kContentFolder});
    folder_.write("layout/Goods.layout", R"(<layer>
        <slice at="240 400" box="440 600" like="panel"/>
        <layer name="list" at="40 300" box="400 380"/>
        <input name="amount" at="160 200" box="200 50" like="field"/>
        <button name="btnClose" at="400 200" box="60 50" like="button" text="x" click="OnBtn_Close_Click"/>
      </layer>)");
    page_ = engine::parseLayout(R"(<layer>
        <input name="below" at="240 200" box="480 100" like="field"/>
        <button name="pageButton" at="240 500" box="480 500" like="button"/>
      </layer>)",
                                "page");
    pageButton_ = engine::cast<engine::Button>(engine::Ref(page_->find("pageButton")));
    pageButton_->onClick([this](engine::Node*) { events_.push_back("page"); });
    root()->addChild(page_, -1);
  }
  void TearDown() override {
    pageButton_.reset();
    page_->removeFromParent();
    engine::files::setRoots({kContentFolder});
    GameTest::TearDown();
  }
  static engine::TouchDispatcher& touches() { return engine::director().touches(); }
  // Taps the same place again and again, five times per second. The finger moves a little during each tap.
  static void tapQuickly(engine::Point point, int times) {
    for (int i = 0; i < times; ++i) {
      touches().began(0, point);
      run(0.05f);
      touches().ended(0, point + engine::Point{3, 2});
      run(0.15f);
    }
  }
  // Changes the button's name, by which the game recognises a button during a series of taps.
  void replacePageButton() { pageButton_->setName("another"); }
  // Opens the popup. Waits until it accepts a tap at any place, and forgets the events so far.
  void openGoods() {
    openPopup<Goods>(&events_);
    run(0.5f);
    events_.clear();
  }
  static bool isAnyInputFieldActive() { return engine::keyboard::receiver() != nullptr; }
  // Requests a refresh of the popup. Returns whether it happens at once, or only after a touch.
  enum Refresh { Delayed, DoneAtOnce };
  Refresh requestRefresh() {
    events_.clear();
    root()->updateScreens();
    return events_.empty() ? Delayed : DoneAtOnce;
  }
  // Moves a finger back and forth by two points, for a little more than two seconds.
  static void trembleForTwoSeconds(int finger, engine::Point point) {
    for (int i = 0; i < 21; ++i) {
      run(0.1f);
      const engine::Point tremble{i % 2 ? 2.0f : 0, 1};
      touches().moved(finger, point + tremble);
    }
  }
  // Quick taps at the same place are a series. This function waits until the next tap begins a new series.
  static void endTapSeries() { run(0.3f); }

  std::vector<std::string> events_;  // events of the popup, and "page" for each tap on the page's button
  engine::Ref<engine::Node> page_;
  engine::Ref<engine::Button> pageButton_;
};

TEST_F(Touches, PopupIsRefreshedWhenItOpens) {
  openPopup<Goods>(&events_);
  EXPECT_THAT(events_, ElementsAre("refresh"));
}

TEST_F(Touches, ButtonsAndRowsOfAPopupReactToTaps) {
  openGoods();
  tap("row2/buy");
  tap("row1");
  EXPECT_THAT(events_, ElementsAre("buy 2", "row 1"));
}

// This test only saves a picture, for people to compare with earlier ones.
TEST_F(Touches, PictureOfAPopupWithAListAnInputFieldAndAButton) {
  openGoods();
  saveGalleryPicture("popup.png");
}

TEST_F(Touches, OpenPopupTakesATapOnAnInputFieldOfThePage) {
  constexpr engine::Point kInputOfPage{240, 240};
  openGoods();
  tap("amount");
  EXPECT_TRUE(isAnyInputFieldActive()) << "this input field belongs to the popup";
  tap(kInputOfPage);
  EXPECT_FALSE(isAnyInputFieldActive()) << "the tap must leave the popup's input field, but not reach that of the page";
}

TEST_F(Touches, PageReceivesTapsAgainOnceThePopupIsClosed) {
  openGoods();
  tap("btnClose");
  EXPECT_FALSE(find("btnClose"));
  tap(kPageButton);
  EXPECT_THAT(events_, ElementsAre("page"));
}

TEST_F(Touches, ConfirmationBoxTakesAllTapsOnThePopupBelow) {
  constexpr engine::Point kBuyButton{340, 600};
  openGoods();
  showConfirmationBox({.text = "Sure?", .yes = [this] { events_.push_back("yes"); }});
  tap(kBuyButton);
  tap(kYesButton);
  EXPECT_THAT(events_, ElementsAre("yes")) << "the popup must ignore the tap on its button";
}

TEST_F(Touches, RefreshWaitsUntilTheFingerLeavesAButton) {
  openGoods();
  const engine::Point buyButton = find("row1/buy")->toWorldSpace({40, 20});
  touches().began(0, buyButton);
  root()->updateScreens();
  run(0.1f);
  EXPECT_THAT(events_, ElementsAre()) << "a refresh would replace the button under the finger";
  touches().ended(0, buyButton);
  run(0.1f);
  EXPECT_THAT(events_, ElementsAre("buy 1", "refresh"));
}

TEST_F(Touches, RefreshDoesntMoveAListThatAFingerDrags) {
  constexpr engine::Point kInList{100, 400};
  openGoods();
  touches().began(0, kInList);
  for (float distance = 0; distance < 100; distance += 10) {
    touches().moved(0, kInList + engine::Point{0, distance});
    run(0.02f);
  }
  const auto rowPosition = [] { return find("row5")->toWorldSpace({}); };
  const engine::Point positionBefore = rowPosition();
  root()->updateScreens();
  run(0.1f);
  EXPECT_EQ(rowPosition(), positionBefore) << "the list must stay under the finger";
  touches().ended(0, kInList + engine::Point{0, 100});
}

TEST_F(Touches, TouchOnAPageEndsWhenAPopupOpens) {
  touches().began(0, kPageButton);
  openGoods();
  touches().ended(0, kPageButton);
  EXPECT_THAT(events_, ElementsAre()) << "the page's button must not react";
}

TEST_F(Touches, PopupsCloseAtALogout) {
  openPopup<Goods>(&events_);
  openPopup<Goods>(&events_);
  root()->ReleaseGameInterface();  // part of each logout
  EXPECT_FALSE(find("btnClose")) << "both popups must close";
}

TEST_F(Touches, QuickTapsThatOpenAPopupHaveNoEffectOnIt) {
  constexpr engine::Point kOnBothButtons{340, 605};  // here, a button of the popup will cover the page's button
  pageButton_->onClick([this](engine::Node*) { openPopup<Goods>(&events_); });
  tapQuickly(kOnBothButtons, 3);
  EXPECT_THAT(events_, ElementsAre("refresh"))
      << "the popup is refreshed when it opens, but must ignore the last two taps";
}

TEST_F(Touches, SecondTapOfADoubleTapHasNoEffectOnThePageBelowAClosedPopup) {
  constexpr engine::Point kOnPageButton{240, 700};
  openGoods();
  find("btnClose")->setPosition(kOnPageButton);  // the popup's close button now covers the page's button
  tapQuickly(kOnPageButton, 2);
  ASSERT_FALSE(find("btnClose")) << "the first tap must close the popup";
  EXPECT_THAT(events_, ElementsAre()) << "the page must ignore the second tap";
  endTapSeries();
  tapQuickly(kOnPageButton, 1);
  EXPECT_THAT(events_, ElementsAre("page"));
}

TEST_F(Touches, UnchangedButtonReactsToEachOfSeveralQuickTaps) {
  constexpr engine::Point kBuyButtonInRow1{340, 605};
  tapQuickly(kPageButton, 3);
  EXPECT_THAT(events_, ElementsAre("page", "page", "page"));
  openGoods();  // and forget the events so far
  tapQuickly(kBuyButtonInRow1, 10);
  EXPECT_THAT(events_, testing::AllOf(testing::SizeIs(10), testing::Each(std::string("buy 1"))));
}

// A new title means that the button now does something else.
TEST_F(Touches, ButtonWithANewTitleIgnoresTheRestOfASeriesOfTaps) {
  int clicks = 0;
  pageButton_->onClick([&](engine::Node*) {
    ++clicks;
    pageButton_->setTitle(std::to_string(clicks));
  });
  tapQuickly(kPageButton, 3);
  EXPECT_EQ(clicks, 1) << "the first tap has changed the title, and the player can't have read it yet";
  endTapSeries();
  tapQuickly(kPageButton, 1);
  EXPECT_EQ(clicks, 2);
}

TEST_F(Touches, SecondTapOfADoubleTapHasNoEffectIfTheFirstOneReplacesTheButton) {
  int clicks = 0;
  pageButton_->onClick([&](engine::Node*) {
    ++clicks;
    replacePageButton();
  });
  tapQuickly(kPageButton, 2);
  EXPECT_EQ(clicks, 1);
}

// Unlike a drag, a tap would begin a series. A new button ignores the rest of a series, because the player can't have
// seen this button yet.
TEST_F(Touches, NewButtonReactsToATapRightAfterADrag) {
  constexpr engine::Point kEndOfDrag{340, 500};  // still on the page's button
  drag(kPageButton, kEndOfDrag);
  events_.clear();
  replacePageButton();
  tapQuickly(kEndOfDrag, 1);
  EXPECT_THAT(events_, ElementsAre("page"));
}

// Taps beside the button and at its edge are so close to each other that they form one series.
TEST_F(Touches, ButtonReactsToASeriesOfTapsThatHasBegunBesideIt) {
  tapQuickly(kBesidePageButton, 2);
  tapQuickly(kEdgeOfPageButton, 2);
  EXPECT_THAT(events_, ElementsAre("page", "page"));
}

// Taps beside the button and at its edge are so close to each other that they form one series.
TEST_F(Touches, NewButtonIgnoresASeriesThatHasHitTheFormerOneEvenAfterATapBesideIt) {
  tapQuickly(kEdgeOfPageButton, 2);
  replacePageButton();
  events_.clear();
  tapQuickly(kBesidePageButton, 1);
  tapQuickly(kEdgeOfPageButton, 2);
  EXPECT_THAT(events_, ElementsAre()) << "the player can't mean the new button yet";
}

TEST_F(Touches, FingerAtTheEdgeOfAPopupDelaysNoRefresh) {
  constexpr int kThumb = 1;
  constexpr engine::Point kEdgeOfPopup{20, 290};
  openGoods();
  touches().began(kThumb, kEdgeOfPopup);
  EXPECT_EQ(requestRefresh(), DoneAtOnce) << "there is nothing to tap at the edge";
  touches().ended(kThumb, kEdgeOfPopup);
}

// Players hold their phones by the edge of the screen, and such a resting finger must not delay refreshes forever.
TEST_F(Touches, EachFingerOnTheListOfAPopupDelaysRefreshesForAtMostTwoSeconds) {
  constexpr int kThumb = 1, kOtherFinger = 2;
  constexpr engine::Point kList{60, 400};
  openGoods();
  touches().began(kThumb, kList);
  EXPECT_EQ(requestRefresh(), Delayed) << "the thumb may be about to tap the list";
  trembleForTwoSeconds(kThumb, kList);
  EXPECT_EQ(requestRefresh(), DoneAtOnce) << "the thumb has hardly moved for two seconds";

  touches().began(kOtherFinger, engine::middleOf(*find("row1/buy")));
  EXPECT_EQ(requestRefresh(), Delayed) << "the other finger is about to tap";
  touches().cancelAll();
}

}  // namespace
}  // namespace Halvorn
