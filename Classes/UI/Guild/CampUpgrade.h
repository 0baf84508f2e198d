#pragma once

#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Ref.h"

// The upgrade of the guild's trade camp to its next level. Two popups offer it: CGHBusinessMainLayer and CGHCampLayer.
// Officers and the leader can upgrade the camp, and the guild's fund pays.
namespace Halvorn {

// Nodes in which a popup offers the upgrade.
struct CampUpgradeNodes {
  // Caption of the price. If the camp has the highest level, the caption says so.
  engine::Ref<engine::Label> caption;
  engine::Ref<engine::Label> price;
  engine::Ref<engine::Button> button;
  // Says who can upgrade the camp. Ordinary members see it in place of the other nodes.
  engine::Ref<engine::Label> note;
};
void showCampUpgrade(const CampUpgradeNodes& nodes);

// Handles a tap on CampUpgradeNodes::button: requests the upgrade, or shows a tip with the reason why it isn't
// possible.
void onCampUpgradeTapped();

}  // namespace Halvorn
