#pragma once

#include <optional>
#include <string>

// The command-line options of the desktop program. The help in Options.cpp explains them to users.
struct Options {
  std::string contentFolder = "content";  // folder with the game's files
  std::string dataFolder;                 // folder for files that the game writes; "" for the user's data folder

  // Size of the window in pixels, or 0 for a size that fits the display.
  int width = 0;
  int height = 0;

  // Speed of the game compared to real time. If it is null, the class Desktop chooses a speed.
  std::optional<float> speed;

  // Account for an automatic login: "NAME:PASSWORD", or only "NAME". "" if the player logs in on the login page.
  std::string account;

  std::string tourFile;    // tour to play before the program exits; "" for none
  std::string layoutFile;  // layout to show instead of the game; "" for none

  bool isHeadless = false;  // draws in memory instead of a window
  bool isVerbose = false;   // writes more details to the game's log
  bool isHelp = false;      // the user wanted only the help, which readOptions has printed
};

// Reads the arguments of the program. Returns null if one is wrong, after printing what is wrong and the help.
std::optional<Options> readOptions(int count, char** arguments);
