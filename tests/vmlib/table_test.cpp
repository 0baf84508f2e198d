/*
 * Tests the parser of binary table files with files that are built byte by byte. Small functions
 * encode numbers, texts and cells, and header() puts the description of the columns in front of
 * the rows. The fixture writes the result into the package folder and loads it by its name, and
 * the tests then query rows and cells. The format has no marks between cells, so the bytes of a
 * row must follow the order and the types of the columns in the header.
 */
#include <gmock/gmock.h>

#include <bit>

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
    // The lowest byte comes first: number(0x0102, 2) gives the bytes 02 01. Negative values arrive
    // here as their two's complement, so int16(-1) gives FF FF.
    bytes += static_cast<char>(value >> (8 * i));
  }
  return bytes;
}
std::string int8(int value) { return number(value, 1); }
std::string int16(int value) { return number(value, 2); }
std::string int32(int value) { return number(value, 4); }
// The length takes four bytes, and no zero byte ends the text: "one" becomes 03 00 00 00 and its
// three letters.
std::string text(const std::string& value) { return number(value.size(), 4) + value; }

using Columns = std::vector<std::pair<std::string, Type>>;
constexpr int kKeyColumn = 0, kKnownVersion = 1;
// Returns the beginning of a file. The rows follow it. `keyColumn` is the index of the column that contains the keys.
std::string header(int keyColumn, const Columns& columns, int version = kKnownVersion) {
  // The version takes four bytes, the number of columns two, and the index of the key column two.
  // Then each column has its name as a text and one byte for its type.
  std::string bytes = int32(version) + int16(static_cast<int>(columns.size())) + int16(keyColumn);
  for (const auto& [name, type] : columns) {
    bytes += text(name) + static_cast<char>(type);
  }
  return bytes;
}

// A cell, and the name and the type of its column.
struct Cell {
  // One cell supplies both a column of the header and a part of the row, so the two can't
  // disagree.
  std::string column;
  Type type;
  std::string bytes;
};
Cell byteCell(const char* column, int value) { return {column, Byte, int8(value)}; }
Cell shortCell(const char* column, int value) { return {column, Short, int16(value)}; }
Cell intCell(const char* column, int value) { return {column, Int, int32(value)}; }
Cell textCell(const char* column, const char* value) { return {column, String, text(value)}; }
Cell trueCell(const char* column) { return {column, Bool, int8(2)}; }  // any number except 0 means true
// The bits of the number are stored unchanged: 1.5 is 0x3FC00000, so the bytes are 00 00 C0 3F.
Cell floatCell(const char* column, float value) { return {column, Float, number(std::bit_cast<uint32_t>(value), 4)}; }

class ExcelParserTest : public test::ResourceTest {
 protected:
  // ExcelParser keeps all tables until the program ends, so each table in these tests needs a different name.
  const ExcelParser* writeAndLoad(const std::string& name, const std::string& bytes) {
    // The parser gets only the bare name, and finds the file in the folder "data" with the ending
    // ".bytes". An earlier file of the same name is replaced.
    folder.write("package/data/" + name + ".bytes", bytes);
    return ExcelParser::Get(name);
  }
  // Loads a table that consists of one row. The first column contains the keys.
  const ExcelParser* loadTableWithRow(const std::string& tableName, const std::vector<Cell>& cells) {
    Columns columns;
    std::string row;
    for (const Cell& cell : cells) {
      columns.emplace_back(cell.column, cell.type);
      row += cell.bytes;
    }
    return writeAndLoad(tableName, header(kKeyColumn, columns) + row);
  }
};

TEST_F(ExcelParserTest, CellsAreFoundByColumnNameAndHaveValuesOfTheirType) {
  // 255 shows that bytes are read without a sign, as they would otherwise give -1. The level below
  // shows that shorts do have one.
  constexpr int kId = 255;
  const auto* table = loadTableWithRow(
      "types", {byteCell("id", kId), shortCell("level", -1), intCell("price", -70000), textCell("name", "Sword"),
                trueCell("open"), floatCell("rate", 1.5f), textCell("name", "Sabre")});
  ASSERT_TRUE(table);
  const ExcelRow* row = table->FindByKeyInt(kId);
  ASSERT_TRUE(row);
  EXPECT_EQ(row->QueryInt("id"), kId);
  EXPECT_EQ(row->QueryInt("level"), -1);
  EXPECT_EQ(row->QueryInt("price"), -70000);
  EXPECT_EQ(row->QueryString("name"), "Sword") << "The first of two columns with the same name counts.";
  EXPECT_TRUE(row->QueryBool("open"));
  EXPECT_EQ(row->QueryFloat("rate"), 1.5f);
  EXPECT_TRUE(row->Contains("rate"));
  EXPECT_FALSE(row->Contains("missing"));
}

TEST_F(ExcelParserTest, MissingColumnsAndColumnsOfAnotherTypeHaveADefaultValue) {
  const auto* table = loadTableWithRow("defaults", {byteCell("id", 1), intCell("price", 5), trueCell("open")});
  ASSERT_TRUE(table);
  const ExcelRow* row = table->GetRow(0);
  ASSERT_TRUE(row);
  // The cell contains 2, but as a Bool. Values aren't converted between types, so the query counts
  // as one for a missing column.
  EXPECT_EQ(row->QueryInt("open"), 0);
  EXPECT_EQ(row->QueryInt("missing"), 0);
  EXPECT_EQ(row->QueryFloat("price"), 0);
  EXPECT_FALSE(row->QueryBool("id"));
  // The default of a text is the name of the column between number signs.
  EXPECT_EQ(row->QueryString("price"), "#price#");
  EXPECT_EQ(row->QueryString("missing"), "#missing#");
}

TEST_F(ExcelParserTest, RowsWithTheSameKeyAreLinked) {
  const auto cells = [](const char* key, int index) { return text(key) + int8(index); };
  // The row with another key lies between the equal ones, so the links must skip it and still keep
  // the order of the file.
  const std::string rows = cells("same", 0) + cells("other", 1) + cells("same", 2) + cells("same", 3);
  const auto* table = writeAndLoad("sameKey", header(kKeyColumn, {{"key", String}, {"index", Byte}}) + rows);
  ASSERT_TRUE(table);
  std::vector<int> linkedRows;
  for (const ExcelRow* row = table->FindByKeyStr("same"); row; row = row->Next()) {
    linkedRows.push_back(row->QueryInt("index"));
  }
  EXPECT_THAT(linkedRows, testing::ElementsAre(0, 2, 3));
}

TEST_F(ExcelParserTest, OnlyExistingRowsAreFound) {
  const auto* table = writeAndLoad("twoRows", header(kKeyColumn, {{"key", String}}) + text("first") + text("second"));
  ASSERT_TRUE(table);
  EXPECT_EQ(table->GetRow(1)->QueryString("key"), "second");
  EXPECT_FALSE(table->GetRow(2));
  EXPECT_FALSE(table->GetRow(-1));
  // "fir" is only the beginning of a key, and keys must match as a whole.
  EXPECT_FALSE(table->FindByKeyStr("fir"));
  EXPECT_FALSE(table->FindByKeyInt(1)) << "The keys are texts.";
}

TEST_F(ExcelParserTest, CompleteRowsOfDamagedFilesAreKept) {
  // Unlike text(), this takes the length separately, so that it can contradict the letters that
  // follow.
  const auto row = [](int id, int length, const std::string& letters) { return int32(id) + int32(length) + letters; };
  // The intact row comes first, because the parser must keep what it has read before the damage.
  const std::string intactPart = header(kKeyColumn, {{"id", Int}, {"name", String}}) + row(1, 3, "one");
  const std::pair<const char*, std::string> cases[] = {
      {"incompleteText", row(2, 3, "tw")},
      {"incompleteNumber", int32(2).substr(0, 3)},  // only three of its four bytes
      {"negativeLength", row(2, -1, "two")},
      {"hugeLength", row(2, INT32_MAX, "two")},
  };
  for (const auto& [name, damagedRow] : cases) {
    const auto* parser = writeAndLoad(name, intactPart + damagedRow);
    ASSERT_TRUE(parser) << name;
    EXPECT_EQ(parser->GetRow(0)->QueryString("name"), "one") << name;
    EXPECT_FALSE(parser->GetRow(1)) << name;
  }
}

TEST_F(ExcelParserTest, TablesWithoutAValidKeyColumnAreEmpty) {
  constexpr int kFirstColumn = 0, kSecondColumn = 1, kInvalidColumn = -1;
  // Four zero bytes are 0 both as an Int and as a Float. If the parser accepted one of the wrong
  // key columns, the search for 0 below could find this row.
  const std::string rowWithId0 = int32(0);
  std::string halfOfHeader = header(kFirstColumn, {{"id", Int}});
  // The header has 15 bytes: 8 for the three numbers, 6 for the name "id" and 1 for the type. The
  // half has 7, so it ends inside the index of the key column.
  halfOfHeader.resize(halfOfHeader.size() / 2);
  const std::pair<const char*, std::string> cases[] = {
      {"keysAreDecimals", header(kFirstColumn, {{"id", Float}}) + rowWithId0},
      {"keyColumnIsMissing", header(kSecondColumn, {{"id", Int}}) + rowWithId0},
      {"keyColumnIsInvalid", header(kInvalidColumn, {{"id", Int}}) + rowWithId0},
      {"noColumns", header(kFirstColumn, {}) + rowWithId0},
      {"incompleteHeader", halfOfHeader},
  };
  for (const auto& [name, bytes] : cases) {
    const auto* table = writeAndLoad(name, bytes);
    // Such a file still gives a table, though one without rows. Only a missing file or an unknown
    // version gives null, as the next test shows.
    ASSERT_TRUE(table) << name;
    EXPECT_FALSE(table->GetRow(0)) << name;
    EXPECT_FALSE(table->FindByKeyInt(0)) << name;
  }
}

TEST_F(ExcelParserTest, FileIsReadAgainUntilItCanBeLoaded) {
  constexpr int kUnknownVersion = 2;
  EXPECT_FALSE(ExcelParser::Get("late")) << "The file doesn't exist yet.";
  // Neither the missing file nor the unknown version may be remembered as a result, or the valid
  // file below would not be loaded.
  EXPECT_FALSE(writeAndLoad("late", header(kKeyColumn, {{"id", Int}}, kUnknownVersion)));

  const std::string rowWithId7 = int32(7);
  const auto* table = writeAndLoad("late", header(kKeyColumn, {{"id", Int}}) + rowWithId7);
  ASSERT_TRUE(table);
  EXPECT_TRUE(table->FindByKeyInt(7));

  const std::string emptyFile;
  // Compares pointers: the same table must come back, although an empty file has replaced the one
  // it was loaded from.
  EXPECT_EQ(writeAndLoad("late", emptyFile), table) << "After that, changes of the file must have no effect.";
}

}  // namespace
