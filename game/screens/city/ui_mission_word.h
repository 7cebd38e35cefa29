// A special rule of a mission, coloured by whether it helps the player.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIMissionWord : UIObject {
  static std::shared_ptr<UIMissionWord> Create(Node parent, bool isGood, std::string_view text);

  void Bind() override;
  void OnAwake(bool isGood, std::string_view text);

private:
  Ref<UIImage> m_left, m_right;
  Ref<UIText> m_desc;
};
