#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/BattleField.h"
#include "Classes/UI/Battle/BattleLog.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Battle/PartnerList.h"
#include "engine/BitmapLabel.h"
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
  void onExit() override;
  void updateLayer() override;  // the partners

  // Each frame of the game.
  void updateBattle(float dt);

  // Plays the record that has arrived. One that is still being played comes to its end first.
  void InitializeBattaleInfo();
  void replay();  // of the last one, which changes nothing more
  bool isPlaying() const { return cycle_ == Cycle::Playing; }
  bool isRequested() const { return cycle_ == Cycle::Requested; }  // the next battle's record is on its way
  int secondsLeft() const;                                         // until the next battle may begin
  // Waits for what is left until the next battle. The server's refusal of an early one brings it here again.
  void CheckBattleStatus();
  // The server may have refused what the player has chosen. Then the chapter's next battle need not wait for it.
  void refuseChallenge();
  // The chapter has become easy: its boss could be challenged. A defeat can end that, but not begin it.
  void BtnTipBlink(bool canBegin = true);

 private:
  enum class Cycle { Waiting, Requested, Playing };

  void OnRequestBattle();  // each second of the wait
  void RequestBattle();
  LogLine countDown();
  void showTitle();
  void showOwnTeam();
  void showLevels(int chapter);

  void tellEncounter();
  void tellAction(FighterId who, const Data::BattleAction& action, int round);
  void BattleEnd();
  void tellWhoWon(bool won);
  void tellVictory(const std::vector<LogLine>& loot);
  void tellRewards();
  void tellRobbery();
  void tellDuel(bool won);
  void returnToArena();

  void showTipPanel(bool shown);
  void OnBtn_WorldMap_Click();
  void OnBtn_Tips_Click();
  void OnBtn_FastFight_Click();
  void buyFastBattle();
  void OnBtn_Select_Open_Click();

  GlobalScreenPointer<CBattleLayer> globalPointer_;
  Part<engine::Layer> m_FightLayer{this, "m_FightLayer"};
  Part<engine::Layer> m_ContentLayer{this, "m_ContentLayer"};
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Label> m_pNextChallenge1{this, "m_pNextChallenge1"};  // in the wait
  Part<engine::Label> m_pNextChallenge2{this, "m_pNextChallenge2"};  // in the battle
  Part<engine::BitmapLabel> m_pBmfTime{this, "m_pBmfTime"};
  Part<engine::Node> nodeLevels{this, "nodeLevels"};
  Part<engine::Label> labelPreLevel{this, "labelPreLevel"};
  Part<engine::Label> labelNextLevel{this, "labelNextLevel"};
  Part<engine::Node> nodeBossTitle{this, "nodeBossTitle"};
  Part<engine::Node> spriteSkull{this, "spriteSkull"};
  Part<engine::Button> m_BtnTip{this, "m_BtnTip"};
  Part<engine::Label> labelBOSSWord{this, "labelBOSSWord"};
  Part<engine::Button> m_BtnFastFight{this, "m_BtnFastFight"};
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};
  engine::Ref<BattleField> field_;
  engine::Ref<BattleLog> log_;
  engine::Ref<CMercenaryTableViewBigLayer> partners_;
  BattlePlayback playback_;

  Cycle cycle_ = Cycle::Waiting;
  float clock_ = 0;           // of the present step of the cycle, in seconds
  float endDelay_ = 0;        // since the last action
  bool firstBattle_ = false;  // since the player came here
  bool isReplay_ = false;
  bool hasFought_ = false;  // since the login

  // Of the battle that is played: what its end will need, whatever arrives in the meantime.
  BattleLoot loot_;
  Data::Against against_{};
};

extern CBattleLayer* g_pBattleLayer;

}  // namespace Halvorn
