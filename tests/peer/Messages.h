#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "peer/Bytes.h"
#include "peer/Wire.h"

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

// Names for the messages that tests send and receive, and for their fields.
namespace message {

// A number in the body of a message, or in one of its records.
template <typename T>
struct Field {
  size_t offset;
  T in(const std::string& body, size_t recordBegin = 0) const { return at<T>(body, recordBegin + offset); }
};

// --- Ids ---
//
// A reply has the same id as its request, unless a comment says otherwise.

using peer::MessageId;

// Entering the game.
inline constexpr MessageId LogIn{1, 6}, CreateRole{2, 4}, NoRole{2, 6}, Heartbeat{2, 7}, EnterGame{2, 29};

// The player's role. `Balances` contains the money, the points or the level, and `Gains` the things that he receives.
inline constexpr MessageId Refused{2, 1}, PlayerRecord{2, 8}, Bag{2, 9}, Chapter{2, 11}, Balances{2, 15}, Gains{2, 16};
inline constexpr MessageId SellThings{2, 12}, UseItem{2, 18}, BuyEnergy{2, 22}, ExpandBag{2, 34}, ShowPlayer{2, 38};

// Equipment, gems and skills.
inline constexpr MessageId PutOnOrTakeOff{4, 1}, RankUp{4, 2}, Enhance{4, 4}, InsertGem{4, 5}, OpenGemSlot{4, 13},
    RaiseMount{4, 14}, PutOnAndMoveGems{4, 16}, MergeGems{9, 1}, FuseBooks{6, 7};
inline constexpr MessageId Smelt{4, 7}, TransferDivine{4, 8}, FeedDivine{4, 9}, ForgeDivine{4, 10}, UseForge{4, 11},
    ViewForge{4, 12};

// Heroes and cultivation.
inline constexpr MessageId Evolve{5, 1}, MoveInLineup{5, 2}, TrainHero{5, 4}, HeroProperties{5, 10}, Recruit{12, 2};
inline constexpr MessageId AcupointState{22, 1}, OpenAcupoint{22, 2}, OpenMeridian{22, 3};
inline constexpr MessageId ReincarnationState{2, 90}, ResetStages{2, 91}, DrawProperty{2, 92}, Reincarnate{2, 93};

// Battles. Units and rounds are the reply to every request that starts a fight. `StartSweep` also requests quick
// battles. `BattleReport` has the results of a sweep, of quick battles, or of the time away.
inline constexpr MessageId FightInChapter{8, 1}, FightUnits{8, 2}, FightRounds{8, 3}, StartSweep{8, 7},
    BattleReport{8, 8}, BuyBossAttempt{2, 35}, SweepBoss{8, 13};
inline constexpr MessageId FightInRiver{8, 5}, FightInValley{8, 6}, RiverDungeons{2, 19}, ResetDungeon{11, 1},
    SweepDungeon{11, 3};
inline constexpr MessageId EnterNobleHouse{8, 14}, NobleHouseProgress{2, 48}, NobleSweepResult{8, 15},
    NobleSweepItems{8, 16};
inline constexpr MessageId OfferDream{8, 9}, FightDream{8, 10}, RaiseDreamPower{11, 5};
inline constexpr MessageId AttackWorldBoss{8, 11}, AttackOfAnyone{19, 1}, WorldBossRanking{19, 2},
    WorldBossState{19, 3}, Revive{19, 4};

// Arena and season.
inline constexpr MessageId RequestOpponents{10, 1}, Opponents{10, 2}, RankReward{10, 3}, Challenge{10, 4},
    DuelAnnouncement{10, 6}, BestPlayers{10, 9}, SpecialTitles{12, 34};
inline constexpr MessageId SeasonState{2, 81}, JoinSeason{2, 82}, ChangeOpponent{2, 83}, StartDuel{2, 84},
    DuelResults{2, 87}, ViewLeadHero{2, 95};

// Gifts and tasks.
inline constexpr MessageId ClaimCardIngots{2, 39}, ClaimSupremeCardIngots{2, 58}, ClaimVipReward{2, 43},
    BuyVipPackage{2, 44}, ClaimServerGift{2, 45}, ClaimGrowthGift{2, 60}, DayOfFirstVipWeek{2, 49};
inline constexpr MessageId DailyTaskProgress{2, 80}, ClaimDailyTask{2, 66}, VitalityPoints{14, 1},
    OpenVitalityChest{14, 2}, TaskReached{14, 3}, ClaimMainTask{14, 4}, DayGifts{14, 6}, ClaimDayGift{14, 7};
inline constexpr MessageId InvitedPlayers{17, 0}, EnterCode{17, 2}, ClaimableInvitation{17, 3}, ClaimInvitation{17, 4};

// Shops and events.
inline constexpr MessageId ShakeMoneyTree{12, 1}, RestockTreasures{12, 27}, ExchangeGlint{2, 61},
    ClaimRechargeGift{12, 5}, ClaimFirstGift{12, 9};
inline constexpr MessageId ListEvents{12, 18}, BuyPack{12, 19}, ClaimDailyRecharge{12, 20}, ClaimForRecharges{12, 21},
    ClaimForHolidayRecharges{12, 22}, DrawAtTurntable{12, 25}, ClaimForSingleRecharge{12, 29},
    ClaimForMonthCard{12, 30}, BuyFund{12, 31}, ClaimFromFund{12, 32}, ExchangeWithMerchant{12, 33};
inline constexpr MessageId TreasureHunt{23, 1}, DrawTenTimes{23, 3}, ClaimScoreReward{23, 4}, TreasureRanking{23, 5};
inline constexpr MessageId WealthGod{2, 73}, TapWealthGod{2, 74}, ChallengeWealthGod{2, 75}, EndCoolDown{2, 76},
    RaiseWealthGod{2, 77}, ListRedPackets{2, 78}, OpenRedPacket{2, 79}, EventRedPacket{18, 1};

// The guild.
inline constexpr MessageId JoinGuild{21, 3}, ListMembers{21, 7}, FindGuild{21, 9}, ResetGuildBoss{21, 18},
    AttackGuildBoss{21, 19}, GuildUpdate{21, 20}, LearnTradeSkill{24, 2}, BuildCamp{25, 1}, EscortReport{25, 8};

// --- Fields ---

inline constexpr Field<int32_t> kReason{0};  // field of Refused

// In PlayerRecord.
inline constexpr Field<uint16_t> kPlayerLevel{2};
inline constexpr Field<uint32_t> kRoleId{78};

// In Balances. The first two are in the message about money, and the third one in the message about points.
inline constexpr Field<uint32_t> kSilver{5}, kIngots{9}, kHonour{13};

// In Bag, which begins with the number of items, of pieces of equipment, of skills and of heroes. Their records follow.
inline constexpr Field<uint16_t> kItemCount{0}, kPieceCount{2}, kSkillCount{4};
constexpr size_t kBagHeadSize = 8, kItemSize = 15, kPieceSize = 76, kSkillSize = 19;
inline constexpr Field<uint16_t> kHeroCount{6};
constexpr size_t kHeroSize = 234;
inline constexpr Field<uint64_t> kUid{3};  // field of an item's or a piece's record

// In the record of a piece.
inline constexpr Field<uint16_t> kPieceId{0}, kEnhancement{13}, kFirstDivine{58}, kSecondDivine{60}, kActiveDivine{66};
inline constexpr Field<int32_t> kFirstStat{42};

// Returns a battle property from HeroProperties. `property` is one of peer::Properties::Index.
inline float propertyIn(const std::string& heroProperties, size_t property) {
  constexpr size_t kFirstProperty = 24;
  return at<float>(heroProperties, kFirstProperty + sizeof(float) * property);
}

// In FightRounds. A victory has one to three stars, and a defeat none.
inline constexpr Field<uint8_t> kStars{2};
inline bool isVictory(const std::string& fightRounds) { return kStars.in(fightRounds) > 0; }

}  // namespace message
