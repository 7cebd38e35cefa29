// Binary serialization: little-endian numbers, strings and lists after their 16-bit length, records field by field.
#pragma once

#include "engine/base/fields.h"
#include "engine/base/types.h"

#include <bit>
#include <cstdint>
#include <cstring>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Numbers are copied just as they lie in memory, so the format is little-endian only if the
// machine is.
static_assert(std::endian::native == std::endian::little);

using ByteArray = std::vector<uint8_t>; // stored after a 32-bit length

namespace serial {
// ByteArray is a vector too, so isList is also true for it. Write and Read must therefore test for
// ByteArray first, or it would get a 16-bit length.
template<class T> constexpr bool isList = false;
template<class T> constexpr bool isList<std::vector<T>> = true;
template<class T> constexpr bool isMap = false;
template<class K, class V> constexpr bool isMap<std::map<K, V>> = true;
} // namespace serial

class BufferWriter {
public:
  template<class T> void Write(const T& value) {
    // A bool also counts as arithmetic, so it is caught first and stored as one byte, whatever its
    // size in memory.
    if constexpr (std::is_same_v<T, bool>) Write<uint8_t>(value);
    else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) WriteBytes(&value, sizeof value);
    else if constexpr (std::is_same_v<T, engine::vec3>) Write(value.x), Write(value.y), Write(value.z);
    else if constexpr (std::is_same_v<T, std::string>) WriteCount(value.size()), WriteBytes(value.data(), value.size());
    else if constexpr (std::is_same_v<T, ByteArray>)
      Write(static_cast<uint32_t>(value.size())), WriteBytes(value.data(), value.size());
    else if constexpr (serial::isList<T>) {
      WriteCount(value.size());
      for (const auto& item : value) Write(item);
    } else if constexpr (serial::isMap<T>) {
      WriteCount(value.size());
      for (const auto& [key, item] : value) Write(key), Write(item);
    } else {
      // Neither names nor a number of fields are stored, so a reader must visit the same fields in
      // the same order.
      engine::forEachField(value, [&](std::string_view, const auto& field) { Write(field); });
    }
  }
  void WriteBytes(const void* bytes, std::size_t count) { data_.append(static_cast<const char*>(bytes), count); }
  void Clear() { data_.clear(); }
  const std::string& GetData() const { return data_; }

private:
  void WriteCount(std::size_t count) {
    // A larger count would wrap in the cast: 65536 would be stored as 0, and the reader would take
    // the elements for the next values.
    if (count > 0xFFFF) throw std::length_error("the string or list has more than 65535 bytes or elements");
    Write(static_cast<uint16_t>(count));
  }
  std::string data_;
};

// Reading past the end throws std::out_of_range.
class BufferReader {
public:
  explicit BufferReader(std::string_view data) : data_(data) {}
  std::size_t Available() const { return data_.size() - position_; }
  std::size_t Position() const { return position_; }

  template<class T> T Read() {
    T value{};
    Read(value);
    return value;
  }
  template<class T> void Read(T& value) {
    if constexpr (std::is_same_v<T, bool>) value = Read<uint8_t>() != 0;
    else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
      std::memcpy(&value, ReadBytes(sizeof value).data(), sizeof value);
    else if constexpr (std::is_same_v<T, engine::vec3>) Read(value.x), Read(value.y), Read(value.z);
    else if constexpr (std::is_same_v<T, std::string>) value = ReadBytes(Read<uint16_t>());
    else if constexpr (std::is_same_v<T, ByteArray>) {
      // ReadBytes checks the length against the remaining data before anything is allocated, so a
      // damaged length throws instead of requesting gigabytes.
      const std::string_view bytes = ReadBytes(Read<uint32_t>());
      value.assign(bytes.begin(), bytes.end());
    } else if constexpr (serial::isList<T>) {
      value.clear();
      for (int left = Read<uint16_t>(); left > 0; --left) value.push_back(Read<typename T::value_type>());
    } else if constexpr (serial::isMap<T>) {
      value.clear();
      for (int left = Read<uint16_t>(); left > 0; --left) {
        // The key needs its own statement: in an assignment the right side is evaluated first, so
        // a combined line would read the value before the key. If a key occurs twice, the later
        // value wins.
        auto key = Read<typename T::key_type>();
        value[std::move(key)] = Read<typename T::mapped_type>();
      }
    } else {
      engine::forEachField(value, [&](std::string_view, auto& field) { Read(field); });
    }
  }
  // Returns the next value without consuming it.
  template<class T> T Peek() const { return BufferReader(*this).template Read<T>(); }
  // The result points into the reader's data without a copy, so it is valid only as long as that
  // buffer. On failure the position stays unchanged. Comparing with Available() avoids a sum that
  // could overflow.
  std::string_view ReadBytes(std::size_t count) {
    if (count > Available()) throw std::out_of_range("unexpected end of data");
    position_ += count;
    return data_.substr(position_ - count, count);
  }

private:
  std::string_view data_;
  std::size_t position_ = 0;
};
