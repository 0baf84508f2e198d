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

void CSkillChangeItemLayer::show(const SKillBaseData& skill, uint64_t uid, int requiredLevel, State state) {
  constexpr uint8_t kOpaque = 255;
  constexpr uint8_t kFaded = 90;
  const bool isLocked = state == Locked;
  const bool isDisabled = state == Disabled;
  const bool isChecked = state == Checked;
  showSkill(skill, uid);
  showRequiredLevel(requiredLevel);

  // A locked row has a lock and the required level in place of the check box and the cost.
  m_pLock->setVisible(isLocked);
  m_OpenLevel->setVisible(isLocked);
  m_pBtnSelect->setVisible(!isLocked);
  m_Cost->setVisible(!isLocked);

  m_pBtnSelect->setEnabled(!isDisabled);
  m_pBtnSelect->setOpacity(isDisabled ? kFaded : kOpaque);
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
  for (const auto* learnable : tables().heroSkillBaseData.GetSHeroSkillBaseData(leadHero->GetID())) {
    const bool isUsed = std::ranges::any_of(usedSkills, [learnable](uint64_t uid) {
      const Data::CSkill* skill = g_player.GetSkill(uid);
      return skill && isOfFamily(*skill, *learnable);
    });
    choices_.push_back({.learnable = learnable, .isChosen = isUsed});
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

// Returns the number of the last slot that is open at the player's level. Each learnable skill comes with a slot number
// and a level.
int CSkillChangeListLayer::openSlotCount() const {
  int count = 0;
  for (const Choice& choice : choices_) {
    if (SkillRow::isLevelReached(choice.learnable->level)) count = std::max(count, choice.learnable->slot);
  }
  return count;
}

// --- Choosing skills ---

engine::Ref<engine::Node> CSkillChangeListLayer::makeRow(int index) {
  const Choice& choice = choices_[static_cast<size_t>(index)];
  const Data::CSkill* ownSkill = findLearnedSkill(*choice.learnable);
  const SKillBaseData* skill =
      ownSkill ? ownSkill->GetBase() : tables().skillBaseData.GetSkillBaseDataByID(choice.learnable->skill);
  if (!skill) return nullptr;

  const auto row = createFromLayout<CSkillChangeItemLayer>("layout/skill/SkillChangeItemLayer.layout");
  const uint64_t uid = ownSkill ? ownSkill->uid : 0;
  row->show(*skill, uid, choice.learnable->level, stateOf(choice));
  if (!ownSkill) row->showNote(GameString(texts::notOwned));
  row->onSelect([this, index] { toggle(choices_[static_cast<size_t>(index)]); });
  return row;
}

CSkillChangeItemLayer::State CSkillChangeListLayer::stateOf(const Choice& choice) const {
  if (!SkillRow::isLevelReached(choice.learnable->level)) return CSkillChangeItemLayer::Locked;
  if (choice.isChosen) return CSkillChangeItemLayer::Checked;

  const bool isOwned = findLearnedSkill(*choice.learnable) != nullptr;
  const bool hasFreeSlot = chosenCount() < openSlotCount();
  return isOwned && hasFreeSlot ? CSkillChangeItemLayer::Unchecked : CSkillChangeItemLayer::Disabled;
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
  std::vector<const _SHeroSkillBaseData*> remaining;
  for (const Choice& choice : choices_) {
    if (choice.isChosen) remaining.push_back(choice.learnable);
  }

  std::vector<uint64_t> uids;
  const auto addSkill = [&uids](const _SHeroSkillBaseData* learnable) {
    if (const Data::CSkill* skill = findLearnedSkill(*learnable)) uids.push_back(skill->uid);
  };
  for (const uint64_t usedUid : GameNet::carriedSkills(leadHero, set_)) {
    const Data::CSkill* usedSkill = g_player.GetSkill(usedUid);
    const auto stillChosen = std::ranges::find_if(remaining, [usedSkill](const _SHeroSkillBaseData* learnable) {
      return usedSkill && isOfFamily(*usedSkill, *learnable);
    });
    if (stillChosen == remaining.end()) continue;
    addSkill(*stillChosen);
    remaining.erase(stillChosen);
  }
  std::ranges::for_each(remaining, addSkill);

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

  // No hero fights a duel without skills. If the player has chosen none, the lead hero uses those of the other set.
  const bool lacksDuelSkills = set_ == SkillSet::PvP && skills == SkillSlots{};
  const SkillSlots savedSkills = lacksDuelSkills ? GameNet::carriedSkills(leadHero, SkillSet::Normal) : skills;
  GameNet::requestSkillSlots(leadHero, set_, savedSkills);
}

}  // namespace Halvorn
