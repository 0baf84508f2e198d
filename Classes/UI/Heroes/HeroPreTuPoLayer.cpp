#include "Classes/UI/Heroes/HeroPreTuPoLayer.h"

#include <algorithm>
#include <tuple>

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

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t strength = 145, silverShort = 191, stonesShort = 406, copiesShort = 599, atLimit = 600,
                   trained = 1548, title = 1668;
}

constexpr uint16_t kStone = 6001;

// Spare ones of the same name, first those who will be missed least.
std::vector<const Data::CHero*> copiesOf(const Data::CHero& hero) {
  std::vector<const Data::CHero*> copies;
  for (const Data::CHero* other : g_player.GetBag().getHeroInBagByType(hero.GetID())) {
    if (other != &hero && isSpare(*other)) copies.push_back(other);
  }
  std::ranges::stable_sort(copies, {}, [](const Data::CHero* copy) {
    return std::tuple(copy->evolutions, copy->spiritLevel, copy->GetLevel(), copy->experience);
  });
  return copies;
}

void breakThrough(uint64_t hero, uint16_t stones, const std::vector<uint64_t>& copies) {
  if (isWaitingForReply()) return;
  report("宠物突破");
  GameNet::requestBreakthrough(hero, stones, copies);
  ignoreRepeatedTaps();
}

int64_t stones() { return g_player.CountOf(kStone); }

// Whom he becomes; none at the end of the way.
const SHeroBaseData* nextOf(const Data::CHero* hero) {
  const SHeroBaseData* base = hero ? hero->GetBase() : nullptr;
  if (!base || !base->breakThroughHero || base->quality >= base->highestQuality) return nullptr;
  return tables().heroBaseDataList.GetHeroBaseByID(base->breakThroughHero);
}

}  // namespace

CHeroPreTuPoLayer::CHeroPreTuPoLayer() {
  onClick("OnBtn_TuPo_Click", [this](engine::Node*) {
    playClickSound();
    SureToTupo();
  });
}

void CHeroPreTuPoLayer::brokeThrough() { UIExt::playEffect(*this, 906, {240, 440}); }

void CHeroPreTuPoLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  const SHeroBaseData* better = nextOf(hero);
  content->setVisible(hero != nullptr);
  nobody->setVisible(!hero);
  after->setVisible(better != nullptr);
  costs->setVisible(better != nullptr);
  atLimit->setVisible(!better);
  btnTupo->setEnabled(better != nullptr);
  if (!hero) return;

  showHead(now, HeroLook::of(*hero));
  nowName->setText(hero->GetBase() ? hero->GetBase()->name : "");  // the lead hero's, too, beside what he becomes
  showQuality(mHeroQuality, LStar, hero->GetQuality());
  mHeroPower1->setText(formatText("%s %d", GameString(texts::strength), hero->GetHeroZhanLi()));
  if (!better) return;

  showHead(next, HeroLook::of(better->id, hero->GetLevel(), HeroLook::of(*hero).reincarnation));
  nextName->setText(better->name);
  showQuality(mDstHeroQuality, RStar, better->quality);
  const SHeroBaseData& base = *hero->GetBase();
  heroNode->setVisible(base.breakThroughCopies > 0);  // there is only one lead hero
  itemNode->setX(base.breakThroughCopies > 0 ? 130 : 240);
  showThing(ItemIcon, {Thing::Item, kStone});
  showHead(HeroIcon, HeroLook::of(base.id));
  showOwnedAndNeeded(mItemCountHave, stones(), base.breakThroughStones);
  showOwnedAndNeeded(mHeroCountHave, static_cast<int64_t>(copiesOf(*hero).size()), base.breakThroughCopies);
  mCostGold->setText(std::to_string(base.breakThroughPrice));
  setGreenOrRed(mCostGold, hasSilver(base.breakThroughPrice));
}

void CHeroPreTuPoLayer::SureToTupo() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  if (isWaitingForReply() || !hero) return;
  if (!nextOf(hero)) return showTip(texts::atLimit);
  const SHeroBaseData& base = *hero->GetBase();
  auto copies = copiesOf(*hero);
  const auto needed = static_cast<size_t>(base.breakThroughCopies);
  if (!requireSilver(base.breakThroughPrice, texts::silverShort)) return;
  if (stones() < base.breakThroughStones) return showTip(texts::stonesShort);
  if (copies.size() < needed) return showTip(texts::copiesShort);
  copies.resize(needed);
  std::vector<uint64_t> uids;
  for (const Data::CHero* copy : copies) {
    uids.push_back(copy->uid);
  }
  const auto stones = static_cast<uint16_t>(base.breakThroughStones);
  if (std::ranges::none_of(copies, [](const Data::CHero* copy) { return isTrained(*copy) || hasGrown(*copy); })) {
    return breakThrough(hero->uid, stones, uids);
  }
  showConfirmationBox({.text = GameString(texts::trained),
                       .title = GameString(texts::title),
                       .yes = [uid = hero->uid, stones, uids] { breakThrough(uid, stones, uids); }});
}

}  // namespace Halvorn
