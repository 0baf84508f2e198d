#pragma once

#include <cstddef>

// Columns of the tables that several files read, by table:
//
//   world.tables["HeroBaseData"][hero.id].number(HeroColumn::Race)
//
// Some tables repeat a group of columns. Then the name of a column stands for the one in the first group. A name that
// ends with `Width` is the number of columns in each group, and a name that ends with `End` is the first column behind
// all groups.
namespace peer {

// --- Heroes and players ---

// HeroBaseData: the heroes.
namespace HeroColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  Quality = 2,
  SellPrice = 4,  // silver
  Icon = 5,
  Race = 7,          // character class
  LevelUpLimit = 8,  // highest level
  OpenLevel = 9,     // required player level
  AttackType = 10,   // 1 outer force, 2 inner force

  // Battle properties at level 1, and their growth with each further level, in hundredths.
  Properties = 11,
  PropertyGrowths = 12,
  PropertyWidth = 2,

  EvolutionLimit = 53,     // highest number of evolutions
  SpiritLimit = 54,        // highest spirit level without evolutions
  PotentialPerLevel = 55,  // points for aptitude training
  Skill = 56,              // id of the innate skill

  // Experience that another hero gets by a power transfer, in addition to the experience that this hero had.
  TransferExperience = 57,

  // The breakthrough: the id of the hero that this one becomes, or 0 if there is none, and what it costs. The *copies*
  // are other heroes with the same id as this one.
  BreakThroughHero = 58,
  BreakThroughStones = 60,
  BreakThroughCopies = 61,
  BreakThroughPrice = 62  // silver
};
}

// HeroskillBasedata: the skills that heroes learn by themselves.
namespace HeroSkillColumn {
enum : size_t {
  Hero = 1,
  Level = 2,  // required player level
  Skill = 3,
  Slot = 4  // the first slot is 1
};
}

// HeroEvolution: the evolutions of a hero, with a group of columns for each. A group begins with five materials. Each
// material has three columns: the item id, the count, and the price of an item that the player lacks.
namespace HeroEvolutionColumn {
enum : size_t {
  Materials = 1,
  SpiritLimit = 16,  // highest spirit level after the evolution
  Potential = 17,    // additional points for aptitude training
  StepWidth = 17
};
}

// PlayerBaseData: the levels of players.
namespace PlayerColumn {
enum : size_t {
  Experience = 1,  // needed for the next level
  StaminaLimit = 7
};
}

// VipInfo: the VIP levels. Every second column from `Lines` on has a line of text about the advantages of the level.
namespace VipLevelColumn {
enum : size_t {
  Level = 0,
  Recharge = 1,  // required sum of recharges in yuan
  Lines = 2,
  LinesEnd = 42
};
}

// Moneytreevip: daily limits and gifts by VIP level.
namespace MoneyTreeVipColumn {
enum : size_t {
  Shakes = 1,        // shakes of the money tree per day
  Welfare = 2,       // silver in the daily VIP reward
  LotteryDraws = 3,  // draws at the turntable per day

  // The cool-down of the wealth god gets longer step by step. Up to this step, the player can skip it for free.
  FreeCoolDownSteps = 4,
  // Red packets that the player can open per day, in addition to RedPacketsPerDay of the wealth god's level.
  ExtraRedPackets = 5
};
}

// newServerAward and Crazy7daysReward: gifts by day.
namespace DayGiftColumn {
enum : size_t {
  Rewards = 1,  // five things
  End = 16
};
}

// Goldgod: the levels of the wealth god. A victory over him releases a red packet.
namespace WealthGodColumn {
enum : size_t {
  Life = 1,
  LevelUpPrice = 2,  // silver
  LevelUpItem = 3,
  LevelUpItemCount = 4,
  RedPacket = 5,         // type of the packet
  RedPacketsPerDay = 6,  // packets that a player can open
  Properties = 7         // increases of the four attributes
};
}

// --- Items and equipment ---

// ItemBaseData: the items.
namespace ItemColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  Type = 2,
  Description = 4,
  Sources = 5,      // places where players get the item
  SellPrice = 7,    // silver
  Race = 11,        // character class
  MergeCount = 13,  // number of gems for a merge
  Quality = 15,
  ConsumeValue = 19,  // stamina or spirit experience that the item gives
  GemState = 20,      // bonuses of a gem: id in StateBaseData
  GemFamily = 23,     // the same number for all levels of a gem

  // Id of the item in a package or a chest, or of the skill that a book teaches.
  Content = 24,

  Key = 28,        // id of a chest's key
  ForgePrice = 29  // smelting points
};
}

// EquipBaseData: the pieces of equipment.
namespace EquipmentColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  RaceLimit = 3,  // character class, or 4 for all
  Type = 4,       // kind of equipment, 1 to 10
  Quality = 5,

  // Level of the piece, as clients show it. Heroes can wear it earlier: see requiredLevel().
  LevelLimit = 7,

  ReforgePrice = 8,  // silver
  ForgePrice = 9,    // smelting points

  // The prices of the gem slots: silver for the first one, and an item for each of the three others.
  FirstHolePrice = 11,
  HoleItems = 12,

  MaxEnhanceLevel = 15,
  EnhanceItem = 16,

  // The two main properties, and their values without enhancement.
  BaseProperties = 20,
  BaseValues = 21,
  BasePropertyWidth = 2,

  // Growth of the piece's score with each level of enhancement, in hundredths of a percent.
  ScoreGrowth = 24,

  NextRank = 26,  // id after a rank-up, or 0

  // Three values for affinities: stamina, energy and lowest damage. An affinity adds a percentage of one of them to the
  // wearer's property. Each value is followed by its growth with each level of enhancement. All are in hundredths.
  AffinityValues = 27,

  Divine = 33,     // two ids in ArtifactBasedata, or 0
  SellPrice = 36,  // silver
  SmeltId = 37,    // row of SmeltingBaseData
  Suit = 38        // id of the equipment set
};
}

// SpecialbuildBaseData: the divine pieces that players of a character class can forge from a certain level. A row has
// up to twenty pieces. For each, the player needs a number of forge points, and pays a price in smelting points.
namespace DivineForgeColumn {
enum : size_t { Race = 1, Level = 2, Piece = 3, ForgePoints = 4, Price = 5, End = 63 };
}

// Gem: the merges of gems. A merge costs `CostFactor` * `CostFactor` * 10000 silver.
namespace GemColumn {
enum : size_t { Result = 5, CostFactor = 6 };
}

// HeraldryExchange: the goods that players get for heraldry.
namespace HeraldryColumn {
enum : size_t {
  // Highest number of exchanges per day. 0 means that each player can make the exchange only once ever.
  Limit = 2,

  Price = 3,
  Item = 5,
  Count = 6
};
}

// HeroEquipGattai: the affinities of a hero with certain pieces of equipment. There are four groups of columns. Each
// has the ids of five pieces, the property that they increase, the bonus in percent, and a text.
namespace AffinityColumn {
enum : size_t { Groups = 1, GroupsEnd = 33 };
}

// ArtifactBasedata: the stages of divine attributes.
namespace ArtifactColumn {
enum : size_t {
  Id = 0,
  Level = 3,  // number of the stage
  Property = 4,
  Value = 5,  // hundredths of a percent

  // Level to which all pieces of the lead hero must be enhanced. If one of them isn't, the previous stage is in force.
  RequiredLevel = 6,

  Next = 8,              // id of the next stage, or 0
  Experience = 9,        // needed for the next stage
  TotalExperience = 11,  // needed for this stage
  Previous = 12          // id of the previous stage, or 0
};
}

// --- Fights ---

// SkillBaseData: the skills. Each level of a skill has a row.
namespace SkillColumn {
enum : size_t {
  Id = 0,
  Name = 1,

  // Damage in percent of a plain attack, or healing in percent of the target's full life.
  Power = 4,

  Quality = 15,

  // Effect of the skill: 1 damage, 2 healing, 3 help, 4 hindrance.
  EffectKind = 17,
  // Fighters that the skill affects: 1 one opponent, 2 three opponents, 3 all opponents, 4 the hero's own team, 5 the
  // hero himself.
  Target = 19,

  InnerForce = 20,  // 1 for attacks with inner force
  Chance = 23,      // percent
  Family = 24,      // the same number for all levels of a skill
  Cost = 30,        // energy

  // The experience that the skill needs for its next level, or 0 at the highest level. A partner's skill needs a book
  // instead of experience: BookItem is the item id of this book.
  Experience = 38,
  BookItem = 39,
  // The experience that another skill gets if this one is fed to it.
  OfferedExperience = 40,

  // Up to five states that the skill causes, and the number of turns that each one lasts.
  States = 41,
  StateTurns = 42,
  StateWidth = 2,

  EffectText = 61,
  Level = 62,
  Description = 63
};
}

// StateBaseData: the states of heroes, which change their properties. A state from a skill changes one property by a
// percentage. A state from a gem adds points to one or more properties. For each of them, the table has a group of
// three columns.
namespace StateColumn {
enum : size_t { Property = 13, Amount = 14 };
}

// StoryBaseData: the chapters.
namespace StoryColumn {
enum : size_t {
  Id = 0,
  Name = 1,

  // Player level from which three victories in idle battles of the previous chapter open this one. At lower levels, the
  // player must beat the boss of the previous chapter.
  Level = 3,

  // Seconds from the start of one idle battle to the start of the next: while the player is in the game, and while he
  // is away.
  Interval = 7,
  IntervalAway = 8,

  BossMission = 12,
  Missions = 14  // up to 20 ids
};
}

// MissionBaseData: the missions, which are single battles against monsters.
namespace MissionColumn {
enum : size_t {
  Cost = 7,        // stamina for each swept battle
  DailyLimit = 8,  // swept battles per day

  // Rewards of a victory.
  Experience = 9,
  Silver = 11,
  Drop = 14,  // id in DesignDrop

  // Ids of up to eight monsters, one in each group of three columns.
  Monsters = 20,
  MonsterWidth = 3
};
}

// DesignDrop: the things that monsters can leave behind. Each has a kind, an id, a count and a chance in percent.
namespace DropColumn {
enum : size_t {
  Id = 0,
  Count = 1,  // number of things
  Drops = 2,
  Chances = 5,
  DropWidth = 4,
  End = 22
};
}

// MonsterBaseData: the monsters.
namespace MonsterColumn {
enum : size_t {
  Name = 1,
  Skills = 5,  // up to five ids
  Level = 12,

  // Strength in percent of the usual strength at this level. 0 stands for 100 percent, too.
  Strength = 13
};
}

// ldlhBaseData and bhgBaseData: the dungeons of the rush river and the valley.
namespace DungeonColumn {
enum : size_t {
  Id = 0,
  Level = 3,        // required player level
  CanReset = 6,     // 0 or 1
  ResetPrices = 7,  // ingots, by the number of earlier resets
  Finds = 15,       // four possible finds: kind, id, count
  Missions = 27     // up to 20 ids
};
}

// MingmenTask: the stages of the noble houses. In each one, the player fights the master of a house.
namespace NobleHouseColumn {
enum : size_t {
  Id = 0,
  Difficulty = 1,
  Master = 5,  // the master's name
  Mission = 10
};
}

// EvilTask: the bosses of the trials.
namespace TrialColumn {
enum : size_t { Id = 0, Mission = 8, Level = 9 };
}

// --- Cultivation ---

// EvilEquipBaseData: the heart methods.
namespace HeartMethodColumn {
enum : size_t {
  Id = 0,
  Quality = 2,
  Property = 6,

  // Increase of the property at level 0, and the growth of this increase with each level of the method.
  Value = 7,
  Growth = 8,

  // Total experience that the method needs for each level, beginning with level 1: "0,100,300", for example.
  Levels = 9,

  // Stored experience that the player gets for converting the method, in addition to the method's own experience.
  StoredExperience = 10
};
}

// Reincarnation: the stages of the reincarnation.
namespace ReincarnationStageColumn {
enum : size_t {
  Name = 3,
  Skill = 5,  // name of the boss's skill
  SkillDescription = 6,
  ResetReward = 9,  // reward for a reset: id in ReincarnationLevelReset
  Mission = 10
};
}

// ReincarnationSpirit: the rebirths of the lead hero, which are the levels of his reincarnation.
namespace RebirthColumn {
enum : size_t {
  Id = 0,
  Description = 1,

  // Requirements of the rebirth.
  SpiritLevel = 2,  // level of the reincarnation spirit
  Item = 3,
  ItemCount = 4,

  // Three properties, each with its increase in percent.
  Bonuses = 5,

  // Difficulty of the reincarnation stages after the rebirth, 0 to 2.
  Difficulty = 11
};
}

// --- Guilds ---

// SociatyBase: the levels of guilds.
namespace GuildColumn {
enum : size_t {
  Experience = 1,  // needed for the next level
  Members = 2,     // highest number of members
  Officers = 3     // highest number of officers
};
}

// SociatyConvoy and SociatyExpRoom: the levels of a guild's camp and of its exercise room.
namespace BuildingColumn {
enum : size_t {
  GuildLevel = 1,  // required level of the guild
  BuildPrice = 2   // paid from the guild's fund
};
}

// SociatyConvoy: a column that only the camp's levels have.
namespace CampColumn {
enum : size_t { Maps = 3 };  // ids of the open maps, such as "1,2"
}

// BusinessSkillMap: the maps on which heroes escort goods or gather herbs.
namespace TradeMapColumn {
enum : size_t {
  Id = 0,
  Duration = 2,  // seconds
  Worth = 3,     // factor for the earnings
  Kinds = 4      // permitted trade skills, such as "1,2"
};
}

}  // namespace peer
