#include <functional>

#include "peer/areas/Trade.h"
#include "tests/world/PlayedWorld.h"

namespace {

using peer::Body;
using peer::Packet;
using peer::Reader;

// What time brings and takes while somebody plays on.
class Days : public testing::Test, protected PlayedWorld {
 protected:
  static constexpr int64_t kDay = 24 * 3600;

  static constexpr int64_t kHour = 3600;

  // Why a request is refused.
  std::optional<peer::Refusal> refusal(uint8_t main, uint8_t sub, const Body& body = {}) {
    const std::vector<Packet> answer = ask(main, sub, body);
    if (answer.empty() || answer.front().main != 2 || answer.front().sub != 1) return std::nullopt;
    return static_cast<peer::Refusal>(Reader(answer.front().body).i32());
  }

  // The messages of one kind that have come, in their order.
  std::vector<Packet> told(uint8_t main, uint8_t sub) {
    std::vector<Packet> packets = PlayedWorld::told();
    std::erase_if(packets, [=](const Packet& packet) { return packet.main != main || packet.sub != sub; });
    return packets;
  }
};

// The world begins at seven in the evening.
TEST_F(Days, TurnForThoseWhoWait) {
  peer::Session::Setup setup{.server = peer::ServerKind::Game};
  peer::Session other(world, setup);
  other.close();  // nobody hears it, and the world keeps what it is told
  other.play(makeRole(world, "other", {.name = "WuCen", .race = 2}));
  wait(4 * kHour);
  EXPECT_EQ(refusal(2, 64, Body().u8(1)), std::nullopt);
  EXPECT_EQ(refusal(2, 64, Body().u8(2)), peer::Refusal::DoneForToday);
  world.undelivered.clear();
  wait(kHour);
  for (const auto& [role, days] : {std::pair{this->role, 1}, {other.role, 0}}) {
    const auto& packets = world.undelivered[role->id];
    const auto signs = std::ranges::find_if(packets, [](const Packet& p) { return p.main == 2 && p.sub == 63; });
    ASSERT_NE(signs, packets.end());
    EXPECT_EQ(signs->body, Body().i32(days).u8(0).bytes()) << "the new day is not signed";
  }
  EXPECT_EQ(refusal(2, 64, Body().u8(2)), std::nullopt);
}

TEST_F(Days, OpenRedPacketsAtNoonAndCloseThemAtMidnight) {
  const auto secondsUntilOpen = [&] {
    const std::vector<Packet> packets = told(18, 1);
    if (packets.empty()) return -1;
    Reader record(packets.front().body);
    record.raw(22);
    return record.i32();
  };
  const auto grab = [&] { return refusal(18, 2, Body().u32(1).u32(1)); };
  EXPECT_EQ(secondsUntilOpen(), 0) << "in the evening";
  wait(6 * kHour);
  EXPECT_GT(secondsUntilOpen(), 10 * kHour) << "at night";
  EXPECT_EQ(grab(), peer::Refusal::NotOpen);
  wait(12 * kHour);
  bool isOpen = false;
  int left = 0;  // of those by level
  for (const Packet& packet : PlayedWorld::told()) {
    isOpen = isOpen || (packet.main == 18 && packet.sub == 3);
    Reader tier(packet.body);
    if (packet.main != 18 || packet.sub != 6 || tier.u32() != 1) continue;
    tier.u32();
    left += tier.i32();
  }
  EXPECT_TRUE(isOpen) << "everybody is told";
  const std::vector<Packet> answer = ask(18, 5, Body().u32(1));
  Reader ranking(answer.back().body);
  ranking.raw(4 + 44);
  const int quick = ranking.u8();
  EXPECT_GT(quick, 0);
  EXPECT_EQ(left, 100 + 60 + 30 - quick) << "theirs are gone";
  for (int i = 0; i < quick; ++i) {
    Reader player(ranking.raw(44));
    player.u32();
    const uint32_t most = player.u32() >= 50 ? 60 : 10;
    EXPECT_LE(player.u32(), most) << "by his level";
  }
  EXPECT_EQ(grab(), peer::Refusal::NotPossible) << "below the lowest level";
  EXPECT_EQ(refusal(2, 32), std::nullopt);
  EXPECT_EQ(refusal(2, 32), peer::Refusal::NoMealNow) << "one meal";
}

TEST_F(Days, TakeOldMailsWithThem) {
  told(16, 1);  // those of the login
  wait(29 * kDay);
  const std::vector<Packet> mails = told(16, 1);
  ASSERT_EQ(mails.size(), 1u);
  Reader first(mails.front().body);
  EXPECT_EQ(first.u8(), 4);
  const uint32_t id = first.u32();
  EXPECT_EQ(first.u32(), 1u) << "a day is left";
  wait(kDay);
  const std::vector<Packet> gone = told(16, 4);
  ASSERT_EQ(gone.size(), 4u);
  EXPECT_EQ(Reader(gone.front().body).u32(), id);
}

TEST_F(Days, EndTheRacesForThoseWhoAreThere) {
  wait(7 * kDay - 10);
  EXPECT_TRUE(told(15, 3).empty());
  wait(10);
  const std::vector<Packet> ends = told(15, 3);
  ASSERT_EQ(ends.size(), 2u);
  EXPECT_EQ(ends.back().body, Body().i32(2).i32(0).bytes());
  wait(10);
  EXPECT_TRUE(told(15, 3).empty()) << "once";
}

TEST_F(Days, BringAttemptsAtBossesAndTakeNoneThatWerePaidFor) {
  for (const auto& [left, paidFor, next] : {std::tuple{1u, 0u, 3u}, {13u, 0u, 13u}, {4u, 2u, 5u}, {1u, 2u, 4u}}) {
    role->bossAttempts = left;
    role->state<peer::BattleRules>().attemptsPaidFor = paidFor;
    wait(kDay);
    EXPECT_EQ(role->bossAttempts, next);
  }
}

// Until the client has seen the new ones.
TEST_F(Days, SellNoOtherGoodsThanThoseOfYesterday) {
  role->vip = 8;
  role->silver = role->ingots = 1'000'000;
  for (const auto& [view, buy] : {std::pair<uint8_t, uint8_t>{10, 13}, {26, 28}}) {
    constexpr size_t kFirst = 4, kStock = 8;
    const Packet goods = ask(12, view).front();
    const Body tap = Body().u16(1).u16(static_cast<uint8_t>(goods.body[kFirst + kStock]));
    wait(kDay);
    EXPECT_EQ(refusal(12, buy, tap), peer::Refusal::NotPossible);
    ask(12, view);
    EXPECT_EQ(refusal(12, buy, Body().u16(0xFFFF).u16(0xFFFF)), std::nullopt);
  }
}

// While nobody is there to be struck, the next boss is announced.
TEST_F(Days, BringOneBossAfterTheOther) {
  const auto boss = [&] {
    const Packet answer = ask(19, 3).front();
    Reader state(answer.body);
    const int id = state.i32();
    return std::pair{id, state.u32() == 0};
  };
  wait(1);
  EXPECT_EQ(boss(), (std::pair{0, true}));
  for (int second = 0; boss().second && second < 3000; ++second) {
    wait(1);
  }
  EXPECT_EQ(boss(), (std::pair{1, false}));
  wait(1800);
  EXPECT_EQ(boss(), (std::pair{1, true}));
}

// They count whole seconds and are up to one ahead. Whatever they offer then, they get, and once.
TEST_F(Days, GiveWhatClientsHaveJustCountedDownTo) {
  role->level = 40;
  role->heroes.front().attributes.fill(2000);
  role->silver = role->ingots = 1'000'000;
  wait(1);  // the first world boss comes
  peer::Guild& guild = addGuild(world, "听潮阁", role->id);
  const peer::Hero lead = role->heroes.front();

  // Everything comes at noon.
  const auto prepare = [&](int64_t left) {
    constexpr int64_t kNoon = 1000 * kDay / 2;
    world.skip(1000 * kDay + kNoon - left - world.localNow() % (1000 * kDay));
    const int64_t noon = world.now() + left;
    role->chapter = 1;
    role->lastBattle = noon - 1000 * battleInterval(world, 1);
    role->states.update(
        {{"recruits", {{"nextSilver", noon}, {"nextFree", noon}, {"nextCheapTen", noon}}},
         {"stageSweep", {{"mission", 202}, {"battles", 3}, {"seconds", 540}, {"since", noon - 540'000}}},
         {"mastery", {{"restedAt", noon + 30 * 60'000}}},
         {"wealthGod", {{"ready", noon}}},
         {"bossFighter", {{"number", 1}, {"ready", noon}}},
         {"guildDay", {{"fights", {{1, 1}}}}}});
    role->state<peer::Trade>().herbs = {{lead.uid, lead.id, 1, noon - tripDuration(world, 1)}};
    world.shared<peer::Escorts>().all = {
        {.id = 5001, .map = 1, .start = noon - tripDuration(world, 1), .members = {{{role->id, lead.id, lead.uid}}}}};
    guild.bosses = {{.life = 0, .recovers = noon}};
  };

  const auto gets = [&](uint8_t mainId, uint8_t subId, const Body& body) {
    const auto answers = ask(mainId, subId, body);  // none to who asks for a battle again that is on its way
    return !answers.empty() &&
           std::ranges::none_of(answers, [](const Packet& packet) { return packet.main == 2 && packet.sub == 1; });
  };
  const auto recruitsFor = [&](uint32_t ingots, uint32_t kind) {
    const uint32_t before = role->ingots;
    ask(12, 2, Body().u32(kind));
    return before - role->ingots == ingots;
  };
  const auto sweeps = [&](uint32_t battles) {
    for (const Packet& packet : ask(8, 8)) {
      if (packet.main == 8 && packet.sub == 8) return Reader(packet.body.substr(12)).u32() == battles;
    }
    return false;
  };
  const std::pair<const char*, std::function<bool()>> offers[] = {
      {"a battle", [&] { return gets(8, 1, Body().u16(1).u16(0).u16(0)); }},
      {"the last battle of a sweep", [&] { return sweeps(3); }},
      {"a recruit for silver", [&] { return gets(12, 2, Body().u32(1)); }},
      {"a free recruit", [&] { return recruitsFor(0, 2); }},
      {"ten for the price of eight", [&] { return recruitsFor(2520 * 8 / 10, 3); }},
      {"an exploration", [&] { return gets(6, 3, Body().u8(0)); }},
      {"the god of wealth", [&] { return gets(2, 74, Body().u16(20)); }},
      {"the world boss", [&] { return gets(8, 11, Body().u16(0).u16(0).u16(0)); }},
      {"a red packet", [&] { return gets(18, 2, Body().u32(1).u32(2)); }},
      {"a boss of the guild", [&] { return gets(21, 19, Body().u32(1)); }},
      {"an escort", [&] { return gets(25, 7, Body().u32(5001)); }},
      {"herbs", [&] { return gets(24, 6, Body().u64(lead.uid)); }},
  };
  prepare(60'000);
  for (const auto& [name, isGiven] : offers) {
    EXPECT_FALSE(isGiven()) << name << " before it is time";
  }
  prepare(800);
  for (const auto& [name, isGiven] : offers) {
    EXPECT_TRUE(isGiven()) << name;
    EXPECT_FALSE(isGiven()) << name << " again";
  }
}

// Earlier in the evening than the day before, too.
TEST_F(Days, BringAFreeRecruitAndTenForThePriceOfEight) {
  role->ingots = 100'000;
  const auto pays = [&](uint32_t kind) {
    const uint32_t before = role->ingots;
    ask(12, 2, Body().u32(kind));
    return before - role->ingots;
  };
  const auto expectOffers = [&](bool areThere) {
    EXPECT_EQ(pays(2), areThere ? 0u : 280u);
    EXPECT_EQ(pays(3), areThere ? 2016u : 2520u);
  };
  expectOffers(true);
  world.skip(1000 * kDay - world.localNow() % (1000 * kDay) - 800);  // clients count a second ahead
  expectOffers(false);
  for (const int64_t later : {int64_t{1}, kDay - 5 * kHour}) {
    wait(later);
    expectOffers(later == 1);
  }
  wait(5 * kHour);
  expectOffers(true);
}

// What is paid for is the waiting.
TEST_F(Days, SellNoTimeThatHasPassed) {
  role->level = 40;
  role->ingots = 1000;
  wait(1);
  const auto pays = [&](int64_t left, uint8_t mainId, uint8_t subId) {
    const int64_t ready = world.now() + left;
    role->states.update(
        {{"wealthGod", {{"ready", ready}, {"step", 5}}}, {"bossFighter", {{"number", 1}, {"ready", ready}}}});
    const uint32_t before = role->ingots;
    EXPECT_EQ(ask(mainId, subId).back().main, mainId);
    return before - role->ingots;
  };
  for (const auto& [mainId, subId] : {std::pair<uint8_t, uint8_t>{2, 76}, {19, 4}}) {
    EXPECT_GT(pays(30'000, mainId, subId), 0u);
    EXPECT_EQ(pays(800, mainId, subId), 0u);
    EXPECT_EQ(pays(-800, mainId, subId), 0u) << "clients may also be behind";
  }
}

}  // namespace
