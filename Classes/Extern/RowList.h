#pragma once

#include <functional>

#include "engine/ScrollView.h"

namespace Halvorn {

// A vertical list of rows of one size, first row on top. Most lists of the game are one of these over a placeholder of
// the layout:
//
//   roles_ = RowList::over(m_pAccountListLayer, 63, [this](int i) { return roleRow(i); });
//   roles_->setCount(n);
class RowList : public engine::Node, private engine::TableDataSource, private engine::TableDelegate {
 public:
  using MakeRow = std::function<engine::Ref<engine::Node>(int index)>;

  // Takes place and size of the node, and stands beside it; nowhere, if that is nowhere.
  static engine::Ref<RowList> over(const engine::Ref<engine::Node>& placeholder, float rowHeight, MakeRow makeRow);
  RowList(engine::Size window, float rowHeight, MakeRow makeRow);
  ~RowList() override;

  int count() const { return count_; }
  void setCount(int count);  // asks for all rows anew, and stays where it is as far as it can
  void refresh() { setCount(count_); }
  engine::Node* row(int index) const;  // none while it is outside the window

  void onTap(std::function<void(int index)> tapped) { tapped_ = std::move(tapped); }
  engine::TableView& table() const { return *table_; }

 private:
  engine::Size cellSizeForTable(engine::TableView*) override { return {size().width, rowHeight_}; }
  engine::Ref<engine::TableCell> tableCellAtIndex(engine::TableView* table, int index) override;
  int numberOfCellsInTableView(engine::TableView*) override { return count_; }
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override;

  engine::Ref<engine::TableView> table_;
  float rowHeight_;
  MakeRow makeRow_;
  std::function<void(int)> tapped_;
  int count_ = 0;
};

}  // namespace Halvorn
