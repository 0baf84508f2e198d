#pragma once

#include <functional>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// Returns whether a hero has taken this place of an escort. A free place has neither a player nor a picture of a hero.
bool isPlaceTaken(const GameNet::_SConvoyMember& member);

// One of the five places for heroes in an escort, as a part of other screens. It shows the head of the hero who has
// taken the place, and the name and the level of his player.
class CGHTeamPlace : public CGameLayer {
 public:
  CGHTeamPlace();

  // Shows the hero who has taken the place, or `freeText` if the place is free.
  void show(const GameNet::_SConvoyMember& member, const std::string& freeText = "");

  // Sets the function that is called after a tap on the place.
  void onTap(std::function<void()> onTapped) { onTapped_ = std::move(onTapped); }

 private:
  Part<engine::Node> head{this, "head"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> status{this, "status"};
  std::function<void()> onTapped_;
};

}  // namespace Halvorn
