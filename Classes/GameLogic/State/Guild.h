#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct GuildMember {
  enum Post { Ordinary, Officer, Leader };

  GameNet::_t_sociaty_player player;
  int32_t hoursAway = 0;  // 0 while somebody plays
};

// A hero who gathers herbs.
struct HerbTrip {
  enum State : uint8_t { Idle, Gathering, Finished };
  uint8_t map = 0;
  State state = Idle;
  uint32_t elapsed = 0;  // seconds
};

// What the request for another notice is about.
struct SentNotice {
  std::string text;
};

// What the request for the report of an escort is about.
struct ReportedEscort {
  uint32_t id;
};
// What the request for the news of one that is open is about.
struct RenewedEscort {
  uint32_t id;
};

struct GuildState {
  std::vector<GameNet::_SociatyInfo> SociatyListArray;  // those that can be joined, or the one that was searched for
  std::vector<GameNet::_SociatyInfo> SociatyRankArray;
  std::vector<GuildMember> SociatyMemberArray;  // the leader first

  // What the hall opens as soon as it knows the guild, for a daily task: 9 herbs, 10 and 11 trade, 12 the check-in.
  int32_t GHEnterFlag = -1;
  bool joinedElsewhere = false;  // a guild has let the player in when he no longer waited for it

  // The dungeon.
  uint32_t UnitedChapterIndex = 1;  // the chapter on screen
  std::vector<GameNet::_t_sociaty_player_rank> ChapterRanks;

  // The trade.
  std::map<uint16_t, HerbTrip> HerbTrips;  // by hero, as far as the server has told
  std::vector<GameNet::_PlunderReportInfo> PlunderReports;

  int32_t SelectedMapId = 0;                    // where the player last wanted to rob, or to look for herbs
  GameNet::_SCConvoyTeamInfo ConvoyTeamInfo{};  // the escort that the last search has found
  GameNet::EscortDefender PlunderInfo{};        // who guards it
  std::vector<GameNet::_RewardBase> PlunderDrops;
};
inline GuildState g_guild;

}  // namespace Halvorn::Data
