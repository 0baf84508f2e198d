#pragma once

#include "Classes/Extern/TableViewEX.h"

namespace Halvorn::UIExt {

// Base class of lists: a layer that contains a table and creates its cells.
//
// Use RowList for simple vertical lists, and Strip for a row of cells of which the player chooses one. For other lists,
// derive a class that overrides numberOfCellsInTableView and UpdateCellAtIndex. It can also override the notifications
// of engine::TableDelegate. Its constructor creates the table:
//
//   SetTableViewinfo({.window = {360, 95}, .at = {60, 40}, .cell = {100, 95}, .spacing = 5,
//                     .direction = engine::Direction::Horizontal});
//   InitTableViewLayer();
//   table().setEnableAdjust(true);
class CTableViewBaseLayer : public engine::Layer, protected engine::TableDataSource, protected engine::TableDelegate {
 public:
  ~CTableViewBaseLayer() override;

  struct Info {
    engine::Size window;    // visible size of the table
    engine::Point at = {};  // position of the table in the layer
    engine::Size cell;      // size of all cells, unless cellSizeForTable is overridden
    float spacing = 0;      // distance between the cells
    engine::Direction direction = engine::Direction::Vertical;
    engine::TableView::Order order = engine::TableView::Order::TopDown;
    bool touchable = true;
  };
  void SetTableViewinfo(const Info& info) { info_ = info; }
  // Creates the table and fills it. Call SetTableViewinfo first.
  void InitTableViewLayer();

  CTableViewEX& table() const { return *table_; }

  // Whether a horizontal list continues to the left of its window, or to its right. The screen then shows an arrow on
  // this side.
  bool isLeftArrowFlash() const { return table_->offset().x < 0; }
  bool isRightArrowFlash() const { return table_->offset().x > info_.window.width - table_->contentSize().width; }

 protected:
  int numberOfCellsInTableView(engine::TableView*) override = 0;
  // Adds the content to an empty cell.
  virtual void UpdateCellAtIndex(engine::TableCell& cell, int index) = 0;

  engine::Size cellSizeForTable(engine::TableView*) override;
  engine::Ref<engine::TableCell> tableCellAtIndex(engine::TableView*, int index) override;

 private:
  Info info_;
  engine::Ref<CTableViewEX> table_;
};

}  // namespace Halvorn::UIExt
