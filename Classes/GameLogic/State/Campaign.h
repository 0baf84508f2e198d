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
  // New value for PlayerNumbers::clearanceReached, or 0. The client stores it there when it shows the next victory.
  uint16_t pTempNum = 0;
  // Whether the next report of a sweep is about quick battles.
  bool isFromSweep = false;

  // --- The dreamland

  GameNet::_SDreamlandInfo dreamlandOffer{};               // next stage; stage 0 while unknown
  int32_t iIncJingHunValue = 0;                            // soul points from the last stage
  int32_t iAllJingHunValue = 0;                            // soul points from the whole run
  std::vector<GameNet::_t_SDreamRankInfo> dreamlandRanks;  // the best players

  // --- The noble houses

  // The server sends the new progress during a battle, but the client shows it only at the end. Until then, it is
  // stored here: the highest open stage, and the mask of the stages that are done today.
  //
  // Without stored progress, iTempMingmenMaxID is 0 or -1. It is 0 after a login or a sweep: the next progress then
  // belongs to no battle that is played back, so it counts at once. After that, it is -1.
  int16_t iTempMingmenMaxID = 0;
  uint64_t iTempMingmenRecord = 0;
  bool isPassNobleBattle = false;  // whether all stages are won

  // --- The heraldry exchange

  std::array<uint8_t, 24> heraldryExchanges{};  // number of exchanges, by goods
};
inline CampaignState g_campaign;

}  // namespace Halvorn::Data
