#include "Classes/Data/Columns.h"

#include "Classes/Core/Assert.h"

namespace Halvorn {

void ColumnItem::appendTo(std::vector<Column>& list) const {
  if (position) HALVORN_CHECK(*position == list.size(), "unread columns out of place");
  list.insert(list.end(), columns.begin(), columns.end());
}

}  // namespace Halvorn
