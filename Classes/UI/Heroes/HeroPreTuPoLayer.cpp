#include "Classes/UI/Heroes/HeroPreTuPoLayer.h"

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
constexpr uint32_t strength = 145, silverShort = 191, stonesShort = 406, copiesShort = 599, atLimit = 600;
}

constexpr uint16_t kStone = 6001;

// Spare ones of the same name.
std::vector<uint64_t> copiesOf(const Data::CHero& hero) {
  std::vector<uint64_t> copies;
  for (const Data::CHero* other : g_player.GetBag().getHeroInBagByType(hero.GetID())) {
    if (other != &hero && isSpare(*other)) copies.push_back(other->uid);
  }
  return copies;
}

int64_t stones() { return g_player.CountOf(kStone); }

// Whom he becomes; none at the end of the way.
const SHeroBaseData* nextOf(const Data::CHero* hero) {
  const SHeroBaseData* base = hero ? hero->GetBase() : nullptr;
  if (!base || !base->breakThroughHero || base->quality >= base->highestQuality) return nullptr;
  return CGameDataManager::Instance->heroBaseDataList.GetHeroBaseByID(base->breakThroughHero);
}

}  // namespace

CHeroPreTuPoLayer::CHeroPreTuPoLayer() {
  onClick("OnBtn_TuPo_Click", [this](engine::Node*) {
    click();
    SureToTupo();
  });
}

void CHeroPreTuPoLayer::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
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

  showHead(now, HeroHead::of(*hero));
  nowName->setText(hero->GetItemName());
  LStar->setText(starsOf(hero->GetQuality()));
  mHeroPower1->setText(formatText("%s %d", GameString(texts::strength), hero->GetHeroZhanLi()));
  if (!better) return;

  showHead(next, HeroHead::of(better->id, hero->GetLevel()));
  nextName->setText(better->name);
  RStar->setText(starsOf(better->quality));
  const SHeroBaseData& base = *hero->GetBase();
  heroNode->setVisible(base.breakThroughCopies > 0);  // there is only one lead hero
  itemNode->setX(base.breakThroughCopies > 0 ? 130 : 240);
  showThing(ItemIcon, {Thing::Item, kStone});
  showHead(HeroIcon, HeroHead::of(base.id));
  setNeed(mItemCountHave, stones(), base.breakThroughStones);
  setNeed(mHeroCountHave, static_cast<int64_t>(copiesOf(*hero).size()), base.breakThroughCopies);
  mCostGold->setText(std::to_string(base.breakThroughPrice));
  setEnough(mCostGold, g_player.silver >= static_cast<uint32_t>(base.breakThroughPrice));
}

void CHeroPreTuPoLayer::SureToTupo() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  if (busy() || !hero) return;
  if (!nextOf(hero)) return tip(texts::atLimit);
  const SHeroBaseData& base = *hero->GetBase();
  std::vector<uint64_t> copies = copiesOf(*hero);
  const auto needed = static_cast<size_t>(base.breakThroughCopies);
  if (g_player.silver < static_cast<uint32_t>(base.breakThroughPrice)) return tip(texts::silverShort);
  if (stones() < base.breakThroughStones) return tip(texts::stonesShort);
  if (copies.size() < needed) return tip(texts::copiesShort);
  copies.resize(needed);
  report("宠物突破");
  GameNet::Send_NGH_Hero_Breakthrough(hero->uid, static_cast<uint16_t>(base.breakThroughStones), copies);
}

}  // namespace Halvorn
