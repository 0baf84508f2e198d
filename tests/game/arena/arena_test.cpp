#include <cstring>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Arena/SeasonTables.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using peer::Body;

template <class Record>
std::string bytesOf(const Record& record) {
  return {reinterpret_cast<const char*>(&record), sizeof record};
}

class ArenaTest : public HeroesTest {
 protected:
  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.roleId = 1001;
    Data::g_player.energy = 3;
    goHome(40);
  }

  // One packet of 10/2. Whoever has the player's id is the player.
  static void receiveOpponents(const std::vector<uint32_t>& ids, bool first = true, bool last = true) {
    Body body;
    body.u8(first).u8(last).u8(static_cast<uint8_t>(ids.size()));
    if (first) body.u32(42).u8(0);
    for (const uint32_t id : ids) {
      GameNet::_t_SRankInfo player{};
      player.roleId = id;
      std::strcpy(player.name, ("rival" + std::to_string(id)).c_str());
      player.icon = 1;
      player.level = 30;
      player.rank = static_cast<int32_t>(id);
      body.raw(bytesOf(player));
    }
    receive(10, 2, body);
  }
  static void askForOpponents() { GameNet::Request(10, 1).Send(GameNet::Wait::SpinnerAfterSecond, Data::OpensArena{}); }
  static void openArena(const std::vector<uint32_t>& ids) {
    Data::g_player.level = 30;  // no newcomer, who would be guided
    askForOpponents();
    receiveOpponents(ids);
    skipPendingReplies();
    ASSERT_EQ(shownPage(), Page::Arena);
  }
};

TEST_F(ArenaTest, OpensWithTheLastPacketAndOnlyForTheHub) {
  receiveOpponents({7});
  EXPECT_EQ(shownPage(), Page::Hub) << "nobody has asked";
  askForOpponents();
  receive(2, 1, Body().i32(1));
  receiveOpponents({7});
  EXPECT_EQ(shownPage(), Page::Hub) << "it was refused";
  askForOpponents();
  receiveOpponents({7, 8}, true, false);
  EXPECT_EQ(shownPage(), Page::Hub);
  receiveOpponents({9}, false, true);
  EXPECT_EQ(shownPage(), Page::Arena);
  EXPECT_TRUE(Data::g_pendingRequests.empty()) << "nobody asks for what has just come";
  EXPECT_EQ(text("m_MyRank"), "42");
  EXPECT_TRUE(find("row2"));
}

TEST_F(ArenaTest, ShowsTheNearestWhileOthersArrive) {
  openArena({1, 2, 3, 4, 5, 6, 7, 8, 9, 1001});
  EXPECT_TRUE(find("row9/own"));
  receiveOpponents({11, 12, 13, 14, 15}, true, false);
  run(0.1f);
  receiveOpponents({16, 17, 18, 19, 1001}, false, true);
  run(0.1f);
  EXPECT_TRUE(find("row9/own"));
}

TEST_F(ArenaTest, KeepsTheRankListUntilThePlayersPlaceChanges) {
  Data::g_arena.playerRankInfo.rank = 43;
  Data::g_arena.FrontRankPlayerArray.resize(20);
  receiveOpponents({7});
  EXPECT_TRUE(Data::g_arena.FrontRankPlayerArray.empty());
  Data::g_arena.FrontRankPlayerArray.resize(20);
  receiveOpponents({8});
  EXPECT_EQ(Data::g_arena.FrontRankPlayerArray.size(), 20u);
}

TEST_F(ArenaTest, FightsWhoWasTappedWhateverTheListSaysNow) {
  openArena({7, 1001});
  EXPECT_FALSE(find("row1/m_pBtn")) << "that is the player";
  tap("row1/thatIsYou");
  EXPECT_TRUE(wasTipShown(1428));
  EXPECT_EQ(shownPage(), Page::Arena);
  tap("row0/m_pBtn");
  receiveOpponents({8, 9});
  EXPECT_THAT(NextBattle::nextTitle().line, testing::HasSubstr("rival7"));
}

TEST_F(ArenaTest, ChallengesNobodyWhoHasJustComeUnderTheFinger) {
  openArena({7, 8});
  const engine::Point first = find("row0/m_pBtn")->toWorldSpace({20, 20});
  GameNet::Request(10, 1).Send(GameNet::Wait::SpinnerAfterSecond);
  run(0.5f);
  tapAtOnce(first);
  run(0.5f);
  receiveOpponents({9, 10});
  run(0.2f);
  tapAtOnce(first);
  EXPECT_EQ(shownPage(), Page::Arena);
  run(0.5f);
  tapAtOnce(first);
  EXPECT_THAT(NextBattle::nextTitle().line, testing::HasSubstr("rival9"));
}

TEST_F(ArenaTest, SellsAttempts) {
  openArena({7});
  Data::g_player.energy = 0;
  Data::g_player.vipLevel = 0;
  const auto ask = [&] {
    tap("row0/m_pBtn");
    skipPendingReplies();
  };
  Data::g_player.ingots = 9;
  ask();
  EXPECT_TRUE(wasTipShown(434));
  Data::g_player.ingots = 10;
  ask();
  ASSERT_TRUE(find("mBtnBuy")) << "the first costs 10";
  tap("mBtnClose");
  Data::g_player.energyPurchases = 2;
  ask();
  EXPECT_TRUE(wasTipShown(251));
  Data::g_player.energy = 30;
  tap("m_pBtnBuyTime");
  EXPECT_TRUE(wasTipShown(509));
}

TEST_F(ArenaTest, TellsOnlyOfMoneyThatAnAwardHasChanged) {
  Data::g_arena.playerRankInfo.awards = 0;
  const uint32_t silver = Data::g_player.silver;
  receive(10, 3, Body().u32(Data::g_player.honour + 5).u32(silver).u32(Data::g_player.ingots + 2));
  ASSERT_EQ(Data::g_drops.ChallengeRewardVector.size(), 2u);
  EXPECT_EQ(Data::g_drops.ChallengeRewardVector[1].amount, 2);
  EXPECT_FALSE(find("m_BtnNext")) << "no popup without the flag";
  receive(10, 5, Body().u8(1));
  receive(10, 3, Body().u32(100).u32(silver).u32(5));
  EXPECT_TRUE(find("m_BtnNext"));
  EXPECT_EQ(Data::g_arena.playerRankInfo.awards, 0);
}

// --- The season ---

class SeasonTest : public ArenaTest {
 protected:
  struct Season {
    bool open = true, joined = true;
    uint32_t phase = 2, score = 60, fights = 3;
    uint16_t rewards = 0;  // for levels
  };
  static void receiveSeason(const Season& season) {
    GameNet::SeasonStatus info{};
    info.open = season.open;
    info.joined = season.joined;
    info.group = 1;
    info.phase = season.phase;
    info.score = season.score;
    info.fightsLeft = season.fights;
    info.points = 20;
    info.scoreRewards = season.rewards;
    Body body;
    body.raw(bytesOf(info));
    GameNet::_PVPRankInfo best{};
    std::strcpy(best.name, "best");
    best.roleId = 1001;
    best.serverId = 77;
    best.group = 5;
    best.rank = 1;
    body.u16(1).raw(bytesOf(best)).zeros(8);
    GameNet::Request(2, 81).Send(GameNet::Wait::SpinnerAfterSecond, Data::OpensSeason{});
    receive(2, 81, body);
    skipPendingReplies();
  }
  // What the server has in store for the player.
  static void receiveOpponent(uint8_t level) {
    Body body;
    body.u8(1).u32(1).zeros(12).text("蒙面人", 24).zeros(6).u8(level).zeros(4).u32(900).u16(10);
    receive(2, 84, body.padTo(2968));
    run(0.1f);
  }
};

TEST_F(SeasonTest, ShowsEachPhase) {
  receiveSeason({.joined = false, .phase = 1});
  ASSERT_TRUE(g_pCrossRealmLayer);
  saveGalleryPicture("season_signup.png");
  EXPECT_TRUE(find("m_pBtnSignUp"));
  tap("m_pBtnRefreshRole");
  EXPECT_TRUE(wasTipShown(1531));

  receiveSeason({.phase = 1});
  tap("m_pBtnBeginFight");
  EXPECT_TRUE(wasTipShown(1522)) << "others still sign up";
  EXPECT_EQ(text("m_lbLeftTimes"), "0");

  receiveSeason({});
  saveGalleryPicture("season.png");
  EXPECT_THAT(text("m_pTheGrade"), testing::HasSubstr("侠士")) << "exactly enough for the second grade";
  tap("m_pBtnNumberOne");
  EXPECT_FALSE(find("row0")) << "the ranks are known when all is over";
  tap("btnClose");

  receiveSeason({.open = false});
  tap("m_pBtnNumberOne");
  run(0.1f);
  saveGalleryPicture("season_ranks.png");
  EXPECT_TRUE(find("row0"));
  EXPECT_FALSE(find("row0/own")) << "the same id, on another server";
  EXPECT_EQ(seasonGradeName(9, 60), "could not find:960");
}

TEST_F(SeasonTest, ShowsWhoIsInTheRanking) {
  receiveSeason({.open = false});
  tap("m_pBtnNumberOne");
  run(0.1f);
  tap("row0/m_pInfo");
  EXPECT_EQ(Data::g_Loading, 1);
  peer::Record player(255 + 760);
  player.set<uint32_t>(0, 7).text(4, "云边鹤", 24).set<uint8_t>(44, 3).set<uint16_t>(45, 2).set<uint16_t>(47, 60);
  player.set<int32_t>(49, 4321).set<float>(53 + 4 * 7, 2500.5f).set<uint16_t>(255, 103).set<uint16_t>(255 + 13, 12);
  receive(2, 95, Body().raw(player.bytes()));
  run(0.2f);
  saveGalleryPicture("season_player.png");
  EXPECT_EQ(text("m_PRoleName"), "云边鹤");
  EXPECT_EQ(text("m_PRoleLevel"), "Lv.60");
  EXPECT_EQ(text("m_PZhanli"), "4321");
  EXPECT_EQ(text("m_PLabelTiLi"), "2500");
  EXPECT_THAT(text("m_PLvHorse"), testing::HasSubstr("3"));
  EXPECT_THAT(text("m_pWipe"), testing::HasSubstr("+12"));
  EXPECT_FALSE(find("m_pHat/btnInfo"));
}

TEST_F(SeasonTest, TellsWhatALevelBrings) {
  receiveSeason({.score = 160, .rewards = 1});
  EXPECT_FALSE(wasTipShown("侠士之礼")) << "that was before";
  receiveSeason({.score = 310, .rewards = 3});
  EXPECT_TRUE(wasTipShown("高手之礼"));
  EXPECT_TRUE(wasTipShown("宗师之礼"));
}

TEST_F(SeasonTest, TheFightIsDueHoweverTheCardGoes) {
  receiveSeason({});
  receiveOpponent(20);
  saveGalleryPicture("season_card.png");
  EXPECT_FALSE(find("m_pPlayerName")) << "the strong stay veiled";
  EXPECT_EQ(Data::g_arena.PVPInfo.fightsLeft, 2u);
  root()->ClosePopups();
  EXPECT_TRUE(Data::g_battle.queue.isWaiting<Data::SeasonDuel>());

  receiveSeason({});
  tap("m_pBtnBeginFight");
  EXPECT_TRUE(wasTipShown(1477));
  Data::g_battle.queue = {};
  receiveOpponent(19);
  EXPECT_EQ(text("m_pPlayerName"), "蒙面人");
  run(5.1f);
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_FALSE(g_pCrossRealmLayer);

  receiveSeason({});
  receiveOpponent(12);
  tap("btnClose");
  EXPECT_EQ(shownPage(), Page::Battle);
}

TEST_F(SeasonTest, ShowsWhatCameOfTheFights) {
  receiveSeason({});
  Body body;
  body.u16(12);
  for (int i = 0; i < 12; ++i) {
    body.text("对手", 32).u8(i % 2);
  }
  receive(2, 87, body);
  run(0.1f);
  saveGalleryPicture("season_fights.png");
  EXPECT_EQ(Data::g_arena.CrossReport.size(), 2u);
  Data::g_battle.queue.add(Data::SeasonDuel{});
  Data::g_battle.queue.startNext();
  receive(2, 87, Body().u16(0));
  EXPECT_TRUE(Data::g_arena.CrossReport.empty());
}

TEST_F(SeasonTest, SellsForPoints) {
  receiveSeason({});
  Body goods;
  goods.u16(2);
  for (const uint16_t id : {1, 2}) {
    goods.u16(id).u8(0).u8(0).u16(502).u16(0).u16(3).u8(14).u32(id == 1 ? 20u : 21u).u8(5);
  }
  receive(2, 85, goods);
  skipPendingReplies();
  saveGalleryPicture("season_shop.png");
  tap("m_pGoods1/m_pBtnBuy");
  EXPECT_TRUE(wasTipShown(1501));
  tap("m_pGoods0/m_pBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1) << "just enough";
  receive(2, 86, Body().u16(1).u32(0).u8(1).u16(502).u32(2).u64(77).u64(0));
  skipPendingReplies();
  EXPECT_EQ(Data::g_arena.CrossShop[0].stock, 1) << "as many as have come";
  EXPECT_EQ(Data::g_player.GetItemById(502)->GetPileNum(), 2u);
}

}  // namespace
}  // namespace Halvorn
