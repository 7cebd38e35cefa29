// A benefit of the VIP membership or of a pass: icon and description.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIVipPermission : UIObject {
  static std::shared_ptr<UIVipPermission> Create(Node parent, std::string_view icon, std::string_view desc);

  void Bind() override {}
  void OnAwake(std::string_view icon, std::string_view desc);
};
