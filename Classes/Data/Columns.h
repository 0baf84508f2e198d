#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <limits>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Halvorn {

// Where one cell of a file goes in the row.
struct Column {
  enum class Kind : uint8_t {
    UnreadNumber,
    UnreadText,
    Int8,
    UInt8,
    Int16,
    UInt16,
    Int32,
    Int32Short,  // 16 bits wide in the binary form
    UInt32,
    Int64,
    Float,
    Text,    // const char*, kept in the string arena and never null
    Name,    // char[size], cut at a character boundary
    Parsed,  // a text that `parse` takes apart
  };
  Kind kind = Kind::UnreadNumber;
  uint32_t offset = 0;
  uint32_t size = 0;
  void (*parse)(void* record, std::string_view cell) = nullptr;

  bool isText() const {
    return kind == Kind::UnreadText || kind == Kind::Text || kind == Kind::Name || kind == Kind::Parsed;
  }
};

// Columns that the file has and the game does not read. `first` guards against miscounting.
struct Unread {
  uint32_t first, last;
  Column::Kind kind;
};
constexpr Unread unread(uint32_t first, uint32_t last) { return {first, last, Column::Kind::UnreadNumber}; }
constexpr Unread unread(uint32_t column) { return unread(column, column); }
constexpr Unread unreadText(uint32_t column) { return {column, column, Column::Kind::UnreadText}; }

// What stands for one or more columns in a list, see Columns.
struct ColumnItem {
  using Add = void (*)(std::vector<Column>& list, uint32_t offset);

  Add add = nullptr;  // none for unread columns
  uint32_t offset = 0;
  size_t most = std::numeric_limits<size_t>::max();  // columns
  Unread skipped = {};

  void appendTo(std::vector<Column>& list) const;
};

// Adds the columns of a member of that type.
template <class T>
void addColumns(std::vector<Column>& list, uint32_t offset);

// The columns of a file in their order, each named by the member of the row that takes it:
//
//   {&Row::id, &Row::name, unread(2, 5), &Row::rewards}
//
// The member's type chooses the conversion and the number of cells: a number or a text takes one, a std::array one for
// each element, and a small record those of its own `static Columns<Record> columns()`. A cell with a format of its own
// goes to a lambda (Row&, std::string_view).
template <class Row>
class Columns {
 public:
  static_assert(std::is_trivially_copyable_v<Row>, "tables copy their rows as bytes");

  struct Item : ColumnItem {
    template <class T, class Owner>
      requires std::derived_from<Row, Owner>
    Item(T Owner::* member) : ColumnItem{addColumns<T>, offsetOf(member)} {}

    // Only the first elements of an array.
    template <class T, size_t N>
    Item(std::array<T, N> Row::* member, size_t count) : Item(member) {
      std::vector<Column> element;
      addColumns<T>(element, 0);
      most = element.size() * count;
    }

    template <std::invocable<Row&, std::string_view> Parse>
    Item(Parse)
        : ColumnItem{[](std::vector<Column>& list, uint32_t) {
            list.push_back({.kind = Column::Kind::Parsed,
                            .parse = [](void* row, std::string_view cell) { Parse{}(*static_cast<Row*>(row), cell); }});
          }} {}

    Item(Unread columns) : ColumnItem{.skipped = columns} {}
  };

  Columns(std::initializer_list<Item> items) {
    for (const Item& item : items) {
      item.appendTo(list);
    }
  }

  std::vector<Column> list;

 private:
  template <class T, class Owner>
  static uint32_t offsetOf(T Owner::* member) {
    static constexpr Row sample{};
    return static_cast<uint32_t>(reinterpret_cast<const char*>(&(sample.*member)) -
                                 reinterpret_cast<const char*>(&sample));
  }
};

// A column of 16 bits in the binary form, where numbers have 32 otherwise.
template <class Row>
typename Columns<Row>::Item inBinaryShort(int32_t Row::* member) {
  typename Columns<Row>::Item item(member);
  item.add = [](std::vector<Column>& list, uint32_t offset) {
    list.push_back({.kind = Column::Kind::Int32Short, .offset = offset});
  };
  return item;
}

namespace detail {
template <class T>
struct IsArray : std::false_type {};
template <class T, size_t N>
struct IsArray<std::array<T, N>> : std::true_type {};

template <class T>
constexpr Column::Kind numberKind() {
  using Kind = Column::Kind;
  if constexpr (std::same_as<T, float>) return Kind::Float;
  if constexpr (std::same_as<T, int64_t>) return Kind::Int64;
  if constexpr (sizeof(T) == 4) return std::is_signed_v<T> ? Kind::Int32 : Kind::UInt32;
  if constexpr (sizeof(T) == 2) return std::is_signed_v<T> ? Kind::Int16 : Kind::UInt16;
  return std::is_signed_v<T> ? Kind::Int8 : Kind::UInt8;
}
}  // namespace detail

template <class T>
void addColumns(std::vector<Column>& list, uint32_t offset) {
  if constexpr (std::same_as<T, const char*>) {
    list.push_back({.kind = Column::Kind::Text, .offset = offset});
  } else if constexpr (std::is_bounded_array_v<T>) {
    static_assert(std::same_as<std::remove_extent_t<T>, char>, "use std::array for several cells");
    list.push_back({.kind = Column::Kind::Name, .offset = offset, .size = sizeof(T)});
  } else if constexpr (std::is_arithmetic_v<T>) {
    list.push_back({.kind = detail::numberKind<T>(), .offset = offset});
  } else if constexpr (detail::IsArray<T>::value) {
    using Element = typename T::value_type;
    for (uint32_t i = 0; i < std::tuple_size_v<T>; i++) {
      addColumns<Element>(list, offset + i * static_cast<uint32_t>(sizeof(Element)));
    }
  } else {
    for (Column column : T::columns().list) {
      column.offset += offset;
      list.push_back(column);
    }
  }
}

}  // namespace Halvorn
