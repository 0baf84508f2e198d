// Draws the frames of animations side by side into a picture, for people who draw animations:
//   figure_strips OUT.png WIDTHxHEIGHT+GROUND SCALE FIGURE [ANIMATION...]
//
// Each frame is WIDTH x HEIGHT points large, and the figure stands GROUND points above its lower edge. For a fighter,
// 160x190+18 fits. FIGURE is the path of the figure in content/, without .json. Without names of animations, draws the
// usual ones.
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"

using namespace engine;

int main(int count, char** arguments) {
  Size cell;
  float ground = 0;
  if (count < 5 || std::sscanf(arguments[2], "%fx%f+%f", &cell.width, &cell.height, &ground) != 3) {
    std::fprintf(stderr, "figure_strips OUT.png WIDTHxHEIGHT+GROUND SCALE FIGURE [ANIMATION...]\n");
    return 2;
  }
  files::setRoots({HALVORN_SOURCE_DIR "/content"});
  const float scale = std::strtof(arguments[3], nullptr);
  const std::string figure = arguments[4];
  std::vector<std::string> animations(arguments + 5, arguments + count);
  if (animations.empty()) animations = {"stand", "attack", "skill", "hurt", "death", "jumping"};

  constexpr int kFrames = 10;  // of each animation
  cell = {cell.width * scale, cell.height * scale};
  const Size stage{cell.width * kFrames, cell.height * static_cast<float>(animations.size())};
  if (!director().view().open({.design = stage,
                               .width = static_cast<int>(stage.width),
                               .height = static_cast<int>(stage.height),
                               .headless = true})) {
    return 1;
  }

  auto scene = make<Node>();
  scene->addChild(ColorLayer::create({160, 132, 104}, 255, stage));
  director().runScene(scene);
  for (size_t row = 0; row < animations.size(); ++row) {
    for (int i = 0; i < kFrames; ++i) {
      const auto skeleton = Skeleton::create(figure + ".json", figure + ".atlas", scale);
      if (!skeleton) return 1;
      skeleton->play(animations[row]);
      // The last frame is a little before the end, because many animations end as they begin.
      skeleton->update(skeleton->duration(animations[row]) * static_cast<float>(i) / kFrames);
      skeleton->setFrozen(true);
      skeleton->setPosition({cell.width * (static_cast<float>(i) + 0.5f),
                             cell.height * static_cast<float>(animations.size() - 1 - row) + ground * scale});
      scene->addChild(skeleton);
    }
  }
  director().step(1.0f / 60);
  return director().saveScreenshot(arguments[1]) ? 0 : 1;
}
