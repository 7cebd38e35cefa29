// A page with a ladder of rewards in three columns, the first of them everybody's: what the pass and the fund have in
// common.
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

// A rung: its level, how far it is to the next one, and what the columns give.
struct UIRewardTrackItem : UIObject {
  void Refresh();

  void Bind() override;
  void OnAwake(int level);

protected:
  struct Cell {
    ItemStruct reward;
    int rarity = 0;      // of its frame; 0: that of the reward
    bool isOpen = false; // its column is the player's
    bool canGet = false, hasGet = false;
  };
  static constexpr float kNoNextItem = -1; // no rung follows
  virtual Cell GetCell(int column) const = 0;
  virtual float GetProgress() const = 0; // to the next rung, or kLast
  virtual RpcResult Claim(int column) = 0;

  int Id = 0;

private:
  void OnClick(int column);

  Ref<UIText> m_txtLevel;
  Ref<UISlider> m_slider;
  Ref<UIElement> m_rewardGrid;
  std::vector<std::shared_ptr<UIRewardIcon>> m_rewardItems; // by column
};

struct UIRewardTrack : UIObject {
  void Bind() override;

protected:
  struct Offer {
    bool isOpen = false;
    std::string price;
  };
  virtual Offer GetOffer(int column) const = 0; // of the second and third one
  virtual void OnClickOffer(int column) = 0;
  virtual RpcResult ClaimAll() = 0;
  virtual bool NeedRedTips() const = 0;

  void Open(EModule module, std::string_view desc); // what stands above the ladder
  template<class Make> void Fill(std::vector<int> levels, Make make) {
    m_rows.Fill(m_grid, std::move(levels), [this, make](int level) { return make(m_grid->node, level); });
  }
  virtual void RefreshButtons(); // and what else belongs to no rung
  void RefreshAll();

private:
  void OnRedTip(EModule module);

  EModule m_module{};
  struct Column {
    Ref<UIButton> button;
    Ref<UIElement> title;
  };
  std::array<Column, 2> m_columns;
  Ref<UIElement> m_red, m_grid;
  ListFill m_rows;
  std::shared_ptr<UICurrency> m_currency;
};
