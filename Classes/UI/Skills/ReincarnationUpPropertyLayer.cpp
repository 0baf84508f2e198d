#include "Classes/UI/Skills/ReincarnationUpPropertyLayer.h"

#include <algorithm>
#include <string>
#include <utility>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Skills/Reincarnation.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

namespace act = engine::act;
using Reincarnation::progress;

namespace texts {
constexpr uint32_t draw = 1544, drawAgain = 1543, previousPropertyMissing = 1541;
}  // namespace texts

// Returns the price of the day's next draw. The last price in the table also applies to all further draws.
int priceOfNextDraw() {
  const ResetReincarnationGKData& table = tables().resetReincarnationGKData;
  const int lastDrawInTable = static_cast<int>(table.draws.size());
  const int nextDraw = std::min(progress().draws + 1, lastDrawInTable);
  const auto* row = table.getRandomPropertyConfigByUsedTimes(static_cast<int8_t>(nextDraw));
  return row ? row->price : 0;
}

// Duration of half a turn of a card.
constexpr float kHalfTurnSeconds = 0.3f;

// Turns a card from its visible side to its hidden side, after a delay in seconds. In the first half of the turn, the
// visible side becomes narrower until it disappears. In the second half, the hidden side becomes wider.
void turnCard(const engine::Ref<engine::Sprite>& visibleSide, const engine::Ref<engine::Sprite>& hiddenSide,
              float delay) {
  visibleSide->run(act::sequence(act::delay(delay), act::scaleTo(kHalfTurnSeconds, 0, 1)));
  hiddenSide->run(act::sequence(act::delay(delay + kHalfTurnSeconds), act::scaleTo(kHalfTurnSeconds, 1, 1)));
}

}  // namespace

ReincarnationUpPropertyLayer::ReincarnationUpPropertyLayer() {
  onClick("OnBtn_Get_Property", &ReincarnationUpPropertyLayer::OnBtn_Get_Property);
}

void ReincarnationUpPropertyLayer::onNodeLoaded() {
  for (size_t card = 0; card < kCards; ++card) {
    shownProperties_[card] = progress().properties[card];
    changeBackTexture(card);

    // A card without a property shows its cover. The hidden side of the card has no width.
    const bool hasProperty = shownProperties_[card] != 0;
    const auto& cover = m_sFont[card];
    const auto& picture = m_sBack[card];
    cover->setScaleX(hasProperty ? 0 : 1);
    picture->setScaleX(hasProperty ? 1 : 0);
  }
}

void ReincarnationUpPropertyLayer::updateLayer() {
  m_pYuanBao_Cost->setText(std::to_string(priceOfNextDraw()));
  for (size_t card = 0; card < kCards; ++card) {
    const int8_t property = progress().properties[card];
    m_pBtnProperty[card]->setTitle(GameString(property ? texts::drawAgain : texts::draw));

    const int8_t oldProperty = std::exchange(shownProperties_[card], property);
    const bool hadProperty = oldProperty > 0;
    if (property != oldProperty) turnToNewProperty(card, hadProperty);
  }
}

// Sets the picture of the card's property, and the texts below the card.
void ReincarnationUpPropertyLayer::changeBackTexture(size_t card) {
  const auto* row = Reincarnation::findDrawnProperty(card);
  if (row) m_sBack[card]->setPicture(formatText("texture/jin/jn_%d.png", row->icon));
  m_Property_Name[card]->setText(row ? row->name : "");
  m_Property_Desc[card]->setText(row ? row->description : "");
}

// Turns a card until it shows its new property. If the card shows an old property, it turns to its cover first. Without
// a new property, the cover stays on top.
void ReincarnationUpPropertyLayer::turnToNewProperty(size_t card, bool hadProperty) {
  constexpr float kPauseSeconds = 0.1f;  // before and after the picture changes
  const auto& cover = m_sFont[card];
  const auto& picture = m_sBack[card];

  float secondsUntilCovered = 0;
  if (hadProperty) {
    constexpr float kNoDelay = 0;
    turnCard(picture, cover, kNoDelay);
    secondsUntilCovered = 2 * kHalfTurnSeconds + kPauseSeconds;
  }

  // The picture changes while the cover hides it. Each card has a timer of its own, because several cards can turn at
  // the same time.
  const std::string timer = "turned" + std::to_string(card);
  scheduleOnce(timer, secondsUntilCovered, [this, card](float) { changeBackTexture(card); });

  const bool hasProperty = shownProperties_[card] != 0;
  if (hasProperty) turnCard(cover, picture, secondsUntilCovered + kPauseSeconds);
}

// Draws a new property for a card. The player must draw a property for the first card before the second one, and so on.
void ReincarnationUpPropertyLayer::OnBtn_Get_Property(engine::Node* sender) {
  const auto card = static_cast<size_t>(sender->tag());  // the layout tags the buttons from 0 to 2
  if (isWaitingForReply()) return;
  playClickSound();
  const bool isPreviousCardEmpty = card > 0 && progress().properties[card - 1] == 0;
  if (isPreviousCardEmpty) return showTip(texts::previousPropertyMissing);
  if (!requireIngots(priceOfNextDraw())) return;
  GameNet::requestReincarnationProperty(static_cast<uint8_t>(card));
  ignoreRepeatedTaps();  // the next draw would replace a property that the player hasn't seen yet
}

}  // namespace Halvorn
