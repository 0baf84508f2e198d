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
// The other battles, those of the current chapter, start by themselves. A chosen battle stores its opponent, because
// the list or search where the player found him may show others by the time of the battle.

// Duel against a rival of the arena.
struct ArenaChallenge {
  GameNet::_t_SRankInfo opponent{};
};

// Duel of the season between servers. It has used up an attempt before it waits here.
struct SeasonDuel {
  std::string opponent;  // name
  int level = 0;         // of the opponent
  int unansweredRequests = 0;
};

// Attack on another guild's escort.
struct Robbery {
  GameNet::_SCConvoyTeamInfo escort{};
};

// Battle against the master of a noble house.
struct NobleHouseBattle {
  int stage = 0;  // from 1
};

// Battle of a trial. This type itself stands for a venture (chapters 1 to 3).
struct TrialBattle {
  int chapter = 0;
  int stage = 0;  // index within the chapter
};

// Battle of the heart demons (trial chapters 4 to 7).
struct HeartDemonBattle : TrialBattle {};

// Battle for the lead hero's reincarnation.
struct ReincarnationBattle {
  int stage = 0;  // from 1
};

// Battle against the boss of a chapter.
struct BossBattle {
  int chapter = 0;
};

using Challenge = std::variant<ArenaChallenge, SeasonDuel, Robbery, NobleHouseBattle, TrialBattle, HeartDemonBattle,
                               ReincarnationBattle, BossBattle>;

// The battles that the player has chosen. One of them can be the *current* battle: it was requested from the server or
// is being played. The others wait in the order of choice, except that noble houses come last.
class BattleQueue {
 public:
  // --- Waiting battles

  // Adds a battle. It replaces the waiting battle of the same kind, and takes its place. These kinds can wait several
  // times: robberies of different escorts, different stages of the noble houses, and the bosses and trials of different
  // chapters.
  void add(Challenge challenge);

  // Removes the battle that `add` would replace by this one.
  void withdraw(const Challenge& challenge);

  // Removes the waiting battles of a kind, except for the `keptCount` last ones.
  template <class Kind>
  void withdraw(int keptCount = 0) {
    int surplus = countWaiting<Kind>() - keptCount;
    std::erase_if(waiting_, [&surplus](const Challenge& challenge) {
      if (surplus <= 0 || !std::holds_alternative<Kind>(challenge)) return false;
      --surplus;
      return true;
    });
  }

  // Returns the battle that comes next. Null means that it is a battle of the current chapter.
  const Challenge* next() const { return waiting_.empty() ? nullptr : &waiting_.front(); }
  const std::vector<Challenge>& waiting() const { return waiting_; }

  // Returns whether this battle waits, or another one that `add` would replace by it.
  bool isWaiting(const Challenge& challenge) const { return findSame(challenge) != waiting_.end(); }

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

  // Makes the next waiting battle the current one, and returns it. The caller requests it from the server.
  const Challenge* begin();

  // Forgets the current battle, which is over.
  void end();

  // Lets the current battle wait at the front of the queue, because the server has refused it as too early.
  void postpone();

  // Gives up the current battle, because the server has sent no record. The player can choose it again. A season duel
  // has used up an attempt, so it waits again instead. After three requests without a record, the server obviously
  // doesn't know the duel, and it is given up like the others.
  void fail();

  // Makes the battle that has failed last the current one again, because its record has arrived after all.
  void resumeLateBattle();

  // Returns whether a battle was requested whose end is still unknown.
  bool isOutcomeUnknown() const { return current_ || late_; }

  // These functions return null if there is no current battle, or if it is of another kind.
  const Challenge* current() const { return current_ ? &*current_ : nullptr; }
  template <class Kind>
  const Kind* fighting() const {
    return current_ ? std::get_if<Kind>(&*current_) : nullptr;
  }

  template <class Kind>
  bool isFighting() const {
    return fighting<Kind>() != nullptr;
  }

  // Returns whether a battle of this kind waits or is the current one.
  template <class Kind>
  bool isDue() const {
    return isFighting<Kind>() || isWaiting<Kind>();
  }

 private:
  std::vector<Challenge>::const_iterator findSame(const Challenge& challenge) const;

  std::vector<Challenge> waiting_;
  std::optional<Challenge> current_;
  std::optional<Challenge> late_;  // failed, but its record may still arrive
};

}  // namespace Halvorn::Data
