#include "Classes/UI/Shop/Recruiting.h"

#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"

namespace Halvorn {
namespace {

using GameNet::Draw;

namespace texts {
constexpr uint32_t discount = 2041, also = 2042, freeNow = 1899, next = 1900, tomorrow = 2245;
}

const auto* pricesOf(Draw kind) {
  return tables().pointMoneyData.GetPointMoneyDataByIndex(kind == Draw::ForSilver ? 0 : 1);
}

bool isFree() { return Data::g_shop.GoldPointCoolTime == 0; }
bool areTenCheaper() { return Data::g_shop.TenDrawsCoolTime == 0; }

}  // namespace

void RecruitingPage::onNodeLoaded() {
  schedule("countdown", [this](float) { updateLayer(); }, {.interval = 1});
}

int drawPrice(Draw kind) {
  const auto* row = pricesOf(kind);
  if (!row) return 0;
  if (kind == Draw::TenForIngots) return areTenCheaper() ? row->tenPrice * 8 / 10 : row->tenPrice;
  return kind == Draw::ForIngots && isFree() ? 0 : row->price;
}

std::string discountText() {
  const auto* row = pricesOf(Draw::TenForIngots);
  return row && areTenCheaper() ? gameText(texts::discount, row->tenPrice) : "";
}

std::string freeDrawText() {
  if (isFree()) return GameString(texts::freeNow);
  if (Data::g_shop.isFreeDrawTomorrow) return GameString(texts::tomorrow);
  return gameText(texts::next, countdownText(Data::g_shop.GoldPointCoolTime));
}

std::string countdownText(int32_t seconds) {
  return formatText("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void recruit(Draw kind) {
  constexpr size_t kMostHeroes = 300;
  if (kind != Draw::ForSilver && Data::g_player.GetObjects(Data::EType::Hero).size() >= kMostHeroes) {
    openPopup<CLimitTipsLayer>(CLimitTipsLayer::Heroes);
    return;
  }
  if (!GameNet::requestDraw(kind, GameNet::Wait::SpinnerAfterSecond)) return;
  ignoreRepeatedTaps();
  const char* event = kind == Draw::ForSilver ? "金币召宠" : "钻石召宠";
  if (kind != Draw::TenForIngots) report(event, {{"rank", std::to_string(Data::g_player.rank)}});
}

std::string alsoDrawn(const std::vector<Thing>& things) {
  return things.empty() ? "" : gameText(texts::also, namesOf(things));
}

}  // namespace Halvorn
