// One of the rights that a membership or a pass gives: its picture and what it does.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIVipPermission : UIObject {
  static std::shared_ptr<UIVipPermission> Create(Node parent, std::string_view icon, std::string_view desc);

  void Bind() override {}
  void OnAwake(std::string_view icon, std::string_view desc);
};
