#include "Classes/Requests/Skills.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

enum SkillRequest : uint8_t {
  ArrangeNormal = 1,
  Feed = 2,
  Explore = 3,
  Buy = 4,
  ArrangePvP = 5,
  RefreshPartner = 6,
  FuseBooks = 7,
  RaisePartner = 8,
};

}  // namespace

// --- The skill slots of the lead hero

SkillSlots carriedSkills(const Data::CHero& hero, SkillSet set) {
  const bool isNormal = set == SkillSet::Normal;
  SkillSlots uids{};
  for (size_t slot = 0; slot < uids.size(); ++slot) {
    const Data::CSkill* skill = isNormal ? hero.GetSkill(slot) : hero.GetPVPSkill(slot);
    if (skill) uids[slot] = skill->uid;
  }
  return uids;
}

bool requestSkillSlots(const Data::CHero& hero, SkillSet set, const SkillSlots& skills) {
  const SkillRequest subId = set == SkillSet::Normal ? ArrangeNormal : ArrangePvP;
  Request request(6, subId, 48);
  request.U64(hero.uid);
  for (const uint64_t skill : skills) {
    request.U64(skill);
  }
  request.U64(0);  // a fifth slot, which the player can't arrange
  return request.Send(Wait::SpinnerAfterSecond);
}

// --- Getting and improving skills

bool requestSkillFeeding(uint64_t skillUid, std::span<const uint64_t> consumedUids) {
  const size_t skillCount = 1 + consumedUids.size();  // the message also lists the raised skill
  Request request(6, Feed, static_cast<uint16_t>(1 + 8 * skillCount));
  request.U8(static_cast<uint8_t>(skillCount)).U64(skillUid);
  for (const uint64_t consumedUid : consumedUids) {
    request.U64(consumedUid);
  }
  return request.Send(Wait::SpinnerAfterSecond, SkillFood{{consumedUids.begin(), consumedUids.end()}});
}

bool requestExploration(bool forIngots) {
  // Removes older drops, because the reply's handler shows everything in this list as found in the exploration.
  g_player.lastDrops.clear();
  return Request(6, Explore, 2).U8(forIngots).U8(g_player.explorationCave).Send(Wait::SpinnerAfterSecond);
}

// The two functions below send the same message with different fields. The test servers distinguish them by the second
// byte. For a skill, it is 0, because the ids of skills are small. For a book, it is the quality.

bool requestSkillPurchase(uint16_t skillId, uint16_t price) {
  return Request(6, Buy, 4).U16(skillId).U16(price).Send(Wait::SpinnerAfterSecond, BoughtSkill{skillId});
}

bool requestBookPurchase(uint8_t characterClass, uint8_t quality, uint16_t index) {
  return Request(6, Buy, 4).U8(characterClass).U8(quality).U16(index).Send(Wait::SpinnerAfterSecond);
}

bool requestBookFusion(const std::array<uint64_t, 5>& bookUids) {
  Request request(6, FuseBooks, 40);
  for (const uint64_t bookUid : bookUids) {
    request.U64(bookUid);
  }
  return request.Send(Wait::SpinnerAfterSecond);
}

// --- The skills of partners

bool requestPartnerSkillReplacement(uint64_t heroUid, const std::array<bool, kSkillSlots>& kept) {
  Request request(6, RefreshPartner, 12);
  request.U64(heroUid);
  for (const bool isKept : kept) {
    request.U8(isKept);
  }
  return request.Send(Wait::SpinnerAfterSecond);
}

bool requestPartnerSkillLevelUp(uint64_t heroUid, uint8_t slot, const Data::CItem& book) {
  const RaisedSkill context{.hero = heroUid, .book = book.GetID()};
  return Request(6, RaisePartner, 17).U64(heroUid).U64(book.uid).U8(slot).Send(Wait::SpinnerAfterSecond, context);
}

}  // namespace Halvorn::GameNet
