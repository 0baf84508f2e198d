#pragma once

#include <map>
#include <vector>

#include "engine/ScrollView.h"

namespace engine {

class TableView;

// One entry of a table, filled by the data source.
class TableCell : public Node {
 public:
  static Ref<TableCell> create() { return make<TableCell>(); }
  int index() const { return index_; }  // -1 before its first use

 private:
  friend class TableView;
  int index_ = -1;
};

// Supplies the cells of a table.
struct TableDataSource {
  virtual ~TableDataSource() = default;
  virtual int numberOfCellsInTableView(TableView* table) = 0;
  // Returns a filled cell. It can be a new one or one from TableView::takeReusableCell.
  virtual Ref<TableCell> tableCellAtIndex(TableView* table, int index) = 0;

  // Returns the size of all cells.
  virtual Size cellSizeForTable(TableView* table) = 0;
  // Returns the size of one cell. Only tables whose cells differ in size override this function.
  virtual Size tableCellSizeForIndex(TableView* table, int /*index*/) { return cellSizeForTable(table); }
};

// Receives the touches of a table.
struct TableDelegate : ScrollView::Delegate {
  virtual void tableCellTouchBegan(TableView*, TableCell*) {}
  // Called after every touch: a tap, a drag or a cancelled touch.
  virtual void tableTouchEnded(TableView*) {}
  // Called after a tap on a cell, later than tableTouchEnded.
  virtual void tableCellTouched(TableView*, TableCell*) {}
};

// A scroll view whose content is a list of cells. Cells exist only while they are in the window. Set the source, the
// size, the direction and the order first, then call reloadData.
class TableView : public ScrollView {
 public:
  // Order of the cells in a vertical table. In a horizontal one, the first cell is always on the left.
  enum class Order { BottomUp, TopDown };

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

  // Replaces all cells by new ones from the source. Shows the top of the table, or its left end.
  void reloadData();
  // Replaces all cells by new ones from the source. The window stays at the same distance from the first cell, as far
  // as the new length allows. Scrolling goes on, to the new first cell if the old one was the target.
  void reloadKeepingPlace();

  // Returns null if the cell is outside the window.
  TableCell* cell(int index) const;
  // Returns the index of the cell at a point in the content's coordinates, or -1.
  int indexAt(Point contentPoint) const;
  // Returns the position of the cell's bottom-left corner in the content.
  Point cellPosition(int index) const;

  // Returns a cell that has left the window, or null if there is none. The data source can fill this cell again instead
  // of creating a new one. The cell still has its old children.
  Ref<TableCell> takeReusableCell();

  bool onTouchBegan(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 protected:
  void didScroll() override;

  // Adds the cells that have entered the window, and removes those that have left it.
  void showCells();

  // Returns the cell on which the current touch began, or null.
  TableCell* touchedCell() const { return cell(touchedIndex_); }
  // Whether a touch that is ending is a tap, on a cell or on a button in a cell.
  bool isTap(const Touch& touch) const;

 private:
  bool isHorizontal() const { return direction() == Direction::Horizontal; }
  bool beginsAtTop() const { return !isHorizontal() && order_ == Order::TopDown; }
  int cellCount() const { return static_cast<int>(cellEnds_.size()); }
  // Lengths are measured in the direction of scrolling.
  float lengthOf(Size size) const { return isHorizontal() ? size.width : size.height; }
  float totalLength() const { return cellEnds_.empty() ? 0 : cellEnds_.back(); }

  void resetCells();
  void addCell(int index);
  void removeCell(int index);

  TableDataSource* source_ = nullptr;
  TableDelegate* tableDelegate_ = nullptr;
  Order order_ = Order::BottomUp;

  std::vector<float> cellEnds_;               // distance of each cell's end from the start of the first cell
  std::map<int, Ref<TableCell>> shownCells_;  // cells by index
  std::vector<Ref<TableCell>> reusableCells_;
  int touchedIndex_ = -1;  // cell on which the current touch began, or -1
};

}  // namespace engine
