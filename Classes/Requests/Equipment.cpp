#include "Classes/Requests/Equipment.h"

#include <utility>

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Heroes.h"

namespace Halvorn::GameNet {

using Data::CEquip;
using Data::CHero;
using Data::g_player;

namespace {

constexpr uint16_t kNoKind = 0xFFFF;

bool move(uint8_t sub, const CHero& hero, const CEquip& piece, uint16_t slot) {
  return Request(4, sub, 20)
      .U16(piece.GetEquipType())
      .U16(slot)
      .U64(hero.uid)
      .U64(piece.uid)
      .Send(Wait::SpinnerAfterSecond, HeroBefore(hero));
}

}  // namespace

bool Send_NGE_Equip_Wear(const CHero& hero, const CEquip& piece) {
  constexpr uint8_t kMove = 1, kReplace = 16;
  constexpr int kHoles = 4;
  const CEquip* worn = hero.GetEquip(piece.GetEquipType());
  const bool takesGems = worn && worn->HasGems() && piece.openGemSlots >= kHoles && !piece.HasGems();
  return move(takesGems ? kReplace : kMove, hero, piece, piece.GetEquipType());
}

bool Send_NGE_Equip_TakeOff(const CHero& hero, const CEquip& piece) { return move(1, hero, piece, kNoKind); }

bool Send_NGE_Equip_Enhance(const CEquip& piece, uint64_t stone, uint16_t stones) {
  return Request(4, 4, 19).U64(piece.uid).U8(1).U64(stone).U16(stones).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_Pure(const CEquip& piece) {
  return Request(4, 3, 9).U8(0).U64(piece.uid).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_Make_Hole(const CEquip& piece, uint64_t item) {
  const auto hole = static_cast<uint8_t>(piece.openGemSlots + 1);
  return Request(4, 13, 17).U64(piece.uid).U64(item).U8(hole).Send(Wait::SpinnerAfterSecond, OpenedGemSlot{piece.uid});
}

bool Send_NGE_Equip_Embed(const CEquip& piece, uint64_t gem, uint8_t hole) {
  return Request(4, 5, 17).U64(piece.uid).U64(gem).U8(hole).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_UnEmbed(const CEquip& piece, uint8_t hole) {
  return Request(4, 6, 9).U64(piece.uid).U8(hole).Send(Wait::SpinnerAfterSecond);
}

bool Send_NEI_Gem_Merge(uint64_t gem, uint32_t count, GemSlot place) {
  return Request(9, 1, 21).U64(gem).U32(count).U64(place.piece).U8(place.hole).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_Ride_Level_Up() {
  return Request(4, 14, 1).U8(g_player.mountLevel).Send(Wait::SpinnerAfterSecond, leadBefore());
}

bool Send_NGE_Equip_Smelt() {
  Data::g_drops = {};
  const auto& pieces = Data::g_equipment.pSmeltEquip;
  Request request(4, 7, static_cast<uint16_t>(1 + 8 * pieces.size()));
  request.U8(static_cast<uint8_t>(pieces.size()));
  for (const uint64_t piece : pieces) {
    request.U64(piece);
  }
  return request.Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_Evolution(const CEquip& piece, std::span<const Material> materials) {
  Request request(4, 2, static_cast<uint16_t>(9 + 10 * materials.size()));
  request.U8(static_cast<uint8_t>(materials.size())).U64(piece.uid);
  for (const Material& material : materials) {
    request.U64(material.item).U16(material.count);
  }
  return request.Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_Utmost_Enhance(const CEquip& piece, uint8_t property, uint8_t grade) {
  return Request(4, 15, 10).U64(piece.uid).U8(property).U8(grade).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_God_Feed(const CEquip& piece, std::span<const uint64_t> eaten) {
  Request request(4, 9, static_cast<uint16_t>(9 + 8 * eaten.size()));
  request.U64(piece.uid).U8(static_cast<uint8_t>(eaten.size()));
  for (const uint64_t uid : eaten) {
    request.U64(uid);
  }
  return request.Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_God_Transform(const CEquip& from, const CEquip& to) {
  return Request(4, 8, 17)
      .U64(from.uid)
      .U64(to.uid)
      .U8(static_cast<uint8_t>(from.divine[0]))
      .Send(Wait::SpinnerAfterSecond);
}

bool Send_NEI_Gem_Up(uint64_t gem, uint16_t target) {
  return Request(9, 2, 10).U64(gem).U16(target).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGE_Equip_Normal_View(std::any about) {
  return Request(4, 12).Send(Wait::SpinnerAfterSecond, std::move(about));
}

bool Send_NGE_Equip_Normal_Forge(ForgeAction action) {
  return Request(4, 11, 2)
      .U8(static_cast<uint8_t>(g_player.level))
      .U8(static_cast<uint8_t>(action))
      .Send(Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn::GameNet
