// Skill library: lists all skill classes with their skill trees.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/ui_object.h"

struct UISkillLibrary : UIObject {
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  ListFill m_list;
};
