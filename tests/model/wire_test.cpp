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

  std::string body() const {
    std::string bytes;
    const auto add = [&bytes](const void* data, size_t size) { bytes.append(static_cast<const char*>(data), size); };
    const auto addRecords = [&add](const auto& records) { add(records.data(), records.size() * sizeof records[0]); };
    for (const size_t size : {items.size(), equips.size(), skills.size(), heroes.size()}) {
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
  static constexpr uint8_t kHatSlot = 5;
  static constexpr size_t kSkillSlot = 1, kDuelSkillSlot = 0;

  // Returns a message with a pile of items, and with the lead hero, who has a hat and a skill.
  static BagMessage exampleBag() {
    BagMessage bag;
    bag.items = {{.id = kItem, .uid = kPile, .pile = 5}};
    GameNet::SSCEquip hat{};
    hat.id = pieceId(kHatSlot, 3);
    hat.uid = kHat;
    hat.enhanceLevel = 12;
    hat.gems[5] = kIntelligenceGem;
    hat.stats[3] = -4;
    hat.properties[1] = {PROPERTY_LOW_ATTACK, 70};
    hat.divine[1] = 33;
    hat.bestEnhanceGrade = 2;
    bag.equips = {hat};
    bag.skills = {{.id = kSkill, .uid = kSkillUid, .position = kSkillSlot, .experience = 60}};
    GameNet::SSCHero hero{};
    hero.id = kLeadHero;
    hero.uid = kHero;
    hero.level = 3;
    hero.equips[kHatSlot - 1] = kHat;
    hero.skills[kSkillSlot] = kSkillUid;
    hero.pvpSkills[kDuelSkillSlot] = kSkillUid;
    hero.mature[2] = {PROPERTY_HIGH_ATTACK, 8};
    bag.heroes = {hero};
    return bag;
  }

  static void receive(const BagMessage& bag) { receive(bag.body()); }

  // Reads the message from a buffer of exactly its size, so that the address sanitizer notices any access behind it.
  static void receive(const std::string& body) {
    const std::unique_ptr<char[]> buffer(new char[body.size()]);
    std::memcpy(buffer.get(), body.data(), body.size());
    Net::Reader in(buffer.get(), body.size());
    g_player.ReadBag(in);
  }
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
  const CHero* hero = g_player.GetHeroFromDisplayList(sent.position);
  ASSERT_TRUE(hero);
  EXPECT_EQ(hero->GetLevel(), +sent.level);
  EXPECT_EQ(hero->GetEquip(kHatSlot), g_player.GetEquip(kHat));
  EXPECT_EQ(hero->getSkillId(kSkillSlot), kSkill);
  EXPECT_EQ(hero->getPVPSkillId(kDuelSkillSlot), kSkill);
}

TEST_F(WireTest, LevelAndTrainingDecideThePropertiesOfAReceivedHero) {
  constexpr uint16_t kTraining = 8;
  BagMessage bag = exampleBag();
  bag.heroes[0].level = 1 + 2;
  bag.heroes[0].mature[2] = {PROPERTY_HIGH_ATTACK, kTraining};
  receive(bag);
  const CHero* hero = g_player.GetHero(kHero);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH],
                  baseValue(PROPERTY_STRENGTH) + 2 * growthPerLevel(PROPERTY_STRENGTH));
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_HIGH_ATTACK], kTraining);
}

TEST_F(WireTest, AReceivedPieceHasTheValuesOfItsRecord) {
  const BagMessage bag = exampleBag();
  const GameNet::SSCEquip& sent = bag.equips[0];
  receive(bag);
  const CEquip* hat = g_player.GetEquip(kHat);
  EXPECT_EQ(hat->gems[5], +sent.gems[5]);
  EXPECT_EQ(hat->stats[3], +sent.stats[3]);
  EXPECT_EQ(hat->properties[1].value, +sent.properties[1].value);
  EXPECT_EQ(hat->divine[1], +sent.divine[1]);
  EXPECT_EQ(hat->bestEnhanceGrade, +sent.bestEnhanceGrade);
}

TEST_F(WireTest, TheSortKeyOfAReceivedPieceIsUpToDate) {
  receive(exampleBag());
  CEquip* hat = g_player.GetEquip(kHat);
  const int sortKey = hat->GetSortValue();
  hat->ResetSortValue();  // computes the key anew
  EXPECT_EQ(sortKey, hat->GetSortValue());
}

TEST_F(WireTest, ASecondBagMessageUpdatesPilesAndEquipment) {
  BagMessage bag = exampleBag();
  receive(bag);
  const int16_t bagSlot = g_player.GetEquip(kHat)->bagSlot;

  bag.items[0].pile = 9;
  bag.equips[0].enhanceLevel = 13;
  receive(bag);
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
  const CHero* hero = g_player.GetHeroFromDisplayList(kFormerSlot);
  ASSERT_TRUE(hero);

  bag.heroes[0].position = kNewSlot;
  receive(bag);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(kFormerSlot), nullptr);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(kNewSlot), hero);
  EXPECT_EQ(g_player.GetObjects(EType::Hero).size(), 1u);
}

TEST_F(WireTest, ASecondBagMessageChangesTheHatAndTheSkillOfAHero) {
  constexpr uint64_t kNewHat = 11, kNoSkill = 0;
  BagMessage bag = exampleBag();
  receive(bag);

  bag.equips.push_back(bag.equips[0]);
  bag.equips[1].uid = kNewHat;
  bag.heroes[0].equips[kHatSlot - 1] = kNewHat;
  bag.heroes[0].skills[kSkillSlot] = kNoSkill;
  receive(bag);
  const CHero* hero = g_player.GetHero(kHero);
  EXPECT_EQ(hero->GetEquip(kHatSlot), g_player.GetEquip(kNewHat));
  EXPECT_EQ(g_player.GetEquip(kHat)->GetOwner(), nullptr);
  EXPECT_EQ(hero->GetSkill(kSkillSlot), nullptr);
}

TEST_F(WireTest, AnIncompleteBagMessageIsReadSafely) {
  const std::string body = exampleBag().body();
  for (size_t size = 0; size < body.size(); size++) {
    receive(body.substr(0, size));
    EXPECT_EQ(g_player.GetObjects(EType::Hero).size(), 0u) << "the hero is the last object in the message";
  }
}

TEST_F(WireTest, ABagMessageWithoutTheAnnouncedObjectsIsReadSafely) {
  const std::string highestCounts(4 * sizeof(uint16_t), '\xFF');  // of items, equipment, skills and heroes
  receive(highestCounts);
  EXPECT_TRUE(g_player.GetObjects(EType::Equip).empty());
}

// The objects have valid ids, but random values in all other fields. The unique ids are so low that objects share them,
// and that heroes refer to existing and to missing equipment and skills. The sanitizers report invalid memory accesses.
TEST_F(WireTest, RandomObjectsAreReadSafely) {
  std::mt19937 random(1);
  const auto randomUid = [&random] { return random() % 5; };
  const auto randomize = [&](auto& records, uint16_t id) {
    for (auto& record : records) {
      auto* bytes = reinterpret_cast<uint8_t*>(&record);
      std::generate_n(bytes, sizeof record, [&random] { return static_cast<uint8_t>(random()); });
      record.id = id;
      record.uid = randomUid();
    }
  };
  for (int round = 0; round < 300; round++) {
    BagMessage bag;
    bag.items.resize(3);
    bag.equips.resize(4);
    bag.skills.resize(4);
    bag.heroes.resize(3);
    randomize(bag.items, kItem);
    randomize(bag.equips, pieceId(1 + random() % CHero::kEquipSlots, 1));
    randomize(bag.skills, kSkill);
    randomize(bag.heroes, kPartner);
    for (GameNet::SSCHero& hero : bag.heroes) {
      for (size_t slot = 0; slot < CHero::kEquipSlots; slot++) {
        hero.equips[slot] = randomUid();
      }
      for (size_t slot = 0; slot < kHeroSkills; slot++) {
        hero.skills[slot] = hero.pvpSkills[slot] = randomUid();
      }
    }
    receive(bag);
    g_player.UpdateBattleValue();
  }
}

// The server sends the player's record at each login.
TEST_F(WireTest, ThePlayersRecordSetsHisNameAndLevel) {
  const std::string longestName = "青崖青崖青崖青崖";
  GameNet::_SSCPlayerData record{.level = 20, .roleId = 4711};
  ASSERT_EQ(longestName.size(), sizeof record.name);
  std::memcpy(record.name, longestName.data(), sizeof record.name);  // without a final zero
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.roleId, 4711u);
  EXPECT_EQ(g_player.name, longestName);
  EXPECT_EQ(g_player.openBattlePositions, 3) << "level 20 opens the third position";
}

TEST_F(WireTest, ThePlayersRecordSetsTheDifferenceBetweenTheClocks) {
  engine::setClock(1000);
  g_player.InitializeActorData({.serverClock = 1300});
  EXPECT_EQ(g_player.clockOffset, 300);
}

TEST_F(WireTest, ThePlayersRecordSetsHisCountersAndCooldowns) {
  constexpr size_t kLastAction = 99, kLastTask = 8;
  constexpr uint8_t kActionCount = 5, kIgnoredBit = 0x80;
  GameNet::_SSCPlayerData record{
      .silverDrawCooldown = 60, .stageSweepId = 7, .tenDrawsCooldown = 80, .ingotDrawCooldown = 70};
  record.dailyActionCounts[kLastAction] = kActionCount | kIgnoredBit;
  record.mainTasks[kLastTask].reached = 4;
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_shop.SilverPointCoolTime, +record.silverDrawCooldown);
  EXPECT_EQ(g_shop.GoldPointCoolTime, +record.ingotDrawCooldown);
  EXPECT_EQ(g_shop.TenDrawsCoolTime, +record.tenDrawsCooldown);
  EXPECT_EQ(g_player.missionSweep.missionId, +record.stageSweepId);
  EXPECT_EQ(g_player.dailyActionCounts[kLastAction], kActionCount);
  EXPECT_EQ(g_player.mainTasks[kLastTask].reached, +record.mainTasks[kLastTask].reached);
}

TEST_F(WireTest, ThePlayerCanClaimTheGiftsThatHeHasNotTaken) {
  constexpr uint16_t kAllowed = 3, kTaken = 1;
  GameNet::_SSCPlayerData record{};
  record.gifts[2] = kAllowed << 8 | kTaken;  // the two bytes of a gift
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.GetGiftReceiveTotalNum(), kAllowed - kTaken);
}

TEST_F(WireTest, OnlyOpenSlotsHaveStarsAndAtMostTen) {
  GameNet::_SSCPlayerData record{.openLineupSlots = 2};
  std::memset(record.starLevels, 12, sizeof record.starLevels);
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.starLevels, (std::array<uint8_t, kLineupSlots>{10, 10})) << "the other slots are closed";
}

TEST_F(WireTest, TextsOfTheGuildCanFillTheirFields) {
  GameNet::_SociatyInfo guild{};
  std::memset(guild.name, 'n', sizeof guild.name);  // without a final zero
  std::memset(guild.notice, 'x', sizeof guild.notice);
  g_united.setUnitedInfo(guild);
  EXPECT_EQ(g_united.name, std::string(sizeof guild.name, 'n'));
  EXPECT_EQ(g_united.notice, std::string(sizeof guild.notice, 'x'));
}

TEST_F(WireTest, AnIncompleteCharacterIsLeftOutOfATextOfTheGuild) {
  GameNet::_SociatyInfo guild{.notice = "abc"};
  std::memcpy(guild.notice + 3, "今", 2);  // the first two of the character's three bytes
  g_united.setUnitedInfo(guild);
  EXPECT_EQ(g_united.notice, "abc");
}

TEST_F(WireTest, APlayerWhoLeavesTheGuildForgetsIt) {
  g_united.setUnitedInfo(GameNet::_SociatyInfo{.id = 3, .notice = "abc"});
  g_united.clean();
  EXPECT_EQ(g_united.id, 0u);
  EXPECT_EQ(g_united.notice, "");
}

}  // namespace
}  // namespace Halvorn::Data
