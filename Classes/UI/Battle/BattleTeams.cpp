#include "Classes/UI/Battle/BattleTeams.h"

#include <algorithm>

#include "Classes/Base/RolesAnimations.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Skills.h"

namespace Halvorn {
namespace {

using Data::Against;
using Data::g_BattleData;
using Data::g_player;

// --- Positions ---

// Returns the position of a *spot*, one of the eight points where the fighters of a team stand. `height` is the height
// of the fighter's figure.
//
// The first three spots are in a vertical line. They are so far apart that a fighter's name and bars fit between his
// head and the feet of the fighter above him. The other spots are in the gaps behind and in front of this line, so that
// all names can be read.
engine::Point positionOfSpot(Side side, size_t spot, float height) {
  constexpr float kMiddleX = 251;  // middle of the battlefield
  constexpr float kLineToMiddle = 127;
  struct Spot {
    float inFrontOfLine;  // distance from the line, negative behind it
    float y;
  };
  constexpr Spot kSpots[kFightersOnASide] = {
      {0, 326},   {0, 460},   {0, 196},                          // in the line
      {-74, 244}, {-74, 388}, {62, 264}, {62, 402}, {-74, 500},  // in the gaps
  };

  const float distanceToMiddle = kLineToMiddle - kSpots[spot].inFrontOfLine;
  const float x = side == Side::Left ? kMiddleX - distanceToMiddle : kMiddleX + distanceToMiddle;
  const float highestY = kHighestHead - height;  // tall fighters in the upper row stand a little lower
  return {x, std::min(kSpots[spot].y, highestY)};
}

// --- Fighters ---

// Sets the fighter's appearance in battles: his size, and how he attacks. The tables of heroes and monsters have the
// same columns for this.
template <class Row>
void setAppearance(Fighter& fighter, const Row& row) {
  if (row.height > 0) fighter.height = kFigureScale * row.height;
  const bool attacksFromDistance = row.distanceAttackType == 0;
  fighter.leaps = !attacksFromDistance;
  fighter.landing = {static_cast<float>(row.attackOffsetX), static_cast<float>(row.attackOffsetY)};
}

Fighter createHero(const SHeroBaseData& row, int level, const std::string& name) {
  Fighter fighter;
  fighter.present = true;
  fighter.name = name;
  fighter.level = level;
  fighter.heroId = row.id;
  fighter.icon = row.icon;
  setAppearance(fighter, row);

  const int characterClass = row.race;
  const bool isLeadHero = row.icon <= kLastLeadIcon;
  if (isLeadHero) fighter.weapon = characterClass;
  fighter.attackAnimation = RolesAnimations::getInstance().getRoleAnimations(row.id).attack;
  return fighter;
}

Fighter createMonster(const SMonsterBaseData& row) {
  Fighter fighter;
  fighter.present = true;
  fighter.name = row.name;
  fighter.level = row.level;
  fighter.icon = row.picture;
  setAppearance(fighter, row);
  for (size_t slot = 0; slot < fighter.skills.size(); ++slot) {
    fighter.skills[slot] = static_cast<uint16_t>(row.skills[slot]);
  }
  return fighter;
}

// --- Teams ---

// Returns the player's lineup.
Team createOwnTeam() {
  Team team;
  for (size_t place = 0; place < Data::kLineupSlots; ++place) {
    const Data::CHero* hero = g_player.GetHeroFromDisplayList(place);
    if (!hero || !hero->GetBase()) continue;

    Fighter& fighter = team[place];
    const bool isLeadHero = place == 0;
    if (isLeadHero) {
      fighter = createHero(*hero->GetBase(), g_player.level, g_player.name);
      fighter.reincarnation = Data::g_skills.pReincarnationInfo.level;
      fighter.maxEnergy = static_cast<int>(hero->properties[Data::PROPERTY_ENERGY]);
      fighter.energy = fighter.maxEnergy;
    } else {
      fighter = createHero(*hero->GetBase(), hero->GetLevel(), hero->GetItemName());
    }
    for (size_t slot = 0; slot < fighter.skills.size(); ++slot) {
      fighter.skills[slot] = hero->getSkillId(slot);
    }
  }
  return team;
}

Team createMonsters() {
  Team team;
  for (size_t place = 0; place < team.size(); ++place) {
    const int id = g_BattleData.monsters[place].id;
    const auto* row = id ? tables().monsterBaseDataList.GetMonsterBaseByID(id) : nullptr;
    if (row) team[place] = createMonster(*row);
  }
  return team;
}

// Returns the heroes of an opponent in the arena or the season. The levels of his partners are unknown, because the
// server doesn't send them.
template <class Opponent>
Team createOpponents(const Opponent& opponent, int reincarnation) {
  constexpr int kUnknownLevel = 0;
  Team team;
  for (size_t place = 0; place < team.size(); ++place) {
    const int id = opponent.heroes[place].id;
    const auto* row = id ? tables().heroBaseDataList.GetHeroBaseByID(id) : nullptr;
    if (!row) continue;

    const bool isLeadHero = place == 0;
    if (isLeadHero) {
      team[place] = createHero(*row, opponent.level, GameNet::textOf(opponent.name));
    } else {
      team[place] = createHero(*row, kUnknownLevel, row->name);
    }
  }
  team[0].reincarnation = reincarnation;
  return team;
}

// Returns a team that consists of the lead hero of the player who owns the robbed escort. He defends the escort alone.
Team createEscortDefender() {
  const GameNet::EscortDefender& defender = Data::g_guild.PlunderInfo;
  const auto* row = tables().heroBaseDataList.GetHeroBaseByID(defender.hero.id);
  if (!row) return {};

  const GameNet::_SConvoyMember& owner = Data::robbedEscort().members[0];
  const int shownLevel = std::max<int>(owner.level, 1);  // 0 would mean an unknown level
  Team team;
  team[0] = createHero(*row, shownLevel, GameNet::textOf(defender.name));
  team[0].reincarnation = owner.reincarnation;
  return team;
}

// --- Slots, life and positions of the fighters ---

// Returns whether the player's team has the slots 0 to 7 in the record of a duel. The server gives them to the team
// with the higher combat power. In the guided duel, the player's team always has them.
bool hasFirstSlots(int64_t opponentsCombatPower) {
  constexpr int64_t kGuidedDuel = -1;  // combat power of the invented opponent
  if (opponentsCombatPower == kGuidedDuel) return true;
  const int32_t ownCombatPower = g_player.UpdateBattleValue();
  return ownCombatPower > opponentsCombatPower;
}

// Sets the life of each fighter, and the life and energy that he gains each round.
void setLifeAndGains(Team& team, Side side) {
  // The record lists these numbers for the player's team first, even if this team has the slots 8 to 15 in the rounds.
  const size_t firstIndex = side == Side::Left ? 0 : kFightersOnASide;
  for (size_t place = 0; place < team.size(); ++place) {
    const size_t index = firstIndex + place;
    Fighter& fighter = team[place];
    fighter.life = g_BattleData.life[index];
    fighter.maxLife = g_BattleData.maxLife[index];
    fighter.lifeGain = g_BattleData.lifeGain[index];
    fighter.energyGain = g_BattleData.energyGain[index];
  }
}

// Sets the position of each fighter. The fighter at `firstPlace` gets the first spot, and those after him the next
// ones. The fighters before `firstPlace` get the remaining spots.
void setPositions(Team& team, Side side, size_t firstPlace) {
  // The first three spots are far apart. Further fighters stand between them (see positionOfSpot).
  constexpr int kDistantSpots = 3;
  const bool isCrowded = std::ranges::count(team, true, &Fighter::present) > kDistantSpots;
  for (size_t place = 0; place < team.size(); ++place) {
    const size_t spot = (place + team.size() - firstPlace) % team.size();
    Fighter& fighter = team[place];
    fighter.home = positionOfSpot(side, spot, fighter.height);
    fighter.isCrowded = isCrowded;
  }
}

}  // namespace

Team ownTeamBeforeBattle() {
  Team team = createOwnTeam();
  for (size_t place = 0; place < team.size(); ++place) {
    Fighter& fighter = team[place];
    fighter.life = 1;  // any equal numbers mean full life
    fighter.maxLife = 1;
    fighter.home = positionOfSpot(Side::Left, place, fighter.height);
  }
  return team;
}

BattleTeams readTeams(Against against) {
  BattleTeams teams{.left = createOwnTeam(), .right = {}, .leftIsFirst = true};
  switch (against) {
    case Against::Monsters:
      teams.right = createMonsters();
      break;

    case Against::Escort:
      teams.right = createEscortDefender();
      break;

    case Against::OtherServer: {
      constexpr int kUnknownReincarnation = 0;
      const GameNet::SeasonOpponent& opponent = Data::g_arena.crossPlayerInfo;
      teams.right = createOpponents(opponent, kUnknownReincarnation);
      teams.leftIsFirst = hasFirstSlots(static_cast<int32_t>(opponent.combatPower));
      // Only the first heroes of the player's lineup fight in the season. The server sends the others with 0 life.
      for (size_t place = 0; place < teams.left.size(); ++place) {
        if (g_BattleData.maxLife[place] == 0) teams.left[place] = {};
      }
      break;
    }

    case Against::ArenaOpponent:
    case Against::Masters: {
      const GameNet::_t_SRankInfo& opponent = Data::g_arena.RankPlayerInfo;
      teams.right = createOpponents(opponent, opponent.reincarnation);
      teams.leftIsFirst = hasFirstSlots(opponent.combatPower);
      break;
    }
  }

  setLifeAndGains(teams.left, Side::Left);
  setLifeAndGains(teams.right, Side::Right);

  // The places before a chapter's boss are empty. So he gets the first spot, like the first fighter of any other team.
  const bool isBossBattle = against == Against::Monsters && g_BattleData.isBoss();
  const size_t firstOpponent = isBossBattle ? Data::CBattleData::kBossIndex : 0;
  setPositions(teams.left, Side::Left, 0);
  setPositions(teams.right, Side::Right, firstOpponent);
  return teams;
}

}  // namespace Halvorn
