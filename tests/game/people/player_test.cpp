#include "Classes/Base/GuideMask.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/UI/Battle/LevelUpLayer.h"
#include "Classes/UI/Campaign/SweepResult.h"
#include "Classes/UI/People/OpenFunctionLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

class People : public HeroesTest {};

TEST_F(People, TheSignatureIsCheckedAndKeptByTheServer) {
  goHome(5);
  tap("portrait");
  run(0.2f);
  saveGalleryPicture("player_info.png");
  tap("m_BtnChangeSign");
  tap("m_pBtnChangeName");
  EXPECT_TRUE(wasTipShown(1480)) << "one after the other";
  type("m_pInputSign", "一二三四五六七八九十一二三四五六七八九十一二");
  tap("m_BtnChangeSign");
  EXPECT_TRUE(wasTipShown(794));
  type("m_pInputSign", "GM");
  tap("m_BtnChangeSign");
  EXPECT_TRUE(wasTipShown(286));
  const std::string longest(64, 'a');
  type("m_pInputSign", longest);
  tap("m_BtnChangeSign");
  receive(2, 37, peer::Body().u8(0));
  EXPECT_TRUE(find("m_pInputSign")) << "it can be tried again";
  skipPendingReplies();
  tap("m_BtnChangeSign");
  receive(2, 37, peer::Body().u8(1));
  EXPECT_FALSE(find("m_pInputSign"));
  EXPECT_EQ(Data::g_player.signature, longest);
}

TEST_F(People, ANewNameCosts) {
  goHome(5);
  Data::g_player.roleId = 1001;
  Data::g_player.ingots = 199;
  tap("portrait");
  tap("m_pBtnChangeName");
  run(0.1f);
  saveGalleryPicture("rename.png");
  for (const auto& [name, refusal] : {std::pair{"", 448}, {"abc", 448}, {"a name of 19 bytes ", 122}, {"a b c", 286}}) {
    type("m_pInputName", name);
    tap("m_pBtnMakeSure");
    EXPECT_TRUE(wasTipShown(static_cast<uint32_t>(refusal))) << name;
    run(6);
  }
  type("m_pInputName", "慕容晚晴");
  tap("m_pBtnMakeSure");
  EXPECT_TRUE(wasTipShown(172));
  receive(2, 94, peer::Body().u32(5).text("别人", 24));
  EXPECT_EQ(Data::g_player.name, "Li");
  receive(2, 94, peer::Body().u32(1001).text("慕容晚晴", 24));
  EXPECT_EQ(text("m_Name"), "慕容晚晴");
  EXPECT_FALSE(find("m_pInputName"));
}

TEST_F(People, AnotherPlayersHeroIsShownDownToTheBoots) {
  goHome(5);
  peer::Record player(1075);
  player.set<uint32_t>(0, 7).text(4, "云边鹤", 24).set<uint8_t>(95, 3).set<uint16_t>(97, 2).set<uint16_t>(99, 60);
  player.set<int32_t>(101, 4321).set<float>(105 + 4 * 9, 103.9f).set<float>(105 + 4 * 10, 155.2f);
  player.set<uint16_t>(307, 103).set<uint16_t>(307 + 13, 12).set<uint16_t>(307 + 76 * 9, 1001);
  receive(2, 38, peer::Body().raw(player.bytes()));
  run(0.2f);
  saveGalleryPicture("other_hero.png");
  EXPECT_EQ(text("m_PRoleName"), "云边鹤");
  EXPECT_NE(text("m_pWipe").find("+12"), std::string::npos);
  EXPECT_TRUE(find("m_pBoots/btnInfo"));
  EXPECT_FALSE(find("m_pHat/btnInfo"));
  tap("m_pWipe/btnInfo");
  run(0.1f);
  EXPECT_TRUE(find("m_pEquipScore"));
  EXPECT_FALSE(find("m_btnQiangHua")) << "it belongs to somebody else";
}

TEST_F(People, ANewLevelIsReportedOnceAndLeadsOn) {
  goHome(4);
  g_GuildFlag[LastAnnouncedLevel] = 4;
  Data::g_people.lastLevelReport = {4, 3, 100};
  Data::g_player.stamina = 170;  // some was drunk
  reportNewLevel();
  EXPECT_FALSE(find("m_pLastLevel"));
  Data::g_player.SetLevel(5);
  reportNewLevel();
  EXPECT_FALSE(find("m_pLastLevel")) << "the player is not watching the battle";

  openPopup<CPlayerShengJiLayer>();
  run(0.5f);
  tap(engine::Point{240, 400});  // meant for the page below
  Data::g_player.stamina = 60;   // some is spent
  run(2);
  saveGalleryPicture("level_report.png");
  EXPECT_EQ(text("m_pLastLevel") + ">" + text("m_pLevel"), "4>5");
  Data::g_player.level = 10;
  root()->updateScreens();
  EXPECT_EQ(text("m_pLastLevel") + ">" + text("m_pLevel"), "4>10") << "nobody was there to close it";
  EXPECT_FALSE(find("m_pGreenArrow2")) << "the level has brought no stamina";
  tap(engine::Point{240, 400});
  run(0.1f);
  EXPECT_EQ(text("mTitle"), "论剑");
  tap("mBtnClose");
  run(0.5f);
  saveGalleryPicture("new_feature.png");
  EXPECT_EQ(text("mTitle"), "布阵") << "one after the other";
  tap("mBtnGo");
  EXPECT_EQ(shownPage(), Page::Lineup);

  flashNewLevel();  // which has waited
  openPopup<CPlayerShengJiLayer>();
  run(2);
  tap(engine::Point{240, 400});
  run(1);
  EXPECT_FALSE(findOpenScreen<CLevelUpLayer>()) << "the report has told of it";
}

TEST_F(People, ANewFunctionWaitsForTheEndOfTheGuide) {
  goHome(10);
  g_GuildFlag[LastAnnouncedLevel] = 9;
  g_guide.GuideId = 2010;
  openPopup<CPlayerShengJiLayer>();
  run(2);
  tap(engine::Point{240, 400});
  EXPECT_TRUE(g_pGrayBackground);
  EXPECT_FALSE(find("mTitle"));
  CGrayBackground::confirmClose();
  EXPECT_EQ(text("mTitle"), "布阵");
}

// Whoever comes for his bag alone never watches a battle to its end.
TEST_F(People, ANewFunctionIsToldBehindTheReportOfANight) {
  g_GuildFlag[LastAnnouncedLevel] = 19;
  g_WriteGuideNum();
  goHome(21);  // the report of level 20 has gone with the last login
  for (const bool isNew : {true, false}) {
    showIdleResult({}, {}, false);
    run(0.5f);
    tap("m_BtnClose");
    run(0.5f);
    ASSERT_EQ(find("mTitle") != nullptr, isNew);
    if (!isNew) break;
    EXPECT_EQ(text("mTitle"), "奇遇");
    tap("mBtnClose");
  }

  root()->ReleaseGameInterface();
  Data::g_player.roleId = 2;  // the account's other one
  goHome(7);
  Data::g_player.level = 8;
  announceNewFunction();
  EXPECT_EQ(text("mTitle"), "论剑");
}

TEST_F(People, ANewFunctionOfTheLeadHeroLeadsToHim) {
  goHome(30);
  Game::OpenInterface(Page::Heroes);
  g_pHerolayer->ChangeToPartnerInfoLayer(0);
  ASSERT_FALSE(find("m_equipLayer"));
  openPopup<COpenFunctionLayer>(*tables().openFunctionData.getFreshFunctionInfo(30));
  tap("mBtnGo");
  EXPECT_TRUE(find("m_equipLayer"));
}

TEST_F(People, AnnouncementsRunWhereTheyBelong) {
  goHome(5);
  const auto announce = [](int32_t kind, const std::string& text) {
    receive(2, 24, peer::Body().i32(kind).raw(text).u8(0));
  };
  announce(2, "一条消息");
  announce(4, "一位少侠");
  announce(5, "无人知晓");
  EXPECT_EQ(Data::g_hub.NormalAnnounce, "一条消息");
  EXPECT_EQ(Data::g_hub.PlayerAnnounce, "一位少侠");
  std::string longest;
  while (longest.size() < 300) {
    longest += "服务器将于今晚维护。";
  }
  announce(1, longest);
  announce(1, longest);
  run(20);
  saveGalleryPicture("banner.png");
  EXPECT_EQ(text("m_text"), longest.substr(0, 255));
  run(100);
  EXPECT_FALSE(root()->find("m_text"));
}

TEST_F(People, TheSwitchesAreKept) {
  goHome(5);
  Game::OpenInterface(Page::Settings);
  run(0.1f);
  saveGalleryPicture("settings.png");
  tap("m_BtnMusic");
  EXPECT_EQ(engine::files::read(engine::files::writablePath() + "Music.bin"), (engine::Bytes{0, 1}));
  tap("m_BtnMusic");
  tap("m_BtnEffect");
  EXPECT_EQ(engine::files::read(engine::files::writablePath() + "Music.bin"), (engine::Bytes{1, 0}));
  tap("m_BtnEffect");
}

TEST_F(People, TheBoardListsWhatTheConfigurationKnowsAndCountsDown) {
  goHome(5);
  engine::setClock(1000);
  NoticeParser::inst().enabled = true;
  Game::OpenInterface(Page::Battle);
  Game::OpenInterface(Page::Hub);
  EXPECT_TRUE(find("m_lbFunTitle")) << "once, when the player comes home";
  const auto event = [](uint16_t id, uint32_t seconds) { return peer::Body().u16(id).u32(seconds).padTo(22).bytes(); };
  receive(12, 18, peer::Body().u16(3).raw(event(999, 60)).raw(event(2, 90061)).raw(event(101, 59)));
  run(0.1f);
  saveGalleryPicture("board.png");
  EXPECT_TRUE(text("row0/time").ends_with("1天1小时1分"));
  EXPECT_TRUE(text("row1/time").ends_with("59秒"));
  EXPECT_FALSE(find("row2"));
  engine::setClock(1059);
  run(1.1f);
  EXPECT_EQ(text("row1/time"), "");
  EXPECT_EQ(text("row1/join"), GameString(2186)) << "and nobody is asked in";
  EXPECT_EQ(text("row0/join"), GameString(1130));
  engine::releaseClock();
  skipPendingReplies();  // what the hub has asked for besides
  tap("btnClose");
  Game::OpenInterface(Page::Battle);
  Game::OpenInterface(Page::Hub);
  EXPECT_FALSE(find("m_lbFunTitle"));
  skipPendingReplies();

  tap("m_pBtnNotice");
  NoticeParser::inst().lines = {{{.size = 18, .color = {237, 237, 195}, .text = "今晚维护"}}};
  run(0.5f);
  saveGalleryPicture("notice.png");
  EXPECT_EQ(text("notice"), "今晚维护") << "it came while the board was open";
  NoticeParser::inst().lines.clear();
}

TEST_F(People, TheRanksAskForOneKindAtATime) {
  goHome(17);
  Data::g_player.GetHeroFromDisplayList(0)->properties[0] = 1;
  tap("m_pBtnRank");
  run(0.1f);
  saveGalleryPicture("rank_kinds.png");
  tap("m_pBoots");
  EXPECT_FALSE(find("m_pBoots")) << "it lies above the list, and has been answered";
  peer::Record boots(120);
  boots.text(4, "云边鹤", 32).set<uint16_t>(36, 1001).set<uint32_t>(40, 321).set<uint16_t>(102, 1);
  peer::Body list;
  list.u8(1).u8(1).u8(0).u16(1).u16(10).u16(1).raw(boots.bytes());
  receive(10, 10, list);
  run(0.1f);
  saveGalleryPicture("rank_boots.png");
  EXPECT_NE(text("row0").find("云边鹤"), std::string::npos);
  skipPendingReplies();
  tap("m_pBtnMemberRank");
  EXPECT_TRUE(wasTipShown(876));
  tap("m_pBtnEquipRank");
  EXPECT_TRUE(find("m_pWipe")) << "another kind, if you like";
  tap("m_pWipe");
  EXPECT_FALSE(find("row0")) << "those were boots";
}

// Whatever is open, the login page is clean, and so is the next home.
TEST_F(People, WhoIsKickedOutLeavesNothingOpen) {
  const auto standing = [] {
    std::vector<engine::Node*> nodes;
    for (const engine::Node* parent : {static_cast<engine::Node*>(root()), root()->barNode(), root()->popupNode()}) {
      for (const auto& child : parent->children()) {
        nodes.push_back(child.get());
      }
    }
    return nodes;
  };
  const std::vector<engine::Node*> before = standing();
  for (const char* opener : {"portrait", "mail", "chat", "board", "m_pBtnRank"}) {
    goHome(5);
    tap(opener);
    run(0.2f);
    EXPECT_FALSE(root()->popupNode()->children().empty()) << opener;
    receive(2, 24, peer::Body().i32(1).raw("维护").u8(0));
    receive(2, 78, peer::Body().u16(1).zeros(100));
    flashNewLevel();
    EXPECT_NE(standing(), before);
    receive(2, 1, peer::Body().i32(4));
    run(0.1f);
    EXPECT_TRUE(root()->popupNode()->children().empty()) << opener;
    run(2.5f);  // the way back to the login page
    EXPECT_EQ(standing(), before) << opener;
    root()->setStatus(Game::CRootScene::Idle);
    GameNet::g_bKicked = false;
  }
  goHome(5);
  Data::g_Loading = 0;
  tap("mail");
  EXPECT_TRUE(find("m_pList"));
}

}  // namespace
}  // namespace Halvorn
