// An item wherever one is shown: a reward, a price, a part of the bag. Things lie in the frame of their rarity, pieces
// of heroes and guns on a card, chips in a frame of their own. A tap tells more about it.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/ui_object.h"

struct ItemsDeploy;

struct UIRewardIconArgs {
  engine::Handler<> onClick = {}; // instead of telling more
  bool hasGet = false;            // taken already
  bool atFirst = false;           // before the others in its list
  bool showName = false;          // of heroes and guns
  bool useCube = false;           // the small one
};

struct UIRewardIcon : UIObject {
  static std::shared_ptr<UIRewardIcon> Create(Node parent, const ItemStruct& data, const UIRewardIconArgs& args = {});

  void SetRed(bool on) { m_Red->SetActive(on); }
  void SetLock(bool on) { m_lock->SetActive(on); }
  void SetGet(bool on) { m_iconGet->SetActive(on); }
  void SetRarity(int rarity);
  void HideCount();
  void SetOnClick(engine::Handler<> onClick) { m_onClick = std::move(onClick); } // none: it tells more

  void Bind() override;
  void OnAwake(const ItemStruct& data, const UIRewardIconArgs& args);

private:
  void ShowChip();
  void ShowRandomChip();
  void ShowCard();
  void ShowFramed();
  void ShowNameAndCount(bool name);
  void TellMore() const;
  Task<> FitCard();

  ItemStruct m_data;
  const ItemsDeploy* m_dp = nullptr;
  engine::Handler<> m_onClick;
  Ref<UIRarityBg> m_bgNormal;
  Ref<UIElement> m_bgCard, m_chipRoot, m_iconGet, m_Red, m_lock;
  Ref<UIImage> m_iconNormal, m_iconCard, m_chipIcon, m_chipRarity;
  Ref<UIText> m_txtCount, m_txtName;
};

struct UIRewardIconCube : UIRewardIcon {};
