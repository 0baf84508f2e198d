/*
 * Simulates touches and typed text on buttons, menus, check boxes, edit boxes and text fields, and
 * checks the clicks, states, texts and callbacks that follow. The fixtures are one class under
 * several names. It writes a picture to a temporary folder for the widgets to load, and its
 * helpers place widgets at known points, so that tests can touch them by coordinates. Touches
 * reach the widgets through the scene, but typed text goes through the keyboard functions to the
 * current receiver. Two tests compare the number of living objects before and after, which works
 * only while no local reference keeps the widget alive.
 */
#include <gmock/gmock.h>

#include "engine/Button.h"
#include "engine/Menu.h"
#include "engine/ScreenKeyboard.h"
#include "engine/TextInput.h"
#include "tests/support/Picture.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;
using testing::ElementsAre;

namespace {

class WidgetsTest : public StageTest {
 protected:
  void SetUp() override {
    StageTest::SetUp();
    // From here on, picture names such as "plate.png" are looked up in the temporary folder, so a
    // test must not create widgets with pictures before this.
    files::setRoots({folder_.path});
    test::writePicture(folder_.path / "plate.png", 40, 20, [](float, float) { return test::Paint{200, 0, 0}; });
  }
  void TearDown() override {
    // Comes before the end of the fixture, which deletes folder_, so that no root points to a
    // missing folder.
    files::setRoots({});
    StageTest::TearDown();
  }

  // Creates a button of 100 x 40 points, whose middle is at (200, 300). Each click on the button increases `clicks`.
  Ref<Button> makeButton(int& clicks) {
    const auto button = Button::create("Go");
    button->setSize({100, 40});
    button->setPosition(200, 300);
    // The handler keeps a reference to the counter, so the counter must live until the last click.
    // The button isn't in the scene yet, because some tests put it into a window or a list.
    button->onClick([&clicks](Node*) { ++clicks; });
    return button;
  }

  // The box is 40 points high, so boxes at 400 and 500 don't overlap. The scene keeps the box, so
  // callers may ignore the result.
  Ref<EditBox> addEditBox(float y = 400) {
    const auto box = EditBox::create({200, 40});
    box->setPosition(200, y);
    scene_->addChild(box);
    return box;
  }

  // Only reports that it is being dragged. It doesn't move its children, so the button stays at
  // (200, 300) during the whole gesture.
  struct SimulatedList : Node {
    bool isDragging() const override { return isDragged; }
    bool isDragged = false;
  };
  // Presses a finger on the button in a list, moves it up by this distance and back, and lifts it.
  static void dragListUpAndBack(SimulatedList& list, float distance) {
    press({200, 300});
    list.isDragged = true;  // a real list receives each touch before its buttons, and sets this itself
    drag({200, 300 + distance});
    // The finger is lifted exactly where it was pressed. So the final distance is 0 in both cases,
    // and only the movement in between can decide about the click.
    lift({200, 300});
    // The same list is used for a second gesture, which must start at rest.
    list.isDragged = false;
  }

  // Adds a menu with items at these points. A click on an item adds its name to `clickedItems_`.
  void addMenu(const std::vector<std::pair<std::string, Point>>& items) {
    const auto menu = Menu::create();
    scene_->addChild(menu);
    for (const auto& [name, position] : items) {
      const auto item = MenuItem::create("plate.png");
      item->setPosition(position);
      // The name is copied, because the handler runs after addMenu has returned, when the caller's
      // temporary list no longer exists.
      item->onClick([this, itemName = name](Node*) { clickedItems_.push_back(itemName); });
      menu->addChild(item);
    }
  }

  // Must match the size that SetUp gives to the picture.
  static constexpr Size kPlateSize{40, 20};  // size of "plate.png"
  TemporaryFolder folder_;
  std::vector<std::string> clickedItems_;
};

using ButtonTest = WidgetsTest;
using MenuTest = WidgetsTest;
using CheckBoxTest = WidgetsTest;
using EditBoxTest = WidgetsTest;
using TextFieldTest = WidgetsTest;

// The upper button covers the lower one. It is inside a window, which hides everything outside of itself.
TEST_F(ButtonTest, TapGoesToTheTopmostButtonThatIsVisibleAndTouchable) {
  // Each change is applied after both buttons are in the scene. "none" matches neither name, so
  // that case expects 0 clicks on both.
  const struct {
    const char* description;
    std::function<void(Button& upperButton, Node& itsWindow)> change;
    std::string clickedButton;
  } cases[] = {
      {"unchanged button", [](Button&, Node&) {}, "upper"},
      {"hidden button", [](Button& button, Node&) { button.setVisible(false); }, "lower"},
      {"hidden window", [](Button&, Node& window) { window.setVisible(false); }, "lower"},
      {"window that ends below the tapped point",
       [](Button& button, Node& window) { window.setSize(480, middleOf(button).y - 1); }, "lower"},
      {"window without a width", [](Button&, Node& window) { window.setScaleX(0); }, "lower"},
      {"untouchable button", [](Button& button, Node&) { button.setTouchable(false); }, "lower"},
      {"disabled button, which is still touchable, and swallows the tap",
       [](Button& button, Node&) { button.setEnabled(false); }, "none"},
  };
  for (const auto& c : cases) {
    int clicksOfUpper = 0, clicksOfLower = 0;
    const auto lower = makeButton(clicksOfLower), upper = makeButton(clicksOfUpper);
    const auto window = ClipNode::create({480, 800});
    scene_->addChild(lower);
    scene_->addChild(window);
    window->addChild(upper);
    // Measured before the change, so that each case taps the same point. In the case of the window
    // that ends too low, this point is at a height of 300 and the window is only 299 high.
    const Point middleOfBothButtons = middleOf(*lower);
    c.change(*upper, *window);
    tap(middleOfBothButtons);
    EXPECT_EQ(clicksOfUpper, c.clickedButton == "upper" ? 1 : 0) << c.description;
    EXPECT_EQ(clicksOfLower, c.clickedButton == "lower" ? 1 : 0) << c.description;
    // The next case needs an empty scene. The handlers also refer to the counters of this pass,
    // which end here.
    scene_->removeAllChildren();
  }
}

TEST_F(ButtonTest, FingerMustBeLiftedInsideTheButton) {
  // The button reaches from 150 to 250 across and from 280 to 320 upwards, so the third point is
  // 80 points above its upper edge.
  constexpr Point kInside{160, 300}, kOtherPointInside{240, 300}, kOutside{160, 400};
  int clicks = 0;
  const auto button = makeButton(clicks);
  scene_->addChild(button);
  press(kInside);
  EXPECT_EQ(button->state(), Button::State::Pressed);

  drag(kOutside);
  EXPECT_EQ(button->state(), Button::State::Normal);
  lift(kOutside);
  EXPECT_EQ(clicks, 0);

  // The finger leaves the button and comes back at another point. A click needs neither an
  // unbroken stay nor a lift at the point of the press.
  press(kInside);
  drag(kOutside);
  drag(kOtherPointInside);
  lift(kOtherPointInside);
  EXPECT_EQ(clicks, 1) << "The finger has returned to the button.";
}

// Even a tap can move the finger a little, and so drag the list.
TEST_F(ButtonTest, ButtonInAListIsClickedUnlessTheFingerMovesTooFar) {
  int clicks = 0;
  const auto list = make<SimulatedList>();
  scene_->addChild(list);
  list->addChild(makeButton(clicks));
  constexpr float kMaxMovementOfATap = TouchDispatcher::kMotionlessDistance;
  // One point below the limit must click, and one point above it must not, so the counter stays at
  // 1 instead of reaching 2.
  dragListUpAndBack(*list, kMaxMovementOfATap - 1);
  EXPECT_EQ(clicks, 1);
  dragListUpAndBack(*list, kMaxMovementOfATap + 1);
  EXPECT_EQ(clicks, 1) << "The second movement was too long for a tap, although the finger has returned.";
}

TEST_F(ButtonTest, ClickCanRemoveItsButtonAndItsHandler) {
  // Counted before the button exists, so that the same number at the end proves that the button
  // and all its parts are gone.
  const int objectsBefore = Object::livingCount();
  int clicks = 0;
  auto button = Button::create("Go");
  button->setPosition(200, 300);
  button->onClick([&clicks](Node* sender) {
    // Replaces the function that is running at this moment. The captured reference to the counter
    // is still needed below, so the button has to keep the old function until it returns.
    static_cast<Button*>(sender)->onClick({});  // removes this handler
    sender->removeFromParent();
    // The button and the handler must exist until the handler returns.
    sender->setPosition(1, 1);
    ++clicks;
  });
  scene_->addChild(button);
  button.reset();  // only the scene owns the button now
  tap({200, 300});
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(Object::livingCount(), objectsBefore) << "The button must be deleted after the click.";
}

TEST_F(ButtonTest, DisabledButtonCanHaveItsOwnBackgroundAndTitle) {
  const auto button = Button::create("Claim", "plate.png");
  const auto disabledBackground = NineSlice::create("plate.png");
  button->setBackground(disabledBackground, Button::State::Disabled);
  button->setTitle("Claimed", Button::State::Disabled);
  // The button is still enabled here, so the size must also reach a background that isn't shown
  // yet.
  button->setSize({100, 50});
  button->setEnabled(false);
  EXPECT_TRUE(disabledBackground->isVisible());
  EXPECT_EQ(disabledBackground->size(), button->size());
  EXPECT_EQ(button->titleLabel()->text(), "Claimed");

  button->setEnabled(true);
  // The pressed state has no title and no background of its own here, so the title must fall back
  // to "Claim", not to that of the disabled state.
  button->setHighlighted(true);  // as if it were pressed
  EXPECT_FALSE(disabledBackground->isVisible()) << "No other state must use it, not even the pressed one.";
  EXPECT_EQ(button->titleLabel()->text(), "Claim");
}

TEST_F(ButtonTest, PressedButtonCanHaveItsOwnTitleColour) {
  constexpr Color kWhite{255, 255, 255}, kGrey{9, 9, 9};
  const auto button = Button::create("Claim");
  button->setTitleColor(kGrey, Button::State::Pressed);
  button->setHighlighted(true);  // as if it were pressed
  EXPECT_EQ(button->titleLabel()->color(), kGrey);
  button->setHighlighted(false);
  EXPECT_EQ(button->titleLabel()->color(), kWhite);
}

TEST_F(ButtonTest, ButtonHasTheSizeOfItsPicture) { EXPECT_EQ(Button::create("", "plate.png")->size(), kPlateSize); }

TEST_F(ButtonTest, TitleKeepsItsDistanceFromTheMiddle) {
  const auto button = Button::create("Claim", "plate.png");
  // Moves the title from the middle of the 40 x 20 picture, (20, 10), to (20, 15). After the
  // resize the middle is (50, 25), so the title must be at (50, 30).
  button->titleLabel()->setPosition(button->titleLabel()->position() + Point{0, 5});
  button->setSize({100, 50});
  EXPECT_EQ(button->titleLabel()->position(), (Point{100 / 2, 50 / 2 + 5}));
}

TEST_F(MenuTest, TopmostItemIsClicked) {
  constexpr Point kPosition{100, 100};
  // Both items have the same position, and the one that was added later lies on top.
  addMenu({{"lower", kPosition}, {"upper", kPosition}});
  tap(kPosition);
  EXPECT_THAT(clickedItems_, ElementsAre("upper"));
}

TEST_F(MenuTest, ItemOnWhichTheFingerIsLiftedIsClicked) {
  constexpr Point kLeft{100, 100}, kRight{200, 100};
  // The items are 40 points wide and 100 apart, so the finger really leaves the first one. The
  // exact list also proves that "left" gets no click.
  addMenu({{"left", kLeft}, {"right", kRight}});
  press(kLeft);
  drag(kRight);
  lift(kRight);
  EXPECT_THAT(clickedItems_, ElementsAre("right"));
}

TEST_F(MenuTest, ClickChangesAToggle) {
  const auto menu = Menu::create();
  scene_->addChild(menu);
  // The two items are the states 0 and 1. The second tap must wrap around to 0.
  const auto toggle = ToggleItem::create(MenuItem::create("plate.png"), MenuItem::create("plate.png"));
  menu->addChild(toggle);
  toggle->setPosition(100, 100);
  tap(*toggle);
  EXPECT_EQ(toggle->selected(), 1);
  tap(*toggle);
  EXPECT_EQ(toggle->selected(), 0);
}

TEST_F(CheckBoxTest, CheckBoxesChangeBeforeTheirHandlerIsCalled) {
  const auto box = CheckBox::create("plate.png", "plate.png");
  scene_->addChild(box);
  box->setPosition(100, 100);
  std::vector<bool> statesInHandler;
  // Reads the state inside the handler. If the box changed only afterwards, the list would be
  // false, true.
  box->onClick([&](Node*) { statesInHandler.push_back(box->isChecked()); });
  tap(*box);
  tap(*box);
  EXPECT_EQ(statesInHandler, (std::vector{true, false}));
}

TEST_F(EditBoxTest, TypedTextGoesToTheBoxThatWasTapped) {
  const auto upperBox = addEditBox(500), lowerBox = addEditBox(400);
  keyboard::insertText("ignored");  // no box was tapped yet
  tap(*upperBox);
  keyboard::insertText("first");
  tap(*lowerBox);
  keyboard::insertText("second");
  EXPECT_EQ(upperBox->text(), "first");
  EXPECT_EQ(lowerBox->text(), "second");
}

TEST_F(EditBoxTest, EmojisAndCharactersBeyondTheLimitAreIgnored) {
  const auto box = addEditBox();
  box->setCharacterLimit(3);
  tap(*box);
  // The emoji is dropped before the limit applies, so it takes none of the three places. The limit
  // counts characters, not bytes, as each Chinese character has three.
  keyboard::insertText("铁😀横山大侠");
  EXPECT_EQ(box->text(), "铁横山");
}

TEST_F(EditBoxTest, BoxForNumbersAcceptsOnlyDigits) {
  const auto box = addEditBox();
  box->setKeyboard(EditBox::Keyboard::Number);
  tap(*box);
  // Unwanted characters are dropped one by one, and the digits around them are kept. The whole
  // text isn't rejected.
  keyboard::insertText("a1\n2");
  EXPECT_EQ(box->text(), "12");
}

TEST_F(EditBoxTest, CallbacksReportTheBeginningTheChangesAndTheEndOfTyping) {
  std::vector<std::string> events;
  const auto box = addEditBox();
  box->setCharacterLimit(1);
  box->onBegin = [&](EditBox&) { events.push_back("begin"); };
  box->onChange = [&](EditBox& changed) { events.push_back("text: " + changed.text()); };
  box->onEnd = [&](EditBox&) { events.push_back("end"); };
  box->onReturn = [&](EditBox&) { events.push_back("return"); };
  tap(*box);
  keyboard::insertText("a");
  keyboard::insertText("b");  // ignored, because the box is full
  keyboard::deleteBackward();
  keyboard::pressReturn();
  EXPECT_THAT(events, ElementsAre("begin", "text: a", "text: ", "end", "return"))
      << "The return key must end typing before it has its own effect.";
}

TEST_F(EditBoxTest, PasswordsCanContainEmojis) {
  const auto box = addEditBox();
  box->setPassword(true);
  tap(*box);
  keyboard::insertText("a😀");
  EXPECT_EQ(box->text(), "a😀") << "Otherwise, players couldn't enter such an existing password.";
}

TEST_F(EditBoxTest, BackKeyEndsTypingBeforeItHasItsUsualEffect) {
  struct BackKeyHandler : Node {
    bool onKeyBack() override {
      ++calls;
      return true;
    }
    int calls = 0;
  };
  tap(*addEditBox());
  const auto handler = make<BackKeyHandler>();
  // The handler is added after the tap has started typing. Even so, the box must get the first
  // press.
  director().keys().add(handler.get());

  director().keys().back();
  EXPECT_EQ(keyboard::receiver(), nullptr);
  EXPECT_EQ(handler->calls, 0) << "The first press must only end typing.";

  director().keys().back();
  EXPECT_EQ(handler->calls, 1);
}

// Players can close the phone's keyboard while they type, and need it again.
TEST_F(EditBoxTest, EachTapOpensTheScreenKeyboard) {
  const auto box = addEditBox();
  std::vector<std::string> openedKeyboards;
  // Records the kind of keyboard instead of opening one. The function refers to a local list, so
  // it is removed again before the test ends.
  keyboard::setScreenKeyboard([&](const std::string& kind) { openedKeyboards.push_back(kind); });
  tap(*box);
  tap(*box);
  // The box is already receiving text here, so the next tap must report its new kind.
  box->setPassword(true);
  tap(*box);
  keyboard::setScreenKeyboard({});
  EXPECT_THAT(openedKeyboards, ElementsAre("text", "text", "text password")) << "A password has a keyboard of its own.";
}

TEST_F(EditBoxTest, TouchingAnotherNodeEndsTyping) {
  const auto box = addEditBox();
  int clicks = 0;
  const auto button = makeButton(clicks);
  // Because the button swallows the touch, the end of typing can't depend on the box seeing it.
  button->setPriority(-1000);  // receives touches before all other nodes in the scene, and swallows them
  scene_->addChild(button);
  tap(*box);
  tap(*button);
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(keyboard::receiver(), nullptr) << "The box must not receive further text.";
}

TEST_F(EditBoxTest, BoxesCanBeRemovedInTheirOwnCallbacks) {
  const EditBox::Callback removeBox = [](EditBox& box) { box.removeFromParent(); };
  constexpr Point kBox{200, 400}, kOutside{9, 9};
  const int objectsBefore = Object::livingCount();
  // Ends each case. A box that removed itself earlier must be gone, and this tap must not reach
  // it. For onEnd, the tap is what causes the removal.
  const auto tapOutsideAndExpectRemoval = [&](const char* callback) {
    tap(kOutside);  // ends typing if the box still exists
    EXPECT_EQ(keyboard::receiver(), nullptr) << callback;
    EXPECT_EQ(Object::livingCount(), objectsBefore) << callback << " must delete the box.";
  };

  // The result isn't stored, so only the scene owns the box, and the removal deletes it while its
  // own callback is running.
  addEditBox()->onBegin = removeBox;
  tap(kBox);
  tapOutsideAndExpectRemoval("onBegin");

  addEditBox()->onChange = removeBox;
  tap(kBox);
  keyboard::insertText("x");
  tapOutsideAndExpectRemoval("onChange");

  addEditBox()->onReturn = removeBox;
  tap(kBox);
  keyboard::pressReturn();
  tapOutsideAndExpectRemoval("onReturn");

  addEditBox()->onEnd = removeBox;
  tap(kBox);
  tapOutsideAndExpectRemoval("onEnd");
}

TEST_F(TextFieldTest, TypingInsertsAndDeletesAtTheCursor) {
  const auto field = TextField::create("", "Helvetica", 20);
  // The field isn't in the scene and can't be tapped, so the test makes it the receiver directly.
  field->attach();
  keyboard::insertText("令狐");
  // The cursor counts characters: 1 is behind the first character, although that has three bytes.
  field->moveCursorTo(1);
  keyboard::insertText("ab");
  EXPECT_EQ(field->beforeCursor(), "令ab");
  EXPECT_EQ(field->afterCursor(), "狐");

  field->moveCursorTo(1);
  // Removes the first character and leaves the cursor at 0, so the next call finds nothing before
  // it.
  keyboard::deleteBackward();
  keyboard::deleteBackward();  // has no effect at the beginning of the text
  EXPECT_EQ(field->text(), "ab狐");
}

TEST_F(TextFieldTest, EmptyFieldShowsItsPlaceholder) {
  // text() returns the placeholder, too. The other tests pass an empty one, so that they see only
  // what was typed.
  EXPECT_EQ(TextField::create("your name", "Helvetica", 20)->text(), "your name");
}

TEST_F(TextFieldTest, FilteredTextsEmojisAndCharactersBeyondTheLimitAreIgnored) {
  struct ExclamationMarkFilter : TextField::Delegate {
    bool onTextFieldInsert(TextField&, const std::string& text) override {
      return text == "!";  // true rejects the text
    }
  } filter;
  // Created after the filter, and so destroyed before it. The field gets only a pointer to the
  // filter.
  const auto field = TextField::create("", "Helvetica", 20);
  field->setDelegate(&filter);
  field->attach();
  keyboard::insertText("!");
  EXPECT_EQ(field->text(), "");
  keyboard::insertText("🐉");
  EXPECT_EQ(field->text(), "") << "The fonts have no emojis.";

  field->setByteLimit(4);
  // Two bytes are still free after "ab". The last character must be dropped whole, not cut to fit.
  keyboard::insertText("ab东");
  EXPECT_EQ(field->text(), "ab") << "The Chinese character has three bytes, so the whole text would have five.";
}

}  // namespace
