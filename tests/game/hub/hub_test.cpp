#include "Classes/Core/LocalFiles.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/UI/Hub/Rewards.h"
#include "Classes/UI/People/MailLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

using Hub = HubTest;

TEST_F(Hub, ALevelAnnouncesWhatOpensWithIt) {
  const auto gateOf = [](const char* button) {
    return std::ranges::find(hubButtons(), std::string_view(button), &HubButton::name)->requirement.requiredNumber();
  };
  for (const auto& [title, level] : {std::pair{"帮派", gateOf("m_BtnUnion")},
                                     {"奇遇", gateOf("adventures")},
                                     {"转生", gateOf("reincarnation")},
                                     {"布阵", tables().battlePosData.GetSBattlePosDataByID(2)->level}}) {
    const FunctionOpen* news = tables().openFunctionData.getFreshFunctionInfo(level);
    ASSERT_NE(news, nullptr) << title;
    EXPECT_STREQ(news->title, title);
  }
}

TEST_F(Hub, AFeatureOpensForThoseWhoHaveWhatItAsks) {
  addLead(499);
  goHome(9);
  tap("panelToggle");
  run(0.5f);
  const struct {
    const char* button;
    int level, combatPower;
    uint32_t tip;
    int number;
  } cases[] = {
      {"worldBoss", 1, 1500, 760, 1500}, {"venture", 10, 0, 1441, 10},      {"wealthGod", 16, 0, 196, 16},
      {"m_BtnUnion", 18, 0, 876, 18},    {"duels", 20, 0, 1517, 20},        {"demons", 20, 0, 1440, 20},
      {"m_BtnMingmen", 30, 0, 1126, 30}, {"reincarnation", 40, 0, 227, 40}, {"m_BtnJingji", 1, 1000, 760, 1000}};
  const auto tapWith = [](const char* button, int level, int combatPower) {
    Data::g_player.level = static_cast<uint16_t>(level);
    Data::g_player.GetHeroFromDisplayList(0)->properties[0] = static_cast<float>(combatPower);
    tap(button);
  };
  for (const auto& c : cases) {
    tapWith(c.button, c.combatPower ? 1 : c.level - 1, c.combatPower - 1);
    EXPECT_TRUE(wasTipShown(gameText(c.tip, c.number))) << c.button;
  }
  run(6);
  for (const auto& c : cases) {
    tapWith(c.button, c.level, c.combatPower);
    EXPECT_FALSE(wasTipShown(gameText(c.tip, c.number))) << c.button;
    root()->ClosePopups();
    if (shownPage() == Page::Hub) continue;
    Game::OpenInterface(Page::Hub);
    tap("panelToggle");
    run(0.5f);
  }
}

TEST_F(Hub, ThePanelsPopOutAndAreFoldedWhenThePlayerComesBack) {
  goHome(1);
  EXPECT_FALSE(find("venture"));
  tap("panelToggle");
  run(0.2f);
  tapAtOnce(find("panelToggle")->toWorldSpace({10, 10}));  // too soon
  run(0.3f);
  EXPECT_TRUE(find("venture"));
  EXPECT_TRUE(find("reincarnation"));
  tap("panelToggle");
  run(0.5f);
  EXPECT_FALSE(find("venture"));

  tap("panelToggle");
  run(0.5f);
  Game::OpenInterface(Page::Battle);
  Game::OpenInterface(Page::Hub);
  run(0.1f);
  EXPECT_FALSE(find("venture"));
}

TEST_F(Hub, APopupOpensOnceAndTheMailboxLeavesWithTheHub) {
  goHome(1);
  openFromHub("OnMain_Mail_Click");
  openFromHub("OnMain_Mail_Click");
  EXPECT_EQ(root()->popupNode()->children().size(), 1u);

  Game::OpenInterface(Page::Battle);
  EXPECT_FALSE(findOpenScreen<CMailLayer>());
}

TEST_F(Hub, MarkersSayWhatWaits) {
  g_GuildFlag[10] = g_GuildFlag[11] = 0;  // neither arena nor boss has been seen
  g_WriteGuideNum();
  addLead(999);
  goHome(1);
  EXPECT_FALSE(isMarked("m_BtnJingji") || isMarked("worldBoss") || isMarked("mail"));
  Data::g_player.GetHeroFromDisplayList(0)->properties[0] = 1500;
  Data::g_player.mails[5] = {};
  root()->updateScreens();
  EXPECT_TRUE(isMarked("m_BtnJingji") && isMarked("worldBoss") && isMarked("mail"));

  // The boss is in a closed panel.
  EXPECT_TRUE(isMarked("panelToggle"));
  tap("panelToggle");
  EXPECT_FALSE(isMarked("panelToggle"));
  g_GuildFlag[11] = 1;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("worldBoss"));

  // A bag full of spare pieces
  addEquipment(29);
  EXPECT_FALSE(isMarked("m_BtnSmelt"));
  Data::g_player.Put(Data::CEquip::CreateEquip(kPiece, 7));
  Data::g_player.level = 14;
  root()->updateScreens();
  EXPECT_TRUE(isMarked("m_BtnSmelt"));
  Data::g_player.GetHeroFromDisplayList(0)->PutOn(*Data::g_player.GetEquip(7));
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_BtnSmelt"));

  // Chapters: the first has no attempt left today, the second is closed, the third can be tried.
  Data::g_player.trialChapters = {{.open = 1}, {.open = 0}};
  Data::g_skills.chapterHasBattled = {0, 4, 4};
  root()->updateScreens();
  EXPECT_FALSE(isMarked("venture"));
  Data::g_player.trialChapters.push_back({.open = 1});
  root()->updateScreens();
  EXPECT_TRUE(isMarked("venture"));
  Data::g_player.level = 16;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("venture"));

  // The guild opens at level 18, and is new until the player has been there.
  Data::isShowNewFuture = 0;
  Data::g_player.level = 18;
  root()->updateScreens();
  EXPECT_TRUE(isMarked("m_BtnUnion", Marker::New));
  Data::isShowNewFuture = 1;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_BtnUnion", Marker::New));
}

TEST_F(Hub, OneOfferAtATime) {
  goHome(1);
  const auto offers = [&] {
    root()->updateScreens();
    std::string shown;
    for (const char* button : {"m_pBtnFirstCharge", "m_pBtnGrowGift", "recharge"}) {
      shown += find(button) ? '1' : '0';
    }
    return shown;
  };
  EXPECT_EQ(offers(), "100");
  Data::g_player.firstRecharge = 0x10;  // made, but the gift still waits
  EXPECT_EQ(offers(), "100");
  Data::g_player.firstRecharge = 0x11;
  EXPECT_EQ(offers(), "010");
  Data::g_player.growGift = 2;
  EXPECT_EQ(offers(), "001");
}

TEST_F(Hub, TheNextMainLineTaskOfEachKindIsOffered) {
  Data::CPlayer& player = Data::g_player;
  player.level = 12;
  // Levels 4 and 7 are reached, and the gift for 4 is taken; chapter 1 is not passed; 2 of the arena's ranks are
  // reached.
  player.mainTasks[0] = {.claimed = 1, .reached = 3};
  player.rankTargets[0] = {.rank = 4000, .claimed = 1};
  player.rankTargets[1] = {.rank = 900, .claimed = 0};
  EXPECT_EQ(updateMainLineRewardNum(), 2);
  EXPECT_EQ(Data::g_events.cMainLineRewardLen, 5);
  EXPECT_THAT(std::vector(g_MainLineRewardID.begin(), g_MainLineRewardID.begin() + 5), ElementsAre(2, 11, 4, 7, 9));

  // One gift alone does not light the button.
  player.loginRewards = uint64_t{1} << 63;
  player.mainTasks[0].claimed = 3;
  EXPECT_FALSE(shouldMarkGifts());
  player.loginRewards = 1;
  EXPECT_TRUE(shouldMarkGifts());
  player.loginRewards = 0x3FFFFFFF;
  EXPECT_FALSE(shouldMarkGifts()) << "the whole month is signed";
  player.vipCards[1] = 30;
  EXPECT_TRUE(shouldMarkGifts());
}

TEST_F(Hub, TheBoardsPointEndsWhenItHasBeenOpened) {
  goHome(1);
  receive(2, 46, peer::Body().i32(1));
  EXPECT_TRUE(isMarked("board", Marker::RedPoint));
  tap("board");
  EXPECT_TRUE(wasTipShown(tables().newCharGiftData.GetSNewCharGiftDataByDays(1)->description)) << "what it was about";
  EXPECT_FALSE(isMarked("board", Marker::RedPoint));
  receive(2, 46, peer::Body().i32(2));
  EXPECT_TRUE(isMarked("board", Marker::RedPoint)) << "another day, another bonus";
}

TEST_F(Hub, TellsOfAChestThatTheDaysVitalityHasOpened) {
  goHome(9);
  for (const int points : {19, 20}) {
    receive(14, 1, peer::Body().u8(1).u8(1).u16(static_cast<uint16_t>(points)));
    EXPECT_EQ(isMarked("panelToggle", Marker::Glow), points == 20) << "the panel is closed";
  }
  tap("panelToggle");
  run(0.5f);
  EXPECT_TRUE(isMarked("vitality", Marker::Glow));
  Data::g_player.SetVitalityGiftFlag(20);
  root()->updateScreens();
  EXPECT_FALSE(isMarked("vitality", Marker::Glow));
}

TEST_F(Hub, OnlyAClearanceWithAGiftLightsTheButton) {
  Data::CPlayer& player = Data::g_player;
  player.loginRewards = uint64_t{1} << 63;
  player.clearanceClaimed = 0;
  player.clearanceReached = 1;
  EXPECT_EQ(shouldMarkGifts(), findNextClearanceTask() != nullptr);
  player.clearanceClaimed = 900;
  player.clearanceReached = 901;
  EXPECT_FALSE(shouldMarkGifts());
}

TEST_F(Hub, AsksTheServerWhatItNeedsToKnow) {
  Server server;
  connectTo(server);
  const auto requests = [&](int count) {
    std::vector<std::string> received;
    while (static_cast<int>(received.size()) < count) {
      received.push_back(server.request());
      if (received.back().starts_with("1/")) received.pop_back();  // of the login
    }
    return received;
  };

  Data::g_events.inviteCode = 0x01020304;
  goHome(50);
  EXPECT_THAT(requests(8),
              ElementsAre("2/78 ", "2/73 ", "12/10 ", "12/26 ", "12/14 ", "17/2 " + hex("04030201"), "25/9 ", "24/1 "));
  Game::OpenInterface(Page::Battle);
  Data::g_player.shopsStale = true;
  goHome(49);
  EXPECT_THAT(requests(4), ElementsAre("12/10 ", "12/14 ", "25/9 ", "24/1 "));
}

TEST_F(Hub, TheGuideBeginsForANewcomerOnly) {
  const auto comesHome = [](uint16_t step, uint16_t level) {
    root()->ReleaseGameInterface();
    g_guide.GuideId = step;
    g_WriteGuideNum();
    goHome(level);
    return g_guide.GuideId;
  };
  EXPECT_EQ(comesHome(2001, 1), 2001);
  EXPECT_TRUE(find("mDescription")) << "the tutor speaks";
  EXPECT_EQ(comesHome(2003, 1), 2002) << "the steps of a page begin anew";
  EXPECT_TRUE(find("mDescription"));
  EXPECT_EQ(comesHome(2006, 3), 2005);
  EXPECT_EQ(comesHome(2001, 4), 2100) << "this one has found the way alone";
  EXPECT_EQ(comesHome(2100, 15), 2100) << "a login has yet to tell of the lineup, and of the night";
  addLead(100);
  EXPECT_EQ(comesHome(2100, 15), 2101);
  EXPECT_EQ(comesHome(2100, 17), 2101) << "who was not at home at 15";
  EXPECT_EQ(comesHome(2103, 17), 2101) << "who has left before meeting his partners";
  EXPECT_EQ(comesHome(2001, 17), 2200) << "who has come so far on another device needs no tutor";
}

TEST_F(Hub, RedPacketsAreOfferedOneAfterTheOther) {
  goHome(1);
  GameNet::_SRedPackInfo packet{.uid = 77};
  peer::Body body;
  body.u16(2);
  for (int i = 0; i < 2; ++i, ++packet.uid) {
    body.raw({reinterpret_cast<const char*>(&packet), sizeof packet});
  }
  receive(2, 78, body);
  run(9.5f);
  EXPECT_FALSE(find("redPacket0"));
  run(1);
  EXPECT_TRUE(find("redPacket0"));
  run(20);
  EXPECT_FALSE(find("redPacket0"));
  run(10);
  EXPECT_TRUE(find("redPacket0"));
  tap("redPacket0");
  receive(2, 79, peer::Body().u16(502).u32(3).u32(1));
  EXPECT_FALSE(find("redPacket0")) << "it is opened";

  receive(2, 78, peer::Body().u16(11));
  EXPECT_FALSE(find("redPacket0"));
  EXPECT_EQ(+Data::g_player.redPackets[0].uid, 0u);
}

// Others may release some at any time.
TEST_F(Hub, RedPacketsAreAskedForAgainWhetherThereWereAnyOrNot) {
  Server server;
  connectTo(server);
  goHome(1);
  const auto areAskedFor = [&] {
    std::string request;
    do {
      request = server.request(1000);
    } while (!request.empty() && !request.starts_with("2/78"));
    return !request.empty();
  };
  EXPECT_TRUE(areAskedFor());
  const struct {
    const char* name;
    std::function<void()> answer;
  } cases[] = {{"none", [] { receive(2, 78, peer::Body().u16(0)); }},
               {"no answer", [] {}},
               {"too many", [] { receive(2, 78, peer::Body().u16(11)); }}};
  for (const auto& each : cases) {
    each.answer();
    for (int seconds = 0; seconds < 300; ++seconds) {
      engine::director().stepWithoutDrawing(1);
    }
    EXPECT_TRUE(areAskedFor()) << each.name;
    EXPECT_FALSE(Data::isWaiting());
  }
}

}  // namespace
}  // namespace Halvorn
