#pragma once

#include "Classes/Base/ActionFactory.h"

namespace Halvorn::UIExt {

// One of the numbered effects of the effect table, played where the node stands:
//
//   auto effect = UIExt::EffectNode::create();
//   effect->initializeEffect(12, 1, 0.1f);
//   icon->addChild(effect);
class EffectNode : public engine::Node {
 public:
  static engine::Ref<EffectNode> create() { return engine::make<EffectNode>(); }

  // Plays it so many times; then the node goes.
  void initializeEffect(int effectId, int repeats, float secondsPerFrame, bool flipped = false);
  void initializeRepeatEffect(int effectId, float secondsPerFrame);
  void onExit() override;  // ends it: nobody wants to see the second half later

 private:
  void show(const engine::Ref<engine::Action>& animation, bool flipped);
};

// Lets an animation shine over the middle of a picture, for as long as that is shown. The tag is that of the glow.
void addGlow(engine::Node& picture, const SharedAnimation& animation, int tag);

// Plays an effect once, at a place on the node.
void playEffect(engine::Node& node, int effectId, engine::Point at);

}  // namespace Halvorn::UIExt
