#include "Classes/GameLogic/Hero.h"

#include <algorithm>
#include <cstring>

#include "Classes/Core/Logger.h"
#include "Classes/Core/Sums.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Rows.h"
#include "Classes/NetWork/Request.h"
#include "sdk/Analytics.h"

namespace Halvorn::Data {

// --- Heroes and monsters

void CHeroBase::InitBattle() {
  properties = {};
  const float gained = std::max(level_ - 1, 0);
  for (size_t i = 0; i < kTemplateProperties; i++) {
    properties[i] = GetBasePropValue(i) + GetModifyPropValue(i) * gained;
  }
  maxLife_ = GetLife();
}

int32_t CHeroBase::GetLife() const { return toInt(properties[PROPERTY_LIFE]); }

int32_t CHeroBase::GetMaxHeroLife() {
  if (!maxLife_) maxLife_ = GetLife();
  return maxLife_;
}

void CHeroBase::SetProperties(const std::array<float, kHeroProperties>& counted) {
  properties = counted;
  maxLife_ = GetLife();
}

void CHeroBase::Revive() { properties[PROPERTY_LIFE] = static_cast<float>(GetMaxHeroLife()); }

int32_t CHeroBase::GetBattlePropValuePercent(size_t property, float& fraction) const {
  fraction = 0;
  if (property >= properties.size()) return 0;
  if (level_) fraction = properties[property] / (level_ * 200.0f);
  return toInt(properties[property]);
}

uint16_t CMonster::GetID() const { return column<uint16_t>(base_, &SMonsterBaseData::id, "GetID() m_pBase"); }

std::unique_ptr<CMonster> CMonster::CreateMonster(uint16_t id) {
  const SMonsterBaseData* base = id ? tables().monsterBaseDataList.GetMonsterBaseByID(id) : nullptr;
  if (!base) return nullptr;
  auto monster = std::make_unique<CMonster>();
  monster->base_ = base;
  return monster;
}

void CMonster::MallocMonsterSkill() {
  for (size_t slot = 0; base_ && slot < skills_.size(); slot++) {
    skills_[slot] = CSkill::CreateSkill(static_cast<uint16_t>(base_->skills[slot]), 0);
  }
}

uint16_t CMonster::getSkillId(size_t slot) const {
  return slot < skills_.size() && skills_[slot] ? skills_[slot]->GetID() : 0;
}

// --- Where heroes come from

CHero::~CHero() {
  UnAllEquip();
  for (size_t slot = 0; slot < kHeroSkills; slot++) {
    SetNewSkillInfo(slot, nullptr);
    SetNewPVPSkillInfo(slot, nullptr);
  }
}

std::unique_ptr<CHero> CHero::CreateHero(uint16_t id, uint64_t uid) {
  const SHeroBaseData* base = id ? tables().heroBaseDataList.GetHeroBaseByID(id) : nullptr;
  if (!base) return nullptr;
  auto hero = std::make_unique<CHero>();
  hero->base_ = base;
  hero->uid = uid;
  return hero;
}

void CHero::ReadNumbers(const GameNet::SSCHero& record) {
  level_ = record.level;
  position = record.position;
  evolutionValue = record.evolutionValue;
  breakthroughs = record.breakthroughs;
  evolutions = record.evolutions;
  experience = record.experience;
  aptitude = record.aptitude;
  spiritLevel = record.spiritLevel;
  potential = record.potential;
  spiritExperience = record.spiritExperience;
  for (size_t i = 0; i < mature_.size(); i++) {
    mature_[i] = record.mature[i].value;
  }
  std::memcpy(specialTraining.data(), record.specialTraining, sizeof record.specialTraining);
}

std::unique_ptr<CHero> CHero::ConstructHero(const GameNet::SSCHero& record) {
  auto hero = CreateHero(record.id, record.uid);
  if (hero) hero->Update(record);
  return hero;
}

void CHero::Update(const GameNet::SSCHero& record) {
  ReadNumbers(record);
  UnAllEquip();
  for (size_t slot = 0; slot < kEquipSlots; slot++) {
    if (CEquip* piece = g_player.GetEquip(record.equips[slot])) SetEquip(*piece, true);
  }
  for (size_t slot = 0; slot < kHeroSkills; slot++) {
    SetNewPVPSkillInfo(slot, g_player.GetSkill(record.pvpSkills[slot]));
    SetNewSkillInfo(slot, g_player.GetSkill(record.skills[slot]));
  }
  InitBaseBattleValue();
  SetHeroBattlePropValue(position, true);
}

std::unique_ptr<CHero> CHero::ConstructBreakThroughHero(const GameNet::SSCHero& record) {
  auto hero = CreateHero(record.id, record.uid);
  if (!hero) return nullptr;
  hero->ReadNumbers(record);
  hero->ComputePotential();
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

void CHero::ComputePotential() {
  int32_t points = GetGenGUValue() * std::max(level_ - 1, 0);
  if (const auto* row = evolutions ? tables().heroEvolutionData.getHeroEvolutionInfo(GetID()) : nullptr) {
    for (size_t step = 0; step < std::min<size_t>(evolutions, row->steps.size()); step++) {
      points += row->steps[step].mature;
    }
  }
  potential = static_cast<uint16_t>(points);
}

GameNet::SSCHero CHero::Get_SSCHero_Info(uint16_t id, uint64_t newUid) const {
  GameNet::SSCHero record{};
  record.id = id;
  record.uid = newUid;
  record.level = level_;
  record.position = position;
  record.evolutionValue = evolutionValue;
  record.breakthroughs = breakthroughs;
  record.evolutions = evolutions;
  record.experience = experience;
  record.aptitude = aptitude;
  record.spiritLevel = spiritLevel;
  record.potential = potential;
  record.spiritExperience = spiritExperience;
  for (size_t i = 0; i < mature_.size(); i++) {
    record.mature[i] = {kTrainedAttributes[i], mature_[i]};
  }
  std::memcpy(record.specialTraining, specialTraining.data(), sizeof record.specialTraining);
  return record;
}

// --- Experience and strength

void CHero::LevelUp(uint32_t gained) {
  const uint16_t cap = GetLevelUpLimit();
  if (level_ >= cap) return;
  addClamped(experience, gained);
  const uint16_t before = level_;
  while (level_ < cap) {
    const auto* row = tables().heroExpIntervalData.getHeroExpInfo(level_);
    if (!row || static_cast<int64_t>(experience) < row->experience) break;
    experience -= std::max(row->experience, 0);
    level_++;
  }
  potential = static_cast<uint16_t>(potential + GetGenGUValue() * (level_ - before));
  for (size_t i = 0; i < kTemplateProperties && level_ > before; i++) {
    properties[i] += GetModifyPropValue(i) * static_cast<float>(level_ - before);
  }
}

uint64_t CHero::getAllExp() const {
  uint64_t all = experience;
  for (int32_t level = 1; level < level_; level++) {
    if (const auto* row = tables().heroExpIntervalData.getHeroExpInfo(level)) all += std::max(row->experience, 0);
  }
  return all;
}

int32_t CHero::GetHeroZhanLi() const {
  double sum = 0;
  for (const size_t property : {0, 1, 2, 3, 5, 6, 11, 4, 14, 16}) {
    sum += properties[property];
  }
  sum += 0.1 * properties[PROPERTY_LIFE];
  sum += 0.1 * properties[PROPERTY_ENERGY];
  for (const size_t property : {12, 13, 17}) {
    sum += properties[property];
  }
  return toInt(sum);
}

void CHero::InitBaseBattleValue() {
  InitBattle();
  for (size_t i = 0; i < mature_.size(); i++) {
    properties[kTrainedAttributes[i]] += mature_[i];
  }
  const SpiritBonus bonus = ReGetAttributesByAptitudeType();
  for (size_t i = 0; i < bonus.size(); i++) {
    properties[i] += bonus[i];
  }
}

void CHero::SetHeroBattlePropValue(int16_t place, bool add) {
  if (place < 0 || static_cast<size_t>(place) >= kLineupSlots) return;
  for (int32_t realm = 0; realm < g_player.openBattlePositions; realm++) {
    const auto* row = tables().heroJinjieData.GetSJinjieBitDataByID(realm);
    if (!row) return;
    for (size_t star = 0; star < std::min<size_t>(g_player.starLevels[realm], row->stars.size()); star++) {
      for (size_t i = 0; i < properties.size(); i++) {
        properties[i] += static_cast<float>(add ? row->stars[star].properties[i] : -row->stars[star].properties[i]);
      }
    }
  }
}

uint16_t CHero::GetHeroMatureValueByIndex(size_t index) const { return index < mature_.size() ? mature_[index] : 0; }

void CHero::SetHeroMatureValueByIndex(uint16_t value, size_t index) {
  if (index < mature_.size()) mature_[index] = value;
}

size_t CHero::GetHeroMatureIndexByProp(uint16_t property) {
  const auto found = std::ranges::find(kTrainedAttributes, property);
  if (HALVORN_CHECK(found != kTrainedAttributes.end(), "GetHeroMatureIndexByProp-Error!")) {
    return found - kTrainedAttributes.begin();
  }
  Logger::LogError("CHero::GetHeroMatureIndexByProp[%d]-Error", property);
  return 0;
}

uint16_t CHero::GetHeroMatureValueByProp(uint16_t property) const {
  return mature_[GetHeroMatureIndexByProp(property)];
}

void CHero::SetHeroMatureValueByProp(uint16_t value, uint16_t property) {
  mature_[GetHeroMatureIndexByProp(property)] = value;
}

CHero::SpiritBonus CHero::ReGetAttributesByAptitudeType() const {
  const auto* row = tables().heroAptitudeDetail.getHeroAptitudeDetailInfo(GetID());
  if (!row) return {};
  SpiritBonus bonus{};
  // Every share is cut to a whole number before the next one, as the server does, and the sum stops at the largest.
  const auto add = [&bonus](const std::array<int32_t, 4>& hundredths, int64_t times) {
    for (size_t i = 0; i < bonus.size(); i++) {
      const double sum = bonus[i] + hundredths[i] / 100.0 * static_cast<double>(times);
      bonus[i] = static_cast<uint16_t>(std::clamp<double>(sum, 0, UINT16_MAX));
    }
  };
  const size_t highest = std::min<size_t>(spiritLevel, row->grades.size() - 1);
  for (size_t grade = 0; grade <= highest; grade++) {
    const auto* steps = tables().heroAptitude.getHeroAptitudeInfo(static_cast<int32_t>(grade));
    if (!steps) continue;
    if (grade) add(row->grades[grade - 1].onPassing, 1);
    add(row->grades[grade].perStep, grade < spiritLevel ? steps->steps : spiritExperience);
  }
  return bonus;
}

void CHero::AddSpiritBonus(bool add) {
  const SpiritBonus bonus = ReGetAttributesByAptitudeType();
  for (size_t i = 0; i < bonus.size(); i++) {
    properties[i] = std::trunc(properties[i]) + static_cast<float>(add ? bonus[i] : -bonus[i]);
  }
}

void CHero::RaiseSpirit(uint32_t gained, uint8_t level) {
  AddSpiritBonus(false);
  const auto* row = tables().heroAptitude.getHeroAptitudeInfo(spiritLevel);
  addClamped(spiritExperience, gained);
  if (row && spiritExperience >= row->steps) spiritExperience -= row->steps;
  spiritLevel = level;
  AddSpiritBonus(true);
}

uint8_t CHero::GetSpiritLimit() const { return static_cast<uint8_t>(std::max<int32_t>(aptitude, GetAptitude())); }

void CHero::Evolve(uint8_t step) {
  const auto* row = tables().heroEvolutionData.getHeroEvolutionInfo(GetID());
  for (size_t i = evolutions; row && i < std::min<size_t>(step, row->steps.size()); i++) {
    potential = static_cast<uint16_t>(potential + row->steps[i].mature);
    aptitude = static_cast<uint8_t>(row->steps[i].aptitude);
  }
  evolutions = step;
}

// --- Equipment

CEquip* CHero::GetEquip(uint8_t slot) const { return slot >= 1 && slot <= kEquipSlots ? equips_[slot - 1] : nullptr; }

void CHero::SetEquip(CEquip& piece, bool wear) {
  if (!wear) {
    if (piece.owner_ != this) return;
    std::ranges::replace(equips_, &piece, nullptr);
    piece.owner_ = nullptr;
    piece.position = -1;
  } else {
    const uint8_t slot = piece.GetEquipType();
    if (slot < 1 || slot > kEquipSlots) return;
    if (piece.owner_) piece.owner_->SetEquip(piece, false);
    DelEquip(slot);
    equips_[slot - 1] = &piece;
    piece.owner_ = this;
    piece.position = slot;
  }
  piece.ResetSortValue();
}

void CHero::DelEquip(uint8_t slot) {
  if (CEquip* piece = GetEquip(slot)) SetEquip(*piece, false);
}

void CHero::UnAllEquip() {
  for (uint8_t slot = 1; slot <= kEquipSlots; slot++) {
    DelEquip(slot);
  }
}

int CHero::GetEquipSuitNum(int32_t suitId) const {
  if (suitId <= 0) return 0;
  return static_cast<int>(std::ranges::count_if(
      equips_, [suitId](const CEquip* piece) { return piece && piece->GetBase()->suit == suitId; }));
}

void CHero::AddProperty(int32_t property, double value, bool add) {
  if (property < 0 || static_cast<size_t>(property) >= properties.size()) return;
  properties[property] += static_cast<float>(add ? value : -value);
}

void CHero::ApplyEquipNestedMod(const CEquip& piece, bool add) {
  for (const uint16_t gem : piece.gems) {
    const auto* item = gem && gem != 0xFFFF ? tables().itemBaseDataList.GetItemBaseByID(gem) : nullptr;
    const auto* state = item ? tables().stateBaseData.GetStateBaseDataByID(item->nestedBuff) : nullptr;
    if (state) AddProperty(state->effects[0].property, state->effects[0].amount, add);
  }
}

bool CHero::HeroEquipGattai(const CEquip& piece, bool add) {
  const auto* row = piece.GetOwner() == this ? tables().heroEquipInfoData.getHeroEquipInfo(GetID()) : nullptr;
  const auto* equip = row ? piece.GetBase() : nullptr;
  if (!equip) return false;
  for (const auto& combination : row->combinations) {
    if (std::ranges::find(combination.equipment, equip->id) == combination.equipment.end()) continue;
    const auto bonus = affinityBonus(combination, piece);
    if (bonus) AddProperty(combination.property, *bonus, add);
    return bonus.has_value();
  }
  return false;
}

// --- Skills

uint16_t CHero::getSkillId(size_t slot) const { return GetSkill(slot) ? GetSkill(slot)->GetID() : 0; }
uint16_t CHero::getPVPSkillId(size_t slot) const { return GetPVPSkill(slot) ? GetPVPSkill(slot)->GetID() : 0; }

void CHero::PutSkill(Skills& skills, size_t slot, CSkill* skill) {
  if (slot >= skills.size() || skills[slot] == skill) return;
  if (skill) {
    if (skill->owner_ && skill->owner_ != this) skill->owner_->RemoveSkill(*skill);
    std::ranges::replace(skills, skill, nullptr);
  }
  CSkill* former = std::exchange(skills[slot], skill);
  if (former) FollowSlots(*former);
  if (skill) {
    skill->owner_ = this;
    skill->position = static_cast<int16_t>(slot);
  }
}

void CHero::FollowSlots(CSkill& skill) {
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
  FollowSlots(skill);
}

void CHero::DestoryBaseSkill() {
  if (const CSkill* skill = GetSkill(0)) g_player.DestoryAssignItem(skill->uid, EType::Skill);
}

void CHero::UpEquipSkill() {
  for (size_t slot = 1; slot < kHeroSkills; slot++) {
    if (CSkill* skill = GetSkill(slot)) RemoveSkill(*skill);
  }
}

void CHero::SetEquipAndSkillToOthers(CHero& other) {
  if (&other == this) return;
  const int32_t innate = column(other.GetBase(), &SHeroBaseData::skill, "SetEquipAndSkillToOthers m_pBase");
  const auto handOver = [&](const Skills& skills, void (CHero::*set)(size_t, CSkill*)) {
    for (size_t slot = 1; slot < kHeroSkills; slot++) {
      CSkill* skill = skills[slot];
      if (!skill || skill == GetSkill(0)) continue;
      RemoveSkill(*skill);
      // The new hero has this one by itself.
      if (skill->GetID() != innate) (other.*set)(slot, skill);
    }
  };
  const Skills battle = skills_, arena = pvpSkills_;
  handOver(battle, &CHero::SetNewSkillInfo);
  handOver(arena, &CHero::SetNewPVPSkillInfo);
  for (uint8_t slot = 1; slot <= kEquipSlots; slot++) {
    if (CEquip* piece = GetEquip(slot)) other.SetEquip(*piece, true);
  }
}

const CHero::BusinessSkill* CHero::FindBusinessSkill(uint8_t kind, const char* caller) const {
  if (kind >= 1 && kind <= businessSkills_.size()) return &businessSkills_[kind - 1];
  Logger::LogError("%s line[%d] Error Argument: businessSkillType is:%d", caller, __LINE__, kind);
  return nullptr;
}

uint8_t CHero::GetHeroBusinessSkillQuality(uint8_t kind) const {
  const BusinessSkill* skill = FindBusinessSkill(kind, __func__);
  return skill ? skill->quality : 0;
}

uint8_t CHero::GetHeroBusinessSkillLevel(uint8_t kind) const {
  const BusinessSkill* skill = FindBusinessSkill(kind, __func__);
  return skill ? skill->level : 0;
}

void CHero::SetHeroBusinessSkill(uint8_t kind, uint8_t quality, uint8_t level) {
  if (const BusinessSkill* skill = FindBusinessSkill(kind, __func__)) {
    businessSkills_[skill - businessSkills_.data()] = {quality, level};
  }
}

// --- Requests

namespace {
analytics::Details playerDetails() { return {{"level", std::to_string(g_player.level)}, {"name", g_player.name}}; }
}  // namespace

bool CHero::Send_NGS_Hero_Evolution(const GameNet::HeroEvolutionData& evolution) {
  const auto count = static_cast<uint8_t>(std::min<size_t>(evolution.consumed.size(), UINT8_MAX));
  GameNet::Request request(5, 1, static_cast<uint16_t>(10 + 10 * count));
  request.U8(count).U64(evolution.hero).U8(evolution.step);
  auto consumed = evolution.consumed.begin();
  for (int i = 0; i < count; i++, ++consumed) {
    request.U64(consumed->first).U16(consumed->second);
  }
  return request.Send(GameNet::Wait::SpinnerAfterSecond);
}

bool CHero::Send_NGS_Hero_Mature(uint8_t kind, std::any about) const {
  GameNet::Request request(5, 4, 13);
  if (!request.U64(uid).U8(kind).U32(0).Send(GameNet::Wait::SpinnerAfterSecond, std::move(about))) return false;

  static constexpr struct {
    const char* event;
    double price;  // 0: costs no ingots
  } kTrainings[] = {{"佣兵普通培养", 0}, {"佣兵高级培养", 20}, {"佣兵白金培养", 60}, {"佣兵至尊培养", 200}};
  if (kind < 1 || kind > std::size(kTrainings)) return true;
  const auto& training = kTrainings[kind - 1];
  auto details = playerDetails();
  details.emplace_back("times", std::to_string(kind));
  analytics::event(training.event, details);
  if (training.price > 0) analytics::purchase(training.event, 1, training.price);
  return true;
}

bool CHero::Send_NGS_Hero_MaureEnure() const {
  if (!GameNet::Request(5, 6, 8).U64(uid).Send()) return false;
  analytics::event("佣兵培养确认", playerDetails());
  return true;
}

// --- The template

float CHero::GetBasePropValue(size_t property) const {
  const SBaseProperty* own = TemplateProperty(property, "GetBasePropValue", "GetBasePropValue-Error!");
  return own ? static_cast<float>(own->base) / 100 : 0;
}

float CHero::GetModifyPropValue(size_t property) const {
  const SBaseProperty* own = TemplateProperty(property, "GetModifyPropValue", "GetModifyPropValue-index,Error!");
  return own ? static_cast<float>(own->growth) / 100 : 0;
}

const SBaseProperty* CHero::TemplateProperty(size_t property, const char* caller, const char* assertion) const {
  if (base_ && property < base_->properties.size()) return &base_->properties[property];
  HALVORN_CHECK(false, assertion);
  Logger::LogError("CHero::%s[%d]-Error", caller, static_cast<int>(property));
  return nullptr;
}

uint16_t CHero::GetID() const { return column<uint16_t>(base_, &SHeroBaseData::id, "GetID() m_pBase"); }
uint16_t CHero::GetRace() const { return column<uint16_t>(base_, &SHeroBaseData::race, "GetRace() m_pBase"); }
int32_t CHero::GetQuality() const { return column(base_, &SHeroBaseData::quality, "GetQuality() m_pBase"); }
// The lead hero is the player himself.
const char* CHero::GetItemName() const {
  if (owner && !owner->name.empty() && owner->GetHeroFromDisplayList(0) == this) return owner->name.c_str();
  return column(base_, &SHeroBaseData::name, "GetItemName() m_pBase");
}
const char* CHero::GetItemDescription() const {
  return column(base_, &SHeroBaseData::description, "GetItemDescription() m_pBase");
}
uint16_t CHero::GetIconId() const { return column<uint16_t>(base_, &SHeroBaseData::icon, "GetIconId() m_pBase"); }
uint16_t CHero::GetLevelUpLimit() const {
  return column<uint16_t>(base_, &SHeroBaseData::levelUpLimit, "GetLevelUpLimit() m_pBase");
}
bool CHero::isLead() const { return GetID() <= kLastLeadHero; }
bool CHero::isUnlocked(int levelsLater) const {
  return base_ && base_->vipLevel <= g_player.vipLevel && base_->openLevel <= g_player.level + levelsLater;
}
uint16_t CHero::GetOpenLevel() const {
  return column<uint16_t>(base_, &SHeroBaseData::openLevel, "GetOpenLevel() m_pBase");
}
int32_t CHero::GetSellPrice() const { return column(base_, &SHeroBaseData::sellPrice, "GetSellPrice() m_pBase"); }
int32_t CHero::GetAttackType() const { return column(base_, &SHeroBaseData::attackType, "GetAttackType() m_pBase"); }
int32_t CHero::GetAttackOffsetX() const {
  return column(base_, &SHeroBaseData::attackOffsetX, "GetAttackOffsetX() m_pBase");
}
int32_t CHero::GetAttackOffsetY() const {
  return column(base_, &SHeroBaseData::attackOffsetY, "GetAttackOffsetY() m_pBase");
}
int32_t CHero::GetDistanceAttackType() const {
  return column(base_, &SHeroBaseData::distanceAttackType, "GetDistanceAttackType() m_pBase");
}
float CHero::GetHeroHigh() const { return column(base_, &SHeroBaseData::height, "GetHeroHigh() m_pBase"); }
int32_t CHero::GetEvoUpLimit() const {
  return column(base_, &SHeroBaseData::evolutionLimit, "GetEvoUpLimit() m_pBase");
}
int32_t CHero::GetAptitude() const { return column(base_, &SHeroBaseData::aptitude, "GetAptitude() m_pBase"); }
int32_t CHero::GetGenGUValue() const {
  return column(base_, &SHeroBaseData::maturePerLevel, "GetGenGUValue() m_pBase");
}

}  // namespace Halvorn::Data
