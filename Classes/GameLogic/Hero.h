#pragma once

#include <any>
#include <array>
#include <cstdint>
#include <map>
#include <memory>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/HeroState.h"
#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct SBaseProperty;
struct SHeroBaseData;
struct SMonsterBaseData;
}  // namespace Halvorn

namespace Halvorn::GameNet {

// An evolution to be asked for: the pieces of each item that it takes, the hero, and the step.
struct HeroEvolutionData {
  std::map<uint64_t, uint16_t> consumed;
  uint64_t hero = 0;
  uint8_t step = 0;
};

}  // namespace Halvorn::GameNet

namespace Halvorn::Data {

class CPlayer;

constexpr size_t kHeroSkills = 5;
constexpr size_t kHeroProperties = 48;
constexpr size_t kTemplateProperties = 23;  // the first ones, which grow with the level

// The properties that the code asks for by name. Tables, messages and gear know them by these numbers.
enum EHeroProperty : uint8_t {
  PROPERTY_STRENGTH = 0,
  PROPERTY_AGILITY = 1,
  PROPERTY_INTELLIGENCE = 2,
  PROPERTY_STAMINA = 3,
  PROPERTY_LIFE = 7,
  PROPERTY_ENERGY = 8,
  PROPERTY_LOW_ATTACK = 9,
  PROPERTY_HIGH_ATTACK = 10,
  PROPERTY_DEFENCE = 11,
  PROPERTY_BLOCK = 12,
  PROPERTY_RESISTANCE = 13,  // to inner force
  PROPERTY_CRITICAL = 14,
  PROPERTY_HITTING = 15,
  PROPERTY_DODGING = 16,
  PROPERTY_TOUGHNESS = 17,
  PROPERTY_MORE_DAMAGE = 18,
  PROPERTY_DEFENCE_SHARE = 30,  // of the damage that it keeps off
  PROPERTY_BLOCK_SHARE = 31,
  PROPERTY_RESISTANCE_SHARE = 32,
  PROPERTY_CRITICAL_SHARE = 34,  // of the blows
  PROPERTY_CRITICAL_FORCE = 38,  // beyond the usual
  PROPERTY_MORE_EXPERIENCE = 46,
  PROPERTY_MORE_SILVER = 47,
};

// What heroes and monsters have in common.
class CHeroBase : public CGameObject {
 public:
  static constexpr EType kType = EType::Hero;
  virtual uint16_t GetID() const { return 0; }
  virtual uint16_t GetRace() const { return 0; }
  virtual int32_t GetQuality() const { return 0; }
  // A property of the template at level 1, and what each level adds.
  virtual float GetBasePropValue(size_t /*property*/) const { return 0; }
  virtual float GetModifyPropValue(size_t /*property*/) const { return 0; }

  uint16_t GetLevel() const { return level_; }
  void SetLevel(uint16_t level) { level_ = level; }

  std::array<float, kHeroProperties> properties{};

  // Computes the properties from template and level.
  void InitBattle();
  int32_t GetLife() const;
  int32_t GetMaxHeroLife();
  void Revive();
  // As the server counts them. They are those of the whole hero: he stands up with as much life.
  void SetProperties(const std::array<float, kHeroProperties>& counted);
  int32_t GetBattlePropValuePercent(size_t property, float& fraction) const;

  // Of the skill in a slot, 0 for none.
  virtual uint16_t getSkillId(size_t /*slot*/) const { return 0; }

  CHeroState& GetMyState() { return state_; }

 protected:
  CHeroBase() : CGameObject(kType) {}

  uint16_t level_ = 1;

 private:
  int32_t maxLife_ = 0;  // 0 until it is asked for
  CHeroState state_;
};

class CHero : public CHeroBase {
 public:
  static constexpr uint8_t kEquipSlots = 10;  // numbered from 1, by the kind of the piece
  static constexpr std::array<uint16_t, 4> kTrainedAttributes = {4, 7, 10, 13};  // what training raises

  CHero() = default;
  ~CHero() override;

  static std::unique_ptr<CHero> CreateHero(uint16_t id, uint64_t uid);
  // As the server has it, with those of its pieces and skills that the player owns.
  static std::unique_ptr<CHero> ConstructHero(const GameNet::SSCHero& record);
  // A preview: nothing worn, no skills.
  static std::unique_ptr<CHero> ConstructBreakThroughHero(const GameNet::SSCHero& record);
  static std::unique_ptr<CHero> CreateDropHero(uint16_t id, uint64_t uid, uint16_t level = 1);  // a reward

  // Takes over a record of the same hero.
  void Update(const GameNet::SSCHero& record);
  // Writes the hero into a record of that id, without skills and equipment.
  GameNet::SSCHero Get_SSCHero_Info(uint16_t id, uint64_t uid) const;

  CPlayer* owner = nullptr;

  bool isLead() const;  // he is the player himself
  // The player's VIP level is high enough for him, and his level is now, or so many levels later.
  bool isUnlocked(int levelsLater = 0) const;

  uint32_t experience = 0;  // within the level
  int32_t evolutionValue = 0;
  uint16_t breakthroughs = 0;
  uint16_t evolutions = 0;
  uint8_t aptitude = 0;     // grade
  uint16_t potential = 0;   // innate-bone points
  uint8_t spiritLevel = 0;  // of the primordial spirit, whose grades the aptitude tables hold
  int32_t spiritExperience = 0;
  std::array<int32_t, 4> attributes{};       // strength, agility, intelligence, stamina
  std::array<uint8_t, 5> specialTraining{};  // by special training
  bool saleFlag = false;                     // ticked for sale

  // --- Experience and strength
  void LevelUp(uint32_t gained);
  uint64_t getAllExp() const;
  int32_t GetHeroZhanLi() const;                         // combat power
  void InitBaseBattleValue();                            // InitBattle, with what training and spirit add
  void SetHeroBattlePropValue(int16_t place, bool add);  // what the realm stars give a hero of the lineup

  // What training has given, by index in kTrainedAttributes or by property.
  uint16_t GetHeroMatureValueByIndex(size_t index) const;
  void SetHeroMatureValueByIndex(uint16_t value, size_t index);
  uint16_t GetHeroMatureValueByProp(uint16_t property) const;
  void SetHeroMatureValueByProp(uint16_t value, uint16_t property);

  // What the spirit's level and experience add to the properties 0 to 3.
  using SpiritBonus = std::array<uint16_t, 4>;
  SpiritBonus ReGetAttributesByAptitudeType() const;
  void AddSpiritBonus(bool add);  // to the properties, or off them
  void RaiseSpirit(uint32_t experience, uint8_t level);
  uint8_t GetSpiritLimit() const;  // of its level: the aptitude, as far as evolution has brought it

  void Evolve(uint8_t step);  // with what the steps up to there give

  // --- Equipment
  CEquip* GetEquip(uint8_t slot) const;  // none outside 1 to 10
  // Puts the piece on, which takes it off its former wearer and its slot's former piece off this hero; or takes it off.
  // Wearer, position and sort keys follow.
  void SetEquip(CEquip& piece, bool wear);
  void DelEquip(uint8_t slot);
  void UnAllEquip();
  int GetEquipSuitNum(int32_t suitId) const;
  void ApplyEquipNestedMod(const CEquip& piece, bool add);  // what its gems give
  bool HeroEquipGattai(const CEquip& piece, bool add);      // what this hero gets for wearing just this piece

  // --- Skills. A skill belongs to one hero, where it can be in a slot of either kind; slot 0 has the base skill.
  CSkill* GetSkill(size_t slot) const { return slot < kHeroSkills ? skills_[slot] : nullptr; }
  CSkill* GetPVPSkill(size_t slot) const { return slot < kHeroSkills ? pvpSkills_[slot] : nullptr; }
  uint16_t getSkillId(size_t slot) const override;
  uint16_t getPVPSkillId(size_t slot) const;
  void SetNewSkillInfo(size_t slot, CSkill* skill) { PutSkill(skills_, slot, skill); }  // none empties the slot
  void SetNewPVPSkillInfo(size_t slot, CSkill* skill) { PutSkill(pvpSkills_, slot, skill); }
  void RemoveSkill(CSkill& skill);  // from all slots
  void DestoryBaseSkill();
  void UpEquipSkill();  // takes the extra skills off
  // The other hero takes over equipment and extra skills.
  void SetEquipAndSkillToOthers(CHero& other);

  // Guild trade: kind 1 escort, 2 herb gathering.
  uint8_t GetHeroBusinessSkillQuality(uint8_t kind) const;
  uint8_t GetHeroBusinessSkillLevel(uint8_t kind) const;
  void SetHeroBusinessSkill(uint8_t kind, uint8_t quality, uint8_t level);

  // --- Requests. False when none could be sent.
  static bool Send_NGS_Hero_Evolution(const GameNet::HeroEvolutionData& evolution);
  // 1 normal, 2 advanced, 3 platinum, 4 supreme training
  bool Send_NGS_Hero_Mature(uint8_t kind, std::any about = {}) const;
  bool Send_NGS_Hero_MaureEnure() const;

  // --- The template
  const SHeroBaseData* GetBase() const { return base_; }
  uint16_t GetID() const override;
  uint16_t GetRace() const override;
  int32_t GetQuality() const override;
  float GetBasePropValue(size_t property) const override;
  float GetModifyPropValue(size_t property) const override;
  const char* GetItemName() const;
  const char* GetItemDescription() const;
  uint16_t GetIconId() const;
  uint16_t GetLevelUpLimit() const;
  uint16_t GetOpenLevel() const;
  int32_t GetSellPrice() const;
  int32_t GetAttackType() const;
  int32_t GetAttackOffsetX() const;
  int32_t GetAttackOffsetY() const;
  int32_t GetDistanceAttackType() const;
  float GetHeroHigh() const;
  int32_t GetEvoUpLimit() const;
  int32_t GetAptitude() const;
  int32_t GetGenGUValue() const;

  // --- Nobody calls these yet
  int32_t getZhanLiAdd() const { return 0; }
  int32_t GetSacrificeFlag() const { return 0; }  // the template has none
  void SetCheckBoxFlag(bool flag) { saleFlag = flag; }
  void InitHeroBattleValueByAptitudeByLevel() { AddSpiritBonus(true); }

 private:
  struct BusinessSkill {
    uint8_t quality = 0, level = 0;
  };

  using Skills = std::array<CSkill*, kHeroSkills>;
  void PutSkill(Skills& skills, size_t slot, CSkill* skill);
  void FollowSlots(CSkill& skill);  // after it has left a slot

  static size_t GetHeroMatureIndexByProp(uint16_t property);
  void ReadNumbers(const GameNet::SSCHero& record);
  void ComputePotential();
  void AddProperty(int32_t property, double value, bool add);
  const SBaseProperty* TemplateProperty(size_t property, const char* caller, const char* assertion) const;
  const BusinessSkill* FindBusinessSkill(uint8_t kind, const char* caller) const;

  const SHeroBaseData* base_ = nullptr;
  std::array<CEquip*, kEquipSlots> equips_{};
  Skills skills_{}, pvpSkills_{};
  std::array<uint16_t, 4> mature_{};
  std::array<BusinessSkill, 2> businessSkills_;
};

class CMonster : public CHeroBase {
 public:
  static std::unique_ptr<CMonster> CreateMonster(uint16_t id);

  uint8_t kind = 0;  // as the mission has it

  const SMonsterBaseData* GetBase() const { return base_; }
  uint16_t GetID() const override;

  void MallocMonsterSkill();  // those of its template
  void FreeMonsterSkill() { skills_ = {}; }
  uint16_t getSkillId(size_t slot) const override;

 private:
  const SMonsterBaseData* base_ = nullptr;
  std::array<std::unique_ptr<CSkill>, kHeroSkills> skills_;
};

inline std::unique_ptr<CMonster> new_monster(uint16_t id) {
  return CMonster::CreateMonster(id);
}  // nobody calls it yet

}  // namespace Halvorn::Data
