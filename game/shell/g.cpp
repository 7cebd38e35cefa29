#include "game/shell/g.h"

#include "game/meta/data/setting.h"
#include "game/scenes/scene_loader.h"
#include "game/shell/dbg.h"
#include "game/shell/x_platform.h"
#include "game/ui/model/ui_manager.h"

void G::initGame() {
  if (!UIManager) UIManager = std::make_shared<::UIManager>();
  if (!SceneManager) SceneManager = std::make_shared<SceneLoader>();
  UIManager->Init();
  Setting::Init();
  android = XPlatform::Platform == XPlatform::EPlatform::Android;
  ios = XPlatform::Platform == XPlatform::EPlatform::Ios;
}

std::string G::R(std::string_view locId) {
  std::string text = Setting::GetLocalString(locId);
  if (text.empty()) Dbg::LogError("G.R error, source:" + std::string(locId));
  return text;
}
