#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "Classes/UI/Hub/Markers.h"

// What opens from the hub. Each feature is a row: its button, what it asks of the player, what opens, and when it wants
// attention.
namespace Halvorn {

// What a feature asks of the player; the tip, which may have a place for the number, is for those who lack it.
struct Gate {
  enum What { Nothing, Level, BattleValue } asks = Nothing;  // the battle value is that of the lead hero
  std::variant<int, int (*)()> number = 0;
  uint32_t tip = 0;

  int needed() const;
  bool isOpen() const;
};

constexpr int kArenaBattleValue = 1000, kGuildLevel = 18;

struct HubButton {
  const char* name;     // of the button, here or in a layout
  const char* handler;  // by which layouts and other screens call it

  Gate gate = {};

  int page = 0;              // that opens
  void (*open)() = nullptr;  // in its place, for popups and what takes more

  // For buttons that are not in a layout.
  enum Parent {
    Layout,
    Hub,
    Covered,  // on the hub, where an open panel lies above it
    Across,   // these two are the panels that pop out
    Upwards
  } parent = Layout;
  engine::Point place = {};  // of its middle
  const char* picture = nullptr;
  const char* dark = nullptr;  // the picture as long as it is not bright
  Gate bright = {};
  uint32_t caption = 0;

  bool (*isShown)() = nullptr;  // always, when there is none
  Marker marker = Marker::Glow;
  bool (*isMarked)() = nullptr;
};

const std::vector<HubButton>& hubButtons();

std::string hubPicture(const char* name);

// Shows the buttons of that screen, or hides them, with the looks and the markers that they should have now.
void updateHubButtons(const engine::Node& screen);

// Does what a tap on the button does, for other screens that lead to a feature: openFromHub("OnMain_Shop_Click").
void openFromHub(std::string_view handler);
void openFromHub(const HubButton& button);
// Whether the player may open it already; a tip says what it asks when not.
bool isOpenFromHub(std::string_view handler);

// The board with the events that run now, and with what the server has to say.
void openAnnouncements();
void closeAnnouncements();
void openNotice();

// Closes the popups that belong to the hub alone.
void closeHubPopups();

// The season of duels between servers lies between the hub and its bars.
bool isCrossRealmOpen();
void closeCrossRealm();

// The reincarnation chapters take the place of the bottom bar.
bool isReincarnationOpen();

}  // namespace Halvorn
