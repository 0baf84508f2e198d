#include "vmlib/ExcelParser.h"

#include <algorithm>
#include <utility>

#include "vmlib/Util.h"

namespace VM {
namespace {

constexpr int32_t knownFormat = 1;

enum CellType : uint8_t { Int = 1, String, Bool, Float, Short, Byte };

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
    default:
      return {};
  }
}

template <class Keys, class Key>
const ExcelRow* firstRow(const Keys& keys, const Key& key) {
  const auto found = keys.find(key);
  return found == keys.end() ? nullptr : found->second.first;
}

}  // namespace

template <class T>
const T* ExcelRow::Cell(std::string_view column) const {
  const auto found = columns_->find(column);
  return found == columns_->end() ? nullptr : std::get_if<T>(&cells_[found->second]);
}

int32_t ExcelRow::QueryInt(std::string_view column) const {
  const auto* value = Cell<int32_t>(column);
  return value ? *value : 0;
}

float ExcelRow::QueryFloat(std::string_view column) const {
  const auto* value = Cell<float>(column);
  return value ? *value : 0;
}

bool ExcelRow::QueryBool(std::string_view column) const {
  const auto* value = Cell<bool>(column);
  return value && *value;
}

std::string ExcelRow::QueryString(std::string_view column) const {
  const auto* value = Cell<std::string>(column);
  return value ? *value : "#" + std::string(column) + "#";
}

bool ExcelRow::Contains(std::string_view column) const { return columns_->contains(column); }

std::string ExcelParser::BIN_EXCEL_FOLDER = "data/";
const std::string ExcelParser::BIN_EXCEL_EXT = ".bytes";
std::map<std::string, std::unique_ptr<const ExcelParser>> ExcelParser::mExcelParsers;

const ExcelParser* ExcelParser::Get(const std::string& name) {
  if (const auto known = mExcelParsers.find(name); known != mExcelParsers.end()) return known->second.get();
  std::optional<engine::Bytes> data = Util::getFileData(BIN_EXCEL_FOLDER + name + BIN_EXCEL_EXT);
  if (!data) return nullptr;
  MemStream stream(std::move(*data));
  if (StreamOp::ReadInt(stream) != knownFormat) return nullptr;
  std::unique_ptr<ExcelParser> parser(new ExcelParser);
  parser->Read(stream);
  return (mExcelParsers[name] = std::move(parser)).get();
}

void ExcelParser::Read(MemStream& stream) {
  const int columnCount = StreamOp::ReadInt16(stream);
  const int keyColumn = StreamOp::ReadInt16(stream);
  std::vector<uint8_t> types;
  for (int i = 0; i < columnCount && !stream.Cut(); ++i) {
    columns_.emplace(StreamOp::ReadString(stream), types.size());
    types.push_back(StreamOp::ReadInt8(stream));
  }

  const uint8_t keyType = keyColumn >= 0 && keyColumn < static_cast<int>(types.size()) ? types[keyColumn] : 0;
  if (keyType != Int && keyType != Short && keyType != Byte && keyType != String) {
    Util::log("无法添加为主key, 主key只能是int或string！");
    return;
  }
  while (stream.Left() > 0) {
    ExcelRow row(columns_);
    for (const uint8_t type : types) {
      row.Add(readCell(stream, type));
    }
    if (stream.Cut()) break;
    ExcelRow& kept = rows_.emplace_back(std::move(row));
    const LPCValue& key = kept.cells_[keyColumn];
    if (keyType == String) {
      Enter(stringKeys_, std::get<std::string>(key), kept);
    } else {
      Enter(intKeys_, std::get<int32_t>(key), kept);
    }
  }
}

template <class Keys, class Key>
void ExcelParser::Enter(Keys& keys, const Key& key, ExcelRow& row) {
  const auto [entry, isNew] = keys.try_emplace(key, Chain{&row, &row});
  if (isNew) return;
  entry->second.last->next_ = &row;
  entry->second.last = &row;
}

const ExcelRow* ExcelParser::FindByKeyInt(int32_t key) const { return firstRow(intKeys_, key); }

const ExcelRow* ExcelParser::FindByKeyStr(std::string_view key) const { return firstRow(stringKeys_, key); }

const ExcelRow* ExcelParser::GetRow(int index) const {
  return index >= 0 && index < static_cast<int>(rows_.size()) ? &rows_[index] : nullptr;
}

}  // namespace VM
