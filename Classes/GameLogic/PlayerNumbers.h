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
  uint8_t race = 0;         // character class: 1 swordsman, 2 sabre fighter, 3 zither player
  uint8_t sex = 0;          // 0 female, 1 male
  uint16_t level = 0;       // changed by CPlayer::SetLevel only
  uint32_t experience = 0;  // within the level
  uint8_t vipLevel = 0;
  uint64_t titles = 0;  // titles that the player owns: bit n for title n + 1
  int32_t title = 0;    // title that the player shows

  // --- Currencies and points
  uint32_t silver = 0;
  uint32_t ingots = 0;
  uint32_t honour = 0;         // buys goods in the arena's shop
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
  int32_t stamina = 0;           // spent on sweeps
  int32_t energy = 0;            // duels left in the arena
  uint32_t staminaRecovery = 0;  // seconds until the next point of stamina, when the last message came
  uint8_t staminaBought = 0;     // purchases of stamina today
  uint8_t energyBought = 0;      // purchases of energy today

  // --- The lineup
  uint8_t openLineupSlots = 0;                     // can be more than kLineupSlots
  std::array<uint8_t, kLineupSlots> starLevels{};  // stars of each slot, 0 to 10

  // Rows of two tables that the player's level has opened. CPlayer::SetLevel counts them.
  int32_t openRealms = 0;           // of heroJinjieData
  int32_t openBattlePositions = 0;  // of battlePosData, at most 4: the stars of so many slots strengthen the lineup

  // --- The story
  uint8_t serverIdleChapter = 0;   // chapter whose idle battles the server runs
  uint8_t storyProcess = 0;        // highest open chapter; one more than exist once the last boss is beaten
  int32_t bossAttempts = 0;        // attempts left at the bosses of the chapters
  uint8_t bossAttemptsBought = 0;  // today
  uint8_t quickBattlesBought = 0;  // today, with the free ones
  uint32_t taskClear = 0;          // grows by 10 with each reward for a cleared chapter; no screen shows it

  // What the server does with the rewards of battles. Bits 0 to 3 sell equipment of quality 1 to 4 at once, bits 5 to 7
  // sell wine, gems and skill books. Bit 4 leaves chests closed and keeps their keys.
  uint8_t battleFlags = 0;

  int32_t lastPlaybackStart = 0;  // start of the last battle, in seconds of the server's clock
  // Seconds to add to engine::steadyClock() for the server's clock. The player can't change the steady clock.
  int32_t clockOffset = 0;

  // --- Sweeps of missions
  // The sweep that runs now: battles of one mission, whose rewards come when the time is up.
  struct {
    uint16_t missionId = 0;  // 0 if no sweep runs
    uint16_t battles = 0;
    uint32_t secondsLeft = 0;
  } missionSweep;
  std::map<uint16_t, int> sweptToday;  // number of swept battles, by mission id
  bool sweepRunning = false;           // sent by the server; the client uses missionSweep instead

  // --- The dreamland and the noble houses
  uint16_t dreamlandProgress = 0;                 // low byte: stages won in this run; high byte: runs ended today
  uint32_t dreamlandSoulPoints = 0;               // soul points left in this run
  std::array<uint8_t, 4> dreamlandPowerLevels{};  // levels of the powers that soul points buy
  uint8_t dreamlandRankAward = 0;                 // 1 if the reward for the best run is claimed

  uint16_t nobleProgress = 0;  // highest open stage, from 1
  uint64_t nobleStages = 0;    // stages won or swept today, which are closed until tomorrow: bit n for stage n + 1
  std::map<uint16_t, GameNet::NobleStageFirstWinner> nobleFirstWins;  // by stage

  int32_t stageSilver = 0;  // silver from the last stage of the dreamland or the noble houses

  // --- Skills and cultivation
  uint8_t explorationCave = 0;          // index of the cave that the next exploration leads to
  uint16_t silverExplorationsLeft = 0;  // today
  uint16_t ingotExplorationsLeft = 0;   // today
  uint16_t skillRefreshes = 0;          // new draws of partners' skills, which raise the price of the next one
  std::vector<GameNet::_SoulMagicTypeInfo> trialChapters;  // ventures (chapters 1 to 3) and heart demons (4 to 7)
  std::vector<GameNet::_SoulMethod> heartMethods;

  // --- Heroes and equipment
  uint16_t freeAptitudeTrainingsLeft = 0;   // today
  uint16_t ingotAptitudeTrainingsLeft = 0;  // today
  uint16_t silverTrainingsToday = 0;        // attribute trainings of partners for silver, at most 500
  uint16_t forgeRefreshes = 0;              // times that the forge has changed its offer today
  uint8_t mountLevel = 0;                   // 0 without a mount
  int8_t bagExpansions = 0;                 // ten more places for equipment each

  // --- Shops and draws
  uint32_t moneyTreeShakes = 0;      // today; each shake buys silver
  uint16_t shopRefreshes = 0;        // times that the player has changed the mall's goods today
  uint16_t honourShopRefreshes = 0;  // the same for the arena's shop
  uint16_t vipShopRefreshes = 0;     // and the VIP shop
  bool shopsStale = true;            // the goods of these shops have to be requested again
  uint16_t silverDrawsLeft = 0;      // today
  uint16_t ingotDrawsMade = 0;       // ever

  // --- Recharges and VIP
  int32_t rechargeTotal = 0;        // money spent on recharges, which decides the VIP level
  uint32_t rechargedOffers = 0;     // offers bought at least once: bit n for offer n + 1
  uint8_t firstRecharge = 0;        // bits 4 to 7: made; bits 0 to 3: its gift is claimed
  uint8_t growGift = 0;             // gift for a second recharge: 0 locked, 1 claimable, 2 claimed
  std::array<GiftCount, 10> gifts;  // recharge gifts, by tier

  // Cards that pay a share of ingots each day: the month card, then the week card. The low byte has the days left, and
  // the high byte isn't 0 if today's share is claimed.
  std::array<uint16_t, 2> vipCards{};
  uint8_t supremacyCard = 0;            // bit 0: active; bit 1: today's share is claimed
  uint8_t isDailyVipRewardClaimed = 0;  // today
  uint32_t vipGifts = 0;                // VIP gifts bought: bit n for that of VIP level n

  // --- Vitality: points for the actions of the day, which open chests
  uint16_t vitality = 0;
  std::array<uint8_t, 100> vitalityDone{};  // times that each action was done, by action - 1
  uint64_t vitalityGifts = 0;               // opened chests: bit n for the chest at 10 x (n + 1) points

  // --- Tasks of the main line
  // Tasks of one kind: bit n for task n + 1.
  struct TaskMask {
    uint32_t claimed = 0;
    uint32_t reached = 0;
  };
  std::array<TaskMask, 9> mainTasks;                    // by kind - 1
  std::array<GameNet::_SRankTarget, 20> rankTargets{};  // arena ranks to reach, in the order of g_szPKTargetArray
  uint16_t mainLineReached = 0;                         // clearance tasks: highest chapter reached
  uint16_t mainLineClaimed = 0;                         // clearance tasks: last chapter whose reward is claimed

  // --- Rewards for signing in
  uint64_t loginRewards = 0;    // claimed this month: bit n for day n, and bit 63 for today
  uint16_t serverOpenDays = 0;  // days since the server was opened, with today
  uint8_t newServerAward = 0;   // gifts claimed of those that each of the server's first days brings

  // Daily rewards of two groups. No screen shows these fields.
  std::array<uint16_t, 2> dailyAwardsClaimed{};              // bit n for reward kind n + 1
  std::array<std::array<uint8_t, 8>, 2> dailyAwardCounts{};  // claims of each kind; begins again after 6

  // --- Other features
  int32_t rank = 0;                                     // in the arena
  uint8_t isWorldBossAutomatic = 0;                     // 1 if the server attacks the world boss for the player
  uint8_t exerciseTimes = 0;                            // uses of the guild's exercise room today
  uint8_t robberiesLeft = 0;                            // today
  std::array<GameNet::_SRedPackInfo, 10> redPackets{};  // on the hub; an empty or opened one has uid 0
  std::map<uint32_t, GameNet::_SDBMail> mails;          // by mail id

  // --- Received objects that a screen still has to show
  using Drops = std::vector<GameNet::_t_SDropItemInfo>;
  Drops lastDrops;                                           // everything in the last drop message
  Drops droppedItems;                                        // the items among them
  Drops rewardDrops;                                         // for the reward popup
  Drops explorationDrops;                                    // everything that explorations have found since the login
  std::vector<GameNet::_t_SMingmenDropItemInfo> sweepDrops;  // for the result of a sweep

  // Drops that arrive when a battle begins, but are shown at its end. Items and equipment join the bag only then.
  Drops battleDrops;
  std::vector<std::array<uint32_t, 5>> battleDropEquips;  // four stats and the open gem slots, by piece in battleDrops
  // Items in battleDrops, by the pile's unique id. The server counts them in their piles from the beginning.
  std::map<uint64_t, uint32_t> pendingDropCounts;
};

// One of the events of a server's first days. Races have goals (levels or combat powers), whose rewards are for the
// first players who reach them.
struct ServerRace {
  int32_t running = 0;   // 1 while the event runs
  int32_t timeLeft = 0;  // seconds
  uint32_t claimed = 0;  // rewards that the player has claimed: bit n for goal n

  // By goal.
  std::vector<int32_t> placesLeft;        // players who can still claim the reward; negative for no limit
  std::vector<std::string> firstPlayers;  // name of the first player who reached it, or empty
  std::vector<int32_t> rewardStates;      // 1 if the player has claimed the reward
};

}  // namespace Halvorn::Data
