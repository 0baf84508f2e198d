/*
 * Hands binary messages and records to the game's model and checks what the player, the shop and
 * the guild hold afterwards. The bag tests fill a BagMessage, often starting from exampleBag(),
 * and pass it to receive(), which turns it into bytes that g_player.ReadBag() parses. The other
 * tests give a record directly to InitializeActorData() or, through receiveGuild(), to
 * setUnitedInfo(). The results are read from the globals g_player, g_shop and g_united, so a
 * second message in the same test meets the objects that the first one left.
 */
#include <algorithm>
#include <bit>
#include <cstring>
#include <random>

#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/United.h"
#include "tests/model/Fixture.h"

namespace Halvorn::Data {
namespace {

// The bag message, which contains the player's items, equipment, skills and heroes.
struct BagMessage {
  std::vector<GameNet::SSCItem> items;
  std::vector<GameNet::SSCEquip> equips;
  std::vector<GameNet::SSCSkill> skills;
  std::vector<GameNet::SSCHero> heroes;

  // Writes four 16-bit counts and then the records themselves, without anything between them. For
  // exampleBag() these are the counts 1, 1, 1, 1 in 8 bytes, followed by one item, one piece of
  // equipment, one skill and one hero. The structs are copied byte by byte, so their layout in
  // memory is the format of the message.
  std::string body() const {
    std::string bytes;
    const auto add = [&bytes](const void* data, size_t size) { bytes.append(static_cast<const char*>(data), size); };
    // sizeof doesn't evaluate records[0], so an empty list is allowed and adds no bytes.
    const auto addRecords = [&add](const auto& records) { add(records.data(), records.size() * sizeof records[0]); };
    // The counts must have the same order as the calls of addRecords below, because nothing else
    // in the message tells the kinds of records apart.
    for (const size_t size : {items.size(), equips.size(), skills.size(), heroes.size()}) {
      // A count has 16 bits, so a list can have at most 65535 records.
      const auto count = static_cast<uint16_t>(size);
      add(&count, sizeof count);
    }
    addRecords(items);
    addRecords(equips);
    addRecords(skills);
    addRecords(heroes);
    return bytes;
  }
};

class WireTest : public ModelTest {
 protected:
  static constexpr uint64_t kPile = 1, kHat = 10, kSkillUid = 20, kHero = 30;  // unique ids in the message
  // Equipment slots count from 1, but the skill slots below count from 0.
  static constexpr uint8_t kHatSlot = 5;
  // The two slots differ, so that a test notices if the normal skills and the duel skills are
  // mixed up.
  static constexpr size_t kSkillSlot = 1, kDuelSkillSlot = 0;

  // Returns a message with a pile of items, and with the lead hero, who has a hat and a skill.
  static BagMessage exampleBag() {
    BagMessage bag;
    bag.items = {{.id = kItem, .uid = kPile, .pile = 5}};
    bag.equips = {{.id = pieceId(kHatSlot, 3), .uid = kHat, .enhanceLevel = 12}};
    bag.skills = {{.id = kSkill, .uid = kSkillUid, .position = kSkillSlot, .experience = 60}};
    // The position stays zero, which puts the hero into the first slot of the lineup.
    // ASecondBagMessageMovesAHeroToAnotherSlot relies on this.
    GameNet::SSCHero hero{.id = kLeadHero, .uid = kHero, .level = 3};
    // The hero refers to his hat and his skill by their unique ids, not by the ids of their kinds.
    setHat(hero, kHat);
    hero.skills[kSkillSlot] = kSkillUid;
    hero.pvpSkills[kDuelSkillSlot] = kSkillUid;
    bag.heroes = {hero};
    return bag;
  }

  // The array starts at 0, so the hat of slot 5 is in equips[4].
  static void setHat(GameNet::SSCHero& hero, uint64_t hatUid) { hero.equips[kHatSlot - 1] = hatUid; }

  // Returns a message whose objects have valid ids, but random values in all other fields. The unique ids are so low
  // that objects share them, and that heroes refer to existing and to missing equipment and skills.
  static BagMessage randomBag(std::mt19937& random) {
    // Gives 0 to 4. Four pieces of equipment can't cover five values, so at least one value refers
    // to no piece in the message, and the same holds for the skills.
    const auto randomUid = [&random] { return random() % 5; };
    // Overwrites whole records with random bytes. The two ids must be set after that, or they
    // would be random too.
    const auto randomize = [&](auto& records, size_t count, uint16_t id) {
      records.resize(count);
      for (auto& record : records) {
        auto* bytes = reinterpret_cast<uint8_t*>(&record);
        std::generate_n(bytes, sizeof record, [&random] { return static_cast<uint8_t>(random()); });
        record.id = id;
        record.uid = randomUid();
      }
    };
    BagMessage bag;
    randomize(bag.items, 3, kItem);
    // The slot is drawn once for each message, from 1 to kEquipSlots, so the four pieces are of
    // the same kind and compete for one slot.
    randomize(bag.equips, 4, pieceId(1 + random() % CHero::kEquipSlots, 1));
    randomize(bag.skills, 4, kSkill);
    randomize(bag.heroes, 3, kPartner);
    // The random bytes would almost never match the unique id of an object, so the references are
    // drawn again from the small range.
    for (GameNet::SSCHero& hero : bag.heroes) {
      for (size_t slot = 0; slot < CHero::kEquipSlots; slot++) {
        hero.equips[slot] = randomUid();
      }
      for (size_t slot = 0; slot < kHeroSkills; slot++) {
        // One draw serves both lists, so a hero refers to the same skill in normal battles and in
        // duels.
        hero.skills[slot] = hero.pvpSkills[slot] = randomUid();
      }
    }
    return bag;
  }

  static void receive(const BagMessage& bag) { receive(bag.body()); }

  // Reads the message from a buffer of exactly its size, so that the address sanitizer notices any access behind it.
  static void receive(const std::string& body) {
    // The string itself has a terminator and perhaps spare memory behind its text, which would
    // hide a read past the end. A size of zero is allowed here. The buffer is freed on return, so
    // the player can't keep pointers into it.
    const std::unique_ptr<char[]> buffer(new char[body.size()]);
    std::memcpy(buffer.get(), body.data(), body.size());
    Net::Reader in(buffer.get(), body.size());
    g_player.ReadBag(in);
  }

  // The guild is "united" and "sociaty" in names.
  using GuildRecord = GameNet::_SociatyInfo;
  static void receiveGuild(const GuildRecord& record) { g_united.setUnitedInfo(record); }
  // This is a reference, so it shows each later change of g_united.
  const UnitedInfo& guild_ = g_united;
};

TEST_F(WireTest, TheBagMessageCreatesPilesOfKnownItems) {
  constexpr uint16_t kUnknownItem = 9999;
  BagMessage bag;
  bag.items = {{.id = kItem, .uid = 1, .pile = 5}, {.id = kUnknownItem, .uid = 2, .pile = 1}};
  receive(bag);
  EXPECT_EQ(g_player.GetObjects(EType::Item).size(), 1u);
  EXPECT_EQ(g_player.GetItemById(kItem)->GetPileNum(), 5u);
}

TEST_F(WireTest, TheBagMessageCreatesHeroesWithTheirEquipmentAndSkills) {
  const BagMessage bag = exampleBag();
  const GameNet::SSCHero& sent = bag.heroes[0];
  receive(bag);
  const CHero* hero = heroInLineup(sent.position);
  ASSERT_TRUE(hero) << "the message also sets the hero's slot in the lineup";
  EXPECT_EQ(hero->GetLevel(), +sent.level);
  EXPECT_EQ(hero->GetEquip(kHatSlot), g_player.GetEquip(kHat));
  // The message has one skill, and both lists of the hero refer to it, in slot 1 and in slot 0.
  EXPECT_EQ(hero->getSkillId(kSkillSlot), kSkill);
  EXPECT_EQ(hero->getPVPSkillId(kDuelSkillSlot), kSkill);
}

TEST_F(WireTest, LevelAndTrainingDecideThePropertiesOfAReceivedHero) {
  constexpr uint16_t kLevel = 3, kAttackTraining = 8;
  BagMessage bag = exampleBag();
  bag.heroes[0].level = kLevel;
  bag.heroes[0].mature[2] = {PROPERTY_HIGH_ATTACK, kAttackTraining};  // attribute training
  receive(bag);
  const CHero* hero = g_player.GetHero(kHero);
  // Strength has no training, so it shows the value of the level alone. The attack below must be
  // exactly 8 higher than its value at level 3.
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], valueAtLevel(kLevel, PROPERTY_STRENGTH));
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_HIGH_ATTACK], valueAtLevel(kLevel, PROPERTY_HIGH_ATTACK) + kAttackTraining);
}

TEST_F(WireTest, AReceivedPieceHasTheValuesOfItsRecord) {
  BagMessage bag = exampleBag();
  // A reference, so that the changes below reach the message.
  GameNet::SSCEquip& sent = bag.equips[0];
  sent.bestEnhanceGrade = 2;
  // The last element of each list shows that the whole list is copied.
  sent.gems[5] = kIntelligenceGem;
  // The negative value shows that the sign is kept.
  sent.stats[3] = -4;
  sent.properties[1].value = 70;
  sent.divine[1] = 33;
  receive(bag);
  const CEquip* hat = g_player.GetEquip(kHat);
  EXPECT_EQ(hat->bestEnhanceGrade, 2);
  EXPECT_EQ(hat->gems.back(), kIntelligenceGem);
  EXPECT_EQ(hat->stats.back(), -4);
  EXPECT_EQ(hat->properties.back().value, 70);
  EXPECT_EQ(hat->divine.back(), 33);
}

TEST_F(WireTest, TheSortKeyOfAReceivedPieceIsUpToDate) {
  receive(exampleBag());
  CEquip* hat = g_player.GetEquip(kHat);
  // The key must be read before the reset, which replaces it.
  const int sortKey = hat->GetSortValue();
  hat->ResetSortValue();  // computes the key anew
  EXPECT_EQ(sortKey, hat->GetSortValue());
}

TEST_F(WireTest, ASecondBagMessageUpdatesPilesAndEquipment) {
  BagMessage bag = exampleBag();
  receive(bag);
  // Copied now, because the second message changes the same object.
  const int16_t bagSlot = g_player.GetEquip(kHat)->bagSlot;

  bag.items[0].pile = 9;
  bag.equips[0].enhanceLevel = 13;
  receive(bag);
  // The unique ids are the same as before, so the objects must be updated, and no second pile or
  // piece may appear.
  EXPECT_EQ(g_player.GetObjects(EType::Item).size(), 1u);
  EXPECT_EQ(g_player.GetItem(kPile)->GetPileNum(), 9u);
  EXPECT_EQ(g_player.GetObjects(EType::Equip).size(), 1u);
  EXPECT_EQ(g_player.GetEquip(kHat)->enhanceLevel, 13);
  EXPECT_EQ(g_player.GetEquip(kHat)->bagSlot, bagSlot);
}

TEST_F(WireTest, ASecondBagMessageMovesAHeroToAnotherSlot) {
  constexpr int16_t kFormerSlot = 0, kNewSlot = 2;
  BagMessage bag = exampleBag();
  receive(bag);
  const CHero* hero = heroInLineup(kFormerSlot);
  ASSERT_TRUE(hero);

  bag.heroes[0].position = kNewSlot;
  receive(bag);
  EXPECT_EQ(heroInLineup(kFormerSlot), nullptr);
  // The pointer is the one from before the second message, so the hero was moved and not created
  // again.
  EXPECT_EQ(heroInLineup(kNewSlot), hero);
  EXPECT_EQ(g_player.GetObjects(EType::Hero).size(), 1u);
}

TEST_F(WireTest, ASecondBagMessageReplacesTheHatAndRemovesTheSkillOfAHero) {
  constexpr uint64_t kNewHat = 11, kNoSkill = 0;
  BagMessage bag = exampleBag();
  receive(bag);

  // A copy, because the old hat must stay in the message with its own unique id.
  GameNet::SSCEquip newHat = bag.equips[0];
  newHat.uid = kNewHat;
  bag.equips.push_back(newHat);
  setHat(bag.heroes[0], kNewHat);
  bag.heroes[0].skills[kSkillSlot] = kNoSkill;
  receive(bag);
  const CHero* hero = g_player.GetHero(kHero);
  EXPECT_EQ(hero->GetEquip(kHatSlot), g_player.GetEquip(kNewHat));
  // The old hat still exists, since the message still contains it, and it must no longer point to
  // the hero.
  EXPECT_EQ(g_player.GetEquip(kHat)->GetOwner(), nullptr);
  EXPECT_EQ(hero->GetSkill(kSkillSlot), nullptr);
}

// The hero is the last object in the message.
TEST_F(WireTest, AnIncompleteBagMessageCreatesNoHero) {
  const std::string body = exampleBag().body();
  // The length stops one byte before the complete message, so the hero's record is cut in each
  // round. The player isn't reset between the rounds.
  for (size_t size = 0; size < body.size(); size++) {
    receive(body.substr(0, size));
    EXPECT_TRUE(g_player.GetObjects(EType::Hero).empty()) << "after " << size << " bytes";
  }
}

TEST_F(WireTest, ABagMessageWithoutTheAnnouncedObjectsIsReadSafely) {
  // Each count is 65535, but the message ends after these 8 bytes, so reading even one record
  // would go past the buffer.
  const std::string highestCounts(4 * sizeof(uint16_t), '\xFF');  // counts of items, equipment, skills and heroes
  receive(highestCounts);
  EXPECT_TRUE(g_player.GetObjects(EType::Equip).empty());
}

// The sanitizers report invalid memory accesses, so this test needs no expectations.
TEST_F(WireTest, RandomObjectsCauseNoInvalidMemoryAccesses) {
  // The fixed seed gives the same messages in each run, so a failure can be repeated. They all go
  // to the same player, so later messages also meet objects of earlier ones.
  std::mt19937 random(1);
  for (int message = 0; message < 300; message++) {
    receive(randomBag(random));
  }
}

// The server sends the player's record at each login.
TEST_F(WireTest, ThePlayersRecordSetsHisNameHisLevelAndHisRoleId) {
  g_player.InitializeActorData({.level = 20, .roleId = 4711, .name = "青崖"});
  EXPECT_EQ(g_player.roleId, 4711u);
  EXPECT_EQ(g_player.name, "青崖");
  EXPECT_EQ(g_player.level, 20);
  EXPECT_EQ(g_player.openBattlePositions, 3) << "level 20 opens the third position";
}

TEST_F(WireTest, ANameThatFillsItsFieldNeedsNoNullTerminator) {
  // Eight characters of three bytes each make 24 bytes, the size of the field.
  const std::string longestName = "青崖青崖青崖青崖";
  GameNet::_SSCPlayerData record{};
  ASSERT_EQ(longestName.size(), sizeof record.name);
  // A literal of this length can't initialize the field, because C++ demands room for its
  // terminator.
  std::memcpy(record.name, longestName.data(), sizeof record.name);
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.name, longestName);
}

TEST_F(WireTest, ThePlayersRecordSetsTheDifferenceBetweenTheClocks) {
  // The clock must be set before the record arrives. The offset is the server's time minus the
  // local time, here 1300 - 1000 = 300.
  engine::setClock(1000);
  g_player.InitializeActorData({.serverClock = 1300});
  EXPECT_EQ(g_player.clockOffset, 300);
}

TEST_F(WireTest, ThePlayersRecordSetsTheCooldownsOfDraws) {
  // The three values differ, so that a mix-up of the fields is noticed.
  constexpr int kForSilver = 60, kForIngots = 70, kTenDraws = 80;  // seconds
  g_player.InitializeActorData(
      {.silverDrawCooldown = kForSilver, .tenDrawsCooldown = kTenDraws, .ingotDrawCooldown = kForIngots});
  EXPECT_EQ(g_shop.SilverPointCoolTime, kForSilver);
  EXPECT_EQ(g_shop.GoldPointCoolTime, kForIngots) << "ingots are the gold of the game";
  EXPECT_EQ(g_shop.TenDrawsCoolTime, kTenDraws);
}

// A sweep collects the rewards of a mission that the player has won before.
TEST_F(WireTest, ThePlayersRecordSetsTheMissionOfHisSweep) {
  constexpr uint16_t kMission = 7;
  g_player.InitializeActorData({.stageSweepId = kMission});
  EXPECT_EQ(g_player.missionSweep.missionId, kMission);
}

TEST_F(WireTest, ThePlayersRecordSetsHisTasksAndHisDailyActions) {
  constexpr size_t kLastAction = 99, kLastTask = 8;
  constexpr uint8_t kCount = 5, kEighthBit = 0x80;  // the meaning of this bit is unknown
  GameNet::_SSCPlayerData record{};
  record.mainTasks[kLastTask].reached = 4;
  // The record contains 0x85, and only the lower seven bits, 5, may arrive in the player's count.
  record.dailyActionCounts[kLastAction] = kCount | kEighthBit;
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.mainTasks[kLastTask].reached, 4u);
  EXPECT_EQ(g_player.dailyActionCounts[kLastAction], kCount) << "the count has only seven bits";
}

TEST_F(WireTest, ThePlayerCanClaimTheGiftsThatHeHasNotTaken) {
  constexpr size_t kLastGift = 9;
  GameNet::_SSCPlayerData record{};
  // The two counts share one 16-bit field. The cast compiles only if GiftCount has exactly this
  // size. The other gifts are zero and add nothing to the total of 2.
  record.gifts[kLastGift] = std::bit_cast<uint16_t>(GiftCount{.taken = 1, .allowed = 3});
  g_player.InitializeActorData(record);
  const int claimableGifts = g_player.GetGiftReceiveTotalNum();
  EXPECT_EQ(claimableGifts, 3 - 1);
}

TEST_F(WireTest, AnOpenSlotHasAtMostTenStarsAndAClosedOneNone) {
  GameNet::_SSCPlayerData record{.openLineupSlots = 2};
  // Closed slots get 12 stars too, so the zeros expected below can't come from the record.
  std::ranges::fill(record.starLevels, 12);  // for all slots
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.starLevels, (std::array<uint8_t, kLineupSlots>{10, 10})) << "only the first two slots are open";

  // The excess slot has no element in starLevels, so the number of open slots must be limited to
  // the lineup.
  record.openLineupSlots = kLineupSlots + 1;  // more than the lineup has
  g_player.InitializeActorData(record);
  EXPECT_EQ(std::ranges::count(g_player.starLevels, 10), std::ssize(g_player.starLevels)) << "all slots are open";
}

TEST_F(WireTest, TextsOfTheGuildThatFillTheirFieldsNeedNoNullTerminator) {
  GuildRecord record{};
  std::ranges::fill(record.name, 'n');
  std::ranges::fill(record.notice, 'x');
  receiveGuild(record);
  // The size of the field is the expected length, so a text that is too short or runs on into the
  // next field fails.
  EXPECT_EQ(guild_.name, std::string(sizeof record.name, 'n'));
  EXPECT_EQ(guild_.notice, std::string(sizeof record.notice, 'x'));
}

TEST_F(WireTest, AnIncompleteCharacterIsLeftOutOfATextOfTheGuild) {
  GuildRecord record{.notice = "abc"};
  // The rest of the field is zero, so the text ends after the two bytes. They must be dropped
  // without losing the complete characters before them.
  std::memcpy(record.notice + 3, "今", 2);  // the first two of the character's three bytes
  receiveGuild(record);
  EXPECT_EQ(guild_.notice, "abc");
}

TEST_F(WireTest, APlayerWhoLeavesTheGuildForgetsIt) {
  receiveGuild({.id = 3, .notice = "abc"});
  g_united.clean();  // as when the player leaves the guild
  EXPECT_EQ(guild_.id, 0u);
  EXPECT_EQ(guild_.notice, "");
}

}  // namespace
}  // namespace Halvorn::Data
