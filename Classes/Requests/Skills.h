#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Classes/GameLogic/Player.h"

// The skills of heroes: main id 6. Skill books are drawn with Shop.h.
namespace Halvorn::GameNet {

constexpr size_t kSkillSlots = 4;  // those that the player arranges
using SkillSlots = std::array<uint64_t, kSkillSlots>;

// What the lead hero carries, slot by slot: in ordinary battles, or against players.
enum class SkillSet { Normal, PvP };
SkillSlots carriedSkills(const Data::CHero& hero, SkillSet set);
bool Send_NGS_Skill_Move(const Data::CHero& hero, SkillSet set, const SkillSlots& skills);

bool Send_NGS_Skill_LevelUP(uint64_t skill, std::span<const uint64_t> food);
struct SkillFood {
  std::vector<uint64_t> skills;
};
bool Send_NGS_Skill_TanSuo(bool gold);
bool Send_NGS_Skill_DuiHuan(uint16_t skill, uint16_t pieces);
struct BoughtSkill {
  uint16_t id;
};
// A skill book, by its place among those of the race and quality.
bool Send_NGS_Skill_Book(uint8_t race, uint8_t quality, uint16_t place);
bool Send_NGS_Skill_Refresh(uint64_t hero, const std::array<bool, kSkillSlots>& kept);
bool Send_NGS_Skill_Upgrade(uint64_t hero, uint8_t slot, const Data::CItem& book);
struct RaisedSkill {
  uint64_t hero;
  uint16_t book;
};
bool Send_NGS_Skill_Merge(const std::array<uint64_t, 5>& books);

using Drops = Data::PlayerNumbers::Drops;

}  // namespace Halvorn::GameNet
