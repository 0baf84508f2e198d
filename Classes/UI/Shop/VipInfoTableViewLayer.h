#pragma once

#include <functional>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/TableViewBaseLayer.h"

namespace Halvorn {

// Pager for the privileges of the VIP levels. It has a page for each level from 1, and shows one page at a time. The
// player turns the pages by dragging them.
class CVipInfoTableViewLayer : public UIExt::CTableViewBaseLayer {
 public:
  // `onTurned` is called after each change of the shown level.
  CVipInfoTableViewLayer(engine::Size pageSize, std::function<void()> onTurned);

  // Shows a level. If there is no page for it, shows the nearest level with a page.
  void showLevel(int vipLevel);
  int level() const { return pageIndex_ + 1; }

  // Returns the highest level that has a page.
  int highestLevel() const;

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return highestLevel(); }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void scrollViewDidScroll(engine::ScrollView*) override;

  const std::function<void()> onTurned_;
  int pageIndex_ = 0;
};

// Page with the privileges of one VIP level, a line for each.
class CVipPrivilegeInfoLayer : public CGameLayer {
 public:
  void UpdateVipInfo(int vipLevel);

 private:
  Part<engine::Layer> lines{this, "lines"};
};

}  // namespace Halvorn
