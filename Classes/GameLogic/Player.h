#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Classes/GameLogic/Bag.h"
#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/GameLogic/BattleSide.h"
#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/PlayerNumbers.h"
#include "Classes/GameLogic/Records.h"
#include "Classes/GameLogic/Story.h"
#include "Classes/NetWork/Reader.h"

namespace Halvorn::Data {

// The signed-in player: his values (PlayerNumbers) and everything that he owns. There is one object, `g_player`. It is
// used on the main thread only.
class CPlayer : public PlayerNumbers {
 public:
  using Objects = std::map<uint64_t, std::unique_ptr<CGameObject>>;  // by unique id
  using ShopGoods = std::vector<GameNet::_SJMBItemParam>;

  CPlayer() = default;
  CPlayer(const CPlayer&) = delete;
  CPlayer& operator=(const CPlayer&) = delete;

  // --- Login and logout
  // Copies the record that the server sends with each login.
  void InitializeActorData(const GameNet::_SSCPlayerData& record);
  // Reads the objects of a bag message. Updates those that the player owns already, and adds the others.
  void ReadBag(Net::Reader& in);
  // Deletes all objects and resets all values. In spite of its name, it loads nothing.
  void ReloadAllData();

  // --- Objects that the player owns: items, equipment, skills and heroes
  // Adds the object to the player's objects and to the bag. Returns the object. Returns null, and deletes the object,
  // if the player owns one of this kind and unique id already.
  template <class T>
  T* Put(std::unique_ptr<T> object) {
    T* added = object.get();
    return Add(std::move(object)) ? added : nullptr;
  }

  // Return the object with this unique id, or null.
  CGameObject* Get(uint64_t uid, EType kind) const;
  CItem* GetItem(uint64_t uid) const { return static_cast<CItem*>(Get(uid, EType::Item)); }
  CEquip* GetEquip(uint64_t uid) const { return static_cast<CEquip*>(Get(uid, EType::Equip)); }
  CSkill* GetSkill(uint64_t uid) const { return static_cast<CSkill*>(Get(uid, EType::Skill)); }
  CHero* GetHero(uint64_t uid) const { return static_cast<CHero*>(Get(uid, EType::Hero)); }

  const Objects& GetObjects(EType kind) const;

  // Return the first object with this id of the configuration, or null.
  CItem* GetItemById(uint16_t id) const;
  CHero* GetHeroById(uint16_t id) const;
  uint32_t CountOf(int32_t itemId) const;  // size of the first pile with this id

  // Adds a new hero with his innate skill, whose unique id the server has sent. Returns null if the hero can't be
  // added.
  CHero* PutHero(std::unique_ptr<CHero> hero, uint64_t skillUid);
  // Replaces the hero by the hero of the next quality, who takes over his slot in bag and lineup, his equipment and his
  // skills. Deletes the old hero and returns the new one. Returns null, and changes nothing, if there is no next hero.
  CHero* BreakThrough(CHero& hero, uint64_t nextUid, uint64_t skillUid);

  // Removes `count` items from a pile, or an object of another kind as a whole. Deletes an empty pile. Returns false if
  // the player lacks the object, or has fewer items.
  bool DestoryAssignItem(uint64_t uid, EType kind, uint32_t count = 1);

  // Converts the server's size of a pile to the size in the bag. The server counts the drops of a battle from its
  // beginning, but they join the bag at its end (see pendingDropCounts).
  uint32_t InBag(uint64_t pileUid, uint32_t serverCount) const;
  // Sets a pile to the size that the server has sent, and deletes an empty pile. Returns by how many items the pile has
  // become smaller.
  uint32_t SetPile(uint64_t uid, uint32_t serverCount);
  // Adds items to the pile with this unique id, or makes a new pile. Returns null if the configuration lacks the item.
  CItem* AddToPile(uint64_t uid, uint16_t id, uint32_t count);

  // Adds a reward or a purchase. `kind` is a ThingKind of an object. Items join the first pile with the same id, even
  // if that pile has another unique id. Returns false if the object can't be added.
  bool UpdatePlayerItemInfo(uint64_t uid, uint16_t id, uint8_t kind, uint32_t count,
                            const CEquip::Stats* stats = nullptr, uint32_t openGemSlots = 0);

  CBag& GetBag() { return bag_; }
  const CBag& GetBag() const { return bag_; }
  std::vector<CItem*> GetSkillItemInBagByQuality(int32_t quality) const;  // skill books

  // --- The lineup ("display list" and "battle list" in names). Slot 0 is the lead hero's.
  // Empties all slots.
  void resetHeroDisplayList() { lineup_ = {}; }
  // Puts the hero into the slot of his `position`. Does nothing if he is outside the lineup.
  void initializeHeroDisplayList(const CHero& hero);

  // Return the hero in this slot, or null.
  CHero* GetHeroFromDisplayList(size_t slot) const;
  CHero* GetHeroFromBattleList(size_t slot) const { return GetHeroFromDisplayList(slot); }
  // Returns the unique id of the hero in this slot, or 0.
  uint64_t GetHeroIDFromDisplayList(size_t slot) const;

  // Returns the number of heroes in the open slots.
  int GetNowDisplayHeroNum() const;
  // Returns whether each open slot has a hero.
  bool IsLineupFull() const;

  int32_t LeadHeroCombatPower() const;
  // Computes the combat power of all heroes in the open slots together.
  int32_t UpdateBattleValue();

  // The player's heroes in a battle that the client itself computes.
  CBattleHeros& GetBattleSide() { return battleSide_; }

  // --- Level
  // Sets the level, and counts the realms and battle positions that it opens.
  void SetLevel(uint16_t level);

  // --- The story and the dungeons
  void PutAStory(std::unique_ptr<CStory> story) { story_.PutAStory(std::move(story)); }
  CStory* GetAStory(uint16_t chapterId) const { return story_.GetAStory(chapterId); }
  bool AddMission(std::unique_ptr<CMission> mission) { return story_.AddMission(std::move(mission)); }
  CMission* GetMission(uint16_t missionId) const { return story_.GetMission(missionId); }

  // Returns the highest open chapter.
  int8_t GetStoryProcess() const { return static_cast<int8_t>(storyProcess); }
  // Opens the chapter of a won battle if it follows the highest open chapter.
  void SetStoryProcess(const BattleInfo& battle);

  // Records of the dungeons of the rush river (LDLH, indices 0 to 7) and of the valley (BHG, 0 to 6). The getters
  // return null, and the setters do nothing, for another index.
  GameNet::SSCInstanceInfo* GetLDLHinfo(size_t index) { return index < ldlh_.size() ? &ldlh_[index] : nullptr; }
  GameNet::SSCInstanceInfo* GetBHGinfo(size_t index) { return index < bhg_.size() ? &bhg_[index] : nullptr; }
  void SetLDLHinfo(size_t index, const GameNet::SSCInstanceInfo& info);
  void SetBHGinfo(size_t index, const GameNet::SSCInstanceInfo& info);

  // --- Vitality
  // Marks the chest that costs so many points as opened.
  void SetVitalityGiftFlag(uint16_t points);
  // Returns whether this chest is opened.
  bool IsGetVitalityReward(uint16_t points) const;
  // Stores how often an action was done today. Actions are numbered from 1 to 100.
  void SetDoneTimesByIndex(uint8_t action, uint8_t times);

  // --- Events of the server's first days ("KfHuodong" in names)
  // Returns the event with this id, or null: 1 level race, 2 combat-power race, 3 double experience, 4 double silver.
  ServerRace* GetServerRace(int32_t id);

  // These functions count events from 0: `row` is the event's id - 1. `column` is the index of a goal. Setters ignore
  // events and goals that don't exist, and getters return 0 or "none".
  void SetKfHuodongLeftNum(int32_t row, int32_t column, int32_t places);
  int32_t GetKfHuodongLeftNum(int32_t row, int32_t column);
  void SetKfHuodongRewardState(int32_t row, int32_t column, int32_t state);
  void SetKfHuodongFirstName(int32_t row, int32_t column, const std::string& name);
  std::string GetKfHuodongFirstName(int32_t row, int32_t column);

  // Append the next goal's value.
  void AddKfHuodongLeftNum(int32_t row, int32_t places);
  void AddKfHuodongFirstName(int32_t row, const std::string& name);

  // Sets the reward states of both races from their `claimed` masks.
  void LoadKfHuodongRewardState();

  // Return the number of claimable rewards: in the level race (CJ), and in the combat-power race (ZL).
  int GetKfHuodongRewardCJNum();
  int GetKfHuodongRewardZLNum();

  // --- Goods in the shops: mall, arena, VIP shop and guild shop
  ShopGoods& GetSJMBParam() { return shop_; }
  ShopGoods& GetHonourSJMBParam() { return honourShop_; }
  ShopGoods& GetVIPSJMBParam() { return vipShop_; }
  ShopGoods& GetUnitedSJMBParam() { return guildShop_; }
  void SetSJMBParam(ShopGoods goods) { shop_ = std::move(goods); }
  void SetHonourSJMBParam(ShopGoods goods) { honourShop_ = std::move(goods); }
  void SetVIPSJMBParam(ShopGoods goods) { vipShop_ = std::move(goods); }
  // Also gives the guild's shop as many places as its level allows. Places without goods stay empty.
  void SetUnitedSJMBParam(ShopGoods goods);

  // Stores how many of an item the player has bought today. Keeps a number that is known already.
  void InitShopBuyItemLimit(const GameNet::_t_shop_info_limit& limit);
  // Returns this number, which the caller can change. Returns null if the shop doesn't exist.
  GameNet::_t_shop_info_limit* GetShopBuyItemLimitByTypeAndID(uint16_t id, uint8_t shop);

  // --- Time
  // Lowers the countdowns of the running sweep and of the server's events.
  void updataTaskTime(int seconds);
  // Sends a heartbeat every 15 seconds. Reports a lost connection after three unanswered ones. Called in each frame
  // with the seconds since the last frame.
  void SendHeartBeat(float seconds);

  // Removes the heroes and opponents of the scripted battle, which is shown before the first login.
  void ClearPlayBattleData();

  // --- Nobody calls these yet
  void InitPlayBattleData();  // adds the heroes of the scripted battle
  std::vector<uint64_t> getAllHeroUniqueId() const;
  CEquip* FindEquipByID(uint16_t id) const;
  CSkill* FindSkillByID(uint16_t id) const;
  CItem* FindItemByID(uint16_t id) const;
  void sortEquipsByOwner() { bag_.sortEquipByOwner(); }
  uint64_t UidFromPos(uint16_t position) const;  // a hero's unique id, or UINT64_MAX
  bool PosHasHero(uint16_t position) const;
  int32_t GetBattleValue() const { return battleValue_; }  // result of the last UpdateBattleValue
  void LevelUp(uint32_t gained);                           // adds experience
  void AddExp(uint32_t gained) { experience += gained; }
  uint32_t GetExp() const { return experience; }
  int GetGiftReceiveTotalNum() const;  // number of claimable recharge gifts
  int32_t GetKfHuodongRewardState(int32_t row, int32_t column);
  int GetKfHuodongRewardAllNum() { return GetKfHuodongRewardCJNum() + GetKfHuodongRewardZLNum(); }
  // Returns whether no unworn piece of this kind, for this character class, has a higher score.
  bool isMaxEquipScore(uint8_t equipKind, uint16_t heroRace, int32_t score) const;
  void Release() { ReloadAllData(); }
  void Init() { ReloadAllData(); }
  bool PutInBag(CGameObject& object) { return bag_.putObjToBag(object); }
  void DestoryItemInBag(CGameObject& object) { bag_.removeObjFromBag(object); }
  std::vector<int16_t> GetInBag(EType kind) const { return bag_.getObjInBag(kind); }
  std::vector<CSkill*> GetInBag() const { return bag_.getSkillInBag(); }
  std::vector<CItem*> GetItemInBag(uint32_t qualities) const { return bag_.getItemInBag(qualities); }
  std::vector<CHero*> GetHeroInBag(uint32_t qualities) const { return bag_.getHeroInBag(qualities); }
  std::vector<CHero*> GetHeroInBagByType(uint16_t id) const { return bag_.getHeroInBagByType(id); }
  void InitUnitedSJMBParam() { SetUnitedSJMBParam({}); }
  void SetCrossRealmSJMBParam(ShopGoods goods);  // goods of the season's shop
  void SetCrossRealmSJMNParamNum(size_t count);  // resizes the season's shop; 0 changes nothing

 private:
  bool Add(std::unique_ptr<CGameObject> object);
  bool AddItems(uint64_t uid, uint16_t id, uint32_t count);
  void Unlink(CGameObject& object);
  void Remove(CGameObject& object);
  template <class T, class Record>
  void ReadObjects(Net::Reader& in, size_t count, std::unique_ptr<T> (*construct)(const Record&));
  template <class T>
  T* FindById(uint16_t id) const;

  std::span<const uint64_t> OpenLineup() const;
  ServerRace* FindServerEvent(int32_t row);
  static void ForgetOpponentBattleValues();

  std::array<Objects, kObjectKinds> objects_;  // by EType
  CBag bag_;

  std::array<uint64_t, kLineupSlots> lineup_{};  // heroes' unique ids; 0 for an empty slot
  CBattleHeros battleSide_;
  int32_t battleValue_ = 0;

  CMyStoryMgr story_;
  std::array<GameNet::SSCInstanceInfo, 8> ldlh_{};
  std::array<GameNet::SSCInstanceInfo, 7> bhg_{};
  std::array<ServerRace, 10> serverEvents_;  // by id - 1

  ShopGoods shop_;
  ShopGoods honourShop_;
  ShopGoods guildShop_;
  ShopGoods vipShop_;
  std::array<std::map<uint16_t, GameNet::_t_shop_info_limit>, 6> bought_;  // by shop, then by item id
};

extern CPlayer g_player;

}  // namespace Halvorn::Data
