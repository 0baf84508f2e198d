#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillRow.h"
#include "engine/Button.h"

namespace Halvorn {

// A row of CSkillMercenaryListLayer: a skill slot of a partner. It shows the skill in the slot, or the player level at
// which the empty slot opens.
class CSkillMercenaryItemLayer : public SkillRow {
 public:
  CSkillMercenaryItemLayer();
  // `slot` is counted from 0. `skill` is null for an empty slot.
  void show(size_t slot, const Data::CSkill* skill);
  void playLevelUpEffect();

  // Returns whether the player keeps the skill in this slot when he replaces the others.
  bool isKept() const { return isKept_; }
  // Sets the function that is called when the player has checked or unchecked the box that keeps the skill.
  void onKeptChanged(std::function<void()> onChanged) { onKeptChanged_ = std::move(onChanged); }
  // Sets the function that is called after a tap on the button that raises the skill by a level.
  void onRaise(std::function<void()> raise) { raise_ = std::move(raise); }

 private:
  bool isKept_ = false;
  std::function<void()> onKeptChanged_ = [] {};
  std::function<void()> raise_ = [] {};

  Part<engine::Layer> m_pOpenLayer{this, "m_pOpenLayer"};    // shown for a skill
  Part<engine::Layer> m_pCloseLayer{this, "m_pCloseLayer"};  // shown for an empty slot
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};   // check box for isKept
  Part<engine::Button> m_pBtnSkillUp{this, "m_pBtnSkillUp"};
};

// Popup with the skills of a partner. The player can pay ingots to replace them with random ones, except for those that
// he chooses to keep. With a skill book, he can raise a single skill by a level.
class CSkillMercenaryListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillMercenaryListLayer.layout"};

  CSkillMercenaryListLayer();
  void Initialize(uint64_t heroUid);
  void updateLayer() override;

  // Plays an effect on a skill that has been raised by a level.
  void playLevelUpEffect(uint8_t slot);

 private:
  const Data::CSkill* findSkill(size_t slot) const;

  std::array<bool, GameNet::kSkillSlots> keptSlots() const;
  std::optional<int> replacementPrice() const;
  void updateCostInfo();
  std::vector<Thing> valuableSkillsToLose() const;
  void OnBtn_RefreshSkill_Click();
  void RefreshSkill();

  void OnBtn_SkillUp_Click(size_t slot);
  void raiseSkill(size_t slot);

  uint64_t heroUid_ = 0;
  Part<engine::Label> name{this, "name"};
  Parts<CSkillMercenaryItemLayer, GameNet::kSkillSlots> rows_{this, "row"};
  Part<engine::Label> m_pTtfCost{this, "m_pTtfCost"};  // price of a replacement
};

// Returns whether a skill book can raise a skill of any partner, either now or after other books have raised this
// skill.
bool raisesPartnerSkill(int bookId);

}  // namespace Halvorn
