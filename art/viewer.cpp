// Draws animations as strips of frames, to look at them while they are being made:
//   figure_strips OUT.png WIDTHxHEIGHT+GROUND SCALE FIGURE [ANIMATION...]
// Every frame gets WIDTH x HEIGHT points, and the figure stands GROUND above their lower edge: 160x190+18 suits a
// fighter. FIGURE is a path under content/ without its ending; without names the usual animations are shown.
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
  std::vector<std::string> names(arguments + 5, arguments + count);
  if (names.empty()) names = {"stand", "attack", "skill", "hurt", "death", "jumping"};

  constexpr int kFrames = 10;
  cell = {cell.width * scale, cell.height * scale};
  const Size stage{cell.width * kFrames, cell.height * static_cast<float>(names.size())};
  if (!director().view().open({.design = stage,
                               .width = static_cast<int>(stage.width),
                               .height = static_cast<int>(stage.height),
                               .headless = true})) {
    return 1;
  }
  auto scene = make<Node>();
  scene->addChild(ColorLayer::create({160, 132, 104}, 255, stage));
  director().runScene(scene);
  for (size_t row = 0; row < names.size(); ++row) {
    for (int i = 0; i < kFrames; ++i) {
      const auto shown = Skeleton::create(figure + ".json", figure + ".atlas", scale);
      if (!shown) return 1;
      shown->play(names[row]);
      // Just short of the end, where a motion that comes back would only show its first frame again.
      shown->update(shown->duration(names[row]) * static_cast<float>(i) / kFrames);
      shown->setFrozen(true);
      shown->setPosition({cell.width * (static_cast<float>(i) + 0.5f),
                          cell.height * static_cast<float>(names.size() - 1 - row) + ground * scale});
      scene->addChild(shown);
    }
  }
  director().step(1.0f / 60);
  return director().savePicture(arguments[1]) ? 0 : 1;
}
