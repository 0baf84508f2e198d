/*
 * Shows and removes the small signs on buttons. A fixed table gives the look of each marker, and a
 * marker is shown exactly when the button has a child with that look's tag. No other record is
 * kept, so hasMarker searches the children, and setMarker first asks hasMarker and then changes
 * only what differs.
 */
#include "Classes/UI/Hub/Markers.h"

#include "Classes/Base/ActionFactory.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

// Sprite that shows a marker.
struct MarkerLook {
  const char* name;
  int tag;  // identifies the sprite within the button
  // The hub's captions have z 3, so Glow and New are drawn below them, and RedPoint and Shine
  // above them.
  int z;
  const char* picture;
  SharedAnimation ActionFactory::* animation;  // null for a still picture
  float scale;
  engine::Point relativePosition;  // from 0 to 1 within the button
};

// Picture of an animated sprite until its animation shows the first frame.
constexpr const char* kTransparent = "texture/picture/touming_001.png";

// Looks of the markers, in the order of the enum Marker.
const MarkerLook kLooks[] = {{.name = "glow",
                              .tag = 2001,
                              .z = 2,
                              .picture = kTransparent,
                              .animation = &ActionFactory::markerGlow,
                              .scale = 0.9f,
                              .relativePosition = {0.5f, 0.5f}},
                             {.name = "shine",
                              .tag = 100,
                              .z = 11,
                              .picture = kTransparent,
                              .animation = &ActionFactory::secondDivineGlow,
                              .scale = 0.7f,
                              .relativePosition = {0.5f, 0.5f}},
                             {.name = "redPoint",
                              .tag = 101,
                              .z = 10,
                              .picture = "texture/picture/pic_red_point.png",
                              .animation = nullptr,
                              .scale = 1,
                              .relativePosition = {0.9f, 0.9f}},
                             {.name = "new",
                              .tag = 1000,
                              .z = 1,
                              .picture = "texture/picture/pic_tubiao_044.png",
                              .animation = nullptr,
                              .scale = 1,
                              .relativePosition = {0.78f, 0.12f}}};

// The enum value is the index, so a new marker needs its row at the same place in kLooks.
const MarkerLook& lookOf(Marker marker) { return kLooks[static_cast<size_t>(marker)]; }

}  // namespace

bool hasMarker(const engine::Node& button, Marker marker) { return button.childByTag(lookOf(marker).tag) != nullptr; }

void setMarker(const engine::Ref<engine::Node>& button, Marker marker, bool isShown) {
  // Callers may repeat the same state on each update: a marker that is already shown stays as it
  // is, and its animation doesn't start again.
  if (!button || hasMarker(*button, marker) == isShown) return;

  const MarkerLook& look = lookOf(marker);
  if (!isShown) return button->removeChildByTag(look.tag);

  const auto sprite = engine::Sprite::create(look.picture);
  // Without a sprite, no child gets the tag, so the next call tries again.
  if (!sprite) return;
  sprite->setName(look.name);
  // On a button of 80 x 60, the red point is at (72, 54). The position isn't updated if the
  // button's size changes later.
  sprite->setPosition(look.relativePosition.x * button->size().width, look.relativePosition.y * button->size().height);
  if (look.animation) {
    const SharedAnimation& animation = ActionFactory::Instance->*look.animation;
    sprite->run(engine::act::forever(animation));
  }
  sprite->setScale(look.scale);
  // The tag is what hasMarker and the removal above look for.
  button->addChild(sprite, look.z, look.tag);
}

}  // namespace Halvorn
