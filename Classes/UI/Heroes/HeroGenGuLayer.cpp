#include "Classes/UI/Heroes/HeroGenGuLayer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/HeroProps.h"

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
  const int withoutVip = costs.ingotTrainings;
  if (g_player.vipLevel == 0) return withoutVip;

  const auto* vipRow = tables().heroMatureVipInfo.GetHeroMatureIntervalByLevel(g_player.vipLevel);
  return vipRow ? withoutVip + vipRow->extraTrainings : withoutVip;
}

// Returns the price of the next training for ingots. It rises with the number of such trainings on the same day.
// Returns 0 if the configuration has no price.
int nextIngotPrice() {
  if (tables().matureCostInfo.size() == 0) return 0;

  const SMatureCostInfo& costs = *tables().matureCostInfo.at(0);
  const int trainingsToday = ingotTrainingsPerDay(costs) - g_player.ingotAptitudeTrainingsLeft;
  const int nextTraining = trainingsToday + 1;

  // Each band has the price for a range of trainings, such as the first ten of a day.
  for (const SMatureCostInfo::Band& band : costs.bands) {
    const bool isInBand = band.from <= nextTraining && nextTraining <= band.to;
    if (isInBand) return band.price;
  }
  return 0;
}

// Returns the potential that the next training spends. Free trainings and trainings for ingots spend different amounts.
// Of ten trainings at once, all spend as much as the first one.
int potentialPerTraining() {
  constexpr int kForIngots = 1, kFree = 2;  // types of trainings in the table
  const int type = g_player.freeAptitudeTrainingsLeft > 0 ? kFree : kForIngots;
  const SHeroMatureInterval* row = tables().heroMatureInterval.GetHeroMatureIntervalByType(type);
  return row ? row->potential : 0;
}

// The price of one training, or of ten at once.
struct TrainingPrice {
  bool exceedsDailyLimit;  // whether the player has too few trainings left today
  bool isFree;             // whether the price contains no ingots, only potential
  int ingots;
  int potential;
};

// Returns the price of `times` trainings at once. The free trainings are used first. The others all have the same
// price, that of the next training for ingots, even if the price would rise after it.
TrainingPrice priceOf(int times) {
  const int freeLeft = g_player.freeAptitudeTrainingsLeft;
  const int allLeft = freeLeft + g_player.ingotAptitudeTrainingsLeft;
  const int trainingsForIngots = std::max(times - freeLeft, 0);

  return {.exceedsDailyLimit = times > allLeft,
          .isFree = times <= freeLeft,
          .ingots = trainingsForIngots * nextIngotPrice(),
          .potential = times * potentialPerTraining()};
}

std::string formatPrice(const TrainingPrice& price) {
  if (price.exceedsDailyLimit) return GameString(texts::tooFewTrainingsToday);
  if (price.isFree) return GameString(texts::free);
  return formatText("%s%d%s", GameString(texts::needed), price.ingots, GameString(texts::ingots));
}

void showPrice(const engine::Ref<engine::Label>& label, const TrainingPrice& price) {
  label->setText(formatPrice(price));
  setGreenOrRed(label, !price.exceedsDailyLimit && hasIngots(price.ingots));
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
  mBtn2->setEnabled(hero != nullptr);  // button that trains the hero

  cost->setText(std::to_string(potentialPerTraining()));
  mFreePYTimes->setText(std::to_string(g_player.freeAptitudeTrainingsLeft));
  mYuanBaoPYTimes->setText(std::to_string(g_player.ingotAptitudeTrainingsLeft));
  showOptions();
}

// Shows the hero's values. Without a hero, shows "-" in their places.
void CHeroGenGuLayer::showHero(const Data::CHero* hero) {
  if (!hero) {
    for (const auto& label : {mTTFQianLi, mBaoJi, mRenXin}) {
      label->setText("-");
    }
    return;
  }

  mTTFQianLi->setText(std::to_string(hero->potential));
  mBaoJi->setText(std::to_string(wholeValue(hero->properties, Data::PROPERTY_CRITICAL)));
  mRenXin->setText(std::to_string(wholeValue(hero->properties, Data::PROPERTY_TOUGHNESS)));
}

void CHeroGenGuLayer::showOptions() {
  const bool isTenChosen = times_ == 10;
  showCheckBox(mBtnFree, !isTenChosen);
  showCheckBox(mBtnYuanBao, isTenChosen);
  showPrice(mTTFPY1, priceOf(1));
  showPrice(mTTFPY10, priceOf(10));

  // After the last free training, for example, the next one has a price that the player hasn't read yet. A quick
  // further tap must not pay it.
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
  if (price.exceedsDailyLimit) return showTip(texts::tooFewTrainingsLeft);
  if (!requireIngots(price.ingots, texts::tooFewIngots)) return;
  if (hero->potential < price.potential) return showTip(texts::tooLittlePotential);

  const bool isTenTimes = times_ == 10;
  GameNet::requestAptitudeTraining(*hero, isTenTimes);
}

}  // namespace Halvorn
