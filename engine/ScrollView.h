#pragma once

#include <functional>
#include <map>
#include <set>
#include <vector>

#include "engine/Button.h"
#include "engine/Node.h"

namespace engine {

enum class Direction { Horizontal = 0, Vertical = 1, Both = 2 };

// A window onto a larger content, which a finger drags. The offset is the position of the content's bottom-left corner
// in the window; it lies between minOffset and maxOffset, except while it is pulled past an end and springs back.
class ScrollView : public Layer {
 public:
  static Ref<ScrollView> create(Size window, const Ref<Node>& content = nullptr);  // an empty layer without a content
  ScrollView();

  struct Delegate {
    virtual ~Delegate() = default;
    virtual void scrollViewDidScroll(ScrollView*) {}
    virtual void scrollViewDidZoom(ScrollView*) {}
  };
  void setDelegate(Delegate* delegate) { delegate_ = delegate; }

  Size window() const { return size(); }
  void setWindow(Size size);
  Node* content() const { return content_.get(); }
  void setContent(const Ref<Node>& content);
  Size contentSize() const;
  void setContentSize(Size size);  // keeps the offset inside its range

  Direction direction() const { return direction_; }
  virtual void setDirection(Direction direction) { direction_ = direction; }
  void setBounces(bool bounces) { bounces_ = bounces; }
  bool clipsChildren() const override { return clips_; }
  void setClips(bool clips) { clips_ = clips; }
  // While off, touches do not scroll.
  bool isTouchOn() const { return touchOn_; }
  void setTouchOn(bool on);
  void setPriority(int priority);

  Point offset() const;
  Point minOffset() const;
  Point maxOffset() const;
  virtual void setOffset(Point offset);                   // at once, cut to the range unless it bounces
  virtual void setOffsetIn(Point offset, float seconds);  // animated
  void stopScrolling();                                   // ends animation and deceleration

  bool isDragging() const override { return dragging_; }
  bool hasMoved() const { return moved_; }  // the touch under way, or the last one, was a drag and not a tap

  void visit(Renderer& renderer, const Transform& parentToWorld) override;
  void update(float dt) override;  // deceleration and springing back
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 protected:
  virtual void didScroll();  // after every change of the offset
  int touchCount() const { return static_cast<int>(fingers_.size()); }

 private:
  Point cut(Point offset) const;
  void applyOffset(Point offset);

  Ref<Node> content_;
  Delegate* delegate_ = nullptr;
  Direction direction_ = Direction::Both;
  bool bounces_ = true, clips_ = true, touchOn_ = true, dragging_ = false, moved_ = false;
  std::vector<const Touch*> fingers_;
  Point speed_;  // points a second, after the finger is lifted
  Point target_;
  float glide_ = 0;  // seconds left of an animated scroll
};

class TableView;

// One row of a table, filled by the data source. Cells that scroll out are handed back and used again.
class TableCell : public Node {
 public:
  static Ref<TableCell> create() { return make<TableCell>(); }
  int index() const { return index_; }

 private:
  friend class TableView;
  int index_ = -1;
};

struct TableDataSource {
  virtual ~TableDataSource() = default;
  virtual Size cellSizeForTable(TableView* table) = 0;
  virtual Size tableCellSizeForIndex(TableView* table, int /*index*/) { return cellSizeForTable(table); }
  virtual Ref<TableCell> tableCellAtIndex(TableView* table, int index) = 0;
  virtual int numberOfCellsInTableView(TableView* table) = 0;
};

struct TableDelegate : ScrollView::Delegate {
  virtual void tableCellTouched(TableView*, TableCell*) {}
  virtual void tableCellTouchBegan(TableView*, TableCell*) {}
};

// A scroll view whose content is a list of cells, of which only those in the window exist.
class TableView : public ScrollView {
 public:
  enum class Order { BottomUp, TopDown };  // of a vertical table: where the first cell stands

  static Ref<TableView> create(TableDataSource* source, Size window, const Ref<Node>& content = nullptr);

  void setDataSource(TableDataSource* source) { source_ = source; }
  TableDataSource* dataSource() const { return source_; }
  void setTableDelegate(TableDelegate* delegate);
  TableDelegate* tableDelegate() const { return tableDelegate_; }
  void setOrder(Order order);
  Order order() const { return order_; }

  void reloadData();                 // asks the source for everything anew; the offset goes to the first cell
  void reloadKeepingPlace();         // the same, without moving further than the new length demands
  void updateCell(int index);        // asks for one cell anew, if it is live
  TableCell* cell(int index) const;  // none while it is outside the window
  Ref<TableCell> reusableCell();     // a cell that scrolled out, with what the source left in it; none if there is none
  int indexAt(Point inContent) const;  // of the cell under a point of the content's space, or -1
  Point offsetOf(int index) const;     // of the cell's bottom-left corner in the content

  void setDirection(Direction direction) override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 protected:
  void didScroll() override;

 private:
  void layOut();     // places of all cells
  void showCells();  // makes those in the window, hands back the others
  void removeCell(const Ref<TableCell>& cell);

  TableDataSource* source_ = nullptr;
  TableDelegate* tableDelegate_ = nullptr;
  Order order_ = Order::BottomUp;
  std::vector<float> ends_;  // where each cell ends, counted from the first cell's start
  std::map<int, Ref<TableCell>> live_;
  std::vector<Ref<TableCell>> spare_;
  Ref<TableCell> touched_;
};

}  // namespace engine
