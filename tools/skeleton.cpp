// Prints the template that a window's code expects: "skeleton UIDialog". Without a name, it lists all windows.
#include "engine/base/log.h"
#include "engine/base/resources.h"
#include "engine/base/text.h"
#include "engine/scene/template.h"
#include "game/shell/g.h"
#include "game/ui/model/popup_window.h"
#include "game/ui/model/ui_manager.h"

#include <algorithm>
#include <cstdio>

namespace {

using Lines = std::vector<std::string>;

constexpr const char* kWindow = "UI/Parts/Window";

// Returns the child of this name, null if there is none. Node::find can't be used, because it adds missing children to
// the recorded nodes.
engine::Node childOf(engine::Node node, std::string_view name) {
  engine::Node child = node.firstChild();
  while (child && child.name() != name) child = child.next();
  return child;
}

// Removes the nodes that already exist in `part`, the template that the window extends.
void removeInherited(engine::Node recorded, engine::Node part) {
  for (engine::Node child = recorded.firstChild(), next; child; child = next) {
    next = child.next();
    const engine::Node inheritedNode = childOf(part, child.name());
    if (!inheritedNode) continue;
    removeInherited(child, inheritedNode);
    if (child.childCount() == 0 && child.name() != "Bg") child.setParent({});
  }
}

// Appends the template of a window to `lines`. Returns false if the window's code failed.
bool makeTemplate(const UIWindowClass& window, Lines& lines) {
  const auto object = window.make();
  const engine::Node root = engine::makeRecorder();
  object->root = root.getOrAdd<UIElement>();
  const bool bound = engine::guarded(window.name, [&] { object->Bind(); });
  const bool isPopup = dynamic_cast<const PopupWindow*>(object.get()) && childOf(root, "Bg");
  if (isPopup) {
    removeInherited(root, engine::Templates::prototype(kWindow));
    for (const char* child : {"Dimed", "BtnClose"}) childOf(root, child).setParent({}); // kWindow has both already
  }
  std::string text = engine::skeleton(root);
  if (isPopup) text = engine::replaced(text, "<box>\n", "<box extends=\"" + std::string(kWindow) + "\">\n");
  text = engine::replaced(text, "<button name=\"BtnClose\"/>", "<box name=\"BtnClose\" use=\"UI/Parts/Close\"/>");
  for (const std::string_view line : engine::split(text, '\n'))
    if (!line.empty()) lines.emplace_back(line);
  return bound;
}

// Gives all buttons the standard look.
void styleButtons(Lines& lines) {
  for (std::string& line : lines) {
    const std::size_t button = line.find("<button name="), end = line.find("/>");
    if (button == line.npos || end == line.npos) continue;
    line.insert(end, " use=\"UI/Parts/Button\" style=\"green\"");
    line.replace(button, 7, "<box");
  }
}

// Finds the nodes of a widget in the window's template, and replaces them by a reference to the widget's own template.
void replaceWithPart(Lines& lines, std::string_view path, const Lines& part) {
  for (std::size_t i = 1; i + part.size() <= lines.size(); ++i) {
    const std::string indent(lines[i].find('<'), ' ');
    const auto same = [&](const std::string& line, const std::string& partLine) { return line == indent + partLine; };
    const auto next = lines.begin() + static_cast<std::ptrdiff_t>(i) + 1;
    const auto end = next + static_cast<std::ptrdiff_t>(part.size()) - 1;
    if (!std::equal(next, end, part.begin() + 1, same)) continue;
    const std::size_t nameStart = lines[i].find(" name=");
    lines[i] = indent + "<box" + lines[i].substr(nameStart, lines[i].find('"', nameStart + 7) + 1 - nameStart) +
               " use=\"" + std::string(path) + "\"/>";
    lines.erase(next, end);
  }
}

} // namespace

int main(int argc, char** argv) {
  engine::logToConsole(false); // without a running game, the window's code logs errors
  engine::Resources::setFolder("content");
  G::UIManager = std::make_shared<UIManager>(); // some windows create widgets in Bind
  std::vector<UIWindowClass>& all = UIWindowClass::All();
  std::ranges::sort(all, {}, &UIWindowClass::name);
  const std::string_view windowName = argc > 1 ? argv[1] : "";
  const auto window = std::ranges::find(all, windowName, &UIWindowClass::name);
  if (window == all.end()) {
    for (const UIWindowClass& one : all) std::printf("%-28s %s\n", one.name.data(), one.path.data());
    return argc > 1 ? 1 : 0;
  }
  Lines lines;
  const bool bound = makeTemplate(*window, lines);
  for (const UIWindowClass& one : all) {
    Lines part;
    if (one.path.starts_with("UI/Parts/") && makeTemplate(one, part)) replaceWithPart(lines, one.path, part);
  }
  if (!window->path.starts_with("UI/Parts/")) styleButtons(lines);
  for (const std::string& line : lines) std::puts(line.c_str());
  return bound ? 0 : 1;
}
