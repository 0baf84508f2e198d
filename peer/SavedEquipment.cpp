#include "peer/SavedEquipment.h"

#include <array>

#include "peer/Fight.h"
#include "peer/Things.h"
#include "peer/World.h"

namespace peer {
namespace {

// The corrections that were made already. Each one is made for the equipment of all roles together.
struct MadeCorrections {
  static constexpr const char* kName = "renewal";

  // The random attributes and the best enhancement, see correctPiece().
  bool ofPieces = false;
  // The main properties. Their values in the tables have changed twice: first for all pieces, and then for those that
  // the forge makes.
  bool ofForgedPieces = false;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(MadeCorrections, ofPieces, ofForgedPieces)
};

void correctPiece(const World& world, Equipment& piece, Random& random) {
  // On older servers, pieces from mails, gift codes and gift packages had no random attributes.
  const bool hasStats = piece.stats != std::array<int32_t, 4>{};
  if (!hasStats) rollStats(world, piece, random);

  // Best enhancements no longer raise the property `Hitting`.
  uint8_t& bestProperty = piece.best[0];
  if (bestProperty == Properties::Hitting) bestProperty = Properties::Toughness;
}

}  // namespace

void updateSavedEquipment(World& world) {
  MadeCorrections& corrections = world.shared<MadeCorrections>();
  const bool arePiecesCorrect = corrections.ofPieces;
  const bool areMainPropertiesCorrect = corrections.ofForgedPieces;
  corrections = {.ofPieces = true, .ofForgedPieces = true};

  // The correction of the main properties is the newest one. So if it was made, all others were, too.
  if (areMainPropertiesCorrect) return;

  for (const auto& [id, savedRole] : world.roles.all()) {
    if (savedRole.equipment.empty()) continue;

    // The role's id is the seed, so its new attributes don't depend on the other roles.
    Random random(id);
    Role& role = *world.roles.find(id);  // the same role, but not const
    for (Equipment& piece : role.equipment) {
      if (!arePiecesCorrect) correctPiece(world, piece, random);
      setMainValues(world, piece);
    }
  }
}

}  // namespace peer
