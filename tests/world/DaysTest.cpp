#include <functional>

#include "peer/areas/Trade.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Body;
using peer::Packet;
using peer::Reader;

constexpr uint32_t kPriceOfTen = 2520, kReducedPriceOfTen = kPriceOfTen * 8 / 10;  // ingots

// Checks what happens at certain times while a player is online.
class Days : public testing::Test, protected PlayedWorld {
 protected:
  // Sends a request, and returns the reason if it is refused.
  std::optional<peer::Refusal> refusal(MessageId id, const Body& body = {}) {
    const std::vector<Packet> replies = request(id, body);
    if (!isRefused(replies)) return std::nullopt;
    return static_cast<peer::Refusal>(kReason.in(replies.front().body));
  }

  using PlayedWorld::newMessages;
  // Returns only the new messages with this id.
  std::vector<Packet> newMessages(MessageId id) {
    std::vector<Packet> packets = newMessages();
    std::erase_if(packets, [=](const Packet& packet) { return idOf(packet) != id; });
    return packets;
  }
};

// The test begins at seven in the evening, like all tests with a PlayedWorld.
TEST_F(Days, NewDayBeginsAtMidnightForAllPlayersOnline) {
  const auto signIn = [&](uint8_t day) { return refusal(SignIn, Body().u8(day)); };
  peer::Session::Setup setup{.server = peer::ServerKind::Game};
  peer::Session other(world, setup);
  other.close();  // so that the world stores the messages to it
  other.play(makeRole(world, "other", {.name = "WuCen", .race = 2}));
  wait(4 * kHour);
  EXPECT_EQ(signIn(1), std::nullopt);
  EXPECT_EQ(signIn(2), peer::Refusal::DoneForToday);
  world.undelivered.clear();
  wait(kHour);
  for (const auto& [player, signedDays] : {std::pair{role, 1}, {other.role, 0}}) {
    constexpr uint8_t kNotSignedToday = 0;
    const auto& packets = world.undelivered[player->id];
    const auto state = std::ranges::find(packets, SignInState, idOf);
    ASSERT_NE(state, packets.end()) << "Every player must receive the state of the new day.";
    EXPECT_EQ(state->body, Body().i32(signedDays).u8(kNotSignedToday).bytes());
  }
  EXPECT_EQ(signIn(2), std::nullopt);
}

TEST_F(Days, RedPacketsOpenAtNoonAndCloseAtMidnight) {
  // The shares of this red packet are divided into tiers, and a player's level decides his tier.
  constexpr uint32_t kPacketByLevel = 1, kLowestTier = 1;
  constexpr int kSharesOfAllTiers = 100 + 60 + 30;
  const auto secondsUntilOpen = [&] {
    constexpr Field<int32_t> kSecondsUntilOpen{22};
    const std::vector<Packet> packets = newMessages(EventRedPacket);
    return packets.empty() ? -1 : kSecondsUntilOpen.in(packets.front().body);
  };
  const auto grabShare = [&] { return refusal(GrabShare, Body().u32(kPacketByLevel).u32(kLowestTier)); };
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

  // Bots grab the first shares at once. The ranking begins with the red packet and the player's own record.
  constexpr size_t kPlayerSize = 44, kPlayerCount = 4 + kPlayerSize, kFirstPlayer = kPlayerCount + 1;
  constexpr Field<uint32_t> kLevel{4}, kShare{8};
  const std::string ranking = request(RankingOfShares, Body().u32(kPacketByLevel)).back().body;
  const int players = at<uint8_t>(ranking, kPlayerCount);
  EXPECT_GT(players, 0);
  EXPECT_EQ(sharesLeft, kSharesOfAllTiers - players);
  for (int i = 0; i < players; ++i) {
    const size_t player = kFirstPlayer + kPlayerSize * static_cast<size_t>(i);
    const bool isInHighestTier = kLevel.in(ranking, player) >= 50;
    EXPECT_LE(kShare.in(ranking, player), isInHighestTier ? 60u : 10u);
  }
}

TEST_F(Days, PlayersCanEatOneFreeMealAtNoon) {
  wait(18 * kHour);
  EXPECT_EQ(refusal(EatMeal), std::nullopt);
  EXPECT_EQ(refusal(EatMeal), peer::Refusal::NoMealNow);
}

TEST_F(Days, MailsAreDeletedAfterThirtyDays) {
  constexpr uint8_t kMails = 4;  // mails for new players
  newMessages();                 // removes the list of mails from the login
  wait(29 * kDay);
  const std::vector<Packet> mails = newMessages(AllMails);
  ASSERT_EQ(mails.size(), 1u);
  Reader first(mails.front().body);
  EXPECT_EQ(first.u8(), kMails);
  const uint32_t id = first.u32();
  const uint32_t daysUntilDeletion = first.u32();
  EXPECT_EQ(daysUntilDeletion, 1u);
  wait(kDay);
  const std::vector<Packet> deletions = newMessages(DeleteMail);
  ASSERT_EQ(deletions.size(), size_t{kMails});
  EXPECT_EQ(Reader(deletions.front().body).u32(), id);
}

TEST_F(Days, RacesEndAfterAWeek) {
  wait(7 * kDay - 10);
  EXPECT_TRUE(newMessages(RaceState).empty());
  wait(10);
  const std::vector<Packet> states = newMessages(RaceState);
  constexpr int kSecondRace = 2, kOver = 0;
  ASSERT_EQ(states.size(), 2u);
  EXPECT_EQ(states.back().body, Body().i32(kSecondRace).i32(kOver).bytes());
  wait(10);
  EXPECT_TRUE(newMessages(RaceState).empty()) << "The end is sent only once.";
}

TEST_F(Days, NewDayRenewsAttemptsAtBossesAndKeepsBoughtOnes) {
  struct Case {
    uint32_t attempts, boughtAttempts, attemptsNextDay;
  };
  for (const auto& [attempts, boughtAttempts, attemptsNextDay] :
       {Case{1, 0, 3}, Case{13, 0, 13}, Case{4, 2, 5}, Case{1, 2, 4}}) {
    role->bossAttempts = attempts;
    role->state<peer::StoryBattleState>().attemptsPaidFor = boughtAttempts;
    wait(kDay);
    EXPECT_EQ(role->bossAttempts, attemptsNextDay)
        << attempts << " attempts are left, of which at most " << boughtAttempts << " were bought.";
  }
}

// The goods of shops change at midnight. Clients show the old ones until they have received the new ones.
TEST_F(Days, PurchasesOfYesterdaysGoodsAreRefused) {
  constexpr uint16_t kAll = 0xFFFF;  // as the number of an offer and as the count
  role->vip = 8;
  role->silver = role->ingots = 1'000'000;
  for (const auto& [view, buy] : {std::pair{ViewMall, BuyInMall}, {ViewTreasures, BuyTreasures}}) {
    constexpr size_t kFirstOffer = 4;
    constexpr Field<uint8_t> kStock{8};
    const Packet goods = request(view).front();
    const Body firstOffer = Body().u16(1).u16(kStock.in(goods.body, kFirstOffer));
    wait(kDay);
    EXPECT_EQ(refusal(buy, firstOffer), peer::Refusal::NotPossible);
    request(view);
    EXPECT_EQ(refusal(buy, Body().u16(kAll).u16(kAll)), std::nullopt);
  }
}

TEST_F(Days, WorldBossesComeOneAfterTheOther) {
  constexpr int kLongestFight = 3000, kPause = 1800;  // seconds
  const auto bossId = [&] { return find(request(WorldBossState), WorldBossState).i32(); };
  const auto isBossThere = [&] {
    Reader state = find(request(WorldBossState), WorldBossState);
    state.i32();  // id
    const uint32_t secondsUntilItComes = state.u32();
    return secondsUntilItComes == 0;
  };
  wait(1);
  EXPECT_EQ(bossId(), 0);
  EXPECT_TRUE(isBossThere());
  for (int second = 0; isBossThere() && second < kLongestFight; ++second) {
    wait(1);
  }
  EXPECT_EQ(bossId(), 1) << "The next boss is announced when the last one has fallen.";
  EXPECT_FALSE(isBossThere());
  wait(kPause);
  EXPECT_EQ(bossId(), 1);
  EXPECT_TRUE(isBossThere());
}

// Clients count the time down in whole seconds, and can be up to a second ahead of the server. So the server accepts
// requests that come a little too early.
TEST_F(Days, RequestsCanComeLessThanASecondTooEarly) {
  role->level = 40;
  role->heroes.front().attributes.fill(2000);
  role->silver = role->ingots = 1'000'000;
  constexpr uint32_t kEscort = 5001;
  constexpr uint16_t kSweptMission = 202, kSweptBattles = 3;
  constexpr uint32_t kPacketByLevel = 1, kMiddleTier = 2;
  wait(1);  // the first world boss comes
  peer::Guild& guild = addGuild(world, "听潮阁", role->id);
  const peer::Hero lead = role->heroes.front();

  // Sets the clock to a time before noon. All waits of the player end at noon.
  const auto prepare = [&](int64_t millisecondsBeforeNoon) {
    constexpr int64_t kNoon = 1000 * kDay / 2;
    world.skip(1000 * kDay + kNoon - millisecondsBeforeNoon - world.localNow() % (1000 * kDay));
    const int64_t noon = world.now() + millisecondsBeforeNoon;
    role->chapter = 1;
    role->lastBattle = noon - 1000 * battleInterval(world, 1);
    role->states.update(
        {{"recruits", {{"nextSilver", noon}, {"nextFree", noon}, {"nextCheapTen", noon}}},
         {"stageSweep",
          {{"mission", kSweptMission}, {"battles", kSweptBattles}, {"seconds", 540}, {"since", noon - 540'000}}},
         {"mastery", {{"restedAt", noon + 30 * 60'000}}},
         {"wealthGod", {{"ready", noon}}},
         {"bossFighter", {{"number", 1}, {"ready", noon}}},
         {"guildDay", {{"fights", {{1, 1}}}}}});
    role->state<peer::Trade>().herbs = {{lead.uid, lead.id, 1, noon - tripDuration(world, 1)}};
    world.shared<peer::Escorts>().all = {{.id = kEscort,
                                          .map = 1,
                                          .start = noon - tripDuration(world, 1),
                                          .members = {{{role->id, lead.id, lead.uid}}}}};
    guild.bosses = {{.life = 0, .recovers = noon}};
  };

  const auto isAccepted = [&](MessageId id, const Body& body) {
    const auto replies = request(id, body);
    // A repeated request for a battle gets no reply, and other repeated requests are refused.
    return !replies.empty() && std::ranges::count(replies, Refused, idOf) == 0;
  };
  const auto canDrawFor = [&](uint32_t ingots, DrawKind kind) {
    const uint32_t ingotsBefore = role->ingots;
    requestDraw(kind);
    return ingotsBefore - role->ingots == ingots;
  };
  const auto isSweepFinished = [&] {
    constexpr Field<uint32_t> kBattles{12};
    const auto replies = request(BattleReport);
    const auto report = std::ranges::find(replies, BattleReport, idOf);
    return report != replies.end() && kBattles.in(report->body) == kSweptBattles;
  };
  const std::pair<const char*, std::function<bool()>> requests[] = {
      {"a battle", [&] { return isAccepted(FightInChapter, Body().u16(1).zeros(4)); }},
      {"the last battle of a sweep", [&] { return isSweepFinished(); }},
      {"a draw for silver", [&] { return isAccepted(Recruit, Body().u32(ForSilver)); }},
      {"a free draw", [&] { return canDrawFor(0, ForIngots); }},
      {"ten draws at the reduced price", [&] { return canDrawFor(kReducedPriceOfTen, TenForIngots); }},
      {"an exploration", [&] { return isAccepted(Explore, Body().zeros(1)); }},
      {"a tap on the wealth god", [&] { return isAccepted(TapWealthGod, Body().u16(20)); }},
      {"an attack on the world boss", [&] { return isAccepted(AttackWorldBoss, Body().zeros(6)); }},
      {"a share of a red packet", [&] { return isAccepted(GrabShare, Body().u32(kPacketByLevel).u32(kMiddleTier)); }},
      {"an attack on a boss of the guild", [&] { return isAccepted(AttackGuildBoss, Body().u32(1)); }},
      {"the earnings of an escort", [&] { return isAccepted(CollectEarnings, Body().u32(kEscort)); }},
      {"herbs", [&] { return isAccepted(CollectHerbs, Body().u64(lead.uid)); }},
  };
  prepare(60'000);
  for (const auto& [name, isPossible] : requests) {
    EXPECT_FALSE(isPossible()) << name << ", a minute too early";
  }
  prepare(800);
  for (const auto& [name, isPossible] : requests) {
    EXPECT_TRUE(isPossible()) << name << ", less than a second too early";
    EXPECT_FALSE(isPossible()) << name << ", for the second time";
  }
}

TEST_F(Days, EachDayHasOneFreeDrawAndOneReductionForTen) {
  role->ingots = 100'000;
  const auto pricePaid = [&](DrawKind kind) {
    const uint32_t ingotsBefore = role->ingots;
    requestDraw(kind);
    return ingotsBefore - role->ingots;
  };
  const auto expectReducedPrices = [&](const char* when) {
    EXPECT_EQ(pricePaid(ForIngots), 0u) << when;
    EXPECT_EQ(pricePaid(TenForIngots), kReducedPriceOfTen) << when;
  };
  const auto expectUsualPrices = [&](const char* when) {
    EXPECT_EQ(pricePaid(ForIngots), 280u) << when;
    EXPECT_EQ(pricePaid(TenForIngots), kPriceOfTen) << when;
  };
  expectReducedPrices("on the first day");
  const int64_t millisecondsUntilMidnight = 1000 * kDay - world.localNow() % (1000 * kDay);
  world.skip(millisecondsUntilMidnight - 800);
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
  wait(1);
  const auto pricePaid = [&](MessageId id, int64_t millisecondsLeft) {
    const int64_t ready = world.now() + millisecondsLeft;
    role->states.update(
        {{"wealthGod", {{"ready", ready}, {"step", 5}}}, {"bossFighter", {{"number", 1}, {"ready", ready}}}});
    const uint32_t ingotsBefore = role->ingots;
    const std::vector<Packet> replies = request(id);
    EXPECT_FALSE(replies.empty() || isRefused(replies));
    return ingotsBefore - role->ingots;
  };
  for (const MessageId& id : {EndCoolDown, Revive}) {
    EXPECT_GT(pricePaid(id, 30'000), 0u);
    EXPECT_EQ(pricePaid(id, 800), 0u) << "Clients can be up to a second ahead.";
    EXPECT_EQ(pricePaid(id, -800), 0u) << "Clients can also be behind.";
  }
}

}  // namespace
