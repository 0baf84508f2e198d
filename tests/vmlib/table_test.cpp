#include <gmock/gmock.h>

#include "tests/vmlib/Fixture.h"
#include "vmlib/ExcelParser.h"

namespace {

using VM::ExcelParser;
using VM::ExcelRow;

// --- Contents of table files ---

// Types of columns.
enum Type : char { Int = 1, String, Bool, Float, Short, Byte };

// These functions return values in the format of a table file, in which numbers are little-endian.
std::string number(uint32_t value, int byteCount) {
  std::string bytes;
  for (int i = 0; i < byteCount; ++i) {
    bytes += static_cast<char>(value >> (8 * i));
  }
  return bytes;
}

std::string text(const std::string& value) { return number(value.size(), 4) + value; }

// Returns the beginning of a file. The rows follow it. `keyColumn` is the index of the column that contains the keys.
std::string header(int keyColumn, const std::vector<std::pair<std::string, Type>>& columns) {
  constexpr uint32_t kVersion = 1;
  std::string bytes = number(kVersion, 4) + number(columns.size(), 2) + number(keyColumn, 2);
  for (const auto& [name, type] : columns) {
    bytes += text(name) + static_cast<char>(type);
  }
  return bytes;
}

class ExcelParserTest : public test::ResourceTest {
 protected:
  // ExcelParser keeps all tables until the program ends, so each table in these tests needs a different name.
  const ExcelParser* loadTable(const std::string& name, const std::string& bytes) {
    folder.write("package/data/" + name + ".bytes", bytes);
    return ExcelParser::Get(name);
  }
};

// A table with one row. The first of two columns with the same name counts.
class CellsTest : public ExcelParserTest {
 protected:
  const ExcelRow* loadRow(const std::string& tableName) {
    const std::string columns = header(0, {{"id", Byte},
                                           {"level", Short},
                                           {"price", Int},
                                           {"name", String},
                                           {"open", Bool},
                                           {"rate", Float},
                                           {"name", Int}});
    constexpr uint32_t kBitsOf1Point5 = 0x3FC00000;
    constexpr uint32_t kTrue = 2;  // any number except 0
    const std::string cells = number(255, 1) + number(-1, 2) + number(-70000, 4) + text("Sword") + number(kTrue, 1) +
                              number(kBitsOf1Point5, 4) + number(5, 4);
    const auto* parser = loadTable(tableName, columns + cells);
    return parser ? parser->FindByKeyInt(255) : nullptr;
  }
};

TEST_F(CellsTest, CellsReturnValuesOfTheirType) {
  const ExcelRow* row = loadRow("types");
  ASSERT_TRUE(row);
  EXPECT_EQ(row->QueryInt("id"), 255);
  EXPECT_EQ(row->QueryInt("level"), -1);
  EXPECT_EQ(row->QueryInt("price"), -70000);
  EXPECT_EQ(row->QueryString("name"), "Sword");
  EXPECT_TRUE(row->QueryBool("open"));
  EXPECT_EQ(row->QueryFloat("rate"), 1.5f);
  EXPECT_TRUE(row->Contains("rate"));
  EXPECT_FALSE(row->Contains("missing"));
}

TEST_F(CellsTest, MissingColumnsAndColumnsOfAnotherTypeHaveADefaultValue) {
  const ExcelRow* row = loadRow("defaults");
  ASSERT_TRUE(row);
  // In this row, "open" is a bool, and "price" and "id" are integers.
  EXPECT_EQ(row->QueryInt("open"), 0);
  EXPECT_EQ(row->QueryInt("missing"), 0);
  EXPECT_EQ(row->QueryFloat("price"), 0);
  EXPECT_FALSE(row->QueryBool("id"));
  EXPECT_EQ(row->QueryString("price"), "#price#");
  EXPECT_EQ(row->QueryString("missing"), "#missing#");
}

TEST_F(ExcelParserTest, RowsWithTheSameKeyAreLinked) {
  constexpr int kKeyColumn = 1;
  const auto cells = [](int rowNumber, const char* key) { return number(rowNumber, 1) + text(key); };
  const std::string rows = cells(1, "abc") + cells(2, "x") + cells(3, "abc") + cells(4, "abc");
  const auto* parser = loadTable("sameKey", header(kKeyColumn, {{"row", Byte}, {"key", String}}) + rows);
  ASSERT_TRUE(parser);
  std::vector<int> rowsWithKey;
  for (const ExcelRow* row = parser->FindByKeyStr("abc"); row; row = row->Next()) {
    rowsWithKey.push_back(row->QueryInt("row"));
  }
  EXPECT_THAT(rowsWithKey, testing::ElementsAre(1, 3, 4));

  EXPECT_EQ(parser->GetRow(1)->QueryString("key"), "x");
  EXPECT_FALSE(parser->GetRow(4)) << "The last of the four rows has the index 3.";
  EXPECT_FALSE(parser->GetRow(-1));
  EXPECT_FALSE(parser->FindByKeyStr("ab"));
  EXPECT_FALSE(parser->FindByKeyInt(1)) << "The keys are texts.";
}

TEST_F(ExcelParserTest, CompleteRowsOfDamagedFilesAreKept) {
  const auto id = [](int value) { return number(value, 4); };
  const auto textLength = [](int length) { return number(length, 4); };
  const std::string intactPart = header(0, {{"id", Int}, {"name", String}}) + id(1) + text("one");
  const std::pair<const char*, std::string> cases[] = {
      {"incompleteText", id(2) + textLength(3) + "tw"},
      {"incompleteNumber", "\x02"},
      {"negativeLength", id(2) + textLength(-1) + text("xx")},
      {"hugeLength", id(2) + textLength(INT32_MAX) + "two"},
  };
  for (const auto& [name, damagedRow] : cases) {
    const auto* parser = loadTable(name, intactPart + damagedRow);
    ASSERT_TRUE(parser) << name;
    EXPECT_EQ(parser->GetRow(0)->QueryString("name"), "one") << name;
    EXPECT_FALSE(parser->GetRow(1)) << name;
  }
}

TEST_F(ExcelParserTest, TablesWithoutAValidKeyColumnAreEmpty) {
  const std::pair<const char*, std::string> cases[] = {
      {"floatKey", header(0, {{"id", Float}})},
      {"keyBeyondColumns", header(1, {{"id", Int}})},
      {"negativeKey", header(-1, {{"id", Int}})},
      {"noColumns", header(0, {})},
      {"incompleteHeader", header(0, {{"id", Int}}).substr(0, 11)},
  };
  for (const auto& [name, bytes] : cases) {
    const auto* parser = loadTable(name, bytes + number(0, 4));
    ASSERT_TRUE(parser) << name;
    EXPECT_FALSE(parser->GetRow(0)) << name;
    EXPECT_FALSE(parser->FindByKeyInt(0)) << name;
  }
}

TEST_F(ExcelParserTest, UnusableFilesAreReadAgain) {
  const std::string unknownVersion = number(2, 4);
  EXPECT_FALSE(ExcelParser::Get("late")) << "The file doesn't exist yet.";
  EXPECT_FALSE(loadTable("late", unknownVersion + header(0, {{"id", Int}})));
  const auto* parser = loadTable("late", header(0, {{"id", Int}}) + number(7, 4));
  ASSERT_TRUE(parser);
  EXPECT_TRUE(parser->FindByKeyInt(7));
  EXPECT_EQ(loadTable("late", ""), parser) << "A loaded table must not be read again.";
}

}  // namespace
