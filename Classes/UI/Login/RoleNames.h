#pragma once

#include <string>

namespace Halvorn {

// Whether a typed text must not go to the server: it is empty, or has a sign or word in it that is not allowed.
bool g_IsIncludeForbidWords(const std::string& text);

// Whether a role can have that name; a tip says why not.
bool checkRoleName(const std::string& name);
bool checkNameLength(const std::string& name);

// Asks the server for a new role. False, and a tip, for a name that it can't have or without a connection.
bool askForRole(const std::string& name, int race);

}  // namespace Halvorn
