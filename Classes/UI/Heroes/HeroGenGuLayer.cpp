#include "Classes/UI/Heroes/HeroGenGuLayer.h"

#include <algorithm>
#include <ranges>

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
constexpr uint32_t free = 59, tooFewTrainingsToday = 60, needed = 61, ingots = 62;
// Tips.
constexpr uint32_t tooFewTrainingsLeft = 170, tooFewIngots = 172, tooLittlePotential = 175;
}  // namespace texts

// Returns how many trainings for ingots the player can make each day.
int ingotTrainingsPerDay(const SMatureCostInfo& costs) {
  const int withoutVip = costs.bands[0].to;  // see SMatureCostInfo::bands
  const auto* vipRow =
      g_player.vipLevel > 0 ? tables().heroMatureVipInfo.GetHeroMatureIntervalByLevel(g_player.vipLevel) : nullptr;
  return vipRow ? withoutVip + vipRow->extraTrainings : withoutVip;
}

// Returns the price of the next training for ingots. The price rises with the number of such trainings on the same day.
int nextIngotPrice() {
  if (tables().matureCostInfo.size() == 0) return 0;

  const SMatureCostInfo& costs = *tables().matureCostInfo.at(0);
  const int trainingsToday = ingotTrainingsPerDay(costs) - g_player.ingotAptitudeTrainingsLeft;
  const int nextTraining = trainingsToday + 1;

  // The first element has no price.
  for (const SMatureCostInfo::Band& band : costs.bands | std::views::drop(1)) {
    const bool isInBand = band.from <= nextTraining && nextTraining <= band.to;
    if (isInBand) return band.price;
  }
  return 0;
}

// Returns the potential that each training spends now.
int potentialPerTraining() {
  constexpr int kForIngots = 1, kFree = 2;  // types of trainings in the table
  const int type = g_player.freeAptitudeTrainingsLeft > 0 ? kFree : kForIngots;
  const SHeroMatureInterval* row = tables().heroMatureInterval.GetHeroMatureIntervalByType(type);
  return row ? row->potential : 0;
}

// The price of one training, or of ten at once.
struct TrainingPrice {
  bool areEnoughLeft;  // today, free trainings and those for ingots together
  bool isFree;
  int ingots;
  int potential;
};

// Returns the price of `times` trainings at once. The free trainings are used first. Each of the others costs as much
// as the first one of them, even if a later one alone would be more expensive.
TrainingPrice priceOf(int times) {
  const int freeLeft = g_player.freeAptitudeTrainingsLeft;
  const int allLeft = freeLeft + g_player.ingotAptitudeTrainingsLeft;
  const int trainingsForIngots = std::max(times - freeLeft, 0);

  return {.areEnoughLeft = times <= allLeft,
          .isFree = times <= freeLeft,
          .ingots = trainingsForIngots * nextIngotPrice(),
          .potential = times * potentialPerTraining()};
}

std::string formatPrice(const TrainingPrice& price) {
  if (!price.areEnoughLeft) return GameString(texts::tooFewTrainingsToday);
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
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  showHero(hero);
  mBtn2->setEnabled(hero != nullptr);

  cost->setText(std::to_string(potentialPerTraining()));
  mFreePYTimes->setText(std::to_string(g_player.freeAptitudeTrainingsLeft));
  mYuanBaoPYTimes->setText(std::to_string(g_player.ingotAptitudeTrainingsLeft));
  showOptions();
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

void CHeroGenGuLayer::showOptions() {
  const bool isTenChosen = times_ == 10;
  showCheckBox(mBtnFree, !isTenChosen);
  showCheckBox(mBtnYuanBao, isTenChosen);
  showPrice(mTTFPY1, priceOf(1));
  showPrice(mTTFPY10, priceOf(10));

  // If the price has changed, the player hasn't read the new one yet. A quick further tap must not train at that price.
  const int price = priceOf(times_).ingots;
  if (price != shownPrice_) ignoreRepeatedTaps();
  shownPrice_ = price;
}

void CHeroGenGuLayer::chooseTimes(int times) {
  playClickSound();
  times_ = times;
  updateLayer();
}

void CHeroGenGuLayer::OnBtn_PY_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  if (!hero) return;

  const TrainingPrice price = priceOf(times_);
  if (!price.areEnoughLeft) return showTip(texts::tooFewTrainingsLeft);
  if (!requireIngots(price.ingots, texts::tooFewIngots)) return;
  if (hero->potential < price.potential) return showTip(texts::tooLittlePotential);

  const bool isTenTimes = times_ == 10;
  GameNet::requestAptitudeTraining(*hero, isTenTimes);
}

}  // namespace Halvorn
