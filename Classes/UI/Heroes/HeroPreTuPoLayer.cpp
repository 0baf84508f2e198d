#include "Classes/UI/Heroes/HeroPreTuPoLayer.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/SpareHeroes.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t combatPower = 145;
// Tips.
constexpr uint32_t tooLittleSilver = 191, tooFewStones = 406, tooFewDuplicates = 599, highestQuality = 600;
// Title and question of the confirmation box.
constexpr uint32_t title = 1668, consumesTrainedHeroes = 1548;
}  // namespace texts

constexpr uint16_t kStone = 6001;  // item id

int64_t ownedStones() { return g_player.CountOf(kStone); }

// Returns the row of the hero that `hero` becomes by his next breakthrough. Returns null if `hero` is null or has the
// highest quality already.
const SHeroBaseData* findNextHero(const Data::CHero* hero) {
  const SHeroBaseData* base = hero ? hero->GetBase() : nullptr;
  const bool canBreakThrough = base && base->breakThroughHero != 0 && base->quality < base->highestQuality;
  return canBreakThrough ? tables().heroBaseDataList.GetHeroBaseByID(base->breakThroughHero) : nullptr;
}

// Returns the duplicates that a breakthrough of the hero can consume. The least trained ones come first, so that the
// player loses as little as possible.
std::vector<const Data::CHero*> spareDuplicatesOf(const Data::CHero& hero) {
  std::vector<const Data::CHero*> duplicates;
  for (const Data::CHero* other : g_player.GetBag().getHeroInBagByType(hero.GetID())) {
    if (other != &hero && isSpare(*other)) duplicates.push_back(other);
  }

  const auto trainingOf = [](const Data::CHero* duplicate) {
    return std::tuple(duplicate->evolutions, duplicate->spiritLevel, duplicate->GetLevel(), duplicate->experience);
  };
  std::ranges::stable_sort(duplicates, {}, trainingOf);
  return duplicates;
}

// Returns whether the player can pay for the breakthrough. If he can't, shows what is missing as a tip. `base` is the
// table row of the hero before the breakthrough.
bool requirePrice(const SHeroBaseData& base, size_t ownedDuplicates) {
  if (!requireSilver(base.breakThroughPrice, texts::tooLittleSilver)) return false;
  if (ownedStones() < base.breakThroughStones) {
    showTip(texts::tooFewStones);
    return false;
  }
  if (ownedDuplicates < static_cast<size_t>(base.breakThroughCopies)) {
    showTip(texts::tooFewDuplicates);
    return false;
  }
  return true;
}

void requestBreakthrough(uint64_t heroUid, uint16_t stones, const std::vector<uint64_t>& duplicateUids) {
  constexpr const char* kAnalyticsName = "宠物突破";
  if (isWaitingForReply()) return;
  report(kAnalyticsName);
  GameNet::requestBreakthrough(heroUid, stones, duplicateUids);
  ignoreRepeatedTaps();
}

}  // namespace

CHeroPreTuPoLayer::CHeroPreTuPoLayer() { onClick("OnBtn_TuPo_Click", &CHeroPreTuPoLayer::SureToTupo); }

void CHeroPreTuPoLayer::onBreakthrough() {
  constexpr int kBreakthroughEffect = 906;
  UIExt::playEffect(*this, kBreakthroughEffect, {240, 440});
}

// --- Drawing the tab ---

void CHeroPreTuPoLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  const SHeroBaseData* nextHero = findNextHero(hero);
  const bool hasHero = hero != nullptr;
  const bool hasNextHero = nextHero != nullptr;

  nobody->setVisible(!hasHero);
  content->setVisible(hasHero);
  after->setVisible(hasNextHero);
  atLimit->setVisible(!hasNextHero);
  costs->setVisible(hasNextHero);
  btnTupo->setEnabled(hasNextHero);

  if (hero) showHeroNow(*hero);
  if (nextHero) {
    showHeroAfter(*hero, *nextHero);
    showPrice(*hero);
  }
}

void CHeroPreTuPoLayer::showHeroNow(const Data::CHero& hero) {
  // For the lead hero, GetItemName() would return the player's name, which stays the same. The names in the hero table
  // show what he is now and what he becomes.
  const char* name = hero.GetBase() ? hero.GetBase()->name : "";
  showHead(now, HeroLook::of(hero));
  nowName->setText(name);
  showQuality(mHeroQuality, LStar, hero.GetQuality());
  mHeroPower1->setText(formatText("%s %d", GameString(texts::combatPower), hero.GetHeroZhanLi()));
}

void CHeroPreTuPoLayer::showHeroAfter(const Data::CHero& hero, const SHeroBaseData& nextHero) {
  const int reincarnation = HeroLook::of(hero).reincarnation;
  showHead(next, HeroLook::of(nextHero.id, hero.GetLevel(), reincarnation));
  nextName->setText(nextHero.name);
  showQuality(mDstHeroQuality, RStar, nextHero.quality);
}

void CHeroPreTuPoLayer::showPrice(const Data::CHero& hero) {
  constexpr float kCentre = 240, kLeftOfDuplicates = 130;  // x coordinates of the stones
  const SHeroBaseData& base = *hero.GetBase();

  showThing(ItemIcon, {Thing::Item, kStone});
  showOwnedAndNeeded(mItemCountHave, ownedStones(), base.breakThroughStones);

  // The lead hero has no duplicates, so his breakthroughs need none.
  const bool needsDuplicates = base.breakThroughCopies > 0;
  heroNode->setVisible(needsDuplicates);
  itemNode->setX(needsDuplicates ? kLeftOfDuplicates : kCentre);
  showHead(HeroIcon, HeroLook::of(base.id));
  showOwnedAndNeeded(mHeroCountHave, static_cast<int64_t>(spareDuplicatesOf(hero).size()), base.breakThroughCopies);

  mCostGold->setText(std::to_string(base.breakThroughPrice));
  setGreenOrRed(mCostGold, hasSilver(base.breakThroughPrice));
}

// --- Requesting the breakthrough ---

// Requests the breakthrough if the player can pay for it. If the breakthrough would consume trained heroes, asks for a
// confirmation first.
void CHeroPreTuPoLayer::SureToTupo() {
  playClickSound();
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  if (isWaitingForReply() || !hero) return;
  if (!findNextHero(hero)) return showTip(texts::highestQuality);

  const SHeroBaseData& base = *hero->GetBase();
  std::vector<const Data::CHero*> duplicates = spareDuplicatesOf(*hero);
  if (!requirePrice(base, duplicates.size())) return;

  // Consumes only as many duplicates as needed. The first ones are the least trained.
  duplicates.resize(static_cast<size_t>(base.breakThroughCopies));
  std::vector<uint64_t> consumedUids;
  bool consumesTrainedHero = false;
  for (const Data::CHero* duplicate : duplicates) {
    consumedUids.push_back(duplicate->uid);
    if (isTrained(*duplicate)) consumesTrainedHero = true;
  }

  const auto stones = static_cast<uint16_t>(base.breakThroughStones);
  const auto request = [heroUid = hero->uid, stones, consumedUids] {
    requestBreakthrough(heroUid, stones, consumedUids);
  };

  if (!consumesTrainedHero) return request();
  showConfirmationBox(
      {.text = GameString(texts::consumesTrainedHeroes), .title = GameString(texts::title), .yes = request});
}

}  // namespace Halvorn
