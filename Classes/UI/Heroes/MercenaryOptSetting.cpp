#include "Classes/UI/Heroes/MercenaryOptSetting.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t usedUp = 60, silverShort = 75, ingotsShort = 78, firstMode = 1296, price = 1305, chooseTwo = 1339,
                   pills = 1425;
}

constexpr uint16_t kPill = 1500;
constexpr int kPillWorth = 10;  // ingots

// For the statistics, and what one attempt takes in ingots; silver is by level.
struct Mode {
  const char* event;
  int ingots;
};
constexpr Mode kModes[] = {{"普通培养", 0}, {"元宝高级培养", 20}, {"元宝白金培养", 60}, {"元宝至尊培养", 200}};

int64_t pills() { return g_player.CountOf(kPill); }

int64_t priceOf(const Data::CHero& hero, int mode) {
  constexpr int kSilverALevel = 500;
  return mode == 1 ? kSilverALevel * hero.GetLevel() : kModes[mode - 1].ingots;
}

}  // namespace

CMercenaryOptSetting::CMercenaryOptSetting() {
  onClick("OnBtn_Option_Click", &CMercenaryOptSetting::OnBtn_Option_Click);
  onClick("OnBtn_One_Click", [this](engine::Node*) { train(false); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { train(true); });
}

void CMercenaryOptSetting::Initialize(uint64_t hero, int mode) {
  hero_ = hero;
  mode_ = mode;
}

void CMercenaryOptSetting::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (!hero) return;
  setText(m_lbMercenaryPYOTitle, texts::firstMode + static_cast<uint32_t>(mode_) - 1);
  if (std::count(options_.begin() + 1, options_.end(), true) < 2) options_[0] = false;
  for (size_t i = 0; i < kOptions; ++i) {
    boxes_[i]->setChecked(options_[i]);
  }

  const bool isSilver = mode_ == 1;
  const int64_t price = priceOf(*hero, mode_);
  const auto isEnough = isSilver ? hasSilver : hasIngots;
  setText(m_pSliverOneCostLabel, texts::price, price);
  setText(m_pSliverTenCostLabel, texts::price, 10 * price);
  setGreenOrRed(m_pSliverOneCostLabel, isEnough(price));
  setGreenOrRed(m_pSliverTenCostLabel, isEnough(10 * price));
  for (const auto& coin : {coinOne, coinTen}) {
    coin->setPicture(isSilver ? "texture/kit/silver.png" : "texture/kit/ingots.png");
  }
  losses->setVisible(mode_ < std::ssize(kModes));  // the best one has none
  m_pText_Tip->setText(isSilver ? "" : gameText(texts::pills, pills()));
}

void CMercenaryOptSetting::OnBtn_Option_Click(engine::Node* box) {
  playClickSound();
  const auto option =
      static_cast<size_t>(std::ranges::find(boxes_, box, [](const auto& each) { return each.get(); }) - boxes_.begin());
  if (option >= kOptions) return;
  options_[option] = !options_[option];
  const bool wantsMore = options_[0] && std::count(options_.begin() + 1, options_.end(), true) < 2;
  if (option == 0 && wantsMore) showTip(texts::chooseTwo);
  updateLayer();
}

bool CMercenaryOptSetting::canPay(int64_t price, int times) const {
  if (mode_ != 1) return requireIngots(price - kPillWorth * pills(), texts::ingotsShort);
  if (!requireSilver(price, texts::silverShort)) return false;
  if (g_player.silverTrainingsToday + times <= kMostSilverTrainings) return true;
  showTip(texts::usedUp);
  return false;
}

void CMercenaryOptSetting::train(bool ten) {
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (isWaitingForReply() || !hero) return;
  playClickSound();
  const int times = ten ? 10 : 1;
  const int64_t price = times * priceOf(*hero, mode_);
  if (!canPay(price, times)) return;
  uint16_t mask = 0;
  for (size_t i = 0; i < kOptions; ++i) {
    mask = static_cast<uint16_t>(mask | options_[i] << i);
  }
  const std::string event = kModes[mode_ - 1].event + std::string(ten ? "(十次)" : "(一次)");
  report(event, {{"times", std::to_string(mode_)}});
  if (mode_ > 1) analytics::reportPurchase(event, 1, static_cast<double>(price));
  GameNet::requestAttributeTraining(hero_, static_cast<uint8_t>(mode_), times, mask);
}

}  // namespace Halvorn
