#include "Classes/UI/Skills/SkillPicker.h"

#include <algorithm>
#include <functional>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/SkillChangeListLayer.h"
#include "Classes/UI/Skills/SkillFeed.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Data::g_skills;

namespace texts {
constexpr uint32_t isFull = 1772, pickOne = 1764, pickFood = 1765, worth = 1766, experience = 762, onlyFood = 2250;
}

// Nobody could ever carry it.
bool isOnlyFood(const Data::CSkill* skill) { return !skill->GetOwner() && !leadHeroCanLearn(*skill->GetBase()); }

// Those that can still grow, the best first, and behind them what is of use to nobody.
std::vector<uint64_t> growingSkills() {
  std::vector<const Data::CSkill*> skills;
  for (const Data::CSkill* skill : g_player.GetBag().getSkillInBag()) {
    if (!isGrown(*skill)) skills.push_back(skill);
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
    picked_ = g_skills.EatedSkillVector;
  } else if (g_skills.NowUpSkillUID) {
    picked_ = {g_skills.NowUpSkillUID};
  }
}

void CSkillPicker::updateLayer() {
  skills_ = purpose_ == Food ? spareSkills() : growingSkills();
  std::erase_if(picked_, [this](uint64_t uid) { return std::ranges::find(skills_, uid) == skills_.end(); });
  int worth = 0;
  for (const uint64_t uid : picked_) {
    worth += foodWorth(*g_player.GetSkill(uid));
  }
  status->setText(purpose_ == Food ? gameText(texts::pickFood, picked_.size(), worth) : GameString(texts::pickOne));
  empty->setVisible(skills_.empty());
  rows_->setCount(static_cast<int>(skills_.size()));
}

engine::Ref<engine::Node> CSkillPicker::makeRow(int index) {
  using Row = CSkillChangeItemLayer;
  const uint64_t uid = skills_[static_cast<size_t>(index)];
  const Data::CSkill* skill = g_player.GetSkill(uid);
  if (!skill) return nullptr;
  const auto row = createFromLayout<Row>("layout/skill/SkillChangeItemLayer.layout");
  row->show(*skill->GetBase(), uid, 0, std::ranges::find(picked_, uid) == picked_.end() ? Row::Free : Row::Chosen);
  row->showNote(purpose_ == Food    ? gameText(texts::worth, foodWorth(*skill))
                : isOnlyFood(skill) ? GameString(texts::onlyFood)
                                    : formatText("%s%d/%d", GameString(texts::experience),
                                                 static_cast<int>(skill->experience), skill->GetBase()->experience));
  if (const Data::CHero* carrier = skill->GetOwner()) row->showOwner(carrier->GetItemName());
  row->onSelect([this, uid] { pick(uid); });
  return row;
}

void CSkillPicker::pick(uint64_t skill) {
  playClickSound();
  if (std::erase(picked_, skill) == 0) {
    if (purpose_ == Fed) picked_.clear();  // another one takes its place
    if (picked_.size() >= kMostFood) return showTip(texts::isFull);
    picked_.push_back(skill);
  }
  updateLayer();
}

void CSkillPicker::OnBtn_OK_Click() {
  if (purpose_ == Food) {
    g_skills.EatedSkillVector = picked_;
  } else {
    g_skills.NowUpSkillUID = picked_.empty() ? 0 : picked_.front();
    g_skills.EatedSkillVector.clear();
  }
  close();
  Game::g_RootScene->updateScreens();
}

}  // namespace Halvorn
