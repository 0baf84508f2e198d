#pragma once

#include <array>
#include <cstdint>

#include "Classes/GameLogic/State/Guide.h"

// The beginner's guide. Each step (g_guide.GuideId) has a row in the table of tutorial steps; its mask lies over every
// screen and lets only the tap pass that the step asks for. The screen that gets this tap says what the player has
// done:
//
//   completeGuideAction(GuideAction::OpenSkills);
namespace Halvorn {

using Data::g_guide;

// What is remembered besides the step, for each account and game server: whether the player was shown a hero, and flags
// of the guide and the screens.
inline uint16_t g_wHeroHasBeenPointed = 0;
inline std::array<uint16_t, 20> g_GuildFlag{};
// All of them. Players have saved them by these numbers: a new flag takes a free one, and the others keep theirs.
enum GuideFlag : size_t {
  FirstStepsDone = 0,  // the first sequence has ended
  PartnersKnown = 1,   // and that of the partners
  SecondBossOwed = 2,  // the victory over him
  ArenaSeen = 10,
  BossSeen = 11,
  DuelFought = 12,     // the guided one
  FunctionsTold = 13,  // up to which level the player has heard of new functions
  ToldRole = 14,       // and with which of the account's roles
};

// Takes over what the account's file knows of the selected server. False without a sound file.
bool g_ReadGuideNum();
void g_WriteGuideNum();

// Shows the mask of the current step, or changes the one that shows. While the level-up report is open it has to wait,
// and the report shows it in the end.
void g_AddGrayLayer();
void g_RemoveGrayLayer();
bool isGuideShown();  // and speaks alone; the mask may also be out of the way
inline bool g_bAddGrayLayerLater = false;

// Makes that the current step, saves it and shows its mask.
void startGuideStep(uint16_t step);

// What the guide asks for, some of it at several steps.
enum class GuideAction {
  ComeHome,
  OpenBattles,
  FinishBattle,
  OpenMap,
  ChooseChapter,
  ChallengeBoss,
  OpenHeroes,
  OpenPieces,
  OpenBag,
  OpenLineup,
  OpenGoldDraw,
  MeetHero,
  OpenHeroPicker,
  PickHero,
  SaveLineup,
  UnfoldPartners,
  FieldPartner,
  OpenSkills,
  ChangeSkills,
  PickSkill,
  SaveSkills,
  OpenExploration,
  Explore,
  OpenFinds,
  OpenArena
};
bool guideAwaits(GuideAction action);
bool isGuideInPopup();                         // what it asks for is done in one, and not on a page
void completeGuideAction(GuideAction action);  // leads on, where the guide has waited for it

// A battle's result is shown: it may begin a sequence of steps.
void passGuideAfterBattle(int mission);

// The hub is loaded: reads the progress. Who has come far without the guide goes on without it.
void beginGuide();
// The hub is shown: leads on from there, or into what the player left half done.
void guideNewcomer();

// A battle against a chapter's boss is over: the guide may have waited for it. It leads to the first boss until he is
// beaten. The second one is far too strong for newcomers: whoever loses hears the last words there, and the guide goes
// on when he has beaten him at last.
void bossFought(int chapter, bool won);

// The game ends. A battle that the guide had asked for counts as fought, and next time the guide goes on after it.
void passGuideBattle();

}  // namespace Halvorn
