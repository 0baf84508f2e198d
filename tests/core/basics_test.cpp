/*
 * Checks the small helpers under Classes/Core: exceptions, C-style copying of texts and memory,
 * and conversions between UTF-8, code points and wide strings. The tests don't depend on each
 * other and need no files, so they use plain TEST instead of a fixture. Several of them fill the
 * target with a marker or look at raw bytes, because a comparison of C strings would stop at the
 * first zero and hide what follows. The one test that listens to the log replaces the global log
 * sink and must take it away again itself.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "Classes/Core/Charset.h"
#include "Classes/Core/Exception.h"
#include "Classes/Core/Memory.h"
#include "engine/Log.h"

using namespace Halvorn;

namespace {

// The display text joins the name of the class, the message and the argument with ": ". An empty
// argument adds no separator, so "disk full" isn't followed by a colon.
TEST(ExceptionTest, OnlyTheDisplayTextContainsTheMessageWithItsArgument) {
  const LogicException exception("no such file", /*argument=*/"a.txt");
  EXPECT_EQ(exception.displayText(), "Logic exception: no such file: a.txt");
  EXPECT_STREQ(exception.what(), "Logic exception");
  EXPECT_EQ(RuntimeException("disk full", /*argument=*/"").displayText(), "Runtime exception: disk full");
}

// With a code but no message, the display text is the bare name of the class. Code that wants to
// show the 7 has to ask code() for it.
TEST(ExceptionTest, CodeIsNotPartOfTheDisplayText) {
  const IOException exception(/*code=*/7);
  EXPECT_EQ(exception.code(), 7);
  EXPECT_EQ(exception.displayText(), "I/O error");
}

TEST(ExceptionTest, ClassNameContainsTheNameOfTheCppClass) {
  EXPECT_THAT(IOException().className(), testing::HasSubstr("IOException")) << "The compiler may add other characters.";
}

// The first text that isn't empty becomes the message, and a later one follows after ": ". An
// empty text added to an empty message must leave no separator behind.
TEST(ExceptionTest, TextsCanBeAppendedToTheMessage) {
  Exception extended;
  extended.extendedMessage("");
  EXPECT_EQ(extended.displayText(), "Exception") << "There is no message yet, only the name of the class.";
  extended.extendedMessage("a");
  extended.extendedMessage("b");
  EXPECT_EQ(extended.message(), "a: b");
}

// The clone is held by a pointer to the base class. rethrow() must nevertheless throw the derived
// class, at both levels, so that handlers for RuntimeException or IOException still match. A copy
// reduced to the base class would fail here.
TEST(ExceptionTest, ClonesKeepTheClassTheCodeAndTheNestedException) {
  constexpr int kCode = 4;
  auto original = std::make_unique<RuntimeException>("outer", IOException("inner"), kCode);
  const std::unique_ptr<Exception> copy = original->clone();
  original.reset();  // the copy must not need it

  EXPECT_EQ(copy->code(), kCode);
  // ASSERT ends the test here on null, because the lines below use the pointer.
  ASSERT_NE(copy->nested(), nullptr);
  EXPECT_EQ(copy->nested()->displayText(), "I/O error: inner");
  EXPECT_THROW(copy->rethrow(), RuntimeException);
  EXPECT_THROW(copy->nested()->rethrow(), IOException);
}

// Returns the bytes with a dot in place of each zero.
std::string withDotsForZeros(std::string bytes) {
  // With dots, the expected bytes can be written as an ordinary literal, which would otherwise end
  // at its first zero.
  std::ranges::replace(bytes, '\0', '.');
  return bytes;
}

// The size counts the final zero: with 4, three letters and the zero are written, and the last
// four bytes keep their marker.
TEST(MemoryTest, StrcpyWritesAtMostTheGivenSizeIncludingAFinalZero) {
  std::string target = "########";
  appStrcpy(target.data(), "abcdef", /*size=*/4);
  EXPECT_EQ(withDotsForZeros(target), "abc.####");
}

// Here the count leaves out the final zero: with 4, five bytes are written. The target therefore
// needs room for count + 1 bytes, unlike with appStrcpy.
TEST(MemoryTest, SafeStrcpyWritesAFinalZeroAfterTheGivenNumberOfCharacters) {
  std::string target = "########";
  appSafeStrcpy(target.data(), "abcdef", /*count=*/4);
  EXPECT_EQ(withDotsForZeros(target), "abcd.###");
}

// Without a size argument, the size of the array counts, here 8. One byte is for the final zero,
// and the seven others hold two characters of three bytes; the rest becomes zero.
TEST(MemoryTest, StrcpyCopiesWholeCharactersAndFillsTheArrayWithZeros) {
  char array[8];
  appMemset(array, '#', sizeof array);
  appStrcpy(array, "侠客行");
  EXPECT_EQ(withDotsForZeros({array, sizeof array}), "侠客..") << "Each character has three bytes, so only two fit.";
  // The array still holds six bytes of the longer text, so this call shows that the old rest is
  // cleared, too.
  appStrcpy(array, "a");
  EXPECT_EQ(withDotsForZeros({array, sizeof array}), "a.......");
}

TEST(MemoryTest, MemoryIsZeroIfAllItsBytesAreZero) {
  const char bytes[] = {'\0', 'x'};
  // The pointer is at the 'x', so a function that read a byte in spite of the size 0 would return
  // 0.
  EXPECT_EQ(appMemIsZero(bytes + 1, 0), 1) << "If there are no bytes, none of them differs from zero.";
  EXPECT_EQ(appMemIsZero(bytes, 1), 1);
  EXPECT_EQ(appMemIsZero(bytes, 2), 0);
}

TEST(CharsetTest, TextsAreConvertedBetweenUtf8AndCodePoints) {
  const struct {
    const char* utf8;
    // Code points have 32 bits, so the emoji is one element here, although it has four bytes in
    // UTF-8.
    const char32_t* codePoints;
  } validTexts[] = {{"", U""}, {"a", U"a"}, {"é", U"é"}, {"中文", U"中文"}, {"a😀b", U"a😀b"}};
  for (const auto& text : validTexts) {
    EXPECT_EQ(ConvertUtf8ToUnicode(text.utf8), text.codePoints) << text.utf8;
    EXPECT_EQ(ConvertUnicodeToUtf8(text.codePoints), text.utf8);
  }
}

// Decoding continues after the invalid bytes. A first byte must not swallow a following byte that
// doesn't continue it: in "\xE4z", the z is kept.
TEST(CharsetTest, InvalidBytesAreLeftOutWhenUtf8IsConverted) {
  const struct {
    const char* fault;
    const char* utf8;
    const char32_t* validPart;
  } invalidTexts[] = {
      {"continuation byte without a first byte", "a\x80z", U"az"},
      {"incomplete character at the end", "a\xE4\xB8", U"a"},
      {"incomplete character before another one", "\xE4z", U"z"},
      {"character with more bytes than necessary", "\xC0\xAFz", U"z"},
      {"half of a surrogate pair", "\xED\xA0\x80z", U"z"},
      {"character of five bytes", "\xF8\x88\x80\x80\x80z", U"z"},
  };
  for (const auto& text : invalidTexts) {
    EXPECT_EQ(ConvertUtf8ToUnicode(text.utf8), text.validPart) << text.fault;
  }
}

TEST(CharsetTest, ConversionOfNullIsLogged) {
  std::vector<std::string> logged;
  // The sink refers to the local list, so it has to be removed before the list is destroyed.
  engine::setLogSink([&](const std::string& line) { logged.push_back(line); });
  EXPECT_EQ(ConvertUtf8ToUnicode(nullptr), U"");
  engine::setLogSink({});
  ASSERT_EQ(logged.size(), 2u) << "One line for the failed check, and one for its place in the code.";
  EXPECT_EQ(logged[0], "Assert failed: ConvertUtf8ToUnicode putf8");
  // The line number itself isn't compared, because it changes with edits of Charset.cpp.
  EXPECT_NE(logged[1].find("Charset.cpp function:ConvertUtf8ToUnicode line:"), std::string::npos) << logged[1];
}

TEST(CharsetTest, NextCharSkipsWholeCharacters) {
  const std::string text = "aé中😀\xFE!";  // \xFE is no valid character, and counts as one byte
  std::vector<long> characterSizes;
  for (const char* character = text.c_str(); *character;) {
    const char* next = utf8_next_char(character);
    characterSizes.push_back(next - character);
    character = next;
  }
  EXPECT_EQ(characterSizes, (std::vector<long>{1, 2, 3, 4, 1, 1}));

  // The first byte announces four bytes, but only two are there. The result must point to the
  // final zero, otherwise a loop like the one above would run past the end.
  const char* incomplete = "\xF0\x9F";
  EXPECT_EQ(utf8_next_char(incomplete), incomplete + 2) << "The function must not skip the end of the text.";
}

TEST(CharsetTest, TextsAreConvertedBetweenMultibyteAndWideStrings) {
  // Room for the longest text here, which is three bytes, one byte and the final zero.
  constexpr int kSize = 8;
  constexpr int kInvalidText = -1;  // result of both functions instead of the text's length
  initializeCharset();
  wchar_t wide[kSize] = {};
  EXPECT_EQ(appAnsiToUnicode(wide, "中a", kSize), 2) << "The text has two characters.";
  EXPECT_EQ(std::wstring(wide), L"中a");
  char narrow[kSize] = {};
  EXPECT_EQ(appUnicodeToAnsi(narrow, wide, kSize), 4) << "The Chinese character has three bytes.";
  EXPECT_STREQ(narrow, "中a");
  // The byte 0xFF never occurs in UTF-8, so the text can't be converted.
  EXPECT_EQ(appAnsiToUnicode(wide, "\xFF", kSize), kInvalidText);
}

}  // namespace
