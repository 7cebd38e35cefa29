/*
 * Checks that records can list their fields and enums their names. Fields of the base come before
 * those of the derived record, and enum text is read as a name in any letter case or as a number.
 */
#include "engine/base/fields.h"

#include <gtest/gtest.h>

#include <string>

using namespace engine;

namespace {

struct Row {
  int id = 0;
  std::string url;
  FIELDS(Row, id, url)
};
struct LoudRow : Row {
  float gain = 1;
  FIELDS_AFTER(Row, LoudRow, gain)
};
enum class Fire { Default, Laser, Charge = 5 };
NAMES(Fire, Default, Laser, Charge)

TEST(Fields, VisitsBaseFieldsFirst) {
  static_assert(Record<LoudRow> && !Record<int> && NamedEnum<Fire>);
  std::string names;
  const LoudRow row;
  forEachField(row, [&](std::string_view name, const auto&) { names += std::string(name) + " "; });
  EXPECT_EQ(names, "id url gain ");
}

TEST(Fields, ParsesEnumsFromNamesAndNumbers) {
  EXPECT_EQ(enumFrom<Fire>("cHARGE"), Fire::Charge);
  EXPECT_EQ(enumFrom<Fire>("5"), Fire::Charge);
  // A number needs no matching enumerator, while an unknown name or an empty text gives no value.
  EXPECT_EQ(enumFrom<Fire>("9"), static_cast<Fire>(9));
  EXPECT_EQ(enumFrom<Fire>("charges"), std::nullopt);
  EXPECT_EQ(enumFrom<Fire>(""), std::nullopt);
  EXPECT_EQ(enumName(Fire::Charge), "Charge");
}

} // namespace
