// Lays out the folder that the program plays from: links to all that the source folder has, and beside the text tables
// the binary ones that the game loads, each built from the text table of the same name. Those in data/typed become the
// tables that name their own columns.
//
//   halvorn-content SOURCE TARGET

#include <fcntl.h>

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <string>
#include <vector>

#include "Classes/Data/GameDataManager.h"
#include "engine/Files.h"

namespace fs = std::filesystem;
using namespace Halvorn;

namespace {

class BinaryTable {
 public:
  template <class T>
  void number(T value) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
    bytes_.insert(bytes_.end(), bytes, bytes + sizeof value);
  }
  void text(std::string_view value) {
    number(static_cast<int32_t>(value.size()));
    bytes_.insert(bytes_.end(), value.begin(), value.end());
  }
  const engine::Bytes& bytes() const { return bytes_; }

 private:
  engine::Bytes bytes_;
};

bool pack(const TableFile::Format& format, const std::string& textFile, const std::string& binaryFile) {
  TextTable table;
  if (!LoadFromOriFileAndriod(textFile, table)) return false;
  BinaryTable out;
  out.number(table.version);
  out.number(static_cast<int32_t>(table.rowCount()));
  out.number<int32_t>(0);  // no further header words
  for (size_t i = 0; i < table.rowCount(); i++) {
    TextCells cells(table.row(i));
    for (const Column& column : format.columns) {
      if (column.isText()) {
        out.text(cells.readText());
      } else if (column.kind == Column::Kind::Int32Short) {
        out.number(static_cast<int16_t>(cells.readNumber()));
      } else {
        out.number(static_cast<int32_t>(cells.readNumber()));
      }
    }
    if (cells.hasMore()) {
      std::fprintf(stderr, "%s: row %zu has more than %u cells\n", textFile.c_str(), i, format.columnCount);
      return false;
    }
  }
  return engine::files::write(binaryFile, out.bytes().data(), out.bytes().size());
}

// A table that brings its own columns: the first line names them, each with its type, and the first one is the key.
bool packTyped(const std::string& textFile, const std::string& binaryFile) {
  constexpr int32_t kFormat = 1;
  enum Type : uint8_t { Int = 1, Text = 2 };
  TextTable table;
  if (!LoadFromOriFileAndriod(textFile, table) || table.rowCount() == 0) return false;
  BinaryTable out;
  out.number(kFormat);
  out.number(static_cast<int16_t>(table.columnCount));
  out.number<int16_t>(0);
  std::vector<Type> types;
  for (TextCells heads(table.row(0)); heads.hasMore();) {
    const std::string_view head = heads.readText(), name = head.substr(0, head.find(':'));
    types.push_back(head.ends_with(":text") ? Text : Int);
    out.text(name);
    out.number(types.back());
  }
  for (size_t i = 1; i < table.rowCount(); i++) {
    TextCells cells(table.row(i));
    for (const Type type : types) {
      type == Text ? out.text(cells.readText()) : out.number(static_cast<int32_t>(cells.readNumber()));
    }
  }
  if (types.size() != static_cast<size_t>(table.columnCount)) {
    std::fprintf(stderr, "%s has %zu columns, and its first line counts %d\n", textFile.c_str(), types.size(),
                 table.columnCount);
    return false;
  }
  return engine::files::write(binaryFile, out.bytes().data(), out.bytes().size());
}

// Folders that get files of their own are made; the others are linked as a whole.
void link(const fs::path& source, const fs::path& target) {
  for (const fs::directory_entry& entry : fs::directory_iterator(source)) {
    const fs::path name = entry.path().filename();
    if (name == "data") {
      fs::create_directory(target / name);
      link(entry, target / name);
    } else {
      fs::create_symlink(fs::absolute(entry), target / name);
    }
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "usage: halvorn-content SOURCE TARGET\n");
    return 2;
  }
  const fs::path source = arguments[1], result = arguments[2];
  const fs::path target = result.string() + ".new";
  fs::remove_all(target);
  fs::create_directories(target);
  link(source, target);

  engine::files::setRoots({source});
  CGameDataManager tables;
  for (const CGameDataManager::File& file : tables.files()) {
    const fs::path name = file.name;
    if (name.extension() != ".dat") continue;
    const auto& table = dynamic_cast<const TableFile&>(file.table);
    if (!pack(table.format(), fs::path(name).replace_extension(".txt"), target / name)) {
      std::fprintf(stderr, "%s cannot be built\n", file.name);
      return 1;
    }
  }
  for (const fs::directory_entry& entry : fs::directory_iterator(source / "data/typed")) {
    const fs::path name = entry.path().filename();
    if (!packTyped("data/typed" / name, target / "data" / fs::path(name).replace_extension(".bytes"))) {
      std::fprintf(stderr, "%s cannot be built\n", entry.path().c_str());
      return 1;
    }
  }

  // At once, so that a game that is being played misses nothing.
  if (renameat2(AT_FDCWD, target.c_str(), AT_FDCWD, result.c_str(), RENAME_EXCHANGE) != 0) {
    fs::remove_all(result);
    fs::rename(target, result);
  }
  fs::remove_all(target);
}
