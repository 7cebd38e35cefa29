// Prints the template that a window's code expects: "skeleton UIDialog". Without a name it lists all windows.
#include "engine/base/log.h"
#include "engine/scene/template.h"
#include "game/ui/ui_object.h"

#include <algorithm>
#include <cstdio>

int main(int count, char** words) {
  engine::logToConsole(false); // there is no content behind it
  std::vector<UIWindowClass>& all = UIWindowClass::All();
  std::ranges::sort(all, {}, &UIWindowClass::name);
  const std::string_view wanted = count > 1 ? words[1] : "";
  const auto window = std::ranges::find(all, wanted, &UIWindowClass::name);
  if (window == all.end()) {
    for (const UIWindowClass& one : all) std::printf("%-28s %s\n", one.name.data(), one.path.data());
    return count > 1 ? 1 : 0;
  }
  const auto object = window->make();
  object->root = engine::recorder().need<UIElement>();
  const bool bound = engine::guarded(window->name, [&] { object->Bind(); });
  std::fputs(engine::skeleton(object->root->node).c_str(), stdout);
  return bound ? 0 : 1;
}
