// Base of all windows and widgets. A class finds its parts in Bind, fills them in OnAwake, and is done when its root
// is gone. How a new window is made stands in README.md.
#pragma once

#include "engine/async/task.h"
#include "game/shell/game_event.h"
#include "game/ui/model/ui_element.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct UIScrollRect;
struct UIRawImage;
struct UIStar;
struct UIRarityBg;

// Member coroutines keep the object's memory and run on after it has closed: they ask `disposed` after each wait.
struct UIObject : engine::SharedTaskOwner, EventReceiver {
  // For the headers of windows, which thus need no namespace.
  using Node = engine::Node;
  template<class T> using Ref = engine::Ref<T>;
  template<class T = void> using Task = engine::Task<T>;
  template<class T = void> using CompletionSource = engine::CompletionSource<T>;

  Ref<UIElement> root;
  std::string name;

  virtual void Bind() = 0;
  // Each class has an OnAwake of its own, with the arguments that it is opened with.
  void OnAwake() {}
  virtual void OnShown() {} // after OnAwake, once, for what ShowWindow and ShowWidget open
  virtual void OnUpdate(float) {}
  virtual void OnDispose() {}

  void close(); // gone at the end of the frame; asking again is harmless

protected:
  // What stands at that path below the root, "" being the root itself. Nothing, after an error line, when there is no
  // such part; using it then throws.
  Ref<UIElement> findObject(std::string_view path) const;
  Ref<UIText> findText(std::string_view path) const;
  Ref<UIImage> findImage(std::string_view path) const;
  Ref<UIRawImage> findRawImage(std::string_view path) const;
  Ref<UIButton> findButton(std::string_view path) const;
  Ref<UIToggle> findToggle(std::string_view path) const;
  Ref<UISlider> findSlider(std::string_view path) const;
  Ref<UIInputField> findInputField(std::string_view path) const;
  Ref<UIScrollRect> findScrollRect(std::string_view path) const;
  Ref<UIHorizontalLayoutGroup> findHorizontalLayoutGroup(std::string_view path) const;
  Ref<UIVerticalLayoutGroup> findVerticalLayoutGroup(std::string_view path) const;
  Ref<UIGridLayoutGroup> findGridLayoutGroup(std::string_view path) const;
  Ref<UIStar> findUIStar(std::string_view path) const;
  Ref<UIRarityBg> findRarityBg(std::string_view path) const;
  Node findRect(std::string_view path) const;
  template<class T> Ref<T> find(std::string_view path) const {
    const Ref<T> found = root->node.find<T>(path);
    if (!found) logMissing(path, typeid(T).name());
    return found;
  }

  // A widget on a part of this window's own template. It lives as long as the window and gets frames from it alone.
  template<class T, class... Args> std::shared_ptr<T> bindWidget(std::string_view path, const Args&... args) {
    const auto widget = std::make_shared<T>();
    if (!bindPart(widget, path)) return nullptr;
    widget->awake([&] { widget->OnAwake(args...); });
    return widget;
  }

private:
  friend struct UIManager;
  template<class Fill> void awake(Fill&& fill) {
    try {
      fill();
    } catch (...) {
      awakeFailed();
    }
  }
  void awakeFailed() const;
  void logMissing(std::string_view path, const char* type) const;
  bool bindPart(const std::shared_ptr<UIObject>& widget, std::string_view path);
  void rootDestroyed();
  void detach();

  std::vector<std::shared_ptr<UIObject>> parts_;
};

// ---- which template belongs to which class

struct UIWindowClass {
  std::string_view name, path;
  std::shared_ptr<UIObject> (*make)();

  static std::vector<UIWindowClass>& All();
  static bool Add(UIWindowClass added);
};
template<class T> inline std::string_view windowTemplate;

// In a window's source file: WINDOW(UIDialog, "UI/Lobby/UIDialog"). A second template for the same code is a class that
// derives from the first.
#define WINDOW(Class, path)                                                                                            \
  [[maybe_unused]] static const bool VT_JOIN(windowRegistered, __COUNTER__) =                                          \
      (windowTemplate<Class> = path,                                                                                   \
       UIWindowClass::Add({#Class, path, []() -> std::shared_ptr<UIObject> { return std::make_shared<Class>(); }}));
