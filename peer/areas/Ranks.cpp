// The ranking of equipment. For each kind of equipment, it contains the twenty best pieces that heroes wear, with their
// owners.
#include <algorithm>
#include <functional>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"

namespace peer {
namespace {

// Returns the score of a piece, which decides its rank. Clients calculate the score in the same way. It is the sum of
// two parts: the main properties, which count more with each enhancement, and twice the stats.
uint32_t pieceScore(const World& world, const Equipment& piece) {
  uint32_t mainScore = piece.main[0].value + piece.main[1].value;

  // Only a tenth of life and energy counts, as in the combat power. If the first main property is one of these, both
  // main properties are divided.
  const int firstProperty = piece.main[0].property;
  const bool isLifeOrEnergy = firstProperty == Properties::Life || firstProperty == Properties::Energy;
  if (isLifeOrEnergy) mainScore /= 10;

  // Each level of enhancement adds hundredths of a percent.
  const int growthPerLevel = world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::ScoreGrowth);
  const int percent = 100 + piece.enhancement * growthPerLevel / 100;
  mainScore = mainScore * static_cast<uint32_t>(percent) / 100;

  int statScore = 0;
  for (const int stat : piece.stats) {
    statScore += 2 * stat;
  }
  return mainScore + static_cast<uint32_t>(statScore);
}

// A piece in the ranking.
struct RankedPiece {
  uint32_t score;
  const Role* owner;
  const Equipment* piece;
};

// Returns the best pieces of a kind that the heroes of all players and bots wear, the best first.
std::vector<RankedPiece> bestPieces(const World& world, int kind) {
  constexpr size_t kMostPieces = 20;
  std::vector<RankedPiece> ranking;
  for (const Role* player : world.players()) {
    for (const Equipment& piece : player->equipment) {
      const bool isOfKind = world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::Type) == kind;
      if (piece.wearer && isOfKind) ranking.push_back({pieceScore(world, piece), player, &piece});
    }
  }
  std::ranges::stable_sort(ranking, std::greater(), &RankedPiece::score);
  ranking.resize(std::min(ranking.size(), kMostPieces));
  return ranking;
}

Body pieceRecord(const RankedPiece& ranked) {
  constexpr size_t kDivineOffset = 102, kRecordSize = 120;
  const Equipment& piece = *ranked.piece;
  Body body;
  body.u32(ranked.owner->id).text(ranked.owner->name, 32).u16(piece.id).zeros(2).u32(ranked.score);
  return body.padTo(kDivineOffset).u16(piece.divine[0]).u16(piece.divine[1]).padTo(kRecordSize);
}

constexpr uint8_t kEquipmentRanking = 10;  // sub id of the request and its reply

// Sends the ranking of one kind of equipment.
void sendEquipmentRanking(Session& session, Reader& request) {
  // The format allows several kinds of equipment in one message, and rankings that need several messages. Here, one
  // message has the whole ranking of one kind.
  constexpr uint8_t kIsFirstMessage = 1;
  constexpr uint8_t kIsLastMessage = 1;
  constexpr uint16_t kGroupCount = 1;

  const uint16_t kind = request.u16();
  const std::vector<RankedPiece> pieces = bestPieces(session.world, kind);
  const auto pieceCount = static_cast<uint16_t>(pieces.size());
  Body body;
  body.u8(kIsFirstMessage).u8(kIsLastMessage).zeros(1).u16(kGroupCount).u16(kind).u16(pieceCount);
  for (const RankedPiece& piece : pieces) {
    body.raw(pieceRecord(piece).bytes());
  }
  session.send(10, kEquipmentRanking, body);
}

const AddArea ranks({.requestHandlers = {{10, kEquipmentRanking, sendEquipmentRanking}}});

}  // namespace
}  // namespace peer
