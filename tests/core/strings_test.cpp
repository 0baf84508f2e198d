#include "Classes/Core/Strings.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Classes/Core/Config.h"
#include "engine/PropertyList.h"
#include "tests/core/Fixture.h"
#include "tests/support/Places.h"

using namespace Halvorn;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class StringsTest : public test::CoreTest {
 protected:
  using Texts = std::map<int, std::string>;  // by id

  // Replaces the string table.
  void readTable(const Texts& texts) { readTable(texts, texts.rbegin()->first); }
  // The game reads only the texts up to the highest id.
  void readTable(const Texts& texts, int highestId) {
    std::string entries = "<key>Number</key><integer>" + std::to_string(highestId) + "</integer>";
    for (const auto& [id, text] : texts) {
      entries += "<key>" + std::to_string(id) + "</key><string>" + text + "</string>";
    }
    folder.write(kStringTableFile, "<plist><dict>" + entries + "</dict></plist>");
    initializeGameString();
  }
};

TEST_F(StringsTest, TextsCanReferToOtherTexts) {
  readTable({{1, "最后"}, {2, "#1"}, {3, "#"}, {4, "#1级"}});
  EXPECT_STREQ(GameString(2), "最后") << "\"#1\" refers to text 1.";
  EXPECT_STREQ(GameString(3), "#") << "A reference needs a number.";
  EXPECT_STREQ(GameString(4), "#1级") << "A reference must have no other characters.";
}

TEST_F(StringsTest, ValuesAreInsertedIntoTextsAndReferences) {
  readTable({{1, "%d级开启"}, {2, "#1"}});
  EXPECT_EQ(gameText(1, 30), "30级开启");
  EXPECT_EQ(gameText(2, 30), "30级开启");
}

TEST_F(StringsTest, MissingTextsAreEmpty) {
  readTable({{1, ""}, {3, "text"}});
  EXPECT_STREQ(GameString(0), "") << "The id 0 stands for no text.";
  EXPECT_STREQ(GameString(1), "") << "The table has an empty text with this id.";
  EXPECT_STREQ(GameString(2), "") << "The table has no text with this id.";
  EXPECT_THAT(logged, IsEmpty()) << "None of these ids is an error.";
}

// Apart from its texts, the table states the highest id that the game may use.
TEST_F(StringsTest, IdsAboveTheHighestOneReturnAnErrorTextAndAreLogged) {
  readTable({{1, "text"}, {2, "beyond the highest id"}}, /*highestId=*/1);
  EXPECT_STREQ(GameString(2), "error string");
  EXPECT_STREQ(GameString(UINT32_MAX), "error string");
  EXPECT_THAT(logged, ElementsAre("gamestring error id = 2", "gamestring error id = 4294967295"));
}

TEST_F(StringsTest, EarlierTextsStayValidWhenTheTableIsReadAgain) {
  readTable({{1, "old"}});
  const char* old = GameString(1);
  readTable({{1, "new"}});
  EXPECT_STREQ(old, "old");
  EXPECT_STREQ(GameString(1), "new");
}

TEST_F(StringsTest, ADamagedFileDoesNotReplaceTheTable) {
  readTable({{1, "text"}});
  folder.write(kStringTableFile, "<plist><dict><key>incomplete");
  initializeGameString();
  EXPECT_STREQ(GameString(1), "text");
}

TEST_F(StringsTest, TableWithANegativeHighestIdHasNoTexts) {
  readTable({}, /*highestId=*/-1);
  EXPECT_STREQ(GameString(1), "error string");
}

// Checks the string table of the game.
class StringTableTest : public testing::Test {
 protected:
  StringTableTest() {
    engine::files::setRoots({kSourceFolder + "/content"});
    table = engine::PropertyList::load(kStringTableFile);
  }

  // Returns the ids of all texts in the order of the file. Unlike `table`, the result contains duplicates.
  static std::vector<int> idsInFile() {
    const std::string keyTag = "<key>", xml = engine::files::readText(kStringTableFile).value_or("");
    std::vector<int> ids;
    for (size_t at = xml.find(keyTag); at != xml.npos; at = xml.find(keyTag, at + 1)) {
      const int id = std::atoi(xml.c_str() + at + keyTag.size());
      if (id != 0) ids.push_back(id);  // only the entry "Number" has no id
    }
    return ids;
  }

  // Returns the values in declarations such as "a = 12;" and "b = {12, 13};". Other numbers don't count, such as the
  // size in "std::array<int, 4>". A value of 0 doesn't count either, because it stands for no text.
  static std::vector<int> valuesIn(const std::string& declarations) {
    const std::string digits = "0123456789", charactersBefore = " {", charactersAfter = ",;}";
    std::vector<int> values;
    size_t end = 0;
    for (size_t begin = declarations.find_first_of(digits); begin < declarations.size();
         begin = declarations.find_first_of(digits, end)) {
      end = std::min(declarations.find_first_not_of(digits, begin), declarations.size());
      const int number = std::atoi(declarations.c_str() + begin);
      const bool beginsValue = begin > 0 && charactersBefore.find(declarations[begin - 1]) != std::string::npos;
      const bool endsValue = end < declarations.size() && charactersAfter.find(declarations[end]) != std::string::npos;
      if (beginsValue && endsValue && number != 0) values.push_back(number);
    }
    return values;
  }

  // Returns the ids of the texts that the code uses, each with the path of a file that uses it. The files declare the
  // ids in a namespace `texts`.
  static std::map<int, std::string> idsInCode() {
    std::map<int, std::string> filesById;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/Classes")) {
      if (entry.path().extension() != ".cpp") continue;
      const std::string code = engine::files::readText(entry.path()).value_or("");
      const size_t begin = std::min(code.find("namespace texts {"), code.size());
      const std::string declarations = code.substr(begin, code.find("\n}", begin) - begin);
      for (const int id : valuesIn(declarations)) {
        filesById[id] = entry.path();
      }
    }
    return filesById;
  }

  // Returns the texts in all layouts, each with the path of its layout.
  static std::vector<std::pair<std::string, std::string>> textsInLayouts() {
    std::vector<std::pair<std::string, std::string>> texts;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/content/layout")) {
      if (entry.path().extension() != ".layout") continue;
      const std::string xml = engine::files::readText(entry.path()).value_or("");
      for (const std::string attribute : {" text=\"", " textPressed=\"", " textDisabled=\"", " placeholder=\""}) {
        for (size_t at = xml.find(attribute); at != xml.npos; at = xml.find(attribute, at + 1)) {
          const size_t begin = at + attribute.size();
          texts.emplace_back(entry.path(), xml.substr(begin, xml.find('"', begin) - begin));
        }
      }
    }
    return texts;
  }

  static bool isReference(const std::string& text) { return text.starts_with('#'); }
  // Returns whether the text has letters or Chinese characters.
  static bool containsWords(const std::string& text) {
    return std::ranges::any_of(text, [](char c) {
      const bool beginsChineseCharacter = c >= '\xE4' && c <= '\xE9';
      return std::isalpha(static_cast<unsigned char>(c)) || beginsChineseCharacter;
    });
  }

  engine::PropertyList table;
};

// Players see only one of two texts with the same id. Equal ids can result when branches are merged.
TEST_F(StringTableTest, IdsAreUniqueAndInAscendingOrder) {
  int previousId = 0;
  for (const int id : idsInFile()) {
    EXPECT_GT(id, previousId);
    previousId = id;
  }
}

// The game reads only the ids up to the value of the entry "Number".
TEST_F(StringTableTest, GameReadsAllTexts) {
  const std::vector<int> ids = idsInFile();
  ASSERT_FALSE(ids.empty());
  EXPECT_LE(std::ranges::max(ids), table["Number"].integer());
}

// An entry such as "#12" refers to text 12. The game doesn't follow a reference to another reference.
TEST_F(StringTableTest, EachEntryIsATextOrRefersToOne) {
  for (const auto& [key, value] : table.entries()) {
    const std::string& entry = value.text();
    const std::string& text = isReference(entry) ? table[entry.substr(1)].text() : entry;
    EXPECT_FALSE(text.empty() || isReference(text)) << "Entry " << key << ": \"" << entry << '"';
  }
}

// If two entries had the same text, somebody who changes one of them could forget the other. So one of them must be a
// reference such as "#12".
TEST_F(StringTableTest, EachTextIsWrittenOnlyOnce) {
  std::map<std::string, std::string> keysByText;
  for (const auto& [key, value] : table.entries()) {
    if (isReference(value.text())) continue;
    const auto& [earlier, isNew] = keysByText.emplace(value.text(), key);
    EXPECT_TRUE(isNew) << "Entry " << key << " has the same text as " << earlier->second << ". Write #"
                       << earlier->second << " instead.";
  }
}

// Layouts refer to texts of the string table ("#12"), so that all words are in one file. A text in a layout itself may
// consist only of punctuation and digits.
TEST_F(StringTableTest, LayoutsContainNoWordsOfTheirOwn) {
  const auto texts = textsInLayouts();
  EXPECT_GT(texts.size(), 500u) << "The search must find the texts.";
  for (const auto& [layout, text] : texts) {
    EXPECT_TRUE(isReference(text) || !containsWords(text)) << layout << ": " << text;
  }
}

// If a text is missing, the player sees an empty one.
TEST_F(StringTableTest, ContainsAllTextsThatTheCodeUses) {
  const std::map<int, std::string> usedTexts = idsInCode();
  EXPECT_GT(usedTexts.size(), 500u) << "The search must find the ids.";
  for (const auto& [id, file] : usedTexts) {
    EXPECT_FALSE(table[std::to_string(id)].text().empty()) << file << " uses the missing text " << id;
  }
}

// A CCharBuffer stores many texts in one *pool* of this size, in bytes. If a text doesn't fit, it adds another pool.
constexpr int32_t kPoolSize = 1 << 20;

// Fills the first pool, except for the space that this text needs. Returns the address of this space.
const char* fillFirstPoolExceptFor(std::string_view text, CCharBuffer& buffer) {
  constexpr int32_t kFinalZeros = 2;  // after each text
  constexpr int32_t kAlwaysFree = 1;  // at the end of each pool
  const int32_t freeBytes = static_cast<int32_t>(text.size()) + kFinalZeros + kAlwaysFree;
  return buffer.newContent(kPoolSize - freeBytes - kFinalZeros) + kPoolSize - freeBytes;
}

TEST(CharBufferTest, TextsGoToTheFirstPoolWithEnoughSpace) {
  CCharBuffer buffer;
  const char* spaceInFirstPool = fillFirstPoolExceptFor("short", buffer);
  const char* longer = buffer.copyContent("longer");
  const char* fitting = buffer.copyContent("short");
  EXPECT_EQ(fitting, spaceInFirstPool) << "The longer text must be in another pool.";
  EXPECT_STREQ(longer, "longer");
  EXPECT_STREQ(fitting, "short");
}

TEST(CharBufferTest, EmptyContentsAreNull) {
  CCharBuffer buffer;
  EXPECT_EQ(buffer.copyContent(""), nullptr);
  EXPECT_EQ(buffer.copyContent(static_cast<const char*>(nullptr)), nullptr);
  EXPECT_EQ(buffer.newContent(0), nullptr);
}

TEST(CharBufferTest, TextsCanBeLargerThanAPool) {
  CCharBuffer buffer;
  const std::string large(2 * kPoolSize, 'x');
  EXPECT_EQ(buffer.copyContent(large), large);
}

// Like each text in the buffer, the content is followed by two more zeros.
TEST(CharBufferTest, NewContentOfAnySizeConsistsOfZeros) {
  constexpr int32_t kSmall = 10, kAsLargeAsAPool = kPoolSize, kFinalZeros = 2;
  CCharBuffer buffer;
  for (const int32_t size : {kSmall, kAsLargeAsAPool}) {
    const char* content = buffer.newContent(size);
    EXPECT_EQ(std::string(content, size + kFinalZeros), std::string(size + kFinalZeros, '\0')) << size << " bytes";
  }
}

}  // namespace
