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

// Shows the gems of a piece of equipment in a row on its icon, in place of the gems that the icon shows already.
void addGemIcon(const engine::Ref<engine::Node>& icon, const Data::CEquip& equip);

// Makes a node and all nodes in it invisible. Then fades them in to the opacity that they had.
void fadeIn(engine::Node& node, float seconds);

// Removes spaces at the beginning of a text (lTrim), spaces and line breaks at its end (rTrim), or both.
inline std::string_view lTrim(std::string_view text) {
  return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}
inline std::string_view rTrim(std::string_view text) { return text.substr(0, text.find_last_not_of(" \r\n") + 1); }
inline std::string_view Trim(std::string_view text) { return rTrim(lTrim(text)); }

// Returns the whole number at the beginning of a text, or 0 if there is none.
int toNumber(std::string_view text);

// Returns 1 if the same hero is in two of the first four slots of the lineup, and 0 otherwise.
int checkHasSamePet();

// --- Nobody calls these yet

// Fades out a node and all nodes in it.
void fadeOut(engine::Node& node, float seconds);

// Returns whether a point in the parent's coordinates is in the sprite's box. Ignores the sprite's scale.
bool isTouchedSprite(const engine::Ref<engine::Node>& sprite, engine::Point point);

// The same as addGemIcon, for a piece in the format of the server's messages.
void addGemIconForSSCEquip(const engine::Ref<engine::Node>& icon, const GameNet::SSCEquip& equip);

// Splits a text in two after a number of characters. If the text isn't longer than that, returns only this text.
std::vector<std::string> split(const std::string& text, int characters);

using VM::Util::distance;
using VM::Util::splitString;

}  // namespace Halvorn::CTools
