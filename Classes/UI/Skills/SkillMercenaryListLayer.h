#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillRow.h"
#include "engine/Button.h"

namespace Halvorn {

// A skill of a partner. He can keep it while the others are changed.
class CSkillMercenaryItemLayer : public SkillRow {
 public:
  CSkillMercenaryItemLayer();
  void show(size_t slot, const Data::CSkill* skill);
  bool isKept() const { return kept_; }
  void playRaised();
  void onKeep(std::function<void()> keep) { keep_ = std::move(keep); }
  void onRaise(std::function<void()> raise) { raise_ = std::move(raise); }

 private:
  bool kept_ = false;
  std::function<void()> keep_ = [] {}, raise_ = [] {};
  Part<engine::Layer> m_pOpenLayer{this, "m_pOpenLayer"}, m_pCloseLayer{this, "m_pCloseLayer"};
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"}, m_pBtnSkillUp{this, "m_pBtnSkillUp"};
};

// The four skills of a partner: new ones for ingots, or a better one for its book.
class CSkillMercenaryListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillMercenaryListLayer.layout"};

  CSkillMercenaryListLayer();
  void Initialize(uint64_t hero);
  void updateLayer() override;

  void playLevelUpEffect(uint8_t slot);

 private:
  void RefreshSkill();
  void RaiseSkill(size_t slot);
  std::array<bool, GameNet::kSkillSlots> kept() const;
  int price() const;
  void updateCostInfo();
  void OnBtn_RefreshSkill_Click();
  void OnBtn_SkillUp_Click(size_t slot);

  uint64_t hero_ = 0;
  Parts<CSkillMercenaryItemLayer, GameNet::kSkillSlots> rows_{this, "row"};
  Part<engine::Label> m_pTtfCost{this, "m_pTtfCost"}, name{this, "name"};
};

bool raisesPartner(int book);  // a skill that one of them has, now or on a later level

}  // namespace Halvorn
