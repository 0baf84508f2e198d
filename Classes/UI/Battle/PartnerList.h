#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/TableViewBaseLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The player's partners on the battle screen, in a panel (its parent) that folds out: those who fight, those who rest,
// and those who cannot be had yet.
class CMercenaryTableViewBigLayer : public UIExt::CTableViewBaseLayer {
 public:
  explicit CMercenaryTableViewBigLayer(engine::Size window);

  void updateLayer();                            // as the heroes are now, without scrolling
  void fold();                                   // out or in
  bool isFolding() const { return isFolding_; }  // then no tap counts

 private:
  void updatePartnerSort();
  int numberOfCellsInTableView(engine::TableView*) override;
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override;

  std::vector<int> partners_;  // in the order of the cells; partner n is hero n + 1 of the bag
  bool isOpen_ = false, isFolding_ = false;
};

// One of them.
class CMercenaryCellBigLayer : public CGameLayer {
 public:
  CMercenaryCellBigLayer();
  void Initialize(int partner, const CMercenaryTableViewBigLayer& list);
  int partner() const { return partner_; }

  void OnBtn_Chuzhan_Click();  // sends the partner into battle
  void OnBtn_Info_Click();

 private:
  int partner_ = 0;
  const CMercenaryTableViewBigLayer* list_ = nullptr;  // in which it stands
  Part<engine::Button> m_BtnSelect{this, "m_BtnSelect"};
  Part<engine::Sprite> m_pHeroIcon{this, "m_pHeroIcon"};
  Part<engine::Sprite> spriteFight{this, "spriteFight"};
  Part<engine::Label> m_OpenLv{this, "m_OpenLv"};
};

}  // namespace Halvorn
