#include "Classes/UI/Battle/BattleSentences.h"

#include <algorithm>
#include <cstdlib>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t youMeet = 2101, youMeetWithLevel = 2102, life = 2103;
}

// Writes the line of the battle log about one action.
class ActionWriter {
 public:
  ActionWriter(const BattlePlayback& playback, FighterId actor, const Data::BattleAction& action, int round)
      : playback_(playback),
        actor_(playback.fighter(actor)),
        action_(action),
        skill_(action.head.skillId ? tables().skillBaseData.GetSkillBaseDataByID(action.head.skillId) : nullptr),
        line_{{formatText("[%d]", round), colours::orange}} {}

  LogLine write() {
    writeAttack();
    constexpr int kDamage = 1;  // value of SKillBaseData::effectKind
    const bool causesDamage = !skill_ || skill_->effectKind == kDamage;
    if (causesDamage) writeDamage();
    line_.push_back({"。"});
    return line_;
  }

 private:
  void writeAttack() {
    // Without a target, the sentence is about the actor, and about the life that he has gained or lost by a state.
    const Data::BattleTarget actorAsTarget{
        .slot = action_.head.slot, .flags = 0, .value = action_.head.actorLifeChange};
    const Data::BattleTarget target = action_.targetCount() > 0 ? action_.targets[0] : actorAsTarget;
    if (skill_) {
      writeSentence(tables().skillDescData.GetRandSkillDescData(action_.head.skillId), target);
    } else {
      const int weaponIndex = std::max(actor_.weapon - 1, 0);
      writeSentence(tables().attackDescData.GetRandAtkDescData(static_cast<uint32_t>(weaponIndex)), target);
    }
  }

  // Writes a sentence about each of the first two targets.
  void writeDamage() {
    constexpr int kMostTargets = 2;
    enum Outcome : uint32_t { FirstTargetHit = 0, NoDamage = 1, FurtherTargetHit = 2 };  // see CAttackDescData
    const int targetCount = std::min(action_.targetCount(), kMostTargets);
    for (int i = 0; i < targetCount; ++i) {
      const Data::BattleTarget& target = action_.targets[static_cast<size_t>(i)];
      Outcome outcome = i == 0 ? FirstTargetHit : FurtherTargetHit;
      if (target.value == 0) outcome = NoDamage;
      line_.push_back({"，"});
      writeSentence(tables().attackDescData.GetRandDefDescData(outcome), target);
    }
  }

  // Writes a sentence of the tables, and fills in the names and numbers. Does nothing if the sentence is null.
  void writeSentence(const SBattleDesc* sentence, const Data::BattleTarget& target) {
    if (!sentence) return;
    const std::string value = formatText("%d", std::abs(int64_t{target.value}));
    for (const SBattleDesc::Part& part : sentence->parts) {
      const bool hasText = part.text[0] != 0;
      if (hasText) line_.push_back({part.text});

      // Values of SBattleDesc::Part::code. `Damage` marks critical hits, and `Value` doesn't.
      enum Code { End = 0, Actor = 1, Target = 2, Damage = 3, Value = 4, Skill = 5 };
      switch (part.code) {
        case End:
          return;
        case Actor:
          line_.push_back({actor_.name, colours::magenta});
          break;
        case Target:
          line_.push_back({playback_.fighter(playback_.fighterIdOf(target.slot)).name, colours::cyan});
          break;
        case Damage:
          if (isCriticalHit(target)) {
            line_.push_back({value + "!", colours::yellow});
          } else {
            line_.push_back({value, colours::red});
          }
          break;
        case Value:
          line_.push_back({value, colours::red});
          break;
        case Skill:
          if (skill_) line_.push_back({skill_->name, colours::green});
          break;
        default:
          break;
      }
    }
  }

  const BattlePlayback& playback_;
  const Fighter& actor_;
  const Data::BattleAction& action_;
  const SKillBaseData* const skill_;  // null for a plain attack
  LogLine line_;
};

}  // namespace

std::vector<LogLine> encounterLines(const BattlePlayback& playback, Data::Against against) {
  std::vector<LogLine> lines;
  for (int place = 0; place < kFightersOnASide; ++place) {
    const Fighter& opponent = playback.fighter({Side::Right, place});
    if (!opponent.present) continue;

    // In a duel, the first opponent is a lead hero, who has the name of his player. This name is enough for the team.
    const bool isDuel = against != Data::Against::Monsters;
    if (isDuel) return {LogLine{{GameString(texts::youMeet)}, {opponent.name, colours::cyan}}};
    lines.push_back({{gameText(texts::youMeetWithLevel, opponent.level)},
                     {opponent.name, colours::cyan},
                     {gameText(texts::life, opponent.maxLife)}});
  }
  return lines;
}

LogLine actionLine(const BattlePlayback& playback, FighterId actor, const Data::BattleAction& action, int round) {
  return ActionWriter(playback, actor, action, round).write();
}

}  // namespace Halvorn
