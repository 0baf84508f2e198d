#include <fstream>
#include <map>
#include <set>

#include "peer/Columns.h"
#include "peer/areas/Cultivation.h"
#include "tests/world/PlayedWorld.h"

namespace {

using peer::Body;
using peer::Equipment;
using peer::Hero;
using peer::Packet;
using peer::Properties;
using peer::Reader;
using peer::Role;
using peer::Skill;

// What heroes know, practise and have been offered.
class Heroes : public testing::Test, protected PlayedWorld {
 protected:
  Heroes() {
    role->level = 50;
    role->silver = 10'000'000;
    role->ingots = 10'000;
    role->addItem(6001, 5000);
  }
  Hero& lead() { return role->heroes.front(); }
  static bool isRefused(const std::vector<Packet>& packets) {
    return packets.size() == 1 && packets.front().main == 2 && packets.front().sub == 1;
  }
  // Until it succeeds.
  void breakThrough(const Hero& hero) {
    for (const uint64_t uid = hero.uid; find(role->heroes, uid);) {
      ASSERT_FALSE(isRefused(ask(5, 8, Body().u64(uid).zeros(10).u8(0))));
    }
  }
  std::vector<peer::HeartMethod>& methods() { return role->state<peer::Cultivation>().methods; }
};

TEST_F(Heroes, KeepAllThatTheyHaveWhenTheyBreakThrough) {
  Skill& trained = *find(role->skills, lead().battleSkills[0]);
  trained = {.uid = trained.uid, .id = 101, .experience = 7};
  const auto known = lead().battleSkills;
  methods() = {{.uid = 7, .id = 1, .hero = lead().uid, .slot = 2}};
  const uint64_t partner = role->heroes[1].uid;
  for (const uint64_t hero : {lead().uid, partner}) {
    ASSERT_FALSE(isRefused(ask(5, 11, Body().u64(hero).u8(0))));
  }

  breakThrough(lead());
  EXPECT_EQ(lead().id, 4);
  EXPECT_EQ(lead().battleSkills, known);
  EXPECT_EQ(find(role->skills, known[0])->id, 101);
  EXPECT_EQ(methods().front().hero, lead().uid);
  for (const uint64_t hero : {lead().uid, partner}) {
    EXPECT_FALSE(isRefused(ask(5, 12, Body().u64(hero)))) << "each has an offer of his own";
  }
}

TEST_F(Heroes, EvolveForTheirSpirits) {
  constexpr int kHighest = 10, kSteps = 10, kMostInVain = 3;
  for (const peer::Row& row : world.tables["HeroBaseData"]) {
    Hero hero{.id = static_cast<uint16_t>(row.number(peer::HeroColumn::Id))};
    int limit = spiritLimitOf(world, hero), inVain = 0;
    while (hero.evolutions < kSteps) {
      ++hero.evolutions;
      const int before = std::exchange(limit, spiritLimitOf(world, hero));
      EXPECT_GE(limit, before) << row.text(peer::HeroColumn::Name);
      inVain = limit > before || limit == kHighest ? 0 : inVain + 1;
      EXPECT_LE(inVain, kMostInVain) << row.text(peer::HeroColumn::Name) << " after evolution " << hero.evolutions;
    }
    EXPECT_EQ(limit, kHighest) << row.text(peer::HeroColumn::Name);
  }
}

TEST_F(Heroes, LeaveWhatTheyHavePractisedAndNothingElse) {
  const size_t skills = role->skills.size();
  const uint64_t recruit = peer::addHero(world, *role, 10, 1).uid;
  methods() = {{.uid = 7, .id = 1, .hero = recruit, .slot = 2}};
  const std::vector<Packet> packets = ask(2, 12, Body().u16(1).u8(3).u64(recruit).u16(1));
  EXPECT_EQ(methods().front().hero, 0u);
  EXPECT_TRUE(std::ranges::any_of(packets, [](const Packet& packet) { return packet.main == 2 && packet.sub == 68; }));
  EXPECT_EQ(role->skills.size(), skills) << "his own goes with him";
}

// Some plain pieces suit a hero, and he gets more out of them.
TEST_F(Heroes, AreStrongerInForgedPieces) {
  constexpr int kMakesForged = 10;  // is added to the number of the plain one
  constexpr uint16_t kMostEnhanced = 20;
  const auto given = [&](const Equipment& piece) {
    role->equipment = {piece};
    role->equipment.front().wearer = lead().uid;
    setMainValues(world, role->equipment.front());
    Properties properties = totalProperties(world, *role, lead());
    properties[Properties::LowAttack] += properties[Properties::HighAttack];  // what he strikes with on average
    return properties;
  };
  for (const peer::Row& hero : world.tables["HeroBaseData"]) {
    lead().id = static_cast<uint16_t>(hero.number(peer::HeroColumn::Id));
    for (const peer::Row& forged : world.tables["EquipBaseData"]) {
      if (forged.number(peer::EquipmentColumn::Divine) == 0) continue;
      for (const uint16_t enhancement : {uint16_t{0}, kMostEnhanced}) {
        const auto id = static_cast<uint16_t>(forged.number(peer::EquipmentColumn::Id));
        const Properties better = given({.id = id, .enhancement = enhancement}),
                         plain = given({.id = static_cast<uint16_t>(id - kMakesForged), .enhancement = enhancement});
        const int main = forged.number(peer::EquipmentColumn::BaseProperties);
        const std::string what = hero.text(peer::HeroColumn::Name) + " in " + forged.text(peer::EquipmentColumn::Name) +
                                 " +" + std::to_string(enhancement);
        for (const int property : {0, 1, 2, 3, 7, 9, 11, 12, 13, 14, 16, 17}) {
          EXPECT_GE(better[property], plain[property]) << what << ", property " << property;
        }
        EXPECT_GT(better[main], plain[main]) << what;
      }
    }
  }
}

// The second stage once asked for 30, and asks for 12 now.
TEST_F(Heroes, ReachTheStageOfADivinePieceForWhichItHasEatenEnough) {
  constexpr uint16_t kSecond = 2, kThird = 3;
  const uint64_t uid = addEquipment(world, *role, 101, world.random).uid;
  const auto piece = [&]() -> Equipment& { return *peer::find(role->equipment, uid); };
  piece().divine = {kSecond, 0};
  piece().divineExperience = 20;
  wait(24 * 3600);
  EXPECT_EQ(piece().divine[0], kThird);
  EXPECT_EQ(piece().divineExperience, 8u);
}

// Older servers let breakthroughs take methods away, gave equipment without stats, and had other values for it.
TEST_F(Heroes, GetBackWhatTheyHaveLost) {
  methods() = {{.uid = 7, .id = 1, .hero = 12345, .slot = 2}};
  logIn();
  EXPECT_EQ(methods().front().hero, 0u);

  const TemporaryFolder folder;
  const auto start = [&] { return peer::World({.data = folder.path, .content = kContentFolder}); };
  constexpr uint16_t kNecklace = 801, kForged = 114;
  constexpr uint32_t kOnce = 66;  // its attack
  const auto pieceOf = [](peer::World& world) -> Equipment& {
    return world.roles.find(world.roles.all().begin()->first)->equipment.back();
  };
  constexpr std::array<int32_t, 4> kRefined = {7, 8, 9, 10};
  Equipment grown;
  {
    peer::World older = start();
    Role& role = makeRole(older, "somebody", {.name = "LinChe"});
    Equipment& piece = addEquipment(older, role, kNecklace, older.random);
    peer::raiseEnhancement(older, piece);
    grown = piece;
    piece.main = {{{.property = Properties::Energy, .value = 20}}};
    piece.stats = {};
    role.equipment.front().stats = kRefined;
    older.save();
  }
  std::filesystem::remove(folder.path / "shared" / "renewal.json");
  {
    peer::World now = start();
    Equipment& piece = pieceOf(now);
    EXPECT_GT(piece.stats[0], 0);
    EXPECT_EQ(piece.main[0].property, Properties::Critical);
    EXPECT_EQ(piece.main[0].value, grown.main[0].value);
    EXPECT_EQ(now.roles.all().begin()->second.equipment.front().stats, kRefined);
    piece = {.uid = piece.uid, .id = kForged, .main = {{{Properties::LowAttack, kOnce}}}};
    now.save();
  }
  std::ofstream(folder.path / "shared" / "renewal.json") << R"({"ofPieces": true})";
  peer::World later = start();
  EXPECT_EQ(pieceOf(later).stats[0], 0) << "as he has had it made anew";
  EXPECT_GT(pieceOf(later).main[0].value, kOnce);
}

TEST_F(Heroes, UseTheirNewSkillsInTheArena) {
  const Hero& partner = role->heroes[1];
  ASSERT_EQ(partner.position, 1);
  ASSERT_FALSE(isRefused(ask(6, 6, Body().u64(partner.uid).zeros(4))));
  const auto monsters = lineup(world, *role), players = lineup(world, *role, &Hero::arenaSkills);
  EXPECT_EQ(players[1].skills.size(), 4u);
  EXPECT_EQ(players[1].skills, monsters[1].skills);
}

// Their skills may be those of any trade.
TEST_F(Heroes, GetEachBookThatRaisesAPartnersSkill) {
  std::set<int> missing;
  for (const peer::Row& skill : world.tables["SkillBaseData"]) {
    missing.insert(skill.number(peer::SkillColumn::BookItem));
  }
  missing.erase(0);
  for (int i = 0; i < 200 && !missing.empty(); ++i) {
    role->ingots = 10'000;
    ASSERT_FALSE(isRefused(ask(12, 2, Body().u32(3))));
    std::erase_if(missing, [&](int book) { return role->countOf(static_cast<uint16_t>(book)) > 0; });
  }
  EXPECT_TRUE(missing.empty()) << *missing.begin();

  constexpr uint16_t kBook = 810;  // of another trade: what comes of five is still for the player's own
  const auto race = [&](uint16_t item) { return world.tables["ItemBaseData"][item].number(peer::ItemColumn::Race); };
  for (int i = 0; i < 20; ++i) {
    role->items.clear();
    role->addItem(kBook, 5);
    const uint64_t books = role->items.front().uid;
    ask(6, 7, Body().u64(books).u64(books).u64(books).u64(books).u64(books));
    for (const peer::Item& item : role->items) {
      EXPECT_EQ(race(item.id), role->race);
    }
  }
}

// A chest that a battle opens holds what it holds for those who open it by hand.
TEST_F(Heroes, FindChestsThatAreWorthTheirKeys) {
  constexpr uint16_t kKeys[] = {602, 604};
  std::map<int, uint32_t> held;  // by item
  uint32_t opened = 0, found = 0;
  const auto keysIn = [&](Reader finds) {
    uint32_t count = 0;
    for (int items = finds.u16(); items > 0; --items) {
      const bool isKey = std::ranges::count(kKeys, finds.u16()) > 0;
      count += isKey * finds.u32();
      finds.raw(9);
    }
    return count;
  };
  const auto keys = [&] { return role->countOf(kKeys[0]) + role->countOf(kKeys[1]); };
  for (const uint16_t key : kKeys) {
    role->addItem(key, 1000);
  }
  const uint32_t before = keys();
  role->level = 100;
  for (int i = 0; i < 200; ++i) {
    world.skip(60'000);
    for (const Packet& packet : ask(8, 1, Body().u16(1).u16(0).u16(0))) {
      if (packet.main == 2 && packet.sub == 16) found += keysIn(Reader(packet.body));
      if (packet.main != 2 || packet.sub != 11) continue;
      Reader chapter(packet.body);
      chapter.raw(22);
      for (int chests = chapter.u16(); chests > 0; --chests) {
        const int chest = chapter.u16(), kind = chapter.u16(), id = chapter.u16();
        ASSERT_EQ(kind, peer::Thing::Item);
        EXPECT_EQ(id, world.tables["ItemBaseData"][chest].number(peer::ItemColumn::Content));
        held[id] += chapter.u32();
        ++opened;
      }
    }
  }
  EXPECT_GT(opened, 0u);
  EXPECT_EQ(keys(), before + found - opened);
  for (const auto& [id, count] : held) {
    EXPECT_GE(role->countOf(static_cast<uint16_t>(id)), count);
  }

  const uint32_t left = keys();
  for (int i = 0; i < 100; ++i) {
    fight({peer::Encounter::NobleHouse, 1, missionsOf(world, 1).front()});
  }
  EXPECT_EQ(keys(), left) << "nobody would hear of them";
}

// He has beaten the boss of the next chapter already.
TEST_F(Heroes, GoOnIntoEachChapter) {
  role->level = 60;
  role->chapter = 2;
  role->highestChapter = 4;
  role->chapters[2] = {.fights = 1, .wins = 1};
  for (int i = 0; i < 5 && role->chapter == 2; ++i) {
    world.skip(60'000);
    ask(8, 1, Body().u16(2).u16(0).u16(0));
  }
  EXPECT_EQ(role->chapter, 3);
  EXPECT_EQ(chapter, 3) << "as the client knows";
}

}  // namespace
