// Template files as elements: reading with the place of each line, reuse of other templates, styles.
#pragma once

#include "engine/base/types.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct SourceLocation {
  std::shared_ptr<const std::string> file;
  int line = 0;
};

struct Element {
  struct Attribute {
    std::string name, value;
    SourceLocation location;
  };
  std::string tag;
  SourceLocation location;
  std::vector<Attribute> attributes;
  std::vector<Element> children;
  SourceLocation tagLocation = location; // elsewhere when it comes from what is reused

  const Attribute* find(std::string_view name) const;
  std::string take(std::string_view name); // its value; the attribute is gone afterwards
  void setAttribute(Attribute attribute);  // takes the place of one with that name
};

// "FILE:LINE: TEXT" in the log; counted, since content with such a line is refused.
void contentError(const SourceLocation& location, std::string_view text);
int contentErrors();

// The element of a template or scene with everything that it reuses; nothing when the file is missing or broken.
// Paths of the files that it was read from are added to `files`.
std::optional<Element> readTemplate(const std::string& path, std::vector<std::string>& files);
std::string templateFile(const std::string& path);      // where it lies on the disk
void defineTemplate(std::string path, std::string xml); // instead of a file
bool definedTemplate(const std::string& path);

// For kinds that stand for several nodes: `shape` rewrites the element before it is built.
bool registerTagExpander(std::string_view tag, void (*expand)(Element& element));

// Styles: named sets of attributes, from styles.xml.
void defineStyles(std::string xml); // instead of the file
std::string stylesFile();
void forgetStyles(); // they are read again when needed
// What the named style gives, its own values before those of the one it extends; null when there is none.
const std::vector<Element::Attribute>* styleOf(std::string_view name);
std::optional<vec4> colorOf(std::string_view text); // #RGB, #RRGGBB, #RRGGBBAA or a name from the styles

} // namespace engine
