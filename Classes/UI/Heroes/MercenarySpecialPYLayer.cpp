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

// Returns the silver that one training costs.
int silverPrice() { return tables().heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(g_player.level); }

// Returns the limit of the five values of the special training. It is 60 at player level 25, and rises by 10 with every
// fifth further level, up to 250.
int highestValue() {
  constexpr int kFirstLevel = 25, kFirstLimit = 60;
  constexpr int kLevelsPerStep = 5, kRisePerStep = 10, kLastLimit = 250;
  const int steps = (g_player.level - kFirstLevel) / kLevelsPerStep;
  return std::min(kFirstLimit + steps * kRisePerStep, kLastLimit);
}

// Returns a text about the bonus that one of the five values gives the partner. The servers compute the bonus with the
// same formulas.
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
      // This text also has a placeholder for the level, on which the bonus depends.
      return gameText(text, g_player.level, 20 * g_player.level * value / 100);
    default:
      return gameText(text, value);
  }
}

// Lets a bar grow or shrink until it shows `value`. At `highest`, it is full. If the bar shows the value already, or is
// on the way to it, nothing changes.
void moveBar(const engine::Ref<engine::ProgressBar>& bar, int value, int highest) {
  constexpr float kSeconds = 0.3f;
  const int percent = highest > 0 ? std::min(100 * value / highest, 100) : 0;

  // The bar's tag has the percentage that the bar shows after its last animation.
  if (bar->tag() == percent) return;
  bar->setTag(percent);
  bar->stopAllActions();
  bar->run(engine::act::progressTo(kSeconds, static_cast<float>(percent)));
}

}  // namespace

// --- The row of one value ---

CEnhancementRow::CEnhancementRow() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    if (onLockTapped_) onLockTapped_();
  });
}

void CEnhancementRow::show(const Value& shownValue, const std::string& bonus) {
  const auto& [current, offered, highest] = shownValue;
  m_pTip->setText(bonus);

  // The player sees a value of 45 as "0.45".
  const bool hasOffer = offered != current;
  value->setText(hasOffer ? formatText("%.2f → %.2f", current / 100.0, offered / 100.0)
                          : formatText("%.2f/%.2f", current / 100.0, highest / 100.0));

  // `bar` lies in front, and ends at the lower one of the two values. Behind it, `gain` or `loss` ends at the higher
  // one, so that the player sees the difference in green or red.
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

// Returns the offered values, or null if there is no offer that the player has neither accepted nor declined yet.
const std::array<uint8_t, CMercenarySpecialPYLayer::kValues>* CMercenarySpecialPYLayer::findOffer() const {
  const auto offer = g_heroes.specialTrainingOffers.find(heroUid_);
  return offer == g_heroes.specialTrainingOffers.end() ? nullptr : &offer->second;
}

// Returns for each value whether the player has locked it. The result is a reference, so that callers can change the
// locks.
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

// Returns whether a training could raise any of the values. It can't raise locked values, nor those at their limit.
bool CMercenarySpecialPYLayer::canAnyValueRise(const Data::CHero& hero) const {
  for (size_t i = 0; i < kValues; ++i) {
    if (!locks()[i] && hero.specialTraining[i] < highestValue()) return true;
  }
  return false;
}

// --- Drawing the tab ---

void CMercenarySpecialPYLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;

  // Until the player has accepted or declined an offer, he can't start another training or change the locks.
  const auto* offer = findOffer();
  const bool hasOffer = offer != nullptr;
  const bool canChangeLocks = !hasOffer;
  for (size_t i = 0; i < kValues; ++i) {
    const int current = hero->specialTraining[i];
    const int offered = offer ? (*offer)[i] : current;
    rows_[i]->show({.current = current, .offered = offered, .highest = highestValue()}, formatBonus(i, current));
    rows_[i]->showLock(locks()[i], canChangeLocks);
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

// --- Handlers of the buttons ---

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

  const std::vector<uint8_t> lockedValues = lockedIndexes();
  if (lockedValues.size() == kValues) return showTip(texts::allLocked);
  if (!canAnyValueRise(*hero)) return showTip(texts::allAtLimit);
  if (!requireIngots(kIngotsPerLock * std::ssize(lockedValues))) return;
  if (!requireSilver(silverPrice())) return;

  const bool isSent = GameNet::requestSpecialTraining(heroUid_, lockedValues);
  if (!isSent) return;
  ignoreRepeatedTaps();

  // The server repeats a declined offer at each login. So the client stores the declined values, and ignores an offer
  // that is equal to them. But this training may offer the same values again, and the player must see this new offer.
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

  // The server repeats a declined offer at each login. The client stores the offer, so that it can ignore it then.
  if (const auto* offer = findOffer()) Data::g_declinedOffers[heroUid_] = *offer;
  writeDeclinedOffers();
  g_heroes.specialTrainingOffers.erase(heroUid_);

  // The button for the next training appears here. A quick further tap must not start this training.
  updateLayer();
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
