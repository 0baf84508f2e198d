#include "Classes/UI/Skills/SkillPicker.h"

#include <algorithm>
#include <functional>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/SkillChangeListLayer.h"
#include "Classes/UI/Skills/SkillFeed.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t tooMuchFood = 1772, pickFedSkill = 1764, pickFood = 1765, experienceAsFood = 1766, experience = 762,
                   onlyFood = 2250;
}

bool contains(const std::vector<uint64_t>& uids, uint64_t uid) { return std::ranges::find(uids, uid) != uids.end(); }

// Returns whether a skill is only useful as food, because no hero has it in a slot and the lead hero can't learn it.
bool isOnlyFood(const Data::CSkill* skill) { return !skill->GetOwner() && !leadHeroCanLearn(*skill->GetBase()); }

// Returns the unique ids of all skills that can be the fed skill, because they can still reach a higher level. The best
// ones come first, and those that are only useful as food come last.
std::vector<uint64_t> possibleFedSkills() {
  std::vector<const Data::CSkill*> skills;
  for (const Data::CSkill* skill : g_player.GetBag().getSkillInBag()) {
    if (!hasHighestLevel(*skill)) skills.push_back(skill);
  }
  std::ranges::stable_sort(skills, std::greater(), &Data::CSkill::GetQuality);
  std::ranges::stable_partition(skills, std::not_fn(isOnlyFood));

  std::vector<uint64_t> uids;
  for (const Data::CSkill* skill : skills) {
    uids.push_back(skill->uid);
  }
  return uids;
}

}  // namespace

CSkillPicker::CSkillPicker() { onClick("OnBtn_OK_Click", &CSkillPicker::OnBtn_OK_Click); }

void CSkillPicker::onNodeLoaded() {
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
}

void CSkillPicker::Initialize(Purpose purpose) {
  purpose_ = purpose;
  if (purpose == Food) {
    pickedSkills_ = chosenFood();
  } else if (const Data::CSkill* fedSkill = findFedSkill()) {
    pickedSkills_ = {fedSkill->uid};
  }
}

void CSkillPicker::updateLayer() {
  listedSkills_ = purpose_ == Food ? possibleFood() : possibleFedSkills();
  std::erase_if(pickedSkills_, [this](uint64_t uid) { return !contains(listedSkills_, uid); });

  if (purpose_ == Food) {
    setText(status, texts::pickFood, pickedSkills_.size(), totalExperienceAsFood(pickedSkills_));
  } else {
    setText(status, texts::pickFedSkill);
  }
  empty->setVisible(listedSkills_.empty());
  rows_->setCount(static_cast<int>(listedSkills_.size()));
}

engine::Ref<engine::Node> CSkillPicker::makeRow(int index) {
  constexpr int kNoRequiredLevel = 0;
  const uint64_t uid = listedSkills_[static_cast<size_t>(index)];
  const Data::CSkill* skill = g_player.GetSkill(uid);
  if (!skill) return nullptr;

  const auto row = createFromLayout<CSkillChangeItemLayer>("layout/skill/SkillChangeItemLayer.layout");
  const auto state = contains(pickedSkills_, uid) ? CSkillChangeItemLayer::Checked : CSkillChangeItemLayer::Unchecked;
  row->show(*skill->GetBase(), uid, kNoRequiredLevel, state);
  row->showNote(formatNote(*skill));
  if (const Data::CHero* owner = skill->GetOwner()) row->showOwner(owner->GetItemName());
  row->onSelect([this, uid] { toggle(uid); });
  return row;
}

// Returns the text that the row of a skill shows in place of the skill's cost.
std::string CSkillPicker::formatNote(const Data::CSkill& skill) const {
  if (purpose_ == Food) return gameText(texts::experienceAsFood, experienceAsFood(skill.uid));
  if (isOnlyFood(&skill)) return GameString(texts::onlyFood);
  return formatText("%s%d/%d", GameString(texts::experience), static_cast<int>(skill.experience),
                    skill.GetBase()->experience);
}

// Picks a skill, or removes it from the picked ones. As only one skill can be fed, a new fed skill replaces the former
// one.
void CSkillPicker::toggle(uint64_t skillUid) {
  playClickSound();
  if (contains(pickedSkills_, skillUid)) {
    std::erase(pickedSkills_, skillUid);
  } else if (purpose_ == FedSkill) {
    pickedSkills_ = {skillUid};
  } else if (pickedSkills_.size() < kMaxFood) {
    pickedSkills_.push_back(skillUid);
  } else {
    return showTip(texts::tooMuchFood);
  }
  updateLayer();
}

void CSkillPicker::OnBtn_OK_Click() {
  if (purpose_ == Food) {
    chooseFood(pickedSkills_);
  } else {
    chooseFedSkill(pickedSkills_.empty() ? 0 : pickedSkills_.front());
  }
  close();
  Game::g_RootScene->updateScreens();  // the page below shows the new choice
}

}  // namespace Halvorn
