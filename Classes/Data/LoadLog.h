#pragma once

#include <cstddef>
#include <string>

namespace Halvorn {

// Writes to the log whether a text table was loaded. A usual line consists of a class, a function, the path and the
// result: "CHelpData::LoadFromFile(data/help.txt) successful!". Some tables have lines of their own.
struct LoadLog {
  // Names in the usual lines. Some tables are logged under other names than those of the real class and function.
  const char* className = nullptr;
  const char* functionName = "LoadFromFile";

  // Lines that replace the usual ones, or null. In these lines, %s stands for the path. `rowFailedLine` also contains
  // %d, which stands for the index of the row.
  const char* failedLine = nullptr;
  const char* rowFailedLine = nullptr;
  const char* successfulLine = nullptr;  // an empty text writes no line

  // Line that TableFile::RefreshFromFile writes after each call, or null. Only tables of timed activities have one.
  const char* refreshedLine = nullptr;

  void logFailure(const std::string& path) const;
  void logRowFailure(const std::string& path, size_t row) const;
  void logSuccess(const std::string& path) const;
};

}  // namespace Halvorn
