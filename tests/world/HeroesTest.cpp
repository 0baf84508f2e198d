#include <gmock/gmock.h>

#include <fstream>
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

  // Returns the lead hero's first skill.
  Skill& firstSkill() { return *peer::find(role->skills, lead().battleSkills.front()); }

  // Gives the player a single heart method, which this hero practises.
  void setPractisingHero(uint64_t hero) {
    role->state<peer::Cultivation>().methods = {{.uid = 7, .id = 1, .hero = hero, .slot = 2}};
  }
  // Returns the hero who practises this method.
  uint64_t practisingHero() const { return role->state<peer::Cultivation>().methods.front().hero; }
  static constexpr uint64_t kNobody = 0;

  static uint16_t idOfRow(const peer::Row& row) { return static_cast<uint16_t>(row.number(0)); }

  // Returns the highest level of a hero's primordial spirit before his first evolution, after it, and so on. He has ten
  // evolutions.
  std::vector<int> spiritLimits(const peer::Row& hero) const {
    std::vector<int> limits;
    for (uint16_t evolutions = 0; evolutions <= 10; ++evolutions) {
      limits.push_back(spiritLimitOf(world, {.id = idOfRow(hero), .evolutions = evolutions}));
    }
    return limits;
  }

  // Adds a partner with an innate skill, and returns his uid.
  uint64_t recruitPartner() {
    constexpr uint16_t kPartnerId = 10, kLevel = 1;
    return peer::addHero(world, *role, kPartnerId, kLevel).uid;
  }

  // Returns the lead hero's properties if this piece is his only equipment. Only the average attack counts, so the
  // lower limit of the attack is replaced by the sum of both limits.
  Properties propertiesWith(uint16_t pieceId, uint16_t enhancement) {
    role->equipment = {{.id = pieceId, .wearer = lead().uid, .enhancement = enhancement}};
    setMainValues(world, role->equipment.front());
    Properties properties = totalProperties(world, *role, lead());
    properties[Properties::LowAttack] += properties[Properties::HighAttack];
    return properties;
  }
  static bool isDivine(const peer::Row& piece) { return piece.number(peer::EquipmentColumn::Divine) != 0; }
  // Compares a hero's properties with a divine piece and with its ordinary counterpart. Returns the disadvantages of
  // the divine piece, such as "lower life".
  std::vector<std::string> disadvantagesOfDivinePiece(const peer::Row& hero, const peer::Row& piece,
                                                      uint16_t enhancement) {
    constexpr uint16_t kIdDifference = 10;  // between a divine piece and its counterpart
    lead().id = idOfRow(hero);              // turns the lead hero into this one
    const Properties divine = propertiesWith(idOfRow(piece), enhancement);
    const Properties ordinary = propertiesWith(static_cast<uint16_t>(idOfRow(piece) - kIdDifference), enhancement);
    std::vector<std::string> disadvantages;
    using Name = std::pair<Properties::Index, const char*>;
    for (const auto& [property, name] :
         {Name{Properties::Strength, "strength"}, Name{Properties::Agility, "agility"},
          Name{Properties::Intelligence, "intelligence"}, Name{Properties::Stamina, "stamina"},
          Name{Properties::Life, "life"}, Name{Properties::LowAttack, "attack"}, Name{Properties::Defence, "defence"},
          Name{Properties::Block, "block"}, Name{Properties::Resistance, "resistance"},
          Name{Properties::Critical, "critical"}, Name{Properties::Dodging, "dodging"},
          Name{Properties::Toughness, "toughness"}}) {
      if (divine[property] < ordinary[property]) disadvantages.push_back(std::string("lower ") + name);
    }
    const int mainProperty = piece.number(peer::EquipmentColumn::BaseProperties);  // index of the first of two
    if (divine[mainProperty] <= ordinary[mainProperty]) disadvantages.emplace_back("no higher main property");
    return disadvantages;
  }

  // Return the ids of the skills that a partner in the lineup uses.
  std::vector<int> skillsInBattles(const Hero& partner) const { return skillsIn(lineup(world, *role), partner); }
  std::vector<int> skillsInArena(const Hero& partner) const {
    return skillsIn(lineup(world, *role, &Hero::arenaSkills), partner);
  }
  static std::vector<int> skillsIn(const std::vector<peer::Fighter>& fighters, const Hero& hero) {
    return fighters.at(static_cast<size_t>(hero.position)).skills;
  }

  const peer::Row& itemRow(int item) const { return world.tables["ItemBaseData"][item]; }
  // Returns the id of the item that a chest contains if the player opens it himself.
  int usualItemIn(int chest) const { return itemRow(chest).number(peer::ItemColumn::Content); }
  // Returns the character class that can use a skill book.
  int classOfBook(int book) const { return itemRow(book).number(peer::ItemColumn::Race); }
  int classOfPlayer() const { return role->race; }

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

  // A chest from an idle battle.
  struct FoundChest {
    int id, contentKind;
    uint16_t itemId;
    uint32_t itemCount;
    bool isOpen() const { return contentKind == peer::Thing::Item; }
  };
  // Lets the player win many idle battles, and returns the chests that he has found.
  std::vector<FoundChest> findChestsInIdleBattles() {
    constexpr size_t kStatisticsSize = 22;  // the chests follow after the chapter's statistics
    role->level = 100;
    role->highestChapter = kChapterWithChests;
    std::vector<FoundChest> chests;
    for (int battle = 0; battle < 200; ++battle) {
      waitForNextBattle();
      for (const Packet& packet : fightInChapter(kChapterWithChests)) {
        if (idOf(packet) != Chapter) continue;
        Reader reader(packet.body);
        reader.raw(kStatisticsSize);
        for (int chestsLeft = reader.u16(); chestsLeft > 0; --chestsLeft) {
          const int id = reader.u16();
          const int contentKind = reader.u16();
          const uint16_t itemId = reader.u16();
          chests.push_back({id, contentKind, itemId, reader.u32()});
        }
      }
    }
    return chests;
  }
  // Returns how many items with this id the chests contain together.
  static uint32_t countInChests(uint16_t itemId, const std::vector<FoundChest>& chests) {
    uint32_t count = 0;
    for (const FoundChest& chest : chests) {
      if (chest.itemId == itemId) count += chest.itemCount;
    }
    return count;
  }
  void waitForNextBattle() {
    constexpr int64_t kMinute = 60'000;  // milliseconds
    world.skip(kMinute);
  }
};

TEST_F(Heroes, BreakthroughTurnsTheLeadHeroIntoTheNextOne) {
  constexpr uint16_t kNextLeadHero = 4;
  breakThrough(lead());
  EXPECT_EQ(lead().id, kNextLeadHero);
}

// If a skill reaches a higher level, it gets another id, but keeps its uid.
TEST_F(Heroes, BreakthroughKeepsTheSkillsAndTheirLevels) {
  constexpr uint16_t kHigherLevelOfFirstSkill = 101;
  firstSkill().id = kHigherLevelOfFirstSkill;
  const peer::SkillSlots uidsOfSkills = lead().battleSkills;
  breakThrough(lead());
  ASSERT_EQ(lead().battleSkills, uidsOfSkills) << "All skills must stay in their slots.";
  EXPECT_EQ(firstSkill().id, kHigherLevelOfFirstSkill) << "The first skill must keep its level.";
}

// After a breakthrough, the lead hero has another uid.
TEST_F(Heroes, LeadHeroStillPractisesHisHeartMethodAfterABreakthrough) {
  setPractisingHero(lead().uid);
  breakThrough(lead());
  EXPECT_EQ(practisingHero(), lead().uid);
}

// A special training offers a hero new values, which the player can accept later. The offer belongs to the hero's uid,
// but a breakthrough gives the lead hero another uid.
TEST_F(Heroes, OffersOfSpecialTrainingAreStillValidAfterABreakthrough) {
  const auto acceptOffer = [&](uint64_t hero) { return tryRequest(AcceptSpecialTraining, Body().u64(hero)); };
  const uint64_t partner = role->heroes[1].uid;
  for (const uint64_t hero : {lead().uid, partner}) {
    ASSERT_FALSE(isRefused(request(TrainSpecially, specialTraining(hero))));
  }
  breakThrough(lead());
  EXPECT_EQ(acceptOffer(lead().uid), kAccepted) << "The offer must now belong to the lead hero's new uid.";
  EXPECT_EQ(acceptOffer(partner), kAccepted) << "The partner's offer must not change.";
}

TEST_F(Heroes, TenEvolutionsRaiseTheLimitOfThePrimordialSpiritToTen) {
  for (const peer::Row& hero : world.tables["HeroBaseData"]) {
    const std::vector<int> limits = spiritLimits(hero);
    SCOPED_TRACE(hero.text(peer::HeroColumn::Name) + " has the limits " + testing::PrintToString(limits));
    const int limitAfterTenEvolutions = limits[10];
    EXPECT_EQ(limitAfterTenEvolutions, 10);
    EXPECT_TRUE(std::ranges::is_sorted(limits)) << "No evolution may reduce the limit.";
  }
}

// A hero has ten evolutions. Some of them raise the limit, until it is 10.
TEST_F(Heroes, FourEvolutionsInARowRaiseTheLimitOfThePrimordialSpiritUnlessItIsTen) {
  for (const peer::Row& hero : world.tables["HeroBaseData"]) {
    const std::vector<int> limits = spiritLimits(hero);
    for (size_t evolutions = 0; evolutions + 4 <= 10; ++evolutions) {
      const int limit = limits[evolutions];
      const int limitAfterFourMore = limits[evolutions + 4];
      EXPECT_TRUE(limitAfterFourMore > limit || limitAfterFourMore == 10)
          << hero.text(peer::HeroColumn::Name) << " has the limit " << limit << " after " << evolutions
          << " evolutions, and " << limitAfterFourMore << " after four more.";
    }
  }
}

TEST_F(Heroes, NobodyPractisesTheHeartMethodOfASoldHero) {
  const uint64_t partner = recruitPartner();
  setPractisingHero(partner);
  const std::vector<Packet> replies = request(SellThings, sale({{partner}}));
  EXPECT_EQ(practisingHero(), kNobody) << "Otherwise, no other hero could practise the method.";
  EXPECT_GT(std::ranges::count(replies, HeartMethods, idOf), 0) << "Clients must receive the change.";
}

TEST_F(Heroes, InnateSkillOfASoldHeroDisappears) {
  const size_t skillsBefore = role->skills.size();
  const uint64_t partner = recruitPartner();
  ASSERT_EQ(role->skills.size(), skillsBefore + 1) << "The partner must have brought his innate skill.";
  request(SellThings, sale({{partner}}));
  EXPECT_EQ(role->skills.size(), skillsBefore);
}

// Each divine piece has an ordinary counterpart. Some heroes have an affinity for the ordinary piece, which gives them
// a bonus. But the divine piece must be better even for them.
TEST_F(Heroes, DivinePiecesAreBetterThanTheirOrdinaryCounterparts) {
  constexpr uint16_t kNoEnhancement = 0, kHighestEnhancement = 20;
  for (const peer::Row& hero : world.tables["HeroBaseData"]) {
    for (const peer::Row& piece : world.tables["EquipBaseData"]) {
      if (!isDivine(piece)) continue;
      for (const uint16_t enhancement : {kNoEnhancement, kHighestEnhancement}) {
        EXPECT_THAT(disadvantagesOfDivinePiece(hero, piece, enhancement), testing::IsEmpty())
            << hero.text(peer::HeroColumn::Name) << " in " << piece.text(peer::EquipmentColumn::Name) << " +"
            << enhancement;
      }
    }
  }
}

// The experience of a divine piece raises its attribute to the next stage. Older servers required 30 points for stage
// 3, and now 12 are enough. So stored pieces can have more experience than they need.
TEST_F(Heroes, DivineAttributesWithEnoughExperienceRiseOnTheNextDay) {
  constexpr uint16_t kSword = 101;
  Equipment& sword = addEquipment(world, *role, kSword, world.random);
  sword.divine = {2};  // stage of its only attribute
  sword.divineExperience = 20;
  wait(kDay);
  EXPECT_EQ(sword.divine.front(), 3) << "The attribute must have reached stage 3.";
  EXPECT_EQ(sword.divineExperience, 20u - 12u) << "The rest of the experience must be kept.";
}

// With older servers, heart methods could belong to heroes who no longer exist.
TEST_F(Heroes, LoginTakesHeartMethodsFromMissingHeroes) {
  constexpr uint64_t kMissingHero = 12345;
  setPractisingHero(kMissingHero);
  logIn();
  EXPECT_EQ(practisingHero(), kNobody) << "Another hero must be able to practise the method.";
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

// A refresh fills all four slots of a partner with new random skills. The lead hero can have other skills in the arena
// than in battles, but partners can't.
TEST_F(Heroes, PartnersUseRefreshedSkillsInTheArenaToo) {
  const Hero& partner = role->heroes[1];
  ASSERT_FALSE(isRefused(request(RefreshPartnerSkills, skillRefresh(partner.uid))));
  EXPECT_EQ(skillsInArena(partner).size(), 4u) << "The partner must use the four new skills. Before, he had only one.";
  EXPECT_EQ(skillsInArena(partner), skillsInBattles(partner));
}

// Partners can have the skills of any character class. Each skill needs a book of its own to reach a higher level.
// Draws bring not only heroes, but also such books.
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
  for (int i = 0; i < 20; ++i) {
    role->items.clear();
    role->addItem(kBookForOtherClass, 5);
    request(FuseBooks, fiveBooks(role->items.front().uid));
    ASSERT_EQ(role->items.size(), 1u) << "Five books must always become a new one.";
    EXPECT_EQ(classOfBook(role->items.front().id), classOfPlayer()) << "The player must be able to use the new book.";
  }
}

// If the player has keys, the server opens the chests that he finds in idle battles.
TEST_F(Heroes, ChestsFromIdleBattlesAreOpenedWithThePlayersKeys) {
  addManyKeys();
  const uint32_t keysBefore = ownedKeys();
  const std::vector<FoundChest> chests = findChestsInIdleBattles();
  ASSERT_FALSE(chests.empty()) << "The player must find chests in this chapter.";
  EXPECT_TRUE(std::ranges::all_of(chests, &FoundChest::isOpen)) << "The player has enough keys.";
  EXPECT_EQ(ownedKeys(), keysBefore - chests.size()) << "Each chest must cost a key.";
  for (const FoundChest& chest : chests) {
    EXPECT_EQ(chest.itemId, usualItemIn(chest.id)) << "Chest " << chest.id << " must contain its usual item.";
    EXPECT_EQ(role->countOf(chest.itemId), countInChests(chest.itemId, chests))
        << "The bag must have all of these items from the chests.";
  }
}

// The server opens only the chests from idle battles, because clients can't show the contents of others.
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
  role->level = 60;  // strong enough for chapter 4
  role->chapter = 2;
  role->highestChapter = 4;
  constexpr int kAttempts = 5;  // to win a battle
  for (int i = 0; i < kAttempts && role->chapter == 2; ++i) {
    waitForNextBattle();
    fightInChapter(2);
  }
  EXPECT_EQ(role->chapter, 3) << "After the first victory, the battles must not skip chapter 3.";
  EXPECT_EQ(shownIdleChapter(), 3) << "The client must receive the change.";
}

}  // namespace
