#include "Classes/UI/Equipment/EquipGodTransformLayer.h"

#include <algorithm>
#include <string>
#include <vector>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ForgeTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/PickedPieces.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t noReceiverPicked = 683, receiverIsDivine = 741;
}

// Returns the piece that will receive the divine attributes, or null if the player hasn't picked one.
const Data::CEquip* findReceiver() {
  const std::vector<const Data::CEquip*> pieces = pickedPieces();
  return pieces.empty() ? nullptr : pieces.front();
}

int64_t square(int64_t number) { return number * number; }

// Returns the price in silver: a base price, and a surcharge if the receiver has a higher level than the piece. The
// surcharge also rises with the stage of the first attribute. The server computes the same price.
int64_t transferPrice(const Data::CEquip& piece, const Data::CEquip& receiver) {
  const _SArtifactBasedata* stage = findDivineStage(piece.divine[0]);
  if (!stage) return 0;

  const int64_t level = piece.GetLevelLimit();
  const int64_t higherLevel = std::max<int64_t>(level, receiver.GetLevelLimit());
  const int64_t surchargeFactor = (square(higherLevel) - square(level)) * square(stage->level);

  constexpr int64_t kBasePrice = 10000, kSurcharge = 100;
  constexpr int64_t kBasePriceForTwo = 80000, kSurchargeForTwo = 140;  // for two attributes
  if (hasTwoDivineAttributes(piece)) return kBasePriceForTwo + kSurchargeForTwo * surchargeFactor;
  return kBasePrice + kSurcharge * surchargeFactor;
}

}  // namespace

CEquipGodTransformLayer::CEquipGodTransformLayer() {
  pickedUids().clear();  // removes what was picked for earlier popups
  onClick("OnBtn_Equip_Click", &CEquipGodTransformLayer::OnBtn_Equip_Click);
  onClick("OnBtn_Transform_Click", &CEquipGodTransformLayer::OnBtn_Transform_Click);
}

void CEquipGodTransformLayer::Initialize(uint64_t pieceUid) { pieceUid_ = pieceUid; }

void CEquipGodTransformLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (!piece) return removeFromParent();

  const Data::CEquip* receiver = findReceiver();
  showThing(m_pGodNode, Thing::of(*piece), kLetTapThrough);
  const auto pickOtherReceiver = [this] { OnBtn_Equip_Click(); };
  showThing(m_pNode, receiver ? Thing::of(*receiver) : Thing{}, pickOtherReceiver);

  // The player can't pick a divine piece. So if the receiver is divine, the transfer is done.
  const bool isTransferDone = receiver && isDivinePiece(*receiver);
  const Data::CEquip& pieceWithAttributes = isTransferDone ? *receiver : *piece;
  m_pEffect->setText(divineDescription(pieceWithAttributes.divine[0]));
  m_pEffect2->setText(divineDescription(pieceWithAttributes.divine[1]));

  const int64_t price = receiver ? transferPrice(*piece, *receiver) : 0;
  m_pCostCoin->setText(std::to_string(price));
  setGreenOrRed(m_pCostCoin, hasSilver(price));
}

// Lets the player pick the receiving piece. Does nothing after the transfer, because the first piece has no attributes
// left.
void CEquipGodTransformLayer::OnBtn_Equip_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (!piece || !isDivinePiece(*piece)) return;
  playClickSound();
  openPickingList(Picking::Transfer, pieceUid_);
}

void CEquipGodTransformLayer::OnBtn_Transform_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  const Data::CEquip* receiver = findReceiver();
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  if (!receiver) return showTip(texts::noReceiverPicked);
  if (isDivinePiece(*receiver)) return showTip(texts::receiverIsDivine);
  if (!isDivinePiece(*piece)) return;  // there is nothing to transfer
  if (!requireSilver(transferPrice(*piece, *receiver))) return;

  analytics::Details attributes = {{"godattr", divineDescription(piece->divine[0])}};
  if (hasTwoDivineAttributes(*piece)) attributes.emplace_back("godattr2", divineDescription(piece->divine[1]));
  report("神器传承", attributes);
  GameNet::requestDivineTransfer(*piece, *receiver);
}

}  // namespace Halvorn
