#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <vector>

#include "tests/peer/Messages.h"

// Further names for messages that tests send and receive. Messages.h has the others.
namespace message {

// Login and the role.
inline constexpr MessageId ServerList{1, 8}, RemovedObjects{2, 13}, RecoveredPoints{2, 21}, Announcement{2, 24},
    Reconnect{2, 31}, RoleList{2, 72};
// Rewards and people.
inline constexpr MessageId EatMeal{2, 32}, SetSignature{2, 37}, MonthCard{2, 40}, SupremeCard{2, 57},
    SignInState{2, 63}, SignIn{2, 64}, SeasonShop{2, 85}, Rename{2, 94}, NewItems{3, 1}, GameMasterCommand{3, 5},
    UseCode{14, 5}, RaceState{15, 3}, RaceGoal{15, 4}, AllMails{16, 1}, NewMail{16, 2}, ClaimMail{16, 3},
    DeleteMail{16, 4}, GrabShare{18, 2}, RedPacketOpened{18, 3}, RankingOfShares{18, 5}, SharesLeft{18, 6};
// Heroes.
inline constexpr MessageId FeedSpirit{5, 7}, BreakThrough{5, 8}, TransferPower{5, 9}, TrainSpecially{5, 11},
    AcceptSpecialTraining{5, 12};
// Heart methods and reincarnation.
inline constexpr MessageId HeartMethods{2, 68}, PractiseMethod{2, 69}, RaiseMethod{2, 70}, ConvertMethod{2, 71},
    SpiritFed{2, 89};
// Skills.
inline constexpr MessageId ArrangeSkills{6, 1}, FeedSkill{6, 2}, Explore{6, 3}, BuySkillOrBook{6, 4},
    ArrangeArenaSkills{6, 5}, RefreshPartnerSkills{6, 6}, RaisePartnerSkill{6, 8};
// Battles.
inline constexpr MessageId FightTrial{8, 17}, TrialSweepResult{8, 18}, TrialSweepRewards{8, 19},
    FightForReincarnation{8, 20}, TrialProgress{2, 67};
// Arena.
inline constexpr MessageId ClaimDreamlandReward{10, 8}, EquipmentRanking{10, 10};
// Shops.
inline constexpr MessageId RechargeReceived{12, 8}, ViewMall{12, 10}, RestockMall{12, 12}, BuyInMall{12, 13},
    ViewTreasures{12, 26}, BuyTreasures{12, 28};
// Guild.
inline constexpr MessageId ListGuilds{21, 1}, OwnGuild{21, 2}, LeaveGuild{21, 4}, CreateGuild{21, 5},
    ExpelMember{21, 6}, ChangePost{21, 10}, CheckIn{21, 11}, Membership{21, 12}, ViewGuildShop{21, 13},
    BuyInGuildShop{21, 14}, ChangeNotice{21, 15}, ChangeRequiredPower{21, 16}, ViewGuildDungeon{21, 17},
    DamageRanking{21, 21}, GuildBossUpdate{21, 22}, BuildExerciseRoom{21, 23}, Exercise{21, 24}, TakeOverGuild{21, 25};
// Trade.
inline constexpr MessageId TradeSkills{24, 1}, HerbTripState{24, 3}, StartHerbTrip{24, 4}, HerbTripReport{24, 5},
    CollectHerbs{24, 6}, StartEscort{25, 2}, JoinEscort{25, 3}, ViewEscort{25, 4}, SearchEscort{25, 5},
    RobEscort{25, 6}, CollectEarnings{25, 7}, ListEscorts{25, 9}, RobberiesLeft{25, 10}, EscortUpdate{25, 11};

}  // namespace message

using MessageIds = std::vector<peer::MessageId>;

// The replies to a refused request.
inline const MessageIds kRefused{message::Refused};

// Match a list of message ids that begins with `ids`, or that contains them one after the other.
MATCHER_P(StartsWithMessages, ids, "") {
  return arg.size() >= ids.size() && std::equal(ids.begin(), ids.end(), arg.begin());
}
MATCHER_P(ContainsMessages, ids, "") { return !std::ranges::search(arg, ids).empty(); }
