// Each call takes the next node from a pool. After the last call of a frame, the remaining nodes are hidden.
#include "engine/ui/overlay.h"

#include "engine/draw/sprite.h"
#include "engine/scene/loop.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"

#include <vector>

namespace engine::overlay {
namespace {

enum class Kind { Panel, Label, Button, Slider, Field };

struct Item {
  Kind kind;
  Node node;
  bool touched = false; // clicked or changed by the player since the last call
};

struct Pool {
  Node root;
  std::vector<std::unique_ptr<Item>> items;
  std::size_t next = 0;
};
Pool& pool() {
  static auto& pool = *new Pool;
  return pool;
}

[[maybe_unused]] const int hiding = Loop::on(Step::Layout, [](float) {
  Pool& all = pool();
  if (!all.root) return;
  for (std::size_t i = 0; i < all.items.size(); ++i) all.items[i]->node.setActive(i < all.next);
  all.next = 0;
  all.root.toLast();
});

Node rectangle(std::string_view name, Node parent) {
  const Node node = makeNode(name, parent);
  node.addRect();
  node.setAnchors({0, 0}, {1, 1});
  return node;
}
void paint(Node node, vec4 color) {
  Panel& panel = node.add<Image>()->panel;
  panel.fill = panel.fillBottom = color;
}
void write(Node node, Align align) {
  const Ref<Label> label = node.add<Label>();
  label->setAlign(align);
  label->setWrap(false);
}

Node makeItem(Kind kind) {
  const Node node = rectangle("", pool().root);
  node.setAnchors({0, 1}, {0, 1});
  node.setPivot({0, 1});
  if (kind == Kind::Panel) paint(node, {0, 0, 0, 0.6f});
  if (kind == Kind::Label) write(node, Align::TopLeft);
  if (kind == Kind::Button || kind == Kind::Field) {
    paint(node, {0.25f, 0.25f, 0.3f, 0.9f});
    write(rectangle("Text", node), Align::Center);
  }
  if (kind == Kind::Slider) {
    paint(node, vec4(1));
    const Node handle = rectangle("Handle", node);
    handle.setSizeDelta({20, 0});
    paint(handle, {1, 0, 0, 1});
    node.add<Slider>();
  }
  return node;
}

// Returns the next item of the frame. If each frame makes the same calls, they get the same nodes.
Item& take(Kind kind, const Box& box) {
  Pool& all = pool();
  if (!all.root) {
    all.root = rectangle("Overlay", ui);
    all.root.keepAcrossScenes();
  }
  if (all.next == all.items.size()) all.items.push_back(std::make_unique<Item>(Item{kind, {}}));
  Item& item = *all.items[all.next++];
  if (item.kind != kind || !item.node) {
    item.node.destroy();
    item = {kind, makeItem(kind)};
    const auto touch = [&item](auto&&...) { item.touched = true; };
    if (kind == Kind::Button) item.node.add<Button>()->clicks.add(touch);
    if (kind == Kind::Slider) item.node.get<Slider>()->changed.add(touch);
    if (kind == Kind::Field) item.node.add<InputField>()->changed.add(touch);
  }
  item.node.setActive(true);
  item.node.setAnchoredPosition({box.x, -box.y});
  item.node.setSizeDelta({box.w, box.h});
  return item;
}

void show(Node node, std::string_view text, float size) {
  const Ref<Label> label = node.get<Label>();
  label->setText(text);
  label->setSize(size);
}

} // namespace

void panel(Box box) { take(Kind::Panel, box); }

void label(Box box, std::string_view text, vec4 color, float size) {
  const Item& item = take(Kind::Label, box);
  show(item.node, text, size > 0 ? size : box.h);
  item.node.get<Label>()->color = color;
}

bool button(Box box, std::string_view text) {
  Item& item = take(Kind::Button, box);
  show(item.node.find("Text"), text, box.h * 0.7f);
  return std::exchange(item.touched, false);
}

float slider(Box box, float value, float min, float max) {
  Item& item = take(Kind::Slider, box);
  const Ref<Slider> slider = item.node.get<Slider>();
  if (!item.touched) {
    slider->setRange(min, max);
    slider->set(value);
  }
  item.touched = false; // set() above has called the handler as well
  return slider->value;
}

bool field(Box box, std::string& text) {
  Item& item = take(Kind::Field, box);
  const Ref<InputField> field = item.node.get<InputField>();
  item.node.find<Label>("Text")->setSize(box.h * 0.7f);
  const bool typed = item.touched;
  if (typed) text = field->text();
  else field->setText(text);
  item.touched = false;
  return typed;
}

} // namespace engine::overlay
