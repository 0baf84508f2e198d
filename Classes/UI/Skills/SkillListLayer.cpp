#include "Classes/UI/Skills/SkillListLayer.h"

#include <utility>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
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
constexpr uint32_t needsLevel = 196, drawOpens = 1483;
}

constexpr int kDrawLevel = 50;

// From which level a hero has that place; 0 for one without a row.
int openingLevel(const Data::CHero& hero, size_t slot) {
  for (const auto* row : tables().heroSkillBaseData.GetSHeroSkillBaseData(hero.GetID())) {
    if (row->slot == static_cast<int32_t>(slot) + 1) return row->level;
  }
  return 0;
}

}  // namespace

// --- A row ---

CSkillItemLayer::CSkillItemLayer() {
  onClick("OnBtn_Up_Click", [this](engine::Node*) { up_(); });
  onClick("OnBtn_ExchangeSkill_Click", [this](engine::Node*) { change_(); });
}

void CSkillItemLayer::show(size_t slot, const Data::CSkill* skill, int openingLevel) {
  m_pOpenLayer->setVisible(skill);
  m_pCloseLayer->setVisible(!skill);
  m_pBtnUp->setVisible(skill && slot > 0);
  m_pBtnShouFang->setVisible(slot == 0);
  number->setText(std::to_string(slot + 1));
  showOpening(openingLevel);
  if (skill && skill->GetBase()) showSkill(*skill->GetBase(), skill->uid);
}

// --- The page ---

CSkillListLayer::CSkillListLayer() : SkillPage(Page::Skills) {
  onClick("OnBtn_SkillUpdate_Click", &CSkillListLayer::OnBtn_SkillUpdate_Click);
  onClick("OnBtn_ExchangeSkill_Click", &CSkillListLayer::OnBtn_ExchangeSkill_Click);
}

void CSkillListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
  tabs_.add(m_pBtnNomalSkill);
  tabs_.add(m_pBtnPVPSkill);
  tabs_.onChoose([this](int) { updateLayer(); });
}

void CSkillListLayer::onEnter() {
  SkillPage::onEnter();
  tabs_.choose(0);
  completeGuideAction(GuideAction::OpenSkills);
}

void CSkillListLayer::updateLayer() { rows_->setCount(GameNet::kSkillSlots); }

SkillSet CSkillListLayer::shown() const { return tabs_.chosenIndex() == 1 ? SkillSet::PvP : SkillSet::Normal; }

engine::Ref<engine::Node> CSkillListLayer::makeRow(int index) {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  if (!lead) return nullptr;
  const auto row = createFromLayout<CSkillItemLayer>("layout/skill/SkillItemLayer.layout");
  const auto slot = static_cast<size_t>(index);
  const Data::CSkill* skill = g_player.GetSkill(GameNet::carriedSkills(*lead, shown())[slot]);
  const int level = openingLevel(*lead, slot);
  row->show(slot, skill, level);
  row->onUp([this, slot] { SwitchItem(slot); });
  row->onChange([this, level, isEmpty = !skill] {
    if (isEmpty && !SkillRow::isOpen(level)) return showTip(texts::needsLevel, level);
    OnBtn_ExchangeSkill_Click();
  });
  return row;
}

void CSkillListLayer::SwitchItem(size_t slot) {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  if (isWaitingForReply() || !lead) return;
  playClickSound();
  GameNet::SkillSlots skills = GameNet::carriedSkills(*lead, shown());
  std::swap(skills[slot - 1], skills[slot]);
  GameNet::requestSkillSlots(*lead, shown(), skills);
}

void CSkillListLayer::OnBtn_SkillUpdate_Click() {
  playClickSound();
  if (g_player.level < kDrawLevel) return showTip(texts::drawOpens, kDrawLevel);
  openPopup<CSkillLotteryLayer>();
}

void CSkillListLayer::OnBtn_ExchangeSkill_Click() {
  playClickSound();
  openPopup<CSkillChangeListLayer>(shown());
}

}  // namespace Halvorn
