#pragma once

#include "Classes/Base/ActionFactory.h"

namespace Halvorn::UIExt {

// A node that plays an effect, which is a short frame animation. The effect's id is that of a row in the effect table:
//
//   auto effect = UIExt::EffectNode::create();
//   effect->initializeEffect(12, 1, 0.1f);
//   icon->addChild(effect);
class EffectNode : public engine::Node {
 public:
  static engine::Ref<EffectNode> create() { return engine::make<EffectNode>(); }

  // Plays the effect `repeats` times. Then the node removes itself from its parent.
  void initializeEffect(int effectId, int repeats, float secondsPerFrame, bool isFlipped = false);
  // Plays the effect forever.
  void initializeRepeatEffect(int effectId, float secondsPerFrame);

  // Ends the effect, so that its rest doesn't play when the screen is shown again.
  void onExit() override;

 private:
  void addSprite(const engine::Ref<engine::Action>& animation, bool isFlipped);
};

// Plays an effect once, at a position on the node.
void playEffect(engine::Node& node, int effectId, engine::Point position);

// Adds an endless animation over the centre of a picture. `tag` becomes the tag of the new child, so that the caller
// can remove it.
void addGlow(engine::Node& picture, const SharedAnimation& animation, int tag);

}  // namespace Halvorn::UIExt
