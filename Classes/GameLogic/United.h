#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// The player's guild, and the player's membership in it.
struct UnitedInfo {
  // --- The guild
  uint32_t id = 0;  // 0 if the player is in no guild
  std::string name;
  std::string notice;
  uint8_t members = 0;  // number of members
  uint8_t level = 0;
  uint32_t experience = 0;           // within the level
  uint32_t fund = 0;                 // pays for buildings and dungeon resets
  uint32_t requiredCombatPower = 0;  // of players who want to join
  uint32_t dungeonProgress = 0;      // highest open chapter of the guild's dungeon
  int8_t exerciseLevel = 0;          // level of the exercise room
  int8_t campLevel = 0;              // level of the trade camp, or 0
  uint32_t value = 0;                // sent by the server; unknown meaning

  // --- The player's membership
  uint8_t post = 0;                   // a GuildMember::Post
  uint32_t contribution = 0;          // points for the guild's shop
  uint8_t checkin = 0;                // today's highest tier, or 0
  std::array<uint8_t, 3> checkins{};  // number of them today, by tier - 1

  // Sent by the server; unknown meaning.
  std::array<uint32_t, 2> playerValues{};
  uint32_t playerValue = 0;
};

// The player's guild, with its dungeon and its escorts. There is one object, `g_united`.
class CUnited : public UnitedInfo {
 public:
  // Copy the fields that each of these records has.
  void setUnitedInfo(const GameNet::_SociatyInfo& guild);
  void setUnitedInfo(const GameNet::_t_sociaty_player& member);
  void setUnitedInfo(const GameNet::_t_SSociatyPlayerInfo& membership);
  void setUnitedInfo(const UnitedInfo& other) { static_cast<UnitedInfo&>(*this) = other; }

  void SetUnitedCheckinCount(uint8_t tier, uint8_t count);  // tiers 1 to 3
  // Resets everything but the dungeon. Called when the player has left the guild.
  void clean();

  // --- The chapters of the guild's dungeon
  // The state of each boss, which is the same for all members.
  void addUnitedChapter(const GameNet::_t_sociaty_copy& chapter) { chapters_.push_back(chapter); }
  // Returns null, and logs an error, if the chapter isn't open.
  GameNet::_t_sociaty_copy* getUnitedChapter(uint32_t chapterId);
  bool hasUnitedChapter(uint32_t chapterId) const;
  void ClearUnitedChapter() { chapters_.clear(); }
  void CountDownUnitedChapter(int seconds);

  // The player's own battles in each chapter. They have no id, so they are added in the order of the chapters from 1.
  void addPlayerUChapter(const GameNet::_t_sociaty_player_copy& chapter) { playerChapters_.push_back(chapter); }
  // Returns null, and logs an error, if the chapter isn't open.
  GameNet::_t_sociaty_player_copy* getPlayerUChapter(uint32_t chapterId);
  void ClearPlayerUChapters() { playerChapters_.clear(); }
  // Gives the player the attempts of a new day.
  void beginDay();

  // --- The player's escorts, and those that he helps to protect
  // Adds or updates the escort. Keeps its `helpCountdown`, which the client counts.
  void refreshConvoyTeams(const GameNet::_SCConvoyTeamInfo& escort);
  GameNet::_SCConvoyTeamInfo* getConvoyTeamById(uint32_t escortId);  // or null
  void deleteConvoyTeamById(uint32_t escortId);
  void clearConvoyTeams() { escorts_.clear(); }
  std::vector<GameNet::_SCConvoyTeamInfo>& getConvoyTeams() { return escorts_; }

 private:
  std::vector<GameNet::_t_sociaty_copy> chapters_;
  std::vector<GameNet::_t_sociaty_player_copy> playerChapters_;  // by chapter id - 1
  std::vector<GameNet::_SCConvoyTeamInfo> escorts_;
};

inline CUnited g_united;

}  // namespace Halvorn::Data
