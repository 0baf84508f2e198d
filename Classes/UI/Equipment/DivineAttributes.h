#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Classes/GameLogic/GameObject.h"

// A *divine piece* is a piece of equipment with one or two divine attributes, which are special properties. An
// attribute has stages, and each stage has an id. When the player feeds other divine pieces to a piece, it gets
// experience and reaches higher stages. The experience only counts for the stage of the first attribute.
namespace Halvorn {

struct _SArtifactBasedata;

inline bool isDivinePiece(const Data::CEquip& piece) { return piece.divine[0] != 0; }
inline bool hasTwoDivineAttributes(const Data::CEquip& piece) { return piece.divine[1] != 0; }

// Returns a stage by its id. Returns null for the id 0, which stands for no attribute, and for an unknown id.
const _SArtifactBasedata* findDivineStage(int32_t stageId);

// Returns the description of a stage, without numbers. Returns "" for the id 0.
std::string divineDescription(uint16_t stageId);

// Returns the effect that a piece has at these stages, and the enhancement that the lead hero's ten pieces need for it,
// such as "暴击伤害 +5%（主角十件装备强化 +1）". The second id is 0 for a piece with one attribute. Returns "" if the
// first id is 0.
std::string divineEffect(const std::array<uint16_t, 2>& stageIds);

// --- Experience ---

// Returns the experience that leads from the piece's stage to the next one, or 0 at the highest stage.
int32_t experienceToNextDivineStage(const Data::CEquip& piece);

// Returns the experience that another piece gets if this one is fed to it.
int32_t divineFeedingValue(const Data::CEquip& piece);

// Returns the experience that the piece still needs to reach the highest stage.
int32_t missingDivineExperience(const Data::CEquip& piece);

}  // namespace Halvorn
