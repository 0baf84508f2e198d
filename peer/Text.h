#pragma once

#include <string>
#include <string_view>

namespace peer {

// Removes the first part of `text` and the separator after it. Returns this part without the separator: "a" for
// "a,b,c", of which "b,c" remains. If there is no separator, the first part is the whole text.
std::string_view takePart(std::string_view& text, char separator);

// Decodes the escaped characters of a URL: "a%20b" becomes "a b".
std::string decodeUrl(std::string_view url);

}  // namespace peer
