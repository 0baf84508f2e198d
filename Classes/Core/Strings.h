#pragma once

#include <cstdint>
#include <string>

#include "Classes/Core/CharBuffer.h"
#include "Classes/Core/Charset.h"
#include "Classes/Core/Format.h"

// The string table: all texts that the player sees, by text id.
namespace Halvorn {

// Reads the table. The game calls this function when it starts, and again after an update.
void initializeGameString();

// Returns the text with this id, which stays valid until the game ends. Returns "" for id 0 and for an empty entry, and
// "error string" if the id is higher than those of the table.
const char* GameString(uint32_t id);

// Returns the text with this id. Its directives, such as "%d", are replaced by the values.
template <class... Values>
std::string gameText(uint32_t id, Values... values) {
  return formatText(GameString(id), values...);
}

}  // namespace Halvorn
