// The lists in which players see one another.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Reports.h"

namespace peer {
namespace {

constexpr size_t kLongestList = 20;

// The strongest of all, whether they play or not.
std::vector<const Role*> bestPlayers(const World& world) {
  std::vector<std::pair<int, const Role*>> players;
  for (const Role* player : world.players())
    players.emplace_back(-combatPower(world, *player), player);
  std::ranges::sort(players, {}, [](const auto& entry) { return std::pair(entry.first, entry.second->id); });
  std::vector<const Role*> best;
  for (const auto& [power, player] : std::span(players).first(std::min(players.size(), kLongestList)))
    best.push_back(player);
  return best;
}

void giveBestPlayers(Session& session, Reader&) {
  constexpr size_t kOnAPage = 5;
  const std::vector<const Role*> best = bestPlayers(session.world);
  for (size_t next = 0; next < best.size();) {
    const size_t end = std::min(next + kOnAPage, best.size());
    Body page;
    page.u8(next == 0).u8(end == best.size()).u8(static_cast<uint8_t>(end - next));
    for (; next < end; ++next)
      page.raw(rankRecord(session.world, *best[next], static_cast<uint32_t>(next + 1)).bytes());
    session.send(10, 9, page);
  }
}

const AddArea ranks({.answers = {{10, 9, giveBestPlayers}}});

}  // namespace
}  // namespace peer
