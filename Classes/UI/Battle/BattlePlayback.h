#pragma once

#include <array>
#include <string>
#include <vector>

#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Geometry.h"

namespace Halvorn {

enum class Side { Left, Right };  // the player's team is always on the left

constexpr int kFightersOnASide = 8;
constexpr float kFigureSize = 0.88f;  // so that nobody stands on the name of the one before him
constexpr float kHighestHead = 575;   // on the field; name and bars above it would run into the buttons of the page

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
  int heroId = 0;          // 0 for a monster
  int icon = 0;            // of the hero, or model of the monster
  int reincarnation = 0;   // of a lead hero
  int attackKind = 4;      // picks the sentences of plain attacks: a hero's race, or 4 for those that suit all
  float height = 100;      // of the figure, under its name
  engine::Point home;      // where it stands
  bool isCrowded = false;  // friends stand all around it
  bool leaps = true;       // a plain attack goes to its target
  engine::Point landing;   // distance to the target there
  std::string attackAnimation = "attack";
  std::array<uint16_t, Data::kHeroSkills> skills{};

  int life = 0, maxLife = 0;
  int rage = 0, maxRage = 0;         // the lead hero's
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

  virtual void announceSkill(FighterId who, int skillId) = 0;
  virtual void castOn(FighterId target, const std::string& effect, float delay) = 0;
  // What the fighter throws leaves its hand after `delay` and reaches the target `seconds` later.
  virtual void throwAt(FighterId who, FighterId target, float delay, float seconds) = 0;
  virtual void strike(FighterId who) = 0;  // the sound of a plain attack
  virtual void tell(FighterId who, const Data::BattleAction& action, int round) = 0;
  virtual void showHit(FighterId target, const Data::BattleTarget& hit) = 0;
  virtual void showGain(FighterId who, int value, bool isLife) = 0;
  virtual void clearNumbers() = 0;
  virtual void showLife(FighterId who, int life, int maxLife) = 0;
  virtual void showRage(FighterId who, int rage, int maxRage) = 0;
  virtual void hurt(FighterId who) = 0;
  virtual void die(FighterId who) = 0;
  virtual void wither(FighterId who) = 0;  // dies where it stands, of a state and not of a blow
  virtual void showStates(FighterId who, uint32_t mask) = 0;
};

// Plays a battle record: rounds, their actions, and the stages of each action. It knows no nodes and no clock but step,
// and it always comes to the end of the record, whatever is in it.
class BattlePlayback {
 public:
  explicit BattlePlayback(BattleView& view) : view_(view) {}

  // `leftIsFirst`: the player's team has the slots 0 to 7. Before the first battle that is watched both teams may have
  // a moment to size each other up.
  void start(const Data::CBattleData& record, Team left, Team right, bool leftIsFirst, bool pausesFirst = false);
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
  enum class Move { Begin, Leaping, Striking, Resting, Returning, Done };
  // What its targets feel.
  enum class Hit { Waiting, Showing, Done };

  Fighter& fighterAt(FighterId who) { return const_cast<Fighter&>(fighter(who)); }
  const Data::BattleAction& action() const;
  FighterId actor() const { return fighterOf(action().head.slot); }
  void beginRound();
  void beginAction();
  void endAction();
  void recover();
  void changeRage(int by);

  void begin();
  void strike();
  void rest();
  void comeBack();
  void showAction();
  bool change(FighterId who, int value);  // of its life; whether any is left
  std::vector<FighterId> targets() const;

  BattleView& view_;
  Data::CBattleData record_{};
  std::array<Team, 2> teams_;
  bool leftIsFirst_ = true, running_ = false, ended_ = false;

  size_t round_ = 0, action_ = 0;
  float opening_ = 0;     // seconds before the first round
  float recovering_ = 0;  // seconds left of the pause at the beginning of a round
  Move move_ = Move::Done;
  Hit hit_ = Hit::Done;
  float moveLeft_ = 0, hitLeft_ = 0;  // seconds until the next step of each
  bool leapt_ = false;
  bool isReached_ = false;  // each target is seen to be touched: by the fighter, its throw, or an effect
  bool withers_ = false;    // the actor has lost the last of its life by itself, and falls when the action is over
};

}  // namespace Halvorn
