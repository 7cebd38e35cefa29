// Converts records to JSON and back.
//
// Writing: compact, fields in order of declaration, enumerations as numbers, at most three decimals, everything outside
// ASCII escaped. Reading: missing fields keep their defaults, unknown keys and null items of lists are skipped, and a
// value of the wrong type throws JsonError. null leaves a record unchanged and clears texts, lists and maps.
//
//   std::string text = toJson(record);
//   PlayerData data = fromJson<PlayerData>(text);   // throws JsonError
//
// Supports records, bool, numbers, std::string, enumerations, std::vector, std::map with std::string keys, and for
// values that can be null std::optional, std::unique_ptr and std::shared_ptr.
#pragma once

#include "engine/base/fields.h"

#include <concepts>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

// An error in a JSON text. The message names the byte or the field, but never quotes the text, which may be private.
struct JsonError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// A parsed JSON value. If an object repeats a key, the last value counts.
struct Json {
  enum class Kind : uint8_t { Null, Bool, Integer, Number, Text, List, Object } kind = Kind::Null;
  bool boolean = false;
  int64_t integer = 0;
  double number = 0; // also set for integers
  std::string text;
  std::vector<Json> items;
  struct Member;
  std::vector<Member> members;

  const Json* find(std::string_view name) const;
};
struct Json::Member {
  std::string name;
  Json value;
};
// Accepts up to 16 MB and 64 levels of nesting, and reads NaN and Infinity as 0. Throws JsonError.
Json parseJson(std::string_view text);

// ---- Writing

void writeJson(std::string& out, double value);
void writeJson(std::string& out, std::string_view value);
inline void writeJson(std::string& out, float value) { writeJson(out, static_cast<double>(value)); }
inline void writeJson(std::string& out, const std::string& value) { writeJson(out, std::string_view(value)); }
inline void writeJson(std::string& out, const char* value) { writeJson(out, std::string_view(value)); }

namespace json {
template<class T> constexpr bool isNullable = false;
template<class T> constexpr bool isNullable<std::optional<T>> = true;
template<class T> constexpr bool isNullable<std::unique_ptr<T>> = true;
template<class T> constexpr bool isNullable<std::shared_ptr<T>> = true;
template<class T> constexpr bool isList = false;
template<class T> constexpr bool isList<std::vector<T>> = true;
template<class T> constexpr bool isMap = false;
template<class T> constexpr bool isMap<std::map<std::string, T>> = true;
} // namespace json

template<class T> void writeJson(std::string& out, const T& value) {
  char separator = '\0';
  const auto writeSeparator = [&](char opening) {
    out += separator ? separator : opening;
    separator = ',';
  };
  if constexpr (std::same_as<T, bool>) {
    out += value ? "true" : "false";
  } else if constexpr (std::is_enum_v<T>) {
    out += std::to_string(static_cast<long long>(value));
  } else if constexpr (std::integral<T>) {
    out += std::to_string(value);
  } else if constexpr (json::isNullable<T>) {
    if (value) writeJson(out, *value);
    else out += "null";
  } else if constexpr (json::isList<T>) {
    for (const auto& item : value) writeSeparator('['), writeJson(out, item);
    out += separator ? "]" : "[]";
  } else if constexpr (json::isMap<T>) {
    for (const auto& [key, item] : value) writeSeparator('{'), writeJson(out, key), out += ':', writeJson(out, item);
    out += separator ? "}" : "{}";
  } else {
    static_assert(Record<const T>, "a type that has no JSON form");
    forEachField(value, [&](std::string_view name, const auto& field) {
      writeSeparator('{');
      out.append(1, '"').append(name).append("\":");
      writeJson(out, field);
    });
    out += separator ? "}" : "{}";
  }
}
template<class T> std::string toJson(const T& value) {
  std::string out;
  writeJson(out, value);
  return out;
}

// ---- Reading

namespace json {
// The path of the field being read, for error messages.
struct Path {
  const Path* outer = nullptr;
  std::string_view name;
  std::size_t index = 0;
};
[[noreturn]] void throwMismatch(const Path& path, const char* expected);
} // namespace json

template<class T> void readJson(const Json& json, T& value, const json::Path& path) {
  using Kind = Json::Kind;
  const auto expect = [&](bool fits, const char* expected) {
    if (!fits) json::throwMismatch(path, expected);
  };
  if constexpr (std::same_as<T, bool>) {
    expect(json.kind == Kind::Bool, "true or false");
    value = json.boolean;
  } else if constexpr (std::floating_point<T>) {
    expect(json.kind == Kind::Integer || json.kind == Kind::Number, "a number");
    value = static_cast<T>(json.number);
  } else if constexpr (std::is_enum_v<T>) {
    std::underlying_type_t<T> number{};
    readJson(json, number, path);
    value = static_cast<T>(number);
  } else if constexpr (std::integral<T>) {
    expect(json.kind == Kind::Integer && std::in_range<T>(json.integer), "an integer in range");
    value = static_cast<T>(json.integer);
  } else if constexpr (std::same_as<T, std::string>) {
    if (json.kind == Kind::Null) return value.clear();
    expect(json.kind == Kind::Text, "a text");
    value = json.text;
  } else if constexpr (json::isNullable<T>) {
    value = {};
    if (json.kind == Kind::Null) return;
    using Inner = std::remove_cvref_t<decltype(*value)>;
    if constexpr (requires { value.emplace(); }) value.emplace();
    else value = T(new Inner());
    readJson(json, *value, path);
  } else if constexpr (json::isList<T>) {
    value.clear();
    if (json.kind == Kind::Null) return;
    expect(json.kind == Kind::List, "a list");
    value.reserve(json.items.size());
    for (const Json& item : json.items) {
      if (item.kind == Kind::Null) continue;
      typename T::value_type element{};
      readJson(item, element, {&path, {}, value.size()});
      value.push_back(std::move(element));
    }
  } else if constexpr (json::isMap<T>) {
    value.clear();
    if (json.kind == Kind::Null) return;
    expect(json.kind == Kind::Object, "an object");
    for (const auto& [name, item] : json.members) readJson(item, value[name], {&path, name});
  } else {
    static_assert(Record<T>, "a type that has no JSON form");
    if (json.kind == Kind::Null) return;
    expect(json.kind == Kind::Object, "an object");
    forEachField(value, [&](std::string_view name, auto& field) {
      if (const Json* member = json.find(name)) readJson(*member, field, {&path, name});
    });
  }
}
template<class T> T fromJson(std::string_view text) {
  T value{};
  readJson(parseJson(text), value, {});
  return value;
}

} // namespace engine
