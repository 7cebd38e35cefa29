// Pause window: shows the hero's skills and attributes, continues the battle or leaves it.
#pragma once

#include "game/ui/model/list_fill.h"

struct SceneFight;

struct UIPause : UIObject {
  // `hideExit` leaves out the exit button, for reading the attributes after a battle. Does nothing if the window is
  // open.
  static void Show(const std::shared_ptr<SceneFight>& fight, bool hideExit);

  void Bind() override;
  void OnAwake(const std::shared_ptr<SceneFight>& fight, bool hideExit);
  void OnDispose() override;

private:
  Task<> ShowHero(std::shared_ptr<SceneFight> fight);
  Task<> Exit();

  static inline std::weak_ptr<UIPause> inst;

  std::weak_ptr<SceneFight> m_sceneFight;
  bool m_asking = false; // the exit confirmation is open
  ListFill m_skillTrees, m_attrLabels, m_otherAttrLabels, m_chipLabels, m_heroLabels;
};
