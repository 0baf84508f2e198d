#include "Classes/UI/Heroes/HeroListing.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

// Returns a number that puts the heroes of the lineup into the order of their slots, and all other heroes behind them.
int lineupOrder(const Data::CHero& hero) {
  constexpr int kBehindAllSlots = INT16_MAX;
  const bool isInLineup = hero.position >= 0;
  return isInLineup ? hero.position : kBehindAllSlots;
}

// Returns a number that is greater for a higher quality, and within the same quality for a higher level.
int qualityAndLevel(const Data::CHero& hero) {
  constexpr int kMoreThanAnyLevel = 256;
  return hero.GetQuality() * kMoreThanAnyLevel + hero.GetLevel();
}

}  // namespace

std::vector<Data::CHero*> sortedHeroes(uint32_t qualities, HeroOrder order) {
  auto heroes = Data::g_player.GetBag().getHeroInBag(qualities);
  // In contrast to std::sort, exchangeSort gives equal heroes the order that players know from the servers' lists.
  exchangeSort(heroes, [order](const Data::CHero* one, const Data::CHero* other) {
    if (lineupOrder(*one) != lineupOrder(*other)) return lineupOrder(*one) < lineupOrder(*other);
    if (order == HeroOrder::WeakestFirst) return qualityAndLevel(*one) < qualityAndLevel(*other);
    return qualityAndLevel(*one) > qualityAndLevel(*other);
  });
  return heroes;
}

std::vector<Data::CHero*> allHeroesWeakestFirst() {
  return sortedHeroes(heroQualityMask(kAllQualities), HeroOrder::WeakestFirst);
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
