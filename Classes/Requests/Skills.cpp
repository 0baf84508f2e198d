#include "Classes/Requests/Skills.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::EType;
using Data::g_player;

SkillSlots carriedSkills(const Data::CHero& hero, SkillSet set) {
  SkillSlots uids{};
  for (size_t slot = 0; slot < uids.size(); ++slot) {
    const Data::CSkill* skill = set == SkillSet::Normal ? hero.GetSkill(slot) : hero.GetPVPSkill(slot);
    if (skill) uids[slot] = skill->uid;
  }
  return uids;
}

bool Send_NGS_Skill_Move(const Data::CHero& hero, SkillSet set, const SkillSlots& skills) {
  Request request(6, set == SkillSet::Normal ? 1 : 5, 48);
  request.U64(hero.uid);
  for (const uint64_t skill : skills) {
    request.U64(skill);
  }
  return request.U64(0).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGS_Skill_LevelUP(uint64_t skill, std::span<const uint64_t> food) {
  Request request(6, 2, static_cast<uint16_t>(9 + 8 * food.size()));
  request.U8(static_cast<uint8_t>(1 + food.size())).U64(skill);
  for (const uint64_t eaten : food) {
    request.U64(eaten);
  }
  return request.Send(Wait::SpinnerAfterSecond, SkillFood{{food.begin(), food.end()}});
}

bool Send_NGS_Skill_TanSuo(bool gold) {
  g_player.lastDrops.clear();  // what comes until the answer was found there
  return Request(6, 3, 2).U8(gold).U8(g_player.explorationCave).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGS_Skill_DuiHuan(uint16_t skill, uint16_t pieces) {
  return Request(6, 4, 4).U16(skill).U16(pieces).Send(Wait::SpinnerAfterSecond, BoughtSkill{skill});
}

bool Send_NGS_Skill_Book(uint8_t race, uint8_t quality, uint16_t place) {
  return Request(6, 4, 4).U8(race).U8(quality).U16(place).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGS_Skill_Refresh(uint64_t hero, const std::array<bool, kSkillSlots>& kept) {
  Request request(6, 6, 12);
  request.U64(hero);
  for (const bool slot : kept) {
    request.U8(slot);
  }
  return request.Send(Wait::SpinnerAfterSecond);
}

bool Send_NGS_Skill_Upgrade(uint64_t hero, uint8_t slot, const Data::CItem& book) {
  return Request(6, 8, 17).U64(hero).U64(book.uid).U8(slot).Send(Wait::SpinnerAfterSecond,
                                                                 RaisedSkill{hero, book.GetID()});
}

bool Send_NGS_Skill_Merge(const std::array<uint64_t, 5>& books) {
  Request request(6, 7, 40);
  for (const uint64_t book : books) {
    request.U64(book);
  }
  return request.Send(Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn::GameNet
