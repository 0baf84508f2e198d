#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct SItemBaseData;
struct SEquipBaseData;
struct SKillBaseData;
}  // namespace Halvorn

namespace Halvorn::Data {

class CHero;

// What the player can own. Two further kinds are valid and have no objects. A kind that a message names may be any
// byte; everything that takes one refuses those above.
enum class EType : uint8_t { Item, Equip, Skill, Hero };
constexpr size_t kObjectKinds = 6;

// Something that the player owns. The player holds it by its unique id and is its only owner; whoever else points at it
// is told when it goes (CPlayer::Unlink).
class CGameObject {
 public:
  virtual ~CGameObject() = default;
  CGameObject(const CGameObject&) = delete;
  CGameObject& operator=(const CGameObject&) = delete;

  EType GetType() const { return type_; }

  uint64_t uid = 0;       // given by the server; it stays as it is once the player owns the object
  int16_t position = -1;  // a hero's place in the lineup; a piece's or a skill's place on its hero
  int16_t bagSlot = -1;

 protected:
  explicit CGameObject(EType type) : type_(type) {}

 private:
  const EType type_;
};

// A pile of one kind of item.
//
// The getters of items, equipment, skills and heroes read the object's row of the configuration. Without a row they
// answer 0 or "", and an assertion is logged.
class CItem : public CGameObject {
 public:
  static constexpr EType kType = EType::Item;
  CItem() : CGameObject(kType) {}

  // None for an id that the configuration doesn't know; so with all that create or construct.
  static std::unique_ptr<CItem> CreateItem(uint16_t id, uint64_t uid);  // the pile is empty
  static std::unique_ptr<CItem> ConstructItem(const GameNet::SSCItem& record);
  void Update(const GameNet::SSCItem& record);  // takes over a newer record of the same object; so with all

  uint32_t GetPileNum() const { return pile_; }
  void SetPileNum(uint32_t number);  // less than before counts as used

  uint32_t GetSaleNum() const { return saleNumber_; }
  void SetSaleNum(uint32_t number);  // how many the sale dialog offers, 1 to the whole pile

  bool inUse = false;  // a request to use it is on its way

  const SItemBaseData* GetBase() const { return base_; }
  uint16_t GetID() const;
  int32_t GetItemType() const;  // 7 skill book
  int32_t GetItemQuality() const;
  const char* GetItemName() const;
  const char* GetItemDescription() const;
  uint16_t GetIconId() const;
  int32_t GetSellPrice() const;
  uint16_t GetLevelLimit() const;
  int32_t GetUseFlag() const;
  int32_t GetNeedItemID() const;
  uint16_t GetGiftBoxItemId() const;
  uint16_t GetGiftPackageTag() const;
  uint16_t GetIndexOfEnterLayer() const;
  int32_t GetConsumeItemModValue() const;
  uint16_t GetNestedItemType() const;
  uint16_t GetNestedItemLevel() const;
  uint16_t GetNestedItemBuffId() const;  // the state that a gem gives

 private:
  const SItemBaseData* base_ = nullptr;
  uint32_t pile_ = 0;
  uint32_t saleNumber_ = 1;
};

class CEquip : public CGameObject {
 public:
  static constexpr EType kType = EType::Equip;
  static constexpr uint8_t kNoProperty = 255;
  struct ExtProperty {
    uint8_t kind = kNoProperty;
    int32_t value = 0;
    int32_t quality = 0;  // the most that a piece of this quality can have
  };

  CEquip() : CGameObject(kType) {}
  ~CEquip() override;

  using Stats = std::array<int32_t, 4>;
  static std::unique_ptr<CEquip> CreateEquip(uint16_t id, uint64_t uid, const Stats& stats = {},
                                             uint8_t openGemSlots = 0);
  static std::unique_ptr<CEquip> ConstructEquip(const GameNet::SSCEquip& record);
  void Update(const GameNet::SSCEquip& record);
  // What the piece becomes by its next rank-up.
  static std::unique_ptr<CEquip> CloneEquip(const CEquip& source);

  uint16_t enhanceLevel = 0;
  uint8_t openGemSlots = 0;
  std::array<uint16_t, 6> gems{};  // item ids; 0, 0xFFFF or an unknown id for none
  Stats stats{};                   // what reforging changes
  std::array<uint16_t, 2> divine{}, activeDivine{};
  int32_t divineExperience = 0;
  uint8_t bestEnhanceType = 0, bestEnhanceGrade = 0;
  std::array<GameNet::_SEquipProperty, 2> properties{};
  bool selected = false;  // in the equipment list

  bool HasGems() const;

  // The hero that wears it; see CHero::SetEquip.
  CHero* GetOwner() const { return owner_; }

  // Lists sort by the first key for the best piece in front, by the second for the worst; worn pieces come first.
  void ResetSortValue();
  uint16_t GetSortValue() const { return bestFirst_; }
  uint16_t GetReverseSortValue() const { return worstFirst_; }

  const std::array<ExtProperty, 6>& GetExtProps() const { return extProperties_; }
  void SetExtPropInfo(size_t slot, uint8_t kind, int32_t value);
  float GetExtPropValueByIndex(uint16_t kind) const;

  int32_t GetScore() const;
  int32_t GetBattleValue() const { return 0; }  // nobody calls it yet
  int GetRequiredHeroLevel() const;             // from which heroes wear it: up to ten below its own

  // What the next step of enhancement adds to a main property, and a successful enhancement, which counts as one step.
  uint32_t GetEnhanceGrowth(size_t property) const;
  void Enhance(uint16_t level);

  const SEquipBaseData* GetBase() const;
  uint16_t GetID() const;
  uint8_t GetEquipType() const;  // the slot that it is worn in, 1 to 10
  int32_t GetItemQuality() const;
  const char* GetItemName() const;
  const char* GetItemDescription() const;
  uint16_t GetIconId() const;
  uint16_t GetRaceLimit() const;  // 4 for any race
  uint16_t GetLevelLimit() const;
  int32_t GetSellPrice() const;
  uint16_t GetMaxEnhanceLevel() const;
  uint8_t GetMaxNestedGemNum() const;
  uint16_t GetJinjieId() const;  // what it becomes by its next rank-up, 0 for nothing
  uint8_t GetSmeltId() const;

 private:
  friend class CHero;

  const SEquipBaseData* base_ = nullptr;
  CHero* owner_ = nullptr;
  std::array<ExtProperty, 6> extProperties_{};
  uint16_t bestFirst_ = 0, worstFirst_ = 0;
};

class CSkill : public CGameObject {
 public:
  static constexpr EType kType = EType::Skill;
  CSkill() : CGameObject(kType) {}
  ~CSkill() override;

  static std::unique_ptr<CSkill> CreateSkill(uint16_t id, uint64_t uid);
  static std::unique_ptr<CSkill> ConstructSkill(const GameNet::SSCSkill& record);
  void Update(const GameNet::SSCSkill& record);
  void Become(uint16_t id);  // another skill, in the same slots; nothing for an unknown id

  uint32_t experience = 0;

  // The hero that has it in one of its slots; see CHero::SetNewSkillInfo.
  CHero* GetOwner() const { return owner_; }

  const SKillBaseData* GetBase() const { return base_; }
  uint16_t GetID() const;
  const char* GetItemName() const;
  uint16_t GetIconId() const;
  int32_t GetQuality() const;
  const char* GetSkillDescribe() const;
  int32_t GetSubType() const;
  int32_t GetTarget() const;
  int32_t GetOfferedExp() const;

 private:
  friend class CHero;

  const SKillBaseData* base_ = nullptr;
  CHero* owner_ = nullptr;
};

// --- Nobody calls these yet

inline std::unique_ptr<CItem> new_item() { return std::make_unique<CItem>(); }
inline std::unique_ptr<CEquip> new_equip() { return std::make_unique<CEquip>(); }
inline std::unique_ptr<CSkill> new_skill(uint16_t id) { return CSkill::CreateSkill(id, 0); }

}  // namespace Halvorn::Data
