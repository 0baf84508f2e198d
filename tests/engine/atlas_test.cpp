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
  // Returns a picture of one colour. Colours are 0xAABBGGRR.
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
};

TEST_F(AtlasTest, PicturesDoNotOverlapWhileOthersAreAddedAndRemoved) {
  struct Picture {
    Ref<Texture> texture;
    uint32_t color;
  };
  std::mt19937 random(1);
  std::vector<Picture> pictures(300);
  for (uint32_t i = 0; i < 5000; ++i) {
    const uint32_t color = 0xFF000000 | (i * 2654435761u >> 8);  // different for each picture
    const int width = 1 + static_cast<int>(random() % 200), height = 1 + static_cast<int>(random() % 120);
    pictures[random() % pictures.size()] = {plainPicture(width, height, color), color};
  }

  // Shows each picture, so large that it fills the screen. If another picture covered a part of it in the atlas, or if
  // the renderer read pixels beside it, a corner of the screen would have another colour.
  const auto sprite = Sprite::create();
  sprite->setPosition(240, 400);
  scene_->addChild(sprite);
  for (const Picture& picture : pictures) {
    if (!picture.texture) continue;
    sprite->setPicture(picture.texture);
    sprite->setScaleX(480 / picture.texture->size().width);
    sprite->setScaleY(800 / picture.texture->size().height);
    frame();
    for (const SDL_Point corner : {SDL_Point{0, 0}, {479, 0}, {0, 799}, {479, 799}}) {
      ASSERT_EQ(shownColor(corner.x, corner.y), picture.color) << "corner " << corner.x << ", " << corner.y;
    }
  }
}

// The picture has 3 x 3 fields of different colours. It fills the screen first as a sprite and then as a nine-slice.
// Small pictures share an atlas with others, and large ones don't.
TEST_F(AtlasTest, AllPartsOfSpritesAndNineSlicesAreInPlace) {
  constexpr int kWidth = 480, kHeight = 800;  // of the screen
  const auto colorOfField = [](int row, int column) {
    return 0xFF400040u + static_cast<uint32_t>(row * 3 + column) * 0x1400;
  };
  const auto neighbour = plainPicture(50, 50, 0xFFFFFFFF);  // in the same atlas as the small picture
  for (const int fieldSize : {10, 160}) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 3 * fieldSize, 3 * fieldSize, 32, SDL_PIXELFORMAT_RGBA32);
    for (int i = 0; i < 9; ++i) {
      const SDL_Rect box{i % 3 * fieldSize, i / 3 * fieldSize, fieldSize, fieldSize};
      SDL_FillRect(surface, &box, colorOfField(i / 3, i % 3));
    }
    const auto picture = make<SpriteFrame>(Texture::create(surface));
    const auto whole = Sprite::create(picture);
    whole->setScaleX(kWidth / picture->box.size.width);
    whole->setScaleY(kHeight / picture->box.size.height);
    const auto sliced = NineSlice::create(picture);
    sliced->setSize({kWidth, kHeight});
    for (const Ref<Node>& node : {Ref<Node>(whole), Ref<Node>(sliced)}) {
      SCOPED_TRACE(testing::Message() << (node == sliced ? "nine-slice" : "sprite") << " with fields of " << fieldSize);
      node->setPosition(kWidth / 2, kHeight / 2);
      scene_->addChild(node);
      frame();

      // The corners of a nine-slice keep their size. Those of the sprite are scaled to a third of the screen.
      const int insideCorner = node == sliced ? fieldSize / 2 : kWidth / 3 / 2;
      const int x[] = {insideCorner, kWidth / 2, kWidth - 1 - insideCorner};
      const int y[] = {insideCorner, kHeight / 2, kHeight - 1 - insideCorner};
      for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
          EXPECT_EQ(shownColor(x[column], y[row]), colorOfField(row, column)) << "row " << row << ", column " << column;
        }
      }
      node->removeFromParent();
    }
  }
}

// Plain colours are drawn from a white area in the corner of each shared atlas. A picture must not cover this area. If
// a picture is too tall to fit beside the area, the picture needs an atlas of its own.
TEST_F(AtlasTest, TallPicturesDoNotChangePlainColours) {
  constexpr int kAtlasHeight = 2048, kBorders = 2, kWhiteArea = 8;  // rows of pixels
  constexpr int kTallestInAtlas = kAtlasHeight - kBorders, kTallestBesideArea = kTallestInAtlas - kWhiteArea;
  for (const int height : {kTallestBesideArea, kTallestBesideArea + 1, kTallestInAtlas}) {
    const auto sprite = Sprite::create(plainPicture(20, height, 0xFF00FF00));
    scene_->addChild(sprite);
    scene_->addChild(ColorLayer::create({255, 0, 0}));
    frame();
    constexpr uint32_t kRed = 0xFF0000FF;
    EXPECT_EQ(shownColor(240, 400), kRed) << "with a picture of " << height << " pixels";
    scene_->removeAllChildren();
  }
}

TEST_F(AtlasTest, SmallPicturesAndTextsAreDrawnInOneCall) {
  for (uint32_t i = 0; i < 20; ++i) {
    const auto sprite = Sprite::create(plainPicture(40, 40, 0xFF0000FF + i));
    if (i % 2 != 0) sprite->setBlend(Blend::Add);
    scene_->addChild(sprite);
    scene_->addChild(ColorLayer::create({255, 0, 0}, 100, {20, 20}));
    scene_->addChild(Label::create(std::to_string(i)));
  }
  frame();
  EXPECT_EQ(director().renderer().drawCalls(), 1) << "Everything here must be in the same atlas.";
}

}  // namespace
