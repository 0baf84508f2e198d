#include "Classes/Extern/MieEffectNode.h"

#include "Classes/Extern/FrameAnimation.h"
#include "engine/Sprite.h"

namespace Halvorn::UIExt {

engine::Ref<MieEffectNode> MieEffectNode::create(Kind kind) {
  static const std::map<Kind, std::string> names = {
      {Green, "mie_equip_green"}, {Purple, "mie_equip_purple"}, {Orange, "mie_equip_orange"}};
  auto node = engine::make<MieEffectNode>();
  const auto name = names.find(kind);
  if (name == names.end()) return node;
  const auto sprite = engine::Sprite::create();
  sprite->run(engine::act::forever(
      engine::act::animate(loadAnimation("texture/picture/" + name->second, name->second + "_%d.png", 1, 29, 0.075f))));
  node->addChild(sprite);
  return node;
}

}  // namespace Halvorn::UIExt
