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

// The player's wait for replies.
class Waiting : public HubTest {
 protected:
  static constexpr uint32_t kMail = 5, kOtherMail = 9;
  static constexpr int32_t kAnyReason = 1;

  static bool isMailOpened() { return Data::g_player.mails[kMail].taken; }
  static void receiveMailReply() {
    constexpr uint8_t kMailMessages = 16, kOpened = 3;
    receive(kMailMessages, kOpened, Body().u8(0));
  }
  // Receives a message that is no reply: the state of a daily task.
  static void receiveOtherMessage() { receive(2, 80, Body().u16(0).i32(1).u8(0)); }
  static void receiveRefusal(int32_t reason = kAnyReason) { receive(2, 1, Body().i32(reason)); }

  // Waits until the player may go on without the reply. The other message shows that the connection still works.
  static void giveUpReply() {
    receiveOtherMessage();
    run(15);
    ASSERT_EQ(Data::g_Loading, Data::WaitPhase::None);
  }

  static engine::Ref<engine::Button> addButtonOverWholeScreen(std::function<void()> onClick) {
    const auto button = engine::Button::create("x");
    button->setSize({480, 800});
    button->setPosition(240, 400);
    button->onClick([onClick = std::move(onClick)](engine::Node*) { onClick(); });
    root()->addChild(button, 1);
    return button;
  }
};

TEST_F(Waiting, ReplyBelongsToItsRequestUntilTheRequestHasEnded) {
  struct Case {
    const char* eventBeforeReply;
    std::function<void()> causeEvent;
    bool isReplyAccepted;
  };
  const Case cases[] = {
      {"nothing", [] {}, true},
      {"another message", receiveOtherMessage, true},
      {"another request", [] { GameNet::requestMailDeletion(kOtherMail); }, true},
      {"the same reply", receiveMailReply, false},
      {"a refusal", [] { receiveRefusal(); }, false},
      {"a new connection",
       [] {
         GameNet::sendHandleGameNetwork_Reconnect();
         receive(2, 31);
       },
       false},
      {"the player has stopped waiting", giveUpReply, true},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.eventBeforeReply);
    Data::g_player.mails[kMail] = {};
    GameNet::requestMailOpening(kMail);
    each.causeEvent();
    Data::g_player.mails[kMail].taken = 0;
    receiveMailReply();
    EXPECT_EQ(isMailOpened(), each.isReplyAccepted);
    skipPendingReplies();
  }
}

TEST_F(Waiting, BlocksTheSecondTapOfADoubleTapHoweverQuickTheReply) {
  constexpr float kFrame = 0.02f;
  std::vector<int> framesUntilUnblocked;
  for (const auto wait : {GameNet::Wait::SpinnerAfterSecond, GameNet::Wait::SpinnerAtOnce}) {
    run(2);  // the time before the request must not count
    GameNet::Request(16, 3, 4).U32(kMail).Send(wait);
    run(0.04f);
    receiveMailReply();
    run(0.15f);
    EXPECT_NE(Data::g_Loading, Data::WaitPhase::None) << "the second tap can still come";
    int frames = 0;
    while (Data::g_Loading != Data::WaitPhase::None && frames < 60) {
      run(kFrame);
      ++frames;
    }
    EXPECT_LE(frames, 9);
    framesUntilUnblocked.push_back(frames);
  }
  EXPECT_EQ(framesUntilUnblocked[0], framesUntilUnblocked[1]) << "the spinner must not make a difference";
}

TEST_F(Waiting, AcceptsTheNextQuickTapSoonAfterAReply) {
  int requests = 0;
  const auto button = addButtonOverWholeScreen([&] {
    ++requests;
    GameNet::requestMailOpening(kMail);
  });
  run(1);
  for (int taps = 0; taps < 10; ++taps) {
    tapAtOnce(button->position());
    run(0.1f);
    if (Data::isWaiting()) receiveMailReply();
    run(0.1f);
  }
  EXPECT_EQ(requests, 5) << "every second tap must be accepted";
  button->removeFromParent();
}

TEST_F(Waiting, QuickTapsPayOnlyOnce) {
  Data::g_player.exchangeableGlint = 100;
  Data::g_player.ingotExplorationsLeft = 20;
  Data::g_player.ingots = 1000;
  goHome(50);
  const auto requestsAfterTenTaps = [](const char* buttonName) {
    const engine::Point button = find(buttonName)->toWorldSpace({20, 20});
    int requests = 0;
    run(0.4f);
    for (int taps = 0; taps < 10; ++taps) {
      tapAtOnce(button);
      run(0.1f);
      if (Data::isWaiting()) {
        ++requests;
        unblockPendingRequests();
      }
      run(0.1f);
    }
    return requests;
  };
  g_pMainLayer->OpenLumoGlintExchangeLayer();
  run(1);
  type("amount", "10");
  EXPECT_EQ(requestsAfterTenTaps("m_pBtnExchange"), 1);
  root()->ClosePopups();
  Game::OpenInterface(Page::SkillExploration);
  EXPECT_EQ(requestsAfterTenTaps("mGoldBtn"), 1);

  // The reply takes 0.8 seconds. The player taps once more before it, and once immediately after it.
  const auto expectOnePayment = [](const char* buttonName) {
    SCOPED_TRACE(buttonName);
    run(1);
    const engine::Point button = find(buttonName)->toWorldSpace({20, 20});
    tapAtOnce(button);
    run(0.5f);
    tapAtOnce(button);
    run(0.3f);
    ASSERT_TRUE(Data::isWaiting());
    unblockPendingRequests();
    run(0.2f);
    tapAtOnce(button);
    EXPECT_FALSE(Data::isWaiting());
    run(0.5f);
    tapAtOnce(button);
    EXPECT_TRUE(Data::isWaiting()) << "the player has had time to see the result, so he wants to pay again";
    skipPendingReplies();
  };
  expectOnePayment("mGoldBtn");
  Game::OpenInterface(Page::IngotDraw);
  expectOnePayment("m_pBtnOne");
  openPopup<CGHCheckinLayer>();
  expectOnePayment("m_pBtnBuy_0");
}

TEST_F(Waiting, LateRepliesOpenNoScreen) {
  using GameNet::Request, GameNet::Wait;
  struct Case {
    const char* screen;
    uint8_t mainId, requestSubId, replySubId;
    Body reply;
    std::any requestContext = {};
  };
  const Case cases[] = {
      {"guild hall", 21, 2, 2, Body().zeros(226)},
      {"list of guilds", 21, 1, 1, Body().u32(0)},
      {"members of the guild", 21, 7, 7, Body().u32(0)},
      {"shop of the guild", 21, 13, 13, Body().u8(0)},
      {"dungeon of the guild", 21, 17, 17, Body().u32(0).u32(0)},
      {"arena", 10, 1, 2, Body().u8(1).u8(1).u8(0).u32(42).u8(0), Data::OpensArena{}},
      {"season", 2, 81, 81, Body().zeros(44), Data::OpensSeason{}},
      {"shop of the season", 2, 85, 85, Body().u16(0)},
      {"another player", 2, 38, 38, Body().zeros(1075)},
  };
  const auto isOnlyHubOpen = [] {
    return shownPage() == Page::Hub && root()->popupNode()->children().empty() && !isSeasonPopupOpen();
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.screen);
    const auto sendRequest = [&] {
      Request(each.mainId, each.requestSubId).Send(Wait::SpinnerAtOnce, each.requestContext);
    };
    const auto receiveReply = [&] { receive(each.mainId, each.replySubId, each.reply); };
    const auto returnToHub = [&] {
      root()->ClosePopups();
      goHome(40);
      EXPECT_TRUE(runUntil([] { return Data::g_Loading == Data::WaitPhase::None; }));
      ASSERT_TRUE(isOnlyHubOpen());
    };
    returnToHub();
    sendRequest();
    giveUpReply();
    receiveReply();
    EXPECT_TRUE(isOnlyHubOpen()) << "the player has stopped waiting";

    sendRequest();
    giveUpReply();
    sendRequest();
    receiveReply();
    EXPECT_FALSE(isOnlyHubOpen()) << "the player waits for the second request";
    skipPendingReplies();

    returnToHub();
    sendRequest();
    receiveReply();
    EXPECT_FALSE(isOnlyHubOpen());
    skipPendingReplies();
  }
}

// In the meantime, the player has opened another popup, chosen other skills as food, and got another offer.
TEST_F(Waiting, LateRepliesChangeOnlyWhatWasRequested) {
  constexpr uint16_t kSkillId = 100, kHeroId = 10;
  constexpr uint64_t kFedSkill = 10, kFood = 11, kLaterFood = 12, kSkillAfterFeeding = 13, kHero = 20;
  constexpr std::array<uint8_t, 5> kAcceptedOffer = {1, 2, 3, 4, 5}, kLaterOffer = {9, 9, 9, 9, 9};
  goHome(40);
  for (const uint64_t skill : {kFedSkill, kFood, kLaterFood}) {
    Data::g_player.Put(Data::CSkill::CreateSkill(kSkillId, skill));
  }
  const Data::CHero* hero = Data::g_player.Put(Data::CHero::CreateDropHero(kHeroId, kHero));

  constexpr uint8_t kRewardMessages = 14, kGiftCode = 5;
  GameNet::Request(kRewardMessages, kGiftCode).Send(GameNet::Wait::SpinnerAfterSecond);
  GameNet::requestSkillFeeding(kFedSkill, std::array{kFood});
  auto& offer = Data::g_heroes.specialTrainingOffers[kHero] = kAcceptedOffer;
  GameNet::acceptSpecialTraining(*hero);
  giveUpReply();
  openPopup<CGiftCodeLayer>();
  Data::g_skills.EatedSkillVector = {kLaterFood};
  offer = kLaterOffer;

  constexpr uint8_t kRewards = 1, kItem = 1;
  constexpr uint64_t kReceivedItem = 77;
  receive(kRewardMessages, kGiftCode, Body().u8(kRewards).u8(kItem).u16(500).u32(2).u64(kReceivedItem).u64(0));
  EXPECT_TRUE(Data::g_player.GetItem(kReceivedItem));
  EXPECT_TRUE(findOpenScreen<CGiftCodeLayer>()) << "the player has opened the popup for another code";
  receive(6, 2, Body().u32(102).u64(kSkillAfterFeeding).u64(kFedSkill).zeros(80));
  EXPECT_FALSE(Data::g_player.GetSkill(kFood));
  EXPECT_TRUE(Data::g_player.GetSkill(kLaterFood));
  EXPECT_THAT(Data::g_skills.EatedSkillVector, testing::ElementsAre(kLaterFood));
  receive(5, 12);
  EXPECT_EQ(hero->specialTraining, kAcceptedOffer);
  EXPECT_TRUE(Data::g_heroes.specialTrainingOffers.contains(kHero)) << "the player can still accept the later offer";
}

TEST_F(Waiting, LateRefusalDoesntEndTheWaitForALaterRequest) {
  GameNet::requestMailDeletion(kOtherMail);
  giveUpReply();
  GameNet::requestMailOpening(kMail);
  receiveRefusal();
  EXPECT_TRUE(Data::isWaiting());
  Data::g_player.mails[kMail] = {};
  receiveMailReply();
  EXPECT_TRUE(isMailOpened());
  EXPECT_FALSE(Data::isWaiting());
}

TEST_F(Waiting, RefusalAfterALostReplyEndsTheWait) {
  constexpr uint8_t kHeartbeat = 7;
  GameNet::requestMailDeletion(kOtherMail);
  giveUpReply();
  receive(2, kHeartbeat);  // the client sent this request later, so the reply to the first one is lost
  GameNet::requestMailOpening(kMail);
  receiveRefusal();
  EXPECT_FALSE(Data::isWaiting());
}

TEST_F(Waiting, RefusalOfABackgroundRequestDoesntEndTheWait) {
  struct Context {};
  GameNet::Request(25, 8, 4).U32(1).Send(GameNet::Wait::None, Context{});
  EXPECT_FALSE(Data::isWaiting());
  GameNet::requestMailOpening(kMail);
  receiveRefusal();
  EXPECT_TRUE(Data::isWaiting());
}

// Idle battles begin by themselves, so the player doesn't wait for them.
TEST_F(Waiting, RefusalOfAnIdleBattleDoesntEndTheWait) {
  constexpr int32_t kBattleTooEarly = 131;
  Data::g_player.mails[kMail] = {};
  GameNet::requestMailOpening(kMail);
  receiveRefusal(kBattleTooEarly);
  EXPECT_TRUE(Data::isWaiting());
  receiveMailReply();
  EXPECT_TRUE(isMailOpened());
}

TEST_F(Waiting, ReplyToALaterRequestShowsThatTheEarlierOneGetsNone) {
  int callsWithoutReply = 0;
  GameNet::Request(16, 4, 4).U32(kOtherMail).IfNoReply([&] { ++callsWithoutReply; }).Send();
  GameNet::requestMailOpening(kMail);
  EXPECT_EQ(callsWithoutReply, 0);
  receiveMailReply();
  EXPECT_EQ(callsWithoutReply, 1);
  receiveMailReply();
  EXPECT_EQ(callsWithoutReply, 1);
}

TEST_F(Waiting, EndsWithALogout) {
  int clicks = 0;
  const auto button = addButtonOverWholeScreen([&] { ++clicks; });
  GameNet::requestMailOpening(kMail);
  run(0.1f);
  tap(button->position());
  EXPECT_EQ(clicks, 0);
  Data::ReInitializeData();  // a logout does the same
  run(0.1f);
  tap(button->position());
  EXPECT_EQ(clicks, 1) << "the login page must receive taps";
  button->removeFromParent();
}

using Countdowns = HubTest;

TEST_F(Countdowns, LoseNoSecondWhateverTheFrameRate) {
  constexpr int kHour = 3600;
  static constexpr uint16_t kHeroId = 10;
  engine::setClock(1000);
  run(0.1f);
  Data::g_skills.iTSCDTime = Data::g_shop.SilverPointCoolTime = Data::g_events.iBossHuodongCountdown = 2 * kHour;
  Data::g_events.iBossBattleCountdown = kHour;
  Data::g_events.vHbActivity = {{.id = 1, .begins = 2 * kHour}};
  Data::g_player.FindServerEvent(1)->timeLeft = 2 * kHour;
  Data::g_player.missionSweep = {.missionId = 1, .battles = 1, .secondsLeft = 2 * kHour};
  Data::g_guild.HerbTrips[kHeroId].elapsed = 0;
  const auto expectPassed = [](int seconds) {
    const int secondsLeft = 2 * kHour - seconds;
    EXPECT_EQ(Data::g_skills.iTSCDTime, secondsLeft);
    EXPECT_EQ(Data::g_shop.SilverPointCoolTime, secondsLeft);
    EXPECT_EQ(Data::g_events.iBossHuodongCountdown, secondsLeft);
    EXPECT_EQ(Data::g_events.vHbActivity[0].begins, static_cast<uint32_t>(secondsLeft));
    EXPECT_EQ(Data::g_player.FindServerEvent(1)->timeLeft, secondsLeft);
    EXPECT_EQ(Data::g_player.missionSweep.secondsLeft, static_cast<uint32_t>(secondsLeft));
    EXPECT_EQ(Data::g_guild.HerbTrips[kHeroId].elapsed, static_cast<uint32_t>(seconds));
  };
  for (int frame = 1; frame <= 25; ++frame) {
    engine::setClock(1000 + frame * 0.4);
    run(1.0f / 60);
  }
  expectPassed(10);
  sleep(kHour - 10);
  expectPassed(kHour);

  EXPECT_EQ(Data::g_events.iBossBattleCountdown, kHour) << "this countdown begins when the world boss has appeared";
  sleep(kHour + 60);
  EXPECT_EQ(Data::g_events.iBossBattleCountdown, kHour - 60);
  EXPECT_EQ(Data::g_skills.iTSCDTime, 0);
}

}  // namespace
}  // namespace Halvorn
