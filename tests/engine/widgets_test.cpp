#include "engine/Button.h"
#include "engine/Menu.h"
#include "engine/ScreenKeyboard.h"
#include "engine/TextInput.h"
#include "tests/support/Picture.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;

namespace {

class WidgetsTest : public StageTest {
 protected:
  void SetUp() override {
    StageTest::SetUp();
    files::setRoots({folder_.path});
    test::writePicture(folder_.path / "plate.png", 40, 20, [](float, float) { return test::Paint{200, 0, 0}; });
  }
  void TearDown() override {
    files::setRoots({});
    StageTest::TearDown();
  }

  // Creates a button of 100 x 40 points, whose middle is at (200, 300). Each click on the button increases `clicks`.
  Ref<Button> makeButton(int& clicks) {
    const auto button = Button::create("Go");
    button->setSize({100, 40});
    button->setPosition(200, 300);
    button->onClick([&clicks](Node*) { ++clicks; });
    return button;
  }

  Ref<EditBox> addEditBox(float y) {
    const auto box = EditBox::create({200, 40});
    box->setPosition(200, y);
    scene_->addChild(box);
    return box;
  }

  TemporaryFolder folder_;
};

using ButtonTest = WidgetsTest;
using MenuTest = WidgetsTest;
using CheckBoxTest = WidgetsTest;
using EditBoxTest = WidgetsTest;
using TextFieldTest = WidgetsTest;

TEST_F(ButtonTest, ButtonsReceiveClicksOnlyWhereTheyAreVisible) {
  struct Case {
    const char* description;
    std::function<void(Button& button, Node& window)> change;
    int clicks;
    int clicksOfCoveredButton;
  };
  const Case cases[] = {
      {"unchanged button", [](Button&, Node&) {}, 1, 0},
      {"hidden button", [](Button& button, Node&) { button.setVisible(false); }, 0, 1},
      {"hidden window", [](Button&, Node& window) { window.setVisible(false); }, 0, 1},
      {"button outside the clipped area", [](Button&, Node& window) { window.setSize(480, 290); }, 0, 1},
      {"window without a width", [](Button&, Node& window) { window.setScaleX(0); }, 0, 1},
      {"untouchable button", [](Button& button, Node&) { button.setTouchable(false); }, 0, 1},
      {"disabled button, which swallows the tap", [](Button& button, Node&) { button.setEnabled(false); }, 0, 0},
  };
  for (const Case& c : cases) {
    int clicks = 0, clicksOfCoveredButton = 0;
    const auto coveredButton = makeButton(clicksOfCoveredButton), button = makeButton(clicks);
    const auto window = ClipNode::create({480, 800});
    scene_->addChild(coveredButton);
    scene_->addChild(window);
    window->addChild(button);
    c.change(*button, *window);
    tap({200, 300});
    EXPECT_EQ(clicks, c.clicks) << c.description;
    EXPECT_EQ(clicksOfCoveredButton, c.clicksOfCoveredButton) << c.description;
    scene_->removeAllChildren();
  }
}

TEST_F(ButtonTest, FingerMustBeLiftedInsideTheButton) {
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

  press(kInside);
  drag(kOutside);
  drag(kOtherPointInside);
  lift(kOtherPointInside);
  EXPECT_EQ(clicks, 1) << "The finger has returned to the button.";
}

TEST_F(ButtonTest, FingerClicksOnlyIfItHasHardlyScrolledTheList) {
  struct List : Node {
    bool isDragging() const override { return dragging; }
    bool dragging = false;
  };
  int clicks = 0;
  const auto list = make<List>();
  scene_->addChild(list);
  list->addChild(makeButton(clicks));
  // Moves a finger by this distance and back. The list scrolls during the movement.
  const auto scroll = [&](float distance) {
    press({200, 300});
    list->dragging = true;
    drag({200, 300 + distance});
    list->dragging = false;  // the list receives the end of the touch before the button
    lift({200, 300});
  };
  scroll(5);
  EXPECT_EQ(clicks, 1) << "The first movement was short enough for a click.";
  scroll(15);
  EXPECT_EQ(clicks, 1) << "The second movement was too long for a click.";
}

TEST_F(ButtonTest, ButtonsCanBeRemovedByTheirOwnClick) {
  const int objectsBefore = Object::livingCount();
  int clicks = 0;
  auto button = makeButton(clicks);
  button->onClick([&clicks](Node* sender) {
    static_cast<Button*>(sender)->onClick({});
    sender->removeFromParent();
    // The button and this handler are removed now, but both must exist until the handler returns.
    sender->setTag(++clicks);
  });
  scene_->addChild(button);
  button.reset();
  tap({200, 300});
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(Object::livingCount(), objectsBefore);
}

TEST_F(ButtonTest, StatesWithoutALookUseTheNormalOne) {
  const auto button = Button::create("Claim", "plate.png");
  const auto disabledBackground = NineSlice::create("plate.png");
  button->setBackground(disabledBackground, Button::State::Disabled);
  button->setTitle("Claimed", Button::State::Disabled);
  button->setTitleColor({9, 9, 9}, Button::State::Pressed);
  button->setSize({100, 50});

  button->setEnabled(false);
  EXPECT_TRUE(disabledBackground->isVisible());
  EXPECT_EQ(disabledBackground->size(), button->size());
  EXPECT_EQ(button->titleLabel()->text(), "Claimed");

  button->setEnabled(true);
  button->setHighlighted(true);  // as if it were pressed
  EXPECT_FALSE(disabledBackground->isVisible());
  EXPECT_EQ(button->titleLabel()->text(), "Claim");
  EXPECT_EQ(button->titleLabel()->color(), (Color{9, 9, 9}));

  button->setHighlighted(false);
  EXPECT_EQ(button->titleLabel()->color(), Color{}) << "The button has no colour of its own for its normal state.";
}

TEST_F(ButtonTest, TitleKeepsItsDistanceFromTheMiddle) {
  const auto button = Button::create("Claim", "plate.png");
  EXPECT_EQ(button->size(), (Size{40, 20})) << "A button must have the size of its picture.";
  button->titleLabel()->setPosition(button->titleLabel()->position() + Point{0, 5});
  button->setSize({100, 50});
  EXPECT_EQ(button->titleLabel()->position(), (Point{100 / 2, 50 / 2 + 5}));
}

TEST_F(MenuTest, TopmostItemIsClickedAndClicksChangeToggles) {
  constexpr int kOrdinaryItem = 0, kToggle = 1;
  std::vector<int> clickedItems;
  const auto menu = Menu::create();
  scene_->addChild(menu);
  const auto toggle = ToggleItem::create(MenuItem::create("plate.png"), MenuItem::create("plate.png"));
  const Ref<MenuItem> items[] = {MenuItem::create("plate.png"), toggle};
  for (const int i : {kOrdinaryItem, kToggle}) {
    items[i]->setPosition(100 + static_cast<float>(i) * 30, 100);  // the items overlap by 10 points
    items[i]->onClick([&clickedItems, i](Node*) { clickedItems.push_back(i); });
    menu->addChild(items[i]);
  }
  constexpr Point kOnlyOrdinaryItem{90, 100}, kBothItems{115, 100}, kOnlyToggle{140, 100};
  tap(kBothItems);
  EXPECT_EQ(clickedItems, std::vector{kToggle});
  EXPECT_EQ(toggle->selected(), 1);

  press(kOnlyOrdinaryItem);
  drag(kOnlyToggle);
  lift(kOnlyToggle);
  EXPECT_EQ(clickedItems, (std::vector{kToggle, kToggle})) << "The finger was lifted on the toggle.";
  EXPECT_EQ(toggle->selected(), 0);
}

TEST_F(CheckBoxTest, CheckBoxesChangeBeforeTheirHandlerIsCalled) {
  const auto box = CheckBox::create("plate.png", "plate.png");
  scene_->addChild(box);
  box->setPosition(100, 100);
  std::vector<bool> statesInHandler;
  box->onClick([&](Node*) { statesInHandler.push_back(box->isChecked()); });
  tap(*box);
  tap(*box);
  EXPECT_EQ(statesInHandler, (std::vector{true, false}));
}

TEST_F(EditBoxTest, TextGoesToTheBoxThatWasTapped) {
  using Events = std::vector<std::string>;
  const auto name = addEditBox(500), code = addEditBox(400);
  Events events;  // of the box for the name
  name->onBegin = [&](EditBox&) { events.push_back("begin"); };
  name->onChange = [&](EditBox& box) { events.push_back("change: " + box.text()); };
  name->onReturn = [&](EditBox&) { events.push_back("return"); };
  name->onEnd = [&](EditBox&) { events.push_back("end"); };
  name->setCharacterLimit(3);
  code->setKeyboard(EditBox::Keyboard::Number);

  keyboard::insertText("ignored, because no box was tapped");
  tap(*name);
  keyboard::insertText("铁😀横山大侠");  // the fonts have no emojis
  keyboard::insertText("x");             // ignored, because the box is full
  keyboard::deleteBackward();
  tap(*code);
  keyboard::insertText("a1\n2");
  EXPECT_EQ(events, (Events{"begin", "change: 铁横山", "change: 铁横", "end"}));
  EXPECT_EQ(code->text(), "12") << "This box accepts only digits.";

  events.clear();
  tap(*name);
  keyboard::pressReturn();
  EXPECT_EQ(events, (Events{"begin", "end", "return"}));
}

TEST_F(EditBoxTest, PasswordsCanContainEmojis) {
  const auto box = addEditBox(400);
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
  tap(*addEditBox(400));
  const auto handler = make<BackKeyHandler>();
  director().keys().add(handler.get());

  director().keys().back();
  EXPECT_EQ(keyboard::receiver(), nullptr);
  EXPECT_EQ(handler->calls, 0) << "The first press must only end typing.";

  director().keys().back();
  EXPECT_EQ(handler->calls, 1);
}

// Players can close the phone's keyboard while they type, and need it again.
TEST_F(EditBoxTest, EachTapOpensTheScreenKeyboard) {
  const auto box = addEditBox(400);
  box->setPassword(true);
  std::vector<std::string> openedKeyboards;
  keyboard::setScreenKeyboard([&](const std::string& kind) { openedKeyboards.push_back(kind); });
  tap(*box);
  tap(*box);
  keyboard::setScreenKeyboard({});
  EXPECT_EQ(openedKeyboards, (std::vector<std::string>{"text password", "text password"}));
}

TEST_F(EditBoxTest, TouchingAnotherNodeEndsTyping) {
  const auto box = addEditBox(500);
  scene_->addChild(Menu::create());  // without items, the menu ignores all touches
  int clicks = 0;
  const auto button = makeButton(clicks);
  button->setPriority(-1000);  // the button receives the touch first, and swallows it
  scene_->addChild(button);

  tap(*box);
  tap(*button);
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(keyboard::receiver(), nullptr) << "The box must not receive further text.";
}

TEST_F(EditBoxTest, BoxesCanBeRemovedInTheirOwnCallbacks) {
  const int objectsBefore = Object::livingCount();
  const auto remove = [](EditBox& box) { box.removeFromParent(); };
  for (const auto callback : {&EditBox::onBegin, &EditBox::onChange, &EditBox::onReturn, &EditBox::onEnd}) {
    auto box = EditBox::create({200, 40});
    box->setPosition(200, 300);
    scene_->addChild(box);
    (*box).*callback = remove;
    box.reset();

    tap({200, 300});
    keyboard::insertText("x");
    if (callback == &EditBox::onEnd) {
      tap({9, 9});  // outside the box
    } else {
      keyboard::pressReturn();
    }

    EXPECT_EQ(keyboard::receiver(), nullptr);
    EXPECT_EQ(Object::livingCount(), objectsBefore);
  }
}

TEST_F(TextFieldTest, TypingInsertsAndDeletesAtTheCursor) {
  struct ExclamationMarkFilter : TextField::Delegate {
    bool onTextFieldInsert(TextField&, const std::string& text) override {
      const bool isRejected = text == "!";
      return isRejected;
    }
  } filter;
  const auto field = TextField::create("your name", "Helvetica", 20);
  field->setDelegate(&filter);
  field->setByteLimit(10);
  EXPECT_EQ(field->text(), "your name") << "An empty field shows its placeholder.";

  field->attach();
  keyboard::insertText("令🐉狐");  // the fonts have no emojis
  field->moveCursorTo(1);
  keyboard::insertText("!");
  keyboard::insertText("ab东");  // the last character would need 11 bytes
  EXPECT_EQ(field->beforeCursor(), "令ab");
  EXPECT_EQ(field->afterCursor(), "狐");

  field->moveCursorTo(1);
  keyboard::deleteBackward();
  keyboard::deleteBackward();  // has no effect at the beginning of the text
  EXPECT_EQ(field->text(), "ab狐");
}

}  // namespace
