// Offers three talents, picked at random, of which the player learns one. The player can pay for a new selection.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct UITalentIcon;

struct UITalentChoose : UIObject {
  static Task<int> Show(); // shows the latest three random talents; returns the id of the one that the player learns

  void Bind() override;
  void OnAwake(const CompletionSource<int>& answer);

private:
  Task<> Refresh();
  Task<> DoAni(std::shared_ptr<UITalentIcon> icon, int steps); // spins the icon through random talents
  void RefreshBtn();
  void DoSelect(int id);
  void DrawForDiamonds();
  Task<> OnClickAd();
  void OnRedrawn(int result);

  CompletionSource<int> m_answer;
  bool m_spinning = false, m_skip = false, m_busy = false; // m_skip ends the animation early
  int m_curAdCount = 0;                                    // ads watched since the window was opened; one is allowed
  Ref<UIElement> m_grid, m_mid, m_bottom;                  // m_mid and m_bottom appear after the animation
  Ref<UIButton> m_btnDiamond, m_btnAd;
  std::vector<std::shared_ptr<UITalentIcon>> m_icons;
};
