#include "Classes/UI/Heroes/HeroDetailLayer.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "Classes/UI/Heroes/SpareHeroes.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t outerForce = 135, innerForce = 136;
}

constexpr uint64_t kNotOwned = 0;  // uid of objects that the player doesn't own

// Pieces of equipment of one kind that suit a hero, and his bonus for wearing one of them.
using Affinity = SHeroEquipInfo::Combination;

// Returns the piece of the affinity that the hero wears, or null.
const Data::CEquip* findWornPiece(const Data::CHero& hero, const Affinity& affinity) {
  for (uint8_t slot = 1; slot <= Data::CHero::kEquipSlots; ++slot) {
    const Data::CEquip* piece = hero.GetEquip(slot);
    if (piece && std::ranges::find(affinity.equipment, piece->GetID()) != affinity.equipment.end()) return piece;
  }
  return nullptr;
}

// Creates the piece of the affinity with the highest level that the hero can wear. If his level is too low for all of
// them, creates the first one. Returns null if the configuration lacks the pieces.
std::unique_ptr<Data::CEquip> makeBestPiece(const Data::CHero& hero, const Affinity& affinity) {
  std::unique_ptr<Data::CEquip> best;
  for (const int32_t id : affinity.equipment) {
    auto piece = Data::CEquip::CreateEquip(static_cast<uint16_t>(id), kNotOwned);
    if (!piece) continue;
    if (!best) {
      best = std::move(piece);
      continue;
    }
    const bool isBetter = piece->GetLevelLimit() > best->GetLevelLimit();
    const bool canBeWorn = piece->GetRequiredHeroLevel() <= hero.GetLevel();
    if (isBetter && canBeWorn) best = std::move(piece);
  }
  return best;
}

}  // namespace

// --- The popup ---

void CHeroInfoBgLayer::Initialize(const Thing& hero) { hero_ = hero; }

void CHeroInfoBgLayer::updateLayer() {
  const bool isOwned = hero_.uid != kNotOwned;
  if (isOwned) {
    // If the player loses the hero while the popup is open, it continues to show him.
    const auto* hero = static_cast<const Data::CHero*>(hero_.findOwned());
    if (hero) mHeroDetailInfo->show(*hero);
    return;
  }

  const auto hero = Data::CHero::CreateDropHero(static_cast<uint16_t>(hero_.id), kNotOwned);
  if (hero) mHeroDetailInfo->show(*hero);
}

// --- Its contents ---

void CHeroDetailInfo::show(const Data::CHero& hero) {
  constexpr float kNameWidth = 200;
  showFigure(mHeroImageNode, hero);
  mHeroName->setText(hero.GetItemName());
  shrinkToWidth(mHeroName, kNameWidth);
  mHeroName->setColor(nameColor(lookOf(Thing::of(hero))));
  showQuality(mHeroQuality, stars, hero.GetQuality());
  mHeroDescription->setText(hero.GetItemDescription());

  showValues(hero);
  showInnateSkill(hero);
  showAffinities(hero);
}

void CHeroDetailInfo::showValues(const Data::CHero& hero) {
  mHeroLevel->setText(formatText("Lv.%d", hero.GetLevel()));
  const auto* levelRow = tables().heroExpIntervalData.getHeroExpInfo(hero.GetLevel());
  const bool canGainExperience = levelRow && !sharesPlayersLevel(hero);
  mTTFExp->setText(canGainExperience ? formatText("%d/%d", hero.experience, levelRow->experience) : "");

  constexpr int kOuterForce = 1;
  const bool usesOuterForce = hero.GetAttackType() == kOuterForce;
  mHeroZDL->setText(std::to_string(hero.GetHeroZhanLi()));
  mHeroAttackType->setText(GameString(usesOuterForce ? texts::outerForce : texts::innerForce));

  const int lifePoints = hero.GetLife();
  life->setVisible(lifePoints > 0);
  mHeroLife->setText(std::to_string(lifePoints));

  const float energyPoints = hero.properties[Data::PROPERTY_ENERGY];
  energy->setVisible(energyPoints >= 1);
  energyValue->setText(std::to_string(static_cast<int64_t>(energyPoints)));

  const bool isOnOffer = hero.uid == kNotOwned;
  props->show(hero.properties, isOnOffer);
  props->showCriticalChances(hero);
}

void CHeroDetailInfo::showInnateSkill(const Data::CHero& hero) {
  const int skillId = hero.GetBase() ? hero.GetBase()->skill : 0;
  const ThingLook skill = skillId ? lookOf({Thing::Skill, skillId}) : ThingLook{};
  const bool isKnownSkill = !skill.name.empty();
  talent->setVisible(isKnownSkill);
  mHeroTFWG->setText(skill.name);
  mHeroTFWG->setColor(nameColor(skill));
}

// Shows one piece for each affinity, with the hero's bonus for wearing it. This is the piece that he wears, in green.
// If he wears none of them, it is the best one for his level.
void CHeroDetailInfo::showAffinities(const Data::CHero& hero) {
  constexpr engine::Color kNotWornColor{110, 84, 56};
  const auto* row = tables().heroEquipInfoData.getHeroEquipInfo(hero.GetID());
  combinations->setVisible(row != nullptr);

  for (size_t i = 0; i < mWwapon.size(); ++i) {
    mWwapon[i]->setText("");
    if (!row) continue;

    const Affinity& affinity = row->combinations[i];
    const Data::CEquip* wornPiece = findWornPiece(hero, affinity);
    const std::unique_ptr<Data::CEquip> suggestedPiece = wornPiece ? nullptr : makeBestPiece(hero, affinity);
    const Data::CEquip* piece = wornPiece ? wornPiece : suggestedPiece.get();
    if (!piece) continue;

    const double bonus = Data::affinityBonus(affinity, *piece).value_or(0);
    mWwapon[i]->setText(formatText("%s：%s +%.1f", piece->GetItemName(), affinity.text, bonus));
    mWwapon[i]->setColor(wornPiece ? onPaper::good : kNotWornColor);
  }
}

}  // namespace Halvorn
