#include <SDL.h>

#include <algorithm>

#include "engine/Label.h"
#include "engine/Utf8.h"
#include "tests/support/Stage.h"

using namespace engine;

namespace {

class TextTest : public StageTest {
 protected:
  // What is on screen, pixel by pixel.
  static std::vector<uint32_t> screen() {
    director().step(0);
    const Size size = director().view().screen();
    std::vector<uint32_t> pixels(static_cast<size_t>(size.width * size.height));
    SDL_RenderReadPixels(director().view().renderer(), nullptr, SDL_PIXELFORMAT_RGBA32, pixels.data(),
                         static_cast<int>(size.width) * 4);
    return pixels;
  }
};

TEST_F(TextTest, BreaksLinesWhereReadersExpectIt) {
  using Lines = std::vector<std::string>;
  struct Case {
    std::string text;
    float width;  // in Chinese characters
    Lines lines;
  };
  const Case cases[] = {
      {"", 5, {""}},
      {"一二三四五六七", 3, {"一二三", "四五六", "七"}},
      {"一二三。四", 3, {"一二", "三。四"}},          // no full stop at the start of a line
      {"一二（三）四", 3, {"一二", "（三）", "四"}},  // and no opening bracket at the end
      {"一二\n\n三\r\n四\n", 9, {"一二", "", "三", "四", ""}},
      {"get the 剑 now", 4, {"get the ", "剑 now"}},
      {"1234567890", 4, {"1234567", "890"}},  // longer than a line
      {"一二三四五六七", 0, {"一二三四五六七"}},
  };
  for (const Case& c : cases) {
    const auto label = Label::create(c.text, "Helvetica", 20);
    label->setBox({c.width * 20, 0});
    EXPECT_EQ(label->lines(), c.lines) << c.text;
    EXPECT_FLOAT_EQ(label->size().height, static_cast<float>(c.lines.size()) * label->lineHeight());
  }
}

TEST_F(TextTest, KnowsItsSizeAtOnceWhateverTheScreen) {
  const auto label = Label::create("", "Helvetica", 20);
  EXPECT_EQ(label->size(), (Size{0, label->lineHeight()}));
  label->setText("武林盟主");
  EXPECT_NEAR(label->size().width, 80, 0.5f);
  label->setFontSize(30);
  EXPECT_NEAR(label->size().width, 120, 0.5f);
  const Size size = label->size();
  director().view().resize(1000, 1000);
  const auto other = Label::create("武林盟主", "Helvetica", 30);
  director().view().resize(480, 800);
  EXPECT_EQ(other->size(), size);
}

TEST_F(TextTest, IsAsLargeOnAFinerScreen) {
  const auto label = Label::create("武林盟主", "Helvetica", 80);
  label->setPosition(240, 400);
  scene_->addChild(label);
  const auto share = [](int width, int height) {
    director().view().resize(width, height);
    frame();  // the text comes to rest
    const auto pixels = screen();
    return static_cast<double>(std::ranges::count(pixels, 0xFFFFFFFFu)) / static_cast<double>(pixels.size());
  };
  const double fine = share(960, 1600), plain = share(480, 800);
  EXPECT_GT(plain, 0.01);
  EXPECT_NEAR(fine / plain, 1, 0.2);
}

TEST_F(TextTest, DrawsTheSamePixelsAtEveryFractionOfAPoint) {
  const auto label = Label::create("沈青崖 Ag8", "Helvetica", 20);
  label->setAnchor(0, 0);
  label->setPosition(200, 300);
  scene_->addChild(label);
  const auto sharp = screen();
  EXPECT_GT(std::ranges::count(sharp, 0xFFFFFFFFu), 50) << "strokes reach full white";
  label->setPosition(200.3f, 299.8f);
  EXPECT_EQ(screen(), sharp);
}

TEST_F(TextTest, KeepsTheOutlinesColourAndPutsItAroundTheText) {
  const auto label = Label::create("■", "Helvetica", 100);
  label->setOutline({0, 0, 255}, 5);
  label->setColor({255, 0, 0});
  label->setPosition(240, 400);
  scene_->addChild(label);
  const auto pixels = screen();
  constexpr uint32_t kRed = 0xFF0000FF, kBlue = 0xFFFF0000;
  const auto row = pixels.begin() + 400 * 480;
  EXPECT_EQ(row[240], kRed);
  const auto left = std::ranges::count(row, row + 240, kBlue), right = std::ranges::count(row + 240, row + 480, kBlue);
  EXPECT_NEAR(static_cast<double>(left), 5, 1);
  EXPECT_NEAR(static_cast<double>(right), 5, 1);
}

TEST_F(TextTest, ComesBackAfterTheDeviceLostItsPictures) {
  const auto texts = [this] {
    const auto label = Label::create("沈青崖", "Helvetica", 40);
    label->setOutline({0, 0, 255}, 2);
    label->setPosition(240, 300);
    scene_->addChild(label);
  };
  texts();
  const auto before = screen();
  const auto other = Texture::create(SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_RGBA32));
  const std::vector<uint32_t> noise(static_cast<size_t>(other->atlas()->width() * other->atlas()->height()),
                                    0xFF00FF00);
  SDL_UpdateTexture(other->atlas()->handle(), nullptr, noise.data(), other->atlas()->width() * 4);
  EXPECT_NE(screen(), before);
  director().restoreTextures();
  EXPECT_EQ(screen(), before) << "shown before";
  scene_->removeAllChildren();
  texts();
  EXPECT_EQ(screen(), before) << "made anew";
}

TEST_F(TextTest, ReplacesAMissingFontWithOneLogLine) {
  const auto system = Label::create("少侠 hero", "Arial", 20);
  EXPECT_TRUE(log_.empty());
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(Label::create("少侠 hero", "texture/none.ttf", 20)->size(), system->size());
  }
  EXPECT_EQ(log_.size(), 1u);
}

TEST_F(TextTest, TakesLongAndBrokenTexts) {
  std::string notice;
  for (int i = 0; i < 2000; ++i) {
    notice += "公告 ";
  }
  scene_->addChild(Label::create(notice, "Helvetica", 30));
  scene_->addChild(Label::create("\xE6\xAD\xFF\x80 \xF0\x9F", "Helvetica", 30));
  run(0.1f);
  EXPECT_TRUE(log_.empty()) << log_[0];
}

TEST(Utf8Test, CountsAndCutsWholeCharacters) {
  const std::string text = "a剑é\xFF侠";  // of 1, 3, 2, 1 and 3 bytes
  EXPECT_EQ(utf8::characterCount(text), 5);
  const size_t cuts[] = {0, 1, 1, 1, 4, 4, 6, 7, 7, 7, 10, 10};
  for (size_t bytes = 0; bytes < std::size(cuts); ++bytes) {
    EXPECT_EQ(utf8::truncated(text, bytes).size(), cuts[bytes]) << bytes;
  }
  const size_t positions[] = {0, 1, 4, 6, 7, 10, 10};
  for (int i = 0; i < 7; ++i) {
    EXPECT_EQ(utf8::byteIndexOf(text, i), positions[i]) << i;
  }
}

}  // namespace
