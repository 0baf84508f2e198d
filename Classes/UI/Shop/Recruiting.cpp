/*
 * Works out the current price of a draw, builds the texts about free and cheaper draws, and sends
 * the request for a draw. Prices and texts come from the price table and the cooldowns in g_shop,
 * and are computed again at each call. The timer of RecruitingPage therefore only has to call
 * updateLayer() to bring a page up to date.
 */
#include "Classes/UI/Shop/Recruiting.h"

#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"

namespace Halvorn {
namespace {

using Data::g_shop;
using GameNet::Draw;

namespace texts {
constexpr uint32_t freeNow = 1899, freeIn = 1900, freeTomorrow = 2245;
constexpr uint32_t tenDrawsCheaper = 2041, furtherRewards = 2042;
}  // namespace texts

const SPointMoneyInfo* findPrices(Draw kind) {
  constexpr int kSilverRow = 0, kIngotRow = 1;
  return tables().pointMoneyData.GetPointMoneyDataByIndex(kind == Draw::ForSilver ? kSilverRow : kIngotRow);
}

bool isIngotDrawFree() { return g_shop.GoldPointCoolTime == 0; }
bool areTenDrawsCheaper() { return g_shop.TenDrawsCoolTime == 0; }

}  // namespace

void RecruitingPage::onNodeLoaded() {
  schedule("countdown", [this](float) { updateLayer(); }, {.interval = 1});
}

// --- Prices and texts ---

int drawPrice(Draw kind) {
  const SPointMoneyInfo* prices = findPrices(kind);
  if (!prices) return 0;

  // Only the single draw for ingots can be free. The cooldown has no effect on the price in
  // silver.
  const bool isFree = kind == Draw::ForIngots && isIngotDrawFree();
  if (isFree) return 0;
  if (kind != Draw::TenForIngots) return prices->price;

  // Multiplies first, because the integer division drops the remainder: 288 gives 2304 / 10 = 230,
  // but 288 / 10 * 8 would give 224.
  const int reducedPrice = prices->tenPrice * 8 / 10;  // 20 % off
  return areTenDrawsCheaper() ? reducedPrice : prices->tenPrice;
}

std::string discountText() {
  const SPointMoneyInfo* prices = findPrices(Draw::TenForIngots);
  return prices && areTenDrawsCheaper() ? gameText(texts::tenDrawsCheaper, prices->tenPrice) : "";
}

std::string freeDrawText() {
  if (isIngotDrawFree()) return GameString(texts::freeNow);
  // This flag takes precedence over the countdown, which is shown only if neither case above
  // applies.
  if (g_shop.isFreeDrawTomorrow) return GameString(texts::freeTomorrow);
  return gameText(texts::freeIn, countdownText(g_shop.GoldPointCoolTime));
}

std::string countdownText(int32_t seconds) {
  // 3725 seconds give 01:02:05. Hours don't wrap at a day, so 90000 seconds give 25:00:00.
  return formatText("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

std::string alsoDrawnText(const std::vector<Thing>& things) {
  return things.empty() ? "" : gameText(texts::furtherRewards, namesOf(things));
}

// --- Requesting a draw ---

void recruit(Draw kind) {
  constexpr size_t kMostHeroes = 300;
  const bool hasRoom = Data::g_player.GetObjects(Data::EType::Hero).size() < kMostHeroes;
  if (kind != Draw::ForSilver && !hasRoom) {
    openPopup<CLimitTipsLayer>(CLimitTipsLayer::Heroes);
    return;
  }

  const bool isSent = GameNet::requestDraw(kind, GameNet::Wait::SpinnerAfterSecond);
  // Without a request, there is no draw to report.
  if (!isSent) return;
  ignoreRepeatedTaps();

  // Only single draws are reported to the analytics service.
  if (kind == Draw::TenForIngots) return;
  report(kind == Draw::ForSilver ? "金币召宠" : "钻石召宠", {{"rank", std::to_string(Data::g_player.rank)}});
}

}  // namespace Halvorn
