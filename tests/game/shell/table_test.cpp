/*
 * Checks how table text becomes typed rows. Tests put the text into the resource cache, and the
 * next access through a row class parses it. ToyDeploy has a field of each kind that the tests
 * need, and the fixture collects logged lines, because the reader reports bad cells there instead
 * of failing. The last test uses rows of real game tables and their lookup methods.
 */
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "game/shell/battle_tables.h"
#include "game/shell/x_resource.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <stdexcept>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The gap before 3 makes sure that a number in a cell is taken as the value and not as the
// position in the list.
enum class Colour { None, Red = 3 };
NAMES(Colour, None, Red)

struct ToyDeploy : BaseDeploy<ToyDeploy> {
  // The slash becomes an underscore in the name of the cache entry, Tables_Toys_Toy.tab.
  static constexpr std::string_view TableName = "Toys/Toy";
  int id = 0;
  // This default and the one of Size differ from empty and zero, so a field that kept its default
  // can be told from one that was overwritten.
  std::string Name = "none";
  float Size = 2;
  bool Loud = false;
  Colour Paint{};
  std::vector<int> Parts;
  std::vector<std::vector<int>> Boxes;
  FIELDS(ToyDeploy, id, Name, Size, Loud, Paint, Parts, Boxes)
};

// Reads tables from strings and collects the lines that are logged.
class TableReaderTest : public testing::Test {
protected:
  std::vector<std::string> lines;
  // The sink must be declared after the list it fills, because members are constructed in this
  // order.
  int sink = addLogSink([this](Log, std::string_view line) { lines.emplace_back(line); });

  TableReaderTest() { logToConsole(false); }
  ~TableReaderTest() override {
    removeLogSink(sink);
    logToConsole(true);
    XResource::ZipTextCache.clear();
    TableDatabase::ClearCache();
  }
  // The parsed tables must be dropped too, or the next access would return the rows of the
  // previous text. Lines logged so far are discarded, so a test sees just those of its own table.
  void setTable(std::string text, const std::string& entry = "Tables_Toys_Toy.tab", bool hasByteOrderMark = true) {
    XResource::ZipTextCache[entry] = (hasByteOrderMark ? "\xEF\xBB\xBF" : "") + std::move(text);
    TableDatabase::ClearCache();
    lines.clear();
  }
};

TEST_F(TableReaderTest, MapsColumnsToFieldsByName) {
  // Column names may carry a prefix like "b_" or "sz_" and a suffix like "__s". Lines starting
  // with # are skipped, and so are empty lines and rows without a key. The row with key 9 ends
  // early and keeps its defaults, while the surplus cells of row 4 are ignored.
  setTable("#toys\n#\nb_id\tsz_Name__s\tnobody\tLoud\tSize\tPaint\tParts\tBoxes\n"
           "7\t\"a\\nb\\tc\"\tx\tTRUE\t-1.5e1\trED\t1,2, 3\t[[1,2],[],[3]]\n"
           "#8\tcomment\n\n\tno key\n"
           "9\n"
           " +4 \t\"\"\t\t\t 0.5\t3\t[ 5 ]\t[]\ttoo\tmany\n");
  const TableT<ToyDeploy>& table = ToyDeploy::GetTable();
  EXPECT_THAT(lines, ElementsAre());
  ASSERT_EQ(table.Count(), 3);
  EXPECT_THAT(table.unknownColumns, ElementsAre("nobody"));
  const ToyDeploy* toy = ToyDeploy::GetDeploy(7);
  ASSERT_TRUE(toy);
  // The quotes are removed and the escapes \n and \t become real characters. Names of booleans and
  // enumerators ignore case, so "TRUE" and "rED" are accepted.
  EXPECT_EQ(toy->Name, "a\nb\tc");
  EXPECT_EQ(toy->Size, -15);
  EXPECT_TRUE(toy->Loud);
  EXPECT_EQ(toy->Paint, Colour::Red);
  EXPECT_THAT(toy->Parts, ElementsAre(1, 2, 3));
  EXPECT_THAT(toy->Boxes, ElementsAre(ElementsAre(1, 2), ElementsAre(), ElementsAre(3)));
  EXPECT_EQ(ToyDeploy::GetDeploy(9)->Name, "none");
  EXPECT_EQ(ToyDeploy::GetDeploy(4)->Paint, Colour::Red);
  // Brackets around a simple list are optional, and blanks inside it don't matter.
  EXPECT_THAT(ToyDeploy::GetDeploy(4)->Parts, ElementsAre(5));
  EXPECT_EQ(ToyDeploy::GetDeploy(0), nullptr);
  std::vector<int> ids;
  for (const ToyDeploy* row : ToyDeploy::GetDeployList()) ids.push_back(row->id);
  // The list has the order of the file, not that of the keys.
  EXPECT_THAT(ids, ElementsAre(7, 9, 4));
}

TEST_F(TableReaderTest, ReportsInvalidCellAndKeepsDefault) {
  // Each text is invalid for its column: "nan" is no usable number, "1" is no boolean, "1,2" lacks
  // the inner lists, and 99999999999 doesn't fit into an int.
  const struct {
    const char *column, *cell;
  } cases[] = {{"Size", "big"},  {"Size", "nan"},  {"Loud", "1"},          {"Paint", "Blue"},       {"Parts", "1,x"},
               {"Parts", "1]2"}, {"Boxes", "1,2"}, {"Boxes", "[1,2],[3]"}, {"Parts", "99999999999"}};
  for (const auto& c : cases) {
    setTable(std::string("id\t") + c.column + "\r\n1\t\r\n2\t" + c.cell + "\r\n");
    EXPECT_EQ(ToyDeploy::GetTable().Count(), 2) << c.cell;
    ASSERT_EQ(lines.size(), 1u) << c.cell;
    EXPECT_THAT(lines[0], HasSubstr(std::string("Toys/Toy.tab 配置错误, Value与定义的类型不匹配: ") + c.cell +
                                    " (line 3, column " + c.column + ")"));
  }
  setTable("Size\tid\n1\t1\n");
  EXPECT_EQ(ToyDeploy::GetTable().Count(), 0) << "the first column must be the key";
}

TEST_F(TableReaderTest, LaterDuplicateKeyWins) {
  setTable("id\tName\n7\told\n8\tother\n7\tnew\n");
  ASSERT_EQ(ToyDeploy::GetTable().Count(), 2);
  // The later row takes the place of the earlier one, in front of row 8, and the duplicate is
  // logged once.
  EXPECT_EQ(ToyDeploy::GetTable().begin()->Name, "new");
  EXPECT_EQ(ToyDeploy::GetDeploy(7)->Name, "new");
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_THAT(lines[0], HasSubstr("Table Key is not the only!"));
}

// If the header ends with a bare line feed, each line feed ends a row and a carriage return before
// it is dropped. If it ends with both characters, a single line feed belongs to the cell, as in
// "two\nlines".
TEST_F(TableReaderTest, FirstLineDecidesLineEnding) {
  setTable("id\tName\n1\ta\n2\tb\r\n3\tc"); // a carriage return in a later line must not join rows
  EXPECT_EQ(ToyDeploy::GetTable().Count(), 3);
  EXPECT_EQ(ToyDeploy::GetDeploy(2)->Name, "b");
  setTable("id\tName\r\n1\ttwo\nlines\r\n2\tb\r\n");
  EXPECT_EQ(ToyDeploy::GetDeploy(1)->Name, "two\nlines");
  EXPECT_EQ(ToyDeploy::GetTable().Count(), 2);
}

TEST_F(TableReaderTest, DecodesUtf8Utf16AndGbk) {
  setTable("id\tName\n1\t狙击\n");
  EXPECT_EQ(ToyDeploy::GetDeploy(1)->Name, "狙击");
  // These are the GBK bytes of the same two characters. Without a byte order mark, bytes that
  // aren't valid UTF-8 are read as GBK.
  setTable("id\tName\n1\t\xBE\xD1\xBB\xF7\n", "Tables_Toys_Toy.tab", false);
  EXPECT_EQ(ToyDeploy::GetDeploy(1)->Name, "狙击");
  std::string utf16Text = "\xFF\xFE";
  for (const char16_t c : std::u16string(u"id\tName\n1\t狙击\n"))
    utf16Text += {static_cast<char>(c & 255), static_cast<char>(c >> 8)};
  setTable(utf16Text, "Tables_Toys_Toy.tab", false);
  EXPECT_EQ(ToyDeploy::GetDeploy(1)->Name, "狙击");
}

TEST_F(TableReaderTest, RetriesMissingTableOnNextAccess) {
  // A missing table is still an object that can be used: looking up a row gives null and the list
  // is empty.
  EXPECT_FALSE(ToyDeploy::GetTable().Loaded());
  EXPECT_EQ(ToyDeploy::GetDeploy(1), nullptr);
  EXPECT_THAT(ToyDeploy::GetDeployList(), ElementsAre());
  EXPECT_THAT(lines, testing::Contains(HasSubstr("配置表不存在:Toys/Toy")));
  setTable("\nid\n1\n"); // with an empty line before the header, the table can't be read
  EXPECT_FALSE(ToyDeploy::GetTable().Loaded());
  setTable("id\n1\n");
  EXPECT_TRUE(ToyDeploy::GetDeploy(1));
}

TEST_F(TableReaderTest, RowClassesFindRelatedRows) {
  setTable("id\tSec\n3\t30\n1\t0\n2\t20\n", "Tables_MonsterSpawn_m01.tab");
  MissionDeploy mission;
  // Without the name of a timeline, the mission returns an empty list instead of looking for a
  // table.
  EXPECT_THAT(mission.GetSpawnTimeLine(), ElementsAre());
  mission.SpawnTimeline = "m01";
  std::vector<int> seconds;
  for (const SpawnTimelineDeploy* row : mission.GetSpawnTimeLine()) seconds.push_back(row->Sec);
  // The file lists the times as 30, 0, 20; the mission returns them in ascending order.
  EXPECT_THAT(seconds, ElementsAre(0, 20, 30));

  setTable("id\tDrop1\nBoss\t[[1,2,3]]\n", "Tables_MonsterType.tab");
  // Keys need not be numbers: this table is searched by an enumerator's name and the next one by a
  // text.
  EXPECT_TRUE(MonsterTypeDeploy::GetDeploy(ECreatureType::Boss));
  setTable("LocID\ten_US\n确定\tOK\n", "Tables_Language.tab");
  EXPECT_EQ(LanguageDeploy::GetDeploy("确定")->en_US, "OK");

  mission.CameraDist = 9, mission.CameraDistPad = 10;
  // The diagonal of 1600 x 2560 is about 3019 pixels. At 280 dpi this is 10.8 inches and gives
  // CameraDist; at 600 dpi it is 5 inches and gives CameraDistPad, as does an unknown dpi.
  const struct {
    int width, height;
    float dpi, distance;
  } screens[] = {
      {1080, 2160, 400, 10}, {1600, 2560, 280, 9}, {2560, 1600, 280, 9}, {1600, 2560, 600, 10}, {1600, 2560, 0, 10}};
  for (const auto& screen : screens) {
    device().info.width = screen.width, device().info.height = screen.height, device().info.dpi = screen.dpi;
    EXPECT_EQ(mission.GetCameraDist(), screen.distance) << screen.width << " " << screen.dpi;
  }
  // The device info is global, so the values of the last screen must not stay for other tests.
  device().info = {};

  CharacterDeploy hero;
  hero.star1 = 11, hero.star6 = 16;
  // Stars count from 1 to 6, and a number outside this range gives 0 instead of reading past the
  // fields.
  const int stars[][2] = {{0, 0}, {1, 11}, {6, 16}, {7, 0}};
  for (const auto& [star, skill] : stars) EXPECT_EQ(hero.GetStarSkill(star), skill);
  ResourceDeploy resource;
  resource.OriginScale = -1;
  // A negative scale in the table is replaced by 1.
  EXPECT_EQ(resource.Scale(), 1);
  SpawnMonsterPoolDeploy pool;
  pool.box = {4};
  EXPECT_THAT(pool.GetByType(ESpawnPoolType::box), ElementsAre(4));
  // The number 14 is no pool type. It must throw, because an empty pool would hide the mistake.
  EXPECT_THROW(pool.GetByType(static_cast<ESpawnPoolType>(14)), std::out_of_range);
}

} // namespace
