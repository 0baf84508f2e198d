#include <functional>

#include "peer/areas/Trade.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Body;
using peer::Packet;
using peer::Reader;

// Prices of draws in ingots.
constexpr uint32_t kPriceOfOne = 280, kPriceOfTen = 2520, kReducedPriceOfTen = kPriceOfTen * 8 / 10;

// Red packets of events, of which the players of the server can grab shares. The shares of this one are divided into
// tiers, and a player's level decides his tier.
constexpr uint32_t kPacketByLevel = 1;

// Milliseconds by which clients can be ahead of the server.
constexpr int64_t kLessThanASecond = 800;

// Checks what happens at certain times while a player is online. All tests begin at seven in the evening.
class Days : public testing::Test, protected PlayedWorld {
 protected:
  // Waits until a later hour of the same day. Midnight is hour 24.
  void waitUntil(int hour) {
    world.skip(millisecondsUntil(hour));
    world.tick();
  }
  void waitUntilMidnight() { waitUntil(24); }
  void waitUntilJustBeforeMidnight() { world.skip(millisecondsUntil(24) - kLessThanASecond); }

  // Lets another player enter the game. The world stores the messages to him.
  const peer::Role& addPlayerOnline() {
    otherSession_.emplace(world, otherSetup_);
    otherSession_->close();
    otherSession_->play(makeRole(world, "other", {.name = "WuCen", .race = 2}));
    return *otherSession_->role;
  }

  // Returns the sign-in calendar that a player's client has received, or "" if it has received none.
  std::string receivedCalendar(const peer::Role& player) {
    const auto& packets = world.undelivered[player.id];
    const auto state = std::ranges::find(packets, SignInState, idOf);
    return state == packets.end() ? "" : state->body;
  }
  struct Calendar {
    int signedDays;  // days of this month with a sign-in
    bool isTodaySigned;
  };
  // Returns a calendar in the form in which clients receive it.
  static std::string calendarWith(const Calendar& calendar) {
    return Body().i32(calendar.signedDays).u8(calendar.isTodaySigned).bytes();
  }

  using PlayedWorld::newMessages;
  // Returns only the new messages with this id.
  std::vector<Packet> newMessages(MessageId id) {
    std::vector<Packet> packets = newMessages();
    std::erase_if(packets, [=](const Packet& packet) { return idOf(packet) != id; });
    return packets;
  }

  struct MailList {
    std::vector<uint32_t> ids;
    uint32_t daysUntilDeletion = 0;  // days until the first mail is deleted
  };
  // Returns the new list of mails. The test fails if there isn't exactly one.
  MailList newMailList() {
    constexpr size_t kMailSize = 389;
    const std::vector<Packet> lists = newMessages(AllMails);
    EXPECT_EQ(lists.size(), 1u);
    MailList mails;
    if (lists.empty()) return mails;
    Reader list(lists.front().body);
    for (int mailsLeft = list.u8(); mailsLeft > 0; --mailsLeft) {
      Reader mail(list.raw(kMailSize));
      mails.ids.push_back(mail.u32());
      if (mails.ids.size() == 1) mails.daysUntilDeletion = mail.u32();
    }
    return mails;
  }
  // Return the ids of the mails that the server has newly deleted, and of the races that it has newly ended.
  std::vector<uint32_t> newlyDeletedMails() {
    std::vector<uint32_t> ids;
    for (const Packet& packet : newMessages(DeleteMail)) {
      ids.push_back(Reader(packet.body).u32());
    }
    return ids;
  }
  std::vector<int> newlyEndedRaces() {
    constexpr int kOver = 0;
    std::vector<int> ids;
    for (const Packet& packet : newMessages(RaceState)) {
      Reader race(packet.body);
      ids.push_back(race.i32());
      EXPECT_EQ(race.i32(), kOver);
    }
    return ids;
  }

  // The world boss whom clients show: the present one or, after his death, the next one.
  struct ShownBoss {
    int id;
    bool isThere;
  };
  ShownBoss shownWorldBoss() {
    Reader state = find(request(WorldBossState), WorldBossState);
    const int id = state.i32();
    const uint32_t secondsUntilHeComes = state.u32();
    return {.id = id, .isThere = secondsUntilHeComes == 0};
  }

  // A player's attempts at bosses on a day.
  struct Attempts {
    uint32_t freeLeft = 0, boughtLeft = 0, boughtUsed = 0;
  };
  // Waits until the next day, and returns how many attempts the player has then. Today, he has the given ones.
  uint32_t attemptsOnNextDay(const Attempts& today) {
    role->bossAttempts = today.freeLeft + today.boughtLeft;
    role->state<peer::StoryBattleState>().attemptsPaidFor = today.boughtLeft + today.boughtUsed;
    wait(kDay);
    return role->bossAttempts;
  }

  // Draws heroes, and returns the ingots that the player has paid.
  uint32_t pricePaidFor(DrawKind kind) {
    const uint32_t ingotsBefore = role->ingots;
    requestDraw(kind);
    return ingotsBefore - role->ingots;
  }

  // Looks at a shop, and returns the body of the request to buy its first offer.
  Body purchaseOfFirstOffer(MessageId shop) {
    constexpr size_t kFirstRecord = 4;
    constexpr FieldAt<uint8_t> kStock{8};
    const std::string offers = request(shop).front().body;
    return purchase(1, kStock.in(offers, kFirstRecord));
  }

  // Times of a request to end a wait: the milliseconds that are left of the wait.
  static constexpr int64_t kHalfAMinuteBeforeItsEnd = 30'000;
  static constexpr int64_t kJustBeforeItsEnd = kLessThanASecond, kJustAfterItsEnd = -kLessThanASecond;
  // Requests the end of a wait that would be over by itself after this time, and returns the ingots that it has cost.
  // The waits are those for the wealth god (EndCoolDown) and for the world boss (Revive).
  uint32_t priceOfEndingWait(MessageId endWait, int64_t millisecondsLeft) {
    constexpr int kPaidCoolDown = 5;  // players can end the first cool-downs of a day for free
    constexpr int kFirstBoss = 1;
    const int64_t end = world.now() + millisecondsLeft;
    role->states.update({{"wealthGod", {{"ready", end}, {"step", kPaidCoolDown}}},
                         {"bossFighter", {{"number", kFirstBoss}, {"ready", end}}}});
    const uint32_t ingotsBefore = role->ingots;
    const std::vector<Packet> replies = request(endWait);
    EXPECT_FALSE(replies.empty() || isRefused(replies));
    return ingotsBefore - role->ingots;
  }

 private:
  int64_t millisecondsUntil(int hour) const {
    const int64_t timeOfDay = world.localNow() % (1000 * kDay);
    return 1000 * hour * kHour - timeOfDay;
  }

  peer::Session::Setup otherSetup_{.server = peer::ServerKind::Game};
  std::optional<peer::Session> otherSession_;
};

// Each month has a calendar, which players can sign once a day. The request contains the number of the new entry.
TEST_F(Days, PlayersCanSignTheCalendarAgainFromMidnightOn) {
  const auto signCalendar = [&](uint8_t entry) { return tryRequest(SignIn, Body().u8(entry)); };
  waitUntil(23);
  EXPECT_EQ(signCalendar(1), kAccepted);
  EXPECT_EQ(signCalendar(2), peer::Refusal::DoneForToday);
  waitUntilMidnight();
  EXPECT_EQ(signCalendar(2), kAccepted);
}

// Each month has a calendar, which players can sign once a day.
TEST_F(Days, AllPlayersOnlineReceiveTheCalendarOfTheNewDayAtMidnight) {
  const peer::Role& otherPlayer = addPlayerOnline();
  request(SignIn, Body().u8(1));
  world.undelivered.clear();  // messages of the old day
  waitUntilMidnight();
  EXPECT_EQ(receivedCalendar(*role), calendarWith({.signedDays = 1, .isTodaySigned = false}));
  EXPECT_EQ(receivedCalendar(otherPlayer), calendarWith({.signedDays = 0, .isTodaySigned = false}));
}

TEST_F(Days, RedPacketsOpenAtNoonAndCloseAtMidnight) {
  constexpr uint32_t kLowestTier = 1;
  constexpr int kSharesOfAllTiers = 100 + 60 + 30;
  // Returns the seconds until the red packets open, or -1 if no new message is about them.
  const auto secondsUntilOpen = [&] {
    constexpr FieldAt<int32_t> kSecondsUntilOpen{22};
    const std::vector<Packet> packets = newMessages(EventRedPacket);
    return packets.empty() ? -1 : kSecondsUntilOpen.in(packets.front().body);
  };
  const auto grabShare = [&] { return tryRequest(GrabShare, Body().u32(kPacketByLevel).u32(kLowestTier)); };
  EXPECT_EQ(secondsUntilOpen(), 0) << "The red packets are open in the evening.";
  wait(6 * kHour);
  EXPECT_GT(secondsUntilOpen(), 10 * kHour) << "The red packets are closed at night.";
  EXPECT_EQ(grabShare(), peer::Refusal::NotOpen);
  wait(12 * kHour);
  bool isOpened = false;
  int sharesLeft = 0;
  for (const Packet& packet : newMessages()) {
    constexpr FieldAt<uint32_t> kRedPacket{0};
    constexpr FieldAt<int32_t> kLeftInTier{8};
    if (idOf(packet) == RedPacketOpened) isOpened = true;
    if (idOf(packet) != SharesLeft || kRedPacket.in(packet.body) != kPacketByLevel) continue;
    sharesLeft += kLeftInTier.in(packet.body);
  }
  EXPECT_TRUE(isOpened) << "Clients must receive the opening at noon.";
  EXPECT_EQ(grabShare(), peer::Refusal::NotPossible) << "The player's level is too low.";

  // Bots grab the first shares at once. In the ranking, the id of the red packet and the player's own record come
  // first. Then come the number of the other players, and their records.
  constexpr size_t kPlayerSize = 44, kCountOffset = sizeof(uint32_t) + kPlayerSize;
  constexpr size_t kFirstPlayer = kCountOffset + sizeof(uint8_t);
  constexpr FieldAt<uint8_t> kPlayerCount{kCountOffset};
  constexpr FieldAt<uint32_t> kLevel{4}, kShare{8};
  constexpr uint32_t kLevelOfHighestTier = 50, kLargestShare = 60, kLargestShareOfOthers = 10;
  const std::string ranking = request(RankingOfShares, Body().u32(kPacketByLevel)).back().body;
  const int playerCount = kPlayerCount.in(ranking);
  EXPECT_GT(playerCount, 0);
  EXPECT_EQ(sharesLeft, kSharesOfAllTiers - playerCount);
  for (int i = 0; i < playerCount; ++i) {
    const size_t player = kFirstPlayer + kPlayerSize * static_cast<size_t>(i);
    const bool isInHighestTier = kLevel.in(ranking, player) >= kLevelOfHighestTier;
    EXPECT_LE(kShare.in(ranking, player), isInHighestTier ? kLargestShare : kLargestShareOfOthers);
  }
}

TEST_F(Days, PlayersCanEatOneFreeMealAtNoon) {
  wait(18 * kHour);  // until one in the afternoon
  EXPECT_EQ(tryRequest(EatMeal), kAccepted);
  EXPECT_EQ(tryRequest(EatMeal), peer::Refusal::NoMealNow) << "The player has eaten already.";
}

TEST_F(Days, MailsAreDeletedAfterThirtyDays) {
  newMessages();  // discards the list of mails from the login
  wait(29 * kDay);
  const MailList mails = newMailList();
  EXPECT_EQ(mails.ids.size(), 4u) << "Every new player has four mails.";
  EXPECT_EQ(mails.daysUntilDeletion, 1u);

  wait(kDay);
  EXPECT_EQ(newlyDeletedMails(), mails.ids) << "All four mails are 30 days old.";
}

TEST_F(Days, RacesEndAfterAWeek) {
  constexpr int64_t kTenSeconds = 10;
  const std::vector<int> none, bothRaces{1, 2};  // ids
  wait(7 * kDay - kTenSeconds);
  EXPECT_EQ(newlyEndedRaces(), none) << "The races must last a whole week.";
  wait(kTenSeconds);
  EXPECT_EQ(newlyEndedRaces(), bothRaces);
  wait(kTenSeconds);
  EXPECT_EQ(newlyEndedRaces(), none) << "The end is sent only once.";
}

// Players have three free attempts at bosses each day, and can buy more.
TEST_F(Days, NewDayRenewsFreeAttemptsAtBossesAndKeepsBoughtOnes) {
  EXPECT_EQ(attemptsOnNextDay({.freeLeft = 1}), 3u) << "Free attempts must not pile up.";
  EXPECT_EQ(attemptsOnNextDay({.freeLeft = 2, .boughtLeft = 2}), 3u + 2u) << "Bought attempts must be kept.";
  EXPECT_EQ(attemptsOnNextDay({.boughtLeft = 1, .boughtUsed = 1}), 3u + 1u) << "Used attempts must not come back.";
}

// Older servers didn't store how many of a player's attempts were bought. So he must not lose any of them.
TEST_F(Days, AttemptsAtBossesFromOlderServersAreKeptOnANewDay) {
  role->bossAttempts = 13;
  wait(kDay);
  EXPECT_EQ(role->bossAttempts, 13u);
}

// The goods of shops change at midnight. Clients show the old ones until they have received the new ones.
TEST_F(Days, PurchasesOfYesterdaysGoodsAreRefused) {
  role->vip = 8;  // allows purchases of treasures
  role->silver = 1'000'000;
  role->ingots = 1'000'000;
  for (const auto& [view, buy] : {std::pair{ViewMall, BuyInMall}, {ViewTreasures, BuyTreasures}}) {
    const Body purchaseOfYesterdaysOffer = purchaseOfFirstOffer(view);
    wait(kDay);
    EXPECT_EQ(tryRequest(buy, purchaseOfYesterdaysOffer), peer::Refusal::NotPossible)
        << "The player would get other goods than those that he sees.";
    const Body purchaseOfTodaysOffer = purchaseOfFirstOffer(view);
    EXPECT_EQ(tryRequest(buy, purchaseOfTodaysOffer), kAccepted);
  }
}

TEST_F(Days, NextWorldBossIsAnnouncedAtOnceAndComesAfterAPause) {
  constexpr int kLongestFight = 3000, kLongestPause = 1800;  // seconds
  constexpr int kFirstBoss = 0, kSecondBoss = 1;             // ids
  wait(1);
  EXPECT_EQ(shownWorldBoss().id, kFirstBoss);
  EXPECT_TRUE(shownWorldBoss().isThere);

  // Waits until the bots have beaten the first boss.
  for (int second = 0; shownWorldBoss().isThere && second < kLongestFight; ++second) {
    wait(1);
  }
  EXPECT_EQ(shownWorldBoss().id, kSecondBoss) << "The next boss must be announced at once.";
  EXPECT_FALSE(shownWorldBoss().isThere) << "The pause has just begun.";

  wait(kLongestPause);
  EXPECT_EQ(shownWorldBoss().id, kSecondBoss);
  EXPECT_TRUE(shownWorldBoss().isThere) << "The pause is over.";
}

// Clients count the time down in whole seconds, and can be up to a second ahead of the server. So the server accepts
// requests that come a little too early.
TEST_F(Days, RequestsCanComeLessThanASecondTooEarly) {
  role->level = 40;
  role->heroes.front().attributes.fill(2000);
  role->silver = 1'000'000;
  role->ingots = 1'000'000;
  constexpr uint32_t kEscort = 5001, kMiddleTier = 2, kFirstGuildBoss = 1;
  constexpr uint16_t kSweptMission = 202, kSweptBattles = 3, kTaps = 20;
  waitForFirstWorldBoss();
  peer::Guild& guild = addGuild(world, "听潮阁", role->id);
  const peer::Hero lead = role->heroes.front();

  // Sets the clock to a time before noon of the next day, and the ends of all the player's waits to exactly noon.
  const auto goBeforeNoon = [&](int64_t millisecondsBeforeNoon) {
    constexpr int64_t kDayInMilliseconds = 1000 * kDay, kNoonTomorrow = kDayInMilliseconds + kDayInMilliseconds / 2;
    const int64_t timeOfDay = world.localNow() % kDayInMilliseconds;
    world.skip(kNoonTomorrow - timeOfDay - millisecondsBeforeNoon);
    const int64_t noon = world.now() + millisecondsBeforeNoon;
    constexpr int64_t kHalfAnHour = 30 * 60'000, kSecondsOfSweep = 540;
    role->chapter = 1;
    role->lastBattle = noon - 1000 * battleInterval(world, 1);
    role->states.update(
        {{"recruits", {{"nextSilver", noon}, {"nextFree", noon}, {"nextCheapTen", noon}}},
         {"stageSweep",
          {{"mission", kSweptMission},
           {"battles", kSweptBattles},
           {"seconds", kSecondsOfSweep},
           {"since", noon - 1000 * kSecondsOfSweep}}},
         {"mastery", {{"restedAt", noon + kHalfAnHour}}},  // explorations are possible half an hour before
         {"wealthGod", {{"ready", noon}}},
         {"bossFighter", {{"number", 1}, {"ready", noon}}},
         {"guildDay", {{"fights", {{1, 1}}}}}});
    constexpr uint8_t kMap = 1;
    const int64_t startOfTrips = noon - tripDuration(world, kMap);
    role->state<peer::Trade>().herbs = {{lead.uid, lead.id, kMap, startOfTrips}};
    world.shared<peer::Escorts>().all = {
        {.id = kEscort, .map = kMap, .start = startOfTrips, .members = {{{role->id, lead.id, lead.uid}}}}};
    guild.bosses = {{.life = 0, .recovers = noon}};
  };

  const auto isAccepted = [&](MessageId id, const Body& body) {
    const auto replies = request(id, body);
    // The server ignores a second request for the same battle. It refuses all other requests that come too early.
    return !replies.empty() && std::ranges::count(replies, Refused, idOf) == 0;
  };
  const auto isSweepFinished = [&] {
    constexpr FieldAt<uint32_t> kBattles{12};
    const auto replies = request(BattleReport);
    const auto report = std::ranges::find(replies, BattleReport, idOf);
    return report != replies.end() && kBattles.in(report->body) == kSweptBattles;
  };
  const std::pair<const char*, std::function<bool()>> requests[] = {
      {"a battle", [&] { return isAccepted(FightInChapter, idleBattle()); }},
      {"the last battle of a sweep", isSweepFinished},
      {"a draw for silver", [&] { return isAccepted(Recruit, heroDraw(DrawKind::ForSilver)); }},
      {"a free draw", [&] { return pricePaidFor(DrawKind::ForIngots) == 0; }},
      {"ten draws at the reduced price", [&] { return pricePaidFor(DrawKind::TenForIngots) == kReducedPriceOfTen; }},
      {"an exploration", [&] { return isAccepted(Explore, explorationForSilver()); }},
      {"a tap on the wealth god", [&] { return isAccepted(TapWealthGod, Body().u16(kTaps)); }},
      {"an attack on the world boss", [&] { return isAccepted(AttackWorldBoss, {}); }},
      {"a share of a red packet", [&] { return isAccepted(GrabShare, Body().u32(kPacketByLevel).u32(kMiddleTier)); }},
      {"an attack on a boss of the guild", [&] { return isAccepted(AttackGuildBoss, Body().u32(kFirstGuildBoss)); }},
      {"the earnings of an escort", [&] { return isAccepted(CollectEarnings, Body().u32(kEscort)); }},
      {"herbs", [&] { return isAccepted(CollectHerbs, Body().u64(lead.uid)); }},
  };
  constexpr int64_t kMinute = 60'000;
  goBeforeNoon(kMinute);
  for (const auto& [name, isPossible] : requests) {
    EXPECT_FALSE(isPossible()) << name << ", a minute too early";
  }
  goBeforeNoon(kLessThanASecond);
  for (const auto& [name, isPossible] : requests) {
    EXPECT_TRUE(isPossible()) << name << ", less than a second too early";
    EXPECT_FALSE(isPossible()) << name << ", for the second time";
  }
}

// Players draw one hero or ten at a time. Each day, the first single draw is free, and the first ten at a time cost
// less.
TEST_F(Days, FirstDrawsOfEachDayAreCheaper) {
  using Prices = std::pair<uint32_t, uint32_t>;  // price of one draw, and price of ten at a time
  const Prices kReduced{0, kReducedPriceOfTen}, kUsual{kPriceOfOne, kPriceOfTen};
  const auto drawOneAndThenTen = [&] {
    const uint32_t priceOfOne = pricePaidFor(DrawKind::ForIngots);
    return Prices{priceOfOne, pricePaidFor(DrawKind::TenForIngots)};
  };
  role->ingots = 100'000;
  EXPECT_EQ(drawOneAndThenTen(), kReduced) << "These are the first draws of the first day.";
  waitUntilJustBeforeMidnight();
  EXPECT_EQ(drawOneAndThenTen(), kUsual) << "Just before midnight, it is still the first day.";
  wait(1);
  EXPECT_EQ(drawOneAndThenTen(), kReduced) << "Right after midnight, these are the first draws of the second day.";
  waitUntil(19);
  EXPECT_EQ(drawOneAndThenTen(), kUsual) << "In the evening, it is still the second day.";
  waitUntilMidnight();
  EXPECT_EQ(drawOneAndThenTen(), kReduced) << "These are the first draws of the third day.";
}

// After some taps on the wealth god, and after each attack on the world boss, a player must wait until he can go on. He
// can pay ingots to end this wait. His client's clock can differ from the server's clock by up to a second.
TEST_F(Days, EndingAWaitCostsNothingWithinASecondOfItsEnd) {
  role->ingots = 1000;
  waitForFirstWorldBoss();
  for (const auto& [nextAction, endWait] :
       {std::pair{"next taps on the wealth god", EndCoolDown}, {"next attack on the world boss", Revive}}) {
    SCOPED_TRACE(std::string("wait for the ") + nextAction);
    EXPECT_GT(priceOfEndingWait(endWait, kHalfAMinuteBeforeItsEnd), 0u);
    EXPECT_EQ(priceOfEndingWait(endWait, kJustBeforeItsEnd), 0u) << "If the client's clock is fast, it shows no wait.";
    EXPECT_EQ(priceOfEndingWait(endWait, kJustAfterItsEnd), 0u)
        << "If the client's clock is slow, it still shows a wait.";
  }
}

}  // namespace
