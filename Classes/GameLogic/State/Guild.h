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
  int32_t hoursAway = 0;  // 0 if the member is online
};

// A hero's absence to gather herbs.
struct HerbTrip {
  enum State : uint8_t { Idle, Gathering, Finished };

  uint8_t map = 0;  // where the hero gathers
  State state = Idle;
  uint32_t elapsed = 0;  // seconds since the trip began
};

// Request contexts.
struct SentNotice {
  std::string text;  // the guild's new notice
};
struct ReportedEscort {
  uint32_t id;  // escort whose report is requested
};
struct RenewedEscort {
  uint32_t id;  // escort whose current state is requested
};

// Lists of guilds and members, the guild's dungeon and its trade. CUnited has the player's own guild.
struct GuildState {
  // --- Guilds and members
  std::vector<GameNet::_SociatyInfo> SociatyListArray;  // to join, or found by name
  std::vector<GameNet::_SociatyInfo> SociatyRankArray;  // the best guilds
  std::vector<GuildMember> SociatyMemberArray;          // of the player's guild, leader first

  // Part of the guild hall that opens with the hall, because a daily task leads there: 9 herb trips, 10 escorts,
  // 11 robberies, 12 check-in; -1 for none.
  int32_t GHEnterFlag = -1;
  // A guild has accepted the player after he stopped waiting for it. So the next data of the guild don't open its hall.
  bool joinedElsewhere = false;

  // --- The guild's dungeon
  uint32_t UnitedChapterIndex = 1;                            // id of the chapter on the screen
  std::vector<GameNet::_t_sociaty_player_rank> ChapterRanks;  // members by damage to its boss

  // --- Trade
  // Map that the player has last chosen, for a robbery or a herb trip.
  int32_t SelectedMapId = 0;
  // By hero id. Heroes whose state the server hasn't sent yet are missing.
  std::map<uint16_t, HerbTrip> HerbTrips;

  GameNet::_SCConvoyTeamInfo ConvoyTeamInfo{};              // escort that the last search has found
  GameNet::EscortDefender PlunderInfo{};                    // defender in the last robbery
  std::vector<GameNet::_RewardBase> PlunderDrops;           // loot of the last robbery
  std::vector<GameNet::_PlunderReportInfo> PlunderReports;  // the player's robberies since the login
};
inline GuildState g_guild;

}  // namespace Halvorn::Data
