/*
 * Writes numbers and texts as JSON, and parses JSON text into a tree of Json values. parseJson
 * checks the size, replaces non-finite numbers if there are any, and lets the nlohmann parser send
 * its events to a Builder, which attaches each value to the innermost open list or object. Errors
 * leave as JsonError exceptions thrown from inside those events, so the parser's return value
 * isn't needed. throwMismatch serves the later step, in which the tree is read into records.
 */
#include "engine/base/json.h"

#include "engine/base/codecs.h"
#include "engine/base/maths.h"

#include <nlohmann/json.hpp>

#include <charconv>
#include <cmath>

namespace engine {

// ---- Writing

void writeJson(std::string& out, double value) {
  if (!std::isfinite(value)) value = 0;
  // Larger values have no third decimal to round, and value * 1000 could overflow.
  if (std::abs(value) < 1e15) value = roundEven(value * 1000) / 1000;
  char buffer[40];
  // 15 significant digits hide the binary error of the division: 0.0625 becomes 62.5, rounds to 62
  // and is written as 0.062. From 1e15 on, this format uses an exponent, as in 1E+15.
  const char* end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::general, 15).ptr;
  bool isWhole = true;
  for (char* c = buffer; c != end; ++c) {
    if (*c == 'e') *c = 'E';
    if (*c == '.' || *c == 'E') isWhole = false;
  }
  out.append(buffer, static_cast<std::size_t>(end - buffer));
  // Marks the number as a fraction, so 3 is written as 3.0 and parsed as Number, not Integer.
  // After an exponent, ".0" would be invalid JSON.
  if (isWhole) out += ".0";
}

void writeJson(std::string& out, std::string_view value) {
  const auto escape = [&](char32_t unit) {
    out += "\\u";
    for (int shift = 12; shift >= 0; shift -= 4) out += "0123456789ABCDEF"[unit >> shift & 15];
  };
  out += '"';
  for (std::size_t at = 0; at < value.size();) {
    const char32_t c = nextCharacter(value, at);
    switch (c) {
    case '\n': out += "\\n"; break;
    case '\r': out += "\\r"; break;
    case '\t': out += "\\t"; break;
    case '\f': out += "\\f"; break;
    case '\b': out += "\\b"; break;
    case '"': out += "\\\""; break;
    case '\\': out += "\\\\"; break;
    default:
      // Characters from 0x10000 on need two escapes, a surrogate pair. For U+1F600 the rest is
      // 0xF600: its upper bits 0x3D give D83D, its lower ten bits 0x200 give DE00.
      if (c >= 32 && c <= 126) out += static_cast<char>(c);
      else if (c < 0x10000) escape(c);
      else escape(0xD800 + ((c - 0x10000) >> 10)), escape(0xDC00 + ((c - 0x10000) & 0x3FF));
    }
  }
  out += '"';
}

// ---- Reading

namespace {

constexpr std::size_t kMaxBytes = 16u << 20, kMaxDepth = 64;

// Builds a Json from the events of the parser.
struct Builder final : nlohmann::json_sax<nlohmann::json> {
  Json root;
  // The open lists and objects, outermost first. The pointers stay valid because only the
  // innermost one gets new children, so no vector that holds an open one can reallocate.
  std::vector<Json*> parents;
  // One name is enough: put() uses it up when a nested object is entered, before that object's own
  // keys arrive.
  std::string memberName;

  bool put(Json&& value) {
    if (parents.empty()) {
      root = std::move(value);
    } else if (parents.back()->kind == Json::Kind::List) {
      parents.back()->items.push_back(std::move(value));
    } else {
      parents.back()->members.push_back({std::move(memberName), std::move(value)});
    }
    return true;
  }
  bool enter(Json::Kind kind) {
    if (parents.size() >= kMaxDepth) throw JsonError("nested deeper than 64 levels");
    Json value;
    value.kind = kind;
    put(std::move(value));
    // The pointer is taken only now, after put() has moved the value to its final place in the
    // tree.
    if (parents.empty()) parents.push_back(&root);
    else if (parents.back()->kind == Json::Kind::List) parents.push_back(&parents.back()->items.back());
    else parents.push_back(&parents.back()->members.back().value);
    return true;
  }
  bool leave() {
    parents.pop_back();
    return true;
  }

  bool null() override { return put({}); }
  bool boolean(bool value) override {
    Json json;
    json.kind = Json::Kind::Bool;
    json.boolean = value;
    return put(std::move(json));
  }
  bool number_integer(int64_t value) override {
    Json json;
    json.kind = Json::Kind::Integer;
    json.integer = value;
    json.number = static_cast<double>(value);
    return put(std::move(json));
  }
  bool number_unsigned(uint64_t value) override {
    // Larger values, from 9223372036854775808 on, become Number and lose precision, so integer
    // fields refuse them.
    if (value <= static_cast<uint64_t>(std::numeric_limits<int64_t>::max()))
      return number_integer(static_cast<int64_t>(value));
    return number_float(static_cast<double>(value), {});
  }
  bool number_float(double value, const std::string&) override {
    Json json;
    json.kind = Json::Kind::Number;
    json.number = value;
    return put(std::move(json));
  }
  bool string(std::string& value) override {
    Json json;
    json.kind = Json::Kind::Text;
    json.text = std::move(value);
    return put(std::move(json));
  }
  bool binary(nlohmann::json::binary_t&) override { return false; }
  bool start_object(std::size_t) override { return enter(Json::Kind::Object); }
  bool key(std::string& value) override {
    memberName = std::move(value);
    return true;
  }
  bool end_object() override { return leave(); }
  bool start_array(std::size_t) override { return enter(Json::Kind::List); }
  bool end_array() override { return leave(); }
  bool parse_error(std::size_t position, const std::string&, const nlohmann::detail::exception&) override {
    throw JsonError("invalid JSON at byte " + std::to_string(position));
  }
};

// Replaces NaN and Infinity by 0, because older saves can contain them.
std::string replaceNonFinite(std::string_view text) {
  std::string result;
  result.reserve(text.size());
  bool inQuotes = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    // Copies an escaped character together with its backslash, so that \" doesn't count as the end
    // of the text.
    if (inQuotes && c == '\\' && i + 1 < text.size()) {
      result += c;
      result += text[++i];
      continue;
    }
    if (c == '"') inQuotes = !inQuotes;
    std::size_t length = 0;
    for (const std::string_view word : {"NaN", "Infinity", "-Infinity"})
      if (!inQuotes && text.substr(i).starts_with(word)) length = word.size();
    if (length > 0) {
      result.append(length - 1, ' ') += '0'; // keeps the length, so that positions in errors stay correct
      // The loop's ++i takes the last step. "-Infinity" thus becomes eight spaces and a 0, and the
      // "Infinity" inside it isn't matched again.
      i += length - 1;
    } else {
      result += c;
    }
  }
  return result;
}

} // namespace

const Json* Json::find(std::string_view name) const {
  for (auto member = members.rbegin(); member != members.rend(); ++member)
    if (member->name == name) return &member->value;
  return nullptr;
}

Json parseJson(std::string_view text) {
  if (text.size() > kMaxBytes) throw JsonError("longer than 16 MB");
  // Declared outside the if because text becomes a view of it, which must last through the
  // parsing.
  std::string repaired;
  if (text.find("NaN") != std::string_view::npos || text.find("Infinity") != std::string_view::npos)
    text = repaired = replaceNonFinite(text);
  Builder builder;
  nlohmann::json::sax_parse(text, &builder);
  return std::move(builder.root);
}

void json::throwMismatch(const Path& path, const char* expected) {
  std::string fieldPath;
  // Walks from the innermost step outwards and puts each one in front, which gives paths such as
  // ".items[2].id". The outermost Path stands for the whole text and adds nothing.
  for (const Path* step = &path; step && step->outer; step = step->outer)
    fieldPath =
        (step->name.empty() ? "[" + std::to_string(step->index) + "]" : "." + std::string(step->name)) + fieldPath;
  throw JsonError((fieldPath.empty() ? "the text" : fieldPath) + " is not " + expected);
}

} // namespace engine
