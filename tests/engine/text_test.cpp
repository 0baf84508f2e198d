#include <SDL.h>

#include <algorithm>

#include "engine/Label.h"
#include "engine/Utf8.h"
#include "tests/support/Stage.h"

using namespace engine;

namespace {

class LabelTest : public StageTest {
 protected:
  // Draws a frame, and returns the pixels of the screen, row by row.
  static std::vector<uint32_t> screenPixels() {
    director().step(0);
    const Size size = director().view().screenSize();
    std::vector<uint32_t> pixels(static_cast<size_t>(size.width * size.height));
    SDL_RenderReadPixels(director().view().renderer(), nullptr, SDL_PIXELFORMAT_RGBA32, pixels.data(),
                         static_cast<int>(size.width) * 4);
    return pixels;
  }

  // Fills the atlas of the texts with green, because the test can't make the device lose its textures.
  static void overwriteTexts() {
    // Small pictures are in the same atlas, so this one gives access to it.
    const auto picture = Texture::create(SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_RGBA32));
    const auto& atlas = picture->atlas();
    const std::vector<uint32_t> green(static_cast<size_t>(atlas->width() * atlas->height()), 0xFF00FF00);
    SDL_UpdateTexture(atlas->handle(), nullptr, green.data(), atlas->width() * 4);
  }
};

TEST_F(LabelTest, LinesBreakBetweenWordsAndBetweenChineseCharacters) {
  const struct {
    std::string text;
    std::string widestLine;  // a line has room for this text
    std::vector<std::string> lines;
  } cases[] = {
      {"", "一二三", {""}},
      {"一二三四五六七", "一二三", {"一二三", "四五六", "七"}},
      {"一二三。四", "一二三", {"一二", "三。四"}},          // a line can't start with a full stop
      {"一二（三）四", "一二三", {"一二", "（三）", "四"}},  // a line can't end with an opening bracket
      {"一二\n\n三\r\n四\n", "一二三", {"一二", "", "三", "四", ""}},
      {"一二三\r\n四", "一二三", {"一二三", "四"}},  // the carriage return needs no room
      {"learn the 剑 art", "learn the ", {"learn the ", "剑 art"}},
      {"1234567890", "1234567", {"1234567", "890"}},  // a word that is longer than a line
  };
  for (const auto& c : cases) {
    const float widthOfLine = Label::create(c.widestLine)->size().width + 1;  // 1 for rounding
    const auto label = Label::create(c.text);
    label->setBox({widthOfLine, 0});
    EXPECT_EQ(label->lines(), c.lines) << c.text;
  }
}

TEST_F(LabelTest, WrappedLabelIsAsHighAsItsLines) {
  const auto label = Label::create("一二三四五六");
  const float widthOfThreeCharacters = Label::create("一二三")->size().width + 1;  // 1 for rounding
  label->setBox({widthOfThreeCharacters, 0});
  constexpr float kLines = 2;  // "一二三" and "四五六"
  EXPECT_FLOAT_EQ(label->size().height, kLines * label->lineHeight());
}

TEST_F(LabelTest, LabelWithoutABoxIsASingleLineAsWideAsItsText) {
  const auto label = Label::create("", "Helvetica", 20);
  EXPECT_EQ(label->size(), (Size{0, label->lineHeight()}));
  label->setText("武林盟主");
  EXPECT_EQ(label->lines().size(), 1u);
  EXPECT_NEAR(label->size().width, 4 * 20, 0.5f) << "A Chinese character must be as wide as the font size.";
  label->setFontSize(30);
  EXPECT_NEAR(label->size().width, 4 * 30, 0.5f);
}

TEST_F(LabelTest, SizeOfALabelDoesNotDependOnTheScreen) {
  const auto label = Label::create("武林盟主", "Helvetica", 30);
  director().view().resize(1000, 1000);
  const auto labelOnOtherScreen = Label::create("武林盟主", "Helvetica", 30);
  director().view().resize(480, 800);  // the usual screen of the tests
  EXPECT_EQ(labelOnOtherScreen->size(), label->size());
}

TEST_F(LabelTest, TextGrowsWithTheScreen) {
  const auto label = Label::create("武林盟主", "Helvetica", 80);
  label->setPosition(240, 400);
  scene_->addChild(label);
  // Returns the share of white pixels, which are the text.
  const auto shareOfText = [](int width, int height) {
    director().view().resize(width, height);
    frame();  // the text becomes sharp when it has been at rest for a frame
    const auto pixels = screenPixels();
    return static_cast<double>(std::ranges::count(pixels, 0xFFFFFFFFu)) / static_cast<double>(pixels.size());
  };
  const double shareOfLargeScreen = shareOfText(960, 1600), shareOfUsualScreen = shareOfText(480, 800);
  EXPECT_GT(shareOfUsualScreen, 0.01) << "The text must be visible.";
  EXPECT_NEAR(shareOfLargeScreen / shareOfUsualScreen, 1, 0.2)
      << "The text must cover the same part of both screens. Only its smooth edges, which aren't white, may differ.";
}

TEST_F(LabelTest, TextIsSharpAtFractionalPositions) {
  const auto label = Label::create("沈青崖 Ag8", "Helvetica", 20);
  label->setAnchor(0, 0);
  label->setPosition(200, 300);
  scene_->addChild(label);
  const auto atWholePosition = screenPixels();
  EXPECT_GT(std::ranges::count(atWholePosition, 0xFFFFFFFFu), 50) << "Sharp strokes must contain pure white.";
  label->setPosition(200.3f, 299.8f);
  EXPECT_EQ(screenPixels(), atWholePosition) << "The text must be drawn at the nearest whole position.";
}

TEST_F(LabelTest, OutlineHasItsOwnColourAndSurroundsTheText) {
  constexpr int kOutlineWidth = 5;
  constexpr int kScreenWidth = 480, kMiddleRow = 400;
  const auto label = Label::create("■", "Helvetica", 100);
  label->setOutline({0, 0, 255}, kOutlineWidth);
  label->setColor({255, 0, 0});
  label->setPosition(kScreenWidth / 2, kMiddleRow);
  scene_->addChild(label);

  const auto pixels = screenPixels();
  constexpr uint32_t kRed = 0xFF0000FF, kBlue = 0xFFFF0000;  // 0xAABBGGRR
  const auto row = pixels.begin() + kMiddleRow * kScreenWidth;
  const auto middle = row + kScreenWidth / 2;
  EXPECT_EQ(*middle, kRed);
  const auto bluePixelsOnTheLeft = std::ranges::count(row, middle, kBlue);
  const auto bluePixelsOnTheRight = std::ranges::count(middle, row + kScreenWidth, kBlue);
  EXPECT_NEAR(static_cast<double>(bluePixelsOnTheLeft), kOutlineWidth, 1);
  EXPECT_NEAR(static_cast<double>(bluePixelsOnTheRight), kOutlineWidth, 1);
}

TEST_F(LabelTest, TextsAreRestoredAfterTheDeviceHasLostItsTextures) {
  const auto addLabel = [this] {
    const auto label = Label::create("沈青崖", "Helvetica", 40);
    label->setOutline({0, 0, 255}, 2);
    label->setPosition(240, 300);
    scene_->addChild(label);
  };
  addLabel();
  const auto before = screenPixels();

  overwriteTexts();
  EXPECT_NE(screenPixels(), before) << "The text must be lost now.";

  director().restoreTextures();
  EXPECT_EQ(screenPixels(), before) << "An existing label must be restored.";
  scene_->removeAllChildren();
  addLabel();
  EXPECT_EQ(screenPixels(), before) << "A new label with the same text must be complete, too.";
}

TEST_F(LabelTest, MissingFontIsReplacedAndLoggedOnce) {
  const auto systemFont = Label::create("少侠 hero", "Arial", 20);
  EXPECT_TRUE(log_.empty());
  for (int i = 0; i < 3; ++i) {
    const auto missingFont = Label::create("少侠 hero", "texture/none.ttf", 20);
    EXPECT_EQ(missingFont->size(), systemFont->size()) << "The system font must replace the missing one.";
  }
  EXPECT_EQ(log_.size(), 1u);
}

TEST_F(LabelTest, LongAndInvalidTextsCanBeShown) {
  std::string notice;
  for (int i = 0; i < 2000; ++i) {
    notice += "公告 ";
  }
  const std::string invalidUtf8 = "\xE6\xAD\xFF\x80 \xF0\x9F";
  scene_->addChild(Label::create(notice, "Helvetica", 30));
  scene_->addChild(Label::create(invalidUtf8, "Helvetica", 30));
  run(0.1f);  // draws them
  EXPECT_TRUE(log_.empty()) << "Each text becomes a picture, which must not be too large for the graphics card: "
                            << log_[0];
}

TEST(Utf8Test, CharactersAreCountedAndFoundByTheirIndex) {
  const std::string text = "a剑é\xFF侠";  // an invalid byte counts as a character, too
  EXPECT_EQ(utf8::characterCount(text), 5);
  // The last two are empty, because the text has no characters 5 and 6.
  const std::string textsFromCharacter[] = {text, "剑é\xFF侠", "é\xFF侠", "\xFF侠", "侠", "", ""};
  for (int i = 0; i < static_cast<int>(std::size(textsFromCharacter)); ++i) {
    EXPECT_EQ(text.substr(utf8::byteIndexOf(text, i)), textsFromCharacter[i]) << "from character " << i;
  }
}

// The byte \xFF is invalid, and counts as a character of its own.
TEST(Utf8Test, TruncatedTextEndsWithAWholeCharacter) {
  const std::string text = "a剑é\xFF侠";
  const std::string truncatedTexts[] = {
      "",                                  // 0 bytes
      "a",        "a",        "a",         // 1 to 3 bytes
      "a剑",      "a剑",                   // 4 and 5 bytes, because the Chinese character has three
      "a剑é",                              // 6 bytes
      "a剑é\xFF", "a剑é\xFF", "a剑é\xFF",  // 7 to 9 bytes
      text,       text,                    // 10 bytes, which is the whole text, and 11
  };
  for (size_t bytes = 0; bytes < std::size(truncatedTexts); ++bytes) {
    EXPECT_EQ(utf8::truncated(text, bytes), truncatedTexts[bytes]) << bytes << " bytes";
  }
}

}  // namespace
