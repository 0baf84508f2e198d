#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// A member of the player's guild.
struct GuildMember {
  enum Post { Ordinary, Officer, Leader };

  GameNet::_t_sociaty_player player;
  int32_t hoursAway = 0;  // 0 while online
};

// A hero's absence to gather herbs.
struct HerbTrip {
  enum State : uint8_t { Idle, Gathering, Finished };

  uint8_t map = 0;
  State state = Idle;
  uint32_t elapsed = 0;  // seconds since the departure
};

// Request contexts: values that the client keeps with a request until the reply arrives.

// The new notice that the player has written for the guild.
struct SentNotice {
  std::string text;
};
// The escort whose report the client has requested.
struct ReportedEscort {
  uint32_t id;
};
// The escort whose current state the client has requested.
struct RenewedEscort {
  uint32_t id;
};

// Lists of guilds and members, the guild's dungeon and its trade. The player's own guild is in CUnited.
struct GuildState {
  // --- Guilds and members

  // Guilds that the player can join, or the guild that he has searched for by name.
  std::vector<GameNet::_SociatyInfo> SociatyListArray;
  std::vector<GameNet::_SociatyInfo> SociatyRankArray;  // the best guilds
  // Members of the player's own guild, the leader first.
  std::vector<GuildMember> SociatyMemberArray;

  // Part of the guild hall that opens together with the hall, because the player has tapped a daily task that is done
  // there: 9 herb trips, 10 escorts, 11 robberies, 12 check-in, or -1 for none.
  int32_t GHEnterFlag = -1;
  // Whether the player has joined a guild, but does something else by now. The guild's data, which arrive next, usually
  // open the guild hall. In this case, they don't.
  bool joinedElsewhere = false;

  // --- The guild's dungeon

  uint32_t UnitedChapterIndex = 1;  // id of the shown chapter
  // Ranking of the guild's members by their damage to the boss of the shown chapter.
  std::vector<GameNet::_t_sociaty_player_rank> ChapterRanks;

  // --- Trade

  // Map that the player has last chosen, for a robbery or a herb trip.
  int32_t SelectedMapId = 0;
  // Herb trips by hero id. Only heroes whose state the server has sent are in this map.
  std::map<uint16_t, HerbTrip> HerbTrips;

  GameNet::_SCConvoyTeamInfo ConvoyTeamInfo{};              // escort found by the last search
  GameNet::EscortDefender PlunderInfo{};                    // defender in the last robbery
  std::vector<GameNet::_RewardBase> PlunderDrops;           // loot of the last robbery
  std::vector<GameNet::_PlunderReportInfo> PlunderReports;  // all robberies since the login
};
inline GuildState g_guild;

}  // namespace Halvorn::Data
