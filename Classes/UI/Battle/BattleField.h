#pragma once

#include <array>
#include <functional>
#include <string>

#include "Classes/UI/Battle/BattleUnit.h"

namespace Halvorn {

// The sounds of a plain attack, and of a death; none for who falls in silence.
std::string attackSound(const Fighter& fighter);
std::string deathSound(const Fighter& fighter);

// The field of the battle screen: shows what the playback tells.
class BattleField : public engine::Node, public BattleView {
 public:
  // Hears the course of the battle in words.
  using Teller = std::function<void(FighterId who, const Data::BattleAction& action, int round)>;
  explicit BattleField(Teller teller) : teller_(std::move(teller)) {}

  void enter(const BattlePlayback& playback);
  void calm();  // the battle is over
  void CleanHeadStone();
  void sortByDepth();  // whoever acts covers the others, and then whoever stands lower
  void setSounds(bool audible) { audible_ = audible; }

  float animate(FighterId who, const std::string& animation) override;
  void stand(FighterId who) override;
  void moveTo(FighterId who, engine::Point place, float seconds) override;
  void announceSkill(FighterId who, int skillId) override;
  void castOn(FighterId target, const std::string& effect, float delay) override;
  void throwAt(FighterId who, FighterId target, float delay, float seconds) override;
  void strike(FighterId who) override;
  void tell(FighterId who, const Data::BattleAction& action, int round) override { teller_(who, action, round); }
  void showHit(FighterId target, const Data::BattleTarget& hit) override;
  void showGain(FighterId who, int value, bool isLife) override;
  void clearNumbers() override;
  void showLife(FighterId who, int life, int maxLife) override;
  void showRage(FighterId who, int rage, int maxRage) override;
  void hurt(FighterId who) override;
  void die(FighterId who) override;
  void wither(FighterId who) override;
  void showStates(FighterId who, uint32_t mask) override;

 private:
  BattleUnit* unit(FighterId who) const {
    return units_[static_cast<size_t>(who.side)][static_cast<size_t>(who.place)].get();
  }
  template <class Do>
  void each(Do apply) const {
    for (const auto& team : units_) {
      for (const auto& one : team) {
        if (one) apply(*one);
      }
    }
  }

  Teller teller_;
  std::array<std::array<engine::Ref<BattleUnit>, kFightersOnASide>, 2> units_;
  bool audible_ = true;
};

}  // namespace Halvorn
