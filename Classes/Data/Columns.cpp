#include "Classes/Data/Columns.h"

#include "Classes/Core/Assert.h"

namespace Halvorn {

void ColumnItem::appendTo(std::vector<Column>& list) const {
  if (add) {
    std::vector<Column> columns;
    add(columns, offset);
    columns.resize(std::min(columns.size(), most));
    list.insert(list.end(), columns.begin(), columns.end());
  } else {
    HALVORN_CHECK(skipped.first == list.size(), "unread columns out of place");
    list.resize(list.size() + skipped.last - skipped.first + 1, Column{.kind = skipped.kind});
  }
}

}  // namespace Halvorn
