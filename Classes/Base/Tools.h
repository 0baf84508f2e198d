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

// Small functions that several screens use.
namespace Halvorn::CTools {

// Shows the gems of a piece of equipment in a row on its icon. Removes the gems that the icon showed before.
void addGemIcon(const engine::Ref<engine::Node>& icon, const Data::CEquip& equip);

// Fades a node with all nodes in it: from invisible to their current opacity, or from there to invisible.
void fadeIn(engine::Node& node, float seconds);
void fadeOut(engine::Node& node, float seconds);

// Removes spaces at the beginning (lTrim), spaces and line breaks at the end (rTrim), or both.
inline std::string_view lTrim(std::string_view text) {
  return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}
inline std::string_view rTrim(std::string_view text) { return text.substr(0, text.find_last_not_of(" \r\n") + 1); }
inline std::string_view Trim(std::string_view text) { return rTrim(lTrim(text)); }

// Returns 1 if two of the first four heroes in the lineup are the same hero, and 0 otherwise.
int checkHasSamePet();

// --- Nobody calls these yet

// Returns whether a point in the parent's coordinates is in the sprite's box. Ignores the sprite's scale.
bool isTouchedSprite(const engine::Ref<engine::Node>& sprite, engine::Point point);

// Does the same as addGemIcon.
void addGemIconForSSCEquip(const engine::Ref<engine::Node>& icon, const GameNet::SSCEquip& equip);

// Splits a text after the given number of characters. A text that isn't longer stays whole.
std::vector<std::string> split(const std::string& text, int characters);

using VM::Util::distance;
using VM::Util::splitString;

}  // namespace Halvorn::CTools
