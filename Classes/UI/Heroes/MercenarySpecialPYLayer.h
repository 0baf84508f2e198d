#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

// Special training gives a partner five values, each of which adds a bonus to one of his properties. A training offers
// new values at random, and the player accepts or declines all of them together. Before a training, he can lock some of
// the values, so that they stay the same.
namespace Halvorn {

// A row for one of the five values. It shows the value as a bar, the bonus from the value, and a button that locks the
// value. If a new value is offered, a green part of the bar shows the gain, or a red part the loss.
class CEnhancementRow : public CGameLayer {
 public:
  struct Value {
    int current;
    int offered;  // `current` if there is no offer
    int highest;  // limit, at which the bar is full
  };
  CEnhancementRow();
  void show(const Value& shownValue, const std::string& bonus);
  // Shows whether the value is locked. `canChange` says whether the player can lock or unlock the value now.
  void showLock(bool isLocked, bool canChange);

  // Sets the function that is called when the player taps the button that locks or unlocks the value.
  void onLock(std::function<void()> onTapped) { onLockTapped_ = std::move(onTapped); }

 private:
  std::function<void()> onLockTapped_;

  Part<engine::Label> m_pTip{this, "m_pTip"};  // bonus
  Part<engine::Label> value{this, "value"};

  // Three bars at the same position, with `bar` in front. The player sees the others only where they are longer.
  Part<engine::ProgressBar> bar{this, "bar"};
  Part<engine::ProgressBar> gain{this, "gain"};
  Part<engine::ProgressBar> loss{this, "loss"};

  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};  // locks or unlocks the value
  Part<engine::Node> m_pLock{this, "m_pLock"};              // visible if the value is locked
};

// The tab for special training in the popup for a partner's training.
class CMercenarySpecialPYLayer : public CGameLayer {
 public:
  CMercenarySpecialPYLayer();
  void onNodeLoaded() override;
  void setHero(uint64_t heroUid) { heroUid_ = heroUid; }
  void updateLayer() override;

 private:
  static constexpr size_t kValues = 5;
  const std::array<uint8_t, kValues>* findOffer() const;
  std::array<bool, kValues>& locks() const;
  std::vector<uint8_t> lockedIndexes() const;
  bool canAnyValueRise(const Data::CHero& hero) const;

  void showPrices();

  void OnBtn_Select_Click(size_t valueIndex);  // locks or unlocks this value
  void OnBtn_PY_Click();                       // trains the partner
  void OnBtn_Save_Click();                     // accepts the offer
  void OnBtn_Cancle_Click();                   // declines the offer

  uint64_t heroUid_ = 0;
  Parts<CEnhancementRow, kValues> rows_{this, "row"};

  // The price.
  Part<engine::Label> m_pSliver{this, "m_pSliver"};  // silver for the training
  Part<engine::Label> m_pIngots{this, "m_pIngots"};  // ingots for the locks

  Part<engine::Button> m_pBtnPY{this, "m_pBtnPY"};  // trains the partner

  // Buttons for an offer. They are visible in place of `m_pBtnPY` until the player has decided.
  Part<engine::Button> m_pBtnSave{this, "m_pBtnSave"};      // accepts
  Part<engine::Button> m_pBtnCancle{this, "m_pBtnCancle"};  // declines
};

}  // namespace Halvorn
