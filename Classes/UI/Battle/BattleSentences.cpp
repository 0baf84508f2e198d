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
    constexpr int kDamage = 1;  // value of SKillBaseData::effectKind
    const bool causesDamage = !skill_ || skill_->effectKind == kDamage;
    writeAttack();
    if (causesDamage) writeDamage();
    line_.push_back({"。"});
    return line_;
  }

 private:
  // Writes a sentence about the attack on the first target. If the action has no target, the sentence is about the
  // actor himself, and about the life that he has gained or lost by a state.
  void writeAttack() {
    const Data::BattleTarget actorAsTarget{
        .slot = action_.head.slot, .flags = 0, .value = action_.head.actorLifeChange};
    const Data::BattleTarget target = action_.targetCount() > 0 ? action_.targets[0] : actorAsTarget;
    if (skill_) {
      writeSentence(tables().skillDescData.GetRandSkillDescData(action_.head.skillId), target);
    } else {
      const int weaponIndex = std::max(actor_.weapon - 1, 0);  // the kinds of weapons count from 1
      writeSentence(tables().attackDescData.GetRandAtkDescData(static_cast<uint32_t>(weaponIndex)), target);
    }
  }

  // Writes a sentence about the damage of each of the first two targets.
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

  // Writes a sentence of the tables. Each part of it is a text, followed by a code that stands for a name or a number.
  // Does nothing if the sentence is null.
  void writeSentence(const SBattleDesc* sentence, const Data::BattleTarget& target) {
    if (!sentence) return;
    for (const SBattleDesc::Part& part : sentence->parts) {
      const bool hasText = part.text[0] != 0;
      if (hasText) line_.push_back({part.text});
      if (part.code == End) return;
      writeNameOrNumber(part.code, target);
    }
  }

  // Values of SBattleDesc::Part::code. `Damage` and `Value` both stand for the target's damage or healing, but only
  // `Damage` marks critical hits.
  enum Code { End = 0, Actor = 1, Target = 2, Damage = 3, Value = 4, Skill = 5 };

  void writeNameOrNumber(int code, const Data::BattleTarget& target) {
    const std::string value = formatText("%d", std::abs(int64_t{target.value}));
    switch (code) {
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

    // A duel needs only one line: the first opponent is the lead hero, who has the name of the other player.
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
