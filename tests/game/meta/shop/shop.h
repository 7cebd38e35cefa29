// Fixture for tests of the shop: the player has unlocked the shop's features, and the test decides how the store
// answers.
#pragma once

#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/shop/purchase_system.h"
#include "testkit/scripted_ports.h"
#include "tests/game/meta/lobby.h"

struct ShopTest : LobbyTest {
  std::shared_ptr<ScriptedStore> store = std::make_shared<ScriptedStore>();
  PlayerData* data = &loginNewPlayer();

  ShopTest() {
    Ports::Store = store;
    RandomHelper::Generator = engine::Random::seeded(7);
    for (const EModule module : {EModule::Shop, EModule::GunLevelup, EModule::Vip, EModule::Fund, EModule::Passport,
                                 EModule::LimitPackage, EModule::Festival, EModule::Chip, EModule::DailyTask})
      ItemsSystem::AddItem(EReason::GM, module, 1);
    clearPackages();
  }
  ~ShopTest() override { Ports::Store = nullptr; }

  void clearPackages() { *data->pkgs = {}; }
  static int count(ItemId item) { return ItemsSystem::GetItemCount(item); }
  static int diamonds() { return count(EValueType::Diamond); }
  static void give(ItemId item, int count) { ItemsSystem::AddItem(EReason::GM, item, count); }
  // Runs frames until the task is done, and returns its result.
  template<class T> static T waitFor(engine::Task<T> task) {
    runUntil([&] { return task.done(); }, 5);
    return task.value() ? *task.value() : T{};
  }
};
