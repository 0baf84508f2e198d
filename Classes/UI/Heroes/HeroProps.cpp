#include "Classes/UI/Heroes/HeroProps.h"

#include <algorithm>
#include <string>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Format.h"

namespace Halvorn {

using enum Data::EHeroProperty;

void CHeroProps::show(const std::array<float, Data::kHeroProperties>& properties, bool isOnOffer) {
  constexpr const char* kUndefined = "-";

  const std::pair<const engine::Ref<engine::Label>&, size_t> labels[] = {
      {m_PPropWaiGong, PROPERTY_STRENGTH},  {m_PPropShenFa, PROPERTY_AGILITY}, {m_PPropNeiGong, PROPERTY_INTELLIGENCE},
      {m_PPropQiXue, PROPERTY_STAMINA},     {m_PPropHuJia, PROPERTY_DEFENCE},  {m_PPropFaKang, PROPERTY_RESISTANCE},
      {m_PPropMingZhong, PROPERTY_HITTING}, {m_PPropBaoJi, PROPERTY_CRITICAL}, {m_PPropShanBi, PROPERTY_DODGING},
      {m_PPropRenXing, PROPERTY_TOUGHNESS}};
  for (const auto& [label, property] : labels) {
    const int64_t value = wholeValue(properties, property);
    const bool isUndefined = isOnOffer && value == 0;
    label->setText(isUndefined ? kUndefined : std::to_string(value));
  }

  const int64_t lowestDamage = wholeValue(properties, PROPERTY_LOW_ATTACK);
  const int64_t highestDamage = wholeValue(properties, PROPERTY_HIGH_ATTACK);
  const bool isDamageUndefined = isOnOffer && highestDamage == 0;
  m_PPropShangHai->setText(isDamageUndefined ? kUndefined : formatText("%d~%d", lowestDamage, highestDamage));
}

// Shows a property with the chance that it gives in battles, such as "240 (12.50%)". `ignoredChance` is subtracted from
// the chance, as it is in battles. Does nothing if the property is 0.
static void showWithChance(const engine::Ref<engine::Label>& label, const Data::CHeroBase& hero, size_t property,
                           float ignoredChance) {
  constexpr float kWidth = 108;
  float fraction = 0;
  const int points = hero.GetBattlePropValuePercent(property, fraction);
  if (points == 0) return;

  // For each level of the hero, 50 points are a chance of 100 percent. But `fraction` is 1 only for 200 points.
  constexpr float kChancePerFraction = 200.0f / 50.0f;
  const float chance = std::max(kChancePerFraction * fraction - ignoredChance, 0.0f);
  label->setText(formatText("%d (%.2f%%)", points, chance * 100));
  shrinkToWidth(label, kWidth);
}

void CHeroProps::showCriticalChances(const Data::CHeroBase& hero) {
  // Every hero begins with enough points for a critical chance of 30 percent. Battles subtract these 30 percent, so
  // that only further points count.
  constexpr float kIgnoredCriticalChance = 0.3f, kIgnoredReduction = 0;
  showWithChance(m_PPropBaoJi, hero, PROPERTY_CRITICAL, kIgnoredCriticalChance);
  showWithChance(m_PPropRenXing, hero, PROPERTY_TOUGHNESS, kIgnoredReduction);
}

}  // namespace Halvorn
