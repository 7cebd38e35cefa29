#include "game/start/start_up.h"

#include "engine/base/resources.h"
#include "engine/device/device.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/world/cache_initial_system.h"
#include "game/combat/world/config.h"
#include "game/meta/data/setting.h"
#include "game/services/firebase_tools.h"
#include "game/services/meta_sdk.h"
#include "game/shell/app_settings.h"
#include "game/shell/battle_tables.h"
#include "game/shell/embedded_service.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/lobby_manager.h"
#include "game/shell/local_storage.h"
#include "game/shell/screen_scale_helper.h"
#include "game/shell/sound.h"
#include "game/shell/table.h"
#include "game/shell/touch_mgr.h"
#include "game/shell/x_game_setting.h"
#include "game/shell/x_platform.h"
#include "game/shell/x_resource.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/debug_gui.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

SCRIPT(StartUp)

namespace {

// Reads all tables. Returns their errors with table, line and column; empty if there are none. An invalid cell prevents
// the start, because it would cause errors in the game that are hard to trace.
std::string readTables() {
  if (XResource::CacheTableZip(AppSettings::Get().archivePassword)) {
    Combat::CacheInitialSystem::Build(Combat::BattleWorld());
    TableDatabase::ReadAll();
  }
  std::string problems;
  for (const std::string& line : TableDatabase::Problems) problems.append(problems.empty() ? "" : "\n").append(line);
  return problems;
}

// Translates the error dialog into the player's language. If the language table could not be read, the dialog keeps its
// texts in two languages.
void translate(Node dialog) {
  if (!XResource::ZipTextCache.contains("Tables_Language.tab")) return;
  XGameSetting::LanguageBranch = Setting::GetLanguageId();
  for (const Ref<UIText>& text : dialog.findAll<UIText>()) {
    if (!LanguageDeploy::GetDeploy(text->text())) continue; // error messages from the tables are not translated
    text->setText(G::R(text->text()));
    text->SetLanguageFont(XGameSetting::LanguageBranch);
  }
}

// Warns the player that progress can't be saved. Returns false if the lobby can't show messages yet.
bool notifySaveFailed(bool diskFull) {
  if (!G::UIManager || GameInit::Inst->LoadingRoot.active()) return false;
  UITips::Show(diskFull ? G::R("存档无法写入, 请检查磁盘空间") : G::R("存档无法写入"), 4);
  return true;
}

// Discards the tables and all other data from the content folder before they are read again, because the files may have
// changed.
void clearTables() {
  Resources::setFolder(Resources::folder());
  AppSettings::Read();
  TableDatabase::ClearCache();
  World& battle = Combat::BattleWorld();
  if (const Entity tables = battle.singletonEntity<Combat::CacheProperties>()) battle.destroy(tables);
}

} // namespace

void StartUp::created() { Init(); }

Task<> StartUp::Init() {
  node.get<ScreenScaleHelper>()->Init();
  co_await wait(0.1f); // shows the loading screen before the tables are read, which takes a while
  co_await LoadTables();

  device().keepAwake(true);
  LocalStorage::OnWriteFailed = notifySaveFailed;
  EmbeddedService::Open();
  co_await FirebaseTools::InitRoutine();
  MetaSdk::Init();

  if (XPlatform::isDeveloper()) node.getOrAdd<DebugGUI>();
  TouchMgr::Init();
  Sound::Init();
  GameInit::CacheFonts();
  GameInit::Inited = true;
  LobbyManager::StartRun();
}

Task<> StartUp::LoadTables() {
  for (;;) {
    const std::string problem = readTables();
    if (problem.empty()) co_return;
    translate(GameInit::Inst->Problem);
    co_await GameInit::Inst->AskForRetry(problem);
    clearTables();
  }
}
