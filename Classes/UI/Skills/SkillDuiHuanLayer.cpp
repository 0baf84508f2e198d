#include "Classes/UI/Skills/SkillDuiHuanLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/Pages.h"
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

using Data::g_player;

constexpr uint16_t kPieces = 2;  // an item
constexpr size_t kMostSkills = 600;

int piecesOwned() { return static_cast<int>(g_player.CountOf(kPieces)); }

void exchangeFor(const SkillDuiHuanBaseData& offer, const SKillBaseData& skill) {
  GameNet::requestSkillPurchase(static_cast<uint16_t>(offer.skill), static_cast<uint16_t>(offer.price));
  ignoreRepeatedTaps();
  report("技能兑换", {{"skillInfo", formatText("%s-%d", skill.name, skill.quality)}});
}

}  // namespace

// --- A row ---

CSkillDuiHuanItem::CSkillDuiHuanItem() { onClick("OnBtn_DuiHuan_Click", &CSkillDuiHuanItem::OnBtn_DuiHuan_Click); }

void CSkillDuiHuanItem::show(const SkillDuiHuanBaseData& offer, int pieces) {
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
  m_SuiPianNum->setText(std::to_string(offer.price));
  setGreenOrRed(m_SuiPianNum, pieces >= offer.price);
  m_pBtnExchange->setEnabled(pieces >= offer.price);
}

void CSkillDuiHuanItem::OnBtn_DuiHuan_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (g_player.GetObjects(Data::EType::Skill).size() >= kMostSkills) {
    openPopup<CLimitTipsLayer>(CLimitTipsLayer::Skills);
    return;
  }
  constexpr uint32_t kOnlyFood = 2243;
  const SKillBaseData* skill = tables().skillBaseData.GetSkillBaseDataByID(offer_->skill);
  if (!skill) return;
  const Data::CSkill* known = findBestCopy(*skill);
  const auto exchange = [offer = offer_, skill] { exchangeFor(*offer, *skill); };
  const bool isOnlyFood = known && isGrown(*known);
  isOnlyFood ? showConfirmationBox({.text = gameText(kOnlyFood, skill->name), .yes = exchange}) : exchange();
}

// --- The page ---

CSkillDuiHuanLayer::CSkillDuiHuanLayer() : SkillPage(Page::SkillExchange) {}

void CSkillDuiHuanLayer::onNodeLoaded() {
  showThing(icon, {.kind = Thing::Item, .id = kPieces});
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) -> engine::Ref<engine::Node> {
    const auto row = createFromLayout<CSkillDuiHuanItem>("layout/skill/SkillDuiHuanItemLayer.layout");
    row->show(*offers_[static_cast<size_t>(index)], piecesOwned());
    return row;
  });
  addScrollArrows(*rows_);
}

void CSkillDuiHuanLayer::updateLayer() {
  // The table also has the pages of books that are sold for points; these name no skill.
  offers_ = tables().skillDuiHuanData.findAll([](const SkillDuiHuanBaseData& offer) {
    const SKillBaseData* skill = tables().skillBaseData.find(offer.skill);
    return skill && leadHeroCanLearn(*skill);
  });
  m_PileSumNim->setText(formatText("X%d", piecesOwned()));
  rows_->setCount(static_cast<int>(offers_.size()));
}

}  // namespace Halvorn
