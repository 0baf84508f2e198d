#include "Classes/Core/Strings.h"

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

TEST_F(StringsTest, GivesTextsByNumber) {
  readTable(
      "<key>Number</key><string>8</string><key>4</key><string>最后</string><key>1</key><string>%d级开启</string>"
      "<key>2</key><string></string><key>9</key><string>beyond the count</string>"
      "<key>5</key><string>#4</string><key>6</key><string>#1</string><key>7</key><string>#</string>"
      "<key>8</key><string>#2级</string>");
  EXPECT_EQ(gameText(1, 30), "30级开启");
  EXPECT_STREQ(GameString(4), "最后");
  EXPECT_STREQ(GameString(5), "最后") << "it points there";
  EXPECT_EQ(gameText(6, 30), "30级开启");
  EXPECT_STREQ(GameString(7), "#");
  EXPECT_STREQ(GameString(8), "#2级") << "a text of its own";
  for (const uint32_t silent : {0, 2, 3}) {
    EXPECT_STREQ(GameString(silent), "") << silent;
  }
  EXPECT_TRUE(logged.empty());

  EXPECT_STREQ(GameString(9), "error string");
  EXPECT_STREQ(GameString(UINT32_MAX), "error string");
  EXPECT_THAT(logged, ElementsAre("gamestring error id = 9", "gamestring error id = 4294967295"));
}

TEST_F(StringsTest, KeepsFormerTextsWhenTheTableIsReadAgain) {
  readTable("<key>Number</key><integer>1</integer><key>1</key><string>old</string>");
  const char* old = GameString(1);
  readTable("<key>Number</key><integer>1</integer><key>1</key><string>new</string>");
  EXPECT_STREQ(old, "old");
  EXPECT_STREQ(GameString(1), "new");

  folder.write(kStringTableFile, "<plist><dict><key>cut");
  initializeGameString();
  EXPECT_STREQ(GameString(1), "new");

  readTable("<key>Number</key><integer>-1</integer>");
  EXPECT_STREQ(GameString(1), "error string");
}

// An entry that is written twice, as branches that both add some easily leave it, or beyond the count, would silently
// not be shown. Of words that stand in two entries, one is forgotten when they change.
TEST(StringTableTest, HasEveryEntryOnceInTheOrderOfTheNumbers) {
  engine::files::setRoots({kSourceFolder + "/content"});
  const auto table = engine::PropertyList::load(kStringTableFile);
  const std::string xml = engine::files::readText(kStringTableFile).value_or("");
  size_t written = 0;
  int former = -1;  // the highest number stands before all others
  for (size_t at = xml.find("<key>"); at != std::string::npos; at = xml.find("<key>", at + 1), ++written) {
    const int number = std::atoi(xml.c_str() + at + 5);
    EXPECT_GT(number, former);
    former = number;
  }
  EXPECT_GT(written, 1u);
  EXPECT_EQ(table.entries().size(), written);
  std::map<std::string, std::string> entryOf;
  for (const auto& [key, value] : table.entries()) {
    const std::string& text = value.text();
    EXPECT_FALSE(text.empty()) << key;
    if (text.starts_with('#')) {
      const std::string& other = table[text.substr(1)].text();
      EXPECT_FALSE(other.empty() || other.starts_with('#')) << key << " points to " << text;
    } else {
      const auto& [first, isNew] = entryOf.emplace(text, key);
      EXPECT_TRUE(isNew) << key << " says the same as " << first->second << ": write #" << first->second;
    }
    EXPECT_TRUE(key == "Number" || std::stoi(key) <= table["Number"].integer()) << key;
  }
}

// Words that stand in a layout itself would be missed by whoever edits the texts. Signs and digits may.
TEST(StringTableTest, HoldsTheWordsOfAllLayouts) {
  const std::string attributes[] = {" text=\"", " textPressed=\"", " textDisabled=\"", " placeholder=\""};
  const auto isWord = [](char c) {
    return std::isalpha(static_cast<unsigned char>(c)) || (c >= '\xE4' && c <= '\xE9');
  };
  engine::files::setRoots({kSourceFolder + "/content"});
  size_t layouts = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/content/layout")) {
    if (entry.path().extension() != ".layout") continue;
    ++layouts;
    const std::string xml = engine::files::readText(entry.path()).value_or("");
    for (const std::string& attribute : attributes) {
      for (size_t at = xml.find(attribute); at != xml.npos; at = xml.find(attribute, at + 1)) {
        const size_t begin = at + attribute.size();
        const std::string text = xml.substr(begin, xml.find('"', begin) - begin);
        EXPECT_TRUE(text.starts_with('#') || std::ranges::none_of(text, isWord)) << entry.path() << ": " << text;
      }
    }
  }
  EXPECT_GT(layouts, 100u);
}

// What has none would show as nothing: such as a tip without a word.
TEST(StringTableTest, HasTheTextsThatTheCodeNames) {
  engine::files::setRoots({kSourceFolder + "/content"});
  const auto table = engine::PropertyList::load(kStringTableFile);
  size_t named = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/Classes")) {
    if (entry.path().extension() != ".cpp") continue;
    const std::string code = engine::files::readText(entry.path()).value_or("");
    const size_t begin = code.find("namespace texts {");
    if (begin == code.npos) continue;
    const std::string texts = code.substr(begin, code.find('}', begin) - begin);
    for (size_t at = texts.find(" = "); at != texts.npos; at = texts.find(" = ", at + 1)) {
      const int number = std::atoi(texts.c_str() + at + 3);
      if (number == 0) continue;  // a list
      ++named;
      EXPECT_FALSE(table[std::to_string(number)].text().empty()) << entry.path() << ": " << number;
    }
  }
  EXPECT_GT(named, 500u);
}

TEST(CharBufferTest, FillsItsPools) {
  constexpr int32_t kPool = 1 << 20;
  CCharBuffer buffer;
  EXPECT_EQ(buffer.copyContent(""), nullptr);
  EXPECT_EQ(buffer.copyContent(static_cast<const char*>(nullptr)), nullptr);
  EXPECT_EQ(buffer.newContent(0), nullptr);

  const char* start = buffer.newContent(kPool - 14);  // leaves 12 bytes
  const char* ten = buffer.copyContent("0123456789");
  const char* nine = buffer.copyContent("012345678");
  EXPECT_EQ(nine, start + kPool - 12) << "the first pool with room is taken";
  EXPECT_STREQ(ten, "0123456789") << "it needs 12 bytes and one to spare";
  EXPECT_STREQ(nine, "012345678");

  const std::string large(2'000'000, 'x');
  EXPECT_EQ(buffer.copyContent(large), large);
  const char* area = buffer.newContent(kPool);
  EXPECT_EQ(std::string(area, kPool + 2), std::string(kPool + 2, '\0'));
}

}  // namespace
