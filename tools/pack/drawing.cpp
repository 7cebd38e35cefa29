/*
 * Finds SVG text by name, edits it as an XML tree and renders it with librsvg into a cairo
 * surface, whose pixels can be copied into an Image. The library returns either a file of its own
 * or an SVG wrapped around the body of an icon from a JSON set. Showing, hiding and lifting groups
 * changes only the tree; draw serialises the tree anew on each call, so these edits have to come
 * before it. Parsed icon sets are shared by all threads behind a lock.
 */
#include "tools/pack/drawing.h"

#include "tools/pack/builder.h"

#include <librsvg/rsvg.h>
#include <nlohmann/json.hpp>

#include <array>
#include <cstring>
#include <map>
#include <sstream>

namespace pack {

namespace {

using nlohmann::json;

// Icon sets are large, so each is loaded only once, when a drawing needs it.
const json& iconSet(const fs::path& file) {
  static std::mutex mutex;
  static std::map<fs::path, json> sets;
  // Held while parsing, so a second thread waits instead of loading the same file. The returned
  // reference can be read without the lock: a loaded set isn't changed again, and a map's elements
  // stay in place when others are added. If reading throws, the entry stays null and the next call
  // tries again.
  std::lock_guard lock(mutex);
  json& set = sets[file];
  if (set.is_null()) set = json::parse(readFile(file));
  return set;
}

struct Source {
  std::string set, name; // `set` is the name of an icon set, or empty for the drawings in content/art
};

// "flat:broom" becomes {"fluent-emoji-flat", "broom"}, and "slug" becomes {"", "slug"}. Any other
// prefix throws.
Source parseSource(const std::string& name) {
  const size_t colon = name.find(':');
  if (colon == std::string::npos) return {"", name};
  const std::string kind = name.substr(0, colon);
  if (kind != "flat" && kind != "symbol")
    throw ContentError("\"" + name + "\": icons are named flat:NAME or symbol:NAME");
  return {kind == "flat" ? "fluent-emoji-flat" : "game-icons", name.substr(colon + 1)};
}

} // namespace

std::string DrawingLibrary::svg(const std::string& name) const {
  const Source origin = parseSource(name);
  if (origin.set.empty()) return readFile(art_ / (origin.name + ".svg"));
  const json& set = iconSet(iconFolder_ / origin.set / "icons.json");
  std::string icon = origin.name;
  // An alias is followed for one step, so its parent has to be an icon itself.
  if (!set["icons"].contains(icon) && set.contains("aliases") && set["aliases"].contains(icon))
    icon = set["aliases"][icon]["parent"];
  if (!set["icons"].contains(icon))
    throw ContentError("the icon set " + origin.set + " has no \"" + origin.name + "\"");
  const json& entry = set["icons"][icon];
  // The icon's own size comes first, then that of the set, then 16.
  const int width = entry.value("width", set.value("width", 16)),
            height = entry.value("height", set.value("height", 16));
  std::ostringstream svg;
  // The icon's body has no svg element around it. The color attribute makes shapes that are
  // painted with currentColor white.
  svg << "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\" viewBox=\"0 0 "
      << width << ' ' << height << "\" color=\"#FFF\">" << entry["body"].get<std::string>() << "</svg>";
  return svg.str();
}

bool DrawingLibrary::has(const std::string& name) const {
  const Source origin = parseSource(name);
  if (origin.set.empty()) return fs::exists(art_ / (origin.name + ".svg"));
  const json& set = iconSet(iconFolder_ / origin.set / "icons.json");
  return set["icons"].contains(origin.name) || (set.contains("aliases") && set["aliases"].contains(origin.name));
}

std::string DrawingLibrary::cacheKey(const std::string& name) const {
  const Source origin = parseSource(name);
  // For an icon, the package.json of its set is enough, since it states the installed version; the
  // large icons.json isn't read.
  return origin.set.empty() ? readFile(art_ / (origin.name + ".svg"))
                            : readFile(iconFolder_ / origin.set / "package.json") + name;
}

Drawing::Drawing(const std::string& svg) : document_(std::make_unique<pugi::xml_document>()) {
  const pugi::xml_parse_result result = document_->load_buffer(svg.data(), svg.size());
  if (!result) throw ContentError(std::string("invalid SVG: ") + result.description());
  // The numbers have to be separated by white space, as in "0 0 64 64". Only the height is kept,
  // as the measure for liftFeet.
  std::istringstream box(document_->document_element().attribute("viewBox").value());
  float left, top, width;
  box >> left >> top >> width >> height_;
  if (!box || height_ <= 0) throw ContentError("the drawing has no viewBox");
}

pugi::xml_node Drawing::group(std::string_view id) const {
  return document_->find_node([&](pugi::xml_node node) { return id == node.attribute("id").value(); });
}

void Drawing::show(std::string_view id, bool shown) {
  pugi::xml_node node = group(id);
  if (!node) return;
  // Removed in both cases, so that repeated calls don't leave two display attributes.
  node.remove_attribute("display");
  if (!shown) node.append_attribute("display") = "none";
}

void Drawing::openEyes() {
  // A drawing without open eyes has to keep the ones it shows.
  if (!group("awake")) return;
  show("eyes", false);
  show("awake", true);
}

void Drawing::showOnly(std::string_view id) {
  const pugi::xml_node kept = group(id);
  // Climbs from the group to the root element and hides the siblings on each level. The ancestors
  // themselves must stay visible, because hiding one would hide the group with it.
  for (pugi::xml_node node = kept; node && node.parent() != *document_; node = node.parent())
    for (pugi::xml_node other : node.parent().children()) {
      // A defs element holds gradients and the like for other shapes to use, and draws nothing
      // itself.
      if (other == node || std::strcmp(other.name(), "defs") == 0) continue;
      other.remove_attribute("display");
      other.append_attribute("display") = "none";
    }
  // The group may have been hidden in the file. If it doesn't exist, the drawing becomes empty
  // instead of staying whole.
  show(id, static_cast<bool>(kept));
  if (!kept) document_->document_element().remove_children();
}

void Drawing::liftFeet(float first, float second) {
  // The first group found wins, so a creature with both boots and legs has only the boots lifted.
  for (const char* id : {"boots", "shoes", "slippers", "feet", "legs"}) {
    const pugi::xml_node feet = group(id);
    if (!feet) continue;
    const std::ptrdiff_t count = std::distance(feet.begin(), feet.end());
    std::ptrdiff_t i = 0;
    for (pugi::xml_node part : feet.children()) {
      // Of 4 parts, 0 and 1 belong to the first foot, 2 and 3 to the second. With an odd number
      // the middle part goes to the second.
      const float lift = (i++ < count / 2 ? first : second) * height_;
      if (part.attribute("transform") || lift == 0) continue;
      // The y axis of SVG points down, so a lift is negative: 0.05 of a height of 64 moves the
      // part by -3.2. Parts with a transform of their own keep it and stay where they are.
      part.append_attribute("transform") = ("translate(0 " + std::to_string(-lift) + ")").c_str();
    }
    return;
  }
}

void Drawing::draw(cairo_t* context) const {
  std::ostringstream svg;
  document_->save(svg, "", pugi::format_raw);
  const std::string text = svg.str();
  GError* error = nullptr;
  RsvgHandle* handle = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error);
  // The viewport is the unit square; the context's matrix, set by the caller, decides the size in
  // pixels.
  const RsvgRectangle square{0, 0, 1, 1};
  if (handle) rsvg_handle_render_document(handle, context, &square, &error);
  if (handle) g_object_unref(handle);
  if (!error) return;
  // Copied first, because g_error_free releases the message.
  const std::string errorMessage = error->message;
  g_error_free(error);
  throw ContentError("this drawing cannot be drawn: " + errorMessage);
}

Canvas::Canvas(int width, int height)
    : surface_(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)), context_(cairo_create(surface_)) {}

Canvas::~Canvas() {
  cairo_destroy(context_);
  cairo_surface_destroy(surface_);
}

Image Canvas::image() const {
  // Makes cairo finish pending drawing before its memory is read.
  cairo_surface_flush(surface_);
  Image image(cairo_image_surface_get_width(surface_), cairo_image_surface_get_height(surface_));
  const unsigned char* data = cairo_image_surface_get_data(surface_);
  const int stride = cairo_image_surface_get_stride(surface_);
  for (int y = 0; y < image.h; ++y)
    for (int x = 0; x < image.w; ++x) {
      uint32_t pixel;
      // Cairo stores a pixel as one native 32-bit number, 0xAARRGGBB, so shifting works with
      // either byte order. Channels 0 to 3 are shifted by 16, 8, 0 and 24. Both formats are
      // premultiplied, so the values need no conversion. Rows are found by the stride because they
      // may be padded.
      std::memcpy(&pixel, data + y * stride + x * 4, 4);
      uint8_t* to = image.at(x, y);
      for (int channel = 0; channel < 4; ++channel)
        to[channel] = static_cast<uint8_t>(pixel >> (channel == 3 ? 24 : 16 - 8 * channel));
    }
  return image;
}

} // namespace pack
