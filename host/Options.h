#pragma once

#include <optional>
#include <string>

// The command-line options of the desktop program.
struct Options {
  std::string contentFolder = "content";  // contains the game's files
  std::string dataFolder;                 // for files that the game writes; "" for the user's data folder

  // Size of the window in pixels, or 0 to choose a size that fits the display.
  int width = 0;
  int height = 0;

  // Speed of the game compared to real time. Null for the usual speed: see Desktop.
  std::optional<float> speed;

  // Account that is logged in at once: "NAME:PASSWORD", or only "NAME". "" if the player logs in himself.
  std::string account;

  std::string tourFile;    // tour to play, after which the program ends; "" for none
  std::string layoutFile;  // layout to show instead of the game; "" for none

  bool isHeadless = false;  // draws in memory instead of a window
  bool isVerbose = false;   // writes more details to the game's log
  bool isHelp = false;      // readOptions has printed the help, and nothing else is to be done
};

// Reads the command line. Returns null, after printing the reason and the help, if an option is wrong.
std::optional<Options> readOptions(int count, char** arguments);
