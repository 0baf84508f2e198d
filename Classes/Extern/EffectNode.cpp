#include "Classes/Extern/EffectNode.h"

#include "Classes/Core/Format.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/FrameAnimation.h"
#include "engine/Sprite.h"

namespace Halvorn::UIExt {
namespace {

// Returns the length of an effect in frames, or 0 for an unknown effect.
int frameCount(int effectId) {
  const SEffectBaseData* effect = tables().effectBaseData.GetEffectBase(effectId);
  return effect ? effect->frames : 0;
}

engine::act::ActionRef loadEffect(int effectId, float secondsPerFrame) {
  const std::string name = formatText("sf_%03d", effectId);
  const int lastPicture = frameCount(effectId) - 1;  // the last frame isn't shown
  return engine::act::animate(loadAnimation("texture/tx/" + name, name + "_%03d.png", 1, lastPicture, secondsPerFrame));
}

}  // namespace

void EffectNode::addSprite(const engine::Ref<engine::Action>& animation, bool isFlipped) {
  const auto sprite = engine::Sprite::create();
  sprite->setScale(2.3f);
  sprite->setFlippedX(isFlipped);
  sprite->run(animation);
  addChild(sprite);
}

void EffectNode::initializeEffect(int effectId, int repeats, float secondsPerFrame, bool isFlipped) {
  using namespace engine::act;
  addSprite(repeat(loadEffect(effectId, secondsPerFrame), repeats), isFlipped);

  const float seconds = static_cast<float>(frameCount(effectId) * repeats) * secondsPerFrame;
  run(sequence(delay(seconds), call([](engine::Node& node) { node.removeFromParent(); })));
}

void EffectNode::initializeRepeatEffect(int effectId, float secondsPerFrame) {
  addSprite(engine::act::forever(loadEffect(effectId, secondsPerFrame)));
}

void EffectNode::onExit() {
  Node::onExit();
  removeAllChildren();
}

void playEffect(engine::Node& node, int effectId, engine::Point position) {
  constexpr int kAboveAll = 100;
  constexpr int kRepeats = 1;
  constexpr float kSecondsPerFrame = 0.06f;

  const auto effect = EffectNode::create();
  effect->setPosition(position);
  node.addChild(effect, kAboveAll);
  effect->initializeEffect(effectId, kRepeats, kSecondsPerFrame);
}

void addGlow(engine::Node& picture, const SharedAnimation& animation, int tag) {
  constexpr int kAbovePicture = 21;
  constexpr const char* kTransparentPicture = "texture/picture/touming_001.png";  // shown before the animation begins

  const auto glow = engine::Sprite::create(kTransparentPicture);
  if (!glow) return;

  glow->setPosition(picture.size().width / 2, picture.size().height / 2);
  glow->run(engine::act::forever(animation));
  picture.addChild(glow, kAbovePicture, tag);
}

}  // namespace Halvorn::UIExt
