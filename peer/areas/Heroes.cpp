// The lineup.
#include <algorithm>

#include "peer/Area.h"

namespace peer {
namespace {

void moveHero(Session& session, Reader& request) {
  Role& role = *session.role;
  request.i16();  // where the client believes the hero to be
  const int16_t to = request.i16();
  const uint64_t uid = request.u64();
  Hero* hero = find(role.heroes, uid);
  // The first place belongs to the lead hero.
  const bool possible = hero && hero->position != 0 && to > 0 && to < Role::kPlaces;
  if (!possible) return session.refuse(Refusal::NotPossible);
  if (session.world.tables["HeroBaseData"][hero->id].number(9) > role.level) return session.refuse(Refusal::NotOpen);

  const int16_t from = hero->position;
  const auto there = std::ranges::find(role.heroes, to, &Hero::position);
  if (there != role.heroes.end()) there->position = from;
  hero->position = to;
  session.send(5, 2, Body().i16(from).i16(to).u64(uid));
}

const AddArea heroes({.answers = {{5, 2, moveHero}}});

}  // namespace
}  // namespace peer
