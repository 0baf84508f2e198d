#include "Classes/UI/Battle/QuickBattles.h"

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

// The conditions on which the player can start quick battles now.
struct Offer {
  int number;         // 1 for the first start today
  int freeTimesLeft;  // free starts left today
  int timesLeft;      // all starts left today
  int price;          // ingots
};

Offer currentOffer() {
  const auto& limits = tables().fastBattleBuyVipData;
  const int usedToday = g_player.quickBattlesToday;
  const int freePerDay = limits.GetBossFreeTImesByVipLevel(g_player.vipLevel);
  const int timesLeft = limits.GetBossBuyTImesByVipLevel(g_player.vipLevel) - usedToday;
  if (usedToday < freePerDay) {
    return {.number = usedToday + 1, .freeTimesLeft = freePerDay - usedToday, .timesLeft = timesLeft, .price = 0};
  }

  const int paidNumber = usedToday - freePerDay + 1;
  const int usualPrice = tables().fastBattleBuyData.GetCostByID(paidNumber);
  return {.number = usedToday + 1, .freeTimesLeft = 0, .timesLeft = timesLeft, .price = quickBattlePrice(usualPrice)};
}

// Returns the id of the text that says why the player can't start quick battles. Returns 0 if he can.
uint32_t reasonAgainstQuickBattles() {
  if (currentOffer().timesLeft <= 0) return texts::noneLeftToday;

  // Until the server confirms the chapter that the player has chosen, quick battles would still belong to the former
  // chapter. The text asks him to win a battle in the chosen chapter first.
  const bool isChoiceUnconfirmed = Data::g_campaign.chapterChoice == Data::CampaignState::Chosen;
  const bool isOtherChapterChosen =
      isChoiceUnconfirmed && Data::g_campaign.LastSelectChapter != g_player.serverIdleChapter;
  if (isOtherChapterChosen) return texts::noVictoryInChapter;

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
  constexpr int kQuickBattles = 20;
  if (!Data::hasRoomForEquipment()) return GameString(texts::bagFull);
  const auto* chapter = currentChapter();
  return chapter ? formatRoomWarning(chapter->missions.front(), kQuickBattles) : "";
}

// Returns a text about the bonus for quick battles that the first days can have, or an empty text if it doesn't run
// today.
std::string formatBonus() {
  const Data::EventsState& events = Data::g_events;
  const bool runsInFirstWeek = events.ServerBufId == QuickBattleBonus;
  const bool runsInFirstVipWeek = events.OpenVipBufId == QuickBattleBonus;
  if (!runsInFirstWeek && !runsInFirstVipWeek) return "";

  const int day = runsInFirstWeek ? events.NewCharDays : events.OpenVipDays;
  const auto* row = tables().newCharGiftData.GetSNewCharGiftDataByDays(day);
  if (!row) return "";
  return gameText(runsInFirstWeek ? texts::bonusOfFirstWeek : texts::bonusOfFirstVipWeek, row->multiplier);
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

bool areQuickBattlesFree() { return currentOffer().freeTimesLeft > 0 && reasonAgainstQuickBattles() == 0; }

void offerQuickBattles() {
  if (!requireQuickBattles()) return;
  const Offer offer = currentOffer();
  const std::string bagWarning = formatBagWarning();
  showConfirmationBox({.text = gameText(texts::question, offer.number, offer.price, g_player.vipLevel, offer.timesLeft,
                                        offer.freeTimesLeft),
                       .note = bagWarning.empty() ? formatBonus() : bagWarning,
                       .title = GameString(texts::title),
                       .yes = startQuickBattles});
}

}  // namespace Halvorn
