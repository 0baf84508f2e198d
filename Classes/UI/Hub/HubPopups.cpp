#include "Classes/UI/Hub/HubPopups.h"

#include <array>

#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "Classes/UI/People/GonggaoLayer.h"
#include "Classes/UI/People/MailLayer.h"
#include "Classes/UI/People/PlayerInfoLayer.h"
#include "Classes/UI/Skills/ReincarnationChapterLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t bonusOfToday = 1102, vipBonus = 1578;
}

template <class Popup>
void close() {
  if (auto* popup = findOpenScreen<Popup>()) popup->removeFromParent();
}

// --- Bonuses ---

// Number of the day in the player's first week, and in his first week as a VIP. Both are counted from 1, and are 0 if
// the day has no bonus.
using BonusDays = std::array<int32_t, 2>;

BonusDays currentBonusDays() {
  const Data::EventsState& events = Data::g_events;
  const int32_t playerDay = events.ServerBufId != 0 ? events.NewCharDays : 0;
  const int32_t vipDay = events.OpenVipBufId != 0 ? events.OpenVipDays : 0;
  return {playerDay, vipDay};
}

void showBonusTip(uint32_t titleText, int32_t day) {
  const auto* bonus = day > 0 ? tables().newCharGiftData.GetSNewCharGiftDataByDays(day) : nullptr;
  if (bonus) ShowSystemTips(formatText("%s：%s", GameString(titleText), bonus->description));
}

}  // namespace

bool hasUnseenBonus() {
  const BonusDays days = currentBonusDays();
  const bool hasBonus = days != BonusDays{};
  return hasBonus && days != Data::g_hub.seenBonuses;
}

// --- The announcement board ---

void openAnnouncementBoard() {
  const BonusDays bonusDays = currentBonusDays();
  if (hasUnseenBonus()) {
    // The board doesn't list the bonuses, so tips show them. The same bonus can appear in both tips, and then counts
    // twice.
    const auto [playerDay, vipDay] = bonusDays;
    showBonusTip(texts::bonusOfToday, playerDay);
    showBonusTip(texts::vipBonus, vipDay);
  }
  Data::g_hub.seenBonuses = bonusDays;
  if (g_pMainLayer) g_pMainLayer->updateLayer();

  openPopup<CGonggaoLayer>(CGonggaoLayer::Events);
}

void openNotice() {
  const bool isNoticeMissing = NoticeParser::inst().lines.empty();
  if (isNoticeMissing) Game::g_RootScene->doDownloadNoticeIni();
  openPopup<CGonggaoLayer>(CGonggaoLayer::Notice);
}

void closeAnnouncementBoard() { close<CGonggaoLayer>(); }

// --- Other popups ---

bool isSeasonPopupOpen() { return g_pCrossRealmLayer != nullptr; }

void closeSeasonPopup() {
  if (g_pCrossRealmLayer) g_pCrossRealmLayer->removeFromParent();
}

bool isReincarnationOpen() { return g_pReincarnationChapterLayer != nullptr; }

void closeHubPopups() {
  close<CMailLayer>();
  close<CPlayerInfoLayer>();
}

}  // namespace Halvorn
