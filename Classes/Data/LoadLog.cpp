/*
 * Builds and writes the log lines about loading a text table. A table's own format takes
 * precedence; otherwise the line is composed from class, function and path. Failures are logged as
 * fatal, successes as information.
 */
#include "Classes/Data/LoadLog.h"

#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"

namespace Halvorn {

void LoadLog::logFailure(const std::string& path) const {
  const std::string line =
      failedLine ? formatText(failedLine, path) : formatText("%s::%s(%s) failed!", className, functionName, path);
  // Passing the line through %s keeps a percent sign in the path from being read as a placeholder.
  Logger::LogFatal("%s", line.c_str());
}

void LoadLog::logRowFailure(const std::string& path, size_t row) const {
  const std::string line = rowFailedLine
                               ? formatText(rowFailedLine, path, row)
                               : formatText("%s::%s(%s)-Line(%d) failed!", className, functionName, path, row);
  Logger::LogFatal("%s", line.c_str());
}

void LoadLog::logSuccess(const std::string& path) const {
  const std::string line = successfulLine ? formatText(successfulLine, path)
                                          : formatText("%s::%s(%s) successful!", className, functionName, path);
  if (!line.empty()) Logger::LogInfo("%s", line.c_str());
}

}  // namespace Halvorn
