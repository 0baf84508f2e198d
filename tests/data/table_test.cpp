#include "Classes/Data/Table.h"

#include <functional>
#include <numeric>
#include <random>
#include <set>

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
  float floatValue;
  std::array<Pair, 2> pairs;
  int32_t sum;  // sum of the last column's numbers
};

constexpr int kSampleColumns = 12;

// Describes a table with all kinds of columns. The columns 2 and 10 are skipped.
Table<Sample>::Layout sampleLayout() {
  return {.name = "Sample",
          .columnCount = kSampleColumns,
          .columns = {&Sample::id, &Sample::text, unread(2), &Sample::name, &Sample::small, &Sample::floatValue,
                      &Sample::pairs, unreadText(10),
                      [](Sample& row, std::string_view cell) {
                        for (TextCells numbers(cell, ','); numbers.hasMore();) {
                          row.sum += static_cast<int32_t>(numbers.readNumber());
                        }
                      }},
          .key = &Sample::id};
}

// Returns whether two columns of a table set the same field. Ignores the columns that are skipped, and those from whose
// text a function sets any number of fields.
bool setsAFieldTwice(const TableFile& table) {
  std::set<uint32_t> offsets;
  return std::ranges::any_of(table.format().columns, [&](const Column& column) {
    using Kind = Column::Kind;
    const bool setsOneField =
        column.kind != Kind::UnreadNumber && column.kind != Kind::UnreadText && column.kind != Kind::Parsed;
    return setsOneField && !offsets.insert(column.offset).second;
  });
}

// --- Contents of files ---

std::string binaryNumber(int32_t value) { return {reinterpret_cast<const char*>(&value), sizeof value}; }
std::string binaryText(const std::string& value) { return binaryNumber(static_cast<int32_t>(value.size())) + value; }

// Returns the row of a binary file that has the same cells as this row of a text file.
std::string binaryRow(const std::string& textRow) {
  std::string row;
  TextCells cells(textRow);
  for (const Column& column : sampleLayout().columns.list) {
    row += column.isText() ? binaryText(std::string(cells.readText()))
                           : binaryNumber(static_cast<int32_t>(cells.readNumber()));
  }
  return row;
}

// Cells of a sample row. The id is 7. A pair has two cells.
struct SampleCells {
  std::string text = "text", name = "name", small = "1", floatValue = "2";
  std::string firstPair = "3^a", secondPair = "4^b", numbersOfSum = "5,6";
};
std::string sampleRow(const SampleCells& cells) {
  return "7^" + cells.text + "^0^" + cells.name + "^" + cells.small + "^" + cells.floatValue + "^" + cells.firstPair +
         "^" + cells.secondPair + "^skipped^" + cells.numbersOfSum;
}
const std::string kBinaryRow = binaryRow(sampleRow({}));

// Returns the contents of a file: the version 1, the number of rows, the length of the header, a header of one number,
// and the rows.
std::string binaryTable(int32_t rowCount, const std::string& rows, int32_t headerLength = 1) {
  return binaryNumber(1) + binaryNumber(rowCount) + binaryNumber(headerLength) + binaryNumber(77) + rows;
}

class TableTest : public test::DataTest {
 protected:
  static constexpr int kFailure = 0, kSuccess = 1;  // results of LoadFromFileBin

  // Loads a text or binary file, depending on its extension. Returns whether it succeeds.
  static bool load(const std::string& file, TableFile& target) {
    return file.ends_with(".txt") ? target.LoadFromFile(file) : target.LoadFromFileBin(file) == kSuccess;
  }

  // Loads the same row from a text file and from a binary file, and calls `check` for each result.
  void loadFromTextAndBinaryFile(const SampleCells& cells, const std::function<void(const Sample& row)>& check) {
    folder.write("sample.txt", test::textTable(kSampleColumns, {sampleRow(cells)}));
    folder.write("sample.dat", binaryTable(1, binaryRow(sampleRow(cells))));
    for (const char* file : {"sample.txt", "sample.dat"}) {
      SCOPED_TRACE(file);
      ASSERT_TRUE(load(file, table) && table.find(7));
      check(*table.find(7));
    }
    EXPECT_EQ(table.loadState(), CProperty::Loaded);
    EXPECT_THAT(reportedErrors(), IsEmpty());
  }

  // Loads a binary file with these contents into a new table. Returns the result as a text, such as "loaded, 2 rows,
  // 0 errors".
  std::string loadBinaryFile(const std::string& contents) {
    folder.write("t.dat", contents);
    Table<Sample> newTable(sampleLayout());
    const bool isSuccess = newTable.LoadFromFileBin("t.dat") == kSuccess;
    EXPECT_EQ(isSuccess, newTable.loadState() == CProperty::Loaded);
    std::string result = isSuccess ? "loaded" : "not loaded";
    if (!isSuccess && newTable.size() > 0) result = "partly loaded";
    if (newTable.loadState() == CProperty::FileMissing) result = "missing";
    return result + ", " + std::to_string(newTable.size()) + " rows, " + std::to_string(reportedErrors().size()) +
           " errors";
  }

  Table<Sample> table{sampleLayout()};
};

std::vector<std::string_view> cellsOf(const char* line) {
  std::vector<std::string_view> cells;
  const size_t count = ParseSToStringsAndriod(line, '^', cells);
  EXPECT_EQ(count, cells.size());
  return cells;
}

// A separator ends a cell. So no further cell begins after the last separator of a line.
TEST(TextCellsTest, LinesAreSplitIntoCells) {
  const struct {
    const char* description;
    const char* line;
    std::vector<std::string_view> cells;
  } cases[] = {{"empty cell in the middle", "a^^b", {"a", "", "b"}},
               {"separator at the end", "a^b^", {"a", "b"}},
               {"separator and carriage return at the end", "a^b^\r", {"a", "b"}},
               {"two separators at the end", "a^^", {"a", ""}},
               {"no separator", "a", {"a"}},
               {"empty line", "", {}},
               {"only a separator", "^", {""}},
               {"tab, which belongs to the text of its cell", "a^\t7", {"a", "\t7"}},
               {"only a carriage return", "\r", {}}};
  for (const auto& c : cases) {
    EXPECT_EQ(cellsOf(c.line), c.cells) << c.description;
  }
}

TEST(TextCellsTest, CellIsReadAsTheWholeNumberAtItsBeginningOrAsZero) {
  const struct {
    std::string cell;
    int64_t number;
  } cases[] = {{" 12.9", 12}, {"-7x", -7}, {"", 0}, {"abc", 0}, {"+3", 3}};
  std::string line;
  for (const auto& c : cases) {
    line += c.cell + "^";
  }
  TextCells cells(line);
  for (const auto& c : cases) {
    EXPECT_EQ(cells.readNumber(), c.number) << "cell \"" << c.cell << '"';
  }
  EXPECT_EQ(cells.readNumber(), 0) << "There are no more cells.";
}

TEST(TextCellsTest, TooLargeNumberDoesNotChangeTheNextOne) {
  TextCells cells("99999999999999999999^4");
  cells.readNumber();  // any result is fine
  EXPECT_EQ(cells.readNumber(), 4);
}

TEST_F(TableTest, TextAndBinaryFilesGiveTheSameRow) {
  // A pair consists of two cells, separated by "^". The second cell of the first pair is empty.
  const SampleCells cells = {
      .text = "刀", .floatValue = "3", .firstPair = "-1^", .secondPair = "2^b", .numbersOfSum = "3,4"};
  loadFromTextAndBinaryFile(cells, [](const Sample& row) {
    EXPECT_STREQ(row.text, "刀");
    EXPECT_EQ(row.floatValue, 3);
    EXPECT_EQ(row.pairs[0].first, -1);
    EXPECT_STREQ(row.pairs[0].second, "");
    EXPECT_STREQ(row.pairs[1].second, "b");
    EXPECT_EQ(row.sum, 3 + 4) << "The table must add the numbers of this cell.";
  });
}

TEST_F(TableTest, ValuesAreCutIfTheirFieldIsTooSmall) {
  loadFromTextAndBinaryFile({.name = "一二三", .small = "258"}, [](const Sample& row) {
    EXPECT_STREQ(row.name, "一二") << "The array has room for two Chinese characters only.";
    EXPECT_EQ(row.small, 2) << "Of 258, only the low byte fits.";
  });
}

TEST_F(TableTest, TextFilesCanContainDecimals) {
  folder.write("t.txt", test::textTable(kSampleColumns, {"7^text^skipped^name^1^2.5"}));
  ASSERT_TRUE(table.LoadFromFile("t.txt"));
  EXPECT_EQ(table.find(7)->floatValue, 2.5f);
}

TEST_F(TableTest, RowThatLacksCellsIsKeptAndReported) {
  std::string file = test::textTable(kSampleColumns, {"7", "8"});
  file.resize(file.rfind('8') + 1);  // removes the empty cells that textTable has added after the 8
  folder.write("t.txt", file);
  ASSERT_TRUE(table.LoadFromFile("t.txt"));
  const Sample* row = table.find(8);
  ASSERT_TRUE(row);
  for (const char* missingText : {row->text, row->pairs[0].second, row->pairs[1].second}) {
    EXPECT_STREQ(missingText, "");
  }
  EXPECT_THAT(reportedErrors(), ElementsAre("Sample: 1 rows of t.txt have other than 12 cells, first Line(1) has 1"))
      << "The table has 12 columns. Line(1) is the second row, because the log counts from 0.";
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
  constexpr int32_t kRowCount = 3;
  const std::string rows = kBinaryRow + kBinaryRow + kBinaryRow, file = binaryTable(kRowCount, rows);
  const size_t headerSize = file.size() - rows.size();
  for (size_t size = 1; size < file.size(); size++) {
    SCOPED_TRACE(std::to_string(size) + " bytes");
    const size_t completeRows = size < headerSize ? 0 : (size - headerSize) / kBinaryRow.size();
    folder.write("t.dat", file.substr(0, size));
    EXPECT_EQ(table.LoadFromFileBin("t.dat"), kFailure);
    EXPECT_EQ(table.size(), completeRows);
    const auto errorsOfThisFile = reportedErrors();
    EXPECT_THAT(errorsOfThisFile, ElementsAre("Sample::LoadFromFileBin(t.dat) failed!"));
  }
  EXPECT_EQ(table.loadState(), CProperty::NotLoaded) << "An incomplete table counts as not loaded.";
}

TEST_F(TableTest, UsableRowsOfDamagedBinaryFilesAreKept) {
  constexpr int32_t kBillions = INT32_MAX, kNegative = -1;
  const std::string id = binaryNumber(7), lengthOfText = binaryNumber(kBillions);
  const struct {
    const char* description;
    std::string contents;
    const char* result;
  } cases[] = {
      {"further bytes after the last row", binaryTable(1, kBinaryRow) + "more", "loaded, 1 rows, 0 errors"},
      {"one row, but billions are stated", binaryTable(kBillions, kBinaryRow), "partly loaded, 1 rows, 1 errors"},
      {"row that ends before its billions of letters", binaryTable(1, id + lengthOfText),
       "not loaded, 0 rows, 1 errors"},
      {"header with a negative length, so that the rows can't be found", binaryTable(1, kBinaryRow, kNegative),
       "not loaded, 0 rows, 1 errors"},
      {"no rows, which counts as not loaded", binaryTable(0, ""), "not loaded, 0 rows, 0 errors"},
      {"negative number of rows, which counts as none", binaryTable(kNegative, kBinaryRow),
       "not loaded, 0 rows, 0 errors"},
      {"empty file, which counts as missing", "", "missing, 0 rows, 0 errors"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(loadBinaryFile(c.contents), c.result) << c.description;
  }
}

TEST_F(TableTest, InstalledFileIsUsedIfTheDownloadIsDamaged) {
  // Downloaded files take precedence over installed ones.
  engine::files::setPathHook([this](const std::string& name) {
    const std::string path = folder.path / "downloads" / name;
    return engine::files::exists(path) ? path : "";
  });
  constexpr int kInstalledRows = 2;
  const std::string textFile = test::textTable(kSampleColumns, {"7", "8"});
  const std::string binaryFile = binaryTable(kInstalledRows, kBinaryRow + kBinaryRow);
  folder.write("sample.txt", textFile);
  folder.write("sample.dat", binaryFile);

  // The beginning of each file states its number of rows, so a missing row is noticed.
  const std::string withoutLastRow = textFile.substr(0, textFile.find("\n8"));
  const std::string withoutLastBytes = binaryFile.substr(0, binaryFile.size() - 3);
  const std::string signInPage = "<html>Sign in</html>";  // a hotspot can send this in place of any file
  const std::pair<const char*, std::string> damagedDownloads[] = {
      {"sample.txt", withoutLastRow}, {"sample.txt", signInPage}, {"sample.dat", withoutLastBytes}};
  for (const auto& [name, contents] : damagedDownloads) {
    SCOPED_TRACE(contents);
    folder.write(std::string("downloads/") + name, contents);
    Table<Sample> newTable(sampleLayout());
    EXPECT_TRUE(load(name, newTable));
    EXPECT_EQ(newTable.size(), kInstalledRows);
  }
  engine::files::setPathHook({});
}

// If several rows have the same key, the first one is found, or the last one if the table sets `lastDuplicateWins`.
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
}

// A lookup can have a MissReport, which consists of a line for the log, a failed assertion, or both.
TEST_F(TableTest, MissingRowIsReportedInTheLogOrByAFailedAssertion) {
  folder.write("t.txt", test::textTable(kSampleColumns, {"5^a"}));
  table.LoadFromFile("t.txt");
  constexpr int kMissingKey = 4, kPositionAfterTheOnlyRow = 1;
  table.find(kMissingKey);
  EXPECT_THAT(reportedErrors(), IsEmpty()) << "This lookup has no report.";

  const MissReport errorInLog("find[%d] failed");
  table.find(kMissingKey, errorInLog);
  EXPECT_THAT(reportedErrors(), ElementsAre("find[4] failed"));

  const MissReport failedAssertion(kNoLogLine, "out of range");  // the second argument is the assertion's text
  table.at(kPositionAfterTheOnlyRow, failedAssertion);
  EXPECT_THAT(reportedErrors(), ElementsAre("Assert failed: out of range"));
}

// A screen can still show a row of one server's table while the table of the next server is loaded.
TEST_F(TableTest, RowsStayValidWhenTheTableIsRefreshed) {
  folder.write("1.txt", test::textTable(kSampleColumns, {"1^old"}));
  folder.write("2.txt", test::textTable(kSampleColumns, {"1^new"}));
  constexpr bool kIsTextFile = true;
  table.LoadFromFile("1.txt");
  const Sample* shownRow = table.find(1);
  table.RefreshFromFile("2.txt", kIsTextFile);
  EXPECT_STREQ(shownRow->text, "old");

  shownRow = table.find(1);
  table.RefreshFromFile("missing.txt", kIsTextFile);
  EXPECT_EQ(table.size(), 0) << "A missing file must empty the table.";
  EXPECT_STREQ(shownRow->text, "new");
}

// The code of each table states how many columns its file has. It also lists these columns, and the field of a row that
// each of them sets.
TEST_F(TableTest, EachTableListsAllItsColumnsAndNoFieldTwice) {
  CGameDataManager tables;
  for (const auto& file : tables.files()) {
    const auto* table = dynamic_cast<const TableFile*>(&file.table);
    if (!table) continue;  // a file without columns, such as the help texts

    EXPECT_EQ(table->format().columns.size(), table->format().columnCount) << file.name;
    EXPECT_FALSE(setsAFieldTwice(*table)) << file.name;
  }
}

// The sanitizers report invalid memory accesses while this test runs. After a crash, the newest file in its temporary
// folder is the one that was loaded. It has the name of its table.
TEST_F(TableTest, LoadingRandomBytesDoesNotCrash) {
  std::mt19937 random(20);
  // Returns bytes from this selection. Those that it contains several times are more frequent.
  const auto randomBytes = [&](const std::string& selection) {
    constexpr size_t kMaxSize = 3000;
    std::string bytes(random() % kMaxSize, 0);
    for (char& byte : bytes) {
      byte = selection[random() % selection.size()];
    }
    return bytes;
  };
  std::string allBytes(256, 0);
  std::iota(allBytes.begin(), allBytes.end(), 0);
  // Digits, the separators of cells and lists, and the first byte of a Chinese character.
  const std::string bytesOfTextTables = "0123456789^^^^^-,|#* a\xE5";
  // Texts begin with their length, a number of four bytes. Many zeros keep it small, so that the text fits into the
  // file.
  const std::string bytesOfBinaryTables = std::string(7, 0) + "\1\2\3";

  CGameDataManager tables;
  for (const auto& file : tables.files()) {
    const std::string textFile = std::string(file.name) + ".txt", binaryFile = std::string(file.name) + ".dat";
    constexpr int kTriesPerTable = 4;
    for (int i = 0; i < kTriesPerTable; i++) {
      const int columnCount = static_cast<int>(random() % 200), rowCount = static_cast<int>(random() % 20);
      std::vector<std::string> rows(static_cast<size_t>(rowCount));
      for (std::string& row : rows) {
        row = "1^" + randomBytes(bytesOfTextTables);
      }
      folder.write(textFile, test::textTable(columnCount, rows));
      file.table.LoadFromFile(textFile);
      folder.write(binaryFile, binaryTable(rowCount, randomBytes(bytesOfBinaryTables)));
      file.table.LoadFromFileBin(binaryFile);
      folder.write(binaryFile, randomBytes(allBytes));
      file.table.LoadFromFileBin(binaryFile);
    }
  }
}

}  // namespace
