#include "Classes/UI/Battle/BattleTeams.h"

#include <algorithm>

#include "Classes/Base/RolesAnimations.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Skills.h"

namespace Halvorn {
namespace {

using Data::Against;
using Data::g_BattleData;
using Data::g_player;

// The first three stand in a line, each with room for name and bars under the feet of the next. The others fill the
// gaps before and behind it, so that all names can be read. Tall ones stand a little lower where their heads would be
// too high.
engine::Point homeOf(Side side, size_t place, float height) {
  constexpr float kMiddle = 251, kLine = 127, kBehind = -74, kAhead = 62;
  constexpr engine::Point kPlaces[kFightersOnASide] = {{0, 326},       {0, 460},      {0, 196},      {kBehind, 244},
                                                       {kBehind, 388}, {kAhead, 264}, {kAhead, 402}, {kBehind, 500}};
  const float ahead = kPlaces[place].x - kLine;
  return {kMiddle + (side == Side::Left ? ahead : -ahead), std::min(kPlaces[place].y, kHighestHead - height)};
}

Fighter heroOf(const SHeroBaseData& base, int level, const std::string& name) {
  Fighter fighter;
  fighter.present = true;
  fighter.name = name;
  fighter.level = level;
  fighter.heroId = base.id;
  fighter.icon = base.icon;
  constexpr int kLastLead = 9;  // the others have weapons of their own, whatever their race
  if (base.icon <= kLastLead) fighter.attackKind = base.race;
  if (base.height > 0) fighter.height = kFigureSize * base.height;
  fighter.leaps = base.distanceAttackType != 0;
  fighter.landing = {static_cast<float>(base.attackOffsetX), static_cast<float>(base.attackOffsetY)};
  fighter.attackAnimation = RolesAnimations::getInstance().getRoleAnimations(base.id).attack;
  return fighter;
}

Team lineup() {
  Team team;
  for (size_t place = 0; place < Data::kLineupSlots; ++place) {
    const Data::CHero* hero = g_player.GetHeroFromDisplayList(place);
    if (!hero || !hero->GetBase()) continue;
    Fighter& fighter = team[place];
    if (place == 0) {
      fighter = heroOf(*hero->GetBase(), g_player.level, g_player.name);
      fighter.reincarnation = Data::g_skills.pReincarnationInfo.level;
      fighter.rage = fighter.maxRage = static_cast<int>(hero->properties[Data::PROPERTY_ENERGY]);
    } else {
      fighter = heroOf(*hero->GetBase(), hero->GetLevel(), hero->GetItemName());
    }
    for (size_t slot = 0; slot < fighter.skills.size(); ++slot) {
      fighter.skills[slot] = hero->getSkillId(slot);
    }
  }
  return team;
}

Team monsters() {
  Team team;
  for (size_t place = 0; place < team.size(); ++place) {
    const int id = g_BattleData.monsters[place].id;
    const auto* row = id ? tables().monsterBaseDataList.GetMonsterBaseByID(id) : nullptr;
    if (!row) continue;
    Fighter& fighter = team[place];
    fighter.present = true;
    fighter.name = row->name;
    fighter.level = row->level;
    fighter.icon = row->picture;
    if (row->height > 0) fighter.height = kFigureSize * row->height;
    fighter.leaps = row->distanceAttackType != 0;
    fighter.landing = {static_cast<float>(row->attackOffsetX), static_cast<float>(row->attackOffsetY)};
    for (size_t slot = 0; slot < fighter.skills.size(); ++slot) {
      fighter.skills[slot] = static_cast<uint16_t>(row->skills[slot]);
    }
  }
  return team;
}

template <class Opponent>
Team heroesOf(const Opponent& opponent, int reincarnation) {
  Team team;
  for (size_t place = 0; place < team.size(); ++place) {
    const int id = opponent.heroes[place].id;
    const auto* base = id ? tables().heroBaseDataList.GetHeroBaseByID(id) : nullptr;
    if (!base) continue;
    const bool isLead = place == 0;  // nobody tells how high the others are
    team[place] = heroOf(*base, isLead ? opponent.level : 0, isLead ? GameNet::textOf(opponent.name) : base->name);
  }
  team[0].reincarnation = reincarnation;
  return team;
}

Team robbed() {
  const auto* base = tables().heroBaseDataList.GetHeroBaseByID(Data::g_guild.PlunderInfo.hero.id);
  if (!base) return {};
  const GameNet::_SConvoyMember& owner = Data::robbedEscort().members[0];
  Team team{heroOf(*base, std::max<int>(owner.level, 1), GameNet::textOf(Data::g_guild.PlunderInfo.name))};
  team[0].reincarnation = owner.reincarnation;
  return team;
}

// The server gives the first slots to the stronger of two players.
bool isStrongerThan(int64_t combatPower) { return combatPower == -1 || g_player.UpdateBattleValue() > combatPower; }

// The record lists the player's numbers first, whichever slots the teams have.
void takeNumbers(Team& team, Side side, Against against) {
  const bool boss = side == Side::Right && against == Against::Monsters && g_BattleData.isBoss();
  const bool crowded = std::ranges::count(team, true, &Fighter::present) > 3;
  for (size_t place = 0; place < team.size(); ++place) {
    Fighter& fighter = team[place];
    const size_t slot = side == Side::Left ? place : kFightersOnASide + place;
    fighter.life = g_BattleData.life[slot];
    fighter.maxLife = g_BattleData.maxLife[slot];
    fighter.lifeGain = g_BattleData.lifeGain[slot];
    fighter.energyGain = g_BattleData.energyGain[slot];
    // The boss stands where the first of its team would.
    const size_t first = boss ? Data::CBattleData::kBossIndex : 0;
    fighter.home = homeOf(side, (place + team.size() - first) % team.size(), fighter.height);
    fighter.isCrowded = crowded;
  }
}

}  // namespace

Team readOwnTeam() {
  Team team = lineup();
  for (size_t place = 0; place < team.size(); ++place) {
    team[place].life = team[place].maxLife = 1;
    team[place].home = homeOf(Side::Left, place, team[place].height);
  }
  return team;
}

BattleTeams readTeams(Against against) {
  BattleTeams teams{.left = lineup(), .right = {}, .leftIsFirst = true};
  if (against == Against::Monsters) {
    teams.right = monsters();
  } else if (against == Against::Escort) {
    teams.right = robbed();
  } else if (against == Against::OtherServer) {
    teams.right = heroesOf(Data::g_arena.crossPlayerInfo, 0);  // nobody tells
    teams.leftIsFirst = isStrongerThan(static_cast<int32_t>(Data::g_arena.crossPlayerInfo.combatPower));
    // As many as the opponent has: the others are sent without life.
    for (size_t place = 0; place < teams.left.size(); ++place) {
      if (g_BattleData.maxLife[place] == 0) teams.left[place] = {};
    }
  } else {
    teams.right = heroesOf(Data::g_arena.RankPlayerInfo, Data::g_arena.RankPlayerInfo.reincarnation);
    teams.leftIsFirst = isStrongerThan(Data::g_arena.RankPlayerInfo.combatPower);
  }
  takeNumbers(teams.left, Side::Left, against);
  takeNumbers(teams.right, Side::Right, against);
  return teams;
}

}  // namespace Halvorn
