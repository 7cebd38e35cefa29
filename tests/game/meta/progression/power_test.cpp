#include "game/meta/progression/items_system.h"
#include "game/meta/progression/power_system.h"
#include "tests/game/meta/lobby.h"

namespace {

using PowerTest = LobbyTest;

TEST_F(PowerTest, StaminaComesBackWithTime) {
  table("Stages/Power", "id max interval\n1 5 300\n");
  PlayerData& data = begin();
  ItemsSystem::AddItem(EReason::GM, EValueType::Power, 1);
  const struct {
    const char* name;
    int64_t since;
    int had, has;
    int64_t counted; // towards the next point
  } cases[] = {
      {"not yet", 299, 1, 1, 299},
      {"three points", 1000, 1, 4, 100},
      {"as many as there is room for", 1000000, 1, 5, 100},
      {"what was bought stays", 1000, 9, 9, 100},
      {"the clock was ahead, and is right again", -100000000, 1, 1, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    ItemsSystem::GetItem(EValueType::Power)->ct = c.had;
    data.power->lastTm = now - c.since;
    PowerSystem::RefreshPower();
    EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Power), c.has);
    EXPECT_EQ(now - data.power->lastTm, c.counted);
  }
}

} // namespace
