// Announces an event of the battle, such as a boss, for about two seconds. A new notice replaces the previous one.
#pragma once

#include "game/ui/model/ui_object.h"

struct UINotice : UIObject {
  static void Show(std::string_view text);

  void Bind() override;
  void OnAwake(std::string_view text);
  void OnDispose() override;

private:
  void Blink() const;
  Task<> CloseAfterDelay();

  static inline std::weak_ptr<UINotice> inst;

  Ref<UIElement> m_root;
  Ref<UIText> m_text;
};
