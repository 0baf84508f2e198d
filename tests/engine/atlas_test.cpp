#include "engine/Atlas.h"

#include <SDL.h>

#include <random>

#include "engine/Label.h"
#include "engine/Sprite.h"
#include "tests/support/Stage.h"

using namespace engine;

namespace {

class AtlasTest : public StageTest {
 protected:
  // Colours are 0xAABBGGRR.
  static constexpr uint32_t kRed = 0xFF0000FF, kGreen = 0xFF00FF00;

  // Returns a picture of one colour.
  static Ref<Texture> plainPicture(int width, int height, uint32_t color) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
    SDL_FillRect(surface, nullptr, color);
    return Texture::create(surface);
  }

  // Returns the colour of a pixel on the screen, counted from the top-left corner.
  static uint32_t shownColor(int x, int y) {
    const SDL_Rect pixel{x, y, 1, 1};
    uint32_t color = 0;
    SDL_RenderReadPixels(director().view().renderer(), &pixel, SDL_PIXELFORMAT_RGBA32, &color, 4);
    return color;
  }
  static uint32_t colorInTheMiddleOfTheScreen() { return shownColor(240, 400); }

  // Returns a picture with 3 x 3 fields of different colours. The fields are numbered from 1 to 9, row by row.
  Ref<SpriteFrame> pictureOfNineFields(int fieldSize) {
    neighbour_ = plainPicture(50, 50, 0xFFFFFFFF);  // beside a small picture in its atlas
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 3 * fieldSize, 3 * fieldSize, 32, SDL_PIXELFORMAT_RGBA32);
    for (int i = 0; i < 9; ++i) {
      const SDL_Rect box{i % 3 * fieldSize, i / 3 * fieldSize, fieldSize, fieldSize};
      SDL_FillRect(surface, &box, colorOfField(i + 1));
    }
    return make<SpriteFrame>(Texture::create(surface));
  }
  static uint32_t colorOfField(int number) { return 0xFF400040u + static_cast<uint32_t>(number) * 0x1400; }

  struct Expectation {
    Size sizeOfCornerFields;
  };
  // Draws only this node, which fills the screen with nine fields. Returns the numbers of the fields that are seen on
  // the screen, row by row.
  std::vector<int> fieldsOnScreen(const Ref<Node>& node, const Expectation& expectation) {
    const Size corner = expectation.sizeOfCornerFields;
    node->setPosition(kScreen.width / 2, kScreen.height / 2);
    scene_->addChild(node);
    frame();
    node->removeFromParent();

    std::vector<int> fields;
    for (const float y : {corner.height / 2, kScreen.height / 2, kScreen.height - 1 - corner.height / 2}) {
      for (const float x : {corner.width / 2, kScreen.width / 2, kScreen.width - 1 - corner.width / 2}) {
        int field = 1;
        while (field <= 9 && colorOfField(field) != shownColor(static_cast<int>(x), static_cast<int>(y))) {
          ++field;
        }
        fields.push_back(field);  // 10 for any other colour
      }
    }
    return fields;
  }
  static constexpr Size kScreen{480, 800};
  Ref<Texture> neighbour_;
};

TEST_F(AtlasTest, PicturesDoNotOverlapWhileOthersAreAddedAndRemoved) {
  struct Picture {
    Ref<Texture> texture;
    uint32_t color;
  };
  std::mt19937 random(1);
  std::vector<Picture> pictures(300);
  for (int i = 0; i < 5000; ++i) {
    const uint32_t color = 0xFF000000 | static_cast<uint32_t>(random());  // a random opaque colour
    const int width = 1 + static_cast<int>(random() % 200), height = 1 + static_cast<int>(random() % 120);
    // Removes the picture that has this index, so that others can take its place in the atlas.
    pictures[random() % pictures.size()] = {plainPicture(width, height, color), color};
  }

  // Shows each picture, so large that it fills the screen. The corners are enough to notice an overlap, because among
  // so many pictures, some would cover a corner of others.
  const auto sprite = Sprite::create();
  sprite->setPosition(kScreen.width / 2, kScreen.height / 2);
  scene_->addChild(sprite);
  constexpr int kRight = static_cast<int>(kScreen.width) - 1, kBottom = static_cast<int>(kScreen.height) - 1;
  for (const Picture& picture : pictures) {
    sprite->setPicture(picture.texture);
    sprite->setScaleX(kScreen.width / picture.texture->size().width);
    sprite->setScaleY(kScreen.height / picture.texture->size().height);
    frame();
    for (const SDL_Point corner : {SDL_Point{0, 0}, {kRight, 0}, {0, kBottom}, {kRight, kBottom}}) {
      ASSERT_EQ(shownColor(corner.x, corner.y), picture.color) << "corner " << corner.x << ", " << corner.y;
    }
  }
}

// The picture has 3 x 3 fields with the numbers 1 to 9. A sprite and a nine-slice stretch it to the size of the screen.
// A small picture shares its texture with other pictures, and a large one has a texture of its own.
TEST_F(AtlasTest, SpritesAndNineSlicesShowAllFieldsOfAPictureInPlace) {
  const std::vector<int> allFields = {1, 2, 3, 4, 5, 6, 7, 8, 9};
  constexpr int kFieldSizeInSmallPicture = 10, kFieldSizeInLargePicture = 160;  // pixels
  for (const int fieldSize : {kFieldSizeInSmallPicture, kFieldSizeInLargePicture}) {
    SCOPED_TRACE(fieldSize);
    const auto picture = pictureOfNineFields(fieldSize);
    const auto sprite = Sprite::create(picture);
    sprite->setScale(kScreen.width / sprite->size().width, kScreen.height / sprite->size().height);
    const Size thirdOfScreen = kScreen * (1 / 3.f);
    EXPECT_EQ(fieldsOnScreen(sprite, {.sizeOfCornerFields = thirdOfScreen}), allFields)
        << "A sprite must stretch all fields alike.";

    const auto nineSlice = NineSlice::create(picture);
    nineSlice->setSize(kScreen);
    const Size originalSize = Size{1, 1} * static_cast<float>(fieldSize);
    EXPECT_EQ(fieldsOnScreen(nineSlice, {.sizeOfCornerFields = originalSize}), allFields)
        << "A nine-slice must not stretch the fields in the corners.";
  }
}

// A plain colour is drawn by colouring a white area, which is at the top of each shared atlas. A picture must not cover
// this area. If a picture is too tall to fit below the area, the picture needs an atlas of its own.
TEST_F(AtlasTest, TallPicturesDoNotChangePlainColours) {
  constexpr int kAtlasHeight = 2048, kWhiteShelf = 8, kBorders = 2;  // rows of pixels; the shelf has the white area
  constexpr int kTallestInAtlas = kAtlasHeight - kBorders, kTallestBelowWhiteArea = kTallestInAtlas - kWhiteShelf;
  for (int height = kTallestBelowWhiteArea; height <= kTallestInAtlas; ++height) {
    scene_->addChild(Sprite::create(plainPicture(/*width=*/20, height, kGreen)));
    scene_->addChild(ColorLayer::create({255, 0, 0}));
    frame();
    EXPECT_EQ(colorInTheMiddleOfTheScreen(), kRed)
        << "The layer must stay red, because a green picture of " << height << " rows must not cover the white area.";
    scene_->removeAllChildren();
  }
}

TEST_F(AtlasTest, SmallPicturesPlainAreasAndTextsAreDrawnInOneCall) {
  for (uint32_t i = 0; i < 20; ++i) {
    const auto sprite = Sprite::create(plainPicture(40, 40, kRed));
    if (i % 2 != 0) sprite->setBlend(Blend::Add);  // the blend mode must not matter
    scene_->addChild(sprite);
    scene_->addChild(ColorLayer::create({255, 0, 0}, 255, {20, 20}));  // a plain area
    scene_->addChild(Label::create(std::to_string(i)));
  }
  frame();
  EXPECT_EQ(director().renderer().drawCalls(), 1) << "All of them must be in the same atlas.";
}

}  // namespace
