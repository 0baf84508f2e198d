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

// --- Battles that the player chooses ---
//
// Idle battles start by themselves. The player chooses all others, and each type below describes such a battle. It
// stores a copy of the opponent, because the list or search in which the player found him can change before the battle
// starts.

// Duel against a player in the arena's ranking.
struct ArenaChallenge {
  GameNet::_t_SRankInfo opponent{};
};

// Duel of the season between servers. The server has counted the attempt before the duel comes into the queue.
struct SeasonDuel {
  std::string opponent;  // name of the opponent
  int level = 0;         // level of the opponent
  int unansweredRequests = 0;
};

// Attack on another guild's escort.
struct Robbery {
  GameNet::_SCConvoyTeamInfo escort{};
};

// Battle against the master of a noble house.
struct NobleHouseBattle {
  int stage = 0;  // number of the stage, from 1
};

// Battle of a *trial*, which is a chapter of five bosses. The ventures (chapters 1 to 3) use this type itself.
struct TrialBattle {
  int chapter = 0;
  int stage = 0;  // index within the chapter
};

// Battle of the heart demons, which are the other trials (chapters 4 to 7).
struct HeartDemonBattle : TrialBattle {};

// Battle for the lead hero's reincarnation.
struct ReincarnationBattle {
  int stage = 0;  // number of the stage, from 1
};

// Battle against the boss of a chapter.
struct BossBattle {
  int chapter = 0;
};

using Challenge = std::variant<ArenaChallenge, SeasonDuel, Robbery, NobleHouseBattle, TrialBattle, HeartDemonBattle,
                               ReincarnationBattle, BossBattle>;

// The battles that the player has chosen. At most one of them is the *current* battle: the client has requested it from
// the server, or plays it back. The others wait in the order in which the player chose them, but noble houses come
// last.
class BattleQueue {
 public:
  // --- Waiting battles

  // Adds a battle. Only one battle of each kind waits, so a new one takes the place of the former one. Exceptions are
  // robberies of different escorts, different stages of the noble houses or of a reincarnation, and bosses and trials
  // of different chapters: these wait side by side.
  void add(Challenge challenge);

  // Removes the waiting battle that `add` would replace with this one.
  void withdraw(const Challenge& challenge);

  // Removes the waiting battles of a kind, except for the last `keptCount` ones.
  template <class Kind>
  void withdraw(int keptCount = 0) {
    int surplus = countWaiting<Kind>() - keptCount;
    std::erase_if(waiting_, [&surplus](const Challenge& challenge) {
      const bool isSurplus = surplus > 0 && std::holds_alternative<Kind>(challenge);
      if (isSurplus) --surplus;
      return isSurplus;
    });
  }

  // Returns the waiting battle that comes next. Returns null if the next battle is an idle battle.
  const Challenge* findNext() const { return waiting_.empty() ? nullptr : &waiting_.front(); }
  const std::vector<Challenge>& waiting() const { return waiting_; }

  // Returns whether `add` would replace a waiting battle with this one.
  bool isWaiting(const Challenge& challenge) const { return findReplaced(challenge) != waiting_.end(); }

  template <class Kind>
  bool isWaiting() const {
    return countWaiting<Kind>() > 0;
  }

  template <class Kind>
  int countWaiting() const {
    const auto isOfKind = [](const Challenge& challenge) { return std::holds_alternative<Kind>(challenge); };
    return static_cast<int>(std::ranges::count_if(waiting_, isOfKind));
  }

  // --- The current battle

  // Makes the next waiting battle the current one, and returns it. The caller then requests it from the server. Returns
  // null if none waits.
  const Challenge* startNext();

  // Removes the current battle after its end.
  void endCurrent();

  // Moves the current battle back to the front of the queue. Called when the server has refused the request for this
  // battle, because it came too early.
  void postpone();

  // Gives up the current battle, so that the player can choose it again. Called when the server hasn't sent its record.
  //
  // A season duel has used up an attempt already, so it returns to the queue instead. It is only given up after three
  // unanswered requests, because the server then doesn't seem to have such a duel.
  void giveUpCurrent();

  // Makes the battle that was given up last the current one again, because its record has arrived late.
  void resumeLateBattle();

  // Returns whether the client has requested a battle, and its result is still missing.
  bool isOutcomeUnknown() const { return current_ || late_; }

  // These functions return null if there is no current battle, or if it is of another kind.
  const Challenge* current() const { return current_ ? &*current_ : nullptr; }
  template <class Kind>
  const Kind* findCurrent() const {
    return current_ ? std::get_if<Kind>(&*current_) : nullptr;
  }

  template <class Kind>
  bool isFighting() const {
    return findCurrent<Kind>() != nullptr;
  }

  // Returns whether a battle of this kind waits or is the current one.
  template <class Kind>
  bool isDue() const {
    return isFighting<Kind>() || isWaiting<Kind>();
  }

 private:
  std::vector<Challenge>::const_iterator findReplaced(const Challenge& challenge) const;

  std::vector<Challenge> waiting_;
  std::optional<Challenge> current_;
  // Battle that the queue has given up, but whose record may still arrive.
  std::optional<Challenge> late_;
};

}  // namespace Halvorn::Data
