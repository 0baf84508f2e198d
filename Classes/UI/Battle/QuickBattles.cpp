#include "Classes/UI/Battle/QuickBattles.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Battle/FirstDaysBonus.h"
#include "Classes/UI/Campaign/BagRoom.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;

enum BattleRequest : uint8_t { StartQuickBattles = 7 };

namespace texts {
constexpr uint32_t title = 743, question = 696;
constexpr uint32_t noneLeftToday = 695, noVictoryInChapter = 1855;
constexpr uint32_t bagFull = 2181, bonusOfFirstWeek = 1106, bonusOfFirstVipWeek = 1196;
}  // namespace texts

constexpr const char* kAnalyticsName = "快速战斗";

const SChapterBaseData* currentChapter() {
  return tables().chapterBaseDataList.GetChapterBaseByID(g_player.serverIdleChapter);
}

// --- The offer ---

// The next series of quick battles that the player can start today.
struct Offer {
  int seriesNumber;    // from 1 each day
  int freeSeriesLeft;  // today, with this one
  int seriesLeft;      // today, free or not
  int price;           // ingots for this series
};

Offer currentOffer() {
  const auto& limits = tables().fastBattleBuyVipData;
  const int startedToday = g_player.quickBattlesToday;
  const int freePerDay = limits.GetBossFreeTImesByVipLevel(g_player.vipLevel);
  const int mostPerDay = limits.GetBossBuyTImesByVipLevel(g_player.vipLevel);
  Offer offer{.seriesNumber = startedToday + 1,
              .freeSeriesLeft = std::max(freePerDay - startedToday, 0),
              .seriesLeft = mostPerDay - startedToday,
              .price = 0};
  if (offer.freeSeriesLeft == 0) {
    const int paidSeriesNumber = offer.seriesNumber - freePerDay;
    offer.price = quickBattlePrice(tables().fastBattleBuyData.GetCostByID(paidSeriesNumber));
  }
  return offer;
}

// Returns the id of the text that says why the player can't start quick battles. Returns 0 if he can.
uint32_t reasonAgainstQuickBattles() {
  if (currentOffer().seriesLeft <= 0) return texts::noneLeftToday;

  // Until the server confirms the chapter that the player has chosen, quick battles would still belong to the former
  // chapter. The text asks him to win a battle in the chosen chapter first.
  const bool isChoiceUnconfirmed = Data::g_campaign.chapterChoice == Data::CampaignState::Chosen;
  const bool isOtherChapter = Data::g_campaign.LastSelectChapter != g_player.serverIdleChapter;
  if (isChoiceUnconfirmed && isOtherChapter) return texts::noVictoryInChapter;

  // Quick battles are won as often as the idle battles of the chapter. So without a victory, they would bring nothing.
  const Data::CStory* statistics = g_player.GetAStory(g_player.serverIdleChapter);
  const bool hasVictory = !statistics || statistics->info.winRate > 0;
  return hasVictory ? 0 : texts::noVictoryInChapter;
}

// Returns whether the player can start quick battles. If he can't, shows the reason as a tip.
bool requireQuickBattles() {
  const uint32_t reason = reasonAgainstQuickBattles();
  if (reason != 0) showTip(reason);
  return reason == 0;
}

// --- The confirmation box ---

// Returns a warning if the bag has too little room for the equipment that the battles may bring, or an empty text.
std::string formatBagWarning() {
  constexpr int kBattlesPerSeries = 20;
  if (!Data::hasRoomForEquipment()) return GameString(texts::bagFull);
  const auto* chapter = currentChapter();
  return chapter ? formatRoomWarning(chapter->missions.front(), kBattlesPerSeries) : "";
}

// Returns a text about today's special price of quick battles, or an empty text if there is none. This price is one of
// the bonuses of the player's first days.
std::string formatBonus() {
  const Data::EventsState& events = Data::g_events;
  const bool runsInFirstWeek = events.ServerBufId == QuickBattleBonus;
  const bool runsInFirstVipWeek = events.OpenVipBufId == QuickBattleBonus;
  if (!runsInFirstWeek && !runsInFirstVipWeek) return "";

  const int day = runsInFirstWeek ? events.NewCharDays : events.OpenVipDays;
  const uint32_t text = runsInFirstWeek ? texts::bonusOfFirstWeek : texts::bonusOfFirstVipWeek;
  const auto* row = tables().newCharGiftData.GetSNewCharGiftDataByDays(day);
  if (!row) return "";
  const int specialPrice = row->multiplier;  // QuickBattleBonus has its price in this column
  return gameText(text, specialPrice);
}

// Starts quick battles after the player has agreed. Checks everything again, because the idle battles may have moved to
// another chapter in the meantime.
void startQuickBattles() {
  if (!requireQuickBattles()) return;
  const int price = currentOffer().price;
  if (!requireIngots(price)) return;

  GameNet::Request(8, StartQuickBattles, 4).U32(g_player.serverIdleChapter).Send(GameNet::Wait::SpinnerAfterSecond);

  const auto* chapter = currentChapter();
  report(kAnalyticsName, {{"missionName", chapter ? chapter->name : ""}});
  analytics::reportPurchase(kAnalyticsName, 1, price);
}

}  // namespace

bool areQuickBattlesFree() { return currentOffer().freeSeriesLeft > 0 && reasonAgainstQuickBattles() == 0; }

void offerQuickBattles() {
  if (!requireQuickBattles()) return;
  const Offer offer = currentOffer();
  const std::string bagWarning = formatBagWarning();
  showConfirmationBox({.text = gameText(texts::question, offer.seriesNumber, offer.price, g_player.vipLevel,
                                        offer.seriesLeft, offer.freeSeriesLeft),
                       .note = bagWarning.empty() ? formatBonus() : bagWarning,
                       .title = GameString(texts::title),
                       .yes = startQuickBattles});
}

}  // namespace Halvorn
