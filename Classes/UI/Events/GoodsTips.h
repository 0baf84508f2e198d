#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "engine/Label.h"

namespace Halvorn {

// Bubble with the name of a thing. It also describes items, skills and equipment.
class CGoodsTips : public CGameLayer {
 public:
  void Initialize(const Thing& thing);

 private:
  void showEquipment(int32_t equipmentId, const std::string& name);

  Part<engine::Label> mTTFGoodsName{this, "mTTFGoodsName"};
  Part<engine::Label> mTTFOwner{this, "mTTFOwner"};  // character class that fits the piece
  Part<engine::Label> mTTFGoodsDesc{this, "mTTFGoodsDesc"};
};

// Shows a reward in a layout node, as showReward does. As long as a finger is on the icon, a bubble above it describes
// the thing.
void showRewardWithBubble(const engine::Ref<engine::Node>& holder, const Thing& thing);

}  // namespace Halvorn
