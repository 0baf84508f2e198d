#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleField.h"
#include "Classes/UI/Battle/BattleLog.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The heart of the game: asks the server for a battle, plays it back, tells what it brought, waits, and asks again, for
// as long as the player is in the game and whatever other page is shown.
class CBattleLayer : public CGameLayer {
 public:
  CBattleLayer();
  void onNodeLoaded() override;
  void onEnter() override;

  // Each frame of the game.
  void updateBattle(float dt);

  // Plays the record that has arrived.
  void InitializeBattaleInfo();
  // Waits for what is left until the next battle. The server's refusal of an early one brings it here again.
  void CheckBattleStatus();
  void BuyFastBattleTimes();
  // Keeps the loot that waits for the end of the battle, before a new one brings its own.
  void takeLoot();

 private:
  enum class Cycle { Waiting, Requested, Playing };

  int secondsLeft() const;
  void OnRequestBattle();  // each second of the wait
  void RequestBattle();
  void BattleEnd();
  void tellVictory();
  void tellRewards();
  void tellDrops();
  void tellBoxes();
  void tellAction(FighterId who, const Data::BattleAction& action, int round);
  void tellEncounter();
  LogLine countdown() const;

  Team playersTeam(bool first) const;
  Team monsters() const;
  Team opponents() const;

  void OnBtn_WorldMap_Click();
  void OnBtn_FastFight_Click();

  OpenScreen<CBattleLayer> open_;
  Part<engine::Layer> m_FightLayer{this, "m_FightLayer"};
  Part<engine::Layer> m_ContentLayer{this, "m_ContentLayer"};
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Label> m_pNextChallenge1{this, "m_pNextChallenge1"};
  Part<engine::Label> labelPreLevel{this, "labelPreLevel"};
  Part<engine::Label> labelNextLevel{this, "labelNextLevel"};
  Part<engine::Node> m_pBmfTime{this, "m_pBmfTime"};
  engine::Ref<BattleField> field_;
  engine::Ref<BattleLog> log_;
  BattlePlayback playback_;

  Cycle cycle_ = Cycle::Waiting;
  float clock_ = 0;     // of the present step of the cycle, in seconds
  float endDelay_ = 0;  // since the last action
  Data::PlayerNumbers::Drops loot_;
  std::vector<std::array<uint32_t, 5>> lootEquips_;
  std::vector<GameNet::_t_SOpenBoxInfo> boxes_;
};

extern CBattleLayer* g_pBattleLayer;

}  // namespace Halvorn
