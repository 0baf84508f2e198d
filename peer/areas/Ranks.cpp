// The ranking of equipment: the twenty best pieces of each kind that heroes wear, with their owners.
#include <algorithm>
#include <functional>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"

namespace peer {
namespace {

// Returns the number by which pieces are compared: the sum of the main properties, raised by each enhancement, and the
// properties from reforging, which count twice.
uint32_t pieceScore(const World& world, const Equipment& piece) {
  uint32_t mainValues = piece.main[0].value + piece.main[1].value;
  const int mainProperty = piece.main[0].property;
  const bool isLifeOrEnergy = mainProperty == Properties::Life || mainProperty == Properties::Energy;
  if (isLifeOrEnergy) mainValues /= 10;  // as in the combat power

  const int growthPerEnhancement = world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::ScoreGrowth);
  const int percent = 100 + piece.enhancement * growthPerEnhancement / 100;

  int reforgedValues = 0;
  for (const int value : piece.stats) {
    reforgedValues += 2 * value;
  }
  return mainValues * static_cast<uint32_t>(percent) / 100 + static_cast<uint32_t>(reforgedValues);
}

struct RankedPiece {
  uint32_t score;
  const Role* owner;
  const Equipment* piece;
};

// Returns the best pieces of a kind among all players and bots, the best first.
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
  const Equipment& piece = *ranked.piece;
  Body body;
  body.u32(ranked.owner->id).text(ranked.owner->name, 32).u16(piece.id).zeros(2).u32(ranked.score);
  return body.to(102).u16(piece.divine[0]).u16(piece.divine[1]).to(120);
}

constexpr uint8_t kEquipmentRanking = 10;  // sub id of main id 10, of the request and of its reply

void sendEquipmentRanking(Session& session, Reader& request) {
  const uint16_t kind = request.u16();
  const std::vector<RankedPiece> pieces = bestPieces(session.world, kind);

  // The message could contain several groups, and continue in further messages.
  constexpr uint8_t kIsFirst = 1, kIsLast = 1;
  constexpr uint16_t kGroups = 1;
  Body body;
  body.u8(kIsFirst).u8(kIsLast).zeros(1).u16(kGroups).u16(kind).u16(static_cast<uint16_t>(pieces.size()));
  for (const RankedPiece& piece : pieces) {
    body.raw(pieceRecord(piece).bytes());
  }
  session.send(10, kEquipmentRanking, body);
}

const AddArea ranks({.requestHandlers = {{10, kEquipmentRanking, sendEquipmentRanking}}});

}  // namespace
}  // namespace peer
