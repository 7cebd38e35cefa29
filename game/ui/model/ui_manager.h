// Shows windows and widgets on seven layers, and queued popups one after another.
#pragma once

#include "game/ui/model/ui_object.h"

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

// From back to front. Leaving a scene clears all layers except `splash` and `loading`.
enum class UILayer : int { splash, main, view, viewTop, tips, guide, loading };
NAMES(UILayer, splash, main, view, viewTop, tips, guide, loading)

struct UIManager : engine::SharedTaskOwner {
  ~UIManager() override;
  void Init();
  void Update(float deltaTime);

  // Opens a window from the template registered for its class, and passes `args` to its OnAwake. Returns null and logs
  // an error if the template is missing. A class with `static constexpr bool keepsTemplateOpacity = true` keeps the
  // opacity of its template.
  template<class T, class... Args> std::shared_ptr<T> ShowWindow(UILayer layer, const Args&... args) {
    return ShowWidget<T>(GetLayerRect(layer), args...);
  }
  // Like ShowWindow, but adds the object as the last child of any node.
  template<class T, class... Args> std::shared_ptr<T> ShowWidget(engine::Node parent, const Args&... args) {
    const auto object = std::make_shared<T>();
    if (!BindTemplate(object, windowTemplate<T>, parent)) return nullptr;
    object->awake([&] { object->OnAwake(args...); });
    constexpr bool keepsOpacity = requires { T::keepsTemplateOpacity; };
    Show(object, keepsOpacity);
    return object;
  }

  engine::Node GetLayerRect(UILayer layer) const;
  void CloseAbove(UILayer layer); // clears all layers in front of `layer` except `loading`
  void OnSceneLeave() { CloseAbove(UILayer::splash); }
  void Clear(); // clears all layers and the popup queue

  // Popups that are shown one at a time and never during a battle. The task returned by `show` must end when the popup
  // has closed; then the next one opens.
  using Popup = std::function<engine::Task<>()>;
  void AddToQueue(Popup show, bool first = false); // `first` puts it at the front of the queue
  void TryNextQueue();                             // opens the next popup unless one is open

private:
  struct QueueGuard;
  engine::Task<> ShowQueueSoon();
  engine::Task<> ShowQueue();
  bool BindTemplate(const std::shared_ptr<UIObject>& object, std::string_view path, engine::Node parent);
  void Show(const std::shared_ptr<UIObject>& object, bool keepHidden);
  void ClearLayer(UILayer layer);

  engine::Scope lobbyScope_ = engine::Scope::current(); // for tasks that end with the lobby
  std::array<engine::Node, 7> layers_;
  std::vector<std::shared_ptr<UIObject>> objects_; // oldest first
  std::deque<Popup> queue_;
  bool queueLock_ = false; // a queued popup is open
};
