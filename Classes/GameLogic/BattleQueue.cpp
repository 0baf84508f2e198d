#include "Classes/GameLogic/BattleQueue.h"

#include <algorithm>
#include <utility>

#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Guild.h"

namespace Halvorn::Data {
namespace {

// Which one of its kind it is, for those that can be fought one after the other.
int64_t numberOf(const Challenge& challenge) {
  const auto number = [](const auto& battle) -> int64_t {
    if constexpr (requires { battle.escort; }) return battle.escort.id;
    if constexpr (requires { battle.chapter; }) return battle.chapter;
    if constexpr (requires { battle.stage; }) return battle.stage;
    return 0;
  };
  return std::visit(number, challenge);
}

}  // namespace

std::vector<Challenge>::const_iterator BattleQueue::find(const Challenge& choice) const {
  return std::ranges::find_if(waiting_, [&](const Challenge& other) {
    return other.index() == choice.index() && numberOf(other) == numberOf(choice);
  });
}

void BattleQueue::add(Challenge challenge) {
  auto place = find(challenge);
  if (place != waiting_.end()) place = waiting_.erase(place);
  waiting_.insert(place, std::move(challenge));
  // Of the masters one can order many, behind whom anything else would wait for minutes.
  std::ranges::stable_partition(
      waiting_, [](const Challenge& other) { return !std::holds_alternative<NobleHouseBattle>(other); });
}

void BattleQueue::withdraw(const Challenge& choice) {
  if (const auto former = find(choice); former != waiting_.end()) waiting_.erase(former);
}

const Challenge* BattleQueue::begin() {
  end();
  if (waiting_.empty()) return nullptr;
  current_ = std::move(waiting_.front());
  waiting_.erase(waiting_.begin());
  return current();
}

void BattleQueue::postpone() {
  // Unless another choice has taken its place meanwhile.
  if (current_ && find(*current_) == waiting_.end()) waiting_.insert(waiting_.begin(), std::move(*current_));
  current_.reset();
}

void BattleQueue::fail() {
  constexpr int kMostRequests = 3;
  auto* duel = current_ ? std::get_if<SeasonDuel>(&*current_) : nullptr;
  if (duel && ++duel->unanswered < kMostRequests) return postpone();
  if (current_) late_ = std::exchange(current_, {});
}

Against BattleState::against() const {
  if (mPVPorPVE == 1) return Against::Game;
  if (mPVPBattleType == ForEscort) return Against::Escort;
  if (mPVPBattleType == BetweenServers) return Against::OtherServer;
  return g_arena.RankPlayerInfo.roleId == 0 ? Against::Masters : Against::Rival;  // the masters are no role
}

const GameNet::_SCConvoyTeamInfo& robbedEscort() {
  const auto* robbery = g_battle.queue.fighting<Robbery>();
  return robbery ? robbery->escort : g_guild.ConvoyTeamInfo;
}

}  // namespace Halvorn::Data
