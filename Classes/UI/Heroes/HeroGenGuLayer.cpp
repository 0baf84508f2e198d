#include "Classes/UI/Heroes/HeroGenGuLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/Pictures.h"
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
constexpr uint32_t free = 59, noneLeft = 60, needs = 61, ingots = 62, critical = 147, toughness = 149, tooFewLeft = 170,
                   ingotsShort = 172, potentialShort = 175;
}

// Of the next training that is not free: the more of them in a day, the dearer.
int ingotPrice() {
  if (tables().matureCostInfo.size() == 0) return 0;
  const auto& bands = tables().matureCostInfo.at(0)->bands;
  const auto* vip =
      g_player.vipLevel > 0 ? tables().heroMatureVipInfo.GetHeroMatureIntervalByLevel(g_player.vipLevel) : nullptr;
  const int aDay = bands[0].to + (vip ? vip->extraTrainings : 0);
  const int number = aDay + 1 - g_player.ingotAptitudeTrainingsLeft;
  const auto band = std::find_if(bands.begin() + 1, bands.end(),
                                 [number](const auto& each) { return each.from <= number && number <= each.to; });
  return band == bands.end() ? 0 : band->price;
}

// What so many trainings take. Free ones go first.
struct Trainings {
  bool areLeft, areFree;
  int ingots, potential;
};
Trainings trainings(int times) {
  const int free = g_player.freeAptitudeTrainingsLeft;
  const auto* row = tables().heroMatureInterval.GetHeroMatureIntervalByType(free > 0 ? 2 : 1);
  return {.areLeft = free + g_player.ingotAptitudeTrainingsLeft >= times,
          .areFree = times <= free,
          .ingots = std::max(times - free, 0) * ingotPrice(),
          .potential = times * (row ? row->potential : 0)};
}

std::string priceOf(const Trainings& wanted) {
  if (!wanted.areLeft) return GameString(texts::noneLeft);
  if (wanted.areFree) return GameString(texts::free);
  return formatText("%s%d%s", GameString(texts::needs), wanted.ingots, GameString(texts::ingots));
}

}  // namespace

CHeroGenGuLayer::CHeroGenGuLayer() {
  onClick("OnBtn_OneTime_Click", [this](engine::Node*) { choose(false); });
  onClick("OnBtn_TenTime_Click", [this](engine::Node*) { choose(true); });
  onClick("OnBtn_PY_Click", &CHeroGenGuLayer::OnBtn_PY_Click);
}

void CHeroGenGuLayer::onEnter() {
  CGameLayer::onEnter();
  ten_ = false;
}

void CHeroGenGuLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  const auto number = [hero](int64_t value) { return hero ? std::to_string(value) : "-"; };
  mTTFQianLi->setText(number(hero ? hero->potential : 0));
  mBaoJi->setText(number(hero ? static_cast<int64_t>(hero->properties[Data::PROPERTY_CRITICAL]) : 0));
  mRenXin->setText(number(hero ? static_cast<int64_t>(hero->properties[Data::PROPERTY_TOUGHNESS]) : 0));
  cost->setText(std::to_string(trainings(1).potential));
  mFreePYTimes->setText(std::to_string(g_player.freeAptitudeTrainingsLeft));
  mYuanBaoPYTimes->setText(std::to_string(g_player.ingotAptitudeTrainingsLeft));
  const auto showPrice = [](const auto& label, const Trainings& wanted) {
    label->setText(priceOf(wanted));
    setGreenOrRed(label, wanted.areLeft && hasIngots(wanted.ingots));
  };
  showPrice(mTTFPY1, trainings(1));
  showPrice(mTTFPY10, trainings(10));
  const int price = trainings(ten_ ? 10 : 1).ingots;
  if (std::exchange(price_, price) != price) ignoreRepeatedTaps();  // who taps on has not read it
  mBtnFree->setBackground(g_XuanZeFile[!ten_]);
  mBtnYuanBao->setBackground(g_XuanZeFile[ten_]);
  mBtn2->setEnabled(hero != nullptr);
}

void CHeroGenGuLayer::choose(bool ten) {
  playClickSound();
  ten_ = ten;
  updateLayer();
}

void CHeroGenGuLayer::OnBtn_PY_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  if (!hero) return;
  const Trainings wanted = trainings(ten_ ? 10 : 1);
  if (!wanted.areLeft) return showTip(texts::tooFewLeft);
  if (!requireIngots(wanted.ingots, texts::ingotsShort)) return;
  if (hero->potential < wanted.potential) return showTip(texts::potentialShort);
  GameNet::requestAptitudeTraining(*hero, ten_);
}

}  // namespace Halvorn
