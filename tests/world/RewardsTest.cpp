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
};

// The balances are so close to the highest numbers that the silver for a victory would exceed them.
TEST_F(Rewards, SilverNeverOverflows) {
  constexpr uint32_t kHighestSigned = std::numeric_limits<int32_t>::max();
  constexpr uint32_t kHighestUnsigned = std::numeric_limits<uint32_t>::max();
  constexpr int kChapter = 1, kMission = 101;
  role->level = 100;  // so that the player wins
  for (const uint32_t silverBefore : {kHighestSigned - 5, kHighestUnsigned - 5}) {
    role->silver = silverBefore;
    for (int i = 0; i < 5; ++i) {
      fight({.kind = peer::Encounter::Story, .place = kChapter, .mission = kMission});
    }
    EXPECT_GE(role->silver, silverBefore) << "A victory must never reduce the silver.";
  }
}

TEST_F(Rewards, ArenaPaysHonourForEachDay) {
  constexpr uint32_t kHonourPerDay = 100;  // for the last ranks
  constexpr int kDaysAway = 3;
  role->level = 40;
  role->state<peer::Arena>().rank = 300;
  request(RequestOpponents);
  EXPECT_EQ(role->honour, kHonourPerDay) << "The first request of a day brings the honour.";

  wait(kDaysAway * kDay);
  request(RequestOpponents);
  EXPECT_EQ(role->honour, (1 + kDaysAway) * kHonourPerDay) << "Days on which the player wasn't there count, too.";
  request(RequestOpponents);
  EXPECT_EQ(role->honour, (1 + kDaysAway) * kHonourPerDay) << "The honour of this day is paid already.";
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
  // Lets a day pass, fights in the first stage, and returns the life of the first hero.
  const auto lifeOnNextDay = [&] {
    wait(kDay);
    constexpr uint16_t kStage = 1;
    Reader offer = find(request(OfferDream, Body().u16(kStage)), OfferDream);
    offer.u16();  // stage
    const uint16_t mission = offer.u16();
    Reader units = find(request(FightDream, Body().u16(kStage).u16(mission)), FightUnits);
    units.raw(3);  // the number of fighters, and the id of the first one
    return units.u32();
  };
  const uint32_t lifeBefore = lifeOnNextDay();
  change(R"({"dreamland": {"won": 0, "powers": [10, 0, 0, 0]}})");
  EXPECT_NEAR(lifeOnNextDay(), lifeBefore * 1.4, 1) << "Ten levels of this power raise life by 40 percent.";
}

TEST_F(Rewards, EnhancementTasksStayReachedWithoutTheEnhancedPiece) {
  constexpr uint16_t kReachedLevel = 10, kNextLevel = 20;
  role->equipment.front().enhancement = kReachedLevel;
  wait(1);
  EXPECT_EQ(MainTask{find(newMessages(), TaskReached).u8()}, MainTask::Enhancement);

  role->equipment.clear();
  logOut();
  logIn();
  EXPECT_FALSE(isRefused(request(ClaimMainTask, mainTask(MainTask::Enhancement, kReachedLevel))))
      << "The player had a piece of this level.";
  EXPECT_TRUE(isRefused(request(ClaimMainTask, mainTask(MainTask::Enhancement, kNextLevel))))
      << "The player never had a piece of this level.";
}

TEST_F(Rewards, RechargesWhileThePlayerIsAwayCountForTheirDay) {
  constexpr uint32_t kRecharge = 6480;  // ingots
  // Sends a form to a page of the web server, and returns the response.
  const auto openPage = [&](const std::string& path, const peer::WebPage::Form& form) {
    for (const peer::Area& area : peer::areas()) {
      for (const peer::WebPage& page : area.pages) {
        if (page.path == path) return page.handle(world, form).value_or("");
      }
    }
    return std::string();
  };

  logOut();
  wait(kDay);
  const std::string order =
      openPage("/order", {{"playerId", std::to_string(role->id)}, {"ingots", std::to_string(kRecharge)}});
  openPage("/paid", {{"order", order}});
  logIn();
  EXPECT_EQ(role->state<peer::Ledger>().rechargedToday, kRecharge)
      << "The new day, which begins with the login, must not remove the recharge.";
}

TEST_F(Rewards, QuickBattlesAndSweepsCountAsDailyActions) {
  constexpr uint16_t kMission = 101, kSweptBattles = 5;
  const auto battles = [&] { return role->deeds[static_cast<int>(peer::DailyAction::Battle)]; };
  role->level = 30;
  role->vip = 6;  // allows sweeps that end at once
  role->chapters[1] = {.fights = 10, .wins = 10};
  request(StartSweep, quickBattles());
  const int battlesBeforeSweep = battles();
  EXPECT_GE(battlesBeforeSweep, 10) << "The player must win at least half of the 20 quick battles.";

  request(StartSweep, missionSweep(kMission, kSweptBattles));
  request(BattleReport);  // ends the sweep
  EXPECT_EQ(battles(), battlesBeforeSweep + kSweptBattles) << "Each swept battle counts.";
}

// Fixture for a player who buys and sells again and again.
class Trading : public Rewards {
 protected:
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

// The player buys all goods of a shop, opens the packages among them, and sells everything. If this brought a profit,
// it would be a cheaper way to exchange ingots for silver than the money tree.
TEST_F(Trading, SellingBoughtGoodsBringsNoProfit) {
  constexpr int64_t kBalance = 1'000'000, kSilverPerIngot = 5000;
  constexpr uint16_t kSpiritEssence = 508, kMeridianPill = 6010;
  role->vip = 12;  // high enough for both shops
  for (int day = 0; day < 30; ++day) {
    wait(kDay);
    for (const auto& [view, buy] : {std::pair{ViewMall, BuyInMall}, {ViewTreasures, BuyTreasures}}) {
      role->items.clear();
      role->equipment.clear();
      role->silver = kBalance;
      role->ingots = kBalance;
      request(view);
      ASSERT_FALSE(isRefused(request(buy, purchaseOfAllOffers())));
      if (view == ViewMall) {
        constexpr const char* kReason =
            "The mall must always sell this, because clients send players there who lack it.";
        EXPECT_GT(role->countOf(kSpiritEssence), 0u) << kReason;
        EXPECT_GT(role->countOf(kMeridianPill), 0u) << kReason;
      }

      openPackages();
      ASSERT_NO_FATAL_FAILURE(sellEverything());
      const int64_t silverGained = role->silver - kBalance, ingotsSpent = kBalance - role->ingots;
      EXPECT_LE(silverGained, ingotsSpent * kSilverPerIngot) << "The player must not earn silver with the goods of the "
                                                             << (view == ViewMall ? "mall." : "treasure house.");
    }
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
  addGuild(world, "听潮阁", role->id).level = 9;
  role->heroes.clear();  // so that the player needs no breakthrough stones
  constexpr size_t kOfferSize = 16;
  // Offsets of the offer of breakthrough stones, which is the ninth one in the guild's shop, and the season's fifth
  // one.
  constexpr size_t kOfferOfGuild = 1 + 8 * kOfferSize, kOfferOfSeason = 2 + 4 * kOfferSize;
  for (const auto& [shop, offer] : {std::pair{ViewGuildShop, kOfferOfGuild}, {SeasonShop, kOfferOfSeason}}) {
    constexpr Field<uint16_t> kItemId{4}, kStock{8};
    SCOPED_TRACE(shop == SeasonShop ? "shop of the season" : "shop of the guild");
    const std::string offers = request(shop).front().body;
    EXPECT_EQ(kItemId.in(offers, offer), peer::kBreakthroughStone);
    EXPECT_EQ(kStock.in(offers, offer), 0) << "The player has no hero for breakthroughs.";
  }
}

TEST_F(Rewards, ForgeOffersEquipmentForThePlayersLevel) {
  change(R"({"smeltingPoints": 1000000, "equipment": [], "bagExpansions": 25})");
  // The forge offers pieces of the levels 5, 15, 30, 50 and 70. Heroes can wear a piece ten levels earlier.
  for (const auto& [playerLevel, expectedLevels] :
       {std::pair{19, std::set{5, 15}}, {40, {30, 50}}, {65, {70}}, {85, {70}}}) {
    role->level = static_cast<uint16_t>(playerLevel);
    std::set<int> offeredLevels;
    for (int i = 0; i < 100; ++i) {
      request(UseForge, forging());  // also draws a new offer
      Reader offer = find(request(ViewForge), ViewForge);
      offer.u16();  // number of refreshes
      const bool isPiece = offer.u16() == Thing::Equipment;
      const int id = offer.u16();
      if (isPiece) offeredLevels.insert(world.tables["EquipBaseData"][id].number(peer::EquipmentColumn::LevelLimit));
    }
    EXPECT_EQ(offeredLevels, expectedLevels) << "at level " << playerLevel;
  }
}

// The first days of new players and new VIPs have bonuses. On the seventh day, smelting brings the most.
TEST_F(Rewards, SmeltingForgedEquipmentBringsNoProfitEvenWithABonus) {
  change(R"({"smeltingPoints": 1000000, "equipment": []})");
  wait(6 * kDay);
  // The role's seventh day has begun. If the player has been a VIP for just as long, he has both bonuses, and otherwise
  // only that of a new player.
  const int64_t sixDaysAgo = world.today() - 6, never = 0;
  for (const int64_t vipSince : {sixDaysAgo, never}) {
    role->vip = 7;
    world.roles.change(*role, {{"welfare", {{"vipSince", vipSince}}}});
    ASSERT_GE(dayBonusFactor(world, *role, peer::DayBonus::Smelting), 2);
    for (const uint16_t level : {19, 40, 65}) {
      role->level = level;
      for (int i = 0; i < 60; ++i) {
        request(ViewForge);
        const uint32_t pointsBefore = role->smeltingPoints;
        ASSERT_FALSE(isRefused(request(UseForge, forging())));
        if (role->equipment.empty()) continue;  // the forge has made a gem
        ASSERT_FALSE(isRefused(request(Smelt, uidList({role->equipment.front().uid}))));
        EXPECT_LT(role->smeltingPoints, pointsBefore)
            << "At level " << level << ", smelting must bring less than the forge has cost.";
      }
    }
  }
}

TEST_F(Rewards, SkillFromABookIsUsedAtOnceIfItIsBetter) {
  constexpr uint16_t kBook = 800, kTaughtSkill = 101;
  const peer::Hero& lead = role->heroes.front();
  ASSERT_NE(firstSkill(lead.battleSkills), kTaughtSkill);
  request(UseItem, useItems(role->addItem(kBook), 1));
  EXPECT_EQ(firstSkill(lead.battleSkills), kTaughtSkill) << "The hero has used a lower level of this skill.";
  EXPECT_EQ(firstSkill(lead.arenaSkills), kTaughtSkill) << "The same is true in the arena.";
}

TEST_F(Rewards, LeadHeroUsesABetterSkillAsSoonAsItIsFound) {
  constexpr uint16_t kFoundSkill = 101;
  constexpr int kMission = 1001;
  const peer::Hero& lead = role->heroes.front();
  role->level = 60;  // so that he wins
  const auto hasFoundSkill = [&] { return std::ranges::count(role->skills, kFoundSkill, &Skill::id) > 0; };
  for (int i = 0; i < 300 && !hasFoundSkill(); ++i) {
    fight({.kind = peer::Encounter::River, .place = 1, .mission = kMission});
  }
  EXPECT_EQ(firstSkill(lead.battleSkills), kFoundSkill) << "The hero has used a lower level of this skill.";
  EXPECT_EQ(firstSkill(lead.arenaSkills), kFoundSkill) << "The same is true in the arena.";
}

// With older servers, better skills could remain unused.
TEST_F(Rewards, LeadHeroUsesBetterSkillsAfterTheLogin) {
  constexpr uint16_t kBetterSkill = 102;
  role->level = 60;
  role->skills.emplace_back(role->newUid(), kBetterSkill);
  logOut();
  logIn();
  EXPECT_EQ(firstSkill(role->heroes.front().battleSkills), kBetterSkill)
      << "The hero has used a lower level of this skill.";
}

// The wealth god opens at level 16. At this level, players fight in the second chapter.
TEST_F(Rewards, WealthGodPaysNoMoreSilverThanIdleBattles) {
  constexpr int kChapter = 2, kHours = 3;
  constexpr int64_t kMinute = 60'000;  // milliseconds
  constexpr uint16_t kTaps = 45;       // in one run
  const uint32_t silverBefore = role->silver;
  for (int minute = 0; minute < 60 * kHours; ++minute) {
    request(TapWealthGod, Body().u16(kTaps));
    world.skip(kMinute);
  }

  int silverOfAllMissions = 0;
  const std::vector<int> missions = missionsOf(world, kChapter);
  for (const int mission : missions) {
    silverOfAllMissions += missionRow(mission).number(peer::MissionColumn::Silver);
  }
  const int battles = kHours * 3600 / battleInterval(world, kChapter);
  const int silverFromBattles = battles * silverOfAllMissions / static_cast<int>(missions.size());
  EXPECT_GT(role->silver, silverBefore) << "The wealth god must have paid something.";
  EXPECT_LE(role->silver - silverBefore, static_cast<uint32_t>(silverFromBattles));
}

TEST_F(Rewards, AutomaticAttacksOnTheWorldBossAreRareButCountAsDailyActions) {
  constexpr int kFewestAttacks = 3, kMostAttacks = 8;  // in an hour
  change(R"({"bossFighter": {"applied": true}})");     // for automatic attacks
  int64_t attacksInAnHour = 0;
  constexpr int64_t kStep = 10;  // seconds
  for (int64_t second = 0; second < kHour; second += kStep) {
    wait(kStep);
    attacksInAnHour += std::ranges::count(newMessages(), AttackWorldBoss, idOf);
  }
  EXPECT_GE(attacksInAnHour, kFewestAttacks);
  EXPECT_LE(attacksInAnHour, kMostAttacks);

  logOut();
  wait(kDay);
  logIn();
  EXPECT_GT(role->deeds[static_cast<int>(peer::DailyAction::WorldBoss)], 0)
      << "Attacks before the first login of the day count, too.";
}

TEST_F(Rewards, FirstAttacksOfADayOnTheWorldBossBringTheMost) {
  change(R"({"level": 60})");
  const auto attackForAnHour = [&] {
    const uint32_t pointsBefore = role->forgePoints;
    constexpr int64_t kSecondsBetweenAttacks = 30;
    for (int64_t second = 0; second < kHour; second += kSecondsBetweenAttacks) {
      request(AttackWorldBoss);
      wait(kSecondsBetweenAttacks);
    }
    return role->forgePoints - pointsBefore;
  };

  const uint32_t firstHour = attackForAnHour();
  EXPECT_GE(firstHour, 100u) << "Each of the first ten attacks brings at least ten points.";
  EXPECT_LE(firstHour, 800u) << "An hour must not bring too much, even with the reward for killing the boss.";
  EXPECT_LT(attackForAnHour(), 400u)
      << "Only a day's first attacks bring much, and this time no attack kills the boss.";
  wait(kDay);
  EXPECT_GT(attackForAnHour(), 200u) << "On the next day, the first attacks must bring much again.";
}

// Players pay for inspirations, so each of them must have an effect even if an attack brings only one forge point. This
// is the case after the first ten attacks of a day.
TEST_F(Rewards, EachInspirationRaisesTheRewardsOfTheWorldBoss) {
  constexpr int kAttacks = 10;
  wait(1);  // the first world boss comes
  for (const uint32_t inspirations : {0u, 1u, 2u, 3u}) {
    change(R"({"level": 30, "forgePoints": 0, "bossFighter": {"number": 1, "strikesOfDay": 10, "realmParts": 0}})");
    world.roles.change(*role, {{"bossFighter", {{"day", world.today()}, {"inspirations", inspirations}}}});
    for (int attack = 0; attack < kAttacks; ++attack) {
      change(R"({"bossFighter": {"ready": 0}})");  // ends the wait
      request(AttackWorldBoss);
    }
    EXPECT_EQ(role->forgePoints, kAttacks + inspirations)
        << "An attack brings one point, and each inspiration raises this by a tenth.";
  }
}

TEST_F(Rewards, UnusedInspirationsAreKeptForTheNextWorldBoss) {
  wait(1);  // the first world boss comes
  change(R"({"bossFighter": {"number": 0, "inspirations": 3, "newInspirations": 2}})");
  Reader state = find(request(WorldBossState), WorldBossState);
  state.raw(16);  // the boss, and the time until the next attack
  const int inspirationsLeft = state.i32();
  EXPECT_EQ(inspirationsLeft, 2) << "The player bought two of his three inspirations after his last attack.";
}

// A month card loses one of its days on each day on which the player is online. At the end of a week in which the card
// was valid, the player gets a mail with rewards.
TEST_F(Rewards, MonthCardBringsAMailForEachWeekInWhichItWasValid) {
  constexpr int64_t kWeek = 7;
  const int64_t daysUntilNextWeek = kWeek - world.today() % kWeek;
  wait(daysUntilNextWeek * kDay);
  // Returns how many of these mails the player has by now. Clients receive the list of all mails at the login and at
  // the beginning of each day, and this function reads the new messages.
  const auto countMailsForWeeks = [&] {
    const std::string title = "月卡豪礼奖励";
    int count = 0;
    for (const Packet& packet : newMessages()) {
      if (idOf(packet) != AllMails) continue;
      size_t place = packet.body.find(title);
      while (place != std::string::npos) {
        ++count;
        place = packet.body.find(title, place + 1);
      }
    }
    return count;
  };

  change(R"({"cards": {"month": {"days": 2}}})");
  wait(kDay);
  wait(kDay);  // the card expires
  wait((kWeek - 2) * kDay);
  newMessages();  // discards the lists of the days before
  wait(kDay);
  EXPECT_EQ(countMailsForWeeks(), 1) << "The card was valid at the beginning of the first week.";

  wait(kWeek * kDay);
  newMessages();
  wait(kDay);
  EXPECT_EQ(countMailsForWeeks(), 1) << "The card wasn't valid in the second week, so there is still only one mail.";

  change(R"({"cards": {"month": {"days": 2}}})");
  logOut();
  wait(kWeek * kDay);
  logIn();
  EXPECT_EQ(countMailsForWeeks(), 2) << "The card stays valid while the player is away, so there is a second mail.";
}

// The rewards are those of finished daily tasks and of cards. They come even if the player stays away for weeks.
TEST_F(Rewards, UnclaimedRewardsOfADayComeByMail) {
  const std::string cardMail = "每日福利", taskMail = "每日任务奖励";  // titles
  constexpr uint32_t kMonthCardIngots = 120, kWeekCardIngots = 100, kSupremeCardIngots = 100;
  const std::string taskReward = listed({peer::item(501)});
  const std::string ingotsOfTwoCards = listed({peer::ingots(kMonthCardIngots + kSupremeCardIngots)});
  const std::string ingotsOfAllCards = listed({peer::ingots(kMonthCardIngots + kWeekCardIngots + kSupremeCardIngots)});
  change(R"({"cards": {"month": {"days": 9}, "week": {"days": 5}, "supreme": true}})");
  // The player has finished two tasks and claims the reward for the first one. The third task needs five pieces.
  role->countAction(peer::DailyAction::Chat);
  role->countAction(peer::DailyAction::GuildCheckIn);
  role->countAction(peer::DailyAction::Smelting, 4);
  request(ClaimDailyTask, dailyTask(peer::DailyAction::Chat));
  request(ClaimCardIngots, cardIngots(Card::Week, 5));

  logOut();
  wait(40 * kDay);
  logIn();
  EXPECT_EQ(mailedThings(cardMail), ingotsOfTwoCards) << "The player has claimed the ingots of the week card himself.";
  EXPECT_EQ(mailedThings(taskMail), taskReward) << "Only the reward for the check-in was unclaimed.";

  wait(kDay);
  EXPECT_EQ(mailedThings(cardMail), ingotsOfTwoCards + ", " + ingotsOfAllCards)
      << "Only days on which the player was online count.";
  EXPECT_EQ(mailedThings(taskMail), taskReward) << "The player has finished no further task.";
  EXPECT_TRUE(isRefused(request(ClaimDailyTask, dailyTask(peer::DailyAction::GuildCheckIn))))
      << "The reward is in the mail already.";
}

constexpr const char* kRefundMail = "重置退还";  // title

// The player pays for resets of dungeons, and a new day ends unfinished runs. He gets back the part of the price that
// belongs to the stages that he hasn't won. Each dungeon of the rush river has four stages.
TEST_F(Rewards, UnusedPartsOfDungeonResetsArePaidBack) {
  change(R"({"dungeons": {"river": [[1, {"resets": 1, "progress": 0}], [2, {"resets": 1, "progress": 1}], [3, {}]],
                          "valley": [[1, {"resets": 2, "progress": 0}]]}})");
  wait(kDay);
  const auto resetPrice = [&](const char* table, size_t earlierResets) {
    constexpr int kDungeon = 1;  // the others have the same prices
    return world.tables[table][kDungeon].number(peer::DungeonColumn::ResetPrices + earlierResets);
  };
  const int riverPrice = resetPrice("ldlhBaseData", 0);
  const int forFirstRiver = riverPrice;           // no stage won
  const int forSecondRiver = riverPrice * 3 / 4;  // one of four stages won
  const int forValley = resetPrice("bhgBaseData", 1);
  const int paidBack = forFirstRiver + forSecondRiver + forValley;
  EXPECT_EQ(mailedThings(kRefundMail), listed({peer::ingots(static_cast<uint32_t>(paidBack))}));
  wait(kDay);
  EXPECT_EQ(mails(kRefundMail).size(), 1u) << "On the next day, there is nothing to pay back.";
}

TEST_F(Rewards, ResetsCountAsSpendingOnceTheyAreUsed) {
  constexpr uint16_t kFirstDungeon = 1;
  constexpr uint32_t kIngotsAtFirst = 60, kFirstPrice = 20, kSecondPrice = 40;
  change(R"({"vip": 4, "ingots": 60, "dungeons": {"river": [[1, {"progress": 1, "reached": 4}]]}})");
  const uint32_t& spent = role->state<peer::Ledger>().ingotsSpent;
  const Body reset = Body().u8(peer::Encounter::River).u16(kFirstDungeon);
  request(ResetDungeon, reset);
  EXPECT_EQ(role->ingots, kIngotsAtFirst - kFirstPrice);
  EXPECT_EQ(spent, 0u) << "The price could still be paid back.";

  request(SweepDungeon, Body().u16(kFirstDungeon));
  EXPECT_EQ(spent, kFirstPrice) << "The player has used the reset for a sweep.";

  request(ResetDungeon, reset);
  EXPECT_EQ(role->ingots, kIngotsAtFirst - kFirstPrice - kSecondPrice);
  wait(kDay);  // ends the unused run
  EXPECT_EQ(mailedThings(kRefundMail), listed({peer::ingots(kSecondPrice)}));
  EXPECT_EQ(spent, kFirstPrice) << "The player hasn't used the second reset.";
}

TEST_F(Rewards, RequestsForUnknownDungeonsLeaveNothingInTheSavedRole) {
  constexpr uint16_t kUnknownDungeon = 999;
  change(R"({"dungeons": {"river": [], "valley": []}})");
  const auto savedDungeons = [&] { return role->states.toJson()["dungeons"]; };
  const nlohmann::json before = savedDungeons();
  request(ResetDungeon, Body().u8(peer::Encounter::River).u16(kUnknownDungeon));
  request(FightInRiver, Body().u16(kUnknownDungeon).zeros(4));
  EXPECT_EQ(savedDungeons(), before) << "The server must not store progress for a dungeon that doesn't exist.";
}

// A new server has a gift for each of its first 30 days. The player has claimed all but the last two.
TEST_F(Rewards, UnclaimedGiftsOfANewServerComeByMailAfterTheLastDay) {
  const std::string title = "开服礼包";
  change(R"({"welfare": {"serverGift": 28}})");
  wait(29 * kDay);
  EXPECT_EQ(mailedThings(title), "") << "On the last day, the player can still claim the gifts.";
  wait(kDay);
  EXPECT_EQ(mailedThings(title), listed({peer::item(500, 2), peer::silver(2500), peer::item(502, 10)}))
      << "A day later, a mail must bring the last two gifts.";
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

// Clients show only four things in a mail. The last thing is equal to the first one.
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

// The opponents have better ranks than the player. Clients can request the list again to see other opponents.
TEST(Arena, ListHasNineOpponentsWhoChangeWithEachRequest) {
  constexpr Field<uint8_t> kPlayersInMessage{2};
  constexpr int kOpponents = 9;
  PlayedWorld played;
  played.role->level = 40;
  for (uint32_t rank = 10; rank < 40; ++rank) {
    played.role->state<peer::Arena>().rank = rank;
    std::set<std::string> lists;
    for (int requests = 0; requests < 10; ++requests) {
      int players = 0;
      std::string list;
      for (const Packet& packet : played.request(RequestOpponents)) {
        if (idOf(packet) != Opponents) continue;
        players += kPlayersInMessage.in(packet.body);
        list += packet.body;
      }
      EXPECT_EQ(players, 1 + kOpponents) << "At rank " << rank << ", the list must have the player and his opponents.";
      lists.insert(list);
    }
    const bool hasChanged = lists.size() > 1;
    const bool hasChoice = rank > 1 + kOpponents;  // at rank 10, only nine players are better
    EXPECT_EQ(hasChanged, hasChoice) << "at rank " << rank;
  }
}

TEST(Arena, EachRankBelongsToOnePlayer) {
  constexpr uint32_t kBot = 290;  // id of a bot, which is also his rank until somebody beats him
  PlayedWorld played;
  peer::World& world = played.world;
  peer::Session::Setup setup{peer::ServerKind::Game};
  // Lets a player challenge an opponent, and returns the player's new rank.
  const auto rankAfterDuel = [&](Role& role, uint32_t opponent) {
    role.level = 80;
    constexpr int64_t kTenMinutes = 600'000;  // long enough until the next duel is allowed
    world.skip(kTenMinutes);
    peer::Session session(world, setup);
    session.close();
    session.play(role);
    const Body body = Body().u32(opponent);
    Reader request(body.bytes());
    const Packet challenge{.main = Challenge.first, .sub = Challenge.second};
    peer::findRequestHandler(challenge, peer::ServerKind::Game)->handle(session, request);
    return role.state<peer::Arena>().rank;
  };
  Role& first = *played.role;
  Role& second = makeRole(world, "other", {.name = "AnLan", .race = 2});
  first.state<peer::Arena>().rank = 300;
  second.state<peer::Arena>().rank = 299;
  EXPECT_EQ(rankAfterDuel(first, kBot), kBot) << "The winner gets the bot's rank.";
  EXPECT_EQ(rankAfterDuel(second, kBot), 299u) << "The bot's rank belongs to the first player now.";
  first.level = 1;  // so that he loses
  EXPECT_EQ(rankAfterDuel(second, first.id), kBot);
  EXPECT_EQ(first.state<peer::Arena>().rank, 299u) << "The loser gets the winner's rank.";
}

}  // namespace
