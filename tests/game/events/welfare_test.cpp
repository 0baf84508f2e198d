#include "Classes/GameLogic/United.h"
#include "tests/game/events/EventsTest.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;
using Welfare = EventsTest;

TEST_F(Welfare, ListsWhatCanBeCollectedFirst) {
  g_player.vipCards = {0x0105, 3};  // today's share of the month card is taken
  g_player.mainTasks[0].reached = 3;
  g_player.mainTasks[0].claimed = 1;
  goHome(40);
  tap("gift");
  run(0.1f);
  saveGalleryPicture("welfare_centre.png");
  EXPECT_EQ(text("row0/m_pTitle"), gameText(796, 3));
  EXPECT_TRUE(asks("row0"));
  receive(2, 39, peer::Body().u8(1).u8(3));
  EXPECT_EQ(g_player.vipCards[1], 0x103);
  run(0.1f);
  EXPECT_NE(text("row0/m_pTitle"), gameText(796, 3)) << "behind those that wait";

  const engine::Point row{200, find("row0")->toWorldSpace({0, 40}).y};
  engine::director().touches().began(0, row);
  run(1.2f);
  engine::director().touches().ended(0, row);
  EXPECT_EQ(Data::g_Loading, 0) << "a finger that rests claims nothing";

  receive(14, 4, peer::Body().u8(1).u16(2).u8(1).raw(reward(1, 605, 1, 80).bytes()));
  EXPECT_EQ(g_player.mainTasks[0].claimed, 3u);
  EXPECT_TRUE(g_player.GetItemById(605));
}

TEST_F(Welfare, LeadsToTheTasksOfTheDay) {
  receive(2, 65, peer::Body().u8(21).padTo(1 + 5 * 6).i32(5).u8(0).padTo(1 + 5 * 21));
  goHome(40);
  tap("m_pBtnAssist");
  run(0.2f);
  saveGalleryPicture("daily_tasks.png");
  EXPECT_TRUE(find("row0/m_pBtnGet")) << "five pieces are smelted";
  EXPECT_TRUE(asks("row0/m_pBtnGet"));
  receive(2, 66, reward(6, 0, 1500, 0));
  run(0.1f);
  EXPECT_FALSE(find("row0/m_pBtnGet"));

  tap("m_pBtnGift");
  run(0.1f);
  saveGalleryPicture("daily_gifts.png");
  tap("m_pBtnDailySign");
  run(0.1f);
  saveGalleryPicture("daily_calendar.png");
  EXPECT_TRUE(asks("m_pBtnSign"));
  receive(2, 64, reward(1, 502, 5, 81));
  run(0.1f);
  saveGalleryPicture("daily_calendar_signed.png");
  EXPECT_FALSE(find("m_pBtnSign"));
  EXPECT_TRUE(find("signedToday"));
  EXPECT_EQ(g_events.SignDays, 1);
  tap("m_pBtnAssist");
  tap("row0/m_pBtnGo");
  EXPECT_FALSE(find("m_pBtnDailySign"));
}

TEST_F(Welfare, SaysWhenAllTasksOfTheDayAreDone) {
  goHome(40);
  g_events.isReceiveReward.fill(true);
  tap("m_pBtnAssist");
  run(0.2f);
  saveGalleryPicture("daily_tasks_done.png");
  EXPECT_TRUE(find("empty"));
  tap("m_pBtnGift");
  EXPECT_FALSE(find("empty"));
}

TEST_F(Welfare, OffersNoTaskOfTheDayThatCannotBeDone) {
  constexpr size_t kHerbs = 9, kEscort = 10, kAcupoint = 17;
  constexpr uint16_t kPills = 6010;
  const auto isOffered = [](size_t task) {
    g_events.isReceiveReward.fill(1);
    g_events.isReceiveReward[task] = 0;
    root()->updateScreens();
    return find("row0") != nullptr;
  };
  g_player.vipLevel = 2;
  Data::g_united.id = 107;
  goHome(40);
  tap("m_pBtnAssist");
  g_player.level = 24;
  EXPECT_FALSE(isOffered(kHerbs)) << "nobody who gathers has joined the player";
  g_player.level = 40;
  EXPECT_TRUE(isOffered(kHerbs));

  EXPECT_TRUE(isOffered(kEscort)) << "the guild may have a camp";
  Data::g_united.level = 1;
  EXPECT_FALSE(isOffered(kEscort)) << "it has none";
  Data::g_united.campLevel = 1;
  EXPECT_TRUE(isOffered(kEscort));

  EXPECT_TRUE(isOffered(kAcupoint));
  Data::g_heroes.iAcupointID = 11;  // the first one of the second meridian
  EXPECT_FALSE(isOffered(kAcupoint));
  give(kPills, 10);
  EXPECT_TRUE(isOffered(kAcupoint));
  Data::g_united.clean();
}

TEST_F(Welfare, LeadsToWhomATaskIsAbout) {
  constexpr size_t kTraining = 4, kEnhancement = 16, kAcupoint = 17;
  const auto go = [](size_t task) {
    g_events.isReceiveReward.fill(1);
    g_events.isReceiveReward[task] = 0;
    goHome(40);
    tap("m_pBtnAssist");
    tap("row0/m_pBtnGo");
    run(0.2f);
    return shownPage();
  };
  EXPECT_EQ(go(kTraining), Page::Heroes);
  EXPECT_EQ(text("m_pTtfRoleName"), formatText("%s  Lv.40", partnerHero().GetItemName())) << "who fights";
  EXPECT_EQ(go(kAcupoint), Page::Heroes);
  EXPECT_FALSE(find("m_pTtfRoleName")) << "the lead hero has them";
  EXPECT_EQ(go(kEnhancement), Page::Bag) << "nobody wears anything";
  partnerHero().position = -1;
  for (const int index : {0, 1}) {
    wear(partnerHero(index), 101, 300u + static_cast<uint64_t>(index));
  }
  EXPECT_EQ(go(kEnhancement), Page::Heroes);
  EXPECT_EQ(text("m_pTtfRoleName"), formatText("%s  Lv.40", partnerHero(1).GetItemName())) << "who fights";
  for (const uint64_t uid : {300, 301}) {
    Data::CEquip& piece = *g_player.GetEquip(uid);
    piece.enhanceLevel = piece.GetMaxEnhanceLevel();
  }
  EXPECT_EQ(go(kEnhancement), Page::Bag) << "it can rise no further";
  wear(lead(), 102, 302);
  EXPECT_EQ(go(kEnhancement), Page::Heroes);
  EXPECT_FALSE(find("m_pTtfRoleName")) << "the lead hero's page";
}

TEST_F(Welfare, AnswersTapsWhileItAsksTheServers) {
  goHome(60);
  run(0.5f);
  for (const int shown : {Page::Activities, Page::WorldBossIntro, Page::WorldBoss}) {
    Game::OpenInterface(shown);
    EXPECT_EQ(shownPage(), shown);
    EXPECT_FALSE(Data::isWaiting()) << shown;
  }
}

TEST_F(Welfare, GivesForTheFirstSevenDays) {
  g_player.level = 40;
  receive(14, 6, peer::Body().u8(3).u8(5));
  receive(2, 46, peer::Body().i32(3));
  goHome(40);
  tap("sevenDays");
  run(0.1f);
  saveGalleryPicture("seven_days.png");
  EXPECT_TRUE(find("row0/claimed"));
  EXPECT_TRUE(asks("row1/m_pBtnGet"));
  EXPECT_TRUE(find("row3/ahead"));
  EXPECT_TRUE(find("more")) << "the last days lie below the edge";
  drag({100, 200}, {100, 640});
  run(1);
  EXPECT_TRUE(find("row6/ahead"));
  EXPECT_FALSE(find("more"));
  tap("m_pBtnNewChar");
  run(0.1f);
  saveGalleryPicture("seven_days_bonus.png");
  receive(2, 46, peer::Body().i32(0));
  receive(2, 49, peer::Body().i32(2));
  run(0.1f);
  saveGalleryPicture("seven_days_vip.png");
  EXPECT_EQ(text("m_pStatus"), GameString(1202));
  tap("m_pBtnCrazy7");
  EXPECT_TRUE(find("row6/ahead")) << "back at the gifts";
}

TEST_F(Welfare, RewardsRecharges) {
  goHome(40);
  tap("m_pBtnFirstCharge");
  run(0.1f);
  saveGalleryPicture("first_recharge.png");
  const engine::Node* sword = find("m_pItemNode0");
  ASSERT_TRUE(sword);
  engine::director().touches().began(0, sword->toWorldSpace({}));
  EXPECT_TRUE(find("mTTFGoodsName"));
  saveGalleryPicture("first_recharge_bubble.png");
  engine::director().touches().ended(0, sword->toWorldSpace({}));
  EXPECT_FALSE(find("mTTFGoodsName"));
  g_player.firstRecharge = 0x10;
  EXPECT_TRUE(asks("m_pBtnCharge"));

  g_player.firstRecharge = 0x11;
  receive(2, 59, peer::Body().u8(1));
  run(0.1f);
  tap("m_pBtnGrowGift");
  run(0.1f);
  saveGalleryPicture("growth_gift.png");
  EXPECT_TRUE(asks("m_pBtnCharge"));
  peer::Body gift;
  gift.u8(1).u16(1500).u64(82).u16(20).u64(0);
  receive(2, 60, gift.padTo(210));
  EXPECT_EQ(g_player.growGift, 2);
  EXPECT_EQ(g_player.GetItemById(1500)->GetPileNum(), 20u);
}

TEST_F(Welfare, RewardsInvitationsInAnyOrder) {
  constexpr int kInvited = 3;
  goHome(40);
  receive(17, 0, peer::Body().zeros(24).i32(0).i32(kInvited).zeros(38 * kInvited));
  for (const int award : {1, 2}) {  // for one friend, and for three
    receive(17, 3, peer::Body().i32(award));
  }
  Game::OpenInterface(Page::Activities);
  tap("tab4");
  drag({200, 200}, {200, 400});
  run(1);
  receive(17, 4, peer::Body().i32(2).i32(1));
  EXPECT_TRUE(find("row1/m_pSpriteBtn"));
  EXPECT_TRUE(find("row2/m_pLabelReceived"));
}

TEST_F(Welfare, OpensChestsForVitality) {
  receive(14, 1, peer::Body().u8(3).u8(10).u16(55));
  Game::OpenInterface(Page::Vitality);
  run(0.2f);
  saveGalleryPicture("vitality.png");
  EXPECT_EQ(text("VitalityVal"), "55/20");
  EXPECT_TRUE(asks("mBtnReward"));
  receive(14, 2, peer::Body().u8(1).raw(reward(0, 500, 2, 83).bytes()));
  tap("btnClose");  // the list of what was in it
  EXPECT_TRUE(g_player.IsGetVitalityReward(20));
  EXPECT_FALSE(find("mBtnReward"));
  receive(14, 2, peer::Body().u8(0));  // nobody has asked
  engine::director().touches().began(0, {360, 500});
  for (float x = 360; x > 120; x -= 20) {
    engine::director().touches().moved(0, {x, 500});
    run(0.02f);
  }
  engine::director().touches().ended(0, {120, 500});
  run(1);
  EXPECT_EQ(text("VitalityVal"), "55/50");

  constexpr int kNoon = 12 * 3600;
  const auto showClock = [](int time) { g_player.clockOffset = time - static_cast<int>(engine::steadyClock()); };
  showClock(kNoon + 400);
  receive(2, 65, peer::Body().u8(21).zeros(21 * 5));  // with the login
  receive(2, 80, peer::Body().u16(2).i32(10).u8(0));
  g_player.moneyTreeShakes = 9;
  receive(2, 65, peer::Body().u8(21).zeros(21 * 5));
  EXPECT_EQ(text("VitalityVal"), "0/50") << "a new day";
  EXPECT_EQ(g_player.moneyTreeShakes, 0u);
  EXPECT_FALSE(g_player.IsGetVitalityReward(20));

  g_player.moneyTreeShakes = 9;
  receive(2, 65, peer::Body().u8(21).zeros(21 * 5));
  EXPECT_EQ(g_player.moneyTreeShakes, 9u) << "the same day";
  showClock(kNoon + 45 * 60 - 1);       // midnight in Nepal
  g_player.dreamlandProgress = 0x0107;  // one run is over, and the other one has come far
  receive(21, 17, peer::Body().u32(1).u32(1).u32(500).zeros(36).u32(1).u32(2).u32(40));
  EXPECT_EQ(text("m_pRemainCount"), "0");
  receive(2, 65, peer::Body().u8(21).zeros(21 * 5));
  EXPECT_EQ(g_player.moneyTreeShakes, 0u) << "a new day after one without tasks";
  EXPECT_EQ(g_player.dreamlandProgress, 7u) << "the run goes on";
  EXPECT_EQ(text("m_pRemainCount"), "2") << "against the guild's boss";
}

TEST_F(Welfare, ExchangesThePartnersCurrency) {
  g_player.exchangeableGlint = 25;
  goHome(40);
  g_pMainLayer->OpenLumoGlintExchangeLayer();
  run(1);
  EXPECT_EQ(text("m_pExchangeGlintGold"), "2");
  saveGalleryPicture("partner_currency.png");
  for (const auto& [typed, refusal] : {std::pair{"", 1429u}, {"abc", 1429u}, {"26", 1430u}, {"-5", 1430u}}) {
    type("amount", typed);
    EXPECT_FALSE(asks("m_pBtnExchange")) << typed;
    EXPECT_TRUE(wasTipShown(refusal)) << typed;
  }
  type("amount", "0025");
  EXPECT_TRUE(asks("m_pBtnExchange"));
}

}  // namespace
}  // namespace Halvorn
