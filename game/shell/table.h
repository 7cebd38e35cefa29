// The configuration tables. A row class names its table and lists its columns with FIELDS. The rows are read on first
// use and never change.
//
//   struct SoundDeploy : BaseDeploy<SoundDeploy> {
//     static constexpr std::string_view TableName = "Sound";
//     int id = 0;  std::string url;  float volume = 0, cd = 0;
//     FIELDS(SoundDeploy, id, url, volume, cd)
//   };
//   const SoundDeploy* row = SoundDeploy::GetDeploy(34);
#pragma once

#include "engine/base/fields.h"
#include "game/shell/table_reader.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// The rows of one table, in file order.
template<class Row> class TableT final : public TableRows {
public:
  using Key = typename Row::KeyType;

  // Returns the row with this key, or null.
  const Row* GetSection(KeyArgument<Key> key) const {
    const auto it = rowIndices_.find(key);
    return it == rowIndices_.end() ? nullptr : &rows_[it->second];
  }
  int Count() const { return static_cast<int>(rows_.size()); }
  auto begin() const { return rows_.begin(); }
  auto end() const { return rows_.end(); }

private:
  void reserve(std::size_t count) override {
    rows_.reserve(count);
    rowIndices_.reserve(count);
  }
  void* add() override { return &rows_.emplace_back(); }
  bool commitRow(const void* key) override {
    const auto [it, isNew] = rowIndices_.try_emplace(*static_cast<const Key*>(key), rows_.size() - 1);
    if (!isNew) {
      rows_[it->second] = std::move(rows_.back());
      rows_.pop_back();
    }
    return isNew;
  }

  std::vector<Row> rows_;
  std::unordered_map<Key, std::size_t, KeyHash<Key>, std::equal_to<>> rowIndices_;
};

struct TableDatabase {
  // Returns a table and reads it if necessary. If that fails, logs the reason and returns an empty table; the next call
  // tries again.
  template<class Row> static const TableT<Row>& Load(std::string_view name) {
    if (const TableRows* loaded = find(name, typeid(Row))) return static_cast<const TableT<Row>&>(*loaded);
    auto table = std::make_unique<TableT<Row>>();
    if (read(name, *table, columnsOf<Row>())) return static_cast<const TableT<Row>&>(store(name, std::move(table)));
    static const TableT<Row> emptyTable;
    return emptyTable;
  }
  // Unloads all tables, so that changed ones are read again.
  static void ClearCache();

  // Reads the tables of all row classes, to find errors before the game starts.
  static void ReadAll();
  // Registers a function that loads a table, for ReadAll. Returns true.
  static bool List(void (*load)());
  // Logs a problem with the tables and adds it to Problems.
  static void Report(std::string problem);
  static inline std::vector<std::string> Problems;

private:
  static const TableRows* find(std::string_view name, const std::type_info& row);
  static bool read(std::string_view name, TableRows& rows, const RowColumns& columns);
  static const TableRows& store(std::string_view name, std::unique_ptr<TableRows> table);
};

// Base class of rows. A class whose rows are in several tables has no TableName; use TableDatabase::Load for these.
template<class Row, class Key = int> struct BaseDeploy {
  using KeyType = Key;

  static const TableT<Row>& GetTable() {
    (void)registered;
    return TableDatabase::Load<Row>(Row::TableName);
  }
  static const Row* GetDeploy(KeyArgument<Key> key) { return GetTable().GetSection(key); }
  static std::vector<const Row*> GetDeployList() {
    return Where([](const Row&) { return true; });
  }
  // Returns the matching rows in file order.
  template<class Predicate> static std::vector<const Row*> Where(Predicate matches) {
    std::vector<const Row*> rows;
    for (const Row& row : GetTable())
      if (matches(row)) rows.push_back(&row);
    return rows;
  }
  // Returns the first matching row, or null.
  template<class Predicate> static const Row* First(Predicate matches) {
    for (const Row& row : GetTable())
      if (matches(row)) return &row;
    return nullptr;
  }
  // Returns all rows sorted by a column. Rows with equal values keep their order.
  template<class Column> static std::vector<const Row*> SortedBy(Column Row::*column) {
    std::vector<const Row*> rows = GetDeployList();
    std::ranges::stable_sort(rows, {}, [&](const Row* row) { return row->*column; });
    return rows;
  }
  // Returns the highest value of a column, or `ifEmpty` if the table has no rows.
  static int Highest(int Row::*column, int ifEmpty) {
    int highest = ifEmpty;
    for (const Row& row : GetTable()) highest = std::max(highest, row.*column);
    return highest;
  }

private:
  static inline const bool registered = TableDatabase::List([] { GetTable(); });
};

// Base class for the rows of tables that have a single row, with the key 1.
template<class Row> struct SingleRowDeploy : BaseDeploy<Row> {
  // Returns the row. If it is missing, all columns are 0 or empty.
  static const Row& GetDeploy() {
    static const Row emptyRow;
    const Row* row = BaseDeploy<Row>::GetDeploy(1);
    return row ? *row : emptyRow;
  }
};

// The weight of a row in a random choice.
struct DeployBaseProb {
  float prob = 0;
  FIELDS(DeployBaseProb, prob)
};
