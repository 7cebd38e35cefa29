// For developers: the buffs and skills that the heroes have right now, and all skills for the taking. The battle stands
// still meanwhile.
#pragma once

#include "game/shell/data_transfer.h"
#include "game/ui/model/ui_object.h"

#include <vector>

struct UIDebugPanel : UIObject {
  void OnDispose() override;

protected:
  template<class T, class... Args> static void Open(const Args&... args); // one panel at a time
  void BindList(std::string_view row);                                    // what its rows are copied from
  Node AddRow(std::string_view text) const;

private:
  static inline std::weak_ptr<UIDebugPanel> inst;

  Node m_row, m_list;
};

// The battle fills both lists when it is asked for them.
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
