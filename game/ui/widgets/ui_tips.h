// A toast: a line of text that appears for a moment.
#pragma once

#include "game/ui/model/ui_object.h"

struct UITips : UIObject {
  static constexpr bool keepsTemplateOpacity = true;

  // Green if `bSuccess`, otherwise red. Replaces the previous toast. Writes to the log while there are no windows yet.
  static void Show(std::string_view text, float time = 2, bool bSuccess = false);

  void Bind() override;
  void OnAwake(std::string_view text, float time, bool bSuccess);
  void OnUpdate(float deltaTime) override;

private:
  static inline std::weak_ptr<UITips> inst;

  Ref<UIElement> m_greenRoot, m_redRoot;
  Ref<UIText> m_textGreen, m_textRed;
  // Seconds since the toast appeared, and seconds that it stays in total.
  float m_timer = 0, m_contTime = 0;
  bool m_leaving = false;
};
