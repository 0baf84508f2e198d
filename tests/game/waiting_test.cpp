#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/Requests/Mail.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Guild/GHCheckinLayer.h"
#include "Classes/UI/Hub/HubPopups.h"
#include "Classes/UI/People/GiftCodeLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

using peer::Body;

// What the player waits for: answers, and the hours that heroes and events take.
class Waiting : public HubTest {
 protected:
  static constexpr uint32_t kMail = 5;

  static bool isTaken() { return Data::g_player.mails[kMail].taken; }
  static void answer() { receive(16, 3, Body().u8(0)); }
  // Only the answer is missing, and the player does something else.
  static void giveUp() {
    receive(2, 80, Body().u16(0).i32(1).u8(0));
    run(15);
    ASSERT_EQ(Data::g_Loading, 0);
  }
};

TEST_F(Waiting, AnAnswerIsAboutItsRequestUntilThatEnds) {
  struct Case {
    const char* name;
    std::function<void()> meanwhile;
    bool isAnswered;
  };
  const Case cases[] = {
      {"nothing", [] {}, true},
      {"another message", [] { receive(2, 80, Body().u16(0).i32(1).u8(0)); }, true},
      {"another request", [] { GameNet::Request(16, 4, 4).U32(9).Send(GameNet::Wait::SpinnerAfterSecond); }, true},
      {"the answer", answer, false},
      {"a refusal", [] { receive(2, 1, Body().i32(1)); }, false},
      {"another connection",
       [] {
         GameNet::sendHandleGameNetwork_Reconnect();
         receive(2, 31);
       },
       false},
      {"twelve seconds", giveUp, true},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    Data::g_player.mails[kMail] = {};
    GameNet::requestMailOpening(kMail);
    each.meanwhile();
    Data::g_player.mails[kMail].taken = 0;
    answer();
    EXPECT_EQ(isTaken(), each.isAnswered);
    skipPendingReplies();
  }
}

// However quick the answer, the second half of a double tap asks for nothing.
TEST_F(Waiting, OutlivesADoubleTap) {
  std::vector<int> frames;
  for (const auto wait : {GameNet::Wait::SpinnerAfterSecond, GameNet::Wait::SpinnerAtOnce}) {
    run(2);  // with nothing to wait for
    GameNet::Request(16, 3, 4).U32(kMail).Send(wait);
    run(0.04f);
    receive(16, 3, Body().u8(0));
    run(0.15f);
    EXPECT_NE(Data::g_Loading, 0);
    for (frames.push_back(0); Data::g_Loading != 0 && frames.back() < 60; ++frames.back()) {
      run(0.02f);
    }
    EXPECT_LE(frames.back(), 9);
  }
  EXPECT_EQ(frames[0], frames[1]) << "quick fingers get on as fast everywhere";
}

// The taps in between hit what holds the touches.
TEST_F(Waiting, LetsQuickFingersGetOnAsFastAsTheAnswersCome) {
  int asked = 0;
  const auto button = engine::Button::create("x");
  button->setSize({480, 800});
  button->setPosition(240, 400);
  button->onClick([&](engine::Node*) {
    ++asked;
    GameNet::requestMailOpening(kMail);
  });
  root()->addChild(button, 1);
  run(1);
  for (int taps = 0; taps < 10; ++taps) {
    tapAtOnce(button->position());
    run(0.1f);
    if (Data::isWaiting()) answer();
    run(0.1f);
  }
  EXPECT_EQ(asked, 5);
  button->removeFromParent();
}

// Whoever taps on buys nothing more than once where that costs ingots, or what he has typed.
TEST_F(Waiting, LetsQuickFingersPayOnce) {
  Data::g_player.exchangeableGlint = 100;
  Data::g_player.ingotExplorationsLeft = 20;
  Data::g_player.ingots = 1000;
  goHome(50);
  const auto timesAsked = [](const char* name) {
    const engine::Point at = find(name)->toWorldSpace({20, 20});
    int asked = 0;
    run(0.4f);
    for (int taps = 0; taps < 10; ++taps) {
      tapAtOnce(at);
      run(0.1f);
      if (Data::isWaiting()) {
        ++asked;
        unblockPendingRequests();
      }
      run(0.1f);
    }
    return asked;
  };
  g_pMainLayer->OpenLumoGlintExchangeLayer();
  run(1);
  type("amount", "10");
  EXPECT_EQ(timesAsked("m_pBtnExchange"), 1);
  root()->ClosePopups();
  Game::OpenInterface(Page::SkillExploration);
  EXPECT_EQ(timesAsked("mGoldBtn"), 1);

  // The answer takes 0.8 seconds, in which he taps once more, and again right behind it.
  const auto paysOnce = [](const char* name) {
    SCOPED_TRACE(name);
    run(1);
    const engine::Point at = find(name)->toWorldSpace({20, 20});
    tapAtOnce(at);
    run(0.5f);
    tapAtOnce(at);
    run(0.3f);
    ASSERT_TRUE(Data::isWaiting());
    unblockPendingRequests();
    run(0.2f);
    tapAtOnce(at);
    EXPECT_FALSE(Data::isWaiting());
    run(0.5f);
    tapAtOnce(at);
    EXPECT_TRUE(Data::isWaiting()) << "he has seen what came of it";
    skipPendingReplies();
  };
  paysOnce("mGoldBtn");
  Game::OpenInterface(Page::IngotDraw);
  paysOnce("m_pBtnOne");
  openPopup<CGHCheckinLayer>();
  paysOnce("m_pBtnBuy_0");
}

TEST_F(Waiting, OnlyWhoStillWaitsIsTakenElsewhere) {
  using GameNet::Request, GameNet::Wait;
  struct Case {
    const char* name;
    uint8_t mainId, request, reply;
    Body answer;
    std::any about = {};
  };
  const Case cases[] = {
      {"the guild", 21, 2, 2, Body().zeros(226)},
      {"guilds", 21, 1, 1, Body().u32(0)},
      {"its members", 21, 7, 7, Body().u32(0)},
      {"its shop", 21, 13, 13, Body().u8(0)},
      {"its dungeon", 21, 17, 17, Body().u32(0).u32(0)},
      {"the arena", 10, 1, 2, Body().u8(1).u8(1).u8(0).u32(42).u8(0), Data::OpensArena{}},
      {"the season", 2, 81, 81, Body().zeros(44), Data::OpensSeason{}},
      {"its shop", 2, 85, 85, Body().u16(0)},
      {"another player", 2, 38, 38, Body().zeros(1075)},
  };
  const auto isHome = [] {
    return shownPage() == Page::Hub && root()->popupNode()->children().empty() && !isSeasonPopupOpen();
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    const auto ask = [&] { Request(each.mainId, each.request).Send(Wait::SpinnerAtOnce, each.about); };
    const auto hear = [&] { receive(each.mainId, each.reply, each.answer); };
    const auto goBack = [&] {
      root()->ClosePopups();
      goHome(40);
      EXPECT_TRUE(runUntil([] { return Data::g_Loading == 0; }));
      ASSERT_TRUE(isHome());
    };
    goBack();
    ask();
    giveUp();
    hear();
    EXPECT_TRUE(isHome()) << "he does something else by now";
    ask();
    giveUp();
    ask();
    hear();
    EXPECT_FALSE(isHome()) << "he has asked again";
    skipPendingReplies();
    goBack();
    ask();
    hear();
    EXPECT_FALSE(isHome());
    skipPendingReplies();
  }
}

// Whatever the player has chosen and opened since.
TEST_F(Waiting, ALateAnswerBringsWhatWasAskedFor) {
  constexpr uint64_t kFed = 10, kFood = 11, kPicked = 12, kGrown = 13, kHero = 20;
  constexpr std::array<uint8_t, 5> kOffered = {1, 2, 3, 4, 5}, kOfferedNext = {9, 9, 9, 9, 9};
  goHome(40);
  for (const uint64_t skill : {kFed, kFood, kPicked}) {
    Data::g_player.Put(Data::CSkill::CreateSkill(100, skill));
  }
  const Data::CHero* hero = Data::g_player.Put(Data::CHero::CreateDropHero(10, kHero));

  GameNet::Request(14, 5).Send(GameNet::Wait::SpinnerAfterSecond);
  GameNet::requestSkillFeeding(kFed, std::array{kFood});
  auto& offer = Data::g_heroes.specialTrainingOffers[kHero] = kOffered;
  GameNet::acceptSpecialTraining(*hero);
  giveUp();
  openPopup<CGiftCodeLayer>();
  Data::g_skills.EatedSkillVector = {kPicked};
  offer = kOfferedNext;

  receive(14, 5, Body().u8(1).u8(1).u16(500).u32(2).u64(77).u64(0));
  EXPECT_TRUE(Data::g_player.GetItem(77));
  EXPECT_TRUE(findOpenScreen<CGiftCodeLayer>()) << "for another code";
  receive(6, 2, Body().u32(102).u64(kGrown).u64(kFed).zeros(80));
  EXPECT_FALSE(Data::g_player.GetSkill(kFood));
  EXPECT_TRUE(Data::g_player.GetSkill(kPicked));
  EXPECT_THAT(Data::g_skills.EatedSkillVector, testing::ElementsAre(kPicked));
  receive(5, 12);
  EXPECT_EQ(hero->specialTraining, kOffered);
  EXPECT_TRUE(Data::g_heroes.specialTrainingOffers.contains(kHero)) << "the next offer still stands";
}

TEST_F(Waiting, ALateRefusalEndsNoOtherWait) {
  GameNet::Request(16, 4, 4).U32(9).Send(GameNet::Wait::SpinnerAfterSecond);
  giveUp();
  GameNet::requestMailOpening(kMail);
  receive(2, 1, Body().i32(1));
  EXPECT_TRUE(Data::isWaiting());
  Data::g_player.mails[kMail] = {};
  answer();
  EXPECT_TRUE(isTaken());
  EXPECT_FALSE(Data::isWaiting());
}

// Who has given up an answer that is lost would have its refusal each time something else is refused.
TEST_F(Waiting, WhatIsLostTakesNoLaterRefusal) {
  GameNet::Request(16, 4, 4).U32(9).Send(GameNet::Wait::SpinnerAfterSecond);
  giveUp();
  receive(2, 7);  // what was asked after it is answered
  GameNet::requestMailOpening(kMail);
  receive(2, 1, Body().i32(1));
  EXPECT_FALSE(Data::isWaiting());
}

TEST_F(Waiting, ARefusalOfWhatNobodyWaitsForEndsNoWait) {
  struct Asked {};
  GameNet::Request(25, 8, 4).U32(1).Send(GameNet::Wait::None, Asked{});
  EXPECT_FALSE(Data::isWaiting());
  GameNet::requestMailOpening(kMail);
  receive(2, 1, Body().i32(1));
  EXPECT_TRUE(Data::isWaiting());
}

// Battles come by themselves. What the player waits for has nothing to do with them.
TEST_F(Waiting, ABattleThatIsTooEarlyEndsNoWait) {
  constexpr int32_t kTooEarly = 131;
  Data::g_player.mails[kMail] = {};
  GameNet::requestMailOpening(kMail);
  receive(2, 1, Body().i32(kTooEarly));
  EXPECT_TRUE(Data::isWaiting());
  answer();
  EXPECT_TRUE(isTaken());
}

TEST_F(Waiting, WhoIsPassedOverHearsThatNoAnswerComes) {
  int unanswered = 0;
  GameNet::Request(16, 4, 4).U32(9).IfNoReply([&] { ++unanswered; }).Send();
  GameNet::requestMailOpening(kMail);
  EXPECT_EQ(unanswered, 0);
  answer();
  EXPECT_EQ(unanswered, 1);
  answer();
  EXPECT_EQ(unanswered, 1);
}

// The next login would not hear a single tap.
TEST_F(Waiting, EndsWithALogout) {
  int taps = 0;
  const auto button = engine::Button::create("x");
  button->setSize({480, 800});
  button->setPosition(240, 400);
  button->onClick([&](engine::Node*) { ++taps; });
  root()->addChild(button, 1);
  GameNet::requestMailOpening(kMail);
  run(0.1f);
  tap(button->position());
  EXPECT_EQ(taps, 0);
  Data::ReInitializeData();
  run(0.1f);
  tap(button->position());
  EXPECT_EQ(taps, 1);
  button->removeFromParent();
}

TEST_F(Waiting, NoSecondIsLostWhateverTheFrames) {
  constexpr int kHour = 3600;
  engine::setClock(1000);
  run(0.1f);
  Data::g_skills.iTSCDTime = Data::g_shop.SilverPointCoolTime = Data::g_events.iBossHuodongCountdown = 2 * kHour;
  Data::g_events.iBossBattleCountdown = kHour;
  Data::g_events.vHbActivity = {{.id = 1, .begins = 2 * kHour}};
  Data::g_player.FindServerEvent(1)->timeLeft = 2 * kHour;
  Data::g_player.missionSweep = {.missionId = 1, .battles = 1, .secondsLeft = 2 * kHour};
  Data::g_guild.HerbTrips[10].elapsed = 0;
  const auto expectPassed = [](int seconds) {
    EXPECT_EQ(Data::g_skills.iTSCDTime, 2 * kHour - seconds);
    EXPECT_EQ(Data::g_shop.SilverPointCoolTime, 2 * kHour - seconds);
    EXPECT_EQ(Data::g_events.iBossHuodongCountdown, 2 * kHour - seconds);
    EXPECT_EQ(Data::g_events.vHbActivity[0].begins, static_cast<uint32_t>(2 * kHour - seconds));
    EXPECT_EQ(Data::g_player.FindServerEvent(1)->timeLeft, 2 * kHour - seconds);
    EXPECT_EQ(Data::g_player.missionSweep.secondsLeft, static_cast<uint32_t>(2 * kHour - seconds));
    EXPECT_EQ(Data::g_guild.HerbTrips[10].elapsed, static_cast<uint32_t>(seconds));
  };
  for (int frame = 1; frame <= 25; ++frame) {
    engine::setClock(1000 + frame * 0.4);
    run(1.0f / 60);
  }
  expectPassed(10);
  sleep(kHour - 10);
  expectPassed(kHour);

  EXPECT_EQ(Data::g_events.iBossBattleCountdown, kHour) << "the player rests once the boss is there";
  sleep(kHour + 60);
  EXPECT_EQ(Data::g_events.iBossBattleCountdown, kHour - 60);
  EXPECT_EQ(Data::g_skills.iTSCDTime, 0);
}

}  // namespace
}  // namespace Halvorn
