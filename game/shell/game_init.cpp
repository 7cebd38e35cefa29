/*
 * Controls the loading screen with its progress, tips and fade-out, asks the player to retry after
 * a problem, and keeps the fonts by language. The static methods work on Inst and do nothing to
 * the screen until created() has set it.
 */
#include "game/shell/game_init.h"

#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/scene/tween.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"

#include <algorithm>
#include <map>

using namespace engine;

SCRIPT(GameInit)

namespace {

std::map<std::string, const Font*, std::less<>> fonts; // by language

} // namespace

void GameInit::created() {
  Inst = *this;
  node.keepAcrossScenes();
}

Task<> GameInit::AskForRetry(std::string problem) {
  // The null back end ends the game and records the failure in Failed.
  if (device().backEnd == BackEnd::Null) {
    Failed = true;
    device().quit();
  }
  const CompletionSource<> retry;
  ProblemText->setText(problem);
  BtnRetry->clicks.set([retry] { retry.set(); });
  Problem.setActive(true);
  HeroRoot.setActive(false);
  co_await retry;
  Problem.setActive(false);
  HeroRoot.setActive(true);
  co_await frames(1);
}

// ---- the loading screen

void GameInit::update(float dt) {
  if (!LoadingRoot.active()) return;
  // Covers a part of the remaining distance: with dt = 0.02 a tenth, so 0 becomes 0.1 and then
  // 0.19 on the way to 1. The limit keeps a frame longer than 0.2 seconds from overshooting.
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
  // Otherwise a fade still in progress could hide a screen that has just been shown again.
  killAll(root);
  root.setOpacity(1);
  root.setActive(!hide);
  Inst->HeroRoot.setActive(!hide);
}

void GameInit::Fadeout() {
  if (!Inst) return;
  const Node root = Inst->LoadingRoot;
  Inst->HeroRoot.setActive(false);
  // HideBg at the end also restores the opacity, ready for the next time.
  play(root, {{.seconds = 0.6f, .ease = {Curve::Linear}, .step = [root](float k) { root.setOpacity(1 - k); }}},
       {.done = [] { HideBg(true); }});
}

void GameInit::CacheFonts() {
  // The first row of a language wins. A font that isn't found is stored as null, which
  // GetFontByLanguage reports before it falls back.
  for (const LanguageTypeDeploy& row : LanguageTypeDeploy::GetTable())
    if (!fonts.contains(row.branch)) fonts[row.branch] = findFont(row.font);
}

const Font* GameInit::GetFontByLanguage(std::string_view branch) {
  const auto found = fonts.find(branch);
  if (found != fonts.end() && found->second) return found->second;
  if (found != fonts.end()) Dbg::LogError("get language font is null, branch:" + std::string(branch));
  return findFont("text");
}
