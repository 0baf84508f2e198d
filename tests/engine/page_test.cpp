/*
 * Draws generated single-colour pictures through the stage's scene and checks the result in two
 * ways. One test replaces textures at random, then reads back screen pixels to see that each
 * survivor kept its colour. The other counts the renderer's calls for a mixed screen.
 */
#include "engine/Page.h"

#include <SDL.h>

#include <random>

#include "engine/Label.h"
#include "engine/Sprite.h"
#include "tests/support/Stage.h"

using namespace engine;

namespace {

class PageTest : public StageTest {
 protected:
  static Ref<Texture> picture(int width, int height, uint32_t color) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
    SDL_FillRect(surface, nullptr, color);
    return Texture::create(surface);
  }
};

TEST_F(PageTest, KeepsPicturesApartWhileOthersComeAndGo) {
  struct Known {
    Ref<Texture> texture;
    uint32_t color;
  };
  std::mt19937 random(1);
  std::vector<Known> known(300);
  for (uint32_t i = 0; i < 5000; ++i) {
    // The product wraps at 32 bits and the shift leaves 24, so the top byte stays 0xFF: i = 1
    // gives 0xFF9E3779.
    const uint32_t color = 0xFF000000 | (i * 2654435761u >> 8);
    const int width = 1 + static_cast<int>(random() % 200), height = 1 + static_cast<int>(random() % 120);
    // Overwriting a slot drops its reference to the earlier texture, so creation and release
    // interleave.
    known[random() % known.size()] = {picture(width, height, color), color};
  }
  // Each fills the screen in turn: enlarged so, its edges would show what lies beside it.
  const auto sprite = Sprite::create();
  sprite->setPosition(240, 400);
  scene_->addChild(sprite);
  for (const Known& one : known) {
    // The random choice may have missed this slot.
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

TEST_F(PageTest, ScreensOfSmallPicturesAndTextsTakeOneCall) {
  for (uint32_t i = 0; i < 20; ++i) {
    const auto sprite = Sprite::create(picture(40, 40, 0xFF0000FF + i));
    // Blend modes alternate between neighbours, yet all 60 nodes must share one call.
    if (i % 2 != 0) sprite->setBlend(Blend::Add);
    scene_->addChild(sprite);
    scene_->addChild(ColorLayer::create({255, 0, 0}, 100, {20, 20}));
    scene_->addChild(Label::create(std::to_string(i)));
  }
  frame();
  EXPECT_EQ(director().renderer().calls(), 1);
}

}  // namespace
