#pragma once

#include <string>
#include <vector>

#include "engine/Label.h"
#include "engine/Node.h"

namespace Halvorn {

// Colours of the battle log, made for its dark background.
namespace colours {
constexpr engine::Color white{255, 255, 255};
constexpr engine::Color orange{255, 127, 0};
constexpr engine::Color magenta{255, 0, 255};
constexpr engine::Color cyan{0, 255, 255};
constexpr engine::Color yellow{255, 255, 0};
constexpr engine::Color red{255, 0, 0};
constexpr engine::Color green{0, 255, 0};
constexpr engine::Color blue{0, 0, 255};
constexpr engine::Color experience{255, 95, 64};
constexpr engine::Color silver{154, 75, 255};
}  // namespace colours

struct ColouredText {
  std::string text;
  engine::Color color = colours::white;
};

// A line of the battle log. It consists of texts in different colours.
using LogLine = std::vector<ColouredText>;

// Creates a node that shows a line of the battle log. A line that is wider than `width` continues in further rows.
engine::Ref<engine::Node> createLogLine(const LogLine& line, float width);

// The battle log, which describes the battles in sentences. New lines are added at the bottom, and push the older lines
// up until these leave the log at the top.
class BattleLog : public engine::Node {
 public:
  explicit BattleLog(engine::Size size);

  void add(const LogLine& line);
  // Replaces the newest line. Adds the line if the log is empty.
  void replaceLast(const LogLine& line);

 private:
  void stackLines();

  std::vector<engine::Ref<engine::Node>> lines_;  // oldest first
};

}  // namespace Halvorn
