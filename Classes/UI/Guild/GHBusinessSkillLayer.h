#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {

// A hero, and what the next quality of his trade skill asks for.
class CGHBusinessSkillItem : public CGameLayer {
 public:
  CGHBusinessSkillItem();
  void Initialize(const Data::CHero& hero, TradeKind kind);

 private:
  void OnBtn_Comprehend_Click();

  Part<engine::Node> m_pHeroIcon{this, "m_pHeroIcon"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> m_pBusinessLv{this, "m_pBusinessLv"};
  Part<engine::Label> practice{this, "practice"}, m_pBusinessExp{this, "m_pBusinessExp"};
  Part<engine::Button> m_pBtn_Comprehend{this, "m_pBtn_Comprehend"};
  Parts<engine::Label, 2> costs_{this, {"m_pBusinessCost", "m_pBusinessCostItem"}};
  uint64_t hero_ = 0;
  TradeKind kind_ = TradeKind::Escort;
};

// What the player's heroes know of escorts, and of herbs.
class CGHBusinessSkillLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessSkillLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  TradeKind kind() const { return tabs_.chosenIndex() == 1 ? TradeKind::Herbs : TradeKind::Escort; }

  Part<engine::Button> m_pBtn_Plunder{this, "m_pBtn_Plunder"};
  Part<engine::Button> m_pBtn_Herbs{this, "m_pBtn_Herbs"};
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};
  Part<engine::Node> empty{this, "empty"};
  Tabs tabs_;
  engine::Ref<RowList> rows_;
  std::vector<uint64_t> heroes_;
};

}  // namespace Halvorn
