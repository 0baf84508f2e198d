#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The icon of a thing. Things.h describes the icon, and has the functions with which screens create it.
class CThingCell : public CGameLayer {
 public:
  CThingCell();

  // Shows a thing. A tap calls `onTapped`, or opens the thing's information if there is no such function.
  //
  // `piece` is needed only for equipment that another player wears. The player's own piece is found by the uid in
  // `thing`.
  void Initialize(const Thing& thing, std::function<void()> onTapped = {}, const Data::CEquip* piece = nullptr);

 private:
  void onInfoClicked();
  void showOwnedPiece(const Data::CEquip& piece);

  Thing thing_;
  std::function<void()> onTapped_;

  Part<engine::Button> btnInfo{this, "btnInfo"};
  Part<engine::Sprite> picture{this, "picture"};
  Part<engine::Sprite> frame{this, "frame"};
  Part<engine::Sprite> exclusive{this, "exclusive"};
  Part<engine::Label> level{this, "level"};
  Part<engine::Label> enhanced{this, "enhanced"};
  Part<engine::Label> count{this, "count"};
};

}  // namespace Halvorn
