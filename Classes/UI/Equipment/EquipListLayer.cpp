#include "Classes/UI/Equipment/EquipListLayer.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipItemLayer.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "Classes/UI/Equipment/PickedPieces.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t equipment = 531;
constexpr std::array<uint32_t, 4> pickingTitles = {0, 1721, 1734, 1735};  // indexed by Picking::Purpose
}  // namespace texts

// Returns the unique ids of the unworn pieces of a kind that the hero can wear. If `hero` is null, returns those of all
// pieces of this kind. The kind 0 stands for all kinds.
//
// Divine pieces come before the others. Within both groups, pieces with a higher score come first.
std::vector<uint64_t> listPieces(const Data::CHero* hero, uint8_t equipKind) {
  std::vector<const Data::CEquip*> divinePieces;
  std::vector<const Data::CEquip*> otherPieces;
  for (const auto& [uid, object] : g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const Data::CEquip&>(*object);
    const bool isOfKind = equipKind == 0 || piece.GetEquipType() == equipKind;
    const bool isListed = isOfKind && (!hero || canWear(*hero, piece));
    if (!isListed) continue;
    auto& group = isDivinePiece(piece) ? divinePieces : otherPieces;
    group.push_back(&piece);
  }

  const auto hasHigherScore = [](const Data::CEquip* one, const Data::CEquip* other) {
    return one->GetScore() > other->GetScore();
  };
  std::vector<uint64_t> uids;
  for (auto* group : {&divinePieces, &otherPieces}) {
    exchangeSort(*group, hasHigherScore);
    for (const Data::CEquip* piece : *group) {
      uids.push_back(piece->uid);
    }
  }
  return uids;
}

// Shows a piece in a row of the list while the player picks pieces.
void showForPicking(CEquipItemLayer& row, const Data::CEquip& piece, Picking::Purpose purpose) {
  const std::vector<uint64_t>& picked = pickedUids();
  const bool isPicked = std::ranges::find(picked, piece.uid) != picked.end();
  const bool canPickMore = picked.size() < maxPickedPieces(purpose);
  const int smeltingPoints = purpose == Picking::Furnace ? smeltingPointsOf(piece) : 0;
  row.showForPicking(piece, isPicked, canPickMore, smeltingPoints);
}

}  // namespace

CEquipListLayer::CEquipListLayer() { onClick("OnBtn_Close_Click", &CEquipListLayer::OnBtn_Close_Click); }

void CEquipListLayer::Initialize(uint64_t heroUid, uint8_t equipKind) {
  heroUid_ = heroUid;
  equipKind_ = equipKind;
  picking_ = {};
  scrollToTop();
}

void CEquipListLayer::Initialize(const Picking& picking) {
  wasShownBeforePicking_ = isRunning();
  picking_ = picking;
  scrollToTop();
}

void CEquipListLayer::onEnter() {
  CGameLayer::onEnter();
  scrollToTop();
  completeGuideAction(GuideAction::OpenEquipment);
}

void CEquipListLayer::onExit() {
  // Ends the picking, because a tap on a tab leaves the page without a call of endPicking.
  picking_ = {};
  CGameLayer::onExit();
}

// --- Showing the pieces ---

void CEquipListLayer::updateLayer() {
  if (isPicking()) return showPieces(pickableUids(picking_), nullptr);

  const Data::CHero* hero = g_player.GetHero(heroUid_);
  const bool isHeroGone = heroUid_ != 0 && !hero;
  if (isHeroGone) return goBack();
  const Data::CEquip* wornPiece = hero ? hero->GetEquip(equipKind_) : nullptr;
  showPieces(listPieces(hero, equipKind_), wornPiece);
}

// Shows these pieces in the list, and the hero's own piece above it. `wornPiece` is null if there is no such piece.
void CEquipListLayer::showPieces(std::vector<uint64_t> pieceUids, const Data::CEquip* wornPiece) {
  pieceUids_ = std::move(pieceUids);
  showWornPiece(wornPiece);
  kind->setText(title());
  empty->setVisible(pieceUids_.empty() && !wornPiece);
  rows_->setCount(static_cast<int>(pieceUids_.size()));
}

const char* CEquipListLayer::title() const {
  if (isPicking()) return GameString(texts::pickingTitles[picking_.purpose]);
  return equipKind_ == 0 ? GameString(texts::equipment) : equipKindName(equipKind_);
}

// Empties the list, so that it loses its scroll position. The next updateLayer fills it again.
void CEquipListLayer::scrollToTop() {
  if (rows_) rows_->setCount(0);
}

// Shows the hero's own piece above the list. If `piece` is null, the list also fills the space of this piece.
void CEquipListLayer::showWornPiece(const Data::CEquip* piece) {
  m_EquipedLayer->removeAllChildren();
  float listTop = m_EquipedLayer->y();
  if (piece) {
    const auto row = createFromLayout<CEquipItemLayer>(CEquipItemLayer::kLayout);
    row->showForHero(*piece, heroUid_);
    m_EquipedLayer->addChild(row);
  } else {
    listTop += m_EquipedLayer->size().height;
  }
  resizeList(listTop);
}

// Creates the list, or replaces it if its size changes.
void CEquipListLayer::resizeList(float top) {
  const engine::Size size{m_ScrollViewLayer->size().width, top - m_ScrollViewLayer->y()};
  if (rows_ && rows_->size() == size) return;

  if (rows_) rows_->removeFromParent();
  m_ScrollViewLayer->setSize(size);
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
}

engine::Ref<engine::Node> CEquipListLayer::makeRow(int index) {
  const uint64_t pieceUid = pieceUids_[static_cast<size_t>(index)];
  const Data::CEquip* piece = g_player.GetEquip(pieceUid);
  if (!piece) return nullptr;

  const auto row = createFromLayout<CEquipItemLayer>(CEquipItemLayer::kLayout);
  if (isPicking()) {
    showForPicking(*row, *piece, picking_.purpose);
    row->setButtonHandler([this, pieceUid] { togglePicked(pieceUid); });
  } else {
    row->showForHero(*piece, heroUid_);
    row->setButtonHandler([this, pieceUid] { putOn(pieceUid); });
  }
  return row;
}

// --- Putting on and picking pieces ---

void CEquipListLayer::putOn(uint64_t pieceUid) {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  const Data::CEquip* piece = g_player.GetEquip(pieceUid);
  if (isWaitingForReply() || !hero || !piece) return;

  // At this step, the beginner's guide only shows the list to the player.
  const bool isOnlyLooking = g_guide.GuideId == GuideStep::LookAtPieces;
  if (isOnlyLooking) return;
  playClickSound();

  // The server refuses a piece if the hero's level is too low. The page then stays open, so that the player can choose
  // another piece.
  const bool isLevelHighEnough = piece->GetRequiredHeroLevel() <= hero->GetLevel();
  const bool isSent = GameNet::requestPutOn(*hero, *piece);
  if (isSent && isLevelHighEnough) goBack();
}

// Picks a piece, or removes it from the picked ones. If the popup takes only one piece, picking it closes the list.
void CEquipListLayer::togglePicked(uint64_t pieceUid) {
  std::vector<uint64_t>& picked = pickedUids();
  const size_t maxPieces = maxPickedPieces(picking_.purpose);
  playClickSound();

  const bool wasPicked = std::erase(picked, pieceUid) > 0;
  if (wasPicked) return updateLayer();
  if (maxPieces == 1) {
    picked = {pieceUid};
    return endPicking();
  }
  if (picked.size() >= maxPieces) return;
  picked.push_back(pieceUid);
  updateLayer();
}

// Shows what the player saw before he began to pick pieces: another page, or this page with another list. Then opens
// the popup for the picked pieces again.
void CEquipListLayer::endPicking() {
  const Picking picking = std::exchange(picking_, {});
  if (wasShownBeforePicking_) {
    scrollToTop();
    updateLayer();
  } else {
    goBack();
  }
  reopenPopup(picking);
}

void CEquipListLayer::OnBtn_Close_Click() {
  playClickSound();
  if (isPicking()) {
    endPicking();
  } else {
    goBack();
  }
}

}  // namespace Halvorn
