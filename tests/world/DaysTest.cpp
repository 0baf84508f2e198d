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
  // Result of tryRequest() for a request that isn't refused.
  static constexpr std::nullopt_t kAccepted = std::nullopt;
  // Sends a request, and returns the reason if it is refused.
  std::optional<peer::Refusal> tryRequest(MessageId id, const Body& body = {}) {
    const std::vector<Packet> replies = request(id, body);
    if (!isRefused(replies)) return kAccepted;
    return static_cast<peer::Refusal>(kReason.in(replies.front().body));
  }

  using PlayedWorld::newMessages;
  // Returns only the new messages with this id.
  std::vector<Packet> newMessages(MessageId id) {
    std::vector<Packet> packets = newMessages();
    std::erase_if(packets, [=](const Packet& packet) { return idOf(packet) != id; });
    return packets;
  }

  // Draws heroes, and returns the ingots that the player has paid.
  uint32_t pricePaidFor(DrawKind kind) {
    const uint32_t ingotsBefore = role->ingots;
    requestDraw(kind);
    return ingotsBefore - role->ingots;
  }
};

TEST_F(Days, NewDayBeginsAtMidnightForAllPlayersOnline) {
  // The month's first sign-in has the number 1.
  const auto signIn = [&](uint8_t number) { return tryRequest(SignIn, Body().u8(number)); };
  peer::Session::Setup setup{.server = peer::ServerKind::Game};
  peer::Session other(world, setup);
  other.close();  // so that the world stores the messages to it
  other.play(makeRole(world, "other", {.name = "WuCen", .race = 2}));

  wait(4 * kHour);  // until eleven
  EXPECT_EQ(signIn(1), kAccepted);
  EXPECT_EQ(signIn(2), peer::Refusal::DoneForToday);

  world.undelivered.clear();
  wait(kHour);  // until midnight
  for (const auto& [player, signedDays] : {std::pair{role, 1}, {other.role, 0}}) {
    constexpr uint8_t kNotSignedToday = 0;
    const auto& packets = world.undelivered[player->id];
    const auto state = std::ranges::find(packets, SignInState, idOf);
    ASSERT_NE(state, packets.end()) << "Every player must receive the state of the new day.";
    EXPECT_EQ(state->body, Body().i32(signedDays).u8(kNotSignedToday).bytes());
  }
  EXPECT_EQ(signIn(2), kAccepted) << "On the new day, the player can sign in again.";
}

TEST_F(Days, RedPacketsOpenAtNoonAndCloseAtMidnight) {
  constexpr uint32_t kLowestTier = 1;
  constexpr int kSharesOfAllTiers = 100 + 60 + 30;
  // Returns the seconds until the red packets open, or -1 if no new message is about them.
  const auto secondsUntilOpen = [&] {
    constexpr Field<int32_t> kSecondsUntilOpen{22};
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
    constexpr Field<uint32_t> kRedPacket{0};
    constexpr Field<int32_t> kLeftInTier{8};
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
  constexpr Field<uint8_t> kPlayerCount{kCountOffset};
  constexpr Field<uint32_t> kLevel{4}, kShare{8};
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
  constexpr uint8_t kMailCount = 4;  // mails for new players
  newMessages();                     // discards the list of mails from the login
  wait(29 * kDay);
  const std::vector<Packet> mails = newMessages(AllMails);
  ASSERT_EQ(mails.size(), 1u) << "The new day must bring a new list.";
  Reader first(mails.front().body);
  EXPECT_EQ(first.u8(), kMailCount);
  const uint32_t id = first.u32();
  const uint32_t daysUntilDeletion = first.u32();
  EXPECT_EQ(daysUntilDeletion, 1u);

  wait(kDay);
  const std::vector<Packet> deletions = newMessages(DeleteMail);
  ASSERT_EQ(deletions.size(), size_t{kMailCount}) << "All mails are equally old.";
  EXPECT_EQ(Reader(deletions.front().body).u32(), id);
}

TEST_F(Days, RacesEndAfterAWeek) {
  constexpr int64_t kTenSeconds = 10;
  wait(7 * kDay - kTenSeconds);
  EXPECT_TRUE(newMessages(RaceState).empty()) << "The races must last a whole week.";

  wait(kTenSeconds);
  const std::vector<Packet> states = newMessages(RaceState);
  constexpr int kSecondRace = 2, kOver = 0;
  ASSERT_EQ(states.size(), 2u) << "There are two races.";
  EXPECT_EQ(states.back().body, Body().i32(kSecondRace).i32(kOver).bytes());

  wait(kTenSeconds);
  EXPECT_TRUE(newMessages(RaceState).empty()) << "The end is sent only once.";
}

TEST_F(Days, NewDayRenewsAttemptsAtBossesAndKeepsBoughtOnes) {
  constexpr uint32_t kFree = 3;  // attempts per day
  struct Case {
    const char* rule;
    uint32_t attemptsLeft, boughtAttempts, attemptsNextDay;
  };
  for (const auto& [rule, attemptsLeft, boughtAttempts, attemptsNextDay] :
       {Case{"Free attempts don't add up.", 1, 0, kFree}, Case{"A new day never takes attempts away.", 13, 0, 13},
        Case{"Unused bought attempts are kept.", 4, 2, kFree + 2},
        Case{"Free attempts are used first, so the last one is bought.", 1, 2, kFree + 1}}) {
    role->bossAttempts = attemptsLeft;
    role->state<peer::StoryBattleState>().attemptsPaidFor = boughtAttempts;
    wait(kDay);
    EXPECT_EQ(role->bossAttempts, attemptsNextDay) << rule;
  }
}

// The goods of shops change at midnight. Clients show the old ones until they have received the new ones.
TEST_F(Days, PurchasesOfYesterdaysGoodsAreRefused) {
  role->vip = 8;  // allows purchases of treasures
  role->silver = 1'000'000;
  role->ingots = 1'000'000;
  for (const auto& [view, buy] : {std::pair{ViewMall, BuyInMall}, {ViewTreasures, BuyTreasures}}) {
    constexpr size_t kFirstOffer = 4;
    constexpr Field<uint8_t> kStock{8};
    const Packet goods = request(view).front();
    const Body firstOffer = purchase(1, kStock.in(goods.body, kFirstOffer));

    wait(kDay);
    EXPECT_EQ(tryRequest(buy, firstOffer), peer::Refusal::NotPossible)
        << "The player would get other goods than those that he sees.";
    request(view);
    EXPECT_EQ(tryRequest(buy, purchaseOfAllOffers()), kAccepted) << "The client has received the new goods now.";
  }
}

TEST_F(Days, WorldBossesComeOneAfterTheOther) {
  constexpr int kLongestFight = 3000, kPause = 1800;  // seconds
  constexpr int kFirstBoss = 0, kSecondBoss = 1;      // ids
  const auto bossId = [&] { return find(request(WorldBossState), WorldBossState).i32(); };
  const auto isBossThere = [&] {
    Reader state = find(request(WorldBossState), WorldBossState);
    state.i32();  // id
    const uint32_t secondsUntilItComes = state.u32();
    return secondsUntilItComes == 0;
  };

  wait(1);
  EXPECT_EQ(bossId(), kFirstBoss);
  EXPECT_TRUE(isBossThere());
  // The bots beat the boss.
  for (int second = 0; isBossThere() && second < kLongestFight; ++second) {
    wait(1);
  }
  EXPECT_EQ(bossId(), kSecondBoss) << "The next boss is announced when the last one has fallen.";
  EXPECT_FALSE(isBossThere());

  wait(kPause);
  EXPECT_EQ(bossId(), kSecondBoss);
  EXPECT_TRUE(isBossThere());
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
  wait(1);  // the first world boss comes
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
    constexpr Field<uint32_t> kBattles{12};
    const auto replies = request(BattleReport);
    const auto report = std::ranges::find(replies, BattleReport, idOf);
    return report != replies.end() && kBattles.in(report->body) == kSweptBattles;
  };
  const std::pair<const char*, std::function<bool()>> requests[] = {
      {"a battle", [&] { return isAccepted(FightInChapter, idleBattle()); }},
      {"the last battle of a sweep", [&] { return isSweepFinished(); }},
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

TEST_F(Days, EachDayHasOneFreeDrawAndOneReductionForTen) {
  role->ingots = 100'000;
  const auto expectReducedPrices = [&](const char* when) {
    EXPECT_EQ(pricePaidFor(DrawKind::ForIngots), 0u) << when;
    EXPECT_EQ(pricePaidFor(DrawKind::TenForIngots), kReducedPriceOfTen) << when;
  };
  const auto expectUsualPrices = [&](const char* when) {
    EXPECT_EQ(pricePaidFor(DrawKind::ForIngots), kPriceOfOne) << when;
    EXPECT_EQ(pricePaidFor(DrawKind::TenForIngots), kPriceOfTen) << when;
  };
  expectReducedPrices("on the first day");
  const int64_t millisecondsUntilMidnight = 1000 * kDay - world.localNow() % (1000 * kDay);
  world.skip(millisecondsUntilMidnight - kLessThanASecond);
  expectUsualPrices("less than a second before midnight");
  wait(1);
  expectReducedPrices("right after midnight");
  wait(19 * kHour);
  expectUsualPrices("in the evening of the same day");
  wait(5 * kHour);
  expectReducedPrices("on the next day");
}

// Players can pay ingots to end a wait for the wealth god or the world boss.
TEST_F(Days, EndingAWaitThatIsOverCostsNothing) {
  role->level = 40;
  role->ingots = 1000;
  wait(1);  // the first world boss comes
  // Requests the end of a wait that would be over by itself after this time, and returns the ingots that it has cost.
  const auto priceOfEnding = [&](MessageId id, int64_t millisecondsLeft) {
    const int64_t ready = world.now() + millisecondsLeft;
    role->states.update(
        {{"wealthGod", {{"ready", ready}, {"step", 5}}}, {"bossFighter", {{"number", 1}, {"ready", ready}}}});
    const uint32_t ingotsBefore = role->ingots;
    const std::vector<Packet> replies = request(id);
    EXPECT_FALSE(replies.empty() || isRefused(replies));
    return ingotsBefore - role->ingots;
  };
  for (const MessageId& id : {EndCoolDown, Revive}) {
    EXPECT_GT(priceOfEnding(id, 30'000), 0u) << "Half a minute is left.";
    EXPECT_EQ(priceOfEnding(id, kLessThanASecond), 0u) << "For a client that is ahead, the wait is over.";
    EXPECT_EQ(priceOfEnding(id, -kLessThanASecond), 0u) << "The wait is over, but the client may be behind.";
  }
}

}  // namespace
