// The door of the Night Shift opens, and somebody or something new stands in its light; also for a hero's new star.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIRewardHeroGun : UIObject {
  // Ends when the player has seen it. A star above 0 is a hero's new one.
  static Task<> Show(int itemId, bool isFirst, int star);

  void Bind() override;
  void OnAwake(int itemId, int star, const CompletionSource<>& back);
  void OnDispose() override { m_back.set(); }

private:
  void ShowNew(int itemId);
  void ShowStar(int heroItemId, int star);
  Task<> PlayEntrance(int star);

  CompletionSource<> m_back;
  Node m_figure;
};
