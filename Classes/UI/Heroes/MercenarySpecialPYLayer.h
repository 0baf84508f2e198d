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

// Special training offers a partner new values of five properties, which the player accepts or declines. Before a
// training, the player can lock some values, which then stay the same.
namespace Halvorn {

// A row with one value. It shows the value as a bar, the bonus that the partner gets from it, and a button that locks
// it. If a new value is offered, a part of the bar is green for a gain or red for a loss.
class CEnhancementRow : public CGameLayer {
 public:
  struct Value {
    int current;
    int offered;  // the same as `current` without an offer
    int highest;  // length of the whole bar
  };
  CEnhancementRow();
  void show(const Value& shownValue, const std::string& bonus);
  void showLock(bool isLocked, bool canChange);

  // Sets the function that is called after a tap on the lock.
  void onLock(std::function<void()> onTapped) { onLockTapped_ = std::move(onTapped); }

 private:
  std::function<void()> onLockTapped_;

  Part<engine::Label> m_pTip{this, "m_pTip"};  // bonus
  Part<engine::Label> value{this, "value"};

  // The first bar covers the other two, which are visible as far as they are longer.
  Part<engine::ProgressBar> bar{this, "bar"};
  Part<engine::ProgressBar> gain{this, "gain"};
  Part<engine::ProgressBar> loss{this, "loss"};

  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};  // changes the lock
  Part<engine::Node> m_pLock{this, "m_pLock"};              // visible if the value is locked
};

// Special training, a tab of the popup for a partner's training.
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

  void OnBtn_Select_Click(size_t valueIndex);
  void OnBtn_PY_Click();
  void OnBtn_Save_Click();
  void OnBtn_Cancle_Click();

  uint64_t heroUid_ = 0;
  Parts<CEnhancementRow, kValues> rows_{this, "row"};

  // The price.
  Part<engine::Label> m_pSliver{this, "m_pSliver"};  // silver for the training
  Part<engine::Label> m_pIngots{this, "m_pIngots"};  // ingots for the locks

  Part<engine::Button> m_pBtnPY{this, "m_pBtnPY"};  // trains the partner

  // Visible during an offer, in place of the button above.
  Part<engine::Button> m_pBtnSave{this, "m_pBtnSave"};      // accepts
  Part<engine::Button> m_pBtnCancle{this, "m_pBtnCancle"};  // declines
};

}  // namespace Halvorn
