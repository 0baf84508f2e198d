#include "Classes/UI/Skills/SkillChangeListLayer.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Skills/LeadSkills.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::SkillSet;
using GameNet::SkillSlots;

namespace texts {
constexpr uint32_t notOwned = 1549, status = 665;
}

}  // namespace

// --- A row ---

CSkillChangeItemLayer::CSkillChangeItemLayer() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) { select_(); });
}

void CSkillChangeItemLayer::show(const SKillBaseData& skill, uint64_t own, int level, State state) {
  showSkill(skill, own);
  showOpening(level);
  m_OpenLevel->setVisible(state == Locked);
  m_Cost->setVisible(state != Locked);
  m_pLock->setVisible(state == Locked);
  m_pBtnSelect->setVisible(state != Locked);
  m_pBtnSelect->setEnabled(state != Blocked);
  m_pBtnSelect->setOpacity(state == Blocked ? 90 : 255);
  m_pBtnSelect->setBackground(g_XuanZeFile[state == Chosen]);
}

// --- The popup ---

CSkillChangeListLayer::CSkillChangeListLayer() { onClick("OnBtn_OK_Click", &CSkillChangeListLayer::OnBtn_OK_Click); }

void CSkillChangeListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
  addScrollArrows(*rows_);
}

void CSkillChangeListLayer::Initialize(SkillSet set) {
  set_ = set;
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  if (!lead) return;
  const SkillSlots carried = GameNet::carriedSkills(*lead, set);
  for (const auto* row : tables().heroSkillBaseData.GetSHeroSkillBaseData(lead->GetID())) {
    const bool isCarried = std::ranges::any_of(carried, [&](uint64_t uid) {
      const Data::CSkill* skill = g_player.GetSkill(uid);
      return skill && isOfFamily(*skill, *row);
    });
    choices_.push_back({row, isCarried});
  }
  completeGuideAction(GuideAction::ChangeSkills);
}

void CSkillChangeListLayer::updateLayer() {
  setText(m_pSkillStatus, texts::status, g_player.level, openSlots());
  rows_->setCount(static_cast<int>(choices_.size()));
}

int CSkillChangeListLayer::chosen() const {
  return static_cast<int>(std::ranges::count(choices_, true, &Choice::isChosen));
}

int CSkillChangeListLayer::openSlots() const {
  int slots = 0;
  for (const Choice& choice : choices_) {
    if (SkillRow::isOpen(choice.row->level)) slots = std::max(slots, choice.row->slot);
  }
  return slots;
}

engine::Ref<engine::Node> CSkillChangeListLayer::makeRow(int index) {
  using Row = CSkillChangeItemLayer;
  const Choice& choice = choices_[static_cast<size_t>(index)];
  const Data::CSkill* own = findLearnedSkill(*choice.row);
  const SKillBaseData* skill = own ? own->GetBase() : tables().skillBaseData.GetSkillBaseDataByID(choice.row->skill);
  if (!skill) return nullptr;
  const auto row = createFromLayout<Row>("layout/skill/SkillChangeItemLayer.layout");
  row->show(*skill, own ? own->uid : 0, choice.row->level,
            !SkillRow::isOpen(choice.row->level) ? Row::Locked
            : choice.isChosen                    ? Row::Chosen
            : chosen() < openSlots() && own      ? Row::Free
                                                 : Row::Blocked);
  if (!own) row->showNote(GameString(texts::notOwned));
  row->onSelect([this, index] { select(static_cast<size_t>(index)); });
  return row;
}

void CSkillChangeListLayer::select(size_t choice) {
  playClickSound();
  // The guide points at the only skill that a newcomer has, who should not lose it by that.
  const bool keeps = guideAwaits(GuideAction::PickSkill) && choices_[choice].isChosen;
  if (!keeps) choices_[choice].isChosen = !choices_[choice].isChosen;
  updateLayer();
  completeGuideAction(GuideAction::PickSkill);
}

// What stays keeps its order; what is new comes after it.
SkillSlots CSkillChangeListLayer::wanted(const Data::CHero& lead) const {
  SkillSlots skills{};
  size_t count = 0;
  const auto take = [&](uint64_t uid) {
    if (count < skills.size()) skills[count++] = uid;
  };
  std::vector<const Choice*> added;
  for (const Choice& choice : choices_) {
    if (choice.isChosen) added.push_back(&choice);
  }
  const auto takeFamily = [&](const Choice* choice) {
    if (const Data::CSkill* skill = findLearnedSkill(*choice->row)) take(skill->uid);
  };
  for (const uint64_t uid : GameNet::carriedSkills(lead, set_)) {
    const Data::CSkill* skill = g_player.GetSkill(uid);
    const auto kept =
        std::ranges::find_if(added, [&](const Choice* choice) { return skill && isOfFamily(*skill, *choice->row); });
    if (kept == added.end()) continue;
    takeFamily(*kept);
    added.erase(kept);
  }
  std::ranges::for_each(added, takeFamily);
  return skills;
}

void CSkillChangeListLayer::OnBtn_OK_Click() {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  if (isWaitingForReply() || !lead || choices_.empty()) return;
  SkillSlots skills = wanted(*lead);
  if (skills != GameNet::carriedSkills(*lead, set_)) {
    std::string names = "|";
    for (const uint64_t uid : skills) {
      if (const Data::CSkill* skill = g_player.GetSkill(uid)) names += std::string(skill->GetItemName()) + "|";
    }
    report("技能保存", {{"skill", names}});
    // Nobody goes against players without any skill.
    if (set_ == SkillSet::PvP && skills == SkillSlots{}) skills = GameNet::carriedSkills(*lead, SkillSet::Normal);
    GameNet::requestSkillSlots(*lead, set_, skills);
  }
  completeGuideAction(GuideAction::SaveSkills);
  close();
}

}  // namespace Halvorn
