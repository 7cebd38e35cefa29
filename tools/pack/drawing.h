// SVG drawings of creatures and effects. Before rendering, groups can be hidden, and feet lifted for a walking
// animation.
#pragma once

#include "tools/pack/image.h"

#include <cairo.h>
#include <pugixml.hpp>

#include <memory>
#include <string>
#include <string_view>

namespace pack {

// Finds drawings by name: "slug" is content/art/slug.svg, "flat:broom" and "symbol:anvil" are in the installed icon
// sets.
class DrawingLibrary {
public:
  DrawingLibrary(std::filesystem::path art, std::filesystem::path iconFolder)
      : art_(std::move(art)), iconFolder_(std::move(iconFolder)) {}
  std::string svg(const std::string& name) const; // returns the SVG; throws ContentError if there is none
  bool has(const std::string& name) const;
  // Returns a text that changes whenever the drawing may have changed.
  std::string cacheKey(const std::string& name) const;

private:
  std::filesystem::path art_, iconFolder_;
};

class Drawing {
public:
  explicit Drawing(const std::string& svg);

  void show(std::string_view group, bool shown);
  // Shows the creature's open eyes (group "awake") instead of its sleepy ones (group "eyes").
  void openEyes();
  // Hides everything except this group.
  void showOnly(std::string_view group);
  // Lifts the two feet, by shares of the drawing's height. A group such as "feet" or "boots" contains the shapes of
  // both: first all shapes of one foot, then all of the other.
  void liftFeet(float first, float second);

  // Draws into the square from (0, 0) to (1, 1) in the context's coordinates.
  void draw(cairo_t* context) const;

private:
  pugi::xml_node group(std::string_view id) const;
  std::unique_ptr<pugi::xml_document> document_;
  float height_ = 1;
};

// A cairo surface that can be converted to an image.
class Canvas {
public:
  Canvas(int width, int height);
  ~Canvas();
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  operator cairo_t*() const { return context_; }
  cairo_surface_t* surface() const { return surface_; }
  Image image() const;

private:
  cairo_surface_t* surface_;
  cairo_t* context_;
};

} // namespace pack
