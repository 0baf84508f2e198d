#pragma once

#include "Classes/Base/ActionFactory.h"

namespace Halvorn::UIExt {

// A node that plays an effect: a short frame animation from the folder texture/tx. The table `effectBaseData` lists the
// effects by their ids. Screens usually call playEffect, which creates such a node.
class EffectNode : public engine::Node {
 public:
  static engine::Ref<EffectNode> create() { return engine::make<EffectNode>(); }

  // Plays the effect `playCount` times. Afterwards, the node removes itself from its parent.
  void initializeEffect(int effectId, int playCount, float secondsPerFrame, bool isFlipped = false);
  // Plays the effect forever.
  void initializeRepeatEffect(int effectId, float secondsPerFrame);

  // Removes the effect's picture. Otherwise, an interrupted effect would go on when the screen is shown again.
  void onExit() override;

 private:
  void addSprite(const engine::Ref<engine::Action>& animation, bool isFlipped = false);
};

// Plays an effect once, above everything else on the node:
//
//   UIExt::playEffect(*this, kLevelUpEffect, {240, 440});
void playEffect(engine::Node& node, int effectId, engine::Point position);

// Shows an endless glow over the centre of a picture. `animation` is one of the glows in ActionFactory. The caller can
// remove the glow by its `tag`.
void addGlow(engine::Node& picture, const SharedAnimation& animation, int tag);

}  // namespace Halvorn::UIExt
