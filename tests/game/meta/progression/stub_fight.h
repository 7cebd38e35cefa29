// Fixture for fights that start normally, but for which the test sets the result, without a battle.
#pragma once

#include "engine/base/text.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "tests/game/meta/lobby.h"

struct StubFightTest : LobbyTest {
  std::shared_ptr<FightStruct> fight; // the fight that was started last
  // While this is true, no fight can start.
  bool isSceneChanging = false;
  FightTempData statistics;
  PlayerData& player = loginNewPlayer();
  const decltype(FightSystem::Begin) originalBegin = FightSystem::Begin;

  StubFightTest() {
    FightSystem::Begin = [this](std::shared_ptr<FightStruct> started) {
      if (!isSceneChanging) fight = std::move(started);
      return !isSceneChanging;
    };
  }

  ~StubFightTest() override { FightSystem::Begin = originalBegin; }

  static void give(ItemId item, int count = 1) { ItemsSystem::AddItem(EReason::GM, item, count); }
  static std::string itemsText(const std::vector<ItemStruct>& items) {
    std::string all;
    for (const ItemStruct& item : items) all += engine::formatText("{0}x{1} ", item.itemId, item.ct);
    return all;
  }

  RpcResult endFight(bool won, int gold = 0) {
    fight->Runtime.PickGold = gold;
    return FightSystem::Settle(*fight, statistics, won);
  }
};
