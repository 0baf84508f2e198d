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
constexpr uint32_t firstMode = 1296;  // the other three modes have the next text ids
constexpr uint32_t price = 1305, ownedPills = 1425;
// Tips.
constexpr uint32_t tooFewTrainingsLeft = 60, tooLittleSilver = 75, tooFewIngots = 78, chooseTwoAttributes = 1339;
}  // namespace texts

// A pill is an item with which the player can pay in place of ingots.
constexpr uint16_t kPill = 1500;  // item id
constexpr int kIngotsPerPill = 10;

int64_t ownedPills() { return g_player.CountOf(kPill); }

// A mode of attribute training. kModes begins with SilverMode.
struct Mode {
  const char* analyticsName;
  int ingots;  // price of one training, or 0 if it costs silver
};
constexpr Mode kModes[] = {
    {"普通培养", 0},        // SilverMode
    {"元宝高级培养", 20},   // AdvancedMode
    {"元宝白金培养", 60},   // MasterMode
    {"元宝至尊培养", 200},  // SupremeMode
};

// Returns the price of one training, in silver for SilverMode and in ingots for the others.
int64_t priceOf(const Data::CHero& hero, int mode) {
  constexpr int kSilverPerLevel = 500;
  return mode == SilverMode ? kSilverPerLevel * hero.GetLevel() : kModes[mode - SilverMode].ingots;
}

// Reports a training to the analytics service. Trainings for ingots are also reported as purchases.
void reportTraining(int mode, int times, int64_t price) {
  const char* suffix = times == 10 ? "(十次)" : "(一次)";  // ten times, once
  const std::string analyticsName = kModes[mode - SilverMode].analyticsName + std::string(suffix);
  report(analyticsName, {{"times", std::to_string(mode)}});  // the mode, in spite of the name "times"
  if (mode == SilverMode) return;

  constexpr int kCount = 1;
  analytics::reportPurchase(analyticsName, kCount, static_cast<double>(price));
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

// --- Drawing the popup ---

void CMercenaryOptSetting::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;
  const uint32_t modeText = texts::firstMode + static_cast<uint32_t>(mode_ - SilverMode);
  setText(m_lbMercenaryPYOTitle, modeText);

  for (size_t i = 0; i < kWishes; ++i) {
    checkBoxes_[i]->setChecked(wishes_[i]);
  }

  const bool canLowerAttributes = mode_ != SupremeMode;
  const auto& warning = losses;
  warning->setVisible(canLowerAttributes);
  showPrices(*hero);
}

void CMercenaryOptSetting::showPrices(const Data::CHero& hero) {
  const bool costsSilver = mode_ == SilverMode;
  const auto canPay = costsSilver ? hasSilver : hasIngots;
  const int64_t priceOfOne = priceOf(hero, mode_);
  const int64_t priceOfTen = 10 * priceOfOne;
  setText(m_pSliverOneCostLabel, texts::price, priceOfOne);
  setText(m_pSliverTenCostLabel, texts::price, priceOfTen);
  setGreenOrRed(m_pSliverOneCostLabel, canPay(priceOfOne));
  setGreenOrRed(m_pSliverTenCostLabel, canPay(priceOfTen));

  for (const auto& coin : {coinOne, coinTen}) {
    coin->setPicture(costsSilver ? "texture/kit/silver.png" : "texture/kit/ingots.png");
  }

  // The player can pay with pills in place of ingots, so the popup shows how many pills he has.
  m_pText_Tip->setText(costsSilver ? "" : gameText(texts::ownedPills, ownedPills()));
}

// --- Choosing wishes ---

int CMercenaryOptSetting::chosenAttributeCount() const {
  const auto firstAttribute = wishes_.begin() + 1;  // after kAllMustRise
  return static_cast<int>(std::count(firstAttribute, wishes_.end(), true));
}

void CMercenaryOptSetting::OnBtn_Option_Click(engine::Node* checkBox) {
  playClickSound();
  for (size_t i = 0; i < kWishes; ++i) {
    if (checkBoxes_[i].get() == checkBox) toggleWish(i);
  }
  updateLayer();
}

// Checks or unchecks a wish. The wish kAllMustRise needs at least two chosen attributes, because it would make no
// difference for a single one. With fewer, it is unchecked.
void CMercenaryOptSetting::toggleWish(size_t wish) {
  wishes_[wish] = !wishes_[wish];
  if (chosenAttributeCount() >= 2) return;

  const bool hasCheckedAllMustRise = wish == kAllMustRise && wishes_[kAllMustRise];
  if (hasCheckedAllMustRise) showTip(texts::chooseTwoAttributes);
  wishes_[kAllMustRise] = false;
}

// Returns a mask with bit n for wish n. requestAttributeTraining needs the wishes in this form.
uint16_t CMercenaryOptSetting::wishMask() const {
  unsigned mask = 0;
  for (size_t i = 0; i < kWishes; ++i) {
    if (wishes_[i]) mask |= 1u << i;
  }
  return static_cast<uint16_t>(mask);
}

// --- Training the partner ---

// Returns whether the player can pay for the trainings. If they cost silver, also checks that they don't exceed the
// daily limit. If the player can't train, shows the reason as a tip.
bool CMercenaryOptSetting::requirePayment(int64_t price, int times) const {
  if (mode_ != SilverMode) {
    const int64_t paidByPills = kIngotsPerPill * ownedPills();
    return requireIngots(price - paidByPills, texts::tooFewIngots);
  }

  if (!requireSilver(price, texts::tooLittleSilver)) return false;
  const bool exceedsDailyLimit = g_player.silverTrainingsToday + times > kSilverTrainingsPerDay;
  if (exceedsDailyLimit) showTip(texts::tooFewTrainingsLeft);
  return !exceedsDailyLimit;
}

void CMercenaryOptSetting::train(int times) {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (isWaitingForReply() || !hero) return;
  playClickSound();
  const int64_t price = times * priceOf(*hero, mode_);
  if (!requirePayment(price, times)) return;

  reportTraining(mode_, times, price);
  GameNet::requestAttributeTraining(heroUid_, static_cast<uint8_t>(mode_), times, wishMask());
}

}  // namespace Halvorn
