#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Node.h"

namespace Halvorn::Data {
class CEquip;
}
namespace Halvorn::GameNet {
struct SSCEquip;
}

// Smaller helpers of the screens. Only the gems are shown today; the others wait for the next screen that wants them.
namespace Halvorn::CTools {

// Whether a point of the parent's space is in the sprite's box, as large as the sprite is without its scale.
bool isTouchedSprite(const engine::Ref<engine::Node>& sprite, engine::Point point);

// Shows the gems of a piece in a row on its icon, in place of those that it showed.
void addGemIcon(const engine::Ref<engine::Node>& icon, const Data::CEquip& equip);
void addGemIconForSSCEquip(const engine::Ref<engine::Node>& icon, const GameNet::SSCEquip& equip);

// Fade a node with everything in it; fadeIn begins with nothing, and ends with what was there.
void fadeIn(engine::Node& node, float seconds);
void fadeOut(engine::Node& node, float seconds);

// The first characters, and the rest if there is one.
std::vector<std::string> split(const std::string& text, int characters);

}  // namespace Halvorn::CTools
