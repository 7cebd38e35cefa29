/*
 * Checks the serializer's binary format byte by byte, then in a round trip: a record is written,
 * read back and written again, and both outputs must match. Oversized strings and reads past the
 * end must throw.
 */
#include "game/shell/x_serializer.h"

#include <gtest/gtest.h>

namespace {

enum class Kind : int16_t { None, Big = 258 };
struct Base {
  bool on = true;
  FIELDS(Base, on)
};
struct Toy : Base {
  Kind kind = Kind::Big;
  std::string name = "abc";
  std::vector<int> parts{1, 2, 3};
  std::map<std::string, float> sizes{{"x", 1}};
  ByteArray raw{9};
  engine::vec3 place{0, 0, 2};
  FIELDS_AFTER(Base, Toy, kind, name, parts, sizes, raw, place)
};

TEST(Serializer, RoundTripsRecords) {
  BufferWriter writer;
  writer.Write(Toy{});
  // The base field comes first and numbers are little-endian, so 258 (0x0102) becomes 02 01.
  // Strings, vectors and maps start with a 2-byte count, the ByteArray with a 4-byte one. The
  // explicit size keeps the zero bytes in the string.
  const std::string expected("\x01"
                             "\x02\x01"
                             "\x03\x00"
                             "abc"
                             "\x03\x00\x01\0\0\0\x02\0\0\0\x03\0\0\0"
                             "\x01\x00\x01\x00x\x00\x00\x80\x3F"
                             "\x01\0\0\0\x09"
                             "\0\0\0\0\0\0\0\0\0\0\x00\x40",
                             1 + 2 + 5 + 14 + 9 + 5 + 12);
  EXPECT_EQ(writer.GetData(), expected);
  BufferReader reader(writer.GetData());
  EXPECT_TRUE(reader.Peek<bool>());
  BufferWriter secondWriter;
  secondWriter.Write(reader.Read<Toy>());
  EXPECT_EQ(secondWriter.GetData(), expected);
  EXPECT_EQ(reader.Available(), 0u);
  EXPECT_THROW(reader.Read<bool>(), std::out_of_range);
}

TEST(Serializer, ThrowsOnOversizedOrTruncatedData) {
  BufferWriter writer;
  EXPECT_THROW(writer.Write(std::string(65536, ' ')), std::length_error);
  // The prefix promises 5 characters, but only 3 follow.
  EXPECT_THROW(BufferReader(std::string_view("\x05\x00"
                                             "abc",
                                             5))
                   .Read<std::string>(),
               std::out_of_range);
}

} // namespace
