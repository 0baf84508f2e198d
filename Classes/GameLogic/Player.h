#pragma once

#include <array>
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
#include "Classes/GameLogic/Records.h"
#include "Classes/GameLogic/Story.h"
#include "Classes/NetWork/Reader.h"

namespace Halvorn::Data {

constexpr size_t kLineupSlots = 7;
constexpr int32_t kBattlePositions = 4;
constexpr uint16_t kHighestLevel = 100;

// Taken and allowed times of a gift, as one word holds them.
struct GiftCount {
  uint8_t taken = 0, allowed = 0;
};

// The numbers that the server keeps for the player. Screens read them, reply handlers write them; a new login starts
// with these.
struct PlayerNumbers {
  uint32_t roleId = 0;  // also the player's invitation code
  std::string name, signature;
  uint8_t race = 0, sex = 0;
  uint16_t level = 0;  // written by SetLevel
  uint32_t experience = 0;
  uint8_t vipLevel = 0;
  uint64_t titles = 0;  // bit n for title n + 1
  int32_t title = 0;

  // What can be spent.
  uint32_t silver = 0, ingots = 0;
  int32_t stamina = 0, energy = 0;  // for story and arena battles
  uint32_t honour = 0, forgePoints = 0, realmPoints = 0, heraldry = 0;
  int32_t smeltingPoints = 0;
  uint32_t skillPoints = 0;  // for the skill exchange
  uint32_t glint = 0, exchangeableGlint = 0;
  uint32_t staminaRecovery = 0;                 // seconds
  uint8_t staminaBought = 0, energyBought = 0;  // today, like all that is "bought"

  // The lineup.
  uint8_t openLineupSlots = 0;  // may be more than there are
  std::array<uint8_t, kLineupSlots> starLevels{};
  int32_t openRealms = 0, openBattlePositions = 0;  // counted by SetLevel

  // Story and dungeons.
  uint8_t serverIdleChapter = 0;  // the chapter whose battles go on by themselves
  uint8_t storyProcess = 0;       // the last chapter passed
  int32_t bossAttempts = 0;
  uint8_t bossAttemptsBought = 0, quickBattlesBought = 0;
  uint8_t battleFlags = 0;        // the player's battle settings
  int32_t lastPlaybackStart = 0;  // server seconds
  int32_t clockOffset = 0;        // server seconds minus those of the steady clock, which nobody sets
  uint32_t taskClear = 0;
  int32_t stageSilver = 0;                        // of the last dreamland or noble-house stage
  uint16_t dreamlandProgress = 0;                 // low byte stages won in this run, high byte runs ended
  uint32_t dreamlandSoulPoints = 0;               // soul points
  std::array<uint8_t, 4> dreamlandPowerLevels{};  // power levels
  uint8_t dreamlandRankAward = 0;                 // 1 once it is claimed
  uint16_t nobleProgress = 0;                     // the highest open stage
  uint64_t nobleStages = 0;                       // bit n: stage n + 1 can't be challenged now
  std::map<uint16_t, GameNet::NobleStageFirstWinner> nobleFirstWins;  // by stage

  // Sweeps under way: battles that are counted instead of fought.
  bool sweepRunning = false;
  struct {
    uint16_t missionId = 0;  // 0 for none
    uint16_t battles = 0;
    uint32_t secondsLeft = 0;
  } missionSweep;
  std::map<uint16_t, int> sweptToday;  // battles, by mission

  // Skills and cultivation.
  uint8_t explorationCave = 0;
  uint16_t silverExplorationsLeft = 0, ingotExplorationsLeft = 0;  // left
  uint16_t skillRefreshes = 0;
  std::vector<GameNet::_SoulMagicTypeInfo> trialChapters;  // heart-demon and rush-river chapters
  std::vector<GameNet::_SoulMethod> heartMethods;

  // Heroes and equipment.
  uint16_t freeAptitudeTrainingsLeft = 0, ingotAptitudeTrainingsLeft = 0;  // aptitude trainings left today
  uint16_t silverTrainingsToday = 0;                                       // mercenary trainings, at most 500
  uint16_t forgeRefreshes = 0;
  uint8_t mountLevel = 0;
  int8_t bagExpansions = 0;

  // Shops and draws.
  uint32_t moneyTreeShakes = 0;
  uint16_t shopRefreshes = 0, honourShopRefreshes = 0, vipShopRefreshes = 0;
  bool shopsStale = true;  // their goods are to be asked for again
  uint16_t silverDrawsLeft = 0, ingotDrawsMade = 0;

  // Recharges and VIP.
  int32_t rechargeTotal = 0;
  uint32_t rechargedOffers = 0;        // bit n for offer n + 1
  uint8_t firstRecharge = 0;           // bits 4 to 7 made, bits 0 to 3 gift claimed
  std::array<uint16_t, 2> vipCards{};  // low byte days left, high byte today's share taken
  uint8_t supremacyCard = 0;           // bit 0 active, bit 1 today's share taken
  uint8_t isDailyVipRewardClaimed = 0;
  uint32_t vipGifts = 0;  // bit n: that of VIP level n is bought
  std::array<GiftCount, 10> gifts;

  // Rewards.
  std::array<uint16_t, 2> dailyAwardsClaimed{};
  std::array<std::array<uint8_t, 8>, 2> dailyAwardCounts{};
  uint64_t loginRewards = 0;  // bit d for day d of the month, bit 63 for today
  uint16_t vitality = 0;
  std::array<uint8_t, 100> vitalityDone{};
  uint64_t vitalityGifts = 0;
  struct TaskMask {
    uint32_t claimed = 0, reached = 0;  // bit n for task n + 1
  };
  std::array<TaskMask, 9> mainTasks;  // by kind of task, from 1
  std::array<GameNet::_SRankTarget, 20> rankTargets{};
  uint16_t mainLineReached = 0, mainLineClaimed = 0;
  uint8_t newServerAward = 0;
  uint16_t serverOpenDays = 0;
  uint8_t growGift = 0;  // 1 can be claimed, 2 is claimed

  // Others.
  int32_t rank = 0;                  // in the arena
  uint8_t isWorldBossAutomatic = 0;  // fights it automatically
  uint8_t exerciseTimes = 0;         // in the guild's exercise room today
  uint8_t robberiesLeft = 0;
  std::array<GameNet::_SRedPackInfo, 10> redPackets{};  // on the hub

  std::map<uint32_t, GameNet::_SDBMail> mails;

  // Things that have just been received, for the screens that show them.
  using Drops = std::vector<GameNet::_t_SDropItemInfo>;
  Drops lastDrops;                                        // of the last drop message
  Drops rewardDrops;                                      // for the reward popup
  Drops droppedItems;                                     // the items among the last drops
  Drops battleDrops;                                      // wait for the battle that is starting
  std::map<uint64_t, uint32_t> pendingDropCounts;         // by pile: servers count it before the battle has ended
  Drops explorationDrops;                                 // all that exploring has found since the login
  std::vector<std::array<uint32_t, 5>> battleDropEquips;  // stats and open gem slots of the pieces in battleDrops
  std::vector<GameNet::_t_SMingmenDropItemInfo> sweepDrops;
};

// A race or offer of the server's first days.
struct ServerRace {
  uint32_t claimed = 0;  // bit c for the reward of column c
  int32_t timeLeft = 0;
  int32_t running = 0;  // 1 while it runs

  // By column.
  std::vector<int32_t> placesLeft;        // below 0 for no limit
  std::vector<std::string> firstPlayers;  // who reached it first
  std::vector<int32_t> rewardStates;
};

// The signed-in player: the one owner of items, equipment, skills and heroes. Main thread.
class CPlayer : public PlayerNumbers {
 public:
  using Objects = std::map<uint64_t, std::unique_ptr<CGameObject>>;  // by unique id
  using ShopGoods = std::vector<GameNet::_SJMBItemParam>;

  CPlayer() = default;
  CPlayer(const CPlayer&) = delete;
  CPlayer& operator=(const CPlayer&) = delete;

  // --- A login
  void InitializeActorData(const GameNet::_SSCPlayerData& record);
  // The objects of a bag message. Those that the player has already take over what it says.
  void ReadBag(Net::Reader& in);
  void ReloadAllData();  // forgets everything

  // --- What the player owns
  // Takes the object into maps and bag. Returns it, or none when there is one of that kind and id already; the new one
  // is gone then.
  template <class T>
  T* Put(std::unique_ptr<T> object) {
    T* added = object.get();
    return Add(std::move(object)) ? added : nullptr;
  }

  CGameObject* Get(uint64_t uid, EType kind) const;
  CItem* GetItem(uint64_t uid) const { return static_cast<CItem*>(Get(uid, EType::Item)); }
  CEquip* GetEquip(uint64_t uid) const { return static_cast<CEquip*>(Get(uid, EType::Equip)); }
  CSkill* GetSkill(uint64_t uid) const { return static_cast<CSkill*>(Get(uid, EType::Skill)); }
  CHero* GetHero(uint64_t uid) const { return static_cast<CHero*>(Get(uid, EType::Hero)); }
  const Objects& GetObjects(EType kind) const;  // in ascending order

  // The first with that id of the configuration.
  CItem* GetItemById(uint16_t id) const;
  uint32_t CountOf(int32_t item) const;  // how many there are in the bag
  CHero* GetHeroById(uint16_t id) const;
  // A new hero with the skill that he is born with; the server has given both their unique ids.
  CHero* PutHero(std::unique_ptr<CHero> hero, uint64_t skillUid);
  // The hero of the next quality takes this one's place in bag and lineup, with his equipment and skills. The old one
  // is gone. None when there is no such hero, and nothing changes.
  CHero* BreakThrough(CHero& hero, uint64_t nextUid, uint64_t skillUid);

  // Takes `count` off a pile of items, or removes an object of another kind. False when there is no such thing, or not
  // enough of it.
  bool DestoryAssignItem(uint64_t uid, EType kind, uint32_t count = 1);

  // How many of those that the server has counted lie in the bag: without what the end of a battle will bring.
  uint32_t InBag(uint64_t pile, uint32_t counted) const;
  // The server counts so many in a pile; an empty one leaves the bag. Tells by how much it has become smaller.
  uint32_t SetPile(uint64_t uid, uint32_t counted);

  // More for the pile with that unique id, or a new one. None when there is no such item.
  CItem* AddToPile(uint64_t uid, uint16_t id, uint32_t count);

  // Adds a reward or a purchase: kind 1 item, 2 equipment, 3 skill, 4 hero. An item joins the first pile of its id,
  // whatever that one's unique id.
  bool UpdatePlayerItemInfo(uint64_t uid, uint16_t id, uint8_t kind, uint32_t count,
                            const CEquip::Stats* stats = nullptr, uint32_t openGemSlots = 0);

  CBag& GetBag() { return bag_; }
  const CBag& GetBag() const { return bag_; }
  std::vector<CItem*> GetSkillItemInBagByQuality(int32_t quality) const;  // skill books
  std::vector<uint64_t> getAllHeroUniqueId() const;

  // --- The lineup; place 0 is the lead hero's
  void initializeHeroDisplayList(const CHero& hero);  // takes the place that the hero's position names
  void resetHeroDisplayList() { lineup_ = {}; }
  CHero* GetHeroFromDisplayList(size_t place) const;
  int32_t LeadHeroCombatPower() const;  // of the lead hero: what opens features
  CHero* GetHeroFromBattleList(size_t place) const { return GetHeroFromDisplayList(place); }
  uint64_t GetHeroIDFromDisplayList(size_t place) const;
  int GetNowDisplayHeroNum() const;              // how many stand in its open places
  bool IsLineupFull() const;                     // as far as it is open
  uint64_t UidFromPos(uint16_t position) const;  // all bits set when nobody stands there
  int32_t UpdateBattleValue();                   // the combat power of the lineup
  CBattleHeros& GetBattleSide() { return battleSide_; }

  // --- Level and experience
  void SetLevel(uint16_t level);

  // --- Story and dungeons
  void PutAStory(std::unique_ptr<CStory> story) { story_.PutAStory(std::move(story)); }
  CStory* GetAStory(uint16_t chapterId) const { return story_.GetAStory(chapterId); }
  bool AddMission(std::unique_ptr<CMission> mission) { return story_.AddMission(std::move(mission)); }
  CMission* GetMission(uint16_t missionId) const { return story_.GetMission(missionId); }
  void SetStoryProcess(const BattleInfo& battle);  // a chapter's boss has fallen
  int8_t GetStoryProcess() const { return static_cast<int8_t>(storyProcess); }

  // Dungeon records, by slot; none outside 0 to 7 and 0 to 6.
  GameNet::SSCInstanceInfo* GetLDLHinfo(size_t slot) { return slot < ldlh_.size() ? &ldlh_[slot] : nullptr; }
  GameNet::SSCInstanceInfo* GetBHGinfo(size_t slot) { return slot < bhg_.size() ? &bhg_[slot] : nullptr; }
  void SetLDLHinfo(size_t slot, const GameNet::SSCInstanceInfo& info);
  void SetBHGinfo(size_t slot, const GameNet::SSCInstanceInfo& info);

  // --- Rewards and events
  void SetVitalityGiftFlag(uint16_t points);
  bool IsGetVitalityReward(uint16_t points) const;
  void SetDoneTimesByIndex(uint8_t task, uint8_t times);  // tasks 1 to 100

  // Events of the server's first days: id 1 the level race, 2 the combat-power race. Their rows count from 0.
  ServerRace* GetServerRace(int32_t id);
  void SetKfHuodongLeftNum(int32_t row, int32_t column, int32_t places);
  int32_t GetKfHuodongLeftNum(int32_t row, int32_t column);
  void AddKfHuodongLeftNum(int32_t row, int32_t places);
  void SetKfHuodongRewardState(int32_t row, int32_t column, int32_t state);
  void SetKfHuodongFirstName(int32_t row, int32_t column, const std::string& name);
  std::string GetKfHuodongFirstName(int32_t row, int32_t column);  // "none" when there is none
  void AddKfHuodongFirstName(int32_t row, const std::string& name);
  void LoadKfHuodongRewardState();
  int GetKfHuodongRewardCJNum();  // rewards of the level race that can be claimed now
  int GetKfHuodongRewardZLNum();  // and of the combat-power race

  // --- Shops
  ShopGoods& GetSJMBParam() { return shop_; }
  ShopGoods& GetHonourSJMBParam() { return honourShop_; }
  ShopGoods& GetVIPSJMBParam() { return vipShop_; }
  ShopGoods& GetUnitedSJMBParam() { return guildShop_; }
  void SetSJMBParam(ShopGoods goods) { shop_ = std::move(goods); }
  void SetHonourSJMBParam(ShopGoods goods) { honourShop_ = std::move(goods); }
  void SetVIPSJMBParam(ShopGoods goods) { vipShop_ = std::move(goods); }
  void SetUnitedSJMBParam(ShopGoods goods);  // its places, empty ones too, go by the guild's level

  // How many the player has bought today. None for a shop that doesn't exist.
  void InitShopBuyItemLimit(const GameNet::_t_shop_info_limit& limit);
  GameNet::_t_shop_info_limit* GetShopBuyItemLimitByTypeAndID(uint16_t id, uint8_t shop);

  // --- Time
  void updataTaskTime(int seconds);  // that have passed: sweeps go on, and events of the server end
  void SendHeartBeat(float seconds);

  void ClearPlayBattleData();  // that of the scripted battle before the first login

  // --- Nobody calls these yet
  void InitPlayBattleData();  // readies the scripted battle
  CEquip* FindEquipByID(uint16_t id) const;
  CSkill* FindSkillByID(uint16_t id) const;
  CItem* FindItemByID(uint16_t id) const;
  void sortEquipsByOwner() { bag_.sortEquipByOwner(); }
  bool PosHasHero(uint16_t position) const;
  int32_t GetBattleValue() const { return battleValue_; }  // as UpdateBattleValue has found it last
  void LevelUp(uint32_t gained);
  void AddExp(uint32_t gained) { experience += gained; }
  uint32_t GetExp() const { return experience; }
  int GetGiftReceiveTotalNum() const;
  int32_t GetKfHuodongRewardState(int32_t row, int32_t column);
  int GetKfHuodongRewardAllNum() { return GetKfHuodongRewardCJNum() + GetKfHuodongRewardZLNum(); }
  // Whether no piece that is free and fits the race scores higher.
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
  void SetCrossRealmSJMBParam(ShopGoods goods);  // of the season's shop
  void SetCrossRealmSJMNParamNum(size_t count);  // 0 changes nothing

 private:
  bool Add(std::unique_ptr<CGameObject> object);
  // Signs the object off wherever it is known: bag, lineup, battle side, lists of drops. Heroes, pieces and skills sign
  // each other off as they go.
  void Unlink(CGameObject& object);
  void Remove(CGameObject& object);
  template <class T, class Record>
  void ReadObjects(Net::Reader& in, size_t count, std::unique_ptr<T> (*construct)(const Record&));
  template <class T>
  T* FindById(uint16_t id) const;
  std::span<const uint64_t> OpenLineup() const;
  ServerRace* EventOfRow(int32_t row);
  static void ForgetOpponentBattleValues();

  std::array<Objects, kObjectKinds> objects_;
  CBag bag_;
  std::array<uint64_t, kLineupSlots> lineup_{};
  CBattleHeros battleSide_;
  int32_t battleValue_ = 0;
  CMyStoryMgr story_;
  std::array<GameNet::SSCInstanceInfo, 8> ldlh_{};
  std::array<GameNet::SSCInstanceInfo, 7> bhg_{};
  std::array<ServerRace, 10> serverEvents_;
  ShopGoods shop_, honourShop_, guildShop_, vipShop_;
  std::array<std::map<uint16_t, GameNet::_t_shop_info_limit>, 6> bought_;  // by shop and item
};

extern CPlayer g_player;

}  // namespace Halvorn::Data
