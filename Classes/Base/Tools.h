#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Node.h"
#include "vmlib/Util.h"

namespace Halvorn::Data {
class CEquip;
}
namespace Halvorn::GameNet {
struct SSCEquip;
}

// Smaller helpers of the screens.
namespace Halvorn::CTools {

// Shows the gems of a piece in a row on its icon, in place of those that it showed.
void addGemIcon(const engine::Ref<engine::Node>& icon, const Data::CEquip& equip);

// Fade a node with everything in it; fadeIn begins with nothing, and ends with what was there.
void fadeIn(engine::Node& node, float seconds);
void fadeOut(engine::Node& node, float seconds);

// Without spaces at the beginning, without spaces and line ends at the end, or both.
inline std::string_view lTrim(std::string_view text) {
  return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}
inline std::string_view rTrim(std::string_view text) { return text.substr(0, text.find_last_not_of(" \r\n") + 1); }
inline std::string_view Trim(std::string_view text) { return rTrim(lTrim(text)); }

int checkHasSamePet();  // 1 when one hero stands in two of the first four places

// --- Nobody calls these yet

// Whether a point of the parent's space is in the sprite's box, as large as the sprite is without its scale.
bool isTouchedSprite(const engine::Ref<engine::Node>& sprite, engine::Point point);
void addGemIconForSSCEquip(const engine::Ref<engine::Node>& icon, const GameNet::SSCEquip& equip);
// The first characters, and the rest if there is one.
std::vector<std::string> split(const std::string& text, int characters);
using VM::Util::distance;
using VM::Util::splitString;

}  // namespace Halvorn::CTools
