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

// Returns the slot in which the lead hero uses a skill, whatever its level is. Returns the number of slots if he
// doesn't use it.
size_t usedSlotOf(const SkillSlots& usedSkills, const _SHeroSkillBaseData& learnable) {
  const auto used = std::ranges::find_if(usedSkills, [&learnable](uint64_t uid) {
    const Data::CSkill* skill = g_player.GetSkill(uid);
    return skill && isOfFamily(*skill, learnable);
  });
  return static_cast<size_t>(used - usedSkills.begin());
}

}  // namespace

// --- Row with a check box ---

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
  const char* checkBoxPicture = g_XuanZeFile[isChecked];
  m_pBtnSelect->setBackground(checkBoxPicture);
}

// --- Popup with the skills of the lead hero ---

CSkillChangeListLayer::CSkillChangeListLayer() { onClick("OnBtn_OK_Click", &CSkillChangeListLayer::OnBtn_OK_Click); }

void CSkillChangeListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
  addScrollArrows(*rows_);
}

void CSkillChangeListLayer::Initialize(SkillSet set) {
  set_ = set;
  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (!leadHero) return;

  const SkillSlots usedSkills = GameNet::carriedSkills(*leadHero, set);
  for (const auto* learnable : tables().heroSkillBaseData.GetSHeroSkillBaseData(leadHero->GetID())) {
    const bool isUsed = usedSlotOf(usedSkills, *learnable) < usedSkills.size();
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

// Returns the number of skills that the lead hero can use at once. Slots open together with skills: the table row of
// each learnable skill has the player level that both require, and the number of the slot.
int CSkillChangeListLayer::openSlotCount() const {
  int lastOpenSlot = 0;
  for (const Choice& choice : choices_) {
    const bool isOpen = SkillRow::isLevelReached(choice.learnable->level);
    if (isOpen) lastOpenSlot = std::max(lastOpenSlot, choice.learnable->slot);
  }
  return lastOpenSlot;
}

// --- Choosing skills ---

engine::Ref<engine::Node> CSkillChangeListLayer::makeRow(int index) {
  // The row shows the player's best copy of the skill. If he has none, the row shows the level that the lead hero
  // learns first.
  const Choice& choice = choices_[static_cast<size_t>(index)];
  const Data::CSkill* ownSkill = findBestCopy(*choice.learnable);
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

  const bool isOwned = findBestCopy(*choice.learnable) != nullptr;
  const bool hasFreeSlot = chosenCount() < openSlotCount();
  return isOwned && hasFreeSlot ? CSkillChangeItemLayer::Unchecked : CSkillChangeItemLayer::Disabled;
}

void CSkillChangeListLayer::toggle(Choice& choice) {
  playClickSound();

  // A beginner has a single skill, which is chosen already. The beginner's guide asks him to tap it, but this tap must
  // not remove the skill.
  const bool mustStayChosen = choice.isChosen && guideAwaits(GuideAction::PickSkill);
  if (!mustStayChosen) choice.isChosen = !choice.isChosen;
  updateLayer();
  completeGuideAction(GuideAction::PickSkill);
}

// --- Saving the chosen skills ---

// Saves the chosen skills if they have changed, and closes the popup.
void CSkillChangeListLayer::OnBtn_OK_Click() {
  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (isWaitingForReply() || !leadHero) return;
  if (choices_.empty()) return;  // saving would empty all slots

  const SkillSlots skills = arrangeChosenSkills(*leadHero);
  const bool hasChanged = skills != GameNet::carriedSkills(*leadHero, set_);
  if (hasChanged) saveSkills(*leadHero, skills);
  completeGuideAction(GuideAction::SaveSkills);
  close();
}

// Returns the best copies of the chosen skills, by slot. First come the skills that the lead hero uses already, in
// their present order, and then the new ones.
SkillSlots CSkillChangeListLayer::arrangeChosenSkills(const Data::CHero& leadHero) const {
  std::vector<const _SHeroSkillBaseData*> chosenSkills;
  for (const Choice& choice : choices_) {
    if (choice.isChosen) chosenSkills.push_back(choice.learnable);
  }

  const SkillSlots usedSkills = GameNet::carriedSkills(leadHero, set_);
  const auto currentSlot = [&usedSkills](const _SHeroSkillBaseData* learnable) {
    return usedSlotOf(usedSkills, *learnable);
  };
  std::ranges::stable_sort(chosenSkills, {}, currentSlot);

  SkillSlots slots{};
  size_t slot = 0;
  for (const _SHeroSkillBaseData* learnable : chosenSkills) {
    const Data::CSkill* skill = findBestCopy(*learnable);
    if (!skill || slot == slots.size()) continue;
    slots[slot] = skill->uid;
    ++slot;
  }
  return slots;
}

// Sends the skills to the server, and reports their names to the analytics.
void CSkillChangeListLayer::saveSkills(const Data::CHero& leadHero, const SkillSlots& skills) const {
  std::string names = "|";
  for (const uint64_t uid : skills) {
    if (const Data::CSkill* skill = g_player.GetSkill(uid)) names += std::string(skill->GetItemName()) + "|";
  }
  report("技能保存", {{"skill", names}});

  // No hero fights a duel without skills. If the player has chosen none, the lead hero uses those for battles against
  // monsters.
  const bool lacksDuelSkills = set_ == SkillSet::PvP && skills == SkillSlots{};
  const SkillSlots savedSkills = lacksDuelSkills ? GameNet::carriedSkills(leadHero, SkillSet::Normal) : skills;
  GameNet::requestSkillSlots(leadHero, set_, savedSkills);
}

}  // namespace Halvorn
