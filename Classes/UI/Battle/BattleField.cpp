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

// The z of the nodes on the battlefield, from back to front. Within a layer of fighters, the z depends on the y
// position. So the layers are farther apart than the battlefield is high.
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
  // The strip has its pictures in the order of the character codes. '.' and '/' are the two codes before '0', so they
  // stand for plus and minus.
  constexpr char kPlus = '.';
  constexpr char kMinus = '/';
  const std::string text = (value < 0 ? kMinus : kPlus) + std::to_string(std::abs(value));
  return engine::BitmapLabel::createWithStrip(text, strip.file, strip.cell, kPlus);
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
  forEachFighter([](FighterNode& node) { node.removeStates(); });
}

void BattleField::removeHeadstones() {
  forEachFighter([](FighterNode& node) { node.removeHeadstone(); });
}

// Attackers cover all other fighters. Within both groups, fighters who stand lower on the screen cover those behind
// them.
void BattleField::sortByDepth() {
  forEachFighter([](FighterNode& node) {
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
  if (hasSounds_ && hasSound) Sound::playEffect(formatText("sound/battle_effect/%s.mp3", skill->sound));
}

void BattleField::playAttackSound(FighterId who) {
  const FighterNode* node = findNode(who);
  if (hasSounds_ && node) Sound::playEffect(attackSound(node->fighter()));
}

void BattleField::playEffectAt(FighterId target, const std::string& effect, float wait) {
  const FighterNode* node = findNode(target);
  if (!node) return;

  const std::string file = "skeleton/skill_effect/" + effect + "/" + effect;
  const auto figure = engine::Skeleton::create(file + ".json", file + ".atlas");
  if (!figure) return;

  figure->setName("effect");
  figure->setMirrored(target.side == Side::Left);  // effect comes from the target's opponents
  figure->setVisible(false);
  figure->onComplete([](engine::Skeleton& ended, const std::string&, int) { ended.removeFromParent(); });
  figure->setPosition(node->position());
  addChild(figure, kEffectsZ);
  figure->run(sequence(delay(wait), show(), call([raw = figure.get()] { raw->play("animation"); })));
}

// If the fighter has no projectile, shows the effect "blow" at the target instead, at the time of the impact.
void BattleField::throwAt(FighterId who, FighterId target, float wait, float seconds) {
  const FighterNode* thrower = findNode(who);
  const FighterNode* targetNode = findNode(target);
  const auto projectile = thrower && targetNode ? thrower->createProjectile() : nullptr;
  if (!projectile) return playEffectAt(target, "blow", wait + seconds);

  const engine::Point middleOfTarget = targetNode->position() + engine::Point{0, targetNode->fighter().height / 2};
  const engine::Point path = middleOfTarget - projectile->position();
  // Turns the projectile into the direction of its path. This works for paths to the left, too: the pictures of
  // fighters on the right are mirrored, so they point to the left.
  projectile->setRotation(std::atan(path.y / path.x) * -180 / std::numbers::pi_v<float>);
  projectile->setName("throw");
  projectile->setVisible(false);
  addChild(projectile, kTopZ);
  projectile->run(sequence(delay(wait), show(), engine::act::moveTo(seconds, middleOfTarget),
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
  forEachFighter([](FighterNode& node) { node.clearNumbers(); });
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
    if (hasSounds_ && !sound.empty()) Sound::playEffect(sound);
  });
}

void BattleField::dieStanding(FighterId who) {
  if (FighterNode* node = findNode(who)) node->dieStanding();
}

}  // namespace Halvorn
