#include "Classes/UI/Guild/Trade.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Guild/ChooseCharacterLayer.h"
#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"
#include "Classes/UI/Guild/GHBusinessReportLayer.h"
#include "Classes/UI/Guild/GHBusinessSkillLayer.h"
#include "Classes/UI/Guild/GHCampLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/TradeScreens.h"
#include "tests/game/guild/GuildTest.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player, Data::g_united;

// The leader of a guild with a camp, whose first partners have learnt their trade.
class TradeTest : public GuildTest {
 protected:
  static constexpr uint32_t kTeam = 5001;
  static constexpr uint64_t kGatherer = kPartner + 3;  // id 13
  static constexpr uint8_t kNearMap = 1, kFarMap = 2;  // 600 and 7500 seconds

  void SetUp() override {
    GuildTest::SetUp();
    openCamp(1);
  }
  static void openCamp(uint8_t level) {
    receive(24, 1, Body().u8(2).u16(1).u8(1).u8(1).u8(1).u8(0).u16(13).u8(1).u8(2).u8(2).u8(4));
    receive(25, 1, Body().u8(level));
    skipPendingReplies();
  }
  // 33 bytes: whose hero it is.
  static Body member(uint32_t role = 0, uint16_t icon = 0) {
    return Body().u32(role).u16(icon).u8(40).u8(0).text(role ? "Wu" : "", 24).u8(0);
  }
  static Body team(uint32_t owner, uint16_t icon, uint8_t map, uint32_t elapsed, uint32_t id = kTeam) {
    Body body;
    body.u32(id).u8(map).u32(elapsed).u8(6).u8(0).raw(member(owner, icon).bytes());
    for (int i = 0; i < 4; ++i) {
      body.raw(member().bytes());
    }
    return body;
  }
  static Body reward(uint8_t kind, uint16_t id, uint32_t count, uint64_t uid = 0) {
    return Body().u8(kind).u16(id).u32(count).u64(uid).zeros(8);
  }
};

// Battles end at any time, and somebody may expel the player.
TEST_F(TradeTest, NewsLeaveWhatIsChosenAndPopupsGoWithTheGuild) {
  struct Case {
    std::function<void()> open;
    std::string part, says;
  };
  const auto search = [] {
    openRobbery();
    skipPendingReplies();
    tap("m_pBtn_Searching");
  };
  const Case cases[]{
      {[] {
         openPopup<CGHExerciseRoomLayer>();
         tap("m_pSpriteHead1");
       },
       "m_pSpriteRight1", ""},
      {openTradeMain, "m_pBtnEscort", ""},
      {[] {
         openTradeSkills();
         tap("m_pBtn_Herbs");
       },
       "row0/name", "墨鸦"},
      {[] {
         openMostUrgentEscort();
         tap("m_BtnBegin");
         tap(engine::Point{240, 400});
       },
       "m_pTip", "一个时辰"},
      {[] { openPopup<CChooseCharacterLayer>(EscortPlace{kTeam, kNearMap, 1}); }, "m_Info3", "燕小羽"},
      {[] {
         openHerbTrip();
         skipPendingReplies();
         tap("m_BtnBegin");
       },
       "map1", ""},
      {search, "map1", ""},
      {[&] {
         search();
         tap("map1");
         receive(25, 5, Body().u8(0).raw(team(kOther, 10, kNearMap, 0, 50).bytes()).u32(900));
       },
       "m_pLb_Fight", "900"},
      {[] {
         receive(25, 12, Body().u8(0));
         openPopup<CGHBusinessReportLayer>();
       },
       "row0/title", GameString(1360)},
  };
  g_player.level = 39;
  g_player.robberiesLeft = 1;
  for (const Case& c : cases) {
    openCamp(2);
    c.open();
    for (int news = 0; news < 2; ++news) {
      EXPECT_TRUE(find(c.part)) << c.part;
      EXPECT_THAT(text(c.part), testing::HasSubstr(c.says));
      root()->updateScreens();
    }
    receive(21, 12, membership(0));
    EXPECT_EQ(shownPage(), Page::Hub);
    EXPECT_EQ(root()->popupNode()->children().size(), 0u) << c.part;
    skipPendingReplies();
    enterHall();
  }
}

TEST_F(TradeTest, TellsTheTimeToGo) {
  EXPECT_EQ(formatTripTime(86400 + 3600 + 60 + 1), "1天1小时1分1秒");
  EXPECT_EQ(formatTripTime(3600), "1小时");
  EXPECT_EQ(formatTripTime(0), "--------");
}

TEST_F(TradeTest, IsLearntByOneHeroOfEachName) {
  constexpr uint64_t kNamesake = 900;
  g_player.DestoryAssignItem(kPartner + 1, Data::EType::Hero);
  g_player.Put(Data::CHero::CreateDropHero(partnerHero().GetID(), kNamesake));  // in the place of the one who is gone
  openPopup<CGHBusinessSkillLayer>();
  run(0.1f);
  std::vector<std::string> names;
  for (int row = 0; find(formatText("row%d/name", row)); ++row) {
    names.push_back(text(formatText("row%d/name", row)));
  }
  EXPECT_EQ(std::ranges::count(names, partnerHero().GetItemName()), 1);
  EXPECT_GT(names.size(), 1u);
}

// Everybody has the same partners, so it is not the face alone that tells whose escort it is.
TEST_F(TradeTest, KnowsItsOwnEscorts) {
  receive(25, 11, team(kOther, 1, kFarMap, 0, 7));
  EXPECT_FALSE(findEscortOfHero(0));
  receive(25, 11, team(kOwn, 1, kFarMap, 0));
  ASSERT_TRUE(findEscortOfHero(0));
  EXPECT_EQ(findEscortOfHero(0)->id, kTeam);
  receive(25, 9, Body().u8(0));
  EXPECT_FALSE(findEscortOfHero(0)) << "over in the meantime";
  receive(25, 9, Body().u8(1).raw(team(kOwn, 1, kFarMap, 0).bytes()));

  openEscort(0);
  EXPECT_TRUE(find("m_pTime"));
  skipPendingReplies();
  engine::setClock(1000);
  run(0.1f);
  tap("m_ActorBg1");
  EXPECT_TRUE(wasTipShown(1403));
  EXPECT_EQ(text("m_ActorBg1"), GameString(1397));
  sleep(5);
  EXPECT_EQ(findEscortOfHero(0)->helpCountdown, 175) << "three minutes, less what has passed";

  receive(25, 7, Body().u32(kTeam).u8(1).raw(reward(1, 502, 2, 777).bytes()).u16(1).u8(1));
  EXPECT_FALSE(findEscortOfHero(0));
  EXPECT_TRUE(find("m_BtnBegin")) << "ready for the next one";
  EXPECT_EQ(g_player.GetItem(777)->GetPileNum(), 2u);
  EXPECT_EQ(lead().GetHeroBusinessSkillLevel(1), 1);
}

// It blocks every other departure until its award is taken.
TEST_F(TradeTest, OpensAnEscortThatIsBackWhateverThePlayerMayDoNow) {
  const uint16_t second = g_player.GetBag().getHero(1)->GetIconId();
  struct Case {
    const char* about;
    uint8_t camp, vip;
  };
  for (const Case& c : {Case{"the second hero, without VIP", 1, 0}, Case{"a guild without a camp", 0, 8}}) {
    SCOPED_TRACE(c.about);
    openCamp(c.camp);
    g_player.vipLevel = c.vip;
    receive(25, 11, team(kOwn, second, kNearMap, 600));
    for (const auto& open :
         {std::function<void()>([] { openMostUrgentEscort(); }), std::function<void()>([] { openEscort(1); })}) {
      open();
      EXPECT_TRUE(find("m_BtnConfire"));
      skipPendingReplies();
      root()->popupNode()->removeAllChildren();
    }
  }
  openMostUrgentEscort();
  skipPendingReplies();
  receive(25, 7, Body().u32(kTeam).u8(0).u16(1).u8(1));
  tap("m_BtnBegin");
  EXPECT_TRUE(wasTipShown(1372)) << "but nobody sets out again";
}

TEST_F(TradeTest, ShowsWhomAHeroHelps) {
  Body helped;
  helped.u32(7)
      .u8(kFarMap)
      .u32(0)
      .u8(6)
      .u8(0)
      .raw(member(kOther, 1).bytes())
      .raw(member(kOwn, lead().GetIconId()).bytes());
  for (int i = 0; i < 3; ++i) {
    helped.raw(member().bytes());
  }
  receive(25, 11, helped);
  openPopup<CGHCampLayer>();
  run(0.1f);
  EXPECT_EQ(text("m_lbHeroStatus0"), GameString(1584));
  openEscort(0);
  EXPECT_TRUE(find("m_pTime"));
  skipPendingReplies();
  EXPECT_EQ(text("m_ActorBg2"), GameString(1969));
  tap("m_ActorBg2");
  EXPECT_TRUE(wasTipShown(2197)) << "one hero is enough";
  root()->popupNode()->removeAllChildren();
  openMostUrgentEscort();
  EXPECT_TRUE(find("m_BtnBegin")) << "somebody else can still set out";
  root()->popupNode()->removeAllChildren();
  Data::CHero* trained = g_player.GetBag().getHero(2);
  trained->SetHeroBusinessSkill(1, 1, 0);
  openMostUrgentEscort();
  EXPECT_THAT(text("leaderName"), testing::StartsWith(trained->GetItemName()));
}

TEST_F(TradeTest, LeadsAsManyEscortsAsItsVipLevelAllows) {
  g_player.vipLevel = 0;
  receive(25, 11, team(kOwn, g_player.GetBag().getHero(1)->GetIconId(), kFarMap, 0));
  openEscort(0);
  skipPendingReplies();
  tap("m_BtnBegin");
  EXPECT_TRUE(wasTipShown(1390));
  EXPECT_FALSE(find("m_BtnConfire"));
}

TEST_F(TradeTest, ReportsWhatAnEscortHasBrought) {
  receive(25, 11, team(kOwn, 1, kNearMap, 600));
  openEscort(0);
  skipPendingReplies();
  Body record;
  record.u8(3).u32(600).u8(2).raw(reward(6, 0, 3000).bytes()).raw(reward(1, 502, 2).bytes()).u16(1).u8(4);
  receive(25, 8, record.text("慕容晚晴#7#1#银两*1000|云边鹤#8#0#", 500));
  run(0.1f);
  saveGalleryPicture("escort_report.png");
  const std::string report = text("m_tips");
  for (const std::string& line : {GameString(498) + std::string("*3000"), gameText(1411, "押镖", 1),
                                  gameText(1412, "云边鹤"), gameText(1413, "慕容晚晴", "银两*1000")}) {
    EXPECT_THAT(report, testing::HasSubstr(line));
  }

  // The next one tells of itself, as soon as it is back.
  receive(25, 7, Body().u32(kTeam).u8(0).u16(1).u8(1));
  run(1.1f);
  receive(25, 11, team(kOwn, 1, kNearMap, 600, kTeam + 1));
  skipPendingReplies();
  EXPECT_TRUE(find("m_BtnConfire"));
  EXPECT_EQ(text("m_tips"), "");
  receive(25, 8, record);
  EXPECT_EQ(text("m_tips"), "") << "nobody has asked";
  run(1.1f);
  receive(25, 8, record);
  EXPECT_NE(text("m_tips"), "");
}

TEST_F(TradeTest, HelpsOthers) {
  receive(25, 4, team(kOther, 10, kFarMap, 7500 - 3600));
  skipPendingReplies();
  tap("m_ActorBg1");
  EXPECT_TRUE(wasTipShown(1414)) << "nearly there";
  receive(25, 4, team(kOther, 10, kNearMap + 1, 0));
  skipPendingReplies();
  tap("m_ActorBg1");
  tap("hero0");
  EXPECT_TRUE(find("hero0")) << "he may not go that far yet, and the player can choose another";
  EXPECT_EQ(Data::g_Loading, 0);
  receive(25, 4, team(kOwn, 1, kFarMap, 0));
  skipPendingReplies();
  tap("m_ActorBg1");
  EXPECT_FALSE(wasTipShown(1403)) << "the own one, which has come back since the call";
}

TEST_F(TradeTest, HelpsInTimeOrNotAtAll) {
  const auto chooseHero = [](uint32_t elapsed) {
    root()->popupNode()->removeAllChildren();
    receive(25, 4, team(kOther, 10, kNearMap, elapsed));
    skipPendingReplies();
    tap("m_ActorBg1");
  };
  chooseHero(298);
  EXPECT_FALSE(wasTipShown(1414)) << "half of a short way";
  sleep(3);
  run(1.1f);
  tap("hero0");
  EXPECT_TRUE(wasTipShown(1414)) << "over while he chose";
  EXPECT_EQ(Data::g_Loading, 0);
}

TEST_F(TradeTest, AnswersTapsAtOnce) {
  openTradeMain();
  EXPECT_FALSE(Data::isWaiting());
  openPopup<CGHCampLayer>();
  EXPECT_FALSE(Data::isWaiting());
}

TEST_F(TradeTest, ShowsWhoWasQuickerOnlyToWhomItMatters) {
  const auto tell = [] { receive(25, 4, team(kOther, 10, kNearMap, 0)); };
  for (const bool staysOpen : {true, false}) {
    tell();
    skipPendingReplies();
    tap("m_ActorBg1");
    tap("hero0");
    ASSERT_EQ(Data::g_Loading, 1);
    receive(2, 1, Body().i32(204));  // the escort is asked for again
    skipPendingReplies();
    staysOpen ? tap("m_ActorBg2") : root()->ClosePopups();
    tell();
    EXPECT_EQ(findOpenScreen<CGHBusinessDefenseLayer>() != nullptr, staysOpen);
    if (staysOpen) tap("hero0");  // for the next place
    EXPECT_EQ(Data::isWaiting(), staysOpen);
    skipPendingReplies();
    root()->ClosePopups();
  }
}

TEST_F(TradeTest, AsksForNoReportOfWhatIsBeingCollected) {
  receive(25, 11, team(kOwn, 1, kNearMap, 600));
  openEscort(0);
  tap("m_BtnConfire");
  ASSERT_EQ(Data::g_Loading, 1);
  const size_t asked = Data::g_pendingRequests.size();
  run(6);
  EXPECT_EQ(Data::g_pendingRequests.size(), asked);
}

TEST_F(TradeTest, AddsUpWhatIsFound) {
  g_player.vipLevel = 0;
  EXPECT_THAT(GetCaiyaoHeroVec(), testing::Contains(13)) << "who needs no VIP level";
  openPopup<CGHBusinessCaiyaoLayer>(kGatherer);
  skipPendingReplies();
  receive(24, 3, Body().u16(13).u8(0).u8(1).u8(2).u32(600));
  EXPECT_FALSE(find("m_BtnConfire")) << "nothing to take before the report is there";
  Body record;
  record.u16(13).u8(0).u8(0).u32(600).u8(5).u8(5);
  for (const auto& [kind, id, count] : {std::tuple{1, 501, 2}, {1, 501, 3}, {6, 0, 100}, {5, 0, 7}, {1, 9999, 1}}) {
    record.raw(reward(static_cast<uint8_t>(kind), static_cast<uint16_t>(id), static_cast<uint32_t>(count)).bytes());
  }
  receive(24, 5, record);
  const std::string report = text("m_tips");
  EXPECT_THAT(report, testing::HasSubstr("*5"));
  EXPECT_THAT(report, testing::HasSubstr(formatText("%s*100", GameString(498))));
  EXPECT_THAT(report, testing::HasSubstr("*7"));
  EXPECT_THAT(report, testing::HasSubstr(gameText(1411, "采药", 1)));
}

// What came from other servers has touched the button below.
TEST_F(TradeTest, HasRoomForALongReport) {
  openPopup<CGHBusinessCaiyaoLayer>(kGatherer);
  skipPendingReplies();
  receive(24, 3, Body().u16(13).u8(0).u8(kFarMap).u8(2).u32(0));
  Body record;
  record.u16(13).u8(0).u8(0).u32(7500).u8(5).u8(12);
  for (const uint16_t item : {500, 501, 502, 503, 504, 505, 506, 507, 508, 509, 604, 1500}) {
    record.raw(reward(1, item, 10).bytes());
  }
  receive(24, 5, record);
  const auto bottom = [](const char* name, float share) {
    const engine::Node* node = find(name);
    return node->toWorldSpace({0, node->size().height * share}).y;
  };
  run(6);  // until the tips have gone
  saveGalleryPicture("herbs.png");
  EXPECT_THAT(text("m_tips"), testing::HasSubstr(Data::CItem::CreateItem(604, 1)->GetItemName()));
  EXPECT_GT(bottom("m_tips", 0), bottom("m_BtnConfire", 1));
}

class RobberyTest : public TradeTest {
 protected:
  void SetUp() override {
    TradeTest::SetUp();
    openRobbery();
    receive(25, 10, Body().u8(1));
    receive(25, 5, Body().u8(0).raw(team(kOther, 10, kNearMap, 0, 50).bytes()).u32(900));
    skipPendingReplies();
  }
};

TEST_F(RobberyTest, AttacksWhatIsStillNear) {
  EXPECT_EQ(text("m_pLb_Fight"), "900");
  root()->updateScreens();
  sleep(299);
  tap("m_pBtn_Battle");
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(root()->popupNode()->children().size(), 0u) << "nothing lies over the fight";
}

TEST_F(RobberyTest, OrdersAsManyAsAreLeftToday) {
  const auto find = [](uint32_t escort) {
    openRobbery();
    receive(25, 5, Body().u8(0).raw(team(kOther, 10, kNearMap, 0, escort).bytes()).u32(900));
  };
  receive(25, 10, Body().u8(2));
  tap("m_pBtn_Battle");
  find(51);
  EXPECT_EQ(text("m_pLb_LeftCnt"), "1") << "the other one waits for its turn";
  tap("m_pBtn_Battle");
  EXPECT_EQ(Data::g_battle.queue.countWaiting<Data::Robbery>(), 2);
  find(52);
  EXPECT_EQ(text("m_pLb_LeftCnt"), "0");
  tap("m_pBtn_Battle");
  EXPECT_TRUE(wasTipShown(1383));
}

TEST_F(RobberyTest, LetsThoseGoWhoAreFarAway) {
  sleep(302);
  tap("m_pBtn_Battle");
  EXPECT_TRUE(wasTipShown(1402));
  EXPECT_TRUE(find("m_pBtn_Searching"));
  receive(25, 5, Body().u8(1));
  EXPECT_TRUE(wasTipShown(1392));
  EXPECT_TRUE(find("m_pBtn_Searching"));
}

// Something that this version does not know is left out; the rest is the player's.
TEST_F(RobberyTest, ReportsTheLoot) {
  Data::g_battle.queue.add(Data::Robbery{g_guild.ConvoyTeamInfo});
  Data::g_battle.queue.startNext();
  g_guild.ConvoyTeamInfo.members[0].name[0] = '?';
  Data::g_battle.queue.giveUpCurrent();  // the answer is late
  receive(25, 6, Body().zeros(1040));
  receive(25, 12, Body().u8(0));
  EXPECT_EQ(g_guild.PlunderReports.back().won, 0);
  EXPECT_EQ(GameNet::textOf(g_guild.PlunderReports.back().name), "Wu") << "whoever was found since";
  Body result;
  result.u8(1).u8(2).raw(reward(1, 9999, 1, 800).bytes()).raw(reward(1, 502, 4, 801).bytes());
  receive(25, 12, result);
  ASSERT_EQ(g_guild.PlunderReports.size(), 2u);
  EXPECT_EQ(+g_guild.PlunderReports.back().loot[0].count, 4u);
  EXPECT_EQ(g_player.GetItem(801)->GetPileNum(), 4u);
  tap("m_pBtn_ShowLog");
  EXPECT_EQ(text("row0/title"), GameString(1360));
  EXPECT_THAT(text("row1/loot"), testing::HasSubstr("*4"));

  result = Body().u8(1).u8(5).raw(reward(6, 0, 3000).bytes()).raw(reward(5, 0, 20).bytes());
  for (const uint16_t item : {503, 812, 817}) {
    result.raw(reward(1, item, 12, 810u + item).bytes());
  }
  receive(25, 12, result);
  run(6);
  saveGalleryPicture("robberies.png");
  EXPECT_EQ(std::ranges::count(text("row2/loot"), '*'), 5);
}

}  // namespace
}  // namespace Halvorn
