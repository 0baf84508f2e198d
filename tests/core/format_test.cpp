/*
 * Checks formatText() and sprintf_sp(), which put typed values into formats in the style of
 * printf. Where both can do the same, snprintf delivers the expected text, so the tests need no
 * handwritten results. Separate tests cover the differences: unsuitable directives stay in the
 * text, large numbers are not cut, and UTF-8 characters stay whole. The last two tests deal with
 * the shared buffers, whose contents are overwritten by later calls.
 */
#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <initializer_list>
#include <string>

#include "Classes/Core/Format.h"

using namespace Halvorn;

namespace {

// The compiler can't check the formats in the following function, because they aren't literals.
#pragma GCC diagnostic ignored "-Wformat-nonliteral"

// Formats the value with each of the formats, and compares the results with those of printf.
template <class Value>
void expectSameAsPrintf(Value value, std::initializer_list<const char*> formats) {
  // Each format must have one directive that suits the type of the value, because snprintf has
  // undefined behaviour otherwise. The template keeps the type, so 5UL arrives as unsigned long.
  for (const char* format : formats) {
    // The longest result here is 1e300 with "%f": 301 digits, the point and six decimals.
    char expected[1024];
    std::snprintf(expected, sizeof expected, format, value);
    EXPECT_EQ(formatText(format, value), expected) << format;
  }
}

TEST(FormatTest, IntegersAreFormattedAsByPrintf) {
  expectSameAsPrintf(42, {"%d", "%5d", "%-5d|", "%05d", "%+d", "% d"});
  expectSameAsPrintf(-42, {"%+05d"});
  expectSameAsPrintf(7, {"%.3d", "%6.3d"});
  // A precision of 0 prints no digit at all for the value 0, so "%5.0d" gives five spaces. "%#x"
  // adds no prefix to a zero.
  expectSameAsPrintf(0, {"%.0d", "%5.0d", "%#x"});
  expectSameAsPrintf(8, {"%o"});
  // The width includes the prefix: "%#010x" gives "0x0000beef".
  expectSameAsPrintf(0xBEEF, {"%x", "%X", "%#x", "%#010x"});
}

TEST(FormatTest, IntegersOfAllSizesAreFormattedAsByPrintf) {
  expectSameAsPrintf(INT32_MAX, {"%i"});
  expectSameAsPrintf(INT32_MIN, {"%d"});
  expectSameAsPrintf(LLONG_MIN, {"%lld"});
  expectSameAsPrintf(4000000000U, {"%u"});
  expectSameAsPrintf(5UL, {"%lu"});
  expectSameAsPrintf(ULLONG_MAX, {"%llu"});
  expectSameAsPrintf(size_t{9}, {"%zu"});
  // The length in the directive cuts the value: -1 becomes ffffffff, ffff and ff.
  expectSameAsPrintf(-1, {"%x", "%hx", "%hhx"});
  expectSameAsPrintf(-1LL, {"%lld", "%llx"});
}

TEST(FormatTest, FractionsAreFormattedAsByPrintf) {
  expectSameAsPrintf(2.345, {"%f", "%.2f", "%8.1f", "%-8.1f|", "%+.1f", "% .1f"});
  expectSameAsPrintf(-3.14, {"%08.2f"});
  // 2.5 lies exactly between two integers and is rounded to the even one, 2.
  expectSameAsPrintf(2.5, {"%.0f", "%g"});
  expectSameAsPrintf(-0.0, {"%.0f"});
  expectSameAsPrintf(1e300, {"%f"});
  // Infinity is padded with spaces even if the format asks for zeros.
  expectSameAsPrintf(INFINITY, {"%08f", "%F"});
  expectSameAsPrintf(-INFINITY, {"%f"});
}

TEST(FormatTest, ExponentsAreFormattedAsByPrintf) {
  expectSameAsPrintf(12345.678, {"%e", "%.3g"});
  expectSameAsPrintf(1e10, {"%g"});
  expectSameAsPrintf(1e-10, {"%.2E", "%G"});
  // A precision of 0 counts as 1 for %g. One digit is too few for 15, so the exponent form is
  // used: "2e+01".
  expectSameAsPrintf(15.0, {"%.0g"});
}

TEST(FormatTest, TextsAreFormattedAsByPrintf) {
  expectSameAsPrintf("侠客", {"%s"});
  // "%8.2s" first cuts the text to "he" and then pads it to eight characters.
  expectSameAsPrintf("hero", {"%8s", "%-8s|", "%.2s", "%8.2s"});
  expectSameAsPrintf('a', {"%c", "%3c", "%-3c|"});
}

TEST(FormatTest, ValuesReplaceTheirDirectivesInOrder) { EXPECT_EQ(formatText("下载 %d/%d", 12, 200), "下载 12/200"); }

TEST(FormatTest, TwoPercentSignsStandForOne) { EXPECT_EQ(formatText("100%% of %s%%", "9"), "100% of 9%"); }

// There is a value for each format, so a directive stays only for the reason given. The whole
// format must come back unchanged, including width and length.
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
  };
  for (const auto& c : cases) {
    EXPECT_EQ(formatText(c.format, kValue), c.format) << c.reason;
  }
}

TEST(FormatTest, AnEmptyFormatGivesAnEmptyText) { EXPECT_EQ(formatText("", /*unusedValue=*/7), ""); }

// A known directive takes a value even if it can't use it, and an unknown one takes none. This
// keeps the later directives matched to their values.
TEST(FormatTest, EachKnownDirectiveUsesUpOneValue) {
  EXPECT_EQ(formatText("%d %d %s", 7), "7 %d %s") << "There is no value for the second and the third directive.";
  EXPECT_EQ(formatText("%d %s", "wrong type", "text"), "%d text") << "An unsuitable value is used up, too.";
  EXPECT_EQ(formatText("%y %d", 7), "%y 7") << "%y is unknown, so the value is for %d.";
  EXPECT_EQ(formatText("打折50%，%d", 7), "打折50%，7") << "The percent sign after 50 is no directive.";
  EXPECT_EQ(formatText("%s", "%d%n"), "%d%n") << "Directives inside a value have no effect.";
}

// formatText() knows the type of the value, so "%d" doesn't force it into an int. The precision of
// "%s" counts bytes, but the cut moves back to the end of a whole character.
TEST(FormatTest, NumbersAreNotTruncatedAndCharactersAreNotSplit) {
  EXPECT_EQ(formatText("%d", 4000000000U), "4000000000");
  EXPECT_EQ(formatText("%d", int64_t{5000000000}), "5000000000");
  EXPECT_EQ(formatText("%.4s", "侠客行"), "侠") << "Two characters would need six bytes instead of four.";
}

// The results of sprintf_sp share 16 buffers, which are used in turn.
TEST(FormatTest, ResultsInSharedBuffersStayValidForFifteenCalls) {
  const char* first = sprintf_sp("first");
  // Together with the first call, these are 16 calls, one for each buffer. The next call therefore
  // starts over with the first buffer.
  for (int call = 0; call < 15; ++call) {
    sprintf_sp("other");
  }
  EXPECT_STREQ(first, "first");

  // Here the same memory is both the value and the target.
  const char* next = sprintf_sp("%s and next", first);
  EXPECT_EQ(next, first) << "This call must use the first buffer again.";
  EXPECT_STREQ(next, "first and next") << "The value must be read before its buffer is overwritten.";
}

// Longer results lose their end, unlike those of formatText(), which returns a string of its own.
TEST(FormatTest, ResultsInSharedBuffersAreCutTo1023Characters) {
  const std::string tooLong(2000, 'x');
  EXPECT_EQ(sprintf_sp("%s", tooLong), tooLong.substr(0, 1023));
}

}  // namespace
