#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/ShaixuanLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Who a hero is, as the rows of the lists and the picker begin: face, name, quality, level, combat power, and whether
// he stands in the lineup. A tap on the face opens his details.
class CHeroCard : public CGameLayer {
 public:
  CHeroCard();
  void show(const Data::CHero& hero);

 private:
  uint64_t hero_ = 0;
  Part<engine::Node> mHeroIconNode{this, "mHeroIconNode"}, m_pShangZhen{this, "m_pShangZhen"};
  Part<engine::Label> mTTFRoleName{this, "mTTFRoleName"}, mTTFStrength{this, "mTTFStrength"}, stars{this, "stars"};
  Part<engine::Label> state{this, "state"};
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"};
};

std::string starsOf(int quality);
// Badge and stars beside a hero; 0 for nobody. Lists have room for seven stars.
constexpr int kStarsInLists = 7;
void showQuality(const engine::Ref<engine::Sprite>& badge, const engine::Ref<engine::Label>& stars, int quality,
                 int mostStars = 9);

enum class HeroOrder { WeakestFirst, StrongestFirst };
// The lead hero and the partners grow with the player.
bool sharesPlayersLevel(const Data::CHero& hero);
// Whom the player can sell, feed or use up: neither fielded nor one of the partners, of whom there is one each.
bool isSpare(const Data::CHero& hero);
// Something besides experience has been spent on him.
bool isTrained(const Data::CHero& hero);
// More than a few levels have been given to him, for much more silver than he fetches. Only a transfer passes them on.
bool hasGrown(const Data::CHero& hero);
bool isRare(const Data::CHero& hero);
// The player would lose something by giving him away together with these.
bool isMissed(const Data::CHero& hero, const std::vector<uint64_t>& given);
// Who deserves a question before these are given away, by name, and why: a line for each reason, besides the losses
// also for one of the page's own. Empty when there is nobody.
std::string missedAmong(const std::vector<uint64_t>& given, uint32_t ownReason,
                        const std::function<bool(const Data::CHero&)>& hasOwnReason);
// The player's heroes of these qualities. Those of the lineup come first in either order, by their places.
std::vector<Data::CHero*> sortedHeroes(uint32_t qualities, HeroOrder order = HeroOrder::StrongestFirst);

// Which heroes a page lists, and in what order. It has a button for each.
class HeroListing {
 public:
  explicit HeroListing(std::function<void()> changed) : changed_(std::move(changed)) {}
  void reset();  // to all, the strongest first
  void showAll() { filter_ = kAllQualities; }
  void turnRound();        // on a tap
  void chooseQualities();  // on a tap
  std::vector<Data::CHero*> heroes() const { return sortedHeroes(heroQualityMask(filter_), order_); }
  std::string otherOrder() const;  // the title of the button that leads there

 private:
  std::function<void()> changed_;
  HeroOrder order_ = HeroOrder::StrongestFirst;
  QualityFilter filter_ = kAllQualities;
};

}  // namespace Halvorn
