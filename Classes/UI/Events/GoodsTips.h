#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "engine/Label.h"

namespace Halvorn {

// What a thing is, in a bubble.
class CGoodsTips : public CGameLayer {
 public:
  void Initialize(const Thing& thing);

 private:
  Part<engine::Label> mTTFGoodsName{this, "mTTFGoodsName"};
  Part<engine::Label> mTTFOwner{this, "mTTFOwner"};
  Part<engine::Label> mTTFGoodsDesc{this, "mTTFGoodsDesc"};
};

// Shows a reward that explains itself for as long as a finger rests on it.
void showExplained(const engine::Ref<engine::Node>& holder, const Thing& thing);

}  // namespace Halvorn
