// One drawing as vectors: its groups can be hidden and its feet lifted before it is drawn.
#pragma once

#include "tools/pack/image.h"

#include <cairo.h>
#include <pugixml.hpp>

#include <memory>
#include <string>
#include <string_view>

namespace pack {

// Where drawings come from: "slug" is content/art/slug.svg, "flat:broom" and "symbol:anvil" stand in the icon sets.
class DrawingLibrary {
public:
  DrawingLibrary(std::filesystem::path art, std::filesystem::path icons)
      : art_(std::move(art)), icons_(std::move(icons)) {}
  std::string svg(const std::string& name) const; // as SVG; throws Problem when there is none
  bool has(const std::string& name) const;
  std::string cacheKey(const std::string& name) const; // changes when the drawing may have changed

private:
  std::filesystem::path art_, icons_;
};

class Drawing {
public:
  explicit Drawing(const std::string& svg);

  void show(std::string_view group, bool shown);
  // The wide-awake eyes in place of the sleepy ones.
  void openEyes();
  // Nothing but this group.
  void showOnly(std::string_view group);
  // Moves the first and the second half of the feet up, as shares of the drawing's height.
  void liftFeet(float first, float second);

  // Into the square from (0, 0) to (1, 1) of the context's space.
  void draw(cairo_t* to) const;

private:
  pugi::xml_node group(std::string_view id) const;
  std::unique_ptr<pugi::xml_document> document_;
  float height_ = 1;
};

// A surface to draw on that becomes a picture.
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
