#pragma once

#include <string>

// Paths of the files that the tests read, and of the programs that they run. They are defined in Places.cpp.in only.
// All other files are the same in each build folder, so that a compiler cache can reuse their results.
extern const std::string kSourceFolder, kContentFolder, kGameProgram, kPeerProgram;
