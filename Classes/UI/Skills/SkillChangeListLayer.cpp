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
constexpr uint32_t notOwned = 1549, levelAndSlots = 665;
}

}  // namespace

// --- A row ---

CSkillChangeItemLayer::CSkillChangeItemLayer() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) { select_(); });
}

void CSkillChangeItemLayer::show(const SKillBaseData& skill, uint64_t uid, int level, State state) {
  constexpr uint8_t kOpaque = 255;
  constexpr uint8_t kFaded = 90;
  const bool isLocked = state == Locked;
  const bool isBlocked = state == Blocked;
  const bool isChecked = state == Checked;
  showSkill(skill, uid);
  showRequiredLevel(level);

  // A locked row has a lock and the required level in place of the check box and the cost.
  m_pLock->setVisible(isLocked);
  m_OpenLevel->setVisible(isLocked);
  m_pBtnSelect->setVisible(!isLocked);
  m_Cost->setVisible(!isLocked);

  m_pBtnSelect->setEnabled(!isBlocked);
  m_pBtnSelect->setOpacity(isBlocked ? kFaded : kOpaque);
  m_pBtnSelect->setBackground(g_XuanZeFile[isChecked]);
}

// --- The popup ---

CSkillChangeListLayer::CSkillChangeListLayer() { onClick("OnBtn_OK_Click", &CSkillChangeListLayer::OnBtn_OK_Click); }

void CSkillChangeListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
  addScrollArrows(*rows_);
}

void CSkillChangeListLayer::Initialize(SkillSet set) {
  set_ = set;
  const Data::CHero* leadHero = g_player.GetHeroFromDisplayList(0);
  if (!leadHero) return;

  const SkillSlots usedSkills = GameNet::carriedSkills(*leadHero, set);
  for (const auto* row : tables().heroSkillBaseData.GetSHeroSkillBaseData(leadHero->GetID())) {
    const bool isUsed = std::ranges::any_of(usedSkills, [row](uint64_t uid) {
      const Data::CSkill* skill = g_player.GetSkill(uid);
      return skill && isOfFamily(*skill, *row);
    });
    choices_.push_back({.row = row, .isChosen = isUsed});
  }
  completeGuideAction(GuideAction::ChangeSkills);
}

void CSkillChangeListLayer::updateLayer() {
  setText(m_pSkillStatus, texts::levelAndSlots, g_player.level, openSlotCount());
  rows_->setCount(static_cast<int>(choices_.size()));
}

int CSkillChangeListLayer::chosenCount() const {
  return static_cast<int>(std::ranges::count(choices_, true, &Choice::isChosen));
}

// Returns the highest number of a slot whose level the player has reached.
int CSkillChangeListLayer::openSlotCount() const {
  int count = 0;
  for (const Choice& choice : choices_) {
    if (SkillRow::isLevelReached(choice.row->level)) count = std::max(count, choice.row->slot);
  }
  return count;
}

// --- Choosing skills ---

engine::Ref<engine::Node> CSkillChangeListLayer::makeRow(int index) {
  const Choice& choice = choices_[static_cast<size_t>(index)];
  const Data::CSkill* ownSkill = learntSkill(*choice.row);
  const SKillBaseData* skill =
      ownSkill ? ownSkill->GetBase() : tables().skillBaseData.GetSkillBaseDataByID(choice.row->skill);
  if (!skill) return nullptr;

  const auto row = createFromLayout<CSkillChangeItemLayer>("layout/skill/SkillChangeItemLayer.layout");
  const uint64_t uid = ownSkill ? ownSkill->uid : 0;
  row->show(*skill, uid, choice.row->level, stateOf(choice));
  if (!ownSkill) row->showNote(GameString(texts::notOwned));
  row->onSelect([this, index] { toggle(choices_[static_cast<size_t>(index)]); });
  return row;
}

CSkillChangeItemLayer::State CSkillChangeListLayer::stateOf(const Choice& choice) const {
  if (!SkillRow::isLevelReached(choice.row->level)) return CSkillChangeItemLayer::Locked;
  if (choice.isChosen) return CSkillChangeItemLayer::Checked;

  const bool isOwned = learntSkill(*choice.row) != nullptr;
  const bool hasFreeSlot = chosenCount() < openSlotCount();
  return isOwned && hasFreeSlot ? CSkillChangeItemLayer::Unchecked : CSkillChangeItemLayer::Blocked;
}

void CSkillChangeListLayer::toggle(Choice& choice) {
  playClickSound();

  // A beginner has a single skill, which is chosen already. The guide asks him to tap it, but he must not lose it.
  const bool mustStayChosen = choice.isChosen && guideAwaits(GuideAction::PickSkill);
  if (!mustStayChosen) choice.isChosen = !choice.isChosen;
  updateLayer();
  completeGuideAction(GuideAction::PickSkill);
}

// --- Saving ---

void CSkillChangeListLayer::OnBtn_OK_Click() {
  const Data::CHero* leadHero = g_player.GetHeroFromDisplayList(0);
  if (isWaitingForReply() || !leadHero || choices_.empty()) return;

  const SkillSlots skills = arrangeChosenSkills(*leadHero);
  const bool hasChanged = skills != GameNet::carriedSkills(*leadHero, set_);
  if (hasChanged) saveSkills(*leadHero, skills);
  completeGuideAction(GuideAction::SaveSkills);
  close();
}

// Returns the chosen skills by slot. The skills that the lead hero already uses come first and keep their order. If the
// player has a higher level of such a skill, it takes the place of the lower one.
SkillSlots CSkillChangeListLayer::arrangeChosenSkills(const Data::CHero& leadHero) const {
  std::vector<const _SHeroSkillBaseData*> remainingRows;
  for (const Choice& choice : choices_) {
    if (choice.isChosen) remainingRows.push_back(choice.row);
  }

  std::vector<uint64_t> uids;
  const auto addSkill = [&uids](const _SHeroSkillBaseData* row) {
    if (const Data::CSkill* skill = learntSkill(*row)) uids.push_back(skill->uid);
  };
  for (const uint64_t usedUid : GameNet::carriedSkills(leadHero, set_)) {
    const Data::CSkill* usedSkill = g_player.GetSkill(usedUid);
    const auto row = std::ranges::find_if(remainingRows, [usedSkill](const _SHeroSkillBaseData* remainingRow) {
      return usedSkill && isOfFamily(*usedSkill, *remainingRow);
    });
    if (row == remainingRows.end()) continue;
    addSkill(*row);
    remainingRows.erase(row);
  }
  std::ranges::for_each(remainingRows, addSkill);

  SkillSlots slots{};
  std::copy_n(uids.begin(), std::min(uids.size(), slots.size()), slots.begin());
  return slots;
}

void CSkillChangeListLayer::saveSkills(const Data::CHero& leadHero, const SkillSlots& skills) const {
  std::string names = "|";
  for (const uint64_t uid : skills) {
    if (const Data::CSkill* skill = g_player.GetSkill(uid)) names += std::string(skill->GetItemName()) + "|";
  }
  report("技能保存", {{"skill", names}});

  // The lead hero needs skills in duels. If the player has chosen none, the lead hero uses those of the other set.
  const bool lacksDuelSkills = set_ == SkillSet::PvP && skills == SkillSlots{};
  const SkillSlots savedSkills = lacksDuelSkills ? GameNet::carriedSkills(leadHero, SkillSet::Normal) : skills;
  GameNet::requestSkillSlots(leadHero, set_, savedSkills);
}

}  // namespace Halvorn
