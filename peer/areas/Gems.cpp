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

// Opens the next gem slot of a piece, for silver or for a tool.
void openGemSlot(Session& session, Reader& request) {
  constexpr uint8_t kMaxSlots = 4;
  Equipment* piece = find(session.role->equipment, request.u64());
  const uint64_t toolPileUid = request.u64();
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

  // For all slots but the first one, which costs silver, the reply also has the number of tools that the player has
  // left.
  const bool isFirstSlot = slotNumber == 1;
  if (!isFirstSlot) reply.u64(toolPileUid).u32(session.role->countOf(price.id));
  session.send(4, OpenGemSlot, reply);
}

// Returns the family of a gem. All levels of a gem belong to the same family.
int gemFamily(const World& world, uint16_t gemId) {
  return world.tables["ItemBaseData"][gemId].number(ItemColumn::GemFamily);
}

// Moves a gem from the bag to a free slot of a piece. All gems in a piece must belong to different families.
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
  const bool isFamilyTaken = std::ranges::any_of(piece->gems, [&](uint16_t otherId) {
    return otherId != 0 && gemFamily(world, otherId) == gemFamily(world, gemId);
  });
  if (!isGem || isFamilyTaken) return session.refuse(Refusal::NotPossible);

  const bool isTakenFromBag = role.removeItem(gemId);
  if (!isTakenFromBag) return session.refuse(Refusal::NotPossible);

  piece->gems[slot] = gemId;
  sendWearerProperties(session, *piece);
  session.send(4, InsertGem, Body().u64(piece->uid).u64(pileUid).u8(slot));
}

// Moves a gem from a slot of a piece back to the bag.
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

// --- Merging and advancing gems ---

// Returns the price of one or several merges in silver. `recipe` is the row that the merged gems have in the table Gem.
uint32_t mergePrice(const Row& recipe, uint32_t merges) {
  constexpr uint32_t kBasePrice = 10000;
  const uint32_t factor = amountAt(recipe, GemColumn::CostFactor);
  return kBasePrice * merges * factor * factor;
}

// Merges equal gems into better ones. Usually all of them are in the bag, and the better ones go to the bag, too. But
// one of the merged gems can be in a slot of a piece. Then the better gem takes this slot. Clients request only a
// single merge in this case.
void mergeGems(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint64_t pileUid = request.u64();
  const uint32_t gemCount = request.u32();  // includes a gem in a slot
  Equipment* piece = find(role.equipment, request.u64());
  const uint8_t slot = request.u8();
  const Item* pile = find(role.items, pileUid);
  if (!pile || !world.tables["Gem"].has(pile->id)) return session.refuse(Refusal::NotPossible);

  const uint16_t gemId = pile->id;
  const uint32_t gemsPerMerge = amountAt(world.tables["ItemBaseData"][gemId], ItemColumn::MergeCount);
  const uint32_t merges = gemsPerMerge ? gemCount / gemsPerMerge : 0;
  const bool isCountValid = merges > 0 && gemCount % gemsPerMerge == 0;

  // The request names a piece only if one of the gems is in a slot of it.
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

  uint64_t betterPileUid = 0;  // 0 if the better gem takes the slot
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

// Turns a gem into one of four special gems, which the player has chosen. This costs silver and a material.
void advanceGem(Session& session, Reader& request) {
  constexpr uint16_t kSpecialGems = 4;
  Role& role = *session.role;
  const uint64_t pileUid = request.u64();
  const uint16_t choice = request.u16();  // 1 for the first special gem
  const Item* pile = find(role.items, pileUid);
  if (!pile || choice < 1 || choice > kSpecialGems) return session.refuse(Refusal::NotPossible);

  const uint16_t gemId = pile->id;
  const Table& recipes = session.world.tables["gemUpData"];
  const auto recipe =
      std::ranges::find_if(recipes, [gemId](const Row& row) { return row.number(AdvanceColumn::Gem) == gemId; });
  if (recipe == recipes.end()) return session.refuse(Refusal::NotPossible);

  const uint16_t specialGemId = idAt(*recipe, AdvanceColumn::SpecialGems + choice - 1);
  const uint16_t materialId = idAt(*recipe, AdvanceColumn::Material);
  const uint64_t materialPileUid = pileUidOf(role, materialId);  // read now, because commit() can remove the pile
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

// --- Effects ---

// Adds the bonuses of one gem. Its row in ItemBaseData names a *state*, whose row in StateBaseData has a list of
// properties and their increases.
void addGemBonus(const World& world, uint16_t gemId, Properties& properties) {
  constexpr size_t kColumnsPerProperty = 3;
  const int stateId = world.tables["ItemBaseData"][gemId].number(ItemColumn::GemState);
  if (stateId == 0) return;

  const Row& state = world.tables["StateBaseData"][stateId];
  for (size_t offset = 0;; offset += kColumnsPerProperty) {
    const auto property = static_cast<size_t>(state.number(StateColumn::Property + offset));
    const bool isEndOfList = property == 0;
    if (isEndOfList) return;
    properties[property] += static_cast<float>(state.number(StateColumn::Amount + offset));
  }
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
    if (gemId != 0) addGemBonus(world, gemId, properties);
  }
}

}  // namespace peer
