#include "Classes/Extern/RowList.h"

namespace Halvorn {

engine::Ref<RowList> RowList::over(const engine::Ref<engine::Node>& placeholder, MakeRow makeRow) {
  return over(placeholder, 0, std::move(makeRow));
}

engine::Ref<RowList> RowList::over(const engine::Ref<engine::Node>& placeholder, float rowHeight, MakeRow makeRow) {
  const auto list = engine::make<RowList>(placeholder->size(), std::move(makeRow), rowHeight);
  list->standOver(placeholder);
  return list;
}

void RowList::standOver(const engine::Ref<engine::Node>& placeholder) {
  setPosition(placeholder->boundingBox().origin);
  if (placeholder->parent()) placeholder->parent()->addChild(engine::Ref<engine::Node>(this), placeholder->z());
}

RowList::RowList(engine::Size window, MakeRow makeRow, float rowHeight)
    : makeRow_(std::move(makeRow)), rowHeight_(rowHeight) {
  setSize(window);
  SetTableViewinfo({.window = window});
  InitTableViewLayer();
  table().creatLight(*this, 1);
}

void RowList::setCount(int count) {
  const bool first = count_ == 0;
  count_ = count;
  for (int i = 0; i < count && rowHeight_ == 0; ++i) {
    if (const auto row = makeRow_(i)) rowHeight_ = row->size().height;
  }
  first ? table().reloadData() : table().reloadKeepingPlace();
}

void RowList::scrollTo(int index) {
  const float way = table().offsetOf(0).y - table().offsetOf(index).y;
  table().setOffset({0, table().minOffset().y + way});
}

engine::Node* RowList::row(int index) const {
  const engine::TableCell* cell = table().cell(index);
  return cell && !cell->children().empty() ? cell->children().front().get() : nullptr;
}

void RowList::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  cell.setName("row" + std::to_string(index));
  cell.addChild(makeRow_(index));
}

void RowList::tableCellTouched(engine::TableView*, engine::TableCell* cell) {
  if (tapped_) tapped_(cell->index());
}

}  // namespace Halvorn
