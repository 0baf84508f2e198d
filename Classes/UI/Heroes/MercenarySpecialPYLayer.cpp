#include "Classes/UI/Heroes/MercenarySpecialPYLayer.h"

#include <algorithm>
#include <vector>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Requests/Heroes.h"

namespace Halvorn {
namespace {

using Data::g_heroes;
using Data::g_player;

namespace texts {
constexpr uint32_t firstEffect = 1168, allLocked = 1186, silver = 1187, isFull = 2213;
}

constexpr int kLockPrice = 20;  // ingots

int highestValue() { return std::min((g_player.level - 25) / 5 * 10 + 60, 250); }

int silverPrice() { return tables().heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(g_player.level); }

std::string effectOf(uint32_t index, int value) {
  const uint32_t text = texts::firstEffect + index;
  switch (index) {
    case 1:
      return gameText(text, value * 3 / 2);
    case 3:
      return gameText(text, value * 10);
    case 4:
      return gameText(text, g_player.level, 20 * g_player.level * value / 100);
    default:
      return gameText(text, value);
  }
}

}  // namespace

// --- A value ---

CEnhancementRow::CEnhancementRow() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    if (tapped_) tapped_();
  });
}

void CEnhancementRow::show(const Value& shown, const std::string& effect) {
  const auto& [now, next, most] = shown;
  m_pTip->setText(effect);
  value->setText(now == next ? formatText("%.2f/%.2f", now / 100.0, most / 100.0)
                             : formatText("%.2f → %.2f", now / 100.0, next / 100.0));
  glide(bar, std::min(now, next), most);
  glide(gain, next, most);
  glide(loss, next < now ? now : 0, most);
}

void CEnhancementRow::showLock(bool isLocked, bool canChange) {
  m_pLock->setVisible(isLocked);
  m_pBtnSelect->setEnabled(canChange);
}

// A bar that is on its way there goes on.
void CEnhancementRow::glide(const engine::Ref<engine::ProgressBar>& moved, int to, int most) {
  const int percent = most > 0 ? std::min(100 * to / most, 100) : 0;
  if (moved->tag() == percent) return;
  moved->setTag(percent);
  moved->stopAllActions();
  moved->run(engine::act::progressTo(0.3f, static_cast<float>(percent)));
}

// --- The page ---

CMercenarySpecialPYLayer::CMercenarySpecialPYLayer() {
  onClick("OnBtn_PY_Click", &CMercenarySpecialPYLayer::OnBtn_PY_Click);
  onClick("OnBtn_Save_Click", &CMercenarySpecialPYLayer::OnBtn_Save_Click);
  onClick("OnBtn_Cancle_Click", &CMercenarySpecialPYLayer::OnBtn_Cancle_Click);
}

void CMercenarySpecialPYLayer::onNodeLoaded() {
  for (size_t i = 0; i < kValues; ++i) {
    rows_[i]->onLock([this, i] { OnBtn_Select_Click(i); });
  }
}

const std::array<uint8_t, CMercenarySpecialPYLayer::kValues>* CMercenarySpecialPYLayer::offer() const {
  const auto offer = g_heroes.specialTrainingOffers.find(hero_);
  return offer == g_heroes.specialTrainingOffers.end() ? nullptr : &offer->second;
}

std::array<bool, CMercenarySpecialPYLayer::kValues>& CMercenarySpecialPYLayer::locked() const {
  return g_heroes.specialTrainingLocks[hero_];
}

void CMercenarySpecialPYLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (!hero) return;
  const auto* offered = offer();
  for (size_t i = 0; i < kValues; ++i) {
    const int now = hero->specialTraining[i], next = offered ? (*offered)[i] : now;
    rows_[i]->show({.now = now, .next = next, .most = highestValue()}, effectOf(static_cast<uint32_t>(i), now));
    rows_[i]->showLock(locked()[i], !offered);
  }
  setText(m_pSliver, texts::silver, silverPrice());
  setGreenOrRed(m_pSliver, hasSilver(silverPrice()));
  const int64_t lockPrice = kLockPrice * std::ranges::count(locked(), true);
  m_pIngots->setText(std::to_string(lockPrice));
  setGreenOrRed(m_pIngots, hasIngots(lockPrice));
  m_pBtnPY->setVisible(!offered);
  m_pBtnSave->setVisible(offered);
  m_pBtnCancle->setVisible(offered);
}

void CMercenarySpecialPYLayer::OnBtn_Select_Click(size_t value) {
  if (isWaitingForReply()) return;
  playClickSound();
  locked()[value] = !locked()[value];
  updateLayer();
}

void CMercenarySpecialPYLayer::OnBtn_PY_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (!hero) return;
  std::vector<uint8_t> kept;
  bool canRise = false;
  for (uint8_t i = 0; i < kValues; ++i) {
    if (locked()[i]) kept.push_back(i);
    canRise |= !locked()[i] && hero->specialTraining[i] < highestValue();
  }
  if (kept.size() == kValues) return showTip(texts::allLocked);
  if (!canRise) return showTip(texts::isFull);
  if (!requireIngots(kLockPrice * static_cast<int64_t>(kept.size())) || !requireSilver(silverPrice())) return;
  if (!GameNet::requestSpecialTraining(hero_, kept)) return;
  ignoreRepeatedTaps();
  // The next offer may be the same as one that was declined.
  if (Data::g_declinedOffers.erase(hero_)) writeDeclinedOffers();
}

void CMercenarySpecialPYLayer::OnBtn_Save_Click() {
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (isWaitingForReply() || !hero) return;
  playClickSound();
  GameNet::acceptSpecialTraining(*hero);
  ignoreRepeatedTaps();
}

void CMercenarySpecialPYLayer::OnBtn_Cancle_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (const auto* declined = offer()) Data::g_declinedOffers[hero_] = *declined;
  writeDeclinedOffers();
  g_heroes.specialTrainingOffers.erase(hero_);
  updateLayer();
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
