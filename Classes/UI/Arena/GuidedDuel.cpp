#include "Classes/UI/Arena/GuidedDuel.h"

#include <array>
#include <cstring>

#include "Classes/Base/Guide.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/BattleSide.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/ScriptedBattle.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/BattleLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

class Master : public Data::CHeroBase {
 public:
  uint16_t getSkillId(size_t slot) const override { return slot == 0 ? skill : 0; }
  uint16_t skill = 0;
};

}  // namespace

bool isGuidedDuelDue() {
  constexpr int kLastLevel = 29;  // who comes later has seen enough battles
  return !g_GuildFlag[DuelFought] && g_player.level <= kLastLevel;
}

void beginGuidedDuel() {
  g_GuildFlag[DuelFought] = 1;
  g_WriteGuideNum();
  Game::OpenInterface(Page::BattleBegin);
}

void playGuidedDuel() {
  constexpr int kRow = 3;
  const auto* row = tables().falserankData.GetFalserankDataByIndex(kRow);
  if (!row || !g_pBattleLayer) return;
  // The battle that was asked for would take the duel's place as soon as it arrives.
  if (g_pBattleLayer->isRequested()) {
    return Game::g_RootScene->scheduleOnce("guided duel", 0.1f, [](float) { playGuidedDuel(); });
  }

  std::array<Master, 3> masters;
  Data::CBattleHeros own, opponents;
  GameNet::_t_SRankInfo& rival = Data::g_arena.RankPlayerInfo = {};
  std::strncpy(rival.name, row->name, sizeof rival.name - 1);
  rival.level = static_cast<uint8_t>(g_player.level);
  rival.combatPower = -1;  // the player has the first slots
  for (size_t place = 0; place < masters.size(); ++place) {
    const SFalserankData::Hero& hero = row->heroes[place];
    rival.heroes[place].id = static_cast<uint16_t>(hero.heroId);
    masters[place].skill = static_cast<uint16_t>(hero.skill);
    masters[place].properties[Data::PROPERTY_LIFE] = static_cast<float>(hero.life / 100);
    opponents.SetBattleHero(place, &masters[place]);
    const auto* skill = tables().skillBaseData.GetSkillBaseDataByID(hero.skill);
    if (skill && skill->sound[0]) Sound::preloadEffect(formatText("sound/battle_effect/%s.mp3", skill->sound));
  }
  for (size_t place = 0; place < Data::CBattleHeros::kSlots; ++place) {
    own.SetBattleHero(place, g_player.GetHeroFromDisplayList(place));
  }
  Data::simulateGuidedDuel(own, opponents, Data::g_BattleData);
  Data::g_battle.mPVPorPVE = 2;
  Data::g_battle.mPVPBattleType = Data::BattleState::InArena;
  g_pBattleLayer->InitializeBattaleInfo();
}

}  // namespace Halvorn
