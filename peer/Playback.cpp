#include "peer/Playback.h"

#include "peer/Columns.h"
#include "peer/Reports.h"

namespace peer {
namespace {

std::string packed(const FightRecord::Round& round) {
  Body body;
  body.u8(static_cast<uint8_t>(round.size()));
  for (const FightRecord::Action& action : round) {
    body.u8(action.slot).u16(action.skill).i32(action.actorLifeChange).u8(static_cast<uint8_t>(action.targets.size()));
    for (const uint32_t state : action.states) {
      body.u32(state);
    }
    for (const auto& target : action.targets) {
      body.u8(target.slot).u8(target.flags).i32(target.change);
    }
  }
  return body.bytes();
}

}  // namespace

std::vector<Fighter> lineup(const World& world, const Role& role, KnownSkills Hero::* ofLead) {
  std::vector<Fighter> fighters;
  for (const Hero* hero : lineupHeroes(role)) {
    std::vector<int> known;
    const bool isLead = hero == &role.heroes.front();
    for (const uint64_t uid : isLead ? hero->*ofLead : hero->battleSkills) {
      if (const Skill* skill = find(role.skills, uid)) known.push_back(skill->id);
    }
    constexpr int kInner = 2;
    Fighter& fighter = fighters.emplace_back(static_cast<uint8_t>(hero->position), hero->id, role.levelOf(*hero),
                                             totalProperties(world, role, *hero), std::move(known));
    fighter.hasInnerForce = world.tables["HeroBaseData"][hero->id].number(HeroColumn::AttackType) == kInner;
  }
  return fighters;
}

void sendUnits(Session& session, std::initializer_list<const std::vector<Fighter>*> teams) {
  Body units;
  uint8_t count = 0;
  for (const auto* team : teams) {
    // The two fields after the life heal a unit in every round: nobody does here.
    for (const Fighter& fighter : *team) {
      units.u16(fighter.id).i32(fighter.fullLife).u32(0).u32(0);
    }
    count = static_cast<uint8_t>(count + team->size());
  }
  session.send(8, 2, Body().u8(count).raw(units.bytes()));
}

void sendRecord(Session& session, const FightRecord& record, const Body& head) {
  constexpr size_t kPacketHead = 4;
  std::vector<std::string> rounds;
  for (const FightRecord::Round& round : record.rounds) {
    rounds.push_back(packed(round));
  }

  for (size_t next = 0; next < rounds.size();) {
    const bool first = next == 0;
    std::string bytes = first ? head.bytes() : "";
    uint8_t count = 0;
    while (next < rounds.size() && (count == 0 || kPacketHead + bytes.size() + rounds[next].size() <= kLongestBody) &&
           !(session.misbehaviour.shortPackets && count == 1)) {
      bytes += rounds[next++];
      ++count;
    }
    session.send(8, 3, Body().u8(first).u8(count).u8(record.stars).u8(static_cast<uint8_t>(rounds.size())).raw(bytes));
  }
}

bool isBattleDue(const World& world, const Role& role) {
  return world.hasPassed(role.lastBattle + battleInterval(world, role.chapter) * int64_t{1000});
}

Duel fightDuel(World& world, const Role& player, const Role& rival, const DuelRules& rules) {
  constexpr uint8_t kSecondTeam = 8;
  Duel duel{.own = lineup(world, player, &Hero::arenaSkills),
            .rival = lineup(world, rival, &Hero::arenaSkills),
            .record = {}};
  const auto keepFirst = [](std::vector<Fighter>& team, size_t most) {
    team.erase(team.begin() + static_cast<ptrdiff_t>(std::min(team.size(), most)), team.end());
  };
  keepFirst(duel.own, rules.own);
  keepFirst(duel.rival, rules.rivals);
  uint8_t place = 0;
  for (Fighter& fighter : duel.rival) {
    fighter.slot = place++;
  }
  const bool isFirst = !rules.isStrongerFirst || combatPower(world, player) > combatPower(world, rival);
  for (Fighter& fighter : isFirst ? duel.rival : duel.own) {
    fighter.slot += kSecondTeam;
  }
  duel.record = fight(duel.own, duel.rival, world.tables, world.random);
  return duel;
}

void sendRecord(Session& session, const Duel& duel) {
  constexpr uint8_t kAgainstPlayer = 2;
  sendRecord(session, duel.record, Body().u8(kAgainstPlayer).zeros(4 + 16));
  session.role->forgePoints += duel.isWon() ? 10 : 4;
  sendPoints(session);
}

}  // namespace peer
