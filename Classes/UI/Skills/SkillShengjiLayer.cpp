#include "Classes/UI/Skills/SkillShengjiLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/Extern/Food.h"
#include "Classes/Extern/Things.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/SkillFeed.h"
#include "Classes/UI/Skills/SkillPicker.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Data::g_skills;

namespace texts {
constexpr uint32_t needsMain = 165, nothing = 179, isHighest = 189, title = 1763, choose = 1764, isLearnt = 1550,
                   tooMuch = 1469;
}

int worthOf(uint64_t uid) {
  const Data::CSkill* skill = g_player.GetSkill(uid);
  return skill ? foodWorth(*skill) : 0;
}

void refine() {
  const Data::CSkill* fed = g_player.GetSkill(g_skills.NowUpSkillUID);
  if (isWaitingForReply() || !fed || g_skills.EatedSkillVector.empty()) return;
  report("技能升级", {{"skillLevel", std::to_string(fed->GetBase()->level)}});
  GameNet::requestSkillFeeding(fed->uid, g_skills.EatedSkillVector);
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
  g_skills.NowUpSkillUID = g_skills.SkillEnterLabel == 1 ? g_skills.qwSkillGradeID : 0;
  g_skills.SkillEnterLabel = 0;
  g_skills.EatedSkillVector.clear();
}

void CSkillShengjiLayer::updateLayer() {
  const Data::CSkill* fed = g_player.GetSkill(g_skills.NowUpSkillUID);
  showThing(m_MainSkillIcon, fed ? Thing::of(*fed) : Thing{}, [this] { OnBtn_MainSkill_Click(); });
  m_MainSkillName->setText(fed ? fed->GetItemName() : GameString(texts::choose));
  for (const auto& label : {m_MainSkillName, m_MainLevel}) {
    label->setColor(nameColor(fed ? lookOf(Thing::of(*fed)) : ThingLook{}));
  }
  m_Arrow->setVisible(fed);
  m_MainLevel->setText(fed ? formatText("LV%d", fed->GetBase()->level) : "");
  if (fed) {
    const int needed = fed->GetBase()->experience;
    m_pSkillExp->setText(isGrown(*fed) ? "MAX" : formatText("%d/%d", static_cast<int>(fed->experience), needed));
    bar->setPercent(isGrown(*fed) ? 100 : 100.0f * static_cast<float>(fed->experience) / static_cast<float>(needed));
  } else {
    m_pSkillExp->setText("");
    bar->setPercent(0);
  }

  auto& food = g_skills.EatedSkillVector;
  std::erase_if(food, [](uint64_t uid) {
    const Data::CSkill* skill = g_player.GetSkill(uid);
    return !skill || !isFood(*skill);
  });
  if (fed) removeSurplusFood(food, experienceLeft(*fed), worthOf);
  int worth = 0;
  for (size_t i = 0; i < m_EatenSkillIcon.size(); ++i) {
    const Data::CSkill* skill = i < food.size() ? g_player.GetSkill(food[i]) : nullptr;
    showThing(m_EatenSkillIcon[i], skill ? Thing::of(*skill) : Thing{}, [this] { OnBtn_EatenSkill_Click(); });
    m_LianSkillName[i]->setText(skill ? skill->GetItemName() : "");
    m_LianSkillLevel[i]->setText(skill ? formatText("LV%d", skill->GetBase()->level) : "");
    if (!skill) continue;
    m_LianSkillName[i]->setColor(nameColor(lookOf(Thing::of(*skill))));
    m_LianSkillLevel[i]->setColor(tipLineColor(skill->GetQuality()));  // on the picture
    worth += foodWorth(*skill);
  }
  m_pLianHuaExp->setText(std::to_string(worth));
}

void CSkillShengjiLayer::OnBtn_MainSkill_Click() {
  playClickSound();
  openPopup<CSkillPicker>(CSkillPicker::Fed);
}

void CSkillShengjiLayer::OnBtn_EatenSkill_Click() {
  playClickSound();
  if (!g_player.GetSkill(g_skills.NowUpSkillUID)) return showTip(texts::needsMain);
  openPopup<CSkillPicker>(CSkillPicker::Food);
}

void CSkillShengjiLayer::OnBtn_Push_Click() {
  playClickSound();
  const Data::CSkill* fed = g_player.GetSkill(g_skills.NowUpSkillUID);
  if (!fed) return showTip(texts::needsMain);
  if (isGrown(*fed)) return showTip(texts::isHighest);
  auto& food = g_skills.EatedSkillVector = spareSkills();
  std::erase_if(food, [](uint64_t uid) { return isBestCopy(*g_player.GetSkill(uid)); });
  food.resize(std::min(food.size(), kMostFood));
  if (food.empty()) showTip(texts::nothing);
  updateLayer();
}

void CSkillShengjiLayer::OnBtn_LianHua_Click() {
  const Data::CSkill* fed = g_player.GetSkill(g_skills.NowUpSkillUID);
  if (isWaitingForReply()) return;
  playClickSound();
  if (!fed) return showTip(texts::needsMain);
  if (isGrown(*fed)) return showTip(texts::isHighest);
  if (g_skills.EatedSkillVector.empty()) return showTip(texts::nothing);
  const bool isPrecious = std::ranges::any_of(g_skills.EatedSkillVector, [](uint64_t uid) {
    const Data::CSkill* skill = g_player.GetSkill(uid);
    return skill && isBestCopy(*skill);
  });
  int worth = 0;
  for (const uint64_t uid : g_skills.EatedSkillVector) {
    worth += worthOf(uid);
  }
  const uint32_t question = isPrecious ? texts::isLearnt : worth > experienceLeft(*fed) ? texts::tooMuch : 0;
  if (!question) return refine();
  showConfirmationBox({.text = GameString(question), .title = GameString(texts::title), .yes = refine});
}

}  // namespace Halvorn
