#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// The story, the dreamland, the noble houses and the heraldry exchange.
struct CampaignState {
  // --- The chapter of the idle battles

  // The chapter that the player has chosen, or else the one that the server last reported.
  int32_t LastSelectChapter = 0;

  // Progress of the player's choice of a chapter:
  // - NotChosen: the client follows the chapter that the server reports.
  // - Chosen: the player has chosen a chapter. The client requests it until the server confirms it. Until then, the
  //   client ignores the chapter that the server reports.
  // - Confirmed: the server has confirmed the choice. From now on, it can move the idle battles on to the next chapter.
  //
  // The first battle in the chosen chapter ends the choice (NotChosen). There is one exception: if the player has
  // chosen the chapter in which the idle battles were anyway, a battle there doesn't prove that the server has received
  // the choice. Then it stays `Chosen`.
  enum ChapterChoice : uint8_t { NotChosen, Chosen, Confirmed } chapterChoice = NotChosen;

  // Chapter that the client has requested and the server hasn't confirmed yet, or 0.
  int32_t requestedIdleChapter = 0;
  // Chapter of the idle battles when the player signed in, as the server has sent it.
  int32_t chapterAtLogin = 0;

  // --- Rewards of the story

  // Chests from the current battle. The end of the battle shows and clears them.
  std::vector<GameNet::_t_SOpenBoxInfo> vOpenBoxs;
  // Whether the end of the current battle takes one of the player's attempts at bosses.
  bool takesBossAttempt = false;
  // Chapter that the player has reached by winning the current battle, or 0. It would reveal the victory, so the client
  // copies it to PlayerNumbers::clearanceReached only at the end of the battle.
  uint16_t pTempNum = 0;
  // In spite of its name, this is true if the next report about battles is about quick battles, and not about a sweep.
  bool isFromSweep = false;

  // --- The dreamland

  GameNet::_SDreamlandInfo dreamlandOffer{};               // next stage; stage 0 while unknown
  int32_t iIncJingHunValue = 0;                            // soul points from the last stage
  int32_t iAllJingHunValue = 0;                            // soul points from the whole run
  std::vector<GameNet::_t_SDreamRankInfo> dreamlandRanks;  // the best players

  // --- The noble houses

  // The server sends the player's new progress during a battle, but the client shows it only at the end. Until then,
  // these fields store the highest open stage, and the mask of the stages that are done today.
  //
  // If no progress is stored, iTempMingmenMaxID is -1 or 0. It is 0 after a login or a sweep, because the next progress
  // then doesn't come from a battle that is played back. The client shows that progress at once.
  int16_t iTempMingmenMaxID = 0;
  uint64_t iTempMingmenRecord = 0;
  bool isPassNobleBattle = false;  // whether all stages are won

  // --- The heraldry exchange

  std::array<uint8_t, 24> heraldryExchanges{};  // number of exchanges, by goods
};
inline CampaignState g_campaign;

}  // namespace Halvorn::Data
