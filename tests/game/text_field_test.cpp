#include "Classes/Extern/TextFieldLayer.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

namespace keyboard = engine::keyboard;

class TextFields : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    root()->HideBars();
    layer_ = CTextFieldTTFLayer::create();
    root()->addChild(layer_);
  }
  void TearDown() override {
    layer_->removeFromParent();
    EXPECT_FALSE(keyboard::receiver()) << "a closed field must detach from the keyboard";
    GameTest::TearDown();
  }
  // Creates a field with one line, for up to 18 bytes. kInField is a point inside it.
  void createPasswordField() {
    layer_->SetSizePos({{100, 300}, {200, 30}});
    layer_->setMask(true);
    layer_->InitTextFieldLayerInfo("password", 18);
  }
  static constexpr engine::Point kInField{150, 310}, kJustAboveField{150, 335}, kElsewhere{150, 400};

  // Returns the text that the player sees. "|" is the cursor.
  const std::string& shownText() const { return dynamic_cast<engine::Label&>(*layer_->children().back()).text(); }

  engine::Ref<CTextFieldTTFLayer> layer_;
};

TEST_F(TextFields, FieldReceivesTheTypedTextOnlyBetweenATapOnItAndATapElsewhere) {
  createPasswordField();
  keyboard::insertText("lost");
  tap(kInField);
  EXPECT_TRUE(keyboard::receiver());
  keyboard::insertText("abc");
  tap(kElsewhere);
  EXPECT_FALSE(keyboard::receiver());
  EXPECT_EQ(layer_->getString(), "abc");
}

TEST_F(TextFields, PasswordIsHiddenByAsterisks) {
  createPasswordField();
  EXPECT_EQ(shownText(), "password") << "an empty field must show its purpose";
  layer_->setString("abc");
  EXPECT_EQ(shownText(), "***");
}

TEST_F(TextFields, FieldReactsToATapThatBarelyMissesItButNotToADrag) {
  constexpr float kLongestTap = 5;  // points
  createPasswordField();
  drag(kInField, kInField + engine::Point{kLongestTap + 1, 0});
  EXPECT_FALSE(keyboard::receiver());
  tap(kJustAboveField);
  EXPECT_TRUE(keyboard::receiver());
}

// The on-screen keyboard covers the lower part of the screen. A tag marks the node that must stay visible.
TEST_F(TextFields, MarkedNodeMovesAboveTheKeyboardWhileThePlayerTypes) {
  constexpr int kTagOfMarkedNode = 250000;
  constexpr float kAboveKeyboard = 450, kUsualHeight = 300;
  const auto node = engine::Node::create();
  node->setY(kUsualHeight);
  root()->addChild(node, 0, kTagOfMarkedNode);
  createPasswordField();
  tap(kInField);
  EXPECT_EQ(node->y(), kAboveKeyboard);
  tap(kElsewhere);
  EXPECT_EQ(node->y(), kUsualHeight);
  node->removeFromParent();
}

// The cursor appears or disappears every 0.4 seconds, even while the player types.
TEST_F(TextFields, CursorBlinks) {
  createPasswordField();
  tap(kInField);
  EXPECT_EQ(shownText(), "|");
  run(0.45f);
  EXPECT_EQ(shownText(), "");
  keyboard::insertText("abc");
  EXPECT_EQ(shownText(), "***");
  run(0.4f);
  EXPECT_EQ(shownText(), "***|");
}

TEST_F(TextFields, TextEndsWithTheLastCharacterThatFitsTheByteLimit) {
  createPasswordField();
  layer_->setString("0123456789");
  tap(kInField);
  keyboard::insertText("四五六");
  EXPECT_EQ(layer_->getString(), "0123456789四五") << "each Chinese character has 3 bytes, and the limit is 18 bytes";
}

// Tests of a field with two lines, in which a tap moves the cursor.
class FieldWithTwoLines : public TextFields {
 protected:
  static constexpr float kDigitWidth = 8, kLetterWidth = 8, kCapitalWidth = 11;
  enum Line { FirstLine = 120, SecondLine = 100 };  // heights on the screen

  void SetUp() override {
    TextFields::SetUp();
    layer_->SetSizePos({{kLeft, 80}, {}});
    layer_->InitTextFieldInfoWithOutDimensions("notice", 256);
  }
  // Taps a line of the text at this distance from its left end. Returns the text with a | at the cursor.
  std::string textAndCursorAfterTap(const std::string& text, Line line, float distance) {
    layer_->setString(text);
    tap(engine::Point{kLeft + distance, static_cast<float>(line)});
    keyboard::insertText("|");
    return layer_->getString();
  }

 private:
  static constexpr float kLeft = 58;
};

TEST_F(FieldWithTwoLines, TapPutsTheCursorBeforeTheTappedCharacter) {
  // Places of the taps, as distances from the left end of the line.
  constexpr float kStartOfLine = 0, kEndOfFirstLetter = kLetterWidth - 0.5f, kOnDigit5 = 5 * kDigitWidth + 1;
  constexpr float kWidthOfABab = 2 * kCapitalWidth + 2 * kLetterWidth;
  constexpr float kOnFirstChineseCharacter = kWidthOfABab + 12;  // these characters are 16 points wide
  EXPECT_EQ(textAndCursorAfterTap("0123456789", FirstLine, kStartOfLine), "|0123456789");
  EXPECT_EQ(textAndCursorAfterTap("0123456789", FirstLine, kOnDigit5), "01234|56789");
  EXPECT_EQ(textAndCursorAfterTap("ABab武林", FirstLine, kOnFirstChineseCharacter), "ABab|武林");

  const std::string fullLine(45, 'x');
  EXPECT_EQ(textAndCursorAfterTap(fullLine + fullLine, SecondLine, kStartOfLine), fullLine + "|" + fullLine);
  EXPECT_EQ(textAndCursorAfterTap(fullLine + fullLine, SecondLine, kEndOfFirstLetter), fullLine + "|" + fullLine);
}

TEST_F(FieldWithTwoLines, TapBesideTheTextPutsTheCursorAtItsEnd) {
  EXPECT_EQ(textAndCursorAfterTap("0123456789", FirstLine, 342), "0123456789|");
  EXPECT_EQ(textAndCursorAfterTap("0123456789", SecondLine, 0), "0123456789|") << "the text has no second line";
}

// Usually, a field is part of a CTextFieldTTFLayer, which handles the taps for it. A field without such a layer handles
// them itself.
TEST_F(TextFields, FieldWithoutALayerAlsoReceivesTextUntilATapElsewhere) {
  const auto field = UIExt::CCursorTextFieldTTF::textFieldWithPlaceHolder("name", "Helvetica", 20);
  const auto receivesText = [&] { return field->isAttached(); };
  constexpr engine::Point kField{100, 100}, kInsideField{110, 110}, kFarFromField{300, 300}, kFurtherUp{300, 330};
  field->setPosition(kField);
  root()->addChild(field);
  engine::director().touches().add(field.get());
  tap(kInsideField);
  EXPECT_TRUE(receivesText());
  drag(kFarFromField, kFurtherUp);
  EXPECT_TRUE(receivesText()) << "a drag is no tap";
  tap(kFarFromField);
  EXPECT_FALSE(receivesText());
  engine::director().touches().remove(field.get());
  field->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
