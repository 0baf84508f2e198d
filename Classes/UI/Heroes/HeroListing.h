#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Extern/ShaixuanLayer.h"
#include "Classes/GameLogic/Hero.h"

namespace Halvorn {

// Order of a list of heroes by their quality, and by their level if the quality is the same.
enum class HeroOrder { WeakestFirst, StrongestFirst };

// Returns the player's heroes of some qualities: bit n of `qualities` selects quality n. In both orders, the heroes of
// the lineup come first, in the order of their slots.
std::vector<Data::CHero*> sortedHeroes(uint32_t qualities, HeroOrder order = HeroOrder::StrongestFirst);

// The heroes that a page lists. The page has a button that reverses their order, and one that opens the quality filter.
class HeroListing {
 public:
  // `onChanged` is called after the player has changed the order or the filter.
  explicit HeroListing(std::function<void()> onChanged) : onChanged_(std::move(onChanged)) {}

  std::vector<Data::CHero*> heroes() const { return sortedHeroes(heroQualityMask(filter_), order_); }

  // Lists the heroes of all qualities, the strongest first.
  void reset();
  // Lists the heroes of all qualities, in the current order.
  void clearFilter() { filter_ = kAllQualities; }

  // Handlers of the two buttons.
  void onOrderTapped();
  void onFilterTapped();

  // Returns the title of the first button, which names the order that a tap will set.
  std::string orderButtonTitle() const;

 private:
  HeroOrder oppositeOrder() const;

  std::function<void()> onChanged_;
  HeroOrder order_ = HeroOrder::StrongestFirst;
  QualityFilter filter_ = kAllQualities;
};

}  // namespace Halvorn
