#include "engine/ui/controls.h"

#include "engine/base/maths.h"
#include "engine/device/device.h"
#include "engine/draw/sprite.h"
#include "engine/scene/loop.h"
#include "engine/scene/markup.h"
#include "engine/text/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointers.h"

#include <cmath>

namespace engine {

bool Control::acceptsInput() const {
  if (!interactive) return false;
  for (Node ancestor = node; ancestor; ancestor = ancestor.parent())
    if (!ancestor.interactive() || tree[ancestor.index].is(NodeData::Flag::PendingDestroy)) return false;
  return true;
}

// --- Button -------------------------------------------------------------------------------------------------------

KIND("button", Button)

void Button::pointerDown(const Finger&) {
  if (press == 1 || held_ || !acceptsInput()) return;
  held_ = true;
  normalScale_ = node.localScale();
  pressedScale_ = normalScale_ * press;
  node.setLocalScale(pressedScale_);
}
void Button::pointerUp(const Finger&) {
  // Keeps the scale if an animation has changed it in the meantime.
  if (std::exchange(held_, false) && node.localScale() == pressedScale_) node.setLocalScale(normalScale_);
}
// Clicks by two fingers in the same frame count once.
void Button::pointerClick(const Finger&) {
  if (acceptsInput() && std::exchange(lastClickFrame_, frameTime().frameNumber) != frameTime().frameNumber)
    clicks.run(node);
}

// --- Toggle -------------------------------------------------------------------------------------------------------

KIND("toggle", Toggle)

void Toggle::attached() {
  if (!mark) mark = node.find("Mark");
  mark.setActive(on);
}
void Toggle::set(bool value) {
  if (on == value) return;
  on = value;
  mark.setActive(on);
  changed.run(node, on);
}
void Toggle::pointerClick(const Finger&) {
  if (acceptsInput()) set(!on);
}

// --- Slider -------------------------------------------------------------------------------------------------------

KIND("slider", Slider)

void Slider::attached() {
  if (!bar) bar = node.find("Fill");
  if (!knob) knob = node.find("Handle");
  value = value > min ? std::min(value, max) : min;
  show();
}
void Slider::set(float wanted) {
  wanted = wanted > min ? std::min(wanted, max) : min;
  if (value == wanted) return;
  value = wanted;
  show();
  changed.run(node, value);
}
void Slider::setRange(float low, float high) {
  min = low;
  max = high;
  set(value);
  show();
}
void Slider::show() {
  const float fraction = max > min ? (value - min) / (max - min) : 0;
  // A bar with a fill colour is cut off at the right by its image, which keeps both ends round. Any other bar is
  // resized.
  if (const Ref<Image> panel = bar.get<Image>(); panel && panel->panel.fill.w > 0) {
    panel->part = Filled::Left;
    panel->amount = fraction;
  } else {
    bar.setAnchors({0, 0}, {fraction, 1});
  }
  knob.setAnchors({fraction, knob.anchorMin().y}, {fraction, knob.anchorMax().y});
}
void Slider::pointerDown(const Finger& finger) { follow(finger); }
void Slider::drag(const Finger& finger) { follow(finger); }
void Slider::follow(const Finger& finger) {
  const Rect rect = node.rect();
  if (!acceptsInput() || rect.max.x <= rect.min.x) return;
  set(min + (max - min) * (screenToLocal(node, finger.screenPosition).x - rect.min.x) / (rect.max.x - rect.min.x));
}

// --- Input field --------------------------------------------------------------------------------------------------

KIND("input", InputField)

namespace {

// Adds the children "Text" and "Hint" to an <input> unless it has them. Both get the font, size, colour, alignment and
// style of the <input>.
void expandInput(Element& element) {
  std::vector<Element::Attribute> textAttributes;
  for (const char* name : {"font", "size", "color", "align"})
    if (element.find(name)) textAttributes.push_back({name, element.take(name), element.location});
  if (const auto* style = element.find("style")) textAttributes.push_back(*style);
  for (const char* name : {"Text", "Hint"}) {
    const auto named = [&](const Element& child) { return child.find("name") && child.find("name")->value == name; };
    if (std::any_of(element.children.begin(), element.children.end(), named)) continue;
    Element text{"text", element.location, textAttributes, {}};
    text.setAttribute({"name", name, element.location});
    text.setAttribute({"at", "fill", element.location});
    text.setAttribute({"pad", "24 0 24 0", element.location});
    text.setAttribute({"rich", "no", element.location}); // typed tags are shown as plain text
    if (!text.find("align")) text.setAttribute({"align", "l", element.location});
    if (text.find("name")->value == "Hint") text.setAttribute({"opacity", "0.5", element.location});
    element.children.push_back(std::move(text));
  }
}
[[maybe_unused]] const bool inputExpander = registerTagExpander("input", expandInput);

Ref<InputField> typingField;

bool isContinuationByte(char c) { return (c & 0xC0) == 0x80; } // not the first byte of a UTF-8 character
// Returns the start of the character before a position.
std::size_t previousCharacter(std::string_view text, std::size_t at) {
  while (at > 0 && isContinuationByte(text[--at])) {}
  return at;
}
// Returns the end of the character at a position.
std::size_t characterEnd(std::string_view text, std::size_t at) {
  if (at < text.size()) ++at;
  while (at < text.size() && isContinuationByte(text[at])) ++at;
  return at;
}

void setKeyboardActive(bool active) {
  input().setTyping(active);
  device().setTextInput(active);
}

[[maybe_unused]] const int typingHandler = Loop::on(Step::Update, [](float) { InputField::takeTypedInput(); });

} // namespace

InputField::~InputField() {
  if (!typing()) return;
  typingField = {};
  setKeyboardActive(false);
}
void InputField::attached() { show(); }
void InputField::shownChanged(bool shown) {
  if (!shown && typing()) setTyping(false);
}
bool InputField::typing() const { return typingField == Ref<InputField>::of(*this); }

void InputField::setTyping(bool on) {
  if (typing() == on) return;
  if (on && typingField) typingField->setTyping(false);
  typingField = on ? Ref<InputField>::of(*this) : Ref<InputField>();
  setKeyboardActive(on);
  caret_ = text_.size();
  show();
  if (!on) entered.run(node, text_);
}
void InputField::pointerClick(const Finger&) {
  if (acceptsInput()) setTyping(true);
}
void InputField::endTypingOutside(Node target) {
  if (InputField* field = typingField.get(); field && target != field->node && !target.isBelow(field->node))
    field->setTyping(false);
}

void InputField::takeTypedInput() {
  const Ref<InputField> field = typingField;
  if (!field) return;
  for (const Key key : input().typedKeys())
    if (field && field->typing()) field->handleKey(key, input().controlHeld());
  if (field && field->typing() && !input().typedText().empty()) field->insert(input().typedText());
}

void InputField::handleKey(Key key, bool control) {
  std::size_t from = caret_, to = caret_;
  switch (key) {
  case Key::Left: caret_ = previousCharacter(text_, caret_); break;
  case Key::Right: caret_ = characterEnd(text_, caret_); break;
  case Key::Home: caret_ = 0; break;
  case Key::End: caret_ = text_.size(); break;
  case Key::Backspace: from = previousCharacter(text_, caret_); break;
  case Key::Delete: to = characterEnd(text_, caret_); break;
  case Key::Enter:
  case Key::Back: return setTyping(false);
  case Key::V:
    if (control) insert(device().clipboard());
    return;
  default: return;
  }
  if (from == to) return show();
  text_.erase(from, to - from);
  caret_ = from;
  notifyChange();
}

void InputField::insert(std::string_view typed) {
  std::string accepted;
  int count = 0;
  for (const char c : text_) count += !isContinuationByte(c);
  for (std::size_t at = 0; at < typed.size(); at = characterEnd(typed, at)) {
    const std::string_view character = typed.substr(at, characterEnd(typed, at) - at);
    if (most > 0 && count >= most) break;
    if (static_cast<unsigned char>(character[0]) < 0x20 || (numbers && (character[0] < '0' || character[0] > '9')))
      continue;
    accepted += character;
    ++count;
  }
  if (accepted.empty()) return;
  text_.insert(caret_, accepted);
  caret_ += accepted.size();
  notifyChange();
}

void InputField::setText(std::string_view text) {
  if (text_ == text) return;
  text_ = text;
  caret_ = text_.size();
  notifyChange();
}
void InputField::notifyChange() {
  show();
  changed.run(node, text_);
}

void InputField::show() {
  const bool empty = text_.empty() && !typing();
  if (const Ref<Label> label = node.find<Label>("Text")) {
    label->node.setActive(!empty);
    label->setText(typing() ? text_.substr(0, caret_) + "|" + text_.substr(caret_) : text_);
  }
  if (const Ref<Label> label = node.find<Label>("Hint")) {
    label->node.setActive(empty);
    if (!hint.empty()) label->setText(hint);
  }
}

// --- Scroll view --------------------------------------------------------------------------------------------------

KIND("scroll", ScrollView)

namespace {

constexpr float kWheelStep = 200;  // units per step of the wheel
constexpr float kWheelSpeed = 12;  // decay rate per second of the distance that the wheel still has to scroll
constexpr float kSpeedRate = 42;   // rate per second at which the measured speed follows that of the finger
constexpr float kFriction = 2;     // decay rate per second of the speed after a drag
constexpr float kPullBack = 12;    // decay rate per second of the distance by which the content is pulled past its end
constexpr float kMinSpeed = 5;     // units a second; slower movement stops
constexpr float kTapSpeed = 200;   // units a second; a tap on content that glides faster only stops it
constexpr float kRestTime = 0.15f; // seconds; the content stays where a finger has held it for longer

std::vector<ScrollView*> scrollViews;
[[maybe_unused]] const int scrollHandler = Loop::on(Step::Layout, [](float dt) {
  for (std::size_t i = 0; i < scrollViews.size(); ++i)
    if (scrollViews[i]->running()) scrollViews[i]->updateMotion(dt);
});

// Expands a <scroll> to three nodes: the <scroll> itself, the viewport, and the content, which gets the nested
// elements.
void expandScroll(Element& element) {
  const std::string direction = element.take("dir"), lay = element.take("lay"), name = element.take("content");
  const bool horizontal = direction == "h" || direction == "both", vertical = direction != "h";
  const auto attribute = [&](std::string name, std::string value) {
    return Element::Attribute{std::move(name), std::move(value), element.location};
  };
  Element content{lay.empty() ? (direction == "both" ? "box"
                                 : horizontal        ? "row"
                                                     : "column")
                              : lay,
                  element.location,
                  {},
                  std::move(element.children)};
  for (const char* name : {"gap", "inner", "align", "cell", "columns"})
    if (element.find(name)) content.attributes.push_back(attribute(name, element.take(name)));
  content.attributes.push_back(attribute("name", name.empty() ? "Content" : name));
  content.attributes.push_back(attribute("at", direction == "both" ? "tl" : horizontal ? "left" : "top"));
  if (content.tag != "box")
    content.attributes.push_back(attribute("fit", horizontal && vertical ? "w h" : horizontal ? "w" : "h"));
  Element viewport{"box", element.location, {}, {}};
  viewport.attributes = {attribute("name", "Viewport"), attribute("at", "fill"), attribute("clip", "yes")};
  viewport.children.push_back(std::move(content));
  element.children.clear();
  element.children.push_back(std::move(viewport));
  element.attributes.push_back(attribute("horizontal", horizontal ? "yes" : "no"));
  element.attributes.push_back(attribute("vertical", vertical ? "yes" : "no"));
  if (element.find("drag")) element.attributes.push_back(attribute("dragged", element.take("drag")));
}
[[maybe_unused]] const bool scrollExpander = registerTagExpander("scroll", expandScroll);

} // namespace

// The rectangles of the content and the viewport, in the viewport's space.
struct ScrollView::ScrollBounds {
  Rect content, viewport;

  float scrollRange(int axis) const { return std::max(content.size()[axis] - viewport.size()[axis], 0.0f); }
  // Returns how far the content is pulled past the end of its scroll range. Content that is smaller than the viewport
  // is aligned to the left and the top.
  float overscroll(int axis) const {
    const float low = content.min[axis] - viewport.min[axis], high = content.max[axis] - viewport.max[axis];
    if (scrollRange(axis) == 0) return axis == 0 ? low : high;
    return low > 0 ? low : std::min(high, 0.0f);
  }
};

ScrollView::ScrollBounds ScrollView::scrollBounds() const {
  const Rect contentRect = content.rect();
  const vec2 at = content.localPosition(), scale = content.localScale();
  return {{at + contentRect.min * scale, at + contentRect.max * scale}, viewport.rect()};
}

void ScrollView::attached() {
  if (!viewport) viewport = node.find("Viewport");
  if (!content) content = viewport.firstChild();
  scrollViews.push_back(this);
  // If the scroll view is fitted to its content, the viewport must be, too. Otherwise size changes of the content would
  // not reach the scroll view.
  constexpr uint32_t kFits = NodeData::FitsWidth | NodeData::FitsHeight;
  if (viewport) tree[viewport.index].flags |= tree[node.index].flags & kFits;
}
void ScrollView::shownChanged(bool shown) {
  if (!shown) stop();
}
std::optional<vec2> ScrollView::preferredSize(float) { return engine::preferredSize(content); }
ScrollView::~ScrollView() { std::erase(scrollViews, this); }

void ScrollView::move(vec2 distance) {
  if (distance != vec2(0)) content.setAnchoredPosition(content.anchoredPosition() + distance);
}

vec2 ScrollView::position() const {
  const ScrollBounds bounds = scrollBounds();
  vec2 position(0, 1);
  for (int axis = 0; axis < 2; ++axis)
    if (bounds.scrollRange(axis) > 0)
      position[axis] = (bounds.viewport.min[axis] - bounds.content.min[axis]) / bounds.scrollRange(axis);
  return position;
}

void ScrollView::setPosition(vec2 position) {
  stop();
  const ScrollBounds bounds = scrollBounds();
  vec2 distance(0);
  for (int axis = 0; axis < 2; ++axis)
    distance[axis] = bounds.scrollRange(axis) > 0 ? bounds.viewport.min[axis] - bounds.content.min[axis] -
                                                        position[axis] * bounds.scrollRange(axis)
                                                  : -bounds.overscroll(axis);
  move(distance);
}

void ScrollView::stop() { speed_ = vec2(0), wheelRemaining_ = 0; }

// The wheel stops at the ends of the content. Only a finger can pull it further.
void ScrollView::scrollByWheel(float notches) {
  const ScrollBounds bounds = scrollBounds();
  if (held_ || !acceptsInput() || bounds.scrollRange(1) == 0) return;
  wheelRemaining_ = std::clamp(wheelRemaining_ - notches * kWheelStep, bounds.viewport.max.y - bounds.content.max.y,
                               bounds.viewport.min.y - bounds.content.min.y);
}

bool ScrollView::dragPossible() {
  const bool isFast = !held_ && glm::length(speed_) > kTapSpeed; // a held list keeps its last speed
  stop();
  return isFast;
}

void ScrollView::dragBegin(const Finger&) {
  held_ = true;
  stop();
}

void ScrollView::drag(const Finger& finger) {
  if (!acceptsInput()) return;
  const vec3 scale = viewport.worldScale();
  vec2 distance{horizontal && scale.x != 0 ? finger.uiMovement.x / scale.x : 0,
                vertical && scale.y != 0 ? finger.uiMovement.y / scale.y : 0};
  const ScrollBounds bounds = scrollBounds();
  // The further the content is pulled past its end, the less it follows the finger.
  for (int axis = 0; axis < 2; ++axis)
    if (const float beyond = bounds.overscroll(axis); elastic && beyond * distance[axis] > 0)
      distance[axis] *= std::max(0.0f, 1 - std::abs(beyond) / std::max(bounds.viewport.size()[axis], 1.0f)) * 0.5f;
  move(distance);
  if (!elastic) {
    const ScrollBounds afterMove = scrollBounds();
    move(-vec2(afterMove.overscroll(0), afterMove.overscroll(1)));
  }
  if (finger.moveTime > 0)
    speed_ = glm::mix(distance / finger.moveTime, speed_, exponential(-kSpeedRate * finger.moveTime));
}

void ScrollView::dragEnd(const Finger& finger) {
  held_ = false;
  if (!inertia || finger.restTime > kRestTime) stop();
}

void ScrollView::updateMotion(float dt) {
  if (held_ || !content || dt <= 0) return;
  const ScrollBounds bounds = scrollBounds();
  vec2 distance = speed_ * dt;
  speed_ *= exponential(-kFriction * dt);
  const float wheelDistance =
      std::abs(wheelRemaining_) < 0.5f ? wheelRemaining_ : wheelRemaining_ * (1 - exponential(-kWheelSpeed * dt));
  distance.y += wheelDistance, wheelRemaining_ -= wheelDistance;
  for (int axis = 0; axis < 2; ++axis) {
    const float beyond = (axis == 0 ? horizontal : vertical) ? bounds.overscroll(axis) : 0;
    if (beyond != 0) {
      speed_[axis] = 0;
      distance[axis] = std::abs(beyond) < 0.5f || !elastic ? -beyond : -beyond * (1 - exponential(-kPullBack * dt));
    } else if (std::abs(speed_[axis]) < kMinSpeed) {
      speed_[axis] = 0;
    }
  }
  move(distance);
}

} // namespace engine
