#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "Classes/GameLogic/State/Guide.h"

// The beginner's guide (the tutorial) leads new players through the game in steps. The current step is g_guide.GuideId.
// The step table (CFreshmanGuideData) has a row for each step, with the text that the tutor speaks and the place that
// the player should tap. Steps that belong together are a sequence. Between two sequences, the guide shows nothing.
//
// The guide's mask covers every screen and lets only the right tap pass. The screen that receives this tap reports what
// the player has done:
//
//   completeGuideAction(GuideAction::OpenSkills);
//
// If the current step asks for this action, the next step begins.
namespace Halvorn {

using Data::g_guide;

// --- Saved progress ---
// Each account has its own progress on each game server: the current step, and the values below.

// Unused. It is still here because the saved files have a field for it.
inline uint16_t g_wHeroHasBeenPointed = 0;

// Flags of the beginner's guide, by GuideFlag. They have nothing to do with guilds, so use them as `guideFlags`.
inline std::array<uint16_t, 20> g_GuildFlag{};
inline constexpr auto& guideFlags = g_GuildFlag;

// Indexes of guideFlags. Players have saved their flags under these indexes, so none of them may change. A new flag
// gets an unused index.
enum GuideFlag : size_t {
  FirstSequenceDone = 0,
  PartnerSequenceDone = 1,
  SecondBossPending = 2,  // the player lost this battle

  // Flags for features that the player has already tried.
  ArenaSeen = 10,
  BossSeen = 11,    // the world boss
  DuelFought = 12,  // the guided duel

  // The level up to which new features were announced, and the low 16 bits of the id of the role that has seen these
  // announcements. They are numbers, not flags.
  LastAnnouncedLevel = 13,
  AnnouncedRole = 14,
};

// Reads the account's progress on the selected server. If none is saved, clears the flags and keeps the current step.
// Returns false if the account's file is missing or damaged.
bool g_ReadGuideNum();
void g_WriteGuideNum();

// --- Mask ---

// True while the popup for a new level is open (CPlayerShengJiLayer). During this time, the mask stays closed, because
// it would take the tap that closes the popup. After this tap, the popup opens the mask again.
inline bool g_bAddGrayLayerLater = false;

// Shows the current step in the mask, and opens the mask if it is closed. Closes the mask instead if the step table has
// no row for the step, or while g_bAddGrayLayerLater is true.
void g_AddGrayLayer();

// Closes the mask.
void g_RemoveGrayLayer();

// Returns whether the player sees the mask. While the player can't do the current step, the open mask is invisible.
bool isGuideShown();

// --- Steps ---

// Actions that steps ask for. Several steps can ask for the same action.
enum class GuideAction {
  OpenHub,
  OpenBattles,
  FinishBattle,
  OpenMap,
  ChooseChapter,
  ChallengeBoss,
  OpenHeroes,
  OpenEquipment,  // the list of equipment
  OpenBag,
  OpenLineup,
  OpenIngotDraw,  // the draw for ingots
  MeetHero,       // close the popup of a drawn hero
  OpenHeroPicker,
  PickHero,
  SaveLineup,
  OpenPartnerList,
  FieldPartner,  // send a partner into battle
  OpenSkills,
  ChangeSkills,
  PickSkill,
  SaveSkills,
  OpenExploration,
  Explore,
  OpenFinds,  // the rewards of the exploration
  OpenArena
};

// Returns whether the current step asks for the action.
bool guideAwaits(GuideAction action);

// Starts the next step if the current step asks for the action. Otherwise does nothing.
void completeGuideAction(GuideAction action);

// Makes `step` the current step, saves it and shows it in the mask.
//
// Ends the step's sequence instead if the step table has no rows for this step and the later ones of the sequence. The
// player can't complete steps without rows, so the guide would never get beyond them.
void startGuideStep(uint16_t step);

// --- Events that the guide reacts to ---

// Call this once, when the hub is loaded. Reads the progress. Players of level 4 or higher skip the first sequence,
// because they have come far without it.
void initializeGuide();

// Call this each time the hub is shown. Continues the guide there. If the current step belongs to another page, goes
// back to an earlier step, which leads the player from the hub to that page.
void resumeGuideInHub();

// Call this when a battle's result is shown. Starts the sequence that begins after this mission or at the player's
// level. If there is none, completes the action FinishBattle.
void continueGuideAfterBattle(int mission);

// Call this when a battle against a chapter's boss has ended. If the guide has asked for this battle, continues the
// guide:
//
// - After a defeat by the first boss, the guide leads the player back to him, until the player wins.
// - The second boss is far too strong for beginners. After a defeat, the guide shows the last step of the sequence. If
//   the player beats this boss later, the guide then shows the step for winners.
void onBossBattleEnded(int chapter, bool won);

// Call this when the game closes. If the current step asks for a battle that the player has already chosen, the guide
// continues after this battle at the next start.
void completeGuideBattleOnExit();

}  // namespace Halvorn
