#pragma once

#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Ref.h"

// Upgrades the guild's trade camp to its next level. Officers and the leader can do this, and the guild's fund pays.
// Two popups offer it: CGHBusinessMainLayer and CGHCampLayer.
namespace Halvorn {

// The nodes of a popup that show the next level and its price.
struct CampUpgradeNodes {
  engine::Ref<engine::Label> caption;
  engine::Ref<engine::Label> price;
  engine::Ref<engine::Button> button;
  // Says who can upgrade the camp. Ordinary members see it in place of the other nodes.
  engine::Ref<engine::Label> note;
};
void showCampUpgrade(const CampUpgradeNodes& nodes);

// Handles a tap on the button: requests the upgrade, or shows a tip with the reason why it isn't possible.
void onCampUpgradeTapped();

}  // namespace Halvorn
