// Presents a new hero or gun, or a hero's new star.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIRewardHeroGun : UIObject {
  // The task ends when the window has closed. `isFirst` puts the window at the front of the popup queue. If `star` is
  // above 0, the window presents the hero's new star.
  static Task<> Show(int itemId, bool isFirst, int star);

  void Bind() override;
  void OnAwake(int itemId, int star, const CompletionSource<>& closed);
  void OnDispose() override { m_closed.set(); }
  bool isReward() const override { return true; }

private:
  void ShowNew(int itemId);
  void ShowStar(int heroItemId, int star);
  Task<> PlayEntrance(int star);

  CompletionSource<> m_closed;
  Node m_figure; // the hero's model or the gun's picture
};
