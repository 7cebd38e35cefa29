// Base class of all windows and widgets. Bind finds the parts of the template, OnAwake fills them. The object closes
// when its root node is destroyed. README.md explains how to add a window.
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

// Member coroutines keep the object alive and continue after the window has closed, so they must check `disposed` after
// each co_await.
struct UIObject : engine::SharedTaskOwner, EventReceiver {
  // Short names for headers, which have no `using namespace engine`.
  using Node = engine::Node;
  template<class T> using Ref = engine::Ref<T>;
  template<class T = void> using Task = engine::Task<T>;
  template<class T = void> using CompletionSource = engine::CompletionSource<T>;

  Ref<UIElement> root;
  std::string name;

  virtual void Bind() = 0;
  // Called with the arguments of ShowWindow or ShowWidget. Each class declares its own overload.
  void OnAwake() {}
  virtual void OnShown() {} // called once after OnAwake, but not for widgets made with bindWidget
  virtual void OnUpdate(float) {}
  virtual void OnDispose() {}
  // Returns whether the window presents rewards. If several follow each other, steady taps close them. Other windows
  // ignore a tap just after another window has closed, because it could buy something.
  virtual bool isReward() const { return false; }

  void close(); // destroys the root at the end of the frame; may be called repeatedly

protected:
  // Return a part by its path below the root; "" is the root itself. A missing part logs an error and returns an empty
  // reference, which throws when used.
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

  // Creates a widget on a part of this window's template. It lives as long as the window, which must call its OnUpdate
  // if it has one.
  template<class T, class... Args> std::shared_ptr<T> bindWidget(std::string_view path, const Args&... args) {
    const auto widget = std::make_shared<T>();
    if (!bindPart(widget, path)) return nullptr;
    widget->awake([&] { widget->OnAwake(args...); });
    return widget;
  }

private:
  friend struct UIManager;
  // Runs `fill`, which calls OnAwake, and logs its exceptions.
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

  std::vector<std::shared_ptr<UIObject>> widgets_;
};

// ---- registration of windows and their templates

struct UIWindowClass {
  std::string_view name, path;
  std::shared_ptr<UIObject> (*make)();

  static std::vector<UIWindowClass>& All();
  static bool Add(UIWindowClass added);
};
template<class T> inline std::string_view windowTemplate;

// Registers a window's template in its source file: WINDOW(UIDialog, "UI/Lobby/UIDialog"). To use a class with a second
// template, derive an empty class and register that.
#define WINDOW(Class, path)                                                                                            \
  [[maybe_unused]] static const bool VT_JOIN(windowRegistered, __COUNTER__) =                                          \
      (windowTemplate<Class> = path,                                                                                   \
       UIWindowClass::Add({#Class, path, []() -> std::shared_ptr<UIObject> { return std::make_shared<Class>(); }}));
