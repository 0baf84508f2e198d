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

// Returns the position of a place on the battlefield. `height` is the height of the figure.
//
// The first three fighters stand in a line, one above the other. Each has enough room for the name and the bars below
// the feet of the next one. The others stand in the gaps behind and in front of this line, so that all names can be
// read.
engine::Point positionOf(Side side, size_t place, float height) {
  constexpr float kMiddle = 251;  // of the battlefield
  constexpr float kLineToMiddle = 127;
  constexpr float kBehind = -74;
  constexpr float kInFront = 62;
  // Distance from the line, and height on the screen.
  constexpr engine::Point kPlaces[kFightersOnASide] = {
      {0, 326}, {0, 460}, {0, 196}, {kBehind, 244}, {kBehind, 388}, {kInFront, 264}, {kInFront, 402}, {kBehind, 500}};

  const float offset = kPlaces[place].x - kLineToMiddle;
  const float highestY = kHighestHead - height;  // tall fighters in the upper row stand a little lower
  return {side == Side::Left ? kMiddle + offset : kMiddle - offset, std::min(kPlaces[place].y, highestY)};
}

// --- Fighters ---

Fighter createHero(const SHeroBaseData& row, int level, const std::string& name) {
  constexpr int kLastLeadIcon = 9;
  Fighter fighter;
  fighter.present = true;
  fighter.name = name;
  fighter.level = level;
  fighter.heroId = row.id;
  fighter.icon = row.icon;
  // Only lead heroes fight with the weapon of their character class.
  if (row.icon <= kLastLeadIcon) fighter.weapon = row.race;
  if (row.height > 0) fighter.height = kFigureScale * row.height;
  fighter.leaps = row.distanceAttackType != 0;
  fighter.landing = {static_cast<float>(row.attackOffsetX), static_cast<float>(row.attackOffsetY)};
  fighter.attackAnimation = RolesAnimations::getInstance().getRoleAnimations(row.id).attack;
  return fighter;
}

Fighter createMonster(const SMonsterBaseData& row) {
  Fighter fighter;
  fighter.present = true;
  fighter.name = row.name;
  fighter.level = row.level;
  fighter.icon = row.picture;
  if (row.height > 0) fighter.height = kFigureScale * row.height;
  fighter.leaps = row.distanceAttackType != 0;
  fighter.landing = {static_cast<float>(row.attackOffsetX), static_cast<float>(row.attackOffsetY)};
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

// Returns another player's heroes. The messages about the arena and the season contain only the level of the lead hero.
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

// Returns the lead hero of the player who owns the robbed escort. He defends it alone.
Team createEscortDefender() {
  const GameNet::EscortDefender& defender = Data::g_guild.PlunderInfo;
  const auto* row = tables().heroBaseDataList.GetHeroBaseByID(defender.hero.id);
  if (!row) return {};

  const GameNet::_SConvoyMember& owner = Data::robbedEscort().members[0];
  Team team;
  team[0] = createHero(*row, std::max<int>(owner.level, 1), GameNet::textOf(defender.name));
  team[0].reincarnation = owner.reincarnation;
  return team;
}

// --- Numbers from the record ---

// Returns whether the player's lineup is stronger than that of the opponent. The server gives the slots 0 to 7 to the
// stronger team.
bool isStrongerThan(int64_t opponentsCombatPower) {
  constexpr int64_t kGuidedDuel = -1;  // in the duel of the beginner's guide, the player always has the slots 0 to 7
  if (opponentsCombatPower == kGuidedDuel) return true;
  const int32_t ownCombatPower = g_player.UpdateBattleValue();
  return ownCombatPower > opponentsCombatPower;
}

// Sets the life, the gains of each round and the positions of a team. `bossPlace` is the place of a chapter's boss, or
// 0. The boss stands in the position of the first fighter, and his followers in the next ones.
void setNumbers(Team& team, Side side, size_t bossPlace) {
  const auto fighterCount = std::ranges::count(team, true, &Fighter::present);
  for (size_t place = 0; place < team.size(); ++place) {
    Fighter& fighter = team[place];
    // These arrays always begin with the player's team, even if it has the slots from 8 on in the rounds.
    const size_t index = side == Side::Left ? place : kFightersOnASide + place;
    fighter.life = g_BattleData.life[index];
    fighter.maxLife = g_BattleData.maxLife[index];
    fighter.lifeGain = g_BattleData.lifeGain[index];
    fighter.energyGain = g_BattleData.energyGain[index];

    const size_t position = (place + team.size() - bossPlace) % team.size();
    fighter.home = positionOf(side, position, fighter.height);
    fighter.isCrowded = fighterCount > 3;
  }
}

}  // namespace

Team ownTeamBeforeBattle() {
  Team team = createOwnTeam();
  for (size_t place = 0; place < team.size(); ++place) {
    Fighter& fighter = team[place];
    fighter.life = 1;
    fighter.maxLife = 1;
    fighter.home = positionOf(Side::Left, place, fighter.height);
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
      teams.leftIsFirst = isStrongerThan(static_cast<int32_t>(opponent.combatPower));
      // Only the first heroes of the lineup fight. The server sends the others without life.
      for (size_t place = 0; place < teams.left.size(); ++place) {
        if (g_BattleData.maxLife[place] == 0) teams.left[place] = {};
      }
      break;
    }

    case Against::ArenaOpponent:
    case Against::Masters: {
      const GameNet::_t_SRankInfo& opponent = Data::g_arena.RankPlayerInfo;
      teams.right = createOpponents(opponent, opponent.reincarnation);
      teams.leftIsFirst = isStrongerThan(opponent.combatPower);
      break;
    }
  }

  const bool isBossBattle = against == Against::Monsters && g_BattleData.isBoss();
  setNumbers(teams.left, Side::Left, 0);
  setNumbers(teams.right, Side::Right, isBossBattle ? Data::CBattleData::kBossIndex : 0);
  return teams;
}

}  // namespace Halvorn
