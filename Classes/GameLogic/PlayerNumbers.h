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
constexpr uint16_t kHighestLevel = 100;  // that a player can reach

// Counts for one of the gifts that recharges bring.
struct GiftCount {
  uint8_t taken = 0;    // claims so far
  uint8_t allowed = 0;  // claims that the recharges allow
};

// The signed-in player's values: level, currencies, progress and the counters of the day. The game server sends them
// with the login (CPlayer::InitializeActorData) and changes them with its replies. "Today" ends at the server's
// midnight. Signing out resets them to these starting values.
struct PlayerNumbers {
  // --- The role
  uint32_t roleId = 0;  // also the player's invitation code
  std::string name;
  std::string signature;
  uint8_t sex = 0;  // 0 female, 1 male
  // Character class: 1 swordsman, 2 sabre fighter, 3 zither player.
  uint8_t race = 0;

  uint16_t level = 0;       // changed by CPlayer::SetLevel only
  uint32_t experience = 0;  // within the level
  uint8_t vipLevel = 0;

  // Titles that the player owns (bit n for title n + 1), and the one that he shows.
  uint64_t titles = 0;
  int32_t title = 0;

  // --- Currencies and points
  uint32_t silver = 0;
  uint32_t ingots = 0;
  uint32_t honour = 0;         // buys goods in the arena
  uint32_t heraldry = 0;       // paid by world bosses
  int32_t smeltingPoints = 0;  // gained by smelting equipment
  uint32_t skillPoints = 0;    // buy skill books

  // Points from duels and world bosses. The servers keep one balance and send it for both fields: forging spends
  // `forgePoints`, and stars for the lineup's slots spend `realmPoints`.
  uint32_t forgePoints = 0;
  uint32_t realmPoints = 0;

  // Balance in the currency of the platform that sells the game, and the part of it that can be exchanged for ingots.
  uint32_t glint = 0;
  uint32_t exchangeableGlint = 0;

  // --- Stamina and arena energy
  int32_t stamina = 0;        // spent on sweeps
  int32_t energy = 0;         // duels left in the arena
  uint8_t staminaBought = 0;  // purchases of stamina today
  uint8_t energyBought = 0;   // purchases of energy today
  // Seconds until the next point of stamina, as the last message said. Nothing counts them down.
  uint32_t staminaRecovery = 0;

  // --- The lineup
  uint8_t openLineupSlots = 0;                     // can be more than kLineupSlots
  std::array<uint8_t, kLineupSlots> starLevels{};  // stars of each slot, 0 to 10

  // Number of realms (rows of heroJinjieData) that the player's level has opened.
  int32_t openRealms = 0;
  // Number of battle positions (rows of battlePosData) that the player's level has opened, at most 4. The stars of as
  // many slots strengthen all heroes in the lineup.
  int32_t openBattlePositions = 0;

  // --- The story
  uint8_t serverIdleChapter = 0;  // chapter whose idle battles run
  // Highest open chapter. After the last boss, it is one more than the number of chapters.
  uint8_t storyProcess = 0;

  int32_t bossAttempts = 0;        // attempts left at chapters' bosses
  uint8_t bossAttemptsBought = 0;  // today
  uint8_t quickBattlesBought = 0;  // today, with the free ones

  // What the server does with the rewards of battles. Bits 0 to 3 sell equipment of quality 1 to 4 at once, bits 5 to 7
  // sell wine, gems and skill books. Bit 4 leaves chests closed and keeps their keys.
  uint8_t battleFlags = 0;

  // Start of the last battle, in seconds of the server's clock.
  int32_t lastPlaybackStart = 0;
  // The server's clock minus engine::steadyClock(), in seconds. The player can't change the steady clock.
  int32_t clockOffset = 0;

  // Grows by 10 with each reward for a cleared chapter. No screen shows it.
  uint32_t taskClear = 0;

  // --- Sweeps of missions
  // The sweep that runs now: battles of one mission, whose rewards come when the time is up.
  struct {
    uint16_t missionId = 0;  // 0 if no sweep runs
    uint16_t battles = 0;
    uint32_t secondsLeft = 0;
  } missionSweep;

  std::map<uint16_t, int> sweptToday;  // number of battles, by mission id
  bool sweepRunning = false;           // unused; see missionSweep

  // --- The dreamland and the noble houses
  // Use DreamlandRun to read this field. Its low byte has the stages won in this run, its high byte the runs ended
  // today.
  uint16_t dreamlandProgress = 0;
  uint32_t dreamlandSoulPoints = 0;               // left in this run
  std::array<uint8_t, 4> dreamlandPowerLevels{};  // bought for soul points
  // 1 if the player has claimed the reward for his best run.
  uint8_t dreamlandRankAward = 0;

  uint16_t nobleProgress = 0;  // highest open stage, from 1
  // Stages that the player has won or swept today (bit n for stage n + 1). They are closed until tomorrow.
  uint64_t nobleStages = 0;
  std::map<uint16_t, GameNet::NobleStageFirstWinner> nobleFirstWins;  // by stage

  // Silver from the last stage of the dreamland or the noble houses.
  int32_t stageSilver = 0;

  // --- Skills and cultivation
  uint8_t explorationCave = 0;          // index of the next cave
  uint16_t silverExplorationsLeft = 0;  // today
  uint16_t ingotExplorationsLeft = 0;   // today
  // How often the player has had the skills of partners drawn anew. Each time raises the price of the next one.
  uint16_t skillRefreshes = 0;

  // Trials: the ventures (chapters 1 to 3) and the heart demons (4 to 7).
  std::vector<GameNet::_SoulMagicTypeInfo> trialChapters;
  std::vector<GameNet::_SoulMethod> heartMethods;

  // --- Heroes and equipment
  uint16_t freeAptitudeTrainingsLeft = 0;   // today
  uint16_t ingotAptitudeTrainingsLeft = 0;  // today
  uint16_t silverTrainingsToday = 0;        // attribute trainings, at most 500
  uint16_t forgeRefreshes = 0;              // new offers of the forge today
  uint8_t mountLevel = 0;                   // 0 without a mount
  int8_t bagExpansions = 0;                 // ten places for equipment each

  // --- Shops and draws
  uint32_t moneyTreeShakes = 0;  // today; each one buys silver

  // How often the player has changed the goods today: in the mall, the arena's shop and the VIP shop.
  uint16_t shopRefreshes = 0;
  uint16_t honourShopRefreshes = 0;
  uint16_t vipShopRefreshes = 0;
  // The goods of these shops are unknown or outdated, so they have to be requested.
  bool shopsStale = true;

  uint16_t silverDrawsLeft = 0;  // today
  uint16_t ingotDrawsMade = 0;   // ever

  // --- Recharges and VIP
  int32_t rechargeTotal = 0;        // money; decides the VIP level
  uint32_t rechargedOffers = 0;     // offers bought so far: bit n for offer n + 1
  std::array<GiftCount, 10> gifts;  // recharge gifts, by tier
  // Bits 4 to 7 aren't 0 once the player has recharged, and bits 0 to 3 once he has claimed the gift for it.
  uint8_t firstRecharge = 0;
  // Gift for a second recharge: 0 locked, 1 claimable, 2 claimed.
  uint8_t growGift = 0;

  // Cards that pay a share of ingots each day: the month card, then the week card. The low byte has the days left, and
  // the high byte isn't 0 if today's share is claimed.
  std::array<uint16_t, 2> vipCards{};
  // The same for a card without end. Bit 0 is set if the player has the card, and bit 1 if today's share is claimed.
  uint8_t supremacyCard = 0;

  uint8_t isDailyVipRewardClaimed = 0;  // today
  uint32_t vipGifts = 0;                // bought gifts: bit n for VIP level n

  // --- Vitality: points for daily actions, which open chests
  uint16_t vitality = 0;
  std::array<uint8_t, 100> vitalityDone{};  // number of actions, by action - 1
  // Opened chests: bit n for the chest at 10 x (n + 1) points.
  uint64_t vitalityGifts = 0;

  // --- Tasks of the main line
  // Tasks of one kind: bit n for task n + 1.
  struct TaskMask {
    uint32_t claimed = 0;
    uint32_t reached = 0;
  };
  std::array<TaskMask, 9> mainTasks;  // by kind - 1

  // Tasks that ask for a rank in the arena, in the order of g_szPKTargetArray.
  std::array<GameNet::_SRankTarget, 20> rankTargets{};

  // Clearance tasks ask for one chapter after the other. These are the highest chapter that the player has reached, and
  // the last one whose reward he has claimed.
  uint16_t mainLineReached = 0;
  uint16_t mainLineClaimed = 0;

  // --- Rewards for signing in
  // Rewards claimed this month: bit n for day n. Bit 63 is set if today's reward is claimed.
  uint64_t loginRewards = 0;

  // Each of the server's first days brings a gift. These are the current day, from 1, and the number of claimed gifts.
  uint16_t serverOpenDays = 0;
  uint8_t newServerAward = 0;

  // Daily rewards, in two groups: the claimed ones (bit n for reward kind n + 1), and the number of claims of each
  // kind. No screen shows them.
  std::array<uint16_t, 2> dailyAwardsClaimed{};
  std::array<std::array<uint8_t, 8>, 2> dailyAwardCounts{};

  // --- Other features
  int32_t rank = 0;           // in the arena
  uint8_t exerciseTimes = 0;  // uses of the guild's exercise room today
  uint8_t robberiesLeft = 0;  // today
  // 1 if the server attacks the world boss for the player.
  uint8_t isWorldBossAutomatic = 0;
  // Red packets on the hub. The unique id is 0 if the place is empty, or the player has opened the packet.
  std::array<GameNet::_SRedPackInfo, 10> redPackets{};
  std::map<uint32_t, GameNet::_SDBMail> mails;  // by mail id

  // --- Received objects that a screen still has to show
  using Drops = std::vector<GameNet::_t_SDropItemInfo>;
  Drops lastDrops;         // objects in the last drop message
  Drops droppedItems;      // items in the last drop message
  Drops rewardDrops;       // for the reward popup
  Drops explorationDrops;  // from all explorations since the login
  std::vector<GameNet::_t_SMingmenDropItemInfo> sweepDrops;

  // Drops that arrive when a battle begins, but are shown at its end. Items and equipment join the bag only then.
  Drops battleDrops;
  // Four stats and the number of open gem slots, for each piece of equipment in battleDrops.
  std::vector<std::array<uint32_t, 5>> battleDropEquips;
  // Number of items in battleDrops, by the pile's unique id. The server counts them in their piles from the beginning.
  std::map<uint64_t, uint32_t> pendingDropCounts;
};

// One of the events of a server's first days. Races have goals (levels or combat powers), whose rewards are for the
// first players who reach them.
struct ServerRace {
  int32_t running = 0;   // 1 while the event runs
  int32_t timeLeft = 0;  // seconds
  uint32_t claimed = 0;  // claimed rewards: bit n for goal n

  // By goal: the number of players who can still claim the reward (negative for no limit), the first player who has
  // reached the goal (empty for nobody), and whether the player has claimed the reward (1 or 0).
  std::vector<int32_t> placesLeft;
  std::vector<std::string> firstPlayers;
  std::vector<int32_t> rewardStates;
};

}  // namespace Halvorn::Data
