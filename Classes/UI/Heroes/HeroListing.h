#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Extern/ShaixuanLayer.h"
#include "Classes/GameLogic/Hero.h"

namespace Halvorn {

// Order of a list of heroes. The stronger hero is the one of higher quality or, if both have the same quality, the one
// with the higher level.
enum class HeroOrder { WeakestFirst, StrongestFirst };

// Returns the player's heroes of certain qualities: bit n of `qualities` selects quality n. The heroes of the lineup
// always come first, in the order of their slots. Only the heroes after them are sorted by `order`.
std::vector<Data::CHero*> sortedHeroes(uint32_t qualities, HeroOrder order = HeroOrder::StrongestFirst);

// Returns the player's heroes of all qualities: first those of the lineup, and then the others, the weakest first.
std::vector<Data::CHero*> allHeroesWeakestFirst();

// Determines which heroes a page lists, and in which order. The player changes this with two buttons of the page: one
// reverses the order, the other one opens the quality filter.
class HeroListing {
 public:
  // `onChanged` is called after the player has changed the order or the filter.
  explicit HeroListing(std::function<void()> onChanged) : onChanged_(std::move(onChanged)) {}

  std::vector<Data::CHero*> heroes() const { return sortedHeroes(heroQualityMask(filter_), order_); }

  // Lists the heroes of all qualities, the strongest first.
  void reset();
  // Lists the heroes of all qualities, in the current order.
  void clearFilter() { filter_ = kAllQualities; }

  // Handlers of the buttons for the order and for the quality filter.
  void onOrderTapped();
  void onFilterTapped();

  // Returns the title of the button that reverses the order. It names the order that a tap will set.
  std::string orderButtonTitle() const;

 private:
  HeroOrder oppositeOrder() const;

  std::function<void()> onChanged_;
  HeroOrder order_ = HeroOrder::StrongestFirst;
  QualityFilter filter_ = kAllQualities;
};

}  // namespace Halvorn
