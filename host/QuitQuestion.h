#pragma once

#include <string>

// Name of the node that toggleQuitQuestion adds to the scene.
inline constexpr const char* kQuitQuestionNode = "quitQuestion";

// Shows the question whether to quit the game, above all screens. If the question is open already, closes it instead:
// the same key that opens the question then also closes it.
void toggleQuitQuestion(const std::string& title, const std::string& question);
