#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/TableViewBaseLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The list of all partners on the battle page, in a panel that the player can open and close. The partners in the
// lineup come first, then those in the reserve, then the locked ones, and finally those that the player doesn't own.
//
// The partners are numbered from 0. Partner n is the hero in slot n + 1 of the bag, because slot 0 has the lead hero.
class CMercenaryTableViewBigLayer : public UIExt::CTableViewBaseLayer {
 public:
  explicit CMercenaryTableViewBigLayer(engine::Size window);

  // Shows the current state of the partners. Doesn't scroll the list.
  void updateLayer();

  // Opens or closes the panel, which is the parent node of the list.
  void toggle();
  // Returns whether the panel is just opening or closing. Meanwhile, taps on partners have no effect.
  bool isMoving() const { return isMoving_; }

 private:
  void completeGuideActions();
  void updatePartnerSort();

  int numberOfCellsInTableView(engine::TableView*) override;
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override;

  std::vector<int> partners_;  // partner numbers, in the order of the cells
  bool isOpen_ = false;
  bool isMoving_ = false;
};

// A partner in the list.
class CMercenaryCellBigLayer : public CGameLayer {
 public:
  CMercenaryCellBigLayer();
  void Initialize(int partner, const CMercenaryTableViewBigLayer& list);
  int partner() const { return partner_; }

  void OnBtn_Chuzhan_Click();  // sends the partner into the lineup
  void OnBtn_Info_Click();     // opens the partner's page

 private:
  void showLocked(const Data::CHero* hero);
  void showUnlocked(const Data::CHero& hero);

  int partner_ = 0;                                    // the partner's number
  const CMercenaryTableViewBigLayer* list_ = nullptr;  // the list that contains this cell

  Part<engine::Sprite> m_pHeroIcon{this, "m_pHeroIcon"};
  Part<engine::Sprite> spriteFight{this, "spriteFight"};  // slot in the lineup, or "reserve"
  Part<engine::Button> m_BtnSelect{this, "m_BtnSelect"};  // sends the partner into the lineup
  Part<engine::Label> m_OpenLv{this, "m_OpenLv"};         // level or VIP level that unlocks the partner
};

}  // namespace Halvorn
