// Divine attributes: special properties that some pieces of equipment have.
//
// A *divine* piece has one or two such attributes. Each attribute has stages, and a higher stage has a stronger effect.
// The player raises the first attribute by feeding other divine pieces to the piece: up to six at a time, for silver.
// He gets some essences back. He can also move the attributes to another piece of the same kind, for silver.
#include "peer/areas/DivineAttributes.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/Equipment.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
enum EquipmentRequest : uint8_t { TransferDivine = 8, FeedDivine = 9 };

const Row& stageRow(const World& world, uint16_t stageId) { return world.tables["ArtifactBasedata"][stageId]; }

// --- Experience ---
//
// The table has the experience for pieces with one attribute. Pieces with two attributes need other amounts, which the
// client computes in the same way.

// Returns the experience that a piece needs for the next stage of its first attribute.
int experienceForNextStage(const Equipment& piece, const Row& stage) {
  const bool hasTwoAttributes = piece.divine[1] != 0;
  if (!hasTwoAttributes) return stage.number(ArtifactColumn::Experience);
  return std::max(1, 3 * (stage.number(ArtifactColumn::Level) - 1));
}

// Returns the experience that a piece with two attributes gives as food when it has just reached a stage.
int foodValueOfStage(int stageLevel) {
  if (stageLevel <= 0) return 0;
  if (stageLevel <= 2) return stageLevel;
  return (stageLevel - 1) * (3 * stageLevel - 6) / 2 + 2;
}

// Returns the experience that another piece gains if this one is fed to it.
int experienceAsFood(const World& world, const Equipment& piece) {
  constexpr int kForSecondAttribute = 9;
  if (!piece.divine[0]) return 0;

  const Row& stage = stageRow(world, piece.divine[0]);
  const int withinStage = static_cast<int>(piece.divineExperience);
  const bool hasTwoAttributes = piece.divine[1] != 0;
  if (!hasTwoAttributes) return stage.number(ArtifactColumn::TotalExperience) + withinStage;
  return foodValueOfStage(stage.number(ArtifactColumn::Level)) + withinStage + kForSecondAttribute;
}

// Raises the first attribute as far as the experience of the piece allows.
void raiseStage(const World& world, Equipment& piece) {
  while (piece.divine[0]) {
    const Row& stage = stageRow(world, piece.divine[0]);
    const uint16_t nextStageId = idAt(stage, ArtifactColumn::Next);
    const int needed = experienceForNextStage(piece, stage);
    if (!nextStageId || static_cast<int>(piece.divineExperience) < needed) return;

    piece.divineExperience -= static_cast<uint32_t>(needed);
    piece.divine[0] = nextStageId;
  }
}

// --- Feeding and transfer ---

// Returns whether a piece can be fed to another one.
bool isFoodFor(const Equipment& fedPiece, const Equipment& piece) {
  const bool isInUse = piece.wearer != 0 || piece.hasGems();
  return piece.divine[0] && !isInUse && piece.uid != fedPiece.uid;
}

void feedDivine(Session& session, Reader& request) {
  constexpr uint16_t kEssence = 1200;
  constexpr int kMaxFood = 6;
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t pieceUid = request.u64();
  const uint8_t foodCount = request.u8();
  const Equipment* fedPiece = find(role.equipment, pieceUid);
  const bool isCountValid = foodCount >= 1 && foodCount <= kMaxFood;
  if (!fedPiece || !fedPiece->divine[0] || !isCountValid) return session.refuse(Refusal::NotPossible);

  Transaction transaction(session);
  Body foodUids;
  int experience = 0;
  for (int i = 0; i < foodCount; ++i) {
    const uint64_t foodUid = request.u64();
    const Equipment* food = find(role.equipment, foodUid);
    const bool isFood = food && isFoodFor(*fedPiece, *food);
    transaction.require(isFood, Refusal::NotPossible).addCost(foodUid);
    if (isFood) experience += experienceAsFood(world, *food);
    foodUids.u64(foodUid);
  }
  const int pieceLevel = equipmentRow(world, *fedPiece).number(EquipmentColumn::LevelLimit);
  transaction.addCost(silver(static_cast<uint32_t>(pieceLevel * pieceLevel * 100 * experience)));
  if (!transaction.commit()) return;

  const auto essenceCount = static_cast<uint32_t>(foodCount + experience / 10);
  const std::vector<Gain> essences = give(world, role, item(kEssence, essenceCount));
  Equipment& piece = *find(role.equipment, pieceUid);  // removing the food has moved it in the list
  piece.divineExperience += static_cast<uint32_t>(experience);
  raiseStage(world, piece);

  transaction.sendBalances();
  sendWearerProperties(session, piece);
  constexpr uint8_t kGains = 1;
  session.send(4, FeedDivine,
               Body()
                   .u64(pieceUid)
                   .u16(piece.divine[0])
                   .u16(piece.divine[1])
                   .u32(piece.divineExperience)
                   .u8(foodCount)
                   .raw(foodUids.bytes())
                   .u8(kGains)
                   .raw(reward(essences.front()).bytes()));
}

// Returns the price of a transfer in silver. It rises with the stage, and with the number of levels by which the new
// piece is above the old one. The client computes the same price.
int64_t transferPrice(const World& world, const Equipment& from, const Equipment& to) {
  const int64_t level = equipmentRow(world, from).number(EquipmentColumn::LevelLimit);
  const int64_t newLevel = equipmentRow(world, to).number(EquipmentColumn::LevelLimit);
  const int64_t levelsAbove = std::max<int64_t>(0, newLevel - level);
  const int64_t stageLevel = stageRow(world, from.divine[0]).number(ArtifactColumn::Level);
  const int64_t growth = levelsAbove * stageLevel * stageLevel;

  const bool hasTwoAttributes = from.divine[1] != 0;
  if (hasTwoAttributes) return (140 * levelsAbove + 280 * level) * growth + 80000;
  return (100 * levelsAbove + 200 * level) * growth + 10000;
}

void transferDivine(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  Equipment* from = find(role.equipment, request.u64());
  Equipment* to = find(role.equipment, request.u64());
  const bool isFromDivineToOrdinary = from && to && from->divine[0] && !to->divine[0];
  if (!isFromDivineToOrdinary) return session.refuse(Refusal::NotPossible);

  const int kind = equipmentRow(world, *from).number(EquipmentColumn::Type);
  const int newKind = equipmentRow(world, *to).number(EquipmentColumn::Type);
  if (kind != newKind) return session.refuse(Refusal::NotPossible);

  // The price can exceed the range of a Thing's count, so it needs a check of its own.
  const int64_t price = transferPrice(world, *from, *to);
  Transaction transaction(session);
  transaction.require(price <= role.silver, Refusal::TooLittleSilver).addCost(silver(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  to->divine = std::exchange(from->divine, {});
  to->divineExperience = std::exchange(from->divineExperience, 0);
  transaction.sendBalances();
  sendWearerProperties(session, *from);
  sendWearerProperties(session, *to);
  session.send(4, TransferDivine, Body().u64(from->uid).u64(to->uid));
}

// Raises the stages of all pieces that have enough experience. Feeding does the same for a single piece, but a new
// version of the table can require less experience than before.
void raiseStages(World& world, Role& role) {
  for (Equipment& piece : role.equipment) {
    raiseStage(world, piece);
  }
}

const AddArea divineAttributes({
    .requestHandlers = {{4, TransferDivine, transferDivine}, {4, FeedDivine, feedDivine}},
    .onDayStart = raiseStages,
});

}  // namespace

void addDivineBonuses(const World& world, const Role& role, const Equipment& piece, Properties& properties) {
  constexpr int kCriticalForce = 36;  // its number in the table of stages, which differs from that of the property
  for (const uint16_t stageId : activeDivine(world, role, piece)) {
    if (!stageId) continue;
    const Row& stage = stageRow(world, stageId);
    const int tableProperty = stage.number(ArtifactColumn::Property);
    const int property = tableProperty == kCriticalForce ? int{Properties::CriticalForce} : tableProperty;
    const int hundredthsOfPercent = stage.number(ArtifactColumn::Value);
    properties[static_cast<size_t>(property)] += static_cast<float>(hundredthsOfPercent) / 10000;
  }
}

}  // namespace peer
