#include "Classes/UI/Equipment/EquipText.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/GameLogic/Hero.h"

namespace Halvorn {
namespace {

using enum Data::EHeroProperty;

// Picture of a property. %s stands for the name of its icon.
constexpr const char* kIconFile = "texture/picture/attribute_tubiao_%s.png";

// Text and icon of a main property.
struct MainProperty {
  uint8_t property;            // number as in Data::EHeroProperty
  uint32_t text;               // text id
  const char* icon = nullptr;  // some properties have none

  // Whether the text has placeholders for a lowest and a highest value. Otherwise, the single value follows the text.
  bool isRange = false;
};
constexpr MainProperty kMainProperties[] = {
    {4, 612},                                       // "外攻 +" (physical attack)
    {.property = 5, .text = 613, .isRange = true},  // physical attack, too
    {PROPERTY_LIFE, 614, "shengmingzhi"},
    {PROPERTY_ENERGY, 615, "zhenqi"},
    {.property = PROPERTY_LOW_ATTACK, .text = 611, .icon = "shanghai", .isRange = true},
    {PROPERTY_DEFENCE, 616, "hujia"},
    {PROPERTY_BLOCK, 617, "wukang"},
    {PROPERTY_RESISTANCE, 618, "fakang"},
    {PROPERTY_CRITICAL, 619, "baoji"},
    {PROPERTY_HITTING, 630},
    {PROPERTY_DODGING, 631, "shanbi"},
    {PROPERTY_TOUGHNESS, 632}};

// Returns null if the piece's main property has no text.
const MainProperty* findMainProperty(const Data::CEquip& piece) {
  const SEquipBaseData* row = piece.GetBase();
  if (!row) return nullptr;
  const auto* found = std::ranges::find(kMainProperties, row->baseProperties[0].kind, &MainProperty::property);
  return found != std::end(kMainProperties) ? found : nullptr;
}

// Text and icon of a stat.
struct Stat {
  uint32_t text;  // text id
  const char* icon;
};
// In the order of CEquip::stats: strength, agility, intelligence and stamina.
constexpr std::array<Stat, 4> kStats = {{{605, "waigong"}, {606, "shenfa"}, {607, "neigong"}, {608, "qixue"}}};

std::string statText(const Data::CEquip& piece, size_t stat) {
  return formatText("%s%d", GameString(kStats[stat].text), piece.stats[stat]);
}

// Shows a text to the right of its icon. Without an icon, the text begins at the icon's left edge.
void showWithIcon(engine::Sprite& icon, engine::Label& label, const std::string& text, const char* iconName) {
  constexpr float kHalfIconWidth = 10, kGap = 4;
  icon.setVisible(iconName && !text.empty());
  if (iconName) icon.setPicture(formatText(kIconFile, iconName));
  label.setText(text);
  label.setX(icon.x() + (iconName ? kHalfIconWidth + kGap : -kHalfIconWidth));
}

}  // namespace

const char* equipKindName(int kind) {
  constexpr uint32_t kFirstKindName = 655;
  return GameString(kFirstKindName + static_cast<uint32_t>(kind) - 1);
}

std::string scoreText(const Data::CEquip& piece) {
  constexpr uint32_t kScore = 609;
  return formatText("%s%d", GameString(kScore), piece.GetScore());
}

bool isForOneClass(const Data::CEquip& piece) {
  constexpr int kLastClass = 3;
  return piece.GetRaceLimit() >= 1 && piece.GetRaceLimit() <= kLastClass;
}

std::string characterClassText(const Data::CEquip& piece) {
  constexpr uint32_t kOnlyFirstClass = 621, kAllClasses = 624;
  return GameString(isForOneClass(piece) ? kOnlyFirstClass + piece.GetRaceLimit() - 1 : kAllClasses);
}

std::string wearerText(const Data::CHero& wearer) {
  constexpr uint32_t kWearer = 7;
  return formatText("%s%s", GameString(kWearer), wearer.GetItemName());
}

// --- The main property and the stats ---

std::string mainPropertyText(const Data::CEquip& piece) {
  const MainProperty* mainProperty = findMainProperty(piece);
  if (!mainProperty) return "";

  const auto value = static_cast<int>(piece.properties[0].value);
  const auto upperEnd = static_cast<int>(piece.properties[1].value);  // only used for a range
  if (mainProperty->isRange) return gameText(mainProperty->text, value, upperEnd);
  return formatText("%s%d", GameString(mainProperty->text), value);
}

std::vector<std::string> statTexts(const Data::CEquip& piece) {
  std::vector<std::string> texts;
  for (size_t i = 0; i < kStats.size(); ++i) {
    if (piece.stats[i] > 0) texts.push_back(statText(piece, i));
  }
  return texts;
}

void showProperties(const Parts<engine::Sprite, 5>& icons, const Parts<engine::Label, 5>& labels,
                    const Data::CEquip& piece) {
  const MainProperty* mainProperty = findMainProperty(piece);
  showWithIcon(*icons[0], *labels[0], mainPropertyText(piece), mainProperty ? mainProperty->icon : nullptr);

  // A stat of 0 leaves no gap, because the next stat takes its place.
  size_t place = 1;
  for (size_t i = 0; i < kStats.size(); ++i) {
    if (piece.stats[i] <= 0) continue;
    showWithIcon(*icons[place], *labels[place], statText(piece, i), kStats[i].icon);
    ++place;
  }
  for (; place < labels.size(); ++place) {  // hides the remaining places
    showWithIcon(*icons[place], *labels[place], "", nullptr);
  }
}

// --- Gems and equipment sets ---

const SItemBaseData* findGemInOpenSlot(const Data::CEquip& piece, size_t slot) {
  const bool isOpen = slot < piece.openGemSlots && slot < piece.gems.size();
  return isOpen ? piece.FindGem(slot) : nullptr;
}

const char* equipmentSetPropertyName(int32_t property) {
  struct Name {
    int32_t property;
    uint32_t text;  // text id
  };
  // Properties with a text of their own for equipment sets. Only the first text differs from propertyText() today.
  constexpr Name kSpecialNames[] = {{19, 640},    // "生命" (life) in place of "伤害减免" (less damage)
                                    {23, 29},     // "护甲加成" (more defence)
                                    {35, 1547}};  // "对剑客增伤" (more damage to swordsmen)
  const auto* specialName = std::ranges::find(kSpecialNames, property, &Name::property);
  if (specialName != std::end(kSpecialNames)) return GameString(specialName->text);
  return GameString(propertyText(static_cast<size_t>(property)));
}

}  // namespace Halvorn
