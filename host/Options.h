#pragma once

#include <optional>
#include <string>

// What the desktop program was asked for on its command line.
struct Options {
  bool help = false;                // was asked for, and has been given
  bool headless = false;            // draws offscreen
  bool verbose = false;             // writes every detail into the log
  std::string content = "content";  // folder of the game's files
  std::string data;                 // folder that the game may write to; the user's own by default
  std::string tour;                 // file of steps to play, then the program ends
  std::string account;              // "NAME:PASSWORD" to log in at once
  std::string layout;               // file to show instead of the game
  std::optional<float> speed;       // of the game's clock against the real one
  int width = 0, height = 0;        // of the window; by default as the display has room
};

// None, after saying how it is used, when the arguments make no sense.
std::optional<Options> readOptions(int count, char** arguments);
