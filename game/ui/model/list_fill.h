// One list of a window: its entries come one after another, so that no frame makes them all. Filling it again calls off
// the filling before and closes the old entries.
//
//   m_list.Fill(m_grid, items, [this](const ItemStruct& item) { return UIRewardIcon::Create(m_grid->node, item); });
#pragma once

#include "game/ui/motion/ui_ani_helper.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

struct ListFillOptions {
  EAniList ani = EAniList::Scale;
  int waitTime = 20;      // ms from one entry to the next
  int animatedCount = 12; // those behind them stand below the edge: they come without an animation, many in a frame
  bool onDemand = false;  // for hundreds: those far below come when the player scrolls towards them
};

class ListFill {
public:
  // `make` gives the entry of an item, null for none. The items are copied: the record may change meanwhile. True when
  // all have come, false when the list was filled again or its window has closed.
  template<class Item, class Make>
  engine::Task<bool> Fill(engine::Ref<UIElement> grid, std::vector<Item> items, Make make,
                          ListFillOptions options = {}) {
    const std::size_t count = items.size();
    return Run(Restart(), grid, count, options, [items = std::move(items), make = std::move(make)](std::size_t i) {
      return std::shared_ptr<UIObject>(make(items[i]));
    });
  }
  void Clear() { Restart(); }

  // What has come so far.
  template<class T = UIObject> std::vector<std::shared_ptr<T>> Entries() const {
    std::vector<std::shared_ptr<T>> entries;
    for (const auto& entry : m_state->entries)
      if (!entry->disposed) entries.push_back(std::static_pointer_cast<T>(entry));
    return entries;
  }

private:
  struct State {
    engine::CancelToken stop;
    std::vector<std::shared_ptr<UIObject>> entries;
  };
  using Make = std::function<std::shared_ptr<UIObject>(std::size_t)>;
  std::shared_ptr<State> Restart();
  static engine::Task<bool> Run(std::shared_ptr<State> state, engine::Ref<UIElement> grid, std::size_t count,
                                ListFillOptions options, Make make);

  std::shared_ptr<State> m_state = std::make_shared<State>();
};
