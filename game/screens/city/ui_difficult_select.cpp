/*
 * Fills one row per difficulty when the window awakes: its name, its button and its red dot. The
 * rows aren't updated afterwards, because a choice closes the window.
 */
#include "game/screens/city/ui_difficult_select.h"

#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/screens/city/city_modules.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIDifficultSelect, "UI/Lobby/UIDifficultSelect")
CITY_WINDOW(HardMode, UIDifficultSelect::Show)

void UIDifficultSelect::Show() { G::UIManager->ShowWindow<UIDifficultSelect>(UILayer::view); }

void UIDifficultSelect::OnAwake() {
  findText("Bg/Top/Text_Title")->setText(G::R("选择难度"));
  const struct {
    EDifficult difficult;
    EModule unlockedBy;
  } choices[] = {{EDifficult::Normal, EModule::None},
                 {EDifficult::Hard, EModule::HardMode},
                 {EDifficult::Evil, EModule::EvilMode}};
  for (const auto& [difficult, unlockedBy] : choices) {
    // EDifficult::Hard gives "Bg/Grid/Hard", so the enumerators and the nodes of the template must
    // have the same names.
    const std::string row = "Bg/Grid/" + std::string(engine::enumName(difficult));
    findText(row + "/Text")->setText(StageSystem::GetDiffName(difficult));
    const Ref<UIButton> chooseButton = findButton(row + "/BtnOk");
    // An unlocked module is an item in the inventory, and one piece is enough. EModule::None needs
    // no item.
    const bool unlocked = unlockedBy == EModule::None || ItemsSystem::hasEnoughItem(unlockedBy, 1);
    chooseButton->setText(unlocked ? G::R("选择") : UIHelper::GetModuleUnlockDesc(unlockedBy));
    chooseButton->SetEnable(unlocked);
    chooseButton->SetActive(difficult != StageSystem::GetCurDifficult()); // the current difficulty has no button
    findObject(row + "/BtnOk/RedPoint")->SetActive(StageSystem::CheckDifficultHasReward(difficult));
    // The loop's variables are gone when the click comes, so the difficulty is captured by value.
    chooseButton->clicks.add([=, this] {
      StageSystem::RpcChangeDifficult(difficult);
      close();
    });
  }
}
