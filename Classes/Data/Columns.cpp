/*
 * Appends an entry's columns to a table's list, and checks that unread columns begin where stated.
 */
#include "Classes/Data/Columns.h"

#include "Classes/Core/Assert.h"

namespace Halvorn {

void ColumnEntry::appendTo(std::vector<Column>& list) const {
  if (expectedIndex) HALVORN_CHECK(*expectedIndex == list.size(), "unread columns out of place");
  list.insert(list.end(), columns.begin(), columns.end());
}

}  // namespace Halvorn
