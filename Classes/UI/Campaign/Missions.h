#pragma once

#include <string>

#include "engine/Sprite.h"

namespace Halvorn {

// Shows the head of the one whom a mission is about. Without such a mission the sprite stays as it is.
void showEnemy(engine::Sprite& sprite, int mission);
// The same one from head to foot, standing on a node of the layout. It goes on moving as long as it is the same.
void showFigure(const engine::Ref<engine::Node>& holder, int mission);
std::string missionName(int mission);
std::string missionDescription(int mission);
// Whom its picture shows; "" where the mission is named after him.
std::string enemyName(int mission);

// Of a noble house, from 1 to 5.
const char* difficultyName(int difficulty);

// Whether the bag has room for what a sweep finds: a tip says when not, since equipment would be sold.
bool requireRoomForDrops();
// The same where so many victories over a mission bring more than a piece or two: what he has to know when the bag has
// fewer places than that; "" otherwise.
std::string lackOfRoom(int mission, int victories);

}  // namespace Halvorn
