#include "vmlib/ExcelParser.h"

#include <algorithm>
#include <utility>

#include "vmlib/Util.h"

namespace VM {
namespace {

constexpr int32_t kKnownFormat = 1;

// Types of columns. The files contain these numbers.
enum CellType : uint8_t { Int = 1, String = 2, Bool = 3, Float = 4, Short = 5, Byte = 6 };

LPCValue readCell(MemStream& stream, uint8_t type) {
  switch (type) {
    case Int:
      return StreamOp::ReadInt(stream);
    case String:
      return StreamOp::ReadString(stream);
    case Bool:
      return StreamOp::ReadBool(stream);
    case Float:
      return StreamOp::ReadFloat(stream);
    case Short:
      return int32_t{StreamOp::ReadInt16(stream)};
    case Byte:
      return int32_t{StreamOp::ReadInt8(stream)};
    default:  // unknown type
      return int32_t{0};
  }
}

template <class Index, class Key>
const ExcelRow* findFirstRow(const Index& index, const Key& key) {
  const auto entry = index.find(key);
  return entry == index.end() ? nullptr : entry->second.first;
}

}  // namespace

// --- Rows ---

// Returns a cell, or null if the column doesn't exist or has another type.
template <class T>
const T* ExcelRow::FindCell(std::string_view column) const {
  const auto entry = columns_->find(column);
  if (entry == columns_->end()) return nullptr;
  return std::get_if<T>(&cells_[entry->second]);
}

int32_t ExcelRow::QueryInt(std::string_view column) const {
  const auto* value = FindCell<int32_t>(column);
  return value ? *value : 0;
}

float ExcelRow::QueryFloat(std::string_view column) const {
  const auto* value = FindCell<float>(column);
  return value ? *value : 0;
}

bool ExcelRow::QueryBool(std::string_view column) const {
  const auto* value = FindCell<bool>(column);
  return value && *value;
}

std::string ExcelRow::QueryString(std::string_view column) const {
  const auto* value = FindCell<std::string>(column);
  return value ? *value : "#" + std::string(column) + "#";
}

bool ExcelRow::Contains(std::string_view column) const { return columns_->contains(column); }

// --- Tables ---

std::string ExcelParser::BIN_EXCEL_FOLDER = "data/";
const std::string ExcelParser::BIN_EXCEL_EXT = ".bytes";
std::map<std::string, std::unique_ptr<const ExcelParser>> ExcelParser::mExcelParsers;

const ExcelParser* ExcelParser::Get(const std::string& name) {
  const auto entry = mExcelParsers.find(name);
  if (entry != mExcelParsers.end()) return entry->second.get();

  std::optional<engine::Bytes> data = Util::getFileData(BIN_EXCEL_FOLDER + name + BIN_EXCEL_EXT);
  if (!data) return nullptr;
  MemStream stream(std::move(*data));
  const int32_t format = StreamOp::ReadInt(stream);
  if (format != kKnownFormat) return nullptr;

  std::unique_ptr<ExcelParser> newTable(new ExcelParser);
  newTable->Read(stream);
  const ExcelParser* table = newTable.get();
  mExcelParsers[name] = std::move(newTable);
  return table;
}

// Reads the names and types of the columns. Returns the types.
std::vector<uint8_t> ExcelParser::ReadColumns(MemStream& stream, int count) {
  std::vector<uint8_t> types;
  for (int i = 0; i < count && !stream.IsTruncated(); ++i) {
    const std::string name = StreamOp::ReadString(stream);
    columns_.emplace(name, types.size());
    types.push_back(StreamOp::ReadInt8(stream));
  }
  return types;
}

// Reads the columns and the rows. If the file is damaged, keeps the rows before the damage.
void ExcelParser::Read(MemStream& stream) {
  const int columnCount = StreamOp::ReadInt16(stream);
  const int keyColumn = StreamOp::ReadInt16(stream);
  const std::vector<uint8_t> types = ReadColumns(stream, columnCount);

  const bool hasKeyColumn = keyColumn >= 0 && keyColumn < static_cast<int>(types.size());
  constexpr uint8_t kNoType = 0;
  const uint8_t keyType = hasKeyColumn ? types[keyColumn] : kNoType;
  const bool isKeyText = keyType == String;
  const bool isKeyNumber = keyType == Int || keyType == Short || keyType == Byte;
  if (!isKeyText && !isKeyNumber) {
    // In English: "Can't be added as the main key. The main key can only be a number or a text."
    Util::log("无法添加为主key, 主key只能是int或string！");
    return;
  }

  while (stream.BytesLeft() > 0) {
    ExcelRow newRow(columns_);
    for (const uint8_t type : types) {
      newRow.Add(readCell(stream, type));
    }
    if (stream.IsTruncated()) break;

    ExcelRow& row = rows_.emplace_back(std::move(newRow));
    const LPCValue& key = row.cells_[keyColumn];
    if (isKeyText) {
      AddToIndex(rowsByText_, std::get<std::string>(key), row);
    } else {
      AddToIndex(rowsByNumber_, std::get<int32_t>(key), row);
    }
  }
}

// Adds a row to `index`, a map of rows by key. Links the row to the previous one with the same key.
template <class Index, class Key>
void ExcelParser::AddToIndex(Index& index, const Key& key, ExcelRow& row) {
  const auto [entry, isNewKey] = index.try_emplace(key, RowsWithKey{&row, &row});
  if (isNewKey) return;

  RowsWithKey& rows = entry->second;
  rows.last->nextWithSameKey_ = &row;
  rows.last = &row;
}

const ExcelRow* ExcelParser::FindByKeyInt(int32_t key) const { return findFirstRow(rowsByNumber_, key); }

const ExcelRow* ExcelParser::FindByKeyStr(std::string_view key) const { return findFirstRow(rowsByText_, key); }

const ExcelRow* ExcelParser::GetRow(int index) const {
  const bool exists = index >= 0 && index < static_cast<int>(rows_.size());
  return exists ? &rows_[index] : nullptr;
}

}  // namespace VM
