// An item wherever one is shown: a reward, a price, a part of the bag. Things lie in the frame of their rarity, pieces
// of heroes and guns on a card, chips in a frame of their own. A tap tells more about it.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

struct ItemsDeploy;

struct UIRewardIcon : UIObject {
  enum Flags {
    Plain = 0,
    Claimed = 1,         // taken already
    AtFront = 2,         // before the others in its list
    WithHeroGunName = 4, // heroes and guns say who they are
    Cube = 8,            // the small one
    WithName = 16,       // everything says what it is
    WithUnlockText = 32, // what opens with it says so
  };
  // A tap does `onClick`, or tells more when there is none.
  static std::shared_ptr<UIRewardIcon> Create(Node parent, const ItemStruct& data, engine::Handler<> onClick = {},
                                              int flags = Plain);

  static bool IsUnlock(const ItemStruct& item);    // a part of the game, or skills
  static void ShowDetails(const ItemStruct& item); // in a popup or a bubble

  void SetRed(bool on) { m_Red->SetActive(on); }
  void SetLock(bool on) { m_lock->SetActive(on); }
  void SetGet(bool on) { m_iconGet->SetActive(on); }
  void SetRarity(int rarity);
  void HideCount();
  void SetOnClick(engine::Handler<> onClick) { m_onClick = std::move(onClick); } // none: it tells more

  void Bind() override;
  void OnAwake(const ItemStruct& data, const engine::Handler<>& onClick, int flags);

private:
  void ShowChip();
  void ShowRandomChip();
  void ShowNameAndCount(int flags);

  ItemStruct m_data;
  const ItemsDeploy* m_dp = nullptr;
  engine::Handler<> m_onClick;
  Ref<UIRarityBg> m_bgNormal;
  Ref<UIElement> m_bgCard, m_chipRoot, m_iconGet, m_Red, m_lock;
  Ref<UIImage> m_iconNormal, m_iconCard, m_chipIcon, m_chipRarity;
  Ref<UIText> m_txtCount, m_txtName;
};

struct UIRewardIconCube : UIRewardIcon {};
