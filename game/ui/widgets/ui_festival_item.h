// A level of the festival's reward track: progress to the next level, and the rewards of the three columns.
#pragma once

#include "game/ui/widgets/ui_reward_icon.h"

#include <vector>

struct UIFestivalItem : UIObject {
  static std::shared_ptr<UIFestivalItem> Create(Node parent, int level);
  void Refresh();

  void Bind() override;
  void OnAwake(int level);

private:
  void RefreshIcons();
  void Claim(int column);
  Task<> OnClickBuy();

  int Id = 0; // the level
  Ref<UIText> m_txtLevel;
  Ref<UISlider> m_slider;
  // m_btnLine holds the button that buys the next level.
  Ref<UIElement> m_rewardGrid, m_btnLine, m_notReached;
  Ref<UIButton> m_btnUnlock;
  std::vector<std::shared_ptr<UIRewardIcon>> m_rewardItems; // one per EFestivalType: free, mid, plus
};

// The box after the last level, which can be opened repeatedly.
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
