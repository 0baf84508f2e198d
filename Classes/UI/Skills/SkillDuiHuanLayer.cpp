#include "Classes/UI/Skills/SkillDuiHuanLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/SkillFeed.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t onlyUsefulAsFood = 2243;
}

int ownedSkillPieces() { return static_cast<int>(Data::g_player.CountOf(kSkillPieceItem)); }

void buySkill(const SkillDuiHuanBaseData& offer, const SKillBaseData& skill) {
  GameNet::requestSkillPurchase(static_cast<uint16_t>(offer.skill), static_cast<uint16_t>(offer.price));
  ignoreRepeatedTaps();  // a second tap would buy the same skill again
  report("技能兑换", {{"skillInfo", formatText("%s-%d", skill.name, skill.quality)}});
}

}  // namespace

// --- Row with a skill for sale ---

CSkillDuiHuanItem::CSkillDuiHuanItem() { onClick("OnBtn_DuiHuan_Click", &CSkillDuiHuanItem::OnBtn_DuiHuan_Click); }

void CSkillDuiHuanItem::show(const SkillDuiHuanBaseData& offer) {
  offer_ = &offer;
  const SKillBaseData* skill = tables().skillBaseData.find(offer.skill);
  if (!skill) return;

  const Thing thing{.kind = Thing::Skill, .id = offer.skill};
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteSkillNode, thing);
  m_Name->setText(look.name);
  m_Name->setColor(nameColor(look));
  m_Level->setText(formatText("Lv.%d", skill->level));
  m_pSpriteQualityNode->setPicture(g_SkillQualityFile[skill->quality]);
  m_pSkillTypeNode->setPicture(g_SkillTypeFile[skill->type]);
  known->setVisible(isLevelLearned(*skill));

  const bool canPay = ownedSkillPieces() >= offer.price;
  m_SuiPianNum->setText(std::to_string(offer.price));
  setGreenOrRed(m_SuiPianNum, canPay);
  m_pBtnExchange->setEnabled(canPay);
}

// Buys the skill. If the new copy would only be useful as food, the player must confirm this.
void CSkillDuiHuanItem::OnBtn_DuiHuan_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!requireRoomForSkill()) return;

  const SKillBaseData* skill = tables().skillBaseData.GetSkillBaseDataByID(offer_->skill);
  if (!skill) return;
  const auto buy = [offer = offer_, skill] { buySkill(*offer, *skill); };

  // If the player's best copy has the highest level already, he can only feed another copy to other skills.
  const Data::CSkill* bestCopy = findBestCopy(*skill);
  const bool isOnlyFood = bestCopy && hasHighestLevel(*bestCopy);
  if (isOnlyFood) {
    showConfirmationBox({.text = gameText(texts::onlyUsefulAsFood, skill->name), .yes = buy});
  } else {
    buy();
  }
}

// --- Page with the skills for sale ---

CSkillDuiHuanLayer::CSkillDuiHuanLayer() : SkillPage(Page::SkillExchange) {}

void CSkillDuiHuanLayer::onNodeLoaded() {
  showThing(icon, {.kind = Thing::Item, .id = kSkillPieceItem});
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) -> engine::Ref<engine::Node> {
    const auto row = createFromLayout<CSkillDuiHuanItem>("layout/skill/SkillDuiHuanItemLayer.layout");
    row->show(*offers_[static_cast<size_t>(index)]);
    return row;
  });
  addScrollArrows(*rows_);
}

void CSkillDuiHuanLayer::updateLayer() {
  // The table also contains rows that don't offer skills, but skill books. For these, find() returns null.
  offers_ = tables().skillDuiHuanData.findAll([](const SkillDuiHuanBaseData& offer) {
    const SKillBaseData* skill = tables().skillBaseData.find(offer.skill);
    return skill && leadHeroCanLearn(*skill);
  });
  m_PileSumNim->setText(formatText("X%d", ownedSkillPieces()));
  rows_->setCount(static_cast<int>(offers_.size()));
}

}  // namespace Halvorn
