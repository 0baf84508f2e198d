/*
 * Shows one piece of equipment with the price of its reforging, and sends the request when the
 * player taps the button. Only the uid is stored, so updateLayer and the tap handler each look the
 * piece up again and can cope with its loss. Both take the price from the same function, so the
 * shown amount matches the checked one.
 */
#include "Classes/UI/Equipment/EquipXilianLayer.h"

#include <string>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {
namespace {

using Data::g_player;

int32_t reforgingPrice(const Data::CEquip& piece) { return piece.GetBase() ? piece.GetBase()->reforgePrice : 0; }

}  // namespace

CEquipXilianLayer::CEquipXilianLayer() { onClick("OnBtn_Xilian_Click", &CEquipXilianLayer::OnBtn_Xilian_Click); }

void CEquipXilianLayer::Initialize(uint64_t pieceUid) { pieceUid_ = pieceUid; }

void CEquipXilianLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  // The piece can be gone at a refresh. The rest of the method dereferences it.
  if (!piece) return removeFromParent();

  const Thing thing = Thing::of(*piece);
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteEquipNode, thing, kLetTapThrough);
  m_EquipName->setText(look.name);
  m_EquipName->setColor(nameColor(look));
  m_EquipScore->setText(scoreText(*piece));
  showProperties(propertyIcons_, properties_, *piece);

  const int32_t price = reforgingPrice(*piece);
  m_Price->setText(std::to_string(price));
  setGreenOrRed(m_Price, hasSilver(price));
}

void CEquipXilianLayer::OnBtn_Xilian_Click() {
  constexpr uint32_t kTooLittleSilver = 191;
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  if (!requireSilver(reforgingPrice(*piece), kTooLittleSilver)) return;
  // If the request isn't sent, taps stay enabled and nothing is reported.
  if (!GameNet::requestReforging(*piece)) return;
  ignoreRepeatedTaps();
  report("装备洗练");
}

}  // namespace Halvorn
