#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/BattleField.h"
#include "Classes/UI/Battle/BattleLog.h"
#include "Classes/UI/Battle/BattlePlayback.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "Classes/UI/Battle/PartnerList.h"
#include "engine/BitmapLabel.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The battle page. It shows the player's battles one after another, with a log below the battlefield. Between two
// battles, it counts down the seconds until the next one. The battles also continue while another page is shown.
class CBattleLayer : public CGameLayer {
 public:
  CBattleLayer();
  void onNodeLoaded() override;
  // The page enters the scene once after the login, and leaves it at the logout.
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;

  // Continues the battles by `dt` seconds. Called in each frame, whatever page is shown.
  void updateBattle(float dt);

  // Plays back the battle whose record has just arrived. If another battle is still played back, it ends at once.
  void playRecord();
  void InitializeBattaleInfo() { playRecord(); }
  // Plays back the last record again. This time, the battle changes nothing and brings nothing.
  void replay();

  // Waits until the next battle may begin, unless a battle is played back. Also called when the server has refused a
  // battle because it was too early. Then this battle is requested again.
  void waitForNextBattle();
  void CheckBattleStatus() { waitForNextBattle(); }
  // Called when the server has refused a request, which was probably the one for the chosen battle. Requests an idle
  // battle in its place, without waiting for a reply any longer.
  void refuseChallenge();

  bool isPlaying() const { return phase_ == Phase::Playing; }
  // Returns whether a battle is requested, but its record hasn't arrived yet.
  bool isRequested() const { return phase_ == Phase::Requested; }
  // Returns the seconds until the next battle may begin.
  int secondsLeft() const;

  // Shows or hides the boss hint: a button that appears when the idle battles have become so easy that the player can
  // challenge the chapter's boss.
  void BtnTipBlink();

 private:
  // Phases of each battle.
  enum class Phase { Waiting, Requested, Playing };

  // --- The wait for a battle (BattleLayer.cpp)
  void updateWaiting();
  void updateRequested();
  void updatePlaying(float dt);
  void OnRequestBattle();  // called each second of the wait
  void RequestBattle();
  LogLine showCountdown();
  void showTeamBeforeBattle();

  // --- Titles
  void showTitle();
  void showNextBattle(const NextBattle::Title& next, bool isAnnouncedDuringBattle);
  void showLevels(int chapter);
  void showBossHint(bool isShown);

  // --- The end of a battle (BattleResult.cpp)
  void BattleEnd();
  void applyVictory(const std::vector<LogLine>& lootLines);
  void logRewards(const std::vector<LogLine>& lootLines);
  void logRobbery();
  void logSeasonChanges(bool isWon);
  void showResultTip(bool isWon);
  void updateArena();

  // --- Buttons
  void OnBtn_WorldMap_Click();
  void OnBtn_Tips_Click();  // the boss hint
  void OnBtn_FastFight_Click();
  void OnBtn_Select_Open_Click();  // the list of partners

  GlobalScreenPointer<CBattleLayer> globalPointer_;

  // Places for the battlefield, the log and the list of partners.
  Part<engine::Layer> m_FightLayer{this, "m_FightLayer"};
  Part<engine::Layer> m_ContentLayer{this, "m_ContentLayer"};
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};

  // The current battle: its title, the sign of a boss, and the player levels for which its chapter is meant.
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Node> nodeBossTitle{this, "nodeBossTitle"};
  Part<engine::Node> spriteSkull{this, "spriteSkull"};  // replaced by an animated skull
  Part<engine::Node> nodeLevels{this, "nodeLevels"};
  Part<engine::Label> labelPreLevel{this, "labelPreLevel"};
  Part<engine::Label> labelNextLevel{this, "labelNextLevel"};

  // The next battle, as it is announced during the wait and during a battle, and the countdown.
  Part<engine::Label> m_pNextChallenge1{this, "m_pNextChallenge1"};
  Part<engine::Label> m_pNextChallenge2{this, "m_pNextChallenge2"};
  Part<engine::BitmapLabel> m_pBmfTime{this, "m_pBmfTime"};

  // The boss hint and its caption, and the button for quick battles.
  Part<engine::Button> m_BtnTip{this, "m_BtnTip"};
  Part<engine::Label> labelBOSSWord{this, "labelBOSSWord"};
  Part<engine::Button> m_BtnFastFight{this, "m_BtnFastFight"};

  engine::Ref<BattleField> field_;
  engine::Ref<BattleLog> log_;
  engine::Ref<CMercenaryTableViewBigLayer> partners_;
  BattlePlayback playback_;

  Phase phase_ = Phase::Waiting;
  float timer_ = 0;  // seconds since the phase has begun, or since its last update
  // Whether any battle has been played back. Until then, the battlefield shows the player's own team.
  bool hasPlayed_ = false;
  // Whether the next battle is the first one since the page has entered the scene. It begins with a pause.
  bool isFirstBattle_ = false;

  // Values for the end of the current battle. Loot and opponent are copies, because messages about the next battle can
  // arrive before.
  BattleLoot loot_;
  Data::Against against_{};
  bool isReplay_ = false;
  float secondsSinceLastAction_ = 0;
};

extern CBattleLayer* g_pBattleLayer;

}  // namespace Halvorn
