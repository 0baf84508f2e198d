#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

constexpr size_t kLineupSlots = 7;
constexpr uint16_t kHighestLevel = 100;

// Number of times that the player has claimed one of the gifts for recharges, and the number that his recharges allow.
struct GiftCount {
  uint8_t taken = 0;
  uint8_t allowed = 0;
};

// Everything that the client stores about the signed-in player, except the objects that he owns: level, currencies,
// progress, counters of the day, mails and so on. The game server sends most of it with the login
// (CPlayer::InitializeActorData) and changes it with its replies. Counters of "today" start again at the server's
// midnight. A logout resets all fields to these starting values.
struct PlayerNumbers {
  // --- The role

  uint32_t roleId = 0;  // role id, also the player's invitation code
  std::string name;
  std::string signature;
  uint8_t sex = 0;  // 0 female, 1 male
  // Character class: 1 swordsman, 2 sabre fighter, 3 zither player.
  uint8_t race = 0;

  uint16_t level = 0;       // changed only by CPlayer::SetLevel
  uint32_t experience = 0;  // experience within the level
  uint8_t vipLevel = 0;

  // Titles that the player owns (bit n for title n + 1), and the one that he shows.
  uint64_t titles = 0;
  int32_t title = 0;

  // --- Currencies and points

  uint32_t silver = 0;
  uint32_t ingots = 0;
  uint32_t honour = 0;         // currency of the arena's shop
  uint32_t heraldry = 0;       // currency from world bosses
  int32_t smeltingPoints = 0;  // points from smelted equipment
  uint32_t skillPoints = 0;    // currency for skill books

  // Points from duels and world bosses. The server stores one number and sends it for both fields. In the client, the
  // forge spends `forgePoints`, and stars for the slots of the lineup cost `realmPoints`.
  uint32_t forgePoints = 0;
  uint32_t realmPoints = 0;

  // The player's balance in glint, the currency of the platform that sells the game, and the part of it that he can
  // exchange for ingots.
  uint32_t glint = 0;
  uint32_t exchangeableGlint = 0;

  // --- Stamina and arena energy

  int32_t stamina = 0;           // points that pay for sweeps
  int32_t energy = 0;            // arena duels left
  uint8_t staminaPurchases = 0;  // today's purchases of stamina
  uint8_t energyPurchases = 0;   // today's purchases of energy
  // Seconds until the next point of stamina, counted when the last message arrived. The client doesn't count them down.
  uint32_t secondsUntilStamina = 0;

  // --- The lineup

  // Number of open slots. The server can send more than kLineupSlots.
  uint8_t openLineupSlots = 0;
  std::array<uint8_t, kLineupSlots> starLevels{};  // stars of each slot, 0 to 10

  // Number of slots whose stars count. These stars strengthen all heroes of the lineup. The number depends on the
  // player's level and is at most 4, so it can be lower than openLineupSlots.
  int32_t openBattlePositions = 0;
  // Number of rows of tables().heroJinjieData that the player's level has opened. Nothing uses it yet.
  int32_t openRealms = 0;

  // --- The story

  // Chapter of the idle battles (battles that start by themselves, again and again), as the server last reported it.
  // CampaignState::LastSelectChapter is the one that the player has chosen.
  uint8_t serverIdleChapter = 0;
  // Highest open chapter. After the last boss, it is one more than the number of chapters.
  uint8_t highestOpenChapter = 0;

  int32_t bossAttempts = 0;        // attempts left at chapters' bosses
  uint8_t bossAttemptsBought = 0;  // attempts bought today
  uint8_t quickBattlesToday = 0;   // today's quick battles, free or bought

  // Settings for the rewards of battles, which the server applies. Bits 0 to 3: sell equipment of quality 1 to 4 at
  // once. Bit 4: leave chests closed, so that they use no keys. Bits 5 to 7: sell wine, gems and skill books at once.
  uint8_t lootSettings = 0;

  // Grows by 10 with each claimed reward for a cleared chapter. No screen shows it.
  uint32_t chapterClearPoints = 0;

  // --- The server's clock

  // Difference between the server's clock and engine::steadyClock(), in seconds. The steady clock is used because the
  // player can't change it.
  int32_t clockOffset = 0;
  // Start of the last battle, in seconds of the server's clock.
  int32_t lastPlaybackStart = 0;

  // --- Sweeps of missions

  // The current sweep, which collects the rewards of several battles without showing them. The rewards arrive when the
  // time is up.
  struct {
    uint16_t missionId = 0;  // 0 without a sweep
    uint16_t battles = 0;
    uint32_t secondsLeft = 0;
  } missionSweep;

  std::map<uint16_t, int> sweptToday;  // number of battles, by mission id
  // Sent by the server, but unused. `missionSweep` says whether a sweep is running.
  bool sweepRunning = false;

  // --- The dreamland and the noble houses

  // Stages won in this run (low byte) and runs ended today (high byte). DreamlandRun has functions for them.
  uint16_t dreamlandProgress = 0;
  uint32_t dreamlandSoulPoints = 0;               // points left in this run
  std::array<uint8_t, 4> dreamlandPowerLevels{};  // powers bought for soul points
  // 1 if the player has claimed the reward for his best run so far.
  uint8_t isDreamlandRewardClaimed = 0;

  uint16_t highestOpenNobleStage = 0;  // highest open stage, from 1
  // Stages that the player has won or swept today, and that are closed until tomorrow: bit n for stage n + 1.
  uint64_t nobleStagesDoneToday = 0;
  std::map<uint16_t, GameNet::NobleStageFirstWinner> nobleFirstWins;  // key: number of the stage

  // Silver from the last stage of the dreamland or the noble houses.
  int32_t stageSilver = 0;

  // --- Skills and cultivation

  uint8_t explorationCave = 0;          // index of the next cave
  uint16_t silverExplorationsLeft = 0;  // explorations for silver left today
  uint16_t ingotExplorationsLeft = 0;   // explorations for ingots left today
  // Number of times that the player has paid for new skills of a partner. Each time raises the next price.
  uint16_t skillReplacements = 0;

  std::vector<GameNet::_SoulMagicTypeInfo> trialChapters;
  std::vector<GameNet::_SoulMethod> heartMethods;

  // --- Heroes and equipment

  uint16_t freeAptitudeTrainingsLeft = 0;   // free trainings left today
  uint16_t ingotAptitudeTrainingsLeft = 0;  // trainings for ingots left today
  uint16_t silverTrainingsToday = 0;        // attribute trainings, at most 500
  uint16_t forgeRefreshes = 0;              // today's new forge offers
  uint8_t mountLevel = 0;                   // 0 without a mount
  int8_t bagExpansions = 0;                 // each adds room for ten pieces

  // --- Shops and draws

  uint32_t moneyTreeShakes = 0;  // today's purchases of silver

  // Number of times that the player has paid for new goods today: in the mall, the arena's shop and the VIP shop.
  uint16_t shopRefreshes = 0;
  uint16_t honourShopRefreshes = 0;
  uint16_t vipShopRefreshes = 0;
  // Whether the client must request the goods of these shops, because it has none or only outdated ones.
  bool shopsStale = true;

  uint16_t silverDrawsLeft = 0;  // draws for silver left today
  uint16_t ingotDrawsMade = 0;   // all draws for ingots so far

  // --- Recharges (purchases of ingots for real money) and VIP

  int32_t rechargeTotal = 0;        // decides the VIP level
  uint32_t rechargedOffers = 0;     // offers bought: bit n for offer n + 1
  std::array<GiftCount, 10> gifts;  // gifts for recharges, by tier
  // Bits about the player's first recharge. If any of bits 4 to 7 is set, he has made it. If any of bits 0 to 3 is set,
  // he has claimed the gift for it.
  uint8_t firstRecharge = 0;
  // Gift for a second recharge: 0 locked, 1 claimable, 2 claimed.
  uint8_t growGift = 0;

  // The month card and the week card, which give ingots each day. The low byte is the number of days left. The high
  // byte isn't 0 if today's ingots are claimed.
  std::array<uint16_t, 2> vipCards{};
  // A card that gives ingots each day for ever. Bit 0 is set if the player has it, and bit 1 if today's ingots are
  // claimed.
  uint8_t supremeCard = 0;

  uint8_t isDailyVipRewardClaimed = 0;
  uint32_t vipGifts = 0;  // gifts bought: bit n for VIP level n

  // --- Vitality: points for daily actions, which open chests

  uint16_t vitality = 0;
  // How often the player has done each daily action today, indexed by number of the action - 1.
  std::array<uint8_t, 100> dailyActionCounts{};
  // Opened chests: bit n for the chest that opens at 10 * (n + 1) points.
  uint64_t openedVitalityChests = 0;

  // --- Tasks of the main line

  // Tasks of one kind. Bit n of each mask stands for task n + 1.
  struct TaskMask {
    uint32_t claimed = 0;
    uint32_t reached = 0;
  };
  std::array<TaskMask, 9> mainTasks;  // indexed by kind of task - 1

  // Tasks that ask for a rank in the arena, in the order of g_szPKTargetArray.
  std::array<GameNet::_SRankTarget, 20> rankTargets{};

  // Progress in the clearance tasks, which ask the player to reach one chapter after the other: the highest chapter
  // that he has reached, and the last chapter whose reward he has claimed.
  uint16_t clearanceReached = 0;
  uint16_t clearanceClaimed = 0;

  // --- Rewards for signing in

  // Rewards claimed this month: bit n for day n. Bit 63 is set if today's reward is claimed.
  uint64_t loginRewards = 0;

  // Gifts for the server's first days, one each day: the number of the current day, from 1, and the number of gifts
  // that the player has claimed.
  uint16_t serverOpenDays = 0;
  uint8_t newServerAward = 0;

  // Daily rewards, in two groups: a mask of the claimed ones (bit n for reward kind n + 1), and the number of claims of
  // each kind. No screen shows them.
  std::array<uint16_t, 2> dailyAwardsClaimed{};
  std::array<std::array<uint8_t, 8>, 2> dailyAwardCounts{};

  // --- Other features

  int32_t rank = 0;           // rank in the arena
  uint8_t exerciseTimes = 0;  // today's exercises in the guild
  uint8_t robberiesLeft = 0;  // robberies left today
  // 1 if the server attacks the world boss for the player.
  uint8_t isWorldBossAutomatic = 0;
  // Red packets on the hub. An empty place, or a packet that the player has opened, has the unique id 0.
  std::array<GameNet::_SRedPackInfo, 10> redPackets{};
  std::map<uint32_t, GameNet::_SDBMail> mails;  // key: mail id

  // --- Received objects that a screen still has to show

  using Drops = std::vector<GameNet::_t_SDropItemInfo>;
  Drops lastDrops;         // all objects of the last drop message
  Drops lastItemDrops;     // items of the last drop message
  Drops rewardDrops;       // objects for the reward popup
  Drops explorationDrops;  // rewards of all explorations since the login
  std::vector<GameNet::_t_SMingmenDropItemInfo> sweepDrops;

  // Drops of the current battle. They arrive when the battle begins, but the client shows them at its end. Skills and
  // heroes are added to the player's objects at once, items and equipment only at the end.
  Drops pendingDrops;
  // Four stats and the number of open gem slots of each piece of equipment in pendingDrops.
  std::vector<std::array<uint32_t, 5>> pendingEquipStats;
  // Number of items in pendingDrops, by the unique id of their pile. In the server's piles, these items are already
  // counted: see CPlayer::CountWithoutPendingDrops.
  std::map<uint64_t, uint32_t> pendingDropCounts;
};

// One of the events of a server's first days; see CPlayer::FindServerEvent. Two of them are races: the reward for a
// goal (a level or a combat power) is only for the first players who reach it.
struct ServerEvent {
  int32_t running = 0;   // 1 while the event runs
  int32_t timeLeft = 0;  // seconds; negative after the end
  uint32_t claimed = 0;  // claimed rewards: bit n for goal n

  // Lists with a value for each goal of a race:
  std::vector<int32_t> placesLeft;        // rewards left; negative for no limit
  std::vector<std::string> firstPlayers;  // the winner's name, or empty
  std::vector<int32_t> rewardStates;      // 1 if the reward is claimed
};

}  // namespace Halvorn::Data
