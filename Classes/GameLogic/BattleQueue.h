#pragma once

#include <algorithm>
#include <cstddef>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// What a player asks for besides the battles of his chapter, which go on by themselves. Each keeps whom it is against:
// the list or the search that he was found in may show others by the time of the battle.
struct ArenaChallenge {
  GameNet::_t_SRankInfo opponent{};
};
struct SeasonDuel {  // has used up an attempt already
  std::string opponent;
  int level = 0;
  int unanswered = 0;  // requests
};
struct Robbery {
  GameNet::_SCConvoyTeamInfo escort{};
};
struct NobleHouseBattle {
  int stage = 0;
};
struct TrialBattle {           // of the rush river
  int chapter = 0, stage = 0;  // the stage from 0
};
struct HeartDemonBattle : TrialBattle {};
struct ReincarnationBattle {
  int stage = 0;
};
struct BossBattle {
  int chapter = 0;
};
using Challenge = std::variant<ArenaChallenge, SeasonDuel, Robbery, NobleHouseBattle, TrialBattle, HeartDemonBattle,
                               ReincarnationBattle, BossBattle>;

// The battles that wait, in the order in which they were asked for, but the masters of the noble houses last.
class BattleQueue {
 public:
  // Another choice takes the place of the former of its kind. Side by side wait robberies of several escorts, masters
  // of the noble houses, and of several chapters their bosses and trials: one each.
  void add(Challenge challenge);
  void withdraw(const Challenge& choice);  // or what waits at its place
  template <class Kind>
  void withdraw(int kept = 0) {  // all but the last ones
    int surplus = countWaiting<Kind>() - kept;
    std::erase_if(waiting_,
                  [&](const Challenge& challenge) { return std::holds_alternative<Kind>(challenge) && surplus-- > 0; });
  }

  // None: it is the chapter's turn.
  const Challenge* next() const { return waiting_.empty() ? nullptr : &waiting_.front(); }
  const std::vector<Challenge>& waiting() const { return waiting_; }

  // The next one is asked for, and stays the current one until its battle has ended.
  const Challenge* begin();
  const Challenge* current() const { return current_ ? &*current_ : nullptr; }
  void end() {
    current_.reset();
    late_.reset();
  }
  // It is too early for the current one, which is the next one again.
  void postpone();
  // No battle came. What has cost something already is tried again, until it is clear that the server knows nothing of
  // it; anything else the player can choose once more.
  void fail();
  // One was asked for, and nobody knows yet how it ends.
  bool isOutcomeUnknown() const { return current_ || late_; }
  // It has come after all.
  void resumeLateBattle() {
    if (!current_) current_ = std::exchange(late_, {});
  }

  template <class Kind>
  const Kind* fighting() const {
    return current_ ? std::get_if<Kind>(&*current_) : nullptr;
  }
  template <class Kind>
  bool isFighting() const {
    return fighting<Kind>() != nullptr;
  }
  bool isWaiting(const Challenge& choice) const { return find(choice) != waiting_.end(); }
  template <class Kind>
  bool isWaiting() const {
    return countWaiting<Kind>() > 0;
  }
  template <class Kind>
  int countWaiting() const {
    return static_cast<int>(std::ranges::count_if(
        waiting_, [](const Challenge& challenge) { return std::holds_alternative<Kind>(challenge); }));
  }
  template <class Kind>
  bool isDue() const {
    return isFighting<Kind>() || isWaiting<Kind>();
  }

 private:
  std::vector<Challenge>::const_iterator find(const Challenge& choice) const;  // whose place it takes

  std::vector<Challenge> waiting_;
  std::optional<Challenge> current_;
  std::optional<Challenge> late_;  // has failed, but its battle may still come
};

}  // namespace Halvorn::Data
