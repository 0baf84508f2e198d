#pragma once

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/UI/Battle/BattlePlayback.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "peer/World.h"
#include "tests/support/Places.h"
#include "tests/world/PlayedWorld.h"

// Measures how long the client needs to play back a fight. Uses the client's own playback and figures, but draws
// nothing.
class MeasuredPlayback : Halvorn::BattleView {
 public:
  MeasuredPlayback() {
    static const bool isReady = [] {
      engine::files::setRoots({kContentFolder});
      Halvorn::CGameDataManager::StaticInit();
      Halvorn::tables().InitAllData();
      return engine::director().view().open({.headless = true});
    }();
    if (!isReady) throw std::runtime_error("can't open a view without a window");
  }

  struct Result {
    double seconds = 0;  // time until the client shows the winner
    int blows = 0;
  };
  // Plays back the fight in these messages. `role` is the player who has received them.
  Result play(const peer::Role& role, const std::vector<peer::Packet>& packets) {
    constexpr float kSecondsPerFrame = 1 / 60.0f, kSecondsBeforeResult = 1.5f;
    read(role, packets);
    Halvorn::BattlePlayback playback(*this);
    playback.start(record_, left_, right_, leftIsFirst_);
    Result result{.seconds = kSecondsBeforeResult};
    for (const auto& round : record_.rounds) {
      result.blows += round.count;
    }
    while (!playback.hasEnded()) {
      playback.step(kSecondsPerFrame);
      result.seconds += kSecondsPerFrame;
    }
    return result;
  }

 private:
  void read(const peer::Role& role, const std::vector<peer::Packet>& packets) {
    record_ = {};
    left_ = {};
    right_ = {};
    for (const peer::Packet& packet : packets) {
      peer::Reader in(packet.body);
      if (idOf(packet) == message::FightUnits) readUnits(role, in);
      if (idOf(packet) == message::FightRounds) readRounds(in);
    }
    if (record_.isBoss()) {
      // The boss and his followers have the last slots, but readUnits() has given them the first ones.
      std::rotate(right_.begin(), right_.end() - Halvorn::Data::CBattleData::kBossIndex, right_.end());
    }
    leftIsFirst_ = hasLeftTeamFirstSlots();
  }
  // Returns whether the player's team has the slots 0 to 7 in the record. In a duel, the stronger team has them, and no
  // message says which one this is. But the last hit of a fight always strikes a hero of the losing team.
  bool hasLeftTeamFirstSlots() const {
    constexpr int kFirstSlotOfSecondTeam = 8;
    const bool hasLeftTeamWon = record_.result > 0;
    std::optional<int> lastHitSlot;
    for (const auto& round : record_.rounds) {
      for (size_t i = 0; i < round.count; ++i) {
        const auto& action = round.actions[i];
        const bool isHit = action.targetCount() > 0 && action.targets[0].value < 0;
        if (isHit) lastHitSlot = action.targets[0].slot;
      }
    }
    if (!lastHitSlot) return true;  // nobody was hit, so the slots don't matter

    const bool hasSecondTeamLost = *lastHitSlot >= kFirstSlotOfSecondTeam;
    return hasLeftTeamWon ? hasSecondTeamLost : !hasSecondTeamLost;
  }
  // Reads the fighters of both teams. The player's heroes come first, in the order of their slots.
  void readUnits(const peer::Role& role, peer::Reader& in) {
    const std::vector<const peer::Hero*> heroes = lineupHeroes(role);
    const size_t count = in.u8();
    for (size_t i = 0; i < count; ++i) {
      const int id = in.u16();
      const int life = static_cast<int>(in.u32());
      in.raw(8);  // life and energy gained each round
      const bool isOwn = i < heroes.size();
      Halvorn::Fighter& fighter = isOwn ? left_[static_cast<size_t>(heroes[i]->position)] : right_[i - heroes.size()];
      fighter = isOwn ? heroFighter(id) : opponentFighter(id);
      fighter.present = true;
      fighter.maxLife = life;
      fighter.life = life;
    }
  }
  static Halvorn::Fighter heroFighter(int id) {
    const auto* hero = Halvorn::tables().heroBaseDataList.GetHeroBaseByID(id);
    Halvorn::Fighter fighter;
    fighter.heroId = hero->id;
    fighter.icon = hero->icon;
    fighter.leaps = hero->distanceAttackType != 0;
    return fighter;
  }
  // Returns a monster, or a hero in a duel. No hero has the id of a monster.
  static Halvorn::Fighter opponentFighter(int id) {
    const auto* monster = Halvorn::tables().monsterBaseDataList.GetMonsterBaseByID(id);
    if (!monster) return heroFighter(id);
    Halvorn::Fighter fighter;
    fighter.icon = monster->picture;
    fighter.leaps = monster->distanceAttackType != 0;
    return fighter;
  }

  void readRounds(peer::Reader& in) {
    constexpr uint8_t kDuel = 2;
    const bool isFirst = in.u8() != 0;
    in.u8();  // number of rounds in this message
    record_.result = in.u8();
    record_.totalRounds = in.u8();
    if (isFirst) {
      const uint8_t fightKind = in.u8();
      if (fightKind == kDuel) {
        in.raw(20);  // unused
      } else {
        record_.pveKind = in.u8();
        record_.info = {.chapterId = in.u16(), .boss = in.u16(), .missionId = in.u16()};
        in.raw(16);  // unused
      }
    }
    while (!in.atEnd()) {
      auto& round = record_.rounds[record_.storedRounds++];
      round.count = in.u8();
      for (size_t i = 0; i < round.count; ++i) {
        auto& action = round.actions[i];
        action.head = {.slot = in.u8(), .skillId = in.u16(), .actorLifeChange = static_cast<int32_t>(in.u32())};
        action.head.targets = static_cast<int8_t>(in.u8());
        in.raw(sizeof action.head.states);
        for (int t = 0; t < action.targetCount(); ++t) {
          action.targets[static_cast<size_t>(t)] = {
              .slot = in.u8(), .flags = in.u8(), .value = static_cast<int32_t>(in.u32())};
        }
      }
    }
  }

  // --- The view ---
  //
  // Only the duration of the animations matters. All other functions of the view draw something or play a sound, so
  // they do nothing here.

  float animate(Halvorn::FighterId who, const std::string& animation) override {
    const Halvorn::Fighter& fighter =
        (who.side == Halvorn::Side::Left ? left_ : right_)[static_cast<size_t>(who.place)];
    const bool isHero = fighter.heroId != 0;
    auto& figure = figures_[{isHero, fighter.icon}];
    if (!figure) figure = isHero ? Halvorn::heroFigure(fighter.icon) : Halvorn::monsterFigure(fighter.icon);
    constexpr float kShortestDuration = 0.1f;  // seconds
    return std::max(figure->duration(animation), kShortestDuration);
  }
  void stand(Halvorn::FighterId) override {}
  void moveTo(Halvorn::FighterId, engine::Point, float) override {}
  void playSkillSound(Halvorn::FighterId, int) override {}
  void playEffectAt(Halvorn::FighterId, const std::string&, float) override {}
  void throwAt(Halvorn::FighterId, Halvorn::FighterId, float, float) override {}
  void playAttackSound(Halvorn::FighterId) override {}
  void logAction(Halvorn::FighterId, const Halvorn::Data::BattleAction&, int) override {}
  void showHit(Halvorn::FighterId, const Halvorn::Data::BattleTarget&) override {}
  void showGain(Halvorn::FighterId, int, bool) override {}
  void clearNumbers() override {}
  void showLife(Halvorn::FighterId, int, int) override {}
  void showEnergy(Halvorn::FighterId, int, int) override {}
  void hurt(Halvorn::FighterId) override {}
  void die(Halvorn::FighterId) override {}
  void dieStanding(Halvorn::FighterId) override {}
  void showStates(Halvorn::FighterId, uint32_t) override {}

  Halvorn::Data::CBattleData record_{};
  Halvorn::Team left_, right_;
  bool leftIsFirst_ = true;
  // Figures by two keys: whether the fighter is a hero, and his icon.
  std::map<std::pair<bool, int>, engine::Ref<engine::Skeleton>> figures_;
};
