#pragma once

#include <string>

#include "engine/Sprite.h"

// Names and pictures of missions, which are single battles against monsters. The *main monster* of a mission is the one
// in the mission's picture.
namespace Halvorn {

// These functions return an empty text for an unknown mission.
std::string missionName(int missionId);
std::string missionDescription(int missionId);

// Returns the name of the main monster. Returns an empty text if the mission is named after the monster, so that a
// screen with both names doesn't repeat it.
std::string mainMonsterName(int missionId);

// Shows the head of the main monster. For an unknown mission, the sprite doesn't change.
void showMainMonsterHead(engine::Sprite& sprite, int missionId);

// Shows the animated figure of the main monster on a layout node, in place of the previous figure. If the node shows
// this monster already, its animation continues. For an unknown mission, the node doesn't change.
void showMainMonsterFigure(const engine::Ref<engine::Node>& holder, int missionId);

}  // namespace Halvorn
