#pragma once

#include "Classes/Extern/TableViewEX.h"

namespace Halvorn::UIExt {

// Base of the lists that are classes of their own: a layer with a table, for which it is source and delegate. The
// subclass says how many cells there are and fills them; what else it wants to hear of, it overrides.
//
//   strip->SetTableViewinfo({.window = {360, 95}, .at = {60, 40}, .cell = {100, 95}, .spacing = 5,
//                            .direction = engine::Direction::Horizontal});
//   strip->InitTableViewLayer();
//   strip->table().setEnableAdjust(true);
//
// Simple lists of rows need no class: see RowList.
class CTableViewBaseLayer : public engine::Layer, protected engine::TableDataSource, protected engine::TableDelegate {
 public:
  ~CTableViewBaseLayer() override;

  struct Info {
    engine::Size window;
    engine::Point at = {};  // of the table in the layer
    engine::Size cell;
    float spacing = 0;  // between cells, along the direction
    engine::Direction direction = engine::Direction::Vertical;
    engine::TableView::Order order = engine::TableView::Order::TopDown;
    bool touchable = true;
  };
  void SetTableViewinfo(const Info& info) { info_ = info; }
  void InitTableViewLayer();  // makes the table and fills it

  CTableViewEX& table() const { return *table_; }

  // Whether there is more to the left or to the right, for arrows that say so.
  bool isLeftArrowFlash() const { return table_->offset().x < 0; }
  bool isRightArrowFlash() const { return table_->offset().x > info_.window.width - table_->contentSize().width; }

 protected:
  virtual void UpdateCellAtIndex(engine::TableCell& cell, int index) = 0;  // the cell is empty
  int numberOfCellsInTableView(engine::TableView*) override = 0;

  engine::Size cellSizeForTable(engine::TableView*) override;
  engine::Ref<engine::TableCell> tableCellAtIndex(engine::TableView*, int index) override;

 private:
  Info info_;
  engine::Ref<CTableViewEX> table_;
};

}  // namespace Halvorn::UIExt
