// The list of the best equipment.
#include <algorithm>
#include <functional>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"

namespace peer {
namespace {

constexpr size_t kLongestList = 20;

// What a piece is worth: what it gives, more with each enhancement, and what reforging has made of it.
uint32_t score(const World& world, const Equipment& piece) {
  uint32_t given = piece.main[0].value + piece.main[1].value;
  const int kind = piece.main[0].property;
  if (kind == Properties::Life || kind == Properties::Energy) given /= 10;  // as in the strength of heroes
  int reforged = 0;
  for (const int stat : piece.stats) {
    reforged += 2 * stat;
  }
  const int growth =
      100 + piece.enhancement * world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::ScoreGrowth) / 100;
  return given * static_cast<uint32_t>(growth) / 100 + static_cast<uint32_t>(reforged);
}

struct Ranked {
  uint32_t score;
  const Role* owner;
  const Equipment* piece;
};

std::vector<Ranked> bestPieces(const World& world, int kind) {
  std::vector<Ranked> pieces;
  for (const Role* player : world.players()) {
    for (const Equipment& piece : player->equipment) {
      if (piece.wearer && world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::Type) == kind) {
        pieces.push_back({score(world, piece), player, &piece});
      }
    }
  }
  std::ranges::stable_sort(pieces, std::greater(), &Ranked::score);
  pieces.resize(std::min(pieces.size(), kLongestList));
  return pieces;
}

void giveBestPieces(Session& session, Reader& request) {
  const uint16_t kind = request.u16();
  const std::vector<Ranked> pieces = bestPieces(session.world, kind);
  Body body;
  body.u8(1).u8(1).u8(0).u16(1).u16(kind).u16(static_cast<uint16_t>(pieces.size()));  // one packet, one group
  for (const auto& [points, owner, piece] : pieces) {
    Record record(120);
    record.set<uint32_t>(0, owner->id).text(4, owner->name, 32).set<uint16_t>(36, piece->id).set<uint32_t>(40, points);
    record.set<uint16_t>(102, piece->divine[0]).set<uint16_t>(104, piece->divine[1]);
    body.raw(record.bytes());
  }
  session.send(10, 10, body);
}

const AddArea ranks({.requestHandlers = {{10, 10, giveBestPieces}}});

}  // namespace
}  // namespace peer
