#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <span>
#include <vector>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

// The order in which the player's objects are shown. Each kind of object has a page of slots, numbered from 0. A new
// object gets the slot that has been empty for the longest time, or a new slot at the end if no slot is empty. CPlayer
// owns the objects.
class CBag {
 public:
  static constexpr uint32_t kAllQualities = 0xFFFFFFFF;

  // Removes all objects.
  void InitData() { pages_ = {}; }

  // Returns false if the page is full.
  bool putObjToBag(CGameObject& object);
  void removeObjFromBag(CGameObject& object);
  // Gives the slot of `object` to `replacement`. Both must be of the same kind.
  void replaceObjInBag(CGameObject& object, CGameObject& replacement);

  // These functions return the object in a slot, or null if the slot is empty or doesn't exist.
  CGameObject* getObj(int32_t slot, EType kind) const;
  CItem* getItem(int32_t slot) const { return static_cast<CItem*>(getObj(slot, EType::Item)); }
  CEquip* getEquip(int32_t slot) const { return static_cast<CEquip*>(getObj(slot, EType::Equip)); }
  CSkill* getSkill(int32_t slot) const { return static_cast<CSkill*>(getObj(slot, EType::Skill)); }
  CHero* getHero(int32_t slot) const { return static_cast<CHero*>(getObj(slot, EType::Hero)); }

  // These functions return objects in the order of their slots. Bit n of `qualities` selects the objects of quality n.
  std::vector<CItem*> getItemInBag(uint32_t qualities = kAllQualities) const;
  std::vector<CEquip*> getEquipInBag(uint32_t qualities = kAllQualities) const;
  std::vector<CSkill*> getSkillInBag() const;
  std::vector<CHero*> getHeroInBag(uint32_t qualities = kAllQualities) const;
  // Returns the heroes with this id of the configuration.
  std::vector<CHero*> getHeroInBagByType(uint16_t id) const;

  // Returns the numbers of the slots that have an object.
  std::vector<int16_t> getObjInBag(EType kind) const;

  // Moves worn equipment to the front.
  void sortEquipByOwner();
  // Sorts the heroes in the order of `uids`. Heroes whose unique id is missing there come last. Needed after a lost
  // connection, because screens find the lead hero and the partners by their slots in the server's order.
  void sortHeroes(std::span<const uint64_t> uids);

  // --- Nobody calls these yet; they are kept for code that builds on the client

  // Reserves memory for 100 more objects. Pages also grow by themselves.
  void incBagSize(EType kind);
  void removeObj(int32_t slot, EType kind) {
    if (CGameObject* object = getObj(slot, kind)) removeObjFromBag(*object);
  }
  // Does nothing and returns false if the object is of another kind.
  bool putObjToBag(CGameObject& object, EType kind) { return kind == object.GetType() && putObjToBag(object); }

 private:
  // The slots of one kind of object.
  struct Page {
    std::vector<CGameObject*> slots;  // null for an empty slot
    std::deque<int16_t> emptySlots;   // longest empty slot first
  };

  Page& pageOf(const CGameObject& object) { return pages_[static_cast<size_t>(object.GetType())]; }
  template <class T, class Condition>
  std::vector<T*> list(EType kind, Condition condition) const;

  std::array<Page, kObjectKinds> pages_;  // indexed by EType
};

}  // namespace Halvorn::Data
