#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Classes/GameLogic/Player.h"

// Requests about the skills of heroes (main id 6). Functions that return a bool return whether the request was sent;
// see Request::Send. Objects are passed by reference or by their unique id. Skill books also come from draws: see
// Shop.h.
//
// Some structs below are request contexts: values that the client keeps with a request, because the reply doesn't
// repeat them.
namespace Halvorn::GameNet {

// --- The skill slots of the lead hero

constexpr size_t kSkillSlots = 4;  // slots that the player can arrange

// Unique ids of skills by slot, from 0. An empty slot has 0.
using SkillSlots = std::array<uint64_t, kSkillSlots>;

// A hero has one set of skills for battles against monsters, and another one for duels.
enum class SkillSet { Normal, PvP };

// Returns the skills that a hero uses.
SkillSlots carriedSkills(const Data::CHero& hero, SkillSet set);

// Changes the skills that a hero uses.
bool requestSkillSlots(const Data::CHero& hero, SkillSet set, const SkillSlots& skills);

// --- Getting and improving skills

// Raises a skill by feeding other skills to it. `consumedUids` are the unique ids of these other skills.
bool requestSkillFeeding(uint64_t skillUid, std::span<const uint64_t> consumedUids);
// Request context of requestSkillFeeding.
struct SkillFood {
  std::vector<uint64_t> skills;  // unique ids of the consumed skills
};

// Explores the next cave, for ingots or for silver. The found things arrive before the reply.
bool requestExploration(bool forIngots);

// List of objects that the player has received, for example from an exploration.
using Drops = Data::PlayerNumbers::Drops;

// Buys a skill for skill pieces, which are items. `price` is their number.
bool requestSkillPurchase(uint16_t skillId, uint16_t price);
// Request context of requestSkillPurchase.
struct BoughtSkill {
  uint16_t id;
};

// Buys a skill book for skill points. `index` is the index of the book among those for this character class and
// quality.
bool requestBookPurchase(uint8_t characterClass, uint8_t quality, uint16_t index);

// Fuses up to five skill books of one quality, which gives skill points, and sometimes a better book. `bookUids`
// contains their unique ids, and 0 in place of each missing book.
bool requestBookFusion(const std::array<uint64_t, 5>& bookUids);

// --- The skills of partners

// Replaces the skills of a partner with random ones. `kept` is true for the slots in which he keeps his skill.
bool requestPartnerSkillReplacement(uint64_t heroUid, const std::array<bool, kSkillSlots>& kept);

// Raises a partner's skill by a level, for a skill book.
bool requestPartnerSkillLevelUp(uint64_t heroUid, uint8_t slot, const Data::CItem& book);
// Request context of requestPartnerSkillLevelUp.
struct RaisedSkill {
  uint64_t hero;  // unique id
  uint16_t book;  // item id
};

}  // namespace Halvorn::GameNet
