#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/Button.h"
#include "engine/Node.h"

namespace engine {

enum class Direction { Horizontal = 0, Vertical = 1, Both = 2 };

// A window onto a larger content, which a finger drags; the node's own size is the window. The offset is the position
// of the content's bottom-left corner in the window. Along the directions of scrolling it lies between minOffset and
// maxOffset, except while a finger pulls the content past an end, from where it springs back.
//
// Content that is smaller than the window lies at its top left.
class ScrollView : public Layer {
 public:
  static Ref<ScrollView> create(Size window, const Ref<Node>& content = nullptr) {
    return make<ScrollView>(window, content);
  }
  // Without a content it starts with an empty one as large as the window.
  explicit ScrollView(Size window = {}, const Ref<Node>& content = nullptr);

  struct Delegate {
    virtual ~Delegate() = default;
    virtual void scrollViewDidScroll(ScrollView*) {}
  };
  void setDelegate(Delegate* delegate) { delegate_ = delegate; }

  Node* content() const { return content_.get(); }
  void setContent(const Ref<Node>& content);
  Size contentSize() const { return content_->size(); }
  void setContentSize(Size size);
  // For a content that is drawn anew: what shows stays, counted from the top, and what is scrolling goes on.
  void resizeContent(Size size);
  void setSize(Size window) override;
  using Node::setSize;

  Direction direction() const { return direction_; }
  void setDirection(Direction direction) { direction_ = direction; }
  void setBounces(bool bounces) { bounces_ = bounces; }
  bool clipsChildren() const override { return clips_; }
  void setClips(bool clips) { clips_ = clips; }
  // While off, touches do not scroll.
  void setTouchOn(bool on);
  void setPriority(int priority);

  Point offset() const { return content_->position(); }
  Point minOffset() const;  // at the right end, and at the top
  Point maxOffset() const;  // at the left end, and at the bottom
  // Both cut to the range and end what moved before.
  virtual void setOffset(Point offset);
  virtual void setOffsetIn(Point offset, float seconds);
  void stopScrolling();  // ends an animated scroll and deceleration
  // A short drag of which only the list hears, as of a mouse wheel. It pulls nothing past an end.
  void nudge(Point from, Point way);

  // Whether the touch under way is a drag, or has stopped what was moving, and so is no tap. Still true while its end
  // is being told.
  bool isDragging() const override { return (moved_ || stopped_) && touchCount() > 0; }
  float holdsFor() const override { return TouchDispatcher::kResting; }

  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 protected:
  virtual void didScroll();                     // after every change of the offset
  bool hasStopped() const { return stopped_; }  // by the touch under way
  int touchCount() const;
  Point cut(Point offset) const;  // to the range
  // Around a change of the content's size: the place stays, counted from the top or from the bottom left, and so does
  // what is under way.
  void keepPlace(bool fromTop, const std::function<void()>& change);

 private:
  void applyOffset(Point offset);
  void takeOver(Touch& touch);  // this finger drags
  void forgetLifted();
  void move(float dt);  // every frame, while a finger is down or the content still moves
  void coast(float dt);

  Ref<Node> content_;
  Delegate* delegate_ = nullptr;
  Direction direction_ = Direction::Both;
  int priority_ = 0;
  bool bounces_ = true, clips_ = true, touchOn_ = true, moved_ = false, stopped_ = false;
  std::vector<Ref<Touch>> fingers_;  // the first one drags
  Point dragged_;                    // since the last frame
  Point speed_;                      // points a second
  float pace_ = 0;                   // how fast the content was seen to move in the last frame
  Point target_;                     // of an animated scroll
  float glide_ = 0;                  // seconds that it has left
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
  virtual void tableTouchEnded(TableView*) {}  // wherever the finger left; ahead of a tap
};

// A scroll view whose content is a list of cells, of which only those in the window exist. Source, size, direction and
// order are set first; reloadData then fills it.
class TableView : public ScrollView {
 public:
  enum class Order { BottomUp, TopDown };  // of a vertical table: where the first cell stands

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

  void reloadData();  // asks the source for everything anew and shows the top, or the left end
  // The same, without moving further than the new length demands. What is scrolling goes on, counted from the first
  // cell: a list on its way to the top arrives at a row that has come there meanwhile.
  void reloadKeepingPlace();
  TableCell* cell(int index) const;    // none while it is outside the window
  Ref<TableCell> reusableCell();       // a cell that scrolled out, with what the source left in it, or none
  int indexAt(Point inContent) const;  // of the cell under a point of the content's space, or -1
  Point offsetOf(int index) const;     // of the cell's bottom-left corner in the content

  bool onTouchBegan(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 protected:
  void didScroll() override;
  void showCells();                                          // makes those in the window, hands back the others
  TableCell* touchedCell() const { return cell(touched_); }  // on which the finger came down
  // Whether the finger that is being lifted has tapped: a cell, or a button in it, which answers by itself.
  bool isTap(const Touch& touch) const;

 private:
  bool isHorizontal() const { return direction() == Direction::Horizontal; }
  bool fromTop() const { return !isHorizontal() && order_ == Order::TopDown; }
  float length(Size size) const { return isHorizontal() ? size.width : size.height; }
  float whole() const { return ends_.empty() ? 0 : ends_.back(); }

  void layOut();  // hands back all cells, and asks how many there are and how long
  void handBack(int index);

  TableDataSource* source_ = nullptr;
  TableDelegate* tableDelegate_ = nullptr;
  Order order_ = Order::BottomUp;
  std::vector<float> ends_;  // where each cell ends, counted from the first cell's start
  std::map<int, Ref<TableCell>> live_;
  std::vector<Ref<TableCell>> spare_;
  int touched_ = -1;
};

}  // namespace engine
