#include "Classes/UI/Skills/SkillListLayer.h"

#include <utility>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/UI/Skills/SkillChangeListLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::SkillSet;

namespace texts {
constexpr uint32_t levelNeeded = 196, booksOpenAtLevel = 1483;
}

enum SetTab { NormalTab, PvPTab };

// Returns the player level at which a skill slot of the hero opens, or 0 if the table lacks the slot.
int openingLevel(const Data::CHero& hero, size_t slot) {
  const int slotNumber = static_cast<int>(slot) + 1;
  for (const auto* row : tables().heroSkillBaseData.GetSHeroSkillBaseData(hero.GetID())) {
    if (row->slot == slotNumber) return row->level;
  }
  return 0;
}

}  // namespace

// --- Row with a skill slot ---

CSkillItemLayer::CSkillItemLayer() {
  onClick("OnBtn_Up_Click", [this](engine::Node*) { moveUp_(); });
  onClick("OnBtn_ExchangeSkill_Click", [this](engine::Node*) { onTapped_(); });
}

void CSkillItemLayer::show(size_t slot, const Data::CSkill* skill, int openingLevel) {
  const bool hasSkill = skill != nullptr;
  const bool isFirstSlot = slot == 0;
  m_pOpenLayer->setVisible(hasSkill);
  m_pCloseLayer->setVisible(!hasSkill);
  m_pBtnUp->setVisible(hasSkill && !isFirstSlot);
  m_pBtnShouFang->setVisible(isFirstSlot);
  number->setText(std::to_string(slot + 1));
  showRequiredLevel(openingLevel);
  if (skill && skill->GetBase()) showSkill(*skill->GetBase(), skill->uid);
}

// --- Page with the skill slots ---

CSkillListLayer::CSkillListLayer() : SkillPage(Page::Skills) {
  onClick("OnBtn_SkillUpdate_Click", &CSkillListLayer::OnBtn_SkillUpdate_Click);
  onClick("OnBtn_ExchangeSkill_Click", &CSkillListLayer::OnBtn_ExchangeSkill_Click);
}

void CSkillListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });

  // The tabs must have the order of SetTab.
  setTabs_.add(m_pBtnNomalSkill);
  setTabs_.add(m_pBtnPVPSkill);
  setTabs_.onChoose([this](int) { updateLayer(); });
}

void CSkillListLayer::onEnter() {
  SkillPage::onEnter();
  setTabs_.choose(NormalTab);
  completeGuideAction(GuideAction::OpenSkills);
}

void CSkillListLayer::updateLayer() { rows_->setCount(GameNet::kSkillSlots); }

SkillSet CSkillListLayer::shownSet() const {
  return setTabs_.chosenIndex() == PvPTab ? SkillSet::PvP : SkillSet::Normal;
}

engine::Ref<engine::Node> CSkillListLayer::makeRow(int index) {
  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (!leadHero) return nullptr;

  const auto slot = static_cast<size_t>(index);
  const uint64_t skillUid = GameNet::carriedSkills(*leadHero, shownSet())[slot];
  const Data::CSkill* skill = g_player.GetSkill(skillUid);
  const int level = openingLevel(*leadHero, slot);

  const auto row = createFromLayout<CSkillItemLayer>("layout/skill/SkillItemLayer.layout");
  row->show(slot, skill, level);
  row->onMoveUp([this, slot] { SwitchItem(slot); });

  const bool isEmpty = skill == nullptr;
  row->onTap([this, isEmpty, level] {
    const bool isClosed = isEmpty && !SkillRow::isLevelReached(level);
    if (isClosed) return showTip(texts::levelNeeded, level);
    OnBtn_ExchangeSkill_Click();
  });
  return row;
}

// Swaps the skill in a slot with the one in the slot above. The row of the first slot has no button for this.
void CSkillListLayer::SwitchItem(size_t slot) {
  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (isWaitingForReply() || !leadHero) return;
  playClickSound();
  GameNet::SkillSlots skills = GameNet::carriedSkills(*leadHero, shownSet());
  std::swap(skills[slot - 1], skills[slot]);
  GameNet::requestSkillSlots(*leadHero, shownSet(), skills);
}

// Opens the popup in which the player draws skill books.
void CSkillListLayer::OnBtn_SkillUpdate_Click() {
  constexpr int kLevelForBooks = 50;
  playClickSound();
  if (g_player.level < kLevelForBooks) return showTip(texts::booksOpenAtLevel, kLevelForBooks);
  openPopup<CSkillLotteryLayer>();
}

// Opens the popup in which the player chooses the skills of the shown set.
void CSkillListLayer::OnBtn_ExchangeSkill_Click() {
  playClickSound();
  openPopup<CSkillChangeListLayer>(shownSet());
}

}  // namespace Halvorn
