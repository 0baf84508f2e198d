#include "Classes/UI/Equipment/EquipQhLayer.h"

#include <string>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Battle/FirstDaysBonus.h"
#include "Classes/UI/Equipment/EquipEnhancement.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t tooLittleSilver = 191, growth = 633, tooFewStones = 654, reducedPrice = 1107, highestLevel = 1742,
                   keptByRankUp = 2199, lostWithPiece = 2225, betterPieceInBag = 2237;
}

bool hasHighestLevel(const Data::CEquip& piece) { return piece.enhanceLevel >= piece.GetMaxEnhanceLevel(); }

// Returns the player's pile of the stones that enhance this piece, or null if he has none.
const Data::CItem* findStones(const Data::CEquip& piece) {
  const SEquipBaseData* row = piece.GetBase();
  return row ? g_player.GetItemById(static_cast<uint16_t>(row->enhanceItem)) : nullptr;
}

// Returns the silver that the player pays for the next enhancement level. A bonus of his first days reduces the full
// price.
int64_t silverToPay(const Data::CEquip& piece) { return enhancementPrice(piece) / bonusMultiplier(EnhancementBonus); }

// Returns a text that helps the player to decide whether the enhancement is worth its price. A rank-up keeps the
// enhancement, but it is lost if the hero gets another piece in place of this one. Returns "" for a piece of the
// highest quality, which the hero will keep.
const char* enhancementAdvice(const Data::CEquip& piece) {
  constexpr int kHighestQuality = 6;
  const bool canRankUp = piece.GetJinjieId() != 0;
  if (canRankUp) return GameString(texts::keptByRankUp);
  if (hasBetterPieceForWearer(piece)) return GameString(texts::betterPieceInBag);
  return piece.GetItemQuality() < kHighestQuality ? GameString(texts::lostWithPiece) : "";
}

}  // namespace

CEquipQhLayer::CEquipQhLayer() { onClick("OnBtn_Streng_Click", &CEquipQhLayer::OnBtn_Streng_Click); }

void CEquipQhLayer::Initialize(uint64_t pieceUid) { pieceUid_ = pieceUid; }

void CEquipQhLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (!piece) return removeFromParent();
  showPieceDetails(*piece);
  showPrice(*piece);

  const bool canEnhance = !hasHighestLevel(*piece);
  m_pAddProp->setText(canEnhance ? gameText(texts::growth, enhancementGain(*piece)) : GameString(texts::highestLevel));
  afterwards->setText(enhancementAdvice(*piece));
  price->setVisible(canEnhance);
  highest->setVisible(!canEnhance);
  m_pBtnStreng->setEnabled(canEnhance);
}

void CEquipQhLayer::showPieceDetails(const Data::CEquip& piece) {
  const Thing thing = Thing::of(piece);
  const ThingLook look = lookOf(thing);
  const bool isEnhanced = piece.enhanceLevel > 0;
  showThing(m_pSpriteEquipNode, thing, kLetTapThrough);
  m_pName->setText(isEnhanced ? formatText("%s +%d", look.name, piece.enhanceLevel) : look.name);
  m_pName->setColor(nameColor(look));
  m_PLevel->setText(formatText("Lv %d", piece.GetLevelLimit()));
  m_pScore->setText(scoreText(piece));
  showProperties(propertyIcons_, properties_, piece);
}

void CEquipQhLayer::showPrice(const Data::CEquip& piece) {
  const Data::CItem* stones = findStones(piece);
  const uint32_t ownedStones = stones ? stones->GetPileNum() : 0;
  const uint32_t neededStones = enhancementStones(piece);
  if (piece.GetBase()) showThing(stone, {.kind = Thing::Item, .id = piece.GetBase()->enhanceItem});
  const auto& stonePrice = m_pStrengCost3;
  stonePrice->setText(std::to_string(neededStones));
  setGreenOrRed(stonePrice, ownedStones >= neededStones);
  m_pStrengCost1->setText(std::to_string(ownedStones));

  const int64_t fullPrice = enhancementPrice(piece);
  const int divisor = bonusMultiplier(EnhancementBonus);
  const auto& silverPrice = m_pStrengCost2;
  silverPrice->setText(divisor > 1 ? gameText(texts::reducedPrice, fullPrice, divisor) : std::to_string(fullPrice));
  setGreenOrRed(silverPrice, hasSilver(silverToPay(piece)));
  silver->setText(std::to_string(g_player.silver));
}

void CEquipQhLayer::OnBtn_Streng_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  if (!requireSilver(silverToPay(*piece), texts::tooLittleSilver)) return;

  const Data::CItem* stones = findStones(*piece);
  const uint32_t neededStones = enhancementStones(*piece);
  const bool hasEnoughStones = stones && stones->GetPileNum() >= neededStones;
  if (!hasEnoughStones) return showTip(texts::tooFewStones);

  report("装备强化", {{"times", "1"}});
  GameNet::requestEnhancement(*piece, stones->uid, static_cast<uint16_t>(neededStones));
}

}  // namespace Halvorn
