#include <algorithm>
#include <cmath>
#include <iterator>

#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Rows.h"

// Names of a hero's properties, and the tips that show their changes.
namespace Halvorn {
namespace {

enum Unit { Points, Percent };

// Range of properties, from `first` to `last`. Their names are consecutive texts of the string table.
struct NamedProperties {
  size_t first, last;
  uint32_t firstName;  // text id
  Unit unit;
  bool areChangesShown;
};

constexpr bool kShown = true, kNotShown = false;

// All properties that have a name, in the order in which their changes are listed. Data::EHeroProperty has no constants
// for some of them.
constexpr NamedProperties kNamedProperties[] = {
    {Data::PROPERTY_STRENGTH, Data::PROPERTY_STAMINA, 636, Points, kShown},
    {Data::PROPERTY_LIFE, Data::PROPERTY_TOUGHNESS, 640, Points, kShown},
    // Additional damage is a fraction, but its unit is points. So the list shows only changes of whole points.
    {Data::PROPERTY_MORE_DAMAGE, Data::PROPERTY_MORE_DAMAGE, 722, Points, kShown},
    {20, 20, 724, Points, kShown},  // rage per round
    {19, 19, 723, Percent, kShown},
    {21, 29, 725, Percent, kShown},
    {35, 44, 1153, Percent, kShown},
    {Data::PROPERTY_MORE_EXPERIENCE, Data::PROPERTY_MORE_SILVER, 1560, Percent, kShown},

    // Properties with the same names as some of those above.
    {Data::PROPERTY_NOMINAL_HITTING, Data::PROPERTY_NOMINAL_HITTING, 648, Points, kNotShown},
    {Data::PROPERTY_NOMINAL_LOW_ATTACK, Data::PROPERTY_NOMINAL_HIGH_ATTACK, 642, Points, kNotShown},
    {Data::PROPERTY_DEFENCE_SHARE, Data::PROPERTY_RESISTANCE_SHARE, 644, Points, kNotShown},
    {33, 33, 648, Points, kNotShown},
    {Data::PROPERTY_CRITICAL_CHANCE, Data::PROPERTY_CRITICAL_CHANCE, 647, Points, kNotShown},
};

// Returns the change of a property as the player sees it: in whole points or whole percent.
int64_t visibleChange(float before, float now, Unit unit) {
  if (unit == Points) return int64_t{Data::toInt(now)} - Data::toInt(before);

  // Floats aren't exact: a change from 0.15 to 0.2 comes out as 4.9999995 percent. Data::toInt cuts off the fraction,
  // so it would return 4. Therefore the change is made a little larger, away from 0.
  constexpr float kRoundingError = 0.001f;
  const float percent = (now - before) * 100;
  return Data::toInt(percent + std::copysign(kRoundingError, percent));
}

}  // namespace

uint32_t propertyText(size_t property) {
  const auto contains = [property](const NamedProperties& range) {
    return property >= range.first && property <= range.last;
  };
  const auto* range = std::ranges::find_if(kNamedProperties, contains);
  if (range == std::end(kNamedProperties)) return 0;
  const size_t indexInRange = property - range->first;
  return range->firstName + static_cast<uint32_t>(indexInRange);
}

void ShowUpdateProp(const Data::CHero& hero, std::span<const float> before, const std::vector<TipLine>& furtherLines) {
  std::vector<TipLine> lines;
  for (const NamedProperties& range : kNamedProperties) {
    if (!range.areChangesShown) continue;

    for (size_t property = range.first; property <= range.last; ++property) {
      const int64_t change = visibleChange(before[property], hero.properties[property], range.unit);
      if (change == 0) continue;

      const char* name = GameString(propertyText(property));
      const char* format = range.unit == Percent ? "%s: %+d%%" : "%s: %+d";
      const engine::Color color = change > 0 ? TipLine::Gain : TipLine::Loss;
      lines.push_back({formatText(format, name, change), color});
    }
  }
  lines.insert(lines.end(), furtherLines.begin(), furtherLines.end());
  ShowTipLines(lines);
}

}  // namespace Halvorn
