#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct CampaignState {
  int32_t LastSelectChapter = 0;  // the chapter of the idle battles
  // Whether the player has chosen it, until the first of these battles has come. The servers may lead on from there
  // once they have heard of it. Who has chosen to stay where the battles were is told of until they have.
  enum ChapterChoice : uint8_t { NotChosen, Chosen, Heard } chapterChoice = NotChosen;
  int32_t requestedIdleChapter = 0;                    // where they were told to go on, until they say so
  int32_t chapterAtLogin = 0;                          // where the battles were before the time away
  std::vector<GameNet::_t_SOpenBoxInfo> vOpenBoxs;     // chests of battles whose end is still to be told
  bool isFromSweep = false;                            // the next report of a sweep is that of a quick battle
  int32_t iIncJingHunValue = 0, iAllJingHunValue = 0;  // soul points of the last dreamland stage, and of the run
  GameNet::_SDreamlandInfo dreamlandOffer{};           // the stage that can be fought now; number 0 before it is known
  std::vector<GameNet::_t_SDreamRankInfo> dreamlandRanks;

  std::array<uint8_t, 24> heraldryExchanges{};  // how often each of the goods was taken

  bool takesBossAttempt = false;  // the fight that is played, with its end
  uint16_t pTempNum = 0;          // a clearance step that counts at the end of the boss battle

  // Noble-house progress that waits for the end of the battle: -1 hold the next report, 0 take it at once.
  int16_t iTempMingmenMaxID = 0;
  uint64_t iTempMingmenRecord = 0;
  bool isPassNobleBattle = false;  // every stage is won
};
inline CampaignState g_campaign;

}  // namespace Halvorn::Data
