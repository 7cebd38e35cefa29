#include "game/shell/game_init.h"

#include "engine/base/resources.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/scene/tween.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/world/cache_initial_system.h"
#include "game/combat/world/config.h"
#include "game/services/firebase_tools.h"
#include "game/services/meta_sdk.h"
#include "game/shell/app_settings.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/debug_gui.h"
#include "game/shell/game_main.h"
#include "game/shell/local_storage.h"
#include "game/shell/own_service.h"
#include "game/shell/screen_scale_helper.h"
#include "game/shell/sound.h"
#include "game/shell/touch_mgr.h"
#include "game/shell/x_platform.h"
#include "game/shell/x_resource.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>
#include <map>

using namespace engine;

SCRIPT(GameInit)

namespace {

std::map<std::string, const Font*, std::less<>> fonts; // by language

void cacheFonts() {
  for (const LanguageTypeDeploy& row : LanguageTypeDeploy::GetTable())
    if (!fonts.contains(row.branch)) fonts[row.branch] = font(row.font);
}

// Nothing, or what is wrong: the table, its line and its column. With a cell that can't be read the game would go wrong
// in ways that nobody could explain.
std::string readTables() {
  if (XResource::CacheTableZip(AppSettings::Get().archivePassword)) {
    Combat::CacheInitialSystem::Build(Combat::BattleWorld());
    TableDatabase::ReadAll();
  }
  std::string problems;
  for (const std::string& line : TableDatabase::Problems) problems.append(problems.empty() ? "" : "\n").append(line);
  return problems;
}

// As if the game had just begun: the files may be others now.
void forgetTables() {
  Resources::setFolder(Resources::folder());
  AppSettings::Read();
  TableDatabase::ClearCache();
  World& battle = Combat::BattleWorld();
  if (const Entity tables = battle.holder<Combat::CacheProperties>()) battle.destroy(tables);
}

} // namespace

void GameInit::created() {
  Inst = *this;
  node.keep();
  Init();
}

Task<> GameInit::Init() {
  node.get<ScreenScaleHelper>()->Init();
  XPlatform::Init();
  co_await wait(0.1f); // the loading screen is there before the tables take their time
  co_await LoadTables();

  device().keepAwake(true);
  LocalStorage::OnDiskFull = [] { UITips::Show("Failed to save data, disk space is full!", 2, false); };
  OwnService::Open();
  co_await FirebaseTools::InitRoutine();
  MetaSdk::Init();

  if (XPlatform::isDeveloper()) node.need<DebugGUI>();
  TouchMgr::Init();
  Sound::Init();
  cacheFonts();
  Inited = true;
  LobbyManager::StartRun();
}

Task<> GameInit::LoadTables() {
  for (;;) {
    const std::string problem = readTables();
    if (problem.empty()) co_return;
    co_await AskForRetry(problem);
    forgetTables();
  }
}

Task<> GameInit::AskForRetry(std::string problem) {
  if (device().backEnd == BackEnd::Null) {
    Failed = true;
    device().quit();
  }
  const Source<> asked;
  ProblemText->setText(problem);
  BtnRetry->clicks.set([asked] { asked.set(); });
  Problem.setActive(true);
  HeroRoot.setActive(false);
  co_await asked;
  Problem.setActive(false);
  HeroRoot.setActive(true);
  co_await frames(1);
}

// ---- the loading screen

void GameInit::update(float dt) {
  if (!LoadingRoot.active()) return;
  curProgress_ += (targetProgress_ - curProgress_) * std::min(5 * dt, 1.0f);
  Lamps->amount = curProgress_;
}

void GameInit::SetLoadingProgress(float cur, float target) {
  if (!Inst) return;
  Inst->curProgress_ = cur;
  Inst->targetProgress_ = target;
}

void GameInit::SetTips(std::string_view text) {
  if (Inst) Inst->Text->setText(std::string(text));
}

void GameInit::HideBg(bool hide) {
  if (!Inst) return;
  const Node root = Inst->LoadingRoot;
  killAll(root);
  root.setOpacity(1);
  root.setActive(!hide);
  Inst->HeroRoot.setActive(!hide);
}

void GameInit::Fadeout() {
  if (!Inst) return;
  const Node root = Inst->LoadingRoot;
  Inst->HeroRoot.setActive(false);
  play(root, {{.seconds = 0.6f, .ease = {Curve::Linear}, .step = [root](float k) { root.setOpacity(1 - k); }}},
       {.done = [] { HideBg(true); }});
}

const Font* GameInit::GetFontByLanguage(std::string_view branch) {
  const auto found = fonts.find(branch);
  if (found != fonts.end() && found->second) return found->second;
  if (found != fonts.end()) Dbg::LogError("get language font is null, branch:" + std::string(branch));
  return font("text");
}
