#include "Classes/UI/Equipment/EquipGodTransformLayer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipPicking.h"

namespace Halvorn {
namespace {

using Data::g_equipment;
using Data::g_player;

constexpr uint32_t kNobody = 683, kIsDivine = 741;

// Dearer the further the new piece is above the old one.
int64_t costOf(const Data::CEquip& from, const Data::CEquip& to) {
  const auto* stage = tables().artifactBasedata.find(from.divine[0]);
  if (!stage) return 0;
  const int64_t level = from.GetLevelLimit(), above = std::max<int64_t>(0, to.GetLevelLimit() - level);
  const int64_t growth = above * stage->level * stage->level;
  return from.divine[1] ? (140 * above + 280 * level) * growth + 80000 : (100 * above + 200 * level) * growth + 10000;
}

const Data::CEquip* receiver() {
  return g_equipment.pSmeltEquip.empty() ? nullptr : g_player.GetEquip(g_equipment.pSmeltEquip.front());
}

}  // namespace

CEquipGodTransformLayer::CEquipGodTransformLayer() {
  g_equipment.pSmeltEquip.clear();
  onClick("OnBtn_Equip_Click", &CEquipGodTransformLayer::OnBtn_Equip_Click);
  onClick("OnBtn_Transform_Click", &CEquipGodTransformLayer::OnBtn_Transform_Click);
}

void CEquipGodTransformLayer::Initialize(uint64_t piece) { piece_ = piece; }

void CEquipGodTransformLayer::updateLayer() {
  const Data::CEquip *piece = g_player.GetEquip(piece_), *to = receiver();
  if (!piece) return removeFromParent();
  showThing(m_pGodNode, Thing::of(*piece), kLetTapThrough);
  showThing(m_pNode, to ? Thing::of(*to) : Thing{}, [this] { OnBtn_Equip_Click(); });
  const Data::CEquip& divine = to && to->divine[0] ? *to : *piece;
  m_pEffect->setText(divineDescription(divine.divine[0]));
  m_pEffect2->setText(divineDescription(divine.divine[1]));
  const int64_t cost = to ? costOf(*piece, *to) : 0;
  m_pCostCoin->setText(std::to_string(cost));
  setGreenOrRed(m_pCostCoin, hasSilver(cost));
}

void CEquipGodTransformLayer::OnBtn_Equip_Click() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (!piece || !piece->divine[0]) return;
  playClickSound();
  openPickingList(Picking::Transfer, piece_);
}

void CEquipGodTransformLayer::OnBtn_Transform_Click() {
  const Data::CEquip *piece = g_player.GetEquip(piece_), *to = receiver();
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  if (!to) return showTip(kNobody);
  if (to->divine[0]) return showTip(kIsDivine);
  if (!piece->divine[0] || !requireSilver(costOf(*piece, *to))) return;
  analytics::Details attributes = {{"godattr", divineDescription(piece->divine[0])}};
  if (piece->divine[1]) attributes.emplace_back("godattr2", divineDescription(piece->divine[1]));
  report("神器传承", attributes);
  GameNet::requestDivineTransfer(*piece, *to);
}

}  // namespace Halvorn
