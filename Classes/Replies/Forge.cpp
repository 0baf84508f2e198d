#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Sums.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Equipment.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"

// The furnace, which turns equipment into smelting points, and the forge, where the player spends these points: a part
// of main id 4.
namespace Halvorn::GameNet {

using Data::CEquip;
using Data::g_player;

namespace {

// --- The furnace ---

constexpr int kTipSize = 25;  // font size

// Adds a tip line for each thing that the furnace has given by chance, and clears the list of these things. They have
// arrived before the furnace's reply, in a drop message. White equipment gets no line, because it is worth too little.
void moveDropsToTips(std::vector<TipLine>& tips) {
  constexpr uint32_t kEquipmentDropped = 678, kItemDropped = 1453;
  constexpr int kLowestShownQuality = 2;  // green

  for (const CEquip* piece : Data::g_drops.DropEquip) {
    const int quality = piece->GetItemQuality();
    if (quality < kLowestShownQuality) continue;
    const std::string text =
        formatText("%s：Lv%u %s", GameString(kEquipmentDropped), piece->GetLevelLimit(), piece->GetItemName());
    tips.push_back({text, tipLineColor(quality), kTipSize});
  }
  for (const auto& [item, count] : Data::g_drops.DropItem) {
    const std::string text = formatText("%s:%s*%d", GameString(kItemDropped), item->GetItemName(), count);
    tips.push_back({text, tipLineColor(item->GetItemQuality()), kTipSize});
  }
  Data::g_drops = {};
}

// Reads the unique ids of the smelted pieces, and removes these pieces.
void removeSmeltedPieces(Net::Reader& in) {
  constexpr int kHighQuality = 5;

  // At first, the player must confirm that he wants to smelt a piece of high quality. Once he has smelted one, the
  // furnace no longer asks because of the quality.
  bool& mustConfirmHighQuality = Data::g_equipment.equipSmeltTips;

  for (const uint64_t uid : readUidList(in)) {
    const CEquip* piece = g_player.GetEquip(uid);
    const bool hasHighQuality = piece && piece->GetItemQuality() >= kHighQuality;
    if (hasHighQuality) mustConfirmHighQuality = false;
    g_player.DestoryAssignItem(uid, Data::EType::Equip);
  }
  unpickMissingPieces();
}

// Handles the result of the furnace: the smelted pieces, the smelting points, and the items that the player gets.
void Recv_NGE_Equip_Smelt(Net::Reader& in) {
  constexpr uint32_t kPointsGained = 676, kItemGained = 1344;
  removeSmeltedPieces(in);

  const uint16_t points = in.U16();
  addClamped(g_player.smeltingPoints, points);
  std::vector<TipLine> tips;
  if (points > 0) tips.push_back({gameText(kPointsGained, points), TipLine::Gain, kTipSize});

  const uint8_t gainedCount = in.U8();
  for (const Reward& gained : ReadRewards(in, gainedCount)) {
    if (gained.count == 0) continue;
    const Data::CItem* item = g_player.AddToPile(gained.uid, gained.id, gained.count);
    if (!item) continue;
    tips.push_back({gameText(kItemGained, item->GetItemName(), gained.count), TipLine::Gain, kTipSize});
  }
  moveDropsToTips(tips);
  ShowTipLines(tips);
  if (auto* furnace = findWaitingScreen<CEquipSmeltLayer>()) furnace->onSmelted();
}

// --- The forge ---
//
// The forge has two parts. In the first part, the player chooses between several divine pieces. The second part has a
// single offer, which he can forge, or replace by another offer.

// Reads a forged piece, and adds it to the player's equipment.
void receiveForgedPiece(Net::Reader& in) {
  Reward piece{};
  piece.kind = ThingKind::Equip;
  piece.id = static_cast<uint16_t>(in.U32());
  piece.uid = in.U64();
  for (size_t i = 0; i < std::size(piece.stats); ++i) {
    piece.stats[i] = in.U32();
  }
  piece.gemSlots = in.U32();
  addRewardWithTip(piece);
}

// Handles a forged divine piece.
void Recv_NGE_Equip_Forge(Net::Reader& in) { receiveForgedPiece(in); }

// Handles the thing that the player has forged from the single offer: a piece of equipment or an item.
void Recv_NGE_Equip_Normal_Forge(Net::Reader& in) {
  constexpr uint32_t kGained = 777, kItemAndCount = 2105;
  const uint16_t kind = in.U16();
  if (kind == ThingKind::Equip) return receiveForgedPiece(in);

  const auto forged = in.Read<_RewardBase>();
  if (kind != ThingKind::Item) return;
  const Data::CItem* item = g_player.AddToPile(forged.uid, forged.id, forged.count);
  if (item) ShowSystemTips(gameText(kItemAndCount, GameString(kGained), item->GetItemName(), forged.count));
}

// Handles the current single offer, and the number of times that the player has replaced the offer today. Opens the
// forge if he waits for it.
void Recv_NGE_Equip_Normal_View(Net::Reader& in) {
  g_player.forgeRefreshes = in.U16();

  auto& offer = Data::g_equipment.offer;
  offer.kind = in.U16();
  offer.id = in.U16();
  in.Skip(4);  // unused
  for (int32_t& stat : offer.stats) {
    stat = in.I32();
  }

  // The player opens the forge from the furnace. If he has closed the furnace in the meantime, the forge stays closed.
  if (findOpenScreen<CEquipSmeltLayer>()) openIfAwaited<CEquipNormalForgeLayer>();
}

}  // namespace

void registerForge(MessageTable& table) {
  // With request 11, the player forges the offer or replaces it. If he replaces it, the only reply is the message with
  // the new offer, which has the sub id 12.
  constexpr uint8_t kForgeOrReplace = 11;

  table.Register(7, Recv_NGE_Equip_Smelt);
  table.Register(10, Recv_NGE_Equip_Forge);
  table.Register(11, Recv_NGE_Equip_Normal_Forge);
  table.Register(12, Recv_NGE_Equip_Normal_View, {kForgeOrReplace});
}

}  // namespace Halvorn::GameNet
