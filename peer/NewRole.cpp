#include "peer/NewRole.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <utility>

#include "peer/Area.h"

namespace peer {
namespace {

constexpr uint8_t kFirstNonAscii = 0x80;

// Returns the length of the UTF-8 character that begins with this byte, or 0 if no character can begin with it.
size_t characterLength(uint8_t firstByte) {
  // Lowest first bytes of the characters with two, three and four bytes, and the highest first byte of all.
  constexpr uint8_t kTwoBytes = 0xC2, kThreeBytes = 0xE0, kFourBytes = 0xF0, kHighest = 0xF4;
  if (firstByte < kFirstNonAscii) return 1;
  if (firstByte < kTwoBytes || firstByte > kHighest) return 0;
  if (firstByte < kThreeBytes) return 2;
  return firstByte < kFourBytes ? 3 : 4;
}

// Returns whether a character of this length can stand for this code point. UTF-8 forbids surrogates, and characters
// that are longer than necessary. Saved files can't contain them, so a name with one of them would change at a restart.
bool isAllowedCodePoint(uint32_t codePoint, size_t length) {
  constexpr uint32_t kLowestByLength[] = {0, 0x80, 0x800, 0x10000};
  constexpr uint32_t kFirstSurrogate = 0xD800, kLastSurrogate = 0xDFFF, kLastCodePoint = 0x10FFFF;
  const bool isTooLong = codePoint < kLowestByLength[length - 1];
  const bool isSurrogate = kFirstSurrogate <= codePoint && codePoint <= kLastSurrogate;
  return !isTooLong && !isSurrogate && codePoint <= kLastCodePoint;
}

// Removes the first character from a UTF-8 text, and returns its code point. Returns nothing if the character is
// invalid or incomplete.
std::optional<uint32_t> takeCharacter(std::string_view& text) {
  const auto firstByte = static_cast<uint8_t>(text.front());
  const size_t length = characterLength(firstByte);
  if (length == 0 || length > text.size()) return std::nullopt;

  // The first byte of a longer character begins with as many 1 bits as the character has bytes, and then a 0. The mask
  // removes them.
  const uint32_t mask = length == 1 ? 0x7Fu : 0x7Fu >> length;
  uint32_t codePoint = firstByte & mask;
  for (const char byte : text.substr(1, length - 1)) {
    const bool isContinuation = (byte & 0xC0) == 0x80;
    if (!isContinuation) return std::nullopt;
    codePoint = codePoint << 6 | (byte & 0x3Fu);
  }
  if (!isAllowedCodePoint(codePoint, length)) return std::nullopt;

  text.remove_prefix(length);
  return codePoint;
}

// Returns whether the character can be seen. With spaces of any width or with marks that have no width, a name could
// look empty, or like the name of another player.
bool isVisible(uint32_t character) {
  if (character < kFirstNonAscii) return std::isgraph(static_cast<int>(character)) != 0;

  constexpr std::pair<uint32_t, uint32_t> kInvisibleRanges[] = {
      {0x80, 0xA0},      // control characters, no-break space
      {0xAD, 0xAD},      // soft hyphen
      {0x115F, 0x1160},  // Hangul fillers
      {0x2000, 0x200F},  // spaces, direction marks
      {0x2028, 0x202F},  // separators, direction marks
      {0x205F, 0x206F},  // mathematical space, invisible operators
      {0x3000, 0x3000},  // ideographic space
      {0x3164, 0x3164},  // Hangul filler
      {0xFE00, 0xFE0F},  // variation selectors
      {0xFEFF, 0xFEFF},  // zero-width no-break space
      {0xFFA0, 0xFFA0},  // halfwidth Hangul filler
  };
  return std::ranges::none_of(kInvisibleRanges, [&](const auto& range) {
    const auto [first, last] = range;
    return first <= character && character <= last;
  });
}

}  // namespace

bool isValidName(std::string_view name, size_t maxSize) {
  constexpr size_t kMinSize = 4;
  if (name.size() < kMinSize || name.size() > maxSize) return false;

  while (!name.empty()) {
    const std::optional<uint32_t> character = takeCharacter(name);
    if (!character || !isVisible(*character)) return false;
  }
  return true;
}

Role& makeRole(World& world, const std::string& account, const Character& character) {
  Role& role = world.roles.create(account, character.name);
  role.sex = character.sex;
  role.race = character.race;

  constexpr int16_t kLeadHeroSlot = 0, kPartnerSlot = 1;
  const uint16_t leadHeroId = character.race;  // there is one lead hero for each character class
  addHero(world, role, leadHeroId).position = kLeadHeroSlot;
  for (const uint16_t id : startingPartners(world)) {
    const bool isChosen = id == character.partner;
    addHero(world, role, id).position = isChosen ? kPartnerSlot : Hero::kOutsideLineup;
  }
  callAreas(&Area::onRoleCreated, world, role);
  startNewDayIfDue(world, role);
  return role;
}

void prepareTour(World& world, const std::filesystem::path& patch) {
  const std::string account = "tour";
  world.accounts.logIn(account, "tour123", "");
  const std::vector<Role*> roles = world.roles.of(account);
  Role& role = roles.empty() ? makeRole(world, account, {.name = "云游客"}) : *roles.front();

  auto changes = readJson<nlohmann::json>(patch);
  if (!changes.is_object()) throw std::runtime_error(patch.string() + " holds no changes of a role");
  try {
    // The field "world" changes the state that all roles share. All other fields belong to the role.
    if (const auto worldChanges = changes.find("world"); worldChanges != changes.end()) {
      world.change(*worldChanges);
      changes.erase(worldChanges);
    }
    world.roles.change(role, changes);

    // The patch needn't contain the main properties of new equipment, because they follow from the tables.
    for (Equipment& piece : role.equipment) {
      const bool hasMainProperties = piece.main[0].property != 0;
      if (!hasMainProperties) setMainValues(world, piece);
    }
  } catch (const std::exception& error) {
    throw std::runtime_error(patch.string() + ": " + error.what());
  }
}

}  // namespace peer
