#pragma once

#include <algorithm>
#include <iterator>
#include <string>
#include <vector>

#include "Classes/Core/Logger.h"
#include "tests/core/Fixture.h"

namespace test {

inline const std::string kByteOrderMark = "\xEF\xBB\xBF";

// A text table: version 1, the given number of columns, the rows.
// Rows may leave out cells at their end; these are empty then.
inline std::string textTable(int columns, const std::vector<std::string>& rows) {
  std::string text = kByteOrderMark + "1^" + std::to_string(rows.size()) + "^" + std::to_string(columns);
  for (const std::string& row : rows) {
    const auto missing = row.empty() ? 0 : columns - 1 - std::ranges::count(row, '^');
    text += "\n" + row + std::string(static_cast<size_t>(std::max<ptrdiff_t>(missing, 0)), '^');
  }
  return text;
}

// A folder for tables, and what their loaders and lookups complain about.
class DataTest : public CoreTest {
 protected:
  DataTest() {
    Halvorn::Logger::initializeLogger();
    engine::setFaultSink({});  // failed checks are heard of below
  }
  ~DataTest() override { Halvorn::Logger::uninitializeLogger(); }

  // The error lines of the game's log and the failed checks since the last call.
  std::vector<std::string> complaints() {
    std::vector<std::string> found;
    std::string log = folder.read("game.log");
    for (size_t start = logRead_, end; (end = log.find('\n', start)) != log.npos; start = end + 1) {
      const std::string line = log.substr(start, end - start);
      if (line.starts_with("[E]") || line.starts_with("[F]")) found.push_back(line.substr(3));
    }
    logRead_ = log.size();
    std::ranges::copy_if(logged, std::back_inserter(found),
                         [](const std::string& line) { return line.starts_with("Assert failed: "); });
    logged.clear();
    return found;
  }

 private:
  size_t logRead_ = kByteOrderMark.size();
};

}  // namespace test
