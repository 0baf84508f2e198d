#include "peer/areas/Arena.h"

#include <set>

#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Shops.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/Guilds.h"
#include "peer/areas/Mails.h"
#include "tests/world/PlayedWorld.h"

namespace {

using peer::Body;
using peer::Packet;
using peer::Reader;
using peer::Role;
using peer::Skill;
using peer::Thing;

// What players have earned, bought or been promised, and whether they get it.
class Rewards : public testing::Test, protected PlayedWorld {
 protected:
  static constexpr int64_t kDay = 24 * 3600;

  // Fields of the role's file.
  void change(const char* patch) { world.roles.change(*role, nlohmann::json::parse(patch)); }
  // The first message of this kind.
  Reader find(std::vector<Packet> packets, uint8_t main, uint8_t sub) {
    packets_ = std::move(packets);
    for (const Packet& packet : packets_) {
      if (packet.main == main && packet.sub == sub) return Reader(packet.body);
    }
    ADD_FAILURE() << "no " << int{main} << '/' << int{sub};
    return Reader("");
  }
  // All letters with this title.
  std::vector<peer::Mail> letters(const std::string& title) const {
    std::vector<peer::Mail> all = role->states.toJson()["mailbox"]["mails"];
    std::erase_if(all, [&](const peer::Mail& mail) { return mail.title != title; });
    return all;
  }
  // What is in them, as "kind/id*count".
  std::string thingsIn(const std::string& title) const {
    std::string things;
    for (const peer::Mail& mail : letters(title)) {
      for (const Thing& thing : mail.things) {
        things += std::to_string(thing.kind) + '/' + std::to_string(thing.id) + '*' + std::to_string(thing.count) + ' ';
      }
    }
    return things;
  }
  static bool isRefused(const std::vector<Packet>& packets) {
    return !packets.empty() && packets.front().main == 2 && packets.front().sub == 1;
  }

 private:
  std::vector<Packet> packets_;
};

TEST_F(Rewards, LeaveAFullPurseFull) {
  role->level = 100;
  for (const uint32_t silver : {2147483640u, 4294967290u}) {
    role->silver = silver;
    for (int i = 0; i < 5; ++i) {
      fight({peer::Encounter::Story, 1, 101});
    }
    EXPECT_GE(role->silver, silver);
  }
}

TEST_F(Rewards, OfTheArenaComeForEachDay) {
  constexpr uint32_t kADay = 100;  // honour for the last places
  role->level = 40;
  role->state<peer::Arena>().rank = 300;
  ask(10, 1);
  EXPECT_EQ(role->honour, kADay);
  wait(3 * kDay);
  ask(10, 1);
  EXPECT_EQ(role->honour, 4 * kADay) << "also for days on which nobody looked";
  ask(10, 1);
  EXPECT_EQ(role->honour, 4 * kADay);
}

TEST_F(Rewards, OfTheDreamlandComeForWhatIsNew) {
  const auto claim = [&] { return find(ask(10, 8), 10, 8).i32(); };
  change(R"({"dreamland": {"best": 3}})");
  EXPECT_EQ(claim(), 6);
  EXPECT_EQ(claim(), 0);
  change(R"({"dreamland": {"best": 40}})");
  EXPECT_EQ(claim(), 74);
}

TEST_F(Rewards, OfTheDreamlandStrengthenTheHeroes) {
  role->level = 60;
  const auto life = [&] {
    wait(kDay);
    Reader stage = find(ask(8, 9, Body().u16(1)), 8, 9);
    stage.u16();
    Reader units = find(ask(8, 10, Body().u16(1).u16(stage.u16())), 8, 2);
    units.raw(3);  // their number, and who is the first
    return units.u32();
  };
  const uint32_t before = life();
  change(R"({"dreamland": {"won": 0, "powers": [10, 0, 0, 0]}})");
  EXPECT_NEAR(life(), before * 1.4, 1) << "生命 +40%";
}

TEST_F(Rewards, OfATaskOutliveThePieceThatHasReachedIt) {
  constexpr uint8_t kEnhancement = 4;
  role->equipment.front().enhancement = 10;
  wait(1);
  EXPECT_EQ(find(told(), 14, 3).u8(), kEnhancement);
  role->equipment.clear();
  logOut();
  logIn();
  EXPECT_FALSE(isRefused(ask(14, 4, Body().u8(kEnhancement).u16(10))));
  EXPECT_TRUE(isRefused(ask(14, 4, Body().u8(kEnhancement).u16(20))));
}

TEST_F(Rewards, OfAPaymentBelongToItsDay) {
  const auto ask = [&](const std::string& page, const peer::WebPage::Form& form) {
    for (const peer::Area& area : peer::areas()) {
      for (const peer::WebPage& known : area.pages) {
        if (known.path == page) return known.handle(world, form).value_or("");
      }
    }
    return std::string();
  };
  logOut();
  wait(kDay);
  ask("/paid", {{"order", ask("/order", {{"playerId", std::to_string(role->id)}, {"ingots", "6480"}})}});
  logIn();
  EXPECT_EQ(role->state<peer::Ledger>().rechargedToday, 6480u);
}

TEST_F(Rewards, OfBattlesThatNobodyWatchesCountForTheDay) {
  const auto battles = [&] { return role->deeds[static_cast<int>(peer::DailyAction::Battle)]; };
  role->level = 30;
  role->vip = 6;
  role->chapters[1] = {.fights = 10, .wins = 10};
  ask(8, 7, Body().u16(1).u16(0));
  const int quick = battles();
  EXPECT_GE(quick, 10);
  ask(8, 7, Body().u16(101).u16(5));
  ask(8, 8);
  EXPECT_EQ(battles(), quick + 5);
}

// Whoever wants silver for his ingots has the money tree.
TEST_F(Rewards, OfBuyingAndSellingAreNone) {
  constexpr int64_t kPurse = 1'000'000, kForAnIngot = 5000;
  constexpr uint16_t kAll = 0xFFFF;
  constexpr int kChest = 5;  // a type of items
  role->vip = 12;
  for (int day = 0; day < 30; ++day) {
    wait(kDay);
    for (const auto& [view, buy] : {std::pair<uint8_t, uint8_t>{10, 13}, {26, 28}}) {
      role->items.clear();
      role->equipment.clear();
      role->silver = role->ingots = kPurse;
      ask(12, view);
      ASSERT_FALSE(isRefused(ask(12, buy, Body().u16(kAll).u16(kAll))));
      EXPECT_TRUE(view == 26 || (role->countOf(508) && role->countOf(6010))) << "whoever lacks these is sent there";
      for (const peer::Item& item : std::vector(role->items)) {
        if (world.tables["ItemBaseData"][item.id].number(peer::ItemColumn::Type) == kChest) {
          ask(2, 18, Body().u64(item.uid).i32(static_cast<int32_t>(item.count)));
        }
      }
      Body things;
      for (const peer::Item& item : role->items) {
        things.u8(0).u64(item.uid).u16(static_cast<uint16_t>(item.count));
      }
      for (const peer::Equipment& piece : role->equipment) {
        things.u8(0).u64(piece.uid).u16(1);
      }
      const size_t count = role->items.size() + role->equipment.size();
      ASSERT_FALSE(isRefused(ask(2, 12, Body().u16(static_cast<uint16_t>(count)).raw(things.bytes()))));
      EXPECT_LE(role->silver - kPurse, (kPurse - role->ingots) * kForAnIngot);
    }
  }
}

TEST_F(Rewards, ForHonourAreOfNoGearThatIsOutgrown) {
  constexpr peer::Offer kWares[]{
      {Thing::Equipment, 103}, {Thing::Item, 500}, {Thing::Equipment, 104}};  // levels 15, 30
  for (const auto& [level, left] : {std::pair{29, 3u}, {30, 2u}, {45, 1u}}) {
    role->level = static_cast<uint16_t>(level);
    EXPECT_EQ(chooseOffers(world, *role, kWares, std::size(kWares)).size(), left) << "at level " << level;
  }
}

// Whoever buys there by habit finds nothing else under his finger.
TEST_F(Rewards, KeepTheirPlacesInShopsWhenNobodyNeedsThem) {
  addGuild(world, "听潮阁", role->id).level = 9;
  role->heroes.clear();  // none is left to break through
  for (const auto& [main, sub, before] : {std::tuple{21, 13, 1 + 8 * 16}, {2, 85, 2 + 4 * 16}}) {
    const auto id = static_cast<uint8_t>(main), number = static_cast<uint8_t>(sub);
    Reader shop = find(ask(id, number), id, number);
    shop.text(static_cast<size_t>(before) + 4);
    EXPECT_EQ(shop.u16(), peer::kBreakthroughStone) << main;
    shop.u16();
    EXPECT_EQ(shop.u16(), 0) << main << ": none is for sale";
  }
}

TEST_F(Rewards, OfTheForgeAreOfGearThatHeCanWearAndHasNotOutgrown) {
  change(R"({"smeltingPoints": 1000000, "equipment": [], "bagExpansions": 25})");
  for (const auto& [level, expected] : {std::pair{19, std::set{5, 15}}, {40, {30, 50}}, {65, {70}}, {85, {70}}}) {
    role->level = static_cast<uint16_t>(level);
    std::set<int> levels;
    for (int i = 0; i < 100; ++i) {
      ask(4, 11, Body().u8(1).u8(1));
      Reader offer = find(ask(4, 12), 4, 12);
      offer.u16();
      const bool isPiece = offer.u16() == Thing::Equipment;
      const int id = offer.u16();
      if (isPiece) levels.insert(world.tables["EquipBaseData"][id].number(peer::EquipmentColumn::LevelLimit));
    }
    EXPECT_EQ(levels, expected) << "at level " << level;
  }
}

// On the day on which the furnace gives most: to newcomers, and to those who have been VIPs since their first day.
TEST_F(Rewards, OfMeltingWhatWasForgedAreNone) {
  change(R"({"smeltingPoints": 1000000, "equipment": []})");
  wait(6 * kDay);
  for (const int64_t vipSince : {world.today() - 6, int64_t{0}}) {
    role->vip = 7;
    change(("{\"welfare\": {\"vipSince\": " + std::to_string(vipSince) + "}}").c_str());
    ASSERT_GE(dayBonusFactor(world, *role, peer::DayBonus::Smelting), 2);
    for (const uint16_t level : {19, 40, 65}) {
      role->level = level;
      for (int i = 0; i < 60; ++i) {
        ask(4, 12);
        const uint32_t before = role->smeltingPoints;
        ASSERT_FALSE(isRefused(ask(4, 11, Body().u8(1).u8(1))));
        if (role->equipment.empty()) continue;  // it was a gem
        ASSERT_FALSE(isRefused(ask(4, 7, Body().u8(1).u64(role->equipment.front().uid))));
        EXPECT_LT(role->smeltingPoints, before);
      }
    }
  }
}

// As soon as it is read.
TEST_F(Rewards, OfReadingABookIsABetterSkill) {
  constexpr uint16_t kBook = 800, kTaught = 101;
  const auto first = [&](const auto& carried) { return peer::find(role->skills, carried.front())->id; };
  const peer::Hero& lead = role->heroes.front();
  const uint16_t before = first(lead.battleSkills);
  ask(2, 18, Body().u64(role->addItem(kBook)).i32(1));
  EXPECT_NE(before, kTaught);
  EXPECT_EQ(first(lead.battleSkills), kTaught);
  EXPECT_EQ(first(lead.arenaSkills), kTaught);
}

TEST_F(Rewards, OfFightsAndRisingAreTheBestSkillsInTheBag) {
  constexpr uint16_t kFound = 101, kBetter = 102;
  constexpr int kMission = 1001;
  const auto first = [&](const auto& carried) { return peer::find(role->skills, carried.front())->id; };
  const peer::Hero& lead = role->heroes.front();
  role->level = 60;
  for (int i = 0; i < 300 && std::ranges::find(role->skills, kFound, &Skill::id) == role->skills.end(); ++i) {
    fight({peer::Encounter::River, 1, kMission});
  }
  EXPECT_EQ(first(lead.battleSkills), kFound);
  EXPECT_EQ(first(lead.arenaSkills), kFound);
  role->skills.emplace_back(role->newUid(), kBetter);  // as older servers left it
  logOut();
  logIn();
  EXPECT_EQ(first(lead.battleSkills), kBetter);
}

// He opens at level 16, when the battles are those of the second chapter.
TEST_F(Rewards, OfTheGodOfWealthAreNoMoreThanThoseOfTheBattles) {
  constexpr int kChapter = 2, kHours = 3;
  constexpr uint16_t kTaps = 45;  // in one run
  const uint32_t before = role->silver;
  for (int minute = 0; minute < 60 * kHours; ++minute) {
    ask(2, 74, Body().u16(kTaps));
    world.skip(60'000);
  }
  int ofAll = 0;
  const std::vector<int> missions = missionsOf(world, kChapter);
  for (const int mission : missions) {
    ofAll += world.tables["MissionBaseData"][mission].number(peer::MissionColumn::Silver);
  }
  const int battles = kHours * 3600 / battleInterval(world, kChapter);
  EXPECT_GT(role->silver, before);
  EXPECT_LE(role->silver - before, static_cast<uint32_t>(battles * ofAll / static_cast<int>(missions.size())));
}

TEST_F(Rewards, OfTheWorldBossComeSlowlyToWhoeverIsSignedUp) {
  change(R"({"bossFighter": {"applied": true}})");
  int64_t strikes = 0;
  for (int i = 0; i < 360; ++i) {
    wait(10);
    strikes += std::ranges::count_if(told(), [](const Packet& each) { return each.main == 8 && each.sub == 11; });
  }
  EXPECT_GE(strikes, 3);
  EXPECT_LE(strikes, 8) << "in an hour";
  logOut();
  wait(kDay);
  logIn();
  EXPECT_GT(role->deeds[static_cast<int>(peer::DailyAction::WorldBoss)], 0) << "also before he has come today";
}

TEST_F(Rewards, OfTheWorldBossComeMostlyForTheFirstStrikesOfADay) {
  change(R"({"level": 60})");
  const auto strikeForAnHour = [&] {
    const uint32_t before = role->forgePoints;
    for (int i = 0; i < 120; ++i) {
      ask(8, 11, Body().zeros(6));
      wait(30);
    }
    return role->forgePoints - before;
  };
  const uint32_t first = strikeForAnHour();
  EXPECT_GE(first, 100u);
  EXPECT_LE(first, 800u);
  EXPECT_LT(strikeForAnHour(), 400u) << "without the last blow's";
  wait(24 * 3600);
  EXPECT_GT(strikeForAnHour(), 200u);
}

// Also when a strike is worth a single point.
TEST_F(Rewards, OfTheWorldBossGrowWithAllThatIsPaidForThem) {
  wait(1);
  for (const uint32_t inspirations : {0u, 1u, 2u, 3u}) {
    change(
        (R"({"level": 30, "forgePoints": 0, "bossFighter": {"number": 1, "strikesOfDay": 10, "realmParts": 0, "day": )" +
         std::to_string(world.today()) + R"(, "inspirations": )" + std::to_string(inspirations) + "}}")
            .c_str());
    for (int strike = 0; strike < 10; ++strike) {
      change(R"({"bossFighter": {"ready": 0}})");
      ask(8, 11, Body().zeros(6));
    }
    EXPECT_EQ(role->forgePoints, 10 + inspirations);
  }
}

TEST_F(Rewards, OfTheWorldBossWaitForTheNextOneWhenHeFallsTooSoon) {
  wait(1);
  change(R"({"bossFighter": {"number": 0, "inspirations": 3, "newInspirations": 2}})");
  Reader state = find(ask(19, 3), 19, 3);
  state.raw(16);
  EXPECT_EQ(state.i32(), 2) << "nobody has struck for them yet";
}

// A card loses a day whenever its owner comes.
TEST_F(Rewards, OfAMonthCardComeForEachWeekInWhichItHeld) {
  constexpr int64_t kWeek = 7;
  wait((kWeek - world.today() % kWeek) * kDay);
  const auto letters = [&] {  // in the whole box, as the day brings it
    int count = 0;
    for (const Packet& packet : told()) {
      const std::string title = "月卡豪礼奖励";
      if (packet.main != 16 || packet.sub != 1) continue;
      for (size_t at = packet.body.find(title); at != std::string::npos; at = packet.body.find(title, at + 1)) {
        ++count;
      }
    }
    return count;
  };
  change(R"({"cards": {"month": {"days": 2}}})");
  wait(kDay);
  wait(kDay);
  wait(kWeek * kDay - 2 * kDay);
  told();
  wait(kDay);
  EXPECT_EQ(letters(), 1) << "though it has run out meanwhile";
  wait(kWeek * kDay);
  told();
  wait(kDay);
  EXPECT_EQ(letters(), 1);
  change(R"({"cards": {"month": {"days": 2}}})");
  logOut();
  wait(kWeek * kDay);
  logIn();
  EXPECT_EQ(letters(), 2) << "he was away, and it has a day left";
}

// However long the player stays away, and only what he has not taken himself.
TEST_F(Rewards, OfADayComeByMailWhenNobodyHasFetchedThem) {
  constexpr uint8_t kChat = 2, kCheckIn = 13;
  change(R"({"cards": {"month": {"days": 9}, "week": {"days": 5}, "supreme": true}})");
  role->countAction(peer::DailyAction::Chat);
  role->countAction(peer::DailyAction::GuildCheckIn);
  role->countAction(peer::DailyAction::Smelting, 4);  // one too few
  ask(2, 66, Body().u8(kChat));
  ask(2, 39, Body().u8(1).u8(5));
  logOut();
  wait(40 * kDay);
  logIn();
  EXPECT_EQ(thingsIn("每日福利"), "5/0*220 ") << "of the month card and the supreme one";
  EXPECT_EQ(thingsIn("每日任务奖励"), "1/501*1 ");
  wait(kDay);
  EXPECT_EQ(thingsIn("每日福利"), "5/0*220 5/0*320 ") << "for each day on which he was there";
  EXPECT_EQ(thingsIn("每日任务奖励"), "1/501*1 ");
  EXPECT_TRUE(isRefused(ask(2, 66, Body().u8(kCheckIn)))) << "it is in the letter";
}

// What was paid for is a whole run.
TEST_F(Rewards, GiveBackWhatTheRestOfARunHasCost) {
  change(R"({"dungeons": {"river": [[1, {"resets": 1, "progress": 0}], [2, {"resets": 1, "progress": 1}], [3, {}]],
                          "valley": [[1, {"resets": 2, "progress": 0}]]}})");
  wait(kDay);
  const auto price = [&](const char* table, size_t reset) {
    return world.tables[table][1].number(peer::DungeonColumn::ResetPrices + reset);
  };
  const int paid = price("ldlhBaseData", 0) * 7 / 4 + price("bhgBaseData", 1);
  EXPECT_EQ(thingsIn("重置退还"), "5/0*" + std::to_string(paid) + " ");
  wait(kDay);
  EXPECT_EQ(letters("重置退还").size(), 1u);
}

TEST_F(Rewards, ForSpendingCountWhatDoesNotComeBack) {
  change(R"({"vip": 4, "ingots": 60, "dungeons": {"river": [[1, {"progress": 1, "reached": 4}]]}})");
  const uint32_t& spent = role->state<peer::Ledger>().ingotsSpent;
  const auto reset = Body().u8(peer::Encounter::River).u16(1);
  ask(11, 1, reset);
  EXPECT_EQ(role->ingots, 40u);
  EXPECT_EQ(spent, 0u) << "it may come back";
  ask(11, 3, Body().u16(1));
  EXPECT_EQ(spent, 20u);
  ask(11, 1, reset);
  EXPECT_EQ(role->ingots, 0u);
  wait(kDay);
  EXPECT_EQ(thingsIn("重置退还"), "5/0*40 ");
  EXPECT_EQ(spent, 20u);
}

TEST_F(Rewards, OfANewServerComeByMailWhenItIsOldEnough) {
  const std::string title = "开服礼包";
  change(R"({"welfare": {"serverGift": 28}})");
  wait(29 * kDay);
  EXPECT_EQ(thingsIn(title), "") << "this is the last day";
  wait(kDay);
  EXPECT_EQ(thingsIn(title), "1/500*2 6/0*2500 1/502*10 ");
  wait(kDay);
  EXPECT_EQ(letters(title).size(), 1u);
}

TEST_F(Rewards, OfATreasureHuntThatIsOverAreNone) {
  world.change({{"board", {{"secondsLeft", {{"109", 0}}}}}});
  EXPECT_TRUE(isRefused(ask(23, 4, Body().u16(109).u32(0))));
}

TEST_F(Rewards, InLettersWaitForWhoIsAway) {
  const auto send = [&](std::vector<Thing> things) {
    sendMail(world, *role, {.title = "擂台", .things = std::move(things)});
  };
  logOut();
  send({peer::item(500, 2), peer::ingots(5), peer::item(500), peer::ingots(6)});
  wait(40 * kDay);
  logIn();
  EXPECT_EQ(thingsIn("擂台"), "1/500*3 5/0*11 ");
  wait(29 * kDay);
  EXPECT_EQ(letters("擂台").size(), 1u);
  wait(kDay);
  EXPECT_EQ(letters("擂台").size(), 0u);
  send({peer::item(500), peer::item(501), peer::item(502), peer::item(503), peer::item(504), peer::item(500)});
  EXPECT_EQ(letters("擂台").size(), 2u) << "clients show four of them";
  EXPECT_EQ(thingsIn("擂台"), "1/500*2 1/501*1 1/502*1 1/503*1 1/504*1 ");
}

TEST_F(Rewards, OfTheArenaHaveNineRivalsAndOthersEachTime) {
  role->level = 40;
  for (uint32_t rank = 10; rank < 40; ++rank) {
    role->state<peer::Arena>().rank = rank;
    std::set<std::string> choices;
    for (int looks = 0; looks < 10; ++looks) {
      int players = 0;
      std::string shown;
      for (const Packet& packet : ask(10, 1)) {
        if (packet.main != 10 || packet.sub != 2) continue;
        players += packet.body[2];
        shown += packet.body;
      }
      EXPECT_EQ(players, 1 + 9) << rank;
      choices.insert(shown);
    }
    EXPECT_EQ(choices.size() > 1, rank > 10) << rank << ": nobody else is above the tenth";
  }
}

TEST(Ladder, HasOnePlayerOnEachPlace) {
  constexpr uint32_t kMadeUp = 290;
  PlayedWorld played;
  peer::World& world = played.world;
  peer::Session::Setup setup{peer::ServerKind::Game};
  const auto beat = [&](Role& role, uint32_t rival) {
    role.level = 80;
    world.skip(600 * 1000);  // he has just fought
    peer::Session session(world, setup);
    session.close();
    session.play(role);
    const Body body = Body().u32(rival);
    Reader request(body.bytes());
    peer::findRequestHandler({10, 4, ""}, peer::ServerKind::Game)->handle(session, request);
    return role.state<peer::Arena>().rank;
  };
  Role& first = *played.role;
  Role& second = makeRole(world, "other", {.name = "AnLan", .race = 2});
  first.state<peer::Arena>().rank = 300;
  second.state<peer::Arena>().rank = 299;
  EXPECT_EQ(beat(first, kMadeUp), kMadeUp);
  EXPECT_EQ(beat(second, kMadeUp), 299u) << "somebody else has taken it since he has seen the list";
  first.level = 1;
  EXPECT_EQ(beat(second, first.id), kMadeUp);
  EXPECT_EQ(first.state<peer::Arena>().rank, 299u) << "whoever is beaten gets the winner's place";
}

}  // namespace
