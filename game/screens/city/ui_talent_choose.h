// Three subjects on the blackboard spin and stop; the player learns one of them.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct UITalentIcon;

struct UITalentChoose : UIObject {
  static Task<int> Show(); // what was drawn last; the one that he has learned

  void Bind() override;
  void OnAwake(const CompletionSource<int>& answer);

private:
  Task<> Refresh();
  Task<> DoAni(std::shared_ptr<UITalentIcon> icon, int steps);
  void RefreshBtn();
  void DoSelect(int id);
  void DrawForDiamonds();
  Task<> OnClickAd();
  void DrawnAgain(int result);

  CompletionSource<int> m_answer;
  bool m_inAni = false, m_skip = false, m_busy = false;
  int m_curAdCount = 0; // one in each opening
  Ref<UIElement> m_grid, m_mid, m_bottom;
  Ref<UIButton> m_btnDiamond, m_btnAd;
  std::vector<std::shared_ptr<UITalentIcon>> m_icons;
};
