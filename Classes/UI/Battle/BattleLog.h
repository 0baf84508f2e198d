#pragma once

#include <string>
#include <vector>

#include "engine/Label.h"
#include "engine/Node.h"

namespace Halvorn {

namespace colours {
constexpr engine::Color white{255, 255, 255}, orange{255, 127, 0}, magenta{255, 0, 255}, cyan{0, 255, 255};
constexpr engine::Color yellow{255, 255, 0}, red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255};
constexpr engine::Color experience{255, 95, 64}, silver{154, 75, 255};
}  // namespace colours

struct ColouredText {
  std::string text;
  engine::Color color = colours::white;
};
using LogLine = std::vector<ColouredText>;

// On dark ground, in as many rows as the width asks for.
engine::Ref<engine::Node> writeLine(const LogLine& line, float width);

// The battle in words: the newest line at the bottom pushes the others up until they leave the space.
class BattleLog : public engine::Node {
 public:
  explicit BattleLog(engine::Size space);

  void add(const LogLine& line);
  void replaceLast(const LogLine& line);

 private:
  void layOut();

  std::vector<engine::Ref<engine::Node>> lines_;  // the oldest first
};

}  // namespace Halvorn
