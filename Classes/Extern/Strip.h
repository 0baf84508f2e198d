#pragma once

#include <functional>

#include "Classes/Extern/TableViewBaseLayer.h"

namespace Halvorn {

// Cells side by side, of which one is chosen: partners, chapters, events.
//
//   strip_ = Strip::over(m_pStrip, 100, [this](int i, bool chosen) { return partnerCell(i, chosen); });
//   strip_->onChoose([this](int i) { show(i); });
//   strip_->setCount(n);
class Strip : public UIExt::CTableViewBaseLayer {
 public:
  using MakeCell = std::function<engine::Ref<engine::Node>(int index, bool chosen)>;

  // Takes place and size of the node, and stands beside it.
  static engine::Ref<Strip> over(const engine::Ref<engine::Node>& placeholder, float cellWidth, MakeCell makeCell);
  Strip(engine::Size window, float cellWidth, MakeCell makeCell);

  int count() const { return count_; }
  void setCount(int count);  // asks for all cells anew, and stays where it is as far as it can
  void refresh() { setCount(count_); }

  int chosen() const { return chosen_; }  // -1 for none
  void choose(int index);                 // without asking or telling anybody, and brings it into view
  void showWhole(int index);              // one at the edge comes in, no further than it has to
  void onChoose(std::function<void(int index)> chosen) { told_ = std::move(chosen); }  // after a tap
  // Whether a tap may choose that cell; the answer says why not, with a tip.
  void setChoiceCheck(std::function<bool(int index)> allowed) { allowed_ = std::move(allowed); }

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return count_; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override;

  MakeCell makeCell_;
  std::function<void(int)> told_;
  std::function<bool(int)> allowed_;
  float cellWidth_;
  int count_ = 0, chosen_ = -1;
};

}  // namespace Halvorn
