#pragma once

#include <cstdint>

namespace Halvorn::Data {

struct BattleState {
  // Which battle the battle screen asks for next. Who wants one sets its selector and opens the battle page.
  bool bIsBoss = false;  // of the idle chapter
  int32_t NobleChapterId = -1;
  int32_t DemonsBattleId = -1, DemonsSelectChapterId = 0;
  int32_t DemonsSweep = 0;        // the stage that is being swept, from 0
  bool isComeFromDemons = false;  // a heart demon's, not the rush river's
  int32_t ReincarnationBattleId = -1;
  int32_t CrossFightId = -1;
  int32_t iPlunderTeamId = 0;  // the escort to be robbed

  // The one that runs.
  uint8_t mPVPorPVE = 0;          // 1 against the game, 2 against a player
  uint8_t mPVPBattleType = 0;     // 0 arena, 1 escort robbery, 2 cross-realm
  bool guanka = false;            // a stage loads: the wait overlay lingers
  bool bBattleBeginFlag = false;  // a battle is starting: what drops now belongs to its end
  bool isBossBattling = false;
  bool isBeginCrossBattle = false, isReinBattleBegin = false;
};
inline BattleState g_battle;

}  // namespace Halvorn::Data
