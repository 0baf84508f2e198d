/*
 * Keeps the player's objects in numbered slots, with one page for each kind. Three things must
 * change together: the pointer in a slot, the object's own bagSlot, and the page's queue of empty
 * slots. Adding, removing and replacing leave the other objects' slots alone, while the two sort
 * functions move objects and then correct their bagSlot.
 */
#include "Classes/GameLogic/Bag.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "Classes/Core/Bits.h"

namespace Halvorn::Data {

bool CBag::putObjToBag(CGameObject& object) {
  Page& page = pageOf(object);
  // If slot 2 was emptied before slot 5, the next objects get 2, then 5, and then new slots at the
  // end.
  if (!page.emptySlots.empty()) {
    object.bagSlot = page.emptySlots.front();
    page.emptySlots.pop_front();
    page.slots[object.bagSlot] = &object;
    return true;
  }

  // Slot numbers are int16_t, so the last possible slot is 32767, and a page with 32768 slots is
  // full.
  const bool isFull = page.slots.size() > std::numeric_limits<int16_t>::max();
  if (isFull) return false;
  object.bagSlot = static_cast<int16_t>(page.slots.size());
  page.slots.push_back(&object);
  return true;
}

void CBag::removeObjFromBag(CGameObject& object) {
  // An object that isn't in the bag is left alone, so a second removal can't put its slot into the
  // queue twice.
  if (getObj(object.bagSlot, object.GetType()) != &object) return;
  Page& page = pageOf(object);
  page.slots[object.bagSlot] = nullptr;
  page.emptySlots.push_back(object.bagSlot);
  object.bagSlot = -1;
}

void CBag::replaceObjInBag(CGameObject& object, CGameObject& replacement) {
  const bool isInBag = getObj(object.bagSlot, object.GetType()) == &object;
  if (!isInBag || replacement.GetType() != object.GetType()) return;
  // The replacement may already have a slot. If it moves from slot 8 to slot 3, slot 8 becomes
  // empty, and slot 3 never enters the queue.
  removeObjFromBag(replacement);
  replacement.bagSlot = std::exchange(object.bagSlot, -1);
  pageOf(replacement).slots[replacement.bagSlot] = &replacement;
}

CGameObject* CBag::getObj(int32_t slot, EType kind) const {
  const auto page = static_cast<size_t>(kind);
  if (page >= pages_.size()) return nullptr;
  const std::vector<CGameObject*>& slots = pages_[page].slots;
  return slot >= 0 && static_cast<size_t>(slot) < slots.size() ? slots[slot] : nullptr;
}

// --- Lists

// Returns the objects of one kind that meet the condition.
template <class T, class Condition>
std::vector<T*> CBag::list(EType kind, Condition condition) const {
  std::vector<T*> found;
  const auto page = static_cast<size_t>(kind);
  if (page >= pages_.size()) return found;
  for (CGameObject* object : pages_[page].slots) {
    // The cast isn't checked at run time, so callers must pass the class T that belongs to `kind`.
    if (object && condition(static_cast<const T&>(*object))) found.push_back(static_cast<T*>(object));
  }
  return found;
}

std::vector<CItem*> CBag::getItemInBag(uint32_t qualities) const {
  return list<CItem>(EType::Item, [=](const CItem& item) { return isBitSet(qualities, item.GetItemQuality()); });
}

std::vector<CEquip*> CBag::getEquipInBag(uint32_t qualities) const {
  return list<CEquip>(EType::Equip, [=](const CEquip& piece) { return isBitSet(qualities, piece.GetItemQuality()); });
}

std::vector<CSkill*> CBag::getSkillInBag() const {
  return list<CSkill>(EType::Skill, [](const CSkill&) { return true; });
}

std::vector<CHero*> CBag::getHeroInBag(uint32_t qualities) const {
  return list<CHero>(EType::Hero, [=](const CHero& hero) { return isBitSet(qualities, hero.GetQuality()); });
}

std::vector<CHero*> CBag::getHeroInBagByType(uint16_t id) const {
  return list<CHero>(EType::Hero, [=](const CHero& hero) { return hero.GetID() == id; });
}

std::vector<int16_t> CBag::getObjInBag(EType kind) const {
  std::vector<int16_t> slots;
  for (const CGameObject* object : list<CGameObject>(kind, [](const CGameObject&) { return true; })) {
    slots.push_back(object->bagSlot);
  }
  return slots;
}

// --- Order

// Moves worn pieces to the front: swaps each unworn piece with the next worn one behind it. Empty slots don't move.
void CBag::sortEquipByOwner() {
  auto& slots = pages_[static_cast<size_t>(EType::Equip)].slots;
  const auto isWorn = [&slots](size_t slot) {
    const auto* piece = static_cast<const CEquip*>(slots[slot]);
    return piece && piece->GetOwner();
  };

  size_t nextWorn = 0;
  for (size_t slot = 0; slot < slots.size(); slot++) {
    if (!slots[slot] || isWorn(slot)) continue;
    // Without this, nextWorn could lie before `slot`, and a worn piece already at the front would
    // be swapped backwards.
    nextWorn = std::max(nextWorn, slot);
    while (nextWorn < slots.size() && !isWorn(nextWorn)) {
      nextWorn++;
    }
    if (nextWorn == slots.size()) return;
    std::swap(slots[slot], slots[nextWorn]);
    // After the swap, each piece still has the other's number, so the numbers are swapped too.
    std::swap(slots[slot]->bagSlot, slots[nextWorn]->bagSlot);
  }
}

void CBag::sortHeroes(std::span<const uint64_t> uids) {
  Page& page = pages_[static_cast<size_t>(EType::Hero)];
  // positionOf reads each hero's uid, so null slots must go first. The queue is cleared because
  // its numbers no longer fit the shortened page.
  std::erase(page.slots, nullptr);
  page.emptySlots.clear();

  // A hero who is missing in `uids` gets the position behind all others.
  const auto positionOf = [uids](const CGameObject* hero) { return std::ranges::find(uids, hero->uid) - uids.begin(); };
  // With the uids 7 and 9, a page with the heroes 5, 9 and 7 becomes 7, 9, 5. Heroes missing in
  // `uids` share one position, and the stable sort keeps their order.
  std::ranges::stable_sort(page.slots, {}, positionOf);
  for (size_t slot = 0; slot < page.slots.size(); slot++) {
    page.slots[slot]->bagSlot = static_cast<int16_t>(slot);
  }
}

void CBag::incBagSize(EType kind) {
  const auto page = static_cast<size_t>(kind);
  if (page >= pages_.size()) return;
  std::vector<CGameObject*>& slots = pages_[page].slots;
  // Only the capacity grows, so no slot is added and objects keep their numbers.
  slots.reserve(slots.capacity() + 100);
}

}  // namespace Halvorn::Data
