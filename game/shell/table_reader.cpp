/*
 * Turns the text of a tab-separated table into typed rows. readTable finds the header, matches its
 * cells to fields of the row type, then hands the cells of later lines to their column's reader,
 * which writes straight into the row at the field's offset. The readCell overloads convert single
 * values, while takeDelimiter and takeElement let the list templates consume a cell from the
 * front. Invalid cells and duplicate keys are collected as problems without stopping, but a
 * missing header or key column ends the reading.
 */
#include "game/shell/table_reader.h"

#include "engine/base/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

using namespace engine;

// ---- cells

namespace {

// Fast path for plain numbers. Numbers with spaces or a plus sign are read by `parse`.
template<class N> bool readNumber(std::string_view cell, N& value, std::optional<N> (*parse)(std::string_view)) {
  const char* end = cell.data() + cell.size();
  N number;
  // Must consume the whole cell: for an int, "1.5" stops at the point and goes on to `parse`.
  // `value` is written only on success, so an invalid cell leaves the field's default.
  const auto [rest, error] = std::from_chars(cell.data(), end, number);
  if (error == std::errc{} && rest == end) {
    // from_chars also accepts "inf" and "nan".
    if constexpr (std::is_floating_point_v<N>)
      if (!std::isfinite(number)) return false;
    value = number;
    return true;
  }
  const std::optional<N> parsed = parse(cell);
  if (parsed) value = *parsed;
  return parsed.has_value();
}

} // namespace

bool readCell(std::string_view cell, int& value) { return readNumber<int>(cell, value, parseInt); }
bool readCell(std::string_view cell, float& value) { return readNumber<float>(cell, value, parseFloat); }
bool readCell(std::string_view cell, double& value) { return readNumber<double>(cell, value, parseDouble); }

bool readCell(std::string_view cell, bool& value) {
  cell = trimmed(cell);
  // Unlike the number readers, this overwrites the field even for invalid text, with false.
  value = equalIgnoringCase(cell, "true");
  return value || equalIgnoringCase(cell, "false");
}

bool readCell(std::string_view cell, std::string& value) {
  value = cell;
  if (cell.find('\\') != std::string_view::npos) value = replaced(replaced(cell, "\\n", "\n"), "\\t", "\t");
  return true;
}

// Spaces are removed even if the result is false, so readElements can then test the front
// character directly.
bool takeDelimiter(std::string_view& text, char delimiter) {
  while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
  if (text.empty() || text.front() != delimiter) return false;
  text.remove_prefix(1);
  return true;
}

std::string_view takeElement(std::string_view& text) {
  // The delimiter stays in `text`: "1,2]" returns "1" and leaves ",2]". Without a delimiter, the
  // whole rest is the element.
  const std::string_view element = text.substr(0, text.find_first_of(",]"));
  text.remove_prefix(element.size());
  return element;
}

// ---- tables

namespace {

// Splits a text into lines. The first line decides whether lines end with LF or CR LF. With CR LF, cells can contain
// line feeds.
struct LineReader {
  std::string_view rest;
  bool crlf = false;
  int number = 0;

  explicit LineReader(std::string_view text) : rest(text) {
    const std::size_t first = text.find('\n');
    crlf = first != std::string_view::npos && first > 0 && text[first - 1] == '\r';
  }
  // Returns false at the end of the text. `ended`: whether the line ends with a line break.
  bool next(std::string_view& line, bool& ended) {
    if (rest.empty()) return false;
    std::size_t end = crlf ? rest.find("\r\n") : rest.find('\n');
    // After the last CR LF, the remaining text is split at plain LF: "a\r\nb\nc" gives a, b and c.
    if (end == std::string_view::npos && crlf) {
      crlf = false;
      end = rest.find('\n');
    }
    ++number;
    ended = end != std::string_view::npos;
    line = rest.substr(0, end);
    rest.remove_prefix(ended ? end + (crlf ? 2 : 1) : rest.size());
    if (!crlf && !line.empty() && line.back() == '\r') line.remove_suffix(1);
    return true;
  }
};

std::string_view columnName(std::string_view name) {
  // Removes one prefix at most: "sz_name__s" becomes "name".
  for (const std::string_view prefix : {"sz_", "js_", "b_"})
    if (name.starts_with(prefix)) {
      name.remove_prefix(prefix.size());
      break;
    }
  if (name.ends_with("__s")) name.remove_suffix(3);
  return name;
}

std::string_view withoutQuotes(std::string_view cell) {
  while (!cell.empty() && cell.front() == '"') cell.remove_prefix(1);
  while (!cell.empty() && cell.back() == '"') cell.remove_suffix(1);
  return cell;
}

} // namespace

bool readTable(std::string_view text, std::string_view name, TableRows& rows, const RowColumns& columns,
               std::vector<std::string>& problems) {
  LineReader lines(text);
  std::string_view line;
  bool ended = false;
  // Skips comment lines before the header. A header without a line break after it counts as
  // missing.
  do {
    if (!lines.next(line, ended)) line = {}, ended = false;
  } while (ended && line.starts_with('#'));
  if (line.empty() || !ended) {
    problems.push_back(formatText("{0}.tab has no header", name));
    return false;
  }

  std::vector<const RowColumns::Column*> header; // null for columns without a matching field
  for (const std::string_view cell : split(line, '\t')) {
    const std::string_view fieldName = columnName(cell);
    const auto found = std::find_if(columns.columns.begin(), columns.columns.end(),
                                    [&](const RowColumns::Column& column) { return column.name == fieldName; });
    header.push_back(found == columns.columns.end() ? nullptr : &*found);
    if (!header.back()) rows.unknownColumns.emplace_back(cell);
  }
  const RowColumns::Column* key = header[0];
  // Comparing the readers checks that the first column's field has the key's type; its name
  // doesn't matter.
  if (!key || key->read != columns.readKey) {
    problems.push_back(formatText("{0} mainkey 不存在!!!", name));
    return false;
  }

  // Upper bound, as skipped lines count too; the 1 is for a last line without a line break.
  rows.reserve(static_cast<std::size_t>(std::count(lines.rest.begin(), lines.rest.end(), '\n')) + 1);
  while (lines.next(line, ended)) {
    if (line.empty() || line.front() == '#' || line.front() == '\t') continue;
    char* row = static_cast<char*>(rows.add());
    const char* cellBegin = line.data();
    const char* const end = cellBegin + line.size();
    for (const RowColumns::Column* column : header) {
      const char* cellEnd = cellBegin; // cells are short: a plain loop is quicker than memchr
      while (cellEnd != end && *cellEnd != '\t') ++cellEnd;
      if (column && cellEnd != cellBegin) {
        const std::string_view cell = withoutQuotes({cellBegin, static_cast<std::size_t>(cellEnd - cellBegin)});
        // A cell that is empty or holds only quotes keeps the field's default.
        if (!cell.empty() && !column->read(cell, row + column->offset))
          problems.push_back(formatText("{0}.tab 配置错误, Value与定义的类型不匹配: {1} (line {2}, column {3}){4}",
                                        name, cell, lines.number, column->name,
                                        column->validNames ? "; expected one of: " + column->validNames() : ""));
      }
      // A short line leaves its remaining fields at their defaults; cells beyond the header are
      // ignored.
      if (cellEnd == end) break;
      cellBegin = cellEnd + 1;
    }
    // Must follow the loop, which has read the key into the row.
    if (!rows.commitRow(row + key->offset))
      problems.push_back(formatText("Table Key is not the only! {\"tableName\": {0},  \"key\": {1} (line {2})", name,
                                    line.substr(0, line.find('\t')), lines.number));
  }
  return true;
}
