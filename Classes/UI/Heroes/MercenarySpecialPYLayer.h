#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// One of the five values: a bar, in which a gain is green and a loss red, what it does for the hero, and its lock.
class CEnhancementRow : public CGameLayer {
 public:
  struct Value {
    int now, next, most;
  };
  CEnhancementRow();
  void show(const Value& value, const std::string& effect);
  void showLock(bool isLocked, bool canChange);
  void onLock(std::function<void()> tapped) { tapped_ = std::move(tapped); }

 private:
  void glide(const engine::Ref<engine::ProgressBar>& bar, int value, int most);

  std::function<void()> tapped_;
  Part<engine::Label> m_pTip{this, "m_pTip"}, value{this, "value"};
  Part<engine::ProgressBar> bar{this, "bar"}, gain{this, "gain"}, loss{this, "loss"};
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};
  Part<engine::Node> m_pLock{this, "m_pLock"};
};

// Special training of a partner: new numbers for all his values that are not locked, to be taken or left.
class CMercenarySpecialPYLayer : public CGameLayer {
 public:
  CMercenarySpecialPYLayer();
  void onNodeLoaded() override;
  void setHero(uint64_t hero) { hero_ = hero; }
  void updateLayer() override;

 private:
  static constexpr size_t kValues = 5;
  const std::array<uint8_t, kValues>* offer() const;  // new numbers that wait for an answer
  std::array<bool, kValues>& locked() const;
  void OnBtn_Select_Click(size_t value);
  void OnBtn_PY_Click();
  void OnBtn_Save_Click();
  void OnBtn_Cancle_Click();

  uint64_t hero_ = 0;
  Parts<CEnhancementRow, kValues> rows_{this, "row"};
  Part<engine::Label> m_pSliver{this, "m_pSliver"}, m_pIngots{this, "m_pIngots"};
  Part<engine::Button> m_pBtnPY{this, "m_pBtnPY"}, m_pBtnSave{this, "m_pBtnSave"}, m_pBtnCancle{this, "m_pBtnCancle"};
};

}  // namespace Halvorn
