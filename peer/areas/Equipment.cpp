// What heroes wear, and how it gets better.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Deal.h"
#include "peer/Reports.h"

namespace peer {
namespace {

constexpr uint16_t kTakeOff = 0xFFFF;

const Row& rowOf(const World& world, const Equipment& piece) { return world.tables["EquipBaseData"][piece.id]; }

// A hero wears one piece of each kind.
Equipment* wornBy(const World& world, Role& role, const Hero& hero, int kind) {
  const auto piece = std::ranges::find_if(role.equipment, [&](const Equipment& candidate) {
    return candidate.wearer == hero.uid && rowOf(world, candidate).number(4) == kind;
  });
  return piece == role.equipment.end() ? nullptr : &*piece;
}

struct Move {
  uint16_t kind, place;
  Hero* hero;
  Equipment* piece;
};
Move read(Role& role, Reader& request) {
  const uint16_t kind = request.u16(), place = request.u16();
  Hero* hero = find(role.heroes, request.u64());
  return {kind, place, hero, find(role.equipment, request.u64())};
}

// Of the hero's race, and at most ten levels above him.
bool fits(const Session& session, const Move& move) {
  constexpr int kAnyRace = 4, kLevelsAbove = 10;
  if (!move.hero || !move.piece) return false;
  const Row& piece = rowOf(session.world, *move.piece);
  const int race = session.world.tables["HeroBaseData"][move.hero->id].number(7);
  return piece.number(4) == move.kind && (piece.number(3) == kAnyRace || piece.number(3) == race) &&
         piece.number(7) <= session.role->levelOf(*move.hero) + kLevelsAbove;
}

// Gives back the piece that he wore before.
Equipment* putOn(Session& session, const Move& move) {
  Role& role = *session.role;
  const uint64_t formerWearer = move.piece->wearer;
  Equipment* before = wornBy(session.world, role, *move.hero, move.kind);
  if (before) before->wearer = 0;
  move.piece->wearer = move.hero->uid;
  const Hero* former = find(role.heroes, formerWearer);
  if (former && former != move.hero) sendHeroProperties(session, *former);
  return before == move.piece ? nullptr : before;
}

void wear(Session& session, Reader& request) {
  constexpr int16_t kNowhere = -1;
  const Move move = read(*session.role, request);
  if (move.place == kTakeOff) {
    if (!move.hero || !move.piece || move.piece->wearer != move.hero->uid) return session.refuse(Refusal::NotPossible);
    move.piece->wearer = 0;
  } else {
    if (!fits(session, move)) return session.refuse(Refusal::LevelTooLow);
    putOn(session, move);
  }
  sendHeroProperties(session, *move.hero);
  session.send(4, 1,
               Body()
                   .u8(static_cast<uint8_t>(move.kind))
                   .u8(0)
                   .i16(move.place == kTakeOff ? kNowhere : static_cast<int16_t>(move.kind))
                   .u64(move.hero->uid)
                   .u64(move.piece->uid));
}

// The gems go over to the new piece.
void replace(Session& session, Reader& request) {
  const Move move = read(*session.role, request);
  if (!fits(session, move)) return session.refuse(Refusal::LevelTooLow);
  Equipment* before = putOn(session, move);
  if (before) move.piece->gems = std::exchange(before->gems, {});
  sendHeroProperties(session, *move.hero);
  Body body;
  body.u16(move.kind).u64(0).u64(move.piece->uid).u64(move.hero->uid);
  body.u8(static_cast<uint8_t>(move.piece->gems.size()));
  for (const uint16_t gem : move.piece->gems)
    body.u16(gem).u64(gem ? move.piece->uid : 0);  // it lies in the piece
  session.send(4, 16, body);
}

uint32_t enhancementPrice(const Row& row, int level) {
  constexpr int64_t kFactors[] = {0, 4, 2, 1, 1, 1, 2, 2, 1, 2, 2};
  const int64_t limit = row.number(7), factor = kFactors[std::clamp(row.number(4), 0, 10)];
  const int64_t steps = limit ? ((level / 5 + 1) * level + 1) * 400 * limit : (level / 5 + 1) * 2000 * level;
  return static_cast<uint32_t>((steps + 6000) * factor * row.number(5) / 5 / 10);
}

void enhance(Session& session, Reader& request) {
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  request.u8();
  const uint64_t stones = request.u64();
  if (!piece) return session.refuse(Refusal::NotPossible);
  const Row& row = rowOf(session.world, *piece);
  const auto stone = static_cast<uint16_t>(row.number(16));
  const uint32_t price = enhancementPrice(row, piece->enhancement);
  Deal deal(session);
  deal.needs(piece->enhancement < row.number(15), Refusal::NotPossible);
  deal.takes(silver(price)).takes(item(stone, price / 2000 * 10 + 1));
  if (!deal.done()) return;

  const uint32_t quality = static_cast<uint32_t>(row.number(5));
  for (size_t i = 0; i < piece->main.size(); ++i) {
    const auto base = static_cast<uint32_t>(row.number(21 + 2 * i));
    piece->main[i].value += std::max(1u, (piece->enhancement / 5 * quality + 2 * quality) * base / 100);
  }
  ++piece->enhancement;
  role.did(Deed::Enhancement);
  deal.reportMoney();
  if (const Hero* wearer = find(role.heroes, piece->wearer)) sendHeroProperties(session, *wearer);
  session.send(4, 4, Body().u64(piece->uid).u16(piece->enhancement).u64(stones).u32(role.countOf(stone)));
}

void strengthen(const World&, const Role& role, const Hero& hero, Properties& properties) {
  for (const Equipment& piece : role.equipment) {
    if (piece.wearer != hero.uid) continue;
    for (size_t i = 0; i < piece.stats.size(); ++i)
      properties[i] += static_cast<float>(piece.stats[i]);
    for (const Equipment::Value& main : piece.main)
      if (main.property < properties.size()) properties[main.property] += static_cast<float>(main.value);
  }
}

const AddArea equipment({
    .answers = {{4, 1, wear}, {4, 4, enhance}, {4, 16, replace}},
    .strengthen = strengthen,
});

}  // namespace
}  // namespace peer
