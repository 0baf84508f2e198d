#include <cstring>
#include <random>

#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/United.h"
#include "tests/model/Fixture.h"

namespace Halvorn::Data {
namespace {

// The body of a bag message.
struct BagMessage {
  std::vector<GameNet::SSCItem> items;
  std::vector<GameNet::SSCEquip> equips;
  std::vector<GameNet::SSCSkill> skills;
  std::vector<GameNet::SSCHero> heroes;

  std::string bytes() const {
    std::string body;
    const auto add = [&body](const void* data, size_t size) { body.append(static_cast<const char*>(data), size); };
    for (const size_t size : {items.size(), equips.size(), skills.size(), heroes.size()}) {
      const auto count = static_cast<uint16_t>(size);
      add(&count, 2);
    }
    add(items.data(), items.size() * 15);
    add(equips.data(), equips.size() * 76);
    add(skills.data(), skills.size() * 19);
    add(heroes.data(), heroes.size() * 234);
    return body;
  }
};

class WireTest : public ModelTest {
 protected:
  static BagMessage message() {
    BagMessage bag;
    bag.items = {{.id = 501, .unread = 0, .uid = 1, .pile = 5}, {.id = 9999, .unread = 0, .uid = 2, .pile = 1}};
    GameNet::SSCEquip hat{};
    hat.id = 5003;
    hat.uid = 10;
    hat.enhanceLevel = 12;
    hat.gems[5] = 500;
    hat.stats[3] = -4;
    hat.properties[1] = {9, 70};
    hat.divine[1] = 33;
    hat.bestEnhanceGrade = 2;
    bag.equips = {hat};
    bag.skills = {{.id = 101, .unread = 0, .uid = 20, .position = 1, .unread13 = 0, .experience = 60}};
    GameNet::SSCHero hero{};
    hero.id = 1;
    hero.uid = 30;
    hero.level = 3;
    hero.equips[4] = 10;
    hero.skills[1] = 20;
    hero.pvpSkills[0] = 20;
    hero.mature[2] = {10, 8};
    bag.heroes = {hero};
    return bag;
  }

  // From a buffer that ends where the body does, so that a read past it is seen.
  static void receive(const std::string& body) {
    const std::unique_ptr<char[]> exact(new char[body.size()]);
    std::memcpy(exact.get(), body.data(), body.size());
    Net::Reader in(exact.get(), body.size());
    g_player.ReadBag(in);
  }
};

TEST_F(WireTest, TheBagBuildsWhatThePlayerOwns) {
  receive(message().bytes());
  EXPECT_EQ(g_player.GetObjects(EType::Item).size(), 1u) << "unknown ids are left out";
  EXPECT_EQ(g_player.GetItemById(501)->GetPileNum(), 5u);

  const CHero* hero = g_player.GetHeroFromDisplayList(0);
  ASSERT_NE(hero, nullptr);
  EXPECT_EQ(hero->GetLevel(), 3);
  EXPECT_FLOAT_EQ(hero->properties[0], 11);
  EXPECT_FLOAT_EQ(hero->properties[10], 8);
  EXPECT_EQ(hero->getSkillId(1), 101);
  EXPECT_EQ(hero->getPVPSkillId(0), 101);

  const CEquip* hat = hero->GetEquip(5);
  ASSERT_NE(hat, nullptr);
  EXPECT_EQ(hat->GetSortValue(), 19012);
  EXPECT_EQ(hat->gems[5], 500);
  EXPECT_EQ(hat->stats[3], -4);
  EXPECT_EQ(hat->properties[1].value, 70);
  EXPECT_EQ(hat->divine[1], 33);
  EXPECT_EQ(hat->bestEnhanceGrade, 2);
}

TEST_F(WireTest, ASecondBagUpdatesInsteadOfDoubling) {
  BagMessage bag = message();
  receive(bag.bytes());
  const CHero* hero = g_player.GetHero(30);
  const int16_t slot = g_player.GetEquip(10)->bagSlot;

  bag.items[0].pile = 9;
  bag.equips[0].enhanceLevel = 13;
  bag.equips.push_back(bag.equips[0]);
  bag.equips[1].id = 5001;
  bag.equips[1].uid = 11;
  bag.heroes[0].level = 4;
  bag.heroes[0].position = 2;
  bag.heroes[0].equips[4] = 11;
  bag.heroes[0].skills[1] = 0;
  receive(bag.bytes());

  EXPECT_EQ(g_player.GetObjects(EType::Item).size(), 1u);
  EXPECT_EQ(g_player.GetObjects(EType::Equip).size(), 2u);
  EXPECT_EQ(g_player.GetObjects(EType::Hero).size(), 1u);
  EXPECT_EQ(g_player.GetItem(1)->GetPileNum(), 9u);
  EXPECT_EQ(g_player.GetEquip(10)->enhanceLevel, 13);
  EXPECT_EQ(g_player.GetEquip(10)->bagSlot, slot);
  EXPECT_EQ(g_player.GetEquip(10)->GetOwner(), nullptr);
  EXPECT_EQ(g_player.GetHero(30), hero);
  EXPECT_EQ(hero->GetLevel(), 4);
  EXPECT_EQ(hero->GetEquip(5)->uid, 11u);
  EXPECT_EQ(hero->GetSkill(1), nullptr);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(0), nullptr);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(2), hero);
}

TEST_F(WireTest, CutAndHostileBagsAreReadSafely) {
  const std::string whole = message().bytes();
  for (size_t size = 0; size < whole.size(); size++) {
    receive(whole.substr(0, size));
    EXPECT_EQ(g_player.GetObjects(EType::Hero).size(), 0u);
  }
  receive(std::string(8, '\xFF'));
  EXPECT_EQ(g_player.GetObjects(EType::Equip).size(), 1u);

  // Real ids among garbage: uids that name several things, positions and levels out of range.
  std::mt19937 random(1);
  for (int round = 0; round < 300; round++) {
    BagMessage bag;
    bag.items.resize(3);
    bag.equips.resize(4);
    bag.skills.resize(4);
    bag.heroes.resize(3);
    const auto spoil = [&random](auto& records, uint16_t id) {
      for (auto& record : records) {
        auto* bytes = reinterpret_cast<uint8_t*>(&record);
        for (size_t i = 0; i < sizeof record; i++) {
          bytes[i] = static_cast<uint8_t>(random());
        }
        record.id = id;
        record.uid = random() % 5;
      }
    };
    spoil(bag.items, 501);
    spoil(bag.equips, static_cast<uint16_t>(1000 * (1 + random() % 10) + 1));
    spoil(bag.skills, 101);
    spoil(bag.heroes, 10);
    for (auto& hero : bag.heroes) {
      for (int i = 0; i < 10; i++) {
        hero.equips[i] = random() % 5;
      }
      for (int i = 0; i < 5; i++) {
        hero.skills[i] = hero.pvpSkills[i] = random() % 5;
      }
    }
    receive(bag.bytes());
    g_player.UpdateBattleValue();
  }
}

TEST_F(WireTest, TheLoginRecordFillsThePlayer) {
  engine::setClock(1000);
  GameNet::_SSCPlayerData record{};
  record.roleId = 4711;
  std::memcpy(record.name, "青崖青崖青崖青崖", 24);  // fills the field to its end
  record.level = 20;
  record.vipLevel = 6;
  record.openLineupSlots = 8;
  std::memset(record.starLevels, 12, sizeof record.starLevels);
  record.gifts[2] = 0x0301;
  record.serverClock = 1300;
  record.silverDrawCooldown = 60;
  record.ingotDrawCooldown = 70;
  record.tenDrawsCooldown = 80;
  record.dailyActionCounts[99] = 0x85;
  record.mainTasks[8].reached = 4;
  record.stageSweepId = 7;
  g_player.InitializeActorData(record);

  EXPECT_EQ(g_player.roleId, 4711u);
  EXPECT_EQ(g_player.name, "青崖青崖青崖青崖");
  EXPECT_EQ(g_player.openBattlePositions, 3);
  for (const uint8_t stars : g_player.starLevels) {
    EXPECT_EQ(stars, 10);
  }
  EXPECT_EQ(g_player.GetGiftReceiveTotalNum(), 2);
  EXPECT_EQ(g_player.clockOffset, 300);
  EXPECT_EQ(g_shop.SilverPointCoolTime, 60);
  EXPECT_EQ(g_shop.GoldPointCoolTime, 70);
  EXPECT_EQ(g_shop.TenDrawsCoolTime, 80);
  EXPECT_EQ(g_player.dailyActionCounts[99], 5);
  EXPECT_EQ(g_player.mainTasks[8].reached, 4u);
  EXPECT_EQ(g_player.missionSweep.missionId, 7);
  EXPECT_EQ(g_player.GetNowDisplayHeroNum(), 0) << "eight open places, but the lineup has seven";

  record.openLineupSlots = 2;
  g_player.InitializeActorData(record);
  EXPECT_EQ(g_player.starLevels[1], 10);
  EXPECT_EQ(g_player.starLevels[2], 0);
}

TEST_F(WireTest, GuildTextsMayFillTheirFields) {
  GameNet::_SociatyInfo guild{};
  guild.id = 3;
  std::memset(guild.name, 'n', sizeof guild.name);
  std::memset(guild.notice, 'x', sizeof guild.notice);
  g_united.setUnitedInfo(guild);
  EXPECT_EQ(g_united.name, std::string(24, 'n'));
  EXPECT_EQ(g_united.notice, std::string(128, 'x'));
  std::memcpy(guild.notice + 126, "今", 2);  // cut in two
  g_united.setUnitedInfo(guild);
  EXPECT_EQ(g_united.notice, std::string(126, 'x'));
  g_united.clean();
  EXPECT_EQ(g_united.id, 0u);
  EXPECT_EQ(g_united.notice, "");
}

}  // namespace
}  // namespace Halvorn::Data
