// Shows all windows and widgets, on seven layers, and queued popups one after another.
#pragma once

#include "game/ui/model/ui_object.h"

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

// From back to front. Scenes take all but the first and the last with them.
enum class UILayer : int { splash, main, view, viewTop, tips, guide, loading };
NAMES(UILayer, splash, main, view, viewTop, tips, guide, loading)

struct UIManager : engine::SharedTaskOwner {
  ~UIManager() override;
  void Init();
  void Update(float deltaTime);

  // A new window from the template of its class. The further arguments go to its OnAwake. Null, after an error line,
  // when there is no template. A class with `static constexpr bool showsItself = true` stays as hidden as it is.
  template<class T, class... Args> std::shared_ptr<T> ShowWindow(UILayer layer, const Args&... args) {
    return ShowWidget<T>(GetLayerRect(layer), args...);
  }
  // The same below any node, as its last child.
  template<class T, class... Args> std::shared_ptr<T> ShowWidget(engine::Node parent, const Args&... args) {
    const auto object = std::make_shared<T>();
    if (!Make(object, windowTemplate<T>, parent)) return nullptr;
    object->awake([&] { object->OnAwake(args...); });
    Show(
        object, requires { T::keepsTemplateOpacity; });
    return object;
  }

  engine::Node GetLayerRect(UILayer layer) const;
  void CloseAbove(UILayer layer); // what lies in front of it, but for the loading screen
  void OnSceneLeave() { CloseAbove(UILayer::splash); }
  void Clear(); // all layers and the queue

  // Popups that must not lie on each other, and never on a battle. `show` ends when the popup has closed; then the
  // next one opens.
  using Popup = std::function<engine::Task<>()>;
  void AddToQueue(Popup show, bool first = false);
  void TryNextQueue();

private:
  struct QueueGuard;
  engine::Task<> ShowQueueSoon();
  engine::Task<> ShowQueue();
  bool Make(const std::shared_ptr<UIObject>& object, std::string_view path, engine::Node parent);
  void Show(const std::shared_ptr<UIObject>& object, bool keepHidden);
  void ClearLayer(UILayer layer);

  engine::Scope lobby_ = engine::Scope::current();
  std::array<engine::Node, 7> layers_;
  std::vector<std::shared_ptr<UIObject>> objects_; // by age
  std::deque<Popup> queue_;
  bool queueLock_ = false; // one of them is open
};
