#include "Classes/UI/Equipment/EquipInfoLayer.h"

#include <utility>
#include <vector>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipBestQhLayer.h"
#include "Classes/UI/Equipment/EquipDescription.h"
#include "Classes/UI/Equipment/EquipEnhancement.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipGodTransformLayer.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "Classes/UI/Equipment/EquipXilianLayer.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t divineNotForSale = 792, removeGemsFirst = 793, confirmPreciousSale = 2032;
}

// Returns whether the player is a beginner who can pay for the first enhancement of this piece. If so, the button for
// the enhancement glows, so that he learns about enhancements.
bool canBeginnerEnhance(const Data::CEquip& piece) {
  constexpr int kHighestBeginnerLevel = 29;
  const bool isBeginner = g_player.level <= kHighestBeginnerLevel;
  if (!isBeginner || piece.enhanceLevel > 0) return false;

  const SEquipBaseData* row = piece.GetBase();
  return row && hasSilver(enhancementPrice(piece)) && g_player.CountOf(row->enhanceItem) >= enhancementStones(piece);
}

}  // namespace

CEquipInfoLayer::CEquipInfoLayer() {
  onClick("OnBtn_QiangHua_Click", &CEquipInfoLayer::openInstead<CEquipQhLayer>);
  onClick("OnBtn_XiangQian_Click", &CEquipInfoLayer::openInstead<CEquipXiangqianLayer>);
  onClick("OnBtn_XiLian_Click", &CEquipInfoLayer::openInstead<CEquipXilianLayer>);
  onClick("OnBtn_BestQh_Click", &CEquipInfoLayer::openInstead<CEquipBestQhLayer>);
  onClick("OnBtn_TunSi_Click", &CEquipInfoLayer::openInstead<CEquipGodFeedLayer>);
  onClick("OnBtn_ChuanChen_Click", &CEquipInfoLayer::openInstead<CEquipGodTransformLayer>);
  onClick("OnBtn_Jinjie_Click", &CEquipInfoLayer::OnBtn_Jinjie_Click);
  onClick("OnBtn_Sell_Click", &CEquipInfoLayer::OnBtn_Sell_Click);
  onClick("OnBtn_XieXia_Click", &CEquipInfoLayer::OnBtn_XieXia_Click);
  onClick("OnBtn_GenHuan_Click", &CEquipInfoLayer::OnBtn_GenHuan_Click);
}

void CEquipInfoLayer::Initialize(const Thing& piece) {
  constexpr uint64_t kNotOwned = 0;
  thing_ = piece;
  if (!piece.findOwned()) preview_ = Data::CEquip::CreateEquip(static_cast<uint16_t>(piece.id), kNotOwned);
}

void CEquipInfoLayer::Initialize(std::unique_ptr<Data::CEquip> piece) {
  preview_ = std::move(piece);
  if (preview_) thing_ = Thing::of(*preview_);
}

void CEquipInfoLayer::Initialize(const GameNet::SSCEquip& piece) { Initialize(Data::CEquip::ConstructEquip(piece)); }

// Returns the shown piece, or null if the player has sold it or used it up.
const Data::CEquip* CEquipInfoLayer::findPiece() const {
  return preview_ ? preview_.get() : static_cast<const Data::CEquip*>(thing_.findOwned());
}

// Returns whether the player can improve, sell or replace the piece. While he picks pieces in the equipment list, all
// pieces stay as they are.
bool CEquipInfoLayer::canChangePiece() const {
  const bool isOwned = !preview_;
  return isOwned && !isPicking();
}

// --- Showing the piece ---

void CEquipInfoLayer::updateLayer() {
  const Data::CEquip* piece = findPiece();
  if (!piece) return removeFromParent();
  showHeader(*piece);
  showGems(*piece);
  showImprovementButtons(*piece);
  showSaleAndWearingButtons(*piece);
  showDescription(*piece);
}

void CEquipInfoLayer::showHeader(const Data::CEquip& piece) {
  constexpr float kWidthBesideGems = 150;
  const ThingLook look = lookOf(thing_);
  showPiece(m_pSpriteEquipNode, piece, kLetTapThrough);
  m_pEquipName->setText(look.name);
  m_pEquipName->setColor(nameColor(look));
  m_pLableEquipType->setText(equipKindName(piece.GetEquipType()));
  m_PLevel->setText(formatText("Lv %d", piece.GetLevelLimit()));
  m_pEquipScore->setText(scoreText(piece));

  const Data::CHero* wearer = piece.GetOwner();
  m_pOwner->setText(wearer ? wearerText(*wearer) : "");
  shrinkToWidth(m_pOwner, kWidthBesideGems);
}

void CEquipInfoLayer::showGems(const Data::CEquip& piece) {
  for (size_t slot = 0; slot < gemSlots_.size(); ++slot) {
    const SItemBaseData* gem = findGemInOpenSlot(piece, slot);
    gemSlots_[slot]->setVisible(slot < piece.openGemSlots);
    gems_[slot]->setVisible(gem != nullptr);
    gemFrames_[slot]->setVisible(gem != nullptr);
    if (gem) gems_[slot]->setPicture(formatText(g_szTemplateItemIconFile, gem->icon));
  }
}

void CEquipInfoLayer::showImprovementButtons(const Data::CEquip& piece) {
  const bool canChange = canChangePiece();
  const bool canReforge = piece.GetBase() && piece.GetBase()->reforgePrice > 0;
  const bool isDivine = isDivinePiece(piece);
  const bool canRankUp = piece.GetJinjieId() != 0;
  m_btnQiangHua->setVisible(canChange);   // enhancement
  m_btnXiangQian->setVisible(canChange);  // gems
  m_btnXiLian->setVisible(canChange && canReforge);
  m_btnBestQh->setVisible(canChange && canHaveBestEnhancement(piece));
  m_btnTunSi->setVisible(canChange && isDivine);      // feeding
  m_btnChuanChen->setVisible(canChange && isDivine);  // transfer of divine attributes
  m_btnJinjie->setVisible(canChange && canRankUp);
  arrangeImprovementButtons();

  // The enhancement button glows only for a piece that a hero will keep or should put on. It would be a waste to
  // enhance other pieces.
  const bool willBeWorn = piece.GetOwner() ? !hasBetterPieceForWearer(piece) : Data::isUpgradeForLineup(piece);
  setMarker(m_btnQiangHua, Marker::Glow, canChange && willBeWorn && canBeginnerEnhance(piece));
}

// Arranges the visible buttons for improvements in a grid without gaps. The enhancement button isn't part of the grid.
void CEquipInfoLayer::arrangeImprovementButtons() {
  constexpr int kColumns = 3;
  constexpr float kFirstColumn = 98, kColumnWidth = 142, kFirstRow = 222, kSecondRow = 172;
  const std::vector<engine::Ref<engine::Button>> buttons = {m_btnXiangQian, m_btnXiLian,    m_btnBestQh,
                                                            m_btnTunSi,     m_btnChuanChen, m_btnJinjie};
  int index = 0;
  for (const auto& button : buttons) {
    if (!button->isVisible()) continue;
    const auto column = static_cast<float>(index % kColumns);
    button->setPosition(kFirstColumn + kColumnWidth * column, index < kColumns ? kFirstRow : kSecondRow);
    ++index;
  }
}

// Shows the buttons that sell the piece, take it off and replace it. The player can take a piece off or replace it only
// while a page with the heroes' equipment is open below this popup.
void CEquipInfoLayer::showSaleAndWearingButtons(const Data::CEquip& piece) {
  const bool canChange = canChangePiece();
  const bool isWorn = piece.GetOwner() != nullptr;
  const int pageId = Game::shownPageId();
  const bool isOnHeroPage = pageId == Page::Heroes || pageId == Page::Partners;
  const bool canTakeOffOrReplace = canChange && isWorn && isOnHeroPage;
  m_btnSell->setVisible(canChange && !isWorn);
  m_btnXieXia->setVisible(canTakeOffOrReplace);   // takes the piece off
  m_btnGenhuan->setVisible(canTakeOffOrReplace);  // replaces the piece
  setMarker(m_btnGenhuan, Marker::RedPoint, hasBetterPieceForWearer(piece));
}

void CEquipInfoLayer::showDescription(const Data::CEquip& piece) {
  const bool hasButtons = canChangePiece();
  if (!hasButtons) {  // the text also fills the space of the buttons
    constexpr float kLeft = 40, kBottom = 152, kWidth = 400, kHeight = 392;
    m_pContainer->setPosition(kLeft, kBottom);
    m_pContainer->setSize(kWidth, kHeight);
  }

  // Only previews of another player's piece have a unique id.
  const bool isOfOtherPlayer = preview_ && preview_->uid != 0;
  showLongText(m_pContainer, describeEquipment(piece, isOfOtherPlayer));
}

// --- Improving, selling and replacing the piece ---

// Closes this popup and opens another one for the same piece.
template <class Popup>
void CEquipInfoLayer::openInstead() {
  const uint64_t pieceUid = thing_.uid;
  close();
  openPopup<Popup>(pieceUid);
}

// Closes all popups and opens the page of the rank-up.
void CEquipInfoLayer::OnBtn_Jinjie_Click() {
  const uint64_t pieceUid = thing_.uid;
  playClickSound();
  Game::g_RootScene->ClosePopups();
  openPage<CEquipJinjieLayer>(pieceUid);
}

void CEquipInfoLayer::OnBtn_Sell_Click() {
  const Data::CEquip* piece = findPiece();
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  if (isDivinePiece(*piece)) return showTip(texts::divineNotForSale);
  if (piece->HasGems()) return showTip(texts::removeGemsFirst);

  const auto sell = [pieceUid = thing_.uid] {
    const GameNet::Sale sales[] = {{.kind = Data::EType::Equip, .uid = pieceUid, .count = 1}};
    GameNet::requestSale(sales);
  };
  if (isPrecious(*piece)) {
    showConfirmationBox({.text = GameString(texts::confirmPreciousSale), .yes = sell});
  } else {
    sell();
  }
}

// Takes the piece off.
void CEquipInfoLayer::OnBtn_XieXia_Click() {
  const Data::CEquip* piece = findPiece();
  if (isWaitingForReply() || !piece || !piece->GetOwner()) return;
  GameNet::requestTakeOff(*piece->GetOwner(), *piece);
  report("装备卸下");
  close();
}

// Opens the list of the pieces that the hero can wear in place of this one.
void CEquipInfoLayer::OnBtn_GenHuan_Click() {
  const Data::CEquip* piece = findPiece();
  const Data::CHero* wearer = piece ? piece->GetOwner() : nullptr;
  if (!wearer) return;
  const uint64_t wearerUid = wearer->uid;
  const uint8_t equipKind = piece->GetEquipType();

  report("装备更换");
  playClickSound();
  Game::g_RootScene->ClosePopups();
  openPage<CEquipListLayer>(wearerUid, equipKind);
}

}  // namespace Halvorn
