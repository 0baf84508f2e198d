#include "Classes/UI/Heroes/MercenarySpecialPYLayer.h"

#include <algorithm>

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
constexpr uint32_t firstBonus = 1168, silver = 1187;
// Tips.
constexpr uint32_t allLocked = 1186, allAtLimit = 2213;
}  // namespace texts

constexpr int kIngotsPerLock = 20;

int silverPrice() { return tables().heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(g_player.level); }

// Returns the limit of each of the five values. It rises with the player's level.
int highestValue() {
  constexpr int kFirstLevel = 25, kLimitAtFirstLevel = 60;
  constexpr int kLevelsPerRise = 5, kRise = 10, kHighestLimit = 250;
  const int rises = (g_player.level - kFirstLevel) / kLevelsPerRise;
  return std::min(kLimitAtFirstLevel + rises * kRise, kHighestLimit);
}

// Returns a text about the bonus that the partner gets from a value.
std::string formatBonus(size_t valueIndex, int value) {
  // In the order of CHero::specialTraining.
  enum : size_t { Critical, HighestDamage, Hitting, Life, Block };
  const uint32_t text = texts::firstBonus + static_cast<uint32_t>(valueIndex);
  switch (valueIndex) {
    case HighestDamage:
      return gameText(text, value * 3 / 2);
    case Life:
      return gameText(text, value * 10);
    case Block:
      return gameText(text, g_player.level, 20 * g_player.level * value / 100);
    default:
      return gameText(text, value);
  }
}

// Lets a bar grow or shrink to a new length. If it is on the way to this length already, its animation continues.
void moveBar(const engine::Ref<engine::ProgressBar>& bar, int length, int fullLength) {
  constexpr float kSeconds = 0.3f;
  const int percent = fullLength > 0 ? std::min(100 * length / fullLength, 100) : 0;
  if (bar->tag() == percent) return;

  bar->setTag(percent);  // the bar's length after the animation
  bar->stopAllActions();
  bar->run(engine::act::progressTo(kSeconds, static_cast<float>(percent)));
}

}  // namespace

// --- One value ---

CEnhancementRow::CEnhancementRow() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    if (onLockTapped_) onLockTapped_();
  });
}

void CEnhancementRow::show(const Value& shownValue, const std::string& bonus) {
  const auto& [current, offered, highest] = shownValue;
  m_pTip->setText(bonus);

  // The player sees all values divided by 100.
  const bool hasOffer = offered != current;
  value->setText(hasOffer ? formatText("%.2f → %.2f", current / 100.0, offered / 100.0)
                          : formatText("%.2f/%.2f", current / 100.0, highest / 100.0));

  // `bar` lies above `gain`. So a gain is visible only if the offered value is higher than the current one.
  const bool isLoss = offered < current;
  moveBar(bar, std::min(current, offered), highest);
  moveBar(gain, offered, highest);
  moveBar(loss, isLoss ? current : 0, highest);
}

void CEnhancementRow::showLock(bool isLocked, bool canChange) {
  m_pLock->setVisible(isLocked);
  m_pBtnSelect->setEnabled(canChange);
}

// --- The tab ---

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

// Returns the values that the server offers, or null if no offer waits for the player's decision.
const std::array<uint8_t, CMercenarySpecialPYLayer::kValues>* CMercenarySpecialPYLayer::findOffer() const {
  const auto offer = g_heroes.specialTrainingOffers.find(heroUid_);
  return offer == g_heroes.specialTrainingOffers.end() ? nullptr : &offer->second;
}

// Returns for each value whether the player has locked it.
std::array<bool, CMercenarySpecialPYLayer::kValues>& CMercenarySpecialPYLayer::locks() const {
  return g_heroes.specialTrainingLocks[heroUid_];
}

std::vector<uint8_t> CMercenarySpecialPYLayer::lockedIndexes() const {
  std::vector<uint8_t> indexes;
  for (uint8_t i = 0; i < kValues; ++i) {
    if (locks()[i]) indexes.push_back(i);
  }
  return indexes;
}

bool CMercenarySpecialPYLayer::canAnyValueRise(const Data::CHero& hero) const {
  for (size_t i = 0; i < kValues; ++i) {
    if (!locks()[i] && hero.specialTraining[i] < highestValue()) return true;
  }
  return false;
}

// --- Drawing ---

void CMercenarySpecialPYLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;

  const auto* offer = findOffer();
  const bool hasOffer = offer != nullptr;
  for (size_t i = 0; i < kValues; ++i) {
    const int current = hero->specialTraining[i];
    const int offered = offer ? (*offer)[i] : current;
    rows_[i]->show({.current = current, .offered = offered, .highest = highestValue()}, formatBonus(i, current));
    rows_[i]->showLock(locks()[i], !hasOffer);
  }

  showPrices();
  m_pBtnPY->setVisible(!hasOffer);
  m_pBtnSave->setVisible(hasOffer);
  m_pBtnCancle->setVisible(hasOffer);
}

void CMercenarySpecialPYLayer::showPrices() {
  setText(m_pSliver, texts::silver, silverPrice());
  setGreenOrRed(m_pSliver, hasSilver(silverPrice()));

  const int64_t ingots = kIngotsPerLock * std::ssize(lockedIndexes());
  m_pIngots->setText(std::to_string(ingots));
  setGreenOrRed(m_pIngots, hasIngots(ingots));
}

// --- Buttons ---

void CMercenarySpecialPYLayer::OnBtn_Select_Click(size_t valueIndex) {
  if (isWaitingForReply()) return;
  playClickSound();
  bool& isLocked = locks()[valueIndex];
  isLocked = !isLocked;
  updateLayer();
}

void CMercenarySpecialPYLayer::OnBtn_PY_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;

  const std::vector<uint8_t> locked = lockedIndexes();
  if (locked.size() == kValues) return showTip(texts::allLocked);
  if (!canAnyValueRise(*hero)) return showTip(texts::allAtLimit);
  if (!requireIngots(kIngotsPerLock * std::ssize(locked))) return;
  if (!requireSilver(silverPrice())) return;

  const bool isSent = GameNet::requestSpecialTraining(heroUid_, locked);
  if (!isSent) return;
  ignoreRepeatedTaps();

  // The client ignores an offer with the values that the player has declined last, because the server sends that offer
  // again at each login. The new offer may have the same values, so they must no longer count as declined.
  const bool hadDeclinedOffer = Data::g_declinedOffers.erase(heroUid_) > 0;
  if (hadDeclinedOffer) writeDeclinedOffers();
}

void CMercenarySpecialPYLayer::OnBtn_Save_Click() {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (isWaitingForReply() || !hero) return;
  playClickSound();
  GameNet::acceptSpecialTraining(*hero);
  ignoreRepeatedTaps();
}

void CMercenarySpecialPYLayer::OnBtn_Cancle_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (const auto* offer = findOffer()) Data::g_declinedOffers[heroUid_] = *offer;
  writeDeclinedOffers();
  g_heroes.specialTrainingOffers.erase(heroUid_);
  updateLayer();
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
