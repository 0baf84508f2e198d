#include "Classes/Extern/RowList.h"

namespace Halvorn {

engine::Ref<RowList> RowList::createAt(const engine::Ref<engine::Node>& placeholder, MakeRow makeRow) {
  constexpr float kMeasureFirstRow = 0;  // special value of `rowHeight`
  return createAt(placeholder, kMeasureFirstRow, std::move(makeRow));
}

engine::Ref<RowList> RowList::createAt(const engine::Ref<engine::Node>& placeholder, float rowHeight, MakeRow makeRow) {
  const auto list = engine::make<RowList>(placeholder->size(), std::move(makeRow), rowHeight);
  list->addAt(placeholder);
  return list;
}

RowList::RowList(engine::Size window, MakeRow makeRow, float rowHeight)
    : makeRow_(std::move(makeRow)), rowHeight_(rowHeight) {
  constexpr int kAboveTable = 1;
  setSize(window);
  SetTableViewinfo({.window = window});
  InitTableViewLayer();
  table().addEndShadows(*this, kAboveTable);
}

void RowList::addAt(const engine::Ref<engine::Node>& placeholder) {
  setPosition(placeholder->boundingBox().origin);
  if (placeholder->parent()) placeholder->parent()->addChild(engine::Ref<engine::Node>(this), placeholder->z());
}

void RowList::setCount(int count) {
  const bool hasScrollPosition = count_ > 0;
  count_ = count;
  if (rowHeight_ == 0) measureRowHeight();

  if (hasScrollPosition) {
    table().reloadKeepingPlace();
  } else {
    table().reloadData();  // shows the first rows
  }
}

// Sets rowHeight_ to the height of the first row that has one. For this, the function creates rows and discards them:
// the table can't create rows before their height is known.
void RowList::measureRowHeight() {
  for (int index = 0; index < count_ && rowHeight_ == 0; ++index) {
    const auto row = makeRow_(index);
    if (row) rowHeight_ = row->size().height;
  }
}

void RowList::scrollTo(int index) {
  const float distanceFromFirstRow = table().cellPosition(0).y - table().cellPosition(index).y;
  const float offsetAtFirstRow = table().minOffset().y;
  table().setOffset({0, offsetAtFirstRow + distanceFromFirstRow});
}

engine::Node* RowList::row(int index) const {
  const engine::TableCell* cell = table().cell(index);
  const bool hasRow = cell && !cell->children().empty();
  return hasRow ? cell->children().front().get() : nullptr;
}

void RowList::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  cell.setName("row" + std::to_string(index));  // tests find rows by these names
  cell.addChild(makeRow_(index));
}

void RowList::tableCellTouched(engine::TableView*, engine::TableCell* cell) {
  if (onTapped_) onTapped_(cell->index());
}

}  // namespace Halvorn
