#pragma once

#include <string>

inline constexpr const char* kQuitQuestion = "quitQuestion";  // the node

// Asks over the whole stage whether to quit, in the game's own look. Asking again takes the question back.
void askToQuit(const std::string& title, const std::string& question);
