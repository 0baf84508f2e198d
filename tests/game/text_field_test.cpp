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
  static constexpr engine::Point kInField{150, 310};

  // Returns the text that the player sees. "|" is the cursor.
  const std::string& shownText() const { return dynamic_cast<engine::Label&>(*layer_->children().back()).text(); }

  engine::Ref<CTextFieldTTFLayer> layer_;
};

TEST_F(TextFields, FieldReceivesTextFromATapOnItUntilATapElsewhere) {
  constexpr engine::Point kJustAboveField{150, 335}, kElsewhere{150, 400};

  // While the player types, the field moves the node with this tag above the keyboard.
  constexpr int kRaisedTag = 250000;
  constexpr float kRaisedY = 450, kNormalY = 300;
  const auto raisedNode = engine::Node::create();
  root()->addChild(raisedNode, 0, kRaisedTag);
  createPasswordField();
  EXPECT_EQ(shownText(), "password");
  keyboard::insertText("lost");  // no field receives this text

  drag(kInField, kInField + engine::Point{6, 0});
  EXPECT_FALSE(keyboard::receiver()) << "a drag is no tap";
  tap(kJustAboveField);
  ASSERT_TRUE(keyboard::receiver()) << "a tap that barely misses the field counts, too";
  EXPECT_EQ(raisedNode->y(), kRaisedY);
  keyboard::insertText("abc");
  tap(kElsewhere);
  EXPECT_FALSE(keyboard::receiver());
  EXPECT_EQ(raisedNode->y(), kNormalY);
  EXPECT_EQ(shownText(), "***");
  EXPECT_EQ(layer_->getString(), "abc");
  raisedNode->removeFromParent();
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

TEST_F(TextFields, TapOnAFieldWithTwoLinesMovesTheCursorToTheTappedCharacter) {
  constexpr float kLeft = 58, kFarRight = 400, kFirstLine = 120, kSecondLine = 100, kDigitWidth = 8;
  layer_->SetSizePos({{kLeft, 80}, {}});
  layer_->InitTextFieldInfoWithOutDimensions("notice", 256);
  // Returns the text after a tap, with a ^ at the cursor.
  const auto textWithCursor = [&](const std::string& text, engine::Point tappedPoint) {
    layer_->setString(text);
    tap(tappedPoint);
    keyboard::insertText("^");
    return layer_->getString();
  };
  EXPECT_EQ(textWithCursor("0123456789", {kLeft, kFirstLine}), "^0123456789");
  EXPECT_EQ(textWithCursor("0123456789", {kLeft + 5 * kDigitWidth + 1, kFirstLine}), "01234^56789");
  EXPECT_EQ(textWithCursor("ABab武林", {kLeft + 50, kFirstLine}), "ABab^武林") << "the tap is on the fifth character";
  EXPECT_EQ(textWithCursor("0123456789", {kFarRight, kFirstLine}), "0123456789^");
  EXPECT_EQ(textWithCursor("0123456789", {kLeft, kSecondLine}), "0123456789^") << "the text has no second line";
  const std::string line(45, 'x');  // fills a line of the field
  EXPECT_EQ(textWithCursor(line + line, {kLeft, kSecondLine}), line + "^" + line);
  EXPECT_EQ(textWithCursor(line + line, {kLeft + 7.5f, kSecondLine}), line + "^" + line)
      << "a tap on the first letter must place the cursor before it";
}

// Usually, a field is part of a CTextFieldTTFLayer, which handles the taps for it. A field without such a layer handles
// them itself.
TEST_F(TextFields, TapsAlsoOpenAndCloseAFieldWithoutALayer) {
  const auto field = UIExt::CCursorTextFieldTTF::textFieldWithPlaceHolder("name", "Helvetica", 20);
  constexpr engine::Point kField{100, 100}, kInsideField{110, 110}, kElsewhere{300, 300}, kFurtherUp{300, 330};
  field->setPosition(kField);
  root()->addChild(field);
  engine::director().touches().add(field.get());
  tap(kInsideField);
  EXPECT_TRUE(field->isAttached());
  drag(kElsewhere, kFurtherUp);
  EXPECT_TRUE(field->isAttached()) << "a drag is no tap";
  tap(kElsewhere);
  EXPECT_FALSE(field->isAttached());
  engine::director().touches().remove(field.get());
  field->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
