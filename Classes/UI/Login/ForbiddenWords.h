#pragma once

#include <string>

namespace Halvorn {

// Whether a typed text must not go to the server: it is empty, or has a sign or word in it that is not allowed.
bool g_IsIncludeForbidWords(const std::string& text);

}  // namespace Halvorn
