#include "Classes/UI/Heroes/HeroCard.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

std::string starsOf(int quality) {
  std::string stars;
  for (int i = 0; i < quality; ++i) {
    stars += "★";
  }
  return stars;
}

void showQuality(const engine::Ref<engine::Sprite>& badge, const engine::Ref<engine::Label>& stars, int quality,
                 int mostStars) {
  badge->setVisible(quality > 0);
  if (quality > 0) badge->setPicture(g_HeroQualityIconFile[quality]);
  stars->setText(starsOf(std::min(quality, mostStars)));
}

std::vector<Data::CHero*> sortedHeroes(uint32_t qualities, HeroOrder order) {
  auto heroes = Data::g_player.GetBag().getHeroInBag(qualities);
  exchangeSort(heroes, [order](const Data::CHero* one, const Data::CHero* other) {
    const auto place = [](const Data::CHero* hero) { return hero->position < 0 ? INT16_MAX : hero->position; };
    if (place(one) != place(other)) return place(one) < place(other);
    const auto rank = [](const Data::CHero* hero) { return hero->GetQuality() * 256 + hero->GetLevel(); };
    return order == HeroOrder::WeakestFirst ? rank(one) < rank(other) : rank(one) > rank(other);
  });
  return heroes;
}

bool sharesPlayersLevel(const Data::CHero& hero) {
  return hero.bagSlot >= 0 && hero.bagSlot <= tables().heroBaseDataList.partnerCount();
}

bool isSpare(const Data::CHero& hero) { return hero.position < 0 && !sharesPlayersLevel(hero); }

bool isTrained(const Data::CHero& hero) { return hero.evolutions > 0 || hero.spiritLevel > 0; }

bool hasGrown(const Data::CHero& hero) {
  constexpr int kFewLevels = 10;
  return hero.GetLevel() > kFewLevels;
}

// The partner of his name breaks through with copies, and too few of them would stay.
static bool isPartnerShort(const Data::CHero& hero, const std::vector<uint64_t>& given) {
  const auto namesakes = Data::g_player.GetBag().getHeroInBagByType(hero.GetID());
  const auto isPartner = [](const Data::CHero* other) { return sharesPlayersLevel(*other); };
  const auto stays = [&](const Data::CHero* other) {
    return isSpare(*other) && std::ranges::find(given, other->uid) == given.end();
  };
  return hero.GetBase() && std::ranges::any_of(namesakes, isPartner) &&
         std::ranges::count_if(namesakes, stays) < hero.GetBase()->breakThroughCopies;
}

bool isRare(const Data::CHero& hero) {
  constexpr int kQuality = 4;
  return hero.GetQuality() >= kQuality;
}

bool isMissed(const Data::CHero& hero, const std::vector<uint64_t>& given) {
  return isTrained(hero) || hasGrown(hero) || isPartnerShort(hero, given);
}

std::string missedAmong(const std::vector<uint64_t>& given, uint32_t ownReason,
                        const std::function<bool(const Data::CHero&)>& hasOwnReason) {
  constexpr uint32_t kTrained = 2230, kNeeded = 2231;
  std::vector<Thing> trained, needed, others;
  for (const uint64_t uid : given) {
    const Data::CHero* hero = Data::g_player.GetHero(uid);
    if (!hero) continue;
    if (isTrained(*hero) || hasGrown(*hero)) {
      trained.push_back(Thing::of(*hero));
    } else if (isPartnerShort(*hero, given)) {
      needed.push_back(Thing::of(*hero));
    } else if (hasOwnReason(*hero)) {
      others.push_back(Thing::of(*hero));
    }
  }
  std::string lines;
  for (const auto& [reason, heroes] : {std::pair{kTrained, trained}, {kNeeded, needed}, {ownReason, others}}) {
    if (!heroes.empty()) lines += (lines.empty() ? "" : "\n") + gameText(reason, namesOf(heroes));
  }
  return lines;
}

CHeroCard::CHeroCard() {
  onClick("OnBtn_Info_Click", [this](engine::Node*) {
    if (const Data::CHero* hero = Data::g_player.GetHero(hero_)) openThingInfo(Thing::of(*hero));
  });
}

void CHeroCard::show(const Data::CHero& hero) {
  hero_ = hero.uid;
  showHead(mHeroIconNode, HeroLook::of(hero));
  mTTFRoleName->setText(hero.GetItemName());
  shrinkToWidth(mTTFRoleName, 106);
  mTTFRoleName->setColor(nameColor(lookOf(Thing::of(hero))));
  mTTFStrength->setText(formatText("%s %d", GameString(414), hero.GetHeroZhanLi()));
  showQuality(mHeroQuality, stars, hero.GetQuality(), kStarsInLists);
  constexpr uint32_t kFielded = 1643, kPartner = 1690;
  m_pShangZhen->setVisible(hero.position >= 0 || sharesPlayersLevel(hero));
  state->setText(GameString(hero.position >= 0 ? kFielded : kPartner));
}

// --- A listing ---

void HeroListing::reset() {
  order_ = HeroOrder::StrongestFirst;
  filter_ = kAllQualities;
}

void HeroListing::turnRound() {
  playClickSound();
  order_ = order_ == HeroOrder::StrongestFirst ? HeroOrder::WeakestFirst : HeroOrder::StrongestFirst;
  changed_();
}

void HeroListing::chooseQualities() {
  playClickSound();
  openPopup<CShaixuanLayer>(filter_, [this](const QualityFilter& chosen) {
    filter_ = chosen;
    changed_();
  });
}

std::string HeroListing::otherOrder() const {
  constexpr uint32_t kStrongFirst = 1646, kWeakFirst = 1647;
  return GameString(order_ == HeroOrder::StrongestFirst ? kWeakFirst : kStrongFirst);
}

}  // namespace Halvorn
