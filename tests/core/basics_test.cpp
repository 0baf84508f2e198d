#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "Classes/Core/Charset.h"
#include "Classes/Core/Exception.h"
#include "Classes/Core/Memory.h"
#include "engine/Log.h"

using namespace Halvorn;

namespace {

TEST(ExceptionTest, TellsItsNameAndMessage) {
  EXPECT_EQ(IOException(7).displayText(), "I/O error");
  EXPECT_EQ(IOException(7).code(), 7);
  EXPECT_STREQ(IOException("x").what(), "I/O error");
  EXPECT_EQ(RuntimeException("x", "", 1).displayText(), "Runtime exception: x");
  EXPECT_EQ(LogicException("x", "y", 1).displayText(), "Logic exception: x: y");
  EXPECT_NE(std::string(IOException().className()).find("IOException"), std::string::npos);

  Exception growing;
  growing.extendedMessage("");
  EXPECT_EQ(growing.displayText(), "Exception");
  growing.extendedMessage("a");
  growing.extendedMessage("b");
  EXPECT_EQ(growing.message(), "a: b");
}

TEST(ExceptionTest, KeepsItsClassWhenCopied) {
  auto outer = std::make_unique<RuntimeException>("outer", IOException("inner", 3), 4);
  const std::unique_ptr<Exception> copy = outer->clone();
  outer.reset();
  EXPECT_EQ(copy->code(), 4);
  ASSERT_NE(copy->nested(), nullptr);
  EXPECT_EQ(copy->nested()->displayText(), "I/O error: inner");
  EXPECT_THROW(copy->rethrow(), RuntimeException);
  EXPECT_THROW(copy->nested()->rethrow(), IOException);
}

TEST(MemoryTest, CopiesTextsWithinTheirPlaces) {
  char field[8];
  appMemset(field, '#', sizeof field);
  appStrcpy(field, "abcdef", 4);
  EXPECT_EQ(std::string(field, 8), std::string("abc\0####", 8));
  appStrcpy(field, "侠客行");  // 9 bytes
  EXPECT_EQ(std::string(field, 8), std::string("侠客\0\0", 8));
  appStrcpy(field, "a");
  EXPECT_EQ(std::string(field, 8), std::string("a\0\0\0\0\0\0\0", 8));

  appMemset(field, '#', sizeof field);
  appSafeStrcpy(field, "abcdef", 4);
  EXPECT_EQ(std::string(field, 8), std::string("abcd\0###", 8));

  EXPECT_EQ(appMemIsZero(field, 0), 1);
  EXPECT_EQ(appMemIsZero(field + 4, 1), 1);
  EXPECT_EQ(appMemIsZero(field + 4, 2), 0);
}

TEST(CharsetTest, ConvertsBetweenUtf8AndCharacters) {
  const struct {
    const char* utf8;
    const char32_t* characters;
  } right[] = {{"", U""}, {"a", U"a"}, {"é", U"é"}, {"中文", U"中文"}, {"a😀b", U"a😀b"}};
  for (const auto& c : right) {
    EXPECT_EQ(ConvertUtf8ToUnicode(c.utf8), c.characters) << c.utf8;
    EXPECT_EQ(ConvertUnicodeToUtf8(c.characters), c.utf8);
  }
  const struct {
    const char* utf8;
    const char32_t* characters;
  } broken[] = {
      {"a\x80z", U"az"},                // a stray continuation
      {"a\xE4\xB8", U"a"},              // cut at the end
      {"\xE4z", U"z"},                  // cut by the next character
      {"\xC0\xAFz", U"z"},              // longer than needed
      {"\xED\xA0\x80z", U"z"},          // half a pair
      {"\xF8\x88\x80\x80\x80z", U"z"},  // of no character
  };
  for (const auto& c : broken) {
    EXPECT_EQ(ConvertUtf8ToUnicode(c.utf8), c.characters);
  }
}

TEST(CharsetTest, ReportsAMissingText) {
  std::vector<std::string> logged;
  engine::setLogSink([&](const std::string& line) { logged.push_back(line); });
  EXPECT_EQ(ConvertUtf8ToUnicode(nullptr), U"");
  engine::setLogSink({});
  ASSERT_EQ(logged.size(), 2u);
  EXPECT_EQ(logged[0], "Assert failed: ConvertUtf8ToUnicode putf8");
  EXPECT_NE(logged[1].find("Charset.cpp function:ConvertUtf8ToUnicode line:"), std::string::npos) << logged[1];
}

TEST(CharsetTest, StepsOverWholeCharacters) {
  const std::string text = "a\xC3\xA9中😀\xFE!";
  std::vector<long> steps;
  for (const char* at = text.c_str(); *at;) {
    const char* next = utf8_next_char(at);
    steps.push_back(next - at);
    at = next;
  }
  EXPECT_EQ(steps, (std::vector<long>{1, 2, 3, 4, 1, 1}));
  const char* cut = "\xF0\x9F";
  EXPECT_EQ(utf8_next_char(cut), cut + 2) << "the end of the text is the end";
}

TEST(CharsetTest, ConvertsInTheChineseLocale) {
  initializeCharset();
  wchar_t wide[8] = {};
  EXPECT_EQ(appAnsiToUnicode(wide, "中a", 8), 2);
  EXPECT_EQ(std::wstring(wide), L"中a");
  char narrow[8] = {};
  EXPECT_EQ(appUnicodeToAnsi(narrow, wide, 8), 4);
  EXPECT_STREQ(narrow, "中a");
  EXPECT_EQ(appAnsiToUnicode(wide, "\xFF", 8), -1);
}

}  // namespace
