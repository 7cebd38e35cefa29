#include "game/ui/model/ui_manager.h"

#include "engine/base/log.h"
#include "engine/draw/atlas.h"
#include "engine/draw/pages.h"
#include "engine/draw/renderer.h"
#include "engine/scene/tween.h"
#include "engine/ui/pointers.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/scene_base.h"
#include "game/shell/screen_scale_helper.h"
#include "game/ui/model/ui_touch_manager.h"

#include <algorithm>
#include <optional>
#include <span>

using namespace engine;

namespace {

constexpr float kQueueDelay = 0.1f; // seconds; popups requested together are all queued before the first one opens
constexpr float kPopInTime = 0.22f; // seconds until a window has reached its full size
// Seconds until a reward that follows another one accepts taps. Four steady taps a second then close one after the
// other, while a double tap closes only one.
constexpr float kNextRewardTime = 0.18f;

constexpr UILayer kPopupLayers[] = {UILayer::view, UILayer::viewTop, UILayer::tips};

// Returns false during a battle and while scenes change.
bool popupsMayOpen() {
  const SceneBase* scene = SceneBase::Current.get();
  return scene && scene->sceneName != ScenePath::FightScene;
}

// Ignores taps until the window is open, because the second tap of a double tap was meant for the screen below. While
// its pictures are loading, the player can't see the window yet.
Task<> blockInputWhileOpening(Node window, float seconds) {
  window.setInteractive(false);
  co_await waitReal(seconds);
  while (keepsFrame()) co_await frames(1);
  if (window) window.setInteractive(true);
}

// Blocks input on all layers while it exists. Used just before a popup opens, so that a double tap doesn't buy twice.
class InputBlocker {
public:
  explicit InputBlocker(std::span<const Node> layers) : layers_(layers.begin(), layers.end()) { add(1); }
  ~InputBlocker() { add(-1); }
  InputBlocker(const InputBlocker&) = delete;
  InputBlocker& operator=(const InputBlocker&) = delete;

private:
  void add(int change) const {
    static int blockCount = 0; // shared: several popups may be about to open
    blockCount += change;
    for (const Node layer : layers_)
      if (layer) layer.setInteractive(blockCount == 0);
  }
  std::vector<Node> layers_;
};

} // namespace

UIManager::~UIManager() {
  for (const auto& object : objects_) object->detach();
}

void UIManager::Init() {
  if (ScreenScaleHelper::Inst) layers_ = ScreenScaleHelper::Inst->Layers();
  UITouchManager::Init();
}

Node UIManager::GetLayerRect(UILayer layer) const {
  const Node found = layers_[static_cast<std::size_t>(layer)];
  if (!found) Dbg::LogError("get layer rect error, layer:" + std::string(enumName(layer)));
  return found;
}

void UIManager::Update(float deltaTime) {
  UITouchManager::update(deltaTime);
  std::erase_if(objects_, [](const auto& object) { return object->disposed; });
  // By index, because windows opened during this loop are updated in the same frame.
  for (std::size_t i = 0; i < objects_.size(); ++i) {
    const std::shared_ptr<UIObject> object = objects_[i];
    guarded(object->name, [&] { object->OnUpdate(deltaTime); });
  }
}

// ---- opening windows

bool UIManager::BindTemplate(const std::shared_ptr<UIObject>& object, std::string_view path, Node parent) {
  const Node node = parent ? cloneTemplate(path, parent) : Node();
  if (!node) {
    Dbg::LogError("Show widget error, URL: " + std::string(path));
    return false;
  }
  object->root = node.getOrAdd<UIElement>();
  object->name = path.substr(path.rfind('/') + 1);
  node.setName(object->name);
  // A partly bound window might have no working close button.
  if (!guarded(path, [&] { object->Bind(); })) {
    node.destroy();
    return false;
  }
  const bool isWindow = std::ranges::count(layers_, parent) > 0;
  object->root->AddDestroyListener([isWindow, node, weak = std::weak_ptr(object)] {
    if (isWindow) {
      ignoreDoubleTap(node);
      freeUnusedPages();
    }
    if (const auto ending = weak.lock()) ending->rootDestroyed(); // may open the next popup
  });
  return true;
}

void UIManager::Show(const std::shared_ptr<UIObject>& object, bool keepHidden) {
  if (!keepHidden) object->root->SetActiveByGroup(true);
  objects_.push_back(object);
  guarded(object->name, [&] { object->OnShown(); });
  const auto isOnLayer = [parent = object->root->node.parent(), this](UILayer layer) {
    return layers_[static_cast<std::size_t>(layer)] == parent;
  };
  if (std::ranges::any_of(kPopupLayers, isOnLayer)) {
    const bool loaded = PicturePages::preload(object->root->node);
    if (!loaded && popupsMayOpen()) keepFrameWhileLoading(); // not in a battle, which has to stay smooth
    const auto isClosedReward = [](const auto& other) { return other->disposed && other->isReward(); };
    const bool followsReward = object->isReward() && std::ranges::any_of(objects_, isClosedReward);
    if (followsReward) acceptDoubleTap();
    const float openingTime = followsReward ? kNextRewardTime : kPopInTime;
    lobbyScope_.start([&] { return blockInputWhileOpening(object->root->node, openingTime); });
  }
}

// ---- layers

void UIManager::ClearLayer(UILayer layer) {
  const Node root = layers_[static_cast<std::size_t>(layer)];
  for (Node child = root.firstChild(); child; child = child.next()) {
    killBelow(child);
    child.destroy();
  }
  root.detachChildren();
}

void UIManager::CloseAbove(UILayer layer) {
  for (const Member& entry : membersOf(UILayer{}))
    if (const auto otherLayer = static_cast<UILayer>(entry.value); otherLayer > layer && otherLayer != UILayer::loading)
      ClearLayer(otherLayer);
}

void UIManager::Clear() {
  for (const Member& layer : membersOf(UILayer{})) ClearLayer(static_cast<UILayer>(layer.value));
  queue_.clear();
}

// ---- popup queue

void UIManager::AddToQueue(Popup show, bool first) {
  queue_.insert(first ? queue_.begin() : queue_.end(), std::move(show));
  lobbyScope_.start([this] { return ShowQueueSoon(); });
}
void UIManager::TryNextQueue() {
  lobbyScope_.start([this] { return ShowQueue(); });
}

Task<> UIManager::ShowQueueSoon() {
  {
    const std::optional<InputBlocker> blocker =
        popupsMayOpen() ? std::optional<InputBlocker>(std::in_place, layers_) : std::nullopt;
    co_await waitReal(kQueueDelay);
  }
  ShowQueue();
}

// Unlocks the queue, also when the popup's coroutine was destroyed, for example with its scene. The queue then
// continues with the next popup.
struct UIManager::QueueGuard {
  UIManager& manager;
  bool finished = false;
  ~QueueGuard() {
    manager.queueLock_ = false;
    if (!finished)
      post([weakManager = manager.weak_from_this()] {
        if (const auto manager = weakManager.lock()) static_cast<UIManager&>(*manager).TryNextQueue();
      });
  }
};

Task<> UIManager::ShowQueue() {
  if (std::exchange(queueLock_, true)) co_return;
  QueueGuard guard{*this};
  while (!queue_.empty() && popupsMayOpen()) {
    const Popup show = std::move(queue_.front());
    queue_.pop_front();
    try {
      co_await launch(show);
    } catch (...) {
      logException("a popup", std::current_exception());
    }
  }
  guard.finished = true;
}
