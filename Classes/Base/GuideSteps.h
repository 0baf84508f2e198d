#pragma once

#include "Classes/Base/Guide.h"

// Parts of the beginner's guide that only its mask (GuideMask.cpp) and its steps (GuideSteps.cpp) use.
namespace Halvorn {

// Steps that only GuideMask.cpp and GuideSteps.cpp use. State/Guide.h has the steps that other screens use, too.
namespace GuideStep {
constexpr uint16_t First = 2001;  // first step in the table
constexpr uint16_t FirstBoss = 2009;
constexpr uint16_t LastOfFirstSequence = 2020;
constexpr uint16_t LastOfPartnerSequence = 2104;
}  // namespace GuideStep

// The phases of a step: first the tutor speaks until the player taps anywhere, then a finger points at the target.
enum class GuidePhase { Speaking, Pointing };
inline GuidePhase guidePhase() { return g_guide.bIsFirstStep ? GuidePhase::Pointing : GuidePhase::Speaking; }
inline void setGuidePhase(GuidePhase phase) { g_guide.bIsFirstStep = phase == GuidePhase::Pointing; }

// Whether the player is in a battle against a boss whom the guide has told him to challenge.
inline bool isGuideBossUndecided() { return g_guide.bStartNewMission; }
inline void setGuideBossUndecided(bool isUndecided) { g_guide.bStartNewMission = isUndecided; }

// Returns whether the current step asks for an action in a popup. All other actions are on pages.
bool isGuideActionInPopup();

// Returns whether the current step belongs to a sequence.
bool isInGuideSequence();

// Ends the sequence of the current step, even if it has more steps. Does nothing if the step belongs to no sequence.
void endGuideSequence();

}  // namespace Halvorn
