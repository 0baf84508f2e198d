#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// See thingCell.
class CThingCell : public CGameLayer {
 public:
  CThingCell();
  // With a piece that somebody else owns; the player's own is found by itself.
  void Initialize(const Thing& thing, std::function<void()> tapped = {}, const Data::CEquip* piece = nullptr);

 private:
  Thing thing_;
  std::function<void()> tapped_;
  Part<engine::Button> btnInfo{this, "btnInfo"};
  Part<engine::Sprite> picture{this, "picture"}, frame{this, "frame"}, exclusive{this, "exclusive"};
  Part<engine::Label> level{this, "level"}, enhanced{this, "enhanced"}, count{this, "count"};
};

}  // namespace Halvorn
