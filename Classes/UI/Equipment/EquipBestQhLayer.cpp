#include "Classes/UI/Equipment/EquipBestQhLayer.h"

#include <algorithm>
#include <iterator>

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
constexpr uint32_t fewSilver = 191, fullName = 620, kinds = 654, sure = 1242, grade = 1246, cost = 1247,
                   noEssence = 1248, silver = 1250, held = 1252, lowPiece = 1253, notAllowed = 1319, title = 1591;
}

constexpr uint16_t kEssence = 1200;
constexpr int kLowestLevel = 40;

uint32_t essence() { return g_player.CountOf(kEssence); }

// The piece can get a better grade of the attribute that it has, or as good a one of another.
int lowestGrade(const Data::CEquip& piece, const SEquipBestQhBaseData* row) {
  return std::max(1, piece.bestEnhanceGrade + (row == bestEnhancementRow(piece)));
}

}  // namespace

CEquipBestQhLayer::CEquipBestQhLayer() {
  onClick("OnBtn_BestQh_Click", &CEquipBestQhLayer::OnBtn_BestQh_Click);
  onClick("OnBtn_Item_Click", [this](engine::Node* sender) {
    playClickSound();
    selected_ = static_cast<size_t>(sender->tag());
    updateLayer();
  });
  onClick("OnBtn_Bg_Click", [this](engine::Node* sender) {
    playClickSound();
    grade_ = sender->tag();
    updateLayer();
  });
}

void CEquipBestQhLayer::Initialize(uint64_t piece) {
  piece_ = piece;
  const Data::CEquip* shown = g_player.GetEquip(piece);
  const auto* held = shown ? bestEnhancementRow(*shown) : nullptr;
  for (size_t i = 0; held && i < attributes_.size(); ++i) {
    if (attribute(i) == held) selected_ = i;
  }
}

const SEquipBestQhBaseData* CEquipBestQhLayer::attribute(size_t index) const {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  const auto* rows = piece ? tables().equipBestQhBaseData.GetEquipBestQhBase(piece->GetEquipType()) : nullptr;
  return rows && index < rows->size() ? std::next(rows->begin(), static_cast<std::ptrdiff_t>(index))->second : nullptr;
}

void CEquipBestQhLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (!piece) return removeFromParent();
  const ThingLook look = lookOf(Thing::of(*piece));
  showThing(m_pBestQhEquipNode, Thing::of(*piece), kLetTapThrough);
  setText(m_pEquipNL, texts::fullName, piece->GetLevelLimit(), look.name);
  m_pEquipNL->setColor(nameColor(look));
  m_pBestQhEquipName->setText(GameString(texts::kinds + piece->GetEquipType()));
  m_pBestQhCurDesc->setText(bestEnhancement(*piece));
  m_pBestQhEssence->setText(std::to_string(essence()));
  m_pBestQhSliver->setText(gameText(texts::silver, g_player.silver));
  for (size_t i = 0; i < attributes_.size(); ++i) {
    const auto* row = attribute(i);
    attributes_[i]->setVisible(row != nullptr);
    if (row) attributes_[i]->setTitle(GameString(bestAttribute(row->property).shortText));
    attributes_[i]->setEnabled(i != selected_);
  }
  const auto* row = attribute(selected_);
  const auto* held = bestEnhancementRow(*piece);
  const int lowest = lowestGrade(*piece, row);
  for (int grade = 1; row && grade <= static_cast<int>(grades_.size()); ++grade) {
    const auto i = static_cast<size_t>(grade - 1);
    const auto& option = row->options[i];
    const bool isHere = row == held && grade == piece->bestEnhanceGrade;
    grades_[i]->setBackground(isHere           ? "texture/kit/row_paper_own.png"
                              : grade < lowest ? "texture/kit/row_paper_off.png"
                                               : "texture/kit/row_paper.png");
    ticks_[i]->setVisible(grade >= lowest);
    ticks_[i]->setPicture(g_XuanZeFile[grade == grade_]);
    values_[i]->setText(gameText(texts::grade, GameString(bestAttribute(row->property).text), option.value));
    costs_[i]->setText(isHere ? GameString(texts::held) : gameText(texts::cost, option.silver, option.essence));
  }
  const auto* chosen = row && grade_ >= lowest ? &row->options[static_cast<size_t>(grade_ - 1)] : nullptr;
  m_lbSilverCost->setText(std::to_string(chosen ? chosen->silver : 0));
  m_lbJPJH_Cost->setText(std::to_string(chosen ? chosen->essence : 0));
  setGreenOrRed(m_lbSilverCost, !chosen || hasSilver(chosen->silver));
  setGreenOrRed(m_lbJPJH_Cost, !chosen || static_cast<int64_t>(essence()) >= chosen->essence);
}

void CEquipBestQhLayer::OnBtn_BestQh_Click() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  const auto* row = attribute(selected_);
  if (isWaitingForReply() || !piece || !row) return;
  playClickSound();
  if (grade_ < lowestGrade(*piece, row)) return showTip(texts::notAllowed);
  if (piece->GetLevelLimit() < kLowestLevel) return showTip(texts::lowPiece, kLowestLevel);
  const auto& option = row->options[static_cast<size_t>(grade_ - 1)];
  if (!requireSilver(option.silver, texts::fewSilver)) return;
  if (static_cast<int64_t>(essence()) < option.essence) return showTip(texts::noEssence);
  const auto* held = bestEnhancementRow(*piece);
  if (!held) return enhance();
  const int32_t value = held->options[piece->bestEnhanceGrade - 1u].value;
  showConfirmationBox({.text = gameText(texts::sure, GameString(bestAttribute(held->property).text), value,
                                        GameString(bestAttribute(row->property).text), option.value),
                       .title = GameString(texts::title),
                       .yes = [held = engine::Ref(this)] { held->enhance(); }});
}

void CEquipBestQhLayer::enhance() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  const auto* row = attribute(selected_);
  if (isWaitingForReply() || !piece || !row || grade_ < 1) return;
  report("装备极品强化", {{"times", "1"}});
  GameNet::requestBestEnhancement(*piece, static_cast<uint8_t>(row->property), static_cast<uint8_t>(grade_));
}

}  // namespace Halvorn
