#include "Classes/UI/Heroes/HeroProps.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Format.h"

namespace Halvorn {

using enum Data::EHeroProperty;

void CHeroProps::show(const std::array<float, Data::kHeroProperties>& properties, bool isOnOffer) {
  constexpr const char* kUndefined = "-";
  const auto wholeValue = [&properties](size_t property) { return static_cast<int64_t>(properties[property]); };

  const std::pair<const engine::Ref<engine::Label>&, size_t> labels[] = {
      {m_PPropWaiGong, PROPERTY_STRENGTH},  {m_PPropShenFa, PROPERTY_AGILITY}, {m_PPropNeiGong, PROPERTY_INTELLIGENCE},
      {m_PPropQiXue, PROPERTY_STAMINA},     {m_PPropHuJia, PROPERTY_DEFENCE},  {m_PPropFaKang, PROPERTY_RESISTANCE},
      {m_PPropMingZhong, PROPERTY_HITTING}, {m_PPropBaoJi, PROPERTY_CRITICAL}, {m_PPropShanBi, PROPERTY_DODGING},
      {m_PPropRenXing, PROPERTY_TOUGHNESS}};
  for (const auto& [label, property] : labels) {
    const int64_t value = wholeValue(property);
    const bool isUndefined = isOnOffer && value == 0;
    label->setText(isUndefined ? kUndefined : std::to_string(value));
  }

  const int64_t lowestDamage = wholeValue(PROPERTY_LOW_ATTACK);
  const int64_t highestDamage = wholeValue(PROPERTY_HIGH_ATTACK);
  const bool isDamageUndefined = isOnOffer && highestDamage == 0;
  m_PPropShangHai->setText(isDamageUndefined ? kUndefined : formatText("%d~%d", lowestDamage, highestDamage));
}

// Shows a property with the chance that it gives in battles, such as "240 (12.50%)". `initialChance` is subtracted from
// the chance. Does nothing if the property is 0.
static void showWithChance(const engine::Ref<engine::Label>& label, const Data::CHeroBase& hero, size_t property,
                           float initialChance) {
  constexpr float kWidth = 108;
  float fraction = 0;  // property divided by 200 * level
  const int wholeValue = hero.GetBattlePropValuePercent(property, fraction);
  if (wholeValue == 0) return;

  // In battles, 50 points per level are already a chance of 100 percent.
  constexpr float kChancePerFraction = 4;
  const float chance = std::max(kChancePerFraction * fraction - initialChance, 0.0f);
  label->setText(formatText("%d (%.2f%%)", wholeValue, chance * 100));
  shrinkToWidth(label, kWidth);
}

void CHeroProps::showCriticalChances(const Data::CHeroBase& hero) {
  // Even without training and equipment, each hero has the points for this chance. Battles subtract it, so only further
  // points count.
  constexpr float kInitialCriticalChance = 0.3f;
  showWithChance(m_PPropBaoJi, hero, PROPERTY_CRITICAL, kInitialCriticalChance);
  showWithChance(m_PPropRenXing, hero, PROPERTY_TOUGHNESS, 0);
}

}  // namespace Halvorn
