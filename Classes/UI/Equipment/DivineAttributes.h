#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Classes/GameLogic/GameObject.h"

// A *divine piece* is a piece of equipment with one or two divine attributes, which are special properties. Each
// attribute has reached a certain *stage*, and a higher stage has a stronger effect. Each stage has an id.
//
// A divine piece gains experience when the player feeds other divine pieces to it. The experience raises the stage of
// its first attribute. The second attribute never rises.
namespace Halvorn {

struct _SArtifactBasedata;

inline bool isDivinePiece(const Data::CEquip& piece) { return piece.divine[0] != 0; }
inline bool hasTwoDivineAttributes(const Data::CEquip& piece) { return piece.divine[1] != 0; }

// Returns a stage by its id. Returns null for the id 0, which stands for no attribute, and for an unknown id.
const _SArtifactBasedata* findDivineStage(int32_t stageId);

// Returns the description of a stage, without numbers. Returns "" for the id 0.
std::string divineDescription(uint16_t stageId);

// Returns a text with the effects of two stages, and with their condition: all ten pieces of the lead hero need a
// certain enhancement. An example is "暴击伤害 +5%（主角十件装备强化 +1）". For a piece with one attribute, the second
// id is 0. Returns "" if the first id is 0.
std::string divineEffect(const std::array<uint16_t, 2>& stageIds);

// --- Experience ---

// Returns the experience that a piece must gain between its present stage and the next one, or 0 at the highest stage.
// CEquip::divineExperience is the experience that it has gained in its present stage.
int32_t experienceToNextDivineStage(const Data::CEquip& piece);

// Returns the experience that another piece gets if this one is fed to it.
int32_t divineFeedingValue(const Data::CEquip& piece);

// Returns the experience that the piece still needs to reach the highest stage.
int32_t missingDivineExperience(const Data::CEquip& piece);

}  // namespace Halvorn
