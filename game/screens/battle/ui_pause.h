// A break in the battle: what the hero has become, and the ways on and out.
#pragma once

#include "game/ui/model/list_fill.h"

struct SceneFight;

struct UIPause : UIObject {
  // Windows at the end of a fight open it just for reading, without a way out of the fight. There is one at a time.
  static void Show(const std::shared_ptr<SceneFight>& fight, bool hideExit);

  void Bind() override;
  void OnAwake(const std::shared_ptr<SceneFight>& fight, bool hideExit);
  void OnDispose() override;

private:
  Task<> ShowHero(std::shared_ptr<SceneFight> fight);
  Task<> Exit();

  static inline std::weak_ptr<UIPause> inst;

  std::weak_ptr<SceneFight> m_sceneFight;
  bool m_asking = false; // whether he really wants to leave
  ListFill m_skillTrees, m_attrLabels, m_attrLabels2, m_chipLabels, m_heroLabels;
};
