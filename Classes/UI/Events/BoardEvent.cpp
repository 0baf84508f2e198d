#include "Classes/UI/Events/BoardEvent.h"

#include <algorithm>
#include <array>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/ActiveGiftLayer.h"
#include "Classes/UI/Events/DayChargeGiftLayer.h"
#include "Classes/UI/Events/FoundationGiftLayer.h"
#include "Classes/UI/Events/JianghuXunbaoLayer.h"
#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/Events/MerchantLayer.h"
#include "Classes/UI/Events/MonthCardGiftGiftLayer.h"
#include "Classes/UI/Events/SerialChargeGiftLayer.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t over = 1134, titles = 1592;
}

constexpr int kTag = 10001;

template <class Event>
void open(int id) {
  PopupPlace place = Event::kPlace;
  place.tag = kTag;
  openPopupAt<Event>(place, id);
}

struct Range {
  int first, last;
  void (*open)(int id);
};
constexpr std::array kEvents = {
    Range{1, 1, open<CLotteryLayer>},
    Range{2, 5, open<CActiveGiftLayer>},
    Range{6, 7, open<CLotteryLayer>},
    Range{101, 101, open<CDayChargeGiftLayer>},
    Range{102, 106, open<CSerialChargeGiftLayer>},
    Range{107, 107, open<CMonthCardGiftGiftLayer>},
    Range{108, 108, open<CFoundationGiftLayer>},
    Range{109, 113, open<CJianghuXunbaoLayer>},
    Range{115, 120, open<CMerchantLayer>},
    Range{1000, 1000, open<CActiveGiftLayer>},
};

}  // namespace

void openBoardEvent(int id) {
  if (Game::g_RootScene->popupNode()->childByTag(kTag)) return;
  const auto event = std::ranges::find_if(kEvents, [&](const Range& r) { return r.first <= id && id <= r.last; });
  if (event == kEvents.end()) return;
  playClickSound();
  event->open(id);
}

CBoardEvent::CBoardEvent(const char* time, const char* description)
    : time_(this, time), description_(this, description) {}

void CBoardEvent::Initialize(int id) {
  id_ = id;
  if (const _SActivityConfigData* known = row()) {
    m_lbTitle->setText(GameString(texts::titles + static_cast<uint32_t>(known->kind)));
    description_->setText(known->description);
  }
  build();
  schedule("time", [this](float) { updateTime(); }, {.interval = 1});
  updateTime();
}

const GameNet::_SActivityConfigInfo& CBoardEvent::record() const {
  static constexpr GameNet::_SActivityConfigInfo kOver{};
  const auto& events = Data::g_events.ActivityConfigArray;
  const auto found = std::ranges::find_if(events, [this](const auto& event) { return event.id == id_; });
  return found != events.end() ? *found : kOver;
}

const _SActivityConfigData* CBoardEvent::row() const {
  return tables().activityConfigData.GetSActivityConfigDataByID(id_);
}

int64_t CBoardEvent::secondsLeft() const {
  const int64_t passed = static_cast<int64_t>(engine::steadyClock()) - Data::g_events.Activitysec;
  return std::max<int64_t>(0, record().secondsLeft - passed);
}

bool CBoardEvent::goesOn() const {
  if (isWaitingForReply()) return false;
  playClickSound();
  const bool listed = record().id != 0;
  if (!listed) showTip(texts::over);
  return listed;
}

void CBoardEvent::updateTime() {
  time_->setVisible(!isOver());
  time_->setText(formatText("%s:%s", GameString(timeCaption_), formatDuration(secondsLeft())));
}

void CBoardEvent::showPrices(const Part<engine::Label>& before, const Part<engine::Label>& now) const {
  constexpr uint32_t kIngots = 109, kBefore = 1096, kNow = 1097;
  const auto show = [](const Part<engine::Label>& label, uint32_t caption, int32_t price) {
    label->setText(formatText("%s:%d%s", GameString(caption), price, GameString(kIngots)));
  };
  show(before, kBefore, row()->oldPrice);
  show(now, kNow, row()->amount);
}

void CBoardEvent::leaveForRecharge() {
  const engine::Ref<CBoardEvent> held(this);
  close();
  closeAnnouncements();
  openRecharge();
}

CBundleEvent::CBundleEvent(int slots) {
  static constexpr std::array kNames = {"m_pNode0", "m_pNode1", "m_pNode2", "m_pNode3", "m_pNode4", "m_pNode5"};
  for (const char* name : std::span(kNames).first(static_cast<size_t>(slots))) {
    slots_.emplace_back(this, name);
  }
}

void CBundleEvent::build() {
  if (!row()) return;
  // Those that hold something stand in the middle of their line.
  const auto isGiven = [](const Goods& goods) { return goods.kind > 0; };
  const std::span rewards = std::span(row()->rewards).first(slots_.size());
  constexpr int kPerLine = 3;
  constexpr float kMiddle = 240, kApart = 124;
  const auto count = static_cast<int>(std::ranges::count_if(rewards, isGiven));
  if (count <= kPerLine && slots_.size() > kPerLine) {
    const float middle = (slots_.front()->y() + slots_.back()->y()) / 2;
    for (const auto& slot : slots_) {
      slot->setY(middle);
    }
  }
  const int above = std::max(0, count - kPerLine);  // the full line stands below
  int shown = 0;
  for (const Goods& goods : rewards) {
    if (!isGiven(goods)) continue;
    const bool isAbove = shown < above;
    const int place = isAbove ? shown : shown - above, inLine = isAbove ? above : count - above;
    const engine::Ref<engine::Node>& slot = slots_[static_cast<size_t>(above && !isAbove ? kPerLine + place : place)];
    slot->setX(kMiddle + kApart * (static_cast<float>(place) - static_cast<float>(inLine - 1) / 2));
    showReward(slot, Thing::of(goods));
    ++shown;
  }
}

}  // namespace Halvorn
