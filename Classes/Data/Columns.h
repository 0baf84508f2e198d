#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string_view>
#include <type_traits>
#include <vector>

// The columns of configuration tables. A table lists the columns of its file in a `Columns<Row>`, see below.
namespace Halvorn {

// One column of a file: the kind of its cells, and the field of the row that stores them.
struct Column {
  enum class Kind : uint8_t {
    // Columns that the client skips.
    UnreadNumber,
    UnreadText,

    // Numbers. Each kind is named after the type of the field.
    Int8,
    UInt8,
    Int16,
    UInt16,
    Int32,
    Int32Short,  // an int32_t with 16 bits in binary files
    UInt32,
    Int64,
    Float,

    // Texts.
    Text,       // const char*, never null
    CharArray,  // char[size]; long texts are cut between characters
    Parsed,     // a text that `parse` converts
  };
  Kind kind = Kind::UnreadNumber;
  uint32_t offset = 0;  // field's offset in the row, in bytes
  uint32_t size = 0;    // size of a CharArray in bytes

  // Only for Parsed. Sets fields of `owner` from the text of a cell. `owner` lies at `offset` in the row: it is a
  // struct with a column list of its own, or the row itself.
  void (*parse)(void* owner, std::string_view cell) = nullptr;

  // Returns whether the cells are texts in binary files. Otherwise they are numbers.
  bool isText() const {
    return kind == Kind::UnreadText || kind == Kind::Text || kind == Kind::CharArray || kind == Kind::Parsed;
  }
};

// Successive columns that the client skips. `first` and `last` are their indices in the file.
struct Unread {
  uint32_t first, last;
  Column::Kind kind;
};
constexpr Unread unread(uint32_t first, uint32_t last) { return {first, last, Column::Kind::UnreadNumber}; }
constexpr Unread unread(uint32_t column) { return unread(column, column); }
constexpr Unread unreadText(uint32_t column) { return {column, column, Column::Kind::UnreadText}; }

// Appends the columns that fill a field of the type T. `offset` is the offset of the field in the row.
template <class T>
void appendColumns(std::vector<Column>& list, uint32_t offset);

// The part of a list entry (see Columns) that doesn't depend on the type of the row.
struct ColumnEntry {
  std::vector<Column> columns;

  // Only for unread columns: the index in the file that the list states for the first one. An assertion fails if the
  // entries before it don't have as many columns.
  std::optional<uint32_t> expectedIndex;

  void appendTo(std::vector<Column>& list) const;
};

// List of all columns of a file, in the order of the file. An entry is usually a field of the row, and stands for the
// columns that fill this field:
//
//   {&Row::id, &Row::name, unread(2, 5), &Row::rewards}
//
// The type of the field decides how many columns these are, and how their cells are converted:
// - A number or a text (const char* or char[N]) has one column.
// - A std::array has the columns of its first element, then those of the second one, and so on.
// - A struct has the columns that its function `static Columns<Struct> columns()` returns.
//
// Other entries are:
// - {&Row::array, count}: only the first `count` elements of an array.
// - unread(...) and unreadText(...): columns that the client skips.
// - A lambda (Row&, std::string_view) without captures: a column whose text the lambda parses.
template <class Row>
class Columns {
 public:
  static_assert(std::is_trivially_copyable_v<Row>, "tables copy their rows as bytes");

  struct Entry : ColumnEntry {
    // `Owner` is Row, or a base class of Row that declares the field.
    template <class T, class Owner>
      requires std::derived_from<Row, Owner>
    Entry(T Owner::* field) {
      appendColumns<T>(columns, offsetOf(field));
    }

    template <class T, size_t N>
    Entry(std::array<T, N> Row::* array, size_t count) : Entry(array) {
      const size_t columnsPerElement = columns.size() / N;
      columns.resize(std::min(count, N) * columnsPerElement);
    }

    template <std::invocable<Row&, std::string_view> Lambda>
    Entry(Lambda) {
      const auto parse = [](void* row, std::string_view cell) { Lambda{}(*static_cast<Row*>(row), cell); };
      columns.push_back({.kind = Column::Kind::Parsed, .parse = parse});
    }

    Entry(Unread unread) {
      const uint32_t count = unread.last - unread.first + 1;
      columns.resize(count, Column{.kind = unread.kind});
      expectedIndex = unread.first;
    }
  };

  Columns(std::initializer_list<Entry> entries) {
    for (const Entry& entry : entries) {
      entry.appendTo(list);
    }
  }

  std::vector<Column> list;

 private:
  // Does the same as the macro offsetof, which doesn't accept pointers to members.
  template <class T, class Owner>
  static uint32_t offsetOf(T Owner::* field) {
    static constexpr Row sample{};
    const auto* rowAddress = reinterpret_cast<const char*>(&sample);
    const auto* fieldAddress = reinterpret_cast<const char*>(&(sample.*field));
    return static_cast<uint32_t>(fieldAddress - rowAddress);
  }
};

// Returns a list entry for a number with 16 bits in binary files. All other numbers have 32 bits there.
template <class Row>
typename Columns<Row>::Entry shortInBinaryFile(int32_t Row::* field) {
  typename Columns<Row>::Entry entry(field);
  entry.columns.front().kind = Column::Kind::Int32Short;
  return entry;
}

// --- Columns of a field, by its type ---

namespace detail {

template <class T>
struct IsArray : std::false_type {};
template <class T, size_t N>
struct IsArray<std::array<T, N>> : std::true_type {};

// Returns the kind of column for a number of the type T.
template <class T>
constexpr Column::Kind numberKind() {
  using Kind = Column::Kind;
  constexpr bool isSigned = std::is_signed_v<T>;

  if constexpr (std::same_as<T, float>) {
    return Kind::Float;
  } else if constexpr (std::same_as<T, int64_t>) {
    return Kind::Int64;
  } else if constexpr (sizeof(T) == 4) {
    return isSigned ? Kind::Int32 : Kind::UInt32;
  } else if constexpr (sizeof(T) == 2) {
    return isSigned ? Kind::Int16 : Kind::UInt16;
  } else {
    static_assert(sizeof(T) == 1, "no column has numbers of this type");
    return isSigned ? Kind::Int8 : Kind::UInt8;
  }
}

}  // namespace detail

template <class T>
void appendColumns(std::vector<Column>& list, uint32_t offset) {
  if constexpr (std::same_as<T, const char*>) {
    list.push_back({.kind = Column::Kind::Text, .offset = offset});
  } else if constexpr (std::is_bounded_array_v<T>) {
    static_assert(std::same_as<std::remove_extent_t<T>, char>, "use std::array for several cells");
    list.push_back({.kind = Column::Kind::CharArray, .offset = offset, .size = sizeof(T)});
  } else if constexpr (std::is_arithmetic_v<T>) {
    list.push_back({.kind = detail::numberKind<T>(), .offset = offset});
  } else if constexpr (detail::IsArray<T>::value) {
    using Element = typename T::value_type;
    for (uint32_t i = 0; i < std::tuple_size_v<T>; i++) {
      const uint32_t elementOffset = offset + i * static_cast<uint32_t>(sizeof(Element));
      appendColumns<Element>(list, elementOffset);
    }
  } else {
    // A struct. The offsets in its own list begin at 0.
    for (Column column : T::columns().list) {
      column.offset += offset;
      list.push_back(column);
    }
  }
}

}  // namespace Halvorn
