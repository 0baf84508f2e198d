#include "Classes/UI/Skills/ReincarnationUpPropertyLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Skills/Reincarnation.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

namespace act = engine::act;

namespace texts {
constexpr uint32_t firstBefore = 1541, again = 1543, draw = 1544;
}

constexpr float kTurn = 0.3f;

const auto& info() { return Data::g_skills.pReincarnationInfo; }

int priceOfNext() {
  const ResetReincarnationGKData& rules = tables().resetReincarnationGKData;
  const int draws = std::min<int>(info().draws + 1, static_cast<int>(rules.draws.size()));
  const auto* row = rules.getRandomPropertyConfigByUsedTimes(static_cast<int8_t>(draws));
  return row ? row->price : 0;
}

}  // namespace

ReincarnationUpPropertyLayer::ReincarnationUpPropertyLayer() {
  onClick("OnBtn_Get_Property", &ReincarnationUpPropertyLayer::OnBtn_Get_Property);
}

void ReincarnationUpPropertyLayer::onNodeLoaded() {
  for (size_t card = 0; card < kCards; ++card) {
    shown_[card] = info().properties[card];
    changeBackTexture(card);
    m_sFont[card]->setScaleX(shown_[card] ? 0 : 1);
    m_sBack[card]->setScaleX(shown_[card] ? 1 : 0);
  }
}

void ReincarnationUpPropertyLayer::updateLayer() {
  m_pYuanBao_Cost->setText(std::to_string(priceOfNext()));
  for (size_t card = 0; card < kCards; ++card) {
    const int8_t property = info().properties[card];
    m_pBtnProperty[card]->setTitle(GameString(property ? texts::again : texts::draw));
    if (const int8_t before = std::exchange(shown_[card], property); before != property) turnOver(card, before > 0);
  }
}

void ReincarnationUpPropertyLayer::changeBackTexture(size_t card) {
  const auto* row = Reincarnation::property(card);
  if (row) m_sBack[card]->setPicture(formatText("texture/jin/jn_%d.png", row->icon));
  m_Property_Name[card]->setText(row ? row->name : "");
  m_Property_Desc[card]->setText(row ? row->description : "");
}

void ReincarnationUpPropertyLayer::OnBtn_Get_Property(engine::Node* sender) {
  const auto card = static_cast<size_t>(sender->tag());
  if (isWaitingForReply()) return;
  playClickSound();
  if (card > 0 && info().properties[card - 1] == 0) return showTip(texts::firstBefore);
  if (!requireIngots(priceOfNext())) return;
  GameNet::requestReincarnationProperty(static_cast<uint8_t>(card));
  ignoreRepeatedTaps();
}

// A card with a property first turns its back, and shows the new one then.
void ReincarnationUpPropertyLayer::turnOver(size_t card, bool wasHeld) {
  const auto turn = [](const auto& from, const auto& to, float after) {
    from->run(act::sequence(act::delay(after), act::scaleTo(kTurn, 0, 1)));
    to->run(act::sequence(act::delay(after + kTurn), act::scaleTo(kTurn, 1, 1)));
  };
  const float before = wasHeld ? 2 * kTurn + 0.1f : 0;
  if (wasHeld) turn(m_sBack[card], m_sFont[card], 0);
  scheduleOnce("turned" + std::to_string(card), before, [this, card](float) { changeBackTexture(card); });
  if (shown_[card]) turn(m_sFont[card], m_sBack[card], before + 0.1f);
}

}  // namespace Halvorn
