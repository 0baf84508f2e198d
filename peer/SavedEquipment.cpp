#include "peer/SavedEquipment.h"

#include <array>

#include "peer/Fight.h"
#include "peer/Things.h"
#include "peer/World.h"

namespace peer {
namespace {

// The corrections that were made already.
struct Renewal {
  static constexpr const char* kName = "renewal";
  bool ofPieces = false;        // missing and outdated values of all pieces
  bool ofForgedPieces = false;  // main values, after the tables of forged pieces had changed
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Renewal, ofPieces, ofForgedPieces)
};

void correctPiece(const World& world, Equipment& piece, Random& random) {
  // Pieces from mails, gift codes and gift packages had no stats.
  const bool hasStats = piece.stats != std::array<int32_t, 4>{};
  if (!hasStats) rollStats(world, piece, random);

  // The best enhancement no longer offers this property.
  uint8_t& bestProperty = piece.best[0];
  if (bestProperty == Properties::Hitting) bestProperty = Properties::Toughness;
}

}  // namespace

void updateSavedEquipment(World& world) {
  Renewal& made = world.shared<Renewal>();
  const bool arePiecesCorrect = made.ofPieces;
  const bool areMainValuesCorrect = made.ofForgedPieces;
  made = {.ofPieces = true, .ofForgedPieces = true};
  if (areMainValuesCorrect) return;

  for (const auto& [id, savedRole] : world.roles.all()) {
    if (savedRole.equipment.empty()) continue;
    Random random(id);
    Role& role = *world.roles.find(id);
    for (Equipment& piece : role.equipment) {
      if (!arePiecesCorrect) correctPiece(world, piece, random);
      setMainValues(world, piece);
    }
  }
}

}  // namespace peer
