#include "Classes/UI/Equipment/EquipXilianLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr uint32_t kFewSilver = 191, kScore = 609;

int32_t priceOf(const Data::CEquip& piece) { return piece.GetBase() ? piece.GetBase()->reforgePrice : 0; }

}  // namespace

CEquipXilianLayer::CEquipXilianLayer() { onClick("OnBtn_Xilian_Click", &CEquipXilianLayer::OnBtn_Xilian_Click); }

void CEquipXilianLayer::Initialize(uint64_t piece) { piece_ = piece; }

void CEquipXilianLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (!piece) return removeFromParent();
  const ThingLook look = lookOf(Thing::of(*piece));
  showThing(m_pSpriteEquipNode, Thing::of(*piece), kLetTapThrough);
  m_EquipName->setText(look.name);
  m_EquipName->setColor(nameColor(look));
  m_EquipScore->setText(formatText("%s%d", GameString(kScore), piece->GetScore()));
  showAttributes(icons_, attributes_, *piece);
  m_Price->setText(std::to_string(priceOf(*piece)));
  setGreenOrRed(m_Price, hasSilver(priceOf(*piece)));
}

void CEquipXilianLayer::OnBtn_Xilian_Click() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  if (!requireSilver(priceOf(*piece), kFewSilver)) return;
  if (!GameNet::requestReforging(*piece)) return;
  ignoreRepeatedTaps();
  report("装备洗练");
}

}  // namespace Halvorn
