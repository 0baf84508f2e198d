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

// Kind of an object that the player can own.
enum class EType : uint8_t { Item, Equip, Skill, Hero };

// Number of kinds for which the player and his bag have a list. The lists of the kinds 4 and 5 always stay empty.
// Messages can contain any byte as a kind, so functions that take an EType check that it is below this number.
constexpr size_t kObjectKinds = 6;

// Base class of the objects that the player can own. CPlayer owns them and finds them by `uid`. Before it destroys an
// object, it removes all other pointers to this object (CPlayer::Unlink).
class CGameObject {
 public:
  virtual ~CGameObject() = default;
  CGameObject(const CGameObject&) = delete;
  CGameObject& operator=(const CGameObject&) = delete;

  EType GetType() const { return type_; }

  // Unique id from the server. It must not change once the player owns the object.
  uint64_t uid = 0;

  // Slot of a hero in the lineup, or slot of a piece or skill that a hero has. -1 means no slot.
  int16_t position = -1;

  int16_t bagSlot = -1;  // -1 outside the bag

 protected:
  explicit CGameObject(EType type) : type_(type) {}

 private:
  const EType type_;
};

// The classes below have this in common:
//
// - Functions that create an object return null if the configuration lacks its id.
// - `Update` replaces an object's values with those of a newer record of the same object.
// - Most getters read the object's row of the configuration. Without a row, they return 0 or "" and log an assertion.

// A pile of one kind of item.
class CItem : public CGameObject {
 public:
  static constexpr EType kType = EType::Item;
  CItem() : CGameObject(kType) {}

  static std::unique_ptr<CItem> CreateItem(uint16_t id, uint64_t uid);  // pile without items
  static std::unique_ptr<CItem> ConstructItem(const GameNet::SSCItem& record);
  void Update(const GameNet::SSCItem& record);

  uint32_t GetPileNum() const { return pile_; }
  void SetPileNum(uint32_t number);  // reports a decrease to analytics

  const SItemBaseData* GetBase() const { return base_; }
  uint16_t GetID() const;
  int32_t GetItemType() const;  // see SItemBaseData::type
  int32_t GetItemQuality() const;
  const char* GetItemName() const;
  const char* GetItemDescription() const;
  uint16_t GetIconId() const;
  int32_t GetSellPrice() const;
  uint16_t GetLevelLimit() const;
  int32_t GetNeedItemID() const;       // key that opens a box
  uint16_t GetGiftPackageTag() const;  // 1 for a gift package
  uint16_t GetNestedItemType() const;  // kind of a gem

  // --- Nobody calls or reads these yet

  bool inUse = false;  // whether its use is requested
  uint32_t GetSaleNum() const { return saleNumber_; }
  void SetSaleNum(uint32_t number);        // number of items to be sold, at least 1
  int32_t GetUseFlag() const;              // 0 not usable, 2 asks how many
  uint16_t GetIndexOfEnterLayer() const;   // screen that uses the item, 0 for none
  int32_t GetConsumeItemModValue() const;  // gain from one use, such as stamina
  uint16_t GetGiftBoxItemId() const;       // content of a box, or skill of a book
  uint16_t GetNestedItemLevel() const;     // level of a gem
  uint16_t GetNestedItemBuffId() const;    // state that a gem gives

 private:
  const SItemBaseData* base_ = nullptr;
  uint32_t pile_ = 0;
  uint32_t saleNumber_ = 1;
};

// A piece of equipment.
class CEquip : public CGameObject {
 public:
  static constexpr EType kType = EType::Equip;

  CEquip() : CGameObject(kType) {}
  ~CEquip() override;

  using Stats = std::array<int32_t, 4>;  // strength, agility, intelligence, stamina
  static std::unique_ptr<CEquip> CreateEquip(uint16_t id, uint64_t uid, const Stats& stats = {},
                                             uint8_t openGemSlots = 0);
  static std::unique_ptr<CEquip> ConstructEquip(const GameNet::SSCEquip& record);
  void Update(const GameNet::SSCEquip& record);

  // Returns a preview of the next rank-up. In spite of the function's name, this isn't a copy of `source`, but the
  // piece that it will become. Returns null at the highest rank.
  static std::unique_ptr<CEquip> CloneEquip(const CEquip& source);

  // --- Values

  uint16_t enhanceLevel = 0;
  Stats stats{};  // random values, changed by reforging

  // The two main properties. Enhancement raises them.
  std::array<GameNet::_SEquipProperty, 2> properties{};

  // Slots for gems. `gems` has an item id for each slot. An empty slot has 0, 0xFFFF or the id of an unknown item.
  uint8_t openGemSlots = 0;
  std::array<uint16_t, 6> gems{};

  // A piece can have two divine attributes, which the player raises stage by stage. `divine` has the ids of the stages
  // that they have reached, or 0 for no attribute. `activeDivine` has the ids of the stages whose effects apply. These
  // can be lower stages, because a stage has its effect only if all pieces of the lead hero are enhanced enough.
  std::array<uint16_t, 2> divine{};
  std::array<uint16_t, 2> activeDivine{};
  int32_t divineExperience = 0;  // experience within the stage

  // The *best enhancement* is a further bonus for a strongly enhanced piece. It raises one property, and has a grade
  // from 1, or 0 if the piece has no such bonus.
  uint8_t bestEnhanceType = 0;  // number of the property
  uint8_t bestEnhanceGrade = 0;

  bool HasGems() const;
  const SItemBaseData* FindGem(size_t gemSlot) const;  // null for an empty slot

  // Returns the wearer, or null. CHero::PutOn and CHero::TakeOff change the wearer.
  CHero* GetOwner() const { return owner_; }

  // Returns the number by which players compare pieces.
  int32_t GetScore() const;

  // Returns the level from which heroes can wear the piece: ten levels below GetLevelLimit(), but at least 1.
  int GetRequiredHeroLevel() const;

  // Returns how much the next enhancement adds to one of the two main properties.
  uint32_t GetEnhanceGrowth(size_t index) const;

  // Applies a successful enhancement. It can raise the piece by several levels, but counts as one step: the main
  // properties grow once.
  void Enhance(uint16_t newLevel);

  // --- Configuration

  const SEquipBaseData* GetBase() const;
  uint16_t GetID() const;
  uint8_t GetEquipType() const;  // slot on the hero, 1 to 10
  int32_t GetItemQuality() const;
  const char* GetItemName() const;
  const char* GetItemDescription() const;
  uint16_t GetIconId() const;
  uint16_t GetRaceLimit() const;  // character class, 4 for all
  uint16_t GetLevelLimit() const;
  int32_t GetSellPrice() const;
  uint16_t GetMaxEnhanceLevel() const;
  uint16_t GetJinjieId() const;  // piece of the next rank, 0 for none
  uint8_t GetSmeltId() const;    // row of the smelting table

  // --- Nobody reads these yet

  bool selected = false;
  int32_t GetBattleValue() const { return 0; }
  uint8_t GetMaxNestedGemNum() const;

  // Keys for sorting pieces in descending order. With both keys, worn pieces come first. GetSortValue() then puts the
  // best of the other pieces first, and GetReverseSortValue() the worst ones. ResetSortValue() computes both keys.
  uint16_t GetSortValue() const { return bestFirst_; }
  uint16_t GetReverseSortValue() const { return worstFirst_; }
  void ResetSortValue();

  // An extra property of the piece. No message contains extra properties yet.
  static constexpr uint8_t kNoProperty = 255;
  struct ExtProperty {
    uint8_t kind = kNoProperty;
    int32_t value = 0;
    int32_t highestValue = 0;  // limit for the piece's quality
  };
  const std::array<ExtProperty, 6>& GetExtProps() const { return extProperties_; }
  void SetExtPropInfo(size_t slot, uint8_t kind, int32_t value);
  float GetExtPropValueByIndex(uint16_t kind) const;  // takes a kind, not an index

 private:
  friend class CHero;

  const SEquipBaseData* base_ = nullptr;
  CHero* owner_ = nullptr;
  std::array<ExtProperty, 6> extProperties_{};
  uint16_t bestFirst_ = 0;
  uint16_t worstFirst_ = 0;
};

// A skill that the player owns. Either one hero has it in his skill slots, or nobody uses it.
class CSkill : public CGameObject {
 public:
  static constexpr EType kType = EType::Skill;
  CSkill() : CGameObject(kType) {}
  ~CSkill() override;

  static std::unique_ptr<CSkill> CreateSkill(uint16_t id, uint64_t uid);
  static std::unique_ptr<CSkill> ConstructSkill(const GameNet::SSCSkill& record);
  void Update(const GameNet::SSCSkill& record);

  // Turns the skill into another one, which stays in the same slots. Does nothing for an unknown id.
  void Become(uint16_t id);

  uint32_t experience = 0;

  // Returns the hero who has the skill in one of his slots, or null. CHero::SetNewSkillInfo and CHero::RemoveSkill
  // change the owner.
  CHero* GetOwner() const { return owner_; }

  const SKillBaseData* GetBase() const { return base_; }
  uint16_t GetID() const;
  const char* GetItemName() const;
  uint16_t GetIconId() const;
  int32_t GetQuality() const;
  const char* GetSkillDescribe() const;
  int32_t GetOfferedExp() const;  // experience for the skill that consumes it

  // --- Nobody calls these yet

  int32_t GetSubType() const;
  int32_t GetTarget() const;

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
