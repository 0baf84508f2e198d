#include "Classes/UI/Skills/SkillLotteryLayer.h"

#include <utility>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

namespace act = engine::act;
using Data::g_player;
using GameNet::Draw;

namespace texts {
constexpr uint32_t tooFewIngots = 434, oneMore = 1203, tenMore = 1204, price = 1205;
}

}  // namespace

CSkillLotteryLayer::CSkillLotteryLayer() : SkillBooks(Draw) {
  onClick("OnBtn_One_Click", [this](engine::Node*) { drawLots(Draw::ForIngots); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { drawLots(Draw::TenForIngots); });
  onClick("OnBtn_Continue_Click", [this](engine::Node*) {
    if (!dealing_) drawLots(drawn_);
  });
  onClick("OnBtn_CloseResult_Click", [this](engine::Node*) {
    if (!dealing_) hideResult();
  });
}

void CSkillLotteryLayer::onNodeLoaded() {
  SkillBooks::onNodeLoaded();
  for (size_t i = 0; i < kCards; ++i) {
    places_[i] = m_pNode[i]->position();
  }
  m_pResultLayer->setVisible(false);
}

void CSkillLotteryLayer::updateLayer() {
  const auto showPrice = [](const auto& label, GameNet::Draw kind) {
    label->setText(std::to_string(drawPrice(kind)));
    setGreenOrRed(label, hasIngots(drawPrice(kind)));
  };
  showPrice(m_pTtfCostOne, Draw::ForIngots);
  showPrice(m_pTtfCostTen, Draw::TenForIngots);
  discount->setText(discountText());
  m_pBtnContinue->setTitle(GameString(drawn_ == Draw::ForIngots ? texts::oneMore : texts::tenMore));
  m_pTtfCostContinue->setText(formatText("%s:%d", GameString(texts::price), drawPrice(drawn_)));
}

void CSkillLotteryLayer::drawLots(GameNet::Draw kind) {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!requireIngots(drawPrice(kind), texts::tooFewIngots)) return;
  drawn_ = kind;
  report(kind == Draw::ForIngots ? "技能单抽" : "技能十抽", {{"rank", std::to_string(g_player.rank)}});
  GameNet::requestDraw(kind, GameNet::Wait::SpinnerAtOnce);
  ignoreRepeatedTaps();
}

void CSkillLotteryLayer::openResultLayer() {
  constexpr int kGood = 3;
  const auto books = std::exchange(g_player.lastItemDrops, {});
  if (books.empty()) return;
  for (const auto& card : m_pNode) {
    card->removeAllChildren();
  }
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  size_t next = 0;
  bool hasMiddle = false;
  for (const GameNet::_t_SDropItemInfo& drop : books) {
    const auto* row = tables().itemBaseDataList.GetItemBaseByID(drop.id);
    const bool isGood = row && lead && row->quality >= kGood && row->race == lead->GetRace();
    for (uint32_t i = 0; row && i < drop.count; ++i) {
      if (drawn_ == Draw::ForIngots || (isGood && !hasMiddle)) {
        hasMiddle = true;
        showCard(kMiddle, drop.id);
      } else if (next < kMiddle) {
        showCard(next++, drop.id);
      }
    }
  }
  around_ = next;
  std::vector<Thing> heroes;
  for (const Data::CHero* hero : Data::g_drops.DropHero) {
    heroes.push_back({.kind = Thing::Hero, .id = hero->GetID()});
  }
  also->setText(alsoDrawnText(heroes));
  m_pResultLayer->setVisible(true);
  m_pLight->stopAllActions();
  m_pLight->run(act::forever(act::rotateBy(5, -360)));
  runAmination();
  updateLayer();
}

void CSkillLotteryLayer::showCard(size_t place, int book) {
  const Thing thing{.kind = Thing::Item, .id = book};
  showThing(m_pNode[place], thing);
  const auto name = engine::Label::create(lookOf(thing).name, "Song", 14);
  name->setAnchor(0.5f, 0.5f);
  name->setPosition(0, -52);
  name->setOutline({30, 16, 8}, 2);
  m_pNode[place]->addChild(name);
}

// They fly out of the middle, one after the other, and the good one comes last.
void CSkillLotteryLayer::runAmination() {
  constexpr float kStep = 0.25f, kGrow = 0.5f, kSmall = 0.1f;
  constexpr size_t kRow = 5;
  const bool isTen = drawn_ == Draw::TenForIngots;
  // The lower row lacks the card that stands in the middle, and is centred without it.
  const engine::Point aside = around_ == kMiddle - 1 ? (places_[1] - places_[0]) * 0.5f : engine::Point{};
  for (size_t i = 0; i < kMiddle; ++i) {
    m_pNode[i]->stopAllActions();
    m_pNode[i]->setPosition(places_[kMiddle]);
    m_pNode[i]->run(act::sequence(act::delay(kStep * static_cast<float>(i)),
                                  act::moveTo(kStep, i < kRow ? places_[i] : places_[i] + aside)));
  }
  const float before = isTen ? kStep * kMiddle : 0;
  m_pNode[kMiddle]->stopAllActions();
  m_pNode[kMiddle]->setScale(kSmall);
  m_pNode[kMiddle]->run(act::sequence(act::delay(before), act::scaleTo(kGrow, 1)));
  dealing_ = true;
  scheduleOnce("dealt", before + 2 * kGrow, [this](float) { dealing_ = false; });
}

void CSkillLotteryLayer::hideResult() {
  m_pResultLayer->setVisible(false);
  m_pLight->stopAllActions();
}

}  // namespace Halvorn
