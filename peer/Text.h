#pragma once

#include <string>
#include <string_view>

namespace peer {

// Removes the part before the first separator from `text`, together with the separator. Returns this part. If there is
// no separator, the part is the whole text.
std::string_view takePart(std::string_view& text, char separator);

// Decodes the escaped characters of a URL: "a%20b" becomes "a b".
std::string decodeUrl(std::string_view url);

}  // namespace peer
