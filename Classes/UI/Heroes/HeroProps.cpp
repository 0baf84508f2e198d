#include "Classes/UI/Heroes/HeroProps.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Format.h"

namespace Halvorn {

void CHeroProps::show(const std::array<float, Data::kHeroProperties>& properties, bool isOnOffer) {
  const auto whole = [&](size_t property) { return static_cast<int64_t>(properties[property]); };
  const std::pair<const engine::Ref<engine::Label>&, size_t> numbers[] = {
      {m_PPropWaiGong, 0}, {m_PPropShenFa, 1},     {m_PPropNeiGong, 2}, {m_PPropQiXue, 3},   {m_PPropHuJia, 11},
      {m_PPropFaKang, 13}, {m_PPropMingZhong, 15}, {m_PPropBaoJi, 14},  {m_PPropShanBi, 16}, {m_PPropRenXing, 17}};
  for (const auto& [label, property] : numbers)
    label->setText(isOnOffer && whole(property) == 0 ? "-" : std::to_string(whole(property)));
  m_PPropShangHai->setText(isOnOffer && whole(10) == 0 ? "-" : formatText("%d~%d", whole(9), whole(10)));
}

void CHeroProps::showShares(const Data::CHeroBase& hero) {
  constexpr float kWidth = 108;
  constexpr float kWeight = 4;  // in fights, which leave out what all are born with
  struct Value {
    const engine::Ref<engine::Label>& label;
    size_t property;
    float born;
  };
  for (const auto& [label, property, born] : {Value{m_PPropBaoJi, 14, 0.3f}, {m_PPropRenXing, 17, 0}}) {
    float share = 0;
    const int whole = hero.GetBattlePropValuePercent(property, share);
    if (whole == 0) continue;
    label->setText(formatText("%d (%.2f%%)", whole, std::max(kWeight * share - born, 0.0f) * 100));
    fitWidth(label, kWidth);
  }
}

}  // namespace Halvorn
