#include "Classes/UI/Equipment/EquipBestQhLayer.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t tooLittleSilver = 191, levelAndName = 620, confirmReplacement = 1242, propertyAndValue = 1246,
                   gradePrice = 1247, tooFewEssences = 1248, silver = 1250, presentGrade = 1252,
                   pieceLevelTooLow = 1253, chooseHigherGrade = 1319, confirmationTitle = 1591;
}

int64_t ownedEssences() {
  constexpr uint16_t kEssence = 1200;  // item id
  return g_player.CountOf(kEssence);
}

// Returns whether the piece's present best enhancement raises this property.
bool hasProperty(const Data::CEquip& piece, const SEquipBestQhBaseData& property) {
  return findBestEnhancement(piece) == &property;
}

// Returns the lowest grade of the property that the piece can get. A piece never gets a lower grade than it has. If it
// keeps its property, the new grade must be higher.
int lowestGrade(const Data::CEquip& piece, const SEquipBestQhBaseData& property) {
  const int presentGrade = piece.bestEnhanceGrade;
  const int lowest = hasProperty(piece, property) ? presentGrade + 1 : presentGrade;
  return std::max(1, lowest);
}

const char* gradeBackground(bool isPresentGrade, bool isAvailable) {
  if (isPresentGrade) return "texture/kit/row_paper_own.png";
  return isAvailable ? "texture/kit/row_paper.png" : "texture/kit/row_paper_off.png";
}

}  // namespace

CEquipBestQhLayer::CEquipBestQhLayer() {
  onClick("OnBtn_BestQh_Click", &CEquipBestQhLayer::OnBtn_BestQh_Click);
  onClick("OnBtn_Item_Click", &CEquipBestQhLayer::OnBtn_Item_Click);
  onClick("OnBtn_Bg_Click", &CEquipBestQhLayer::OnBtn_Bg_Click);
}

// If the piece has a best enhancement, chooses its property.
void CEquipBestQhLayer::Initialize(uint64_t pieceUid) {
  pieceUid_ = pieceUid;
  const Data::CEquip* piece = g_player.GetEquip(pieceUid);
  const SEquipBestQhBaseData* presentProperty = piece ? findBestEnhancement(*piece) : nullptr;
  if (!presentProperty) return;
  for (size_t i = 0; i < propertyButtons_.size(); ++i) {
    if (findProperty(i) == presentProperty) chosenProperty_ = i;
  }
}

// Returns the property for the button with this index. Returns null if the piece can't get so many properties.
const SEquipBestQhBaseData* CEquipBestQhLayer::findProperty(size_t index) const {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  const auto* rows = piece ? tables().equipBestQhBaseData.GetEquipBestQhBase(piece->GetEquipType()) : nullptr;
  if (!rows || index >= rows->size()) return nullptr;
  return std::next(rows->begin(), static_cast<std::ptrdiff_t>(index))->second;
}

// --- Display ---

void CEquipBestQhLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (!piece) return removeFromParent();
  const SEquipBestQhBaseData* property = findProperty(chosenProperty_);
  showPieceDetails(*piece);
  showPropertyButtons();
  if (property) showGrades(*piece, *property);
  showPrice(*piece, property);
}

void CEquipBestQhLayer::showPieceDetails(const Data::CEquip& piece) {
  const Thing thing = Thing::of(piece);
  const ThingLook look = lookOf(thing);
  showThing(m_pBestQhEquipNode, thing, kLetTapThrough);
  setText(m_pEquipNL, texts::levelAndName, piece.GetLevelLimit(), look.name);
  m_pEquipNL->setColor(nameColor(look));
  m_pBestQhEquipName->setText(equipKindName(piece.GetEquipType()));
  m_pBestQhCurDesc->setText(bestEnhancementText(piece));
}

void CEquipBestQhLayer::showPropertyButtons() {
  for (size_t i = 0; i < propertyButtons_.size(); ++i) {
    const SEquipBestQhBaseData* property = findProperty(i);
    const bool isChosen = i == chosenProperty_;
    propertyButtons_[i]->setVisible(property != nullptr);
    if (property) propertyButtons_[i]->setTitle(bestEnhancementButtonTitle(property->property));
    propertyButtons_[i]->setEnabled(!isChosen);
  }
}

void CEquipBestQhLayer::showGrades(const Data::CEquip& piece, const SEquipBestQhBaseData& property) {
  for (int grade = 1; grade <= kBestEnhancementGrades; ++grade) {
    const auto row = static_cast<size_t>(grade - 1);
    const auto& option = gradeOption(property, grade);
    const bool isPresentGrade = hasProperty(piece, property) && grade == piece.bestEnhanceGrade;
    const bool isAvailable = grade >= lowestGrade(piece, property);
    const bool isChosen = grade == chosenGrade_;
    const char* checkBox = g_XuanZeFile[isChosen];

    gradeRows_[row]->setBackground(gradeBackground(isPresentGrade, isAvailable));
    gradeTicks_[row]->setVisible(isAvailable);
    gradeTicks_[row]->setPicture(checkBox);
    setText(gradeValues_[row], texts::propertyAndValue, bestEnhancementPropertyName(property.property), option.value);
    if (isPresentGrade) {
      setText(gradePrices_[row], texts::presentGrade);
    } else {
      setText(gradePrices_[row], texts::gradePrice, option.silver, option.essence);
    }
  }
}

// Shows the price of the chosen grade, or 0 if the piece can't get this grade, and what the player has.
void CEquipBestQhLayer::showPrice(const Data::CEquip& piece, const SEquipBestQhBaseData* property) {
  const bool isGradeAvailable = property && chosenGrade_ >= lowestGrade(piece, *property);
  const auto price = isGradeAvailable ? gradeOption(*property, chosenGrade_) : SEquipBestQhBaseData::Option{};
  m_lbSilverCost->setText(std::to_string(price.silver));
  m_lbJPJH_Cost->setText(std::to_string(price.essence));
  setGreenOrRed(m_lbSilverCost, hasSilver(price.silver));
  setGreenOrRed(m_lbJPJH_Cost, ownedEssences() >= price.essence);
  m_pBestQhEssence->setText(std::to_string(ownedEssences()));
  setText(m_pBestQhSliver, texts::silver, g_player.silver);
}

// --- Buttons ---

// Handles the buttons of the properties. Their tags count from 0.
void CEquipBestQhLayer::OnBtn_Item_Click(engine::Node* button) {
  playClickSound();
  chosenProperty_ = static_cast<size_t>(button->tag());
  updateLayer();
}

// Handles the rows of the grades. Their tags count from 1.
void CEquipBestQhLayer::OnBtn_Bg_Click(engine::Node* row) {
  playClickSound();
  chosenGrade_ = row->tag();
  updateLayer();
}

void CEquipBestQhLayer::OnBtn_BestQh_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  const SEquipBestQhBaseData* property = findProperty(chosenProperty_);
  if (isWaitingForReply() || !piece || !property) return;
  playClickSound();

  if (chosenGrade_ < lowestGrade(*piece, *property)) return showTip(texts::chooseHigherGrade);
  if (!canHaveBestEnhancement(*piece)) return showTip(texts::pieceLevelTooLow, kLowestLevelForBestEnhancement);
  const auto& option = gradeOption(*property, chosenGrade_);
  if (!requireSilver(option.silver, texts::tooLittleSilver)) return;
  if (ownedEssences() < option.essence) return showTip(texts::tooFewEssences);

  const SEquipBestQhBaseData* presentProperty = findBestEnhancement(*piece);
  if (!presentProperty) return sendRequest();

  const int32_t presentValue = gradeOption(*presentProperty, piece->bestEnhanceGrade).value;
  const char* presentName = bestEnhancementPropertyName(presentProperty->property);
  const char* newName = bestEnhancementPropertyName(property->property);
  showConfirmationBox({.text = gameText(texts::confirmReplacement, presentName, presentValue, newName, option.value),
                       .title = GameString(texts::confirmationTitle),
                       .yes = [screen = engine::Ref(this)] { screen->sendRequest(); }});
}

void CEquipBestQhLayer::sendRequest() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  const SEquipBestQhBaseData* property = findProperty(chosenProperty_);
  const bool hasChoice = property && chosenGrade_ >= 1;
  if (isWaitingForReply() || !piece || !hasChoice) return;
  report("装备极品强化", {{"times", "1"}});
  GameNet::requestBestEnhancement(*piece, static_cast<uint8_t>(property->property), static_cast<uint8_t>(chosenGrade_));
}

}  // namespace Halvorn
