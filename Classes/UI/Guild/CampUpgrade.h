#pragma once

#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Ref.h"

// The next level of the guild's trade camp, which two screens offer. Officers and the leader can buy it from the
// guild's fund.
namespace Halvorn {

// The nodes of a screen that show the next level.
struct CampUpgradeNodes {
  engine::Ref<engine::Label> caption;
  engine::Ref<engine::Label> price;
  engine::Ref<engine::Button> button;
  engine::Ref<engine::Label> note;  // replaces the others for ordinary members
};
void showCampUpgrade(const CampUpgradeNodes& nodes);

// Handles a tap on the button: requests the next level, or shows a tip with the reason why the guild can't build it.
void raiseCamp();

}  // namespace Halvorn
