#pragma once

#include <functional>

#include "engine/Sprite.h"
#include "engine/TableView.h"

namespace Halvorn {

// The table of the game's lists and pagers. Beyond the engine's it can stop at whole cells, shades its ends while a
// list is pulled past them, and tells of pressed cells and of swipes. A delegate that follows what is in the middle of
// the window asks in scrollViewDidScroll:
//
//   const int page = table->getCellByViewPoint(table->position() + engine::Point{240, 140});
//   if (page != shown_ && table->isInternalTrigger()) ...  // the player turned the page
class CTableViewEX : public engine::TableView {
 public:
  static engine::Ref<CTableViewEX> create(engine::TableDataSource* source, engine::Size window,
                                          const engine::Ref<engine::Node>& content = nullptr) {
    return engine::make<CTableViewEX>(source, window, content);
  }
  using TableView::TableView;

  // --- Stopping at whole cells, which are all of one size
  void setEnableAdjust(bool enabled) { adjusts_ = enabled; }
  // How much of the next cell must have come in sight for the table to go on to it.
  void setFiducialScale(float share) { fiducialScale_ = share; }
  void setAdjustAnimVelocity(float pointsPerSecond) { adjustVelocity_ = pointsPerSecond; }

  // Shows the cell first in the window, at once, unless it can be seen in full where it is.
  void triggerViewIdx(int index);
  // Whether the player made the last move, and not triggerViewIdx.
  bool isInternalTrigger() const { return triggered_ < 0; }
  // The cell under a point of the stage, or -1.
  int getCellByViewPoint(engine::Point point) const { return indexAt(content()->toNodeSpace(point)); }
  // The touch of which a delegate or callback is just being told.
  const engine::Touch* getTheTouch() const { return touch_; }

  // --- The shading of a vertical list's ends. It stands in the parent, over the table's edges; made once.
  void creatLight(engine::Node& parent, int z);
  void resetLight();

  // A cell is pressed, and let go after a drag. After a tap the delegate hears of it instead.
  using ScaleCallback = std::function<void(engine::TableCell& cell, bool pressed)>;
  void setScaleSpriteCallback(ScaleCallback callback) { scaleSprite_ = std::move(callback); }
  // A finger went across the table, to the right or to the left.
  using SwitchPageCallback = std::function<void(bool right)>;
  void setSwitchPageCallback(SwitchPageCallback callback) { switchPage_ = std::move(callback); }

  // --- Nobody calls these yet
  void SetViewRect(engine::Size size) { viewRect = {position(), size}; }
  engine::Rect viewRect;
  engine::Point getTouchPoint() const { return touch_ ? toNodeSpace(touch_->start) : engine::Point(); }
  const engine::Touch* getPTouch() const { return touch_; }
  void ReleaseParentInfo() { scaleSprite_ = nullptr; }

  void onEnter() override;
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchMoved(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch& touch) override;

 protected:
  // While a refresh of the screens waits, no cells come by scrolling: what they would show may be gone.
  void didScroll() override;

 private:
  void fillGaps(float);
  struct Light {
    engine::Ref<engine::Sprite> sprite;
    bool armed = false;
    float pulledFrom = 0;  // the finger's height when the list reached its end
  };
  void pull(Light& light, bool atEnd, float distance, float fingerAt);
  void pullLights(const engine::Touch& touch);
  void letGo(Light& light);

  void adjustScrollView(const engine::Touch& touch);
  void tellOfCell(bool pressed);
  void tellOfDrag(const engine::Touch& touch);

  bool adjusts_ = false;
  float fiducialScale_ = 0.5f, adjustVelocity_ = 160;
  int triggered_ = -1;
  const engine::Touch* touch_ = nullptr;
  Light top_, bottom_;
  ScaleCallback scaleSprite_;
  SwitchPageCallback switchPage_;
};

namespace UIExt {
// What pagers call it.
using HVTableView = CTableViewEX;
}  // namespace UIExt

// Nobody calls it so yet.
using CScrollViewEx = engine::ScrollView;

}  // namespace Halvorn
