#include "Classes/UI/Skills/SkillShengjiLayer.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/Extern/Food.h"
#include "Classes/Extern/Things.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/SkillPicker.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Data::g_skills;

namespace texts {
constexpr uint32_t noFedSkill = 165, noFood = 179, isHighestLevel = 189, title = 1763, chooseFedSkill = 1764,
                   losesLearnedSkill = 1550, wastesExperience = 1469;
}

// Returns whether the player has chosen a fed skill that can still reach a higher level. If not, shows a tip.
bool requireRaisableFedSkill() {
  const Data::CSkill* fedSkill = findFedSkill();
  if (!fedSkill) {
    showTip(texts::noFedSkill);
    return false;
  }
  if (hasHighestLevel(*fedSkill)) {
    showTip(texts::isHighestLevel);
    return false;
  }
  return true;
}

// Removes two kinds of skills from the chosen food: those that can no longer be food, and those that the fed skill
// doesn't need to reach its highest level.
void removeUselessFood() {
  std::vector<uint64_t> food = chosenFood();
  std::erase_if(food, [](uint64_t uid) {
    const Data::CSkill* skill = g_player.GetSkill(uid);
    return !skill || !canBeFood(*skill);
  });
  const Data::CSkill* fedSkill = findFedSkill();
  if (fedSkill) removeSurplusFood(food, experienceToHighestLevel(*fedSkill), experienceAsFood);
  chooseFood(food);
}

// Returns the text id of the question that the player must answer before he feeds the skill. Returns nothing if he
// neither loses a learned skill nor wastes experience.
std::optional<uint32_t> questionBeforeFeeding(const Data::CSkill& fedSkill) {
  const bool losesLearnedSkill = std::ranges::any_of(chosenFood(), [](uint64_t uid) {
    const Data::CSkill* skill = g_player.GetSkill(uid);
    return skill && isBestCopy(*skill);
  });
  if (losesLearnedSkill) return texts::losesLearnedSkill;

  const bool wastesExperience = totalExperienceAsFood(chosenFood()) > experienceToHighestLevel(fedSkill);
  if (wastesExperience) return texts::wastesExperience;
  return std::nullopt;
}

void feedSkill() {
  const Data::CSkill* fedSkill = findFedSkill();
  if (isWaitingForReply() || !fedSkill || chosenFood().empty()) return;
  report("技能升级", {{"skillLevel", std::to_string(fedSkill->GetBase()->level)}});
  GameNet::requestSkillFeeding(fedSkill->uid, chosenFood());
}

}  // namespace

CSkillShengjiLayer::CSkillShengjiLayer() : SkillPage(Page::SkillUpgrade) {
  onClick("OnBtn_MainSkill_Click", &CSkillShengjiLayer::OnBtn_MainSkill_Click);
  onClick("OnBtn_EatenSkill_Click", &CSkillShengjiLayer::OnBtn_EatenSkill_Click);
  onClick("OnBtn_Push_Click", &CSkillShengjiLayer::OnBtn_Push_Click);
  onClick("OnBtn_LianHua_Click", &CSkillShengjiLayer::OnBtn_LianHua_Click);
}

void CSkillShengjiLayer::onEnter() {
  SkillPage::onEnter();
  // These two fields allow another screen to open this page with a certain skill. No screen does this yet.
  const bool isSkillGiven = g_skills.SkillEnterLabel == 1;
  const uint64_t givenSkillUid = g_skills.qwSkillGradeID;
  chooseFedSkill(isSkillGiven ? givenSkillUid : 0);
  g_skills.SkillEnterLabel = 0;
}

void CSkillShengjiLayer::updateLayer() {
  showFedSkill();
  removeUselessFood();
  showFood();
}

void CSkillShengjiLayer::showFedSkill() {
  const Data::CSkill* skill = findFedSkill();
  const Thing thing = skill ? Thing::of(*skill) : Thing{};
  showThing(m_MainSkillIcon, thing, [this] { OnBtn_MainSkill_Click(); });
  m_Arrow->setVisible(skill != nullptr);

  const engine::Color color = nameColor(lookOf(thing));
  m_MainSkillName->setColor(color);
  m_MainLevel->setColor(color);

  if (!skill) {
    m_MainSkillName->setText(GameString(texts::chooseFedSkill));
    m_MainLevel->setText("");
    m_pSkillExp->setText("");
    bar->setPercent(0);
    return;
  }

  m_MainSkillName->setText(skill->GetItemName());
  m_MainLevel->setText(formatText("LV%d", skill->GetBase()->level));
  showExperience(*skill);
}

// Shows the fed skill's experience, and the experience that it needs for the next level, as a text and as a bar.
void CSkillShengjiLayer::showExperience(const Data::CSkill& fedSkill) {
  if (hasHighestLevel(fedSkill)) {
    m_pSkillExp->setText("MAX");
    bar->setPercent(100);
    return;
  }

  const int neededExperience = fedSkill.GetBase()->experience;
  m_pSkillExp->setText(formatText("%d/%d", static_cast<int>(fedSkill.experience), neededExperience));
  bar->setPercent(100.0f * static_cast<float>(fedSkill.experience) / static_cast<float>(neededExperience));
}

void CSkillShengjiLayer::showFood() {
  const std::vector<uint64_t>& food = chosenFood();
  for (size_t i = 0; i < kMaxFood; ++i) {
    showFoodSkill(i, i < food.size() ? g_player.GetSkill(food[i]) : nullptr);
  }
  m_pLianHuaExp->setText(std::to_string(totalExperienceAsFood(food)));
}

// Shows one of the chosen skills, or an empty place if `skill` is null.
void CSkillShengjiLayer::showFoodSkill(size_t index, const Data::CSkill* skill) {
  const auto& name = m_LianSkillName[index];
  const auto& level = m_LianSkillLevel[index];
  const Thing thing = skill ? Thing::of(*skill) : Thing{};
  showThing(m_EatenSkillIcon[index], thing, [this] { OnBtn_EatenSkill_Click(); });
  if (!skill) {
    name->setText("");
    level->setText("");
    return;
  }

  name->setText(skill->GetItemName());
  level->setText(formatText("LV%d", skill->GetBase()->level));

  // Both colours show the quality. The name is on light paper, but the level is on the dark icon and needs the brighter
  // colour of a tip.
  name->setColor(nameColor(lookOf(thing)));
  level->setColor(tipLineColor(skill->GetQuality()));
}

// --- Choosing skills ---

// Opens the popup in which the player chooses the fed skill.
void CSkillShengjiLayer::OnBtn_MainSkill_Click() {
  playClickSound();
  openPopup<CSkillPicker>(CSkillPicker::FedSkill);
}

// Opens the popup in which the player chooses the food.
void CSkillShengjiLayer::OnBtn_EatenSkill_Click() {
  playClickSound();
  if (!findFedSkill()) return showTip(texts::noFedSkill);
  openPopup<CSkillPicker>(CSkillPicker::Food);
}

// Chooses the weakest skills as food. Leaves out the best copies of the skills that the lead hero can learn.
void CSkillShengjiLayer::OnBtn_Push_Click() {
  playClickSound();
  if (!requireRaisableFedSkill()) return;

  std::vector<uint64_t> food = possibleFood();
  std::erase_if(food, [](uint64_t uid) { return isBestCopy(*g_player.GetSkill(uid)); });
  food.resize(std::min(food.size(), kMaxFood));
  if (food.empty()) showTip(texts::noFood);
  chooseFood(food);
  updateLayer();
}

// --- Feeding the skill ---

// Feeds the skill. If the player would lose a learned skill or waste experience, he must confirm this.
void CSkillShengjiLayer::OnBtn_LianHua_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!requireRaisableFedSkill()) return;
  if (chosenFood().empty()) return showTip(texts::noFood);

  const std::optional<uint32_t> question = questionBeforeFeeding(*findFedSkill());
  if (!question) return feedSkill();
  showConfirmationBox({.text = GameString(*question), .title = GameString(texts::title), .yes = feedSkill});
}

}  // namespace Halvorn
