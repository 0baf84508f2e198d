#include "Classes/GameLogic/Hero.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <ranges>
#include <utility>

#include "Classes/Core/Logger.h"
#include "Classes/Core/Sums.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Rows.h"
#include "Classes/NetWork/Request.h"
#include "sdk/Analytics.h"

namespace Halvorn::Data {
namespace {

// Sub ids of main id 5.
enum HeroRequest : uint8_t { Evolution = 1, Training = 4, TrainingConfirmation = 6 };

}  // namespace

// --- Heroes and monsters ---

void CHeroBase::InitBattle() {
  properties = {};
  const float levelsGained = std::max(level_ - 1, 0);
  for (size_t property = 0; property < kGrowingProperties; ++property) {
    properties[property] = GetBasePropValue(property) + GetModifyPropValue(property) * levelsGained;
  }
  maxLife_ = GetLife();
}

void CHeroBase::SetProperties(const std::array<float, kHeroProperties>& serverProperties) {
  properties = serverProperties;
  maxLife_ = GetLife();
}

int32_t CHeroBase::GetBattlePropValuePercent(size_t property, float& fraction) const {
  constexpr float kPointsPerLevel = 200;
  fraction = 0;
  if (property >= properties.size()) return 0;

  const float value = properties[property];
  if (level_ > 0) fraction = value / (level_ * kPointsPerLevel);
  return toInt(value);
}

int32_t CHeroBase::GetLife() const { return toInt(properties[PROPERTY_LIFE]); }

int32_t CHeroBase::GetMaxHeroLife() {
  if (maxLife_ == 0) maxLife_ = GetLife();
  return maxLife_;
}

void CHeroBase::Revive() { properties[PROPERTY_LIFE] = static_cast<float>(GetMaxHeroLife()); }

// --- Monsters ---

std::unique_ptr<CMonster> CMonster::CreateMonster(uint16_t id) {
  const SMonsterBaseData* base = id ? tables().monsterBaseDataList.GetMonsterBaseByID(id) : nullptr;
  if (!base) return nullptr;

  auto monster = std::make_unique<CMonster>();
  monster->base_ = base;
  return monster;
}

uint16_t CMonster::GetID() const { return column<uint16_t>(base_, &SMonsterBaseData::id, "GetID() m_pBase"); }

void CMonster::MallocMonsterSkill() {
  if (!base_) return;
  for (size_t slot = 0; slot < skills_.size(); ++slot) {
    const auto skillId = static_cast<uint16_t>(base_->skills[slot]);
    skills_[slot] = CSkill::CreateSkill(skillId, 0);
  }
}

uint16_t CMonster::getSkillId(size_t slot) const {
  const bool hasSkill = slot < skills_.size() && skills_[slot];
  return hasSkill ? skills_[slot]->GetID() : 0;
}

// --- Creation and records ---

std::unique_ptr<CHero> CHero::CreateHero(uint16_t id, uint64_t uid) {
  const SHeroBaseData* base = id ? tables().heroBaseDataList.GetHeroBaseByID(id) : nullptr;
  if (!base) return nullptr;

  auto hero = std::make_unique<CHero>();
  hero->base_ = base;
  hero->uid = uid;
  return hero;
}

std::unique_ptr<CHero> CHero::ConstructHero(const GameNet::SSCHero& record) {
  auto hero = CreateHero(record.id, record.uid);
  if (hero) hero->Update(record);
  return hero;
}

std::unique_ptr<CHero> CHero::ConstructBreakThroughHero(const GameNet::SSCHero& record) {
  auto hero = CreateHero(record.id, record.uid);
  if (!hero) return nullptr;

  hero->ReadValues(record);
  hero->ComputePotential();  // an estimate, until the server sends the hero
  hero->InitBaseBattleValue();
  return hero;
}

std::unique_ptr<CHero> CHero::CreateDropHero(uint16_t id, uint64_t uid, uint16_t level) {
  auto hero = CreateHero(id, uid);
  if (!hero) return nullptr;

  hero->level_ = level;
  hero->ComputePotential();
  hero->InitBaseBattleValue();
  return hero;
}

CHero::~CHero() {
  UnAllEquip();
  for (size_t slot = 0; slot < kHeroSkills; ++slot) {
    SetNewSkillInfo(slot, nullptr);
    SetNewPVPSkillInfo(slot, nullptr);
  }
}

void CHero::Update(const GameNet::SSCHero& record) {
  ReadValues(record);

  UnAllEquip();
  for (size_t i = 0; i < kEquipSlots; ++i) {
    if (CEquip* piece = g_player.GetEquip(record.equips[i])) PutOn(*piece);
  }

  for (size_t slot = 0; slot < kHeroSkills; ++slot) {
    SetNewPVPSkillInfo(slot, g_player.GetSkill(record.pvpSkills[slot]));
    SetNewSkillInfo(slot, g_player.GetSkill(record.skills[slot]));
  }

  InitBaseBattleValue();
  SetHeroBattlePropValue(position, kAdd);  // adds the bonuses of the realm stars
}

void CHero::ReadValues(const GameNet::SSCHero& record) {
  level_ = record.level;
  position = record.position;
  heroCode = record.heroCode;
  breakthroughs = record.breakthroughs;
  evolutions = record.evolutions;
  experience = record.experience;
  evolvedSpiritLimit = record.evolvedSpiritLimit;
  spiritLevel = record.spiritLevel;
  potential = record.potential;
  spiritExperience = record.spiritExperience;
  for (size_t i = 0; i < trainingValues_.size(); ++i) {
    trainingValues_[i] = record.mature[i].value;
  }
  std::memcpy(specialTraining.data(), record.specialTraining, sizeof record.specialTraining);
}

GameNet::SSCHero CHero::Get_SSCHero_Info(uint16_t id, uint64_t newUid) const {
  GameNet::SSCHero record{};
  record.id = id;
  record.uid = newUid;
  record.level = level_;
  record.position = position;
  record.heroCode = heroCode;
  record.breakthroughs = breakthroughs;
  record.evolutions = evolutions;
  record.experience = experience;
  record.evolvedSpiritLimit = evolvedSpiritLimit;
  record.spiritLevel = spiritLevel;
  record.potential = potential;
  record.spiritExperience = spiritExperience;
  for (size_t i = 0; i < trainingValues_.size(); ++i) {
    record.mature[i] = {kTrainedProperties[i], trainingValues_[i]};
  }
  std::memcpy(record.specialTraining, specialTraining.data(), sizeof record.specialTraining);
  return record;
}

// Sets the potential to all points from the hero's level and evolutions. Points that were spent are not subtracted.
void CHero::ComputePotential() {
  const int32_t levelsGained = std::max(level_ - 1, 0);
  int32_t points = GetGenGUValue() * levelsGained;

  const auto* row = evolutions > 0 ? tables().heroEvolutionData.getHeroEvolutionInfo(GetID()) : nullptr;
  if (row) {
    const size_t stepsPassed = std::min<size_t>(evolutions, row->steps.size());
    for (size_t step = 0; step < stepsPassed; ++step) {
      points += row->steps[step].potential;
    }
  }
  potential = static_cast<uint16_t>(points);
}

// --- Experience and strength ---

void CHero::LevelUp(uint32_t gained) {
  const uint16_t highestLevel = GetLevelUpLimit();
  if (level_ >= highestLevel) return;

  addClamped(experience, gained);
  const uint16_t levelBefore = level_;
  while (level_ < highestLevel) {
    const auto* row = tables().heroExpIntervalData.getHeroExpInfo(level_);
    if (!row) break;
    const auto needed = static_cast<uint32_t>(std::max(row->experience, 0));
    if (experience < needed) break;
    experience -= needed;
    ++level_;
  }

  const int levelsGained = level_ - levelBefore;
  if (levelsGained == 0) return;
  potential = static_cast<uint16_t>(potential + GetGenGUValue() * levelsGained);
  for (size_t property = 0; property < kGrowingProperties; ++property) {
    properties[property] += GetModifyPropValue(property) * static_cast<float>(levelsGained);
  }
}

uint64_t CHero::getAllExp() const {
  uint64_t sum = experience;
  for (int32_t level = 1; level < level_; ++level) {
    if (const auto* row = tables().heroExpIntervalData.getHeroExpInfo(level)) sum += std::max(row->experience, 0);
  }
  return sum;
}

// Returns the hero's combat power. Screens compare it with the numbers that the servers compute for other players.
// Floating-point sums depend on the order, so this function adds the properties in the same order as the servers.
int32_t CHero::GetHeroZhanLi() const {
  constexpr double kLifeWeight = 0.1;
  constexpr double kEnergyWeight = 0.1;

  constexpr size_t kBeforeLife[] = {PROPERTY_STRENGTH,
                                    PROPERTY_AGILITY,
                                    PROPERTY_INTELLIGENCE,
                                    PROPERTY_STAMINA,
                                    PROPERTY_NOMINAL_LOW_ATTACK,
                                    PROPERTY_NOMINAL_HIGH_ATTACK,
                                    PROPERTY_DEFENCE,
                                    PROPERTY_NOMINAL_HITTING,
                                    PROPERTY_CRITICAL,
                                    PROPERTY_DODGING};
  constexpr size_t kAfterEnergy[] = {PROPERTY_BLOCK, PROPERTY_RESISTANCE, PROPERTY_TOUGHNESS};

  double sum = 0;
  for (const size_t property : kBeforeLife) {
    sum += properties[property];
  }
  sum += kLifeWeight * properties[PROPERTY_LIFE];
  sum += kEnergyWeight * properties[PROPERTY_ENERGY];
  for (const size_t property : kAfterEnergy) {
    sum += properties[property];
  }
  return toInt(sum);
}

void CHero::InitBaseBattleValue() {
  InitBattle();
  for (size_t i = 0; i < trainingValues_.size(); ++i) {
    properties[kTrainedProperties[i]] += trainingValues_[i];
  }

  // The spirit's bonuses belong to the first four properties, in the same order.
  const SpiritBonus bonus = ReGetAttributesByAptitudeType();
  for (size_t i = 0; i < bonus.size(); ++i) {
    properties[i] += bonus[i];
  }
}

void CHero::SetHeroBattlePropValue(int16_t lineupSlot, bool add) {
  const bool isInLineup = lineupSlot >= 0 && static_cast<size_t>(lineupSlot) < kLineupSlots;
  if (!isInLineup) return;

  // Each hero of the lineup gets the bonuses of all realm stars, not only those of his own slot. Row n of the realm
  // table has the stars of slot n.
  for (int32_t slot = 0; slot < g_player.openBattlePositions; ++slot) {
    const auto* realm = tables().heroJinjieData.GetSJinjieBitDataByID(slot);
    if (!realm) return;

    const size_t starCount = std::min<size_t>(g_player.starLevels[slot], realm->stars.size());
    for (size_t star = 0; star < starCount; ++star) {
      const auto& bonuses = realm->stars[star].properties;
      for (size_t property = 0; property < properties.size(); ++property) {
        properties[property] += static_cast<float>(add ? bonuses[property] : -bonuses[property]);
      }
    }
  }
}

uint16_t CHero::GetHeroMatureValueByIndex(size_t index) const {
  return index < trainingValues_.size() ? trainingValues_[index] : 0;
}

void CHero::SetHeroMatureValueByIndex(uint16_t value, size_t index) {
  if (index < trainingValues_.size()) trainingValues_[index] = value;
}

uint16_t CHero::GetHeroMatureValueByProp(uint16_t property) const {
  return trainingValues_[GetHeroMatureIndexByProp(property)];
}

void CHero::SetHeroMatureValueByProp(uint16_t value, uint16_t property) {
  trainingValues_[GetHeroMatureIndexByProp(property)] = value;
}

// Returns the index of the property's training value.
size_t CHero::GetHeroMatureIndexByProp(uint16_t property) {
  const auto found = std::ranges::find(kTrainedProperties, property);
  if (HALVORN_CHECK(found != kTrainedProperties.end(), "GetHeroMatureIndexByProp-Error!")) {
    return found - kTrainedProperties.begin();
  }
  Logger::LogError("CHero::GetHeroMatureIndexByProp[%d]-Error", property);
  return 0;
}

// --- Evolution and primordial spirit ---

void CHero::Evolve(uint8_t newEvolutions) {
  const auto* row = tables().heroEvolutionData.getHeroEvolutionInfo(GetID());
  if (row) {
    const size_t end = std::min<size_t>(newEvolutions, row->steps.size());
    for (size_t step = evolutions; step < end; ++step) {
      potential = static_cast<uint16_t>(potential + row->steps[step].potential);
      evolvedSpiritLimit = static_cast<uint8_t>(row->steps[step].spiritLimit);
    }
  }
  evolutions = newEvolutions;
}

uint8_t CHero::GetSpiritLimit() const {
  return static_cast<uint8_t>(std::max<int32_t>(evolvedSpiritLimit, GetAptitude()));
}

namespace {

// Adds `times` times these hundredths of points to the bonuses. Drops the fractions of the sums, as the servers do, and
// limits the sums to the range of their type.
void addHundredths(CHero::SpiritBonus& bonus, const std::array<int32_t, 4>& hundredths, int64_t times) {
  for (size_t i = 0; i < bonus.size(); ++i) {
    const double sum = bonus[i] + hundredths[i] / 100.0 * static_cast<double>(times);
    bonus[i] = static_cast<uint16_t>(std::clamp<double>(sum, 0, UINT16_MAX));
  }
}

}  // namespace

// The hero has a bonus for each point of experience that his spirit has gained, and one for each level that it has
// passed. These bonuses differ from level to level.
CHero::SpiritBonus CHero::ReGetAttributesByAptitudeType() const {
  const auto* heroRow = tables().heroAptitudeDetail.getHeroAptitudeDetailInfo(GetID());
  if (!heroRow) return {};

  SpiritBonus bonus{};
  const size_t highestLevel = std::min<size_t>(spiritLevel, heroRow->spiritLevels.size() - 1);
  for (size_t level = 0; level <= highestLevel; ++level) {
    const auto* levelRow = tables().heroAptitude.getHeroAptitudeInfo(static_cast<int32_t>(level));
    if (!levelRow) continue;

    const bool hasPassedLevelBefore = level > 0;
    if (hasPassedLevelBefore) addHundredths(bonus, heroRow->spiritLevels[level - 1].onPassing, 1);

    const bool isPassed = level < spiritLevel;
    const int32_t gainedExperience = isPassed ? levelRow->experience : spiritExperience;
    addHundredths(bonus, heroRow->spiritLevels[level].perPoint, gainedExperience);
  }
  return bonus;
}

// Adds or subtracts the spirit's bonuses. Drops the fractions of the first four properties, to which they belong.
void CHero::ApplySpiritBonus(bool add) {
  const SpiritBonus bonus = ReGetAttributesByAptitudeType();
  for (size_t i = 0; i < bonus.size(); ++i) {
    properties[i] = std::trunc(properties[i]) + static_cast<float>(add ? bonus[i] : -bonus[i]);
  }
}

void CHero::RaiseSpirit(uint32_t gainedExperience, uint8_t newLevel) {
  ApplySpiritBonus(kSubtract);  // must come first: the bonuses depend on the experience and the level

  // One feeding passes at most one level.
  const auto* row = tables().heroAptitude.getHeroAptitudeInfo(spiritLevel);
  addClamped(spiritExperience, gainedExperience);
  if (row && spiritExperience >= row->experience) spiritExperience -= row->experience;
  spiritLevel = newLevel;

  ApplySpiritBonus(kAdd);
}

// --- Equipment ---

CEquip* CHero::GetEquip(uint8_t slot) const { return slot >= 1 && slot <= kEquipSlots ? equips_[slot - 1] : nullptr; }

void CHero::PutOn(CEquip& piece) {
  const uint8_t slot = piece.GetEquipType();
  if (slot < 1 || slot > kEquipSlots) return;

  if (piece.owner_) piece.owner_->TakeOff(piece);
  DelEquip(slot);
  equips_[slot - 1] = &piece;
  piece.owner_ = this;
  piece.position = slot;
  piece.ResetSortValue();
}

void CHero::TakeOff(CEquip& piece) {
  if (piece.owner_ != this) return;
  std::ranges::replace(equips_, &piece, nullptr);
  piece.owner_ = nullptr;
  piece.position = -1;
  piece.ResetSortValue();
}

void CHero::SetEquip(CEquip& piece, bool wear) {
  if (wear) {
    PutOn(piece);
  } else {
    TakeOff(piece);
  }
}

void CHero::DelEquip(uint8_t slot) {
  if (CEquip* piece = GetEquip(slot)) TakeOff(*piece);
}

void CHero::UnAllEquip() {
  for (uint8_t slot = 1; slot <= kEquipSlots; ++slot) {
    DelEquip(slot);
  }
}

int CHero::GetEquipSuitNum(int32_t suitId) const {
  if (suitId <= 0) return 0;
  const auto belongsToSet = [suitId](const CEquip* piece) { return piece && piece->GetBase()->suit == suitId; };
  return static_cast<int>(std::ranges::count_if(equips_, belongsToSet));
}

// Adds a bonus to a property, or subtracts it. Does nothing for an unknown property.
void CHero::ChangeProperty(int32_t property, double bonus, bool add) {
  const bool isKnown = property >= 0 && static_cast<size_t>(property) < properties.size();
  if (isKnown) properties[property] += static_cast<float>(add ? bonus : -bonus);
}

void CHero::ApplyEquipNestedMod(const CEquip& piece, bool add) {
  for (size_t gemSlot = 0; gemSlot < piece.gems.size(); ++gemSlot) {
    const SItemBaseData* gem = piece.FindGem(gemSlot);
    const auto* state = gem ? tables().stateBaseData.GetStateBaseDataByID(gem->gemStateId) : nullptr;
    if (!state) continue;

    const SStateBaseData::Effect& effect = state->effects[0];  // only the first effect of a gem's state counts
    ChangeProperty(effect.property, effect.amount, add);
  }
}

bool CHero::HeroEquipGattai(const CEquip& piece, bool add) {
  if (piece.GetOwner() != this) return false;
  const auto* heroRow = tables().heroEquipInfoData.getHeroEquipInfo(GetID());
  if (!heroRow) return false;
  const SEquipBaseData* pieceRow = piece.GetBase();
  if (!pieceRow) return false;

  // The hero has the same affinity for all pieces of a combination. Only the first combination with this piece counts.
  const auto includesPiece = [pieceRow](const SHeroEquipInfo::Combination& combination) {
    return std::ranges::find(combination.equipment, pieceRow->id) != combination.equipment.end();
  };
  const auto combination = std::ranges::find_if(heroRow->combinations, includesPiece);
  if (combination == heroRow->combinations.end()) return false;

  const std::optional<double> bonus = affinityBonus(*combination, piece);
  if (!bonus) return false;
  ChangeProperty(combination->property, *bonus, add);
  return true;
}

// --- Skills ---

uint16_t CHero::getSkillId(size_t slot) const {
  const CSkill* skill = GetSkill(slot);
  return skill ? skill->GetID() : 0;
}

uint16_t CHero::getPVPSkillId(size_t slot) const {
  const CSkill* skill = GetPVPSkill(slot);
  return skill ? skill->GetID() : 0;
}

// Puts a skill into a slot of one of the two sets. The skill leaves its former hero and its former slot of this set.
void CHero::PutSkill(Skills& skills, size_t slot, CSkill* skill) {
  if (slot >= skills.size() || skills[slot] == skill) return;

  if (skill) {
    if (skill->owner_ && skill->owner_ != this) skill->owner_->RemoveSkill(*skill);
    std::ranges::replace(skills, skill, nullptr);
  }
  CSkill* formerSkill = std::exchange(skills[slot], skill);
  if (formerSkill) UpdateOwnerAndPosition(*formerSkill);
  if (skill) {
    skill->owner_ = this;
    skill->position = static_cast<int16_t>(slot);
  }
}

// Updates the owner and the position of a skill that has left a slot. If the skill is still in a slot of the other set,
// it stays with this hero.
void CHero::UpdateOwnerAndPosition(CSkill& skill) {
  for (const Skills* skills : {&skills_, &pvpSkills_}) {
    const auto slot = std::ranges::find(*skills, &skill);
    if (slot == skills->end()) continue;
    skill.position = static_cast<int16_t>(slot - skills->begin());
    return;
  }
  skill.owner_ = nullptr;
  skill.position = -1;
}

void CHero::RemoveSkill(CSkill& skill) {
  if (skill.owner_ != this) return;
  std::ranges::replace(skills_, &skill, nullptr);
  std::ranges::replace(pvpSkills_, &skill, nullptr);
  UpdateOwnerAndPosition(skill);
}

void CHero::UpEquipSkill() {
  for (size_t slot = 1; slot < kHeroSkills; ++slot) {
    if (CSkill* skill = GetSkill(slot)) RemoveSkill(*skill);
  }
}

void CHero::DestoryBaseSkill() {
  if (const CSkill* innate = GetSkill(0)) g_player.DestoryAssignItem(innate->uid, EType::Skill);
}

void CHero::SetEquipAndSkillToOthers(CHero& other) {
  if (&other == this) return;

  const CSkill* innateSkill = GetSkill(0);
  const int32_t otherInnateId = column(other.GetBase(), &SHeroBaseData::skill, "SetEquipAndSkillToOthers m_pBase");
  const auto giveSkills = [&](const Skills& skills, Skills& skillsOfOther) {
    for (size_t slot = 1; slot < kHeroSkills; ++slot) {
      CSkill* skill = skills[slot];
      if (!skill || skill == innateSkill) continue;

      // The other hero doesn't need a second skill like his innate one, so nobody has this skill then.
      RemoveSkill(*skill);
      const bool isNewForOther = skill->GetID() != otherInnateId;
      if (isNewForOther) other.PutSkill(skillsOfOther, slot, skill);
    }
  };

  // RemoveSkill() removes a skill from both sets, so giveSkills() reads copies of the sets.
  const Skills skills = skills_;
  const Skills pvpSkills = pvpSkills_;
  giveSkills(skills, other.skills_);
  giveSkills(pvpSkills, other.pvpSkills_);

  for (uint8_t slot = 1; slot <= kEquipSlots; ++slot) {
    if (CEquip* piece = GetEquip(slot)) other.PutOn(*piece);
  }
}

// --- Skills for the guild's trade ---

namespace {

// Returns whether a kind of trade skill exists. Logs an error with the name of the caller if it doesn't.
bool requireTradeSkill(uint8_t kind, const char* caller) {
  constexpr uint8_t kEscort = 1;
  constexpr uint8_t kHerbs = 2;
  if (kind == kEscort || kind == kHerbs) return true;
  Logger::LogError("%s line[%d] Error Argument: businessSkillType is:%d", caller, __LINE__, kind);
  return false;
}

}  // namespace

uint8_t CHero::GetHeroBusinessSkillQuality(uint8_t kind) const {
  if (!requireTradeSkill(kind, __func__)) return 0;
  return tradeSkills_[kind - 1].quality;
}

uint8_t CHero::GetHeroBusinessSkillLevel(uint8_t kind) const {
  if (!requireTradeSkill(kind, __func__)) return 0;
  return tradeSkills_[kind - 1].level;
}

void CHero::SetHeroBusinessSkill(uint8_t kind, uint8_t quality, uint8_t level) {
  if (!requireTradeSkill(kind, __func__)) return;
  tradeSkills_[kind - 1] = {quality, level};
}

// --- Requests ---

namespace {

analytics::Details playerDetails() { return {{"level", std::to_string(g_player.level)}, {"name", g_player.name}}; }

struct TrainingEvent {
  const char* name;
  double price;  // ingots
};

// Events that the analytics service receives for aptitude trainings, indexed by kind of training - 1. Their names and
// prices don't fit: they are those of the four kinds of attribute training (normal, advanced, platinum and supreme).
constexpr TrainingEvent kTrainingEvents[] = {
    {"佣兵普通培养", 0},
    {"佣兵高级培养", 20},
    {"佣兵白金培养", 60},
    {"佣兵至尊培养", 200},
};

void reportTraining(uint8_t kind) {
  const bool isKnown = kind >= 1 && kind <= std::size(kTrainingEvents);
  if (!isKnown) return;

  const TrainingEvent& event = kTrainingEvents[kind - 1];
  analytics::Details details = playerDetails();
  details.emplace_back("times", std::to_string(kind));  // the kind, not a number of trainings
  analytics::reportEvent(event.name, details);
  if (event.price > 0) analytics::reportPurchase(event.name, 1, event.price);
}

}  // namespace

bool CHero::Send_NGS_Hero_Evolution(const GameNet::HeroEvolutionData& evolution) {
  constexpr int kLengthWithoutPiles = 10, kLengthPerPile = 10;  // bytes
  const auto pileCount = static_cast<uint8_t>(std::min<size_t>(evolution.consumed.size(), UINT8_MAX));
  GameNet::Request request(5, Evolution, static_cast<uint16_t>(kLengthWithoutPiles + kLengthPerPile * pileCount));
  request.U8(pileCount).U64(evolution.heroUid).U8(evolution.step);

  for (const auto& [pileUid, itemCount] : std::views::take(evolution.consumed, pileCount)) {
    request.U64(pileUid).U16(itemCount);
  }
  return request.Send(GameNet::Wait::SpinnerAfterSecond);
}

bool CHero::Send_NGS_Hero_Mature(uint8_t kind, std::any requestContext) const {
  // Requests for attribute training have the same sub id, and a number of trainings in the last four bytes. Zeros there
  // mean aptitude training.
  constexpr uint32_t kAptitudeTraining = 0;
  GameNet::Request request(5, Training, 13);
  request.U64(uid).U8(kind).U32(kAptitudeTraining);
  if (!request.Send(GameNet::Wait::SpinnerAfterSecond, std::move(requestContext))) return false;

  reportTraining(kind);
  return true;
}

bool CHero::Send_NGS_Hero_MaureEnure() const {
  if (!GameNet::Request(5, TrainingConfirmation, 8).U64(uid).Send()) return false;
  analytics::reportEvent("佣兵培养确认", playerDetails());
  return true;
}

// --- Configuration ---

// Returns a property's base value and growth, or null if the configuration lacks them.
const SBaseProperty* CHero::FindPropertyRow(size_t property) const {
  return base_ && property < base_->properties.size() ? &base_->properties[property] : nullptr;
}

float CHero::GetBasePropValue(size_t property) const {
  const SBaseProperty* row = FindPropertyRow(property);
  if (!HALVORN_CHECK(row, "GetBasePropValue-Error!")) {
    Logger::LogError("CHero::GetBasePropValue[%d]-Error", static_cast<int>(property));
    return 0;
  }
  return static_cast<float>(row->base) / 100;  // the table has hundredths
}

float CHero::GetModifyPropValue(size_t property) const {
  const SBaseProperty* row = FindPropertyRow(property);
  if (!HALVORN_CHECK(row, "GetModifyPropValue-index,Error!")) {
    Logger::LogError("CHero::GetModifyPropValue[%d]-Error", static_cast<int>(property));
    return 0;
  }
  return static_cast<float>(row->growth) / 100;  // the table has hundredths
}

bool CHero::isLead() const { return GetID() <= kLastLeadHero; }

bool CHero::isUnlocked(int levelsLater) const {
  return base_ && base_->vipLevel <= g_player.vipLevel && base_->openLevel <= g_player.level + levelsLater;
}

const char* CHero::GetItemName() const {
  const bool hasPlayersName = owner && !owner->name.empty() && owner->FindLeadHero() == this;
  if (hasPlayersName) return owner->name.c_str();
  return column(base_, &SHeroBaseData::name, "GetItemName() m_pBase");
}

uint16_t CHero::GetID() const { return column<uint16_t>(base_, &SHeroBaseData::id, "GetID() m_pBase"); }
uint16_t CHero::GetRace() const { return column<uint16_t>(base_, &SHeroBaseData::race, "GetRace() m_pBase"); }
int32_t CHero::GetQuality() const { return column(base_, &SHeroBaseData::quality, "GetQuality() m_pBase"); }
const char* CHero::GetItemDescription() const {
  return column(base_, &SHeroBaseData::description, "GetItemDescription() m_pBase");
}
uint16_t CHero::GetIconId() const { return column<uint16_t>(base_, &SHeroBaseData::icon, "GetIconId() m_pBase"); }
int32_t CHero::GetSellPrice() const { return column(base_, &SHeroBaseData::sellPrice, "GetSellPrice() m_pBase"); }
uint16_t CHero::GetOpenLevel() const {
  return column<uint16_t>(base_, &SHeroBaseData::openLevel, "GetOpenLevel() m_pBase");
}
uint16_t CHero::GetLevelUpLimit() const {
  return column<uint16_t>(base_, &SHeroBaseData::levelUpLimit, "GetLevelUpLimit() m_pBase");
}
int32_t CHero::GetEvoUpLimit() const {
  return column(base_, &SHeroBaseData::evolutionLimit, "GetEvoUpLimit() m_pBase");
}
int32_t CHero::GetAptitude() const { return column(base_, &SHeroBaseData::spiritLimit, "GetAptitude() m_pBase"); }
int32_t CHero::GetGenGUValue() const {
  return column(base_, &SHeroBaseData::potentialPerLevel, "GetGenGUValue() m_pBase");
}
int32_t CHero::GetAttackType() const { return column(base_, &SHeroBaseData::attackType, "GetAttackType() m_pBase"); }
int32_t CHero::GetDistanceAttackType() const {
  return column(base_, &SHeroBaseData::distanceAttackType, "GetDistanceAttackType() m_pBase");
}
int32_t CHero::GetAttackOffsetX() const {
  return column(base_, &SHeroBaseData::attackOffsetX, "GetAttackOffsetX() m_pBase");
}
int32_t CHero::GetAttackOffsetY() const {
  return column(base_, &SHeroBaseData::attackOffsetY, "GetAttackOffsetY() m_pBase");
}
float CHero::GetHeroHigh() const { return column(base_, &SHeroBaseData::height, "GetHeroHigh() m_pBase"); }

}  // namespace Halvorn::Data
