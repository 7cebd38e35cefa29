/*
 * Turns template elements into prototype nodes, and clones scene prototypes below `ui` or `world`.
 * Templates::prototype() reads an element tree and hands it to a Builder, which makes nodes,
 * components and children depth first, then passes each attribute along a chain of receivers until
 * one accepts it. References to other nodes are collected meanwhile and resolved by finish(),
 * which must run after build(). The class registry and the map of loaded prototypes are shared by
 * all functions here, and `currentLocation` carries the position for error messages. Dropping a
 * prototype, for example because its file changed, makes the next prototype() call read it again.
 */
#include "engine/scene/template.h"

#include "engine/async/task.h"
#include "engine/base/resources.h"
#include "engine/base/text.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/loop.h"
#include "engine/scene/markup.h"
#include "engine/scene/motion.h"
#include "engine/scene/names.h"
#include "engine/scene/tree.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

namespace engine {
namespace {

using Flag = NodeData::Flag;
using SetResult = ComponentClass::SetResult;

// --- Registry -----------------------------------------------------------------------------------------------------

struct Registry {
  // Candidates for each tag. Several classes may be registered for one tag until classOfTag()
  // reduces the list to a single entry. The maps use std::less<>, so a string_view can be looked
  // up without making a string.
  std::map<std::string, std::vector<const ComponentClass*>, std::less<>> classesByTag;
  std::map<std::string, const ComponentClass*, std::less<>> scripts;
  std::map<std::string, void (*)(Element&), std::less<>> tagExpanders;
};
Registry& registry() {
  // Created on first use, so registrations that run during static initialization find it in
  // whatever order they come. It is never deleted, so it also outlives static destructors.
  static auto& registry = *new Registry;
  return registry;
}

// Tags without a component of their own.
bool isPlainTag(std::string_view tag) { return tag == "box" || tag == "node" || tag == "scene"; }
// Tags for the world, whose nodes have no rectangle.
bool isWorldTag(std::string_view tag) {
  // The answer matters for elements without placement attributes: setAttributes() gives them a
  // rectangle unless their tag is in this list.
  for (const std::string_view worldTag : {"node", "scene", "sheet", "particles", "trail", "light", "camera", "body"})
    if (tag == worldTag) return true;
  return false;
}

bool isControlTag(std::string_view tag) {
  return tag == "button" || tag == "toggle" || tag == "slider" || tag == "input";
}
// Returns whether an image must be added to draw the element. Controls always need one, boxes and containers only if
// they have a style, a fill or a picture.
bool needsImage(const Element& element) {
  if (isControlTag(element.tag)) return true;
  for (const std::string_view plain : {"box", "row", "column", "grid", "scroll"})
    if (element.tag == plain) return element.find("style") || element.find("fill") || element.find("sprite");
  return false;
}

// Returns the most derived class that is registered for the tag.
const ComponentClass* classOfTag(std::string_view tag) {
  // Reduces the candidates to one and erases the others from the registry itself, so the
  // comparison is done once per tag. A class registered later is compared with the survivor on the
  // next call. Returns null for a tag without any class.
  const auto found = registry().classesByTag.find(tag);
  if (found == registry().classesByTag.end()) return nullptr;
  auto& classes = found->second;
  while (classes.size() > 1) {
    // isInstance() needs an object, so a temporary one is built in raw memory. The extra 16 bytes
    // leave room for alignment: with a size of 40, 56 bytes are allocated, and moving the start by
    // up to 15 still leaves 40.
    const std::unique_ptr<char[]> memory(new char[classes[1]->size + 16]);
    void* aligned = memory.get();
    std::size_t available = classes[1]->size + 16;
    Component* second = classes[1]->make(std::align(16, classes[1]->size, aligned, available));
    const bool derived = classes[0]->isInstance(*second);
    // The object was constructed in memory that belongs to `memory`, so its destructor is called
    // by hand and the array is freed separately.
    second->~Component();
    // If the second class derives from the first, the first is erased, otherwise the second. With
    // a base class at 0 and its subclass at 1, `derived` is true, index 0 goes and the subclass
    // remains, whatever the order of registration.
    classes.erase(classes.begin() + (derived ? 0 : 1));
  }
  return classes[0];
}

// --- Reading ------------------------------------------------------------------------------------------------------

const SourceLocation* currentLocation = nullptr; // location of the attribute that is being set, for error messages

// The attributes of an element that determine its rectangle, as text.
struct Placement {
  // Kept as text, because an empty string means "not given", which differs from 0: an element
  // without `w` is fitted to its content or stretched. Values from the style and from the element
  // are collected in the same object, and applyPlacement() converts them together.
  std::string at, x, y, w, h, pad, anchors, pivot;
  bool anySet = false;
  bool take(const Element::Attribute& attribute) {
    const std::pair<std::string_view, std::string*> attributes[] = {
        {"at", &at}, {"x", &x},     {"y", &y},         {"w", &w},
        {"h", &h},   {"pad", &pad}, {"pivot", &pivot}, {"anchors", &anchors}};
    for (const auto& [name, value] : attributes) {
      if (attribute.name != name) continue;
      *value = attribute.value;
      // The assignment is intended: it records that some placement attribute exists, which gives
      // even a world tag a rectangle, and returns true at the same time.
      return anySet = true;
    }
    return false;
  }
};

// Empty text means that the attribute is absent and yields the fallback without an error. Text
// that can't be converted is reported here, so callers can treat the attribute as handled.
template<class T> T parseOr(std::string_view text, T fallback) {
  T value = fallback;
  if (!text.empty() && !fromText(text, value)) templateError(formatText("invalid value: \"{0}\"", text));
  return value;
}

// Converts "tr", "top" and the like to anchors.
bool anchorsOf(std::string_view at, vec2& min, vec2& max) {
  // y points up, so "top" gives the anchors (0, 1) and (1, 1), a line along the upper side. Where
  // min and max differ, the node is stretched along that axis.
  if (at == "fill") return min = vec2(0), max = vec2(1), true;
  if (at == "top" || at == "bottom") return min = {0, at == "top"}, max = {1, at == "top"}, true;
  if (at == "left" || at == "right") return min = {at == "right", 0}, max = {at == "right", 1}, true;
  // Starts in the centre, and each letter moves one axis: "t" gives (0.5, 1) and "tr" gives (1,
  // 1). Of two letters for the same axis, the later one counts. After an unknown letter, min and
  // max are left as they were.
  vec2 point(0.5f);
  if (!at.empty() && at != "c")
    for (const char side : at) {
      if (side == 'l') point.x = 0;
      else if (side == 'r') point.x = 1;
      else if (side == 't') point.y = 1;
      else if (side == 'b') point.y = 0;
      else return false;
    }
  min = max = point;
  return true;
}

// Works in this order: anchors, size, pivot, then offset. Each step uses the results of the
// previous ones, so the default pivot must be computed after an explicit size has removed the
// stretching. Overwrites the node's anchors, pivot, position and size delta.
void applyPlacement(Node node, const Placement& placement, bool centrePivot) {
  vec2 min(0.5f), max(0.5f);
  if (!anchorsOf(placement.at, min, max)) templateError("unknown value of the attribute at: " + placement.at);
  // Explicit anchors replace those from `at`, and they also switch off the rule below: with
  // `anchors` and `w`, the axis stays stretched and `w` becomes its size delta.
  if (!placement.anchors.empty()) {
    const vec4 sides = parseOr(placement.anchors, vec4(min, max));
    min = {sides.x, sides.y};
    max = {sides.z, sides.w};
  }
  const vec2 size{parseOr(placement.w, 0.0f), parseOr(placement.h, 0.0f)};
  const bool hasSize[] = {!placement.w.empty(), !placement.h.empty()};
  // An element with an explicit width or height is not stretched along that axis.
  if (placement.anchors.empty())
    for (int i = 0; i < 2; ++i)
      if (hasSize[i] && min[i] != max[i]) min[i] = max[i] = 0.5f;
  // By default, the pivot is at the side or corner where the element is placed. Controls have it in the middle.
  const vec2 defaultPivot{min.x == max.x ? min.x : 0.5f, min.y == max.y ? min.y : 0.5f};
  // Without both sizes, a control keeps the default pivot, like any other element. An explicit
  // pivot takes precedence over either.
  const vec2 pivot = parseOr(placement.pivot, centrePivot && hasSize[0] && hasSize[1] ? vec2(0.5f) : defaultPivot);
  const Insets pad = parseOr(placement.pad, Insets{});
  // Stretching along one axis is enough for `pad` to be accepted. The distances for the other axis
  // then have no effect.
  if (!placement.pad.empty() && min == max)
    templateError("pad works on stretched sides only; use inner for the padding around children");

  const vec2 offset{parseOr(placement.x, 0.0f), parseOr(placement.y, 0.0f)};
  vec2 delta = size, at = offset;
  NodeData& data = tree[node.index];
  data.flags |= Flag::HasRect;
  for (int i = 0; i < 2; ++i) {
    // A stretched axis: the size delta is the parent's size minus both distances, relative to the
    // parent. With left 40, right 10 and pivot 0.5, the delta is -50 and the position moves by 40
    // * 0.5 - 10 * 0.5 = 15, which leaves exactly these gaps.
    if (min[i] != max[i]) {
      const float low = i ? pad.bottom : pad.left, high = i ? pad.top : pad.right;
      if (!hasSize[i]) delta[i] = -low - high;
      at[i] += low * (1 - pivot[i]) - high * pivot[i];
    } else {
      // Keeps the rectangle in place when the pivot is not the default one. For a control with
      // at="tr" and w="100", the pivot is 0.5 instead of 1, so x moves by -0.5 * 100 = -50 and the
      // right side still touches the parent's.
      at[i] += (pivot[i] - defaultPivot[i]) * size[i];
      if (!hasSize[i]) data.flags |= i ? Flag::FitsHeight : Flag::FitsWidth;
    }
  }
  data.anchorMin = min;
  data.anchorMax = max;
  data.pivot = pivot;
  data.anchoredPosition = at;
  data.sizeDelta = delta;
}

// Builds the nodes of one template. Use a new object for each: call build() for the root, then
// finish() once. The component pointers collected in between must stay valid until finish() has
// used them.
struct Builder {
  // Attributes that refer to other nodes. They are set when all nodes exist.
  struct DeferredAttribute {
    // The attribute is copied, because the Element it comes from is gone when finish() runs.
    // AddedComponent copies its location for the same reason.
    Component* component;
    Element::Attribute attribute;
  };
  std::vector<DeferredAttribute> deferred;
  struct AddedComponent {
    Component* component;
    SourceLocation location;
  };
  std::vector<AddedComponent> addedComponents;

  Component* add(Node node, const ComponentClass& type) {
    Component* component = detail::addComponent(node, type);
    addedComponents.push_back({component, currentLocation ? *currentLocation : SourceLocation{}});
    return component;
  }

  // Returns true if the component has taken the attribute, so that no other receiver is tried.
  // That includes deferred references, whose values are checked in finish(), and invalid values,
  // which would otherwise be reported a second time as unknown attributes.
  bool set(Component& component, const Element::Attribute& attribute) {
    const ComponentClass& type = component.type();
    if (type.isReference && type.isReference(component, attribute.name)) {
      deferred.push_back({&component, attribute});
      return true;
    }
    switch (type.set ? type.set(component, attribute.name, attribute.value) : SetResult::Unknown) {
    case SetResult::Done: return true;
    case SetResult::Invalid:
      templateError(formatText("invalid value for {0}: \"{1}\"", attribute.name, attribute.value));
      return true;
    case SetResult::Unknown: break;
    }
    // Names that the class's setter doesn't know go to the component object itself, which has the
    // last word.
    return component.attribute(attribute.name, attribute.value);
  }

  // Returns false only if the name is not a node attribute. A bad value still returns true,
  // because parseOr() has reported it.
  bool setOnNode(Node node, const Element::Attribute& attribute) {
    const std::string& name = attribute.name;
    const std::string& text = attribute.value;
    if (name == "active") node.setActive(parseOr(text, true));
    else if (name == "opacity") node.setOpacity(parseOr(text, 1.0f));
    else if (name == "hit") node.setBlocksInput(parseOr(text, true));
    else if (name == "opaque") node.setOpaque(parseOr(text, true));
    else if (name == "clip") node.setClips(parseOr(text, true));
    else if (name == "free") node.setIgnoresLayout(parseOr(text, true));
    else if (name == "limit") node.setSizeLimit(parseOr(text, vec2(0)));
    else if (name == "input") node.setTakesInput(parseOr(text, true));
    else if (name == "depth") node.setDepth(parseOr(text, 0.0f));
    else if (name == "layer") node.setLayer(parseOr(text, 0));
    else if (name == "pos") node.setLocalPosition(parseOr(text, vec3(0)));
    else if (name == "scale") setScale(node, text);
    else if (name == "turn") setTurn(node, text);
    else return false;
    return true;
  }
  static void setScale(Node node, const std::string& text) {
    vec3 scale(1);
    // "0.8" sets all axes, "0.8 0.25" leaves z at 1.
    if (text.find(' ') == std::string::npos) scale = vec3(parseOr(text, 1.0f));
    else scale = parseOr(text, vec3(1));
    node.setLocalScale(scale);
  }
  static void setTurn(Node node, const std::string& text) {
    // A single number turns the node around z, as in turn="45". Text with a space is read as
    // angles for the three axes.
    if (text.find(' ') == std::string::npos) node.setAngleZ(parseOr(text, 0.0f));
    else node.setLocalAngles(parseOr(text, vec3(0)));
  }

  // Adds the row, column or grid that lays out the element's children, if the element has the attribute `lay`. This
  // component must be the first of the node, because the first one that returns a preferred size determines the node's
  // size.
  Component* addContainer(Node node, std::string_view lay) {
    if (lay.empty()) return nullptr;
    // Relies on the classes for these three tags being registered before a template is built.
    if (lay == "row" || lay == "column" || lay == "grid") return add(node, *classOfTag(lay));
    templateError(formatText("lay must be row, column or grid, not \"{0}\"", lay));
    return nullptr;
  }

  // Takes the element by value, because the expander and take() modify it. Returns the node with
  // all its descendants, but references between nodes are not set until finish().
  Node build(Element element, Node parent) {
    // Runs before anything is read from the element, so that changes by the expander apply to the
    // name, attributes and children used below.
    if (const auto expander = registry().tagExpanders.find(element.tag); expander != registry().tagExpanders.end())
      expander->second(element);
    currentLocation = &element.location;
    const Node node = tree.make(nameId(element.take("name")));
    tree[node.index].flags |= Flag::InPrototype;
    // The 0 appends the node to its siblings, so children keep the order of the template. The root
    // has no parent and is not linked.
    if (parent) tree.link(node.index, parent.index, 0);

    // The order of this list is the order in which components are offered an attribute: the tag's
    // own one, then the image, then the container. It differs from the order on the node, where
    // the container comes first.
    std::vector<Component*> tagComponents;
    Component* container = addContainer(node, element.take("lay"));
    if (const ComponentClass* type = classOfTag(element.tag)) tagComponents.push_back(add(node, *type));
    if (tagComponents.empty() && !isPlainTag(element.tag))
      contentError(element.tagLocation, "unknown tag: " + element.tag);
    if (const ComponentClass* image = needsImage(element) ? classOfTag("image") : nullptr)
      tagComponents.push_back(add(node, *image));
    if (container) tagComponents.push_back(container);
    std::vector<Component*> scripts;
    bool allScriptsKnown = true; // if false, an unknown attribute may be a field of the missing script
    const Element::Attribute* scriptAttribute = element.find("script");
    // Copied before take(), after which `scriptAttribute` may no longer point to the attribute.
    const SourceLocation scriptLocation = scriptAttribute ? scriptAttribute->location : element.location;
    const std::string names = element.take("script");
    for (const std::string_view name : words(names)) {
      const auto found = registry().scripts.find(name);
      allScriptsKnown &= found != registry().scripts.end();
      if (found == registry().scripts.end()) contentError(scriptLocation, formatText("unknown script: {0}", name));
      else scripts.push_back(add(node, *found->second));
    }
    // Children are complete before the attributes of their parent are set. Each nested call resets
    // `currentLocation`, which is why setAttributes() sets it again at its start.
    for (Element& child : element.children) build(std::move(child), node);
    setAttributes(element, node, tagComponents, scripts, allScriptsKnown);
    // The location belongs to `element`, which is destroyed on return, so the pointer must not be
    // kept.
    currentLocation = nullptr;
    return node;
  }

  bool setOnAny(const std::vector<Component*>& targets, const Element::Attribute& attribute) {
    // Stops at the first component that accepts the attribute, so a field that two of them share
    // is set on the earlier one only.
    return std::any_of(targets.begin(), targets.end(), [&](Component* c) { return set(*c, attribute); });
  }

  // Applies the style first, then the element's own attributes, and the rectangle last, when all
  // placement values are known.
  void setAttributes(Element& element, Node node, const std::vector<Component*>& tagComponents,
                     const std::vector<Component*>& scripts, bool allScriptsKnown) {
    currentLocation = &element.location;
    Placement placement;
    const std::string styleName = element.take("style");
    const std::vector<Element::Attribute>* style = styleName.empty() ? nullptr : styleOf(styleName);
    if (!styleName.empty() && !style) templateError("unknown style: " + styleName);
    // A style may be used for several kinds of elements, so attributes that this one doesn't know are ignored. If the
    // style names a font, its colour is for text only.
    if (style) {
      const bool isTextStyle =
          std::any_of(style->begin(), style->end(), [](const auto& a) { return a.name == "font"; });
      for (const Element::Attribute& attribute : *style) {
        // The element's own value wins. Skipping the style's value here, instead of overwriting it
        // later, also avoids deferring the same reference twice.
        if (element.find(attribute.name)) continue;
        if (isTextStyle && attribute.name == "color" && element.tag != "text") continue;
        currentLocation = &attribute.location;
        // Scripts and motion are not offered style attributes.
        if (!setOnAny(tagComponents, attribute) && !placement.take(attribute)) setOnNode(node, attribute);
      }
    }
    for (const Element::Attribute& attribute : element.attributes) {
      currentLocation = &attribute.location;
      // The order of these calls decides who gets a name that several receivers know. A script
      // comes last, so a script field called "depth", for example, can't be set here: the node
      // takes that attribute.
      if (!setOnAny(tagComponents, attribute) && !placement.take(attribute) && !setOnNode(node, attribute) &&
          !setMotion(node, attribute) && !setOnAny(scripts, attribute) && allScriptsKnown)
        templateError(formatText("unknown attribute or value: {0}=\"{1}\"", attribute.name, attribute.value));
    }
    currentLocation = &element.location;
    if (placement.anySet || !isWorldTag(element.tag)) {
      // `pos` has set the position, whereas applyPlacement() overwrites the anchored position, so
      // the two are added afterwards. With pos="10 20 0" and x="5" on an unpadded box, the result
      // is (15, 20). z has no part in it.
      const vec3 position = tree[node.index].position;
      applyPlacement(node, placement, !tagComponents.empty() && tagComponents[0]->scalesFromCentre());
      tree[node.index].anchoredPosition += vec2(position);
    }
  }

  // Adds the component for `play` or `keys-` when the first such attribute appears. Further ones
  // find it in the node's list, so "keys-pos" and "keys-scale" end up in one Keyframes component.
  bool setMotion(Node node, const Element::Attribute& attribute) {
    const bool keys = attribute.name.starts_with("keys-");
    if (!keys && attribute.name != "play") return false;
    const ComponentClass& type = keys ? typeOf<Keyframes>() : typeOf<Motion>();
    Component* motion = nullptr;
    for (Component* c = detail::firstComponent(node); c; c = c->next())
      if (&c->type() == &type) motion = c;
    return set(motion ? *motion : *add(node, type), attribute);
  }

  // Call it when the root and all its descendants exist.
  void finish() {
    // References come first, so that attributesSet() below finds every attribute in place,
    // including those that point to nodes created later in the template.
    for (const DeferredAttribute& ref : deferred) {
      currentLocation = &ref.attribute.location;
      if (ref.component->type().set(*ref.component, ref.attribute.name, ref.attribute.value) == SetResult::Invalid)
        templateError(formatText("{0}: no such node or component: \"{1}\"", ref.attribute.name, ref.attribute.value));
    }
    // Follows the order of creation. The saved location lets errors from attributesSet() name the
    // element or attribute for which the component was added.
    for (const AddedComponent& added : addedComponents) {
      currentLocation = &added.location;
      added.component->attributesSet();
    }
    currentLocation = nullptr;
  }
};

// `root` is null if the template is missing or still being built. `files` holds what
// readTemplate() reported as read, and reloadChanged() uses it to find the templates to drop.
struct LoadedTemplate {
  Node root;
  std::vector<std::string> files;
};
std::map<std::string, LoadedTemplate, std::less<>>& loadedTemplates() {
  static auto& templates = *new std::map<std::string, LoadedTemplate, std::less<>>;
  return templates;
}

std::string withoutExtension(std::string_view path) { return std::string(Resources::withoutExtension(path)); }

} // namespace

void templateError(std::string_view text) { contentError(currentLocation ? *currentLocation : SourceLocation{}, text); }

bool registerKind(std::string_view tag, const ComponentClass& type) {
  // Stores the address, so the class object must exist as long as the registry. The result, which
  // is true in all three register functions, allows a call to initialize a static variable.
  registry().classesByTag[std::string(tag)].push_back(&type);
  return true;
}
bool registerScript(const ComponentClass& type) {
  // A later registration under the same name replaces the earlier one, unlike for tags, where
  // candidates are collected.
  registry().scripts[type.name] = &type;
  return true;
}
bool registerTagExpander(std::string_view tag, void (*expand)(Element&)) {
  registry().tagExpanders[std::string(tag)] = expand;
  return true;
}

Node Templates::prototype(std::string_view path) {
  const auto known = loadedTemplates().find(path);
  if (known != loadedTemplates().end()) return known->second.root;
  const std::string pathWithoutExtension = withoutExtension(path);
  // Entries are stored without extension, so "UI/Door.xml" and "UI/Door" share one prototype.
  if (pathWithoutExtension != path) return prototype(pathWithoutExtension);

  // The entry stays empty if the file is missing, so that later calls don't search for the file again.
  LoadedTemplate& loaded = loadedTemplates()[pathWithoutExtension];
  // Nodes remember the async scope in which they were created. A prototype is shared by all later
  // users, so it must not belong to the scope of whoever asks first.
  const async::InScope here(Scope::process().core());
  if (const std::optional<Element> element = readTemplate(pathWithoutExtension, loaded.files)) {
    Builder builder;
    loaded.root = builder.build(*element, {});
    builder.finish();
  }
  return loaded.root;
}

bool Templates::exists(std::string_view path) {
  const std::string pathWithoutExtension = withoutExtension(path);
  return isTemplateDefined(pathWithoutExtension) ||
         std::filesystem::is_regular_file(templateFile(pathWithoutExtension));
}

void Templates::define(std::string_view path, std::string_view xml) {
  // The path is looked up as given, so pass it without extension, as prototype() stores it. An
  // entry left by an earlier search for a missing template is removed too, otherwise the new text
  // would never be read.
  drop(path);
  defineTemplate(std::string(path), std::string(xml));
}

void Templates::defineStyles(std::string_view xml) {
  engine::defineStyles(std::string(xml));
  // Style values were copied into the prototypes when they were built, so all of them must be
  // built again.
  dropAll();
}

void Templates::drop(std::string_view path) {
  const auto found = loadedTemplates().find(path);
  if (found == loadedTemplates().end()) return;
  found->second.root.destroy();
  loadedTemplates().erase(found);
}

void Templates::dropAll() {
  for (auto i = loadedTemplates().begin(); i != loadedTemplates().end();) {
    i->second.root.destroy();
    // Entries of missing templates are kept, so that each missing template is reported only once.
    i = i->second.root ? loadedTemplates().erase(i) : std::next(i);
  }
}

int Templates::errorCount() { return contentErrorCount(); }

std::vector<std::string> Templates::list() {
  std::vector<std::string> paths;
  const auto add = [&](const std::string& pathInFolder, const std::string& prefix) {
    // The "x" only stands in for a file name, so that templateFile() returns a path in the wanted
    // folder, whose parent is then searched.
    const std::filesystem::path root = std::filesystem::path(templateFile(pathInFolder)).parent_path();
    // With an error code, a folder that doesn't exist gives an empty range instead of an
    // exception.
    std::error_code error;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root, error))
      if (entry.is_regular_file() && entry.path().extension() == ".xml")
        paths.push_back(prefix + entry.path().lexically_relative(root).replace_extension().generic_string());
  };
  add("x", "");
  add("Scenes/x", "Scenes/");
  std::sort(paths.begin(), paths.end());
  return paths;
}

// --- Reloading files that change while the game runs --------------------------------------------------------------

int Templates::reloadChanged() {
  static std::map<std::string, std::filesystem::file_time_type> lastWriteTimes;
  const auto changed = [](const std::string& file) {
    std::error_code error;
    const auto time = std::filesystem::last_write_time(file, error);
    if (error) return false; // the file is being written, or was deleted: keeps the old version
    // The first check of a file only stores its time and reports no change. Later checks replace
    // the stored time, so each change is reported once: asking again about the same file right
    // away returns false.
    const auto [known, added] = lastWriteTimes.try_emplace(file, time);
    return !added && std::exchange(known->second, time) != time;
  };
  int count = 0;
  std::set<std::string> files;
  // Collected up front as a set, because changed() may be asked only once per file and check. If
  // three templates use one file, a second question would already get false. It also must happen
  // before dropAll(), which removes the entries that hold the file names.
  for (const auto& [path, loaded] : loadedTemplates()) files.insert(loaded.files.begin(), loaded.files.end());
  if (changed(stylesFile())) {
    dropStyles();
    dropAll();
    ++count;
  }
  for (const std::string& file : files) {
    if (!changed(file)) continue;
    ++count;
    // Drops each template that used the file, not just the one named after it. The result still
    // counts the file once.
    for (auto i = loadedTemplates().begin(); i != loadedTemplates().end();) {
      const auto& usedFiles = i->second.files;
      if (std::find(usedFiles.begin(), usedFiles.end(), file) == usedFiles.end()) {
        ++i;
        continue;
      }
      i->second.root.destroy();
      i = loadedTemplates().erase(i);
    }
  }
  return count;
}

void Templates::watch() {
  static bool watching = false;
  // Registers the handler on the first call only, so repeated calls don't add further checks.
  if (std::exchange(watching, true)) return;
  Loop::on(Step::Input, [sinceLastCheck = 0.0f](float dt) mutable {
    // Adds up frame times until half a second has passed. At 0.02 s per frame, that is about every
    // 25th frame.
    if ((sinceLastCheck += dt) < 0.5f) return;
    sinceLastCheck = 0;
    reloadChanged();
  });
}

// --- Template skeletons: XML generated from the nodes that a window's code looks up -------------------------------

Node makeRecorder() {
  const Node node = makeNode("", {});
  tree[node.index].flags |= Flag::Recording;
  return node;
}

// Writes the recorded nodes depth first, two spaces deeper per level. Returns an empty string for
// a null node.
std::string skeleton(Node recorded) {
  const auto childNamed = [](Node node, std::string_view name) { // find() would create the child
    Node child = node.firstChild();
    while (child && child.name() != name) child = child.next();
    return child;
  };
  const auto write = [&](auto& self, Node node, const std::string& indent) -> std::string {
    std::string tag = "box", scripts;
    for (const Component* c = detail::firstComponent(node); c; c = c->next()) {
      // Find the tag for which the component's class is registered.
      const auto& classesByTag = registry().classesByTag;
      const auto kind = std::find_if(classesByTag.begin(), classesByTag.end(), [&](const auto& entry) {
        return std::find(entry.second.begin(), entry.second.end(), &c->type()) != entry.second.end();
      });
      if (kind == classesByTag.end()) {
        const std::string& name = c->type().name;
        if (registry().scripts.contains(name)) scripts += (scripts.empty() ? "" : " ") + name;
      } else if (tag == "box" || isControlTag(kind->first)) tag = kind->first;
    }
    // <scroll> creates the node "Viewport/Content" itself, so a template lists the children of that node directly below
    // <scroll>.
    const Node content = childNamed(node, "Viewport").firstChild();
    // Code that only looks up "Viewport/Content" may leave no component that identifies the
    // element, so the structure of the nodes decides. Another tag that was found is kept.
    if (content && tag == "box") tag = "scroll";
    const Node container = content && tag == "scroll" ? content : node;
    std::string text = indent + "<" + tag;
    if (!node.name().empty()) text += " name=\"" + node.name() + "\"";
    if (!scripts.empty()) text += " script=\"" + scripts + "\"";
    // "Content" is the default and is omitted. For "Viewport/Grid", this writes content="Grid".
    if (container != node && content.name() != "Content") text += " content=\"" + content.name() + "\"";
    if (!container.childCount()) return text + "/>\n";
    text += ">\n";
    for (Node child = container.firstChild(); child; child = child.next()) text += self(self, child, indent + "  ");
    return text + indent + "</" + tag + ">\n";
  };
  return recorded ? write(write, recorded, "") : std::string();
}

// --- Scenes -------------------------------------------------------------------------------------------------------

Task<> openScene(std::string path) {
  const Node prototype = Templates::prototype(path);
  // The prototype's root only groups the nodes: its children become top nodes, below `ui` if they
  // have a rectangle, otherwise below `world`.
  for (Node node = prototype.firstChild(); node; node = node.next()) node.clone(node.hasRect() ? ui : world);
  co_await frames(1);
}

Task<> closeScene() {
  for (const Node root : {world, ui})
    for (Node node = root.firstChild(); node; node = node.next())
      if (!tree[node.index].is(Flag::Kept)) node.destroy();
  co_await frames(1);
}

} // namespace engine
