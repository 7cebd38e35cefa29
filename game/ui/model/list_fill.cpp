#include "game/ui/model/list_fill.h"

#include <chrono>

using namespace engine;

namespace {
constexpr std::chrono::milliseconds kFrameBudget{2}; // time per frame for entries that are not visible yet
constexpr std::size_t kScrollCheckInterval = 25; // with `onDemand`: entries between two checks of the scroll position

bool isFarBelow(Node entry) { return entry.worldPosition().y < ui.worldPosition().y - 1.5f * ui.height(); }
} // namespace

std::shared_ptr<ListFill::State> ListFill::Restart() {
  m_state->stop.cancel();
  for (const auto& entry : m_state->entries) entry->close();
  m_state = std::make_shared<State>();
  return m_state;
}

Task<bool> ListFill::Run(std::shared_ptr<State> state, Ref<UIElement> grid, std::size_t count, ListFillOptions options,
                         Make make) {
  if (!grid) co_return false; // the window has closed
  const Ref<Grid> gridLayout = grid->node.get<Grid>();
  // reserves the final size, so that nothing moves while entries are added
  if (gridLayout) gridLayout->reserveCells(static_cast<int>(count));
  auto frameBegan = std::chrono::steady_clock::now();
  for (std::size_t i = 0; i < count; ++i) {
    if (!grid) co_return false;
    const std::shared_ptr<UIObject> entry = make(i);
    if (!entry) continue;
    state->entries.push_back(entry);
    if (static_cast<int>(i) < options.animatedCount) {
      const bool cancelled =
          co_await UIAniHelper::WaitListItemAni(entry, grid, options.ani, options.waitTime, state->stop);
      if (cancelled) co_return false;
      frameBegan = std::chrono::steady_clock::now();
    } else if (std::chrono::steady_clock::now() - frameBegan > kFrameBudget ||
               (options.onDemand && i % kScrollCheckInterval == 0)) {
      do {
        const bool cancelled = co_await frames(1, state->stop);
        if (cancelled) co_return false;
      } while (options.onDemand && !entry->disposed && isFarBelow(entry->root->node));
      frameBegan = std::chrono::steady_clock::now();
    }
  }
  if (gridLayout) gridLayout->reserveCells(0);
  co_return true;
}
