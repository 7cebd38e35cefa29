#include "game/meta/data/setting.h"

#include "game/shell/battle_tables.h"
#include "game/shell/x_game_setting.h"

void Setting::Init() {
  for (const LanguageTypeDeploy& row : LanguageTypeDeploy::GetTable())
    if (row.sys_lang == XGameSetting::GetSystemLanguage()) XGameSetting::LanguageBranch = row.branch;
}

void Setting::Clear() {}

std::string Setting::GetLocalString(std::string_view locId) {
  std::string found(locId);
  if (const LanguageDeploy* row = LanguageDeploy::GetDeploy(locId))
    engine::forEachField(*row, [&](std::string_view branch, const std::string& text) {
      if (branch == XGameSetting::LanguageBranch) found = text;
    });
  return found;
}
