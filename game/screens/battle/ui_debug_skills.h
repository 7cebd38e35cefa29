// Panels for developers: the current buffs and skills of all heroes, and a list to add any skill. They pause the
// battle.
#pragma once

#include "game/shell/data_transfer.h"
#include "game/ui/model/ui_object.h"

#include <vector>

struct UIDebugPanel : UIObject {
  void OnDispose() override;

protected:
  template<class T, class... Args> static void Open(const Args&... args); // does nothing while another panel is open
  void BindList(std::string_view row);                                    // `row` is the template of the list's rows
  Node AddRow(std::string_view text) const;

private:
  static inline std::weak_ptr<UIDebugPanel> inst; // the open panel

  Node m_row, m_list; // m_row is copied for each row of m_list
};

// The next two panels show lists that the battle fills on request; see BattleEventCenter.
struct UIDebugRuntimeBuffs : UIDebugPanel {
  static void Show(const std::vector<RuntimeBuffs>& list);
  void Bind() override { BindList("Txt"); }
  void OnAwake(std::vector<RuntimeBuffs> list);
};
struct UIDebugRuntimeSkills : UIDebugPanel {
  static void Show(const std::vector<RuntimeSkills>& list);
  void Bind() override { BindList("Txt"); }
  void OnAwake(std::vector<RuntimeSkills> list);
};

struct UIDebugSkill : UIDebugPanel {
  static void Show();
  void Bind() override { BindList("Btn"); }
  void OnAwake();
};
