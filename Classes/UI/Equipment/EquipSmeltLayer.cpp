#include "Classes/UI/Equipment/EquipSmeltLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipFastForgeLayer.h"
#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_equipment;
using Data::g_player;

namespace texts {
constexpr uint32_t nothing = 679, precious = 812, sure = 1334, title = 1591;
}

constexpr const char* kPause = "smelted";

void smelt() {
  if (isWaitingForReply()) return;
  if (g_equipment.pSmeltEquip.empty()) return showTip(texts::nothing);
  const size_t count = g_equipment.pSmeltEquip.size();
  if (!GameNet::requestSmelting()) return;
  ignoreRepeatedTaps();  // other pieces will lie there
  report("装备熔炼", {{"num", std::to_string(count)}});
}

}  // namespace

CEquipSmeltLayer::CEquipSmeltLayer() {
  g_equipment.pSmeltEquip.clear();
  onClick("OnBtn_Equip_Click", &CEquipSmeltLayer::OnBtn_Equip_Click);
  onClick("OnBtn_AutoSelect_Click", &CEquipSmeltLayer::OnBtn_AutoSelect_Click);
  onClick("OnBtn_Smelt_Click", &CEquipSmeltLayer::OnBtn_Smelt_Click);
  onClick("OnBtn_NormalForge_Click", &CEquipSmeltLayer::OnBtn_NormalForge_Click);
  onClick("OnBtn_FastForge_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CEquipFastForgeLayer>();
  });
}

void CEquipSmeltLayer::updateLayer() {
  auto& picked = g_equipment.pSmeltEquip;
  std::erase_if(picked, [](uint64_t uid) { return !g_player.GetEquip(uid); });
  int points = 0;
  for (size_t i = 0; i < slots_.size(); ++i) {
    const Data::CEquip* piece = i < picked.size() ? g_player.GetEquip(picked[i]) : nullptr;
    showThing(slots_[i], piece ? Thing::of(*piece) : Thing{}, [this] { OnBtn_Equip_Click(); });
    if (piece) points += smeltingPointsOf(*piece);
  }
  m_pSmeltValue->setText(std::to_string(g_player.smeltingPoints));
  gain->setText(points ? smeltingPointsText(points) : "");
  // Whoever follows them melts all that nobody would miss.
  const auto isPlain = [](uint64_t uid) { return !isWorthKeeping(*g_player.GetEquip(uid)); };
  setMarker(m_pBtnAutoSelect, Marker::RedPoint, picked.empty() && hasSparePiece({.purpose = Picking::Furnace}));
  setMarker(m_pBtnSmelt, Marker::RedPoint, !picked.empty() && std::ranges::all_of(picked, isPlain));
}

void CEquipSmeltLayer::OnBtn_Equip_Click() {
  playClickSound();
  openPickingList(Picking::Furnace);
}

void CEquipSmeltLayer::OnBtn_AutoSelect_Click() { onAutoPickTapped({.purpose = Picking::Furnace}); }

// Other pieces lie there now: a tap that comes with the answer is not meant for them.
void CEquipSmeltLayer::onSmelted() {
  scheduleOnce(kPause, 0.5f, [](float) {});
  pickSparePieces({.purpose = Picking::Furnace});
  updateLayer();
}

void CEquipSmeltLayer::OnBtn_Smelt_Click() {
  if (isWaitingForReply() || isScheduled(kPause)) return;
  playClickSound();
  const bool asks = std::ranges::any_of(g_equipment.pSmeltEquip, [](uint64_t uid) {
    const Data::CEquip* piece = g_player.GetEquip(uid);
    return piece && (g_equipment.equipSmeltTips ? isPrecious(*piece) : isWorthKeeping(*piece));
  });
  if (!asks) return smelt();
  showConfirmationBox({.text = formatText("%s\n%s", GameString(texts::precious), GameString(texts::sure)),
                       .title = GameString(texts::title),
                       .yes = smelt});
}

void CEquipSmeltLayer::OnBtn_NormalForge_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  GameNet::requestForgeOffer();
}

}  // namespace Halvorn
