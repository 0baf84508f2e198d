#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// The player's guild, and the player's own standing in it.
struct UnitedInfo {
  uint32_t id = 0;  // 0: in no guild
  std::string name;
  std::string notice;
  uint8_t members = 0;
  uint8_t level = 0;
  uint32_t experience = 0;
  uint32_t fund = 0;  // pays dungeon resets, camp levels and exercise-room levels
  uint32_t value = 0;
  uint32_t requiredCombatPower = 0;  // the least combat power of an applicant
  uint32_t dungeonProgress = 0;      // the highest chapter opened
  int8_t exerciseLevel = 0;
  int8_t campLevel = 0;  // below 1: no trade camp

  uint8_t post = 0;  // a GuildMember::Post
  uint8_t checkin = 0;
  std::array<uint32_t, 2> playerValues{};
  uint32_t playerValue = 0;
  uint32_t contribution = 0;          // what the guild shop takes
  std::array<uint8_t, 3> checkins{};  // today, by tier
};

class CUnited : public UnitedInfo {
 public:
  void setUnitedInfo(const GameNet::_SociatyInfo& guild);
  void setUnitedInfo(const GameNet::_t_sociaty_player& player);
  void setUnitedInfo(const GameNet::_t_SSociatyPlayerInfo& player);
  void setUnitedInfo(const UnitedInfo& other) { static_cast<UnitedInfo&>(*this) = other; }
  void SetUnitedCheckinCount(uint8_t tier, uint8_t count);  // tier 1 to 3
  void clean();                                             // the player has left it

  // The guild's dungeon. Both lists are in the order of the chapters; the player's is counted from 1.
  void addUnitedChapter(const GameNet::_t_sociaty_copy& chapter) { chapters_.push_back(chapter); }
  GameNet::_t_sociaty_copy* getUnitedChapter(uint32_t chapterId);
  bool hasUnitedChapter(uint32_t chapterId) const;
  void ClearUnitedChapter() { chapters_.clear(); }
  void CountDownUnitedChapter(int seconds);

  void addPlayerUChapter(const GameNet::_t_sociaty_player_copy& chapter) { playerChapters_.push_back(chapter); }
  GameNet::_t_sociaty_player_copy* getPlayerUChapter(uint32_t chapter);
  void ClearPlayerUChapters() { playerChapters_.clear(); }
  void beginDay();  // the player can fight all bosses again

  // The escorts under way.
  void refreshConvoyTeams(const GameNet::_SCConvoyTeamInfo& team);
  GameNet::_SCConvoyTeamInfo* getConvoyTeamById(uint32_t id);
  void deleteConvoyTeamById(uint32_t id);
  void clearConvoyTeams() { teams_.clear(); }
  std::vector<GameNet::_SCConvoyTeamInfo>& getConvoyTeams() { return teams_; }

 private:
  std::vector<GameNet::_t_sociaty_copy> chapters_;
  std::vector<GameNet::_t_sociaty_player_copy> playerChapters_;
  std::vector<GameNet::_SCConvoyTeamInfo> teams_;
};

inline CUnited g_united;

}  // namespace Halvorn::Data
