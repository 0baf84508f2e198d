#include "Classes/GameLogic/State/Guild.h"
#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHCheckinLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/GHManageLayer.h"
#include "Classes/UI/Guild/GHMemberListLayer.h"
#include "Classes/UI/Guild/GHMemberSetLayer.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/People/RankLayer.h"
#include "engine/Progress.h"
#include "tests/game/guild/GuildTest.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player, Data::g_united;
using peer::Body;

TEST_F(GuildTest, ShowsTheGuildInItsHall) {
  ASSERT_EQ(shownPage(), Page::GuildHall);
  EXPECT_EQ(text("m_pExp"), "300/600");
  EXPECT_EQ(text("m_pMemberNum"), "3/10");
  const std::string full(128, 'x');
  receive(21, 2, guild(kGuild, 10, 300, full).raw(member(kOwn, 2).bytes()));
  EXPECT_EQ(text("m_pTipsContent"), full) << "no zero ends it";
  const auto* bar = dynamic_cast<engine::ProgressBar*>(find("m_pCurExp"));
  ASSERT_TRUE(bar);
  EXPECT_EQ(bar->percent(), 100) << "there is no level 11";
  receive(21, 20, Body().u32(kGuild).u8(4).u8(2).u32(750).u32(700).u32(0).u32(0).u32(1).u8(0).u8(1));
  EXPECT_EQ(text("m_pExp"), "750/1500");
  EXPECT_EQ(text("m_pContribution"), "700");
}

TEST_F(GuildTest, TheRanksHaveTenPlaces) {
  g_guild.SociatyRankArray.resize(12);
  for (size_t place = 0; place < 12; ++place) {
    g_guild.SociatyRankArray[place].id = static_cast<uint32_t>(101 + place);
  }
  const std::function<void()> lists[] = {[] { Game::OpenInterface(Page::GuildRanks); },
                                         [] { openPopup<CRankLayer>(CRankLayer::Guilds); }};
  for (const auto& open : lists) {
    SCOPED_TRACE(&open - lists);
    open();
    skipPendingReplies();
    for (int i = 0; i < 4; ++i) {
      drag({240, 200}, {240, 700});
      run(1);
    }
    EXPECT_TRUE(find("row9"));
    EXPECT_FALSE(find("row10"));
  }
}

// Whoever the welfare list has sent to check in finds the box open.
TEST_F(GuildTest, OpensTheHouseThatWasAskedFor) {
  g_guild.GHEnterFlag = 12;
  receive(21, 2, guild(kGuild).raw(member(kOwn, 2).bytes()));
  EXPECT_TRUE(find("m_pBtnBuy_2"));
  EXPECT_EQ(g_guild.GHEnterFlag, -1);
  g_player.vipLevel = 7;
  root()->updateScreens();
  EXPECT_FALSE(find("m_pBtnBuy_2")) << "from VIP 8 on";
}

// A guild has let him in long after he has given it up.
TEST_F(GuildTest, LeavesWhoNoLongerWaitsWhereHeIs) {
  const auto hear = [] { receive(21, 2, guild(kGuild).raw(member(kOwn, 0).bytes())); };
  receive(21, 12, membership(0));
  Game::OpenInterface(Page::GuildList);
  GameNet::Request(21, 3, 4).U32(kGuild).Send(GameNet::Wait::SpinnerAtOnce);
  Data::g_Loading = 0;
  Game::OpenInterface(Page::Heroes);
  receive(21, 12, membership(kGuild));
  receive(21, 3);
  hear();
  EXPECT_EQ(shownPage(), Page::Heroes);
  hear();
  EXPECT_EQ(shownPage(), Page::GuildHall) << "when he asks for it";
}

// A day begins, or the connection is back.
TEST_F(GuildTest, LetsThePlayerGoWhileItAsksForNews) {
  root()->requestDataOfOpenScreens();
  EXPECT_FALSE(Data::isWaiting());
  Game::OpenInterface(Page::Heroes);
  receive(21, 2, guild(kGuild, 3).raw(member(kOwn, 2).bytes()));
  EXPECT_EQ(g_united.level, 3);
  EXPECT_EQ(shownPage(), Page::Heroes);

  // Who wants to enter again, before the news are there, waits for his own answer.
  const auto hear = [] { receive(21, 2, guild(kGuild).raw(member(kOwn, 2).bytes())); };
  Game::OpenInterface(Page::GuildHall);
  Game::OpenInterface(Page::Hub);
  openFromHub("OnMain_Union_Click");
  hear();
  run(1);
  hear();
  EXPECT_EQ(shownPage(), Page::GuildHall);
}

// Somebody joins, a day begins, or the connection is back, just as the player closes what he looks at.
TEST_F(GuildTest, OpensNothingAgainThatIsClosed) {
  const auto hear = [](uint8_t sub) { receive(21, sub, Body().zeros(8)); };
  for (const auto& [sub, part] : {std::pair{uint8_t{7}, "m_pTtfGHName"}, {uint8_t{13}, "m_ShopTips"}}) {
    hear(sub);
    ASSERT_TRUE(find(part));
    root()->requestDataOfOpenScreens();
    root()->ClosePopups();
    hear(sub);
    EXPECT_FALSE(find(part));
    hear(sub);
    EXPECT_TRUE(find(part)) << "which he has asked for";
    root()->ClosePopups();
  }
}

TEST_F(GuildTest, PassesTheLeadershipOn) {
  receiveMembers(2, 0);
  EXPECT_TRUE(find("m_pBtnManage"));
  receive(21, 10, Body().u32(kOther).u32(2));
  EXPECT_EQ(text("row0/m_pTtfPosition"), GameString(850));
  EXPECT_EQ(text("row1/m_pTtfPosition"), GameString(848));
  EXPECT_FALSE(find("m_pBtnManage"));
  EXPECT_FALSE(find("m_pBtnBecomeManage"));
  receiveMembers(0, 2, 143);
  EXPECT_FALSE(find("m_pBtnBecomeManage"));
  receiveMembers(0, 2, 144);
  EXPECT_TRUE(find("m_pBtnBecomeManage"));
  const auto place = [](const char* button) { return find(button)->boundingBox(); };
  receiveMembers(1, 2);
  const auto manage = place("m_pBtnManage"), leave = place("m_pBtnQuit");
  receiveMembers(1, 2, 144);
  EXPECT_TRUE(find("m_pBtnBecomeManage"));
  EXPECT_EQ(place("m_pBtnManage"), manage) << "where it is on other evenings";
  EXPECT_EQ(place("m_pBtnQuit"), leave);
  EXPECT_THAT(text("row0/m_pTtfStatus"), testing::HasSubstr("6"));
  receiveMembers(2, 0);
  EXPECT_TRUE(find("m_pBtnManage")) << "the own post is that of the own row";
  receive(21, 6, Body().u32(kOther));
  EXPECT_EQ(g_united.members, 1);
  receive(21, 6, Body().u32(kOther));
  EXPECT_EQ(g_united.members, 1) << "gone already";
}

// Who is appointed has seldom looked at the list.
TEST_F(GuildTest, TellsOfAnAppointmentWithoutTheList) {
  g_guild.SociatyMemberArray.clear();
  receive(21, 2, guild(kGuild).raw(member(kOwn, 0).bytes()));
  receive(21, 10, Body().u32(kOwn).u32(1));
  EXPECT_EQ(g_united.post, 1);
  EXPECT_TRUE(wasTipShown(gameText(860, Data::g_player.name, GameString(849))));
  receive(21, 10, Body().u32(kOwn).u32(2));
  receive(21, 10, Body().u32(kOther).u32(2));
  EXPECT_EQ(g_united.post, 0) << "there is one leader";
}

TEST_F(GuildTest, AsksForPowerInSteps) {
  struct Case {
    int value, raised, lowered;
  };
  for (const Case& c : {Case{0, 1000, 0},
                        {500, 1500, 0},
                        {9500, 10500, 8500},
                        {10000, 15000, 9000},
                        {10500, 15500, 5500},
                        {50000, 60000, 45000},
                        {100000, 200000, 90000},
                        {1950000, 2000000, 1850000},
                        {2000000, 2000000, 1900000}}) {
    EXPECT_EQ(nextHigherPower(c.value), c.raised) << c.value;
    EXPECT_EQ(nextLowerPower(c.value), c.lowered) << c.value;
  }
}

// News may come at any time. They neither undo what the player was about to do, nor leave a box over the hub.
TEST_F(GuildTest, PopupsKeepWhatIsChosenAndGoWithTheGuild) {
  const auto popups = [] { return root()->popupNode()->children().size(); };
  receiveMembers(2, 0);
  openPopup<CGHCheckinLayer>();
  openPopup<CGHManageLayer>();
  tap("m_pBtnPlus");
  EXPECT_EQ(text("m_pTtfCondition"), "2000");
  openPopup<CGHMemberSetLayer>(kOther);
  tap("m_pBtnSet3");
  EXPECT_TRUE(find("mBtnBuy")) << "asks first";
  receive(21, 20, Body().u32(kGuild).u8(2).u8(1).u32(0).u32(700).u32(0).u32(1000).u32(1).u8(0).u8(1));
  receive(21, 12, membership(kGuild));
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1) << "the expulsion is on its way";
  skipPendingReplies();
  EXPECT_EQ(text("m_pTtfCondition"), "2000");
  EXPECT_EQ(popups(), 3u);

  receive(21, 12, membership(0));
  EXPECT_EQ(shownPage(), Page::Hub);
  EXPECT_EQ(popups(), 0u);
  EXPECT_TRUE(wasTipShown(839));
  receive(21, 12, membership(0));
  EXPECT_EQ(shownPage(), Page::Hub);
}

TEST_F(GuildTest, ManagesOnlyWhatTheOfficerHasChanged) {
  const auto change = [](uint32_t condition) {  // by somebody else
    receive(21, 20, Body().u32(kGuild).u8(3).u8(1).u32(0).u32(700).u32(0).u32(condition).u32(1).u8(0).u8(1));
  };
  receiveMembers(2, 0);
  openPopup<CGHManageLayer>();
  skipPendingReplies();
  change(5000);
  EXPECT_EQ(text("m_pTtfCondition"), "5000");
  tap("m_pBtnOK");
  EXPECT_EQ(Data::g_Loading, 0) << "nothing to save";
  tap("m_pBtnPlus");
  change(3000);
  EXPECT_EQ(text("m_pTtfCondition"), "6000");
  tap("m_pBtnOK");
  EXPECT_EQ(Data::g_Loading, 1);
}

TEST_F(GuildTest, ChecksBeforeAnExercise) {
  openPopup<CGHExerciseRoomLayer>();
  g_united.exerciseLevel = -1;
  tap("m_pSpriteHead0");
  EXPECT_FALSE(wasTipShown(1373)) << "not a level at all";
  g_united.exerciseLevel = 1;
  tap("m_pSpriteHead0");
  EXPECT_EQ(Data::g_Loading, 0);
  EXPECT_TRUE(wasTipShown(gameText(1374, 40))) << "the room is for players below level 40";
  g_player.level = 39;
  g_player.ingots = 3;
  tap("m_pSpriteHead0");
  EXPECT_TRUE(wasTipShown(434));
  g_player.ingots = 100;
  tap("m_pSpriteHead0");
  EXPECT_TRUE(find("m_pSpriteRight0"));
  root()->updateScreens();
  tap("m_pBtnExcercise");
  EXPECT_EQ(Data::g_Loading, 1);
  receive(21, 24, Body().u8(3).u32(3000).u8(0));
  skipPendingReplies();
  EXPECT_FALSE(find("m_pSpriteRight0")) << "the next one is chosen anew";
  tap("m_pSpriteHead0");
  EXPECT_TRUE(wasTipShown(1375));

  // The next level teaches those below 55.
  const auto colourAt = [](uint16_t level) {
    g_player.level = level;
    root()->updateScreens();
    return dynamic_cast<engine::Label&>(*find("teaches")).color();
  };
  EXPECT_EQ(colourAt(54), colourAt(20));
  EXPECT_NE(colourAt(55), colourAt(54));
}

TEST_F(GuildTest, RenewsTheShopThatStandsOpenAtMidnight) {
  const auto showShop = [](uint16_t left) {
    receive(21, 13, Body().u8(1).u16(1).u8(0).u8(0).u16(500).u16(0).u16(left).u8(12).u32(10).u8(0));
    skipPendingReplies();
  };
  const auto asksForGoods = [] {
    return std::ranges::any_of(Data::g_pendingRequests,
                               [](const auto& asked) { return asked.mainId == 21 && asked.subId == 13; });
  };
  const auto showTasks = [] { receive(2, 65, Body().u8(21).zeros(21 * 5)); };
  showTasks();  // with the login
  showShop(4);
  EXPECT_FALSE(asksForGoods());
  receive(2, 80, Body().u16(2).i32(10).u8(0));
  showTasks();
  EXPECT_TRUE(asksForGoods());
  showShop(5);
  EXPECT_EQ(text("row0/m_pGoods0/m_PNum"), gameText(866, 5));
  tap("m_pBtnShopClose");
  EXPECT_FALSE(find("row0")) << "there is one shop";
}

// --- The dungeon

class GuildDungeonTest : public GuildTest {
 protected:
  // One chapter is open, but the server tells of no fights of the player.
  void SetUp() override {
    GuildTest::SetUp();
    g_united.post = 0;
    engine::setClock(1000);
    run(0.05f);
    receive(21, 17, Body().u32(1).u32(1).u32(240000).u32(90061).zeros(32).u32(0));
    skipPendingReplies();
  }
};

TEST_F(GuildDungeonTest, ShowsTheChapter) {
  EXPECT_EQ(text("m_pProgressNum"), "60000/300000");
  EXPECT_EQ(text("m_pRemainCount"), "2");
  EXPECT_EQ(text("m_pleftTime"), gameText(893, "1:01:01:01"));
  sleep(1);
  run(1.1f);
  EXPECT_EQ(text("m_pleftTime"), gameText(893, "1:01:01:00"));
  receive(21, 22, Body().u32(1).u32(1).u32(1000).u32(3599));
  EXPECT_EQ(text("m_pleftTime"), gameText(893, "00:59:59"));
  receive(21, 22, Body().u32(2).u32(2).u32(500000).u32(0));
  tap(engine::Point{200, 650});
  EXPECT_EQ(text("m_pProgressNum"), "0/500000") << "opened while the screen was";
  EXPECT_FALSE(find("m_pleftTime"));
}

TEST_F(GuildDungeonTest, SaysWhyThereIsNoFight) {
  const auto fight = [] {
    tap("m_pBtnBattle");
    const bool asked = Data::g_Loading == 1;
    skipPendingReplies();
    return asked;
  };
  g_player.highestOpenChapter = 0;
  EXPECT_FALSE(fight());
  g_player.highestOpenChapter = 1;
  EXPECT_TRUE(fight());
  receive(21, 19, Body().u32(1).u32(0).u32(12345).u32(12345).u32(2000).u32(20));
  EXPECT_THAT(text("m_lbProgress"), testing::HasSubstr("4.12%"));
  skipPendingReplies();
  tap("mBtnSure");
  EXPECT_FALSE(fight());
  EXPECT_TRUE(wasTipShown(901)) << "beaten";
  g_united.post = 1;
  tap("m_pBtnBattle");
  EXPECT_TRUE(find("mBtnReset")) << "officers can heal him";
}

// The button stands beside the one for the fight, and wipes what everybody has done.
TEST_F(GuildDungeonTest, AsksBeforeItHealsAWoundedBoss) {
  g_united.post = 1;
  for (const uint32_t life : {240000u, 0u}) {
    receive(21, 22, Body().u32(1).u32(1).u32(life).u32(90061));
    tap("m_pBtnBattle");
    tap("mBtnReset");
    EXPECT_EQ(Data::g_Loading == 1, life == 0);
    if (life > 0) tap("mBtnBuy");
    EXPECT_EQ(Data::g_Loading, 1);
    skipPendingReplies();
  }
  const auto strike = [](uint32_t life) { receive(21, 22, Body().u32(1).u32(1).u32(life).u32(90061)); };
  strike(1000);
  tap("m_pBtnBattle");
  tap("mBtnReset");
  ASSERT_TRUE(find("mBtnBuy"));
  strike(0);
  run(0.1f);
  EXPECT_FALSE(find("mBtnBuy")) << "he falls meanwhile";
}

}  // namespace
}  // namespace Halvorn
