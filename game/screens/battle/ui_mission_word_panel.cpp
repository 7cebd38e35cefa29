/*
 * Holds the battle paused while a window lists the rules behind the given ids. The pause taken in
 * OnAwake is released in OnDispose under the same key, so the two strings must stay equal.
 */
#include "game/screens/battle/ui_mission_word_panel.h"

#include "game/screens/city/ui_mission_word.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/shell/pause_helper.h"
#include "game/ui/model/ui_manager.h"

WINDOW(UIMissionWordPanel, "UI/Battle/UIMissionWordPanel")

void UIMissionWordPanel::Show(const std::vector<int>& ruleIds) {
  if (inst.expired()) inst = G::UIManager->ShowWindow<UIMissionWordPanel>(UILayer::view, ruleIds);
}

void UIMissionWordPanel::OnAwake(const std::vector<int>& ruleIds) {
  PauseHelper::Pause("WordInfo");
  const Node list = findRect("Bg/Words");
  // An id without a table row is skipped and gets no line.
  for (const int id : ruleIds)
    if (const MissionWordDeploy* word = MissionWordDeploy::GetDeploy(id))
      UIMissionWord::Create(list, word->IsGood, G::R(word->Desc));
}
void UIMissionWordPanel::OnDispose() { PauseHelper::UnPause("WordInfo"); }
