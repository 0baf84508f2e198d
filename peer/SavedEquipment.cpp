#include "peer/SavedEquipment.h"

#include <array>
#include <utility>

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
  // Whether the main properties of all pieces match the present tables. The name of this field comes from the last
  // change of these tables, which was only about pieces from the forge.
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
  constexpr MadeCorrections kAll{.ofPieces = true, .ofForgedPieces = true};
  const MadeCorrections earlier = std::exchange(world.shared<MadeCorrections>(), kAll);

  // The correction of the main properties is the newest one. So if it was made earlier, the other one was, too.
  if (earlier.ofForgedPieces) return;

  for (const auto& [id, savedRole] : world.roles.all()) {
    if (savedRole.equipment.empty()) continue;

    // The role's id is the seed, so its new stats don't depend on the other roles.
    Random random(id);
    Role& role = *world.roles.find(id);  // the same role, but not const
    for (Equipment& piece : role.equipment) {
      if (!earlier.ofPieces) correctPiece(world, piece, random);
      setMainValues(world, piece);
    }
  }
}

}  // namespace peer
