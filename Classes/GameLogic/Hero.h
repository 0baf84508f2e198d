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
  std::map<uint64_t, uint16_t> consumed;  // item counts, by pile uid
  uint64_t heroUid = 0;                   // uid of the hero
  uint8_t step = 0;                       // index of the evolution, from 0
};

}  // namespace Halvorn::GameNet

namespace Halvorn::Data {

class CPlayer;

constexpr size_t kHeroSkills = 5;          // skill slots of a hero
constexpr size_t kHeroProperties = 48;     // battle properties, see EHeroProperty
constexpr size_t kGrowingProperties = 23;  // properties 0 to 22 grow with levels

// Numbers of the battle properties. Tables, messages and equipment use the same numbers. A property has a name here
// only if some code treats it differently from the others.
//
// Attacks use *outer force* (muscles) or *inner force* (qi). Defence protects a hero from the first one, resistance
// from the second one.
enum EHeroProperty : uint8_t {
  PROPERTY_STRENGTH = 0,
  PROPERTY_AGILITY = 1,
  PROPERTY_INTELLIGENCE = 2,
  PROPERTY_STAMINA = 3,

  // Players see the same names for these properties as for 15, 9 and 10. They count for the combat power, but have no
  // effect in battles.
  PROPERTY_NOMINAL_HITTING = 4,
  PROPERTY_NOMINAL_LOW_ATTACK = 5,
  PROPERTY_NOMINAL_HIGH_ATTACK = 6,

  PROPERTY_LIFE = 7,
  PROPERTY_ENERGY = 8,
  PROPERTY_LOW_ATTACK = 9,    // lowest damage of an attack
  PROPERTY_HIGH_ATTACK = 10,  // highest damage of an attack
  PROPERTY_DEFENCE = 11,
  PROPERTY_BLOCK = 12,
  PROPERTY_RESISTANCE = 13,
  PROPERTY_CRITICAL = 14,
  PROPERTY_HITTING = 15,
  PROPERTY_DODGING = 16,
  PROPERTY_TOUGHNESS = 17,

  // The properties below are fractions: 0.1 stands for 10 percent.

  PROPERTY_MORE_DAMAGE = 18,

  // Parts of the damage that defence, blocking and resistance prevent.
  PROPERTY_DEFENCE_SHARE = 30,
  PROPERTY_BLOCK_SHARE = 31,
  PROPERTY_RESISTANCE_SHARE = 32,

  PROPERTY_CRITICAL_CHANCE = 34,  // chance of a critical hit
  PROPERTY_CRITICAL_DAMAGE = 38,  // additional damage of critical hits
  PROPERTY_MORE_EXPERIENCE = 46,
  PROPERTY_MORE_SILVER = 47,
};

// Base class of heroes and monsters. It has a level, battle properties and states.
class CHeroBase : public CGameObject {
 public:
  static constexpr EType kType = EType::Hero;

  virtual uint16_t GetID() const { return 0; }
  virtual uint16_t GetRace() const { return 0; }  // character class
  virtual int32_t GetQuality() const { return 0; }

  // These functions return a property at level 1, and its growth with each further level.
  virtual float GetBasePropValue(size_t /*property*/) const { return 0; }
  virtual float GetModifyPropValue(size_t /*property*/) const { return 0; }

  // Returns the id of the skill in a slot, or 0 if the slot is empty.
  virtual uint16_t getSkillId(size_t /*slot*/) const { return 0; }

  uint16_t GetLevel() const { return level_; }
  void SetLevel(uint16_t level) { level_ = level; }

  std::array<float, kHeroProperties> properties{};  // indexed by EHeroProperty

  // Computes the properties from the configuration and the level.
  void InitBattle();

  // Replaces the properties with those from the server. The server sends the life of an unhurt hero, so this is also
  // the new maximum life.
  void SetProperties(const std::array<float, kHeroProperties>& serverProperties);

  // Returns a property as a whole number. `fraction` receives the property divided by 200 * level, or 0 at level 0.
  // Screens compute the chance of a critical hit from this fraction, for example.
  int32_t GetBattlePropValuePercent(size_t property, float& fraction) const;

  int32_t GetLife() const;
  int32_t GetMaxHeroLife();
  void Revive();  // sets the life to its maximum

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
  // A hero has one equipment slot for each kind of equipment. Slots and kinds have the same numbers, from 1.
  static constexpr uint8_t kEquipSlots = 10;

  CHero() = default;
  ~CHero() override;

  // --- Creation. All functions return null if the configuration lacks the hero.

  static std::unique_ptr<CHero> CreateHero(uint16_t id, uint64_t uid);

  // Creates a hero from a server's record. Pieces and skills in the record that the player doesn't own are left out.
  static std::unique_ptr<CHero> ConstructHero(const GameNet::SSCHero& record);

  // Creates the hero that another one becomes by a breakthrough, without equipment and skills.
  static std::unique_ptr<CHero> ConstructBreakThroughHero(const GameNet::SSCHero& record);

  // Creates a new hero: a reward or a recruit.
  static std::unique_ptr<CHero> CreateDropHero(uint16_t id, uint64_t uid, uint16_t level = 1);

  // Replaces the hero's values, equipment and skills with those of a newer record.
  void Update(const GameNet::SSCHero& record);

  // Returns a record with the hero's values but another id and uid, without equipment and skills.
  GameNet::SSCHero Get_SSCHero_Info(uint16_t id, uint64_t uid) const;

  // --- Values

  CPlayer* owner = nullptr;  // null until the player owns the hero
  bool saleFlag = false;     // selected for sale

  uint32_t experience = 0;  // experience within the level

  // An *evolution* makes the hero stronger, for materials. A *breakthrough* turns him into a hero of the next quality.
  uint16_t evolutions = 0;
  uint16_t breakthroughs = 0;

  // Number from the server that identifies the hero as the source of a state.
  int32_t heroCode = 0;

  // The *primordial spirit* is a second level of the hero, which rises when the player feeds it. `evolvedSpiritLimit`
  // is the highest spirit level that the last evolution allows, or 0 before the first evolution. GetSpiritLimit()
  // returns the limit that applies.
  uint8_t spiritLevel = 0;
  int32_t spiritExperience = 0;  // experience within the spirit level
  uint8_t evolvedSpiritLimit = 0;

  // Points from levels and evolutions. Aptitude training spends them.
  uint16_t potential = 0;

  // Results of attribute training: points that it has added to strength, agility, intelligence and stamina. The
  // properties from the server include them.
  std::array<int32_t, 4> attributes{};

  // Results of special training: its values for critical hits, attack, hitting, life and blocking. The properties from
  // the server include them, too.
  std::array<uint8_t, 5> specialTraining{};

  // Returns whether this is the lead hero, before or after any of his breakthroughs.
  bool isLead() const;

  // Returns whether the player's level and VIP level are high enough for the hero, or will be after `levelsLater`
  // further levels of the player.
  bool isUnlocked(int levelsLater = 0) const;

  // --- Experience and strength

  // Adds experience, and raises the level as far as the experience allows.
  void LevelUp(uint32_t gained);

  // Computes the properties from the level, the training values and the primordial spirit.
  void InitBaseBattleValue();

  uint64_t getAllExp() const;      // total experience of all levels
  int32_t GetHeroZhanLi() const;   // combat power
  uint8_t GetSpiritLimit() const;  // highest spirit level

  // Raises the number of evolutions, and adds the potential and the spirit levels that they give.
  void Evolve(uint8_t newEvolutions);

  // Arguments for the functions below that change the properties by a bonus.
  static constexpr bool kAdd = true;
  static constexpr bool kSubtract = false;

  // Adds or subtracts the bonuses of the *realm stars*, which the player buys for the slots of the lineup. Does nothing
  // if `lineupSlot` is no slot of the lineup, because only heroes of the lineup have these bonuses.
  void SetHeroBattlePropValue(int16_t lineupSlot, bool add);

  // Bonuses of the primordial spirit for strength, agility, intelligence and stamina, which are the properties 0 to 3.
  using SpiritBonus = std::array<uint16_t, 4>;
  SpiritBonus ReGetAttributesByAptitudeType() const;  // returns the spirit's bonuses
  void ApplySpiritBonus(bool add);                    // adds or subtracts the spirit's bonuses

  // Adds experience to the spirit, sets its new level, and updates its bonuses in the properties.
  void RaiseSpirit(uint32_t gainedExperience, uint8_t newLevel);

  // --- Training values
  //
  // A hero's record has a *training value* for each property in kTrainedProperties, and this value is added to the
  // property. A server can include all training in the properties that it sends, and leave the training values 0.

  static constexpr std::array<uint16_t, 4> kTrainedProperties = {PROPERTY_NOMINAL_HITTING, PROPERTY_LIFE,
                                                                 PROPERTY_HIGH_ATTACK, PROPERTY_RESISTANCE};

  // These functions find a training value by its index in kTrainedProperties.
  uint16_t GetHeroMatureValueByIndex(size_t index) const;
  void SetHeroMatureValueByIndex(uint16_t value, size_t index);

  // These functions find a training value by its property. If the property has none, they log an error and use the
  // training value at index 0.
  uint16_t GetHeroMatureValueByProp(uint16_t property) const;
  void SetHeroMatureValueByProp(uint16_t value, uint16_t property);

  // --- Equipment

  CEquip* GetEquip(uint8_t slot) const;  // null outside 1 to 10

  // Puts a piece on this hero. Its former wearer loses it, and this hero takes off his piece of the same kind.
  void PutOn(CEquip& piece);
  void TakeOff(CEquip& piece);              // does nothing if another hero wears it
  void SetEquip(CEquip& piece, bool wear);  // PutOn or TakeOff
  void DelEquip(uint8_t slot);              // takes off the slot's piece
  void UnAllEquip();                        // takes off all pieces

  int GetEquipSuitNum(int32_t suitId) const;  // worn pieces of an equipment set

  // Adds or subtracts the bonuses of a piece's gems.
  void ApplyEquipNestedMod(const CEquip& piece, bool add);

  // Adds or subtracts the hero's *affinity* for a piece, a bonus for wearing just this piece. Returns false if the hero
  // doesn't wear the piece or has no affinity for it.
  bool HeroEquipGattai(const CEquip& piece, bool add);

  // --- Skills
  //
  // A hero has two sets of five skill slots: one for battles against monsters, one for duels (PVP). A skill belongs to
  // one hero, and can be in a slot of each set. Slot 0 has the *innate* skill, which comes and goes with the hero.

  CSkill* GetSkill(size_t slot) const { return slot < kHeroSkills ? skills_[slot] : nullptr; }
  CSkill* GetPVPSkill(size_t slot) const { return slot < kHeroSkills ? pvpSkills_[slot] : nullptr; }
  uint16_t getSkillId(size_t slot) const override;
  uint16_t getPVPSkillId(size_t slot) const;

  // Both functions put a skill into a slot. Null empties the slot.
  void SetNewSkillInfo(size_t slot, CSkill* skill) { PutSkill(skills_, slot, skill); }
  void SetNewPVPSkillInfo(size_t slot, CSkill* skill) { PutSkill(pvpSkills_, slot, skill); }

  void RemoveSkill(CSkill& skill);  // removes the skill from both sets
  void DestoryBaseSkill();          // destroys the innate skill

  // Gives the equipment and all skills but the innate one to another hero.
  void SetEquipAndSkillToOthers(CHero& other);

  // --- Skills for the guild's trade
  //
  // Kind 1 is for escorts, kind 2 for herb trips. For other kinds, the functions log an error, and return 0 or do
  // nothing.

  uint8_t GetHeroBusinessSkillQuality(uint8_t kind) const;
  uint8_t GetHeroBusinessSkillLevel(uint8_t kind) const;
  void SetHeroBusinessSkill(uint8_t kind, uint8_t quality, uint8_t level);

  // --- Requests. They return false if nothing could be sent.

  static bool Send_NGS_Hero_Evolution(const GameNet::HeroEvolutionData& evolution);

  // Requests aptitude training: once for kind 1, ten times for kind 2.
  bool Send_NGS_Hero_Mature(uint8_t kind, std::any requestContext = {}) const;

  // --- Configuration

  const SHeroBaseData* GetBase() const { return base_; }
  uint16_t GetID() const override;
  uint16_t GetRace() const override;
  int32_t GetQuality() const override;
  float GetBasePropValue(size_t property) const override;
  float GetModifyPropValue(size_t property) const override;
  const char* GetItemName() const;  // lead hero: the player's name
  const char* GetItemDescription() const;
  uint16_t GetIconId() const;
  int32_t GetSellPrice() const;
  uint16_t GetOpenLevel() const;     // player level that unlocks the hero
  uint16_t GetLevelUpLimit() const;  // highest level of the hero
  int32_t GetEvoUpLimit() const;     // highest number of evolutions
  int32_t GetAptitude() const;       // spirit limit without evolutions
  int32_t GetGenGUValue() const;     // potential gained each level
  int32_t GetAttackType() const;     // 1 outer, 2 inner force

  // --- Nobody calls these yet

  int32_t GetDistanceAttackType() const;  // 0 attacks without leaping
  int32_t GetAttackOffsetX() const;       // distance to the target after the leap
  int32_t GetAttackOffsetY() const;
  float GetHeroHigh() const;              // height of the figure
  bool Send_NGS_Hero_MaureEnure() const;  // confirms an attribute training
  void UpEquipSkill();                    // removes skills 1 to 4
  int32_t getZhanLiAdd() const { return 0; }
  int32_t GetSacrificeFlag() const { return 0; }  // the configuration has none
  void SetCheckBoxFlag(bool flag) { saleFlag = flag; }
  void InitHeroBattleValueByAptitudeByLevel() { ApplySpiritBonus(kAdd); }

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
  void ChangeProperty(int32_t property, double bonus, bool add);
  static size_t GetHeroMatureIndexByProp(uint16_t property);
  const SBaseProperty* FindPropertyRow(size_t property) const;

  const SHeroBaseData* base_ = nullptr;
  std::array<CEquip*, kEquipSlots> equips_{};  // indexed by slot - 1
  Skills skills_{};
  Skills pvpSkills_{};
  std::array<uint16_t, 4> trainingValues_{};  // indexed like kTrainedProperties
  std::array<TradeSkill, 2> tradeSkills_;     // indexed by kind - 1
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
