#include "Classes/UI/Heroes/Partners.h"

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t notOwned = 18, neededLevel = 227, neededVipLevel = 1316;
}

// Returns whether the partner is in the reserve, and can move to this free slot of the lineup.
bool canJoinLineup(int partnerIndex, int slot) {
  if (!partnerLockReason(partnerIndex).empty()) return false;
  const Data::CHero* hero = findPartner(partnerIndex);
  const bool isInReserve = hero->position < 0;
  return isInReserve && !hasDuplicateInLineup(*hero, slot);
}

}  // namespace

Data::CHero* findPartner(int index) {
  constexpr int kFirstPartnerSlot = 1;  // the bag has the lead hero in slot 0
  return g_player.GetBag().getHero(kFirstPartnerSlot + index);
}

std::string heroLockReason(const Data::CHero& hero) {
  const SHeroBaseData* base = hero.GetBase();
  if (!base) return GameString(texts::notOwned);
  if (base->vipLevel > g_player.vipLevel) return gameText(texts::neededVipLevel, base->vipLevel);
  if (hero.GetOpenLevel() > g_player.level) return gameText(texts::neededLevel, hero.GetOpenLevel());
  return "";
}

std::string partnerLockReason(int index) {
  const Data::CHero* hero = findPartner(index);
  return hero ? heroLockReason(*hero) : GameString(texts::notOwned);
}

bool hasDuplicateInLineup(const Data::CHero& hero, int newSlot) {
  for (int slot = 0; slot < g_player.openLineupSlots; ++slot) {
    if (slot == newSlot) continue;
    const Data::CHero* member = g_player.GetHeroFromDisplayList(static_cast<size_t>(slot));
    const bool isDuplicate = member && member != &hero && member->GetID() == hero.GetID();
    if (isDuplicate) return true;
  }
  return false;
}

std::optional<int> findFillableSlot() {
  if (g_player.IsLineupFull()) return {};

  // The lineup has no gaps, and its slots count from 0. So the number of heroes is also the first free slot.
  constexpr int kLeadSlot = 0;
  const int firstFreeSlot = g_player.GetNowDisplayHeroNum();
  if (firstFreeSlot == kLeadSlot) return {};  // no partner can take this slot

  const int partnerCount = tables().heroBaseDataList.partnerCount();
  for (int index = 0; index < partnerCount; ++index) {
    if (canJoinLineup(index, firstFreeSlot)) return firstFreeSlot;
  }
  return {};
}

}  // namespace Halvorn
