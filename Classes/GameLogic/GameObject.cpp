/*
 * Creates the player's items, equipment and skills, and keeps their changing values. An object
 * combines a pointer to its row in the static tables with values of its own, such as a pile or an
 * enhancement level. The Create functions look up the row and return null if there is none; the
 * Construct functions then pass the server's record to `Update`, which can also refresh an
 * existing object. Getters read the row directly. Equipment also stores two sort keys, which must
 * be computed again after a change of quality, enhancement or owner.
 */
#include "Classes/GameLogic/GameObject.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Rows.h"
#include "sdk/Analytics.h"

namespace Halvorn::Data {

// --- Items ---

std::unique_ptr<CItem> CItem::CreateItem(uint16_t id, uint64_t uid) {
  // An id of 0 stands for no item and skips the lookup. As the row is found before the object is
  // made, an item from here always has a row.
  const SItemBaseData* base = id ? tables().itemBaseDataList.GetItemBaseByID(id) : nullptr;
  if (!base) return nullptr;

  auto item = std::make_unique<CItem>();
  item->base_ = base;
  item->uid = uid;
  return item;
}

std::unique_ptr<CItem> CItem::ConstructItem(const GameNet::SSCItem& record) {
  auto item = CreateItem(record.id, record.uid);
  if (item) item->Update(record);
  return item;
}

// Writes the pile directly and not through `SetPileNum`, so a new number from the server isn't
// reported as a use of the item.
void CItem::Update(const GameNet::SSCItem& record) { pile_ = record.pile; }

void CItem::SetPileNum(uint32_t number) {
  // Only a decrease is reported, and with the difference: going from 10 to 7 reports 3. The
  // comparison also keeps the unsigned subtraction from wrapping around.
  if (number < pile_) analytics::reportItemUse(std::to_string(GetID()), static_cast<int32_t>(pile_ - number));
  pile_ = number;
}

void CItem::SetSaleNum(uint32_t number) {
  // With a pile of 5, the numbers 1 to 5 are accepted. For any other number, the former sale
  // number remains.
  if (HALVORN_CHECK(number >= 1 && number <= pile_, "illegal sell num")) saleNumber_ = number;
}

// The getters from here on read the row at each call, so they don't depend on the pile or on the
// server's record.
uint16_t CItem::GetID() const { return column<uint16_t>(base_, &SItemBaseData::id, "GetID() m_pBase"); }
int32_t CItem::GetItemType() const { return column(base_, &SItemBaseData::type, "GetItemType() m_pBase"); }
int32_t CItem::GetItemQuality() const { return column(base_, &SItemBaseData::quality, "GetItemQuality() m_pBase"); }
const char* CItem::GetItemName() const { return column(base_, &SItemBaseData::name, "GetItemName() m_pBase"); }
const char* CItem::GetItemDescription() const {
  return column(base_, &SItemBaseData::description, "GetItemDescription() m_pBase");
}
uint16_t CItem::GetIconId() const { return column<uint16_t>(base_, &SItemBaseData::icon, "GetIconId() m_pBase"); }
int32_t CItem::GetSellPrice() const { return column(base_, &SItemBaseData::sellPrice, "GetSellPrice() m_pBase"); }
uint16_t CItem::GetLevelLimit() const {
  return column<uint16_t>(base_, &SItemBaseData::levelLimit, "GetLevelLimit() m_pBase");
}
int32_t CItem::GetUseFlag() const { return column(base_, &SItemBaseData::useFlag, "GetUseFlag() m_pBase"); }
int32_t CItem::GetNeedItemID() const { return column(base_, &SItemBaseData::needItem, "GetNeedItemID() m_pBase"); }
uint16_t CItem::GetGiftBoxItemId() const {
  return column<uint16_t>(base_, &SItemBaseData::contentId, "GetGiftBoxItemId() m_pBase");
}
uint16_t CItem::GetGiftPackageTag() const {
  return column<uint16_t>(base_, &SItemBaseData::giftPackageTag, "GetGiftPackageTag() m_pBase");
}
uint16_t CItem::GetIndexOfEnterLayer() const {
  return column<uint16_t>(base_, &SItemBaseData::enterLayer, "GetIndexOfEnterLayer() m_pBase");
}
int32_t CItem::GetConsumeItemModValue() const {
  return column(base_, &SItemBaseData::gainPerItem, "GetConsumeItemModValue() m_pBase");
}
uint16_t CItem::GetNestedItemType() const {
  return column<uint16_t>(base_, &SItemBaseData::gemFamily, "GetNestedItemType() m_pBase");
}
uint16_t CItem::GetNestedItemLevel() const {
  return column<uint16_t>(base_, &SItemBaseData::gemLevel, "GetNestedItemLevel() m_pBase");
}
uint16_t CItem::GetNestedItemBuffId() const {
  return column<uint16_t>(base_, &SItemBaseData::gemStateId, "GetNestedItemBuffId() m_pBase");
}

// --- Equipment ---

CEquip::~CEquip() {
  // A worn piece has to leave its owner before it is destroyed. This goes through `owner_`, which
  // must therefore be null or point to an object that still exists.
  if (owner_) owner_->TakeOff(*this);
}

std::unique_ptr<CEquip> CEquip::CreateEquip(uint16_t id, uint64_t uid, const Stats& stats, uint8_t openGemSlots) {
  const SEquipBaseData* base = id ? tables().equipBaseDataList.GetEquipBaseByID(id) : nullptr;
  if (!base) return nullptr;

  auto equip = std::make_unique<CEquip>();
  equip->base_ = base;
  equip->uid = uid;
  equip->stats = stats;
  equip->openGemSlots = openGemSlots;
  for (size_t i = 0; i < equip->divine.size(); ++i) {
    equip->divine[i] = static_cast<uint16_t>(base->divine[i]);
  }
  for (size_t i = 0; i < equip->properties.size(); ++i) {
    // The main properties start as copies, because enhancements change them. The row keeps the
    // base values, from which `GetEnhanceGrowth` calculates.
    equip->properties[i] = {base->baseProperties[i].kind, base->baseProperties[i].value};
  }
  // The keys need the quality from `base_` and the enhancement level, so this comes after the row
  // is set.
  equip->ResetSortValue();
  return equip;
}

std::unique_ptr<CEquip> CEquip::ConstructEquip(const GameNet::SSCEquip& record) {
  auto equip = CreateEquip(record.id, record.uid);
  if (equip) equip->Update(record);
  return equip;
}

void CEquip::Update(const GameNet::SSCEquip& record) {
  enhanceLevel = record.enhanceLevel;
  openGemSlots = record.openGemSlots;
  divineExperience = static_cast<int32_t>(record.divineExperience);
  bestEnhanceType = record.bestEnhanceType;
  bestEnhanceGrade = record.bestEnhanceGrade;
  // The number of bytes comes from the record's array. Each destination must be at least as large
  // and have the same element layout, so change the record and the member together. The extra
  // properties and the owner aren't part of this update.
  std::memcpy(gems.data(), record.gems, sizeof record.gems);
  std::memcpy(stats.data(), record.stats, sizeof record.stats);
  std::memcpy(divine.data(), record.divine, sizeof record.divine);
  std::memcpy(activeDivine.data(), record.activeDivine, sizeof record.activeDivine);
  std::memcpy(properties.data(), record.properties, sizeof record.properties);
  ResetSortValue();
}

std::unique_ptr<CEquip> CEquip::CloneEquip(const CEquip& source) {
  // A missing row and a missing next rank both lead to id 0, for which `CreateEquip` isn't called.
  // The caller then gets null.
  const uint16_t idOfNextRank = source.GetBase() ? source.GetJinjieId() : 0;
  auto next = idOfNextRank ? CreateEquip(idOfNextRank, 0) : nullptr;
  if (!next) return nullptr;

  // The main properties begin with the base values of the next rank, and grow again with each enhancement.
  for (uint16_t level = 0; level < source.enhanceLevel; ++level) {
    // Repeats the enhancements one level at a time, because the growth depends on the level
    // reached so far. With quality 3 and a base value of 100, the first five enhancements add 6
    // each and the sixth adds 9, so level 6 gives 139.
    next->Enhance(level + 1);
  }

  // A rank-up keeps all other values.
  for (size_t slot = 0; slot < source.extProperties_.size(); ++slot) {
    // Goes through the setter instead of copying the array, so that the limits are looked up for
    // the quality of the next rank.
    next->SetExtPropInfo(slot, source.extProperties_[slot].kind, source.extProperties_[slot].value);
  }
  next->stats = source.stats;
  next->gems = source.gems;
  next->openGemSlots = source.openGemSlots;
  next->divine = source.divine;
  next->activeDivine = source.activeDivine;
  next->divineExperience = source.divineExperience;
  next->bestEnhanceType = source.bestEnhanceType;
  next->bestEnhanceGrade = source.bestEnhanceGrade;
  next->ResetSortValue();
  // The new piece has uid 0 and no owner, even if the source is worn. Its sort keys therefore lack
  // the bonus for worn pieces.
  return next;
}

bool CEquip::HasGems() const {
  for (size_t gemSlot = 0; gemSlot < gems.size(); ++gemSlot) {
    if (FindGem(gemSlot)) return true;
  }
  return false;
}

const SItemBaseData* CEquip::FindGem(size_t gemSlot) const {
  constexpr uint16_t kNoGem = 0xFFFF;
  const uint16_t itemId = gems[gemSlot];
  // Both 0 and 0xFFFF mark a slot without a gem. The index isn't checked here, so it must be below
  // `gems.size()`.
  if (itemId == 0 || itemId == kNoGem) return nullptr;
  return tables().itemBaseDataList.GetItemBaseByID(itemId);
}

int32_t CEquip::GetScore() const {
  const double firstValue = properties[0].value;
  const double secondValue = properties[1].value;
  double mainSum = firstValue + secondValue;

  // Ten points of life or energy are worth as much as one point of another property. If the first main property is one
  // of these two, the second one also counts only a tenth.
  const bool isFirstLifeOrEnergy = properties[0].kind == PROPERTY_LIFE || properties[0].kind == PROPERTY_ENERGY;
  // Only the kind of the first property decides. Life 1000 with 50 of another property gives 100 +
  // 5 = 105, whereas the same two in reverse order count in full, as 1050.
  if (isFirstLifeOrEnergy) mainSum = std::trunc(secondValue * 0.1 + firstValue * 0.1);

  const int32_t percentPerLevel = column(base_, &SEquipBaseData::scoreGrowth, "GetScore() m_pBase");
  const double enhancementFactor = 1 + enhanceLevel * percentPerLevel / 100.0;
  // The factor 1.0 comes first so that the whole sum is calculated in floating point and can't
  // overflow an integer.
  const double statSum = 1.0 * stats[0] + stats[1] + stats[2] + stats[3];
  // Example: a main sum of 105 at level 10 with 5 percent per level becomes 105 * 1.5 = 157.5, cut
  // to 157. Stats with a sum of 20 add 40, so the score is 197.
  return toInt(2 * statSum + std::trunc(mainSum * enhancementFactor));
}

int CEquip::GetRequiredHeroLevel() const {
  constexpr int kLevelsBelowLimit = 10;
  // A level limit of 35 requires hero level 25. Limits up to 11 require level 1.
  return std::max(1, GetLevelLimit() - kLevelsBelowLimit);
}

uint32_t CEquip::GetEnhanceGrowth(size_t index) const {
  constexpr uint32_t kPercentAtFirst = 2, kLevelsPerPercent = 5;
  // Negative table values become 0 before the conversion, because they would otherwise turn into
  // huge unsigned numbers.
  const auto quality = static_cast<uint32_t>(std::max(GetItemQuality(), 0));
  const auto baseValue = base_ ? static_cast<uint32_t>(std::max(base_->baseProperties[index].value, 0)) : 0;

  // The growth is a percentage of the base value. A better quality multiplies this percentage.
  const uint32_t percent = (kPercentAtFirst + enhanceLevel / kLevelsPerPercent) * quality;
  // The division rounds down, and the minimum of 1 makes even tiny or zero base values grow. At
  // level 7 with quality 3 and a base value of 100, the percentage is (2 + 1) * 3 = 9 and the
  // growth 9. It is taken from the base value, so growth doesn't compound.
  return std::max(1u, percent * baseValue / 100);
}

void CEquip::Enhance(uint16_t newLevel) {
  for (size_t i = 0; i < properties.size(); ++i) {
    // The growth uses the level before this enhancement, so `enhanceLevel` must change after the
    // loop. Going from level 4 to 5 still uses the lower percentage. Each call adds one step of
    // growth, whatever `newLevel` is.
    const int64_t grownValue = int64_t{properties[i].value} + GetEnhanceGrowth(i);
    properties[i].value = static_cast<int32_t>(grownValue);
  }
  enhanceLevel = newLevel;
  ResetSortValue();
}

void CEquip::ResetSortValue() {
  constexpr int kWornBonus = 15000;  // more than the key of any unworn piece
  constexpr int kLowestKey = 1000, kHighestKey = 9900;
  constexpr int kPointsPerQuality = 1000;

  // The quality counts more than the enhancement. The worst piece has 0 points.
  const int points = kPointsPerQuality * GetItemQuality() + enhanceLevel;
  const int wornBonus = owner_ ? kWornBonus : 0;
  // Example: quality 3 at level 20 has 3020 points, which gives 4020 here and 6880 for
  // `worstFirst_`. If the piece is worn, the keys are 19020 and 21880. A better piece has the
  // higher key here and the lower one there, but worn pieces have the higher keys in both.
  bestFirst_ = static_cast<uint16_t>(wornBonus + kLowestKey + points);
  worstFirst_ = static_cast<uint16_t>(wornBonus + kHighestKey - points);
}

void CEquip::SetExtPropInfo(size_t slot, uint8_t kind, int32_t value) {
  constexpr int kLowestLimitedQuality = 2;
  if (slot >= extProperties_.size()) return;

  ExtProperty& property = extProperties_[slot];
  property.kind = kind;
  property.value = value;

  // `highestValue` is 0 for low qualities, which have no limits.
  const int quality = GetItemQuality();
  if (quality < kLowestLimitedQuality) {
    property.highestValue = 0;
    return;
  }

  // If the table has no limit for this kind, the former limit of the slot remains.
  const auto* row = tables().equipExtPropBaseDataList.GetEquipExtPropBaseByID(quality);
  // Without a row for this quality, the new kind and value are stored, but the former limit stays.
  if (!row) return;
  for (const auto& limit : row->limits) {
    if (limit.property == kind) property.highestValue = limit.value;
  }
}

float CEquip::GetExtPropValueByIndex(uint16_t kind) const {
  // Searches by kind and not by slot. If several slots have the same kind, the first one counts;
  // if none has it, the result is 0.
  const auto found = std::ranges::find(extProperties_, kind, &ExtProperty::kind);
  return found != extProperties_.end() ? static_cast<float>(found->value) : 0;
}

const SEquipBaseData* CEquip::GetBase() const {
  HALVORN_CHECK(base_, "GetBase() m_pBase");
  // The result can be null, which is why `CloneEquip` tests it before asking for the next rank.
  return base_;
}

uint16_t CEquip::GetID() const { return column<uint16_t>(base_, &SEquipBaseData::id, "GetID() m_pBase"); }
uint8_t CEquip::GetEquipType() const { return column<uint8_t>(base_, &SEquipBaseData::type, "GetEquipType() m_pBase"); }
int32_t CEquip::GetItemQuality() const { return column(base_, &SEquipBaseData::quality, "GetItemQuality() m_pBase"); }
const char* CEquip::GetItemName() const { return column(base_, &SEquipBaseData::name, "GetItemName() m_pBase"); }
const char* CEquip::GetItemDescription() const {
  return column(base_, &SEquipBaseData::description, "GetItemDescription() m_pBase");
}
uint16_t CEquip::GetIconId() const { return column<uint16_t>(base_, &SEquipBaseData::icon, "GetIconId() m_pBase"); }
uint16_t CEquip::GetRaceLimit() const {
  return column<uint16_t>(base_, &SEquipBaseData::raceLimit, "GetRaceLimit() m_pBase");
}
uint16_t CEquip::GetLevelLimit() const {
  return column<uint16_t>(base_, &SEquipBaseData::levelLimit, "GetLevelLimit() m_pBase");
}
int32_t CEquip::GetSellPrice() const { return column(base_, &SEquipBaseData::sellPrice, "GetSellPrice() m_pBase"); }
uint16_t CEquip::GetMaxEnhanceLevel() const {
  return column<uint16_t>(base_, &SEquipBaseData::maxEnhanceLevel, "GetMaxEnhanceLevel() m_pBase");
}
uint8_t CEquip::GetMaxNestedGemNum() const {
  return column<uint8_t>(base_, &SEquipBaseData::maxGems, "GetMaxNestedGemNum() m_pBase");
}
uint16_t CEquip::GetJinjieId() const {
  return column<uint16_t>(base_, &SEquipBaseData::nextRank, "GetJinjieId() m_pBase");
}
uint8_t CEquip::GetSmeltId() const { return column<uint8_t>(base_, &SEquipBaseData::smeltId, "GetSmeltId() m_pBase"); }

// --- Skills ---

CSkill::~CSkill() {
  // The skill removes itself from its owner, so the owner must still exist at this point unless
  // `owner_` is null.
  if (owner_) owner_->RemoveSkill(*this);
}

std::unique_ptr<CSkill> CSkill::CreateSkill(uint16_t id, uint64_t uid) {
  const SKillBaseData* base = id ? tables().skillBaseData.GetSkillBaseDataByID(id) : nullptr;
  if (!base) return nullptr;

  auto skill = std::make_unique<CSkill>();
  skill->base_ = base;
  skill->uid = uid;
  return skill;
}

std::unique_ptr<CSkill> CSkill::ConstructSkill(const GameNet::SSCSkill& record) {
  auto skill = CreateSkill(record.id, record.uid);
  if (skill) {
    skill->Update(record);
  } else {
    // Reached when the server sends a skill whose id is 0 or not in the client's table. The caller
    // gets null and has to skip this skill.
    std::printf("%s: error data can't match server and client~!\n", __func__);
  }
  return skill;
}

void CSkill::Update(const GameNet::SSCSkill& record) {
  // The id in the record is ignored here. To turn an existing skill into another one, `Become` has
  // to be called.
  position = record.position;
  experience = record.experience;
}

void CSkill::Become(uint16_t id) {
  const SKillBaseData* base = tables().skillBaseData.GetSkillBaseDataByID(id);
  // Replaces just the row, so the uid, position, experience and owner stay the same. An unknown id
  // leaves the skill as it was.
  if (base) base_ = base;
}

// As these getters read `base_` at each call, they return the new skill's values right after
// `Become`.
uint16_t CSkill::GetID() const { return column<uint16_t>(base_, &SKillBaseData::id, "CSkill GetID"); }
const char* CSkill::GetItemName() const { return column(base_, &SKillBaseData::name, "CSkill GetItemName"); }
uint16_t CSkill::GetIconId() const { return column<uint16_t>(base_, &SKillBaseData::icon, "CSkill GetIconId"); }
int32_t CSkill::GetQuality() const { return column(base_, &SKillBaseData::quality, "CSkill GetQuality"); }
const char* CSkill::GetSkillDescribe() const {
  return column(base_, &SKillBaseData::description, "CSkill GetSkillDescribe");
}
int32_t CSkill::GetSubType() const { return column(base_, &SKillBaseData::subType, "CSkill GetSubType"); }
int32_t CSkill::GetTarget() const { return column(base_, &SKillBaseData::target, "CSkill GetTarget"); }
int32_t CSkill::GetOfferedExp() const {
  return column(base_, &SKillBaseData::offeredExperience, "CSkill GetOfferedExp");
}

}  // namespace Halvorn::Data
