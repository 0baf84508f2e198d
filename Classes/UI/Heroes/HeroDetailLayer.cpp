#include "Classes/UI/Heroes/HeroDetailLayer.h"

#include <algorithm>
#include <memory>
#include <string>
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

// An affinity of a hero: the ids of the pieces that suit him, and his bonus for wearing one of them. The pieces are of
// the same kind, so he can't wear several.
using Affinity = SHeroEquipInfo::Combination;

// Returns the piece for which the hero has his bonus, or null if he wears none of the affinity's pieces.
const Data::CEquip* findWornPiece(const Data::CHero& hero, const Affinity& affinity) {
  for (uint8_t slot = 1; slot <= Data::CHero::kEquipSlots; ++slot) {
    const Data::CEquip* piece = hero.GetEquip(slot);
    if (piece && std::ranges::count(affinity.equipment, piece->GetID()) > 0) return piece;
  }
  return nullptr;
}

// Creates the best piece of the affinity that the hero can wear at his level. If his level is too low for all of them,
// creates the first one. Returns null if the equipment table lacks the pieces.
std::unique_ptr<Data::CEquip> createBestPiece(const Data::CHero& hero, const Affinity& affinity) {
  std::unique_ptr<Data::CEquip> best;
  for (const int32_t id : affinity.equipment) {
    auto piece = Data::CEquip::CreateEquip(static_cast<uint16_t>(id), kNotOwned);
    if (!piece) continue;
    if (!best) {
      best = std::move(piece);  // even if the hero can't wear this first piece yet
      continue;
    }
    const bool hasHigherLevel = piece->GetLevelLimit() > best->GetLevelLimit();
    const bool canBeWorn = piece->GetRequiredHeroLevel() <= hero.GetLevel();
    if (hasHigherLevel && canBeWorn) best = std::move(piece);
  }
  return best;
}

// Returns a line with the name of a piece, and with the hero's bonus for wearing it.
std::string formatAffinity(const Affinity& affinity, const Data::CEquip& piece) {
  const double bonus = Data::affinityBonus(affinity, piece).value_or(0);
  return formatText("%s：%s +%.1f", piece.GetItemName(), affinity.text, bonus);
}

}  // namespace

// --- The popup with the hero's description ---

void CHeroInfoBgLayer::Initialize(const Thing& hero) { hero_ = hero; }

void CHeroInfoBgLayer::updateLayer() {
  const bool isOwned = hero_.uid != kNotOwned;
  if (isOwned) {
    const auto* ownedHero = static_cast<const Data::CHero*>(hero_.findOwned());
    // If the player loses the hero while the popup is open, the popup continues to show him.
    if (ownedHero) mHeroDetailInfo->show(*ownedHero);
    return;
  }

  // Creates the hero as the player would get him.
  const auto newHero = Data::CHero::CreateDropHero(static_cast<uint16_t>(hero_.id), kNotOwned);
  if (newHero) mHeroDetailInfo->show(*newHero);
}

// --- The description ---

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
  const bool hasOwnExperience = levelRow && !sharesPlayersLevel(hero);
  mTTFExp->setText(hasOwnExperience ? formatText("%d/%d", hero.experience, levelRow->experience) : "");

  const int combatPower = hero.GetHeroZhanLi();
  mHeroZDL->setText(std::to_string(combatPower));

  constexpr int kOuterForce = 1;
  const bool usesOuterForce = hero.GetAttackType() == kOuterForce;
  mHeroAttackType->setText(GameString(usesOuterForce ? texts::outerForce : texts::innerForce));

  const int lifePoints = hero.GetLife();
  life->setVisible(lifePoints > 0);
  mHeroLife->setText(std::to_string(lifePoints));

  const int64_t energyPoints = wholeValue(hero.properties, Data::PROPERTY_ENERGY);
  energy->setVisible(energyPoints > 0);
  energyValue->setText(std::to_string(energyPoints));

  const bool isOnOffer = hero.uid == kNotOwned;
  props->show(hero.properties, isOnOffer);
  props->showCriticalChances(hero);
}

void CHeroDetailInfo::showInnateSkill(const Data::CHero& hero) {
  constexpr int kNoSkill = 0;
  const int skillId = hero.GetBase() ? hero.GetBase()->skill : kNoSkill;
  const ThingLook skill = skillId != kNoSkill ? lookOf({Thing::Skill, skillId}) : ThingLook{};
  const bool hasSkill = !skill.name.empty();
  talent->setVisible(hasSkill);
  mHeroTFWG->setText(skill.name);
  mHeroTFWG->setColor(nameColor(skill));
}

// Shows a line for each affinity. If the hero wears one of its pieces, the line names this piece, in green. Otherwise,
// it suggests the best piece for his level, in brown.
void CHeroDetailInfo::showAffinities(const Data::CHero& hero) {
  constexpr engine::Color kSuggestionColor{110, 84, 56};
  const auto* row = tables().heroEquipInfoData.getHeroEquipInfo(hero.GetID());
  combinations->setVisible(row != nullptr);

  for (size_t i = 0; i < mWwapon.size(); ++i) {
    const engine::Ref<engine::Label>& line = mWwapon[i];
    line->setText("");
    if (!row) continue;

    const Affinity& affinity = row->combinations[i];
    if (const Data::CEquip* wornPiece = findWornPiece(hero, affinity)) {
      line->setText(formatAffinity(affinity, *wornPiece));
      line->setColor(onPaper::good);
    } else if (const auto suggestedPiece = createBestPiece(hero, affinity)) {
      line->setText(formatAffinity(affinity, *suggestedPiece));
      line->setColor(kSuggestionColor);
    }
  }
}

}  // namespace Halvorn
