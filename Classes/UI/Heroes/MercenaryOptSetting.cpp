#include "Classes/UI/Heroes/MercenaryOptSetting.h"

#include <algorithm>
#include <string>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t firstMode = 1296, price = 1305, ownedPills = 1425;
// Tips.
constexpr uint32_t tooFewTrainingsLeft = 60, tooLittleSilver = 75, tooFewIngots = 78, chooseTwoAttributes = 1339;
}  // namespace texts

// Pills replace a part of the ingots.
constexpr uint16_t kPill = 1500;  // item id
constexpr int kIngotsPerPill = 10;

int64_t ownedPills() { return g_player.CountOf(kPill); }

// Data of a mode of attribute training.
struct Mode {
  const char* event;  // for the analytics service
  int ingots;         // for one training
};
constexpr Mode kModes[] = {{"普通培养", 0}, {"元宝高级培养", 20}, {"元宝白金培养", 60}, {"元宝至尊培养", 200}};

const Mode& dataOf(int mode) { return kModes[mode - 1]; }

// Returns the price of one training, in silver or in ingots.
int64_t priceOf(const Data::CHero& hero, int mode) {
  constexpr int kSilverPerLevel = 500;
  return mode == SilverMode ? kSilverPerLevel * hero.GetLevel() : dataOf(mode).ingots;
}

}  // namespace

CMercenaryOptSetting::CMercenaryOptSetting() {
  onClick("OnBtn_Option_Click", &CMercenaryOptSetting::OnBtn_Option_Click);
  onClick("OnBtn_One_Click", [this](engine::Node*) { train(1); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { train(10); });
}

void CMercenaryOptSetting::Initialize(uint64_t heroUid, int mode) {
  heroUid_ = heroUid;
  mode_ = mode;
}

// --- Drawing ---

void CMercenaryOptSetting::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;
  setText(m_lbMercenaryPYOTitle, texts::firstMode + static_cast<uint32_t>(mode_) - 1);

  if (chosenAttributes() < 2) wishes_[kAllMustRise] = false;
  for (size_t i = 0; i < kWishes; ++i) {
    checkBoxes_[i]->setChecked(wishes_[i]);
  }

  const bool canLowerAttributes = mode_ != SupremeMode;
  losses->setVisible(canLowerAttributes);
  showPrices(*hero);
}

void CMercenaryOptSetting::showPrices(const Data::CHero& hero) {
  const bool costsSilver = mode_ == SilverMode;
  const auto canPay = costsSilver ? hasSilver : hasIngots;
  const int64_t price = priceOf(hero, mode_);
  setText(m_pSliverOneCostLabel, texts::price, price);
  setText(m_pSliverTenCostLabel, texts::price, 10 * price);
  setGreenOrRed(m_pSliverOneCostLabel, canPay(price));
  setGreenOrRed(m_pSliverTenCostLabel, canPay(10 * price));

  for (const auto& coin : {coinOne, coinTen}) {
    coin->setPicture(costsSilver ? "texture/kit/silver.png" : "texture/kit/ingots.png");
  }
  m_pText_Tip->setText(costsSilver ? "" : gameText(texts::ownedPills, ownedPills()));
}

// --- Wishes ---

int CMercenaryOptSetting::chosenAttributes() const {
  const auto firstAttribute = wishes_.begin() + 1;
  return static_cast<int>(std::count(firstAttribute, wishes_.end(), true));
}

void CMercenaryOptSetting::OnBtn_Option_Click(engine::Node* checkBox) {
  playClickSound();
  for (size_t i = 0; i < kWishes; ++i) {
    if (checkBoxes_[i].get() == checkBox) wishes_[i] = !wishes_[i];
  }

  // With fewer than two attributes, updateLayer removes the first wish.
  const bool isFirstWishTapped = checkBoxes_[kAllMustRise].get() == checkBox;
  const bool isFirstWishChecked = isFirstWishTapped && wishes_[kAllMustRise];
  if (isFirstWishChecked && chosenAttributes() < 2) showTip(texts::chooseTwoAttributes);
  updateLayer();
}

// Returns the wishes as requestAttributeTraining needs them.
uint16_t CMercenaryOptSetting::wishMask() const {
  unsigned mask = 0;
  for (size_t i = 0; i < kWishes; ++i) {
    if (wishes_[i]) mask |= 1u << i;
  }
  return static_cast<uint16_t>(mask);
}

// --- Training ---

// Returns whether the player can pay the price. If he can't, or if the day has too few trainings for silver left, shows
// the reason as a tip.
bool CMercenaryOptSetting::requirePayment(int64_t price, int times) const {
  if (mode_ != SilverMode) {
    const int64_t ingots = price - kIngotsPerPill * ownedPills();
    return requireIngots(ingots, texts::tooFewIngots);
  }

  if (!requireSilver(price, texts::tooLittleSilver)) return false;
  const bool areEnoughLeft = g_player.silverTrainingsToday + times <= kSilverTrainingsPerDay;
  if (!areEnoughLeft) showTip(texts::tooFewTrainingsLeft);
  return areEnoughLeft;
}

void CMercenaryOptSetting::train(int times) {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (isWaitingForReply() || !hero) return;
  playClickSound();
  const int64_t price = times * priceOf(*hero, mode_);
  if (!requirePayment(price, times)) return;

  // In spite of its name, the detail "times" contains the mode.
  const std::string event = dataOf(mode_).event + std::string(times == 10 ? "(十次)" : "(一次)");
  report(event, {{"times", std::to_string(mode_)}});
  if (mode_ != SilverMode) analytics::reportPurchase(event, 1, static_cast<double>(price));

  GameNet::requestAttributeTraining(heroUid_, static_cast<uint8_t>(mode_), times, wishMask());
}

}  // namespace Halvorn
