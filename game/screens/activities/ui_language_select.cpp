/*
 * Shows a grid with one button per language row and switches the game to the language the player
 * confirms. The window just creates the buttons; each button carries out its own switch. That runs
 * as a coroutine: confirm, save a battle in progress, store the new language, log it, restart the
 * lobby.
 */
#include "game/screens/activities/ui_language_select.h"

#include "game/meta/data/setting.h"
#include "game/scenes/scene_fight.h"
#include "game/scenes/scene_loader.h"
#include "game/services/firebase_tools.h"
#include "game/shell/battle_tables.h"
#include "game/shell/busy_guard.h"
#include "game/shell/g.h"
#include "game/shell/lobby_manager.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"

using namespace engine;

WINDOW(UILanguageSelect, "UI/Lobby/UILanguageSelect")
WINDOW(UILanguageSelectBtn, "UI/Comps/UIBtnLanguage")

void UILanguageSelect::Show() { G::UIManager->ShowWindow<UILanguageSelect>(UILayer::viewTop); }

void UILanguageSelect::OnAwake() {
  for (const LanguageTypeDeploy* language : LanguageTypeDeploy::GetDeployList())
    UILanguageSelectBtn::create(findRect("Bg/Grid"), *language);
}

std::shared_ptr<UILanguageSelectBtn> UILanguageSelectBtn::create(Node parent, const LanguageTypeDeploy& language) {
  return G::UIManager->ShowWidget<UILanguageSelectBtn>(parent, language);
}

// Each button shows the language's name in that language.
void UILanguageSelectBtn::OnAwake(const LanguageTypeDeploy& language) {
  const Ref<UIText> name = findText("Txt");
  name->SetLanguageFont(language.branch);
  name->setText(language.lang_name);
  findObject("On")->SetActive(language.branch == Setting::GetLanguageId());
  // The handler keeps a reference to the row, so the row has to outlive the button. OnAwake of the
  // window passes rows of the deploy list, not temporaries.
  findButton("")->clicks.add([this, &language] { Choose(language); });
}

Task<> UILanguageSelectBtn::Choose(const LanguageTypeDeploy& language) {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  // Cancelling here leaves the language, the battle and the lobby untouched.
  if (!co_await UIDialogLanguage::Show(language.tips, language.branch)) co_return;
  // saves the battle, so that it can continue in the new language
  if (const auto fight = G::SceneManager->GetFightScene()) co_await fight->SaveFight();
  Setting::SetLanguageId(language.branch);
  FirebaseTools::Log("ChangeLang_" + language.branch);
  LobbyManager::DelayRestart();
}
