#include <cstring>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Arena/SeasonTables.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "tests/game/battle/BattleReplies.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;
using peer::bytesOf;

namespace texts {
constexpr uint32_t thatIsYou = 1428, tooFewIngots = 434, noPurchasesLeft = 251, enoughAttempts = 509;
constexpr uint32_t cannotChangeOpponent = 1531, duelsNotBegun = 1522, duelIsPending = 1477, tooFewPoints = 1501;
}  // namespace texts

// Sub ids of messages with main id 10.
enum ArenaMessage : uint8_t { RequestOpponents = 1, Opponents = 2, RankReward = 3, ClaimableRewards = 5 };

// Sub ids of messages with main id 2.
enum SeasonMessage : uint8_t { SeasonState = 81, SeasonOpponent = 84, SeasonResults = 87, SeasonPlayer = 95 };
enum SeasonShopMessage : uint8_t { SeasonGoods = 85, SeasonPurchase = 86 };

constexpr uint32_t kPlayerId = 1001, kPlayerRank = 42;

class ArenaTest : public HeroesTest {
 protected:
  void SetUp() override {
    HeroesTest::SetUp();
    g_player.roleId = kPlayerId;
    g_player.energy = 3;
    openHub(40);
  }

  // The server sends the list of opponents in one message or in several.
  enum ListPart { WholeList, FirstPart, LastPart };
  // Simulates the server's list of the opponents whom the player can challenge, by their role ids. He can be in the
  // list himself. The name of player 7 is "rival7".
  static void receiveOpponentsWithIds(const std::vector<uint32_t>& ids, ListPart part = WholeList,
                                      uint32_t ownRank = kPlayerRank) {
    const bool isFirstMessage = part != LastPart, isLastMessage = part != FirstPart;
    constexpr uint8_t kNoReward = 0;
    Body body;
    body.u8(isFirstMessage).u8(isLastMessage).u8(static_cast<uint8_t>(ids.size()));
    if (isFirstMessage) body.u32(ownRank).u8(kNoReward);
    for (const uint32_t id : ids) {
      GameNet::_t_SRankInfo opponent{};
      opponent.roleId = id;
      std::strcpy(opponent.name, ("rival" + std::to_string(id)).c_str());
      opponent.icon = 1;
      opponent.level = 30;
      opponent.rank = static_cast<int32_t>(id);
      body.raw(bytesOf(opponent));
    }
    receive(10, Opponents, body);
  }
  // Simulates the same message for a test in which only the player's own rank matters.
  static void receiveOwnRank(uint32_t rank) { receiveOpponentsWithIds({7}, WholeList, rank); }
  // Requests the opponents, as the arena's button on the hub does. The arena opens when they have arrived.
  static void requestArena() {
    GameNet::Request(10, RequestOpponents).Send(GameNet::Wait::SpinnerAfterSecond, Data::OpensArena{});
  }
  // Requests other opponents, as the open arena does.
  static void requestOtherOpponents() {
    GameNet::Request(10, RequestOpponents).Send(GameNet::Wait::SpinnerAfterSecond);
  }
  static void openArena(const std::vector<uint32_t>& opponentIds) {
    g_player.level = 30;  // the beginner's guide is over
    requestArena();
    receiveOpponentsWithIds(opponentIds);
    allowNextTap();
    ASSERT_EQ(shownPage(), Page::Arena);
  }
  static void openArenaWithAttempts(int32_t attemptsLeft) {
    openArena({7});
    g_player.energy = attemptsLeft;
  }
  static constexpr const char *kChallenge = "row0/m_pBtn", *kBuyAttempts = "m_pBtnBuyTime";

  // Simulates the server's reward for the player's rank. The message contains his balances after the reward.
  static void receiveRankReward(uint32_t honour, uint32_t silver, uint32_t ingots) {
    receive(10, RankReward, Body().u32(honour).u32(silver).u32(ingots));
  }
};

TEST_F(ArenaTest, ArenaOpensCompletelyOnceAllRequestedOpponentsHaveArrived) {
  receiveOpponentsWithIds({7});
  EXPECT_EQ(shownPage(), Page::Hub) << "the player hasn't requested the arena";

  requestArena();
  constexpr int32_t kAnyReason = 1;
  receive(2, PlayerReply::Refusal, Body().i32(kAnyReason));
  receiveOpponentsWithIds({7});
  EXPECT_EQ(shownPage(), Page::Hub) << "the request was refused";

  requestArena();
  receiveOpponentsWithIds({7, 8}, FirstPart);
  EXPECT_EQ(shownPage(), Page::Hub) << "the rest of the list is missing";
  receiveOpponentsWithIds({9}, LastPart);
  EXPECT_EQ(shownPage(), Page::Arena);
  EXPECT_TRUE(Data::g_pendingRequests.empty()) << "the page must not request the list that has just arrived";
  EXPECT_EQ(text("m_MyRank"), std::to_string(kPlayerRank)) << "the player's rank arrives with the opponents";
  EXPECT_TRUE(find("row2")) << "the page must show all three opponents";
}

TEST_F(ArenaTest, PlayersOwnRowStaysWhileNewOpponentsArrive) {
  openArena({1, 2, 3, 4, 5, 6, 7, 8, 9, kPlayerId});
  EXPECT_TRUE(find("row9/own")) << "the player is in the last row";
  receiveOpponentsWithIds({11, 12, 13, 14, 15}, FirstPart);
  run(0.1f);
  EXPECT_TRUE(find("row9/own")) << "the arena must not show the incomplete list";
  receiveOpponentsWithIds({16, 17, 18, 19, kPlayerId}, LastPart);
  run(0.1f);
  EXPECT_TRUE(find("row9/own")) << "the player is in the last row of the new list, too";
}

TEST_F(ArenaTest, RankingIsKeptUntilThePlayersRankChanges) {
  constexpr size_t kBestPlayers = 20;
  auto& ranking = Data::g_arena.FrontRankPlayerArray;
  receiveOwnRank(42);
  ranking.resize(kBestPlayers);
  receiveOwnRank(42);
  EXPECT_EQ(ranking.size(), kBestPlayers) << "the player still has the same rank";
  receiveOwnRank(41);
  EXPECT_TRUE(ranking.empty()) << "the player has a new rank, so the ranking is outdated";
}

TEST_F(ArenaTest, PlayerCannotChallengeHimself) {
  openArena({7, kPlayerId});
  EXPECT_FALSE(find("row1/m_pBtn")) << "only opponents have this button";
  tap("row1/thatIsYou");
  EXPECT_TRUE(wasTipShown(texts::thatIsYou));
  EXPECT_EQ(shownPage(), Page::Arena);
}

TEST_F(ArenaTest, TappedOpponentIsChallengedEvenIfTheListChanges) {
  openArena({7});
  tap("row0/m_pBtn");
  receiveOpponentsWithIds({8, 9});
  EXPECT_THAT(NextBattle::nextTitle().line, testing::HasSubstr("rival7")) << "the player has tapped this opponent";
}

// The player taps the first opponent again and again, while the arena replaces the opponents. Taps are ignored until
// the new opponents have arrived, and for 0.3 seconds after that.
TEST_F(ArenaTest, QuickTapDoesntChallengeANewOpponent) {
  constexpr float kShortPause = 0.2f, kLongPause = 0.5f;  // seconds
  openArena({7, 8});
  const engine::Point firstButton = pointOn("row0/m_pBtn");
  requestOtherOpponents();
  run(kLongPause);
  tapImpatiently(firstButton);
  EXPECT_EQ(shownPage(), Page::Arena) << "the new opponents haven't arrived yet";
  run(kLongPause);

  receiveOpponentsWithIds({9, 10});
  run(kShortPause);
  tapImpatiently(firstButton);
  EXPECT_EQ(shownPage(), Page::Arena) << "the player can't have seen the new opponent yet";
  run(kLongPause);
  tapImpatiently(firstButton);
  EXPECT_THAT(NextBattle::nextTitle().line, testing::HasSubstr("rival9")) << "by now, he has seen this opponent";
}

// Each challenge costs an attempt.
TEST_F(ArenaTest, ChallengeWithoutAttemptsOffersNewOnesForIngots) {
  constexpr uint32_t kPrice = 10;
  openArenaWithAttempts(0);
  g_player.ingots = kPrice - 1;
  tap(kChallenge);
  EXPECT_TRUE(wasTipShown(texts::tooFewIngots));
  g_player.ingots = kPrice;
  tap(kChallenge);
  EXPECT_TRUE(find(kYesButton)) << "a confirmation box must offer attempts";
}

TEST_F(ArenaTest, PlayerWithoutAVipLevelCanBuyAttemptsTwiceADay) {
  auto& purchasesToday = g_player.energyPurchases;
  openArenaWithAttempts(0);
  g_player.vipLevel = 0;
  purchasesToday = 2;
  tap(kBuyAttempts);
  EXPECT_TRUE(wasTipShown(texts::noPurchasesLeft));
}

TEST_F(ArenaTest, PlayerWith30AttemptsCannotBuyMore) {
  openArenaWithAttempts(30);
  tap(kBuyAttempts);
  EXPECT_TRUE(wasTipShown(texts::enoughAttempts));
}

TEST_F(ArenaTest, RankRewardListsOnlyChangedCurrencies) {
  constexpr uint32_t kNewHonour = 5, kNewIngots = 2;
  receiveRankReward(g_player.honour + kNewHonour, g_player.silver, g_player.ingots + kNewIngots);
  ASSERT_EQ(Data::g_drops.ChallengeRewardVector.size(), 2u) << "the silver hasn't changed, so it isn't listed";
  const auto& ingots = Data::g_drops.ChallengeRewardVector[1];  // after the honour
  EXPECT_EQ(ingots.amount, kNewIngots);
}

TEST_F(ArenaTest, RankRewardOpensAPopupOnlyIfItWasClaimable) {
  constexpr uint8_t kNothing = 0, kCurrencies = 1;  // kinds of rewards
  const auto isPopupOpen = [] { return find("m_BtnNext") != nullptr; };
  uint8_t& claimableReward = Data::g_arena.playerRankInfo.awards;
  claimableReward = kNothing;
  receiveRankReward(g_player.honour + 100, g_player.silver, g_player.ingots);
  EXPECT_FALSE(isPopupOpen());

  receive(10, ClaimableRewards, Body().u8(kCurrencies));
  receiveRankReward(g_player.honour + 100, g_player.silver, g_player.ingots);
  EXPECT_TRUE(isPopupOpen());
  EXPECT_EQ(claimableReward, kNothing) << "the player has claimed the reward";
}

// --- The season ---

class SeasonTest : public ArenaTest {
 protected:
  enum Phase : uint32_t { SigningUp = 1, Duels = 2 };
  static constexpr int32_t kOtherServer = 77;
  struct Season {
    bool isOver = false, hasJoined = true;
    uint32_t phase = Duels, score = 60, duelsLeft = 3;
    uint32_t points = 20;          // the player's points for the season's shop
    uint16_t rewardsReceived = 0;  // number of rewards that the player has received for his score
    // The only player in the ranking.
    int32_t bestPlayersId = 7, bestPlayersServer = kOtherServer;
  };
  static constexpr const char *kBeginDuel = "m_pBtnBeginFight", *kChangeOpponent = "m_pBtnRefreshRole";
  static constexpr const char* kRanking = "m_pBtnNumberOne";

  static void openSeasonPopup(const Season& season) {
    GameNet::SeasonStatus status{};
    status.open = !season.isOver;
    status.joined = season.hasJoined;
    status.group = 1;
    status.phase = season.phase;
    status.score = season.score;
    status.fightsLeft = season.duelsLeft;
    status.points = season.points;
    status.scoreRewards = season.rewardsReceived;
    GameNet::_PVPRankInfo best{};
    std::strcpy(best.name, "best");
    best.roleId = season.bestPlayersId;
    best.serverId = season.bestPlayersServer;
    best.group = 5;
    best.rank = 1;
    constexpr size_t kEmptyGroups = 4 * sizeof(uint16_t);  // the ranking has a list for each of five groups
    GameNet::Request(2, SeasonState).Send(GameNet::Wait::SpinnerAfterSecond, Data::OpensSeason{});
    receive(2, SeasonState, Body().raw(bytesOf(status)).u16(1).raw(bytesOf(best)).zeros(kEmptyGroups));
    allowNextTap();
    ASSERT_TRUE(g_pCrossRealmLayer) << "the popup must be open";
  }
  static void openRankingAfterSeason(Season season) {
    season.isOver = true;
    openSeasonPopup(season);
    tap(kRanking);
    run(0.1f);
  }
  // Simulates the server's message about the opponent of the next duel, which opens a popup about him.
  static void receiveSeasonOpponent(const char* name, uint8_t level) {
    constexpr uint32_t kServerId = 1, kCombatPower = 900;
    constexpr uint16_t kHero = 10;
    constexpr uint8_t kIsFound = 1;
    constexpr size_t kSize = 2968;  // includes the properties of three heroes, which are 0
    Body body;
    body.u8(kIsFound).u32(kServerId).zeros(12).text(name, 24).zeros(6).u8(level).zeros(4);
    receive(2, SeasonOpponent, body.u32(kCombatPower).u16(kHero).padTo(kSize));
    run(0.1f);
  }

  // A player in the ranking, with the properties of his lead hero.
  struct RankedPlayer {
    const char* name;
    uint16_t level;
    int32_t combatPower;
    float life;
    uint8_t mountLevel;
    uint16_t swordLevel;  // enhancement of his only piece of equipment
  };
  static void receiveRankedPlayer(const RankedPlayer& player) {
    constexpr uint32_t kId = 7;
    constexpr uint16_t kHero = 2, kSword = 103;
    // Offsets of the fields in the message.
    constexpr size_t kName = 4, kMountLevel = 44, kLife = 53 + 4 * Data::PROPERTY_LIFE, kEquipment = 255;
    constexpr size_t kSwordLevel = kEquipment + 13;

    peer::Record record(kEquipment + 10 * sizeof(GameNet::SSCEquip));
    record.put(0, Body().u32(kId)).text(kName, player.name, 24);
    record.put(kMountLevel, Body().u8(player.mountLevel).u16(kHero).u16(player.level).i32(player.combatPower));
    record.put(kLife, Body().f32(player.life)).put(kEquipment, Body().u16(kSword));
    receive(2, SeasonPlayer, Body().raw(record.put(kSwordLevel, Body().u16(player.swordLevel)).bytes()));
    run(0.2f);
  }
  // Simulates the server's list of the player's last duels.
  static void receiveDuelResults(uint16_t count) {
    constexpr size_t kNameField = 32;  // bytes
    Body results;
    results.u16(count);
    for (int i = 0; i < count; ++i) {
      const bool isWon = i % 2 == 1;
      results.text("对手", kNameField).u8(isWon);
    }
    receive(2, SeasonResults, results);
    run(0.1f);
  }

  // An offer of the season's shop, which sells iron sand for points.
  struct Offer {
    uint16_t id;
    uint32_t price;
    uint16_t stock = 3;
  };
  static void receiveIronSandForSale(std::initializer_list<Offer> offers) {
    constexpr uint8_t kItemType = 0, kSeasonPoints = 14, kDiscount = 5;
    Body goods;
    goods.u16(static_cast<uint16_t>(offers.size()));
    for (const Offer& offer : offers) {
      goods.u16(offer.id).zeros(1).u8(kItemType).u16(kIronSand).zeros(2);
      goods.u16(offer.stock).u8(kSeasonPoints).u32(offer.price).u8(kDiscount);
    }
    receive(2, SeasonGoods, goods);
    allowNextTap();
  }
  // Simulates the server's reply to a purchase for which the player has spent all his points.
  static void receiveBoughtIronSand(uint16_t offerId, uint32_t count) {
    constexpr uint32_t kPointsLeft = 0;
    constexpr uint64_t kPileUid = 77;
    Body purchase;
    purchase.u16(offerId).u32(kPointsLeft);
    receive(2, SeasonPurchase, purchase.u8(ThingKind::Item).u16(kIronSand).u32(count).u64(kPileUid).u64(0));
    allowNextTap();
  }
};

TEST_F(SeasonTest, PlayerMustSignUpBeforeHeCanChangeHisOpponent) {
  openSeasonPopup({.hasJoined = false, .phase = SigningUp});
  saveGalleryPicture("season_signup.png");
  EXPECT_TRUE(find("m_pBtnSignUp")) << "a button must offer to sign up";
  tap(kChangeOpponent);
  EXPECT_TRUE(wasTipShown(texts::cannotChangeOpponent)) << "the player hasn't signed up yet";
}

TEST_F(SeasonTest, DuelsBeginOnlyAfterTheSignUpPhase) {
  openSeasonPopup({.phase = SigningUp});
  tap(kBeginDuel);
  EXPECT_TRUE(wasTipShown(texts::duelsNotBegun));
  EXPECT_EQ(text("m_lbLeftTimes"), "0") << "there are no duels yet";
}

TEST_F(SeasonTest, ScoreDecidesThePlayersGrade) {
  openSeasonPopup({.score = 60});
  saveGalleryPicture("season.png");
  EXPECT_THAT(text("m_pTheGrade"), testing::HasSubstr("侠士")) << "60 points are just enough for the second grade";
}

TEST_F(SeasonTest, RankingAppearsAfterTheSeason) {
  openSeasonPopup({.isOver = false});
  tap(kRanking);
  EXPECT_FALSE(find("row0")) << "the season isn't over yet";
  tap("btnClose");

  openRankingAfterSeason({});
  saveGalleryPicture("season_ranks.png");
  EXPECT_TRUE(find("row0"));
}

// The ranking marks the signed-in player. It contains players of all servers, so others can have the same role id.
TEST_F(SeasonTest, RankingDoesntMarkAPlayerOfAnotherServerWithTheSameRoleId) {
  openRankingAfterSeason({.bestPlayersId = kPlayerId, .bestPlayersServer = kOtherServer});
  ASSERT_TRUE(find("row0"));
  EXPECT_FALSE(find("row0/own"));
}

TEST_F(SeasonTest, NameOfAnUnknownGradeContainsItsGroupAndScore) {
  constexpr int kUnknownGroup = 9, kScore = 60;
  EXPECT_EQ(seasonGradeName(kUnknownGroup, kScore), "could not find:960");
}

TEST_F(SeasonTest, TapOnTheRankingShowsAPlayersHero) {
  openRankingAfterSeason({});
  tap("row0/m_pInfo");
  EXPECT_TRUE(hasSentRequest());

  receiveRankedPlayer(
      {.name = "云边鹤", .level = 60, .combatPower = 4321, .life = 2500.5f, .mountLevel = 3, .swordLevel = 12});
  saveGalleryPicture("season_player.png");
  EXPECT_EQ(text("m_PRoleName"), "云边鹤");
  EXPECT_EQ(text("m_PRoleLevel"), "Lv.60");
  EXPECT_EQ(text("m_PZhanli"), "4321") << "the combat power";
  EXPECT_EQ(text("m_PLabelTiLi"), "2500") << "the life is shown without its fraction";
  EXPECT_THAT(text("m_PLvHorse"), testing::HasSubstr("3")) << "the level of the mount";
  EXPECT_THAT(text("m_pWipe"), testing::HasSubstr("+12")) << "the level of the sword";
  EXPECT_FALSE(find("m_pHat/btnInfo")) << "the hero wears no hat";
}

TEST_F(SeasonTest, NewRewardsForTheScoreAreShownAsTips) {
  constexpr const char *kFirstReward = "侠士之礼", *kSecondReward = "高手之礼", *kThirdReward = "宗师之礼";
  openSeasonPopup({.rewardsReceived = 1});
  EXPECT_FALSE(wasTipShown(kFirstReward)) << "rewards from an earlier session aren't new";
  openSeasonPopup({.rewardsReceived = 3});
  EXPECT_TRUE(wasTipShown(kSecondReward));
  EXPECT_TRUE(wasTipShown(kThirdReward));
}

TEST_F(SeasonTest, OpponentsFromLevel20OnStayAnonymous) {
  openSeasonPopup({});
  receiveSeasonOpponent("陆青", 20);
  saveGalleryPicture("season_card.png");
  EXPECT_FALSE(find("m_pPlayerName"));
  receiveSeasonOpponent("陆青", 19);
  EXPECT_EQ(text("m_pPlayerName"), "陆青");
}

TEST_F(SeasonTest, AnnouncedDuelUsesUpAnAttempt) {
  openSeasonPopup({.duelsLeft = 3});
  receiveSeasonOpponent("陆青", 20);
  EXPECT_EQ(Data::g_arena.PVPInfo.fightsLeft, 2u);
}

// When a duel is announced, a popup shows the opponent. The duel must take place no matter how this popup closes.
TEST_F(SeasonTest, AnnouncedDuelStaysPendingWhenTheClientClosesAllPopups) {
  openSeasonPopup({});
  receiveSeasonOpponent("陆青", 20);
  root()->ClosePopups();
  EXPECT_TRUE(Data::g_battle.queue.isWaiting<Data::SeasonDuel>());
  openSeasonPopup({});
  tap(kBeginDuel);
  EXPECT_TRUE(wasTipShown(texts::duelIsPending)) << "the player must finish this duel before the next one";
}

TEST_F(SeasonTest, PopupWithTheOpponentLeadsToTheBattlePageAfterFiveSeconds) {
  openSeasonPopup({});
  receiveSeasonOpponent("陆青", 20);
  run(5.1f);
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_FALSE(g_pCrossRealmLayer) << "the popup of the season must not cover the duel";
}

TEST_F(SeasonTest, PopupWithTheOpponentLeadsToTheBattlePageWhenThePlayerClosesIt) {
  openSeasonPopup({});
  receiveSeasonOpponent("陆青", 20);
  tap("btnClose");
  EXPECT_EQ(shownPage(), Page::Battle);
}

// If the server sends more than ten results, the client reduces their number by ten until it is at most ten. It isn't
// known why.
TEST_F(SeasonTest, ListOfDuelResultsIsShortenedByTenIfItIsTooLong) {
  openSeasonPopup({});
  receiveDuelResults(12);
  saveGalleryPicture("season_fights.png");
  EXPECT_EQ(Data::g_arena.CrossReport.size(), 12u - 10u);
}

// During a duel, the client removes the newest result from the list, because it would reveal how the duel ends.
TEST_F(SeasonTest, ListOfDuelResultsCanBeEmptyDuringADuel) {
  Data::g_battle.queue.add(Data::SeasonDuel{});
  Data::g_battle.queue.startNext();
  receiveDuelResults(0);
  EXPECT_TRUE(Data::g_arena.CrossReport.empty()) << "the client must not remove a result from an empty list";
}

TEST_F(SeasonTest, ShopSellsGoodsForPoints) {
  constexpr const char *kBuyFirstGoods = "m_pGoods0/m_pBtnBuy", *kBuySecondGoods = "m_pGoods1/m_pBtnBuy";
  constexpr uint16_t kFirstGoods = 1, kSecondGoods = 2;  // ids
  constexpr uint16_t kStock = 10, kPiecesPerPurchase = 2;
  openSeasonPopup({.points = 20});
  receiveIronSandForSale({{.id = kFirstGoods, .price = 20, .stock = kStock}, {.id = kSecondGoods, .price = 21}});
  saveGalleryPicture("season_shop.png");
  tap(kBuySecondGoods);
  EXPECT_TRUE(wasTipShown(texts::tooFewPoints)) << "the second goods cost 21 points";

  tap(kBuyFirstGoods);
  EXPECT_TRUE(hasSentRequest()) << "the player has just enough points for the first goods";
  receiveBoughtIronSand(kFirstGoods, kPiecesPerPurchase);
  EXPECT_EQ(Data::g_arena.CrossShop[0].stock, kStock - kPiecesPerPurchase);
  EXPECT_EQ(g_player.CountOf(kIronSand), uint32_t{kPiecesPerPurchase});
}

}  // namespace
}  // namespace Halvorn
