#pragma once

#include <array>
#include <string>
#include <vector>

#include "Classes/GameLogic/BattleRecord.h"
#include "engine/Geometry.h"

namespace Halvorn {

enum class Side { Left, Right };  // the player's team is always on the left

constexpr int kFightersOnASide = 8;

struct FighterId {
  Side side;
  int place;  // 0 to 7
  bool operator==(const FighterId&) const = default;
};

// A fighter as it enters the battle. Who it is does not change any more, whatever happens to the lineup meanwhile.
struct Fighter {
  bool present = false;
  std::string name;
  int level = 0;
  int heroId = 0;         // 0 for a monster
  int icon = 0;           // of the hero, or model of the monster
  int attackKind = 1;     // picks the sentences of plain attacks, from 1
  float height = 100;     // of the figure, under its name
  bool leaps = true;      // a plain attack goes to its target
  engine::Point landing;  // distance to the target there
  std::string attackAnimation = "attack";

  int life = 0, maxLife = 0;
  int lifeGain = 0, energyGain = 0;  // each round
};

using Team = std::array<Fighter, kFightersOnASide>;

// What the playback lets others show. Every animation is over when its duration has passed, whether anybody watches or
// not.
class BattleView {
 public:
  virtual ~BattleView() = default;

  virtual float animate(FighterId who, const std::string& animation) = 0;  // gives the seconds it takes
  virtual void stand(FighterId who) = 0;
  virtual void moveTo(FighterId who, engine::Point place, float seconds) = 0;
  virtual void moveHome(FighterId who, float seconds) = 0;
  virtual engine::Point home(FighterId who) const = 0;
  virtual engine::Point centre() const = 0;  // where an attack on several targets lands

  virtual void announceSkill(FighterId who, int skillId) = 0;
  virtual void castOn(FighterId target, const std::string& effect, float delay) = 0;
  virtual void strike(FighterId who) = 0;  // the sound of a plain attack
  virtual void tell(FighterId who, const Data::BattleAction& action, int round) = 0;
  virtual void showHit(FighterId target, const Data::BattleTarget& hit) = 0;
  virtual void showGain(FighterId who, int value, bool isLife) = 0;
  virtual void clearNumbers() = 0;
  virtual void showLife(FighterId who, int life, int maxLife) = 0;
  virtual void hurt(FighterId who) = 0;
  virtual void die(FighterId who) = 0;
  virtual void useRage(int cost) = 0;
  virtual void showStates(FighterId who, uint32_t mask) = 0;
};

// Plays a battle record: rounds, their actions, and the stages of each action. It knows no nodes and no clock but step,
// and it always comes to the end of the record, whatever is in it.
class BattlePlayback {
 public:
  explicit BattlePlayback(BattleView& view) : view_(view) {}

  // `leftIsFirst`: the player's team has the slots 0 to 7.
  void start(const Data::CBattleData& record, Team left, Team right, bool leftIsFirst);
  void stop() { running_ = false; }
  void step(float dt);

  bool isRunning() const { return running_; }  // up to the moment after the end in which the result is told
  bool hasEnded() const { return ended_; }     // the last action is over
  int round() const { return round_; }

  const Data::CBattleData& record() const { return record_; }
  const Fighter& fighter(FighterId who) const {
    return teams_[static_cast<size_t>(who.side)][static_cast<size_t>(who.place)];
  }
  FighterId fighterOf(int slot) const;  // of the record
  bool isAlive(FighterId who) const { return fighter(who).present && fighter(who).life > 0; }

 private:
  // What the actor does.
  enum class Move { Begin, Leaping, Striking, Returning, Done };
  // What its targets feel.
  enum class Hit { Waiting, Showing, Done };

  Fighter& fighterAt(FighterId who) { return const_cast<Fighter&>(fighter(who)); }
  const Data::BattleAction& action() const;
  void beginRound();
  void beginAction();
  void endAction();
  void recover();

  void begin();
  void strike();
  void comeBack();
  void showAction();
  void change(FighterId who, int value);
  std::vector<FighterId> targets() const;

  BattleView& view_;
  Data::CBattleData record_{};
  std::array<Team, 2> teams_;
  bool leftIsFirst_ = true, running_ = false, ended_ = false;

  size_t round_ = 0, action_ = 0;
  float recovering_ = 0;  // seconds left of the pause at the beginning of a round
  Move move_ = Move::Done;
  Hit hit_ = Hit::Done;
  float moveLeft_ = 0, hitLeft_ = 0;  // seconds until the next step of each
  bool leapt_ = false;
};

}  // namespace Halvorn
