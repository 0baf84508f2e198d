#pragma once

namespace Halvorn {

// What a page is read from: the file that GameLayoutFile names, but for three pages that lie elsewhere.
const char* pageLayout(int page);

}  // namespace Halvorn
