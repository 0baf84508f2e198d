#include "Classes/UI/Battle/BattleField.h"

#include <cmath>
#include <cstdlib>
#include <numbers>

#include "Classes/Base/Sound.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "engine/BitmapLabel.h"

namespace Halvorn {
namespace {

using namespace engine::act;

// Z values of the nodes on the battlefield. Nodes with a higher z cover those with a lower one. sortByDepth subtracts a
// fighter's y position from the z of his layer, so the layers are farther apart than any y position.
constexpr int kLayerDistance = 1000;
constexpr int kRestingFightersZ = 1 * kLayerDistance;
constexpr int kAttackersZ = 2 * kLayerDistance;
constexpr int kEffectsZ = 3 * kLayerDistance;
constexpr int kTopZ = 4 * kLayerDistance;  // layer of names, numbers and projectiles

// A picture with the characters of numbers side by side: plus, minus, and the digits from 0 to 9.
struct NumberStrip {
  const char* file;
  engine::Size cell;  // size of a character
};
constexpr NumberStrip kLifeNumbers = {"texture/picture/icon_battle_add_hp.png", {15, 19}};
constexpr NumberStrip kEnergyNumbers = {"texture/picture/icon_battle_add_mp.png", {15, 19}};
constexpr NumberStrip kDamageNumbers = {"texture/picture/icon_battle_reduce_hp.png", {14, 18}};
constexpr NumberStrip kCriticalNumbers = {"texture/picture/icon_battle_reduce_hpM.png", {17, 22}};

// Creates a label with a number and its sign.
engine::Ref<engine::Node> createNumber(int64_t value, const NumberStrip& strip) {
  // In the strip, plus and minus come before the digits. The label gives the pictures successive character codes, so
  // the two signs have the codes before '0'. In ordinary texts, these codes mean '.' and '/'.
  constexpr char kPlus = '.', kMinus = '/';
  constexpr char kFirstInStrip = kPlus;
  const std::string text = (value < 0 ? kMinus : kPlus) + std::to_string(std::abs(value));
  return engine::BitmapLabel::createWithStrip(text, strip.file, strip.cell, kFirstInStrip);
}

// Returns the rotation in degrees, clockwise, with which a projectile points along its path.
float rotationAlong(engine::Point path) {
  // The slope is also right for paths to the left: the projectiles of fighters on the right are mirrored, so they
  // already point to the left.
  const float slope = std::atan(path.y / path.x);  // radians, counterclockwise
  return slope * -180 / std::numbers::pi_v<float>;
}

float fraction(int part, int whole) { return whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0; }

}  // namespace

void BattleField::enter(const BattlePlayback& playback) {
  removeAllChildren();
  nodes_ = {};
  for (const Side side : {Side::Left, Side::Right}) {
    for (int place = 0; place < kFightersOnASide; ++place) {
      const FighterId who{side, place};
      const Fighter& fighter = playback.fighter(who);
      if (fighter.present) addFighter(who, fighter);
    }
  }
}

void BattleField::addFighter(FighterId who, const Fighter& fighter) {
  const auto node = engine::make<FighterNode>(who, fighter);
  node->setName(formatText("%s%d", who.side == Side::Left ? "hero" : "enemy", who.place));
  nodes_[static_cast<size_t>(who.side)][static_cast<size_t>(who.place)] = node;
  addChild(node);
  addChild(node->overlay(), kTopZ);
  showLife(who, fighter.life, fighter.maxLife);
  showEnergy(who, fighter.energy, fighter.maxEnergy);
}

void BattleField::removeStates() {
  forEachFighterNode([](FighterNode& node) { node.removeStates(); });
}

void BattleField::removeHeadstones() {
  forEachFighterNode([](FighterNode& node) { node.removeHeadstone(); });
}

// Draws the attackers above all other fighters. Within each of these two groups, a fighter who stands lower on the
// screen covers those behind him.
void BattleField::sortByDepth() {
  forEachFighterNode([](FighterNode& node) {
    const int layerZ = node.isAttacking() ? kAttackersZ : kRestingFightersZ;
    node.setZ(layerZ - static_cast<int>(node.y()));
  });
}

// --- Movements of the figures ---

float BattleField::animate(FighterId who, const std::string& animation) {
  FighterNode* node = findNode(who);
  return node ? node->animate(animation) : 0;
}

void BattleField::stand(FighterId who) {
  if (FighterNode* node = findNode(who)) node->stand();
}

void BattleField::moveTo(FighterId who, engine::Point position, float seconds) {
  if (FighterNode* node = findNode(who)) node->run(engine::act::moveTo(seconds, position));
}

// --- Attacks ---

void BattleField::playSkillSound(FighterId /*who*/, int skillId) {
  const auto* skill = tables().skillBaseData.GetSkillBaseDataByID(skillId);
  const bool hasSound = skill && skill->sound[0];
  if (isSoundOn_ && hasSound) Sound::playEffect(formatText("sound/battle_effect/%s.mp3", skill->sound));
}

void BattleField::playAttackSound(FighterId who) {
  const FighterNode* node = findNode(who);
  if (isSoundOn_ && node) Sound::playEffect(attackSound(node->fighter()));
}

void BattleField::playEffectAt(FighterId target, const std::string& effect, float secondsUntilStart) {
  const FighterNode* node = findNode(target);
  if (!node) return;

  const std::string file = "skeleton/skill_effect/" + effect + "/" + effect;
  const auto skeleton = engine::Skeleton::create(file + ".json", file + ".atlas");
  if (!skeleton) return;

  // The pictures show effects that come from the left. A target on the left is attacked from the right.
  skeleton->setMirrored(target.side == Side::Left);
  skeleton->setName("effect");
  skeleton->setVisible(false);
  skeleton->onComplete([](engine::Skeleton& ended, const std::string&, int) { ended.removeFromParent(); });
  skeleton->setPosition(node->position());
  addChild(skeleton, kEffectsZ);

  const auto play = [rawSkeleton = skeleton.get()] { rawSkeleton->play("animation"); };
  skeleton->run(sequence(delay(secondsUntilStart), show(), call(play)));
}

// Lets a projectile fly to the target. If the fighter has none, shows the effect "blow" at the target instead, at the
// time when the projectile would arrive.
void BattleField::throwAt(FighterId who, FighterId target, float secondsUntilRelease, float flightSeconds) {
  const FighterNode* thrower = findNode(who);
  const FighterNode* targetNode = findNode(target);
  const auto projectile = thrower && targetNode ? thrower->createProjectile() : nullptr;
  if (!projectile) return playEffectAt(target, "blow", secondsUntilRelease + flightSeconds);

  const engine::Point middleOfTarget = targetNode->position() + engine::Point{0, targetNode->fighter().height / 2};
  projectile->setRotation(rotationAlong(middleOfTarget - projectile->position()));
  projectile->setName("throw");
  projectile->setVisible(false);
  addChild(projectile, kTopZ);
  projectile->run(sequence(delay(secondsUntilRelease), show(), engine::act::moveTo(flightSeconds, middleOfTarget),
                           call([](engine::Node& node) { node.removeFromParent(); })));
}

// --- Numbers above the heads ---

void BattleField::showHit(FighterId who, const Data::BattleTarget& hit) {
  FighterNode* node = findNode(who);
  if (!node) return;

  if (hit.value > 0) {
    node->showNumber("healing", createNumber(hit.value, kLifeNumbers));
  } else if (hit.value < 0 && isCriticalHit(hit)) {
    node->showNumber("critical", createNumber(hit.value, kCriticalNumbers));
  } else if (hit.value < 0) {
    node->showNumber("hit", createNumber(hit.value, kDamageNumbers));
  } else if (isMiss(hit)) {
    node->showNumber("miss", engine::Sprite::create("texture/picture/icon_battle_miss.png"));
  }
}

void BattleField::showGain(FighterId who, int value, bool isLife) {
  FighterNode* node = findNode(who);
  if (node) node->showNumber("gain", createNumber(value, isLife ? kLifeNumbers : kEnergyNumbers));
}

void BattleField::clearNumbers() {
  forEachFighterNode([](FighterNode& node) { node.clearNumbers(); });
}

// --- Condition of the fighters ---

void BattleField::showLife(FighterId who, int life, int maxLife) {
  if (FighterNode* node = findNode(who)) node->setLife(fraction(life, maxLife));
}

void BattleField::showEnergy(FighterId who, int energy, int maxEnergy) {
  if (FighterNode* node = findNode(who)) node->setEnergy(fraction(energy, maxEnergy));
}

void BattleField::showStates(FighterId who, uint32_t mask) {
  if (FighterNode* node = findNode(who)) node->showStates(mask);
}

void BattleField::hurt(FighterId who) {
  if (FighterNode* node = findNode(who)) node->showPain();
}

void BattleField::die(FighterId who) {
  FighterNode* node = findNode(who);
  if (!node) return;
  node->die([this, node] {
    const std::string sound = deathSound(node->fighter());
    if (isSoundOn_ && !sound.empty()) Sound::playEffect(sound);
  });
}

void BattleField::dieStanding(FighterId who) {
  if (FighterNode* node = findNode(who)) node->dieStanding();
}

}  // namespace Halvorn
