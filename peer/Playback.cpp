#include "peer/Playback.h"

#include <algorithm>
#include <string>
#include <utility>

#include "peer/Columns.h"
#include "peer/Reports.h"

namespace peer {
namespace {

// The slots before this one belong to the first team.
constexpr uint8_t kFirstSlotOfSecondTeam = 8;

std::string roundBytes(const FightRecord::Round& round) {
  Body body;
  body.u8(static_cast<uint8_t>(round.size()));
  for (const FightRecord::Action& action : round) {
    const auto targetCount = static_cast<uint8_t>(action.targets.size());
    body.u8(action.slot).u16(action.skill).i32(action.actorLifeChange).u8(targetCount);
    for (const uint32_t states : action.states) {
      body.u32(states);
    }
    for (const FightRecord::Target& target : action.targets) {
      body.u8(target.slot).u8(target.flags).i32(target.change);
    }
  }
  return body.bytes();
}

// Removes the last fighters of a team that is larger than the rules of a duel allow.
void limitTeam(std::vector<Fighter>& team, size_t maxSize) {
  const auto size = static_cast<ptrdiff_t>(std::min(team.size(), maxSize));
  team.erase(team.begin() + size, team.end());
}

}  // namespace

// --- The time between battles ---

int battleInterval(const World& world, int chapter) {
  return world.settings.battleInterval.value_or(world.tables["StoryBaseData"][chapter].number(StoryColumn::Interval));
}

bool isBattleDue(const World& world, const Role& role) {
  const int64_t milliseconds = battleInterval(world, role.chapter) * int64_t{1000};
  return world.hasPassed(role.lastBattle + milliseconds);
}

// --- Fights ---

std::vector<Fighter> lineup(const World& world, const Role& role, SkillSlots Hero::* leadSkills) {
  constexpr int kInnerForce = 2;
  std::vector<Fighter> fighters;
  for (const Hero* hero : lineupHeroes(role)) {
    const bool isLead = hero == &role.heroes.front();
    const SkillSlots& skillUids = isLead ? hero->*leadSkills : hero->battleSkills;
    std::vector<int> skillIds;
    for (const uint64_t uid : skillUids) {
      if (const Skill* skill = find(role.skills, uid)) skillIds.push_back(skill->id);
    }

    Fighter& fighter = fighters.emplace_back(static_cast<uint8_t>(hero->position), hero->id, role.levelOf(*hero),
                                             totalProperties(world, role, *hero), std::move(skillIds));
    fighter.hasInnerForce = world.tables["HeroBaseData"][hero->id].number(HeroColumn::AttackType) == kInnerForce;
  }
  return fighters;
}

void sendUnits(Session& session, std::initializer_list<const std::vector<Fighter>*> teams) {
  // Clients can show that fighters gain life and energy in every round. But here, only skills heal fighters, and
  // clients don't receive the energy.
  constexpr uint32_t kLifeGainPerRound = 0, kEnergyGainPerRound = 0;
  uint8_t count = 0;
  Body units;
  for (const std::vector<Fighter>* team : teams) {
    for (const Fighter& fighter : *team) {
      units.u16(fighter.id).i32(fighter.fullLife).u32(kLifeGainPerRound).u32(kEnergyGainPerRound);
      ++count;
    }
  }
  session.send(8, 2, Body().u8(count).raw(units.bytes()));
}

void sendRecord(Session& session, const FightRecord& record, const Body& origin) {
  constexpr size_t kHeadSize = 4;  // bytes before the origin
  const auto totalRounds = static_cast<uint8_t>(record.rounds.size());

  // The content of the next message.
  bool isFirst = true;
  uint8_t roundCount = 0;
  std::string bytes = origin.bytes();
  const auto sendMessage = [&] {
    session.send(8, 3, Body().u8(isFirst).u8(roundCount).u8(record.stars).u8(totalRounds).raw(bytes));
    isFirst = false;
    roundCount = 0;
    bytes.clear();
  };

  // For tests, the server can send each round in a message of its own.
  const bool sendsRoundsSeparately = session.misbehaviour.shortPackets;
  for (const FightRecord::Round& round : record.rounds) {
    const std::string nextRound = roundBytes(round);
    const bool isMessageFull = kHeadSize + bytes.size() + nextRound.size() > kLongestBody;
    if (roundCount > 0 && (isMessageFull || sendsRoundsSeparately)) sendMessage();
    bytes += nextRound;
    ++roundCount;
  }
  if (roundCount > 0) sendMessage();
}

// --- Duels ---

FoughtBattle fightDuel(World& world, const Role& player, const Role& opponent, const DuelRules& rules) {
  FoughtBattle duel{.own = lineup(world, player, &Hero::arenaSkills),
                    .opponents = lineup(world, opponent, &Hero::arenaSkills),
                    .record = {}};
  limitTeam(duel.own, rules.maxOwnHeroes);
  limitTeam(duel.opponents, rules.maxOpponents);

  // Clients show the opponent's heroes without gaps, even if his lineup has empty slots.
  uint8_t slot = 0;
  for (Fighter& fighter : duel.opponents) {
    fighter.slot = slot;
    ++slot;
  }

  const bool isPlayerFirst = !rules.isStrongerFirst || combatPower(world, player) > combatPower(world, opponent);
  std::vector<Fighter>& secondTeam = isPlayerFirst ? duel.opponents : duel.own;
  for (Fighter& fighter : secondTeam) {
    fighter.slot += kFirstSlotOfSecondTeam;
  }
  duel.record = fight(duel.own, duel.opponents, world.tables, world.random);
  return duel;
}

void finishDuel(Session& session, const FoughtBattle& duel) {
  constexpr uint8_t kDuel = 2;
  constexpr uint32_t kForgePointsForVictory = 10, kForgePointsForDefeat = 4;
  sendRecord(session, duel.record, Body().u8(kDuel).zeros(20));
  session.role->forgePoints += duel.isWon() ? kForgePointsForVictory : kForgePointsForDefeat;
  sendPoints(session);
}

}  // namespace peer
