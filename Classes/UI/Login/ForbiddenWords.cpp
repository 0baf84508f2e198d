/*
 * Searches a text for unwanted pieces as plain byte sequences, first from the fixed list below and
 * then from the word table of the game data, and stops at the first one found.
 */
#include "Classes/UI/Login/ForbiddenWords.h"

#include <algorithm>

#include "Classes/Data/GameDataManager.h"

namespace Halvorn {
namespace {

// Signs that mean something to servers and to the chat, and what game masters call themselves. The last three are words
// in an old character set.
constexpr const char* g_ExceptWords[] = {"/",
                                         "*/",
                                         "\\",
                                         " ",
                                         "`",
                                         "'",
                                         "-",
                                         "=",
                                         "%",
                                         ";",
                                         "(",
                                         ")",
                                         "+",
                                         ">",
                                         "<",
                                         "[",
                                         "]",
                                         "GM",
                                         "gm",
                                         "\xC2\xA3\xC2\xAB\xC2\xA3\xC3\x95",
                                         "\xC2\xA3\xC3\x81\xC2\xA3\xC3\x8C",
                                         "\xC3\x94\xC2\xBA\xC3\x9F\xC3\x94\xC2\xBA\xE2\x89\xA0"};

}  // namespace

bool g_IsIncludeForbidWords(const std::string& text) {
  const auto occurs = [&](const auto& word) { return text.find(word) != text.npos; };
  // A word counts wherever it stands, even inside another: "BIGMAN" is refused because it contains
  // "GM". Case matters, so "Gm" passes the fixed list. The table must not contain an empty word,
  // because find() locates that in every text and every name would be refused. The order matters
  // only for speed: the short fixed list can spare the walk through the table.
  return text.empty() || std::ranges::any_of(g_ExceptWords, occurs) ||
         std::ranges::any_of(CGameDataManager::Instance->getRidOfSensenitiveWord.words(), occurs);
}

}  // namespace Halvorn
