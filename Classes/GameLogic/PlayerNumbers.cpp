/*
 * Unpacks the login record, which has the packed layout of the network message, into the values
 * that the client works with. CPlayer::InitializeActorData passes itself to one helper for each
 * group of fields, and the countdowns go to the globals g_skills and g_shop instead. The helpers
 * write separate fields, so their order among themselves is free. Simple numbers and bit masks are
 * copied as sent, while star levels, the recharge total, gift counts, daily action counts and the
 * clock are limited, split or converted on the way.
 */
#include "Classes/GameLogic/PlayerNumbers.h"

#include <algorithm>
#include <cstring>

#include "Classes/GameLogic/BossAttempts.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/State/Skills.h"
#include "engine/Device.h"

// CPlayer::InitializeActorData, which copies the record of a login into the player's values.
namespace Halvorn::Data {
namespace {

using Record = GameNet::_SSCPlayerData;

void copyCurrencies(const Record& record, PlayerNumbers& player) {
  player.silver = record.silver;
  player.ingots = record.ingots;
  player.honour = record.honour;
  player.heraldry = record.heraldry;
  player.smeltingPoints = record.smeltingPoints;
  player.skillPoints = record.skillPoints;
  player.forgePoints = record.forgePoints;
  player.realmPoints = record.realmPoints;
  player.glint = record.glint;
  player.exchangeableGlint = record.exchangeableGlint;
}

void copyStamina(const Record& record, PlayerNumbers& player) {
  player.stamina = record.stamina;
  player.energy = record.energy;
  player.secondsUntilStamina = record.secondsUntilStamina;
  player.staminaPurchases = record.staminaPurchases;
  player.energyPurchases = record.energyPurchases;
}

void copyLineup(const Record& record, PlayerNumbers& player) {
  constexpr uint8_t kMostStars = 10;
  player.openLineupSlots = record.openLineupSlots;
  // The loop is bounded by the array and not by openLineupSlots, because the server can send more
  // slots than the seven that the arrays hold. openLineupSlots must be assigned first, since
  // isOpen reads it. With 3 open slots, indexes 0 to 2 keep their stars, a 12 becomes 10, and
  // indexes 3 to 6 become 0.
  for (size_t slot = 0; slot < player.starLevels.size(); slot++) {
    const bool isOpen = slot < player.openLineupSlots;
    player.starLevels[slot] = isOpen ? std::min(record.starLevels[slot], kMostStars) : 0;
  }
}

void copyStory(const Record& record, PlayerNumbers& player) {
  player.serverIdleChapter = record.serverIdleChapter;
  player.highestOpenChapter = record.highestOpenChapter;
  player.bossAttemptsBought = record.bossAttemptsBought;
  player.quickBattlesToday = record.quickBattlesToday;
  player.chapterClearPoints = record.chapterClearPoints;
  player.lootSettings = record.lootSettings;
  player.lastPlaybackStart = record.lastPlaybackStart;
  // The 64-bit operand makes the subtraction signed, so the unsigned serverClock can't wrap
  // around. With a server clock of 1,700,000,000 and a steady clock of 5,000, the offset is
  // 1,699,995,000. Adding it to a later steady clock gives the server's time again.
  player.clockOffset = static_cast<int32_t>(record.serverClock - static_cast<int64_t>(engine::steadyClock()));

  player.missionSweep = {
      .missionId = record.stageSweepId, .battles = record.stageSweepBattles, .secondsLeft = record.stageSweepSeconds};
  player.sweepRunning = record.sweepRunning != 0;
}

void copyDreamland(const Record& record, PlayerNumbers& player) {
  // Both counts stay packed in one number: 0x0205 means five stages won in this run and two runs
  // ended today.
  player.dreamlandProgress = record.dreamlandProgress;
  player.dreamlandSoulPoints = record.dreamlandSoulPoints;
  // The size comes from the record, so the player's array must never become smaller than the
  // record's field. The same holds for the memcpy calls in copyRewards.
  std::memcpy(player.dreamlandPowerLevels.data(), record.dreamlandPowerLevels, sizeof record.dreamlandPowerLevels);
  player.isDreamlandRewardClaimed = record.isDreamlandRewardClaimed;
}

void copySkills(const Record& record, PlayerNumbers& player) {
  player.explorationCave = record.explorationCave;
  player.silverExplorationsLeft = record.silverExplorationsLeft;
  player.ingotExplorationsLeft = record.ingotExplorationsLeft;
  player.skillReplacements = record.skillReplacements;
}

void copyHeroesAndEquipment(const Record& record, PlayerNumbers& player) {
  player.freeAptitudeTrainingsLeft = record.freeAptitudeTrainingsLeft;
  player.ingotAptitudeTrainingsLeft = record.ingotAptitudeTrainingsLeft;
  player.silverTrainingsToday = record.silverTrainingsToday;
  player.mountLevel = record.mountLevel;
  player.bagExpansions = record.bagExpansions;
}

void copyShops(const Record& record, PlayerNumbers& player) {
  player.moneyTreeShakes = record.moneyTreeShakes;
  player.silverDrawsLeft = record.silverDrawsLeft;
  player.ingotDrawsMade = record.ingotDrawsMade;
}

void copyRecharges(const Record& record, PlayerNumbers& player) {
  // std::max takes references, which can't bind to a misaligned field of a packed record, so the
  // braces make a copy first. A negative total becomes 0.
  player.rechargeTotal = std::max(int32_t{record.rechargeTotal}, 0);
  player.rechargedOffers = record.rechargedOffers;
  player.firstRecharge = record.firstRecharge;
  player.growGift = record.growGift;
  player.supremeCard = record.supremeCard;
  player.isDailyVipRewardClaimed = record.isDailyVipRewardClaimed;
  player.vipGifts = record.vipGifts;
  for (size_t tier = 0; tier < player.gifts.size(); tier++) {
    // One number holds two counts: 0x0302 gives 2 gifts taken and 3 allowed. The cast keeps the
    // low byte, and the shift brings down the high one.
    const uint16_t counts = record.gifts[tier];
    player.gifts[tier] = {.taken = static_cast<uint8_t>(counts), .allowed = static_cast<uint8_t>(counts >> 8)};
  }
}

void copyRewards(const Record& record, PlayerNumbers& player) {
  constexpr uint8_t kCountBits = 0x7F;  // bit 7: unknown meaning
  player.vitality = record.vitality;
  for (size_t action = 0; action < player.dailyActionCounts.size(); action++) {
    // Without the mask, a set bit 7 would add 128 to the count: 0x85 stands for 5 actions.
    player.dailyActionCounts[action] = record.dailyActionCounts[action] & kCountBits;
  }
  player.openedVitalityChests = record.openedVitalityChests;

  for (size_t kind = 0; kind < player.mainTasks.size(); kind++) {
    // The masks are copied one by one because the record's packed struct and TaskMask are
    // different types. With claimed 0x1 and reached 0x3, task 2 is reached but its reward isn't
    // claimed yet.
    player.mainTasks[kind] = {.claimed = record.mainTasks[kind].claimed, .reached = record.mainTasks[kind].reached};
  }
  std::memcpy(player.rankTargets.data(), record.rankTargets, sizeof record.rankTargets);
  player.clearanceReached = record.clearanceReached;
  player.clearanceClaimed = record.clearanceClaimed;

  player.loginRewards = record.loginRewards;
  player.serverOpenDays = record.serverOpenDays;
  player.newServerAward = record.newServerAward;
  std::memcpy(player.dailyAwardsClaimed.data(), record.dailyAwardsClaimed, sizeof record.dailyAwardsClaimed);
  std::memcpy(player.dailyAwardCounts.data(), record.dailyAwardCounts, sizeof record.dailyAwardCounts);
}

// Copies the countdowns in the record. The client stores them outside of the player's values.
void copyCountdowns(const Record& record) {
  // The record holds this countdown in 64 bits, unlike the three below, hence the cast.
  g_skills.iTSCDTime = static_cast<int32_t>(record.explorationCooldown);
  g_shop.SilverPointCoolTime = record.silverDrawCooldown;
  g_shop.GoldPointCoolTime = record.ingotDrawCooldown;
  g_shop.TenDrawsCoolTime = record.tenDrawsCooldown;
}

}  // namespace

// Assignments here and in the helpers replace old values and add nothing to them. Fields that the
// record lacks, such as mails, aren't touched by the helpers.
void CPlayer::InitializeActorData(const GameNet::_SSCPlayerData& record) {
  roleId = record.roleId;
  name = GameNet::textOf(record.name);
  signature = GameNet::textOf(record.signature);
  race = record.race;
  sex = record.sex;
  experience = record.experience;
  vipLevel = record.vipLevel;
  // SetLevel must come before copyStamina, because it stores the old stamina for the report of the new level.
  SetLevel(record.level);

  copyCurrencies(record, *this);
  copyStamina(record, *this);
  copyLineup(record, *this);
  copyStory(record, *this);
  copyDreamland(record, *this);
  copySkills(record, *this);
  copyHeroesAndEquipment(record, *this);
  copyShops(record, *this);
  copyRecharges(record, *this);
  copyRewards(record, *this);
  copyCountdowns(record);

  setBossAttempts(record.bossAttempts);
  isWorldBossAutomatic = record.isWorldBossAutomatic;
  exerciseTimes = record.exerciseTimes;
  robberiesLeft = record.robberiesLeft;
}

}  // namespace Halvorn::Data
