#pragma once

#include <array>
#include <functional>
#include <string>
#include <utility>

#include "Classes/UI/Battle/BattlePlayback.h"
#include "Classes/UI/Battle/BattleView.h"
#include "Classes/UI/Battle/FighterNode.h"

namespace Halvorn {

// The battlefield on the battle page. It shows the fighters, their attacks and the numbers above their heads.
class BattleField : public engine::Node, public BattleView {
 public:
  // Writes an action into the battle log. The arguments are those of BattleView::logAction.
  using LogAction = std::function<void(FighterId who, const Data::BattleAction& action, int round)>;
  explicit BattleField(LogAction logAction) : logAction_(std::move(logAction)) {}

  // Replaces all fighters with those of a new battle.
  void enter(const BattlePlayback& playback);
  // Removes the states of all fighters. Called at the end of a battle.
  void removeStates();
  // Removes the headstones of all dead fighters.
  void removeHeadstones();
  // Updates the order in which the fighters are drawn. Called in each frame, because they move.
  void sortByDepth();
  // Turns the sounds of the battle on or off. The battle continues in silence while the player is on another page.
  void setSoundOn(bool isOn) { isSoundOn_ = isOn; }

  // Another name of removeHeadstones, kept for code that builds on the client.
  void CleanHeadStone() { removeHeadstones(); }

  // --- BattleView ---

  float animate(FighterId who, const std::string& animation) override;
  void stand(FighterId who) override;
  void moveTo(FighterId who, engine::Point position, float seconds) override;

  void logAction(FighterId who, const Data::BattleAction& action, int round) override {
    logAction_(who, action, round);
  }
  void playSkillSound(FighterId who, int skillId) override;
  void playAttackSound(FighterId who) override;
  void playEffectAt(FighterId target, const std::string& effect, float secondsUntilStart) override;
  void throwAt(FighterId who, FighterId target, float secondsUntilRelease, float flightSeconds) override;

  void showHit(FighterId who, const Data::BattleTarget& hit) override;
  void showGain(FighterId who, int value, bool isLife) override;
  void clearNumbers() override;

  void showLife(FighterId who, int life, int maxLife) override;
  void showEnergy(FighterId who, int energy, int maxEnergy) override;
  void showStates(FighterId who, uint32_t mask) override;
  void hurt(FighterId who) override;
  void die(FighterId who) override;
  void dieStanding(FighterId who) override;

 private:
  void addFighter(FighterId who, const Fighter& fighter);

  // Returns the fighter's node, or null if his team has no fighter at this place.
  FighterNode* findNode(FighterId who) const {
    return nodes_[static_cast<size_t>(who.side)][static_cast<size_t>(who.place)].get();
  }
  template <class Function>
  void forEachFighterNode(Function function) const {
    for (const auto& team : nodes_) {
      for (const auto& node : team) {
        if (node) function(*node);
      }
    }
  }

  LogAction logAction_;
  std::array<std::array<engine::Ref<FighterNode>, kFightersOnASide>, 2> nodes_;  // indexed by side and place
  bool isSoundOn_ = true;
};

}  // namespace Halvorn
