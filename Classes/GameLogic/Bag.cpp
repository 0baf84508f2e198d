#include "Classes/GameLogic/Bag.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Halvorn::Data {

namespace {
bool among(uint32_t qualities, int32_t quality) { return quality >= 0 && quality < 32 && (qualities >> quality & 1); }
}  // namespace

bool CBag::putObjToBag(CGameObject& object) {
  Page& page = pages_[static_cast<size_t>(object.GetType())];
  if (!page.freed.empty()) {
    object.bagSlot = page.freed.front();
    page.freed.pop_front();
    page.slots[object.bagSlot] = &object;
    return true;
  }
  if (page.slots.size() > std::numeric_limits<int16_t>::max()) return false;
  object.bagSlot = static_cast<int16_t>(page.slots.size());
  page.slots.push_back(&object);
  return true;
}

void CBag::removeObjFromBag(CGameObject& object) {
  if (getObj(object.bagSlot, object.GetType()) != &object) return;
  Page& page = pages_[static_cast<size_t>(object.GetType())];
  page.slots[object.bagSlot] = nullptr;
  page.freed.push_back(object.bagSlot);
  object.bagSlot = -1;
}

void CBag::replaceObjInBag(CGameObject& object, CGameObject& next) {
  if (getObj(object.bagSlot, object.GetType()) != &object || next.GetType() != object.GetType()) return;
  removeObjFromBag(next);
  next.bagSlot = std::exchange(object.bagSlot, -1);
  pages_[static_cast<size_t>(object.GetType())].slots[next.bagSlot] = &next;
}

CGameObject* CBag::getObj(int32_t slot, EType kind) const {
  if (static_cast<size_t>(kind) >= pages_.size()) return nullptr;
  const auto& slots = pages_[static_cast<size_t>(kind)].slots;
  return slot >= 0 && static_cast<size_t>(slot) < slots.size() ? slots[slot] : nullptr;
}

std::vector<int16_t> CBag::getObjInBag(EType kind) const {
  std::vector<int16_t> slots;
  for (const CGameObject* object : list<CGameObject>(kind, [](const CGameObject&) { return true; })) {
    slots.push_back(object->bagSlot);
  }
  return slots;
}

template <class T, class Test>
std::vector<T*> CBag::list(EType kind, Test test) const {
  std::vector<T*> found;
  if (static_cast<size_t>(kind) >= pages_.size()) return found;
  for (CGameObject* object : pages_[static_cast<size_t>(kind)].slots) {
    if (object && test(static_cast<const T&>(*object))) found.push_back(static_cast<T*>(object));
  }
  return found;
}

std::vector<CItem*> CBag::getItemInBag(uint32_t qualities) const {
  return list<CItem>(EType::Item, [=](const CItem& item) { return among(qualities, item.GetItemQuality()); });
}

std::vector<CEquip*> CBag::getEquipInBag(uint32_t qualities) const {
  return list<CEquip>(EType::Equip, [=](const CEquip& piece) { return among(qualities, piece.GetItemQuality()); });
}

std::vector<CSkill*> CBag::getSkillInBag() const {
  return list<CSkill>(EType::Skill, [](const CSkill&) { return true; });
}

std::vector<CHero*> CBag::getHeroInBag(uint32_t qualities) const {
  return list<CHero>(EType::Hero, [=](const CHero& hero) { return among(qualities, hero.GetQuality()); });
}

std::vector<CHero*> CBag::getHeroInBagByType(uint16_t id) const {
  return list<CHero>(EType::Hero, [=](const CHero& hero) { return hero.GetID() == id; });
}

void CBag::sortEquipByOwner() {
  auto& slots = pages_[static_cast<size_t>(EType::Equip)].slots;
  const auto worn = [&slots](size_t slot) {
    return slots[slot] && static_cast<const CEquip*>(slots[slot])->GetOwner() != nullptr;
  };
  size_t next = 0;
  for (size_t slot = 0; slot < slots.size(); slot++) {
    if (!slots[slot] || worn(slot)) continue;
    next = std::max(next, slot);
    while (next < slots.size() && !worn(next)) {
      next++;
    }
    if (next == slots.size()) return;
    std::swap(slots[slot], slots[next]);
    std::swap(slots[slot]->bagSlot, slots[next]->bagSlot);
  }
}

void CBag::incBagSize(EType kind) {
  if (static_cast<size_t>(kind) >= pages_.size()) return;
  auto& slots = pages_[static_cast<size_t>(kind)].slots;
  slots.reserve(slots.capacity() + 100);
}

void CBag::seatHeroes(std::span<const uint64_t> order) {
  Page& page = pages_[static_cast<size_t>(EType::Hero)];
  std::erase(page.slots, nullptr);
  page.freed.clear();
  std::ranges::stable_sort(
      page.slots, {}, [&](const CGameObject* hero) { return std::ranges::find(order, hero->uid) - order.begin(); });
  for (size_t slot = 0; slot < page.slots.size(); slot++) {
    page.slots[slot]->bagSlot = static_cast<int16_t>(slot);
  }
}

}  // namespace Halvorn::Data
