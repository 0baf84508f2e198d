#pragma once

#include <functional>

#include "Classes/Extern/TableViewBaseLayer.h"

namespace Halvorn {

// A vertical list of rows of equal height, with the first row on top. Most lists of the game are row lists. A list gets
// its position and size from an empty node of the layout, the *placeholder*:
//
//   roles_ = RowList::createAt(m_pAccountListLayer, [this](int index) { return roleRow(index); });
//   roles_->setCount(3);
class RowList : public UIExt::CTableViewBaseLayer {
 public:
  // Creates a row. Returns null if the row's data no longer exists. The place of the row then stays empty.
  using MakeRow = std::function<engine::Ref<engine::Node>(int index)>;

  // Creates a list with the position and size of a placeholder, and adds it to the placeholder's parent.
  //
  // Without a `rowHeight`, all rows get the height of the first one, which comes from the row's layout. Rows that are
  // created without a layout need a `rowHeight`.
  static engine::Ref<RowList> createAt(const engine::Ref<engine::Node>& placeholder, MakeRow makeRow);
  static engine::Ref<RowList> createAt(const engine::Ref<engine::Node>& placeholder, float rowHeight, MakeRow makeRow);

  // Creates a list that isn't in the scene yet. If `rowHeight` is 0, all rows get the height of the first one.
  RowList(engine::Size window, MakeRow makeRow, float rowHeight = 0);
  // Adds the list to the placeholder's parent, at the placeholder's position. Without a parent, only sets the position.
  void addAt(const engine::Ref<engine::Node>& placeholder);

  // setCount and refresh create all visible rows anew. The list keeps its scroll position, as far as the new count
  // allows it.
  void setCount(int count);
  void refresh() { setCount(count_); }
  int count() const { return count_; }

  // Scrolls until the row is the first one in the window, or until the end of the list.
  void scrollTo(int index);

  // Returns the node that MakeRow has created for a row, or null while the row is outside the window.
  engine::Node* row(int index) const;

  // Sets the function that is called after a tap on a row.
  void onTap(std::function<void(int index)> onTapped) { onTapped_ = std::move(onTapped); }

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return count_; }
  engine::Size cellSizeForTable(engine::TableView*) override { return {size().width, rowHeight_}; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override;

  void measureRowHeight();

  MakeRow makeRow_;
  std::function<void(int index)> onTapped_;
  int count_ = 0;
  float rowHeight_;  // 0 until a row is measured
};

}  // namespace Halvorn
