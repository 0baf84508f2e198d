#pragma once

#include <string>

// Name of the node that contains the question.
inline constexpr const char* kQuitQuestionNode = "quitQuestion";

// Asks the player, above all screens, whether to quit the game. If the question is open already, closes it instead, so
// that the key that opens the question also closes it.
void toggleQuitQuestion(const std::string& title, const std::string& question);
