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

// A hero of the opponent.
class OpponentHero : public Data::CHeroBase {
 public:
  void initialize(const SFalserankData::Hero& hero) {
    skillId_ = static_cast<uint16_t>(hero.skill);
    const int life = hero.life / 100;  // the table has hundredths
    properties[Data::PROPERTY_LIFE] = static_cast<float>(life);
  }
  uint16_t getSkillId(size_t slot) const override { return slot == 0 ? skillId_ : 0; }

 private:
  uint16_t skillId_ = 0;
};

// Stores the opponent whom the battle page shows.
void setOpponent(const SFalserankData& row) {
  // Combat power by which the battle page recognises the guided duel. In the record of this duel, the player's own
  // heroes always have the first slots. In other duels, the side with the higher combat power has them.
  constexpr int32_t kMarkOfGuidedDuel = -1;
  GameNet::_t_SRankInfo& opponent = Data::g_arena.RankPlayerInfo;
  opponent = {};
  std::strncpy(opponent.name, row.name, sizeof opponent.name - 1);
  opponent.level = static_cast<uint8_t>(g_player.level);
  opponent.combatPower = kMarkOfGuidedDuel;
  for (size_t place = 0; place < row.heroes.size(); ++place) {
    opponent.heroes[place].id = static_cast<uint16_t>(row.heroes[place].heroId);
  }
}

void preloadSkillSound(int32_t skillId) {
  const auto* skill = tables().skillBaseData.GetSkillBaseDataByID(skillId);
  const bool hasSound = skill && skill->sound[0] != '\0';
  if (hasSound) Sound::preloadEffect(formatText("sound/battle_effect/%s.mp3", skill->sound));
}

// Simulates the duel between the player's lineup and the heroes of the row, and stores its record for the battle page.
void simulateDuel(const SFalserankData& row) {
  std::array<OpponentHero, 3> opponentHeroes;
  Data::CBattleHeros ownSide, opponentSide;
  for (size_t place = 0; place < opponentHeroes.size(); ++place) {
    opponentHeroes[place].initialize(row.heroes[place]);
    opponentSide.SetBattleHero(place, &opponentHeroes[place]);
  }
  for (size_t place = 0; place < Data::CBattleHeros::kSlots; ++place) {
    ownSide.SetBattleHero(place, g_player.GetHeroFromDisplayList(place));
  }
  Data::simulateGuidedDuel(ownSide, opponentSide, Data::g_BattleData);
}

}  // namespace

bool isGuidedDuelDue() {
  constexpr int kHighestBeginnerLevel = 29;  // players above it have seen enough battles
  const bool wasFought = guideFlags[DuelFought] != 0;
  return !wasFought && g_player.level <= kHighestBeginnerLevel;
}

void beginGuidedDuel() {
  guideFlags[DuelFought] = 1;
  g_WriteGuideNum();  // saves the flag
  Game::OpenInterface(Page::BattleBegin);
}

void playGuidedDuel() {
  constexpr int kMasterOfArena = 3;  // index of the opponent in the table
  constexpr uint8_t kDuel = 2;       // value of mPVPorPVE
  const auto* row = tables().falserankData.GetFalserankDataByIndex(kMasterOfArena);
  if (!row || !g_pBattleLayer) return;

  // If the page has requested another battle, the record of that battle would replace the record of this duel. So the
  // duel begins only after the other record has arrived.
  if (g_pBattleLayer->isRequested()) {
    constexpr float kSecondsUntilRetry = 0.1f;
    Game::g_RootScene->scheduleOnce("guided duel", kSecondsUntilRetry, [](float) { playGuidedDuel(); });
    return;
  }

  setOpponent(*row);
  for (const SFalserankData::Hero& hero : row->heroes) {
    preloadSkillSound(hero.skill);
  }
  simulateDuel(*row);
  Data::g_battle.mPVPorPVE = kDuel;
  Data::g_battle.mPVPBattleType = Data::BattleState::InArena;
  g_pBattleLayer->playRecord();
}

}  // namespace Halvorn
