// The card of a gun, owned or locked.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIGunIcon : UIObject {
  // `onClick` gets the item id. `fromEndless` shows which hero of the endless run uses the gun.
  static std::shared_ptr<UIGunIcon> Create(Node parent, int gunItemId, engine::Handler<int> onClick = {},
                                           bool fromEndless = false);

  int GunItemId = 0;
  bool Unlock = false; // the player owns the gun

  void Refresh(int gunItemId);
  void SetSelected(bool selected) { m_select->SetActive(selected); }
  void SetRed(bool on) { m_upArrow->SetActive(on); } // shows the arrow that marks a possible upgrade
  void SetClick(engine::Handler<int> onClick);

  void Bind() override;
  void OnAwake();
  void OnAwake(int gunItemId, const engine::Handler<int>& onClick, bool fromEndless);

private:
  void RefreshEndless();
  void OnGunLevelUp(int gunItemId);

  engine::Handler<int> m_onClick;
  bool m_fromEndless = false;
  Ref<UIButton> m_btn;
  Ref<UIRarityBg> m_rarity;
  Ref<UIImage> m_icon;
  Ref<UIText> m_txtName, m_txtLevel;
  // m_endless shows which hero of the endless run uses the gun.
  Ref<UIElement> m_select, m_upArrow, m_lock, m_purchaseMark, m_endless;
};
