#pragma once

#include <cstdint>
#include <string>

// Checks of typed texts, and the creation of a role.
namespace Halvorn {

struct _CreateRoleInfo;

// Returns whether a typed text must not be sent to the servers, because it is empty or contains a forbidden character
// or word. The name of a role, the player's signature and chat messages must pass this check.
bool isTextForbidden(const std::string& text);
// Another name of isTextForbidden. It is kept for code that builds on the client.
inline bool g_IsIncludeForbidWords(const std::string& text) { return isTextForbidden(text); }

// These functions return whether a role can have the name. If not, they show a tip with the reason.
// requireValidNameLength checks only the length.
bool requireValidRoleName(const std::string& name);
bool requireValidNameLength(const std::string& name);

namespace Sex {
enum : uint8_t { Female = 0, Male = 1 };
}

// Returns the table row with the pictures and texts for a new role of this character class and this sex. Returns null
// if the table lacks this row.
const _CreateRoleInfo* findRoleChoice(int characterClass, uint8_t sex);

// Requests a new role of this character class. Sends nothing, and returns false, if the name isn't allowed or if there
// is no connection. A tip then gives the reason.
bool requestNewRole(const std::string& name, int characterClass);

}  // namespace Halvorn
