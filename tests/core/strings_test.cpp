#include "Classes/Core/Strings.h"

#include <cstring>
#include <filesystem>
#include <map>
#include <string>

#include "Classes/Core/Config.h"
#include "engine/PropertyList.h"
#include "tests/core/Fixture.h"
#include "tests/support/Places.h"

using namespace Halvorn;
using testing::ElementsAre;

namespace {

class StringsTest : public test::CoreTest {
 protected:
  // Replaces the string table. The game reads only the ids up to the number in the entry "Number".
  void readTable(const std::string& entries) {
    folder.write(kStringTableFile, "<plist><dict>" + entries + "</dict></plist>");
    initializeGameString();
  }
  static std::string entry(const std::string& key, const std::string& text) {
    return "<key>" + key + "</key><string>" + text + "</string>";
  }
  static std::string highestId(int id) { return "<key>Number</key><integer>" + std::to_string(id) + "</integer>"; }
};

TEST_F(StringsTest, TextsCanReferToOtherTexts) {
  // Text 3 is missing, and the highest id is 8.
  readTable(entry("Number", "8") + entry("1", "%d级开启") + entry("2", "") + entry("4", "最后") + entry("5", "#4") +
            entry("6", "#1") + entry("7", "#") + entry("8", "#2级") + entry("9", "beyond the highest id"));
  EXPECT_EQ(gameText(1, 30), "30级开启");
  EXPECT_STREQ(GameString(4), "最后");
  EXPECT_STREQ(GameString(5), "最后") << "\"#4\" refers to text 4.";
  EXPECT_EQ(gameText(6, 30), "30级开启") << "\"#1\" refers to text 1.";
  EXPECT_STREQ(GameString(7), "#");
  EXPECT_STREQ(GameString(8), "#2级") << "Only a number sign and a number are a reference.";
  for (const uint32_t emptyOrMissing : {0, 2, 3}) {
    EXPECT_STREQ(GameString(emptyOrMissing), "") << emptyOrMissing;
  }
  EXPECT_TRUE(logged.empty());

  EXPECT_STREQ(GameString(9), "error string");
  EXPECT_STREQ(GameString(UINT32_MAX), "error string");
  EXPECT_THAT(logged, ElementsAre("gamestring error id = 9", "gamestring error id = 4294967295"))
      << "Ids above the highest one must be logged.";
}

TEST_F(StringsTest, EarlierTextsStayValidWhenTheTableIsReadAgain) {
  readTable(highestId(1) + entry("1", "old"));
  const char* old = GameString(1);
  readTable(highestId(1) + entry("1", "new"));
  EXPECT_STREQ(old, "old");
  EXPECT_STREQ(GameString(1), "new");

  folder.write(kStringTableFile, "<plist><dict><key>incomplete");
  initializeGameString();
  EXPECT_STREQ(GameString(1), "new") << "A damaged file must not replace the table.";
}

TEST_F(StringsTest, TableWithANegativeHighestIdHasNoTexts) {
  readTable(highestId(-1));
  EXPECT_STREQ(GameString(1), "error string");
}

// Checks the string table of the game.
class StringTableTest : public testing::Test {
 protected:
  StringTableTest() {
    engine::files::setRoots({kSourceFolder + "/content"});
    table = engine::PropertyList::load(kStringTableFile);
  }

  engine::PropertyList table;
};

// Players see only one of two texts with the same id. Equal ids can result when branches are merged.
TEST_F(StringTableTest, IdsAreUniqueAndInAscendingOrder) {
  const std::string keyTag = "<key>";
  const std::string xml = engine::files::readText(kStringTableFile).value_or("");
  size_t entryCount = 0;
  int previousId = -1;
  for (size_t at = xml.find(keyTag); at != std::string::npos; at = xml.find(keyTag, at + 1)) {
    const int id = std::atoi(xml.c_str() + at + keyTag.size());  // 0 for the first entry, "Number"
    EXPECT_GT(id, previousId);
    previousId = id;
    ++entryCount;
  }
  EXPECT_GT(entryCount, 1u) << "The search must find the texts.";
  EXPECT_EQ(table.entries().size(), entryCount) << "No entry may replace another one.";
}

TEST_F(StringTableTest, NoIdIsHigherThanTheEntryNumber) {
  for (const auto& [key, value] : table.entries()) {
    EXPECT_TRUE(key == "Number" || std::stoi(key) <= table["Number"].integer())
        << "Players don't see text " << key << ", because the game reads only the ids up to \"Number\".";
  }
}

// If two entries had the same text, somebody who changes one of them could forget the other. So one of them must be a
// reference such as "#12".
TEST_F(StringTableTest, EachTextIsWrittenOnlyOnce) {
  std::map<std::string, std::string> keysByText;
  for (const auto& [key, value] : table.entries()) {
    const std::string& text = value.text();
    EXPECT_FALSE(text.empty()) << key;
    if (text.starts_with('#')) {
      const std::string& target = table[text.substr(1)].text();
      EXPECT_FALSE(target.empty() || target.starts_with('#'))
          << "Entry " << key << " refers to " << text << ", which is missing or a reference itself.";
    } else {
      const auto& [earlier, isNew] = keysByText.emplace(text, key);
      EXPECT_TRUE(isNew) << "Entry " << key << " has the same text as " << earlier->second << ". Write #"
                         << earlier->second << " instead.";
    }
  }
}

// Layouts refer to texts of the string table ("#12"), so that all words are in one file. A text in a layout itself may
// consist only of punctuation and digits.
TEST_F(StringTableTest, LayoutsContainNoTextsOfTheirOwn) {
  const std::string attributes[] = {" text=\"", " textPressed=\"", " textDisabled=\"", " placeholder=\""};
  const auto isPartOfWord = [](char c) {
    const bool beginsChineseCharacter = c >= '\xE4' && c <= '\xE9';
    return std::isalpha(static_cast<unsigned char>(c)) || beginsChineseCharacter;
  };
  size_t layoutCount = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/content/layout")) {
    if (entry.path().extension() != ".layout") continue;
    ++layoutCount;
    const std::string xml = engine::files::readText(entry.path()).value_or("");
    for (const std::string& attribute : attributes) {
      for (size_t at = xml.find(attribute); at != xml.npos; at = xml.find(attribute, at + 1)) {
        const size_t begin = at + attribute.size();
        const std::string text = xml.substr(begin, xml.find('"', begin) - begin);
        EXPECT_TRUE(text.starts_with('#') || std::ranges::none_of(text, isPartOfWord)) << entry.path() << ": " << text;
      }
    }
  }
  EXPECT_GT(layoutCount, 100u) << "The search must find the layouts.";
}

// The code declares the ids of its texts in a namespace `texts`. If a text is missing, the player sees an empty one.
TEST_F(StringTableTest, ContainsAllTextsThatTheCodeUses) {
  size_t idCount = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/Classes")) {
    if (entry.path().extension() != ".cpp") continue;
    const std::string code = engine::files::readText(entry.path()).value_or("");
    const size_t begin = code.find("namespace texts {");
    if (begin == code.npos) continue;
    const std::string texts = code.substr(begin, code.find('}', begin) - begin);
    for (size_t at = texts.find(" = "); at != texts.npos; at = texts.find(" = ", at + 1)) {
      const int id = std::atoi(texts.c_str() + at + std::strlen(" = "));
      const bool isListOfIds = id == 0;
      if (isListOfIds) continue;
      ++idCount;
      EXPECT_FALSE(table[std::to_string(id)].text().empty()) << entry.path() << " uses the missing text " << id;
    }
  }
  EXPECT_GT(idCount, 500u) << "The search must find the ids.";
}

constexpr int32_t kPoolSize = 1 << 20;  // bytes in a pool of CCharBuffer

TEST(CharBufferTest, TextsGoToTheFirstPoolWithEnoughSpace) {
  CCharBuffer buffer;
  // Without any bytes, nothing is stored.
  EXPECT_EQ(buffer.copyContent(""), nullptr);
  EXPECT_EQ(buffer.copyContent(static_cast<const char*>(nullptr)), nullptr);
  EXPECT_EQ(buffer.newContent(0), nullptr);

  // A content needs two bytes more than its size, and a text three more than its length. So the free part of the first
  // pool has room for nine characters, but not for ten.
  constexpr int32_t kFreeBytes = 12;
  const char* firstPool = buffer.newContent(kPoolSize - kFreeBytes - 2);
  const char* tenCharacters = buffer.copyContent("0123456789");
  const char* nineCharacters = buffer.copyContent("012345678");
  EXPECT_EQ(nineCharacters, firstPool + kPoolSize - kFreeBytes) << "This text must be in the first pool.";
  EXPECT_STREQ(tenCharacters, "0123456789");
  EXPECT_STREQ(nineCharacters, "012345678");
}

TEST(CharBufferTest, ContentsCanBeLargerThanAPool) {
  CCharBuffer buffer;
  const std::string large(2 * kPoolSize, 'x');
  EXPECT_EQ(buffer.copyContent(large), large);
  const char* area = buffer.newContent(kPoolSize);
  EXPECT_EQ(std::string(area, kPoolSize + 2), std::string(kPoolSize + 2, '\0'))
      << "It must be zero, with two more zeros at its end.";
}

}  // namespace
