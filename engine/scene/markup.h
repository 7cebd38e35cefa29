// Reads template and style files into elements. Resolves reused templates, and keeps file and line for error messages.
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
  // where the tag's name is written; in another file if the element reuses a template
  SourceLocation tagLocation = location;

  const Attribute* find(std::string_view name) const;
  std::string take(std::string_view name); // returns the value and removes the attribute
  void setAttribute(Attribute attribute);  // replaces an attribute of the same name
};

// Logs "FILE:LINE: TEXT" and counts the error. The content check fails if there are errors.
void contentError(const SourceLocation& location, std::string_view text);
int contentErrorCount();

// Reads a template or scene, including the templates that it reuses. Returns nullopt if the file is missing or invalid.
// Adds the paths of all files it reads to `files`.
std::optional<Element> readTemplate(const std::string& path, std::vector<std::string>& files);
std::string templateFile(const std::string& path);      // path of the template's file on the disk
void defineTemplate(std::string path, std::string xml); // `xml` is used instead of a file
bool isTemplateDefined(const std::string& path);

// Registers a function that rewrites each element with this tag before its nodes are created. Used for tags that create
// several nodes.
bool registerTagExpander(std::string_view tag, void (*expand)(Element& element));

// Styles: named sets of attributes, from styles.xml.
void defineStyles(std::string xml); // `xml` is used instead of the file
std::string stylesFile();
void dropStyles(); // drops the loaded styles; they are read again when needed
// Returns the attributes of a style: its own first, then those of the style it extends. Null if there is no such style.
const std::vector<Element::Attribute>* styleOf(std::string_view name);
std::optional<vec4> colorOf(std::string_view text); // #RGB, #RRGGBB, #RRGGBBAA or a name from the styles

} // namespace engine
