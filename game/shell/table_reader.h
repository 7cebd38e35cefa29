// Reads tab-separated tables into records. Used by table.h.
#pragma once

#include "engine/base/fields.h"

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

// The keys of a table are numbers, enumerators or strings.
template<class Key> using KeyArgument = std::conditional_t<std::is_same_v<Key, std::string>, std::string_view, Key>;
template<class Key> struct KeyHash {
  using is_transparent = void;
  std::size_t operator()(const KeyArgument<Key>& key) const { return std::hash<KeyArgument<Key>>{}(key); }
};

// The rows of a table. readTable fills them through this interface.
class TableRows {
public:
  virtual ~TableRows() = default;
  virtual void reserve(std::size_t count) = 0;
  virtual void* add() = 0; // appends a row with default values
  // Completes the last row. Returns false if its key already existed: then it has replaced the earlier row.
  virtual bool commitRow(const void* key) = 0;

  // False for the empty table that is used in place of an unreadable one.
  bool Loaded() const { return rowClass != nullptr; }

  std::vector<std::string> unknownColumns; // columns of the file without a matching field
  const std::type_info* rowClass = nullptr;
};

// Converts a cell into a field of a row. Returns false if the text is invalid for the field's type.
using CellReader = bool (*)(std::string_view cell, void* field);

struct RowColumns {
  struct Column {
    std::string_view name;
    std::size_t offset; // of the field in its row
    CellReader read;
    std::string (*validNames)(); // lists the valid names of an enumeration; null for other types
  };
  std::vector<Column> columns;
  const std::type_info* rowClass;
  CellReader readKey; // for the type of the key
};

// ---- cells

bool readCell(std::string_view cell, int& value);
bool readCell(std::string_view cell, float& value);
bool readCell(std::string_view cell, double& value);
bool readCell(std::string_view cell, bool& value);
bool readCell(std::string_view cell, std::string& value);
template<engine::NamedEnum E> bool readCell(std::string_view cell, E& value) {
  if (int number; !cell.empty() && cell.front() <= '9' && readCell(cell, number)) {
    value = static_cast<E>(number);
    return true;
  }
  const std::optional<E> found = engine::enumFrom<E>(cell);
  if (found) value = *found;
  return found.has_value();
}

// Removes the next element from the text, up to a comma or a closing bracket, and returns it.
std::string_view takeElement(std::string_view& text);
// Skips spaces, then the delimiter. Returns false if there is no delimiter.
bool takeDelimiter(std::string_view& text, char delimiter);

// Lists are written as 1,2,3 or [1,2,3], nested lists as [[1,2],[3]]. An invalid element keeps its default value.
template<class T> constexpr bool isList = false;
template<class T> constexpr bool isList<std::vector<T>> = true;

template<class T> bool readElement(std::string_view& text, T& value);
template<class T> bool readElements(std::string_view& text, std::vector<T>& list) {
  bool allValid = true;
  while (!takeDelimiter(text, ']') && !text.empty()) {
    allValid &= readElement(text, list.emplace_back());
    if (!takeDelimiter(text, ',') && !text.empty() && text.front() != ']') return false;
  }
  return allValid;
}
template<class T> bool readElement(std::string_view& text, T& value) {
  if constexpr (isList<T>) return takeDelimiter(text, '[') && readElements(text, value);
  else return readCell(takeElement(text), value);
}
template<class T> bool readCell(std::string_view cell, std::vector<T>& list) {
  takeDelimiter(cell, '[');
  return readElements(cell, list) && cell.empty();
}

template<engine::NamedEnum E> std::string validNamesOf() {
  std::string names;
  for (const engine::Member& member : membersOf(E{})) names.append(names.empty() ? "" : ", ").append(member.name);
  return names;
}

template<class T> bool readField(std::string_view cell, void* field) { return readCell(cell, *static_cast<T*>(field)); }

template<class Row> const RowColumns& columnsOf() {
  static const RowColumns columns = [] {
    RowColumns result;
    Row row;
    engine::forEachField(row, [&]<class T>(std::string_view name, T& field) {
      const auto offset = reinterpret_cast<const char*>(&field) - reinterpret_cast<const char*>(&row);
      auto& column = result.columns.emplace_back(name, static_cast<std::size_t>(offset), readField<T>, nullptr);
      if constexpr (engine::NamedEnum<T>) column.validNames = validNamesOf<T>;
    });
    result.rowClass = &typeid(Row);
    result.readKey = readField<typename Row::KeyType>;
    return result;
  }();
  return columns;
}

// Reads a whole table and adds a line to `problems` for each error. Returns false if the header or the key is missing.
bool readTable(std::string_view text, std::string_view name, TableRows& rows, const RowColumns& columns,
               std::vector<std::string>& problems);
