// Measures frames of a busy page that only uses the engine. Also prints how the time grows with the number of nodes.
#include <cstdio>

#include "bench/FrameTime.h"
#include "engine/Actions.h"
#include "engine/Button.h"
#include "engine/Device.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

using namespace engine;

namespace {

Ref<Texture> makeIcon(uint8_t red) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 48, 48, 32, SDL_PIXELFORMAT_RGBA32);
  SDL_FillRect(surface, nullptr, SDL_MapRGBA(surface->format, red, 120, 200, 255));
  return Texture::create(surface);
}

void addAtRandomPosition(Node& parent, const Ref<Node>& node) {
  node->setPosition(randomFloat() * 480, randomFloat() * 800);
  parent.addChild(node);
}

// Returns a page with moving sprites, labels and buttons. Each row of ten sprites has the same icon, as in a bag or a
// list.
Ref<Node> makePage(int spriteCount, int labelCount, int buttonCount) {
  constexpr int kSpritesPerRow = 10, kIcons = 20;
  std::vector<Ref<Texture>> icons;
  for (int i = 0; i < kIcons; ++i) {
    // The highest value is 19 * 12 = 228, so the cast to uint8_t below loses nothing.
    const int red = i * 12;
    icons.push_back(makeIcon(static_cast<uint8_t>(red)));
  }

  Ref<Node> page = Layer::create();
  Ref<Node> row;
  for (int i = 0; i < spriteCount; ++i) {
    const int column = i % kSpritesPerRow;
    // Sprites 0 to 9 share the first row node, and sprite 10 starts the next one. Only the row
    // gets a random position, and its sprites are placed relative to it.
    if (column == 0) {
      row = Node::create();
      addAtRandomPosition(*page, row);
    }
    const int rowIndex = i / kSpritesPerRow;
    // The icons repeat after 20 rows: sprite 200 is in row 20 and gets icon 0 again.
    const auto sprite = Sprite::create(icons[static_cast<size_t>(rowIndex % kIcons)]);
    sprite->setScale(0.5f);
    sprite->setPosition(static_cast<float>(column) * 26, 0);
    // The two moves cancel out, so a sprite is back at its start after each second and doesn't
    // drift, however long the measurement runs.
    sprite->run(act::forever(act::sequence(act::moveBy(0.5f, {0, 20}), act::moveBy(0.5f, {0, -20}))));
    row->addChild(sprite);
  }

  for (int i = 0; i < labelCount; ++i) {
    // The number gives each label a different text.
    addAtRandomPosition(*page, Label::create("等级 " + std::to_string(i), "Helvetica", 16));
  }

  for (int i = 0; i < buttonCount; ++i) {
    const auto button = Button::create("确定");
    button->setBackground(NineSlice::create(make<SpriteFrame>(icons[0])));
    button->setSize({120, 40});
    addAtRandomPosition(*page, button);
  }
  return page;
}

FrameTime measure(const Ref<Node>& page) {
  // The page must be the running scene before the frames are measured.
  director().runScene(page);
  return measureFrames();
}

}  // namespace

int main() {
  if (!director().view().open({.headless = true})) return 1;
  const FrameTime pageTime = measure(makePage(2000, 200, 20));
  const bool isFastEnough =
      checkRatio(1.5, "A page of 2,000 sprites, 200 labels and 20 buttons", pageTime.engine, pageTime.baseline);

  // These pages contain only sprites and their rows. If the time grows in proportion to the
  // sprites, the last column stays constant: 2 ms for 1000 sprites are 2 us each. The results are
  // only printed and don't affect the exit code.
  for (const int spriteCount : {1000, 2000, 4000, 8000, 16000}) {
    const double milliseconds = measure(makePage(spriteCount, 0, 0)).engine;
    std::printf("%5d sprites: %.2f ms, %.2f us each\n", spriteCount, milliseconds, milliseconds * 1000 / spriteCount);
  }
  director().reset();
  return isFastEnough ? 0 : 1;
}
