#pragma once

namespace Halvorn {

// Returns the layout file of a page. This is the file that GameLayoutFile returns, except for three pages.
const char* pageLayout(int page);

}  // namespace Halvorn
