#pragma once

#include <cstddef>
#include <string>

namespace Halvorn {

// Writes the log lines of a table's loader. By default, they consist of the names of the table and the loader, the path
// and the result: "CHelpData::LoadFromFile(data/help.txt) successful!". A table can replace each line.
struct LoadLog {
  const char* table = nullptr;
  const char* loader = "LoadFromFile";

  // Replacements, or null for the default line. A %s stands for the path, and a following %d for the index of the row.
  const char* failedLine = nullptr;
  const char* rowFailedLine = nullptr;
  const char* successfulLine = nullptr;  // "" writes no line

  // Line for each call of TableFile::RefreshFromFile, or null for none.
  const char* refreshedLine = nullptr;

  void failed(const std::string& path) const;
  void rowFailed(const std::string& path, size_t row) const;
  void successful(const std::string& path) const;
};

}  // namespace Halvorn
