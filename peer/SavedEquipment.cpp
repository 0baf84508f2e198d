#include "peer/SavedEquipment.h"

#include <array>

#include "peer/Properties.h"
#include "peer/Things.h"
#include "peer/World.h"

namespace peer {
namespace {

// The corrections that were made already. Each one is made for the equipment of all roles together.
struct MadeCorrections {
  static constexpr const char* kName = "renewal";

  // Whether correctPiece() was called for all pieces.
  bool ofPieces = false;
  // Whether all pieces have the main properties that follow from the present tables. These tables have changed twice.
  // The second change, from which this field has its name, was only about pieces from the forge.
  bool ofForgedPieces = false;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(MadeCorrections, ofPieces, ofForgedPieces)
};

// Corrects the stats and the best enhancement of a piece.
void correctPiece(const World& world, Equipment& piece, Random& random) {
  // On older servers, pieces from mails, gift codes and gift packages had no stats.
  const bool hasStats = piece.stats != std::array<int32_t, 4>{};
  if (!hasStats) rollStats(world, piece, random);

  // Best enhancements no longer raise the property `Hitting`.
  uint8_t& bestProperty = piece.best[0];
  if (bestProperty == Properties::Hitting) bestProperty = Properties::Toughness;
}

}  // namespace

void updateSavedEquipment(World& world) {
  MadeCorrections& corrections = world.shared<MadeCorrections>();
  const bool arePiecesCorrected = corrections.ofPieces;
  const bool areMainPropertiesCorrected = corrections.ofForgedPieces;
  corrections = {.ofPieces = true, .ofForgedPieces = true};

  // The correction of the main properties is the newest one. So if it was made, the other one was, too.
  if (areMainPropertiesCorrected) return;

  for (const auto& [id, savedRole] : world.roles.all()) {
    if (savedRole.equipment.empty()) continue;

    // The role's id is the seed, so its new stats don't depend on the other roles.
    Random random(id);
    Role& role = *world.roles.find(id);  // the same role, but not const
    for (Equipment& piece : role.equipment) {
      if (!arePiecesCorrected) correctPiece(world, piece, random);
      setMainValues(world, piece);
    }
  }
}

}  // namespace peer
