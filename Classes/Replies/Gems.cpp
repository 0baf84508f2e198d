#include <string>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/BaoshiHechengLayer.h"

// Gems, and the slots of equipment in which they are set (a part of main id 4). Gems can also be merged and advanced
// (main id 9).
//
// The handlers don't change the properties of heroes, because the server sends these in another message.
namespace Halvorn::GameNet {

using Data::CEquip;
using Data::g_player;

namespace {

// --- Gem slots ---

constexpr uint16_t kNoGem = 0;

// Puts a gem into a slot of a piece. kNoGem empties the slot. Does nothing if `piece` is null, or lacks the slot.
void setGem(CEquip* piece, uint8_t slot, uint16_t gemId) {
  if (piece && slot < piece->gems.size()) piece->gems[slot] = gemId;
}

// Handles a gem that the player has set.
void Recv_NGE_Equip_Embed(Net::Reader& in) {
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint64_t gemPile = in.U64();
  const uint8_t slot = in.U8();

  const Data::CItem* gem = g_player.GetItem(gemPile);
  if (gem && piece) {
    constexpr uint32_t kUsedGems = 1;
    setGem(piece, slot, gem->GetID());
    g_player.DestoryAssignItem(gemPile, Data::EType::Item, kUsedGems);
  }
  Sound::playEffect("sound/s_xiangqianbaoshi.mp3");
}

// Handles a gem that the player has removed from a piece. It returns to the bag.
void Recv_NGE_Equip_UnEmbed(Net::Reader& in) {
  const uint16_t gemId = in.U16();
  const uint64_t gemPile = in.U64();
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint8_t slot = in.U8();

  const Data::CItem* gem = g_player.AddToPile(gemPile, gemId, 1);
  if (!gem) return;
  setGem(piece, slot, kNoGem);
  Sound::playEffect("sound/s_quxiabaoshi.mp3");
}

// Handles a new gem slot. The first slot costs silver. Each further slot costs an item, and the message then also
// contains the number of these items that the player has left.
void Recv_NGE_Equip_Make_Hole(Net::Reader& in) {
  constexpr uint16_t kMaxSlots = 4;
  const uint16_t openSlots = in.U16();
  if (openSlots > 1) {
    const uint64_t itemPile = in.U64();
    const uint32_t itemsLeft = in.U32();
    g_player.SetPile(itemPile, itemsLeft);
  }

  const auto* request = findRequestContext<OpenedGemSlot>();
  CEquip* piece = request ? g_player.GetEquip(request->uid) : nullptr;
  if (!piece) return;
  const bool isNewSlot = openSlots > piece->openGemSlots && openSlots <= kMaxSlots;
  if (isNewSlot) piece->openGemSlots = static_cast<uint8_t>(openSlots);
}

// --- Merging and advancing gems ---
//
// Several equal gems can be merged into a better one. Some gems can also be advanced: for a material, such a gem
// becomes a special gem.

// Updates a pile from which items were used, and adds a tip line with the number of used items. `serverCount` is the
// number of items that the pile has on the server. `usedFromSlot` is the number of used gems that were in a gem slot
// and not in the pile. Does nothing if the player lacks the pile.
void shrinkPile(std::vector<TipLine>& tips, uint64_t pileUid, uint32_t serverCount, uint32_t usedFromSlot = 0) {
  const Data::CItem* pile = g_player.GetItem(pileUid);
  if (!pile) return;

  const std::string name = pile->GetItemName();  // copied, because SetPile deletes an empty pile
  const uint32_t removedCount = g_player.SetPile(pileUid, serverCount);
  tips.push_back({formatText("%s -%d", name, removedCount + usedFromSlot), TipLine::Loss});
}

// Updates a pile to which items were added, and adds a tip line with the number of new items. `serverCount` is the
// number of items that the pile has on the server. Creates the pile if the player lacks it.
void growPile(std::vector<TipLine>& tips, uint64_t pileUid, uint16_t itemId, uint32_t serverCount) {
  Data::CItem* pile = g_player.GetItem(pileUid);
  if (!pile) pile = g_player.Put(Data::CItem::CreateItem(itemId, pileUid));
  if (!pile) return;

  const uint32_t oldCount = pile->GetPileNum();
  const uint32_t newCount = g_player.CountWithoutPendingDrops(pileUid, serverCount);
  const uint32_t gainedCount = newCount > oldCount ? newCount - oldCount : 0;
  tips.push_back({formatText("%s +%d", pile->GetItemName(), gainedCount), TipLine::Gain});
  pile->SetPileNum(newCount);
}

// Handles an advanced gem, and the material that was used for it.
void Recv_NEI_Gem_Up(Net::Reader& in) {
  const uint64_t usedPile = in.U64();
  const uint32_t usedLeft = in.U32();
  const uint64_t newPile = in.U64();
  const uint16_t newGemId = in.U16();
  const uint32_t newCount = in.U32();
  in.Skip(9);  // unused
  const uint64_t materialPile = in.U64();
  const uint32_t materialLeft = in.U32();

  std::vector<TipLine> tips;
  shrinkPile(tips, usedPile, usedLeft);
  growPile(tips, newPile, newGemId, newCount);
  shrinkPile(tips, materialPile, materialLeft);
  ShowTipLines(tips);
  Sound::playEffect("sound/s_baoshihecheng.mp3");
}

// Handles the result of merging gems. If one of them was in a gem slot of a piece, the new gem takes this slot.
// Otherwise the new gem goes to the bag.
void Recv_NEI_Gem_Merge(Net::Reader& in) {
  const uint64_t usedPile = in.U64();
  const uint32_t usedLeft = in.U32();
  const uint64_t newPile = in.U64();  // 0 if the new gem doesn't go to the bag
  const uint16_t newGemId = in.U16();
  const uint32_t newCount = in.U32();
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint8_t slot = in.U8();

  std::vector<TipLine> tips;
  const uint32_t usedFromSlot = piece ? 1 : 0;
  shrinkPile(tips, usedPile, usedLeft, usedFromSlot);
  std::vector<TipLine> unshownTips;  // a new gem in a slot needs no tip, because the player sees it there
  if (newPile != 0) growPile(piece ? unshownTips : tips, newPile, newGemId, newCount);

  Sound::playEffect("sound/s_baoshihecheng.mp3");
  if (piece) {
    setGem(piece, slot, newGemId);
    Sound::playEffect("sound/s_xiangqianbaoshi.mp3");
  }
  ShowTipLines(tips);
  if (auto* popup = findWaitingScreen<CBaoshiHechengLayer>()) popup->playMergeEffect();
}

}  // namespace

void registerGemSlots(MessageTable& table) {
  table.Register(5, Recv_NGE_Equip_Embed);
  table.Register(6, Recv_NGE_Equip_UnEmbed);
  table.Register(13, Recv_NGE_Equip_Make_Hole);
}

void initialize_NMT_GS_ITEM(MessageTable& table) {
  table.Register(1, Recv_NEI_Gem_Merge);
  table.Register(2, Recv_NEI_Gem_Up);
}

}  // namespace Halvorn::GameNet
