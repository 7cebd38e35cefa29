// A hero's card, owned or not. It follows what happens to him.
#pragma once

#include "game/ui/model/ui_object.h"

struct ItemChangeData;

struct UIHeroIcon : UIObject {
  enum Flags {
    Plain = 0,
    Debris = 1,  // how many pieces the next star needs
    Weak = 2,    // how tired the expedition has made him, in place of his name
    Endless = 4, // his level and gun in the endless mode, if he is there
  };
  // A tap does `onClick`, with his item.
  static std::shared_ptr<UIHeroIcon> Create(Node parent, int heroItemId, engine::Handler<int> onClick = {},
                                            int flags = Plain);

  int ItemId = 0;
  bool Unlock = false; // he is the player's

  void Refresh(int heroItemId);
  void SetSelected(bool selected) { m_select->SetActive(selected); }
  void SetRed(bool on) { m_upArrow->SetActive(on); } // he can be improved
  void SetClick(engine::Handler<int> onClick);

  void Bind() override;
  void OnAwake();
  void OnAwake(int heroItemId, const engine::Handler<int>& onClick, int flags);

private:
  void RefreshName();
  bool RefreshEndless();
  void RefreshDebris();
  void OnUpgraded(int heroItemId);
  void OnItemChange(const ItemChangeData& data);

  int m_flags = Plain;
  int m_piece = 0; // item of which his stars are made
  engine::Handler<int> m_onClick;
  Ref<UIButton> m_btn;
  Ref<UIRarityBg> m_rarity;
  Ref<UIStar> m_star;
  Ref<UIText> m_txtName, m_txtLevel;
  Ref<UIElement> m_select, m_upArrow, m_levelBg, m_lock, m_debris, m_purchaseMark, m_endless;
  Node m_modelSlot, m_model;
};
