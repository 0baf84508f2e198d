#include "Classes/Requests/Equipment.h"

#include <utility>

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/Requests/UidList.h"

namespace Halvorn::GameNet {

using Data::CEquip;
using Data::CHero;
using Data::g_player;

namespace {

enum EquipmentRequest : uint8_t {
  PutOnOrTakeOff = 1,
  RankUp = 2,
  Reforge = 3,
  Enhance = 4,
  InsertGem = 5,
  RemoveGem = 6,
  Smelt = 7,
  TransferDivine = 8,
  FeedDivine = 9,
  UseForge = 11,
  ViewForge = 12,
  OpenGemSlot = 13,
  RaiseMount = 14,
  EnhanceToBest = 15,
  PutOnAndMoveGems = 16,
};
enum GemRequest : uint8_t { MergeGems = 1, AdvanceGem = 2 };

}  // namespace

// --- Wearing equipment

namespace {

constexpr uint16_t kNoSlot = 0xFFFF;

// Puts a piece on a hero, or takes it off. `slot` is the hero's slot for the piece, which has the same number as the
// piece's kind. If `slot` is kNoSlot, the hero takes the piece off.
bool sendWearing(EquipmentRequest subId, const CHero& hero, const CEquip& piece, uint16_t slot) {
  return Request(4, subId, 20)
      .U16(piece.GetEquipType())
      .U16(slot)
      .U64(hero.uid)
      .U64(piece.uid)
      .Send(Wait::SpinnerAfterSecond, HeroSnapshot(hero));
}

}  // namespace

bool requestPutOn(const CHero& hero, const CEquip& piece) {
  constexpr int kAllGemSlots = 4;
  const CEquip* formerPiece = hero.GetEquip(piece.GetEquipType());
  const bool canTakeGems = piece.openGemSlots >= kAllGemSlots && !piece.HasGems();
  const bool movesGems = formerPiece && formerPiece->HasGems() && canTakeGems;
  const EquipmentRequest subId = movesGems ? PutOnAndMoveGems : PutOnOrTakeOff;
  return sendWearing(subId, hero, piece, piece.GetEquipType());
}

bool requestTakeOff(const CHero& hero, const CEquip& piece) {
  return sendWearing(PutOnOrTakeOff, hero, piece, kNoSlot);
}

// --- Improving a piece

bool requestEnhancement(const CEquip& piece, uint64_t stonePileUid, uint16_t stoneCount) {
  constexpr uint8_t kLevels = 1;  // ignored by the test servers
  return Request(4, Enhance, 19)
      .U64(piece.uid)
      .U8(kLevels)
      .U64(stonePileUid)
      .U16(stoneCount)
      .Send(Wait::SpinnerAfterSecond);
}

bool requestBestEnhancement(const CEquip& piece, uint8_t property, uint8_t grade) {
  return Request(4, EnhanceToBest, 10).U64(piece.uid).U8(property).U8(grade).Send(Wait::SpinnerAfterSecond);
}

bool requestReforging(const CEquip& piece) {
  return Request(4, Reforge, 9)
      .U8(0)  // ignored by the test servers
      .U64(piece.uid)
      .Send(Wait::SpinnerAfterSecond);
}

bool requestRankUp(const CEquip& piece, std::span<const Material> materials) {
  Request request(4, RankUp, static_cast<uint16_t>(9 + 10 * materials.size()));
  request.U8(static_cast<uint8_t>(materials.size())).U64(piece.uid);
  for (const Material& material : materials) {
    request.U64(material.pileUid).U16(material.count);
  }
  return request.Send(Wait::SpinnerAfterSecond);
}

bool requestDivineFeeding(const CEquip& piece, std::span<const uint64_t> consumedUids) {
  Request request(4, FeedDivine, static_cast<uint16_t>(9 + 8 * consumedUids.size()));
  request.U64(piece.uid);
  return appendUidList(request, consumedUids).Send(Wait::SpinnerAfterSecond);
}

bool requestDivineTransfer(const CEquip& from, const CEquip& to) {
  return Request(4, TransferDivine, 17)
      .U64(from.uid)
      .U64(to.uid)
      .U8(static_cast<uint8_t>(from.divine[0]))  // ignored by the test servers
      .Send(Wait::SpinnerAfterSecond);
}

// --- Gems

bool requestGemSlotOpening(const CEquip& piece, uint64_t toolPileUid) {
  const auto slotNumber = static_cast<uint8_t>(piece.openGemSlots + 1);
  return Request(4, OpenGemSlot, 17)
      .U64(piece.uid)
      .U64(toolPileUid)
      .U8(slotNumber)
      .Send(Wait::SpinnerAfterSecond, OpenedGemSlot{piece.uid});
}

bool requestGemInsertion(const CEquip& piece, uint64_t gemPileUid, uint8_t slot) {
  return Request(4, InsertGem, 17).U64(piece.uid).U64(gemPileUid).U8(slot).Send(Wait::SpinnerAfterSecond);
}

bool requestGemRemoval(const CEquip& piece, uint8_t slot) {
  return Request(4, RemoveGem, 9).U64(piece.uid).U8(slot).Send(Wait::SpinnerAfterSecond);
}

bool requestGemMerge(uint64_t gemPileUid, uint32_t count, GemSlot gemSlot) {
  return Request(9, MergeGems, 21)
      .U64(gemPileUid)
      .U32(count)
      .U64(gemSlot.pieceUid)
      .U8(gemSlot.slot)
      .Send(Wait::SpinnerAfterSecond);
}

bool requestGemAdvancement(uint64_t gemPileUid, uint16_t choice) {
  return Request(9, AdvanceGem, 10).U64(gemPileUid).U16(choice).Send(Wait::SpinnerAfterSecond);
}

// --- The furnace, the forge and the mount

bool requestSmelting() {
  // Removes older drops. The furnace can give things by chance, which arrive in a drop message before the reply. The
  // reply's handler takes everything in g_drops for such things.
  Data::g_drops = {};

  const auto& pieces = Data::g_equipment.pSmeltEquip;
  Request request(4, Smelt, static_cast<uint16_t>(1 + 8 * pieces.size()));
  return appendUidList(request, pieces).Send(Wait::SpinnerAfterSecond);
}

bool requestForgeOffer(std::any requestContext) {
  return Request(4, ViewForge).Send(Wait::SpinnerAfterSecond, std::move(requestContext));
}

bool requestForgeAction(ForgeAction action) {
  return Request(4, UseForge, 2)
      .U8(static_cast<uint8_t>(g_player.level))  // ignored by the test servers
      .U8(static_cast<uint8_t>(action))
      .Send(Wait::SpinnerAfterSecond);
}

bool requestMountLevelUp() {
  return Request(4, RaiseMount, 1).U8(g_player.mountLevel).Send(Wait::SpinnerAfterSecond, leadHeroSnapshot());
}

}  // namespace Halvorn::GameNet
