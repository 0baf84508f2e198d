#include "Classes/Extern/RowList.h"

namespace Halvorn {

engine::Ref<RowList> RowList::over(const engine::Ref<engine::Node>& placeholder, float rowHeight, MakeRow makeRow) {
  const auto list = engine::make<RowList>(placeholder->size(), rowHeight, std::move(makeRow));
  list->setPosition(placeholder->boundingBox().origin);
  if (placeholder->parent()) placeholder->parent()->addChild(list, placeholder->z());
  return list;
}

RowList::RowList(engine::Size window, float rowHeight, MakeRow makeRow)
    : table_(engine::TableView::create(this, window)), rowHeight_(rowHeight), makeRow_(std::move(makeRow)) {
  setSize(window);
  table_->setDirection(engine::Direction::Vertical);
  table_->setOrder(engine::TableView::Order::TopDown);
  table_->setTableDelegate(this);
  addChild(table_);
}

RowList::~RowList() {
  // Somebody may still hold the table.
  table_->setDataSource(nullptr);
  table_->setTableDelegate(nullptr);
}

void RowList::setCount(int count) {
  const bool first = count_ == 0;
  count_ = count;
  first ? table_->reloadData() : table_->reloadKeepingPlace();
}

engine::Node* RowList::row(int index) const {
  const engine::TableCell* cell = table_->cell(index);
  return cell && !cell->children().empty() ? cell->children().front().get() : nullptr;
}

engine::Ref<engine::TableCell> RowList::tableCellAtIndex(engine::TableView* table, int index) {
  auto cell = table->reusableCell();
  if (!cell) cell = engine::TableCell::create();
  cell->removeAllChildren();
  cell->addChild(makeRow_(index));
  return cell;
}

void RowList::tableCellTouched(engine::TableView*, engine::TableCell* cell) {
  if (tapped_) tapped_(cell->index());
}

}  // namespace Halvorn
