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
  int32_t sum;  // of a list
};

Table<Sample>::Layout sampleLayout() {
  return {.name = "Sample",
          .columnCount = 12,
          .columns = {&Sample::id, &Sample::text, unread(2), &Sample::name, &Sample::small, &Sample::decimal,
                      &Sample::pairs, unreadText(10),
                      [](Sample& row, std::string_view cell) {
                        for (TextCells numbers(cell, ','); numbers.hasMore();) {
                          row.sum += static_cast<int32_t>(numbers.readNumber());
                        }
                      }},
          .key = &Sample::id};
}

std::string number(int32_t value) { return {reinterpret_cast<const char*>(&value), sizeof value}; }
std::string text(const std::string& value) { return number(static_cast<int32_t>(value.size())) + value; }
std::string binaryTable(int32_t rows, const std::string& body) {
  return number(1) + number(rows) + number(1) + number(77) + body;
}
const std::string kBinaryRow = number(7) + text("刀") + number(0) + text("一二三") + number(258) + number(3) +
                               number(-1) + text("") + number(2) + text("b") + text("skipped") + text("3,4");

class TableTest : public test::DataTest {
 protected:
  Table<Sample> table{sampleLayout()};
};

TEST(TextCellsTest, CutsALine) {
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
  TextCells numbers(" 12.9^-7x^^abc^+3^99999999999999999999^4");
  for (const int64_t expected : {12, -7, 0, 0, 3}) {
    EXPECT_EQ(numbers.readNumber(), expected);
  }
  numbers.readNumber();  // whatever it is
  EXPECT_EQ(numbers.readNumber(), 4);
  EXPECT_EQ(numbers.readNumber(), 0);
}

TEST_F(TableTest, ReadsTheSameRowFromBothForms) {
  folder.write("t.txt", test::textTable(12, {"7^刀^x^一二三^258^2.5^-1^^2^b^skipped^3,4"}));
  folder.write("t.dat", binaryTable(1, kBinaryRow));
  for (const bool asText : {true, false}) {
    ASSERT_TRUE(asText ? table.LoadFromFile("t.txt") : table.LoadFromFileBin("t.dat") == 1);
    const Sample* row = table.find(7);
    ASSERT_TRUE(row);
    EXPECT_STREQ(row->text, "刀");
    EXPECT_STREQ(row->name, "一二") << "cut between characters";
    EXPECT_EQ(row->small, 2) << "the low byte";
    EXPECT_EQ(row->decimal, asText ? 2.5F : 3.F);
    EXPECT_EQ(row->pairs[0].first, -1);
    EXPECT_STREQ(row->pairs[0].second, "");
    EXPECT_STREQ(row->pairs[1].second, "b");
    EXPECT_EQ(row->sum, 7);
  }
  EXPECT_EQ(table.loadState(), 1);
  EXPECT_THAT(complaints(), IsEmpty());
}

TEST_F(TableTest, KeepsRowsThatLackCellsAndSaysSo) {
  folder.write("t.txt", test::kByteOrderMark + "1^2^12\n7^a^^^^^^^^^^\n8");
  ASSERT_TRUE(table.LoadFromFile("t.txt"));
  const Sample* row = table.find(8);
  ASSERT_TRUE(row);
  EXPECT_STREQ(row->text, "");
  EXPECT_STREQ(row->pairs[1].second, "");
  EXPECT_THAT(complaints(), ElementsAre("Sample: 1 rows of t.txt have other than 12 cells, first Line(1) has 1"));
}

TEST_F(TableTest, KeepsWhatItCanOfABadTextFile) {
  const std::vector<std::string> unusable{"LoadFromOriFileAndriod [t.txt] Failed!",
                                          "Sample::LoadFromFile(t.txt) failed!", "Assert failed: t.txt"};
  const auto miscounted = [&](const std::string& rows) {
    auto lines = unusable;
    lines.insert(lines.end() - 1, "Assert failed: t.txt has " + rows + " lines below the first, which counts 2");
    return lines;
  };
  const std::string twoRows = test::textTable(12, {"1^a", "2^b"});
  const struct {
    const char* what;
    std::string content;
    bool loads;
    int32_t rows;
    std::vector<std::string> complaints;
  } cases[] = {
      {"empty", "", false, 0, unusable},
      {"nothing but the byte-order mark", test::kByteOrderMark, false, 0, unusable},
      {"a header alone", test::kByteOrderMark + "whatever", true, 0, {}},
      {"an empty header", test::kByteOrderMark + "\n1^a", false, 0, {"Sample::LoadFromFile(t.txt) failed!"}},
      {"a line break at the end", twoRows + "\n", false, 0, miscounted("3")},
      {"cut", twoRows.substr(0, twoRows.rfind('\n')), false, 0, miscounted("1")},
      {"an empty row",
       test::textTable(12, {"1^a", "", "3^c"}),
       false,
       1,
       {"Sample::LoadFromFile(t.txt)-Line(1) failed!"}},
      {"no version",
       test::kByteOrderMark + "0^1^12\n1^a^^^^^^^^^^",
       true,
       1,
       {"Assert failed: LoadFromOriFileAndriod VerNum > 0"}},
      {"another width",
       test::textTable(13, {"1^a", "2^b"}),
       true,
       2,
       {"Sample: t.txt has 13 columns in place of 12", "Assert failed: Error!", "Assert failed: Error!"}},
      {"an over-long row",
       test::textTable(12, {"1^a" + std::string(1000, '^') + "z"}),
       true,
       1,
       {"Sample: 1 rows of t.txt have other than 12 cells, first Line(0) has 1002"}},
  };
  for (const auto& c : cases) {
    folder.write("t.txt", c.content);
    EXPECT_EQ(table.LoadFromFile("t.txt"), c.loads) << c.what;
    EXPECT_EQ(table.size(), c.rows) << c.what;
    EXPECT_EQ(complaints(), c.complaints) << c.what;
  }
  EXPECT_FALSE(table.LoadFromFile("missing.txt"));
}

TEST_F(TableTest, KeepsTheWholeRowsOfACutBinaryFile) {
  const std::string whole = binaryTable(3, kBinaryRow + kBinaryRow + kBinaryRow);
  const size_t header = whole.size() - 3 * kBinaryRow.size();
  for (size_t size = 1; size < whole.size(); size++) {
    folder.write("t.dat", whole.substr(0, size));
    EXPECT_EQ(table.LoadFromFileBin("t.dat"), 0);
    EXPECT_EQ(table.size(), size < header ? 0 : (size - header) / kBinaryRow.size()) << size;
    EXPECT_THAT(complaints(), ElementsAre("Sample::LoadFromFileBin(t.dat) failed!")) << size;
  }
  EXPECT_EQ(table.loadState(), 0);

  const struct {
    const char* what;
    std::string content;
    int loads;
    int32_t rows, state;
    size_t complaints;
  } cases[] = {
      {"no rows", binaryTable(0, ""), 0, 0, 0, 0},
      {"billions of rows", binaryTable(0x7FFFFFFF, kBinaryRow), 0, 1, 0, 1},
      {"fewer than no rows", binaryTable(-5, kBinaryRow), 0, 0, 0, 0},
      {"a text longer than the file", binaryTable(1, number(7) + number(0x7FFFFFFF)), 0, 0, 0, 1},
      {"a header that goes on behind the end", number(1) + number(1) + number(-1) + kBinaryRow, 0, 0, 0, 1},
      {"empty", "", 0, 0, 2, 0},
      {"bytes after the last row", whole + "more", 1, 3, 1, 0},
  };
  for (const auto& c : cases) {
    folder.write("t.dat", c.content);
    EXPECT_EQ(table.LoadFromFileBin("t.dat"), c.loads) << c.what;
    EXPECT_EQ(table.size(), c.rows) << c.what;
    EXPECT_EQ(table.loadState(), c.state) << c.what;
    EXPECT_EQ(complaints().size(), c.complaints) << c.what;
  }
}

TEST_F(TableTest, ADamagedDownloadGivesWayToWhatIsInstalled) {
  engine::files::setPathHook([this](const std::string& name) {
    const std::string path = folder.path / "downloads" / name;
    return engine::files::exists(path) ? path : "";
  });
  const std::string whole = test::textTable(12, {"7", "8"});
  const std::string binary = binaryTable(2, kBinaryRow + kBinaryRow);
  folder.write("sample.txt", whole);
  folder.write("sample.dat", binary);
  for (const std::string& damaged : {whole.substr(0, whole.rfind('\n')), std::string("<html>Sign in</html>")}) {
    SCOPED_TRACE(damaged);
    folder.write("downloads/sample.txt", damaged);
    EXPECT_TRUE(table.LoadFromFile("sample.txt"));
    EXPECT_EQ(table.size(), 2);
  }
  folder.write("downloads/sample.dat", binary.substr(0, binary.size() - 3));
  EXPECT_EQ(table.LoadFromFileBin("sample.dat"), 1);
  EXPECT_EQ(table.size(), 2);
  engine::files::setPathHook({});
}

TEST_F(TableTest, FindsTheFirstOrTheLastOfSeveralRowsWithOneKey) {
  folder.write("t.txt", test::textTable(12, {"5^a", "-2^b", "5^c", "3^d", "5^e"}));
  auto layout = sampleLayout();
  layout.lastWins = true;
  Table<Sample> last(layout);
  table.LoadFromFile("t.txt");
  last.LoadFromFile("t.txt");
  EXPECT_STREQ(table.find(5)->text, "a");
  EXPECT_STREQ(last.find(5)->text, "e");
  for (const Table<Sample>* both : {&table, &last}) {
    EXPECT_STREQ(both->find(-2)->text, "b");
    EXPECT_STREQ(both->find(3)->text, "d");
    EXPECT_EQ(both->find(4), nullptr);
    EXPECT_EQ(both->size(), 5);
  }
  EXPECT_THAT(complaints(), IsEmpty()) << "a lookup without words misses silently";
  table.find(4, "find[%d] failed");
  table.at(5, {nullptr, "out of range"});
  EXPECT_THAT(complaints(), ElementsAre("find[4] failed", "Assert failed: out of range"));
}

// A screen may still show a row of the former server's tables while those of the next one load.
TEST_F(TableTest, KeepsReplacedRowsUntilTheNextLoad) {
  folder.write("1.txt", test::textTable(12, {"1^old"}));
  folder.write("2.txt", test::textTable(12, {"1^new"}));
  table.LoadFromFile("1.txt");
  const Sample* shown = table.find(1);
  table.RefreshFromFile("2.txt", true);
  EXPECT_STREQ(shown->text, "old");
  EXPECT_STREQ(table.find(1)->text, "new");
  shown = table.find(1);
  table.RefreshFromFile("missing.txt", true);
  EXPECT_STREQ(shown->text, "new");
  EXPECT_EQ(table.size(), 0);
}

// Every column list names the columns of its file, each once, in order; `unread` columns are checked as a list is made.
TEST_F(TableTest, AllColumnListsAreWhole) {
  CGameDataManager tables;
  EXPECT_THAT(complaints(), IsEmpty());
  for (const auto& file : tables.files()) {
    const auto* table = dynamic_cast<const TableFile*>(&file.table);
    if (!table) continue;  // forbidden words and help texts have no columns
    EXPECT_EQ(table->format().columns.size(), table->format().columnCount) << file.name;
    std::vector<uint32_t> fields;
    for (const Column& column : table->format().columns) {
      const bool kept = column.kind != Column::Kind::UnreadNumber && column.kind != Column::Kind::UnreadText &&
                        column.kind != Column::Kind::Parsed;
      if (kept) fields.push_back(column.offset);
    }
    std::ranges::sort(fields);
    EXPECT_EQ(std::ranges::adjacent_find(fields), fields.end()) << file.name << ": two columns for one field";
  }
}

// Whatever is in a file, its table survives it, and so do the lookups of what remains.
TEST_F(TableTest, NoTableMindsGarbage) {
  CGameDataManager tables;
  std::mt19937 random(20);
  const auto garbage = [&](const std::string& letters) {
    std::string bytes(random() % 3000, 0);
    for (char& byte : bytes) {
      byte = letters.empty() ? static_cast<char>(random()) : letters[random() % letters.size()];
    }
    return bytes;
  };
  for (const auto& file : tables.files()) {
    for (int round = 0; round < 4; round++) {
      std::vector<std::string> rows(random() % 12);
      for (std::string& row : rows) {
        row = "1^" + garbage("0123456789^^^^^-,|#* a\xE5");
      }
      folder.write("t.txt", test::textTable(static_cast<int>(random() % 200), rows));
      file.table.LoadFromFile("t.txt");
      folder.write("t.dat", binaryTable(static_cast<int32_t>(random() % 20), garbage(std::string(7, 0) + "\1\2\3")));
      file.table.LoadFromFileBin("t.dat");
      folder.write("t.dat", garbage(""));
      file.table.LoadFromFileBin("t.dat");
    }
  }
}

}  // namespace
