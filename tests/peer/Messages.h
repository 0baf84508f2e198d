#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "peer/Bytes.h"
#include "peer/Wire.h"

inline peer::MessageId idOf(const peer::Packet& packet) { return {packet.main, packet.sub}; }

// Returns the number at an offset in the body of a message. The test fails if the body is too short.
template <typename T>
T at(const std::string& body, size_t offset) {
  T value{};
  EXPECT_LE(offset + sizeof value, body.size());
  if (offset + sizeof value <= body.size()) std::memcpy(&value, body.data() + offset, sizeof value);
  return value;
}

// Returns the text in a field of `size` bytes.
inline std::string textAt(const std::string& body, size_t offset, size_t size) {
  return peer::Reader(std::string_view(body).substr(offset)).text(size);
}

// Names for the messages that tests send and receive, and for their fields. Requests.h has the bodies of requests.
namespace message {

// A number in the body of a message. If the body is a list of records, `offset` counts from the beginning of a record.
template <typename T>
struct FieldAt {
  size_t offset;
  T in(const std::string& body, size_t recordBegin = 0) const { return at<T>(body, recordBegin + offset); }
};

// --- Ids ---
//
// The main id and the sub id of each message. A reply has the same ids as its request, unless a comment says otherwise.

using peer::MessageId;

// Entering the game.
inline constexpr MessageId LogIn{1, 6}, ServerList{1, 8}, CreateRole{2, 4}, NoRole{2, 6}, Heartbeat{2, 7},
    EnterGame{2, 29}, Reconnect{2, 31}, RoleList{2, 72};

// The server sends `Refused` in place of a reply if it rejects a request.
inline constexpr MessageId Refused{2, 1};

// The player's role. Each `Balances` message has only one group of numbers, such as the money, the points or the level.
// `Gains` lists the objects that the player receives.
inline constexpr MessageId PlayerRecord{2, 8}, Bag{2, 9}, Chapter{2, 11}, RemovedObjects{2, 13}, Balances{2, 15},
    Gains{2, 16}, RecoveredPoints{2, 21}, NewItems{3, 1};
inline constexpr MessageId SellThings{2, 12}, UseItem{2, 18}, BuyStaminaOrArenaEnergy{2, 22}, EatMeal{2, 32},
    ExpandBag{2, 34};

// Equipment and gems.
inline constexpr MessageId PutOnOrTakeOff{4, 1}, RankUp{4, 2}, Enhance{4, 4}, InsertGem{4, 5}, OpenGemSlot{4, 13},
    RaiseMount{4, 14}, PutOnAndMoveGems{4, 16}, MergeGems{9, 1};
inline constexpr MessageId Smelt{4, 7}, TransferDivine{4, 8}, FeedDivine{4, 9}, ForgeDivine{4, 10}, UseForge{4, 11},
    ViewForge{4, 12};

// Skills.
inline constexpr MessageId ArrangeSkills{6, 1}, FeedSkill{6, 2}, Explore{6, 3}, BuySkillOrBook{6, 4},
    ArrangeArenaSkills{6, 5}, RefreshPartnerSkills{6, 6}, FuseBooks{6, 7}, RaisePartnerSkill{6, 8};

// Heroes. `TrainHero` is for aptitude training and for attribute training.
inline constexpr MessageId Evolve{5, 1}, MoveInLineup{5, 2}, TrainHero{5, 4}, FeedSpirit{5, 7}, BreakThrough{5, 8},
    TransferPower{5, 9}, HeroProperties{5, 10}, TrainSpecially{5, 11}, AcceptSpecialTraining{5, 12}, Recruit{12, 2};

// Acupoints, heart methods and reincarnation. The server also sends `ResetStages` after a reincarnation, because this
// message contains the reward for the stages that the player has won.
inline constexpr MessageId AcupointState{22, 1}, OpenAcupoint{22, 2}, OpenMeridian{22, 3};
inline constexpr MessageId HeartMethods{2, 68}, PractiseMethod{2, 69}, RaiseMethod{2, 70}, ConvertMethod{2, 71};
inline constexpr MessageId SpiritFed{2, 89}, ReincarnationState{2, 90}, ResetStages{2, 91}, DrawProperty{2, 92},
    Reincarnate{2, 93};

// Battles. The server replies with `FightUnits` and `FightRounds` to every request that starts a fight. `StartSweep`
// also requests quick battles, and then has a name of its own here. `BattleReport` has the results of a sweep, of quick
// battles, or of the time away.
inline constexpr MessageId FightInChapter{8, 1}, FightUnits{8, 2}, FightRounds{8, 3}, StartSweep{8, 7},
    BattleReport{8, 8}, BuyBossAttempt{2, 35}, SweepBoss{8, 13};
inline constexpr MessageId StartQuickBattles = StartSweep;
inline constexpr MessageId FightInRiver{8, 5}, FightInValley{8, 6}, RiverDungeons{2, 19}, ResetDungeon{11, 1},
    SweepDungeon{11, 3};
inline constexpr MessageId EnterNobleHouse{8, 14}, NobleHouseProgress{2, 48}, NobleSweepResult{8, 15},
    NobleSweepItems{8, 16};
inline constexpr MessageId FightTrial{8, 17}, TrialSweepResult{8, 18}, TrialSweepRewards{8, 19}, TrialProgress{2, 67},
    FightForReincarnation{8, 20};
inline constexpr MessageId OfferDream{8, 9}, FightDream{8, 10}, RaiseDreamPower{11, 5}, ClaimDreamlandReward{10, 8};
inline constexpr MessageId AttackWorldBoss{8, 11}, WorldBossAttacked{19, 1}, WorldBossRanking{19, 2},
    WorldBossState{19, 3}, Revive{19, 4};

// Arena and season.
inline constexpr MessageId RequestOpponents{10, 1}, Opponents{10, 2}, RankReward{10, 3}, Challenge{10, 4},
    DuelAnnouncement{10, 6}, BestPlayers{10, 9}, EquipmentRanking{10, 10}, SpecialTitles{12, 34};
inline constexpr MessageId SeasonState{2, 81}, JoinSeason{2, 82}, ChangeOpponent{2, 83}, StartDuel{2, 84},
    SeasonShop{2, 85}, DuelResults{2, 87}, ViewLeadHero{2, 95};

// People and mails.
inline constexpr MessageId Announcement{2, 24}, SetSignature{2, 37}, ShowPlayer{2, 38}, Rename{2, 94},
    GameMasterCommand{3, 5};
inline constexpr MessageId AllMails{16, 1}, NewMail{16, 2}, ClaimMail{16, 3}, DeleteMail{16, 4};

// Gifts, cards and tasks.
inline constexpr MessageId MonthCard{2, 40}, SupremeCard{2, 57}, ClaimCardIngots{2, 39}, ClaimSupremeCardIngots{2, 58},
    ClaimVipReward{2, 43}, BuyVipPackage{2, 44}, ClaimServerGift{2, 45}, ClaimGrowthGift{2, 60}, DayOfFirstWeek{2, 46},
    DayOfFirstVipWeek{2, 49};
inline constexpr MessageId SignInState{2, 63}, SignIn{2, 64}, DailyTaskProgress{2, 80}, ClaimDailyTask{2, 66},
    VitalityPoints{14, 1}, OpenVitalityChest{14, 2}, TaskReached{14, 3}, ClaimMainTask{14, 4}, UseCode{14, 5},
    DayGifts{14, 6}, ClaimDayGift{14, 7};
inline constexpr MessageId InvitedPlayers{17, 0}, EnterCode{17, 2}, ClaimableInvitation{17, 3}, ClaimInvitation{17, 4};

// Shops.
inline constexpr MessageId RechargeReceived{12, 8}, ViewMall{12, 10}, RestockMall{12, 12}, BuyInMall{12, 13},
    ViewTreasures{12, 26}, RestockTreasures{12, 27}, BuyTreasures{12, 28}, ShakeMoneyTree{12, 1}, ExchangeGlint{2, 61},
    ClaimRechargeGift{12, 5}, ClaimFirstGift{12, 9};

// Events.
inline constexpr MessageId ListEvents{12, 18}, BuyPack{12, 19}, ClaimDailyRecharge{12, 20}, ClaimForRecharges{12, 21},
    ClaimForHolidayRecharges{12, 22}, DrawAtTurntable{12, 25}, ClaimForSingleRecharge{12, 29},
    ClaimForMonthCard{12, 30}, BuyFund{12, 31}, ClaimFromFund{12, 32}, ExchangeWithMerchant{12, 33};
inline constexpr MessageId RaceState{15, 3}, RaceGoal{15, 4};
inline constexpr MessageId TreasureHunt{23, 1}, DrawTenTimes{23, 3}, ClaimScoreReward{23, 4}, TreasureRanking{23, 5};
inline constexpr MessageId WealthGod{2, 73}, TapWealthGod{2, 74}, ChallengeWealthGod{2, 75}, EndCoolDown{2, 76},
    RaiseWealthGod{2, 77}, ListRedPackets{2, 78}, OpenRedPacket{2, 79};
inline constexpr MessageId EventRedPacket{18, 1}, GrabShare{18, 2}, RedPacketOpened{18, 3}, RankingOfShares{18, 5},
    SharesLeft{18, 6};

// The guild.
inline constexpr MessageId ListGuilds{21, 1}, OwnGuild{21, 2}, JoinGuild{21, 3}, LeaveGuild{21, 4}, CreateGuild{21, 5},
    ExpelMember{21, 6}, ListMembers{21, 7}, FindGuild{21, 9}, ChangePost{21, 10}, CheckIn{21, 11}, Membership{21, 12},
    ViewGuildShop{21, 13}, BuyInGuildShop{21, 14}, ChangeNotice{21, 15}, ChangeRequiredPower{21, 16},
    GuildUpdate{21, 20}, BuildExerciseRoom{21, 23}, Exercise{21, 24}, TakeOverGuild{21, 25};
inline constexpr MessageId ViewGuildDungeon{21, 17}, ResetGuildBoss{21, 18}, AttackGuildBoss{21, 19},
    DamageRanking{21, 21}, GuildBossUpdate{21, 22};

// Trade.
inline constexpr MessageId TradeSkills{24, 1}, LearnTradeSkill{24, 2}, HerbTripState{24, 3}, StartHerbTrip{24, 4},
    HerbTripReport{24, 5}, CollectHerbs{24, 6};
inline constexpr MessageId BuildCamp{25, 1}, StartEscort{25, 2}, JoinEscort{25, 3}, ViewEscort{25, 4},
    SearchEscort{25, 5}, RobEscort{25, 6}, CollectEarnings{25, 7}, EscortReport{25, 8}, ListEscorts{25, 9},
    RobberiesLeft{25, 10}, EscortUpdate{25, 11};

// --- Fields ---

inline constexpr FieldAt<int32_t> kReason{0};  // field of Refused

constexpr size_t kPlayerNameSize = 24, kAccountNameSize = 40;  // sizes of text fields

// In PlayerRecord.
inline constexpr FieldAt<uint16_t> kPlayerLevel{2};
inline constexpr FieldAt<uint32_t> kRoleId{78};

// In Balances. `kValueGroup` says which group of numbers the message contains. Each of the other fields is only in the
// messages with the group in its comment.
enum ValueGroup : uint8_t { Money = 0, Level = 5 };
inline constexpr FieldAt<uint8_t> kValueGroup{0};
inline constexpr FieldAt<uint32_t> kSilver{5}, kIngots{9};  // money
inline constexpr FieldAt<uint32_t> kHonour{13};             // points
inline constexpr FieldAt<uint16_t> kNewLevel{5};            // level
inline constexpr FieldAt<uint8_t> kNewVipLevel{11};         // level

// In Bag. The message begins with the numbers of its items, pieces of equipment, skills and heroes. Then come the
// records of all items, followed by those of the pieces, of the skills and of the heroes.
inline constexpr FieldAt<uint16_t> kItemCount{0}, kPieceCount{2}, kSkillCount{4}, kHeroCount{6};
constexpr size_t kBagHeadSize = 8, kItemSize = 15, kPieceSize = 76, kSkillSize = 19, kHeroSize = 234;
constexpr size_t kFirstInBag = kBagHeadSize;  // offset of the first record
inline constexpr FieldAt<uint64_t> kUid{3};   // in the record of an item or a piece

// In the record of a piece.
inline constexpr FieldAt<uint16_t> kPieceId{0}, kEnhancement{13}, kFirstDivine{58}, kSecondDivine{60},
    kActiveDivine{66};
inline constexpr FieldAt<int32_t> kFirstStat{42};

// Return the offsets of the first skill and of the first hero in a Bag message.
inline size_t skillsAt(const std::string& bag) {
  return kBagHeadSize + kItemSize * kItemCount.in(bag) + kPieceSize * kPieceCount.in(bag);
}
inline size_t heroesAt(const std::string& bag) { return skillsAt(bag) + kSkillSize * kSkillCount.in(bag); }

// Returns a battle property from HeroProperties. `property` is one of peer::Properties::Index.
inline float propertyIn(const std::string& heroProperties, size_t property) {
  constexpr size_t kFirstProperty = 24;
  return at<float>(heroProperties, kFirstProperty + sizeof(float) * property);
}

// In FightRounds. A victory has one to three stars, and a defeat none.
inline constexpr FieldAt<uint8_t> kStars{2};
inline bool isVictory(const std::string& fightRounds) { return kStars.in(fightRounds) > 0; }

}  // namespace message
