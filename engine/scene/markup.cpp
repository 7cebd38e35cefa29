/*
 * Turns template and style XML into Element trees and looks up styles and colours. A template is
 * parsed by Reader, then TemplateReader replaces each element that reuses another template with
 * that template, merged with the element's own attributes and children. Styles are loaded on first
 * use into a cache that lasts until dropStyles(). XML passed to defineTemplate() or defineStyles()
 * takes precedence over files. Errors are logged and counted in one process-wide counter, and
 * reading goes on where it can.
 */
#include "engine/scene/markup.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/resources.h"
#include "engine/base/text.h"

#include <pugixml.hpp>

#include <algorithm>
#include <map>
#include <utility>

namespace engine {
namespace {

constexpr int kMaxDepth = 64; // maximum nesting depth of elements, and of templates that reuse others

int errorCount = 0;
std::map<std::string, std::string, std::less<>>& definedTemplates() {
  static auto& texts = *new std::map<std::string, std::string, std::less<>>;
  return texts;
}

// `text` is only a view, so a Reader must not outlive the string it reads. The locations share
// ownership of `file` and may outlive both.
struct Reader {
  std::shared_ptr<const std::string> file;
  std::string_view text;

  SourceLocation locationAt(std::ptrdiff_t offset) const {
    const auto end = text.begin() + std::clamp<std::ptrdiff_t>(offset, 0, static_cast<std::ptrdiff_t>(text.size()));
    return {file, 1 + static_cast<int>(std::count(text.begin(), end, '\n'))};
  }
  // Copies the node and its descendants, skipping text and comments. The root has depth 0; an
  // element at depth 64 keeps its attributes but loses its children, which bounds the recursion.
  // Attributes get the line of their element, because pugixml records no offsets for them.
  Element read(const pugi::xml_node& node, int depth) const {
    Element element{node.name(), locationAt(node.offset_debug()), {}, {}};
    for (const pugi::xml_attribute& attribute : node.attributes())
      element.attributes.push_back({attribute.name(), attribute.value(), element.location});
    if (depth >= kMaxDepth) {
      contentError(element.location, "elements are nested more than 64 levels deep");
      return element;
    }
    for (const pugi::xml_node& child : node.children())
      if (child.type() == pugi::node_element) element.children.push_back(read(child, depth + 1));
    return element;
  }
};

std::optional<Element> parse(const std::string& file, const std::string& text) {
  const Reader reader{std::make_shared<const std::string>(file), text};
  pugi::xml_document document;
  const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
  if (!result || !document.document_element()) {
    contentError(reader.locationAt(result.offset), result ? "no root element" : result.description());
    return std::nullopt;
  }
  return reader.read(document.document_element(), 0);
}

// Expects a path that starts with Resources::folder(). With the folder "build/content", the cut is
// after "build/", so messages show "content/styles.xml". If the folder has no slash, rfind gives
// npos, npos + 1 wraps to 0, and the whole path is kept.
std::optional<Element> readXmlFile(const std::string& file, std::string_view fileKind) {
  const FileRead read = readFile(file);
  // Error messages name the source file in the repository, "content/templates/...", not the copy in the build folder.
  if (read) return parse(file.substr(Resources::folder().rfind('/') + 1), read.bytes);
  log(Log::Error, read.state == FileRead::State::Missing ? formatText("{0} not found: {1}", fileKind, file)
                                                         : formatText("{0} can't be read: {1}", fileKind, file));
  // This error has no line to report and bypasses contentError(), so it has to be counted here.
  ++errorCount;
  return std::nullopt;
}

// Merges an element into the template that it reuses. Where both set the same attribute, the element's value wins.
void mergeElement(Element& base, Element overriding) {
  // The tags "box" and "node" are placeholders that keep the reused element's tag.
  if (overriding.tag != "box" && overriding.tag != "node")
    base.tag = overriding.tag, base.tagLocation = overriding.tagLocation;
  // Later errors thus point to the place of reuse, while tagLocation still points into the reused
  // template if its tag was kept.
  base.location = overriding.location;
  for (Element::Attribute& attribute : overriding.attributes) base.setAttribute(std::move(attribute));
  // Children are matched by name. A match is merged recursively or, with drop="yes", erased; a
  // child without a match or without a name is appended. For a base with children a and b,
  // overriding children b and c give a, merged b, c.
  for (Element& child : overriding.children) {
    // `name` points into the child's attributes, so the search must be finished before
    // take("drop") erases one of them.
    const Element::Attribute* name = child.find("name");
    const auto existing = std::find_if(base.children.begin(), base.children.end(), [&](const Element& other) {
      const Element::Attribute* otherName = other.find("name");
      return name && otherName && otherName->value == name->value;
    });
    const bool drop = child.take("drop") == "yes";
    if (drop && existing == base.children.end()) contentError(child.location, "no child of that name to drop");
    else if (drop) base.children.erase(existing);
    else if (existing != base.children.end()) mergeElement(*existing, std::move(child));
    else base.children.push_back(std::move(child));
  }
}

// read() and expand() call each other: read() parses one template and expands it, and expand()
// reads the template that an element reuses.
struct TemplateReader {
  std::vector<std::string>& files;
  std::vector<std::string> open; // paths of the templates being read, outermost first

  std::optional<Element> read(const std::string& path) {
    const auto found = definedTemplates().find(path);
    // Added before reading, so the list also names a file that turns out to be missing. A template
    // reused twice is listed twice.
    if (found == definedTemplates().end()) files.push_back(templateFile(path));
    std::optional<Element> element =
        found != definedTemplates().end() ? parse(path, found->second) : readXmlFile(templateFile(path), "template");
    if (!element) return element;
    // The path is open only while its content is expanded. This catches cycles but lets siblings
    // reuse the same template. If A reuses B and B reuses A, `open` is A, B when A comes up again.
    open.push_back(path);
    expand(*element);
    open.pop_back();
    return element;
  }

  void expand(Element& element) {
    // Children are expanded first and read() returns an expanded base, so the merge below works on
    // resolved elements on both sides. After an error, the element stays as written, without the
    // attribute taken here.
    for (Element& child : element.children) expand(child);
    std::string path = element.take("use");
    if (path.empty()) path = element.take("extends");
    if (path.empty()) return;
    if (std::find(open.begin(), open.end(), path) != open.end() || open.size() >= kMaxDepth)
      return contentError(element.location, "template reuses itself: " + path);
    std::optional<Element> base = read(path);
    if (!base) return contentError(element.location, "template to reuse not found: " + path);
    mergeElement(*base, std::move(element));
    element = std::move(*base);
  }
};

// Reports unknown colours in styles. This check is needed because elements ignore style attributes that they don't
// know, without an error.
void checkColors(const Element::Attribute& value) {
  const std::string_view name = value.name;
  const bool onlyColors = name == "fill" || name == "color";
  if (!onlyColors && name != "border" && name != "outline" && name != "shadow") return;
  const std::vector<std::string_view> parts = words(value.value);
  // For border, outline and shadow only the last word is checked: "2 gold" starts at index 1. The
  // test for an empty list keeps size() - 1 from wrapping around.
  for (std::size_t i = onlyColors || parts.empty() ? 0 : parts.size() - 1; i < parts.size(); ++i)
    if (!colorOf(parts[i])) contentError(value.location, formatText("{0}: unknown color: {1}", name, parts[i]));
}

struct Styles {
  bool loaded = false;
  std::optional<std::string> definedXml;
  std::map<std::string, std::vector<Element::Attribute>, std::less<>> byName;
  std::map<std::string, vec4, std::less<>> colors;
};
Styles& styleCache() {
  static auto& styles = *new Styles;
  return styles;
}
Styles& styles() {
  Styles& styles = styleCache();
  // The flag is set before loading because checkColors() comes back here through colorOf() and
  // would otherwise recurse without end. That inner call sees only the colours read so far, so a
  // colour must be defined above the styles that use it. A failed load isn't repeated until
  // dropStyles().
  if (std::exchange(styles.loaded, true)) return styles;
  const std::optional<Element> root =
      styles.definedXml ? parse("styles", *styles.definedXml) : readXmlFile(stylesFile(), "style file");
  if (!root) return styles;
  for (Element element : root->children) {
    const std::string name = element.take("name");
    if (element.tag == "color") {
      const std::string value = element.take("value");
      if (const std::optional<vec4> color = colorOf(value)) styles.colors[name] = *color;
      else contentError(element.location, "invalid color: " + value);
    } else if (element.tag == "style") {
      const std::string base = element.take("extends");
      std::vector<Element::Attribute> values = std::move(element.attributes);
      for (const Element::Attribute& value : values) checkColors(value);
      const auto baseStyle = styles.byName.find(base);
      if (baseStyle != styles.byName.end()) {
        // Inherited values are copied in after the style's own, and only for names that it doesn't
        // set. Own fill="red" on a base with fill="blue" and border="2 gold" gives the red fill
        // and the border.
        for (const Element::Attribute& value : baseStyle->second)
          if (std::none_of(values.begin(), values.end(), [&](const auto& own) { return own.name == value.name; }))
            values.push_back(value);
      } else if (!base.empty()) {
        contentError(element.location, "extends an unknown style, which must be defined first: " + base);
      }
      styles.byName[name] = std::move(values);
    } else {
      contentError(element.location, "expected <color> or <style>, not: " + element.tag);
    }
  }
  return styles;
}

} // namespace

// The pointer is valid only until the attributes change.
const Element::Attribute* Element::find(std::string_view name) const {
  for (const Attribute& attribute : attributes)
    if (attribute.name == name) return &attribute;
  return nullptr;
}
// A missing attribute and an empty one both give an empty string.
std::string Element::take(std::string_view name) {
  for (auto i = attributes.begin(); i != attributes.end(); ++i) {
    if (i->name != name) continue;
    std::string value = std::move(i->value);
    attributes.erase(i);
    return value;
  }
  return {};
}
void Element::setAttribute(Attribute attribute) {
  for (Attribute& own : attributes)
    if (own.name == attribute.name) {
      own = std::move(attribute);
      return;
    }
  attributes.push_back(std::move(attribute));
}

void contentError(const SourceLocation& location, std::string_view text) {
  ++errorCount;
  log(Log::Error, location.file ? formatText("{0}:{1}: {2}", *location.file, location.line, text) : std::string(text));
}
int contentErrorCount() { return errorCount; }

// "Scenes/Town" becomes "scenes/Town.xml" and "Button" becomes "templates/Button.xml", both below
// the resource folder. The 7 is the length of "Scenes/".
std::string templateFile(const std::string& path) {
  const bool scene = path.starts_with("Scenes/");
  const std::string name = scene ? "scenes/" + path.substr(7) : "templates/" + path;
  return Resources::folder() + "/" + name + ".xml";
}
void defineTemplate(std::string path, std::string xml) { definedTemplates()[std::move(path)] = std::move(xml); }
bool isTemplateDefined(const std::string& path) { return definedTemplates().contains(path); }

std::optional<Element> readTemplate(const std::string& path, std::vector<std::string>& files) {
  return TemplateReader{files, {}}.read(path);
}

std::string stylesFile() { return Resources::folder() + "/styles.xml"; }
void defineStyles(std::string xml) {
  styleCache().definedXml = std::move(xml);
  dropStyles();
}
// Keeps definedXml, so the next load uses the same source. Pointers returned by styleOf() become
// invalid.
void dropStyles() {
  Styles& cache = styleCache();
  cache.loaded = false;
  cache.byName.clear();
  cache.colors.clear();
}
const std::vector<Element::Attribute>* styleOf(std::string_view name) {
  const auto found = styles().byName.find(name);
  return found == styles().byName.end() ? nullptr : &found->second;
}

std::optional<vec4> colorOf(std::string_view text) {
  if (!text.starts_with('#')) {
    const auto found = styles().colors.find(text);
    return found == styles().colors.end() ? std::nullopt : std::optional(found->second);
  }
  text.remove_prefix(1);
  const auto digit = [](char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    return c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
  };
  if (text.size() != 3 && text.size() != 6 && text.size() != 8) return std::nullopt;
  if (std::any_of(text.begin(), text.end(), [&](char c) { return digit(c) < 0; })) return std::nullopt;
  // With one digit per channel, `high` and `low` read the same digit: "#F80" gives 255, 136, 0,
  // the same as "#FF8800". Alpha keeps its initial 1 unless there are eight digits.
  const int width = text.size() == 3 ? 1 : 2;
  vec4 color(1);
  for (int i = 0; i < static_cast<int>(text.size()) / width; ++i) {
    const int high = digit(text[static_cast<std::size_t>(i * width)]);
    const int low = digit(text[static_cast<std::size_t>(i * width + width - 1)]);
    color[i] = static_cast<float>(high * 16 + low) / 255.0f;
  }
  return color;
}

} // namespace engine
