#include "Classes/UI/Hub/Markers.h"

#include "Classes/Base/ActionFactory.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

struct Look {
  const char* name;
  int tag, z;
  const char* picture;
  SharedAnimation ActionFactory::* animation;
  float scale;
  engine::Point place;  // as a fraction of the button
};

constexpr const char* kEmpty = "texture/picture/touming_001.png";
constexpr const char* kRedPoint = "texture/picture/pic_red_point.png";
constexpr const char* kNew = "texture/picture/pic_tubiao_044.png";

// By Marker.
const Look kLooks[] = {{"glow", 2001, 2, kEmpty, &ActionFactory::markerGlow, 0.9f, {0.5f, 0.5f}},
                       {"shine", 100, 11, kEmpty, &ActionFactory::secondDivineGlow, 0.7f, {0.5f, 0.5f}},
                       {"redPoint", 101, 10, kRedPoint, nullptr, 1, {0.9f, 0.9f}},
                       {"new", 1000, 1, kNew, nullptr, 1, {0.78f, 0.12f}}};

const Look& look(Marker marker) { return kLooks[static_cast<size_t>(marker)]; }

}  // namespace

bool hasMarker(const engine::Node& button, Marker marker) { return button.childByTag(look(marker).tag); }

void setMarker(const engine::Ref<engine::Node>& button, Marker marker, bool shown) {
  if (!button || hasMarker(*button, marker) == shown) return;
  const Look& wanted = look(marker);
  if (!shown) return button->removeChildByTag(wanted.tag);
  const auto sprite = engine::Sprite::create(wanted.picture);
  if (!sprite) return;
  sprite->setName(wanted.name);
  sprite->setPosition(wanted.place.x * button->size().width, wanted.place.y * button->size().height);
  if (wanted.animation) sprite->run(engine::act::forever(ActionFactory::Instance->*wanted.animation));
  sprite->setScale(wanted.scale);
  button->addChild(sprite, wanted.z, wanted.tag);
}

}  // namespace Halvorn
