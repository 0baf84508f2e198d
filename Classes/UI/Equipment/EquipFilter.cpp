/*
 * Tests pieces against the bag's filter and names the active choice, where 0 switches the kind or
 * quality test off.
 */
#include "Classes/UI/Equipment/EquipFilter.h"

#include "Classes/Core/Strings.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {
namespace {

constexpr int kHighestQuality = 6;

// Returns the quality under which the filter shows the piece.
int qualityForFilter(const Data::CEquip& piece) {
  // A divine piece of quality 4 is thus found under 6 and not under 4.
  return isDivinePiece(piece) ? kHighestQuality : piece.GetItemQuality();
}

}  // namespace

bool EquipFilter::matches(const Data::CEquip& piece) const {
  const bool isWorn = piece.GetOwner() != nullptr;
  if (isWorn && !includesWornPieces) return false;
  if (kind != 0 && piece.GetEquipType() != kind) return false;
  return quality == 0 || qualityForFilter(piece) == quality;
}

std::string EquipFilter::title() const {
  constexpr uint32_t kFilter = 913;
  // If both are set, the title names only the quality, although matches() tests both.
  if (quality != 0) return qualityName(quality);
  if (kind != 0) return equipKindName(kind);
  return GameString(kFilter);
}

const char* EquipFilter::qualityName(int quality) {
  constexpr uint32_t kFirstQuality = 799, kHighestQualityAndDivine = 2187;
  // Qualities 1 to 5 use the consecutive text ids 799 to 803, but 6 has its own.
  if (quality == kHighestQuality) return GameString(kHighestQualityAndDivine);
  return GameString(kFirstQuality + static_cast<uint32_t>(quality) - 1);
}

}  // namespace Halvorn
