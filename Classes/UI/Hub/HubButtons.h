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

  // The required level or combat power, or a function that returns it from the tables.
  std::variant<int, int (*)()> number = 0;

  // Id of the tip for players who don't meet the requirement. The tip shows the required level or combat power in place
  // of %d.
  uint32_t tipText = 0;

  // Returns the required level or combat power.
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
  // Id of the page that opens. Not used if the button has the function `open`.
  int page = 0;
  // Opens a feature that needs more than a page.
  void (*open)() = nullptr;

  // --- Appearance of the buttons that code creates

  enum Parent {
    InLayout,  // the layout defines the appearance
    OnHub,
    UnderPanel,  // on the hub, but hidden while the panels are open
    InHorizontalPanel,
    InVerticalPanel
  } parent = InLayout;
  engine::Point position = {};
  const char* picture = nullptr;  // see hubPicture
  uint32_t caption = 0;           // text id

  // Picture that the button has in place of `picture` until the player meets the requirement `brightFrom`. The
  // requirement for opening the feature can be another one.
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

// Opens the feature of a button on the hub, like a tap on this button. Other screens call this with the button's
// handler:
//
//   openFromHub("OnMain_Shop_Click");
//
// If the player doesn't meet the button's requirement, only shows a tip. Does nothing if the button is hidden, or while
// the season's popup covers the hub.
void openFromHub(std::string_view handler);
void openFromHub(const HubButton& button);

// Returns whether the player meets the requirement of the button with this handler. If not, shows a tip.
bool requireHubFeature(std::string_view handler);

}  // namespace Halvorn
