#pragma once

#include <vector>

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

// The battle page. It plays the player's battles back one after another, with a log below the battlefield. Between two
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

  // Plays back the battle whose record has just arrived (Data::g_BattleData). If the playback of the former battle is
  // still running, ends it at once.
  void playRecord();
  // Plays back the last record again. A replay brings no rewards and no progress.
  void replay();

  // Begins the countdown to the next battle. Does nothing while a battle is played back.
  //
  // Call this also when the server has refused the requested battle because the request came too early. The page then
  // requests the same battle again after the countdown.
  void waitForNextBattle();
  // Call this when the server has refused a request, but none is pending. Requests for battles never count as pending,
  // so the server has probably refused the battle that the player has chosen. The page then gives up this battle, and
  // requests an idle battle instead.
  void onChallengeRefused();

  bool isPlaying() const { return phase_ == Phase::Playing; }
  // Returns whether a battle is requested, but its record hasn't arrived yet.
  bool isRequested() const { return phase_ == Phase::Requested; }
  // Returns the seconds that the countdown shows, or 0 after its end.
  int secondsUntilNextBattle() const;

  // Shows the *boss hint* or hides it. The boss hint is a button that appears when the player wins nearly all idle
  // battles of the chapter. It says that he can challenge the chapter's boss.
  void updateBossHint();

  // --- Other names of functions in this class, kept for code that builds on the client ---

  void InitializeBattaleInfo() { playRecord(); }
  void BattleEnd() { endBattle(); }
  void CheckBattleStatus() { waitForNextBattle(); }
  void OnRequestBattle() { updateCountdown(); }
  void BtnTipBlink() { updateBossHint(); }

 private:
  // The phases of each battle: the countdown, the wait for its record, and the playback.
  enum class Phase { Waiting, Requested, Playing };

  // --- The phases of a battle ---
  void updateWaiting();
  void updateRequested();
  void updatePlaying(float dt);
  void updateCountdown();
  void RequestBattle();
  void showTeamBeforeBattle();

  // --- Countdown and titles ---
  void showSecondsLeft(int seconds);
  void showTitles();
  void showTitle(const NextBattle::Title& shown);
  void showLevels(int chapter);
  void announceDuringWait(const NextBattle::Title& next);
  void announceDuringBattle(const NextBattle::Title& next, int currentChapter);

  // --- The end of a battle (defined in BattleResult.cpp) ---
  void endBattle();
  void handleResult(const std::vector<LogLine>& lootLines);
  void showResult(bool isWon);
  void applyVictory(const std::vector<LogLine>& lootLines);
  void logRewards(const std::vector<LogLine>& lootLines);
  void logRobbery();
  void logSeasonChanges(bool isWon);
  void updateArena();

  // --- Buttons ---
  void showBossHint(bool isShown);
  void OnBtn_WorldMap_Click();
  void OnBtn_Tips_Click();  // tap on the boss hint
  void OnBtn_FastFight_Click();
  void OnBtn_Select_Open_Click();  // toggles the list of partners

  GlobalScreenPointer<CBattleLayer> globalPointer_;

  // Placeholders for the battlefield, the log and the list of partners.
  Part<engine::Layer> m_FightLayer{this, "m_FightLayer"};
  Part<engine::Layer> m_ContentLayer{this, "m_ContentLayer"};
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};

  // The title of the current battle, with a skull beside it if the opponent is a chapter's boss.
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Node> nodeBossTitle{this, "nodeBossTitle"};
  Part<engine::Node> spriteSkull{this, "spriteSkull"};  // replaced by an animated skull

  // The player levels for which the chapter is meant: the lowest and the highest one.
  Part<engine::Node> nodeLevels{this, "nodeLevels"};
  Part<engine::Label> labelPreLevel{this, "labelPreLevel"};
  Part<engine::Label> labelNextLevel{this, "labelNextLevel"};

  // The countdown, and two announcements of the next battle: the first one is shown during the countdown, and the
  // second one during a battle.
  Part<engine::BitmapLabel> m_pBmfTime{this, "m_pBmfTime"};
  Part<engine::Label> m_pNextChallenge1{this, "m_pNextChallenge1"};
  Part<engine::Label> m_pNextChallenge2{this, "m_pNextChallenge2"};

  // The boss hint and its caption, and the button for quick battles.
  Part<engine::Button> m_BtnTip{this, "m_BtnTip"};
  Part<engine::Label> labelBOSSWord{this, "labelBOSSWord"};
  Part<engine::Button> m_BtnFastFight{this, "m_BtnFastFight"};

  engine::Ref<BattleField> field_;
  engine::Ref<BattleLog> log_;
  engine::Ref<CMercenaryTableViewBigLayer> partners_;
  BattlePlayback playback_;

  Phase phase_ = Phase::Waiting;
  // Stopwatch in seconds. In the phase Requested, it runs since the request. In the other phases, it restarts each
  // second, when the countdown and the titles are updated.
  float timer_ = 0;
  // Whether any battle has begun. Until then, the battlefield shows only the player's own team.
  bool hasPlayed_ = false;
  // Whether the next battle begins with a pause, in which the player can look at the teams. Only the first battle after
  // the page has entered the scene does.
  bool pausesNextBattle_ = false;

  // Values for the end of the current battle. They are stored when the battle begins, because messages about the next
  // battle can arrive before the current one ends.
  BattleLoot loot_;
  Data::Against against_{};
  bool isReplay_ = false;

  float secondsSincePlaybackEnd_ = 0;  // 0 until the playback ends
};

extern CBattleLayer* g_pBattleLayer;

}  // namespace Halvorn
