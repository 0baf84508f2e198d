#pragma once

#include <string>

// Where this build has what the tests read and run. Only Places.cpp.in knows the folders' names, so the compiler's
// cache serves all other files to every worktree.
extern const std::string kSourceFolder, kContentFolder, kGameProgram, kPeerProgram;
