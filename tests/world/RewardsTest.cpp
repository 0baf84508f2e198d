#include "peer/areas/Arena.h"

#include <gmock/gmock.h>

#include <limits>
#include <set>

#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Shops.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/Guilds.h"
#include "peer/areas/Mails.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Body;
using peer::Packet;
using peer::Reader;
using peer::Role;
using peer::Skill;
using peer::Thing;
using testing::UnorderedElementsAre;

// Checks that players get the rewards that they have earned or bought, and not too much.
class Rewards : public testing::Test, protected PlayedWorld {
 protected:
  // Changes fields of the role, in the format of the saved files.
  void change(const char* patch) { world.roles.change(*role, nlohmann::json::parse(patch)); }
  // Returns the id of the skill in the first one of a hero's slots.
  uint16_t firstSkill(const peer::SkillSlots& slots) const { return peer::find(role->skills, slots.front())->id; }
  // Returns how often the player has done an action today.
  int timesDone(peer::DailyAction action) { return role->deeds[static_cast<int>(action)]; }
  // Returns the main task that clients have newly received as reached.
  MainTask newlyReachedTask() { return MainTask{find(newMessages(), TaskReached).u8()}; }
  // Returns the player's mails with this title.
  std::vector<peer::Mail> mails(const std::string& title) const {
    std::vector<peer::Mail> mails = role->states.toJson()["mailbox"]["mails"];
    std::erase_if(mails, [&](const peer::Mail& mail) { return mail.title != title; });
    return mails;
  }
  // Returns the things in all mails with this title, as a text like that of listed().
  std::string mailedThings(const std::string& title) const {
    std::vector<Thing> things;
    for (const peer::Mail& mail : mails(title)) {
      things.insert(things.end(), mail.things.begin(), mail.things.end());
    }
    return listed(things);
  }
  // Describes things in words: "11 ingots, 3 of item 500".
  static std::string listed(const std::vector<Thing>& things) {
    std::string text;
    for (const Thing& thing : things) {
      std::string kind = " of item " + std::to_string(thing.id);
      if (thing.kind == Thing::Ingots) kind = " ingots";
      if (thing.kind == Thing::Silver) kind = " silver";
      text += (text.empty() ? "" : ", ") + std::to_string(thing.count) + kind;
    }
    return text;
  }

  // Orders ingots on the page of the web server, and pays for them.
  void recharge(uint32_t ingots) {
    const std::string order =
        openPage("/order", {{"playerId", std::to_string(role->id)}, {"ingots", std::to_string(ingots)}});
    openPage("/paid", {{"order", order}});
  }
  std::string openPage(const std::string& path, const peer::WebPage::Form& form) {
    for (const peer::Area& area : peer::areas()) {
      for (const peer::WebPage& page : area.pages) {
        if (page.path == path) return page.handle(world, form).value_or("");
      }
    }
    return "";
  }

  // Fights in the first stage of the dreamland, and returns the life of the first hero. `power` is the level of the
  // power that raises life there.
  uint32_t lifeInDreamland(int power) {
    constexpr uint16_t kStage = 1;
    wait(kDay);  // the number of runs per day is limited
    world.roles.change(*role, {{"dreamland", {{"won", 0}, {"powers", {power, 0, 0, 0}}}}});
    Reader offer = find(request(OfferDream, Body().u16(kStage)), OfferDream);
    offer.u16();  // stage
    const uint16_t mission = offer.u16();
    Reader units = find(request(FightDream, Body().u16(kStage).u16(mission)), FightUnits);
    units.raw(3);  // the number of fighters, and the id of the first one
    return units.u32();
  }

  // Returns the item and the stock of an offer in a shop. The first offer has the number 1.
  std::pair<uint16_t, uint16_t> offerIn(MessageId shop, size_t number) {
    constexpr size_t kOfferSize = 16;
    constexpr FieldAt<uint16_t> kItem{4}, kStock{8};
    const size_t headSize = shop == SeasonShop ? 2 : 1;
    const size_t offer = headSize + kOfferSize * (number - 1);
    const std::string offers = request(shop).front().body;
    return {kItem.in(offers, offer), kStock.in(offers, offer)};
  }

  // Gives the player enough smelting points and room in the bag to forge many things.
  void prepareForForging() { change(R"({"smeltingPoints": 1000000, "equipment": [], "bagExpansions": 25})"); }
  // Lets the forge make many things for a player of this level, and returns the levels of all pieces that it offers.
  std::set<int> levelsOfForgedPieces(uint16_t playerLevel) {
    role->level = playerLevel;
    std::set<int> levels;
    for (int i = 0; i < 100; ++i) {
      request(UseForge, forging());  // also draws a new offer
      Reader offer = find(request(ViewForge), ViewForge);
      offer.u16();  // number of refreshes
      const bool isPiece = offer.u16() == Thing::Equipment;
      const int id = offer.u16();
      if (isPiece) levels.insert(world.tables["EquipBaseData"][id].number(peer::EquipmentColumn::LevelLimit));
    }
    return levels;
  }
  void setDayAsVip(int day) { world.roles.change(*role, {{"welfare", {{"vipSince", world.today() - day + 1}}}}); }
  // Forges many things, and smelts the pieces of equipment among them. Returns the most smelting points that a piece
  // has brought in addition to its price.
  int64_t highestProfitFromForging() {
    int64_t highestProfit = std::numeric_limits<int64_t>::min();
    for (int i = 0; i < 60; ++i) {
      request(ViewForge);
      const int64_t pointsBefore = role->smeltingPoints;
      EXPECT_FALSE(isRefused(request(UseForge, forging())));
      if (role->equipment.empty()) continue;  // the forge has made a gem
      EXPECT_FALSE(isRefused(request(Smelt, uidList({role->equipment.front().uid}))));
      highestProfit = std::max(highestProfit, role->smeltingPoints - pointsBefore);
    }
    return highestProfit;
  }

  // Returns the silver that a player gets for hours of idle battles in a chapter, if he wins all of them.
  uint32_t silverFromIdleBattles(int chapter, int hours) const {
    int silverOfAllMissions = 0;
    const std::vector<int> missions = missionsOf(world, chapter);
    for (const int mission : missions) {
      silverOfAllMissions += missionRow(mission).number(peer::MissionColumn::Silver);
    }
    const int battles = hours * 3600 / battleInterval(world, chapter);
    return static_cast<uint32_t>(battles * silverOfAllMissions / static_cast<int>(missions.size()));
  }

  // Lets the player be away for longer than the server keeps mails.
  void returnAfterALongAbsence() {
    logOut();
    wait(40 * kDay);
    logIn();
  }

  // Lets the server attack the world boss for the player.
  void turnOnAutomaticAttacks() { change(R"({"bossFighter": {"applied": true}})"); }
  // Attacks the world boss several times, and returns the forge points for it.
  uint32_t forgePointsFromAttacks(int attacks, int64_t secondsAfterEach = 0) {
    const uint32_t pointsBefore = role->forgePoints;
    for (int i = 0; i < attacks; ++i) {
      change(R"({"bossFighter": {"ready": 0}})");  // allows the attack at once
      request(AttackWorldBoss);
      if (secondsAfterEach > 0) wait(secondsAfterEach);
    }
    return role->forgePoints - pointsBefore;
  }
  // Attacks the world boss every 30 seconds for an hour, and returns the forge points for it.
  uint32_t forgePointsFromAnHourOfAttacks() { return forgePointsFromAttacks(120, 30); }

  // Returns the number of the player's inspirations against the present boss, as clients show it.
  int shownInspirations() {
    constexpr size_t kFieldsBefore = 16;  // bytes
    Reader state = find(request(WorldBossState), WorldBossState);
    state.raw(kFieldsBefore);
    return state.i32();
  }

  void giveAllCards() { change(R"({"cards": {"month": {"days": 9}, "week": {"days": 5}, "supreme": true}})"); }
  void claimIngotsOfWeekCard() {
    constexpr uint8_t kDaysLeft = 5;  // as clients show them; the server ignores this number
    request(ClaimCardIngots, cardIngots(Card::Week, kDaysLeft));
  }
  void giveMonthCardForTwoDays() { change(R"({"cards": {"month": {"days": 2}}})"); }

  // The present run in a dungeon of the adventure hub.
  struct DungeonRun {
    const char* place;  // "river" or "valley"
    int dungeon;
    int resets = 0;  // today; the player has paid for them
    int stagesWon = 0;
    int stagesEverWon = 0;  // in the best run
  };
  void setDungeonRuns(const std::vector<DungeonRun>& runs) {
    nlohmann::json dungeons{{"river", nlohmann::json::array()}, {"valley", nlohmann::json::array()}};
    for (const DungeonRun& run : runs) {
      const nlohmann::json state{{"resets", run.resets}, {"progress", run.stagesWon}, {"reached", run.stagesEverWon}};
      dungeons[run.place].push_back(nlohmann::json::array({run.dungeon, state}));
    }
    world.roles.change(*role, {{"dungeons", dungeons}});
  }
  // These functions send requests for a dungeon in the rush river.
  void resetDungeon(uint16_t dungeon) { request(ResetDungeon, Body().u8(peer::Encounter::River).u16(dungeon)); }
  void sweepDungeon(uint16_t dungeon) { request(SweepDungeon, Body().u16(dungeon)); }
  void fightInDungeon(uint16_t dungeon) { request(FightInRiver, Body().u16(dungeon).zeros(4)); }
};

// Clients store the silver as a signed number, and servers as an unsigned one. Near the highest number of both kinds,
// an overflow could turn a reward into a loss.
TEST_F(Rewards, VictoriesNeverReduceTheSilver) {
  constexpr uint32_t kHighestInClients = std::numeric_limits<int32_t>::max();
  constexpr uint32_t kHighestInServers = std::numeric_limits<uint32_t>::max();
  constexpr int kChapter = 1, kMission = 101;
  role->level = 100;  // so that the player wins
  for (const uint32_t silverBefore : {kHighestInClients - 5, kHighestInServers - 5}) {
    role->silver = silverBefore;
    for (int i = 0; i < 5; ++i) {
      fight({.kind = peer::Encounter::Story, .place = kChapter, .mission = kMission});
    }
    EXPECT_GE(role->silver, silverBefore);
  }
}

TEST_F(Rewards, ArenaPaysHonourForEachDay) {
  constexpr uint32_t kHonourPerDay = 100;  // for the last ranks
  constexpr int kMoreDays = 3;
  role->level = 40;
  role->state<peer::Arena>().rank = 300;
  request(RequestOpponents);
  EXPECT_EQ(role->honour, kHonourPerDay) << "The first request of a day brings the honour.";

  wait(kMoreDays * kDay);
  request(RequestOpponents);
  EXPECT_EQ(role->honour, (1 + kMoreDays) * kHonourPerDay) << "Days without a request count, too.";
  request(RequestOpponents);
  EXPECT_EQ(role->honour, (1 + kMoreDays) * kHonourPerDay) << "The honour of this day is paid already.";
}

// `best` is the number of stages that the player has won in his best run.
TEST_F(Rewards, DreamlandPaysOncePerStage) {
  constexpr int kIngotsPerStage = 2;
  const auto claim = [&] { return find(request(ClaimDreamlandReward), ClaimDreamlandReward).i32(); };
  change(R"({"dreamland": {"best": 3}})");
  EXPECT_EQ(claim(), 3 * kIngotsPerStage);
  EXPECT_EQ(claim(), 0) << "The ingots are claimed already.";
  change(R"({"dreamland": {"best": 40}})");
  EXPECT_EQ(claim(), (40 - 3) * kIngotsPerStage) << "Only the stages since the last claim count.";
}

TEST_F(Rewards, DreamlandPowersStrengthenTheHeroes) {
  role->level = 60;
  const uint32_t lifeWithoutPower = lifeInDreamland(0);
  EXPECT_NEAR(lifeInDreamland(10), lifeWithoutPower * 1.4, 1) << "Ten levels of this power raise life by 40 percent.";
}

// Enhancement tasks require a piece with a certain enhancement. Once the player has had it, the task stays reached.
TEST_F(Rewards, ReachedEnhancementTaskCanBeClaimedAfterTheLossOfThePiece) {
  constexpr uint16_t kReachedEnhancement = 10, kNextEnhancement = 20;
  role->equipment.front().enhancement = kReachedEnhancement;
  wait(1);
  EXPECT_EQ(newlyReachedTask(), MainTask::Enhancement);

  role->equipment.clear();
  logOut();
  logIn();
  EXPECT_FALSE(isRefused(request(ClaimMainTask, mainTask(MainTask::Enhancement, kReachedEnhancement))))
      << "The player had a piece with this enhancement.";
  EXPECT_TRUE(isRefused(request(ClaimMainTask, mainTask(MainTask::Enhancement, kNextEnhancement))))
      << "The player never had a piece with this enhancement.";
}

TEST_F(Rewards, RechargeBeforeTheFirstLoginOfADayCountsForThisDay) {
  constexpr uint32_t kIngots = 6480;
  logOut();
  wait(kDay);
  recharge(kIngots);
  logIn();
  EXPECT_EQ(role->state<peer::Ledger>().rechargedToday, kIngots) << "The login must not reset today's recharges.";
}

TEST_F(Rewards, VictoriesInQuickBattlesCountAsDailyActions) {
  role->level = 30;                                // so that the player wins all battles
  role->chapters[1] = {.fights = 10, .wins = 10};  // quick battles need earlier usual battles
  request(StartSweep, quickBattles());             // the message is the same as for a sweep
  EXPECT_EQ(timesDone(peer::DailyAction::Battle), 20) << "There are always twenty quick battles.";
}

TEST_F(Rewards, SweptBattlesCountAsDailyActions) {
  constexpr uint16_t kMission = 101, kSweptBattles = 5;
  role->vip = 6;                                   // at this VIP level, all battles of a sweep are finished at once
  role->chapters[1] = {.fights = 10, .wins = 10};  // sweeps need earlier victories
  request(StartSweep, missionSweep(kMission, kSweptBattles));
  request(BattleReport);  // brings the results of the finished battles
  EXPECT_EQ(timesDone(peer::DailyAction::Battle), kSweptBattles);
}

// Fixture for a player who buys and sells again and again.
class Trading : public Rewards {
 protected:
  Trading() { role->vip = 12; }  // high enough for all shops

  // A shop, with the requests to view its goods and to buy them.
  struct Shop {
    const char* name;
    MessageId view, buy;
  };
  static constexpr Shop kMall{"mall", ViewMall, BuyInMall};
  static constexpr Shop kTreasureHouse{"treasure house", ViewTreasures, BuyTreasures};

  // Empties the player's bag, and buys all goods of a shop. The player has enough money for it.
  void emptyBagAndBuyAllGoods(const Shop& shop) {
    role->items.clear();
    role->equipment.clear();
    role->silver = kBalance;
    role->ingots = kBalance;
    request(shop.view);
    ASSERT_FALSE(isRefused(request(shop.buy, purchaseOfAllOffers())));
  }
  static constexpr uint32_t kBalance = 1'000'000;

  // The changes of the player's balances after he has bought all goods of a shop and sold them again.
  struct Resale {
    int64_t ingotsSpent, silverGained;
  };
  Resale resellAllGoods(const Shop& shop) {
    emptyBagAndBuyAllGoods(shop);
    openPackages();
    sellEverything();
    return {.ingotsSpent = int64_t{kBalance} - role->ingots, .silverGained = int64_t{role->silver} - kBalance};
  }

  void openPackages() {
    constexpr int kPackage = 5;  // type of items
    for (const peer::Item& item : std::vector(role->items)) {
      const bool isPackage = world.tables["ItemBaseData"][item.id].number(peer::ItemColumn::Type) == kPackage;
      if (isPackage) request(UseItem, useItems(item.uid, item.count));
    }
  }
  void sellEverything() {
    std::vector<SoldThing> things;
    for (const peer::Item& item : role->items) {
      things.push_back({item.uid, static_cast<uint16_t>(item.count)});
    }
    for (const peer::Equipment& piece : role->equipment) {
      things.push_back({piece.uid});
    }
    ASSERT_FALSE(isRefused(request(SellThings, sale(things))));
  }
};

// Players can exchange ingots for silver at the money tree. Nothing else may be a cheaper way to do so.
TEST_F(Trading, ResoldGoodsBringNoMoreSilverThanTheMoneyTree) {
  constexpr int64_t kSilverFromMoneyTree = 5000;  // for an ingot
  for (int day = 0; day < 30; ++day) {
    wait(kDay);  // brings new goods
    for (const Shop& shop : {kMall, kTreasureHouse}) {
      const auto [ingotsSpent, silverGained] = resellAllGoods(shop);
      EXPECT_LE(silverGained, ingotsSpent * kSilverFromMoneyTree) << "goods from the " << shop.name;
    }
  }
}

// If a player lacks one of these items, his client sends him to the mall.
TEST_F(Trading, MallSellsSpiritEssenceAndMeridianPillsEveryDay) {
  constexpr uint16_t kSpiritEssence = 508, kMeridianPill = 6010;
  for (int day = 0; day < 30; ++day) {
    wait(kDay);  // brings new goods
    emptyBagAndBuyAllGoods(kMall);
    EXPECT_GT(role->countOf(kSpiritEssence), 0u);
    EXPECT_GT(role->countOf(kMeridianPill), 0u);
  }
}

// Players outgrow a piece 15 levels after its own level.
TEST_F(Rewards, ShopsDoNotOfferEquipmentThatThePlayerHasOutgrown) {
  constexpr uint16_t kPieceOfLevel15 = 103, kPieceOfLevel30 = 104, kItem = 500;
  constexpr peer::Offer kOffers[]{
      {Thing::Equipment, kPieceOfLevel15}, {Thing::Item, kItem}, {Thing::Equipment, kPieceOfLevel30}};
  const auto offeredIdsAtLevel = [&](uint16_t level) {
    role->level = level;
    std::vector<uint16_t> ids;
    for (const peer::Offer& offer : chooseOffers(world, *role, kOffers, std::size(kOffers))) {
      ids.push_back(offer.id);
    }
    return ids;
  };
  EXPECT_THAT(offeredIdsAtLevel(29), UnorderedElementsAre(kPieceOfLevel15, kItem, kPieceOfLevel30))
      << "The player has outgrown neither piece.";
  EXPECT_THAT(offeredIdsAtLevel(30), UnorderedElementsAre(kItem, kPieceOfLevel30))
      << "The player has outgrown the piece of level 15.";
  EXPECT_THAT(offeredIdsAtLevel(45), UnorderedElementsAre(kItem)) << "The player has outgrown both pieces.";
}

// Offers that the player doesn't need stay in the shop, but are sold out. If the others took their places, players who
// are used to the shop could buy something else by mistake.
TEST_F(Rewards, ShopsKeepThePlacesOfOffersThatThePlayerDoesNotNeed) {
  addGuild(world, "听潮阁", role->id).level = 9;  // high enough for nine offers
  role->heroes.clear();                           // so that the player needs no breakthrough stones
  const std::pair<uint16_t, uint16_t> soldOutStones(peer::kBreakthroughStone, 0);
  EXPECT_EQ(offerIn(ViewGuildShop, 9), soldOutStones) << "The stones are always the ninth offer of the guild.";
  EXPECT_EQ(offerIn(SeasonShop, 5), soldOutStones) << "The stones are always the fifth offer of the season.";
}

// The forge makes pieces of five levels, and offers each of them only to certain players:
//   level of the piece      5     15       30       50           70
//   level of the player  1-19   5-29    20-44    40-64  60 and more
TEST_F(Rewards, ForgeOffersEquipmentForThePlayersLevel) {
  prepareForForging();
  EXPECT_EQ(levelsOfForgedPieces(19), (std::set{5, 15}));
  EXPECT_EQ(levelsOfForgedPieces(40), (std::set{30, 50}));
  EXPECT_EQ(levelsOfForgedPieces(65), (std::set{70}));
  EXPECT_EQ(levelsOfForgedPieces(85), (std::set{70})) << "Players never outgrow the best pieces.";
}

// The forge costs smelting points, and smelting a forged piece brings some of them back. On a player's seventh day, a
// bonus doubles the points from smelting. On his seventh day as a VIP, another bonus doubles them, too.
TEST_F(Rewards, SmeltingForgedEquipmentBringsNoProfitDespiteBonuses) {
  prepareForForging();
  role->vip = 7;   // high enough for all bonuses of a VIP's first week
  wait(6 * kDay);  // the player's seventh day begins

  constexpr int kBothBonuses = 2 * 2, kOnlyFirstBonus = 2;  // factors
  for (const auto& [dayAsVip, factorOfBonuses] : {std::pair{7, kBothBonuses}, {2, kOnlyFirstBonus}}) {
    setDayAsVip(dayAsVip);
    ASSERT_EQ(dayBonusFactor(world, *role, peer::DayBonus::Smelting), factorOfBonuses);
    for (const uint16_t level : {19, 40, 65}) {  // each level has other pieces in the forge
      role->level = level;
      EXPECT_LT(highestProfitFromForging(), 0)
          << "At level " << level << ", smelting a piece must bring fewer points than the forge has cost.";
    }
  }
}

// The lead hero uses a lower level of the skill that the book teaches.
TEST_F(Rewards, BetterSkillFromABookIsUsedAtOnce) {
  constexpr uint16_t kBook = 800, kTaughtSkill = 101;
  const peer::Hero& lead = role->heroes.front();
  ASSERT_NE(firstSkill(lead.battleSkills), kTaughtSkill);
  request(UseItem, useItems(role->addItem(kBook), 1));
  EXPECT_EQ(firstSkill(lead.battleSkills), kTaughtSkill);
  EXPECT_EQ(firstSkill(lead.arenaSkills), kTaughtSkill);
}

// At the beginning, the lead hero uses a lower level of the skill that he finds here.
TEST_F(Rewards, LeadHeroUsesABetterSkillAsSoonAsItIsFound) {
  constexpr uint16_t kFoundSkill = 101;
  constexpr int kMissionWithSkill = 1001;  // the monsters of this mission can leave the skill behind
  role->level = 60;                        // so that the player wins
  const auto hasFoundSkill = [&] { return std::ranges::count(role->skills, kFoundSkill, &Skill::id) > 0; };
  for (int i = 0; i < 300 && !hasFoundSkill(); ++i) {
    fight({.kind = peer::Encounter::River, .place = 1, .mission = kMissionWithSkill});
  }
  ASSERT_TRUE(hasFoundSkill()) << "300 victories must bring the skill.";
  const peer::Hero& lead = role->heroes.front();
  EXPECT_EQ(firstSkill(lead.battleSkills), kFoundSkill);
  EXPECT_EQ(firstSkill(lead.arenaSkills), kFoundSkill);
}

// With older servers, the lead hero could go on using a skill although the player owned a higher level of it. The login
// corrects this. Each level of a skill has an id of its own.
TEST_F(Rewards, LeadHeroUsesTheHighestLevelOfASkillAfterTheLogin) {
  constexpr uint16_t kHigherLevelOfFirstSkill = 102;
  role->skills.emplace_back(role->newUid(), kHigherLevelOfFirstSkill);
  logOut();
  logIn();
  EXPECT_EQ(firstSkill(role->heroes.front().battleSkills), kHigherLevelOfFirstSkill);
}

// The player gets silver for each tap on the wealth god. After some seconds, a cool-down begins, which is short at
// first and later takes hours. When a player can first tap the god, his idle battles are in the second chapter.
TEST_F(Rewards, WealthGodPaysNoMoreSilverThanIdleBattles) {
  constexpr int kChapter = 2, kHours = 3;
  constexpr int64_t kMinute = 60'000;          // milliseconds
  constexpr uint16_t kTapsUntilCoolDown = 45;  // by a fast player
  const uint32_t silverBefore = role->silver;
  for (int minute = 0; minute < 60 * kHours; ++minute) {
    request(TapWealthGod, Body().u16(kTapsUntilCoolDown));  // refused during a cool-down
    world.skip(kMinute);
  }
  const uint32_t silverFromGod = role->silver - silverBefore;
  EXPECT_GT(silverFromGod, 0u);
  EXPECT_LE(silverFromGod, silverFromIdleBattles(kChapter, kHours));
}

// Every ten minutes, the server attacks the world boss for players who want this.
TEST_F(Rewards, AutomaticAttacksOnTheWorldBossComeAboutEveryTenMinutes) {
  turnOnAutomaticAttacks();
  for (int64_t second = 0; second < kHour; second += 10) {
    wait(10);  // the server can attack after each wait
  }
  const auto attacksInAnHour = std::ranges::count(newMessages(), AttackWorldBoss, idOf);
  EXPECT_GE(attacksInAnHour, 6 - 3) << "Up to three attacks can be missing, because no boss is there for a while.";
  EXPECT_LE(attacksInAnHour, 6 + 2)
      << "Two more are possible, because two new bosses can come and are attacked at once.";
}

// The server attacks the world boss for players who want this, even while they are logged out.
TEST_F(Rewards, AutomaticAttacksBeforeTheFirstLoginOfADayCountAsDailyActions) {
  turnOnAutomaticAttacks();
  logOut();
  wait(kDay);
  logIn();
  EXPECT_GT(timesDone(peer::DailyAction::WorldBoss), 0);
}

TEST_F(Rewards, FirstTenAttacksOfADayOnTheWorldBossBringTheMostForgePoints) {
  role->level = 60;  // strong enough for attacks
  waitForFirstWorldBoss();
  EXPECT_GE(forgePointsFromAttacks(10), 100u) << "Each of the day's first ten attacks brings at least ten points.";
  EXPECT_LE(forgePointsFromAttacks(10), 30u) << "Each later attack brings at most three points.";
  wait(kDay);
  EXPECT_GE(forgePointsFromAttacks(10), 100u) << "The next day must begin with ten such attacks again.";
}

// An attack brings only a few forge points. But the first ten attacks of a day bring more, and the player who kills the
// boss gets another 200 points.
TEST_F(Rewards, AnHourOfAttacksOnTheWorldBossDoesNotBringTooManyForgePoints) {
  role->level = 60;  // strong enough for attacks
  EXPECT_LT(forgePointsFromAnHourOfAttacks(), 800u) << "The first hour brings too many points.";
  EXPECT_LT(forgePointsFromAnHourOfAttacks(), 400u) << "The second hour brings too many points.";
}

// After a day's first ten attacks, each attack on the world boss brings a single forge point. Players pay for
// inspirations, so each of them must have an effect even then.
TEST_F(Rewards, EachInspirationRaisesTheRewardsOfTheWorldBossByATenth) {
  role->level = 30;  // strong enough for attacks
  waitForFirstWorldBoss();
  forgePointsFromAttacks(10);  // the first attacks
  for (const auto& [inspirations, pointsFromTenAttacks] : {std::pair{0, 10u}, {1, 11u}, {2, 12u}, {3, 13u}}) {
    world.roles.change(*role, {{"bossFighter", {{"inspirations", inspirations}}}});
    EXPECT_EQ(forgePointsFromAttacks(10), pointsFromTenAttacks) << "with " << inspirations << " inspirations";
  }
}

// The player has bought three inspirations for the last world boss, two of them after his last attack.
TEST_F(Rewards, UnusedInspirationsAreKeptForTheNextWorldBoss) {
  change(R"({"bossFighter": {"inspirations": 3, "newInspirations": 2}})");
  wait(1);  // the next world boss comes
  EXPECT_EQ(shownInspirations(), 2) << "The two unused inspirations must count for this boss.";
}

constexpr const char* kMonthCardMail = "月卡豪礼奖励";  // title

// At the end of a week in which his month card was valid, the player gets a mail with rewards.
TEST_F(Rewards, MonthCardBringsAMailForEachWeekInWhichItWasValid) {
  const auto newMailsAfterAWeek = [&] {
    const size_t mailsBefore = mails(kMonthCardMail).size();
    for (int day = 0; day < 7; ++day) {
      wait(kDay);  // uses up a day of the card
    }
    return mails(kMonthCardMail).size() - mailsBefore;
  };
  giveMonthCardForTwoDays();
  EXPECT_EQ(newMailsAfterAWeek(), 1u) << "The card was valid at the beginning of this week.";
  EXPECT_EQ(newMailsAfterAWeek(), 0u) << "The card wasn't valid in the second week.";
}

// At the end of a week in which his month card was valid, the player gets a mail with rewards. The card loses its days
// only while he is online.
TEST_F(Rewards, MonthCardStaysValidWhileThePlayerIsAway) {
  wait(1);  // the server's first week begins
  giveMonthCardForTwoDays();
  logOut();
  wait(7 * kDay);  // the first week ends
  wait(7 * kDay);  // the second week ends
  logIn();
  EXPECT_EQ(mails(kMonthCardMail).size(), 2u) << "The card must still have been valid in the second week.";
}

constexpr const char* kCardMail = "每日福利";  // title

TEST_F(Rewards, UnclaimedIngotsOfCardsComeByMail) {
  constexpr uint32_t kIngotsOfMonthCard = 120, kIngotsOfSupremeCard = 100;  // per day
  giveAllCards();
  claimIngotsOfWeekCard();
  wait(kDay);
  EXPECT_EQ(mailedThings(kCardMail), listed({peer::ingots(kIngotsOfMonthCard + kIngotsOfSupremeCard)}))
      << "The player has claimed only the ingots of the week card himself.";
}

// At the end of a day on which the player was online, a mail brings the ingots that he hasn't claimed.
TEST_F(Rewards, CardsBringNoIngotsButStayValidWhileThePlayerIsAway) {
  const std::string ingotsOfOneDay = listed({peer::ingots(320)});  // from all cards
  giveAllCards();
  returnAfterALongAbsence();
  EXPECT_EQ(mailedThings(kCardMail), ingotsOfOneDay) << "Only the day before the absence must count.";
  wait(kDay);
  EXPECT_EQ(mailedThings(kCardMail), ingotsOfOneDay + ", " + ingotsOfOneDay)
      << "The cards must still be valid after the absence.";
}

TEST_F(Rewards, UnclaimedRewardsOfDailyTasksComeByMail) {
  const std::string title = "每日任务奖励";
  constexpr auto kUnclaimedTask = peer::DailyAction::GuildCheckIn;
  constexpr auto kClaimedTask = peer::DailyAction::Chat;
  constexpr auto kUnfinishedTask = peer::DailyAction::Smelting;
  const std::string unclaimedReward = listed({peer::item(501)});
  role->countAction(kUnclaimedTask);
  role->countAction(kClaimedTask);
  request(ClaimDailyTask, dailyTask(kClaimedTask));
  role->countAction(kUnfinishedTask, 4);  // the task requires five
  returnAfterALongAbsence();
  EXPECT_EQ(mailedThings(title), unclaimedReward);
  EXPECT_TRUE(isRefused(request(ClaimDailyTask, dailyTask(kUnclaimedTask))))
      << "The player must not get the reward twice.";

  wait(kDay);
  EXPECT_EQ(mails(title).size(), 1u) << "Since the login, the player has finished no task, so no other mail must come.";
}

constexpr const char* kRefundMail = "重置退还";  // title

// The player pays ingots for a reset, which begins a new run in a dungeon. At midnight, the last run in each dungeon
// ends, and he gets back the part of its price for the stages that he hasn't won.
TEST_F(Rewards, UnfinishedRunsInDungeonsArePaidBack) {
  setDungeonRuns({
      {.place = "river", .dungeon = 1, .resets = 1, .stagesWon = 0},   // the reset has cost 20 ingots
      {.place = "river", .dungeon = 2, .resets = 1, .stagesWon = 2},   // two of four stages left, so half of 20 ingots
      {.place = "valley", .dungeon = 1, .resets = 2, .stagesWon = 0},  // the second reset has cost 60 ingots
  });
  wait(kDay);
  EXPECT_EQ(mailedThings(kRefundMail), listed({peer::ingots(20 + 20 / 2 + 60)}));
  wait(kDay);
  EXPECT_EQ(mails(kRefundMail).size(), 1u) << "The player has begun no new run, so there must be no second mail.";
}

// Events reward players for the ingots that they spend. The price of a reset counts only when the reset is used,
// because the player gets it back at midnight otherwise.
TEST_F(Rewards, ResetsCountAsSpendingOnceTheyAreUsed) {
  constexpr uint16_t kDungeon = 1;
  constexpr uint32_t kIngots = 60, kFirstPrice = 20, kSecondPrice = 40;
  role->vip = 4;  // allows two resets
  // A reset requires that the player has won a stage in this run. A sweep requires that he has ever won all four
  // stages.
  setDungeonRuns({{.place = "river", .dungeon = kDungeon, .stagesWon = 1, .stagesEverWon = 4}});
  role->ingots = kIngots;
  const auto countedSpending = [&] { return role->state<peer::Ledger>().ingotsSpent; };

  resetDungeon(kDungeon);
  EXPECT_EQ(role->ingots, kIngots - kFirstPrice);
  EXPECT_EQ(countedSpending(), 0u) << "The player hasn't used the first reset yet.";
  sweepDungeon(kDungeon);
  EXPECT_EQ(countedSpending(), kFirstPrice) << "The player has used the first reset for a sweep.";

  resetDungeon(kDungeon);
  EXPECT_EQ(role->ingots, kIngots - kFirstPrice - kSecondPrice);
  wait(kDay);
  EXPECT_EQ(mailedThings(kRefundMail), listed({peer::ingots(kSecondPrice)}));
  EXPECT_EQ(countedSpending(), kFirstPrice) << "The second reset was paid back at midnight.";
}

TEST_F(Rewards, RequestsForUnknownDungeonsLeaveNothingInTheSavedRole) {
  constexpr uint16_t kUnknownDungeon = 999;
  const auto savedDungeons = [&] { return role->states.toJson()["dungeons"]; };
  const nlohmann::json before = savedDungeons();
  resetDungeon(kUnknownDungeon);
  fightInDungeon(kUnknownDungeon);
  EXPECT_EQ(savedDungeons(), before) << "The server must not store progress for a dungeon that doesn't exist.";
}

// A new server has a gift for each of its first 30 days. The player has claimed all but the last two.
TEST_F(Rewards, UnclaimedGiftsOfANewServerComeByMailAfterTheLastDay) {
  const std::string title = "开服礼包";
  change(R"({"welfare": {"serverGift": 28}})");
  wait(29 * kDay);
  EXPECT_EQ(mailedThings(title), "") << "On the last day, the player can still claim the gifts.";
  wait(kDay);
  EXPECT_EQ(mailedThings(title), listed({peer::item(500, 2), peer::silver(1000 + 1500), peer::item(502, 10)}))
      << "A day later, a mail must bring both gifts. Each of them has an item and silver.";
  wait(kDay);
  EXPECT_EQ(mails(title).size(), 1u) << "The gifts come only once.";
}

TEST_F(Rewards, FinishedTreasureHuntPaysNothing) {
  constexpr uint16_t kTreasureHunt = 109;  // id of the board event
  world.change({{"board", {{"secondsLeft", {{std::to_string(kTreasureHunt), 0}}}}}});
  EXPECT_TRUE(isRefused(request(ClaimScoreReward, Body().u16(kTreasureHunt).u32(0))));
}

TEST_F(Rewards, MailsAreKeptForThirtyDaysAfterTheNextLogin) {
  logOut();
  sendMail(world, *role, {.title = "擂台", .things = {peer::item(500)}});
  wait(40 * kDay);
  logIn();
  wait(29 * kDay);
  EXPECT_EQ(mails("擂台").size(), 1u) << "29 days after the login, the mail must still exist.";
  wait(kDay);
  EXPECT_EQ(mails("擂台").size(), 0u) << "30 days after the login, the mail must be gone.";
}

TEST_F(Rewards, EqualThingsInAMailArePutTogether) {
  sendMail(world, *role,
           {.title = "擂台", .things = {peer::item(500, 2), peer::ingots(5), peer::item(500), peer::ingots(6)}});
  EXPECT_EQ(mailedThings("擂台"), listed({peer::item(500, 2 + 1), peer::ingots(5 + 6)}));
}

// Clients show only four things in a mail. Equal things, such as the first and the last one here, count as one.
TEST_F(Rewards, FiveDifferentThingsNeedTwoMails) {
  sendMail(world, *role,
           {.title = "擂台",
            .things = {peer::item(500), peer::item(501), peer::item(502), peer::item(503), peer::item(504),
                       peer::item(500)}});
  EXPECT_EQ(mails("擂台").size(), 2u) << "The fifth thing needs another mail.";
  EXPECT_EQ(mailedThings("擂台"),
            listed({peer::item(500, 2), peer::item(501), peer::item(502), peer::item(503), peer::item(504)}))
      << "The two equal things must be joined.";
}

// A strong player in the arena.
class ArenaRanks : public testing::Test, protected PlayedWorld {
 protected:
  ArenaRanks() {
    role->level = 80;
    rankOf(*role) = kOwnRank;
  }
  static uint32_t& rankOf(Role& player) { return player.state<peer::Arena>().rank; }
  Role& addWeakPlayer(uint32_t rank) {
    Role& player = makeRole(world, "other", {.name = "AnLan", .race = 2});
    rankOf(player) = rank;
    return player;
  }
  void challenge(uint32_t opponent) { request(Challenge, Body().u32(opponent)); }

  // The list of players in the arena: the player himself and his opponents, who have better ranks.
  struct PlayerList {
    int size = 0;
    std::string records;
  };
  PlayerList requestPlayerList() {
    constexpr FieldAt<uint8_t> kPlayersInMessage{2};
    PlayerList list;
    for (const Packet& packet : request(RequestOpponents)) {
      if (idOf(packet) != Opponents) continue;
      list.size += kPlayersInMessage.in(packet.body);
      list.records += packet.body;
    }
    return list;
  }

  // Requests the player list ten times at this rank, and returns how many of the lists are different.
  size_t differentListsAtRank(uint32_t rank) {
    rankOf(*role) = rank;
    std::set<std::string> lists;
    for (int i = 0; i < 10; ++i) {
      lists.insert(requestPlayerList().records);
    }
    return lists.size();
  }

  static constexpr uint32_t kOwnRank = 300;
  static constexpr uint32_t kBot = 290, kRankOfBot = kBot;  // until somebody beats him, a bot's rank is equal to his id
};

// The arena lists the player himself and opponents with better ranks.
TEST_F(ArenaRanks, PlayersHaveNineOpponents) {
  for (uint32_t rank = 10; rank < 40; ++rank) {
    rankOf(*role) = rank;
    EXPECT_EQ(requestPlayerList().size, 1 + 9) << "at rank " << rank;
  }
}

// The arena lists nine opponents, all of whom have better ranks. The player can request the list again to see others.
TEST_F(ArenaRanks, RepeatedRequestsBringOtherOpponentsIfMoreThanNinePlayersAreBetter) {
  EXPECT_EQ(differentListsAtRank(10), 1u) << "At rank 10, only nine players are better.";
  for (uint32_t rank = 11; rank < 40; ++rank) {
    EXPECT_GT(differentListsAtRank(rank), 1u) << "At rank " << rank << ", more than nine players are better.";
  }
}

TEST_F(ArenaRanks, WinnerGetsTheRankOfABot) {
  challenge(kBot);
  EXPECT_EQ(rankOf(*role), kRankOfBot);
}

TEST_F(ArenaRanks, BotLosesHisRankOnlyOnce) {
  addWeakPlayer(kRankOfBot);  // has beaten the bot before
  challenge(kBot);
  EXPECT_EQ(rankOf(*role), kOwnRank) << "The bot's rank belongs to another player now.";
}

TEST_F(ArenaRanks, WinnerAndLoserExchangeTheirRanks) {
  constexpr uint32_t kRankOfLoser = 299;
  Role& loser = addWeakPlayer(kRankOfLoser);
  challenge(loser.id);
  EXPECT_EQ(rankOf(*role), kRankOfLoser);
  EXPECT_EQ(rankOf(loser), kOwnRank);
}

}  // namespace
