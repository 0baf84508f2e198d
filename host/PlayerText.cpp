/*
 * Turns the state of the global player, heroes and skills into plain text that two logins can be
 * compared by. describePlayer passes one Lines object through the add functions, and each of them
 * appends its lines to the shared stream. Objects refer to each other by uid, with 0 for none, so
 * a line doesn't depend on memory addresses. The code only reads the game's state, and a changed
 * value shows up as a changed line.
 */
#include "host/PlayerText.h"

#include <cmath>
#include <sstream>

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/State/Skills.h"

using namespace Halvorn::Data;

namespace {

// A text whose lines each have a name and some numbers.
class Lines {
 public:
  // Adds a line. Each value is a number or a container of numbers.
  template <class... Values>
  void add(const char* name, const Values&... values) {
    // The fold expression below calls append from left to right, so the numbers stand in the order
    // of the arguments.
    text_ << name;
    (append(values), ...);
    // The last line needs its line break too: linesOnlyIn in Tour.cpp searches for lines enclosed
    // by line breaks.
    text_ << '\n';
  }
  std::string text() const { return text_.str(); }

 private:
  template <class Value>
  void append(const Value& value) {
    // This case must come first, because std::is_arithmetic_v is also true for floating-point
    // types.
    if constexpr (std::is_floating_point_v<Value>) {
      // Rounding hides small differences: 99.6 and 100.2 both become 100.
      text_ << ' ' << std::lround(value);
    } else if constexpr (std::is_arithmetic_v<Value>) {
      text_ << ' ' << +value;  // + makes a number of an 8-bit value, which would be written as a character
    } else {
      // Containers can be nested. An empty one writes nothing, not even a space.
      for (const auto& element : value) {
        append(element);
      }
    }
  }

  std::ostringstream text_;
};

// Returns the uid of the object, or 0 for null.
uint64_t uidOf(const CGameObject* object) { return object ? object->uid : 0; }

void addTotals(Lines& lines) {
  const CPlayer& player = g_player;
  lines.add("level", player.level, player.experience, player.vipLevel, player.titles, player.mountLevel);
  lines.add("money", player.silver, player.ingots, player.honour, player.heraldry);
  lines.add("points", player.forgePoints, player.smeltingPoints, player.skillPoints, player.realmPoints);
  lines.add("attempts", player.energy, player.bossAttempts, player.silverExplorationsLeft,
            player.ingotExplorationsLeft);
  lines.add("trainings", player.freeAptitudeTrainingsLeft, player.ingotAptitudeTrainingsLeft,
            player.silverTrainingsToday, player.skillReplacements);
  lines.add("bought", player.bagExpansions, player.staminaPurchases, player.energyPurchases, player.moneyTreeShakes);
  lines.add("recharged", player.rechargeTotal, player.rechargedOffers, player.firstRecharge, player.vipGifts);
  lines.add("acupoint", g_heroes.iAcupointID, g_heroes.iAcupointGroupID, g_heroes.iAcupointProp);
  // Only the number of heart methods counts here, not which ones they are.
  lines.add("heart methods", player.heartMethods.size(), g_skills.mPlayerSoulMethodExp);
}

void addItems(Lines& lines) {
  for (const auto& [uid, object] : g_player.GetObjects(EType::Item)) {
    // The cast is unchecked, so the class must match the EType in the loop. This also holds for
    // the functions below.
    const auto& item = static_cast<const CItem&>(*object);
    lines.add("item", item.GetID(), uid, item.GetPileNum());
  }
}

void addEquipment(Lines& lines) {
  for (const auto& [uid, object] : g_player.GetObjects(EType::Equip)) {
    const auto& piece = static_cast<const CEquip&>(*object);
    lines.add("piece", piece.GetID(), uid, uidOf(piece.GetOwner()), piece.enhanceLevel, piece.stats, piece.GetScore(),
              piece.openGemSlots, piece.gems, piece.divine, piece.divineExperience, piece.activeDivine,
              piece.bestEnhanceType, piece.bestEnhanceGrade);
  }
}

void addSkills(Lines& lines) {
  for (const auto& [uid, object] : g_player.GetObjects(EType::Skill)) {
    const auto& skill = static_cast<const CSkill&>(*object);
    lines.add("skill", skill.GetID(), uid, uidOf(skill.GetOwner()), skill.experience);
  }
}

void addHeroes(Lines& lines) {
  for (const auto& [uid, object] : g_player.GetObjects(EType::Hero)) {
    const auto& hero = static_cast<const CHero&>(*object);
    lines.add("hero", hero.GetID(), uid, hero.position, hero.GetLevel(), hero.experience, hero.breakthroughs,
              hero.evolutions, hero.evolvedSpiritLimit, hero.potential, hero.spiritLevel, hero.spiritExperience,
              hero.specialTraining);
    // The uid is repeated, so that a differing line still tells which hero it belongs to.
    lines.add("hero's properties", uid, hero.properties);
    for (size_t slot = 0; slot < kHeroSkills; ++slot) {
      // "hero's skills 7 0 15 0" means: hero 7, slot 0, GetSkill gave the skill 15 and GetPVPSkill
      // gave null.
      lines.add("hero's skills", uid, slot, uidOf(hero.GetSkill(slot)), uidOf(hero.GetPVPSkill(slot)));
    }
  }
}

}  // namespace

std::string describePlayer() {
  // The order of the calls matters, because comparePlayer in Tour.cpp succeeds only if the whole
  // texts are equal.
  Lines lines;
  addTotals(lines);
  addItems(lines);
  addEquipment(lines);
  addSkills(lines);
  addHeroes(lines);
  return lines.text();
}
