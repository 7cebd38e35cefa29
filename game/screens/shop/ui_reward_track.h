// Base classes for windows with a reward track: levels with rewards in one free and two paid columns. Used by the
// season pass and the fund.
#pragma once

#include "game/meta/data/enums.h"
#include "game/meta/data/item_struct.h"
#include "game/ui/model/list_fill.h"
#include "game/ui/model/ui_object.h"

#include <array>
#include <string>
#include <vector>

enum class EModule : int;
struct UICurrency;
struct UIRewardIcon;

// A level of the track: progress to the next level, and the reward of each column.
struct UIRewardTrackItem : UIObject {
  void Refresh();

  void Bind() override;
  void OnAwake(int level);

protected:
  struct Cell {
    ItemStruct reward;
    int rarity = 0;                      // colour of the frame; 0: the rarity of the reward
    bool isUnlocked = false;             // the column is free, or the player has bought it
    bool canGet = false, hasGet = false; // ready to claim, and already claimed
  };
  static constexpr float kNoNextItem = -1; // progress of the last level
  virtual Cell GetCell(int column) const = 0;
  virtual float GetProgress() const = 0; // progress to the next level, 0 to 1
  virtual RpcResult Claim(int column) = 0;

  int Id = 0; // the level

private:
  void OnClick(int column);

  Ref<UIText> m_txtLevel;
  Ref<UISlider> m_slider; // progress to the next level
  Ref<UIElement> m_rewardGrid;
  std::vector<std::shared_ptr<UIRewardIcon>> m_rewardItems; // one per column
};

struct UIRewardTrack : UIObject {
  void Bind() override;

protected:
  struct Offer {
    bool isUnlocked = false; // the player has bought the column
    std::string price;
  };
  virtual Offer GetOffer(int column) const = 0; // for column 1 or 2; column 0 is free
  virtual void OnClickOffer(int column) = 0;
  virtual RpcResult ClaimAll() = 0;
  virtual bool NeedRedTips() const = 0; // whether the claim button shows a red dot

  void Init(EModule module, std::string_view desc); // fills the texts above the track
  template<class Make> void Fill(std::vector<int> levels, Make make) {
    m_rows.Fill(m_grid, std::move(levels), [this, make](int level) { return make(m_grid->node, level); });
  }
  virtual void RefreshButtons(); // updates everything except the levels
  void RefreshAll();

private:
  void OnRefreshRedTip(EModule module);

  EModule m_module{};
  struct Column {
    Ref<UIButton> button;
    Ref<UIElement> title;
  };
  std::array<Column, 2> m_columns;
  Ref<UIElement> m_red, m_grid; // m_red: red dot of the claim button
  ListFill m_rows;
  std::shared_ptr<UICurrency> m_currency;
};
