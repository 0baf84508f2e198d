#include "Classes/UI/Events/OpenBoardEvent.h"

#include <algorithm>
#include <array>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/UI/Events/ActiveGiftLayer.h"
#include "Classes/UI/Events/DayChargeGiftLayer.h"
#include "Classes/UI/Events/FoundationGiftLayer.h"
#include "Classes/UI/Events/JianghuXunbaoLayer.h"
#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/Events/MerchantLayer.h"
#include "Classes/UI/Events/MonthCardGiftGiftLayer.h"
#include "Classes/UI/Events/SerialChargeGiftLayer.h"

namespace Halvorn {
namespace {

// Tag of the popups of all board events. With this tag, openBoardEvent notices that one of them is open already.
constexpr int kEventPopupTag = 10001;

template <class Popup>
void openEventPopup(int eventId) {
  PopupPlace place = Popup::kPlace;
  place.tag = kEventPopupTag;
  openPopupAt<Popup>(place, eventId);
}

// Popup for the board events with the ids `firstId` to `lastId`.
struct EventPopup {
  int firstId;
  int lastId;
  void (*open)(int eventId);
};

constexpr std::array kEventPopups = {
    EventPopup{1, 1, openEventPopup<CLotteryLayer>},                // turntable
    EventPopup{2, 5, openEventPopup<CActiveGiftLayer>},             // packs of goods
    EventPopup{6, 7, openEventPopup<CLotteryLayer>},                // turntables
    EventPopup{101, 101, openEventPopup<CDayChargeGiftLayer>},      // gift for daily recharges
    EventPopup{102, 106, openEventPopup<CSerialChargeGiftLayer>},   // gifts for recharging and spending
    EventPopup{107, 107, openEventPopup<CMonthCardGiftGiftLayer>},  // gift for owners of a month card
    EventPopup{108, 108, openEventPopup<CFoundationGiftLayer>},     // growth fund
    EventPopup{109, 113, openEventPopup<CJianghuXunbaoLayer>},      // treasure hunts
    EventPopup{115, 120, openEventPopup<CMerchantLayer>},           // merchants
    EventPopup{1000, 1000, openEventPopup<CActiveGiftLayer>},       // triple recharge
};

}  // namespace

void openBoardEvent(int id) {
  const bool isEventPopupOpen = Game::g_RootScene->popupNode()->childByTag(kEventPopupTag) != nullptr;
  if (isEventPopupOpen) return;

  const auto isForEvent = [id](const EventPopup& popup) { return popup.firstId <= id && id <= popup.lastId; };
  const auto popup = std::ranges::find_if(kEventPopups, isForEvent);
  if (popup == kEventPopups.end()) return;
  playClickSound();
  popup->open(id);
}

}  // namespace Halvorn
