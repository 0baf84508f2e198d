#include "Classes/GameLogic/BattleQueue.h"

#include <algorithm>
#include <utility>

namespace Halvorn::Data {
namespace {

// These functions return the number that distinguishes battles of the same kind that can wait at the same time.
int64_t numberOf(const Robbery& robbery) { return robbery.escort.id; }
int64_t numberOf(const NobleHouseBattle& battle) { return battle.stage; }
int64_t numberOf(const ReincarnationBattle& battle) { return battle.stage; }
int64_t numberOf(const BossBattle& battle) { return battle.chapter; }

// The stages of a trial open one after the other, so only one stage of a chapter can wait.
int64_t numberOf(const TrialBattle& battle) { return battle.chapter; }

// Only one battle of these kinds can wait.
int64_t numberOf(const ArenaChallenge& /*duel*/) { return 0; }
int64_t numberOf(const SeasonDuel& /*duel*/) { return 0; }

// Returns whether only one of the two battles can wait, so that the newer one replaces the older one.
bool replaceEachOther(const Challenge& one, const Challenge& other) {
  const auto number = [](const auto& battle) { return numberOf(battle); };
  return one.index() == other.index() && std::visit(number, one) == std::visit(number, other);
}

}  // namespace

// Returns the waiting battle that a new one replaces, or the end of the list.
std::vector<Challenge>::const_iterator BattleQueue::findReplaced(const Challenge& challenge) const {
  return std::ranges::find_if(waiting_, [&](const Challenge& other) { return replaceEachOther(challenge, other); });
}

void BattleQueue::add(Challenge challenge) {
  // The new battle gets the position of the one that it replaces, or else the last position.
  auto position = findReplaced(challenge);
  if (position != waiting_.end()) position = waiting_.erase(position);
  waiting_.insert(position, std::move(challenge));

  // The player can choose many stages of the noble houses at once. Other battles would have to wait for minutes, so
  // they come first.
  const auto comesFirst = [](const Challenge& other) { return !std::holds_alternative<NobleHouseBattle>(other); };
  std::ranges::stable_partition(waiting_, comesFirst);
}

void BattleQueue::withdraw(const Challenge& challenge) {
  const auto waiting = findReplaced(challenge);
  if (waiting != waiting_.end()) waiting_.erase(waiting);
}

const Challenge* BattleQueue::startNext() {
  endCurrent();
  if (waiting_.empty()) return nullptr;

  current_ = std::move(waiting_.front());
  waiting_.erase(waiting_.begin());
  return current();
}

void BattleQueue::endCurrent() {
  current_.reset();
  late_.reset();
}

void BattleQueue::postpone() {
  if (!current_) return;
  const bool isReplaced = isWaiting(*current_);  // the player has chosen another battle in its place
  if (!isReplaced) waiting_.insert(waiting_.begin(), std::move(*current_));
  current_.reset();
}

void BattleQueue::giveUpCurrent() {
  constexpr int kMostRequests = 3;
  if (!current_) return;

  if (auto* duel = std::get_if<SeasonDuel>(&*current_)) {
    ++duel->unansweredRequests;
    const bool canRequestAgain = duel->unansweredRequests < kMostRequests;
    if (canRequestAgain) {
      postpone();
      return;
    }
  }
  late_ = std::exchange(current_, {});  // the battle's record may still arrive
}

void BattleQueue::resumeLateBattle() {
  if (!current_) current_ = std::exchange(late_, {});
}

}  // namespace Halvorn::Data
