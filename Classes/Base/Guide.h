#pragma once

#include <array>
#include <cstdint>

#include "Classes/GameLogic/State/Guide.h"

// The beginner's guide (the tutorial). Its current step is g_guide.GuideId. The step's row in the step table
// (CFreshmanGuideData) has the text that the tutor speaks and the place that the player should tap.
//
// A mask covers every screen and lets only this tap pass. The screen that receives the tap reports the action:
//
//   completeGuideAction(GuideAction::OpenSkills);
//
// If the current step asks for this action, the guide goes on to the next step.
namespace Halvorn {

using Data::g_guide;

// --- Saved progress ---
// The progress has the current step, g_wHeroHasBeenPointed and the flags. Each account has its own on each game server.

// Unused by the game. It stays because the saved files have a field for it.
inline uint16_t g_wHeroHasBeenPointed = 0;

// Flags of the guide (not of a guild) and of the screens, by GuideFlag.
inline std::array<uint16_t, 20> g_GuildFlag{};

// Indexes of g_GuildFlag. Saved files use the same numbers, so an index never changes. A new flag takes an unused one.
enum GuideFlag : size_t {
  FirstSequenceDone = 0,
  PartnerSequenceDone = 1,
  SecondBossPending = 2,  // the player lost the guide's battle against the second boss, and has not won since
  ArenaSeen = 10,
  BossSeen = 11,       // the world boss
  DuelFought = 12,     // the guided duel in the arena
  FunctionsTold = 13,  // highest level whose new features were announced
  AnnouncedRole = 14,  // role for which FunctionsTold counts: the low 16 bits of its id
};

// Reads the account's progress on the selected server. If there is none, the flags are cleared and the current step
// stays. Returns false if the account's file is missing or damaged.
bool g_ReadGuideNum();
void g_WriteGuideNum();

// --- Mask ---

// Shows the mask of the current step, or updates the open mask. Removes the mask if the step table lacks the step, or
// if g_bAddGrayLayerLater is set.
void g_AddGrayLayer();
void g_RemoveGrayLayer();

// True while the level report is open. The mask has to wait, because it would take the tap that closes the report. The
// report shows the mask when it closes.
inline bool g_bAddGrayLayerLater = false;

// Returns whether the player sees the mask. It can be open and hidden, see CGrayBackground.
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
  OpenPieces,  // the list of equipment
  OpenBag,
  OpenLineup,
  OpenGoldDraw,  // the draw for ingots
  MeetHero,      // close the popup of a drawn hero
  OpenHeroPicker,
  PickHero,
  SaveLineup,
  UnfoldPartners,  // open the list of partners
  FieldPartner,    // send a partner into battle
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

// Starts the next step if the current one asks for the action. Otherwise nothing happens.
void completeGuideAction(GuideAction action);

// Makes `step` the current step, saves it and shows its mask. If the step table has no more rows for the step's
// sequence, the sequence ends instead, so that the next one can begin.
void startGuideStep(uint16_t step);

// --- Events that the guide reacts to ---

// Call this when the hub is loaded. Reads the progress, and skips the first steps for players of level 4 or higher.
void beginGuide();

// Call this when the hub is shown. Continues the guide there, or repeats the steps that the player left unfinished.
void guideNewcomer();

// Call this when a battle's result is shown. Some missions and levels start a new sequence of steps.
void passGuideAfterBattle(int mission);

// Call this when a battle against a chapter's boss has ended. The guide leads the player back to the first boss until
// he is beaten. The second boss is far too strong for beginners: after a defeat, the guide skips to the last step of
// the sequence. The skipped step follows when the player beats this boss later.
void bossFought(int chapter, bool won);

// Call this when the game closes. If the guide has asked for a battle and the player has chosen one, the battle counts
// as finished. The guide then continues after the battle at the next start.
void passGuideBattle();

}  // namespace Halvorn
