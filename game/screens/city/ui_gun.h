// Gun page: lists all guns and shows the selected one.
#pragma once

#include "game/screens/city/ui_card_page.h"

struct UIUnlockInfo;

struct UIGun : UICardPage {
  UIGun();

  bool NeedRedTip() override;
  void SelectGun(int gunItemId, bool force = false);

  void Bind() override;
  void OnAwake();

private:
  int SelectedForMissions() const override;
  void Select(int itemId, bool force) override { SelectGun(itemId, force); }
  void RefreshList() override;
  void RefreshIconsReds() override;
  Task<RpcResult> Purchase(int itemId) override;
  void PlayIconAni();

  float m_iconRestX = 0; // x of the icon after its slide
  ListFill m_attrs;
  Ref<UIElement> m_content, m_attrGrid;
  Ref<UIImage> m_icon;
  Ref<UIText> m_level;
  Ref<UIButton> m_btnLevelUp;
  std::shared_ptr<UIUnlockInfo> m_unlockInfo;
};
