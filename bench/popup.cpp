// A popup with a list of 300 rows, each with a frame, an icon, four texts and a button: opened, dragged and refreshed,
// against an ordinary frame of the same popup.
#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Things.h"
#include "bench/GameStage.h"
#include "engine/Label.h"
#include "engine/Layout.h"

using namespace Halvorn;

namespace {

constexpr int kRows = 300;
constexpr float kFrame = 1.0f / 60;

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
  const Thing thing{Thing::Item, 500 + index % 50, index + 1};
  showThing(engine::Ref(row->find("thing")), thing);
  dynamic_cast<engine::Label&>(*row->find("name")).setText(lookOf(thing).name);
  dynamic_cast<engine::Label&>(*row->find("count")).setText(std::to_string(thing.count));
  return row;
}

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
        rows_(RowList::createAt(engine::Ref(node_->find("list")), 98, makeRow)) {
    rows_->setCount(kRows);
    showPopup(node_, {});
  }
  ~Popup() { node_->removeFromParent(); }
  void refresh() { rows_->refresh(); }

 private:
  engine::Ref<engine::Node> node_;
  engine::Ref<RowList> rows_;
};

// Of a frame in which `work` is done first.
double usually(const std::function<void()>& work) {
  std::vector<double> times;
  for (int i = 0; i < 100; ++i) {
    awaitDevice();
    times.push_back(milliseconds([&] {
      work();
      engine::director().step(kFrame);
    }));
  }
  return median(times);
}

bool measure() {
  Game::OpenInterface(Page::Hub);
  for (int i = 0; i < 10; ++i) {
    engine::director().step(kFrame);
  }
  std::unique_ptr<Popup> popup;
  const auto open = [&] {
    popup.reset();
    popup = std::make_unique<Popup>();
  };
  awaitDevice();
  const double first = milliseconds([&] {
    open();
    engine::director().step(kFrame);
  });
  std::printf("First opening of a popup with %d rows: %.1f ms (goal: 16)\n", kRows, first);

  const double ordinary = usually([] {});
  const double opened = usually(open), refreshed = usually([&] { popup->refresh(); });
  float y = 600;
  auto& touches = engine::director().touches();
  touches.began(1, {240, y});
  const double dragged = usually([&] { touches.moved(1, {240, y -= 40}); });
  touches.ended(1, {240, y});
  const bool isOpened = keepsTo(2, "Opened again", opened, ordinary);
  const bool isDragged = keepsTo(2, "Dragged", dragged, ordinary);
  return keepsTo(2, "Refreshed", refreshed, ordinary) && isOpened && isDragged;
}

}  // namespace

int main() { return withGame(measure); }
