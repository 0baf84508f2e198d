#include <fstream>
#include <map>
#include <set>

#include "peer/Columns.h"
#include "peer/areas/Cultivation.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Body;
using peer::Equipment;
using peer::Hero;
using peer::Packet;
using peer::Properties;
using peer::Reader;
using peer::Role;
using peer::Skill;

// A rich player of level 50.
class Heroes : public testing::Test, protected PlayedWorld {
 protected:
  static constexpr uint16_t kBreakthroughStone = 6001;

  Heroes() {
    role->level = 50;
    role->silver = 10'000'000;
    role->ingots = 10'000;
    role->addItem(kBreakthroughStone, 5000);
  }
  Hero& lead() { return role->heroes.front(); }
  // Repeats the hero's breakthrough until it succeeds. A success gives him another uid.
  void breakThrough(const Hero& hero) {
    const uint64_t uid = hero.uid;
    while (peer::find(role->heroes, uid)) {
      ASSERT_FALSE(isRefused(request(BreakThrough, breakthrough(uid))));
    }
  }
  static constexpr uint64_t kNobody = 0;  // hero of a heart method that nobody practises
  std::vector<peer::HeartMethod>& heartMethods() { return role->state<peer::Cultivation>().methods; }

  static constexpr uint16_t kCopperKey = 602, kSilverKey = 604;  // open the chests from battles
  uint32_t ownedKeys() const { return role->countOf(kCopperKey) + role->countOf(kSilverKey); }
  void addManyKeys() {
    role->addItem(kCopperKey, 1000);
    role->addItem(kSilverKey, 1000);
  }
  // In this mission, monsters leave behind chests. In the rest of its chapter, they leave behind neither keys nor
  // things that such a chest contains.
  static constexpr int kChapterWithChests = 4, kMissionWithChests = 402;
  static constexpr uint16_t kChest = 603;
};

// A breakthrough gives the lead hero another id and another uid.
TEST_F(Heroes, BreakthroughKeepsSkillsHeartMethodsAndTrainingOffers) {
  constexpr uint16_t kTrainedSkillId = 101, kNextLeadHeroId = 4;
  Skill& trainedSkill = *peer::find(role->skills, lead().battleSkills[0]);
  trainedSkill = {.uid = trainedSkill.uid, .id = kTrainedSkillId, .experience = 7};
  const auto skillsBefore = lead().battleSkills;
  heartMethods() = {{.uid = 7, .id = 1, .hero = lead().uid, .slot = 2}};
  const uint64_t partner = role->heroes[1].uid;
  for (const uint64_t hero : {lead().uid, partner}) {
    ASSERT_FALSE(isRefused(request(TrainSpecially, specialTraining(hero))));
  }

  breakThrough(lead());
  EXPECT_EQ(lead().id, kNextLeadHeroId);
  EXPECT_EQ(lead().battleSkills, skillsBefore) << "The skills must stay in their slots.";
  EXPECT_EQ(peer::find(role->skills, skillsBefore[0])->id, kTrainedSkillId) << "The skill must keep its level.";
  EXPECT_EQ(heartMethods().front().hero, lead().uid) << "The heart method must stay with its hero.";
  for (const uint64_t hero : {lead().uid, partner}) {
    EXPECT_FALSE(isRefused(request(AcceptSpecialTraining, Body().u64(hero))))
        << "Each hero must still have his own offer.";
  }
}

TEST_F(Heroes, EvolutionsRaiseTheLimitOfThePrimordialSpirit) {
  constexpr int kHighestLimit = 10, kEvolutions = 10;
  constexpr int kMostWithoutEffect = 3;  // successive evolutions that don't raise the limit
  for (const peer::Row& row : world.tables["HeroBaseData"]) {
    Hero hero{.id = static_cast<uint16_t>(row.number(peer::HeroColumn::Id))};
    const std::string name = row.text(peer::HeroColumn::Name);
    int limit = spiritLimitOf(world, hero);
    int evolutionsWithoutEffect = 0;
    while (hero.evolutions < kEvolutions) {
      ++hero.evolutions;
      const int limitBefore = limit;
      limit = spiritLimitOf(world, hero);
      EXPECT_GE(limit, limitBefore) << "Evolution " << hero.evolutions << " of " << name
                                    << " must not reduce the limit.";
      const bool hasEffect = limit > limitBefore || limit == kHighestLimit;
      evolutionsWithoutEffect = hasEffect ? 0 : evolutionsWithoutEffect + 1;
      EXPECT_LE(evolutionsWithoutEffect, kMostWithoutEffect)
          << "Too many evolutions of " << name << " up to number " << hero.evolutions << " have no effect.";
    }
    EXPECT_EQ(limit, kHighestLimit) << name << " after all evolutions";
  }
}

TEST_F(Heroes, SoldHeroesLeaveTheirHeartMethodsButNotTheirSkills) {
  constexpr uint16_t kPartnerId = 10, kLevel = 1;
  const size_t skillsBefore = role->skills.size();
  const uint64_t recruit = peer::addHero(world, *role, kPartnerId, kLevel).uid;
  heartMethods() = {{.uid = 7, .id = 1, .hero = recruit, .slot = 2}};

  const std::vector<Packet> replies = request(SellThings, sale({{recruit}}));
  EXPECT_EQ(heartMethods().front().hero, kNobody) << "The player must keep the method for another hero.";
  EXPECT_GT(std::ranges::count(replies, HeartMethods, idOf), 0) << "Clients must receive the change.";
  EXPECT_EQ(role->skills.size(), skillsBefore) << "The recruit's innate skill must be gone.";
}

// Each divine piece has an ordinary counterpart. A divine piece must be better for every hero, even if he has an
// affinity for the ordinary one, which gives him a bonus.
TEST_F(Heroes, DivinePiecesAreBetterThanTheOrdinaryOnes) {
  constexpr int kIdDifference = 10;  // id of a divine piece minus the id of its ordinary counterpart
  constexpr uint16_t kHighestEnhancement = 20;
  // Gives the lead hero this piece as his only equipment, and returns his properties.
  const auto propertiesWith = [&](const Equipment& piece) {
    role->equipment = {piece};
    role->equipment.front().wearer = lead().uid;
    setMainValues(world, role->equipment.front());
    Properties properties = totalProperties(world, *role, lead());
    // Only the average attack counts. So the sum of both limits takes the place of the lower one.
    properties[Properties::LowAttack] += properties[Properties::HighAttack];
    return properties;
  };
  for (const peer::Row& hero : world.tables["HeroBaseData"]) {
    lead().id = static_cast<uint16_t>(hero.number(peer::HeroColumn::Id));
    for (const peer::Row& divine : world.tables["EquipBaseData"]) {
      if (divine.number(peer::EquipmentColumn::Divine) == 0) continue;
      for (const uint16_t enhancement : {uint16_t{0}, kHighestEnhancement}) {
        const auto id = static_cast<uint16_t>(divine.number(peer::EquipmentColumn::Id));
        const auto ordinaryId = static_cast<uint16_t>(id - kIdDifference);
        const Properties withDivine = propertiesWith({.id = id, .enhancement = enhancement});
        const Properties withOrdinary = propertiesWith({.id = ordinaryId, .enhancement = enhancement});
        const int mainProperty = divine.number(peer::EquipmentColumn::BaseProperties);
        const std::string pieceAndHero = hero.text(peer::HeroColumn::Name) + " in " +
                                         divine.text(peer::EquipmentColumn::Name) + " +" + std::to_string(enhancement);
        for (const int property :
             {Properties::Strength, Properties::Agility, Properties::Intelligence, Properties::Stamina,
              Properties::Life, Properties::LowAttack, Properties::Defence, Properties::Block, Properties::Resistance,
              Properties::Critical, Properties::Dodging, Properties::Toughness}) {
          EXPECT_GE(withDivine[property], withOrdinary[property]) << pieceAndHero << ", property " << property;
        }
        EXPECT_GT(withDivine[mainProperty], withOrdinary[mainProperty]) << pieceAndHero;
      }
    }
  }
}

// Older servers required 30 points of experience for the third stage of a divine attribute, and now 12 are enough. So
// stored pieces can have more experience than their next stage needs.
TEST_F(Heroes, DivineAttributesWithEnoughExperienceRiseOnTheNextDay) {
  constexpr uint16_t kSword = 101, kSecondStage = 2, kThirdStage = 3;
  constexpr uint32_t kExperience = 20, kNeeded = 12;
  const uint64_t uid = addEquipment(world, *role, kSword, world.random).uid;
  const auto piece = [&]() -> Equipment& { return *peer::find(role->equipment, uid); };
  piece().divine = {kSecondStage, 0};
  piece().divineExperience = kExperience;

  wait(kDay);
  EXPECT_EQ(piece().divine[0], kThirdStage);
  EXPECT_EQ(piece().divineExperience, kExperience - kNeeded) << "The rest of the experience must be kept.";
}

// With older servers, heart methods could belong to heroes who no longer exist.
TEST_F(Heroes, LoginTakesHeartMethodsFromMissingHeroes) {
  constexpr uint64_t kMissingHero = 12345;
  heartMethods() = {{.uid = 7, .id = 1, .hero = kMissingHero, .slot = 2}};
  logIn();
  EXPECT_EQ(heartMethods().front().hero, kNobody) << "Another hero must be able to practise the method.";
}

// With older servers, equipment from mails and gifts had no stats, and the main properties of all pieces had other
// values. The server corrects each of these faults once, and stores in renewal.json which ones it has corrected.
// Without this file, it corrects all of them.
TEST_F(Heroes, EquipmentOfOlderServersIsCorrectedOnce) {
  const TemporaryFolder folder;
  const std::filesystem::path corrections = folder.path / "shared" / "renewal.json";
  const auto start = [&] { return peer::World({.data = folder.path, .content = kContentFolder}); };
  constexpr uint16_t kNecklace = 801, kDivineSword = 114;
  constexpr uint32_t kFormerAttack = 66;  // the divine sword's former attack
  uint32_t roleId = 0;
  const auto lastPiece = [&](peer::World& world) -> Equipment& { return world.roles.find(roleId)->equipment.back(); };
  constexpr std::array<int32_t, 4> kReforgedStats = {7, 8, 9, 10};
  Equipment correctPiece;
  {
    // Saves a necklace with both faults, and another piece that has stats.
    peer::World older = start();
    Role& role = makeRole(older, "somebody", {.name = "LinChe"});
    roleId = role.id;
    Equipment& piece = addEquipment(older, role, kNecklace, older.random);
    peer::raiseEnhancement(older, piece);
    correctPiece = piece;
    piece.main = {{{.property = Properties::Energy, .value = 20}}};
    piece.stats = {};
    role.equipment.front().stats = kReforgedStats;
    older.save();
  }
  std::filesystem::remove(corrections);
  {
    // The next server corrects both faults. Then the test replaces the necklace by another faulty piece.
    peer::World now = start();
    Equipment& piece = lastPiece(now);
    EXPECT_GT(piece.stats[0], 0) << "The missing stats must be added.";
    EXPECT_EQ(piece.main[0].property, Properties::Critical) << "This is the main property of necklaces.";
    EXPECT_EQ(piece.main[0].value, correctPiece.main[0].value);
    EXPECT_EQ(now.roles.find(roleId)->equipment.front().stats, kReforgedStats) << "Existing stats must not change.";
    piece = {.uid = piece.uid, .id = kDivineSword, .main = {{{Properties::LowAttack, kFormerAttack}}}};
    now.save();
  }
  std::ofstream(corrections) << R"({"ofPieces": true})";
  peer::World later = start();
  EXPECT_EQ(lastPiece(later).stats[0], 0) << "The file says that missing stats were added already.";
  EXPECT_GT(lastPiece(later).main[0].value, kFormerAttack)
      << "The file doesn't say that the main properties of forged pieces were corrected.";
}

TEST_F(Heroes, PartnersUseRefreshedSkillsInTheArenaToo) {
  constexpr size_t kSlot = 1, kSkillsOfPartners = 4;
  const Hero& partner = role->heroes[1];
  ASSERT_EQ(partner.position, int{kSlot});
  ASSERT_FALSE(isRefused(request(RefreshPartnerSkills, skillRefresh(partner.uid))));

  const peer::Fighter inBattles = lineup(world, *role)[kSlot];
  const peer::Fighter inArena = lineup(world, *role, &Hero::arenaSkills)[kSlot];
  EXPECT_EQ(inArena.skills.size(), kSkillsOfPartners);
  EXPECT_EQ(inArena.skills, inBattles.skills) << "Partners have no separate skills for the arena.";
}

// Partners can have the skills of any character class. A skill rises with its own book.
TEST_F(Heroes, DrawsBringBooksForAllSkillsOfPartners) {
  std::set<int> missingBooks;
  for (const peer::Row& skill : world.tables["SkillBaseData"]) {
    missingBooks.insert(skill.number(peer::SkillColumn::BookItem));
  }
  missingBooks.erase(0);  // some skills have no book
  for (int i = 0; i < 200 && !missingBooks.empty(); ++i) {
    role->ingots = 10'000;
    ASSERT_FALSE(isRefused(requestDraw(DrawKind::TenForIngots)));
    std::erase_if(missingBooks, [&](int book) { return role->countOf(static_cast<uint16_t>(book)) > 0; });
  }
  EXPECT_TRUE(missingBooks.empty()) << "No draw has brought book " << *missingBooks.begin();
}

// The player fuses five books for another character class into a new one.
TEST_F(Heroes, FusionsMakeBooksForThePlayersOwnClass) {
  constexpr uint16_t kBookForOtherClass = 810;
  const auto classOf = [&](uint16_t item) { return world.tables["ItemBaseData"][item].number(peer::ItemColumn::Race); };
  for (int i = 0; i < 20; ++i) {
    role->items.clear();
    role->addItem(kBookForOtherClass, 5);
    request(FuseBooks, fiveBooks(role->items.front().uid));
    ASSERT_EQ(role->items.size(), 1u) << "Five books must always become a new one.";
    EXPECT_EQ(classOf(role->items.front().id), role->race) << "The player must be able to use the new book.";
  }
}

// If the player has keys, the server opens the chests that he finds in idle battles.
TEST_F(Heroes, ChestsFromBattlesCostAKeyAndHaveTheirUsualContent) {
  constexpr int64_t kMinute = 60'000;  // milliseconds
  std::map<int, uint32_t> contents;    // numbers of items from all chests, by item id
  uint32_t openedChests = 0;
  addManyKeys();
  const uint32_t keysBefore = ownedKeys();
  role->level = 100;  // so that the player wins
  role->highestChapter = kChapterWithChests;

  for (int i = 0; i < 200; ++i) {
    world.skip(kMinute);
    for (const Packet& packet : fightInChapter(kChapterWithChests)) {
      if (idOf(packet) != Chapter) continue;
      constexpr size_t kStatisticsSize = 22;  // the opened chests follow after the chapter's statistics
      Reader reader(packet.body);
      reader.raw(kStatisticsSize);
      for (int chests = reader.u16(); chests > 0; --chests) {
        const int chestId = reader.u16();
        const int contentKind = reader.u16();
        const int contentId = reader.u16();
        ASSERT_EQ(contentKind, peer::Thing::Item) << "The player has enough keys, so no chest may stay closed.";
        ASSERT_EQ(contentId, world.tables["ItemBaseData"][chestId].number(peer::ItemColumn::Content))
            << "Chest " << chestId << " must contain the same item as if the player opened it himself.";
        contents[contentId] += reader.u32();
        ++openedChests;
      }
    }
  }
  EXPECT_GT(openedChests, 0u) << "The player must find chests in this chapter.";
  EXPECT_EQ(ownedKeys(), keysBefore - openedChests) << "Each opened chest must cost a key.";
  for (const auto& [id, count] : contents) {
    EXPECT_EQ(role->countOf(static_cast<uint16_t>(id)), count) << "The contents of the chests must be in the bag.";
  }
}

// Clients can only show the opened chests of idle battles.
TEST_F(Heroes, ChestsFromOtherBattlesStayClosed) {
  addManyKeys();
  const uint32_t keysBefore = ownedKeys();
  role->level = 100;  // so that the player wins
  for (int i = 0; i < 100; ++i) {
    fight({.kind = peer::Encounter::NobleHouse, .place = 1, .mission = kMissionWithChests});
  }
  EXPECT_GT(role->countOf(kChest), 0u) << "The player must find chests, and they must be in his bag.";
  EXPECT_EQ(ownedKeys(), keysBefore) << "The player must keep the keys for his chests.";
}

// The idle battles are in chapter 2, although victories over bosses have opened chapter 4 already.
TEST_F(Heroes, IdleBattlesMoveOnByOneChapterAtATime) {
  role->level = 60;
  role->chapter = 2;
  role->highestChapter = 4;
  role->chapters[2] = {.fights = 1, .wins = 1};
  constexpr int64_t kMinute = 60'000;  // milliseconds
  constexpr int kMostBattles = 5;
  for (int i = 0; i < kMostBattles && role->chapter == 2; ++i) {
    world.skip(kMinute);
    fightInChapter(2);
  }
  EXPECT_EQ(role->chapter, 3) << "The battles must not skip chapter 3, although chapter 4 is open.";
  EXPECT_EQ(chapter, 3) << "Clients must receive the change.";
}

}  // namespace
