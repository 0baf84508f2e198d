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
// object gets the slot that has been empty for the longest time, or else a slot at the end. The objects belong to
// CPlayer.
class CBag {
 public:
  static constexpr uint32_t kAllQualities = 0xFFFFFFFF;

  void InitData() { pages_ = {}; }  // removes everything

  bool putObjToBag(CGameObject& object);  // returns false if the page is full
  void removeObjFromBag(CGameObject& object);
  // Gives the slot of `object` to `replacement`. Both must be of the same kind.
  void replaceObjInBag(CGameObject& object, CGameObject& replacement);

  // Return the object in the slot, or null if it is empty or doesn't exist.
  CGameObject* getObj(int32_t slot, EType kind) const;
  CItem* getItem(int32_t slot) const { return static_cast<CItem*>(getObj(slot, EType::Item)); }
  CEquip* getEquip(int32_t slot) const { return static_cast<CEquip*>(getObj(slot, EType::Equip)); }
  CSkill* getSkill(int32_t slot) const { return static_cast<CSkill*>(getObj(slot, EType::Skill)); }
  CHero* getHero(int32_t slot) const { return static_cast<CHero*>(getObj(slot, EType::Hero)); }

  // Return objects in the order of their slots. Bit n of `qualities` selects quality n.
  std::vector<CItem*> getItemInBag(uint32_t qualities = kAllQualities) const;
  std::vector<CEquip*> getEquipInBag(uint32_t qualities = kAllQualities) const;
  std::vector<CSkill*> getSkillInBag() const;
  std::vector<CHero*> getHeroInBag(uint32_t qualities = kAllQualities) const;
  std::vector<CHero*> getHeroInBagByType(uint16_t id) const;  // heroes with this id

  std::vector<int16_t> getObjInBag(EType kind) const;  // numbers of the slots that aren't empty

  void sortEquipByOwner();  // moves worn equipment to the front
  // Sorts the heroes by their position in `uids`. Heroes who are missing there come last.
  void seatHeroes(std::span<const uint64_t> uids);

  // --- Nobody calls these yet
  void incBagSize(EType kind);  // reserves memory for 100 objects
  void removeObj(int32_t slot, EType kind) {
    if (CGameObject* object = getObj(slot, kind)) removeObjFromBag(*object);
  }
  bool putObjToBag(CGameObject& object, EType kind) { return kind == object.GetType() && putObjToBag(object); }

 private:
  // The slots of one kind of object.
  struct Page {
    std::vector<CGameObject*> slots;  // null for an empty slot
    std::deque<int16_t> emptySlots;   // the one that was emptied first comes first
  };

  Page& pageOf(const CGameObject& object) { return pages_[static_cast<size_t>(object.GetType())]; }
  template <class T, class Condition>
  std::vector<T*> list(EType kind, Condition condition) const;

  std::array<Page, kObjectKinds> pages_;  // by EType
};

}  // namespace Halvorn::Data
