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
  static Ref<Texture> picture(int width, int height, uint32_t color) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
    SDL_FillRect(surface, nullptr, color);
    return Texture::create(surface);
  }
};

TEST_F(AtlasTest, KeepsPicturesApartWhileOthersComeAndGo) {
  struct Known {
    Ref<Texture> texture;
    uint32_t color;
  };
  std::mt19937 random(1);
  std::vector<Known> known(300);
  for (uint32_t i = 0; i < 5000; ++i) {
    const uint32_t color = 0xFF000000 | (i * 2654435761u >> 8);
    const int width = 1 + static_cast<int>(random() % 200), height = 1 + static_cast<int>(random() % 120);
    known[random() % known.size()] = {picture(width, height, color), color};
  }
  // Each fills the screen in turn: enlarged so, its edges would show what lies beside it.
  const auto sprite = Sprite::create();
  sprite->setPosition(240, 400);
  scene_->addChild(sprite);
  for (const Known& one : known) {
    if (!one.texture) continue;
    sprite->setPicture(one.texture);
    sprite->setScaleX(480 / one.texture->size().width);
    sprite->setScaleY(800 / one.texture->size().height);
    frame();
    for (const SDL_Rect& corner : {SDL_Rect{0, 0, 1, 1}, {479, 0, 1, 1}, {0, 799, 1, 1}, {479, 799, 1, 1}}) {
      uint32_t shown = 0;
      SDL_RenderReadPixels(director().view().renderer(), &corner, SDL_PIXELFORMAT_RGBA32, &shown, 4);
      ASSERT_EQ(shown, one.color) << corner.x << ", " << corner.y;
    }
  }
}

// Nine fields, each with a colour of its own, fill the screen: as a whole, and as corners, edges and middle. Small
// pictures share an atlas with others.
TEST_F(AtlasTest, CutsPicturesWhereTheyAre) {
  const auto colour = [](int row, int column) {
    return 0xFF400040u + static_cast<uint32_t>(row * 3 + column) * 0x1400;
  };
  const auto shown = [](int x, int y) {
    const SDL_Rect pixel{x, y, 1, 1};
    uint32_t value = 0;
    SDL_RenderReadPixels(director().view().renderer(), &pixel, SDL_PIXELFORMAT_RGBA32, &value, 4);
    return value;
  };
  const auto neighbour = picture(50, 50, 0xFFFFFFFF);
  for (const int field : {10, 160}) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 3 * field, 3 * field, 32, SDL_PIXELFORMAT_RGBA32);
    for (int i = 0; i < 9; ++i) {
      const SDL_Rect box{i % 3 * field, i / 3 * field, field, field};
      SDL_FillRect(surface, &box, colour(i / 3, i % 3));
    }
    const auto frame = make<SpriteFrame>(Texture::create(surface));
    const auto whole = Sprite::create(frame);
    whole->setScaleX(480 / frame->box.size.width);
    whole->setScaleY(800 / frame->box.size.height);
    const auto sliced = NineSlice::create(frame);
    sliced->setPreferredSize({480, 800});
    for (const Ref<Node>& node : {Ref<Node>(whole), Ref<Node>(sliced)}) {
      node->setPosition(240, 400);
      scene_->addChild(node);
      StageTest::frame();
      const int corner = node == sliced ? field / 2 : 80;
      const int x[] = {corner, 240, 479 - corner}, y[] = {corner, 400, 799 - corner};
      for (int i = 0; i < 9; ++i) {
        EXPECT_EQ(shown(x[i % 3], y[i / 3]), colour(i / 3, i % 3)) << field << (node == sliced ? " sliced " : " ") << i;
      }
      node->removeFromParent();
    }
  }
}

// An atlas has a white pixel in its corner, from which plain colours are drawn.
TEST_F(AtlasTest, TallPicturesLeavePlainColoursAsTheyAre) {
  for (const int height : {2038, 2039, 2046}) {
    const auto sprite = Sprite::create(picture(20, height, 0xFF00FF00));
    scene_->addChild(sprite);
    scene_->addChild(ColorLayer::create({255, 0, 0}));
    frame();
    const SDL_Rect pixel{240, 400, 1, 1};
    uint32_t shown = 0;
    SDL_RenderReadPixels(director().view().renderer(), &pixel, SDL_PIXELFORMAT_RGBA32, &shown, 4);
    EXPECT_EQ(shown, 0xFF0000FF) << height;
    scene_->removeAllChildren();
  }
}

TEST_F(AtlasTest, ScreensOfSmallPicturesAndTextsTakeOneCall) {
  for (uint32_t i = 0; i < 20; ++i) {
    const auto sprite = Sprite::create(picture(40, 40, 0xFF0000FF + i));
    if (i % 2 != 0) sprite->setBlend(Blend::Add);
    scene_->addChild(sprite);
    scene_->addChild(ColorLayer::create({255, 0, 0}, 100, {20, 20}));
    scene_->addChild(Label::create(std::to_string(i)));
  }
  frame();
  EXPECT_EQ(director().renderer().drawCalls(), 1);
}

}  // namespace
