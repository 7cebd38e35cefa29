// A rung of the festival's ladder: how far it is to the next one, and what the three columns give.
#pragma once

#include "game/ui/widgets/ui_reward_icon.h"

#include <vector>

struct UIFestivalItem : UIObject {
  static std::shared_ptr<UIFestivalItem> Create(Node parent, int id); // its level
  void Refresh();

  void Bind() override;
  void OnAwake(int id);

private:
  void RefreshIcons();
  void Claim(int column);
  Task<> OnClickBuy();

  int Id = 0;
  Ref<UIText> m_txtLevel;
  Ref<UISlider> m_slider;
  Ref<UIElement> m_rewardGrid, m_btnLine, m_off;
  Ref<UIButton> m_btnUnlock;
  std::vector<std::shared_ptr<UIRewardIcon>> m_rewardItems; // by column
};

// The box above the ladder.
struct UIFestivalBox : UIObject {
  static std::shared_ptr<UIFestivalBox> Create(Node parent);
  void Refresh();

  void Bind() override;
  void OnAwake();

private:
  Ref<UISlider> m_slider;
  Ref<UIText> m_sliderText, m_desc;
  Ref<UIButton> m_btnOpen;
  Ref<UIElement> m_btnOpenRed;
};
