#pragma once

#include <algorithm>
#include <iterator>
#include <sstream>
#include <string>
#include <vector>

#include "Classes/Core/Logger.h"
#include "tests/core/Fixture.h"

namespace test {

// Returns the contents of a text table. Its first line consists of the version (1), the number of rows and the number
// of columns. A row may lack cells at its end, which are then empty. An empty row stays empty.
inline std::string textTable(int columnCount, const std::vector<std::string>& rows) {
  std::string table = kByteOrderMark + "1^" + std::to_string(rows.size()) + "^" + std::to_string(columnCount);
  for (const std::string& row : rows) {
    table += "\n" + row;
    if (row.empty()) continue;
    for (auto cells = std::ranges::count(row, '^') + 1; cells < columnCount; ++cells) {
      table += '^';
    }
  }
  return table;
}

// Gives each test an empty folder for tables, and collects the errors that their loaders and lookups report.
class DataTest : public CoreTest {
 protected:
  DataTest() {
    Halvorn::Logger::initializeLogger();
    engine::setFaultSink({});  // failed checks are only in `logged`, so that reportedErrors() finds each of them once
  }
  ~DataTest() override { Halvorn::Logger::uninitializeLogger(); }

  // Returns the errors since the last call: first the error lines of the game's log, then the failed checks.
  std::vector<std::string> reportedErrors() {
    std::vector<std::string> errors;
    std::istringstream log(folder.read("game.log"));
    log.ignore(readLogSize_);
    for (std::string line; std::getline(log, line);) {
      if (line.starts_with("[E]") || line.starts_with("[F]")) errors.push_back(line.substr(3));
    }
    // The byte-order mark reaches the file only with the first line, so the file can still be empty.
    readLogSize_ = std::max(readLogSize_, std::streamsize{std::ssize(log.str())});
    std::ranges::copy_if(logged, std::back_inserter(errors),
                         [](const std::string& line) { return line.starts_with("Assert failed: "); });
    logged.clear();
    return errors;
  }

 private:
  std::streamsize readLogSize_ = std::ssize(kByteOrderMark);
};

}  // namespace test
