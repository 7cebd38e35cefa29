// Fills a list over several frames, to keep each frame short. Calling Fill again cancels the running fill and closes
// the old entries.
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
  int waitTime = 20; // milliseconds between two animated entries
  // Number of entries that appear one by one with an animation. Later entries are below the visible part, so several of
  // them are created per frame.
  int animatedCount = 12;
  bool onDemand = false; // creates entries far below only when the player scrolls towards them; for hundreds of entries
};

class ListFill {
public:
  // `make` returns the entry of an item, or null to skip the item. Items are copied, because the player's data may
  // change meanwhile. The task returns true when the list is complete, false if Fill was called again or the window
  // closed.
  template<class Item, class Make>
  engine::Task<bool> Fill(engine::Ref<UIElement> grid, std::vector<Item> items, Make make,
                          ListFillOptions options = {}) {
    const std::size_t count = items.size();
    return Run(Restart(), grid, count, options, [items = std::move(items), make = std::move(make)](std::size_t i) {
      return std::shared_ptr<UIObject>(make(items[i]));
    });
  }
  void Clear() { Restart(); }

  // Returns the open entries created so far.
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
