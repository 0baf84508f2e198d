#include "Classes/Extern/TableViewEX.h"

#include <algorithm>
#include <cmath>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Core/Assert.h"

namespace Halvorn {
namespace {

constexpr float kSwipeWay = 50;  // points that make a swipe, if the finger strays less to the side

}  // namespace

void CTableViewEX::didScroll() {
  if (!Game::areScreensStale()) return TableView::didScroll();
  ScrollView::didScroll();
  schedule(&CTableViewEX::fillGaps);
}

void CTableViewEX::fillGaps(float) {
  if (Game::areScreensStale()) return;
  unschedule(&CTableViewEX::fillGaps);
  showCells();
}

// --- Moving to a cell ---

void CTableViewEX::triggerViewIdx(int index) {
  stopScrolling();
  if (!dataSource() || index < 0 || index >= dataSource()->numberOfCellsInTableView(this)) return;
  triggered_ = index;

  const engine::Size cell = dataSource()->tableCellSizeForIndex(this, index);
  const engine::Point corner = offsetOf(index), shown = corner + offset();
  if (direction() == engine::Direction::Horizontal) {
    if (shown.x < 0 || shown.x + cell.width > size().width) setOffset({-corner.x, offset().y});
  } else if (HALVORN_CHECK(direction() == engine::Direction::Vertical, "Direction is wrong!")) {
    const float first = order() == Order::TopDown ? size().height - cell.height : 0;
    if (shown.y < 0 || shown.y + cell.height > size().height) setOffset({offset().x, first - corner.y});
  }
}

void CTableViewEX::adjustScrollView(const engine::Touch& touch) {
  const bool across = direction() == engine::Direction::Horizontal;
  if (!HALVORN_CHECK(across || direction() == engine::Direction::Vertical, "TableView Direction Error!")) return;
  const engine::Point way = touch.location - touch.start;
  const float onwards = across ? -way.x : way.y;
  const float scrolled = across ? -offset().x : offset().y - minOffset().y;
  const engine::Point range = maxOffset() - minOffset();
  // At an end the table may rest, and past it it springs back by itself.
  if (onwards == 0 || !dataSource() || scrolled <= 0 || scrolled >= (across ? range.x : range.y)) return;

  stopScrolling();
  const engine::Size cell = dataSource()->cellSizeForTable(this);
  const float length = across ? cell.width : cell.height, into = std::fmod(scrolled, length);
  if (into <= 1) return;
  const float enough = length * (onwards > 0 ? fiducialScale_ : 1 - fiducialScale_);
  const float rest = into > enough ? length - into : -into;
  setOffsetIn(offset() + (across ? engine::Point{-rest, 0} : engine::Point{0, rest}), std::abs(rest) / adjustVelocity_);
}

// --- The shading of the ends ---

void CTableViewEX::creatLight(engine::Node& parent, int z) {
  if (top_.sprite) return;
  const auto make = [&](float height, float rotation) {
    const auto sprite = engine::Sprite::create("texture/pic/pic_guangying.png");
    if (!sprite) return sprite;
    sprite->setAnchor(0.5f, 1);
    sprite->setPosition(position() + engine::Point{size().width / 2, height});
    sprite->setScaleX(size().width / sprite->size().width);
    sprite->setRotation(rotation);
    sprite->setOpacity(0);
    parent.addChild(sprite, z);
    return sprite;
  };
  top_.sprite = make(size().height, 0);
  bottom_.sprite = make(0, 180);
}

void CTableViewEX::resetLight() {
  for (Light* light : {&top_, &bottom_}) {
    if (!light->sprite) continue;
    light->sprite->stopAllActions();
    light->sprite->setOpacity(0);
  }
}

void CTableViewEX::pull(Light& light, bool atEnd, float distance, float fingerAt) {
  if (!light.armed) {
    light.armed = atEnd;
    light.pulledFrom = fingerAt;
  } else if (!atEnd) {
    letGo(light);
  } else if (distance > 0) {
    light.sprite->stopAllActions();
    light.sprite->setOpacity(static_cast<uint8_t>(255 * std::min(1.0f, distance / (size().height / 2))));
  }
}

void CTableViewEX::pullLights(const engine::Touch& touch) {
  if (!top_.sprite || !bottom_.sprite || contentSize().height <= size().height) return;
  const float finger = touch.location.y;
  pull(top_, offset().y <= minOffset().y, top_.pulledFrom - finger, finger);
  pull(bottom_, offset().y >= 0, finger - bottom_.pulledFrom, finger);
}

void CTableViewEX::letGo(Light& light) {
  constexpr float kFading = 800;  // of the opacity in a second
  if (std::exchange(light.armed, false)) {
    light.sprite->run(engine::act::fadeOut(static_cast<float>(light.sprite->opacity()) / kFading));
  }
}

// --- Touches ---

void CTableViewEX::onEnter() {
  TableView::onEnter();
  resetLight();
  schedule(&CTableViewEX::fillGaps);  // it may have come to rest elsewhere when it left
}

bool CTableViewEX::onTouchBegan(engine::Touch& touch) {
  touch_ = &touch;
  const bool claimed = TableView::onTouchBegan(touch);
  if (claimed) {
    triggered_ = -1;
    pullLights(touch);
    tellOfCell(true);
  }
  touch_ = nullptr;
  return claimed;
}

void CTableViewEX::onTouchMoved(engine::Touch& touch) {
  TableView::onTouchMoved(touch);
  pullLights(touch);
}

void CTableViewEX::onTouchEnded(engine::Touch& touch) {
  if (!isVisible()) return ScrollView::onTouchEnded(touch);
  const bool tapped = isTap(touch);
  letGo(top_);
  letGo(bottom_);
  if (adjusts_) adjustScrollView(touch);
  touch_ = &touch;
  TableView::onTouchEnded(touch);
  if (!tapped) tellOfDrag(touch);
  touch_ = nullptr;
}

void CTableViewEX::tellOfCell(bool pressed) {
  engine::TableCell* cell = touchedCell();
  if (const auto tell = scaleSprite_; tell && cell) tell(*cell, pressed);
}

void CTableViewEX::tellOfDrag(const engine::Touch& touch) {
  tellOfCell(false);
  const engine::Point way = touch.location - touch.start;
  if (std::abs(way.x) <= kSwipeWay || std::abs(way.y) >= kSwipeWay) return;
  if (const auto tell = switchPage_) tell(way.x > 0);
}

void CTableViewEX::onTouchCancelled(engine::Touch& touch) {
  letGo(top_);
  letGo(bottom_);
  tellOfCell(false);
  TableView::onTouchCancelled(touch);
}

}  // namespace Halvorn
