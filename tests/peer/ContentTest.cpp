#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Properties.h"
#include "peer/Tables.h"
#include "peer/Things.h"
#include "tests/support/Places.h"

namespace {

using peer::Properties;
using peer::Row;

// --- The texts and tables of the content ---

// Lets a hero with this skill fight 300 times against a monster with the same properties. Returns how many
// attacks he has avoided.
int avoidedAttacks(int skill, peer::Random& random) {
  constexpr int kLevel = 40, kFights = 300;
  constexpr uint8_t kHeroSlot = 0, kMonsterSlot = 8;
  constexpr uint16_t kHeroId = 1, kMonsterId = 1001;
  const peer::Tables tables(kContentFolder);
  const Row& heroRow = tables["HeroBaseData"][kHeroId];
  Properties properties = peer::heroProperties(heroRow, kLevel);  // of both fighters
  peer::addAttributeEffects(properties, heroRow);
  const auto isAvoidedByHero = [](const peer::FightRecord::Target& target) {
    return target.slot == kHeroSlot && target.flags == peer::FightRecord::Target::Missed;
  };
  int result = 0;
  for (int i = 0; i < kFights; ++i) {
    std::vector<peer::Fighter> heroes{{kHeroSlot, kHeroId, kLevel, properties, {skill}}};
    std::vector<peer::Fighter> monsters{{kMonsterSlot, kMonsterId, kLevel, properties, {}}};
    for (const auto& round : peer::fight(heroes, monsters, tables, random).rounds) {
      for (const auto& action : round) {
        result += static_cast<int>(std::ranges::count_if(action.targets, isAvoidedByHero));
      }
    }
  }
  return result;
}

TEST(Content, BetterDodgingSkillsAvoidMoreAttacks) {
  constexpr int kSkillWithoutDodging = 100, kDodging = 107, kBetterDodging = 160;  // ids of skills
  constexpr double kClearlyMore = 1.1;                                             // factor
  peer::Random random(1);
  EXPECT_GT(avoidedAttacks(kDodging, random), kClearlyMore * avoidedAttacks(kSkillWithoutDodging, random));
  EXPECT_GT(avoidedAttacks(kBetterDodging, random), kClearlyMore * avoidedAttacks(kDodging, random));
}

// Each skill book is written for one hero. Returns whether this hero learns the book's skill by himself, too, but only
// a lower level of it.
bool teachesHigherLevelThanHeroLearns(const peer::Tables& tables, const Row& book) {
  const peer::Table& skills = tables["SkillBaseData"];
  const int reader = book.number(peer::ItemColumn::Race);  // the lead heroes have the numbers of their classes as ids
  const Row& taughtSkill = skills[book.number(peer::ItemColumn::Content)];
  return std::ranges::any_of(tables["HeroskillBasedata"], [&](const Row& heroAndSkill) {
    const Row& ownSkill = skills[heroAndSkill.number(peer::HeroSkillColumn::Skill)];
    return heroAndSkill.number(peer::HeroSkillColumn::Hero) == reader &&
           ownSkill.number(peer::SkillColumn::Family) == taughtSkill.number(peer::SkillColumn::Family) &&
           ownSkill.number(peer::SkillColumn::Level) < taughtSkill.number(peer::SkillColumn::Level);
  });
}

TEST(Content, GoodSkillBooksTeachHigherLevelsThanHeroesLearnThemselves) {
  constexpr int kSkillBook = 7;  // type of items
  constexpr int kGoodQuality = 2;
  const peer::Tables tables(kContentFolder);
  for (const Row& book : tables["ItemBaseData"]) {
    const bool isBook = book.number(peer::ItemColumn::Type) == kSkillBook;
    const bool isGood = book.number(peer::ItemColumn::Quality) >= kGoodQuality;
    if (!isBook || !isGood) continue;
    EXPECT_TRUE(teachesHigherLevelThanHeroLearns(tables, book)) << book.text(peer::ItemColumn::Name);
  }
}

// Highest number of missions in a chapter or a dungeon.
constexpr size_t kMaxMissions = 20;

// Returns the things that a row of DesignDrop contains.
std::vector<peer::Thing> thingsInDrop(const Row& drops) {
  using namespace peer::DropColumn;
  return peer::thingsAt(drops, Drops, (End - Drops) / DropWidth, DropWidth);
}

constexpr size_t kOfferWidth = 3;  // columns per offer in SpecialbuildBaseData

TEST(Content, ForgeOffersDivinePiecesThatThePlayerCanWear) {
  const peer::Tables tables(kContentFolder);
  const peer::Table& pieces = tables["EquipBaseData"];
  for (const Row& offers : tables["SpecialbuildBaseData"]) {
    const int playerLevel = offers.number(peer::DivineForgeColumn::Level);
    for (size_t column = peer::DivineForgeColumn::Piece; column < peer::DivineForgeColumn::End; column += kOfferWidth) {
      const int pieceId = offers.number(column);
      if (pieceId == 0) break;
      const Row& piece = pieces[pieceId];
      EXPECT_GT(piece.number(peer::EquipmentColumn::Divine), 0) << "Piece " << pieceId << " has no divine attribute.";
      EXPECT_LE(peer::requiredLevel(piece), playerLevel) << "The player must be able to wear piece " << pieceId << '.';
    }
  }
}

TEST(Content, ForgeHasTenOffersAtTheHighestLevels) {
  constexpr int kFirstHighLevel = 100;
  constexpr size_t kTenthOffer = peer::DivineForgeColumn::Piece + 9 * kOfferWidth;
  const peer::Tables tables(kContentFolder);
  for (const Row& offers : tables["SpecialbuildBaseData"]) {
    const int playerLevel = offers.number(peer::DivineForgeColumn::Level);
    if (playerLevel < kFirstHighLevel) continue;
    EXPECT_NE(offers.number(kTenthOffer), 0) << "At level " << playerLevel << ", the tenth offer is missing.";
  }
}

TEST(Content, MonstersLeaveNoDivinePiecesBehind) {
  const peer::Tables tables(kContentFolder);
  const peer::Table& pieces = tables["EquipBaseData"];
  for (const Row& drops : tables["DesignDrop"]) {
    for (const peer::Thing& thing : thingsInDrop(drops)) {
      if (thing.kind != peer::Thing::Equipment) continue;
      EXPECT_EQ(pieces[thing.id].number(peer::EquipmentColumn::Divine), 0)
          << "Piece " << thing.id << " in row " << drops.number(peer::DropColumn::Id) << " of DesignDrop is divine.";
    }
  }
}

// Players feed divine pieces to other ones. The experience that a piece brings depends on the stage of its attribute.
TEST(Content, DivinePiecesBringExperienceAsFoodAtEveryStage) {
  const peer::Tables tables(kContentFolder);
  for (const Row& stage : tables["ArtifactBasedata"]) {
    EXPECT_GT(stage.number(peer::ArtifactColumn::TotalExperience), 0)
        << "A piece would bring none at the stage in row " << stage.number(peer::ArtifactColumn::Id)
        << " of ArtifactBasedata.";
  }
}

TEST(Content, NumbersInTextsAreThoseOfTheTables) {
  const peer::Tables tables(kContentFolder);
  // If the text contains `prefix`, the number after it must be the expected one.
  const auto expectNumberAfter = [](const std::string& text, const std::string& prefix, int expected) {
    const size_t place = text.find(prefix);
    if (place == std::string::npos) return;
    EXPECT_EQ(std::atoi(text.c_str() + place + prefix.size()), expected) << text;
  };

  // A number in the lines about VIP levels, after `prefix`. The table has a row for each level.
  struct VipLimit {
    const char* prefix;
    const char* table;
    size_t column;
  };
  for (const Row& vip : tables["VipInfo"]) {
    const int level = vip.number(peer::VipLevelColumn::Level);
    for (size_t column = peer::VipLevelColumn::Lines; column < peer::VipLevelColumn::LinesEnd; column += 2) {
      for (const VipLimit& limit : {VipLimit{"每日快速战斗", "Fastbattlebuyvip", 1},  // quick battles
                                    {"次，", "Fastbattlebuyvip", 2},                  // free quick battles
                                    {"每日可摇钱", "Moneytreevip", peer::MoneyTreeVipColumn::Shakes},
                                    {"每日可购买体力", "PlayerPowerVIPPurchaseTimes", 2},  // purchases of stamina
                                    {"每日可购买首领挑战", "Bossbuyvip", 1},               // purchases of boss attempts
                                    {"每日可换", "VipShopTimes", 1}}) {
        expectNumberAfter(vip.text(column), limit.prefix, tables[limit.table][level].number(limit.column));
      }
    }
  }

  for (const Row& item : tables["ItemBaseData"]) {
    const std::string& description = item.text(peer::ItemColumn::Description);
    const Row& gemState = tables["StateBaseData"][item.number(peer::ItemColumn::GemState)];
    expectNumberAfter(description, "恢复", item.number(peer::ItemColumn::ConsumeValue));
    expectNumberAfter(description, "+", gemState.number(peer::StateColumn::Amount));
  }

  for (const Row& skill : tables["SkillBaseData"]) {
    for (const char* prefix : {"造成", "恢复", "各受"}) {
      expectNumberAfter(skill.text(peer::SkillColumn::Description), prefix, skill.number(peer::SkillColumn::Power));
    }
  }

  for (const Row& stage : tables["Reincarnation"]) {
    const std::string& description = stage.text(peer::ReincarnationStageColumn::SkillDescription);
    const auto isDescribed = [&](const Row& skill) {
      return skill.text(peer::SkillColumn::Name) == stage.text(peer::ReincarnationStageColumn::Skill) &&
             (skill.text(peer::SkillColumn::EffectText) == description ||
              skill.text(peer::SkillColumn::Description) == description);
    };
    EXPECT_TRUE(std::ranges::any_of(tables["SkillBaseData"], isDescribed))
        << stage.text(peer::ReincarnationStageColumn::Name);
  }
}

// The texts of items name their sources. This test checks those sources that tables describe.
TEST(Content, ItemsComeFromTheSourcesInTheirTexts) {
  const peer::Tables tables(kContentFolder);
  std::map<std::string, std::set<int>> itemsBySource;  // item ids
  const auto addItems = [&](const char* source, const std::vector<peer::Thing>& things) {
    for (const peer::Thing& thing : things) {
      if (thing.kind == peer::Thing::Item) itemsBySource[source].insert(thing.id);
    }
  };

  // A table with rewards. In each row, the things begin at `firstColumn`.
  struct Rewards {
    const char* source;
    const char* table;
    size_t firstColumn, things, columnsPerThing;
  };
  for (const Rewards& rewards : {Rewards{"签到", "SignIn", 1, 1, 3},
                                 {"主线任务", "Task", 5, 5, 3},
                                 {"邀请好友", "InviteAward", 5, 4, 3},
                                 {"每日任务", "DataTask", 5, 1, 3},
                                 {"山洞探索", "SkillExplore", 4, 4, 2}}) {
    for (const Row& row : tables[rewards.table]) {
      addItems(rewards.source, peer::thingsAt(row, rewards.firstColumn, rewards.things, rewards.columnsPerThing));
    }
  }

  // A table whose rows contain the ids of missions, from `firstColumn` on. DesignDrop has the drops of each mission.
  struct BattlePlace {
    const char* source;
    const char* table;
    size_t firstColumn, missions;
  };
  for (const BattlePlace& place : {BattlePlace{"历练", "StoryBaseData", peer::StoryColumn::Missions, kMaxMissions},
                                   {"历练", "StoryBaseData", peer::StoryColumn::BossMission, 1},
                                   {"激流", "ldlhBaseData", peer::DungeonColumn::Missions, kMaxMissions},
                                   {"百花谷", "bhgBaseData", peer::DungeonColumn::Missions, kMaxMissions}}) {
    for (const Row& row : tables[place.table]) {
      for (const int mission : row.nonZeroNumbers(place.firstColumn, place.missions)) {
        const int drop = tables["MissionBaseData"][mission].number(peer::MissionColumn::Drop);
        addItems(place.source, thingsInDrop(tables["DesignDrop"][drop]));
      }
    }
  }

  for (const Row& row : tables["HeraldryExchange"]) {
    itemsBySource["纹章兑换"].insert(row.number(peer::HeraldryColumn::Item));
  }
  for (const Row& row : tables["Gem"]) {
    itemsBySource["宝石合成"].insert(row.number(peer::GemColumn::Result));
  }

  for (const Row& item : tables["ItemBaseData"]) {
    for (const auto& [source, items] : itemsBySource) {
      const bool isNamed = item.text(peer::ItemColumn::Sources).find(source) != std::string::npos;
      if (!isNamed) continue;
      EXPECT_TRUE(items.contains(item.number(peer::ItemColumn::Id)))
          << item.text(peer::ItemColumn::Name) << " doesn't come from " << source;
    }
  }
}

// --- Tables that must fit together ---

using KindAndId = std::pair<int, int>;  // kind and id of a thing
using PossibleDrops = std::set<KindAndId>;

// Returns the things that monsters can leave behind in a mission.
PossibleDrops dropsOfMission(const peer::Tables& tables, int mission) {
  PossibleDrops result;
  const Row& drops = tables["DesignDrop"][tables["MissionBaseData"][mission].number(peer::MissionColumn::Drop)];
  for (int i = 0; i < drops.number(peer::DropColumn::Count); ++i) {
    const size_t offset = peer::DropColumn::DropWidth * static_cast<size_t>(i);
    const size_t column = peer::DropColumn::Drops + offset;
    EXPECT_GT(drops.number(peer::DropColumn::Chances + offset), 0)
        << "Row " << drops.number(peer::DropColumn::Id) << " of DesignDrop contains a thing that never drops.";
    result.emplace(drops.number(column), drops.number(column + 1));
  }
  return result;
}

// Returns the finds that clients show for a dungeon.
std::vector<KindAndId> findsShownByClients(const Row& dungeon) {
  constexpr size_t kFinds = 4, kFindWidth = 3;  // the columns of a find are its kind, id and number
  std::vector<KindAndId> finds;
  for (size_t i = 0; i < kFinds; ++i) {
    const size_t column = peer::DungeonColumn::Finds + i * kFindWidth;
    finds.emplace_back(dungeon.number(column), dungeon.number(column + 1));
  }
  return finds;
}

// Clients show the player some things that he can find in a dungeon.
TEST(Content, EachMissionOfADungeonCanDropTheFindsThatClientsShow) {
  const peer::Tables tables(kContentFolder);
  for (const char* table : {"ldlhBaseData", "bhgBaseData"}) {  // dungeons of the rush river and of the valley
    for (const Row& dungeon : tables[table]) {
      for (const int mission : dungeon.nonZeroNumbers(peer::DungeonColumn::Missions, kMaxMissions)) {
        const PossibleDrops drops = dropsOfMission(tables, mission);
        for (const auto& [kind, id] : findsShownByClients(dungeon)) {
          EXPECT_TRUE(drops.contains({kind, id}))
              << "Mission " << mission << " never drops the thing of kind " << kind << " with id " << id << '.';
        }
      }
    }
  }
}

TEST(Content, EachChapterDropsAllKindsOfEquipment) {
  constexpr size_t kKindsOfEquipment = 10;
  const peer::Tables tables(kContentFolder);
  for (const Row& chapter : tables["StoryBaseData"]) {
    std::set<int> kindsOfEquipment;  // such as weapons and hats
    for (const int mission : chapter.nonZeroNumbers(peer::StoryColumn::Missions, kMaxMissions)) {
      for (const auto& [thing, id] : dropsOfMission(tables, mission)) {
        if (thing != peer::Thing::Equipment) continue;
        const Row& piece = tables["EquipBaseData"][id];
        kindsOfEquipment.insert(piece.number(peer::EquipmentColumn::Type));
      }
    }
    EXPECT_EQ(kindsOfEquipment.size(), kKindsOfEquipment)
        << "Some kinds never drop in " << chapter.text(peer::StoryColumn::Name) << '.';
  }
}

TEST(Content, HeroesBreakThroughToTheNextQuality) {
  const peer::Tables tables(kContentFolder);
  const peer::Table& heroes = tables["HeroBaseData"];
  for (const Row& hero : heroes) {
    const int nextHero = hero.number(peer::HeroColumn::BreakThroughHero);
    if (nextHero == 0) continue;
    const int nextQuality = hero.number(peer::HeroColumn::Quality) + 1;
    EXPECT_EQ(heroes[nextHero].number(peer::HeroColumn::Quality), nextQuality)
        << hero.text(peer::HeroColumn::Name) << " becomes hero " << nextHero << ", who must be one quality better.";
  }
}

// A breakthrough turns a hero into a better one, who has a row of his own in the table.
TEST(Content, HeroesWhoHaveNeverBrokenThroughCanDoSo) {
  const peer::Tables tables(kContentFolder);
  const peer::Table& heroes = tables["HeroBaseData"];
  for (const Row& hero : heroes) {
    const bool hasBrokenThrough = peer::isBreakthroughResult(heroes, hero.number(peer::HeroColumn::Id));
    if (hasBrokenThrough) continue;
    EXPECT_NE(hero.number(peer::HeroColumn::BreakThroughHero), 0)
        << hero.text(peer::HeroColumn::Name) << " could never become better.";
  }
}

// Each affinity of a hero is for five ranks of the same piece. Each rank has a row of its own in EquipBaseData. Returns
// the row of the highest of these ranks, for each affinity.
std::vector<int> bestPiecesWithAffinity(const Row& hero) {
  constexpr size_t kGroupWidth = 8, kLastPiece = 4;  // a group has the ids of the pieces and three other columns
  std::vector<int> pieces;
  for (size_t group = peer::AffinityColumn::Groups; group < peer::AffinityColumn::GroupsEnd; group += kGroupWidth) {
    pieces.push_back(hero.number(group + kLastPiece));
  }
  return pieces;
}

// An affinity is a hero's bonus for a certain piece of equipment. A rank-up turns the piece into a better one.
TEST(Content, HeroesKeepTheirAffinitiesUntilTheLastRankUp) {
  const peer::Tables tables(kContentFolder);
  for (const Row& hero : tables["HeroEquipGattai"]) {
    for (const int piece : bestPiecesWithAffinity(hero)) {
      const bool hasRankUp = tables["EquipBaseData"][piece].number(peer::EquipmentColumn::NextRank) != 0;
      EXPECT_FALSE(hasRankUp) << "After the rank-up of piece " << piece << ", the hero would lose his affinity.";
    }
  }
}

TEST(Content, GiftsOfTheFirstDaysContainNoEquipment) {
  constexpr size_t kRewardWidth = 3;  // kind, id and number
  const peer::Tables tables(kContentFolder);
  for (const Row& gift : tables["Crazy7daysReward"]) {
    for (size_t column = peer::DayGiftColumn::Rewards; column < peer::DayGiftColumn::End; column += kRewardWidth) {
      EXPECT_NE(gift.number(column), peer::Thing::Equipment)
          << "The gifts are for players of all levels, but a piece would suit only some of them.";
    }
  }
}

// In each stage of the noble houses, the player fights the master of a house. Clients announce the master by his name.
TEST(Content, NobleHousesNameTheMasterWhomThePlayerFights) {
  const peer::Tables tables(kContentFolder);
  for (const Row& stage : tables["MingmenTask"]) {
    const Row& mission = tables["MissionBaseData"][stage.number(peer::NobleHouseColumn::Mission)];
    const Row& foughtMaster = tables["MonsterBaseData"][mission.number(peer::MissionColumn::Monsters)];
    const std::string& announcedMaster = stage.text(peer::NobleHouseColumn::Master);
    EXPECT_EQ(foughtMaster.text(peer::MonsterColumn::Name), announcedMaster) << "The player fights another master.";
  }
}

}  // namespace
