#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// See thingCell.
class CThingCell : public CGameLayer {
 public:
  CThingCell();
  void Initialize(const Thing& thing, std::function<void()> tapped = {});
  void showPiece(const Data::CEquip& piece);  // what its owner has made of it

 private:
  Thing thing_;
  std::function<void()> tapped_;
  Part<engine::Sprite> picture{this, "picture"}, frame{this, "frame"}, exclusive{this, "exclusive"};
  Part<engine::Label> level{this, "level"}, enhanced{this, "enhanced"}, count{this, "count"};
};

}  // namespace Halvorn
