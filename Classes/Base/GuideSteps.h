#pragma once

#include "Classes/Base/Guide.h"

// Parts of the beginner's guide that only its mask (GuideMask.cpp) and its steps (GuideSteps.cpp) use.
namespace Halvorn {

// Steps that the mask treats in a special way. State/Guide.h has more of them.
namespace GuideStep {
constexpr uint16_t FirstBoss = 2009;
constexpr uint16_t LastOfFirstSequence = 2020;
constexpr uint16_t LastOfPartnerSequence = 2104;
}  // namespace GuideStep

// The phases of a step: first the tutor speaks until the player taps anywhere, then a finger points at the target.
enum class GuidePhase { Speaking, Pointing };
inline GuidePhase guidePhase() { return g_guide.bIsFirstStep ? GuidePhase::Pointing : GuidePhase::Speaking; }
inline void setGuidePhase(GuidePhase phase) { g_guide.bIsFirstStep = phase == GuidePhase::Pointing; }

// Whether the player has challenged a boss as the guide asked, and the battle is still undecided.
inline bool isGuideBossUndecided() { return g_guide.bStartNewMission; }
inline void setGuideBossUndecided(bool isUndecided) { g_guide.bStartNewMission = isUndecided; }

// Returns whether the current step asks for an action in a popup, not on a page.
bool isGuideActionInPopup();

// Returns whether the current step is in a sequence: a series of steps that belong together. Between two sequences, the
// guide shows nothing.
bool isInGuideSequence();

// Ends the sequence of the current step, even if some of its steps are left. Without a sequence nothing happens.
void endGuideSequence();

}  // namespace Halvorn
