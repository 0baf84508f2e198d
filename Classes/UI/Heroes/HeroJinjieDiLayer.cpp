#include "Classes/UI/Heroes/HeroJinjieDiLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Requests/Heroes.h"

namespace Halvorn {
namespace {

using Data::g_heroes;
using Data::g_player;

namespace texts {
constexpr uint32_t needsLevel = 224, materialShort = 406, none = 1621, chance = 1211;
}

constexpr engine::Size kPage{480, 402};

const _SAcupointBaseData* acupoint(int id) {
  const auto& rows = tables().acupointBaseData;
  return id >= 1 && id <= rows.size() ? rows.GetSAcupointBaseData(id) : nullptr;
}

std::string bonusOf(const _SAcupointBaseData& row) {
  return formatText("%s+%d", GameString(propertyText(static_cast<size_t>(row.property))), row.value);
}

}  // namespace

// --- One meridian ---

CHeroJinjieBitLayer::CHeroJinjieBitLayer() = default;

void CHeroJinjieBitLayer::setHeroLayerIndex(int group) {
  group_ = group;
  for (int i = 0; i < kAcupointsInGroup; ++i) {
    m_starNode[static_cast<size_t>(i)] = find("m_starNode" + std::to_string(i));
  }
  updateLayer();
}

void CHeroJinjieBitLayer::updateLayer() {
  for (int i = 0; i < kAcupointsInGroup; ++i) {
    engine::Node* node = m_starNode[static_cast<size_t>(i)];
    if (!node) continue;
    const int id = group_ * kAcupointsInGroup + i + 1;
    const bool isOpen = id < g_heroes.iAcupointID;
    const bool isNext = id == g_heroes.iAcupointID && g_heroes.iAcupointGroupID == group_ + 1;
    const int state = isOpen ? 3 : isNext ? 2 : 1;
    if (node->childByTag(state)) continue;  // its animation goes on
    node->removeAllChildren();
    const auto star = engine::Sprite::create(isOpen   ? "texture/picture/touming_001.png"
                                             : isNext ? "texture/picture/acupoint_red.png"
                                                      : "texture/picture/acupoint_grey.png");
    if (!star) continue;
    if (isOpen) star->run(engine::act::forever(ActionFactory::Instance->acupointStar));
    if (isNext) star->run(engine::act::forever(engine::act::rotateBy(2, 360)));
    node->addChild(star, 0, state);
  }
}

void CHeroJinjieBitLayer::flash(int star) {
  if (const engine::Node* node = m_starNode[static_cast<size_t>(star)]) UIExt::playEffect(*this, 902, node->position());
}

void CHeroJinjieBitLayer::PlayEffect() {
  const auto realm = static_cast<size_t>(group_);
  if (realm < g_player.starLevels.size() && g_player.starLevels[realm] > 0) flash(g_player.starLevels[realm] - 1);
}

int CHeroJinjieBitLayer::starAt(const engine::Touch& touch) const {
  constexpr float kReach = 20;
  const engine::Point point = toNodeSpace(touch.location);
  for (size_t i = 0; i < m_starNode.size(); ++i) {
    const engine::Point way = m_starNode[i] ? point - m_starNode[i]->position() : engine::Point{kReach + 1, 0};
    if (std::abs(way.x) <= kReach && std::abs(way.y) <= kReach) return static_cast<int>(i);
  }
  return -1;
}

// --- All of them ---

CStarBitLayer::CStarBitLayer() {
  setSize(kPage);
  SetTableViewinfo({.window = kPage, .cell = kPage, .direction = engine::Direction::Horizontal});
  InitTableViewLayer();
  table().setEnableAdjust(true);
  table().setFiducialScale(0.1f);
  table().setAdjustAnimVelocity(1000);
}

void CStarBitLayer::triggerViewIdx(int page) {
  if (page < 0 || page >= kPages) return;
  page_ = page;
  table().scrollToCell(page);
  if (turned_) turned_();
}

void CStarBitLayer::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  const auto page = createFromLayout<CHeroJinjieBitLayer>(formatText("layout/wj/HeroJinjie%dLayer.layout", index + 1));
  page->setHeroLayerIndex(index);
  cell.addChild(page, 0, 1);
}

void CStarBitLayer::scrollViewDidScroll(engine::ScrollView*) {
  const int page = table().getCellByViewPoint(table().toWorldSpace({kPage.width / 2, kPage.height / 2}));
  if (page < 0 || page == page_ || !table().wasMovedByPlayer()) return;
  page_ = page;
  Sound::playEffect("sound/s_ui_slide.mp3");
  if (turned_) turned_();
}

// --- The chart ---

CHeroJinjieDiLayer::CHeroJinjieDiLayer() {
  onClick("OnBtn_Chongmai_Activate", &CHeroJinjieDiLayer::OnBtn_Chongmai_Activate);
  onClick("OnBtn_Tupo_Activate", &CHeroJinjieDiLayer::OnBtn_Tupo_Activate);
  onClick("OnBtn_Prop", &CHeroJinjieDiLayer::OnBtn_Prop);
  for (const auto& [handler, way] : {std::pair{"OnBtn_Left", -1}, {"OnBtn_Right", 1}}) {
    onClick(handler, [this, way](engine::Node*) {
      playClickSound();
      pages_->triggerViewIdx(pages_->page() + way);
    });
  }
}

void CHeroJinjieDiLayer::onNodeLoaded() {
  pages_ = engine::make<CStarBitLayer>();
  m_jinjieNode->addChild(pages_);
  pages_->onTurn([this] {
    m_pNodeProp->setVisible(false);
    showArrows();
  });
  m_pNodeTips->setVisible(false);
  m_pNodeProp->setVisible(false);
}

void CHeroJinjieDiLayer::onEnter() {
  CGameLayer::onEnter();
  pages_->triggerViewIdx(g_heroes.iAcupointGroupID - 1);
}

void CHeroJinjieDiLayer::showArrows() {
  m_arrowLeft->setVisible(pages_->page() > 0);
  m_arrowRight->setVisible(pages_->page() < 9);
}

CHeroJinjieBitLayer* CHeroJinjieDiLayer::page(int index) const {
  const engine::TableCell* cell = pages_->table().cell(index);
  return cell ? cell->childByTag<CHeroJinjieBitLayer>(1) : nullptr;
}

void CHeroJinjieDiLayer::acupointOpened() {
  const int opened = std::exchange(opening_, -1);
  auto* group = opened < 0 ? nullptr : page(opened / kAcupointsInGroup);
  if (group) group->flash(opened % kAcupointsInGroup);
}
void CHeroJinjieDiLayer::realmFed() {
  if (auto* shown = page(pages_->page())) shown->PlayEffect();
}
void CHeroJinjieDiLayer::groupOpened() { pages_->triggerViewIdx(g_heroes.iAcupointGroupID - 1); }

void CHeroJinjieDiLayer::updateLayer() {
  showArrows();
  const _SAcupointBaseData* next = acupoint(g_heroes.iAcupointID);
  const bool mustBreak = next && next->group > g_heroes.iAcupointGroupID;
  // That takes other things, at the same place.
  if (std::exchange(mustBreak_, mustBreak) != mustBreak) ignoreRepeatedTaps();
  m_pNodeTupo->setVisible(mustBreak);
  m_pNodeChongmai->setVisible(next && !mustBreak);
  allOpen->setVisible(!next);
  if (!next) return;
  if (mustBreak) {
    m_pTtfNext->setText(next->nextStep);
    m_pTtfNeed->setText(formatText("%s %d/%d", lookOf({Thing::Item, next->material}).name,
                                   g_player.CountOf(next->material), next->materialCount));
    setGreenOrRed(m_pTtfNeed, std::cmp_greater_equal(g_player.CountOf(next->material), next->materialCount));
    return;
  }
  m_pTtfName->setText(next->name);
  m_pTtfLevel->setText(std::to_string(next->level));
  setGreenOrRed(m_pTtfLevel, g_player.level >= next->level);
  m_pTtfDesc->setText(bonusOf(*next));
  m_pTtfLucky->setText(formatText("%d/%d", g_heroes.iAcupointLuck, next->fullLuck));
  setText(chance, texts::chance, g_heroes.iAcupointLuck < next->fullLuck ? next->chance : 100);
  m_pTtfCost->setText(std::to_string(next->price));
  setGreenOrRed(m_pTtfCost, hasSilver(next->price));
}

bool CHeroJinjieDiLayer::onTouchBegan(engine::Touch& touch) {
  m_pNodeProp->setVisible(false);
  const auto* shown = page(pages_->page());
  const int star = shown ? shown->starAt(touch) : -1;
  if (const auto* row = star < 0 ? nullptr : acupoint(pages_->page() * kAcupointsInGroup + star + 1)) {
    constexpr float kMiddle = 520, kAbove = 650, kBelow = 390;  // the star stays in sight
    m_pNodeTips->setY(touch.location.y > kMiddle ? kBelow : kAbove);
    m_pNodeTips->setVisible(true);
    m_pTtfTipName->setText(row->name);
    m_pTtfTipLevel->setText(std::to_string(row->level));
    m_pTtfTipDesc->setText(bonusOf(*row));
  }
  return true;
}

void CHeroJinjieDiLayer::OnBtn_Chongmai_Activate() {
  playClickSound();
  m_pNodeProp->setVisible(false);
  const _SAcupointBaseData* next = acupoint(g_heroes.iAcupointID);
  if (isWaitingForReply() || !next) return;
  if (g_player.level < next->level) return showTip(texts::needsLevel, next->level);
  if (!requireSilver(next->price)) return;
  if (GameNet::requestAcupointOpening()) opening_ = g_heroes.iAcupointID - 1;
}

void CHeroJinjieDiLayer::OnBtn_Tupo_Activate() {
  playClickSound();
  m_pNodeProp->setVisible(false);
  const _SAcupointBaseData* next = acupoint(g_heroes.iAcupointID);
  if (isWaitingForReply() || !next) return;
  if (g_player.level < next->level) return showTip(texts::needsLevel, next->level);
  const Data::CItem* material = g_player.GetItemById(static_cast<uint16_t>(next->material));
  if (!material || material->GetPileNum() < static_cast<uint32_t>(next->materialCount)) {
    return showTip(texts::materialShort);
  }
  GameNet::requestMeridianOpening(material->uid, static_cast<uint16_t>(next->materialCount));
}

void CHeroJinjieDiLayer::OnBtn_Prop() {
  if (m_pNodeProp->isVisible()) return;
  playClickSound();
  m_pNodeProp->setVisible(true);
  std::string lines;
  for (size_t i = 0; i < g_heroes.iAcupointProp.size(); ++i) {
    const int32_t value = g_heroes.iAcupointProp[i];
    if (value != 0) lines += formatText("%s  +%d\n", GameString(propertyText(i)), value);
  }
  m_pTtfProps->setText(lines.empty() ? GameString(texts::none) : lines);
}

}  // namespace Halvorn
