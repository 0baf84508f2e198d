#include "Classes/UI/Events/BoardEvent.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Hub/HubPopups.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t ingots = 109, ordinaryPrice = 1096, eventPrice = 1097, eventOver = 1134;

// Titles of the events. An event of kind n has the title with the id `firstTitle` + n.
constexpr uint32_t firstTitle = 1592;
}  // namespace texts

constexpr size_t kIconsPerLine = 3;  // icons per line of a CBundleEvent

}  // namespace

// --- CBoardEvent ---

CBoardEvent::CBoardEvent(const char* timeLabel, const char* descriptionLabel)
    : time_(this, timeLabel), description_(this, descriptionLabel) {}

void CBoardEvent::Initialize(int id) {
  id_ = id;
  if (const _SActivityConfigData* event = findEventRow()) {
    m_lbTitle->setText(GameString(texts::firstTitle + static_cast<uint32_t>(event->kind)));
    description_->setText(event->description);
  }
  onInitialized();
  schedule("time", [this](float) { updateTime(); }, {.interval = 1});
  updateTime();
}

const GameNet::_SActivityConfigInfo& CBoardEvent::eventState() const {
  static constexpr GameNet::_SActivityConfigInfo kNotListed{};
  const auto isThisEvent = [this](const GameNet::_SActivityConfigInfo& openEvent) { return openEvent.id == id_; };
  const auto& openEvents = Data::g_events.ActivityConfigArray;
  const auto event = std::ranges::find_if(openEvents, isThisEvent);
  return event != openEvents.end() ? *event : kNotListed;
}

const _SActivityConfigData* CBoardEvent::findEventRow() const {
  return tables().activityConfigData.GetSActivityConfigDataByID(id_);
}

int64_t CBoardEvent::secondsLeft() const {
  // The server has sent the remaining time together with the list of events.
  const int64_t listArrival = Data::g_events.Activitysec;
  const int64_t secondsSinceArrival = static_cast<int64_t>(engine::steadyClock()) - listArrival;
  return std::max<int64_t>(0, eventState().secondsLeft - secondsSinceArrival);
}

bool CBoardEvent::acceptTap() const {
  if (isWaitingForReply()) return false;
  playClickSound();
  const bool isListed = eventState().id != 0;
  if (!isListed) showTip(texts::eventOver);
  return isListed;
}

void CBoardEvent::openRechargeInstead() {
  close();
  closeAnnouncementBoard();
  openRecharge();
}

void CBoardEvent::updateTime() {
  time_->setVisible(!isOver());
  time_->setText(formatText("%s:%s", GameString(timeCaption_), formatDuration(secondsLeft())));
}

void CBoardEvent::showPrices(const Part<engine::Label>& ordinaryPrice, const Part<engine::Label>& eventPrice) const {
  const auto showPrice = [](const Part<engine::Label>& label, uint32_t caption, int32_t price) {
    label->setText(formatText("%s:%d%s", GameString(caption), price, GameString(texts::ingots)));
  };
  const _SActivityConfigData& event = *findEventRow();
  showPrice(ordinaryPrice, texts::ordinaryPrice, event.oldPrice);
  showPrice(eventPrice, texts::eventPrice, event.amount);
}

// --- CBundleEvent ---

CBundleEvent::CBundleEvent(int iconHolders) {
  for (int i = 0; i < iconHolders; ++i) {
    iconHolders_.emplace_back(this, "m_pNode" + std::to_string(i));
  }
}

// Shows up to three rewards in a single line. If there are more, the last three fill the lower line, and the upper line
// has the others.
void CBundleEvent::onInitialized() {
  const _SActivityConfigData* event = findEventRow();
  if (!event) return;

  // Each table row has six rewards, of which some can be empty. The layout may have fewer nodes.
  std::vector<Goods> rewards;
  for (const Goods& goods : std::span(event->rewards).first(iconHolders_.size())) {
    const bool isEmpty = goods.kind <= 0;
    if (!isEmpty) rewards.push_back(goods);
  }

  constexpr size_t kFirstUpperNode = 0, kFirstLowerNode = kIconsPerLine;
  const bool fitInOneLine = rewards.size() <= kIconsPerLine;
  if (fitInOneLine) {
    moveHoldersToMiddle();
    showLine(rewards, kFirstUpperNode);
    return;
  }

  const size_t upperCount = rewards.size() - kIconsPerLine;
  showLine(std::span(rewards).first(upperCount), kFirstUpperNode);
  showLine(std::span(rewards).last(kIconsPerLine), kFirstLowerNode);
}

// If the layout has two lines of nodes, moves all nodes to the height between these lines.
void CBundleEvent::moveHoldersToMiddle() {
  const bool hasTwoLines = iconHolders_.size() > kIconsPerLine;
  if (!hasTwoLines) return;
  const float middle = (iconHolders_.front()->y() + iconHolders_.back()->y()) / 2;
  for (const auto& holder : iconHolders_) {
    holder->setY(middle);
  }
}

// Shows rewards side by side, in the middle of the popup's width. `firstHolder` is the index in iconHolders_ of the
// first node that is used.
void CBundleEvent::showLine(std::span<const Goods> rewards, size_t firstHolder) {
  constexpr float kPopupMiddle = 240, kIconDistance = 124;  // points
  const float firstToLastIcon = kIconDistance * (static_cast<float>(rewards.size()) - 1);
  float x = kPopupMiddle - firstToLastIcon / 2;

  for (size_t i = 0; i < rewards.size(); ++i) {
    const engine::Ref<engine::Node>& holder = iconHolders_[firstHolder + i];
    holder->setX(x);
    showReward(holder, Thing::of(rewards[i]));
    x += kIconDistance;
  }
}

}  // namespace Halvorn
