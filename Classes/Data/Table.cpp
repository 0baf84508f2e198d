/*
 * Turns a failed table lookup into a log line, a failed assertion, or both.
 */
#include "Classes/Data/Table.h"

#include "Classes/Core/Assert.h"
#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"

namespace Halvorn {

void reportMiss(const MissReport& report, int64_t key) {
  if (report.logLine) Logger::LogError("%s", formatText(report.logLine, key).c_str());
  if (report.assertion) {
    // The assertion names the place stored in the report, not this function.
    const std::source_location& lookup = report.lookup;
    reportAssertion(report.assertion, lookup.file_name(), lookup.function_name(), static_cast<int>(lookup.line()));
  }
}

}  // namespace Halvorn
