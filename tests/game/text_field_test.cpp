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
    EXPECT_FALSE(keyboard::receiver());
    GameTest::TearDown();
  }
  const std::string& shown() const { return dynamic_cast<engine::Label&>(*layer_->children().back()).text(); }

  engine::Ref<CTextFieldTTFLayer> layer_;
};

TEST_F(TextFields, TakeWhatIsTypedBetweenATapOnThemAndOneElsewhere) {
  const auto raised = engine::Node::create();
  root()->addChild(raised, 0, 250000);
  layer_->SetSizePos({{100, 300}, {200, 30}});
  layer_->setMask(true);
  layer_->InitTextFieldLayerInfo("password", 18);
  EXPECT_EQ(shown(), "password");
  keyboard::insertText("lost");

  engine::director().touches().began(0, {150, 310});
  engine::director().touches().ended(0, {156, 310});
  EXPECT_FALSE(keyboard::receiver());
  tap(engine::Point{150, 335});
  ASSERT_TRUE(keyboard::receiver());
  EXPECT_EQ(raised->y(), 450);
  EXPECT_EQ(shown(), "|");
  run(0.45f);
  EXPECT_EQ(shown(), "");
  keyboard::insertText("abc");
  EXPECT_EQ(shown(), "***");
  run(0.4f);
  EXPECT_EQ(shown(), "***|");

  tap(engine::Point{150, 400});
  EXPECT_FALSE(keyboard::receiver());
  EXPECT_EQ(raised->y(), 300);
  EXPECT_EQ(shown(), "***");
  EXPECT_EQ(layer_->getString(), "abc");

  // Whole characters only.
  layer_->setString("0123456789");
  tap(engine::Point{150, 310});
  keyboard::insertText("四五六");
  EXPECT_EQ(layer_->getString(), "0123456789四五");
  raised->removeFromParent();
}

TEST_F(TextFields, WithTwoLinesPlaceTheCursorWhereTheTapFalls) {
  layer_->SetSizePos({{58, 80}, {}});
  layer_->InitTextFieldInfoWithOutDimensions("notice", 256);
  const auto typedAt = [&](const std::string& text, engine::Point at) {
    layer_->setString(text);
    tap(at);
    keyboard::insertText("^");
    return layer_->getString();
  };
  EXPECT_EQ(typedAt("0123456789", {58, 120}), "^0123456789");
  EXPECT_EQ(typedAt("0123456789", {58 + 41, 120}), "01234^56789");
  EXPECT_EQ(typedAt("ABab武林", {58 + 50, 120}), "ABab^武林");
  EXPECT_EQ(typedAt("0123456789", {400, 120}), "0123456789^");
  EXPECT_EQ(typedAt("0123456789", {58, 100}), "0123456789^") << "there is no second line";
  const std::string line(45, 'x');
  EXPECT_EQ(typedAt(line + line, {58, 100}), line + "^" + line);
  EXPECT_EQ(typedAt(line + line, {58 + 7.5f, 100}), line + "^" + line) << "within the first letter";
}

TEST_F(TextFields, AloneOpenTheKeyboardThemselves) {
  const auto field = UIExt::CCursorTextFieldTTF::textFieldWithPlaceHolder("name", "Helvetica", 20);
  field->setPosition(100, 100);
  root()->addChild(field);
  engine::director().touches().add(field.get());
  tap(engine::Point{110, 110});
  EXPECT_TRUE(field->isAttached());
  engine::director().touches().began(0, {300, 300});
  engine::director().touches().ended(0, {300, 330});
  EXPECT_TRUE(field->isAttached()) << "that was no tap";
  tap(engine::Point{300, 300});
  EXPECT_FALSE(field->isAttached());
  engine::director().touches().remove(field.get());
  field->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
