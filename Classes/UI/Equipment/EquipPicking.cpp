#include "Classes/UI/Equipment/EquipPicking.h"

#include <utility>

#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipGodTransformLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"

namespace Halvorn {
namespace {

using Data::g_equipment;
using Data::g_player;

bool isPickable(const Data::CEquip& piece, const Picking& picking) {
  const bool isDivine = piece.divine[0] != 0, isFree = !piece.GetOwner() && !piece.HasGems();
  const Data::CEquip* target = g_player.GetEquip(picking.target);
  switch (picking.purpose) {
    case Picking::Furnace:
      return isFree && !isDivine;
    case Picking::Feeding:
      return isFree && isDivine && &piece != target && piece.GetBase() && piece.GetBase()->star <= 1;
    case Picking::Transform:
      return !isDivine && target && piece.GetEquipType() == target->GetEquipType();
    default:
      return false;
  }
}

}  // namespace

size_t slotsOf(Picking::For purpose) { return purpose == Picking::Transform ? 1 : 6; }

std::vector<uint64_t> pickable(const Picking& picking) {
  std::vector<const Data::CEquip*> pieces;
  for (const auto& [uid, object] : g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const Data::CEquip&>(*object);
    if (isPickable(piece, picking)) pieces.push_back(&piece);
  }
  const bool bestFirst = picking.purpose == Picking::Transform;
  exchangeSort(pieces, [bestFirst](const Data::CEquip* one, const Data::CEquip* other) {
    return bestFirst ? one->GetScore() > other->GetScore() : one->GetScore() < other->GetScore();
  });
  std::vector<uint64_t> uids;
  for (const Data::CEquip* piece : pieces) {
    uids.push_back(piece->uid);
  }
  return uids;
}

void pickPlainest(const Picking& picking) {
  auto& picked = g_equipment.pSmeltEquip = pickable(picking);
  std::erase_if(picked, [](uint64_t uid) { return isMissed(*g_player.GetEquip(uid)); });
  std::ranges::sort(picked);
  std::ranges::stable_sort(picked, {}, [](uint64_t uid) {
    const Data::CEquip* piece = g_player.GetEquip(uid);
    return std::pair(piece->divine[1] != 0, piece->GetItemQuality());
  });
  if (picked.size() > slotsOf(picking.purpose)) picked.resize(slotsOf(picking.purpose));
}

bool hasPlainPiece(const Picking& picking) {
  return std::ranges::any_of(pickable(picking), [](uint64_t uid) { return !isMissed(*g_player.GetEquip(uid)); });
}

void pickByButton(const Picking& picking) {
  constexpr uint32_t kByHand = 2224;
  playClickSound();
  pickPlainest(picking);
  if (g_equipment.pSmeltEquip.empty() && !pickable(picking).empty()) showTip(kByHand);
  Game::g_RootScene->updateScreens();
}

bool isMissed(const Data::CEquip& piece) {
  constexpr int kEnhancement = 10, kHoles = 2;  // the first hole costs next to nothing
  return piece.enhanceLevel >= kEnhancement || piece.openGemSlots >= kHoles || Data::isUpgradeForLineup(piece) ||
         Data::isUpgradeForReserve(piece) || Data::isUpgradeForNextMember(piece);
}

bool isPrecious(const Data::CEquip& piece) {
  constexpr int kQuality = 5;
  return piece.GetItemQuality() >= kQuality || isMissed(piece);
}

void pickEquipment(Picking::For purpose, uint64_t target) {
  Game::g_RootScene->ClosePopups();
  openPage<CEquipListLayer>(Picking{.purpose = purpose, .target = target});
}

bool isPicking() {
  const auto* list = findOpenScreen<CEquipListLayer>();
  return list && list->isPicking();
}

// It begins with nothing picked.
void openAgain(const Picking& picking) {
  auto picked = std::exchange(g_equipment.pSmeltEquip, {});
  if (picking.purpose == Picking::Furnace) openPopup<CEquipSmeltLayer>();
  if (picking.purpose == Picking::Feeding) openPopup<CEquipGodFeedLayer>(picking.target);
  if (picking.purpose == Picking::Transform) openPopup<CEquipGodTransformLayer>(picking.target);
  g_equipment.pSmeltEquip = std::move(picked);
  Game::g_RootScene->updateScreens();
}

int smeltingPoints(const Data::CEquip& piece) {
  constexpr int kGenerousVip = 5;
  const auto* row = tables().smeltingBaseData.GetSSmeltingBaseDataByID(piece.GetSmeltId());
  const int points = row ? row->points : 0;
  const int all = points * bonusMultiplier(SmeltingBonus);
  return g_player.vipLevel >= kGenerousVip ? all * 3 / 2 : all;
}

std::string smeltingGain(int points) {
  constexpr uint32_t kPoints = 669, kWithBonus = 1105;
  const int bonus = bonusMultiplier(SmeltingBonus);
  return bonus > 1 ? gameText(kWithBonus, points, bonus) : gameText(kPoints, points);
}

}  // namespace Halvorn
