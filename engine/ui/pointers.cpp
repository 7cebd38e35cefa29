#include "engine/ui/pointers.h"

#include "engine/draw/camera.h"
#include "engine/input/input.h"
#include "engine/scene/loop.h"
#include "engine/scene/tree.h"
#include "engine/ui/controls.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

using Flag = NodeData::Flag;

// Canvas units that a finger must move to start a drag; 1.5 mm on a phone. Thumbs roll by up to 1 mm during a tap.
constexpr float kDragThreshold = 24;
constexpr float kMaxMoveTime = 0.1f; // seconds; a movement after a longer pause counts as a new one
// A double tap: two taps at most this many seconds and canvas units apart.
constexpr float kDoubleTapTime = 0.2f, kDoubleTapDistance = 60;

Control* controlOf(uint32_t index) {
  for (Component* c = tree[index].components; c; c = c->next())
    if (auto* control = detail::as<Control>(c)) return control;
  return nullptr;
}

// Returns the frontmost node in the subtree of `index` that blocks pointers at the point `at`, or 0.
uint32_t hitTest(uint32_t index, vec2 at) {
  const NodeData& data = tree.upToDate(index);
  if (!data.is(Flag::Shown) || !data.is(Flag::TakesInput)) return 0;
  bool inside = false;
  if (data.is(Flag::HasRect)) {
    // Uses the node's transform as it is drawn. A panel scaled to 0, or a card seen from its edge, has no area and
    // can't be hit.
    const vec2 x = data.transform.x, y = data.transform.y, from = at - vec2(data.transform.origin);
    const vec2 local = vec2(from.x * y.y - from.y * y.x, x.x * from.y - x.y * from.x) / (x.x * y.y - x.y * y.x);
    const vec2 min = -data.size * data.pivot;
    inside = Rect{min, min + data.size}.contains(local);
    if (!inside && data.is(Flag::Clips)) return 0;
  }
  const std::vector<uint32_t> layers = tree.childrenByDepth(index);
  for (auto i = layers.rbegin(); i != layers.rend(); ++i)
    if (const uint32_t found = hitTest(*i, at)) return found;
  for (uint32_t i = layers.empty() ? data.last : 0; i; i = tree[i].previous)
    if (const uint32_t found = hitTest(i, at)) return found;
  return inside && (data.is(Flag::BlocksInput) || controlOf(index)) ? index : 0;
}

enum class EventType { Press, Drag };

// Returns the nearest control, on the node or an ancestor, that handles this type of event.
Ref<Control> findControl(Node node, EventType type) {
  for (; node; node = node.parent())
    for (Component* c = tree[node.index].components; c; c = c->next()) {
      auto* control = detail::as<Control>(c);
      if (control && control->enabled() && (type == EventType::Press ? control->wantsPress() : control->wantsDrag()))
        return *control;
    }
  return {};
}

struct Press {
  Finger finger;
  Node target;
  Ref<Control> pressedControl, draggedControl;
  bool canClick = true; // false after a drag has started
  float stillTime = 0;  // seconds since the last movement
};
std::vector<Press>& presses() {
  static auto& presses = *new std::vector<Press>;
  return presses;
}

struct Tap {
  Node target;
  vec2 position{0}; // canvas units
  double time = -1; // seconds of real time
};
Tap lastTap, closingTap; // closingTap: the last one that closed a window

template<class F> void notify(Ref<Control> control, F&& event) {
  if (Control* alive = control.get()) callFor(alive->node, "a control: ", [&] { event(*alive); });
}

void beginPress(const Pointer& pointer) {
  Press press;
  press.finger.id = pointer.id;
  press.finger.screenPosition = press.finger.startPosition = pointer.position;
  press.finger.uiPosition = screenToUi(pointer.position);
  press.target = nodeAt(pointer.position);
  bool stopsMovement = false;
  notify(findControl(press.target, EventType::Drag), [&](Control& control) { stopsMovement = control.dragPossible(); });
  const bool isDoubleTap = Loop::realTime() - closingTap.time <= kDoubleTapTime &&
                           glm::distance(press.finger.uiPosition, closingTap.position) <= kDoubleTapDistance;
  if (!stopsMovement && !isDoubleTap) press.pressedControl = findControl(press.target, EventType::Press);
  presses().push_back(press);
  InputField::endTypingOutside(press.target);
  notify(press.pressedControl, [&](Control& control) { control.pointerDown(press.finger); });
}

void movePress(Press& press, vec2 position) {
  const vec2 uiPosition = screenToUi(position);
  press.finger.uiMovement = uiPosition - press.finger.uiPosition;
  press.finger.uiPosition = uiPosition;
  press.finger.screenPosition = position;
  press.finger.heldTime += Loop::realFrameTime();
  press.stillTime += Loop::realFrameTime();
  if (press.finger.uiMovement != vec2(0))
    press.finger.moveTime = std::min(std::exchange(press.stillTime, 0.0f), kMaxMoveTime);
  press.finger.restTime = press.stillTime;
  const Finger finger = press.finger;
  if (press.draggedControl) {
    if (finger.uiMovement != vec2(0)) notify(press.draggedControl, [&](Control& control) { control.drag(finger); });
    return;
  }
  const Ref<Control> dragged = findControl(press.target, EventType::Drag);
  if (!dragged) return;
  // A slider follows the finger from the start. Elsewhere, a small movement is a part of a tap.
  const float moved = glm::distance(uiPosition, screenToUi(finger.startPosition));
  if (dragged != press.pressedControl && moved <= kDragThreshold) return;
  press.canClick = false;
  const Ref<Control> released =
      dragged == press.pressedControl ? Ref<Control>() : std::exchange(press.pressedControl, {});
  // Only one finger at a time can drag a control. Another one can start its drag after the first has been lifted.
  const bool alreadyDragged = std::ranges::count(presses(), dragged, &Press::draggedControl) > 0;
  if (alreadyDragged) press.finger.startPosition = position;
  else press.draggedControl = dragged;
  notify(released, [&](Control& control) { control.pointerUp(finger); });
  if (alreadyDragged) return;
  notify(dragged, [&](Control& control) {
    control.dragBegin(finger);
    control.drag(finger);
  });
}

void endPress(const Press& press, bool cancelled) {
  notify(press.draggedControl, [&](Control& control) { control.dragEnd(press.finger); });
  notify(press.pressedControl, [&](Control& control) { control.pointerUp(press.finger); });
  // The hit test needs the button's normal size: while it is pressed, a finger at its edge can be outside.
  const bool clicked = press.canClick && !cancelled && press.pressedControl && press.pressedControl->enabled() &&
                       findControl(nodeAt(press.finger.screenPosition), EventType::Press) == press.pressedControl;
  if (!clicked) return;
  lastTap = {press.target, press.finger.uiPosition, Loop::realTime()};
  notify(press.pressedControl, [&](Control& control) { control.pointerClick(press.finger); });
}

// Scrolls the nearest scroll view, on the node or an ancestor, that scrolls vertically.
void scrollByWheel(Node node, float notches) {
  for (; node; node = node.parent()) {
    const Ref<ScrollView> scrollView = node.get<ScrollView>();
    if (scrollView && scrollView->enabled() && scrollView->dragged && scrollView->vertical)
      return scrollView->scrollByWheel(notches);
  }
}

[[maybe_unused]] const int inputHandler = Loop::on(Step::Input, [](float) { input().latch(); });
[[maybe_unused]] const int pointerHandler = Loop::on(Step::Update, [](float) {
  for (const Pointer& pointer : input().pointers()) {
    if (pointer.phase == TouchPhase::Began) {
      beginPress(pointer);
      continue;
    }
    for (std::size_t i = 0; i < presses().size(); ++i) {
      if (presses()[i].finger.id != pointer.id) continue;
      movePress(presses()[i], pointer.position);
      if (pointer.phase != TouchPhase::Ended && pointer.phase != TouchPhase::Cancelled) break;
      const Press press = presses()[i];
      presses().erase(presses().begin() + static_cast<std::ptrdiff_t>(i));
      endPress(press, pointer.phase == TouchPhase::Cancelled);
      break;
    }
  }
  if (const float notches = input().wheel(); notches != 0) scrollByWheel(nodeAt(input().primary().position), notches);
});

} // namespace

Node nodeAt(vec2 screen) {
  if (const uint32_t found = hitTest(ui.index, screenToUi(screen))) return tree.handle(found);
  const Ref<Camera> camera = Camera::current();
  return camera ? tree.handle(hitTest(world.index, camera->toWorld(vec3(screen, 0)))) : Node();
}

void ignoreDoubleTap(Node window) {
  if (lastTap.target.isBelow(window)) closingTap = lastTap;
}
void acceptDoubleTap() { closingTap = {}; }

vec2 screenToUi(vec2 screen) { return UiCamera::toUi(screen); }
vec2 uiToScreen(vec2 at) { return UiCamera::toScreen(at); }
vec2 screenToLocal(Node node, vec2 screen) {
  const Ref<Camera> camera = Camera::current();
  if (tree.get(node) && tree[node.index].is(Flag::InWorld) && camera)
    return node.toLocal(camera->toWorld({screen, camera->toScreen(node.worldPosition()).z}));
  return node.toLocal(vec3(screenToUi(screen), node.worldPosition().z));
}
vec2 localToScreen(Node node, vec2 local) {
  const vec3 at = node.toWorld(vec3(local, 0));
  const Ref<Camera> camera = Camera::current();
  if (tree.get(node) && tree[node.index].is(Flag::InWorld) && camera) return camera->toScreen(at);
  return uiToScreen(at);
}

} // namespace engine
