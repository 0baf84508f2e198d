#include "Classes/UI/Heroes/HeroDetailLayer.h"

#include <memory>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/PartnerPanel.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t outer = 135, inner = 136;
}

}  // namespace

void CHeroInfoBgLayer::Initialize(const Thing& hero) { hero_ = hero; }

void CHeroInfoBgLayer::updateLayer() {
  if (const auto* own = static_cast<const Data::CHero*>(hero_.findOwned())) return mHeroDetailInfo->show(*own, true);
  if (hero_.uid != 0) return;  // he has gone meanwhile
  if (const auto offered = Data::CHero::CreateDropHero(static_cast<uint16_t>(hero_.id), 0)) {
    mHeroDetailInfo->show(*offered, false);
  }
}

void CHeroDetailInfo::show(const Data::CHero& hero, bool isOwned) {
  showFigure(mHeroImageNode, hero);
  mHeroName->setText(hero.GetItemName());
  shrinkToWidth(mHeroName, 200);
  mHeroName->setColor(nameColor(lookOf(Thing::of(hero))));
  showQuality(mHeroQuality, stars, hero.GetQuality());
  mHeroLevel->setText(formatText("Lv.%d", hero.GetLevel()));
  const auto* level = tables().heroExpIntervalData.getHeroExpInfo(hero.GetLevel());
  const bool counts = level && !sharesPlayersLevel(hero);  // experience of his own
  mTTFExp->setText(counts ? formatText("%d/%d", isOwned ? hero.experience : 0, level->experience) : "");
  mHeroZDL->setText(std::to_string(hero.GetHeroZhanLi()));
  mHeroAttackType->setText(GameString(hero.GetAttackType() == 1 ? texts::outer : texts::inner));
  mHeroLife->setText(std::to_string(hero.GetLife()));
  energyValue->setText(std::to_string(static_cast<int64_t>(hero.properties[Data::PROPERTY_ENERGY])));
  life->setVisible(hero.GetLife() > 0);
  energy->setVisible(hero.properties[Data::PROPERTY_ENERGY] >= 1);
  const int skillId = hero.GetBase() ? hero.GetBase()->skill : 0;
  const ThingLook skill = skillId ? lookOf({Thing::Skill, skillId}) : ThingLook{};
  talent->setVisible(!skill.name.empty());
  mHeroTFWG->setText(skill.name);
  mHeroTFWG->setColor(nameColor(skill));
  mHeroDescription->setText(hero.GetItemDescription());
  props->show(hero.properties, !isOwned);
  props->showShares(hero);
  showCombinations(hero);
}

// What suits the hero gives him: of each kind the piece that he wears, which is lit, or else the best that he can wear.
void CHeroDetailInfo::showCombinations(const Data::CHero& hero) {
  constexpr engine::Color kNotWorn{110, 84, 56};
  const auto* row = tables().heroEquipInfoData.getHeroEquipInfo(hero.GetID());
  combinations->setVisible(row != nullptr);
  for (size_t i = 0; i < mWwapon.size(); ++i) {
    mWwapon[i]->setText("");
    if (!row) continue;
    const auto& combination = row->combinations[i];
    const Data::CEquip* worn = nullptr;
    std::unique_ptr<Data::CEquip> best;
    for (const int32_t id : combination.equipment) {
      auto piece = Data::CEquip::CreateEquip(static_cast<uint16_t>(id), 0);
      if (!piece) continue;
      const Data::CEquip* his = hero.GetEquip(piece->GetEquipType());
      if (his && his->GetID() == id) worn = his;
      const bool isBetter = best && piece->GetLevelLimit() > best->GetLevelLimit();
      if (!best || (isBetter && piece->GetRequiredHeroLevel() <= hero.GetLevel())) best = std::move(piece);
    }
    const Data::CEquip* shown = worn ? worn : best.get();
    if (!shown) continue;
    const double bonus = Data::affinityBonus(combination, *shown).value_or(0);
    mWwapon[i]->setText(formatText("%s：%s +%.1f", shown->GetItemName(), combination.text, bonus));
    mWwapon[i]->setColor(worn ? onPaper::good : kNotWorn);
  }
}

}  // namespace Halvorn
