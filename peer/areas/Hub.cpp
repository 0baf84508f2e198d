// What the hub asks for when it opens. The features behind these questions are closed or empty here.
#include "peer/Area.h"

namespace peer {
namespace {

// All shops open with the same head: refreshes today, the next refresh, and how many goods follow.
template <uint8_t Shop>
void giveEmptyShop(Session& session, Reader&) {
  session.send(12, Shop, Body().u16(0).u8(0).u8(0));
}

void giveTradeSkills(Session& session, Reader&) {
  constexpr uint8_t kEscort = 1, kHerbs = 2, kQuality = 1, kLevel = 1;
  const auto& heroes = session.role->heroes;
  Body body;
  body.u8(static_cast<uint8_t>(heroes.size()));
  for (const Hero& hero : heroes) {
    body.u16(hero.id).u8(2);
    for (const uint8_t skill : {kEscort, kHerbs})
      body.u8(skill).u8(kQuality).u8(kLevel);
  }
  session.send(24, 1, body);
}

void giveEscortTeams(Session& session, Reader&) { session.send(25, 9, Body().u8(0)); }

const AddArea hub({
    .answers = {{12, 10, giveEmptyShop<10>},
                {12, 14, giveEmptyShop<14>},
                {12, 26, giveEmptyShop<26>},
                {24, 1, giveTradeSkills},
                {25, 9, giveEscortTeams}},
});

}  // namespace
}  // namespace peer
