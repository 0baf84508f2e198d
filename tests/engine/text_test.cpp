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
};

TEST_F(LabelTest, LinesBreakBetweenWordsAndBetweenChineseCharacters) {
  using Lines = std::vector<std::string>;
  struct Case {
    std::string text;
    float width;  // in Chinese characters, or 0 for no limit
    Lines lines;
  };
  const Case cases[] = {
      {"", 5, {""}},
      {"一二三四五六七", 3, {"一二三", "四五六", "七"}},
      {"一二三。四", 3, {"一二", "三。四"}},          // a line can't start with a full stop
      {"一二（三）四", 3, {"一二", "（三）", "四"}},  // a line can't end with an opening bracket
      {"一二\n\n三\r\n四\n", 9, {"一二", "", "三", "四", ""}},
      {"一二三\r\n四", 3, {"一二三", "四"}},  // the carriage return needs no room
      {"get the 剑 now", 4, {"get the ", "剑 now"}},
      {"1234567890", 4, {"1234567", "890"}},  // a word that is longer than a line
      {"一二三四五六七", 0, {"一二三四五六七"}},
  };
  for (const Case& c : cases) {
    constexpr float kFontSize = 20;  // also the width of a Chinese character
    const auto label = Label::create(c.text, "Helvetica", kFontSize);
    label->setBox({c.width * kFontSize, 0});
    EXPECT_EQ(label->lines(), c.lines) << c.text;
    EXPECT_FLOAT_EQ(label->size().height, static_cast<float>(c.lines.size()) * label->lineHeight());
  }
}

TEST_F(LabelTest, SizeOfALabelDependsOnlyOnItsTextAndFont) {
  const auto label = Label::create("", "Helvetica", 20);
  EXPECT_EQ(label->size(), (Size{0, label->lineHeight()}));
  label->setText("武林盟主");
  EXPECT_NEAR(label->size().width, 4 * 20, 0.5f) << "A Chinese character must be as wide as the font size.";
  label->setFontSize(30);
  EXPECT_NEAR(label->size().width, 4 * 30, 0.5f);

  const Size size = label->size();
  director().view().resize(1000, 1000);
  const auto other = Label::create("武林盟主", "Helvetica", 30);
  director().view().resize(480, 800);
  EXPECT_EQ(other->size(), size) << "The size must be the same on another screen.";
}

TEST_F(LabelTest, TextCoversTheSameShareOfAScreenWithMorePixels) {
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
  const double largeScreen = shareOfText(960, 1600), ordinaryScreen = shareOfText(480, 800);
  EXPECT_GT(ordinaryScreen, 0.01) << "The text must be visible.";
  EXPECT_NEAR(largeScreen / ordinaryScreen, 1, 0.2);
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
  constexpr uint32_t kRed = 0xFF0000FF, kBlue = 0xFFFF0000;
  const auto row = pixels.begin() + kMiddleRow * kScreenWidth;
  const auto middle = row + kScreenWidth / 2;
  EXPECT_EQ(*middle, kRed);
  const auto outlineLeft = std::ranges::count(row, middle, kBlue);
  const auto outlineRight = std::ranges::count(middle, row + kScreenWidth, kBlue);
  EXPECT_NEAR(static_cast<double>(outlineLeft), kOutlineWidth, 1);
  EXPECT_NEAR(static_cast<double>(outlineRight), kOutlineWidth, 1);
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

  // Small pictures are in the same atlas as the text. This one gives the test access to the atlas, which the test then
  // fills with green.
  const auto picture = Texture::create(SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_RGBA32));
  const auto& atlas = picture->atlas();
  const std::vector<uint32_t> green(static_cast<size_t>(atlas->width() * atlas->height()), 0xFF00FF00);
  SDL_UpdateTexture(atlas->handle(), nullptr, green.data(), atlas->width() * 4);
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
  EXPECT_TRUE(log_.empty()) << log_[0];
}

TEST(Utf8Test, CharactersAreCountedAndTruncatedAsAWhole) {
  const std::string text = "a剑é\xFF侠";  // characters of 1, 3, 2, 1 and 3 bytes
  EXPECT_EQ(utf8::characterCount(text), 5);

  // Sizes of the truncated text, by the limit from 0 bytes on.
  const size_t sizesByLimit[] = {0, 1, 1, 1, 4, 4, 6, 7, 7, 7, 10, 10};
  for (size_t limit = 0; limit < std::size(sizesByLimit); ++limit) {
    EXPECT_EQ(utf8::truncated(text, limit).size(), sizesByLimit[limit]) << "at most " << limit << " bytes";
  }
  // Indices of the characters' first bytes. Characters after the end have the index of the end.
  const size_t byteIndices[] = {0, 1, 4, 6, 7, 10, 10};
  for (int character = 0; character < 7; ++character) {
    EXPECT_EQ(utf8::byteIndexOf(text, character), byteIndices[character]) << "character " << character;
  }
}

}  // namespace
