// Divine attributes: special properties that some pieces of equipment have.
//
// A *divine* piece has one or two such attributes. Each of them has reached a certain stage, and a higher stage has a
// stronger effect.
//
// The player raises the first attribute of a piece by feeding other divine pieces to it: up to six at a time, for
// silver. For this, he also gets essences: one for each eaten piece, and one for every ten points of experience. The
// second attribute never rises.
//
// For silver, the player can also move both attributes to an ordinary piece of the same kind.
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
#include "peer/areas/UidList.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
enum EquipmentRequest : uint8_t { TransferDivine = 8, FeedDivine = 9 };

const Row& stageRow(const World& world, uint16_t stageId) { return world.tables["ArtifactBasedata"][stageId]; }

// Equipment::divine has the stages of the first and the second attribute, or 0 for an attribute that the piece lacks.
bool isDivine(const Equipment& piece) { return piece.divine[0] != 0; }
bool hasTwoAttributes(const Equipment& piece) { return piece.divine[1] != 0; }

// --- Experience ---
//
// ArtifactBasedata has the experience that a piece with one attribute needs for each stage. For a piece with two
// attributes, the experience is computed from the *level* of the stage, which is the stage's number. The client
// computes the same values.

// Returns the experience that a piece with two attributes needs to get from a stage with this level to the next one.
int experienceWithTwoAttributes(int stageLevel) { return std::max(1, 3 * (stageLevel - 1)); }

// Returns the experience that the piece needs for its next stage.
int experienceForNextStage(const Equipment& piece, const Row& stage) {
  if (hasTwoAttributes(piece)) return experienceWithTwoAttributes(stage.number(ArtifactColumn::Level));
  return stage.number(ArtifactColumn::Experience);
}

// Returns the total experience that a piece has when it reaches a stage.
int experienceAtStage(const Equipment& piece, const Row& stage) {
  if (!hasTwoAttributes(piece)) return stage.number(ArtifactColumn::TotalExperience);

  // Stages begin with level 1. But the sum begins with level 0, so that a piece has a point at the first stage already.
  int experience = 0;
  for (int level = 0; level < stage.number(ArtifactColumn::Level); ++level) {
    experience += experienceWithTwoAttributes(level);
  }
  return experience;
}

// Returns the experience that another piece gets by eating this one: the total experience of this piece, and some more
// for a second attribute.
int experienceAsFood(const World& world, const Equipment& piece) {
  constexpr int kForSecondAttribute = 9;
  if (!isDivine(piece)) return 0;

  const Row& stage = stageRow(world, piece.divine[0]);
  const int totalExperience = experienceAtStage(piece, stage) + static_cast<int>(piece.divineExperience);
  return hasTwoAttributes(piece) ? totalExperience + kForSecondAttribute : totalExperience;
}

// Raises the first attribute of a piece from stage to stage, as far as the piece's experience allows.
void raiseStage(const World& world, Equipment& piece) {
  if (!isDivine(piece)) return;
  while (true) {
    const Row& stage = stageRow(world, piece.divine[0]);
    const uint16_t nextStageId = idAt(stage, ArtifactColumn::Next);
    const int needed = experienceForNextStage(piece, stage);
    const bool isHighestStage = nextStageId == 0;
    if (isHighestStage || static_cast<int>(piece.divineExperience) < needed) return;

    piece.divineExperience -= static_cast<uint32_t>(needed);
    piece.divine[0] = nextStageId;
  }
}

// Raises the attributes of all pieces that have enough experience. Usually no piece has, because feeding raises the
// attribute at once. But a new version of the table can require less experience than before.
void raiseStages(World& world, Role& role) {
  for (Equipment& piece : role.equipment) {
    raiseStage(world, piece);
  }
}

// --- Feeding divine pieces ---

// Returns whether the player can use up a piece as food.
bool canBeFood(const Equipment& piece) {
  const bool isInUse = piece.wearer != 0 || piece.hasGems();
  return isDivine(piece) && !isInUse;
}

// Feeds divine pieces (the food) to another divine piece (the eater), for silver. The player also gets essences for
// this.
void feedDivine(Session& session, Reader& request) {
  constexpr uint16_t kEssence = 1200;
  constexpr int kMaxFood = 6;
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t pieceUid = request.u64();
  const uint8_t foodCount = request.u8();
  const Equipment* eater = find(role.equipment, pieceUid);
  const bool isCountValid = foodCount >= 1 && foodCount <= kMaxFood;
  if (!eater || !isDivine(*eater) || !isCountValid) return session.refuse(Refusal::NotPossible);

  const std::vector<uint64_t> foodUids = readUids(request, foodCount);
  Transaction transaction(session);
  int experience = 0;
  for (const uint64_t foodUid : foodUids) {
    const Equipment* food = find(role.equipment, foodUid);
    const bool canBeEaten = food && food != eater && canBeFood(*food);
    transaction.require(canBeEaten, Refusal::NotPossible).addCost(foodUid);
    if (canBeEaten) experience += experienceAsFood(world, *food);
  }
  const int pieceLevel = equipmentRow(world, *eater).number(EquipmentColumn::LevelLimit);
  const int pricePerPoint = 100 * pieceLevel * pieceLevel;
  transaction.addCost(silver(static_cast<uint32_t>(pricePerPoint * experience)));
  if (!transaction.commit()) return;

  const auto essenceCount = static_cast<uint32_t>(foodCount + experience / 10);
  const std::vector<Gain> essences = give(world, role, item(kEssence, essenceCount));

  // The food was removed from the list, so the eater must be found again.
  Equipment& piece = *find(role.equipment, pieceUid);
  piece.divineExperience += static_cast<uint32_t>(experience);
  raiseStage(world, piece);

  transaction.sendBalances();
  sendWearerProperties(session, piece);
  constexpr uint8_t kRewardCount = 1;  // the essences
  session.send(4, FeedDivine,
               Body()
                   .u64(pieceUid)
                   .u16(piece.divine[0])
                   .u16(piece.divine[1])
                   .u32(piece.divineExperience)
                   .raw(uidList(foodUids).bytes())
                   .u8(kRewardCount)
                   .raw(rewardRecord(essences.front()).bytes()));
}

// --- Transferring divine attributes ---

int64_t square(int64_t number) { return number * number; }

// Returns the price of a transfer in silver: a base price, and a surcharge if the new piece has a higher level than the
// old one. The surcharge also rises with the stage of the first attribute. The client computes the same price.
int64_t transferPrice(const World& world, const Equipment& from, const Equipment& to) {
  const int64_t level = equipmentRow(world, from).number(EquipmentColumn::LevelLimit);
  const int64_t newLevel = equipmentRow(world, to).number(EquipmentColumn::LevelLimit);
  const int64_t higherLevel = std::max(level, newLevel);
  const int64_t stageLevel = stageRow(world, from.divine[0]).number(ArtifactColumn::Level);
  const int64_t surchargeFactor = (square(higherLevel) - square(level)) * square(stageLevel);
  return hasTwoAttributes(from) ? 80000 + 140 * surchargeFactor : 10000 + 100 * surchargeFactor;
}

// Moves the divine attributes of a piece to an ordinary piece of the same kind, for silver.
void transferDivine(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  Equipment* from = find(role.equipment, request.u64());
  Equipment* to = find(role.equipment, request.u64());
  const bool isFromDivineToOrdinary = from && to && isDivine(*from) && !isDivine(*to);
  if (!isFromDivineToOrdinary) return session.refuse(Refusal::NotPossible);

  const int kind = equipmentRow(world, *from).number(EquipmentColumn::Type);
  const int newKind = equipmentRow(world, *to).number(EquipmentColumn::Type);
  if (kind != newKind) return session.refuse(Refusal::NotPossible);

  // The price can be too high for the 32 bits of a transaction's cost. So require() compares it with the balance before
  // it is cut to 32 bits.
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

// --- Effects ---

// Returns the index of the property that a stage raises. ArtifactBasedata has the same indexes as Properties, except
// for the critical damage.
size_t propertyOf(const Row& stage) {
  constexpr int kCriticalDamageInTable = 36;
  const int property = stage.number(ArtifactColumn::Property);
  return property == kCriticalDamageInTable ? size_t{Properties::CriticalDamage} : static_cast<size_t>(property);
}

const AddArea divineAttributes({
    .requestHandlers = {{4, TransferDivine, transferDivine}, {4, FeedDivine, feedDivine}},
    .onDayStart = raiseStages,
});

}  // namespace

void addDivineBonuses(const World& world, const Role& role, const Equipment& piece, Properties& properties) {
  // The table has hundredths of a percent, and the raised properties are fractions.
  constexpr float kHundredthsOfPercentInWhole = 10000;
  for (const uint16_t stageId : activeDivineStages(world, role, piece)) {
    if (stageId == 0) continue;
    const Row& stage = stageRow(world, stageId);
    const auto bonus = static_cast<float>(stage.number(ArtifactColumn::Value));
    properties[propertyOf(stage)] += bonus / kHundredthsOfPercentInWhole;
  }
}

}  // namespace peer
