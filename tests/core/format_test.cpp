#include <gtest/gtest.h>

#include <cmath>
#include <cstdarg>
#include <cstdint>
#include <cstdio>
#include <string>

#include "Classes/Core/Format.h"

using namespace Halvorn;

namespace {

std::string printed(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string printed(const char* format, ...) {
  char text[2048];
  va_list values;
  va_start(values, format);
  std::vsnprintf(text, sizeof text, format, values);
  va_end(values);
  return text;
}

#define EXPECT_AS_PRINTED(...) EXPECT_EQ(formatText(__VA_ARGS__), printed(__VA_ARGS__))

TEST(FormatTest, ShowsRightDirectivesAsPrintfDoes) {
  EXPECT_AS_PRINTED("下载 %d/%d", 12, 200);
  EXPECT_AS_PRINTED("[%5d][%-5d][%05d][%+d][% d][%+05d]", 42, 42, 42, 42, 42, -42);
  EXPECT_AS_PRINTED("[%.3d][%6.3d][%.0d][%5.0d]", 7, 7, 0, 0);
  EXPECT_AS_PRINTED("%i %d %lld %lld", INT32_MAX, INT32_MIN, static_cast<long long>(INT64_MIN), -1LL);
  EXPECT_AS_PRINTED("%u %lu %llu %zu", 4000000000U, 5UL, static_cast<unsigned long long>(UINT64_MAX), size_t{9});
  EXPECT_AS_PRINTED("%x %X %#x %#010x %#x %o %hhx %hx", 48879, 48879, 48879, 48879, 0, 8, -1, -1);
  EXPECT_AS_PRINTED("%x %llx", -1, -1LL);
  EXPECT_AS_PRINTED("[%c][%3c][%-3c]", 'a', 'b', 'c');
  EXPECT_AS_PRINTED("[%s][%8s][%-8s][%.2s][%8.2s]", "侠客", "hero", "hero", "hero", "hero");
  EXPECT_AS_PRINTED("%f %.2f %.0f %8.1f %-8.1f| %08.2f %+.1f % .1f", 1.5, 2.345, 2.5, 3.14, 3.14, -3.14, 1.0, 1.0);
  EXPECT_AS_PRINTED("%e %.2E %g %g %G %.3g %.0g", 12345.678, 0.00012, 1e10, 0.5, 1e-10, 1234.5, 15.0);
  EXPECT_AS_PRINTED("%f %.0f %08f %F %f", 1e300, -0.0, INFINITY, INFINITY, -INFINITY);
  EXPECT_AS_PRINTED("100%% of %s%%", "9");
}

TEST(FormatTest, LeavesWrongDirectivesAsTheyStand) {
  const struct {
    const char* format;
    const char* shown;
  } cases[] = {
      {"%s", "%s"},                                            // a text is asked for, a number comes
      {"%f", "%f"},                                            //
      {"%n", "%n"},                                            // would write to memory
      {"%p", "%p"},                                            //
      {"%*d", "%*d"},                                          //
      {"%2$s", "%2$s"},                                        //
      {"%999999999d", "%999999999d"},                          //
      {"%.99999999999999999999d", "%.99999999999999999999d"},  //
      {"%d %d %s", "7 %d %s"},                                 // more directives than values
      {"%y%d", "%y7"},                                         // what is no directive takes no value
      {"打折50%，%d", "打折50%，7"},                           //
      {"%", "%"},                                              //
      {"%5", "%5"},                                            //
      {"%ll", "%ll"},                                          //
      {"", ""},                                                //
  };
  for (const auto& c : cases) {
    EXPECT_EQ(formatText(c.format, 7), c.shown);
  }
  EXPECT_EQ(formatText("%d %s", "text", "text"), "%d text") << "each value belongs to its own directive";
  EXPECT_EQ(formatText("%s", "%d%n"), "%d%n") << "a value is no format";
}

TEST(FormatTest, ShowsValuesWhole) {
  EXPECT_EQ(formatText("%d", 4000000000U), "4000000000");
  EXPECT_EQ(formatText("%d", int64_t{5000000000}), "5000000000");
  EXPECT_EQ(formatText("%.4s", "侠客行"), "侠") << "no half characters";
}

TEST(FormatTest, KeepsSixteenResults) {
  const char* first = sprintf_sp("%d", 0);
  for (int i = 1; i < 16; ++i) {
    sprintf_sp("%d", i);
  }
  EXPECT_STREQ(first, "0");
  const char* again = sprintf_sp("%s then %s", first, "16");  // a former result may be a value of the next
  EXPECT_EQ(again, first);
  EXPECT_STREQ(again, "0 then 16");

  EXPECT_EQ(std::string(sprintf_sp("%s", std::string(2000, 'x'))), std::string(1023, 'x'));
}

}  // namespace
