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

// Request for the next evolution of a hero.
struct HeroEvolutionData {
  std::map<uint64_t, uint16_t> consumed;  // materials: number of items by the uid of their pile
  uint64_t hero = 0;                      // uid
  uint8_t step = 0;                       // evolutions so far
};

}  // namespace Halvorn::GameNet

namespace Halvorn::Data {

class CPlayer;

constexpr size_t kHeroSkills = 5;           // slots
constexpr size_t kHeroProperties = 48;      // see EHeroProperty
constexpr size_t kTemplateProperties = 23;  // the first ones, which grow with the level

// Indexes of the battle properties that the code names. Tables, messages and equipment use the same numbers.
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
  PROPERTY_RESISTANCE = 13,  // against inner force
  PROPERTY_CRITICAL = 14,
  PROPERTY_HITTING = 15,
  PROPERTY_DODGING = 16,
  PROPERTY_TOUGHNESS = 17,

  // Shares: 0.1 stands for 10 percent.
  PROPERTY_MORE_DAMAGE = 18,
  PROPERTY_DEFENCE_SHARE = 30,     // of the damage prevented
  PROPERTY_BLOCK_SHARE = 31,       // of the damage prevented
  PROPERTY_RESISTANCE_SHARE = 32,  // of the damage prevented
  PROPERTY_CRITICAL_SHARE = 34,    // of all hits
  PROPERTY_CRITICAL_FORCE = 38,    // added to critical damage
  PROPERTY_MORE_EXPERIENCE = 46,
  PROPERTY_MORE_SILVER = 47,
};

// Base class of heroes and monsters: a level, battle properties and states.
class CHeroBase : public CGameObject {
 public:
  static constexpr EType kType = EType::Hero;

  virtual uint16_t GetID() const { return 0; }
  virtual uint16_t GetRace() const { return 0; }  // character class
  virtual int32_t GetQuality() const { return 0; }

  // A property at level 1, and its growth with each further level.
  virtual float GetBasePropValue(size_t /*property*/) const { return 0; }
  virtual float GetModifyPropValue(size_t /*property*/) const { return 0; }

  // Returns the id of the skill in a slot, or 0 if the slot is empty.
  virtual uint16_t getSkillId(size_t /*slot*/) const { return 0; }

  uint16_t GetLevel() const { return level_; }
  void SetLevel(uint16_t level) { level_ = level; }

  std::array<float, kHeroProperties> properties{};  // by EHeroProperty

  // Computes the properties from the configuration and the level.
  void InitBattle();

  // Replaces the properties with those that the server has computed. They belong to an unhurt hero, so their life
  // becomes the maximum, too.
  void SetProperties(const std::array<float, kHeroProperties>& serverProperties);

  // Returns a property as a whole number. `fraction` receives the property divided by 200 points for each level, from
  // which screens compute percentages.
  int32_t GetBattlePropValuePercent(size_t property, float& fraction) const;

  int32_t GetLife() const;
  int32_t GetMaxHeroLife();
  void Revive();  // restores the maximum life

  CHeroState& GetMyState() { return state_; }

 protected:
  CHeroBase() : CGameObject(kType) {}

  uint16_t level_ = 1;

 private:
  int32_t maxLife_ = 0;  // 0 until it is computed
  CHeroState state_;
};

// A hero of the player: the lead hero or a partner.
class CHero : public CHeroBase {
 public:
  static constexpr uint8_t kEquipSlots = 10;  // numbered from 1, by the kind of the piece

  // Properties that are raised by the four training values in a hero's record. Servers that count training in the
  // properties themselves send 0 there.
  static constexpr std::array<uint16_t, 4> kTrainedAttributes = {4, 7, 10, 13};

  CHero() = default;
  ~CHero() override;

  // --- Creation. All functions return null if the configuration lacks the hero.

  static std::unique_ptr<CHero> CreateHero(uint16_t id, uint64_t uid);

  // Creates the hero of a server's record. He gets those of his pieces and skills that the player already owns.
  static std::unique_ptr<CHero> ConstructHero(const GameNet::SSCHero& record);

  // Creates the result of a breakthrough, without equipment and skills.
  static std::unique_ptr<CHero> ConstructBreakThroughHero(const GameNet::SSCHero& record);

  // Creates a new hero: a reward or a recruit.
  static std::unique_ptr<CHero> CreateDropHero(uint16_t id, uint64_t uid, uint16_t level = 1);

  // Replaces the hero's values, equipment and skills with those of a newer record.
  void Update(const GameNet::SSCHero& record);

  // Returns a record with the hero's values and another id and uid, without equipment and skills.
  GameNet::SSCHero Get_SSCHero_Info(uint16_t id, uint64_t uid) const;

  // --- Values

  CPlayer* owner = nullptr;  // null until the player has received the hero
  bool saleFlag = false;     // selected for sale

  uint32_t experience = 0;  // within the level
  uint16_t breakthroughs = 0;
  uint16_t evolutions = 0;

  // Number from the server. States identify the hero who has caused them by it (CState::GetOccurCode).
  int32_t evolutionValue = 0;

  // The primordial spirit. `aptitude` is the highest spirit level that the evolutions so far allow, or 0 before the
  // first one. GetSpiritLimit() returns the limit that applies.
  uint8_t spiritLevel = 0;
  int32_t spiritExperience = 0;  // within the spirit level
  uint8_t aptitude = 0;

  uint16_t potential = 0;  // spent by aptitude training

  // Points that attribute training has added to strength, agility, intelligence and stamina, and values that special
  // training has reached for critical hits, attack, hitting, life and blocking. The server's properties include both.
  std::array<int32_t, 4> attributes{};
  std::array<uint8_t, 5> specialTraining{};

  // Returns whether the hero is a form of the player's own character.
  bool isLead() const;

  // Returns whether the player's level and VIP level are high enough for the hero. With `levelsLater`, the player's
  // level counts as higher by that number.
  bool isUnlocked(int levelsLater = 0) const;

  // --- Experience and strength

  void LevelUp(uint32_t gained);       // adds experience, which may raise the level
  uint64_t getAllExp() const;          // of all levels
  int32_t GetHeroZhanLi() const;       // combat power
  void InitBaseBattleValue();          // computes the properties with training and spirit
  void Evolve(uint8_t newEvolutions);  // up to this number of evolutions
  uint8_t GetSpiritLimit() const;      // highest spirit level for now

  // Adds the bonuses of the player's realm stars (CPlayer::starLevels) to the properties, or subtracts them. Only
  // heroes of the lineup have these bonuses, so nothing changes if `lineupSlot` is not one of its slots.
  void SetHeroBattlePropValue(int16_t lineupSlot, bool add);

  // Values of the training that raises kTrainedAttributes: by index there, or by property. An unknown property counts
  // as the first one.
  uint16_t GetHeroMatureValueByIndex(size_t index) const;
  void SetHeroMatureValueByIndex(uint16_t value, size_t index);
  uint16_t GetHeroMatureValueByProp(uint16_t property) const;
  void SetHeroMatureValueByProp(uint16_t value, uint16_t property);

  // Bonuses that the primordial spirit gives to strength, agility, intelligence and stamina.
  using SpiritBonus = std::array<uint16_t, 4>;
  SpiritBonus ReGetAttributesByAptitudeType() const;
  void AddSpiritBonus(bool add);  // to the properties; false subtracts it

  // Feeds the spirit. Its bonuses in the properties are updated.
  void RaiseSpirit(uint32_t gainedExperience, uint8_t newLevel);

  // --- Equipment

  CEquip* GetEquip(uint8_t slot) const;  // null outside 1 to 10

  // Puts a piece on this hero. Its former wearer loses it, and this hero takes off his piece of the same kind.
  void PutOn(CEquip& piece);
  void TakeOff(CEquip& piece);              // does nothing if another hero wears it
  void SetEquip(CEquip& piece, bool wear);  // PutOn or TakeOff
  void DelEquip(uint8_t slot);              // takes off the piece there
  void UnAllEquip();                        // takes off all pieces

  int GetEquipSuitNum(int32_t suitId) const;  // number of worn pieces of an equipment set

  // Adds the bonuses of a piece's gems to the properties, or subtracts them.
  void ApplyEquipNestedMod(const CEquip& piece, bool add);

  // Adds this hero's affinity bonus for a piece to the properties, or subtracts it. Returns false if he doesn't wear
  // the piece or has no bonus for it.
  bool HeroEquipGattai(const CEquip& piece, bool add);

  // --- Skills
  //
  // A hero has two sets of five slots: one for battles against the game, one for duels (PVP). A skill belongs to one
  // hero, and can be in a slot of each set. Slot 0 has the *innate* skill, which comes and goes with the hero.

  CSkill* GetSkill(size_t slot) const { return slot < kHeroSkills ? skills_[slot] : nullptr; }
  CSkill* GetPVPSkill(size_t slot) const { return slot < kHeroSkills ? pvpSkills_[slot] : nullptr; }
  uint16_t getSkillId(size_t slot) const override;
  uint16_t getPVPSkillId(size_t slot) const;

  // Both functions put a skill into a slot. Null empties the slot.
  void SetNewSkillInfo(size_t slot, CSkill* skill) { PutSkill(skills_, slot, skill); }
  void SetNewPVPSkillInfo(size_t slot, CSkill* skill) { PutSkill(pvpSkills_, slot, skill); }

  void RemoveSkill(CSkill& skill);  // from both sets
  void DestoryBaseSkill();          // destroys the innate skill

  // Gives the equipment and all skills but the innate one to another hero.
  void SetEquipAndSkillToOthers(CHero& other);

  // --- Skills for the guild's trade: kind 1 escorts, 2 gathers herbs. Other kinds are logged, and have 0.

  uint8_t GetHeroBusinessSkillQuality(uint8_t kind) const;
  uint8_t GetHeroBusinessSkillLevel(uint8_t kind) const;
  void SetHeroBusinessSkill(uint8_t kind, uint8_t quality, uint8_t level);

  // --- Requests. They return false if nothing could be sent.

  static bool Send_NGS_Hero_Evolution(const GameNet::HeroEvolutionData& evolution);

  // Requests aptitude training: kind 1 trains once, kind 2 ten times. The statistics call the kinds 1 to 4 normal,
  // advanced, platinum and supreme training. `about` is the request context.
  bool Send_NGS_Hero_Mature(uint8_t kind, std::any about = {}) const;

  // --- Configuration

  const SHeroBaseData* GetBase() const { return base_; }
  uint16_t GetID() const override;
  uint16_t GetRace() const override;
  int32_t GetQuality() const override;
  float GetBasePropValue(size_t property) const override;
  float GetModifyPropValue(size_t property) const override;
  const char* GetItemName() const;  // the player's name for the lead hero
  const char* GetItemDescription() const;
  uint16_t GetIconId() const;
  int32_t GetSellPrice() const;
  uint16_t GetOpenLevel() const;     // required of the player
  uint16_t GetLevelUpLimit() const;  // highest level of the hero
  int32_t GetEvoUpLimit() const;     // highest number of evolutions
  int32_t GetAptitude() const;       // spirit limit without evolutions
  int32_t GetGenGUValue() const;     // potential gained each level
  int32_t GetAttackType() const;     // 1 outer, 2 inner force

  // --- Nobody calls these yet

  int32_t GetDistanceAttackType() const;  // 0: attacks without a leap
  int32_t GetAttackOffsetX() const;       // distance to the target after the leap
  int32_t GetAttackOffsetY() const;
  float GetHeroHigh() const;              // height of the figure
  bool Send_NGS_Hero_MaureEnure() const;  // confirms an attribute training
  void UpEquipSkill();                    // removes the skills that GetSkill() returns for slots 1 to 4
  int32_t getZhanLiAdd() const { return 0; }
  int32_t GetSacrificeFlag() const { return 0; }  // the configuration has none
  void SetCheckBoxFlag(bool flag) { saleFlag = flag; }
  void InitHeroBattleValueByAptitudeByLevel() { AddSpiritBonus(true); }

 private:
  struct TradeSkill {
    uint8_t quality = 0;
    uint8_t level = 0;
  };

  using Skills = std::array<CSkill*, kHeroSkills>;
  void PutSkill(Skills& skills, size_t slot, CSkill* skill);
  void UpdateOwnerAndPosition(CSkill& skill);

  void ReadValues(const GameNet::SSCHero& record);
  void ComputePotential();
  void AddToProperty(int32_t property, double value, bool add);
  static size_t GetHeroMatureIndexByProp(uint16_t property);
  const SBaseProperty* FindTemplateProperty(size_t property, const char* caller, const char* assertion) const;

  const SHeroBaseData* base_ = nullptr;
  std::array<CEquip*, kEquipSlots> equips_{};  // index 0 for slot 1
  Skills skills_{};
  Skills pvpSkills_{};
  std::array<uint16_t, 4> trainedValues_{};  // by index in kTrainedAttributes
  std::array<TradeSkill, 2> tradeSkills_;    // index 0 for kind 1
};

// A monster of a mission.
class CMonster : public CHeroBase {
 public:
  // Returns null if the configuration lacks the monster.
  static std::unique_ptr<CMonster> CreateMonster(uint16_t id);

  uint8_t kind = 0;  // from the mission's row; nothing reads it

  const SMonsterBaseData* GetBase() const { return base_; }
  uint16_t GetID() const override;

  void MallocMonsterSkill();  // creates the skills of the configuration
  void FreeMonsterSkill() { skills_ = {}; }
  uint16_t getSkillId(size_t slot) const override;

 private:
  const SMonsterBaseData* base_ = nullptr;
  std::array<std::unique_ptr<CSkill>, kHeroSkills> skills_;
};

// Nobody calls this yet.
inline std::unique_ptr<CMonster> new_monster(uint16_t id) { return CMonster::CreateMonster(id); }

}  // namespace Halvorn::Data
