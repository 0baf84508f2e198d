#include "Classes/Data/Table.h"

#include <cstring>
#include <random>

#include "Classes/Data/GameDataManager.h"
#include "tests/data/Fixture.h"

using namespace Halvorn;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct Sample {
  struct Pair {
    int16_t first;
    const char* second;

    static Columns<Pair> columns() { return {&Pair::first, &Pair::second}; }
  };
  int32_t id;
  const char* text;
  char name[8];
  uint8_t small;
  float decimal;
  std::array<Pair, 2> pairs;
  int32_t sum;  // sum of the last column's numbers
};

constexpr int kSampleColumns = 12;

// Describes a table with all kinds of columns. The columns 2 and 10 are skipped.
Table<Sample>::Layout sampleLayout() {
  return {.name = "Sample",
          .columnCount = kSampleColumns,
          .columns = {&Sample::id, &Sample::text, unread(2), &Sample::name, &Sample::small, &Sample::decimal,
                      &Sample::pairs, unreadText(10),
                      [](Sample& row, std::string_view cell) {
                        for (TextCells numbers(cell, ','); numbers.hasMore();) {
                          row.sum += static_cast<int32_t>(numbers.readNumber());
                        }
                      }},
          .key = &Sample::id};
}

// --- Contents of binary files ---

std::string binaryNumber(int32_t value) { return {reinterpret_cast<const char*>(&value), sizeof value}; }
std::string binaryText(const std::string& value) { return binaryNumber(static_cast<int32_t>(value.size())) + value; }

// Returns a file with the version 1, the number of rows, a header that consists of one number, and the rows.
std::string binaryTable(int32_t rowCount, const std::string& rows) {
  return binaryNumber(1) + binaryNumber(rowCount) + binaryNumber(1) + binaryNumber(77) + rows;
}

const std::string kBinaryRow = binaryNumber(7) + binaryText("刀") + binaryNumber(0) + binaryText("一二三") +
                               binaryNumber(258) + binaryNumber(3) + binaryNumber(-1) + binaryText("") +
                               binaryNumber(2) + binaryText("b") + binaryText("skipped") + binaryText("3,4");

class TableTest : public test::DataTest {
 protected:
  static constexpr int kFailure = 0, kSuccess = 1;  // results of LoadFromFileBin

  Table<Sample> table{sampleLayout()};
};

// An empty cell at the end of a line doesn't count, and neither does a carriage return.
TEST(TextCellsTest, LinesAreSplitIntoCells) {
  const struct {
    const char* line;
    std::vector<std::string_view> cells;
  } cases[] = {{"a^^b", {"a", "", "b"}},
               {"a^b^", {"a", "b"}},
               {"a^b^\r", {"a", "b"}},
               {"a^^", {"a", ""}},
               {"a", {"a"}},
               {"", {}},
               {"^", {""}},
               {"a^\t7", {"a", "\t7"}},
               {"\r", {}}};
  for (const auto& c : cases) {
    std::vector<std::string_view> cells;
    EXPECT_EQ(ParseSToStringsAndriod(c.line, '^', cells), c.cells.size()) << c.line;
    EXPECT_EQ(cells, c.cells) << c.line;
  }
}

TEST(TextCellsTest, CellsAreReadAsNumbers) {
  TextCells numbers(" 12.9^-7x^^abc^+3^99999999999999999999^4");
  for (const int64_t expected : {12, -7, 0, 0, 3}) {
    EXPECT_EQ(numbers.readNumber(), expected);
  }
  numbers.readNumber();  // too large: any result is fine
  EXPECT_EQ(numbers.readNumber(), 4);
  EXPECT_EQ(numbers.readNumber(), 0) << "There are no more cells.";
}

TEST_F(TableTest, TextAndBinaryFilesGiveTheSameRow) {
  folder.write("t.txt", test::textTable(kSampleColumns, {"7^刀^x^一二三^258^2.5^-1^^2^b^skipped^3,4"}));
  folder.write("t.dat", binaryTable(1, kBinaryRow));
  for (const bool asText : {true, false}) {
    ASSERT_TRUE(asText ? table.LoadFromFile("t.txt") : table.LoadFromFileBin("t.dat") == kSuccess);
    const Sample* row = table.find(7);
    ASSERT_TRUE(row);
    EXPECT_STREQ(row->text, "刀");
    EXPECT_STREQ(row->name, "一二") << "The array has room for two Chinese characters only.";
    EXPECT_EQ(row->small, 2) << "Only the low byte of 258 fits.";
    EXPECT_EQ(row->decimal, asText ? 2.5F : 3.F) << "Binary files can contain only whole numbers.";
    EXPECT_EQ(row->pairs[0].first, -1);
    EXPECT_STREQ(row->pairs[0].second, "");
    EXPECT_STREQ(row->pairs[1].second, "b");
    EXPECT_EQ(row->sum, 3 + 4);
  }
  EXPECT_EQ(table.loadState(), CProperty::Loaded);
  EXPECT_THAT(reportedErrors(), IsEmpty());
}

TEST_F(TableTest, RowsThatLackCellsAreKeptAndReported) {
  const std::string twoRowsOf12Cells = test::kByteOrderMark + "1^2^12";
  folder.write("t.txt", twoRowsOf12Cells + "\n7^a^^^^^^^^^^" + "\n8");
  ASSERT_TRUE(table.LoadFromFile("t.txt"));
  const Sample* row = table.find(8);
  ASSERT_TRUE(row);
  EXPECT_STREQ(row->text, "");
  EXPECT_STREQ(row->pairs[1].second, "");
  EXPECT_THAT(reportedErrors(), ElementsAre("Sample: 1 rows of t.txt have other than 12 cells, first Line(1) has 1"));
}

TEST_F(TableTest, UsableRowsOfDamagedTextFilesAreKept) {
  // Errors that each unusable file causes.
  const std::string unusable = "LoadFromOriFileAndriod [t.txt] Failed!", unusableCheck = "Assert failed: t.txt";
  const std::string notLoaded = "Sample::LoadFromFile(t.txt) failed!";
  // Returns the error for a file whose first line announces two rows, although the file has another number of rows.
  const auto wrongRowCount = [](const std::string& rowCount) {
    return "Assert failed: t.txt has " + rowCount + " lines below the first, which counts 2";
  };
  const std::string twoRows = test::textTable(kSampleColumns, {"1^a", "2^b"});
  const struct {
    const char* description;
    std::string content;
    bool isLoaded;
    int32_t rowCount;
    std::vector<std::string> errors;
  } cases[] = {
      {"empty file", "", false, 0, {unusable, notLoaded, unusableCheck}},
      {"only a byte order mark", test::kByteOrderMark, false, 0, {unusable, notLoaded, unusableCheck}},
      {"only a first line", test::kByteOrderMark + "whatever", true, 0, {}},
      {"empty first line", test::kByteOrderMark + "\n1^a", false, 0, {notLoaded}},
      {"line break at the end", twoRows + "\n", false, 0, {unusable, notLoaded, wrongRowCount("3"), unusableCheck}},
      {"missing last row",
       twoRows.substr(0, twoRows.rfind('\n')),
       false,
       0,
       {unusable, notLoaded, wrongRowCount("1"), unusableCheck}},
      {"empty row",
       test::textTable(kSampleColumns, {"1^a", "", "3^c"}),
       false,
       1,
       {"Sample::LoadFromFile(t.txt)-Line(1) failed!"}},
      {"no version",
       test::kByteOrderMark + "0^1^12\n1^a^^^^^^^^^^",
       true,
       1,
       {"Assert failed: LoadFromOriFileAndriod VerNum > 0"}},
      {"additional column",
       test::textTable(kSampleColumns + 1, {"1^a", "2^b"}),
       true,
       2,
       {"Sample: t.txt has 13 columns in place of 12", "Assert failed: Error!", "Assert failed: Error!"}},
      {"row with too many cells",
       test::textTable(kSampleColumns, {"1^a" + std::string(1000, '^') + "z"}),
       true,
       1,
       {"Sample: 1 rows of t.txt have other than 12 cells, first Line(0) has 1002"}},
  };
  for (const auto& c : cases) {
    folder.write("t.txt", c.content);
    EXPECT_EQ(table.LoadFromFile("t.txt"), c.isLoaded) << c.description;
    EXPECT_EQ(table.size(), c.rowCount) << c.description;
    EXPECT_EQ(reportedErrors(), c.errors) << c.description;
  }
  EXPECT_FALSE(table.LoadFromFile("missing.txt"));
}

TEST_F(TableTest, CompleteRowsOfATruncatedBinaryFileAreKept) {
  const std::string threeRows = binaryTable(3, kBinaryRow + kBinaryRow + kBinaryRow);
  const size_t headerSize = threeRows.size() - 3 * kBinaryRow.size();
  for (size_t size = 1; size < threeRows.size(); size++) {
    folder.write("t.dat", threeRows.substr(0, size));
    EXPECT_EQ(table.LoadFromFileBin("t.dat"), kFailure);
    EXPECT_EQ(table.size(), size < headerSize ? 0 : (size - headerSize) / kBinaryRow.size()) << size << " bytes";
    EXPECT_THAT(reportedErrors(), ElementsAre("Sample::LoadFromFileBin(t.dat) failed!")) << size << " bytes";
  }
  EXPECT_EQ(table.loadState(), CProperty::NotLoaded);
}

TEST_F(TableTest, CompleteRowsOfBinaryFilesWithWrongNumbersAreKept) {
  constexpr int32_t kBillions = INT32_MAX;
  const std::string textLongerThanFile = binaryNumber(7) + binaryNumber(kBillions);
  const std::string endlessHeader = binaryNumber(1) + binaryNumber(1) + binaryNumber(-1);
  const struct {
    const char* description;
    std::string content;
    int result = kFailure;
    int32_t rowCount = 0;
    CProperty::LoadState loadState = CProperty::NotLoaded;
    size_t errorCount = 0;  // 1 if the file ends too early
  } cases[] = {
      {.description = "no rows", .content = binaryTable(0, "")},
      {.description = "billions of rows",
       .content = binaryTable(kBillions, kBinaryRow),
       .rowCount = 1,
       .errorCount = 1},
      {.description = "negative number of rows", .content = binaryTable(-5, kBinaryRow)},
      {.description = "text that is longer than the file",
       .content = binaryTable(1, textLongerThanFile),
       .errorCount = 1},
      {.description = "header that is longer than the file", .content = endlessHeader + kBinaryRow, .errorCount = 1},
      {.description = "empty file", .content = "", .loadState = CProperty::FileMissing},
      {.description = "bytes after the last row",
       .content = binaryTable(1, kBinaryRow) + "more",
       .result = kSuccess,
       .rowCount = 1,
       .loadState = CProperty::Loaded},
  };
  for (const auto& c : cases) {
    folder.write("t.dat", c.content);
    EXPECT_EQ(table.LoadFromFileBin("t.dat"), c.result) << c.description;
    EXPECT_EQ(table.size(), c.rowCount) << c.description;
    EXPECT_EQ(table.loadState(), c.loadState) << c.description;
    EXPECT_EQ(reportedErrors().size(), c.errorCount) << c.description;
  }
}

TEST_F(TableTest, InstalledFileIsUsedIfTheDownloadIsDamaged) {
  // Downloaded files take precedence over installed ones.
  engine::files::setPathHook([this](const std::string& name) {
    const std::string path = folder.path / "downloads" / name;
    return engine::files::exists(path) ? path : "";
  });
  const std::string textFile = test::textTable(kSampleColumns, {"7", "8"});
  const std::string binaryFile = binaryTable(2, kBinaryRow + kBinaryRow);
  folder.write("sample.txt", textFile);
  folder.write("sample.dat", binaryFile);

  const std::string withoutLastRow = textFile.substr(0, textFile.rfind('\n'));
  for (const std::string& damaged : {withoutLastRow, std::string("<html>Sign in</html>")}) {
    SCOPED_TRACE(damaged);
    folder.write("downloads/sample.txt", damaged);
    EXPECT_TRUE(table.LoadFromFile("sample.txt"));
    EXPECT_EQ(table.size(), 2);
  }

  const std::string withoutLastBytes = binaryFile.substr(0, binaryFile.size() - 3);
  folder.write("downloads/sample.dat", withoutLastBytes);
  EXPECT_EQ(table.LoadFromFileBin("sample.dat"), kSuccess);
  EXPECT_EQ(table.size(), 2);
  engine::files::setPathHook({});
}

TEST_F(TableTest, FirstOrLastRowWithAKeyIsFound) {
  folder.write("t.txt", test::textTable(kSampleColumns, {"5^a", "-2^b", "5^c", "3^d", "5^e"}));
  auto layout = sampleLayout();
  layout.lastDuplicateWins = true;
  Table<Sample> lastWinsTable(layout);
  table.LoadFromFile("t.txt");
  lastWinsTable.LoadFromFile("t.txt");
  EXPECT_STREQ(table.find(5)->text, "a");
  EXPECT_STREQ(lastWinsTable.find(5)->text, "e");
  for (const Table<Sample>* eachTable : {&table, &lastWinsTable}) {
    EXPECT_STREQ(eachTable->find(-2)->text, "b");
    EXPECT_STREQ(eachTable->find(3)->text, "d");
    EXPECT_EQ(eachTable->find(4), nullptr);
    EXPECT_EQ(eachTable->size(), 5);
  }
  EXPECT_THAT(reportedErrors(), IsEmpty()) << "Without a message, a lookup must not report a missing row.";
}

TEST_F(TableTest, MissingRowIsReportedWithTheMessageOfTheLookup) {
  folder.write("t.txt", test::textTable(kSampleColumns, {"5^a"}));
  table.LoadFromFile("t.txt");
  constexpr int kMissingKey = 4, kMissingPosition = 1;
  table.find(kMissingKey, "find[%d] failed");
  table.at(kMissingPosition, {kNoLogLine, "out of range"});
  EXPECT_THAT(reportedErrors(), ElementsAre("find[4] failed", "Assert failed: out of range"));
}

// A screen can still show a row of one server's table while the table of the next server is loaded.
TEST_F(TableTest, ReplacedRowsStayValidUntilTheNextLoad) {
  folder.write("1.txt", test::textTable(kSampleColumns, {"1^old"}));
  folder.write("2.txt", test::textTable(kSampleColumns, {"1^new"}));
  constexpr bool kIsTextFile = true;
  table.LoadFromFile("1.txt");
  const Sample* shown = table.find(1);
  table.RefreshFromFile("2.txt", kIsTextFile);
  EXPECT_STREQ(shown->text, "old");
  EXPECT_STREQ(table.find(1)->text, "new");

  shown = table.find(1);
  table.RefreshFromFile("missing.txt", kIsTextFile);
  EXPECT_STREQ(shown->text, "new");
  EXPECT_EQ(table.size(), 0) << "The missing file has replaced the table.";
}

// The list of columns in a table's layout must have an entry for each column of the file. Two entries must not set the
// same field.
TEST_F(TableTest, EveryTableDescribesAllColumnsOnce) {
  CGameDataManager tables;
  EXPECT_THAT(reportedErrors(), IsEmpty()) << "The constructors of the tables check the unread columns.";
  for (const auto& file : tables.files()) {
    const auto* fileWithColumns = dynamic_cast<const TableFile*>(&file.table);  // null for the help texts, for example
    if (!fileWithColumns) continue;
    const auto& format = fileWithColumns->format();
    EXPECT_EQ(format.columns.size(), format.columnCount) << file.name;

    std::vector<uint32_t> fieldOffsets;
    for (const Column& column : format.columns) {
      const bool setsOneField = column.kind != Column::Kind::UnreadNumber && column.kind != Column::Kind::UnreadText &&
                                column.kind != Column::Kind::Parsed;
      if (setsOneField) fieldOffsets.push_back(column.offset);
    }
    std::ranges::sort(fieldOffsets);
    EXPECT_EQ(std::ranges::adjacent_find(fieldOffsets), fieldOffsets.end())
        << "Two columns of " << file.name << " set the same field.";
  }
}

// The sanitizers report invalid memory accesses while this test runs.
TEST_F(TableTest, LoadingRandomBytesDoesNotCrash) {
  CGameDataManager tables;
  std::mt19937 random(20);
  // Returns up to 3000 of the given characters, or of all bytes if there are none.
  const auto randomBytes = [&](const std::string& characters) {
    std::string bytes(random() % 3000, 0);
    for (char& byte : bytes) {
      byte = characters.empty() ? static_cast<char>(random()) : characters[random() % characters.size()];
    }
    return bytes;
  };
  // Binary rows consist mostly of zeros, so that many of the random lengths of texts are possible.
  const std::string binaryCharacters = std::string(7, 0) + "\1\2\3";
  for (const auto& file : tables.files()) {
    for (int round = 0; round < 4; round++) {
      std::vector<std::string> rows(random() % 12);
      for (std::string& row : rows) {
        row = "1^" + randomBytes("0123456789^^^^^-,|#* a\xE5");
      }
      folder.write("t.txt", test::textTable(static_cast<int>(random() % 200), rows));
      file.table.LoadFromFile("t.txt");
      folder.write("t.dat", binaryTable(static_cast<int32_t>(random() % 20), randomBytes(binaryCharacters)));
      file.table.LoadFromFileBin("t.dat");
      folder.write("t.dat", randomBytes(""));
      file.table.LoadFromFileBin("t.dat");
    }
  }
}

}  // namespace
