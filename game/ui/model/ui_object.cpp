/*
 * Binds objects to the nodes of a template, finds their parts by path, and lets go of them when
 * the root node is destroyed. The find methods start at `root`, so bindPart() sets it before it
 * calls Bind(). close() only disposes the root; the cleanup is done in rootDestroyed(), which
 * calls OnDispose and then detaches the object together with the widgets bound to it.
 */
#include "game/ui/model/ui_object.h"

#include "engine/base/log.h"
#include "game/shell/dbg.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_scroll_rect.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_rarity_bg.h"
#include "game/ui/widgets/ui_star.h"

using namespace engine;

// The vector is created at the first call, so WINDOW registrations can run during static
// initialization in whatever order the source files are initialized.
std::vector<UIWindowClass>& UIWindowClass::All() {
  static std::vector<UIWindowClass> all;
  return all;
}
bool UIWindowClass::Add(UIWindowClass added) {
  All().push_back(added);
  return true;
}

void UIObject::close() {
  if (root) root->Dispose();
}

void UIObject::rootDestroyed() {
  // OnDispose may drop the last other reference to this object, which must still exist for
  // detach().
  const std::shared_ptr<SharedTaskOwner> keepAlive = shared_from_this();
  disposed = true;
  GameEventCenter::RemoveListener(this);
  guarded(name, [&] { OnDispose(); });
  detach();
}

// Releases the references to nodes. The object itself may live longer in one of its coroutines.
void UIObject::detach() {
  // Bound widgets get here through their owner and not through rootDestroyed(), so these two steps
  // are repeated, and OnDispose isn't called for them here.
  disposed = true;
  GameEventCenter::RemoveListener(this);
  for (const auto& part : widgets_) part->detach();
  root = {};
}

// Must be called inside a catch block, as awake() does, because it reads the current exception.
void UIObject::awakeFailed() const {
  Dbg::LogError("ui awake error: " + name + ": " + describe(std::current_exception()));
}

void UIObject::logMissing(std::string_view path, const char* type) const {
  Dbg::LogError("find error:" + root->node.name() + " path:" + std::string(path) +
                " type:" + detail::shortTypeName(type) +
                (root->node.find(path) ? " (the node exists, but without this component)" : ""));
}

bool UIObject::bindPart(const std::shared_ptr<UIObject>& widget, std::string_view path) {
  widget->root = findObject(path);
  if (!widget->root) return false;
  widget->name = path;
  // Bind looks up parts below `root` and uses `name`, if it needs it, so both are set by now.
  widget->Bind();
  widgets_.push_back(widget);
  return true;
}

Ref<UIElement> UIObject::findObject(std::string_view path) const {
  const Node found = root->node.find(path);
  if (!found) logMissing(path, typeid(UIElement).name());
  // A node without a UIElement gets one, so each existing node can serve as a part.
  return found.getOrAdd<UIElement>();
}
Node UIObject::findRect(std::string_view path) const {
  const Node found = root->node.find(path);
  if (!found) logMissing(path, typeid(Rect).name());
  return found;
}

Ref<UIText> UIObject::findText(std::string_view path) const { return find<UIText>(path); }
Ref<UIImage> UIObject::findImage(std::string_view path) const { return find<UIImage>(path); }
Ref<UIRawImage> UIObject::findRawImage(std::string_view path) const { return find<UIRawImage>(path); }
Ref<UIButton> UIObject::findButton(std::string_view path) const { return find<UIButton>(path); }
Ref<UIToggle> UIObject::findToggle(std::string_view path) const { return find<UIToggle>(path); }
Ref<UISlider> UIObject::findSlider(std::string_view path) const { return find<UISlider>(path); }
Ref<UIInputField> UIObject::findInputField(std::string_view path) const { return find<UIInputField>(path); }
Ref<UIScrollRect> UIObject::findScrollRect(std::string_view path) const { return find<UIScrollRect>(path); }
Ref<UIHorizontalLayoutGroup> UIObject::findHorizontalLayoutGroup(std::string_view path) const {
  return find<UIHorizontalLayoutGroup>(path);
}
Ref<UIVerticalLayoutGroup> UIObject::findVerticalLayoutGroup(std::string_view path) const {
  return find<UIVerticalLayoutGroup>(path);
}
Ref<UIGridLayoutGroup> UIObject::findGridLayoutGroup(std::string_view path) const {
  return find<UIGridLayoutGroup>(path);
}
Ref<UIStar> UIObject::findUIStar(std::string_view path) const { return find<UIStar>(path); }
Ref<UIRarityBg> UIObject::findRarityBg(std::string_view path) const { return find<UIRarityBg>(path); }
