#include "Classes/GameLogic/BattleQueue.h"

#include <algorithm>
#include <utility>

namespace Halvorn::Data {
namespace {

// Returns the number that distinguishes battles of the same kind, or 0 if only one of the kind can wait.
int64_t numberOf(const Challenge& challenge) {
  const auto number = [](const auto& battle) -> int64_t {
    if constexpr (requires { battle.escort; }) {
      return battle.escort.id;
    } else if constexpr (requires { battle.chapter; }) {
      return battle.chapter;
    } else if constexpr (requires { battle.stage; }) {
      return battle.stage;
    } else {
      return 0;
    }
  };
  return std::visit(number, challenge);
}

}  // namespace

// Returns the waiting battle that a new one replaces.
std::vector<Challenge>::const_iterator BattleQueue::findSame(const Challenge& challenge) const {
  return std::ranges::find_if(waiting_, [&challenge](const Challenge& other) {
    return other.index() == challenge.index() && numberOf(other) == numberOf(challenge);
  });
}

void BattleQueue::add(Challenge challenge) {
  auto place = findSame(challenge);
  if (place != waiting_.end()) place = waiting_.erase(place);
  waiting_.insert(place, std::move(challenge));

  // A player can choose many stages of the noble houses at once. Other battles would wait behind them for minutes.
  const auto isNoNobleHouse = [](const Challenge& other) { return !std::holds_alternative<NobleHouseBattle>(other); };
  std::ranges::stable_partition(waiting_, isNoNobleHouse);
}

void BattleQueue::withdraw(const Challenge& challenge) {
  const auto place = findSame(challenge);
  if (place != waiting_.end()) waiting_.erase(place);
}

const Challenge* BattleQueue::begin() {
  current_.reset();
  late_.reset();
  if (waiting_.empty()) return nullptr;

  current_ = std::move(waiting_.front());
  waiting_.erase(waiting_.begin());
  return current();
}

void BattleQueue::end() {
  current_.reset();
  late_.reset();
}

void BattleQueue::postpone() {
  if (!current_) return;
  // Meanwhile, the player may have replaced this battle by another one.
  if (!isWaiting(*current_)) waiting_.insert(waiting_.begin(), std::move(*current_));
  current_.reset();
}

void BattleQueue::fail() {
  constexpr int kMostRequests = 3;
  if (!current_) return;

  if (auto* duel = std::get_if<SeasonDuel>(&*current_)) {
    ++duel->unansweredRequests;
    if (duel->unansweredRequests < kMostRequests) return postpone();
  }
  late_ = std::exchange(current_, {});
}

void BattleQueue::resumeLateBattle() {
  if (!current_) current_ = std::exchange(late_, {});
}

}  // namespace Halvorn::Data
