/*
 * Builds the table from the stored info, with this layer as its data source and delegate, and
 * answers the table's requests for cell sizes and cells, while subclasses supply the number and
 * content of the cells.
 */
#include "Classes/Extern/TableViewBaseLayer.h"

#include "Classes/Core/Assert.h"

namespace Halvorn::UIExt {

CTableViewBaseLayer::~CTableViewBaseLayer() {
  if (!table_) return;
  // Something else may have a reference to the table, which then exists longer than this layer.
  table_->setDataSource(nullptr);
  table_->setTableDelegate(nullptr);
}

void CTableViewBaseLayer::InitTableViewLayer() {
  table_ = CTableViewEX::create(this, info_.window);
  table_->setDirection(info_.direction);
  table_->setOrder(info_.order);
  table_->setPosition(info_.at);
  table_->setTableDelegate(this);
  table_->setTouchEnabled(info_.touchable);
  addChild(table_);
  table_->reloadData();
}

// The spacing counts as part of each cell's length: a horizontal cell 100 wide with a spacing of 5
// takes up 105.
engine::Size CTableViewBaseLayer::cellSizeForTable(engine::TableView*) {
  const engine::Size cell = info_.cell;
  switch (info_.direction) {
    case engine::Direction::Horizontal:
      return {cell.width + info_.spacing, cell.height};
    case engine::Direction::Vertical:
      return {cell.width, cell.height + info_.spacing};
    default:
      HALVORN_CHECK(false, "[ScrollViewDirection] type is error!");
      return {};
  }
}

engine::Ref<engine::TableCell> CTableViewBaseLayer::tableCellAtIndex(engine::TableView*, int index) {
  auto cell = table_->takeReusableCell();
  if (!cell) cell = engine::TableCell::create();
  // A reused cell can still hold the content of another index, while UpdateCellAtIndex only adds
  // to it.
  cell->removeAllChildren();
  UpdateCellAtIndex(*cell, index);
  return cell;
}

}  // namespace Halvorn::UIExt
