#pragma once

namespace Halvorn {

// Returns the layout file of a page. For all but three pages, this is the file that GameLayoutFile returns.
const char* pageLayout(int page);

}  // namespace Halvorn
