#include "Classes/UI/Heroes/HeroGenGuLayer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
// Parts of a price.
constexpr uint32_t free = 59, tooFewLeftToday = 60, needed = 61, ingots = 62;
// Tips.
constexpr uint32_t tooFewTrainingsLeft = 170, tooFewIngots = 172, tooLittlePotential = 175;
}  // namespace texts

// Returns the price of the next training for ingots. The price rises with the number of such trainings on the same day.
int nextIngotPrice() {
  if (tables().matureCostInfo.size() == 0) return 0;

  // In place of a price, the first band has the number of trainings per day.
  const auto& bands = tables().matureCostInfo.at(0)->bands;
  const auto* vip =
      g_player.vipLevel > 0 ? tables().heroMatureVipInfo.GetHeroMatureIntervalByLevel(g_player.vipLevel) : nullptr;
  const int trainingsPerDay = bands[0].to + (vip ? vip->extraTrainings : 0);
  const int nextTraining = trainingsPerDay + 1 - g_player.ingotAptitudeTrainingsLeft;  // counted from 1

  constexpr size_t kFirstPrice = 1;
  for (size_t i = kFirstPrice; i < bands.size(); ++i) {
    const bool isInBand = bands[i].from <= nextTraining && nextTraining <= bands[i].to;
    if (isInBand) return bands[i].price;
  }
  return 0;
}

// The price of some trainings at once.
struct TrainingPrice {
  bool areEnoughLeft;  // whether the day has so many trainings left
  bool isFree;
  int ingots;
  int potential;
};

// Returns the price of `times` trainings. The free trainings of the day are used first. All others have the price of
// the next training for ingots.
TrainingPrice priceOf(int times) {
  constexpr int kForIngots = 1, kFree = 2;  // types of trainings in the table
  const int freeLeft = g_player.freeAptitudeTrainingsLeft;
  const int allLeft = freeLeft + g_player.ingotAptitudeTrainingsLeft;
  const int paidTrainings = std::max(times - freeLeft, 0);
  const auto* row = tables().heroMatureInterval.GetHeroMatureIntervalByType(freeLeft > 0 ? kFree : kForIngots);

  return {.areEnoughLeft = times <= allLeft,
          .isFree = times <= freeLeft,
          .ingots = paidTrainings * nextIngotPrice(),
          .potential = times * (row ? row->potential : 0)};
}

std::string formatPrice(const TrainingPrice& price) {
  if (!price.areEnoughLeft) return GameString(texts::tooFewLeftToday);
  if (price.isFree) return GameString(texts::free);
  return formatText("%s%d%s", GameString(texts::needed), price.ingots, GameString(texts::ingots));
}

void showPrice(const engine::Ref<engine::Label>& label, const TrainingPrice& price) {
  label->setText(formatPrice(price));
  setGreenOrRed(label, price.areEnoughLeft && hasIngots(price.ingots));
}

}  // namespace

CHeroGenGuLayer::CHeroGenGuLayer() {
  onClick("OnBtn_OneTime_Click", [this](engine::Node*) { chooseTimes(1); });
  onClick("OnBtn_TenTime_Click", [this](engine::Node*) { chooseTimes(10); });
  onClick("OnBtn_PY_Click", &CHeroGenGuLayer::OnBtn_PY_Click);
}

void CHeroGenGuLayer::onEnter() {
  CGameLayer::onEnter();
  times_ = 1;
}

void CHeroGenGuLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  showHero(hero);
  mBtn2->setEnabled(hero != nullptr);

  cost->setText(std::to_string(priceOf(1).potential));
  mFreePYTimes->setText(std::to_string(g_player.freeAptitudeTrainingsLeft));
  mYuanBaoPYTimes->setText(std::to_string(g_player.ingotAptitudeTrainingsLeft));

  showPrice(mTTFPY1, priceOf(1));
  showPrice(mTTFPY10, priceOf(10));
  const bool isTenChosen = times_ == 10;
  showCheckBox(mBtnFree, !isTenChosen);
  showCheckBox(mBtnYuanBao, isTenChosen);

  // The player hasn't read a new price yet, so a quick further tap must not pay it.
  const int price = priceOf(times_).ingots;
  if (price != shownPrice_) ignoreRepeatedTaps();
  shownPrice_ = price;
}

void CHeroGenGuLayer::showHero(const Data::CHero* hero) {
  if (!hero) {
    for (const auto& label : {mTTFQianLi, mBaoJi, mRenXin}) {
      label->setText("-");
    }
    return;
  }

  const auto wholeValue = [hero](size_t property) { return static_cast<int64_t>(hero->properties[property]); };
  mTTFQianLi->setText(std::to_string(hero->potential));
  mBaoJi->setText(std::to_string(wholeValue(Data::PROPERTY_CRITICAL)));
  mRenXin->setText(std::to_string(wholeValue(Data::PROPERTY_TOUGHNESS)));
}

void CHeroGenGuLayer::chooseTimes(int times) {
  playClickSound();
  times_ = times;
  updateLayer();
}

void CHeroGenGuLayer::OnBtn_PY_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  if (!hero) return;

  const TrainingPrice price = priceOf(times_);
  if (!price.areEnoughLeft) return showTip(texts::tooFewTrainingsLeft);
  if (!requireIngots(price.ingots, texts::tooFewIngots)) return;
  if (hero->potential < price.potential) return showTip(texts::tooLittlePotential);

  const bool isTenTimes = times_ == 10;
  GameNet::requestAptitudeTraining(*hero, isTenTimes);
}

}  // namespace Halvorn
