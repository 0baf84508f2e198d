/*
 * Plays a sprite sheet as an endless loop on a child sprite of an otherwise plain node; the kind
 * selects the sheet.
 */
#include "Classes/Extern/MieEffectNode.h"

#include "Classes/Extern/FrameAnimation.h"
#include "engine/Sprite.h"

namespace Halvorn::UIExt {
namespace {

// Returns the name of the sprite sheet, or an empty text for an unknown kind.
std::string sheetName(MieEffectNode::Kind kind) {
  switch (kind) {
    case MieEffectNode::Green:
      return "mie_equip_green";
    case MieEffectNode::Purple:
      return "mie_equip_purple";
    case MieEffectNode::Orange:
      return "mie_equip_orange";
  }
  // A number that was cast to Kind, such as 0, gets here.
  return "";
}

}  // namespace

engine::Ref<MieEffectNode> MieEffectNode::create(Kind kind) {
  constexpr int kFrames = 29;
  constexpr float kSecondsPerFrame = 0.075f;

  auto node = engine::make<MieEffectNode>();
  const std::string name = sheetName(kind);
  if (name.empty()) return node;

  // The sheet's name also begins its pictures' names, as in mie_equip_green_1.png. With all 29
  // pictures, one round takes 29 * 0.075 = 2.175 seconds.
  const auto animation = loadAnimation("texture/picture/" + name, name + "_%d.png", 1, kFrames, kSecondsPerFrame);
  const auto sprite = engine::Sprite::create();
  sprite->run(engine::act::forever(engine::act::animate(animation)));
  node->addChild(sprite);
  return node;
}

}  // namespace Halvorn::UIExt
