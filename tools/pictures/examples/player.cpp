/*
 * Replaces the current player with a new one in a fixed state, so that each example starts from
 * the same progress and items. Listeners are removed first, then the data is created and fixed up,
 * and after that missions and items are added on top. The UI manager is cleared last, so callers
 * must open their windows afterwards.
 */
#include "tools/pictures/examples/player.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/shell/g.h"
#include "game/shell/game_event.h"
#include "game/ui/model/ui_manager.h"

void pictures::createPlayer(int nextMission) {
  GameEventCenter::ClearListener(); // no window may react to the changes below
  Player::m_data = PlayerSystem::Create();
  PlayerSystem::LoginFixData();
  const auto give = [](ItemId item, int count) { ItemsSystem::AddItem(EReason::GM, item, count); };
  for (const ItemsDeploy* module : ItemsDeploy::GetListByCategory(EItemCategory::Module)) give(module->id, 1);
  // With the default of 3, two missions are recorded and `sel` becomes the third. With 1, the loop
  // doesn't run and the first mission is selected.
  for (int mission = StageSystem::FIRST_MISSION_ID; mission < StageSystem::FIRST_MISSION_ID + nextMission - 1;
       ++mission) {
    StageSystem::RecordStageInfo(mission, true, 300, EDifficult::Normal);
    if (const auto stage = StageSystem::GetStageInfo(mission, EDifficult::Normal)) stage->bFirst = true;
    give(mission + 1, 1);
  }
  StageSystem::GetData(EDifficult::Normal)->sel = StageSystem::FIRST_MISSION_ID + nextMission - 1;
  for (const int item : {602, 603, 502, 503}) give(item, 1);
  give(EValueType::Exp, 150);
  give(EValueType::Gold, 12500);
  give(EValueType::Diamond, 320);
  give(EValueType::Power, 60);
  // 601 and 501 aren't handed out by id above, yet the player must own them by now, as the results
  // are dereferenced.
  ItemsSystem::GetItem(601)->lv = 12;
  ItemsSystem::GetItem(601)->ra = 2;
  ItemsSystem::GetItem(501)->lv = 5;
  G::UIManager->Clear();
}
