#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "Classes/UI/Hub/Markers.h"

// The buttons of the hub and of the player's card, which lead to all features of the game.
namespace Halvorn {

// Condition that the player must meet to open a feature.
struct Requirement {
  enum Kind {
    None,
    Level,       // the player's level
    CombatPower  // the lead hero's combat power
  } kind = None;

  // The required number, or a function that returns it from the tables.
  std::variant<int, int (*)()> number = 0;

  // Id of the tip for players who don't meet the requirement. If the text contains %d, the tip shows the required
  // number there.
  uint32_t tipText = 0;

  // Returns the required number.
  int requiredNumber() const;
  bool isMet() const;
};

// Requirements that other screens mention, too.
constexpr int kArenaCombatPower = 1000;  // combat power
constexpr int kGuildLevel = 18;

// A button, as a row of the table in HubButtons.cpp.
struct HubButton {
  // Name of the button's node.
  const char* name;
  // Name of the button's handler in layouts. Other screens pass this name to openFromHub.
  const char* handler;

  // --- Effect of a tap

  // Condition for opening the feature.
  Requirement requirement = {};
  // Id of the page that opens.
  int page = 0;
  // Function that is called instead, for features that need more than a page.
  void (*open)() = nullptr;

  // --- Appearance of the buttons that code creates

  enum Parent {
    InLayout,  // a layout contains the button, so the other fields of this group aren't needed
    OnHub,
    UnderPanel,  // on the hub, but hidden while the panels are open
    InHorizontalPanel,
    InVerticalPanel
  } parent = InLayout;
  engine::Point position = {};
  const char* picture = nullptr;  // see hubPicture
  uint32_t caption = 0;           // text id

  // Picture that replaces `picture` until the player meets the requirement `brightFrom`. This can differ from the
  // requirement for opening the feature.
  const char* darkPicture = nullptr;
  Requirement brightFrom = {};

  // --- Conditions

  // Returns whether the button is shown. A button without this function is always shown.
  bool (*isShown)() = nullptr;

  // The button has this marker while isMarked returns true. A button without this function never has a marker.
  Marker marker = Marker::Glow;
  bool (*isMarked)() = nullptr;
};

// Returns the table of all buttons.
const std::vector<HubButton>& hubButtons();

// Returns the file of a button's picture.
std::string hubPicture(const char* name);

// Shows or hides the buttons of a screen, and updates their pictures and markers.
void updateHubButtons(const engine::Node& screen);

// Does the same as a tap on the button, for other screens that lead to the feature:
//
//   openFromHub("OnMain_Shop_Click");
//
// Does nothing if the button is hidden, or while the season's popup covers the hub. If the player doesn't meet the
// requirement, only shows a tip.
void openFromHub(std::string_view handler);
void openFromHub(const HubButton& button);

// Returns whether the player meets the requirement of the button with this handler. If not, shows a tip.
bool requireHubFeature(std::string_view handler);

}  // namespace Halvorn
