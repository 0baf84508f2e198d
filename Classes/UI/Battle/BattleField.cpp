#include "Classes/UI/Battle/BattleField.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "Classes/Base/Sound.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "engine/BitmapLabel.h"

namespace Halvorn {
namespace {

using namespace engine::act;

constexpr int kDepth = 1000;  // more than the field is high
constexpr int kEffects = 3 * kDepth, kAboveAll = 4 * kDepth;
constexpr uint8_t kCritical = 1, kMissed = 8;

// The strips hold + - 0 to 9; the first two stand where '.' and '/' would be.
engine::Ref<engine::Node> digits(const std::string& text, const char* strip, engine::Size cell) {
  return engine::BitmapLabel::createWithStrip(text, std::string("texture/picture/") + strip + ".png", cell, '.');
}

float share(int part, int whole) { return whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0; }

// Lead heroes keep their voices and weapons for life, whatever they look like by now.
std::optional<size_t> leadOf(const Fighter& fighter) {
  constexpr int kLastLead = 9, kRaces = 3;
  const bool isLead = fighter.heroId > 0 && fighter.icon >= 1 && fighter.icon <= kLastLead;
  return isLead ? std::optional<size_t>((fighter.icon - 1) % kRaces) : std::nullopt;
}

}  // namespace

std::string attackSound(const Fighter& fighter) {
  constexpr int kOfLeads[] = {5, 8, 12};
  if (const auto lead = leadOf(fighter)) return formatText("sound/battle_effect/skill%d.mp3", kOfLeads[*lead]);
  constexpr int kNextForms = 20;  // of those from 10 on, in the same order
  const int partner = fighter.icon >= kNextForms ? fighter.icon - 10 : fighter.icon;
  const bool hasOwn = fighter.heroId > 0 && (partner == 12 || partner == 13);
  return formatText("sound/battle_effect/partner_attack_%d.mp3", hasOwn ? partner : 10);
}

std::string deathSound(const Fighter& fighter) {
  const auto lead = leadOf(fighter);
  return lead ? formatText("sound/death/hero_%d.mp3", static_cast<int>(*lead)) : "";
}

void BattleField::enter(const BattlePlayback& playback) {
  removeAllChildren();
  units_ = {};
  for (const Side side : {Side::Left, Side::Right}) {
    for (int place = 0; place < kFightersOnASide; ++place) {
      const FighterId who{side, place};
      const Fighter& fighter = playback.fighter(who);
      if (!fighter.present) continue;
      const auto one = engine::make<BattleUnit>(who, fighter);
      one->setName(formatText("%s%d", side == Side::Left ? "hero" : "enemy", place));
      units_[static_cast<size_t>(side)][static_cast<size_t>(place)] = one;
      addChild(one);
      addChild(one->above(), kAboveAll);
      showLife(who, fighter.life, fighter.maxLife);
      showRage(who, fighter.rage, fighter.maxRage);
    }
  }
}

void BattleField::calm() {
  each([](BattleUnit& one) { one.calm(); });
}

void BattleField::CleanHeadStone() {
  each([](BattleUnit& one) { one.removeHeadstone(); });
}

void BattleField::sortByDepth() {
  each([](BattleUnit& one) { one.setZ((one.isUpFront() ? 2 : 1) * kDepth - static_cast<int>(one.y())); });
}

float BattleField::animate(FighterId who, const std::string& animation) {
  BattleUnit* one = unit(who);
  return one ? one->animate(animation) : 0;
}
void BattleField::stand(FighterId who) {
  if (BattleUnit* one = unit(who)) one->stand();
}
void BattleField::moveTo(FighterId who, engine::Point place, float seconds) {
  if (BattleUnit* one = unit(who)) one->run(engine::act::moveTo(seconds, place));
}

void BattleField::announceSkill(FighterId, int skillId) {
  const auto* skill = tables().skillBaseData.GetSkillBaseDataByID(skillId);
  if (audible_ && skill && skill->sound[0]) {
    Sound::playEffect(formatText("sound/battle_effect/%s.mp3", skill->sound));
  }
}

void BattleField::castOn(FighterId target, const std::string& effect, float seconds) {
  BattleUnit* one = unit(target);
  const std::string file = "skeleton/skill_effect/" + effect + "/" + effect;
  const auto figure = one ? engine::Skeleton::create(file + ".json", file + ".atlas") : nullptr;
  if (!figure) return;
  figure->setName("effect");
  figure->setMirrored(target.side == Side::Left);  // it comes from where the others stand
  figure->setVisible(false);
  figure->onComplete([](engine::Skeleton& done, const std::string&, int) { done.removeFromParent(); });
  figure->setPosition(one->position());
  addChild(figure, kEffects);
  figure->run(sequence(delay(seconds), show(), call([raw = figure.get()] { raw->play("animation"); })));
}

void BattleField::throwAt(FighterId who, FighterId target, float wait, float seconds) {
  const BattleUnit *from = unit(who), *to = unit(target);
  const auto thrown = from && to ? from->makeThrow() : nullptr;
  if (!thrown) return castOn(target, "blow", wait + seconds);
  const engine::Point goal = to->position() + engine::Point{0, to->fighter().height / 2};
  const engine::Point way = goal - thrown->position();
  // It points where it flies. Mirrored pictures point to the left.
  thrown->setRotation(std::atan(way.y / way.x) * -180 / std::numbers::pi_v<float>);
  thrown->setName("throw");
  thrown->setVisible(false);
  addChild(thrown, kAboveAll);
  thrown->run(sequence(delay(wait), show(), engine::act::moveTo(seconds, goal),
                       call([](engine::Node& node) { node.removeFromParent(); })));
}

void BattleField::strike(FighterId who) {
  const BattleUnit* one = unit(who);
  if (audible_ && one) Sound::playEffect(attackSound(one->fighter()));
}

void BattleField::showHit(FighterId target, const Data::BattleTarget& hit) {
  BattleUnit* one = unit(target);
  const int64_t value = hit.value;
  if (!one) return;
  if (value > 0) {
    one->pop("healing", digits(formatText(".%d", value), "icon_battle_add_hp", {15, 19}));
  } else if (value < 0 && hit.flags & kCritical) {
    one->pop("critical", digits(formatText("/%d", -value), "icon_battle_reduce_hpM", {17, 22}));
  } else if (value < 0) {
    one->pop("hit", digits(formatText("/%d", -value), "icon_battle_reduce_hp", {14, 18}));
  } else if (hit.flags & kMissed) {
    one->pop("miss", engine::Sprite::create("texture/picture/icon_battle_miss.png"));
  }
}

void BattleField::showGain(FighterId who, int value, bool isLife) {
  if (BattleUnit* one = unit(who)) {
    one->pop("gain", digits(formatText(".%d", value), isLife ? "icon_battle_add_hp" : "icon_battle_add_mp", {15, 19}));
  }
}

void BattleField::clearNumbers() {
  each([](BattleUnit& one) { one.clearNumbers(); });
}

void BattleField::showLife(FighterId who, int life, int maxLife) {
  if (BattleUnit* one = unit(who)) one->setLife(share(life, maxLife));
}

void BattleField::showRage(FighterId who, int rage, int maxRage) {
  if (BattleUnit* one = unit(who)) one->setRage(share(rage, maxRage));
}

void BattleField::hurt(FighterId who) {
  if (BattleUnit* one = unit(who)) one->hurt();
}

void BattleField::die(FighterId who) {
  BattleUnit* one = unit(who);
  if (!one) return;
  one->die([this, one] {
    const std::string sound = deathSound(one->fighter());
    if (audible_ && !sound.empty()) Sound::playEffect(sound);
  });
}

void BattleField::wither(FighterId who) {
  if (BattleUnit* one = unit(who)) one->wither();
}

void BattleField::showStates(FighterId who, uint32_t mask) {
  if (BattleUnit* one = unit(who)) one->showStates(mask);
}

}  // namespace Halvorn
