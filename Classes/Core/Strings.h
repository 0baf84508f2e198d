#pragma once

#include <cstdint>
#include <string>

#include "Classes/Core/CharBuffer.h"
#include "Classes/Core/Charset.h"
#include "Classes/Core/Format.h"

// The string table: every text that the player sees, by number.
namespace Halvorn {

void initializeGameString();  // (re)reads the table

// Never null, and valid for the whole run; "" when the table has no such entry.
const char* GameString(uint32_t id);

// The text of that number with values put in.
template <class... Values>
std::string gameText(uint32_t id, Values... values) {
  return formatText(GameString(id), values...);
}

}  // namespace Halvorn
