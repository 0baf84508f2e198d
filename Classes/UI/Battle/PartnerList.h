#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/TableViewBaseLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The list of the player's partners on the battle page. The partners in the lineup come first, then those in the
// reserve, and at last those that the player doesn't own yet. The list is in a panel, which the player can fold out.
//
// A partner is identified by a number from 0. The partner with the number n is in slot n + 1 of the bag.
class CMercenaryTableViewBigLayer : public UIExt::CTableViewBaseLayer {
 public:
  explicit CMercenaryTableViewBigLayer(engine::Size window);

  // Shows the current state of the partners. The list isn't scrolled.
  void updateLayer();

  // Folds the panel out or in. The panel is the parent node of the list.
  void fold();
  // Returns whether the panel is moving. Meanwhile, taps on partners have no effect.
  bool isFolding() const { return isFolding_; }

 private:
  void completeGuideActions();
  void updatePartnerSort();

  int numberOfCellsInTableView(engine::TableView*) override;
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override;

  std::vector<int> partners_;  // partner numbers, in the order of the cells
  bool isOpen_ = false;
  bool isFolding_ = false;
};

// A partner in the list.
class CMercenaryCellBigLayer : public CGameLayer {
 public:
  CMercenaryCellBigLayer();
  void Initialize(int partner, const CMercenaryTableViewBigLayer& list);
  int partner() const { return partner_; }

  void OnBtn_Chuzhan_Click();  // sends the partner into the lineup
  void OnBtn_Info_Click();     // opens his page

 private:
  void showLocked(const Data::CHero* hero);
  void showUnlocked(const Data::CHero& hero);

  int partner_ = 0;                                    // number of the partner
  const CMercenaryTableViewBigLayer* list_ = nullptr;  // list that contains the cell

  Part<engine::Sprite> m_pHeroIcon{this, "m_pHeroIcon"};
  Part<engine::Sprite> spriteFight{this, "spriteFight"};  // his place in the lineup, or a sign for the reserve
  Part<engine::Button> m_BtnSelect{this, "m_BtnSelect"};  // sends him into the lineup
  Part<engine::Label> m_OpenLv{this, "m_OpenLv"};         // what the player needs for a locked partner
};

}  // namespace Halvorn
