// The icon of an item: a reward, a price or an entry of the bag. A tap shows details. Items have a frame in the colour
// of their rarity, hero and gun pieces a card, chips their own frame.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

struct ItemsDeploy;

struct UIRewardIcon : UIObject {
  enum Flags {
    Plain = 0,
    Claimed = 1,         // shows a check mark
    AtFront = 2,         // inserts the icon before its siblings
    WithHeroGunName = 4, // names heroes and guns
    Small = 8,           // uses the small template UIRewardIconCube
    WithName = 16,       // names all items
    WithUnlockText = 32, // adds "unlocked" to modules and skill classes
  };
  // A tap calls `onClick`, or shows details if that is empty.
  static std::shared_ptr<UIRewardIcon> Create(Node parent, const ItemStruct& data, engine::Handler<> onClick = {},
                                              int flags = Plain);

  static bool IsUnlock(const ItemStruct& item);    // whether the item unlocks a module or a skill class
  static void ShowDetails(const ItemStruct& item); // opens a popup or a bubble

  void SetRed(bool on) { m_Red->SetActive(on); }     // shows or hides the red dot
  void SetLock(bool on) { m_lock->SetActive(on); }   // shows or hides the padlock
  void SetGet(bool on) { m_iconGet->SetActive(on); } // shows or hides the check mark of claimed rewards
  void SetRarity(int rarity);
  void HideCount();
  void SetOnClick(engine::Handler<> onClick) { m_onClick = std::move(onClick); } // empty: a tap shows details

  void Bind() override;
  void OnAwake(const ItemStruct& data, const engine::Handler<>& onClick, int flags);

private:
  void ShowChip();
  // Shows the placeholder for a chip that will be picked at random.
  void ShowUnknownChip();
  void ShowNameAndCount(int flags);

  ItemStruct m_data;
  const ItemsDeploy* m_dp = nullptr; // table row of the item
  engine::Handler<> m_onClick;
  Ref<UIRarityBg> m_bgNormal;
  Ref<UIElement> m_bgCard, m_chipRoot, m_iconGet, m_Red, m_lock;
  Ref<UIImage> m_iconNormal, m_iconCard, m_chipIcon, m_chipRarity;
  Ref<UIText> m_txtCount, m_txtName;
};

struct UIRewardIconCube : UIRewardIcon {}; // the same icon with a smaller template
