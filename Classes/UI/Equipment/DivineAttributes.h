#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Classes/GameLogic/GameObject.h"

// Divine attributes: special properties that some pieces of equipment have. These are the *divine pieces*. An attribute
// has stages, and each stage has an id. Experience raises the stage, and a piece gets experience when the player feeds
// other divine pieces to it.
//
// A piece can have two attributes. Its experience only counts for the stage of the first one.
namespace Halvorn {

struct _SArtifactBasedata;

// Returns a stage by its id. Returns null for the id 0, which stands for no attribute, and for an unknown id.
const _SArtifactBasedata* findDivineStage(int32_t stageId);

// Returns the description of a stage, without numbers. Returns "" for the id 0.
std::string divineText(uint16_t stageId);

// Returns the effect of a piece's stages, and the enhancement that the lead hero's ten pieces need for it: "暴击伤害
// +5%（主角十件装备强化 +1）". The second id can be 0. If the first one is 0, the text is empty.
std::string divineEffect(const std::array<uint16_t, 2>& stageIds);

// --- Experience ---

// Returns the experience between the piece's stage and the next one, or 0 at the highest stage.
int32_t divineStep(const Data::CEquip& piece);

// Returns the experience that the piece gives if it is fed to another one.
int32_t divineExperience(const Data::CEquip& piece);

// Returns the experience that the piece lacks to the highest stage.
int32_t divineExperienceLeft(const Data::CEquip& piece);

}  // namespace Halvorn
