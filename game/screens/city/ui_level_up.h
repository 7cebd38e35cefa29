// Shown when the player reaches a new level: claims the rewards, doubled for watching an ad.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

#include <vector>

struct UILevelUp : UIObject {
  static void ShowInQueue(int level, const std::vector<ItemStruct>& rewards);

  void Bind() override;
  void OnAwake(int level, const std::vector<ItemStruct>& rewards, const CompletionSource<>& closed);
  void OnDispose() override { m_closed.set(); }

private:
  Task<> DropStar();
  Task<> StampRewards();
  Task<> ShowButtons();
  Task<> ClaimDoubleForAd();
  void Claim(bool doubled);

  // m_levelMark: star with the level; m_grid: holds the rewards; m_btnGrid: holds the buttons
  Ref<UIElement> m_levelMark, m_grid, m_btnGrid;
  Ref<UIText> m_txtLevel;
  int m_level = 0;
  std::vector<ItemStruct> m_rewards;
  CompletionSource<> m_closed;
  bool m_busy = false;
};
