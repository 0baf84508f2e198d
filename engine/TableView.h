#pragma once

#include <map>
#include <vector>

#include "engine/ScrollView.h"

namespace engine {

class TableView;

// One cell of a table, filled by the data source.
class TableCell : public Node {
 public:
  static Ref<TableCell> create() { return make<TableCell>(); }
  int index() const { return index_; }

 private:
  friend class TableView;
  int index_ = -1;
};

// Supplies the cells of a table.
struct TableDataSource {
  virtual ~TableDataSource() = default;
  virtual int numberOfCellsInTableView(TableView* table) = 0;
  virtual Ref<TableCell> tableCellAtIndex(TableView* table, int index) = 0;

  virtual Size cellSizeForTable(TableView* table) = 0;
  // For tables whose cells differ in size.
  virtual Size tableCellSizeForIndex(TableView* table, int /*index*/) { return cellSizeForTable(table); }
};

// Receives the touches of a table.
struct TableDelegate : ScrollView::Delegate {
  virtual void tableCellTouchBegan(TableView*, TableCell*) {}
  virtual void tableTouchEnded(TableView*) {}  // for taps, drags and cancelled touches
  // Called for a tap on a cell, after tableTouchEnded.
  virtual void tableCellTouched(TableView*, TableCell*) {}
};

// A scroll view whose content is a list of cells. Only the cells in the window exist. Set source, size, direction and
// order first, then call reloadData.
class TableView : public ScrollView {
 public:
  enum class Order { BottomUp, TopDown };  // for vertical tables

  static Ref<TableView> create(TableDataSource* source, Size window, const Ref<Node>& content = nullptr) {
    return make<TableView>(source, window, content);
  }
  explicit TableView(TableDataSource* source = nullptr, Size window = {}, const Ref<Node>& content = nullptr);

  TableDataSource* dataSource() const { return source_; }
  void setDataSource(TableDataSource* source) { source_ = source; }
  TableDelegate* tableDelegate() const { return tableDelegate_; }
  void setTableDelegate(TableDelegate* delegate);
  Order order() const { return order_; }
  void setOrder(Order order) { order_ = order; }

  // Both functions replace all cells by new ones from the source. reloadData then shows the top or the left end.
  void reloadData();
  // Keeps the distance between the window and the first cell, as far as the new length allows it. Scrolling goes on: on
  // its way to the top, the table also reaches cells that are new there.
  void reloadKeepingPlace();

  // Returns null if the cell is outside the window.
  TableCell* cell(int index) const;
  // Returns the index of the cell at a point of the content, or -1.
  int indexAt(Point contentPoint) const;
  // Returns the position of the cell's bottom-left corner in the content.
  Point offsetOf(int index) const;

  // Hands over a cell that has left the window, with its old children, so that the data source can fill it again.
  // Returns null if there is none.
  Ref<TableCell> reusableCell();

  bool onTouchBegan(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 protected:
  void didScroll() override;

  // Adds the missing cells in the window, and removes those outside it.
  void showCells();

  // Returns the cell on which the current touch began, or null.
  TableCell* touchedCell() const { return cell(touchedIndex_); }
  // Whether a touch that is just ending was a tap on a cell, or on a button in a cell.
  bool isTap(const Touch& touch) const;

 private:
  bool isHorizontal() const { return direction() == Direction::Horizontal; }
  bool beginsAtTop() const { return !isHorizontal() && order_ == Order::TopDown; }
  float lengthOf(Size size) const { return isHorizontal() ? size.width : size.height; }
  float totalLength() const { return cellEnds_.empty() ? 0 : cellEnds_.back(); }

  void resetCells();
  void addCell(int index);
  void removeCell(int index);

  TableDataSource* source_ = nullptr;
  TableDelegate* tableDelegate_ = nullptr;
  Order order_ = Order::BottomUp;

  std::vector<float> cellEnds_;  // distances from the start of the first cell
  std::map<int, Ref<TableCell>> shownCells_;
  std::vector<Ref<TableCell>> reusableCells_;
  int touchedIndex_ = -1;  // -1 if the current touch began on no cell
};

}  // namespace engine
