#include "Classes/UI/Heroes/HeroDetailLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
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
  if (const auto* own = static_cast<const Data::CHero*>(hero_.owned())) return mHeroDetailInfo->show(*own, true);
  if (hero_.uid != 0) return;  // he has gone meanwhile
  if (const auto offered = Data::CHero::CreateDropHero(static_cast<uint16_t>(hero_.id), 0))
    mHeroDetailInfo->show(*offered, false);
}

void CHeroDetailInfo::show(const Data::CHero& hero, bool isOwned) {
  showFigure(mHeroImageNode, hero);
  mHeroName->setText(hero.GetItemName());
  fitWidth(mHeroName, 200);
  mHeroName->setColor(colourOf(lookOf(Thing::of(hero))));
  showQuality(mHeroQuality, stars, hero.GetQuality());
  mHeroLevel->setText(formatText("Lv.%d", hero.GetLevel()));
  const auto* level = tables().heroExpIntervalData.getHeroExpInfo(hero.GetLevel());
  const bool counts = level && !sharesPlayersLevel(hero);  // experience of his own
  mTTFExp->setText(counts ? formatText("%d/%d", isOwned ? hero.experience : 0, level->experience) : "");
  mHeroZDL->setText(std::to_string(hero.GetHeroZhanLi()));
  mHeroAttackType->setText(GameString(hero.GetAttackType() == 1 ? texts::outer : texts::inner));
  mHeroLife->setText(std::to_string(hero.GetLife()));
  energyValue->setText(std::to_string(static_cast<int64_t>(hero.properties[8])));
  life->setVisible(hero.GetLife() > 0);
  energy->setVisible(hero.properties[8] >= 1);
  const int skillId = hero.GetBase() ? hero.GetBase()->skill : 0;
  const ThingLook skill = skillId ? lookOf({Thing::Skill, skillId}) : ThingLook{};
  talent->setVisible(!skill.name.empty());
  mHeroTFWG->setText(skill.name);
  mHeroTFWG->setColor(colourOf(skill));
  mHeroDescription->setText(hero.GetItemDescription());
  props->show(hero.properties, !isOwned);
  props->showShares(hero);
  showCombinations(hero);
}

// Which pieces suit the hero: of each kind the one that he wears, which is lit, or else the first.
void CHeroDetailInfo::showCombinations(const Data::CHero& hero) {
  constexpr engine::Color kWorn{24, 112, 44}, kNotWorn{110, 84, 56};
  const auto* row = tables().heroEquipInfoData.getHeroEquipInfo(hero.GetID());
  combinations->setVisible(row != nullptr);
  for (size_t i = 0; i < mWwapon.size(); ++i) {
    const auto* combination = row ? &row->combinations[i] : nullptr;
    mWwapon[i]->setText("");
    if (!combination) continue;
    const auto& pieces = combination->equipment;
    auto piece = std::ranges::find_if(pieces, [](int32_t id) { return id != 0; });
    if (piece == pieces.end()) continue;
    bool isWorn = false;
    for (uint8_t slot = 1; slot <= Data::CHero::kEquipSlots && !isWorn; ++slot) {
      const Data::CEquip* worn = hero.GetEquip(slot);
      const auto suiting = worn ? std::ranges::find(pieces, worn->GetID()) : pieces.end();
      isWorn = suiting != pieces.end();
      if (isWorn) piece = suiting;
    }
    const std::string name = lookOf({Thing::Equip, *piece}).name;
    mWwapon[i]->setText(formatText("%s：%s%%", name, formatText(combination->text, name)));
    mWwapon[i]->setColor(isWorn ? kWorn : kNotWorn);
  }
}

}  // namespace Halvorn
