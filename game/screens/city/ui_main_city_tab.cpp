/*
 * Adds up update time and calls onOpen once, when the sum exceeds kOpenDelay.
 */
#include "game/screens/city/ui_main_city_tab.h"

namespace {
constexpr float kOpenDelay = 0.1f;
} // namespace

void UIMainCityTab::OnUpdate(float deltaTime) {
  if (m_bShowed) return;
  m_openTimer += deltaTime;
  if (m_openTimer <= kOpenDelay) return;
  m_bShowed = true;
  onOpen();
}
