// Checks that the red dots of an open city stay up to date: after each action, they must match those of a newly
// opened city.
#include "game/meta/data/module.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/talent_system.h"
#include "testkit/late_game_record.h"
#include "tests/game/screens/city/city_fixture.h"

#include <map>

using namespace engine;

namespace {

// Collects the visible marks of the city, so that two states of it can be compared as maps.
struct RedPoints : CityFixture {
  using Marks = std::map<std::string, int>; // number of visible red dots, arrows and locks at each node path

  // Walks down the tree and skips inactive nodes with everything below them, since marks there
  // can't be seen. Marks with the same path are added up, so two dots at one path count as 2.
  static void collect(Node node, Marks& marks) {
    int index = 0; // counts at most 40 children, because long lists are filled over many frames
    for (Node child = node.firstChild(); child && ++index <= 40; child = child.next()) {
      const std::string& name = child.name();
      if (!child.active() || name == "UIShop") continue; // the shop's red dots depend on the time of day
      if (name == "red" || name == "Red" || name == "RedPoint" || name == "UpArrow" || name == "Lock")
        ++marks[child.path()];
      collect(child, marks);
    }
  }
  static Marks marks() {
    Marks all;
    collect(cityNode(""), all);
    return all;
  }
  void show(EModule page) {
    const auto city = UIMainCity::Show();
    pass(0.3f);
    // Chips have no tab of their own in the city. They are shown by a tab inside the PowerUp page,
    // which is tapped below.
    city->SwitchToTab(page == EModule::Chip ? EModule::PowerUp : page);
    pass(0.2f);
    if (page == EModule::Chip) tap(ui.findDeep("UIPowerUp").find("Tabs/Tab2"));
    pass(1);
  }
};

TEST_F(RedPoints, MatchAFreshCityAfterEachAction) {
  Player::m_data = LateGameRecord(500);
  PlayerSystem::LoginFixData();
  // Leaves a reward unclaimed for the action that claims it.
  StageSystem::GetStageInfo(205, EDifficult::Normal)->bFirst = false;
  ChipSystem::GetData().libs.resize(9); // 9 chip effects are known; the tenth one unlocks a chip slot
  // Returns the eid of the first free chip with this rarity, or 0 if there is none.
  const auto chip = [](int rarity) {
    for (const auto& each : ChipSystem::GetFreeChips())
      if (each->ra == rarity) return each->eid;
    return 0;
  };
  const auto spendAll = [](EValueType item) {
    ItemsSystem::costItem(EReason::GM, item, ItemsSystem::GetItemCount(item));
  };
  // The order matters, because each action starts from the data that the previous one left: gold
  // is received after all of it was spent. The names appear in failure messages.
  const struct {
    const char* name;
    std::function<void()> run;
  } actions[] = {
      {"a hero's level-up", [] { HeroSystem::RpcLevelUp(604); }},
      {"a hero's star-up", [] { HeroSystem::RpcStarUp(604); }},
      {"a gun's level-up", [] { GunSystem::RpcLevelUp(503); }},
      {"learning a talent",
       [] {
         // The comma runs the draw first, because the talent to learn is taken from its result.
         TalentSystem::RpcRandomTalents(false, 3), TalentSystem::RpcLearnTalent(TalentSystem::GetTalentLastRandom()[0]);
       }},
      {"claiming a first reward", [] { StageSystem::RpcGetFirstReward(205, EDifficult::Normal); }},
      {"removing a chip", [] { ChipSystem::RpcUnEquipChip(0, ChipSystem::GetSuitData(0).chips[0]->eid); }},
      {"equipping a chip", [&] { ChipSystem::RpcEquipChip(0, chip(1), 1); }},
      {"selecting another suit", [] { ChipSystem::RpcSwitchSuit(2); }},
      {"a new effect of a free chip", [&] { ChipSystem::RpcRandomChipWord(chip(4)); }},
      {"a new effect of an equipped chip",
       [&] {
         // The eid is kept, because the chip is no longer free once it is equipped, and a second
         // lookup would return another chip or 0.
         const int eid = chip(4);
         ChipSystem::RpcEquipChip(0, eid, 1);
         EXPECT_EQ(ChipSystem::RpcRandomChipWord(eid), 1);
       }},
      {"merging chips", [] { ui.findDeep("UIPowerUp").find<UIButton>("PanelTech/Bg/BtnOk")->clicks.run({}); }},
      {"spending all gold", [&] { spendAll(EValueType::Gold); }},
      {"receiving gold", [] { give(EValueType::Gold, 1000000); }},
      {"spending all stamina", [&] { spendAll(EValueType::Power); }},
      {"changing the difficulty", [] { StageSystem::RpcChangeDifficult(EDifficult::Hard); }},
  };
  for (const auto& [name, run] : actions) {
    // Saves the data once per action and loads it again for each page, so all five pages start
    // from the same state. After the last page the action has been applied once, and the next
    // action continues from there.
    const std::string before = toJson(*Player::m_data);
    for (const EModule page : {EModule::Battle, EModule::Hero, EModule::Gun, EModule::PowerUp, EModule::Chip}) {
      Player::m_data = std::make_unique<PlayerData>(fromJson<PlayerData>(before));
      PlayerSystem::LoginFixData();
      show(page);
      run();
      pass(1);
      // These are the marks of the city that was open during the action. The city is then closed
      // and opened again with the same data, and its marks are the expected ones.
      const Marks openCityMarks = marks();
      G::UIManager->Clear();
      runFrames(2);
      show(page);
      EXPECT_EQ(openCityMarks, marks()) << "after " << name << " on " << enumName(page);
      // Closes the second city too, so the next page starts with a new one and not with nodes that
      // are already up to date.
      G::UIManager->Clear();
      runFrames(2);
    }
  }
}

TEST_F(RedPoints, DisappearOnceTheChipIsEquipped) {
  give(EModule::PowerUp);
  give(EModule::Chip);
  const int chip = ItemsSystem::AddItem(EReason::GM, EValueType::Chip, 1, 12, 2).at(0).eid;
  // The Battle page is chosen because an open page shows no red dot on its own tab.
  show(EModule::Battle);
  const Node redPoint = cityNode("Buttons/Btn4/red");
  EXPECT_TRUE(redPoint.active());
  ChipSystem::RpcEquipChip(0, chip, 1);
  runFrames(2);
  EXPECT_FALSE(redPoint.active());
  // The city stays open throughout, so the dot must also return when the chip is free again.
  ChipSystem::RpcUnEquipChip(0, chip);
  runFrames(2);
  EXPECT_TRUE(redPoint.active());
}

} // namespace
