#pragma once

#include <cstddef>

// The columns of the tables that several files read: world.tables["HeroBaseData"][hero.id].number(HeroColumn::Race).
namespace peer {

// --- Heroes and players ---

// HeroBaseData
namespace HeroColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  Quality = 2,
  SellPrice = 4,
  Icon = 5,
  Race = 7,
  LevelUpLimit = 8,
  OpenLevel = 9,
  AttackType = 10,
  Properties = 11,  // of each what he begins with and what a level adds, in hundredths
  EvolutionLimit = 53,
  Aptitude = 54,
  MaturePerLevel = 55,  // potential
  Skill = 56,           // the innate one
  TransferExperience = 57,
  BreakThroughHero = 58,  // whom he becomes
  BreakThroughStones = 60,
  BreakThroughCopies = 61,
  BreakThroughPrice = 62
};
}

// HeroskillBasedata: what lead heroes learn by themselves
namespace HeroSkillColumn {
enum : size_t { Hero = 1, Level = 2, Skill = 3, Slot = 4 };
}

// HeroEvolution: the columns of the first step, and how many each of them has
namespace HeroEvolutionColumn {
enum : size_t { Materials = 1, SpiritLimit = 16, Potential = 17, StepWidth = 17 };
}

// PlayerBaseData, by level
namespace PlayerColumn {
enum : size_t { Experience = 1, StaminaLimit = 7 };
}

// VipInfo: what each level may do, in lines of two columns, the first of which is the text
namespace VipLevelColumn {
enum : size_t { Level = 0, Recharge = 1, Lines = 2, LinesEnd = 42 };
}

// Moneytreevip, by VIP level
namespace MoneyTreeVipColumn {
enum : size_t {
  Shakes = 1,
  Welfare = 2,
  LotteryDraws = 3,
  FreeMammonStages = 4,  // of the god of wealth
  ExtraMammonUses = 5
};
}

// newServerAward and Crazy7daysReward, by day: five things
namespace DayGiftColumn {
enum : size_t { Rewards = 1, End = 16 };
}

// Goldgod, by the level of the god of wealth
namespace GodColumn {
enum : size_t {
  Life = 1,
  LevelUpPrice = 2,
  LevelUpItem = 3,
  LevelUpItemCount = 4,
  RedPacket = 5,
  Grabs = 6,
  Properties = 7  // that he strengthens
};
}

// --- What they own ---

// ItemBaseData
namespace ItemColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  Type = 2,
  Description = 4,
  Sources = 5,
  SellPrice = 7,
  Race = 11,
  MergeCount = 13,
  Quality = 15,
  ConsumeValue = 19,
  NestedBuff = 20,   // the state that a gem grants
  NestedType = 23,   // the family of a gem
  GiftBoxItem = 24,  // what is in it; of a book the skill
  NeedItem = 28,     // its key
  ForgePrice = 29
};
}

// EquipBaseData
namespace EquipmentColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  RaceLimit = 3,
  Type = 4,
  Quality = 5,
  LevelLimit = 7,
  ReforgePrice = 8,
  ForgePrice = 9,
  FirstHolePrice = 11,
  PunchItems = 12,  // for the second hole, the third and the fourth
  MaxEnhanceLevel = 15,
  EnhanceItem = 16,
  BaseProperties = 20,  // two, each with its value
  ScoreGrowth = 24,
  NextRank = 26,
  Growing = 27,  // three properties: of each the value and what an enhancement adds, in hundredths
  Divine = 33,   // two stages of ArtifactBasedata
  SellPrice = 36,
  SmeltId = 37,
  Suit = 38
};
}

// SpecialbuildBaseData: what the forge makes at each level. Up to twenty pieces, each with the points that one must
// have and those that it costs.
namespace SpecialColumn {
enum : size_t { Race = 1, Level = 2, Piece = 3, ForgePoints = 4, Price = 5, End = 63 };
}

// Gem: what gems of one kind become
namespace GemColumn {
enum : size_t { Result = 5, CostFactor = 6 };
}

// HeraldryExchange
namespace HeraldryColumn {
enum : size_t { Limit = 2, Price = 3, Item = 5, Count = 6 };
}

// HeroEquipGattai, by hero: four groups, each of five pieces, a property, the bonus and its name
namespace AffinityColumn {
enum : size_t { Groups = 1, GroupsEnd = 33 };
}

// ArtifactBasedata: the stages of divine attributes
namespace ArtifactColumn {
enum : size_t {
  Id = 0,
  Level = 3,
  Property = 4,
  Value = 5,
  RequiredLevel = 6,  // of enhancement
  Next = 8,
  Experience = 9,
  TotalExperience = 11,
  Previous = 12
};
}

// --- Fights ---

// SkillBaseData
namespace SkillColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  Power = 4,
  Quality = 15,
  EffectKind = 17,
  Aim = 19,
  InnerForce = 20,
  Chance = 23,
  Family = 24,  // the same for all levels of a skill
  Rage = 30,
  Experience = 38,  // to the next level
  BookItem = 39,
  OfferedExperience = 40,  // as food
  States = 41,             // five, each with its rounds
  EffectText = 61,
  Level = 62,
  Description = 63
};
}

// StateBaseData: what a state changes, and by how much
namespace StateColumn {
enum : size_t { Property = 13, Amount = 14 };  // in percent; for gems a plain number, and after a column the next
}

// StoryBaseData
namespace StoryColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  Level = 3,
  Interval = 7,  // seconds between two battles
  IntervalAway = 8,
  BossMission = 12,
  Missions = 14  // up to 20
};
}

// MissionBaseData
namespace MissionColumn {
enum : size_t {
  Cost = 7,  // stamina
  DailyLimit = 8,
  Experience = 9,
  Silver = 11,
  Drop = 14,
  Monsters = 20  // eight, each with two columns that nobody reads
};
}

// DesignDrop: up to five things, each with its chance
namespace DropColumn {
enum : size_t { Id = 0, Count = 1, Drops = 2, End = 22 };
}

// MonsterBaseData
namespace MonsterColumn {
enum : size_t {
  Name = 1,
  Skills = 5,  // up to five
  Level = 12,
  Strength = 13  // in percent of what the level says
};
}

// ldlhBaseData and bhgBaseData
namespace DungeonColumn {
enum : size_t { Id = 0, Level = 3, CanReset = 6, ResetPrices = 7, Finds = 15, Missions = 27 };  // 20 of them
}

// MingmenTask
namespace NobleHouseColumn {
enum : size_t { Id = 0, Difficulty = 1, Master = 5, Mission = 10 };
}

// EvilTask
namespace TrialColumn {
enum : size_t { Id = 0, Mission = 8, Level = 9 };
}

// --- Cultivation ---

// EvilEquipBaseData
namespace HeartMethodColumn {
enum : size_t {
  Id = 0,
  Quality = 2,
  Property = 6,
  Value = 7,
  Growth = 8,
  Levels = 9,  // the experience with which each begins
  StoredExperience = 10
};
}

// Reincarnation
namespace ReincarnationStageColumn {
enum : size_t { Name = 3, Skill = 5, SkillDescription = 6, ResetRule = 9, Mission = 10 };
}

// ReincarnationSpirit
namespace ReincarnationLevelColumn {
enum : size_t {
  Id = 0,
  Description = 1,
  SpiritLevel = 2,
  Item = 3,
  ItemCount = 4,
  Bonuses = 5,  // three properties, each with its percentage
  Chapter = 11
};
}

// --- Guilds ---

// SociatyBase, by level
namespace GuildColumn {
enum : size_t { Experience = 1, Members = 2, Officers = 3 };
}

// SociatyConvoy and SociatyExpRoom: what each level asks of the guild
namespace BuildingColumn {
enum : size_t { GuildLevel = 1, BuildPrice = 2 };
}
namespace CampColumn {
enum : size_t { Maps = 3 };
}

// BusinessSkillMap
namespace TradeMapColumn {
enum : size_t { Id = 0, Duration = 2, Worth = 3, Kinds = 4 };
}

}  // namespace peer
