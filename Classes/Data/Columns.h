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

// The columns of configuration tables. Each table lists the columns of its file, see Columns.
namespace Halvorn {

// One column of a file: how its cells are converted, and which field of the row stores them.
struct Column {
  enum class Kind : uint8_t {
    // The client skips these columns.
    UnreadNumber,
    UnreadText,

    // Numbers. The field has the type of the same name.
    Int8,
    UInt8,
    Int16,
    UInt16,
    Int32,
    Int32Short,  // 16 bits in binary files
    UInt32,
    Int64,
    Float,

    Text,       // const char*, never null
    CharArray,  // char[size]; cuts long texts between characters
    Parsed,     // stored by `parse`
  };
  Kind kind = Kind::UnreadNumber;
  uint32_t offset = 0;  // of the field in its row, in bytes
  uint32_t size = 0;    // of a CharArray, in bytes

  // Stores a cell with a format of its own. `owner` is the row, or the struct within it at `offset`.
  void (*parse)(void* owner, std::string_view cell) = nullptr;

  // Returns whether the file has a text in this column, not a number.
  bool isText() const {
    return kind == Kind::UnreadText || kind == Kind::Text || kind == Kind::CharArray || kind == Kind::Parsed;
  }
};

// Columns that the client skips, by their indices in the file.
struct Unread {
  uint32_t first, last;
  Column::Kind kind;
};
constexpr Unread unread(uint32_t first, uint32_t last) { return {first, last, Column::Kind::UnreadNumber}; }
constexpr Unread unread(uint32_t column) { return unread(column, column); }
constexpr Unread unreadText(uint32_t column) { return {column, column, Column::Kind::UnreadText}; }

// Entry of a column list, which stands for one or more columns.
struct ColumnItem {
  std::vector<Column> columns;

  // Expected index of the first column. Only entries for unread columns have it. It reveals mistakes in the list.
  std::optional<uint32_t> position;

  void appendTo(std::vector<Column>& list) const;
};

// Appends the columns that fill a field of type T. `offset` is the offset of the field in its row.
template <class T>
void appendColumns(std::vector<Column>& list, uint32_t offset);

// List of all columns of a file, in their order. An entry is a field of the row that stores them:
//
//   {&Row::id, &Row::name, unread(2, 5), &Row::rewards}
//
// The type of the field decides how many columns it takes, and how they are converted:
// - A number or a text (const char* or char[N]) takes one column.
// - A std::array takes the columns of all its elements, one element after the other.
// - A struct takes the columns that its function `static Columns<Struct> columns()` returns.
//
// The list can also contain:
// - {&Row::array, count}: only the first `count` elements of an array.
// - unread(...) and unreadText(...): columns that the client skips.
// - A lambda (Row&, std::string_view) without captures, which stores a cell with a format of its own.
template <class Row>
class Columns {
 public:
  static_assert(std::is_trivially_copyable_v<Row>, "tables copy their rows as bytes");

  struct Item : ColumnItem {
    template <class T, class Owner>
      requires std::derived_from<Row, Owner>
    Item(T Owner::* field) {
      appendColumns<T>(columns, offsetOf(field));
    }

    template <class T, size_t N>
    Item(std::array<T, N> Row::* array, size_t count) : Item(array) {
      const size_t columnsPerElement = columns.size() / N;
      columns.resize(std::min(count, N) * columnsPerElement);
    }

    template <std::invocable<Row&, std::string_view> Parse>
    Item(Parse) {
      const auto parse = [](void* owner, std::string_view cell) { Parse{}(*static_cast<Row*>(owner), cell); };
      columns.push_back({.kind = Column::Kind::Parsed, .parse = parse});
    }

    Item(Unread unread) {
      columns.resize(unread.last - unread.first + 1, Column{.kind = unread.kind});
      position = unread.first;
    }
  };

  Columns(std::initializer_list<Item> items) {
    for (const Item& item : items) {
      item.appendTo(list);
    }
  }

  std::vector<Column> list;

 private:
  // Does the same as offsetof, which doesn't accept pointers to members.
  template <class T, class Owner>
  static uint32_t offsetOf(T Owner::* field) {
    static constexpr Row sample{};
    const auto* rowAddress = reinterpret_cast<const char*>(&sample);
    const auto* fieldAddress = reinterpret_cast<const char*>(&(sample.*field));
    return static_cast<uint32_t>(fieldAddress - rowAddress);
  }
};

// Entry for a number that has 16 bits in binary files, where all other numbers have 32.
template <class Row>
typename Columns<Row>::Item shortInBinaryFile(int32_t Row::* field) {
  typename Columns<Row>::Item item(field);
  item.columns.front().kind = Column::Kind::Int32Short;
  return item;
}

namespace detail {

template <class T>
struct IsArray : std::false_type {};
template <class T, size_t N>
struct IsArray<std::array<T, N>> : std::true_type {};

// Returns the kind of column that fills a number of type T.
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
    for (Column column : T::columns().list) {
      column.offset += offset;
      list.push_back(column);
    }
  }
}

}  // namespace Halvorn
