// Builds the folder with the game's files:
//
//   halvorn-content SOURCE TARGET
//
// TARGET becomes a folder with links to everything in the folder SOURCE. Its subfolder data also gets binary tables.
// They are built from the text tables in SOURCE, because the game loads many tables only in the binary form.

#include <fcntl.h>

#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "Classes/Data/GameDataManager.h"
#include "engine/Files.h"

namespace fs = std::filesystem;
using namespace Halvorn;

namespace {

// The content of a binary file. Numbers are little-endian.
class BinaryFile {
 public:
  template <class T>
  void addNumber(T value) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
    bytes_.insert(bytes_.end(), bytes, bytes + sizeof value);
  }

  // Adds the length of the text, and then the text.
  void addText(std::string_view value) {
    addNumber(static_cast<int32_t>(value.size()));
    bytes_.insert(bytes_.end(), value.begin(), value.end());
  }

  bool write(const std::string& path) const { return engine::files::write(path, bytes_.data(), bytes_.size()); }

 private:
  engine::Bytes bytes_;
};

// --- Tables with fixed columns, which Classes/Data lists ---

// Adds the next cell of a row, in the binary form that its column has.
void addCell(BinaryFile& out, const Column& column, TextCells& cells) {
  if (column.isText()) {
    out.addText(cells.readText());
  } else if (column.kind == Column::Kind::Int32Short) {  // has 16 bits in binary files
    out.addNumber(static_cast<int16_t>(cells.readNumber()));
  } else {
    out.addNumber(static_cast<int32_t>(cells.readNumber()));
  }
}

// Converts a text table to its binary form, which Classes/Data/BinaryCells.h describes. `textFile` is a path in the
// source folder. Returns false if the text table is damaged, or if the binary file can't be written.
bool convertTable(const TableFile::Format& format, const std::string& textFile, const std::string& binaryFile) {
  constexpr int32_t kExtraValues = 0;  // number of extra values in the header, which the game would skip
  TextTable table;
  if (!LoadFromOriFileAndriod(textFile, table)) return false;

  BinaryFile out;
  out.addNumber(table.version);
  out.addNumber(static_cast<int32_t>(table.rowCount()));
  out.addNumber(kExtraValues);
  for (size_t i = 0; i < table.rowCount(); i++) {
    TextCells cells(table.row(i));
    for (const Column& column : format.columns) {
      addCell(out, column, cells);
    }
    if (cells.hasMore()) {
      const size_t lineNumber = i + 2;  // the header is line 1
      std::fprintf(stderr, "%s:%zu: the line has more than %u cells\n", textFile.c_str(), lineNumber,
                   format.columnCount);
      return false;
    }
  }
  return out.write(binaryFile);
}

// Converts all tables that the game loads in the binary form.
bool convertTables(const fs::path& target) {
  CGameDataManager tables;
  for (const CGameDataManager::File& file : tables.files()) {
    const fs::path binaryFile = file.name;
    if (binaryFile.extension() != ".dat") continue;

    const fs::path textFile = fs::path(binaryFile).replace_extension(".txt");
    const auto& table = dynamic_cast<const TableFile&>(file.table);
    if (!convertTable(table.format(), textFile, target / binaryFile)) {
      std::fprintf(stderr, "%s: cannot be converted to a binary table\n", textFile.c_str());
      return false;
    }
  }
  return true;
}

// --- Typed tables, whose first row describes the columns ---

// The types of columns that these tables use. vmlib/ExcelParser.cpp, which reads the binary form, has further types.
enum class CellType : uint8_t { Int = 1, Text = 2 };

// Adds the name and the type of each column to the binary file. `headings` contains both, such as "id:int" or
// "name:text". Returns the types.
std::vector<CellType> addColumns(BinaryFile& out, TextCells headings) {
  std::vector<CellType> types;
  while (headings.hasMore()) {
    const std::string_view heading = headings.readText();
    const std::string_view name = heading.substr(0, heading.find(':'));
    types.push_back(heading.ends_with(":text") ? CellType::Text : CellType::Int);
    out.addText(name);
    out.addNumber(types.back());
  }
  return types;
}

// Converts a typed table to its binary form. `textFile` is a path in the source folder. Returns false if the text table
// is damaged, or if the binary file can't be written.
bool convertTypedTable(const std::string& textFile, const std::string& binaryFile) {
  constexpr int32_t kFormat = 1;  // version of the binary form
  constexpr int16_t kKeyColumn = 0;
  TextTable table;
  if (!LoadFromOriFileAndriod(textFile, table) || table.rowCount() == 0) return false;

  BinaryFile out;
  out.addNumber(kFormat);
  out.addNumber(static_cast<int16_t>(table.columnCount));
  out.addNumber(kKeyColumn);

  const std::vector<CellType> types = addColumns(out, TextCells(table.row(0)));
  if (types.size() != static_cast<size_t>(table.columnCount)) {
    std::fprintf(stderr, "%s: line 1 says that there are %d columns, but line 2 names %zu\n", textFile.c_str(),
                 table.columnCount, types.size());
    return false;
  }

  for (size_t i = 1; i < table.rowCount(); i++) {
    TextCells cells(table.row(i));
    for (const CellType type : types) {
      if (type == CellType::Text) {
        out.addText(cells.readText());
      } else {
        out.addNumber(static_cast<int32_t>(cells.readNumber()));
      }
    }
  }
  return out.write(binaryFile);
}

// Converts all tables in the folder data/typed. The binary tables lie directly in data.
bool convertTypedTables(const fs::path& source, const fs::path& target) {
  for (const fs::directory_entry& entry : fs::directory_iterator(source / "data/typed")) {
    const fs::path name = entry.path().filename();
    const fs::path binaryName = fs::path(name).replace_extension(".bytes");
    if (!convertTypedTable("data/typed" / name, target / "data" / binaryName)) {
      std::fprintf(stderr, "%s: cannot be converted to a binary table\n", entry.path().c_str());
      return false;
    }
  }
  return true;
}

// --- Folders ---

// Fills the target folder with links to all entries of the source folder. The subfolder data becomes a real folder with
// links inside, because the binary tables are written there.
void linkEntries(const fs::path& source, const fs::path& target) {
  for (const fs::directory_entry& entry : fs::directory_iterator(source)) {
    const fs::path name = entry.path().filename();
    if (name == "data") {
      fs::create_directory(target / name);
      linkEntries(entry, target / name);
    } else {
      fs::create_symlink(fs::absolute(entry), target / name);
    }
  }
}

// Replaces a folder by a new one. If possible, exchanges the two in one step, so that a running game always finds its
// files.
void replaceFolder(const fs::path& folder, const fs::path& newFolder) {
  const bool isExchanged = renameat2(AT_FDCWD, newFolder.c_str(), AT_FDCWD, folder.c_str(), RENAME_EXCHANGE) == 0;
  if (!isExchanged) {  // there is no old folder, or the file system can't exchange folders
    fs::remove_all(folder);
    fs::rename(newFolder, folder);
  }
  fs::remove_all(newFolder);  // the old folder, if they were exchanged
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(
        stderr,
        "usage: halvorn-content SOURCE TARGET\n"
        "Replaces the folder TARGET by a new one, which contains links to everything in the folder SOURCE and\n"
        "the game's binary tables.\n");
    return 2;
  }
  const fs::path source = arguments[1];
  const fs::path target = arguments[2];
  const fs::path newTarget = target.string() + ".new";
  fs::remove_all(newTarget);
  fs::create_directories(newTarget);
  linkEntries(source, newTarget);

  engine::files::setRoots({source});  // the text tables are read from there
  const bool isComplete = convertTables(newTarget) && convertTypedTables(source, newTarget);
  if (!isComplete) return 1;

  replaceFolder(target, newTarget);
}
