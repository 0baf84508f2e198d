// The lineup.
#include <algorithm>

#include "peer/answers/Answers.h"

namespace peer {
namespace {

void moveHero(Session& session, Reader& request) {
  Role& role = *session.role;
  request.i16();  // where the client believes the hero to be
  const int16_t to = request.i16();
  const uint64_t uid = request.u64();
  const auto hero = std::ranges::find(role.heroes, uid, &Hero::uid);
  // The first place belongs to the lead hero.
  const bool possible = hero != role.heroes.end() && hero->position != 0 && to > 0 && to < Role::kPlaces;
  if (!possible) return session.refuse(Refusal::NotPossible);
  if (rowOf(session.world.tables.heroes, hero->id).openLevel > role.level) return session.refuse(Refusal::NotOpen);

  const int16_t from = hero->position;
  const auto there = std::ranges::find(role.heroes, to, &Hero::position);
  if (there != role.heroes.end()) there->position = from;
  hero->position = to;
  session.world.roles.save(role);
  session.send(5, 2, Body().i16(from).i16(to).u64(uid));
}

}  // namespace

Answers heroAnswers() {
  // To answer another message, write its function above and its line here.
  static constexpr Answer kAnswers[]{
      {5, 2, Answer::Player, moveHero},
  };
  return kAnswers;
}

}  // namespace peer
