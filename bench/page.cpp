// A busy page of the game, updated and drawn, against handing the same triangles to SDL in one call. Also how the time
// grows with the number of nodes.
#include <cstdio>

#include "bench/Floor.h"
#include "engine/Actions.h"
#include "engine/Button.h"
#include "engine/Device.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

using namespace engine;

namespace {

Ref<Texture> icon(uint8_t shade) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 48, 48, 32, SDL_PIXELFORMAT_RGBA32);
  SDL_FillRect(surface, nullptr, SDL_MapRGBA(surface->format, shade, 120, 200, 255));
  return Texture::create(surface);
}

// Sprites in motion from 20 pictures, lying in rows as in a bag or a list; labels; buttons.
Ref<Node> makePage(int sprites, int labels, int buttons) {
  std::vector<Ref<Texture>> icons;
  for (int i = 0; i < 20; ++i) {
    icons.push_back(icon(static_cast<uint8_t>(i * 12)));
  }
  const auto place = [](Node& parent, const Ref<Node>& node) {
    node->setPosition(randomFloat() * 480, randomFloat() * 800);
    parent.addChild(node);
  };
  Ref<Node> page = Layer::create(), row;
  for (int i = 0; i < sprites; ++i) {
    if (i % 10 == 0) place(*page, row = Node::create());
    const auto sprite = Sprite::create(icons[static_cast<size_t>(i / 10) % icons.size()]);
    sprite->setScale(0.5f);
    sprite->setPosition(static_cast<float>(i % 10) * 26, 0);
    sprite->run(act::forever(act::sequence(act::moveBy(0.5f, {0, 20}), act::moveBy(0.5f, {0, -20}))));
    row->addChild(sprite);
  }
  for (int i = 0; i < labels; ++i) {
    place(*page, Label::create("等级 " + std::to_string(i), "Helvetica", 16));
  }
  for (int i = 0; i < buttons; ++i) {
    const auto button = Button::create("确定");
    button->setBackground(NineSlice::create(make<SpriteFrame>(icons[0])));
    button->setPreferredSize({120, 40});
    place(*page, button);
  }
  return page;
}

Result measure(const Ref<Node>& page) {
  director().runScene(page);
  return measureStage();
}

}  // namespace

int main() {
  if (!director().view().open({.headless = true})) return 1;
  const Result page = measure(makePage(2000, 200, 20));
  const bool isFast = keepsTo(1.5, "A page of 2,000 sprites, 200 labels and 20 buttons", page.engine, page.floor);
  for (const int nodes : {1000, 2000, 4000, 8000, 16000}) {
    const Result result = measure(makePage(nodes, 0, 0));
    std::printf("%5d sprites: %.2f ms, %.2f us each\n", nodes, result.engine, result.engine * 1000 / nodes);
  }
  director().reset();
  return isFast ? 0 : 1;
}
