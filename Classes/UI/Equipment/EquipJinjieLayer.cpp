#include "Classes/UI/Equipment/EquipJinjieLayer.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipInfoLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "Classes/UI/Equipment/EquipXilianLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t tooFewMaterials = 124, requiredPlayerLevel = 224, nothingToForge = 232, gemSlots = 1551,
                   cantPutOnAgain = 2033, requiredHeroLevel = 2208, lostSetBonuses = 2226, confirmRankUp = 2227;
}

// Returns a preview of the piece after its rank-up, or null if the piece has the highest rank.
std::unique_ptr<Data::CEquip> previewNextPiece(const Data::CEquip& piece) { return Data::CEquip::CloneEquip(piece); }

// Returns the materials for the piece's rank-up, or null if the piece has the highest rank.
const SEquipJinjieBaseData* findRecipe(const Data::CEquip& piece) {
  const bool hasNextRank = piece.GetJinjieId() != 0;
  return hasNextRank ? tables().equipJinjieBaseData.GetEquipJinjieBase(piece.GetID()) : nullptr;
}

// Returns whether the wearer's level is too low to put the piece on. If `wearer` is null, the lead hero's level counts.
bool isLevelTooLow(const Data::CEquip& piece, const Data::CHero* wearer) {
  const Data::CHero* leadHero = g_player.FindLeadHero();
  const Data::CHero* hero = wearer ? wearer : leadHero;
  return hero && piece.GetRequiredHeroLevel() > hero->GetLevel();
}

// --- Warnings ---

// Returns a text with the bonuses for equipment sets that the wearer will lose by the rank-up, such as "生命 +400".
// Returns "" if he gets a new bonus in exchange, or loses none.
std::string lostSetBonuses(const Data::CHero& wearer, const Data::CEquip& nextPiece) {
  const auto bonusesNow = Data::equipmentSetBonuses(wearer);
  const auto bonusesThen = Data::equipmentSetBonuses(wearer, &nextPiece);
  const auto contains = [](const auto& bonuses, const auto* bonus) {
    return std::ranges::find(bonuses, bonus) != bonuses.end();
  };
  for (const auto* bonus : bonusesThen) {
    const bool isGained = !contains(bonusesNow, bonus);
    if (isGained) return "";
  }

  std::string lost;
  for (const auto* bonus : bonusesNow) {
    const bool isKept = contains(bonusesThen, bonus);
    if (isKept) continue;
    if (!lost.empty()) lost += "、";
    lost += formatText("%s +%d", equipmentSetPropertyName(bonus->property), bonus->value);
  }
  return lost;
}

// Returns a text with a line for each disadvantage of the rank-up, or "" if there is none.
std::string rankUpWarnings(const Data::CEquip& piece) {
  const auto nextPiece = previewNextPiece(piece);
  const Data::CHero* wearer = piece.GetOwner();
  if (!nextPiece) return "";

  std::string warnings;
  if (isLevelTooLow(*nextPiece, wearer)) {
    // The wearer can keep the next piece on. But once he takes it off, he can't put it on again.
    const uint32_t text = wearer ? texts::cantPutOnAgain : texts::requiredHeroLevel;
    warnings += gameText(text, nextPiece->GetRequiredHeroLevel()) + "\n";
  }
  const std::string lostBonuses = wearer ? lostSetBonuses(*wearer, *nextPiece) : "";
  if (!lostBonuses.empty()) warnings += gameText(texts::lostSetBonuses, lostBonuses) + "\n";
  return warnings;
}

// --- Ranking up ---

// Returns the materials for the request: for each material, the player's pile and the needed count. Returns nothing if
// the player has too few of a material.
std::optional<std::vector<GameNet::Material>> findMaterials(const SEquipJinjieBaseData& recipe) {
  std::vector<GameNet::Material> materials;
  for (const auto& needed : recipe.materials) {
    if (needed.count <= 0) continue;
    const Data::CItem* pile = g_player.GetItemById(static_cast<uint16_t>(needed.item));
    const bool isEnough = pile && static_cast<int64_t>(pile->GetPileNum()) >= needed.count;
    if (!isEnough) return std::nullopt;
    materials.push_back({pile->uid, static_cast<uint16_t>(needed.count)});
  }
  return materials;
}

void sendRankUp(uint64_t pieceUid, const std::vector<GameNet::Material>& materials) {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid);
  if (!piece || !GameNet::requestRankUp(*piece, materials)) return;
  ignoreRepeatedTaps();
  report("装备进阶");
}

// Opens the information about the piece as it will be after its rank-up.
void openNextPieceInfo(uint64_t pieceUid) {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid);
  auto nextPiece = piece ? previewNextPiece(*piece) : nullptr;
  if (nextPiece) openPopup<CEquipInfoLayer>(std::move(nextPiece));
}

}  // namespace

CEquipJinjieLayer* g_pEquipJinjieLayer = nullptr;

CEquipJinjieLayer::CEquipJinjieLayer() : globalPointer_(g_pEquipJinjieLayer, this) {
  onClick("OnBtn_Jinjie_Click", &CEquipJinjieLayer::OnBtn_Jinjie_Click);
  onClick("OnBtn_QianghuaMenu_Click", &CEquipJinjieLayer::openImprovement<CEquipQhLayer>);
  onClick("OnBtn_XiangqianMenu_Click", &CEquipJinjieLayer::openImprovement<CEquipXiangqianLayer>);
  onClick("OnBtn_XilianMenu_Click", &CEquipJinjieLayer::openImprovement<CEquipXilianLayer>);
  onClick("OnBtn_Equip_Click", &CEquipJinjieLayer::OnBtn_Equip_Click);
  onClick("OnBtn_Back_Click", &CEquipJinjieLayer::close);
}

void CEquipJinjieLayer::onRankedUp(uint64_t oldUid, uint64_t newUid) {
  if (pieceUid_ == oldUid) pieceUid_ = newUid;
}

const Data::CEquip* CEquipJinjieLayer::findPiece() const { return g_player.GetEquip(pieceUid_); }

// --- Showing both pieces and the materials ---

void CEquipJinjieLayer::updateLayer() {
  const Data::CEquip* piece = findPiece();
  const bool isPieceGone = pieceUid_ != 0 && !piece;
  if (isPieceGone) return goBack();

  const SEquipJinjieBaseData* recipe = piece ? findRecipe(*piece) : nullptr;
  const auto nextPiece = recipe ? previewNextPiece(*piece) : nullptr;
  const Data::CHero* wearer = piece ? piece->GetOwner() : nullptr;
  showIcons(piece, nextPiece.get());
  showSide(Now, piece, wearer);
  showSide(Next, nextPiece.get(), wearer);
  showMaterials(recipe);

  constexpr float kWearerWidth = 400;
  m_actorName->setText(wearer ? wearerText(*wearer) : "");
  shrinkToWidth(m_actorName, kWearerWidth);
}

// Shows the icons of both pieces, and an arrow between them. `piece` is null if the page was opened without a piece.
// `nextPiece` is null if there is no next rank.
void CEquipJinjieLayer::showIcons(const Data::CEquip* piece, const Data::CEquip* nextPiece) {
  showThing(m_pSpriteEquipNode, piece ? Thing::of(*piece) : Thing{});
  if (nextPiece) {
    showPiece(next, *nextPiece, [pieceUid = pieceUid_] { openNextPieceInfo(pieceUid); });
  } else {
    showThing(next, Thing{});  // removes the icon
  }
  arrow->setVisible(nextPiece != nullptr);
  highest->setVisible(piece && !nextPiece);
}

// Shows the texts of one of the two pieces. If `piece` is null, its side stays empty.
void CEquipJinjieLayer::showSide(Side side, const Data::CEquip* piece, const Data::CHero* wearer) {
  qualities_[side]->setVisible(piece != nullptr);
  if (!piece) {
    names_[side]->setText("");
    properties_[side]->setText("");
    levels_[side]->setText("");
    gemSlotCounts_[side]->setText("");
    return;
  }

  qualities_[side]->setPicture(g_QualityFile[piece->GetItemQuality()]);
  names_[side]->setText(piece->GetItemName());
  properties_[side]->setText(mainPropertyText(*piece));
  levels_[side]->setText(formatText("Lv.%d", piece->GetLevelLimit()));
  setGreenOrRed(levels_[side], !isLevelTooLow(*piece, wearer));
  gemSlotCounts_[side]->setText(gameText(texts::gemSlots, piece->openGemSlots));
}

// Shows the materials, and enables the rank-up if the player has all of them. `recipe` is null if the piece can't be
// ranked up.
void CEquipJinjieLayer::showMaterials(const SEquipJinjieBaseData* recipe) {
  bool hasAllMaterials = recipe != nullptr;
  for (size_t i = 0; i < materials_.size(); ++i) {
    const auto material = recipe ? recipe->materials[i] : SEquipJinjieBaseData::Material{};
    const bool isNeeded = material.count > 0;
    const Thing thing = isNeeded ? Thing{.kind = Thing::Item, .id = material.item} : Thing{};
    showThing(materials_[i], thing);
    materialNames_[i]->setText(lookOf(thing).name);
    if (!isNeeded) {
      materialCounts_[i]->setText("");
      continue;
    }

    Logger::LogTrace("CEquipJinjieLayer::updateLayer():39 %d", material.item);  // the text names the caller
    const int64_t owned = g_player.CountOf(material.item);
    showOwnedAndNeeded(materialCounts_[i], owned, material.count);
    if (owned < material.count) hasAllMaterials = false;
  }
  m_BtnJinjie->setEnabled(hasAllMaterials);
}

// --- Ranking up and other improvements ---

void CEquipJinjieLayer::OnBtn_Jinjie_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CEquip* piece = findPiece();
  const SEquipJinjieBaseData* recipe = piece ? findRecipe(*piece) : nullptr;
  if (!recipe) return showTip(texts::nothingToForge);
  const auto materials = findMaterials(*recipe);
  if (!materials) return showTip(texts::tooFewMaterials);

  const auto rankUp = [pieceUid = pieceUid_, materials = *materials] { sendRankUp(pieceUid, materials); };
  const std::string warnings = rankUpWarnings(*piece);
  if (warnings.empty()) {
    rankUp();
  } else {
    showConfirmationBox({.text = warnings + GameString(texts::confirmRankUp), .yes = rankUp});
  }
}

// Opens a popup that improves the piece in another way. The button's tag is the lowest player level for this popup.
template <class Popup>
void CEquipJinjieLayer::openImprovement(engine::Node* button) {
  if (!findPiece()) return;
  playClickSound();
  const int requiredLevel = button->tag();
  if (g_player.level < requiredLevel) return showTip(texts::requiredPlayerLevel, requiredLevel);
  openPopup<Popup>(pieceUid_);
}

// Opens a list of all pieces of the same kind. There, the player can only look at them.
void CEquipJinjieLayer::OnBtn_Equip_Click() {
  constexpr uint64_t kNoHero = 0;
  const Data::CEquip* piece = findPiece();
  if (!piece) return;
  playClickSound();
  openPage<CEquipListLayer>(kNoHero, piece->GetEquipType());
}

}  // namespace Halvorn
