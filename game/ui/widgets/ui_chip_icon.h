// Chips: one that the player owns, a slot of the suit that his heroes wear, or a word of the collection. All follow
// what happens to the chips.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

#include <vector>

struct ChipListDeploy;

enum class EChipIconType : int { Bag, Library, Slot };

// The number of a suit that wears the chip.
struct UIChipIconSuit : UIObject {
  static std::shared_ptr<UIChipIconSuit> Create(Node parent, int id);
  void Bind() override { m_txtName = findText("Text"); }
  void OnAwake(int id);

private:
  Ref<UIText> m_txtName;
};

// A line that says what a word does.
struct UIChipLabel : UIObject {
  static std::shared_ptr<UIChipLabel> Create(Node parent, int id);
  void Bind() override;
  void OnAwake(int id);

private:
  Ref<UIText> m_txtName;
  Ref<UIImage> m_icon, m_rarity;
};

struct UIChipIcon : UIObject {
  using Click = engine::Handler<int>;
  static std::shared_ptr<UIChipIcon> CreateBag(Node parent, const ItemStruct& chipData, Click onClick = {},
                                               bool bRed = true); // clicked with its eid
  static std::shared_ptr<UIChipIcon> CreateSlot(Node parent, int slotId, Click onClick = {});
  static std::shared_ptr<UIChipIcon> CreateLib(Node parent, int dpId);

  void SetRed(bool on) { m_red->SetActive(on); }
  void Refresh();

  struct Args {
    EChipIconType from{};
    int slotId = 0, dpId = 0; // a word
    ItemStruct data;
    bool bRed = false;
    Click onClick;
  };
  void Bind() override;
  void OnAwake(const Args& args);

private:
  void RefreshBag();
  void RefreshSlot();
  void RefreshLib();
  void ShowWord(const ChipListDeploy* word); // none: an empty frame
  void ShowSuits();
  void SetClick(int with);

  void OnLockChange(int eid);
  void OnEquippingChange(int eid);
  void OnSlotChange(int slotId);
  void OnReset(int eid);

  Args m_args;
  Ref<UIButton> m_btn;
  Ref<UIImage> m_icon, m_iconRarity;
  Ref<UIText> m_txtName;
  Ref<UIElement> m_red, m_suitGrid, m_lockCenter, m_lockUp;
  std::vector<std::shared_ptr<UIChipIconSuit>> m_suitIcons;
};
