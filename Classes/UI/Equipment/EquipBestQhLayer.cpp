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

// Returns whether the piece has this best enhancement already, in any grade.
bool hasEnhancement(const Data::CEquip& piece, const SEquipBestQhBaseData& enhancement) {
  return findBestEnhancement(piece) == &enhancement;
}

// Returns the lowest grade that the player can choose for this best enhancement. A piece can change to the best
// enhancement of another property at its present grade. For the same property, the grade must rise.
int lowestGrade(const Data::CEquip& piece, const SEquipBestQhBaseData& enhancement) {
  const int presentGrade = piece.bestEnhanceGrade;
  const int lowest = hasEnhancement(piece, enhancement) ? presentGrade + 1 : presentGrade;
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

// If the piece has a best enhancement already, chooses the button for its property.
void CEquipBestQhLayer::Initialize(uint64_t pieceUid) {
  pieceUid_ = pieceUid;
  const Data::CEquip* piece = g_player.GetEquip(pieceUid);
  const SEquipBestQhBaseData* presentEnhancement = piece ? findBestEnhancement(*piece) : nullptr;
  if (!presentEnhancement) return;
  for (size_t i = 0; i < propertyButtons_.size(); ++i) {
    if (findEnhancement(i) == presentEnhancement) chosenButton_ = i;
  }
}

// Returns the best enhancement that raises the property of a button. `propertyButton` is the button's index. The
// buttons show the properties in the order of their numbers. Returns null if there are fewer properties than buttons.
const SEquipBestQhBaseData* CEquipBestQhLayer::findEnhancement(size_t propertyButton) const {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  const auto* enhancementsByProperty =
      piece ? tables().equipBestQhBaseData.GetEquipBestQhBase(piece->GetEquipType()) : nullptr;
  if (!enhancementsByProperty || propertyButton >= enhancementsByProperty->size()) return nullptr;

  const auto entry = std::next(enhancementsByProperty->begin(), static_cast<std::ptrdiff_t>(propertyButton));
  return entry->second;
}

// --- Showing the piece and the choice ---

void CEquipBestQhLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (!piece) return removeFromParent();
  const SEquipBestQhBaseData* enhancement = findEnhancement(chosenButton_);
  showPieceDetails(*piece);
  showPropertyButtons();
  if (enhancement) showGrades(*piece, *enhancement);
  showPrice(*piece, enhancement);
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
    const SEquipBestQhBaseData* enhancement = findEnhancement(i);
    const bool isChosen = i == chosenButton_;
    propertyButtons_[i]->setVisible(enhancement != nullptr);
    if (enhancement) propertyButtons_[i]->setTitle(bestEnhancementButtonTitle(enhancement->property));
    propertyButtons_[i]->setEnabled(!isChosen);
  }
}

void CEquipBestQhLayer::showGrades(const Data::CEquip& piece, const SEquipBestQhBaseData& enhancement) {
  const char* propertyName = bestEnhancementPropertyName(enhancement.property);
  for (int grade = 1; grade <= kBestEnhancementGrades; ++grade) {
    const auto row = static_cast<size_t>(grade - 1);
    const auto& option = effectAndPrice(enhancement, grade);
    const bool isPresentGrade = hasEnhancement(piece, enhancement) && grade == piece.bestEnhanceGrade;
    const bool isAvailable = grade >= lowestGrade(piece, enhancement);
    const bool isChosen = grade == chosenGrade_;
    const char* checkBoxPicture = g_XuanZeFile[isChosen];

    gradeRows_[row]->setBackground(gradeBackground(isPresentGrade, isAvailable));
    gradeTicks_[row]->setVisible(isAvailable);
    gradeTicks_[row]->setPicture(checkBoxPicture);
    setText(gradeValues_[row], texts::propertyAndValue, propertyName, option.value);
    if (isPresentGrade) {
      setText(gradePrices_[row], texts::presentGrade);
    } else {
      setText(gradePrices_[row], texts::gradePrice, option.silver, option.essence);
    }
  }
}

// Shows the price of the chosen grade, and the player's silver and essences. The price is 0 if the piece can't get this
// grade.
void CEquipBestQhLayer::showPrice(const Data::CEquip& piece, const SEquipBestQhBaseData* enhancement) {
  const bool isGradeAvailable = enhancement && chosenGrade_ >= lowestGrade(piece, *enhancement);
  const auto price = isGradeAvailable ? effectAndPrice(*enhancement, chosenGrade_) : SEquipBestQhBaseData::Grade{};
  m_lbSilverCost->setText(std::to_string(price.silver));
  m_lbJPJH_Cost->setText(std::to_string(price.essence));
  setGreenOrRed(m_lbSilverCost, hasSilver(price.silver));
  setGreenOrRed(m_lbJPJH_Cost, ownedEssences() >= price.essence);
  m_pBestQhEssence->setText(std::to_string(ownedEssences()));
  setText(m_pBestQhSliver, texts::silver, g_player.silver);
}

// --- Choosing and buying a best enhancement ---

// Chooses a property. The tags of the property buttons count from 0.
void CEquipBestQhLayer::OnBtn_Item_Click(engine::Node* button) {
  playClickSound();
  chosenButton_ = static_cast<size_t>(button->tag());
  updateLayer();
}

// Chooses a grade. The tags of the rows count from 1.
void CEquipBestQhLayer::OnBtn_Bg_Click(engine::Node* row) {
  playClickSound();
  chosenGrade_ = row->tag();
  updateLayer();
}

// Gives the piece the chosen best enhancement. If this replaces another one, asks the player first.
void CEquipBestQhLayer::OnBtn_BestQh_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  const SEquipBestQhBaseData* enhancement = findEnhancement(chosenButton_);
  if (isWaitingForReply() || !piece || !enhancement) return;
  playClickSound();

  if (chosenGrade_ < lowestGrade(*piece, *enhancement)) return showTip(texts::chooseHigherGrade);
  if (!canHaveBestEnhancement(*piece)) return showTip(texts::pieceLevelTooLow, kLowestLevelForBestEnhancement);
  const auto& option = effectAndPrice(*enhancement, chosenGrade_);
  if (!requireSilver(option.silver, texts::tooLittleSilver)) return;
  if (ownedEssences() < option.essence) return showTip(texts::tooFewEssences);

  const SEquipBestQhBaseData* presentEnhancement = findBestEnhancement(*piece);
  if (!presentEnhancement) return sendRequest();

  const int32_t presentValue = effectAndPrice(*presentEnhancement, piece->bestEnhanceGrade).value;
  const char* presentName = bestEnhancementPropertyName(presentEnhancement->property);
  const char* newName = bestEnhancementPropertyName(enhancement->property);
  showConfirmationBox({.text = gameText(texts::confirmReplacement, presentName, presentValue, newName, option.value),
                       .title = GameString(texts::confirmationTitle),
                       .yes = [screen = engine::Ref(this)] { screen->sendRequest(); }});
}

void CEquipBestQhLayer::sendRequest() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  const SEquipBestQhBaseData* enhancement = findEnhancement(chosenButton_);
  const bool hasChoice = enhancement && chosenGrade_ >= 1;
  if (isWaitingForReply() || !piece || !hasChoice) return;
  report("装备极品强化", {{"times", "1"}});
  const auto property = static_cast<uint8_t>(enhancement->property);
  GameNet::requestBestEnhancement(*piece, property, static_cast<uint8_t>(chosenGrade_));
}

}  // namespace Halvorn
