#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/Requests/Mail.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Guild/GHCheckinLayer.h"
#include "Classes/UI/Hub/HubPopups.h"
#include "Classes/UI/People/GiftCodeLayer.h"
#include "tests/game/HubTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using peer::Body;

// Tests of the player's wait for replies. Most of them request the opening of a mail.
class Waiting : public HubTest {
 protected:
  static constexpr uint32_t kMail = 5, kOtherMail = 9;
  static constexpr int32_t kAnyReason = 1;

  static bool isMailOpened() { return Data::g_player.mails[kMail].taken; }
  static void receiveReplyToMailOpening() {
    constexpr uint8_t kAttachments = 0;
    receive(message::ClaimMail, Body().u8(kAttachments));
  }
  // Receives a message that is no reply: the state of a daily task.
  static void receiveOtherMessage() { receive(message::DailyTaskProgress, Body().u16(0).i32(1).u8(0)); }
  static void receiveRefusal(int32_t reason = kAnyReason) { receive(message::Refused, Body().i32(reason)); }

  // Runs the game until the player has stopped waiting for the reply. A reply that arrives after this is late.
  static void letPlayerStopWaiting() {
    receiveOtherMessage();  // without any message, the connection would count as lost
    run(15);
    ASSERT_TRUE(isWaitOver());
  }

  // Requests the opening of the mail. Returns whether the reply still opens the mail after the event.
  static bool isReplyAcceptedAfter(const std::function<void()>& event) {
    Data::g_player.mails[kMail] = {};
    GameNet::requestMailOpening(kMail);
    event();
    Data::g_player.mails[kMail].taken = 0;  // if the event was a first reply, it has opened the mail
    receiveReplyToMailOpening();
    allowNextTap();
    return isMailOpened();
  }
  // Returns the time from a request until the player can tap again. The reply arrives almost at once.
  static float secondsBlockedDespiteQuickReply(GameNet::Wait wait) {
    run(2);  // ends the wait for an earlier request
    makeRequest(message::ClaimMail, sizeof kMail).U32(kMail).Send(wait);
    int frames = 0;
    for (; frames < 60 && !isWaitOver(); ++frames) {
      if (frames == 2) receiveReplyToMailOpening();
      engine::director().step(engine::Director::kFrameInterval);
    }
    return static_cast<float>(frames) * engine::Director::kFrameInterval;
  }
  // Sends a request for which the player doesn't wait.
  static void sendBackgroundRequest() {
    struct Context {};  // without a context, the client would forget the request at once
    constexpr uint32_t kEscort = 1;
    makeRequest(message::EscortReport, sizeof kEscort).U32(kEscort).Send(GameNet::Wait::None, Context{});
  }

  static engine::Ref<engine::Button> addButtonOverWholeScreen(std::function<void()> onClick) {
    const auto button = engine::Button::create("x");
    button->setSize({480, 800});
    button->setPosition(240, 400);
    button->onClick([onClick = std::move(onClick)](engine::Node*) { onClick(); });
    root()->addChild(button, 1);
    run(1);  // otherwise, the engine could ignore the first tap
    return button;
  }
};

TEST_F(Waiting, ReplyIsAcceptedWhileItsRequestIsPending) {
  const auto nothing = [] {};
  const auto sendOtherRequest = [] { GameNet::requestMailDeletion(kOtherMail); };
  EXPECT_TRUE(isReplyAcceptedAfter(nothing));
  EXPECT_TRUE(isReplyAcceptedAfter(receiveOtherMessage));
  EXPECT_TRUE(isReplyAcceptedAfter(letPlayerStopWaiting)) << "the player has only stopped waiting";
  EXPECT_TRUE(isReplyAcceptedAfter(sendOtherRequest));
}

TEST_F(Waiting, ReplyIsIgnoredIfItsRequestHasEnded) {
  const auto reconnect = [] {
    GameNet::sendHandleGameNetwork_Reconnect();
    receive(message::Reconnect);
  };
  EXPECT_FALSE(isReplyAcceptedAfter(receiveReplyToMailOpening)) << "the request has already had a reply";
  EXPECT_FALSE(isReplyAcceptedAfter([] { receiveRefusal(); }));
  EXPECT_FALSE(isReplyAcceptedAfter(reconnect)) << "a new connection ends all requests";
}

TEST_F(Waiting, TouchesAreBlockedForTheTimeOfADoubleTapHoweverQuickTheReply) {
  constexpr float kDoubleTap = 0.3f, kTolerance = 0.04f;  // seconds
  const float secondsBlocked = secondsBlockedDespiteQuickReply(GameNet::Wait::SpinnerAfterSecond);
  EXPECT_NEAR(secondsBlocked, kDoubleTap, kTolerance);
  EXPECT_EQ(secondsBlockedDespiteQuickReply(GameNet::Wait::SpinnerAtOnce), secondsBlocked)
      << "it must make no difference when the spinner would appear";
}

TEST_F(Waiting, TouchesAreBlockedForAMomentAfterEachRequestEvenIfTheReplyHasArrived) {
  int requests = 0;
  const auto button = addButtonOverWholeScreen([&] {
    ++requests;
    GameNet::requestMailOpening(kMail);
  });
  const auto tapButton = [&] { tapImpatiently(button->position()); };
  for (int round = 0; round < 5; ++round) {
    requests = 0;
    tapButton();
    EXPECT_EQ(requests, 1) << "touches must no longer be blocked by the request of the previous round";
    run(0.1f);
    receiveReplyToMailOpening();
    run(0.1f);
    tapButton();
    EXPECT_TRUE(runUntil(isWaitOver, 0.2f));
    EXPECT_EQ(requests, 1) << "touches must still have been blocked at the second tap";
  }
  button->removeFromParent();
}

// Tests of buttons that pay. The player has enough ingots for all of them.
class WaitingForPurchases : public Waiting {
 protected:
  // Names of buttons.
  static constexpr const char *kExploreForIngots = "mGoldBtn", *kDrawHeroForIngots = "m_pBtnOne";
  static constexpr const char *kExchangeGlint = "m_pBtnExchange", *kCheckInForIngots = "m_pBtnBuy_0";

  void SetUp() override {
    Waiting::SetUp();
    Data::g_player.exchangeableGlint = 100;
    Data::g_player.ingotExplorationsLeft = 20;
    Data::g_player.ingots = 1000;
    openHub(50);
  }
  // Returns a point inside the button, near its bottom left corner.
  static engine::Point pointOn(const char* buttonName) { return find(buttonName)->toWorldSpace({20, 20}); }
  // Returns whether the game has sent a payment and waits for the reply.
  static bool isPaymentPending() { return Data::isWaiting(); }
  static auto sentPayments() {
    return std::ranges::count_if(Data::g_pendingRequests, &Data::PendingRequest::blocksTouches);
  }
  static void openGlintExchange() {
    g_pMainLayer->OpenLumoGlintExchangeLayer();
    run(1);
    type("amount", "10");
  }

  struct PayingButton {
    const char* name;
    std::function<void()> openScreen;
  };
  static std::vector<PayingButton> payingButtons() {
    return {{kExploreForIngots, [] { Game::OpenInterface(Page::SkillExploration); }},
            {kDrawHeroForIngots, [] { Game::OpenInterface(Page::IngotDraw); }},
            {kCheckInForIngots, [] { openPopup<CGHCheckinLayer>(); }}};
  }
  // Opens the button's screen and pays with a tap.
  void pay(const PayingButton& button) {
    button.openScreen();
    run(1);  // a new screen may ignore taps at first
    payingTap_ = pointOn(button.name);
    tapImpatiently(payingTap_);
    run(0.4f);
    EXPECT_TRUE(isPaymentPending()) << "the first tap must pay";
  }
  // Taps the same place as the last call of `pay`.
  void tapAgain() const { tapImpatiently(payingTap_); }

  // Taps a button ten times in two seconds. The reply to a payment arrives before the next tap.
  static int paymentsAfterTenQuickTaps(const char* buttonName) {
    const engine::Point button = pointOn(buttonName);
    int payments = 0;
    run(0.4f);  // otherwise, the engine could ignore the first tap
    for (int taps = 0; taps < 10; ++taps) {
      tapImpatiently(button);
      run(0.1f);
      if (isPaymentPending()) {
        ++payments;
        unblockPendingRequests();  // as the reply does
      }
      run(0.1f);
    }
    return payments;
  }

 private:
  engine::Point payingTap_;
};

// Between quick taps, the player has no time to see the result of the first one.
TEST_F(WaitingForPurchases, QuickTapsPayOnlyOnce) {
  openGlintExchange();
  EXPECT_EQ(paymentsAfterTenQuickTaps(kExchangeGlint), 1);
  root()->ClosePopups();
  Game::OpenInterface(Page::SkillExploration);
  EXPECT_EQ(paymentsAfterTenQuickTaps(kExploreForIngots), 1);
}

// Players need 0.3 seconds to see the result of a payment.
TEST_F(WaitingForPurchases, TapPaysAgainOnlyIfThePlayerCanHaveSeenTheResult) {
  constexpr float kTooShort = 0.2f, kLongEnough = 0.4f;
  for (const PayingButton& button : payingButtons()) {
    SCOPED_TRACE(button.name);
    pay(button);
    const auto payments = sentPayments();
    tapAgain();
    run(kLongEnough);
    EXPECT_EQ(sentPayments(), payments) << "there must be no second payment before the reply to the first one";
    unblockPendingRequests();  // as the reply does
    run(kTooShort);
    tapAgain();
    EXPECT_FALSE(isPaymentPending()) << "the player can't have seen the result yet";
    run(kLongEnough);
    tapAgain();
    EXPECT_TRUE(isPaymentPending()) << "the player has seen the result, so he wants to pay again";
    allowNextTap();  // on the next button
  }
}

TEST_F(Waiting, LateReplyOpensNoScreen) {
  struct Case {
    const char* screen;
    peer::MessageId request, reply;
    Body replyBody;
    std::any requestContext = {};
  };
  const Case cases[] = {
      {"guild hall", message::OwnGuild, message::OwnGuild, Body().zeros(226)},
      {"list of guilds", message::ListGuilds, message::ListGuilds, Body().u32(0)},
      {"members of the guild", message::ListMembers, message::ListMembers, Body().u32(0)},
      {"shop of the guild", message::ViewGuildShop, message::ViewGuildShop, Body().u8(0)},
      {"dungeon of the guild", message::ViewGuildDungeon, message::ViewGuildDungeon, Body().u32(0).u32(0)},
      {"arena", message::RequestOpponents, message::Opponents, Body().u8(1).u8(1).u8(0).u32(42).u8(0),
       Data::OpensArena{}},
      {"season", message::SeasonState, message::SeasonState, Body().zeros(44), Data::OpensSeason{}},
      {"shop of the season", message::SeasonShop, message::SeasonShop, Body().u16(0)},
      {"another player", message::ShowPlayer, message::ShowPlayer, Body().zeros(1075)},
  };
  const auto isOnlyHubOpen = [] {
    return shownPage() == Page::Hub && root()->popupNode()->children().empty() && !isSeasonPopupOpen();
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.screen);
    const auto sendRequest = [&] { makeRequest(each.request).Send(GameNet::Wait::SpinnerAtOnce, each.requestContext); };
    const auto receiveReply = [&] { receive(each.reply, each.replyBody); };
    const auto returnToHub = [&] {
      root()->ClosePopups();
      openHub(40);
      EXPECT_TRUE(runUntil(isWaitOver));
      ASSERT_TRUE(isOnlyHubOpen());
    };
    returnToHub();
    sendRequest();
    letPlayerStopWaiting();
    receiveReply();
    EXPECT_TRUE(isOnlyHubOpen()) << "the player has stopped waiting, so the screen must not open";

    sendRequest();
    letPlayerStopWaiting();
    sendRequest();
    receiveReply();
    EXPECT_FALSE(isOnlyHubOpen()) << "the player waits for the second reply, so the screen must open";
    allowNextTap();

    returnToHub();
    sendRequest();
    receiveReply();
    EXPECT_FALSE(isOnlyHubOpen()) << "the reply isn't late, so the screen must open";
    allowNextTap();
  }
}

// Tests of late replies that contain or change things of the player. The 64-bit numbers are unique ids of these things.
class LateReplies : public Waiting {
 protected:
  void SetUp() override {
    Waiting::SetUp();
    openHub(40);
  }
  // Receives the reply to a feeding. The fed skill becomes a better one, which has another id.
  static void receiveFeedingReply(uint64_t fedSkill) {
    constexpr uint32_t kBetterSkillId = 102;
    constexpr uint64_t kBetterSkill = 13;
    receive(message::FeedSkill, Body().u32(kBetterSkillId).u64(kBetterSkill).u64(fedSkill).zeros(80));
  }
  // Receives the reply to a code. The reward is a pile of items.
  static void receiveRewardForCode(uint64_t pile) {
    constexpr uint8_t kRewards = 1, kItemKind = 1;
    constexpr uint16_t kItemId = 500;
    constexpr uint32_t kCount = 2;
    receive(message::UseCode, Body().u8(kRewards).u8(kItemKind).u16(kItemId).u32(kCount).u64(pile).zeros(8));
  }
};

TEST_F(LateReplies, PopupForGiftCodesStaysOpenWhenTheRewardForACodeArrives) {
  constexpr uint64_t kReward = 77;
  makeRequest(message::UseCode).Send(GameNet::Wait::SpinnerAtOnce);
  letPlayerStopWaiting();
  openPopup<CGiftCodeLayer>();  // for another code
  receiveRewardForCode(kReward);
  EXPECT_TRUE(Data::g_player.GetItem(kReward));
  EXPECT_TRUE(findOpenScreen<CGiftCodeLayer>()) << "the player may be typing the next code";
}

// When a skill is fed, the skills that serve as its food disappear.
TEST_F(LateReplies, ReplyToAFeedingRemovesOnlyTheFoodOfThisFeeding) {
  constexpr uint64_t kFedSkill = 10, kFood = 11, kFoodForNextFeeding = 12;
  constexpr uint16_t kAnyKind = 100;
  for (const uint64_t skill : {kFedSkill, kFood, kFoodForNextFeeding}) {
    Data::g_player.Put(Data::CSkill::CreateSkill(kAnyKind, skill));
  }
  GameNet::requestSkillFeeding(kFedSkill, std::array{kFood});
  letPlayerStopWaiting();
  auto& chosenFood = Data::g_skills.EatedSkillVector;
  chosenFood = {kFoodForNextFeeding};
  receiveFeedingReply(kFedSkill);
  EXPECT_FALSE(Data::g_player.GetSkill(kFood));
  EXPECT_TRUE(Data::g_player.GetSkill(kFoodForNextFeeding));
  EXPECT_THAT(chosenFood, testing::ElementsAre(kFoodForNextFeeding)) << "the player's choice must stay";
}

TEST_F(LateReplies, ReplyToSpecialTrainingAppliesTheOfferThatWasAccepted) {
  constexpr uint16_t kAnyKind = 10;
  constexpr uint64_t kHeroUid = 20;
  constexpr std::array<uint8_t, 5> kAcceptedOffer = {1, 2, 3, 4, 5}, kLaterOffer = {9, 9, 9, 9, 9};
  const Data::CHero& hero = *Data::g_player.Put(Data::CHero::CreateDropHero(kAnyKind, kHeroUid));
  Data::g_heroes.specialTrainingOffers[kHeroUid] = kAcceptedOffer;
  GameNet::acceptSpecialTraining(hero);
  letPlayerStopWaiting();  // so he can request another offer
  Data::g_heroes.specialTrainingOffers[kHeroUid] = kLaterOffer;
  receive(message::AcceptSpecialTraining);
  EXPECT_EQ(hero.specialTraining, kAcceptedOffer);
  EXPECT_TRUE(Data::g_heroes.specialTrainingOffers.contains(kHeroUid)) << "the player can still accept the later offer";
}

TEST_F(Waiting, LateRefusalDoesntAffectALaterRequest) {
  Data::g_player.mails[kMail] = {};  // not opened yet
  GameNet::requestMailDeletion(kOtherMail);
  letPlayerStopWaiting();
  GameNet::requestMailOpening(kMail);
  receiveRefusal();
  EXPECT_TRUE(Data::isWaiting()) << "the refusal belongs to the first request";
  receiveReplyToMailOpening();
  EXPECT_TRUE(isMailOpened());
  EXPECT_FALSE(Data::isWaiting());
}

TEST_F(Waiting, RefusalEndsTheWaitIfTheReplyToAnEarlierRequestIsLost) {
  constexpr peer::MessageId kReplyToHeartbeat = message::Heartbeat;
  GameNet::requestMailDeletion(kOtherMail);
  letPlayerStopWaiting();  // the client then sends a heartbeat

  // Replies arrive in the order of their requests, so this one shows that the reply to the first request is lost.
  receive(kReplyToHeartbeat);
  GameNet::requestMailOpening(kMail);
  receiveRefusal();
  EXPECT_FALSE(Data::isWaiting()) << "the refusal can only belong to the second request";
}

TEST_F(Waiting, RefusalOfABackgroundRequestDoesntEndTheWait) {
  sendBackgroundRequest();
  EXPECT_FALSE(Data::isWaiting());
  GameNet::requestMailOpening(kMail);
  receiveRefusal();
  EXPECT_TRUE(Data::isWaiting()) << "the refusal belongs to the first request";
}

// Idle battles begin by themselves, so the player doesn't wait for them. The client recognises the refusal of an idle
// battle by its reason.
TEST_F(Waiting, RefusalOfAnIdleBattleDoesntEndTheWait) {
  constexpr int32_t kBattleTooEarly = 131;  // reason of a refusal
  Data::g_player.mails[kMail] = {};         // not opened yet
  GameNet::requestMailOpening(kMail);
  receiveRefusal(kBattleTooEarly);
  EXPECT_TRUE(Data::isWaiting()) << "the refusal belongs to the idle battle";
  receiveReplyToMailOpening();
  EXPECT_TRUE(isMailOpened());
}

// Replies arrive in the order of their requests.
TEST_F(Waiting, ReplyToALaterRequestShowsThatTheEarlierOneGetsNone) {
  int unansweredRequests = 0;
  makeRequest(message::DeleteMail).IfNoReply([&] { ++unansweredRequests; }).Send();
  GameNet::requestMailOpening(kMail);
  EXPECT_EQ(unansweredRequests, 0) << "the reply to the first request can still arrive";
  receiveReplyToMailOpening();
  ASSERT_EQ(unansweredRequests, 1) << "this was the reply to the second request, so the first one gets none";
  receiveReplyToMailOpening();
  EXPECT_EQ(unansweredRequests, 1) << "the first request must count only once, even if the server repeats its reply";
}

TEST_F(Waiting, LogoutUnblocksTouchesEvenIfAReplyIsMissing) {
  int clicks = 0;
  const auto button = addButtonOverWholeScreen([&] { ++clicks; });
  GameNet::requestMailOpening(kMail);
  run(0.1f);
  tap(button->position());
  EXPECT_EQ(clicks, 0) << "touches must be blocked until the reply";
  Data::ReInitializeData();  // part of each logout
  run(0.1f);
  tap(button->position());
  EXPECT_EQ(clicks, 1) << "otherwise, the player couldn't log in again";
  button->removeFromParent();
}

using Countdowns = HubTest;

TEST_F(Countdowns, NoSecondIsLostWhateverTheFrameRate) {
  constexpr int kHour = 3600;
  static constexpr uint16_t kHeroId = 10;
  auto& secondsUntilWorldBoss = Data::g_events.iBossHuodongCountdown;
  auto& secondsUntilNextAttack = Data::g_events.iBossBattleCountdown;
  engine::setClock(1000);
  run(0.1f);

  // Starts countdowns in all parts of the game.
  Data::g_skills.iTSCDTime = Data::g_shop.SilverPointCoolTime = secondsUntilWorldBoss = 2 * kHour;
  secondsUntilNextAttack = kHour;
  Data::g_events.vHbActivity = {{.id = 1, .begins = 2 * kHour}};
  Data::g_player.FindServerEvent(1)->timeLeft = 2 * kHour;
  Data::g_player.missionSweep = {.missionId = 1, .battles = 1, .secondsLeft = 2 * kHour};
  Data::g_guild.HerbTrips[kHeroId].elapsed = 0;
  const auto expectPassed = [&](int seconds) {
    const int secondsLeft = 2 * kHour - seconds;
    EXPECT_EQ(Data::g_skills.iTSCDTime, secondsLeft);
    EXPECT_EQ(Data::g_shop.SilverPointCoolTime, secondsLeft);
    EXPECT_EQ(secondsUntilWorldBoss, secondsLeft);
    EXPECT_EQ(Data::g_events.vHbActivity[0].begins, static_cast<uint32_t>(secondsLeft));
    EXPECT_EQ(Data::g_player.FindServerEvent(1)->timeLeft, secondsLeft);
    EXPECT_EQ(Data::g_player.missionSweep.secondsLeft, static_cast<uint32_t>(secondsLeft));
    EXPECT_EQ(Data::g_guild.HerbTrips[kHeroId].elapsed, static_cast<uint32_t>(seconds));
  };

  // The game runs with only 2.5 frames per second.
  for (int frame = 1; frame <= 25; ++frame) {
    engine::setClock(1000 + frame * 0.4);
    run(1.0f / 60);
  }
  expectPassed(10);
  sleep(kHour - 10);
  expectPassed(kHour);

  // The player can't attack the world boss before its arrival, which is still two hours away at the start. So the
  // countdown to his next attack begins only then.
  EXPECT_EQ(secondsUntilNextAttack, kHour);
  sleep(kHour + 60);
  EXPECT_EQ(secondsUntilNextAttack, kHour - 60);
  EXPECT_EQ(Data::g_skills.iTSCDTime, 0);
}

}  // namespace
}  // namespace Halvorn
