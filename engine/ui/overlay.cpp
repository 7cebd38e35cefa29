// Each call of a control function, such as button(), takes the next node from a pool. Nodes that were not taken in a
// frame are hidden.
#include "engine/ui/overlay.h"

#include "engine/draw/sprite.h"
#include "engine/scene/loop.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"

#include <vector>

namespace engine::overlay {
namespace {

enum class ItemKind { Panel, Label, Button, Slider, Field };

struct Item {
  ItemKind kind;
  Node node;
  bool touched = false; // clicked or changed by the player since the last call
};

// Items are held by pointer so that their addresses stay the same when the vector grows: the event
// handlers keep a reference to their item. `next` is both the index of the next item to hand out
// and the number taken since the last layout step.
struct Pool {
  Node root;
  std::vector<std::unique_ptr<Item>> items;
  std::size_t next = 0;
};
Pool& overlayPool() {
  static auto& pool = *new Pool;
  return pool;
}

[[maybe_unused]] const int hideHandler = Loop::on(Step::Layout, [](float) {
  Pool& pool = overlayPool();
  if (!pool.root) return;
  // With 5 items and `next` at 3, items 3 and 4 are hidden. The count can only be reset after this
  // loop.
  for (std::size_t i = 0; i < pool.items.size(); ++i) pool.items[i]->node.setActive(i < pool.next);
  pool.next = 0;
  pool.root.toLast();
});

Node rectangle(std::string_view name, Node parent) {
  const Node node = makeNode(name, parent);
  node.addRect();
  node.setAnchors({0, 0}, {1, 1});
  return node;
}
void addImage(Node node, vec4 color) {
  Panel& panel = node.add<Image>()->panel;
  panel.fill = panel.fillBottom = color;
}
void addLabel(Node node, Align align) {
  const Ref<Label> label = node.add<Label>();
  label->setAlign(align);
  label->setWrap(false);
}

Node makeItem(ItemKind kind) {
  const Node node = rectangle("", overlayPool().root);
  // Anchor and pivot are both the upper left corner, so nextItem() can place the node by the box's
  // x and negated y.
  node.setAnchors({0, 1}, {0, 1});
  node.setPivot({0, 1});
  if (kind == ItemKind::Panel) addImage(node, {0, 0, 0, 0.6f});
  if (kind == ItemKind::Label) addLabel(node, Align::TopLeft);
  if (kind == ItemKind::Button || kind == ItemKind::Field) {
    addImage(node, {0.25f, 0.25f, 0.3f, 0.9f});
    // button() and field() look this child up by its name.
    addLabel(rectangle("Text", node), Align::Center);
  }
  if (kind == ItemKind::Slider) {
    addImage(node, vec4(1));
    const Node handle = rectangle("Handle", node);
    handle.setSizeDelta({20, 0});
    addImage(handle, {1, 0, 0, 1});
    node.add<Slider>();
  }
  return node;
}

// Returns the pooled item for the next control of this frame. If every frame has the same controls in the same order,
// each control keeps its item.
Item& nextItem(ItemKind kind, const Box& box) {
  Pool& pool = overlayPool();
  if (!pool.root) {
    pool.root = rectangle("Overlay", ui);
    pool.root.keepAcrossScenes();
  }
  // A new entry has an empty node, so the check below builds it.
  if (pool.next == pool.items.size()) pool.items.push_back(std::make_unique<Item>(Item{kind, {}}));
  Item& item = *pool.items[pool.next++];
  // A control of another kind at this position replaces the node. If a panel disappears in front
  // of a button, the button takes the panel's item and is rebuilt, and a click not yet reported is
  // lost.
  if (item.kind != kind || !item.node) {
    item.node.destroy();
    item = {kind, makeItem(kind)};
    // The reference stays valid because items are reused in place and not erased. Taking any
    // arguments lets one handler serve all three events.
    const auto touch = [&item](auto&&...) { item.touched = true; };
    if (kind == ItemKind::Button) item.node.add<Button>()->clicks.add(touch);
    // makeItem() has already added the slider.
    if (kind == ItemKind::Slider) item.node.get<Slider>()->changed.add(touch);
    if (kind == ItemKind::Field) item.node.add<InputField>()->changed.add(touch);
  }
  item.node.setActive(true);
  item.node.setAnchoredPosition({box.x, -box.y});
  item.node.setSizeDelta({box.w, box.h});
  return item;
}

void showText(Node node, std::string_view text, float size) {
  const Ref<Label> label = node.get<Label>();
  label->setText(text);
  label->setSize(size);
}

} // namespace

void panel(Box box) { nextItem(ItemKind::Panel, box); }

void label(Box box, std::string_view text, vec4 color, float size) {
  const Item& item = nextItem(ItemKind::Label, box);
  showText(item.node, text, size > 0 ? size : box.h);
  item.node.get<Label>()->color = color;
}

bool button(Box box, std::string_view text) {
  Item& item = nextItem(ItemKind::Button, box);
  showText(item.node.find("Text"), text, box.h * 0.7f);
  // Reads and clears the mark, so a click is reported once, by the first call after it.
  return std::exchange(item.touched, false);
}

float slider(Box box, float value, float min, float max) {
  Item& item = nextItem(ItemKind::Slider, box);
  const Ref<Slider> slider = item.node.get<Slider>();
  // After a movement by the player the slider's own value wins and `value` is ignored. If the
  // caller passes 3 and the player drags to 5, this returns 5; the caller must pass 5 next time,
  // or the slider goes back to 3.
  if (!item.touched) {
    slider->setRange(min, max);
    slider->set(value);
  }
  item.touched = false; // set() above also runs the change handler, which sets `touched`
  return slider->value;
}

bool field(Box box, std::string& text) {
  Item& item = nextItem(ItemKind::Field, box);
  const Ref<InputField> field = item.node.get<InputField>();
  item.node.find<Label>("Text")->setSize(box.h * 0.7f);
  const bool typed = item.touched;
  // Text goes one way per call: out to the caller after typing, otherwise from the caller into the
  // field.
  if (typed) text = field->text();
  else field->setText(text);
  item.touched = false;
  return typed;
}

} // namespace engine::overlay
