// Icons for chips: a chip in the bag, a slot of the current suit (the set of chips that all heroes use), or an entry of
// the collection. They update themselves when chips change.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

#include <vector>

struct ChipListDeploy;

enum class EChipIconType : int { Bag, Library, Slot };

// Shows the number of a suit that uses the chip.
struct UIChipIconSuit : UIObject {
  static std::shared_ptr<UIChipIconSuit> Create(Node parent, int suitNumber);
  void Bind() override { m_txtName = findText("Text"); }
  void OnAwake(int suitNumber);

private:
  Ref<UIText> m_txtName;
};

// A row with the description of a chip effect.
struct UIChipLabel : UIObject {
  static std::shared_ptr<UIChipLabel> Create(Node parent, int effectId);
  void Bind() override;
  void OnAwake(int effectId);

private:
  Ref<UIText> m_txtName;
  Ref<UIImage> m_icon, m_rarity;
};

struct UIChipIcon : UIObject {
  // Called with the eid (inventory id) of a chip in the bag, or with the id of a slot.
  using Click = engine::Handler<int>;
  static std::shared_ptr<UIChipIcon> CreateBag(Node parent, const ItemStruct& chipData, Click onClick = {},
                                               bool showRedDot = true);
  static std::shared_ptr<UIChipIcon> CreateSlot(Node parent, int slotId, Click onClick = {});
  static std::shared_ptr<UIChipIcon> CreateLib(Node parent, int effectId);

  void SetRed(bool on) { m_red->SetActive(on); } // shows or hides the red dot
  void Refresh();

  struct Args {
    EChipIconType from{};     // kind of the icon
    int slotId = 0, dpId = 0; // `dpId` is a row of ChipListDeploy
    ItemStruct data;
    bool bRed = false; // shows a red dot if the chip would improve the suit
    Click onClick;
  };
  void Bind() override;
  void OnAwake(const Args& args);

private:
  void RefreshBag();
  void RefreshSlot();
  void RefreshLibraryEntry();
  void ShowEffect(const ChipListDeploy* effect); // null shows an empty frame
  void ShowSuits();
  void SetClick(int clickArgument);

  void OnLockChange(int eid);
  void OnEquippingChange(int eid);
  void OnSlotChange(int slotId);
  void OnReset(int eid);

  Args m_args;
  Ref<UIButton> m_btn;
  Ref<UIImage> m_icon, m_iconRarity;
  Ref<UIText> m_txtName;
  Ref<UIElement> m_red, m_suitGrid, m_lockCenter, m_lockUp; // m_lockCenter: locked slot, m_lockUp: locked chip
  std::vector<std::shared_ptr<UIChipIconSuit>> m_suitIcons;
};
