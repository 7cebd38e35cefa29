// The card of a hero, owned or locked. Updates itself when the hero changes.
#pragma once

#include "game/ui/model/ui_object.h"

struct ItemChangeData;

struct UIHeroIcon : UIObject {
  enum Flags {
    Plain = 0,
    Debris = 1,  // shows the pieces needed for the next star
    Weak = 2,    // replaces the name by the hero's fatigue in the expedition
    Endless = 4, // replaces the name by level and gun if the hero is in the endless run
  };
  // `onClick` gets the item id.
  static std::shared_ptr<UIHeroIcon> Create(Node parent, int heroItemId, engine::Handler<int> onClick = {},
                                            int flags = Plain);

  int ItemId = 0;
  bool Unlock = false; // the player owns the hero

  void Refresh(int heroItemId);
  void SetSelected(bool selected) { m_select->SetActive(selected); }
  void SetRed(bool on) { m_upArrow->SetActive(on); } // shows the arrow that marks a possible upgrade
  void SetClick(engine::Handler<int> onClick);

  void Bind() override;
  void OnAwake();
  void OnAwake(int heroItemId, const engine::Handler<int>& onClick, int flags);

private:
  void RefreshName();
  bool RefreshEndless();
  void RefreshDebris(); // updates m_pieceBar
  void OnUpgraded(int heroItemId);
  void OnItemChange(const ItemChangeData& data);

  int m_flags = Plain;
  int m_pieceItemId = 0; // item id of the pieces that raise the hero's stars
  engine::Handler<int> m_onClick;
  Ref<UIButton> m_btn;
  Ref<UIRarityBg> m_rarity;
  Ref<UIStar> m_star;
  Ref<UIText> m_txtName, m_txtLevel;
  // m_endless shows the hero's level and gun in the endless run.
  Ref<UIElement> m_select, m_upArrow, m_levelBg, m_lock, m_pieceBar, m_purchaseMark, m_endless;
  Node m_modelSlot, m_model;
};
