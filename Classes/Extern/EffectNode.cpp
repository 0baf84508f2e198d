#include "Classes/Extern/EffectNode.h"

#include "Classes/Core/Format.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/FrameAnimation.h"
#include "engine/Sprite.h"

namespace Halvorn::UIExt {
namespace {

// Returns the number of frames in the effect's table row, or 0 for an unknown effect. This number is higher by 1 than
// the number of the effect's pictures.
int frameCount(int effectId) {
  const SEffectBaseData* effect = tables().effectBaseData.GetEffectBase(effectId);
  return effect ? effect->frames : 0;
}

engine::act::ActionRef loadEffect(int effectId, float secondsPerFrame) {
  const std::string name = formatText("sf_%03d", effectId);
  const int pictureCount = frameCount(effectId) - 1;
  return engine::act::animate(
      loadAnimation("texture/tx/" + name, name + "_%03d.png", 1, pictureCount, secondsPerFrame));
}

}  // namespace

void EffectNode::addSprite(const engine::Ref<engine::Action>& animation, bool isFlipped) {
  constexpr float kScale = 2.3f;
  const auto sprite = engine::Sprite::create();
  sprite->setScale(kScale);
  sprite->setFlippedX(isFlipped);
  sprite->run(animation);
  addChild(sprite);
}

void EffectNode::initializeEffect(int effectId, int playCount, float secondsPerFrame, bool isFlipped) {
  using namespace engine::act;
  addSprite(repeat(loadEffect(effectId, secondsPerFrame), playCount), isFlipped);

  // Remove the node after the animation. frameCount is higher than the number of pictures, so this is a little later
  // than the last picture.
  const float seconds = static_cast<float>(frameCount(effectId) * playCount) * secondsPerFrame;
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
  constexpr int kPlayCount = 1;
  constexpr float kSecondsPerFrame = 0.06f;

  const auto effect = EffectNode::create();
  effect->setPosition(position);
  node.addChild(effect, kAboveAll);
  effect->initializeEffect(effectId, kPlayCount, kSecondsPerFrame);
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
