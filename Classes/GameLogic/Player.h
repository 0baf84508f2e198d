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

// The signed-in player: his values (PlayerNumbers) and the objects that he owns. There is one object of this class,
// `g_player`. Use it only on the main thread.
class CPlayer : public PlayerNumbers {
 public:
  using Objects = std::map<uint64_t, std::unique_ptr<CGameObject>>;  // key: unique id
  using ShopGoods = std::vector<GameNet::_SJMBItemParam>;

  CPlayer() = default;
  CPlayer(const CPlayer&) = delete;
  CPlayer& operator=(const CPlayer&) = delete;

  // --- Login and logout

  // Copies the record that the server sends with each login.
  void InitializeActorData(const GameNet::_SSCPlayerData& record);

  // Reads the message in which the server lists the player's objects. Adds new objects, and updates those that the
  // player already owns. Then fills the lineup anew.
  void ReadBag(Net::Reader& in);

  // Deletes all objects and resets all values, those of the guild too. In spite of its name, it loads nothing.
  void ReloadAllData();

  // --- Objects that the player owns: items, equipment, skills and heroes
  //
  // Each object has a unique id (`uid`), and the id of its row in the configuration tables (`id`), which several
  // objects can have.

  // Adds the object to the player's objects and to the bag, and returns it. Returns null if the object can't be added:
  // if it is null, if the player already owns an object of this kind with the same unique id, or if the bag is full.
  // The object is then deleted.
  template <class T>
  T* Put(std::unique_ptr<T> object) {
    T* added = object.get();
    return Add(std::move(object)) ? added : nullptr;
  }

  // These functions return the object with this unique id, or null.
  CGameObject* Get(uint64_t uid, EType kind) const;
  CItem* GetItem(uint64_t uid) const { return static_cast<CItem*>(Get(uid, EType::Item)); }
  CEquip* GetEquip(uint64_t uid) const { return static_cast<CEquip*>(Get(uid, EType::Equip)); }
  CSkill* GetSkill(uint64_t uid) const { return static_cast<CSkill*>(Get(uid, EType::Skill)); }
  CHero* GetHero(uint64_t uid) const { return static_cast<CHero*>(Get(uid, EType::Hero)); }

  // Returns all objects of this kind.
  const Objects& GetObjects(EType kind) const;

  // Returns the pile of this item, or null. If there are several, returns the one with the lowest unique id.
  CItem* GetItemById(uint16_t id) const;

  // Returns the number of items in the pile that GetItemById finds, or 0 without a pile.
  uint32_t CountOf(int32_t itemId) const;

  // Returns the first hero in the bag with this id, or null.
  CHero* GetHeroById(uint16_t id) const;

  // Adds a hero and creates his innate skill, which he has from the start. `skillUid` is the unique id of this skill,
  // or 0 if he has none. Returns null if the hero can't be added (see Put).
  CHero* PutHero(std::unique_ptr<CHero> hero, uint64_t skillUid);

  // Replaces a hero by the hero of the next quality, and returns the new one. The new hero takes over the slots in the
  // bag and in the lineup, the equipment and the skills. `nextUid` and `skillUid` are the unique ids of the new hero
  // and of his innate skill. Returns null, and changes nothing, if there is no next hero.
  CHero* BreakThrough(CHero& old, uint64_t nextUid, uint64_t skillUid);

  // Removes items from a pile, and deletes the pile if none remain. Deletes an object of any other kind, whatever
  // `count` is. Returns false, and changes nothing, if the player lacks the object or has fewer than `count` items.
  bool DestoryAssignItem(uint64_t uid, EType kind, uint32_t count = 1);

  // Returns how many items a pile must have in the bag, if it has `serverCount` items on the server. The server adds
  // the drops of a battle when the battle begins, but the client adds them when it ends (see pendingDropCounts).
  uint32_t CountWithoutPendingDrops(uint64_t pileUid, uint32_t serverCount) const;

  // Adapts a pile to the server, where it has `serverCount` items. Pending drops don't count: see
  // CountWithoutPendingDrops. Deletes the pile if no item remains in the bag. Returns the number of removed items.
  uint32_t SetPile(uint64_t uid, uint32_t serverCount);

  // Adds items to the pile with this unique id, and creates the pile if the player lacks it. Returns the pile, or null
  // if the configuration tables lack the item.
  CItem* AddToPile(uint64_t uid, uint16_t id, uint32_t count);

  // Adds a reward or a purchase: an object whose `kind` is a ThingKind from Item to Hero. Unlike AddToPile, it adds
  // items to the pile with the same `id`, even if that pile has another unique id. `stats` and `openGemSlots` are those
  // of a piece of equipment. Returns false if the object can't be added.
  bool UpdatePlayerItemInfo(uint64_t uid, uint16_t id, uint8_t kind, uint32_t count,
                            const CEquip::Stats* stats = nullptr, uint32_t openGemSlots = 0);

  CBag& GetBag() { return bag_; }
  const CBag& GetBag() const { return bag_; }

  // Returns the skill books of this quality.
  std::vector<CItem*> GetSkillItemInBagByQuality(int32_t quality) const;

  // --- The lineup: the heroes that fight for the player ("display list" and "battle list" in names)
  //
  // The lead hero has the first slot, and the partners have the next ones.

  static constexpr size_t kLeadHeroSlot = 0;

  // Empties all slots.
  void resetHeroDisplayList() { lineup_ = {}; }

  // Puts the hero into the slot `hero.position` of the lineup. Does nothing if the lineup has no such slot.
  void initializeHeroDisplayList(const CHero& hero);

  // Returns the lead hero. Returns null until the server has sent him.
  CHero* FindLeadHero() const { return GetHeroFromDisplayList(kLeadHeroSlot); }

  // Both functions return the hero in a slot, or null.
  CHero* GetHeroFromDisplayList(size_t slot) const;
  CHero* GetHeroFromBattleList(size_t slot) const { return GetHeroFromDisplayList(slot); }

  // Returns the unique id of the hero in this slot, or 0.
  uint64_t GetHeroIDFromDisplayList(size_t slot) const;

  // Returns the number of heroes in the open slots.
  int GetNowDisplayHeroNum() const;

  // Returns whether each open slot has a hero.
  bool IsLineupFull() const;

  // Returns the combat power of the lead hero, which decides which features are open. *Combat power* is the number by
  // which players compare heroes and lineups ("battle value" in names).
  int32_t LeadHeroCombatPower() const;

  // Computes and returns the combat power of the whole lineup. GetBattleValue returns this result later.
  int32_t UpdateBattleValue();

  // Returns the player's team for a battle that the client computes without the server.
  CBattleHeros& GetBattleSide() { return battleSide_; }

  // --- Level

  // Sets the level and the values that depend on it (openBattlePositions, openRealms). Reports the level to the
  // analytics service.
  void SetLevel(uint16_t newLevel);

  // --- The story and the dungeons

  void PutAStory(std::unique_ptr<CStory> story) { story_.PutAStory(std::move(story)); }
  CStory* GetAStory(uint16_t chapterId) const { return story_.GetAStory(chapterId); }
  bool AddMission(std::unique_ptr<CMission> mission) { return story_.AddMission(std::move(mission)); }
  CMission* GetMission(uint16_t missionId) const { return story_.GetMission(missionId); }

  // Returns the highest open chapter.
  int8_t GetStoryProcess() const { return static_cast<int8_t>(highestOpenChapter); }

  // Called after each victory in the story. A battle in the chapter after the highest open one shows that the server
  // has opened that chapter. Then this function opens it in the client, too, and continues the beginner's guide if the
  // guide has waited for the chapter.
  void SetStoryProcess(const BattleInfo& battle);

  // Progress in the dungeons, which are chains of battles: those of the rush river (LDLH, indices 0 to 7) and those of
  // the valley (BHG, indices 0 to 6). For any other index, the getters return null and the setters do nothing.
  GameNet::SSCInstanceInfo* GetLDLHinfo(size_t index) { return index < ldlh_.size() ? &ldlh_[index] : nullptr; }
  GameNet::SSCInstanceInfo* GetBHGinfo(size_t index) { return index < bhg_.size() ? &bhg_[index] : nullptr; }
  void SetLDLHinfo(size_t index, const GameNet::SSCInstanceInfo& info);
  void SetBHGinfo(size_t index, const GameNet::SSCInstanceInfo& info);

  // --- Vitality: points for daily actions, which open chests
  //
  // `points` identifies a chest: it is the number of points at which the chest opens.

  // Stores that the player has opened the chest for this number of points.
  void SetVitalityGiftFlag(uint16_t points);

  // Returns whether the player has opened the chest for this number of points.
  bool IsGetVitalityReward(uint16_t points) const;

  // Stores how often the player has done an action today. Actions have numbers from 1 to 100.
  void SetDoneTimesByIndex(uint8_t action, uint8_t times);

  // --- Events of the server's first days ("KfHuodong" in names)

  // Returns the event with this id, or null. The events are 1 level race, 2 combat-power race, 3 double experience and
  // 4 double silver.
  ServerEvent* FindServerEvent(int32_t id);

  // In these functions, `row` is the event's id - 1, and `column` is the index of a goal. If the event or the goal
  // doesn't exist, setters do nothing, and getters return 0 or "none".
  void SetKfHuodongLeftNum(int32_t row, int32_t column, int32_t places);
  int32_t GetKfHuodongLeftNum(int32_t row, int32_t column);
  void SetKfHuodongRewardState(int32_t row, int32_t column, int32_t state);
  void SetKfHuodongFirstName(int32_t row, int32_t column, const std::string& name);
  std::string GetKfHuodongFirstName(int32_t row, int32_t column);

  // These functions append the value of a further goal to the event's list.
  void AddKfHuodongLeftNum(int32_t row, int32_t places);
  void AddKfHuodongFirstName(int32_t row, const std::string& name);

  // Fills `rewardStates` of both races from their `claimed` masks.
  void LoadKfHuodongRewardState();

  // These functions return the number of rewards that the player can claim now: in the level race (CJ), and in the
  // combat-power race (ZL).
  int GetKfHuodongRewardCJNum();
  int GetKfHuodongRewardZLNum();

  // --- Shops

  // The goods in the mall, in the arena's shop, in the VIP shop and in the guild's shop ("SJMB" in names).
  ShopGoods& GetSJMBParam() { return shop_; }
  ShopGoods& GetHonourSJMBParam() { return honourShop_; }
  ShopGoods& GetVIPSJMBParam() { return vipShop_; }
  ShopGoods& GetUnitedSJMBParam() { return guildShop_; }
  void SetSJMBParam(ShopGoods goods) { shop_ = std::move(goods); }
  void SetHonourSJMBParam(ShopGoods goods) { honourShop_ = std::move(goods); }
  void SetVIPSJMBParam(ShopGoods goods) { vipShop_ = std::move(goods); }

  // The guild's level decides how many slots its shop has. Missing goods leave slots empty, and surplus goods are
  // dropped.
  void SetUnitedSJMBParam(ShopGoods goods);

  // Stores the player's purchases of an item today, unless they are stored already.
  void InitShopBuyItemLimit(const GameNet::_t_shop_info_limit& limit);

  // Returns the player's purchases of an item today, which the caller can change, or null for an unknown shop.
  GameNet::_t_shop_info_limit* GetShopBuyItemLimitByTypeAndID(uint16_t id, uint8_t shop);

  // --- Time

  // Lowers the countdowns of the running sweep and of the events of the server's first days.
  void updataTaskTime(int seconds);

  // Sends a heartbeat every 15 seconds. If three of them have no reply, reports a lost connection instead. Called in
  // each frame with the seconds since the last frame.
  void SendHeartBeat(float seconds);

  // Resets the player and his opponent after the scripted battle, which new players see before they create their role.
  void ClearPlayBattleData();

  // --- Nobody calls these yet; they are kept for code that builds on the client

  // Adds the heroes of the scripted battle to the player's objects.
  void InitPlayBattleData();
  std::vector<uint64_t> getAllHeroUniqueId() const;
  CEquip* FindEquipByID(uint16_t id) const;
  CSkill* FindSkillByID(uint16_t id) const;
  CItem* FindItemByID(uint16_t id) const;
  void sortEquipsByOwner() { bag_.sortEquipByOwner(); }

  // Returns the unique id of the hero at this position of the lineup, or UINT64_MAX.
  uint64_t UidFromPos(uint16_t position) const;
  bool PosHasHero(uint16_t position) const;
  int32_t GetBattleValue() const { return battleValue_; }

  // Adds experience, and raises the level as far as the experience allows.
  void LevelUp(uint32_t gained);

  // Adds experience without changing the level.
  void AddExp(uint32_t gained) { experience += gained; }
  uint32_t GetExp() const { return experience; }

  // Returns the number of recharge gifts that the player can claim.
  int GetGiftReceiveTotalNum() const;
  int32_t GetKfHuodongRewardState(int32_t row, int32_t column);
  int GetKfHuodongRewardAllNum() { return GetKfHuodongRewardCJNum() + GetKfHuodongRewardZLNum(); }

  // Returns whether no unworn piece of this kind for this character class has a higher score.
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

  // Sets the goods in the season's shop.
  void SetCrossRealmSJMBParam(ShopGoods goods);

  // Changes the number of places in the season's shop. Does nothing if `count` is 0.
  void SetCrossRealmSJMNParamNum(size_t count);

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
  ServerEvent* FindEventInRow(int32_t row);
  static void ClearOpponentCombatPower();

  std::array<Objects, kObjectKinds> objects_;  // indexed by EType
  CBag bag_;

  std::array<uint64_t, kLineupSlots> lineup_{};  // heroes' unique ids; 0 for an empty slot
  CBattleHeros battleSide_;
  int32_t battleValue_ = 0;

  CMyStoryMgr story_;
  std::array<GameNet::SSCInstanceInfo, 8> ldlh_{};  // dungeons of the rush river
  std::array<GameNet::SSCInstanceInfo, 7> bhg_{};   // dungeons of the valley
  std::array<ServerEvent, 10> serverEvents_;        // indexed by event id - 1

  ShopGoods shop_;
  ShopGoods honourShop_;
  ShopGoods guildShop_;
  ShopGoods vipShop_;

  // Today's purchases, by shop and item id.
  std::array<std::map<uint16_t, GameNet::_t_shop_info_limit>, 6> bought_;
};

extern CPlayer g_player;

}  // namespace Halvorn::Data
