#include "Classes/UI/Skills/SkillTanSuoLayer.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "Classes/Base/Guide.h"
#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/NextExploration.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Skills/SkillJiangLiLayer.h"
#include "Classes/UI/Skills/SkillTanSuoResultLayer.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

namespace act = engine::act;
using Data::g_player;
using Data::g_skills;

namespace texts {
constexpr uint32_t fewIngots = 78, fewSilver = 191, silver = 108, ingots = 109, silverTrips = 110, goldTrips = 111,
                   none = 112, rested = 113, rest = 114, silverPrice = 119, goldPrice = 120, found = 177,
                   needsLevel = 224, chances = 1748, omens = 1747, foundNothing = 1743;
}

constexpr uint16_t kPieces = 2;  // an item
constexpr size_t kMostItems = 300, kMostSkills = 600;
constexpr int kCaves = 6, kMostRest = 1800;
constexpr float kCaveWidth = 134;

// What the next exploration costs in ingots: the fewer are left, the more. None when there are more than have a price.
std::optional<int> goldPrice() {
  const int left = g_player.ingotExplorationsLeft;
  const auto* row = tables().skillTanSuoSpendData.GetSkillTanSuoSpendDataByID(g_player.vipLevel);
  const auto band = static_cast<size_t>((left + 49) / 50);
  if (!row || left <= 0) return 0;
  if (band >= row->prices.size()) return std::nullopt;
  return row->prices[band];
}

bool hasRoom() {
  if (g_player.GetObjects(Data::EType::Item).size() >= kMostItems) {
    openPopup<CLimitTipsLayer>(CLimitTipsLayer::Items);
    return false;
  }
  if (g_player.GetObjects(Data::EType::Skill).size() >= kMostSkills) {
    openPopup<CLimitTipsLayer>(CLimitTipsLayer::Skills);
    return false;
  }
  return true;
}

engine::Ref<engine::Node> makeCave(int index) {
  const auto* cave = tables().skillTanSuoData.GetSkillTanSuoDataByID(index);
  if (!cave) return nullptr;
  const auto cell = createFromLayout<CSkillCave>("layout/skill/SkillCave.layout");
  cell->show(index, cave->name, index == g_player.explorationCave);
  return cell;
}

}  // namespace

// --- A cave ---

void CSkillCave::show(int index, const char* caveName, bool isHere) {
  constexpr float kStep = 0.08f;
  picture->setPicture(formatText("texture/btn/jn_tansuo_%d_t.png", index));
  if (!isHere) picture->setColor({135, 135, 135});
  name->setText(caveName);
  name->setColor(tipLineColor(index + 1));
  frame->setVisible(isHere);
  const Data::CHero* explorer = isHere ? g_player.GetHeroFromDisplayList(0) : nullptr;
  if (!explorer) return;
  showFigure(m_spriteMove, HeroLook::of(*explorer));
  m_spriteMove->run(act::forever(act::sequence(act::moveBy(kStep, {0, 2}), act::moveBy(kStep, {0, -2}))));
}

// --- The page ---

CSkillTanSuoLayer::CSkillTanSuoLayer() : SkillPage(Page::SkillExploration) {
  onClick("OnBtn_TanSuo_Silver", [this](engine::Node* sender) {
    if (isWaitingForReply()) return;
    if (g_player.level >= sender->tag()) return explore(false);
    playClickSound();
    showTip(texts::needsLevel, sender->tag());
  });
  onClick("OnBtn_TanSuo_Gold", [this](engine::Node*) {
    if (!isWaitingForReply()) explore(true);
  });
  // The signs of an event only make a sound.
  onClick("OnBtn_OpenSilver", [](engine::Node*) { playClickSound(); });
  onClick("OnBtn_OpenMood", [](engine::Node*) { playClickSound(); });
  onClick("OnBtn_OpenGold", [](engine::Node*) {});
  onClick("OnBtn_SuiPianInfo_Click", &CSkillTanSuoLayer::OnBtn_SuiPianInfo_Click);
}

void CSkillTanSuoLayer::onNodeLoaded() {
  // Nobody chooses from them: it is the server who leads.
  caves_ = Strip::createAt(m_ImageLayer, kCaveWidth, [](int index, bool) { return makeCave(index); });
  caves_->setCount(kCaves);
}

void CSkillTanSuoLayer::onEnter() {
  SkillPage::onEnter();
  schedule(&CSkillTanSuoLayer::showCooldown);
  showCave();
  completeGuideAction(GuideAction::OpenExploration);
}

void CSkillTanSuoLayer::onExit() {
  unschedule(&CSkillTanSuoLayer::showCooldown);
  SkillPage::onExit();
}

bool CSkillTanSuoLayer::isForSwipes(engine::Point at) const { return at.y < m_ImageLayer->y(); }

void CSkillTanSuoLayer::showCave() {
  caves_->refresh();
  caves_->choose(g_player.explorationCave);
}

void CSkillTanSuoLayer::showExplorationResult(const GameNet::Drops& found) {
  showCave();
  showFinds(found);
}

void CSkillTanSuoLayer::updateLayer() {
  const auto* cave = tables().skillTanSuoData.GetSkillTanSuoDataByID(g_player.explorationCave);
  for (size_t i = 0; cave && i < m_SkillNode.size(); ++i) {
    const auto [kind, id] = cave->finds[i];
    const Thing thing{.kind = id ? kind : Thing::None, .id = id};
    const ThingLook look = lookOf(thing);
    showThing(m_SkillNode[i], thing);
    names_[i]->setText(look.name);
    names_[i]->setColor(nameColor(look));
  }
  m_SkillSuiPianNum->setText(std::to_string(g_player.CountOf(kPieces)));

  silverPrice_ = cave ? cave->price : 0;
  const std::optional<int> goldCost = goldPrice();
  goldPrice_ = goldCost.value_or(goldPrice_);
  const auto show = [](const auto& left, const auto& price, int trips, uint32_t unit, const std::string& cost,
                       bool canPay) {
    left->setText(formatText("%d%s", trips, GameString(unit)));
    price->setText(trips > 0 ? cost : GameString(texts::none));
    setGreenOrRed(price, trips > 0 && canPay);
  };
  show(m_SilverTime, m_SpendSilver, g_player.silverExplorationsLeft, texts::silverTrips,
       formatText("%s%d%s", GameString(texts::silverPrice), silverPrice_, GameString(texts::silver)),
       hasSilver(silverPrice_));
  show(m_GlodTime, m_SpendGold, g_player.ingotExplorationsLeft, texts::goldTrips,
       goldCost ? formatText("%s%d%s", GameString(texts::goldPrice), *goldCost, GameString(texts::ingots)) : "Error!",
       hasIngots(goldPrice_));
  showCooldown();
  OpenNewEvent();
}

void CSkillTanSuoLayer::OpenNewEvent() {
  const bool isBetter = Data::isNextExplorationBetter();
  for (const auto& sign : {m_OpenSilver, m_OpenGold, m_OpenMood}) {
    sign->setVisible(isBetter);
  }
  setText(mTitleDes, isBetter ? texts::omens : texts::chances);
}

void CSkillTanSuoLayer::showCooldown(float) {
  if (!found_.empty() && !findOpenScreen<CSkillTanSuoResultLayer>()) showTip(texts::found, std::exchange(found_, ""));
  const int left = g_skills.iTSCDTime;
  const std::string time = left > 0 ? formatText("%02d:%02d", left / 60, left % 60) : GameString(texts::rested);
  m_TanSuoTime->setText(GameString(texts::rest) + time);
  m_TanSuoTime->setColor(left > kMostRest ? engine::Color{255, 90, 70}
                         : left > 0       ? engine::Color{255, 225, 90}
                                          : engine::Color{120, 230, 130});
  m_SilverBtn->setEnabled(left <= kMostRest && g_player.silverExplorationsLeft > 0);
  mGoldBtn->setEnabled(left <= kMostRest && g_player.ingotExplorationsLeft > 0);
}

void CSkillTanSuoLayer::explore(bool gold) {
  playClickSound();
  if (!hasRoom()) return;
  if (!(gold ? requireIngots(goldPrice_, texts::fewIngots) : requireSilver(silverPrice_, texts::fewSilver))) return;
  GameNet::requestExploration(gold);
  if (gold) ignoreRepeatedTaps();
  report(gold ? "技能钻石探索" : "技能金币探索");
  if (!gold) completeGuideAction(GuideAction::Explore);
}

// The last find is told in a tip. Something good is shown before.
void CSkillTanSuoLayer::showFinds(const GameNet::Drops& found) {
  constexpr int kGood = 4;
  const auto isGood = [](const GameNet::_t_SDropItemInfo& drop) {
    return lookOf(Thing::fromRecord(drop.kind, drop.id, drop.count)).quality >= kGood;
  };
  if (found.empty()) return showTip(texts::foundNothing);
  if (std::ranges::any_of(found, isGood)) openPopup<CSkillTanSuoResultLayer>(found);
  const GameNet::_t_SDropItemInfo& last = found.back();
  found_ = lookOf(Thing::fromRecord(last.kind, last.id, last.count)).name;
}

void CSkillTanSuoLayer::OnBtn_SuiPianInfo_Click() {
  playClickSound();
  openPopup<CSkillJiangLiLayer>();
  if (guideAwaits(GuideAction::OpenFinds)) g_RemoveGrayLayer();
}

}  // namespace Halvorn
