#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Classes/Core/ThingKind.h"
#include "Classes/Data/Goods.h"
#include "Classes/GameLogic/GameObject.h"
#include "Classes/NetWork/Rewards.h"
#include "engine/Node.h"

// Things as the player sees them: on offer, won, owned or missing. Every list of goods and rewards shows them by these.
namespace Halvorn {

struct Thing {
  using Kind = ThingKind::Kind;
  using enum ThingKind::Kind;

  int32_t kind = None;
  int32_t id = 0;  // of the kind's row in the configuration; money has none
  int64_t count = 1;
  uint64_t uid = 0;  // of the player's own object, if it is one

  static Thing of(const GameNet::_RewardBase& reward);
  static Thing of(const Goods& goods) { return {.kind = goods.kind, .id = goods.id, .count = goods.count}; }
  static Thing of(const Data::CGameObject& object);  // one of the player's own
  static Thing dropped(uint8_t kind, int32_t id, int64_t count, uint64_t uid = 0);

  // What the player has of it; none for what is not owned, or no longer.
  Data::CGameObject* owned() const;
};

// What tells a thing. Empty, with quality 0, for a kind or an id that nobody knows.
struct ThingLook {
  std::string name, picture, frame;
  int quality = 0;           // as items have it, also a hero's
  int level = 0, stars = 0;  // of equipment
  bool exclusive = false;    // equipment for one hero
};
ThingLook lookOf(const Thing& thing);
engine::Color nameColor(const ThingLook& look);  // of its name, by quality

// The picture of a thing in its frame, 77 points wide: with the number when there are several, for equipment with level
// and stars, and for the player's own also with "+n" and gems. A tap opens its information.
//
//   row->addChild(thingCell({Thing::Item, 1500, 20}));
engine::Ref<engine::Node> thingCell(const Thing& thing);

// For a picture that answers no tap itself: it is meant for what the picture lies on, a row or a button.
struct TapBelow {
  void operator()() const {}
};
constexpr TapBelow kLetTapThrough{};

// Shows it in the middle of a node of the layout, in place of the one before; a kind of None shows nothing.
// What a tap does can be something else than opening its information, or kLetTapThrough.
void showThing(const engine::Ref<engine::Node>& holder, const Thing& thing, std::function<void()> tapped = {});
// The same for a piece that somebody else wears: *Data::CEquip::ConstructEquip(record).
void showPiece(const engine::Ref<engine::Node>& holder, const Data::CEquip& piece, std::function<void()> tapped = {});

// "寒铁砂*5"; empty for what nobody knows.
std::string rewardName(const Thing& thing);
// "阿九、寒铁砂*5": several in one text. Equal ones are added up.
std::string namesOf(const std::vector<Thing>& things);
// A reward of a list or an offer: the thing, with its name below it.
void showReward(const engine::Ref<engine::Node>& holder, const Thing& thing, std::function<void()> tapped = {});

// Opens the information of a thing, owned or not. Each area says how its kind opens, in its Screens.cpp:
//
//   onOpenThing(Thing::Item, [](const Thing& thing) { openPopup<CToolInfoLayer>(thing); });
void openThing(const Thing& thing);
void onOpenThing(Thing::Kind kind, std::function<void(const Thing&)> open);

}  // namespace Halvorn
