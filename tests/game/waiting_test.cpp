#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Mail.h"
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
      {"another request", [] { GameNet::Request(16, 4, 4).U32(9).Send(GameNet::Wait::AfterSecond); }, true},
      {"the answer", answer, false},
      {"a refusal", [] { receive(2, 1, Body().i32(1)); }, false},
      {"another connection", [] { receive(2, 31); }, false},
      {"twelve seconds",
       [] {
         receive(2, 80, Body().u16(0).i32(1).u8(0));  // so that only the answer is missing
         run(15);
       },
       true},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    Data::g_player.mails[kMail] = {};
    GameNet::Send_NET_GS_MAIL_OPEN(kMail);
    each.meanwhile();
    Data::g_player.mails[kMail].taken = 0;
    answer();
    EXPECT_EQ(isTaken(), each.isAnswered);
    answered();
  }
}

// However quick the answer, the second half of a double tap asks for nothing.
TEST_F(Waiting, OutlivesADoubleTap) {
  for (const auto wait : {GameNet::Wait::AfterSecond, GameNet::Wait::AtOnce}) {
    run(2);  // with nothing to wait for
    GameNet::Request(16, 3, 4).U32(kMail).Send(wait);
    run(0.04f);
    receive(16, 3, Body().u8(0));
    run(0.15f);
    EXPECT_NE(Data::g_Loading, 0);
    run(0.15f);
    EXPECT_EQ(Data::g_Loading, 0);
  }
}

// The next login would not hear a single tap.
TEST_F(Waiting, EndsWithALogout) {
  int taps = 0;
  const auto button = engine::Button::create("x");
  button->setSize({480, 800});
  button->setPosition(240, 400);
  button->onClick([&](engine::Node*) { ++taps; });
  root()->addChild(button, 1);
  GameNet::Send_NET_GS_MAIL_OPEN(kMail);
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
  Data::g_player.GetServerEvent(1)->timeLeft = 2 * kHour;
  Data::g_player.stageSweep = {.missionId = 1, .battles = 1, .secondsLeft = 2 * kHour};
  Data::g_guild.HerbTrips[10].elapsed = 0;
  const auto expectPassed = [](int seconds) {
    EXPECT_EQ(Data::g_skills.iTSCDTime, 2 * kHour - seconds);
    EXPECT_EQ(Data::g_shop.SilverPointCoolTime, 2 * kHour - seconds);
    EXPECT_EQ(Data::g_events.iBossHuodongCountdown, 2 * kHour - seconds);
    EXPECT_EQ(Data::g_events.vHbActivity[0].begins, static_cast<uint32_t>(2 * kHour - seconds));
    EXPECT_EQ(Data::g_player.GetServerEvent(1)->timeLeft, 2 * kHour - seconds);
    EXPECT_EQ(Data::g_player.stageSweep.secondsLeft, static_cast<uint32_t>(2 * kHour - seconds));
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
