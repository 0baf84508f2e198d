#include "Classes/UI/Heroes/HeroProps.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Format.h"

namespace Halvorn {

using enum Data::EHeroProperty;

void CHeroProps::show(const std::array<float, Data::kHeroProperties>& properties, bool isOnOffer) {
  const auto whole = [&](size_t property) { return static_cast<int64_t>(properties[property]); };
  const std::pair<const engine::Ref<engine::Label>&, size_t> numbers[] = {
      {m_PPropWaiGong, PROPERTY_STRENGTH},  {m_PPropShenFa, PROPERTY_AGILITY}, {m_PPropNeiGong, PROPERTY_INTELLIGENCE},
      {m_PPropQiXue, PROPERTY_STAMINA},     {m_PPropHuJia, PROPERTY_DEFENCE},  {m_PPropFaKang, PROPERTY_RESISTANCE},
      {m_PPropMingZhong, PROPERTY_HITTING}, {m_PPropBaoJi, PROPERTY_CRITICAL}, {m_PPropShanBi, PROPERTY_DODGING},
      {m_PPropRenXing, PROPERTY_TOUGHNESS}};
  for (const auto& [label, property] : numbers) {
    label->setText(isOnOffer && whole(property) == 0 ? "-" : std::to_string(whole(property)));
  }
  const int64_t least = whole(PROPERTY_LOW_ATTACK), most = whole(PROPERTY_HIGH_ATTACK);
  m_PPropShangHai->setText(isOnOffer && most == 0 ? "-" : formatText("%d~%d", least, most));
}

void CHeroProps::showShares(const Data::CHeroBase& hero) {
  constexpr float kWidth = 108;
  constexpr float kWeight = 4;  // in fights, which leave out what all are born with
  struct Value {
    const engine::Ref<engine::Label>& label;
    size_t property;
    float born;
  };
  for (const auto& [label, property, born] :
       {Value{m_PPropBaoJi, PROPERTY_CRITICAL, 0.3f}, {m_PPropRenXing, PROPERTY_TOUGHNESS, 0}}) {
    float share = 0;
    const int whole = hero.GetBattlePropValuePercent(property, share);
    if (whole == 0) continue;
    label->setText(formatText("%d (%.2f%%)", whole, std::max(kWeight * share - born, 0.0f) * 100));
    shrinkToWidth(label, kWidth);
  }
}

}  // namespace Halvorn
