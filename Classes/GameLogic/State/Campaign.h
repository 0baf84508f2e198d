#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// The story, the dreamland, the noble houses and the heraldry exchange.
struct CampaignState {
  // --- The chapter of the idle battles
  int32_t LastSelectChapter = 0;

  // Whether the player has chosen this chapter himself. While it is `Chosen`, the client ignores the chapter that the
  // server reports, and requests the chosen one until the server confirms it. Then it is `Heard`: now the server can
  // move the idle battles on to a new chapter.
  //
  // The first battle in the chapter ends the choice. If the idle battles were there already, such a battle doesn't show
  // that the server has received the choice, so a `Chosen` one stays.
  enum ChapterChoice : uint8_t { NotChosen, Chosen, Heard } chapterChoice = NotChosen;

  int32_t requestedIdleChapter = 0;  // requested, but not confirmed; or 0
  int32_t chapterAtLogin = 0;        // chapter when the player signed in

  // --- Rewards of the story
  // Chests from the current battle. The end of the battle shows them.
  std::vector<GameNet::_t_SOpenBoxInfo> vOpenBoxs;
  // The end of the current battle uses up an attempt at a boss.
  bool takesBossAttempt = false;
  // New value for PlayerNumbers::mainLineReached, or 0. It takes effect when the end of a won battle is shown.
  uint16_t pTempNum = 0;
  // The next report of a sweep is that of quick battles.
  bool isFromSweep = false;

  // --- The dreamland
  GameNet::_SDreamlandInfo dreamlandOffer{};               // the next stage, or stage 0
  int32_t iIncJingHunValue = 0;                            // soul points from the last stage
  int32_t iAllJingHunValue = 0;                            // soul points from the whole run
  std::vector<GameNet::_t_SDreamRankInfo> dreamlandRanks;  // the best players

  // --- The noble houses
  // Progress that the server has sent during a battle and that takes effect at its end: the highest open stage, and the
  // stages done today. Without a held progress, the first field is a mode: -1 holds the next message, and 0 lets it
  // take effect at once.
  int16_t iTempMingmenMaxID = 0;
  uint64_t iTempMingmenRecord = 0;
  bool isPassNobleBattle = false;  // the player has won all stages

  // --- The heraldry exchange
  std::array<uint8_t, 24> heraldryExchanges{};  // number of exchanges, by goods
};
inline CampaignState g_campaign;

}  // namespace Halvorn::Data
