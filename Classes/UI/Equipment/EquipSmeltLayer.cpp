#include "Classes/UI/Equipment/EquipSmeltLayer.h"

#include <algorithm>
#include <string>
#include <vector>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipFastForgeLayer.h"
#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/PickedPieces.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t nothingPicked = 679, hasPreciousPiece = 812, confirmSmelting = 1334, confirmationTitle = 1591;
}

constexpr Picking kForFurnace{.purpose = Picking::Furnace};

// Name of the timer that runs for a moment after each smelting. It calls no function, but while it runs, taps on the
// smelt button have no effect.
constexpr const char* kPauseTimer = "smelted";

// Returns whether the player must confirm that he wants to smelt the piece. At first, he must do so for each precious
// piece. Once he has smelted a piece of high quality, the quality no longer matters.
bool needsConfirmation(const Data::CEquip& piece) {
  const bool doesQualityMatter = Data::g_equipment.equipSmeltTips;
  return doesQualityMatter ? isPrecious(piece) : isWorthKeeping(piece);
}

// Smelts the picked pieces. If the player had to confirm this, time has passed since he tapped the smelt button, and
// the pieces may be gone.
void smeltPickedPieces() {
  if (isWaitingForReply()) return;
  const size_t count = pickedUids().size();
  if (count == 0) return showTip(texts::nothingPicked);

  const bool isSent = GameNet::requestSmelting();
  if (!isSent) return;

  // When the reply arrives, the furnace picks other pieces. A repeated tap would smelt them.
  ignoreRepeatedTaps();
  report("装备熔炼", {{"num", std::to_string(count)}});
}

}  // namespace

CEquipSmeltLayer::CEquipSmeltLayer() {
  pickedUids().clear();  // removes what was picked for earlier popups
  onClick("OnBtn_Equip_Click", &CEquipSmeltLayer::OnBtn_Equip_Click);
  onClick("OnBtn_AutoSelect_Click", &CEquipSmeltLayer::OnBtn_AutoSelect_Click);
  onClick("OnBtn_Smelt_Click", &CEquipSmeltLayer::OnBtn_Smelt_Click);
  onClick("OnBtn_NormalForge_Click", &CEquipSmeltLayer::OnBtn_NormalForge_Click);
  onClick("OnBtn_FastForge_Click", &CEquipSmeltLayer::OnBtn_FastForge_Click);
}

void CEquipSmeltLayer::updateLayer() {
  unpickLostPieces();
  showPickedPieces();
  showRedPoints();
}

// Shows the picked pieces and the smelting points that they give.
void CEquipSmeltLayer::showPickedPieces() {
  const std::vector<const Data::CEquip*> pieces = pickedPieces();
  int points = 0;
  for (const Data::CEquip* piece : pieces) {
    points += smeltingPointsOf(*piece);
  }
  m_pSmeltValue->setText(std::to_string(g_player.smeltingPoints));
  gain->setText(points > 0 ? smeltingPointsText(points) : "");
  const auto pickOtherPieces = [this] { OnBtn_Equip_Click(); };
  for (size_t i = 0; i < pieceIcons_.size(); ++i) {
    const Thing thing = i < pieces.size() ? Thing::of(*pieces[i]) : Thing{};
    showThing(pieceIcons_[i], thing, pickOtherPieces);
  }
}

// Shows a red point on the button for the next step: automatic picking or smelting. But the red points never lead the
// player to smelt a piece that is worth keeping.
void CEquipSmeltLayer::showRedPoints() {
  const std::vector<const Data::CEquip*> pieces = pickedPieces();
  const bool isAnyWorthKeeping =
      std::ranges::any_of(pieces, [](const Data::CEquip* piece) { return isWorthKeeping(*piece); });
  setMarker(m_pBtnAutoSelect, Marker::RedPoint, pieces.empty() && hasSparePiece(kForFurnace));
  setMarker(m_pBtnSmelt, Marker::RedPoint, !pieces.empty() && !isAnyWorthKeeping);
}

// --- Picking pieces ---

void CEquipSmeltLayer::OnBtn_Equip_Click() {
  playClickSound();
  openPickingList(Picking::Furnace);
}

void CEquipSmeltLayer::OnBtn_AutoSelect_Click() { onAutoPickTapped(kForFurnace); }

// --- Smelting ---

void CEquipSmeltLayer::OnBtn_Smelt_Click() {
  const bool hasJustSmelted = isScheduled(kPauseTimer);
  if (isWaitingForReply() || hasJustSmelted) return;
  playClickSound();
  const bool mustAsk =
      std::ranges::any_of(pickedPieces(), [](const Data::CEquip* piece) { return needsConfirmation(*piece); });
  if (!mustAsk) return smeltPickedPieces();

  const char* reason = GameString(texts::hasPreciousPiece);
  const char* question = GameString(texts::confirmSmelting);
  showConfirmationBox({.text = formatText("%s\n%s", reason, question),
                       .title = GameString(texts::confirmationTitle),
                       .yes = smeltPickedPieces});
}

void CEquipSmeltLayer::onSmelted() {
  // A tap in this moment is still meant for the smelted pieces, because the player hasn't seen the next ones yet.
  constexpr float kPauseSeconds = 0.5f;
  scheduleOnce(kPauseTimer, kPauseSeconds, [](float) {});
  pickSparePieces(kForFurnace);
  updateLayer();
}

// --- Opening the two forges ---

// Requests the forge's offer. The reply opens the popup.
void CEquipSmeltLayer::OnBtn_NormalForge_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  GameNet::requestForgeOffer();
}

void CEquipSmeltLayer::OnBtn_FastForge_Click() {
  playClickSound();
  openPopup<CEquipFastForgeLayer>();
}

}  // namespace Halvorn
