// Presents a new hero or gun, or a hero's new star.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIRewardHeroGun : UIObject {
  // The task ends when the window has closed. A `star` above 0 presents that star instead of the hero.
  static Task<> Show(int itemId, bool isFirst, int star);

  void Bind() override;
  void OnAwake(int itemId, int star, const CompletionSource<>& closed);
  void OnDispose() override { m_closed.set(); }

private:
  void ShowNew(int itemId);
  void ShowStar(int heroItemId, int star);
  Task<> PlayEntrance(int star);

  CompletionSource<> m_closed;
  Node m_figure;
};
