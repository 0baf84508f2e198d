#pragma once

#include <functional>

#include "Classes/Extern/TableViewBaseLayer.h"

namespace Halvorn {

// A vertical list of rows of one size, first row on top. Most lists of the game are one of these over a placeholder of
// the layout:
//
//   roles_ = RowList::over(m_pAccountListLayer, [this](int i) { return roleRow(i); });
//   roles_->setCount(n);
//
// Rows are as high as the `box` of their layout. For rows that are made in code the height stands ahead of the
// function.
class RowList : public UIExt::CTableViewBaseLayer {
 public:
  // None for a row that there is no more: its place stays empty.
  using MakeRow = std::function<engine::Ref<engine::Node>(int index)>;

  // Takes place and size of the node, and stands beside it; nowhere, if that is nowhere.
  static engine::Ref<RowList> over(const engine::Ref<engine::Node>& placeholder, MakeRow makeRow);
  static engine::Ref<RowList> over(const engine::Ref<engine::Node>& placeholder, float rowHeight, MakeRow makeRow);
  RowList(engine::Size window, MakeRow makeRow, float rowHeight = 0);
  void standOver(const engine::Ref<engine::Node>& placeholder);

  int count() const { return count_; }
  void setCount(int count);  // asks for all rows anew, and stays where it is as far as it can
  void refresh() { setCount(count_); }
  void scrollTo(int index);  // that row becomes the first in the window, as far as there are enough below it
  // None while it is outside the window. Rows are named row0, row1, ... by their cells.
  engine::Node* row(int index) const;

  void onTap(std::function<void(int index)> tapped) { tapped_ = std::move(tapped); }

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return count_; }
  engine::Size cellSizeForTable(engine::TableView*) override { return {size().width, rowHeight_}; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override;

  MakeRow makeRow_;
  std::function<void(int)> tapped_;
  int count_ = 0;
  float rowHeight_;  // 0 until a row has told it
};

}  // namespace Halvorn
