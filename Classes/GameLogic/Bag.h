#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <span>
#include <vector>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

// The order in which the player's things are shown: a page for each kind, its slots numbered from 0. The slots of what
// has gone are filled again, the oldest first. The objects belong to the player.
class CBag {
 public:
  static constexpr uint32_t kAllQualities = 0xFFFFFFFF;

  void InitData() { pages_ = {}; }

  bool putObjToBag(CGameObject& object);  // false when the page can't take any more
  void removeObjFromBag(CGameObject& object);
  void replaceObjInBag(CGameObject& object, CGameObject& next);  // in the same slot

  // None for an empty slot or a number that is no slot.
  CGameObject* getObj(int32_t slot, EType page) const;
  CItem* getItem(int32_t slot) const { return static_cast<CItem*>(getObj(slot, EType::Item)); }
  CEquip* getEquip(int32_t slot) const { return static_cast<CEquip*>(getObj(slot, EType::Equip)); }
  CSkill* getSkill(int32_t slot) const { return static_cast<CSkill*>(getObj(slot, EType::Skill)); }
  CHero* getHero(int32_t slot) const { return static_cast<CHero*>(getObj(slot, EType::Hero)); }

  // Lists in the order of the slots. Of the qualities bit q takes those of quality q.
  std::vector<int16_t> getObjInBag(EType page) const;  // the slots themselves
  std::vector<CItem*> getItemInBag(uint32_t qualities = kAllQualities) const;
  std::vector<CEquip*> getEquipInBag(uint32_t qualities = kAllQualities) const;
  std::vector<CSkill*> getSkillInBag() const;
  std::vector<CHero*> getHeroInBag(uint32_t qualities = kAllQualities) const;
  std::vector<CHero*> getHeroInBagByType(uint16_t id) const;

  void sortEquipByOwner();                           // worn pieces first
  void seatHeroes(std::span<const uint64_t> order);  // in the first slots; who is not among them comes behind

  // --- Nobody calls these yet
  void incBagSize(EType page);  // room for a hundred more, which a page also makes by itself
  void removeObj(int32_t slot, EType page) {
    if (CGameObject* object = getObj(slot, page)) removeObjFromBag(*object);
  }
  bool putObjToBag(CGameObject& object, EType page) { return page == object.GetType() && putObjToBag(object); }

 private:
  struct Page {
    std::vector<CGameObject*> slots;
    std::deque<int16_t> freed;
  };
  template <class T, class Test>
  std::vector<T*> list(EType page, Test test) const;

  std::array<Page, kObjectKinds> pages_;
};

}  // namespace Halvorn::Data
