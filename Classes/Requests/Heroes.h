#pragma once

#include <any>
#include <array>
#include <cstdint>
#include <span>

#include "Classes/GameLogic/Hero.h"

// The player's heroes and their acupoints: main ids 5 and 22. The answers change the model and refresh all screens.
namespace Halvorn::GameNet {

// Requests that can change a hero's properties are about him as he was: the answer tells the player what has changed.
struct HeroBefore {
  explicit HeroBefore(const Data::CHero& hero) : uid(hero.uid), properties(hero.properties) {}

  uint64_t uid;
  std::array<float, Data::kHeroProperties> properties;
};
std::any leadBefore();  // of the lead hero, if there is one

// Puts a hero on a place of the lineup, from another place or from outside (-1). Whoever stands there changes with him.
bool Send_NGH_Hero_Move(uint64_t hero, int from, int to);
// From outside to the first free place. When there is none, he takes that of the weakest partner.
bool Send_NGH_Hero_Field(uint64_t hero);

// Trains strength, agility, intelligence and stamina, once or ten times. The mode is 1 for silver, or 2 to 4 for
// ingots; the wishes are a bit for each box of the training page.
bool Send_NGH_Hero_Mature(uint64_t hero, uint8_t mode, int times, uint16_t wishes);
struct AttributeTraining {
  uint64_t uid;
};
bool Send_NGH_Hero_Training(const Data::CHero& hero, bool ten);  // of the aptitude
struct AptitudeTraining {
  uint16_t times;
  HeroBefore hero;
};
bool Send_NGH_Hero_Aptitude(uint64_t hero, uint64_t item, uint16_t items);  // feeds the spirit
struct RaisedSpirit {
  uint64_t hero;
};
bool Send_NGH_Hero_Breakthrough(uint64_t hero, uint16_t stones, std::span<const uint64_t> duplicates);
struct BreakingThrough {
  uint64_t hero;
};
bool Send_NGH_Hero_Feed(uint64_t hero, std::span<const uint64_t> consumed);
bool Send_NGH_Hero_Enhance_Preview(uint64_t hero, std::span<const uint8_t> locked);
bool Send_NGH_Hero_Enhance_Ensure(const Data::CHero& hero);  // takes over what is offered
struct SavedSpecialTraining {
  HeroBefore hero;
  std::array<uint8_t, 5> values;
};

bool Send_NET_GS_Acupoint_Enhance();
bool Send_NET_GS_Acupoint_Break(uint64_t item, uint16_t count);

struct [[gnu::packed]] _SHeroMature {
  uint64_t unread;
  int16_t changes[4];  // of strength, agility, intelligence and stamina
  uint8_t applied;
};
static_assert(sizeof(_SHeroMature) == 17);

}  // namespace Halvorn::GameNet
