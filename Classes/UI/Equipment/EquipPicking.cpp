#include "Classes/UI/Equipment/EquipPicking.h"

#include <algorithm>
#include <iterator>
#include <tuple>
#include <utility>

#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/FirstDaysBonus.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipGodTransformLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "Classes/UI/Equipment/PickedPieces.h"

namespace Halvorn {

using Data::g_player;

void openPickingList(Picking::Purpose purpose, uint64_t divinePieceUid) {
  Game::g_RootScene->ClosePopups();
  openPage<CEquipListLayer>(Picking{.purpose = purpose, .divinePieceUid = divinePieceUid});
}

bool isPicking() {
  const auto* list = findOpenScreen<CEquipListLayer>();
  return list && list->isPicking();
}

void reopenPopup(const Picking& picking) {
  // Each popup empties the list of picked pieces when it is created. So the list is restored afterwards, and the popup
  // is drawn again.
  const std::vector<uint64_t> picked = pickedUids();
  if (picking.purpose == Picking::Furnace) openPopup<CEquipSmeltLayer>();
  if (picking.purpose == Picking::Feeding) openPopup<CEquipGodFeedLayer>(picking.divinePieceUid);
  if (picking.purpose == Picking::Transfer) openPopup<CEquipGodTransformLayer>(picking.divinePieceUid);
  pickedUids() = picked;
  Game::g_RootScene->updateScreens();
}

size_t maxPickedPieces(Picking::Purpose purpose) { return purpose == Picking::Transfer ? 1 : 6; }

namespace {

// Returns whether the player can feed this piece to another divine piece. Pieces with a `star` above 1 can't be food.
// The reason is unknown, and there are no such pieces today.
bool canBeFood(const Data::CEquip& piece) {
  return isDivinePiece(piece) && piece.GetBase() && piece.GetBase()->star <= 1;
}

bool canPick(const Data::CEquip& piece, const Picking& picking) {
  const Data::CEquip* divinePiece = g_player.GetEquip(picking.divinePieceUid);
  const bool isUnused = !piece.GetOwner() && !piece.HasGems();

  switch (picking.purpose) {
    case Picking::Furnace:
      return isUnused && !isDivinePiece(piece);
    case Picking::Feeding:
      return isUnused && &piece != divinePiece && canBeFood(piece);
    case Picking::Transfer:
      return !isDivinePiece(piece) && divinePiece && piece.GetEquipType() == divinePiece->GetEquipType();
    default:
      return false;
  }
}

}  // namespace

std::vector<uint64_t> pickableUids(const Picking& picking) {
  std::vector<const Data::CEquip*> pieces;
  for (const auto& [uid, object] : g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const Data::CEquip&>(*object);
    if (canPick(piece, picking)) pieces.push_back(&piece);
  }

  // The player wants to transfer divine attributes to a good piece, but to smelt or feed bad pieces.
  const bool isBestFirst = picking.purpose == Picking::Transfer;
  exchangeSort(pieces, [isBestFirst](const Data::CEquip* one, const Data::CEquip* other) {
    if (isBestFirst) return one->GetScore() > other->GetScore();
    return one->GetScore() < other->GetScore();
  });

  std::vector<uint64_t> uids;
  std::ranges::transform(pieces, std::back_inserter(uids), &Data::CEquip::uid);
  return uids;
}

// --- Automatic picking ---

void pickSparePieces(const Picking& picking) {
  std::vector<uint64_t> spareUids = pickableUids(picking);
  std::erase_if(spareUids, [](uint64_t uid) { return isWorthKeeping(*g_player.GetEquip(uid)); });

  // Sorts the pieces by their value. The unique id only gives pieces of the same value a fixed order.
  const auto sortKey = [](uint64_t uid) {
    const Data::CEquip* piece = g_player.GetEquip(uid);
    return std::tuple(hasTwoDivineAttributes(*piece), piece->GetItemQuality(), uid);
  };
  std::ranges::sort(spareUids, {}, sortKey);

  const size_t maxPieces = maxPickedPieces(picking.purpose);
  if (spareUids.size() > maxPieces) spareUids.resize(maxPieces);
  pickedUids() = std::move(spareUids);
}

bool hasSparePiece(const Picking& picking) {
  return std::ranges::any_of(pickableUids(picking),
                             [](uint64_t uid) { return !isWorthKeeping(*g_player.GetEquip(uid)); });
}

void onAutoPickTapped(const Picking& picking) {
  constexpr uint32_t kPickByHand = 2224;
  playClickSound();
  pickSparePieces(picking);
  const bool areAllWorthKeeping = pickedUids().empty() && !pickableUids(picking).empty();
  if (areAllWorthKeeping) showTip(kPickByHand);
  Game::g_RootScene->updateScreens();
}

// --- Valuable pieces ---

bool isWorthKeeping(const Data::CEquip& piece) {
  constexpr int kHighEnhancement = 10;
  constexpr int kManyGemSlots = 2;  // the first slot is very cheap
  const bool isInvestmentHigh = piece.enhanceLevel >= kHighEnhancement || piece.openGemSlots >= kManyGemSlots;
  if (isInvestmentHigh) return true;

  // Otherwise, the piece is only worth keeping if one of the player's heroes should wear it.
  return Data::isUpgradeForLineup(piece) || Data::isUpgradeForReserve(piece) || Data::isUpgradeForNextMember(piece);
}

bool isPrecious(const Data::CEquip& piece) {
  constexpr int kHighQuality = 5;
  return piece.GetItemQuality() >= kHighQuality || isWorthKeeping(piece);
}

// --- Smelting points ---

int smeltingPointsOf(const Data::CEquip& piece) {
  constexpr int kLowestVipLevelWithBonus = 5;
  const auto* row = tables().smeltingBaseData.GetSSmeltingBaseDataByID(piece.GetSmeltId());
  const int usualPoints = row ? row->points : 0;
  const int points = usualPoints * bonusMultiplier(SmeltingBonus);
  const bool hasVipBonus = g_player.vipLevel >= kLowestVipLevelWithBonus;
  return hasVipBonus ? points * 3 / 2 : points;
}

std::string smeltingPointsText(int points) {
  constexpr uint32_t kPoints = 669, kPointsWithBonus = 1105;
  const int multiplier = bonusMultiplier(SmeltingBonus);
  return multiplier > 1 ? gameText(kPointsWithBonus, points, multiplier) : gameText(kPoints, points);
}

}  // namespace Halvorn
