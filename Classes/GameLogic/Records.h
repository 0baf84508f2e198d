#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "Classes/NetWork/Reader.h"
#include "Classes/NetWork/Rewards.h"

// Records in the messages of the game servers, exactly as they are sent: packed and little-endian. Net::Reader copies
// them out of a message, and GameNet::Request copies them into one.
//
// - A text can fill its whole array, without a final zero. Read it with `textOf`.
// - The client ignores the fields named `unread`. A number in such a name is the field's offset in bytes.
// - `uid` is the unique id of one owned object or one red packet. The `id` of an object is that of its table row: two
//   equal swords have the same id, but different unique ids.
namespace Halvorn::GameNet {

template <size_t N>
std::string textOf(const char (&field)[N]) {
  return Net::textOf(field, N);
}

// --- Objects that the player owns

// A pile of items in the bag.
struct [[gnu::packed]] SSCItem {
  uint16_t id;
  uint8_t unread;
  uint64_t uid;
  uint32_t pile;  // number of items
};
static_assert(sizeof(SSCItem) == 15);

// A main property of a piece of equipment.
struct [[gnu::packed]] _SEquipProperty {
  uint8_t kind;  // a Data::EHeroProperty
  int32_t value;
};

// A piece of equipment, with its gems and its random and divine properties.
struct [[gnu::packed]] SSCEquip {
  uint16_t id;
  uint8_t unread;
  uint64_t uid;
  uint16_t unread11;
  uint16_t enhanceLevel;
  uint8_t openGemSlots;
  uint32_t unread16;
  uint16_t gems[6];  // item ids; 0 or 0xFFFF for an empty slot
  _SEquipProperty properties[2];
  int32_t stats[4];  // random properties, changed by reforging

  // Divine attributes: ids of the stages that they have reached, and of the stages that count now (0 for none). A stage
  // counts only while all equipment of the lead hero is enhanced enough.
  uint16_t divine[2];
  uint32_t divineExperience;
  uint16_t activeDivine[2];

  // The best enhancement: the property that it raises, and its grade.
  uint8_t bestEnhanceType;
  uint8_t bestEnhanceGrade;
  uint32_t unread72;
};
static_assert(sizeof(SSCEquip) == 76);

// A skill that the player owns.
struct [[gnu::packed]] SSCSkill {
  uint16_t id;
  uint8_t unread;
  uint64_t uid;
  int16_t position;  // the hero's skill slot, or -1
  uint16_t unread13;
  uint32_t experience;
};
static_assert(sizeof(SSCSkill) == 19);

// A training value: an amount that is added to one property. See CHero::kTrainedProperties.
struct [[gnu::packed]] _SHeroMatureValue {
  uint16_t property;
  uint16_t value;
};

// A hero that the player owns. Skills and equipment are unique ids, or 0 for an empty slot.
struct [[gnu::packed]] SSCHero {
  uint16_t id;
  uint8_t unread;
  uint64_t uid;
  uint16_t level;
  int16_t position;  // slot in the lineup, or -1
  int32_t heroCode;  // see CHero::heroCode
  uint16_t breakthroughs;
  uint16_t evolutions;
  int32_t experience;
  uint64_t skills[5];          // skills for battles against monsters
  uint64_t pvpSkills[5];       // skills for duels
  uint64_t equips[10];         // indexed by kind of equipment - 1
  uint8_t evolvedSpiritLimit;  // limit of `spiritLevel`
  uint8_t spiritLevel;         // level of the primordial spirit
  uint16_t potential;          // points for aptitude training
  int32_t spiritExperience;
  _SHeroMatureValue mature[4];
  uint8_t unread211[18];
  uint8_t specialTraining[5];  // values from special training
};
static_assert(sizeof(SSCHero) == 234);

// --- Drops

// An object that the player receives.
struct [[gnu::packed]] _t_SDropItemInfo {
  uint16_t id;
  uint32_t count;
  uint8_t kind;  // a Data::EType, or 5 for a heart method
  uint64_t uid;
};
static_assert(sizeof(_t_SDropItemInfo) == 15);

// An item or a heart method that the player receives from a sweep of noble houses, trials or reincarnation stages.
struct [[gnu::packed]] _t_SMingmenDropItemInfo {
  uint16_t id;
  uint32_t count;
  uint16_t unread;
};
static_assert(sizeof(_t_SMingmenDropItemInfo) == 8);

// A chest from a battle, and its content. The chest stays closed if the player lacks its key: then `kind` is 0, and
// `count` is the number of such chests.
struct [[gnu::packed]] _t_SOpenBoxInfo {
  uint16_t boxId;  // item id of the chest
  uint16_t kind;   // 1 item, 5 ingots, 6 silver, 11 experience
  uint16_t id;     // item id of the content
  uint32_t count;
};
static_assert(sizeof(_t_SOpenBoxInfo) == 10);

// --- The player at login

// Main-line tasks of one kind. Bit n of each mask stands for task n + 1.
struct [[gnu::packed]] MainTaskMasks {
  uint32_t claimed;
  uint32_t reached;
};

// A task of the main line that asks for a rank in the arena.
struct [[gnu::packed]] _SRankTarget {
  uint16_t rank;    // 0 until the player reaches it
  uint8_t claimed;  // 1 if the reward is claimed
};

// The player's values. Data::PlayerNumbers explains the fields that have the same names there.
struct [[gnu::packed]] _SSCPlayerData {
  uint8_t race;
  uint8_t sex;
  uint16_t level;
  uint32_t experience;
  int32_t stamina;
  int32_t energy;
  uint32_t unread16;
  uint32_t silver;
  uint32_t ingots;
  uint8_t vipLevel;
  uint8_t openLineupSlots;
  uint8_t starLevels[7];
  int64_t explorationCooldown;  // seconds
  uint8_t explorationCave;
  uint16_t silverExplorationsLeft;
  uint16_t ingotExplorationsLeft;
  uint32_t forgePoints;
  uint32_t realmPoints;
  uint32_t heraldry;
  uint32_t honour;
  int32_t smeltingPoints;
  int32_t bossAttempts;
  uint32_t unread74;
  uint32_t roleId;
  char name[24];
  uint16_t freeAptitudeTrainingsLeft;
  uint16_t ingotAptitudeTrainingsLeft;
  uint32_t moneyTreeShakes;
  int32_t silverDrawCooldown;  // seconds
  uint16_t silverDrawsLeft;
  uint16_t gifts[10];  // GiftCounts, `taken` in the low byte
  uint8_t sweepRunning;
  uint8_t serverIdleChapter;
  uint8_t highestOpenChapter;
  int32_t lastPlaybackStart;
  uint32_t serverClock;  // seconds since 1970
  uint32_t chapterClearPoints;

  // Sweep of a dungeon. The client ignores it.
  uint32_t dungeonSweepSeconds;
  uint16_t dungeonSweepStage;
  uint16_t dungeonSweepMark;

  // Sweep of a mission: PlayerNumbers::missionSweep.
  uint32_t stageSweepSeconds;
  uint16_t stageSweepId;
  uint16_t stageSweepBattles;

  uint32_t secondsUntilStamina;
  uint8_t staminaPurchases;
  uint8_t energyPurchases;
  int32_t rechargeTotal;
  uint16_t dailyAwardsClaimed[2];
  uint8_t dailyAwardCounts[2][8];
  int32_t tenDrawsCooldown;  // seconds
  uint16_t ingotDrawsMade;
  int32_t ingotDrawCooldown;  // seconds
  uint64_t loginRewards;
  uint8_t firstRecharge;
  uint16_t dreamlandProgress;
  uint32_t dreamlandSoulPoints;
  uint8_t dreamlandPowerLevels[4];
  uint16_t vitality;
  uint8_t dailyActionCounts[100];
  uint64_t openedVitalityChests;
  uint8_t isDreamlandRewardClaimed;
  MainTaskMasks mainTasks[9];
  uint32_t unread413;
  _SRankTarget rankTargets[20];
  uint16_t clearanceReached;
  uint16_t clearanceClaimed;
  uint32_t rechargedOffers;
  uint16_t unread485;
  int8_t bagExpansions;
  uint8_t unread488;
  uint8_t lootSettings;
  uint8_t bossAttemptsBought;
  uint8_t quickBattlesToday;
  uint16_t unread492;
  char signature[64];
  uint8_t isWorldBossAutomatic;
  uint8_t isDailyVipRewardClaimed;
  uint32_t vipGifts;
  uint8_t newServerAward;
  uint16_t serverOpenDays;
  uint16_t skillReplacements;
  uint8_t mountLevel;
  uint32_t skillPoints;
  uint16_t silverTrainingsToday;
  uint8_t exerciseTimes;
  uint8_t supremeCard;
  uint8_t growGift;
  uint8_t robberiesLeft;
  uint32_t glint;
  uint32_t exchangeableGlint;
};
static_assert(sizeof(_SSCPlayerData) == 588);
static_assert(offsetof(_SSCPlayerData, roleId) == 78 && offsetof(_SSCPlayerData, serverClock) == 147 &&
              offsetof(_SSCPlayerData, dreamlandProgress) == 220 && offsetof(_SSCPlayerData, mainTasks) == 341 &&
              offsetof(_SSCPlayerData, signature) == 494);

// --- The story, the dungeons and the trials

// Statistics of the idle battles in one chapter.
struct [[gnu::packed]] SSCTaskInfo {
  uint16_t chapterId;
  uint8_t unread[3];
  uint8_t unread5;
  uint16_t battlesPerHour;
  uint16_t battleInterval;  // seconds between two battles' starts
  uint16_t winRate;         // percent
  uint16_t dropRate;        // chance of equipment, 1/100 percent
  uint32_t experiencePerHour;
  uint32_t silverPerHour;
};
static_assert(sizeof(SSCTaskInfo) == 22);

// One stage of a dungeon.
struct [[gnu::packed]] _SInstanceStage {
  uint16_t missionId;
  uint8_t clearedEver;  // 1 if ever won
  uint8_t cleared;      // 1 if won since the reset
  uint8_t unread;
};

// The player's progress in a dungeon of the rush river (LDLH) or the valley (BHG).
struct [[gnu::packed]] SSCInstanceInfo {
  uint16_t number;   // dungeon number, from 1
  uint16_t resets;   // today's resets
  uint8_t progress;  // stages won since the reset
  _SInstanceStage stages[20];
};
static_assert(sizeof(SSCInstanceInfo) == 105);

// The first player who has won a stage of the noble houses.
struct [[gnu::packed]] NobleStageFirstWinner {
  char name[24];
  uint32_t unread;
};
static_assert(sizeof(NobleStageFirstWinner) == 28);

// The player's progress in a trial, which is a chapter of five bosses: a venture (chapters 1 to 3) or the heart demons
// (4 to 7).
struct [[gnu::packed]] _SoulMagicTypeInfo {
  uint32_t chapterId;
  // Number of the next boss, or 255 if all bosses of the chapter are beaten. Chapter 1 has the bosses 1 to 5, chapter 2
  // has 6 to 10, and so on.
  uint32_t stageId;
  uint8_t open;       // 1 if the player may enter
  uint16_t attempts;  // attempts left today
};
static_assert(sizeof(_SoulMagicTypeInfo) == 11);

// A heart method that the player owns, and the hero who practises it.
struct [[gnu::packed]] _SoulMethod {
  uint32_t id;
  uint32_t level;
  uint32_t experience;  // experience within the level
  uint64_t uid;
  uint64_t heroUid;  // 0 if no hero practises it
  uint8_t slot;      // the hero's slot, 1 to 7
};
static_assert(sizeof(_SoulMethod) == 29);

// The lead hero's reincarnation. Its stages have three difficulties, and the number of rebirths decides which of them
// he plays.
struct [[gnu::packed]] _SReincarnationInfo {
  int8_t level;          // number of rebirths
  int8_t properties[3];  // drawn properties; 0 for an empty slot
  // Level of the reincarnation spirit, which must rise before the next rebirth.
  int16_t spiritLevel;
  // Number of cleared stages. The server counts the stages of all difficulties. The client subtracts those of the
  // easier difficulties before it stores the number in Data::g_skills.
  uint16_t stagesCleared;
  uint32_t spiritExperience;
  uint8_t resets;  // today's resets
  uint16_t draws;  // today's draws of properties
  // Highest stage ever won. The first stage of a difficulty has the number after the last stage of the previous one.
  uint16_t highestStage;
};
static_assert(sizeof(_SReincarnationInfo) == 17);

// The three battles between which the player can choose at the next stage of the dreamland.
struct [[gnu::packed]] _SDreamlandInfo {
  struct [[gnu::packed]] Choice {
    uint16_t missionId;
    int16_t rewardId;    // 0 or less for no reward
    uint8_t rewardKind;  // ThingKind, from Item to Hero
  };
  uint16_t stage;     // 1 to 100
  Choice choices[3];  // easy, middle, hard
};
static_assert(sizeof(_SDreamlandInfo) == 17);

// --- Shops and events

// An offer in a shop: `type` and `id` are the goods, `goodsId` is the number of the offer.
struct [[gnu::packed]] _SJMBItemParam {
  uint16_t goodsId;  // 0 for an empty entry
  uint8_t unread;
  uint8_t type;  // a ThingKind, minus 1
  uint16_t id;
  uint16_t unread6;
  uint16_t stock;  // number of goods left
  // 1 silver, 2 ingots, 9 honour, 12 guild contribution, 14 season points.
  uint8_t currency;
  uint32_t price;
  // The price in tenths of the usual price, such as 8 for 20 % off, or 0 without a discount.
  uint8_t discount;
};
static_assert(sizeof(_SJMBItemParam) == 16);

// The player's purchases of an item with a daily quota.
struct [[gnu::packed]] _t_shop_info_limit {
  uint16_t id;
  uint8_t shop;  // 0 to 5
  uint8_t unread;
  uint16_t bought;  // today's purchases
};
static_assert(sizeof(_t_shop_info_limit) == 6);

// An open board event: an offer or contest that runs for a limited time. The meaning of `progress` and `claimed`
// depends on the event.
struct [[gnu::packed]] _SActivityConfigInfo {
  uint16_t id;
  uint32_t secondsLeft;  // seconds left when the message arrived
  uint32_t progress;
  int32_t claimed;
  uint8_t unread[8];
};
static_assert(sizeof(_SActivityConfigInfo) == 22);

// The player's state in the treasure hunt, a board event with draws and a ranking.
struct [[gnu::packed]] TreasureHuntInfo {
  uint8_t activity;  // id of the event
  uint16_t freeDraws;
  uint16_t unread3;
  uint32_t score;
  uint16_t claimed;  // bit n for reward n
  uint16_t rank;
};
static_assert(sizeof(TreasureHuntInfo) == 13);

// A player in the ranking of the treasure hunt.
struct [[gnu::packed]] _SLotteryRankItem {
  uint8_t unread[6];
  char name[24];
  uint32_t score;
  uint8_t vipLevel;
};
static_assert(sizeof(_SLotteryRankItem) == 35);

// A player's special title.
struct [[gnu::packed]] _SSpecialTitleData {
  uint16_t unread;
  uint32_t roleId;
  uint16_t titleId;
};
static_assert(sizeof(_SSpecialTitleData) == 8);

// Another player who has entered the signed-in player's invitation code.
struct [[gnu::packed]] _str_invitation_info {
  uint32_t unread;
  char name[24];
  uint16_t level;
  uint32_t unread30;
  uint32_t time;  // seconds since 1970
};
static_assert(sizeof(_str_invitation_info) == 38);

// The number of times that the player has exchanged heraldry for one kind of goods.
struct [[gnu::packed]] _str_heraldryexchange_info {
  uint8_t count;
};
static_assert(sizeof(_str_heraldryexchange_info) == 1);

// --- Red packets: gifts of which several players take a share. Those of wealth gods appear on the hub, and those of
// events in the activity centre.

// A share of a red packet on the hub, and the player who has taken it.
struct [[gnu::packed]] _SRedPackShare {
  char name[28];
  uint32_t itemId;  // 0 for an untaken share
  uint32_t count;
};

// A red packet on the hub.
struct [[gnu::packed]] _SRedPackInfo {
  uint64_t uid;
  char sender[24];
  int8_t type;  // row of tables().redPackData
  uint8_t unread[9];
  _SRedPackShare shares[8];
};
static_assert(sizeof(_SRedPackInfo) == 330);

// A tier of an event's red packet. The packet compares players by a value, such as their level or rank. The tier is for
// the players whose value is between `lowest` and `highest`.
struct [[gnu::packed]] _t_hongbao_oper_data {
  uint32_t id;
  uint32_t lowest;
  uint32_t highest;  // 0 for no limit
  uint8_t kind;      // kind of reward: 0 ingots, 1 item
  uint16_t itemId;
  uint8_t unread[10];
  uint32_t left;  // shares left
};
static_assert(sizeof(_t_hongbao_oper_data) == 29);

// A player in the ranking of an event's red packet.
struct [[gnu::packed]] _str_redpackage_info {
  uint32_t unread;
  uint32_t decidingValue;  // value that decides the tier
  uint32_t amount;         // ingots or items received
  uint8_t unread12[8];
  char name[24];
};
static_assert(sizeof(_str_redpackage_info) == 44);

// --- The world boss

// A player in the ranking of the world boss.
struct [[gnu::packed]] _str_worldboss_info {
  uint32_t roleId;  // 0 for an empty record
  uint32_t level;
  uint32_t damage;
  uint32_t rank;  // UINT32_MAX without a rank
  uint32_t unread;
  uint32_t realmPoints;  // points from the boss
  uint32_t heraldry;     // heraldry from the boss
  uint32_t unread28;
  uint8_t share;  // percent of all damage
  char name[24];
};
static_assert(sizeof(_str_worldboss_info) == 57);

// --- Other players

// A hero of an arena opponent.
struct [[gnu::packed]] _SRankHero {
  uint16_t id;  // 0 ends the list
  uint8_t unread[6];
  uint32_t life;
  uint8_t unread12[62];
};

// A player in the arena's ranking.
struct [[gnu::packed]] _t_SRankInfo {
  uint32_t roleId;
  char name[24];
  char signature[64];
  uint8_t icon;  // picture of the lead hero
  uint8_t unread;
  uint8_t level;
  int32_t rank;
  int32_t combatPower;
  uint8_t unread103;
  int32_t titleId;
  _SRankHero heroes[8];
  uint8_t unread700;
  uint8_t reincarnation;  // number of rebirths
};
static_assert(sizeof(_t_SRankInfo) == 702);

// A player in the ranking of the dreamland.
struct [[gnu::packed]] _t_SDreamRankInfo {
  uint32_t roleId;
  char name[24];
  uint8_t race;
  uint8_t sex;
  uint8_t level;
  uint32_t combatPower;
  uint32_t soulPoints;
  uint16_t bestStage;  // highest stage won
  uint8_t unread41[592];
};
static_assert(sizeof(_t_SDreamRankInfo) == 633);

// A piece in the ranking of equipment, and its owner.
struct [[gnu::packed]] _t_SDBEquipRankInfo {
  uint32_t unread;
  char owner[32];
  uint16_t id;
  uint16_t unread38;
  uint32_t score;
  uint8_t unread44[58];
  uint16_t divine[2];  // see SSCEquip
  uint8_t unread106[14];
};
static_assert(sizeof(_t_SDBEquipRankInfo) == 120);

// The player's own rank in the arena, and the rewards for it that he can claim.
struct [[gnu::packed]] _SPlayerRankInfo {
  uint32_t rank;
  uint8_t awards;  // bit 0 currencies, bit 1 objects
};
static_assert(sizeof(_SPlayerRankInfo) == 5);

// The lead hero of another player, with his equipment.
struct [[gnu::packed]] _SDetailPlayerInfo {
  uint32_t roleId;
  char name[24];
  uint8_t unread28[67];
  uint8_t mountLevel;
  uint8_t reincarnation;  // number of rebirths
  uint16_t heroId;
  uint16_t level;
  int32_t combatPower;
  float properties[48];  // indexed by Data::EHeroProperty
  uint16_t skills[5];
  SSCEquip equips[10];  // indexed by kind of equipment - 1
  uint8_t unread1067[8];
};
static_assert(sizeof(_SDetailPlayerInfo) == 1075);

// --- The season: a week of duels between players of several servers

// The state of the season, and the player's own state in it.
struct [[gnu::packed]] SeasonStatus {
  uint8_t open;          // 1 while the season runs
  uint8_t joined;        // 1 if the player has signed up
  uint16_t group;        // 1 to 5, by level
  uint32_t points;       // currency of the season's shop
  uint32_t refreshCost;  // ingots for another opponent
  uint32_t fightsLeft;   // duels left today
  uint32_t score;
  uint32_t rank;
  // Number of rewards that the player has received for his score.
  uint16_t scoreRewards;
  uint32_t phase;  // 1 signing up, 2 duels
  // Full days since the season has begun, or days until the next season if this one is closed.
  uint32_t days;
};
static_assert(sizeof(SeasonStatus) == 34);

// A player in the ranking of the season.
struct [[gnu::packed]] _PVPRankInfo {
  char name[24];
  int32_t roleId;
  int32_t group;
  int32_t level;
  int32_t combatPower;
  int32_t serverId;
  uint16_t icon;  // picture of the lead hero
  uint32_t rank;
  uint8_t reincarnation;  // number of rebirths
  int32_t titleId;
};
static_assert(sizeof(_PVPRankInfo) == 55);

// A hero of the opponent in the season, or the hero who defends an escort.
struct [[gnu::packed]] _SOpponentHero {
  uint16_t id;  // 0 for no hero
  uint8_t unread[6];
  uint32_t life;
  uint8_t unread12[958];
};
static_assert(sizeof(_SOpponentHero) == 970);

// The opponent of the next duel in the season.
struct [[gnu::packed]] SeasonOpponent {
  uint32_t serverId;
  uint32_t unread[3];
  char name[24];
  uint32_t unread40;
  uint8_t unread44[2];
  uint8_t level;
  uint32_t unread47;
  uint32_t combatPower;
  _SOpponentHero heroes[8];
  uint8_t unread7815[2];
};
static_assert(sizeof(SeasonOpponent) == 7817);

// The result of one of the player's season duels.
struct [[gnu::packed]] _CrossFightReport {
  char name[32];  // the opponent's name
  uint8_t won;    // 1 if the player has won
};
static_assert(sizeof(_CrossFightReport) == 33);

// --- Guilds

// A guild, as its members and applicants see it.
struct [[gnu::packed]] _SociatyInfo {
  uint32_t id;
  char name[24];
  char notice[128];
  uint8_t members;  // number of members
  uint8_t level;
  uint32_t experience;
  uint32_t fund;
  uint32_t value;                // unknown meaning
  uint32_t requiredCombatPower;  // combat power needed to join
  uint32_t dungeonProgress;      // highest open dungeon chapter
  int8_t exerciseLevel;          // level of the exercise room
  int8_t campLevel;              // level of the trade camp
};
static_assert(sizeof(_SociatyInfo) == 180);

// A member of the player's guild.
struct [[gnu::packed]] _t_sociaty_player {
  uint32_t roleId;
  char name[24];
  uint8_t post;     // a Data::GuildMember::Post
  uint8_t checkin;  // today's highest check-in tier
  uint32_t level;
  uint32_t values[2];  // unknown meaning
  uint32_t contribution;
};
static_assert(sizeof(_t_sociaty_player) == 46);

// The player's own membership.
struct [[gnu::packed]] _t_SSociatyPlayerInfo {
  uint32_t guildId;  // 0 without a guild
  uint32_t contribution;
  uint8_t checkins[3];  // today's check-ins, by tier - 1
  uint32_t value;       // unknown meaning
};
static_assert(sizeof(_t_SSociatyPlayerInfo) == 15);

// A chapter of the guild's dungeon: a boss whom all members fight together.
struct [[gnu::packed]] _t_sociaty_copy {
  uint32_t chapterId;
  uint32_t bossLife;
  uint32_t countdown;  // seconds until the boss recovers
  uint8_t unread[32];
};
static_assert(sizeof(_t_sociaty_copy) == 44);

// The player's own battles in a chapter of the guild's dungeon.
struct [[gnu::packed]] _t_sociaty_player_copy {
  uint32_t attempts;  // attempts used today
  uint32_t damage;    // damage dealt to the boss
};
static_assert(sizeof(_t_sociaty_player_copy) == 8);

// A guild member in the ranking of a chapter of the guild's dungeon.
struct [[gnu::packed]] _t_sociaty_player_rank {
  uint32_t roleId;
  char name[24];
  uint8_t unread;
  uint32_t level;
  uint32_t damage;
};
static_assert(sizeof(_t_sociaty_player_rank) == 37);

// --- Escorts: transports of goods in the guild's trade, which up to five players protect with a hero each

// A player who protects an escort, and the picture of his hero.
struct [[gnu::packed]] _SConvoyMember {
  uint32_t roleId;  // 0 for a free place
  uint16_t heroIcon;
  uint8_t level;
  uint8_t unread;
  char name[24];
  uint8_t reincarnation;  // number of rebirths
};

// An escort, and the players who protect it.
struct [[gnu::packed]] _SCConvoyTeamInfo {
  uint32_t id;
  uint8_t mapId;
  uint32_t elapsed;  // seconds since the departure
  uint8_t ownerVip;  // VIP level of the owner
  // Seconds until the owner can call for help again. The server always sends 0, so the client sets this field itself
  // and counts it down.
  uint8_t helpCountdown;
  _SConvoyMember members[5];  // the owner first
};
static_assert(sizeof(_SCConvoyTeamInfo) == 176);

// The defender of an escort that the player robs: a player, and his hero.
struct [[gnu::packed]] EscortDefender {
  uint32_t roleId;
  char name[24];
  uint8_t unread[9];
  uint32_t combatPower;
  _SOpponentHero hero;
  uint8_t unread1011[29];
};
static_assert(sizeof(EscortDefender) == 1040);

// One kind of loot in the report of a robbery.
struct [[gnu::packed]] _SPlunderLoot {
  uint8_t kind;   // a ThingKind; 0 ends the list
  char name[24];  // empty for currencies
  uint32_t count;
};

// The report of one of the player's robberies. No message contains this record: the client fills it.
struct [[gnu::packed]] _PlunderReportInfo {
  uint8_t won;    // 1 if the robbery succeeded
  char name[24];  // name of the escort's owner
  _SPlunderLoot loot[5];
};
static_assert(sizeof(_PlunderReportInfo) == 170);

// --- Announcements and mails

// An announcement that a player has found something valuable.
struct [[gnu::packed]] _SItemAnnounce {
  uint32_t kind;  // 3, or 0 without an announcement
  char player[24];
  uint16_t objectKind;  // ThingKind, from Item to Hero
  uint32_t id;
  int32_t count;
};
static_assert(sizeof(_SItemAnnounce) == 38);

// An object or an amount of ingots that is attached to a mail.
struct [[gnu::packed]] _SMailGoods {
  uint8_t kind;  // 1 item, 2 equipment, 3 skill, 14 ingots
  uint16_t id;   // 0 for an empty entry
  uint32_t count;
};

// A mail with its attachments.
struct [[gnu::packed]] _SDBMail {
  uint32_t id;
  uint32_t time;  // days until the mail's deletion
  uint8_t taken;  // 1 if the attachments are claimed
  char title[36];
  char text[300];
  int32_t amounts[4];  // ingots, silver, honour, forge points
  _SMailGoods goods[4];
};
static_assert(sizeof(_SDBMail) == 389);

// --- The wealth god

// The player's wealth god, whom he taps for silver in runs 1 to 9. Run 10 is a challenge: once the player has won it,
// he can raise the god's level.
struct [[gnu::packed]] WealthGodInfo {
  int8_t level;
  uint8_t stage;         // number of the next run
  uint8_t coolDownStep;  // number of today's cool-downs
  // Seconds until the next run, counted when the message arrived.
  uint32_t coolDown;
  uint8_t canChallenge;  // 1 if the challenge is open
  uint8_t canLevelUp;    // 1 if the challenge is won
  uint32_t clears;       // cool-downs skipped for ingots today
  uint32_t grabbed;      // red packets opened today
};
static_assert(sizeof(WealthGodInfo) == 17);

// --- States of heroes: buffs and debuffs

// The beginning of a message that gives a hero a state. The client ignores the rest of that message.
struct [[gnu::packed]] _SCSetSpell {
  int16_t stateId;
};

}  // namespace Halvorn::GameNet
