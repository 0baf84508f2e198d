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

// Smaller helpers of the screens.
namespace Halvorn::CTools {

// Whether a point of the parent's space is in the sprite's box, as large as the sprite is without its scale.
bool isTouchedSprite(const engine::Ref<engine::Node>& sprite, engine::Point point);

// Shows the gems of a piece in a row on its icon, in place of those that it showed.
void addGemIcon(const engine::Ref<engine::Node>& icon, const Data::CEquip& equip);
void addGemIconForSSCEquip(const engine::Ref<engine::Node>& icon, const GameNet::SSCEquip& equip);

// Fade everything that can be seen below the node; fadeIn begins with nothing.
void fadeIn(const engine::Ref<engine::Node>& node, float seconds);
void fadeOut(const engine::Ref<engine::Node>& node, float seconds);

// Whether the same hero stands twice among the first four of the lineup.
bool checkHasSamePet();
// The heroes that can gather herbs, by id; 1000 for each that the player cannot have yet.
std::vector<uint16_t> GetCaiyaoHeroVec();

// Without spaces at either end, and without line ends at the end.
std::string_view Trim(std::string_view text);
// The first characters, and the rest if there is one.
std::vector<std::string> split(const std::string& text, int characters);

// What a server's error code means.
std::string getErrorTips(int32_t code);

}  // namespace Halvorn::CTools
