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
  // Unique ids in the message.
  static constexpr uint64_t kPile = 1, kHat = 10, kOtherHat = 11, kSkillUid = 20, kHero = 30;
  static constexpr uint8_t kHatSlot = 5;

  // Returns a message with two piles of items, and with the lead hero, who has a hat and a skill. The configuration
  // lacks the items of the second pile.
  static BagMessage exampleBag() {
    BagMessage bag;
    bag.items = {{.id = kItem, .unread = 0, .uid = kPile, .pile = 5}, {.id = 9999, .unread = 0, .uid = 2, .pile = 1}};
    GameNet::SSCEquip hat{};
    hat.id = pieceId(kHatSlot, 3);
    hat.uid = kHat;
    hat.enhanceLevel = 12;
    hat.gems[5] = kGem;
    hat.stats[3] = -4;
    hat.properties[1] = {PROPERTY_LOW_ATTACK, 70};
    hat.divine[1] = 33;
    hat.bestEnhanceGrade = 2;
    bag.equips = {hat};
    bag.skills = {{.id = kSkill, .unread = 0, .uid = kSkillUid, .position = 1, .unread13 = 0, .experience = 60}};
    GameNet::SSCHero hero{};
    hero.id = kLeadHero;
    hero.uid = kHero;
    hero.level = 3;
    hero.equips[kHatSlot - 1] = kHat;
    hero.skills[1] = kSkillUid;
    hero.pvpSkills[0] = kSkillUid;
    hero.mature[2] = {PROPERTY_HIGH_ATTACK, 8};
    bag.heroes = {hero};
    return bag;
  }

  // Reads the message from a buffer of exactly its size, so that the address sanitizer notices any access behind it.
  static void receive(const std::string& body) {
    const std::unique_ptr<char[]> buffer(new char[body.size()]);
    std::memcpy(buffer.get(), body.data(), body.size());
    Net::Reader in(buffer.get(), body.size());
    g_player.ReadBag(in);
  }
};

// The expected values are those in exampleBag().
TEST_F(WireTest, TheBagMessageCreatesThePlayersObjects) {
  receive(exampleBag().body());
  EXPECT_EQ(g_player.GetObjects(EType::Item).size(), 1u) << "the unknown item is left out";
  EXPECT_EQ(g_player.GetItemById(kItem)->GetPileNum(), 5u);

  const CHero* hero = g_player.GetHeroFromDisplayList(0);
  ASSERT_NE(hero, nullptr);
  EXPECT_EQ(hero->GetLevel(), 3);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], kStrength + 2 * kStrengthPerLevel)
      << "level 3 is two levels above the first one";
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_HIGH_ATTACK], 8);
  EXPECT_EQ(hero->getSkillId(1), kSkill);
  EXPECT_EQ(hero->getPVPSkillId(0), kSkill);

  const CEquip* hat = hero->GetEquip(kHatSlot);
  ASSERT_NE(hat, nullptr);
  constexpr int kWorn = 15000, kBestFirst = 1000 + 3 * 1000 + 12;  // for quality 3 and 12 enhancements
  EXPECT_EQ(hat->GetSortValue(), kWorn + kBestFirst);
  EXPECT_EQ(hat->gems[5], kGem);
  EXPECT_EQ(hat->stats[3], -4);
  EXPECT_EQ(hat->properties[1].value, 70);
  EXPECT_EQ(hat->divine[1], 33);
  EXPECT_EQ(hat->bestEnhanceGrade, 2);
}

TEST_F(WireTest, ASecondBagMessageUpdatesTheObjects) {
  BagMessage bag = exampleBag();
  receive(bag.body());
  const CHero* hero = g_player.GetHero(kHero);
  const int16_t bagSlot = g_player.GetEquip(kHat)->bagSlot;

  // The pile, the hat and the hero have changed. The hero wears a new hat, and has laid aside his skill.
  bag.items[0].pile = 9;
  bag.equips[0].enhanceLevel = 13;
  bag.equips.push_back(bag.equips[0]);
  bag.equips[1].id = pieceId(kHatSlot, 1);
  bag.equips[1].uid = kOtherHat;
  bag.heroes[0].level = 4;
  bag.heroes[0].position = 2;
  bag.heroes[0].equips[kHatSlot - 1] = kOtherHat;
  bag.heroes[0].skills[1] = 0;
  receive(bag.body());

  EXPECT_EQ(g_player.GetObjects(EType::Item).size(), 1u);
  EXPECT_EQ(g_player.GetItem(kPile)->GetPileNum(), 9u);

  EXPECT_EQ(g_player.GetObjects(EType::Equip).size(), 2u);
  EXPECT_EQ(g_player.GetEquip(kHat)->enhanceLevel, 13);
  EXPECT_EQ(g_player.GetEquip(kHat)->bagSlot, bagSlot);
  EXPECT_EQ(g_player.GetEquip(kHat)->GetOwner(), nullptr);

  EXPECT_EQ(g_player.GetObjects(EType::Hero).size(), 1u);
  EXPECT_EQ(g_player.GetHero(kHero), hero);
  EXPECT_EQ(hero->GetLevel(), 4);
  EXPECT_EQ(hero->GetEquip(kHatSlot)->uid, kOtherHat);
  EXPECT_EQ(hero->GetSkill(1), nullptr);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(0), nullptr);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(2), hero);
}

TEST_F(WireTest, InvalidBagMessagesAreReadSafely) {
  const std::string body = exampleBag().body();
  for (size_t size = 0; size < body.size(); size++) {
    receive(body.substr(0, size));
    EXPECT_EQ(g_player.GetObjects(EType::Hero).size(), 0u) << "the hero is the last object in the message";
  }
  const std::string highestCounts(4 * sizeof(uint16_t), '\xFF');  // of items, equipment, skills and heroes
  receive(highestCounts);
  EXPECT_EQ(g_player.GetObjects(EType::Equip).size(), 1u) << "only the cut messages contained a piece, the hat";
}

// The objects have valid ids, but random values in all other fields. Several objects have the same unique id. The
// sanitizers report invalid memory accesses.
TEST_F(WireTest, RandomObjectsAreReadSafely) {
  std::mt19937 random(1);
  for (int round = 0; round < 300; round++) {
    BagMessage bag;
    bag.items.resize(3);
    bag.equips.resize(4);
    bag.skills.resize(4);
    bag.heroes.resize(3);
    const auto randomize = [&random](auto& records, uint16_t id) {
      for (auto& record : records) {
        auto* bytes = reinterpret_cast<uint8_t*>(&record);
        for (size_t i = 0; i < sizeof record; i++) {
          bytes[i] = static_cast<uint8_t>(random());
        }
        record.id = id;
        record.uid = random() % 5;
      }
    };
    randomize(bag.items, kItem);
    randomize(bag.equips, pieceId(1 + random() % 10, 1));
    randomize(bag.skills, kSkill);
    randomize(bag.heroes, kPartner);
    for (auto& hero : bag.heroes) {
      for (int i = 0; i < 10; i++) {
        hero.equips[i] = random() % 5;
      }
      for (int i = 0; i < 5; i++) {
        hero.skills[i] = hero.pvpSkills[i] = random() % 5;
      }
    }
    receive(bag.body());
    g_player.UpdateBattleValue();
  }
}

// The server sends this record at each login.
TEST_F(WireTest, ThePlayerRecordSetsThePlayersValues) {
  constexpr uint32_t kClientClock = 1000, kServerClock = 1300;
  engine::setClock(kClientClock);
  GameNet::_SSCPlayerData record{};
  record.roleId = 4711;
  std::memcpy(record.name, "青崖青崖青崖青崖", sizeof record.name);  // the name has no final zero
  record.level = 20;
  record.serverClock = kServerClock;
  record.silverDrawCooldown = 60;
  record.ingotDrawCooldown = 70;
  record.tenDrawsCooldown = 80;
  record.dailyActionCounts[99] = 0x80 | 5;  // the client ignores the highest bit
  record.mainTasks[8].reached = 4;
  record.stageSweepId = 7;
  g_player.InitializeActorData(record);

  EXPECT_EQ(g_player.roleId, 4711u);
  EXPECT_EQ(g_player.name, "青崖青崖青崖青崖");
  EXPECT_EQ(g_player.openBattlePositions, 3) << "level 20 opens the third position";
  EXPECT_EQ(g_player.clockOffset, static_cast<int32_t>(kServerClock - kClientClock));
  EXPECT_EQ(g_shop.SilverPointCoolTime, 60);
  EXPECT_EQ(g_shop.GoldPointCoolTime, 70);
  EXPECT_EQ(g_shop.TenDrawsCoolTime, 80);
  EXPECT_EQ(g_player.dailyActionCounts[99], 5);
  EXPECT_EQ(g_player.mainTasks[8].reached, 4u);
  EXPECT_EQ(g_player.missionSweep.missionId, 7);
}

TEST_F(WireTest, StarsAndGiftsInThePlayerRecordAreLimited) {
  GameNet::_SSCPlayerData record{};
  record.level = 20;
  constexpr uint16_t kOneOfThreeTaken = 0x0301;  // high byte: allowed gifts; low byte: taken gifts
  record.gifts[2] = kOneOfThreeTaken;
  record.openLineupSlots = 8;                                    // more than the lineup has
  std::memset(record.starLevels, 12, sizeof record.starLevels);  // more stars than possible

  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.GetGiftReceiveTotalNum(), 3 - 1);
  EXPECT_EQ(g_player.GetNowDisplayHeroNum(), 0) << "the player has no heroes yet";
  for (const uint8_t stars : g_player.starLevels) {
    EXPECT_EQ(stars, 10) << "a slot has at most ten stars";
  }

  record.openLineupSlots = 2;
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.starLevels[1], 10);
  EXPECT_EQ(g_player.starLevels[2], 0) << "a closed slot has no stars";
}

TEST_F(WireTest, TextsOfTheGuildCanFillTheirFields) {
  GameNet::_SociatyInfo guild{};
  guild.id = 3;
  std::memset(guild.name, 'n', sizeof guild.name);  // without a final zero
  std::memset(guild.notice, 'x', sizeof guild.notice);
  g_united.setUnitedInfo(guild);
  EXPECT_EQ(g_united.name, std::string(sizeof guild.name, 'n'));
  EXPECT_EQ(g_united.notice, std::string(sizeof guild.notice, 'x'));

  constexpr size_t kCompletePart = sizeof guild.notice - 2;
  std::memcpy(guild.notice + kCompletePart, "今", 2);  // the first two of the character's three bytes
  g_united.setUnitedInfo(guild);
  EXPECT_EQ(g_united.notice, std::string(kCompletePart, 'x')) << "an incomplete character is left out";

  g_united.clean();  // the player leaves the guild
  EXPECT_EQ(g_united.id, 0u);
  EXPECT_EQ(g_united.notice, "");
}

}  // namespace
}  // namespace Halvorn::Data
