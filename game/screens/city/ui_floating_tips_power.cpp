/*
 * Opens a stamina bubble with the text from powerCountdown, then recomputes that text about twice
 * a second. The bubble therefore changes to the "full" or "no network" message by itself while it
 * is open.
 */
#include "game/screens/city/ui_floating_tips_power.h"

#include "engine/base/text.h"
#include "game/meta/progression/power_system.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIFloatingTipsPower, "UI/Lobby/UIFloatingTips")

namespace {

constexpr float kTimerInterval = 0.5f; // seconds between updates of the countdown

std::string powerCountdown() {
  if (PowerSystem::GetCurrPower() >= PowerSystem::GetMaxPower()) return G::R("体力已满");
  const int64_t next = PowerSystem::GetNextTime();
  if (next == -1) return G::R("未连接网络");
  return engine::formatText(G::R("距离下次恢复时间:{0}"),
                            TimeUtils::FormatTime(next - TimeUtils::GetTimeStampSec(), "mm:ss"));
}

} // namespace

void UIFloatingTipsPower::Show() {
  // Inst is a weak pointer, so a bubble that is already gone gives null here. One still open is
  // closed before its successor appears.
  if (const auto last = Inst.lock()) last->close();
  Inst = G::UIManager->ShowWindow<UIFloatingTipsPower>(UILayer::tips, powerCountdown());
}

void UIFloatingTipsPower::OnUpdate(float deltaTime) {
  m_timer += deltaTime;
  if (m_timer < kTimerInterval) return;
  // The overshoot is dropped without shifting the countdown, because powerCountdown reads the
  // clock and not this timer.
  m_timer = 0;
  m_text->setText(powerCountdown());
}
