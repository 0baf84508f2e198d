#pragma once

#include <functional>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Data/GrowthTables.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/UI/Skills/SkillBookPopup.h"
#include "engine/Label.h"

namespace Halvorn {

// A row of CSkillExchangeLayer: a skill book, its price, and the button that buys it.
class CSkillExchangeItemLayer : public CGameLayer {
 public:
  CSkillExchangeItemLayer();
  void show(int bookId, int price);
  // Sets the function that is called after a tap on the button.
  void onBuy(std::function<void()> buy) { buy_ = std::move(buy); }

 private:
  std::function<void()> buy_ = [] {};
  Part<engine::Node> m_pIcon{this, "m_pIcon"};
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_pDesc{this, "m_pDesc"};
  Part<engine::Label> m_pCost{this, "m_pCost"};
};

// Popup in which the player buys skill books for skill points. Each quality of books has a tab.
class CSkillExchangeLayer : public SkillBookPopup {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillExchangeLayer.layout"};

  CSkillExchangeLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void buyBook(size_t index);

  Parts<engine::Button, 5> m_BtnSelect{this, "m_BtnSelect"};  // buttons of the tabs
  Tabs qualityTabs_;

  std::vector<_SSkillExchangeBaseData::Offer> offers_;   // books of the chosen quality
  Part<engine::Layer> m_pTouchBtn{this, "m_pTouchBtn"};  // placeholder of the list
  engine::Ref<RowList> rows_;

  Part<engine::Label> m_pTotal{this, "m_pTotal"};  // the player's skill points
};

}  // namespace Halvorn
