#include "Classes/UI/Heroes/HeroListing.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

// Returns the hero's slot in the lineup. Heroes in the reserve share a number behind all slots.
int lineupOrder(const Data::CHero& hero) { return hero.position < 0 ? INT16_MAX : hero.position; }

// Returns a number by which heroes are compared. A higher quality counts more than any level.
int strength(const Data::CHero& hero) {
  constexpr int kMoreThanAnyLevel = 256;
  return hero.GetQuality() * kMoreThanAnyLevel + hero.GetLevel();
}

}  // namespace

std::vector<Data::CHero*> sortedHeroes(uint32_t qualities, HeroOrder order) {
  auto heroes = Data::g_player.GetBag().getHeroInBag(qualities);
  exchangeSort(heroes, [order](const Data::CHero* one, const Data::CHero* other) {
    if (lineupOrder(*one) != lineupOrder(*other)) return lineupOrder(*one) < lineupOrder(*other);
    if (order == HeroOrder::WeakestFirst) return strength(*one) < strength(*other);
    return strength(*one) > strength(*other);
  });
  return heroes;
}

void HeroListing::reset() {
  order_ = HeroOrder::StrongestFirst;
  clearFilter();
}

HeroOrder HeroListing::oppositeOrder() const {
  return order_ == HeroOrder::StrongestFirst ? HeroOrder::WeakestFirst : HeroOrder::StrongestFirst;
}

void HeroListing::onOrderTapped() {
  playClickSound();
  order_ = oppositeOrder();
  onChanged_();
}

void HeroListing::onFilterTapped() {
  playClickSound();
  openPopup<CShaixuanLayer>(filter_, [this](const QualityFilter& chosenFilter) {
    filter_ = chosenFilter;
    onChanged_();
  });
}

std::string HeroListing::orderButtonTitle() const {
  constexpr uint32_t kStrongestFirstText = 1646, kWeakestFirstText = 1647;
  return GameString(oppositeOrder() == HeroOrder::StrongestFirst ? kStrongestFirstText : kWeakestFirstText);
}

}  // namespace Halvorn
