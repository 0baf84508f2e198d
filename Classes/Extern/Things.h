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

// Shows things: items, equipment, skills, heroes and currencies. All lists of goods and rewards use these functions.
namespace Halvorn {

// Anything that a player can own, win or buy, with its count.
struct Thing {
  using Kind = ThingKind::Kind;
  using enum ThingKind::Kind;

  int32_t kind = None;  // a Kind, or an unknown number
  int32_t id = 0;       // row id in the kind's configuration table; 0 for currencies
  int64_t count = 1;
  // Unique id of the player's own object. 0 for a thing that the player doesn't own.
  uint64_t uid = 0;

  static Thing of(const GameNet::_RewardBase& reward);
  static Thing of(const Goods& goods) { return {.kind = goods.kind, .id = goods.id, .count = goods.count}; }
  // Returns the thing for one of the player's own objects.
  static Thing of(const Data::CGameObject& object);
  // Returns the thing for a server's record of a drop, an exploration reward or shop goods. In these records, the
  // number of each kind is lower by 1 than in Thing::Kind.
  static Thing fromRecord(uint8_t recordKind, int32_t id, int64_t count, uint64_t uid = 0);

  // Returns the player's own object, or null if the player doesn't own the thing or no longer has it.
  Data::CGameObject* findOwned() const;
};

// --- Appearance ---

// Name, pictures and quality of a thing, as the configuration tables have them. An unknown kind or id gives the
// defaults.
struct ThingLook {
  std::string name;
  std::string picture;  // path
  std::string frame;    // path
  int quality = 0;      // 0 to 6, also for heroes, whose own qualities are 0 to 9

  // Only for equipment:
  int level = 0;  // the piece's level; heroes of a lower level can wear it, too
  int stars = 0;
  bool isExclusive = false;  // only one hero can wear the piece
};
ThingLook lookOf(const Thing& thing);

// Returns the colour of the thing's name on paper. It shows the quality.
engine::Color nameColor(const ThingLook& look);

// --- Icons ---

// Creates the icon of a thing: its picture in a frame, 77 points wide. The icon also shows the count if it is greater
// than 1, and for equipment the level and the stars. For the player's own equipment, it shows the enhancement and the
// gems, too. A tap opens the thing's information.
//
//   row->addChild(thingCell({Thing::Item, 1500, 20}));
engine::Ref<engine::Node> thingCell(const Thing& thing);

// Shows the icon of a thing in the centre of a layout node, in place of the previous icon. If the kind is None, the
// node stays empty. A tap calls `onTapped`, or opens the thing's information if there is no such function.
void showThing(const engine::Ref<engine::Node>& holder, const Thing& thing, std::function<void()> onTapped = {});

// Does the same as showThing for a piece of equipment that another player wears. Data::CEquip::ConstructEquip creates
// such a piece from the server's record.
void showPiece(const engine::Ref<engine::Node>& holder, const Data::CEquip& piece, std::function<void()> onTapped = {});

// Value for `onTapped` with which the icon ignores taps, so that the row or button below the icon receives them. It is
// a function that is never called.
struct LetTapThrough {
  void operator()() const {}
};
constexpr LetTapThrough kLetTapThrough{};

// --- Rewards ---

// Shows the icon of a thing with its name below it.
void showReward(const engine::Ref<engine::Node>& holder, const Thing& thing, std::function<void()> onTapped = {});

// Returns the name and the count, such as "寒铁砂*5". The text is empty for an unknown thing.
std::string nameAndCount(const Thing& thing);

// Returns the names of several things, such as "阿九、寒铁砂*5". Adds up the counts of equal things, and leaves out a
// count of 1.
std::string namesOf(const std::vector<Thing>& things);

// --- Information ---

// Opens the popup with the information about a thing, whether the player owns the thing or not.
void openThingInfo(const Thing& thing);

// Sets the function that opens the information about things of one kind. Each folder of Classes/UI does this for its
// kinds, in its file Screens.cpp:
//
//   onOpenThingInfo(Thing::Item, [](const Thing& thing) { openPopup<CToolInfoLayer>(thing); });
void onOpenThingInfo(Thing::Kind kind, std::function<void(const Thing&)> open);

}  // namespace Halvorn
