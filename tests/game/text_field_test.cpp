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
    field_ = CTextFieldTTFLayer::create();
    root()->addChild(field_);
  }
  void TearDown() override {
    field_->removeFromParent();
    EXPECT_FALSE(receivesTypedText()) << "a closed field must detach from the keyboard";
    GameTest::TearDown();
  }
  // Creates a field with one line, for up to 18 bytes. kInField is a point inside it.
  void createField() {
    field_->SetSizePos({{100, 300}, {200, 30}});
    field_->InitTextFieldLayerInfo("password", 18);
  }
  void createPasswordField() {
    field_->setMask(true);
    createField();
  }
  static constexpr engine::Point kInField{150, 310}, kJustAboveField{150, 335}, kElsewhere{150, 400};

  static bool receivesTypedText() { return keyboard::receiver() != nullptr; }
  // Returns the text that the player sees. "|" is the cursor.
  const std::string& shownText() const { return dynamic_cast<engine::Label&>(*field_->children().back()).text(); }

  engine::Ref<CTextFieldTTFLayer> field_;
};

TEST_F(TextFields, FieldReceivesTheTypedTextOnlyBetweenATapOnItAndATapElsewhere) {
  createField();
  keyboard::insertText("lost");
  tap(kInField);
  EXPECT_TRUE(receivesTypedText());
  keyboard::insertText("abc");
  tap(kElsewhere);
  EXPECT_FALSE(receivesTypedText());
  EXPECT_EQ(field_->getString(), "abc");
}

TEST_F(TextFields, PasswordIsHiddenByAsterisks) {
  createPasswordField();
  EXPECT_EQ(shownText(), "password") << "an empty field must show its purpose";
  field_->setString("abc");
  EXPECT_EQ(shownText(), "***");
}

TEST_F(TextFields, FieldReactsToATapThatBarelyMissesItButNotToADrag) {
  constexpr engine::Point kTooFarForATap{6, 0};
  createField();
  drag(kInField, kInField + kTooFarForATap);
  EXPECT_FALSE(receivesTypedText());
  tap(kJustAboveField);
  EXPECT_TRUE(receivesTypedText());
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
  constexpr float kMoment = 0.05f, kUntilNextChange = 0.4f;
  createPasswordField();
  tap(kInField);
  run(kMoment);  // so that all checks are between two changes
  EXPECT_EQ(shownText(), "|");
  run(kUntilNextChange);
  EXPECT_EQ(shownText(), "");
  keyboard::insertText("abc");
  EXPECT_EQ(shownText(), "***");
  run(kUntilNextChange);
  EXPECT_EQ(shownText(), "***|");
}

TEST_F(TextFields, TextEndsWithTheLastCharacterThatFitsTheByteLimit) {
  createField();
  field_->setString("0123456789");
  tap(kInField);
  keyboard::insertText("四五六");
  EXPECT_EQ(field_->getString(), "0123456789四五") << "each Chinese character has 3 bytes, and the limit is 18 bytes";
}

// Tests of a field with two lines, in which a tap moves the cursor.
class FieldWithTwoLines : public TextFields {
 protected:
  enum Line { FirstLine = 120, SecondLine = 100 };  // heights on the screen

  void SetUp() override {
    TextFields::SetUp();
    field_->SetSizePos({{kLeft, 80}, {}});
    field_->InitTextFieldInfoWithOutDimensions("notice", 256);
  }
  // Taps a line of the text at this distance from its left end. Returns the text with a | at the cursor.
  std::string textAndCursorAfterTap(const std::string& text, Line line, float distance) {
    field_->setString(text);
    tap(engine::Point{kLeft + distance, static_cast<float>(line)});
    keyboard::insertText("|");
    return field_->getString();
  }
  // Does the same with a tap on this character, which must be on the first line.
  std::string textAndCursorAfterTapOn(const std::string& character, const std::string& text) {
    constexpr float kCapitalWidth = 11, kChineseWidth = 16;
    float distance = 0;
    for (const char previous : text.substr(0, text.find(character))) {
      const bool isCapital = previous >= 'A' && previous <= 'Z';
      distance += isCapital ? kCapitalWidth : kLetterWidth;
    }
    const bool isChinese = character.size() > 1;
    const float width = isChinese ? kChineseWidth : kLetterWidth;
    return textAndCursorAfterTap(text, FirstLine, distance + 0.75f * width);
  }
  static constexpr float kLetterWidth = 8;  // also that of digits

 private:
  static constexpr float kLeft = 58;
};

TEST_F(FieldWithTwoLines, TapPutsTheCursorBeforeTheTappedCharacter) {
  EXPECT_EQ(textAndCursorAfterTapOn("0", "0123456789"), "|0123456789");
  EXPECT_EQ(textAndCursorAfterTapOn("5", "0123456789"), "01234|56789");
  EXPECT_EQ(textAndCursorAfterTapOn("武", "ABab武林"), "ABab|武林");
}

TEST_F(FieldWithTwoLines, TapOnTheFirstLetterOfALinePutsTheCursorBeforeIt) {
  constexpr float kLeftEdgeOfLetter = 0, kRightEdgeOfLetter = kLetterWidth - 0.5f;
  const std::string line1(45, 'x'), line2 = line1, text = line1 + line2;  // a line has room for 45 letters
  EXPECT_EQ(textAndCursorAfterTap(text, FirstLine, kLeftEdgeOfLetter), "|" + line1 + line2);
  EXPECT_EQ(textAndCursorAfterTap(text, SecondLine, kLeftEdgeOfLetter), line1 + "|" + line2);
  EXPECT_EQ(textAndCursorAfterTap(text, SecondLine, kRightEdgeOfLetter), line1 + "|" + line2)
      << "the cursor must not be behind the letter, even if its right edge is tapped";
}

TEST_F(FieldWithTwoLines, TapBesideTheTextPutsTheCursorAtItsEnd) {
  EXPECT_EQ(textAndCursorAfterTap("0123456789", FirstLine, 342), "0123456789|");
  EXPECT_EQ(textAndCursorAfterTap("0123456789", SecondLine, 0), "0123456789|") << "the text has no second line";
}

// Usually, touches go to a CTextFieldTTFLayer, which contains the field. But a field can also receive them itself.
TEST_F(TextFields, FieldThatReceivesTouchesItselfReceivesTextUntilATapElsewhere) {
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
