// Gems, which the player sets in pieces of equipment to raise the wearer's properties.
//
// A piece has up to four gem slots. The player opens them one after another: the first one for silver, and each of the
// others for an item, its *tool*. He can take gems out again. All gems in a piece must belong to different families.
//
// Three equal gems can be merged into one gem of the next level. A gem of the highest ordinary level can be advanced to
// one of four special gems, for silver and a material.
#include "peer/areas/Gems.h"

#include <algorithm>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Transaction.h"
#include "peer/areas/Bag.h"
#include "peer/areas/Cells.h"
#include "peer/areas/Equipment.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
enum EquipmentRequest : uint8_t { InsertGem = 5, RemoveGem = 6, OpenGemSlot = 13 };
enum GemRequest : uint8_t { MergeGems = 1, AdvanceGem = 2 };

// --- Gem slots ---

// Returns the price of a piece's next gem slot: silver for the first slot, and also for a later slot without a tool in
// the table. `openSlots` is the number of slots that are open already.
Thing nextSlotPrice(const Row& pieceRow, int openSlots) {
  const Thing firstSlotPrice = silver(amountAt(pieceRow, EquipmentColumn::FirstHolePrice));
  if (openSlots == 0) return firstSlotPrice;

  const uint16_t tool = idAt(pieceRow, EquipmentColumn::HoleItems + openSlots - 1);
  return tool != 0 ? item(tool) : firstSlotPrice;
}

void openGemSlot(Session& session, Reader& request) {
  constexpr uint8_t kMaxSlots = 4;
  Equipment* piece = find(session.role->equipment, request.u64());
  const uint64_t toolPile = request.u64();
  if (!piece || piece->holes >= kMaxSlots) return session.refuse(Refusal::NotPossible);

  const uint8_t slotNumber = request.u8();  // the first slot is 1
  const bool isNextSlot = slotNumber == piece->holes + 1;
  if (!isNextSlot) return session.refuse(Refusal::NotPossible);

  const Thing price = nextSlotPrice(equipmentRow(session.world, *piece), piece->holes);
  Transaction transaction(session);
  transaction.addCost(price);
  if (!transaction.commit()) return;

  piece->holes = slotNumber;
  transaction.sendBalances();
  Body reply;
  reply.u16(slotNumber);
  const bool costsTool = slotNumber > 1;
  if (costsTool) reply.u64(toolPile).u32(session.role->countOf(price.id));
  session.send(4, OpenGemSlot, reply);
}

// Returns the family of a gem. All levels of a gem belong to the same family.
int gemFamily(const World& world, uint16_t gemId) {
  return world.tables["ItemBaseData"][gemId].number(ItemColumn::GemFamily);
}

void insertGem(Session& session, Reader& request) {
  constexpr int kGem = 4;  // type of item
  const World& world = session.world;
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  const uint64_t pileUid = request.u64();
  const uint8_t slot = request.u8();
  const Item* pile = find(role.items, pileUid);
  const bool isSlotFree = piece && slot < piece->holes && !piece->gems[slot];
  if (!pile || !isSlotFree) return session.refuse(Refusal::NotPossible);

  const uint16_t gemId = pile->id;
  const bool isGem = world.tables["ItemBaseData"][gemId].number(ItemColumn::Type) == kGem;
  const bool hasGemOfFamily = std::ranges::any_of(piece->gems, [&](uint16_t otherId) {
    return otherId != 0 && gemFamily(world, otherId) == gemFamily(world, gemId);
  });
  if (!isGem || hasGemOfFamily) return session.refuse(Refusal::NotPossible);
  if (!role.removeItem(gemId)) return session.refuse(Refusal::NotPossible);

  piece->gems[slot] = gemId;
  sendWearerProperties(session, *piece);
  session.send(4, InsertGem, Body().u64(piece->uid).u64(pileUid).u8(slot));
}

void removeGem(Session& session, Reader& request) {
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  const uint8_t slot = request.u8();
  const bool hasGem = piece && slot < piece->gems.size() && piece->gems[slot];
  if (!hasGem) return session.refuse(Refusal::NotPossible);

  const uint16_t gemId = std::exchange(piece->gems[slot], uint16_t{0});
  const uint64_t pileUid = role.addItem(gemId);
  sendWearerProperties(session, *piece);
  session.send(4, RemoveGem, Body().u16(gemId).u64(pileUid).u64(piece->uid).u8(slot));
}

// --- Merging and advancing ---

// Returns the silver that merges cost. `recipe` is the row of the used gems in the table Gem.
uint32_t mergePrice(const Row& recipe, uint32_t merges) {
  constexpr uint32_t kBasePrice = 10000;
  const uint32_t factor = amountAt(recipe, GemColumn::CostFactor);
  return kBasePrice * merges * factor * factor;
}

// Merges equal gems from the bag into better ones, which also go to the bag. But one of the equal gems can be in a slot
// of a piece instead. Then the better gem takes this slot, and clients request only a single merge.
void mergeGems(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint64_t pileUid = request.u64();
  const uint32_t gemCount = request.u32();  // includes the gem in a slot
  Equipment* piece = find(role.equipment, request.u64());
  const uint8_t slot = request.u8();
  const Item* pile = find(role.items, pileUid);
  if (!pile || !world.tables["Gem"].has(pile->id)) return session.refuse(Refusal::NotPossible);

  const uint16_t gemId = pile->id;
  const uint32_t gemsPerMerge = amountAt(world.tables["ItemBaseData"][gemId], ItemColumn::MergeCount);
  const uint32_t merges = gemsPerMerge ? gemCount / gemsPerMerge : 0;
  const bool isCountValid = merges > 0 && gemCount % gemsPerMerge == 0;

  const bool isGemInSlot = piece && slot < piece->gems.size() && piece->gems[slot] == gemId;
  const bool isSlotValid = !piece || isGemInSlot;
  const uint32_t countFromBag = isGemInSlot ? gemCount - 1 : gemCount;

  const Row& recipe = world.tables["Gem"][gemId];
  const uint16_t betterGemId = idAt(recipe, GemColumn::Result);
  Transaction transaction(session);
  transaction.require(isCountValid && isSlotValid, Refusal::NotPossible)
      .addCost(item(gemId, countFromBag))
      .addCost(silver(mergePrice(recipe, merges)));
  if (!transaction.commit()) return;

  uint64_t betterPileUid = 0;  // stays 0 without a new gem in the bag
  if (isGemInSlot) {
    piece->gems[slot] = betterGemId;
    sendWearerProperties(session, *piece);
  } else {
    betterPileUid = role.addItem(betterGemId, merges);
  }
  transaction.sendBalances();
  session.send(9, MergeGems,
               Body()
                   .u64(pileUid)
                   .u32(role.countOf(gemId))
                   .u64(betterPileUid)
                   .u16(betterGemId)
                   .u32(role.countOf(betterGemId))
                   .u64(isGemInSlot ? piece->uid : 0)
                   .u8(slot));
}

// gemUpData: the gems that can be advanced. Each row has the special gems that a gem can become, and the price.
namespace AdvanceColumn {
enum : size_t { Gem = 1, SpecialGems = 2, Material = 7, MaterialCount = 8, Silver = 11 };
}

// Turns a gem into a special gem, which the player chooses.
void advanceGem(Session& session, Reader& request) {
  constexpr uint16_t kSpecialGems = 4;
  Role& role = *session.role;
  const uint64_t pileUid = request.u64();
  const uint16_t choice = request.u16();  // number of the special gem, from 1
  const Item* pile = find(role.items, pileUid);
  if (!pile || choice < 1 || choice > kSpecialGems) return session.refuse(Refusal::NotPossible);

  const uint16_t gemId = pile->id;
  const Table& recipes = session.world.tables["gemUpData"];
  const auto recipe =
      std::ranges::find_if(recipes, [gemId](const Row& row) { return row.number(AdvanceColumn::Gem) == gemId; });
  if (recipe == recipes.end()) return session.refuse(Refusal::NotPossible);

  const uint16_t specialGemId = idAt(*recipe, AdvanceColumn::SpecialGems + choice - 1);
  const uint16_t materialId = idAt(*recipe, AdvanceColumn::Material);
  const uint64_t materialPileUid = pileUidOf(role, materialId);  // commit() removes an empty pile
  Transaction transaction(session);
  transaction.addCost(item(gemId))
      .addCost(item(materialId, amountAt(*recipe, AdvanceColumn::MaterialCount)))
      .addCost(silver(amountAt(*recipe, AdvanceColumn::Silver)));
  if (!transaction.commit()) return;

  const uint64_t specialPileUid = role.addItem(specialGemId);
  transaction.sendBalances();
  session.send(9, AdvanceGem,
               Body()
                   .u64(pileUid)
                   .u32(role.countOf(gemId))
                   .u64(specialPileUid)
                   .u16(specialGemId)
                   .u32(role.countOf(specialGemId))
                   .zeros(9)
                   .u64(materialPileUid)
                   .u32(role.countOf(materialId)));
}

const AddArea gems({
    .requestHandlers = {{4, InsertGem, insertGem},
                        {4, RemoveGem, removeGem},
                        {4, OpenGemSlot, openGemSlot},
                        {9, MergeGems, mergeGems},
                        {9, AdvanceGem, advanceGem}},
});

}  // namespace

void addGemBonuses(const World& world, const Equipment& piece, Properties& properties) {
  for (const uint16_t gemId : piece.gems) {
    // A gem gives its wearer a state, which can increase several properties.
    const int stateId = gemId ? world.tables["ItemBaseData"][gemId].number(ItemColumn::GemState) : 0;
    if (stateId == 0) continue;

    // Each property has three columns. The first empty one ends the list.
    constexpr size_t kColumnsPerProperty = 3;
    const Row& state = world.tables["StateBaseData"][stateId];
    for (size_t offset = 0; state.number(StateColumn::Property + offset) != 0; offset += kColumnsPerProperty) {
      const auto property = static_cast<size_t>(state.number(StateColumn::Property + offset));
      properties[property] += static_cast<float>(state.number(StateColumn::Amount + offset));
    }
  }
}

}  // namespace peer
