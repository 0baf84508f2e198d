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

  // A button of 100 x 40 around (200, 300) that counts its clicks.
  Ref<Button> makeButton(int& clicks) {
    const auto button = Button::create("Go");
    button->setPreferredSize({100, 40});
    button->setPosition(200, 300);
    button->onClick([&clicks](Node*) { ++clicks; });
    return button;
  }

  TemporaryFolder folder_;
};

TEST_F(WidgetsTest, AnswersOnlyWhereThePlayerSeesTheButton) {
  struct Case {
    const char* what;
    std::function<void(Button& button, Node& window)> change;
    int clicks, below;  // of the button, and of one that it covers
  };
  const Case cases[] = {
      {"plain", [](Button&, Node&) {}, 1, 0},
      {"hidden", [](Button& button, Node&) { button.setVisible(false); }, 0, 1},
      {"inside something hidden", [](Button&, Node& window) { window.setVisible(false); }, 0, 1},
      {"clipped away", [](Button&, Node& window) { window.setSize(480, 290); }, 0, 1},
      {"collapsed", [](Button&, Node& window) { window.setScaleX(0); }, 0, 1},
      {"untouchable", [](Button& button, Node&) { button.setTouchable(false); }, 0, 1},
      {"disabled", [](Button& button, Node&) { button.setEnabled(false); }, 0, 0},
  };
  for (const Case& c : cases) {
    int clicks = 0, below = 0;
    const auto covered = makeButton(below), button = makeButton(clicks);
    const auto window = ClipNode::create({480, 800});
    scene_->addChild(covered);
    scene_->addChild(window);
    window->addChild(button);
    c.change(*button, *window);
    tap({200, 300});
    EXPECT_EQ(clicks, c.clicks) << c.what;
    EXPECT_EQ(below, c.below) << c.what;
    scene_->removeAllChildren();
  }
}

TEST_F(WidgetsTest, ClicksWhenTheFingerIsLiftedInside) {
  int clicks = 0;
  const auto button = makeButton(clicks);
  scene_->addChild(button);
  press({160, 300});
  EXPECT_EQ(button->state(), Button::State::Pressed);
  drag({160, 400});
  EXPECT_EQ(button->state(), Button::State::Normal);
  lift({160, 400});
  EXPECT_EQ(clicks, 0);
  press({160, 300});
  drag({160, 400});
  drag({240, 300});
  lift({240, 300});
  EXPECT_EQ(clicks, 1) << "came back before it was lifted";
}

TEST_F(WidgetsTest, DoesNotClickWhenTheFingerScrolledTheListAround) {
  struct List : Node {
    bool isDragging() const override { return dragging; }
    bool dragging = false;
  };
  int clicks = 0;
  const auto list = make<List>();
  scene_->addChild(list);
  list->addChild(makeButton(clicks));
  for (const float distance : {5.0f, 15.0f}) {
    press({200, 300});
    list->dragging = true;
    drag({200, 300 + distance});
    list->dragging = false;  // the list hears of the lifted finger first
    lift({200, 300});
    EXPECT_EQ(clicks, 1) << "moved " << distance;
  }
}

TEST_F(WidgetsTest, OutlivesItsOwnClick) {
  const int before = Object::livingCount();
  int clicks = 0;
  auto button = makeButton(clicks);
  button->onClick([&clicks](Node* sender) {
    static_cast<Button*>(sender)->onClick({});
    sender->removeFromParent();
    sender->setTag(++clicks);
  });
  scene_->addChild(button);
  button.reset();
  tap({200, 300});
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(Object::livingCount(), before);
}

TEST_F(WidgetsTest, TakesFromTheNormalLookWhatAStateLacks) {
  const auto button = Button::create("Claim", "plate.png");
  EXPECT_EQ(button->size(), (Size{40, 20})) << "that of its picture";
  const auto grey = NineSlice::create("plate.png");
  button->setBackground(grey, Button::State::Disabled);
  button->setTitle("Claimed", Button::State::Disabled);
  button->setTitleColor({9, 9, 9}, Button::State::Pressed);
  button->titleLabel()->setPosition(button->titleLabel()->position() + Point{0, 5});
  button->setPreferredSize({100, 50});
  EXPECT_EQ(button->titleLabel()->position(), (Point{50, 30})) << "keeps its distance from the middle";

  button->setEnabled(false);
  EXPECT_TRUE(grey->isVisible());
  EXPECT_EQ(grey->size(), button->size());
  EXPECT_EQ(button->titleLabel()->text(), "Claimed");
  button->setEnabled(true);
  button->setHighlighted(true);
  EXPECT_FALSE(grey->isVisible());
  EXPECT_EQ(button->titleLabel()->text(), "Claim");
  EXPECT_EQ(button->titleLabel()->color(), (Color{9, 9, 9}));
  button->setHighlighted(false);
  EXPECT_EQ(button->titleLabel()->color(), Color{});
}

TEST_F(WidgetsTest, LetsTheTopmostMenuItemAnswerAndTogglesTurn) {
  std::string heard;
  const auto menu = Menu::create();
  scene_->addChild(menu);
  const auto toggle = ToggleItem::create(MenuItem::create("plate.png"), MenuItem::create("plate.png"));
  const Ref<MenuItem> items[] = {MenuItem::create("plate.png"), toggle};
  for (int i = 0; i < 2; ++i) {
    items[i]->setPosition(100 + static_cast<float>(i) * 30, 100);  // they overlap by 10
    items[i]->onClick([&heard, i](Node*) { heard += std::to_string(i); });
    menu->addChild(items[i]);
  }
  tap({115, 100});
  EXPECT_EQ(heard, "1");
  EXPECT_EQ(toggle->selected(), 1);
  press({90, 100});
  drag({140, 100});  // slides on to the next
  lift({140, 100});
  EXPECT_EQ(heard, "11");
  EXPECT_EQ(toggle->selected(), 0);
}

TEST_F(WidgetsTest, TicksTheBoxBeforeItTells) {
  const auto box = CheckBox::create("plate.png", "plate.png");
  scene_->addChild(box);
  box->setPosition(100, 100);
  std::string heard;
  box->onClick([&](Node*) { heard += box->isChecked() ? "on " : "off "; });
  tap(*box);
  tap(*box);
  EXPECT_EQ(heard, "on off ");
}

TEST_F(WidgetsTest, TypesIntoTheBoxThatWasTapped) {
  const auto makeBox = [&](float y) {
    const auto box = EditBox::create({200, 40});
    box->setPosition(200, y);
    scene_->addChild(box);
    return box;
  };
  const auto name = makeBox(500), code = makeBox(400);
  std::string heard;
  name->onBegin = [&](EditBox&) { heard += "begin "; };
  name->onChange = [&](EditBox& box) { heard += box.text() + " "; };
  name->onReturn = [&](EditBox&) { heard += "return "; };
  name->onEnd = [&](EditBox&) { heard += "end "; };
  name->setCharacterLimit(3);
  code->setKeyboard(EditBox::Keyboard::Number);

  keyboard::insertText("lost");
  tap(*name);
  keyboard::insertText("铁😀横山大侠");  // no font has the face
  keyboard::insertText("x");
  keyboard::deleteBackward();
  tap(*code);
  keyboard::insertText("a1\n2");
  EXPECT_EQ(heard, "begin 铁横山 铁横 end ");
  EXPECT_EQ(code->text(), "12");

  heard.clear();
  tap(*name);
  keyboard::pressReturn();
  EXPECT_EQ(heard, "begin end return ");

  code->setKeyboard(EditBox::Keyboard::Any);
  code->setPassword(true);
  code->setText("");
  tap(*code);
  keyboard::insertText("a😀");
  EXPECT_EQ(code->text(), "a😀") << "whoever has such a password must get in";

  // The key that puts a phone's keyboard away ends the typing, and nothing else.
  struct Home : Node {
    bool onKeyBack() override { return ++asked > 0; }
    int asked = 0;
  };
  const auto home = make<Home>();
  director().keys().add(home.get());
  director().keys().back();
  EXPECT_EQ(keyboard::receiver(), nullptr);
  EXPECT_EQ(home->asked, 0);
  director().keys().back();
  EXPECT_EQ(home->asked, 1);

  // A phone may have put its keyboard away: another tap brings it back.
  std::vector<std::string> keyboards;
  keyboard::setScreenKeyboard([&](const std::string& kind) { keyboards.push_back(kind); });
  tap(*code);
  tap(*code);
  keyboard::setScreenKeyboard({});
  EXPECT_EQ(keyboards, (std::vector<std::string>{"text password", "text password"}));

  // A touch elsewhere closes the keyboard, even one that somebody swallows.
  const auto cover = Menu::create();
  scene_->addChild(cover);
  int clicks = 0;
  const auto button = makeButton(clicks);
  button->setPriority(-1000);
  scene_->addChild(button);
  tap(*name);
  tap(*button);
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(keyboard::receiver(), nullptr);
}

TEST_F(WidgetsTest, LetsABoxLeaveInItsOwnCallbacks) {
  const int before = Object::livingCount();
  const auto leave = [](EditBox& box) { box.removeFromParent(); };
  for (const auto callback : {&EditBox::onBegin, &EditBox::onChange, &EditBox::onReturn, &EditBox::onEnd}) {
    auto box = EditBox::create({200, 40});
    box->setPosition(200, 300);
    scene_->addChild(box);
    (*box).*callback = leave;
    box.reset();
    tap({200, 300});
    keyboard::insertText("x");
    if (callback == &EditBox::onEnd) {
      tap({9, 9});
    } else {
      keyboard::pressReturn();
    }
    EXPECT_EQ(keyboard::receiver(), nullptr);
    EXPECT_EQ(Object::livingCount(), before);
  }
}

TEST_F(WidgetsTest, TypesAtTheCursorOfATextField) {
  struct Guard : TextField::Delegate {
    bool onTextFieldInsert(TextField&, const std::string& text) override { return text == "!"; }
  } guard;
  const auto field = TextField::create("your name", "Helvetica", 20);
  field->setDelegate(&guard);
  field->setByteLimit(10);
  EXPECT_EQ(field->text(), "your name");
  field->attach();
  keyboard::insertText("令🐉狐");
  field->moveCursorTo(1);
  keyboard::insertText("!");
  keyboard::insertText("ab东");  // the last character would need 11 bytes
  EXPECT_EQ(field->beforeCursor(), "令ab");
  EXPECT_EQ(field->afterCursor(), "狐");
  field->moveCursorTo(1);
  keyboard::deleteBackward();
  keyboard::deleteBackward();
  EXPECT_EQ(field->text(), "ab狐");
}

}  // namespace
