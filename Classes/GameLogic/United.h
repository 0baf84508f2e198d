#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// Values of the player's guild ("united" in names) and of his membership in it.
struct UnitedInfo {
  // --- The guild

  uint32_t id = 0;  // 0 without a guild
  std::string name;
  std::string notice;
  uint8_t members = 0;  // number of members
  uint8_t level = 0;
  uint32_t experience = 0;           // experience within the level
  uint32_t fund = 0;                 // pays for buildings and dungeon resets
  uint32_t requiredCombatPower = 0;  // combat power needed to join
  uint32_t dungeonProgress = 0;      // highest open dungeon chapter
  int8_t exerciseLevel = 0;          // level of the exercise room
  // Level of the trade camp. Below 1, the guild has none.
  int8_t campLevel = 0;
  uint32_t value = 0;  // unknown meaning

  // --- The player's membership

  uint8_t post = 0;           // a GuildMember::Post
  uint32_t contribution = 0;  // currency of the guild's shop

  // Check-ins are daily donations, in tiers from 1 to 3. These are the highest tier of today's check-ins (0 without
  // any), and the number of today's check-ins by tier - 1.
  uint8_t checkin = 0;
  std::array<uint8_t, 3> checkins{};

  // Values from the server whose meaning is unknown.
  std::array<uint32_t, 2> playerValues{};
  uint32_t playerValue = 0;
};

// The player's guild with its dungeon, and the player's escorts. There is one object, `g_united`.
class CUnited : public UnitedInfo {
 public:
  // These functions copy the values of a record. Values that the record doesn't contain stay as they are.
  void setUnitedInfo(const GameNet::_SociatyInfo& guild);
  void setUnitedInfo(const GameNet::_t_sociaty_player& member);
  void setUnitedInfo(const GameNet::_t_SSociatyPlayerInfo& membership);
  void setUnitedInfo(const UnitedInfo& other) { static_cast<UnitedInfo&>(*this) = other; }

  // Sets today's number of check-ins of a tier, 1 to 3.
  void SetUnitedCheckinCount(uint8_t tier, uint8_t count);
  // Resets the guild, the membership and the escorts. Called when the player has left the guild. The chapters of the
  // dungeon stay until the next message about them replaces them.
  void clean();

  // --- The guild's dungeon
  //
  // Each chapter has one boss, whom all members fight together.

  // Adds the state of a chapter's boss.
  void addUnitedChapter(const GameNet::_t_sociaty_copy& chapter) { chapters_.push_back(chapter); }
  // Returns null, and logs an error, if the chapter isn't open.
  GameNet::_t_sociaty_copy* getUnitedChapter(uint32_t chapterId);
  bool hasUnitedChapter(uint32_t chapterId) const;
  void ClearUnitedChapter() { chapters_.clear(); }
  void CountDownUnitedChapter(int seconds);

  // The player's own battles in each chapter. Their records have no chapter id: the first one that is added belongs to
  // chapter 1, the next one to chapter 2, and so on.
  void addPlayerUChapter(const GameNet::_t_sociaty_player_copy& chapter) { playerChapters_.push_back(chapter); }
  // Returns null, and logs an error, if the chapter isn't open.
  GameNet::_t_sociaty_player_copy* getPlayerUChapter(uint32_t chapterId);
  void ClearPlayerUChapters() { playerChapters_.clear(); }
  // Called at midnight. Resets the number of attempts that the player has used.
  void beginDay();

  // --- Escorts: the player's own ones, and those that he helps to protect

  // Adds or updates an escort. Keeps the `helpCountdown` of a known one, because the server doesn't send it.
  void refreshConvoyTeams(const GameNet::_SCConvoyTeamInfo& escort);
  // Returns null if the escort is unknown.
  GameNet::_SCConvoyTeamInfo* getConvoyTeamById(uint32_t escortId);
  void deleteConvoyTeamById(uint32_t escortId);
  void clearConvoyTeams() { escorts_.clear(); }
  std::vector<GameNet::_SCConvoyTeamInfo>& getConvoyTeams() { return escorts_; }

 private:
  std::vector<GameNet::_t_sociaty_copy> chapters_;
  std::vector<GameNet::_t_sociaty_player_copy> playerChapters_;  // indexed by chapter id - 1
  std::vector<GameNet::_SCConvoyTeamInfo> escorts_;
};

inline CUnited g_united;

}  // namespace Halvorn::Data
