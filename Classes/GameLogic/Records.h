#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "Classes/NetWork/Reader.h"
#include "Classes/NetWork/Rewards.h"

// The records of the game servers' messages: little-endian, packed, as long as the protocol says. They are copied in
// and out (Net::Reader, GameNet::Request). A text of theirs may fill its array to the last byte: read it with textOf.
namespace Halvorn::GameNet {

template <size_t N>
std::string textOf(const char (&field)[N]) {
  return Net::textOf(field, N);
}

// --- What the player owns

struct [[gnu::packed]] SSCItem {
  uint16_t id;
  uint8_t unread;
  uint64_t uid;
  uint32_t pile;
};
static_assert(sizeof(SSCItem) == 15);

// A battle property of an equipment piece.
struct [[gnu::packed]] _SEquipProperty {
  uint8_t kind;
  int32_t value;
};

struct [[gnu::packed]] SSCEquip {
  uint16_t id;
  uint8_t unread;
  uint64_t uid;
  uint16_t unread11;
  uint16_t enhanceLevel;
  uint8_t openGemSlots;
  uint32_t unread16;
  uint16_t gems[6];  // item ids
  _SEquipProperty properties[2];
  int32_t stats[4];  // what reforging changes
  uint16_t divine[2];
  uint32_t divineExperience;
  uint16_t activeDivine[2];
  uint8_t bestEnhanceType;
  uint8_t bestEnhanceGrade;
  uint32_t unread72;
};
static_assert(sizeof(SSCEquip) == 76);

struct [[gnu::packed]] SSCSkill {
  uint16_t id;
  uint8_t unread;
  uint64_t uid;
  int16_t position;
  uint16_t unread13;
  uint32_t experience;
};
static_assert(sizeof(SSCSkill) == 19);

struct [[gnu::packed]] _SHeroMatureValue {
  uint16_t property;
  uint16_t value;
};

struct [[gnu::packed]] SSCHero {
  uint16_t id;
  uint8_t unread;
  uint64_t uid;
  uint16_t level;
  int16_t position;  // in the lineup, else -1
  int32_t evolutionValue;
  uint16_t breakthroughs;
  uint16_t evolutions;
  int32_t experience;
  uint64_t skills[5];
  uint64_t pvpSkills[5];
  uint64_t equips[10];
  uint8_t aptitude;
  uint8_t spiritLevel;
  uint16_t potential;
  int32_t spiritExperience;
  _SHeroMatureValue mature[4];
  uint8_t unread211[18];
  uint8_t specialTraining[5];
};
static_assert(sizeof(SSCHero) == 234);

// A drop; its kind is a Data::EType.
struct [[gnu::packed]] _t_SDropItemInfo {
  uint16_t id;
  uint32_t count;
  uint8_t kind;
  uint64_t uid;
};
static_assert(sizeof(_t_SDropItemInfo) == 15);

// A drop of a noble-house, heart-demon or reincarnation sweep.
struct [[gnu::packed]] _t_SMingmenDropItemInfo {
  uint16_t id;
  uint32_t count;
  uint16_t unread;
};
static_assert(sizeof(_t_SMingmenDropItemInfo) == 8);

// A chest found in a story battle: kind 0 not opened for want of its key, 1 item, 5, 6 and 11 currencies.
struct [[gnu::packed]] _t_SOpenBoxInfo {
  uint16_t boxId;
  uint16_t kind;
  uint16_t id;
  uint32_t count;
};
static_assert(sizeof(_t_SOpenBoxInfo) == 10);

// --- The player at login

struct [[gnu::packed]] _SCounterPair {
  uint32_t claimed;
  uint32_t reached;
};

struct [[gnu::packed]] _SRankTarget {
  uint16_t rank;
  uint8_t claimed;
};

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
  int64_t explorationCooldown;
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
  int32_t silverDrawCooldown;
  uint16_t silverDrawsLeft;
  uint16_t gifts[10];  // low byte taken, high byte allowed
  uint8_t sweepRunning;
  uint8_t serverIdleChapter;
  uint8_t storyProcess;
  int32_t lastPlaybackStart;
  uint32_t serverClock;
  uint32_t taskClear;
  uint32_t dungeonSweepSeconds;
  uint16_t dungeonSweepStage;
  uint16_t dungeonSweepMark;
  uint32_t stageSweepSeconds;
  uint16_t stageSweepId;
  uint16_t stageSweepBattles;
  uint32_t staminaRecovery;
  uint8_t staminaBought;
  uint8_t energyBought;
  int32_t rechargeTotal;
  uint16_t dailyAwardsClaimed[2];
  uint8_t dailyAwardCounts[2][8];
  int32_t tenDrawsCooldown;
  uint16_t ingotDrawsMade;
  int32_t ingotDrawCooldown;
  uint64_t loginRewards;
  uint8_t firstRecharge;
  uint16_t dreamlandProgress;
  uint32_t dreamlandSoulPoints;
  uint8_t dreamlandPowerLevels[4];
  uint16_t vitality;
  uint8_t vitalityDone[100];
  uint64_t vitalityGifts;
  uint8_t dreamlandRankAward;
  _SCounterPair mainTasks[9];
  uint32_t unread413;
  _SRankTarget rankTargets[20];
  uint16_t mainLineReached;
  uint16_t mainLineClaimed;
  uint32_t rechargedOffers;
  uint16_t unread485;
  int8_t bagExpansions;
  uint8_t unread488;
  uint8_t battleFlags;
  uint8_t bossAttemptsBought;
  uint8_t quickBattlesBought;
  uint16_t unread492;
  char signature[64];
  uint8_t isWorldBossAutomatic;
  uint8_t isDailyVipRewardClaimed;
  uint32_t vipGifts;
  uint8_t newServerAward;
  uint16_t serverOpenDays;
  uint16_t skillRefreshes;
  uint8_t mountLevel;
  uint32_t skillPoints;
  uint16_t silverTrainingsToday;
  uint8_t exerciseTimes;
  uint8_t supremacyCard;
  uint8_t growGift;
  uint8_t robberiesLeft;
  uint32_t glint;
  uint32_t exchangeableGlint;
};
static_assert(sizeof(_SSCPlayerData) == 588);
static_assert(offsetof(_SSCPlayerData, roleId) == 78 && offsetof(_SSCPlayerData, serverClock) == 147 &&
              offsetof(_SSCPlayerData, dreamlandProgress) == 220 && offsetof(_SSCPlayerData, mainTasks) == 341 &&
              offsetof(_SSCPlayerData, signature) == 494);

// --- Story and dungeons

struct [[gnu::packed]] SSCTaskInfo {
  uint16_t chapterId;
  uint8_t states[3];
  uint8_t unread;
  uint16_t countPerHour;
  uint16_t battleInterval;  // seconds
  uint16_t winRate;         // percent
  uint16_t dropRate;        // hundredths of a percent
  uint32_t experiencePerHour;
  uint32_t silverPerHour;
};
static_assert(sizeof(SSCTaskInfo) == 22);

struct [[gnu::packed]] _SInstanceStage {
  uint16_t missionId;
  uint8_t clearedEver;
  uint8_t cleared;  // in this run
  uint8_t unread;
};

// The player's record of a rush-river dungeon (LDLH) or a valley gate (BHG).
struct [[gnu::packed]] SSCInstanceInfo {
  uint16_t number;  // from 1
  uint16_t resets;
  uint8_t progress;  // stages cleared in this run
  _SInstanceStage stages[20];
};
static_assert(sizeof(SSCInstanceInfo) == 105);

// First winner of a noble-house stage.
struct [[gnu::packed]] NobleStageFirstWinner {
  char name[24];
  uint32_t unread;
};
static_assert(sizeof(NobleStageFirstWinner) == 28);

// A heart-demon or rush-river chapter. Stage 255: all are beaten.
struct [[gnu::packed]] _SoulMagicTypeInfo {
  uint32_t chapterId;
  uint32_t stageId;
  uint8_t open;
  uint16_t attempts;
};
static_assert(sizeof(_SoulMagicTypeInfo) == 11);

struct [[gnu::packed]] _SoulMethod {
  uint32_t id;
  uint32_t level;
  uint32_t experience;
  uint64_t uid;
  uint64_t heroUid;  // 0 when no hero practises it
  uint8_t slot;      // 1 to 7
};
static_assert(sizeof(_SoulMethod) == 29);

struct [[gnu::packed]] _SReincarnationInfo {
  int8_t level;
  int8_t properties[3];  // 0 for an empty slot
  int16_t spiritLevel;
  uint16_t stagesCleared;  // in the current difficulty
  uint32_t spiritExperience;
  uint8_t resets;
  uint16_t draws;
  uint16_t highestStage;
};
static_assert(sizeof(_SReincarnationInfo) == 17);

// --- Shops and offers

struct [[gnu::packed]] _SJMBItemParam {
  uint16_t goodsId;  // 0 for an empty place
  uint8_t unread;
  uint8_t type;
  uint16_t id;
  uint16_t unread6;
  uint16_t stock;
  uint8_t currency;
  uint32_t price;
  uint8_t discount;  // tenths of the former price; 0 for none
};
static_assert(sizeof(_SJMBItemParam) == 16);

struct [[gnu::packed]] _t_shop_info_limit {
  uint16_t id;
  uint8_t shop;  // 0 to 5
  uint8_t unread;
  uint16_t bought;  // today
};
static_assert(sizeof(_t_shop_info_limit) == 6);

// An open event. What the two counters mean depends on the event.
struct [[gnu::packed]] _SActivityConfigInfo {
  uint16_t id;
  uint32_t secondsLeft;  // since the list arrived
  uint32_t progress;
  int32_t claimed;
  uint8_t unread[8];
};
static_assert(sizeof(_SActivityConfigInfo) == 22);

// The treasure hunt: how the player stands in it, and the best of all.
struct [[gnu::packed]] TreasureHuntInfo {
  uint8_t activity = 0;
  uint16_t freeDraws = 0;
  uint16_t unread3 = 0;
  uint32_t score = 0;
  uint16_t claimed = 0;  // bit n for score tier n
  uint16_t rank = 0;
};
static_assert(sizeof(TreasureHuntInfo) == 13);
struct [[gnu::packed]] _SLotteryRankItem {
  uint8_t unread[6];
  char name[24];
  uint32_t score;
  uint8_t vipLevel;
};
static_assert(sizeof(_SLotteryRankItem) == 35);

struct [[gnu::packed]] _SSpecialTitleData {
  uint16_t unread;
  uint32_t roleId;
  uint16_t titleId;
};
static_assert(sizeof(_SSpecialTitleData) == 8);

struct [[gnu::packed]] _str_invitation_info {
  uint32_t unread;
  char name[24];
  uint16_t level;
  uint32_t unread30;
  uint32_t time;  // seconds since 1970
};
static_assert(sizeof(_str_invitation_info) == 38);

struct [[gnu::packed]] _str_heraldryexchange_info {
  uint8_t count;
};
static_assert(sizeof(_str_heraldryexchange_info) == 1);

// --- Red packets and the world boss

struct [[gnu::packed]] _SRedPackShare {
  char name[28];
  uint32_t itemId;
  uint32_t count;
};

// A red packet on the hub.
struct [[gnu::packed]] _SRedPackInfo {
  uint64_t uid;
  char sender[24];
  int8_t type;
  uint8_t unread[9];
  _SRedPackShare shares[8];
};
static_assert(sizeof(_SRedPackInfo) == 330);

// One band of grabbers of an event's red packet, and what they get.
struct [[gnu::packed]] _t_hongbao_oper_data {
  uint32_t id;
  uint32_t lowest;
  uint32_t highest;  // 0: no upper end
  uint8_t kind;      // 0 currency, 1 item
  uint16_t itemId;
  uint8_t unread[10];
  uint32_t left;
};
static_assert(sizeof(_t_hongbao_oper_data) == 29);

struct [[gnu::packed]] _str_redpackage_info {
  uint32_t unread;
  uint32_t condition;
  uint32_t amount;
  uint8_t unread12[8];
  char name[24];
};
static_assert(sizeof(_str_redpackage_info) == 44);

struct [[gnu::packed]] _str_worldboss_info {
  uint32_t roleId;  // 0 for an empty record
  uint32_t level;
  uint32_t damage;
  uint32_t rank;  // all bits set: unranked
  uint32_t unread;
  uint32_t realmPoints;
  uint32_t heraldry;
  uint32_t unread28;
  uint8_t share;  // percent of the damage
  char name[24];
};
static_assert(sizeof(_str_worldboss_info) == 57);

// --- Other players

// A hero in the record of an arena opponent.
struct [[gnu::packed]] _SRankHero {
  uint16_t id;  // 0 ends the list
  uint8_t unread[6];
  uint32_t life;
  uint8_t unread12[62];
};

struct [[gnu::packed]] _t_SRankInfo {
  uint32_t roleId;
  char name[24];
  char signature[64];
  uint8_t icon;
  uint8_t unread;
  uint8_t level;
  int32_t rank;
  int32_t combatPower;
  uint8_t unread103;
  int32_t titleId;
  _SRankHero heroes[8];
  uint8_t unread700;
  uint8_t reincarnation;
};
static_assert(sizeof(_t_SRankInfo) == 702);

// What a stage of the dreamland offers, easy, middle and hard.
struct [[gnu::packed]] _SDreamlandInfo {
  struct [[gnu::packed]] Choice {
    uint16_t missionId;
    int16_t rewardId;    // 0 or less for none
    uint8_t rewardKind;  // 1 item, 2 equipment, 3 skill, 4 hero
  };
  uint16_t stage;  // 1 to 100
  Choice choices[3];
};
static_assert(sizeof(_SDreamlandInfo) == 17);

struct [[gnu::packed]] _t_SDreamRankInfo {
  uint32_t roleId;
  char name[24];
  uint8_t race;
  uint8_t sex;
  uint8_t level;
  uint32_t values[2];
  uint16_t lastValue;
  uint8_t unread41[592];
};
static_assert(sizeof(_t_SDreamRankInfo) == 633);

struct [[gnu::packed]] _t_SDBEquipRankInfo {
  uint32_t unread;
  char owner[32];
  uint16_t id;
  uint16_t unread38;
  uint32_t score;
  uint8_t unread44[58];
  uint16_t divine[2];
  uint8_t unread106[14];
};
static_assert(sizeof(_t_SDBEquipRankInfo) == 120);

struct [[gnu::packed]] _SPlayerRankInfo {
  uint32_t rank;
  uint8_t awards;  // bit 0 currencies, bit 1 drops
};
static_assert(sizeof(_SPlayerRankInfo) == 5);

// Another player's lead hero and what it wears.
struct [[gnu::packed]] _SDetailPlayerInfo {
  uint32_t roleId;
  char name[24];
  uint8_t unread28[67];
  uint8_t mountLevel;
  uint8_t reincarnation;
  uint16_t heroId;
  uint16_t level;
  int32_t combatPower;
  float properties[48];
  uint16_t skills[5];
  SSCEquip equips[10];  // by kind, from 1
  uint8_t unread1067[8];
};
static_assert(sizeof(_SDetailPlayerInfo) == 1075);

// --- The cross-realm season

struct [[gnu::packed]] SeasonStatus {
  uint8_t open;
  uint8_t joined;
  uint16_t group;
  uint32_t points;
  uint32_t refreshCost;
  uint32_t fightsLeft;
  uint32_t score;
  uint32_t rank;
  uint16_t levelRewards;
  uint32_t phase;  // 1: signing up
  uint32_t times;
};
static_assert(sizeof(SeasonStatus) == 34);

struct [[gnu::packed]] _PVPRankInfo {
  char name[24];
  int32_t roleId;
  int32_t group;
  int32_t level;
  int32_t combatPower;
  int32_t serverId;
  uint16_t icon;
  uint32_t rank;
  uint8_t reincarnation;
  int32_t titleId;
};
static_assert(sizeof(_PVPRankInfo) == 55);

// A hero in the records of a cross-realm opponent and of a robbed escort.
struct [[gnu::packed]] _SOpponentHero {
  uint16_t id;  // 0 for none
  uint8_t unread[6];
  uint32_t life;
  uint8_t unread12[958];
};
static_assert(sizeof(_SOpponentHero) == 970);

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

struct [[gnu::packed]] _CrossFightReport {
  char name[32];
  uint8_t won;
};
static_assert(sizeof(_CrossFightReport) == 33);

// --- The guild

struct [[gnu::packed]] _SociatyInfo {
  uint32_t id;
  char name[24];
  char notice[128];
  uint8_t members;
  uint8_t level;
  uint32_t experience;
  uint32_t fund;
  uint32_t value;
  uint32_t requiredCombatPower;
  uint32_t dungeonProgress;
  int8_t exerciseLevel;
  int8_t campLevel;
};
static_assert(sizeof(_SociatyInfo) == 180);

struct [[gnu::packed]] _t_sociaty_player {
  uint32_t roleId;
  char name[24];
  uint8_t post;     // 0 member, 1 officer, 2 leader
  uint8_t checkin;  // today's tier, 0 for none
  uint32_t level;
  uint32_t values[2];
  uint32_t contribution;
};
static_assert(sizeof(_t_sociaty_player) == 46);

struct [[gnu::packed]] _t_SSociatyPlayerInfo {
  uint32_t guildId;  // 0: in no guild
  uint32_t contribution;
  uint8_t checkins[3];
  uint32_t value;
};
static_assert(sizeof(_t_SSociatyPlayerInfo) == 15);

struct [[gnu::packed]] _t_sociaty_copy {
  uint32_t chapterId;
  uint32_t bossLife;
  uint32_t countdown;  // seconds
  uint8_t unread[32];
};
static_assert(sizeof(_t_sociaty_copy) == 44);

struct [[gnu::packed]] _t_sociaty_player_copy {
  uint32_t attempts;
  uint32_t value;
};
static_assert(sizeof(_t_sociaty_player_copy) == 8);

struct [[gnu::packed]] _t_sociaty_player_rank {
  uint32_t roleId;
  char name[24];
  uint8_t unread;
  uint32_t level;
  uint32_t damage;
};
static_assert(sizeof(_t_sociaty_player_rank) == 37);

struct [[gnu::packed]] _SConvoyMember {
  uint32_t roleId;  // 0 for an empty place
  uint16_t heroIcon;
  uint8_t level;
  uint8_t unread;
  char name[24];
  uint8_t reincarnation;
};

struct [[gnu::packed]] _SCConvoyTeamInfo {
  uint32_t id;
  uint8_t mapId;
  uint32_t elapsed;  // seconds
  uint8_t ownerVip;
  uint8_t helpCountdown;  // the client's own
  _SConvoyMember members[5];
};
static_assert(sizeof(_SCConvoyTeamInfo) == 176);

// The escort that the player robs.
struct [[gnu::packed]] EscortDefender {
  uint32_t roleId;
  char name[24];
  uint8_t unread[9];
  uint32_t combatPower;
  _SOpponentHero hero;
  uint8_t unread1011[29];
};
static_assert(sizeof(EscortDefender) == 1040);

struct [[gnu::packed]] _SPlunderLoot {
  uint8_t kind;  // 0 for an empty line
  char name[24];
  uint32_t count;
};

struct [[gnu::packed]] _PlunderReportInfo {
  uint8_t won;
  char name[24];
  _SPlunderLoot loot[5];
};
static_assert(sizeof(_PlunderReportInfo) == 170);

// --- News

struct [[gnu::packed]] _SItemAnnounce {
  uint32_t kind;  // 3 when there is one
  char player[24];
  uint16_t objectKind;  // 1 item, 2 equipment, 3 skill, 4 hero
  uint32_t id;
  int32_t count;
};
static_assert(sizeof(_SItemAnnounce) == 38);

// --- Mail

struct [[gnu::packed]] _SMailGoods {
  uint8_t kind;  // 1 item, 2 equipment, 3 skill, 14 an amount
  uint16_t id;   // 0 for an empty place
  uint32_t count;
};

struct [[gnu::packed]] _SDBMail {
  uint32_t id;
  uint32_t time;
  uint8_t taken;
  char title[36];
  char text[300];
  int32_t amounts[4];
  _SMailGoods goods[4];
};
static_assert(sizeof(_SDBMail) == 389);

// --- The god of wealth

struct [[gnu::packed]] WealthGodInfo {
  int8_t level;
  uint8_t stage;  // 1 to 10; the last one is his challenge
  uint8_t coolDownStep;
  uint32_t coolDown;  // seconds, when the message came
  uint8_t canChallenge;
  uint8_t canLevelUp;
  uint32_t clears;   // cool-downs cleared for ingots
  uint32_t grabbed;  // red packets
};
static_assert(sizeof(WealthGodInfo) == 17);

// --- Hero states

// The head of a set-state message; the client reads no more of it.
struct [[gnu::packed]] _SCSetSpell {
  int16_t stateId;
};

}  // namespace Halvorn::GameNet
