/*
 * Checks how records are written as JSON and read back. The field list of a record sets the order
 * of the output and the names that are accepted. Reading starts from a default record and replaces
 * what the text contains, and faulty text ends in a JsonError.
 */
#include "engine/base/json.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

enum class Mode { None, Hard = 2 };
struct Item {
  int id = 0;
  float amount = 1;
  FIELDS(Item, id, amount)
};
struct Save {
  std::string name = "new";
  int64_t time = 0;
  Mode mode{};
  bool first = true;
  std::vector<Item> items;
  std::unique_ptr<Item> best;
  std::optional<std::vector<int>> locks;
  std::map<std::string, int> kills;
  FIELDS(Save, name, time, mode, first, items, best, locks, kills)
};

TEST(Json, RecordRoundTripsInFieldOrder) {
  Save save;
  save.name = "Zoë\t\"\\/\x1F😀";
  save.time = 1735689600123;
  save.mode = Mode::Hard;
  save.items = {{7, 2.5f}};
  save.best = std::make_unique<Item>(Item{1, 0});
  const std::string text = toJson(save);
  // Characters outside ASCII are escaped as UTF-16 units, so the emoji takes two escapes, while
  // the slash stays as it is. Enums are written as numbers and an empty pointer or optional as
  // null.
  EXPECT_EQ(text, R"({"name":"Zo\u00EB\t\"\\/\u001F\uD83D\uDE00","time":1735689600123,"mode":2,"first":true,)"
                  R"("items":[{"id":7,"amount":2.5}],"best":{"id":1,"amount":0.0},"locks":null,"kills":{}})");
  EXPECT_EQ(toJson(fromJson<Save>(text)), text);
}

TEST(Json, RoundsFractionsToThreeDecimals) {
  // Ties go to the even digit: 0.0625 becomes 0.062, but 0.1875 becomes 0.188. NaN is written as
  // 0.0.
  const std::pair<double, const char*> cases[] = {
      {1, "1.0"},      {0.1f, "0.1"},  {0.1234, "0.123"},          {0.0625, "0.062"}, {0.1875, "0.188"},
      {1e15, "1E+15"}, {-2.5, "-2.5"}, {123456.789, "123456.789"}, {0.0 / 0.0, "0.0"}};
  for (const auto& [value, text] : cases) EXPECT_EQ(toJson(value), text);
}

TEST(Json, MissingFieldsKeepDefaults) {
  // Names must match in letter case, so "Name" is skipped like any unknown field. NaN is read as 0
  // and not as the default of 1.
  const Save save = fromJson<Save>(R"({"other":[{"deep":null}],"Name":"no","items":[{"amount":NaN},{"amount":3}],
                                       "best":null,"kills":{"a":-Infinity},"time":5})");
  EXPECT_EQ(save.name, "new");
  EXPECT_EQ(save.time, 5);
  ASSERT_EQ(save.items.size(), 2u);
  EXPECT_EQ(save.items[0].amount, 0);
  EXPECT_EQ(save.items[1].amount, 3);
  EXPECT_EQ(fromJson<Save>(R"({"name":"NaN \" Infinity"})").name, "NaN \" Infinity");
}

TEST(Json, ErrorsShowPositionButNoContent) {
  // Bytes count from 1: the first text has 16, and the error lies just behind them.
  const std::pair<std::string, const char*> cases[] = {
      {R"({"name":"secret")", "invalid JSON at byte 17"},
      {"", "invalid JSON at byte 1"},
      {R"({"items":[{"id":1},{"id":"secret"}]})", ".items[1].id is not an integer in range"},
      {R"({"mode":99999999999})", ".mode is not an integer in range"},
      {R"({"time":1.5})", ".time is not an integer in range"},
      {"[]", "the text is not an object"},
      {std::string(100, '['), "nested deeper than 64 levels"},
      {std::string((16 << 20) + 1, ' '), "longer than 16 MB"}};
  for (const auto& [text, message] : cases) {
    try {
      fromJson<Save>(text);
      ADD_FAILURE() << text.substr(0, 40);
    } catch (const JsonError& error) {
      EXPECT_STREQ(error.what(), message);
    }
  }
}

} // namespace
