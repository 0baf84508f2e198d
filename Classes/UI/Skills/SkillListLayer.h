#pragma once

#include <functional>

#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillPage.h"
#include "Classes/UI/Skills/SkillRow.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A row of CSkillListLayer: one of the lead hero's skill slots. It shows the skill in the slot, or the player level at
// which the empty slot opens.
class CSkillItemLayer : public SkillRow {
 public:
  CSkillItemLayer();
  // `slot` is counted from 0. `skill` is null for an empty slot.
  void show(size_t slot, const Data::CSkill* skill, int openingLevel);

  // Sets the function that is called after a tap on the button that swaps the skill with the one above.
  void onMoveUp(std::function<void()> moveUp) { moveUp_ = std::move(moveUp); }
  // Sets the function that is called after a tap anywhere else on the row.
  void onTap(std::function<void()> onTapped) { onTapped_ = std::move(onTapped); }

 private:
  std::function<void()> moveUp_ = [] {};
  std::function<void()> onTapped_ = [] {};

  Part<engine::Layer> m_pOpenLayer{this, "m_pOpenLayer"};    // shown for a skill
  Part<engine::Layer> m_pCloseLayer{this, "m_pCloseLayer"};  // shown for an empty slot
  Part<engine::Label> number{this, "number"};                // number of the slot

  Part<engine::Button> m_pBtnUp{this, "m_pBtnUp"};  // moves the skill up
  // Stamp "first", which the first slot has in place of the button that moves the skill up.
  Part<engine::Sprite> m_pBtnShouFang{this, "m_pBtnShouFang"};
};

// Page with the skills that the lead hero uses, in the order in which he uses them. He has one set of skills for
// battles against monsters, and another one for duels. Each set has a tab.
class CSkillListLayer : public SkillPage {
 public:
  CSkillListLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  GameNet::SkillSet shownSet() const;
  engine::Ref<engine::Node> makeRow(int index);
  void SwitchItem(size_t slot);
  void OnBtn_SkillUpdate_Click();
  void OnBtn_ExchangeSkill_Click();

  Part<engine::Button> m_pBtnNomalSkill{this, "m_pBtnNomalSkill"};
  Part<engine::Button> m_pBtnPVPSkill{this, "m_pBtnPVPSkill"};
  Tabs setTabs_;

  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
