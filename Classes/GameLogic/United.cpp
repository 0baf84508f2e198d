/*
 * Stores what is known of the player's guild, its dungeon and his escorts, and answers lookups by
 * id. Three overloads copy different records into the same UnitedInfo fields; two of them write
 * `id` and two write `contribution`, so there the latest call wins. Chapters and escorts lie in
 * vectors, and the lookups return pointers into them. Don't keep such a pointer across a call that
 * adds or removes elements.
 */
#include "Classes/GameLogic/United.h"

#include <algorithm>
#include <cstring>

#include "Classes/Core/Logger.h"

namespace Halvorn::Data {

void CUnited::setUnitedInfo(const GameNet::_SociatyInfo& guild) {
  id = guild.id;
  name = GameNet::textOf(guild.name);
  notice = GameNet::textOf(guild.notice);
  members = guild.members;
  level = guild.level;
  experience = guild.experience;
  fund = guild.fund;
  value = guild.value;
  requiredCombatPower = guild.requiredCombatPower;
  dungeonProgress = guild.dungeonProgress;
  exerciseLevel = guild.exerciseLevel;
  campLevel = guild.campLevel;
}

void CUnited::setUnitedInfo(const GameNet::_t_sociaty_player& member) {
  post = member.post;
  checkin = member.checkin;
  playerValues = {member.values[0], member.values[1]};
  contribution = member.contribution;
}

void CUnited::setUnitedInfo(const GameNet::_t_SSociatyPlayerInfo& membership) {
  id = membership.guildId;
  contribution = membership.contribution;
  // The size is that of the record's array, which must not exceed the three bytes of `checkins`.
  std::memcpy(checkins.data(), membership.checkins, sizeof membership.checkins);
  playerValue = membership.value;
}

void CUnited::SetUnitedCheckinCount(uint8_t tier, uint8_t count) {
  // Tier 3 sets checkins[2]; tiers 0 and 4 are ignored.
  if (tier >= 1 && tier <= checkins.size()) checkins[tier - 1] = count;
}

void CUnited::clean() {
  // Assigns only the base part, so the three vectors aren't touched, and the escorts need a call
  // of their own.
  static_cast<UnitedInfo&>(*this) = {};
  clearConvoyTeams();
}

// --- The guild's dungeon

bool CUnited::hasUnitedChapter(uint32_t chapterId) const {
  return std::ranges::any_of(chapters_, [=](const auto& chapter) { return chapter.chapterId == chapterId; });
}

GameNet::_t_sociaty_copy* CUnited::getUnitedChapter(uint32_t chapterId) {
  for (GameNet::_t_sociaty_copy& chapter : chapters_) {
    if (chapter.chapterId == chapterId) return &chapter;
  }
  Logger::LogError("CUnited::getUnitedChapter(int32_t chapterId)   error chapterId and id = %d ",
                   static_cast<int>(chapterId));
  return nullptr;
}

void CUnited::CountDownUnitedChapter(int seconds) {
  for (GameNet::_t_sociaty_copy& chapter : chapters_) {
    // Subtracts at most what is left, because the unsigned countdown would wrap below 0: with 3
    // left and 5 seconds gone, it subtracts 3.
    chapter.countdown -= std::min(uint32_t{chapter.countdown}, static_cast<uint32_t>(seconds));
  }
}

GameNet::_t_sociaty_player_copy* CUnited::getPlayerUChapter(uint32_t chapterId) {
  // Excludes id 0 first, since 0 - 1 would wrap to a huge index.
  if (chapterId >= 1 && chapterId <= playerChapters_.size()) return &playerChapters_[chapterId - 1];
  Logger::LogError("CUnited::getPlayerUChapter(int32_t chapterId)   error chapterId");
  return nullptr;
}

void CUnited::beginDay() {
  for (GameNet::_t_sociaty_player_copy& chapter : playerChapters_) {
    chapter.attempts = 0;
  }
}

// --- Escorts

void CUnited::refreshConvoyTeams(const GameNet::_SCConvoyTeamInfo& escort) {
  GameNet::_SCConvoyTeamInfo* stored = getConvoyTeamById(escort.id);
  // Read before the record is overwritten below; a new escort starts with 0.
  const uint8_t helpCountdown = stored ? stored->helpCountdown : 0;
  if (!stored) stored = &escorts_.emplace_back();
  *stored = escort;
  stored->helpCountdown = helpCountdown;
}

GameNet::_SCConvoyTeamInfo* CUnited::getConvoyTeamById(uint32_t escortId) {
  for (GameNet::_SCConvoyTeamInfo& escort : escorts_) {
    if (escort.id == escortId) return &escort;
  }
  return nullptr;
}

void CUnited::deleteConvoyTeamById(uint32_t escortId) {
  // An unknown id changes nothing.
  std::erase_if(escorts_, [=](const auto& escort) { return escort.id == escortId; });
}

}  // namespace Halvorn::Data
