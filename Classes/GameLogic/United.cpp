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

void CUnited::setUnitedInfo(const GameNet::_t_sociaty_player& player) {
  post = player.post;
  checkin = player.checkin;
  playerValues = {player.values[0], player.values[1]};
  contribution = player.contribution;
}

void CUnited::setUnitedInfo(const GameNet::_t_SSociatyPlayerInfo& player) {
  id = player.guildId;
  contribution = player.contribution;
  std::memcpy(checkins.data(), player.checkins, sizeof player.checkins);
  playerValue = player.value;
}

void CUnited::SetUnitedCheckinCount(uint8_t tier, uint8_t count) {
  if (tier >= 1 && tier <= checkins.size()) checkins[tier - 1] = count;
}

void CUnited::clean() {
  static_cast<UnitedInfo&>(*this) = {};
  clearConvoyTeams();
}

bool CUnited::hasUnitedChapter(uint32_t chapterId) const {
  return std::ranges::any_of(chapters_, [=](const auto& each) { return each.chapterId == chapterId; });
}

GameNet::_t_sociaty_copy* CUnited::getUnitedChapter(uint32_t chapterId) {
  const auto chapter = std::ranges::find_if(chapters_, [=](const auto& each) { return each.chapterId == chapterId; });
  if (chapter != chapters_.end()) return &*chapter;
  Logger::LogError("CUnited::getUnitedChapter(int32_t chapterId)   error chapterId and id = %d ",
                   static_cast<int>(chapterId));
  return nullptr;
}

void CUnited::CountDownUnitedChapter(int seconds) {
  for (auto& chapter : chapters_) {
    chapter.countdown -= std::min(+chapter.countdown, static_cast<uint32_t>(seconds));
  }
}

GameNet::_t_sociaty_player_copy* CUnited::getPlayerUChapter(uint32_t chapter) {
  if (chapter >= 1 && chapter <= playerChapters_.size()) return &playerChapters_[chapter - 1];
  Logger::LogError("CUnited::getPlayerUChapter(int32_t chapterId)   error chapterId");
  return nullptr;
}

void CUnited::beginDay() {
  for (auto& chapter : playerChapters_) {
    chapter.attempts = 0;
  }
}

void CUnited::refreshConvoyTeams(const GameNet::_SCConvoyTeamInfo& team) {
  GameNet::_SCConvoyTeamInfo* known = getConvoyTeamById(team.id);
  if (!known) known = &teams_.emplace_back();
  const uint8_t countdown = known->helpCountdown;
  *known = team;
  known->helpCountdown = countdown;
}

GameNet::_SCConvoyTeamInfo* CUnited::getConvoyTeamById(uint32_t teamId) {
  const auto team = std::ranges::find_if(teams_, [=](const auto& each) { return each.id == teamId; });
  return team != teams_.end() ? &*team : nullptr;
}

void CUnited::deleteConvoyTeamById(uint32_t teamId) {
  std::erase_if(teams_, [=](const auto& team) { return team.id == teamId; });
}

}  // namespace Halvorn::Data
