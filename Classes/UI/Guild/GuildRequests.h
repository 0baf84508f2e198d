#pragma once

#include <cstdint>

// Sub ids of the requests that the guild's screens send. They are the second argument of a request, after the main id:
//
//   Request(21, GuildRequest::Join, 4).U32(guildId).Send(Wait::SpinnerAtOnce);
namespace Halvorn {

// --- Main id 21: the guild and its dungeon ---

namespace GuildRequest {
enum : uint8_t {
  GuildList = 1,  // guilds that the player can join
  OwnGuild = 2,
  Join = 3,
  Leave = 4,
  Create = 5,
  Expel = 6,
  MemberList = 7,
  FindGuild = 9,
  SetPost = 10,
  CheckIn = 11,
  ShopGoods = 13,
  BuyGoods = 14,
  SetNotice = 15,
  SetRequiredPower = 16,
  BuildExerciseRoom = 23,
  Exercise = 24,
  TakeOverLeadership = 25
};
}

namespace GuildDungeonRequest {
enum : uint8_t { ChapterList = 17, HealBoss = 18, FightBoss = 19, DamageRanking = 21 };
}

// --- Main id 24: trade skills and herb trips ---

namespace TradeSkillRequest {
enum : uint8_t { SkillList = 1, Learn = 2 };
}

namespace HerbRequest {
enum : uint8_t { TripState = 3, StartTrip = 4, Report = 5, CollectRewards = 6 };
}

// --- Main id 25: the trade camp, escorts and robberies ---

namespace CampRequest {
enum : uint8_t { Upgrade = 1 };
}

namespace EscortRequest {
enum : uint8_t {
  Start = 2,
  Join = 3,
  State = 4,  // state of a single escort
  CollectRewards = 7,
  Report = 8,
  OwnEscorts = 9  // all escorts in which the player has a hero
};
}

namespace RobberyRequest {
enum : uint8_t { Search = 5, RobberiesLeft = 10 };
}

}  // namespace Halvorn
