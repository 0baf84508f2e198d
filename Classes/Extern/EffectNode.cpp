#include "Classes/Extern/EffectNode.h"

#include "Classes/Core/Format.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/FrameAnimation.h"
#include "engine/Sprite.h"

namespace Halvorn::UIExt {
namespace {

int frameCount(int effectId) {
  const SEffectBaseData* effect = tables().effectBaseData.GetEffectBase(effectId);
  return effect ? effect->frames : 0;
}

engine::act::ActionRef animation(int effectId, int frames, float secondsPerFrame) {
  const std::string name = formatText("sf_%03d", effectId);
  // The last picture of each sheet is not for showing.
  return engine::act::animate(loadAnimation("texture/tx/" + name, name + "_%03d.png", 1, frames - 1, secondsPerFrame));
}

}  // namespace

void EffectNode::show(const engine::Ref<engine::Action>& animation, bool flipped) {
  const auto sprite = engine::Sprite::create();
  sprite->setScale(2.3f);
  sprite->setFlippedX(flipped);
  sprite->run(animation);
  addChild(sprite);
}

void EffectNode::initializeEffect(int effectId, int repeats, float secondsPerFrame, bool flipped) {
  using namespace engine::act;
  const int frames = frameCount(effectId);
  show(repeat(animation(effectId, frames, secondsPerFrame), repeats), flipped);
  run(sequence(delay(static_cast<float>(frames * repeats) * secondsPerFrame),
               call([](engine::Node& node) { node.removeFromParent(); })));
}

void EffectNode::initializeRepeatEffect(int effectId, float secondsPerFrame) {
  show(engine::act::forever(animation(effectId, frameCount(effectId), secondsPerFrame)), false);
}

void EffectNode::onExit() {
  Node::onExit();
  removeAllChildren();
}

void addGlow(engine::Node& picture, const SharedAnimation& animation, int tag) {
  constexpr int kAbovePicture = 21;
  const auto glow = engine::Sprite::create("texture/picture/touming_001.png");
  if (!glow) return;
  glow->setPosition(picture.size().width / 2, picture.size().height / 2);
  glow->run(engine::act::forever(animation));
  picture.addChild(glow, kAbovePicture, tag);
}

void playEffect(engine::Node& node, int effectId, engine::Point at) {
  constexpr int kAboveAll = 100;
  const auto effect = EffectNode::create();
  effect->setPosition(at);
  node.addChild(effect, kAboveAll);
  effect->initializeEffect(effectId, 1, 0.06f);
}

}  // namespace Halvorn::UIExt
