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
  void readTable(const std::string& entries) {
    folder.write(kStringTableFile, "<plist><dict>" + entries + "</dict></plist>");
    initializeGameString();
  }
};

TEST_F(StringsTest, TextsCanReferToOtherTexts) {
  readTable(
      "<key>Number</key><string>8</string><key>4</key><string>最后</string><key>1</key><string>%d级开启</string>"
      "<key>2</key><string></string><key>9</key><string>beyond the count</string>"
      "<key>5</key><string>#4</string><key>6</key><string>#1</string><key>7</key><string>#</string>"
      "<key>8</key><string>#2级</string>");
  EXPECT_EQ(gameText(1, 30), "30级开启");
  EXPECT_STREQ(GameString(4), "最后");
  EXPECT_STREQ(GameString(5), "最后") << "\"#4\" refers to text 4.";
  EXPECT_EQ(gameText(6, 30), "30级开启");
  EXPECT_STREQ(GameString(7), "#");
  EXPECT_STREQ(GameString(8), "#2级") << "Only a number sign and a number are a reference.";
  for (const uint32_t emptyOrMissing : {0, 2, 3}) {
    EXPECT_STREQ(GameString(emptyOrMissing), "") << emptyOrMissing;
  }
  EXPECT_TRUE(logged.empty());

  EXPECT_STREQ(GameString(9), "error string");
  EXPECT_STREQ(GameString(UINT32_MAX), "error string");
  EXPECT_THAT(logged, ElementsAre("gamestring error id = 9", "gamestring error id = 4294967295"));
}

TEST_F(StringsTest, EarlierTextsStayValidWhenTheTableIsReadAgain) {
  readTable("<key>Number</key><integer>1</integer><key>1</key><string>old</string>");
  const char* old = GameString(1);
  readTable("<key>Number</key><integer>1</integer><key>1</key><string>new</string>");
  EXPECT_STREQ(old, "old");
  EXPECT_STREQ(GameString(1), "new");

  folder.write(kStringTableFile, "<plist><dict><key>incomplete");
  initializeGameString();
  EXPECT_STREQ(GameString(1), "new");

  readTable("<key>Number</key><integer>-1</integer>");
  EXPECT_STREQ(GameString(1), "error string");
}

// Checks the string table of the game. Players don't see a text whose id another entry has, too, or whose id is higher
// than the entry "Number". Equal ids can result when branches are merged. If two entries have the same text, somebody
// who changes one of them easily forgets the other.
TEST(StringTableTest, EntriesAreUniqueAndInOrder) {
  engine::files::setRoots({kSourceFolder + "/content"});
  const auto table = engine::PropertyList::load(kStringTableFile);
  const std::string xml = engine::files::readText(kStringTableFile).value_or("");
  size_t entryCount = 0;
  int previousId = -1;  // the first entry, "Number", counts as 0
  for (size_t at = xml.find("<key>"); at != std::string::npos; at = xml.find("<key>", at + 1)) {
    const int id = std::atoi(xml.c_str() + at + std::strlen("<key>"));
    EXPECT_GT(id, previousId);
    previousId = id;
    ++entryCount;
  }
  EXPECT_GT(entryCount, 1u);
  EXPECT_EQ(table.entries().size(), entryCount);

  std::map<std::string, std::string> keysByText;
  for (const auto& [key, value] : table.entries()) {
    const std::string& text = value.text();
    EXPECT_FALSE(text.empty()) << key;
    if (text.starts_with('#')) {
      const std::string& target = table[text.substr(1)].text();
      EXPECT_FALSE(target.empty() || target.starts_with('#'))
          << "Entry " << key << " refers to " << text << ", which is missing or a reference itself.";
    } else {
      const auto& [first, isNew] = keysByText.emplace(text, key);
      EXPECT_TRUE(isNew) << "Entry " << key << " has the same text as " << first->second << ". Write #" << first->second
                         << " instead.";
    }
    EXPECT_TRUE(key == "Number" || std::stoi(key) <= table["Number"].integer()) << key;
  }
}

// Layouts refer to texts of the string table ("#12"), so that all words are in one file. They may contain punctuation
// and digits.
TEST(StringTableTest, LayoutsContainNoTextsOfTheirOwn) {
  const std::string attributes[] = {" text=\"", " textPressed=\"", " textDisabled=\"", " placeholder=\""};
  const auto isWord = [](char c) {
    return std::isalpha(static_cast<unsigned char>(c)) || (c >= '\xE4' && c <= '\xE9');
  };
  engine::files::setRoots({kSourceFolder + "/content"});
  size_t layoutCount = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/content/layout")) {
    if (entry.path().extension() != ".layout") continue;
    ++layoutCount;
    const std::string xml = engine::files::readText(entry.path()).value_or("");
    for (const std::string& attribute : attributes) {
      for (size_t at = xml.find(attribute); at != xml.npos; at = xml.find(attribute, at + 1)) {
        const size_t begin = at + attribute.size();
        const std::string text = xml.substr(begin, xml.find('"', begin) - begin);
        EXPECT_TRUE(text.starts_with('#') || std::ranges::none_of(text, isWord)) << entry.path() << ": " << text;
      }
    }
  }
  EXPECT_GT(layoutCount, 100u);
}

// The code declares the ids of its texts in a namespace `texts`. If a text is missing, the player sees an empty one.
TEST(StringTableTest, ContainsAllTextsThatTheCodeUses) {
  engine::files::setRoots({kSourceFolder + "/content"});
  const auto table = engine::PropertyList::load(kStringTableFile);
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
  EXPECT_GT(idCount, 500u);
}

TEST(CharBufferTest, TextsGoToTheFirstPoolWithEnoughSpace) {
  constexpr int32_t kPoolSize = 1 << 20;
  CCharBuffer buffer;
  EXPECT_EQ(buffer.copyContent(""), nullptr);
  EXPECT_EQ(buffer.copyContent(static_cast<const char*>(nullptr)), nullptr);
  EXPECT_EQ(buffer.newContent(0), nullptr);

  // The first content leaves 12 bytes of its pool free. Each content needs two bytes more than its size, and a text
  // three bytes more than its length.
  const char* firstPool = buffer.newContent(kPoolSize - 14);
  const char* tenCharacters = buffer.copyContent("0123456789");
  const char* nineCharacters = buffer.copyContent("012345678");
  EXPECT_EQ(nineCharacters, firstPool + kPoolSize - 12) << "This text fits into the first pool.";
  EXPECT_STREQ(tenCharacters, "0123456789");
  EXPECT_STREQ(nineCharacters, "012345678");

  const std::string large(2'000'000, 'x');
  EXPECT_EQ(buffer.copyContent(large), large);
  const char* area = buffer.newContent(kPoolSize);
  EXPECT_EQ(std::string(area, kPoolSize + 2), std::string(kPoolSize + 2, '\0')) << "New content ends with two zeros.";
}

}  // namespace
