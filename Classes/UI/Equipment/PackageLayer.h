#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/GameLogic/GameObject.h"
#include "Classes/UI/Equipment/EquipFilter.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The bag: a page with the player's equipment on one tab and his items on the other.
class CPackageLayer : public CGameLayer {
 public:
  CPackageLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  enum Tab { Equipment, Items };
  void open(Tab tab);

 private:
  void sortEquip();  // fills `pieceUids_`
  void sortItem();   // fills `itemUids_`

  engine::Ref<RowList> makeList(Data::EType kind);
  engine::Ref<engine::Node> makeRow(Data::EType kind, int row) const;
  void scrollToTop();
  void showChosenTab();
  void showEquipmentControls();

  void OnBtn_SortUp_Click();  // changes the order of the items
  void OnBtn_Filter_Click();
  void OnBtn_Expand_Click();

  // The buttons of the two tabs.
  Part<engine::Button> m_BtnEquipt{this, "m_BtnEquipt"};
  Part<engine::Button> m_BtnItem{this, "m_BtnItem"};

  Part<engine::Layer> m_EquiptListLayer{this, "m_EquiptListLayer"};  // placeholder of the lists on both tabs

  // Only on the tab with the equipment.
  Part<engine::Layer> m_pEquipLayer{this, "m_pEquipLayer"};    // contains the other parts of this group
  Part<engine::Label> m_PPackageSize{this, "m_PPackageSize"};  // number of pieces, and capacity
  Part<engine::Button> expand{this, "expand"};                 // buys capacity
  Part<engine::Button> filter{this, "filter"};
  Part<engine::Button> m_BtnSmelt{this, "m_BtnSmelt"};  // opens the furnace

  // Only on the tab with the items.
  Part<engine::Button> mSortedButton{this, "mSortedButton"};  // changes the order of the items

  // Only if the shown list is empty.
  Part<engine::Node> empty{this, "empty"};         // contains the label below
  Part<engine::Label> whyEmpty{this, "whyEmpty"};  // reason

  Tabs tabs_;
  engine::Ref<RowList> pieceList_;
  engine::Ref<RowList> itemList_;

  // Unique ids of the shown pieces and items, in the order of the lists.
  std::vector<uint64_t> pieceUids_;
  std::vector<uint64_t> itemUids_;

  EquipFilter filter_;
  bool areItemsSortedByQuality_ = false;  // otherwise, they are sorted by item id
};

}  // namespace Halvorn
