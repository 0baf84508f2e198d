#include <gtest/gtest.h>

#include <cmath>
#include <cstdarg>
#include <cstdint>
#include <cstdio>
#include <string>

#include "Classes/Core/Format.h"

using namespace Halvorn;

namespace {

std::string formatWithPrintf(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string formatWithPrintf(const char* format, ...) {
  char text[2048];
  va_list values;
  va_start(values, format);
  std::vsnprintf(text, sizeof text, format, values);
  va_end(values);
  return text;
}

#define EXPECT_SAME_AS_PRINTF(...) EXPECT_EQ(formatText(__VA_ARGS__), formatWithPrintf(__VA_ARGS__))

TEST(FormatTest, ValidDirectivesWorkAsInPrintf) {
  EXPECT_SAME_AS_PRINTF("下载 %d/%d", 12, 200);
  EXPECT_SAME_AS_PRINTF("[%5d][%-5d][%05d][%+d][% d][%+05d]", 42, 42, 42, 42, 42, -42);
  EXPECT_SAME_AS_PRINTF("[%.3d][%6.3d][%.0d][%5.0d]", 7, 7, 0, 0);
  EXPECT_SAME_AS_PRINTF("%i %d %lld %lld", INT32_MAX, INT32_MIN, static_cast<long long>(INT64_MIN), -1LL);
  EXPECT_SAME_AS_PRINTF("%u %lu %llu %zu", 4000000000U, 5UL, static_cast<unsigned long long>(UINT64_MAX), size_t{9});
  EXPECT_SAME_AS_PRINTF("%x %X %#x %#010x %#x %o %hhx %hx", 48879, 48879, 48879, 48879, 0, 8, -1, -1);
  EXPECT_SAME_AS_PRINTF("%x %llx", -1, -1LL);
  EXPECT_SAME_AS_PRINTF("[%c][%3c][%-3c]", 'a', 'b', 'c');
  EXPECT_SAME_AS_PRINTF("[%s][%8s][%-8s][%.2s][%8.2s]", "侠客", "hero", "hero", "hero", "hero");
  EXPECT_SAME_AS_PRINTF("%f %.2f %.0f %8.1f %-8.1f| %08.2f %+.1f % .1f", 1.5, 2.345, 2.5, 3.14, 3.14, -3.14, 1.0, 1.0);
  EXPECT_SAME_AS_PRINTF("%e %.2E %g %g %G %.3g %.0g", 12345.678, 0.00012, 1e10, 0.5, 1e-10, 1234.5, 15.0);
  EXPECT_SAME_AS_PRINTF("%f %.0f %08f %F %f", 1e300, -0.0, INFINITY, INFINITY, -INFINITY);
  EXPECT_SAME_AS_PRINTF("100%% of %s%%", "9");
}

TEST(FormatTest, InvalidDirectivesStayInTheText) {
  constexpr int kValue = 7;
  const struct {
    const char* reason;
    const char* format;
  } cases[] = {
      {"the value is a number", "%s"},
      {"the value is an integer", "%f"},
      {"%n would write to memory", "%n"},
      {"%p is not supported", "%p"},
      {"a width from a value is not supported", "%*d"},
      {"numbered values are not supported", "%2$s"},
      {"the width is too large", "%999999999d"},
      {"the precision is too large", "%.99999999999999999999d"},
      {"the directive is incomplete", "%"},
      {"the directive ends after its width", "%5"},
      {"the directive ends after its length", "%ll"},
      {"the format is empty", ""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(formatText(c.format, kValue), c.format) << c.reason;
  }
}

TEST(FormatTest, EachKnownDirectiveUsesUpOneValue) {
  EXPECT_EQ(formatText("%d %d %s", 7), "7 %d %s") << "There is no value for the second and the third directive.";
  EXPECT_EQ(formatText("%d %s", "wrong type", "text"), "%d text") << "An unsuitable value is used up, too.";
  EXPECT_EQ(formatText("%y %d", 7), "%y 7") << "%y is unknown, so the value is for %d.";
  EXPECT_EQ(formatText("打折50%，%d", 7), "打折50%，7") << "The percent sign after 50 is no directive.";
  EXPECT_EQ(formatText("%s", "%d%n"), "%d%n") << "Directives inside a value have no effect.";
}

TEST(FormatTest, NumbersAreNotTruncatedAndCharactersAreNotSplit) {
  EXPECT_EQ(formatText("%d", 4000000000U), "4000000000");
  EXPECT_EQ(formatText("%d", int64_t{5000000000}), "5000000000");
  EXPECT_EQ(formatText("%.4s", "侠客行"), "侠") << "Two characters would need six bytes instead of four.";
}

// The results of sprintf_sp share 16 buffers, which are used in turn.
TEST(FormatTest, ResultsInSharedBuffersStayValidForFifteenCalls) {
  const char* first = sprintf_sp("first");
  for (int call = 0; call < 15; ++call) {
    sprintf_sp("other");
  }
  EXPECT_STREQ(first, "first");

  const char* next = sprintf_sp("%s and next", first);
  EXPECT_EQ(next, first) << "This call must use the first buffer again.";
  EXPECT_STREQ(next, "first and next") << "The value must be read before its buffer is overwritten.";
}

TEST(FormatTest, ResultsInSharedBuffersAreCutTo1023Characters) {
  const std::string tooLong(2000, 'x');
  EXPECT_EQ(sprintf_sp("%s", tooLong), tooLong.substr(0, 1023));
}

}  // namespace
