// Measures a popup with a list of 300 rows: how long a frame takes in which the popup opens, the list is dragged, or
// the list is refreshed. The baseline is a frame in which nothing happens to the popup.
#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Things.h"
#include "bench/GameFrames.h"
#include "engine/Label.h"
#include "engine/Layout.h"

using namespace Halvorn;

namespace {

constexpr int kRows = 300;
constexpr float kRowHeight = 98;

// The rows show the items 500 to 509 in turn.
constexpr int kFirstItem = 500, kItems = 10;

engine::Ref<engine::Node> makeRow(int index) {
  const auto row = engine::parseLayout(R"(
      <layer box="424 98">
        <slice at="212 49" box="424 94" like="row"/>
        <node name="thing" at="50 49"/>
        <label name="name" at="100 64" anchor="0 0.5" like="caption"/>
        <label name="count" at="290 64" anchor="1 0.5" like="value"/>
        <label at="100 34" anchor="0 0.5" like="ink-small" text="连续登录的奖励"/>
        <button at="362 49" like="button-row" text="领取"/>
      </layer>)",
                                       "row");
  const Thing thing{Thing::Item, kFirstItem + index % kItems, index + 1};
  showThing(engine::Ref(row->find("thing")), thing);
  dynamic_cast<engine::Label&>(*row->find("name")).setText(lookOf(thing).name);
  dynamic_cast<engine::Label&>(*row->find("count")).setText(std::to_string(thing.count));
  return row;
}

// The popup is open as long as this object exists.
class Popup {
 public:
  Popup()
      : node_(engine::parseLayout(R"(
          <layer>
            <slice at="240 420" box="476 760" like="panel"/>
            <label like="popup-title-large" text="登录好礼"/>
            <layer name="list" at="28 140" box="424 560"/>
          </layer>)",
                                  "popup")),
        rows_(RowList::createAt(engine::Ref(node_->find("list")), kRowHeight, makeRow)) {
    rows_->setCount(kRows);
    showPopup(node_, {});
  }
  ~Popup() { node_->removeFromParent(); }

  void refresh() { rows_->refresh(); }

 private:
  engine::Ref<engine::Node> node_;
  engine::Ref<RowList> rows_;
};

// Returns the milliseconds for `work` and the following frame.
double measureFrameAfter(const std::function<void()>& work) {
  waitForDrawing();
  return processorMilliseconds([&] {
    work();
    runFrames(1);
  });
}

double medianFrameAfter(const std::function<void()>& work) {
  std::vector<double> times;
  for (int i = 0; i < 100; ++i) {
    times.push_back(measureFrameAfter(work));
  }
  return median(times);
}

// Returns the median milliseconds of a frame while a finger drags the list upwards.
double measureDragging() {
  auto& touches = engine::director().touches();
  constexpr int kFinger = 1;
  float y = 200;
  touches.began(kFinger, {240, y});
  const double milliseconds = medianFrameAfter([&] {
    y += 40;
    touches.moved(kFinger, {240, y});
  });
  touches.ended(kFinger, {240, y});
  return milliseconds;
}

bool measurePopup() {
  Game::OpenInterface(Page::Hub);
  runFrames(10);

  std::unique_ptr<Popup> popup;
  const auto reopen = [&] {
    popup.reset();
    popup = std::make_unique<Popup>();
  };
  std::printf("First opening of a popup with %d rows: %.1f ms (goal: 16)\n", kRows, measureFrameAfter(reopen));

  const double baseline = medianFrameAfter([] {});
  const double reopened = medianFrameAfter(reopen);
  const double refreshed = medianFrameAfter([&] { popup->refresh(); });
  const double dragged = measureDragging();

  const bool opensFast = checkRatio(2, "Opened again", reopened, baseline);
  const bool dragsFast = checkRatio(2, "Dragged", dragged, baseline);
  const bool refreshesFast = checkRatio(2, "Refreshed", refreshed, baseline);
  return opensFast && dragsFast && refreshesFast;
}

}  // namespace

int main() { return runInGame(measurePopup); }
