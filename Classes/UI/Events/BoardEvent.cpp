#include "Classes/UI/Events/BoardEvent.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t ingots = 109, ordinaryPrice = 1096, eventPrice = 1097, eventIsOver = 1134;

// Titles of the events. An event of kind n has the title with the id `firstTitle` + n.
constexpr uint32_t firstTitle = 1592;
}  // namespace texts

}  // namespace

// --- CBoardEvent ---

CBoardEvent::CBoardEvent(const char* timeLabel, const char* descriptionLabel)
    : time_(this, timeLabel), description_(this, descriptionLabel) {}

void CBoardEvent::Initialize(int id) {
  id_ = id;
  if (const _SActivityConfigData* event = row()) {
    m_lbTitle->setText(GameString(texts::firstTitle + static_cast<uint32_t>(event->kind)));
    description_->setText(event->description);
  }
  build();
  schedule("time", [this](float) { updateTime(); }, {.interval = 1});
  updateTime();
}

const GameNet::_SActivityConfigInfo& CBoardEvent::record() const {
  static constexpr GameNet::_SActivityConfigInfo kNotListed{};
  const auto& openEvents = Data::g_events.ActivityConfigArray;
  const auto event = std::ranges::find_if(openEvents, [this](const auto& other) { return other.id == id_; });
  return event != openEvents.end() ? *event : kNotListed;
}

const _SActivityConfigData* CBoardEvent::row() const {
  return tables().activityConfigData.GetSActivityConfigDataByID(id_);
}

int64_t CBoardEvent::secondsLeft() const {
  const int64_t secondsSinceList = static_cast<int64_t>(engine::steadyClock()) - Data::g_events.Activitysec;
  return std::max<int64_t>(0, record().secondsLeft - secondsSinceList);
}

bool CBoardEvent::goesOn() const {
  if (isWaitingForReply()) return false;
  playClickSound();
  const bool isListed = record().id != 0;
  if (!isListed) showTip(texts::eventIsOver);
  return isListed;
}

void CBoardEvent::leaveForRecharge() {
  close();
  closeAnnouncements();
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
  showPrice(ordinaryPrice, texts::ordinaryPrice, row()->oldPrice);
  showPrice(eventPrice, texts::eventPrice, row()->amount);
}

// --- CBundleEvent ---

namespace {

constexpr size_t kIconsPerLine = 3;

}  // namespace

CBundleEvent::CBundleEvent(int iconHolders) {
  for (int i = 0; i < iconHolders; ++i) {
    iconHolders_.emplace_back(this, "m_pNode" + std::to_string(i));
  }
}

// Shows up to three rewards in one line. If there are more, the last three form a second line below the others.
void CBundleEvent::build() {
  if (!row()) return;
  std::vector<Goods> rewards;
  for (const Goods& goods : std::span(row()->rewards).first(iconHolders_.size())) {
    const bool isEmpty = goods.kind <= 0;
    if (!isEmpty) rewards.push_back(goods);
  }

  if (rewards.size() > kIconsPerLine) {
    const size_t upperCount = rewards.size() - kIconsPerLine;
    showLine(std::span(rewards).first(upperCount), 0);
    showLine(std::span(rewards).last(kIconsPerLine), kIconsPerLine);
    return;
  }

  const bool hasTwoLines = iconHolders_.size() > kIconsPerLine;
  if (hasTwoLines) {
    const float middle = (iconHolders_.front()->y() + iconHolders_.back()->y()) / 2;
    for (const auto& holder : iconHolders_) {
      holder->setY(middle);
    }
  }
  showLine(rewards, 0);
}

// Shows rewards in the middle of a line. `firstHolder` is the index of the line's first node in iconHolders_.
void CBundleEvent::showLine(std::span<const Goods> rewards, size_t firstHolder) {
  constexpr float kMiddle = 240, kDistance = 124;  // points
  for (size_t i = 0; i < rewards.size(); ++i) {
    const float iconsFromMiddle = static_cast<float>(i) - static_cast<float>(rewards.size() - 1) / 2;
    const engine::Ref<engine::Node>& holder = iconHolders_[firstHolder + i];
    holder->setX(kMiddle + kDistance * iconsFromMiddle);
    showReward(holder, Thing::of(rewards[i]));
  }
}

}  // namespace Halvorn
