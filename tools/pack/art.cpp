/*
 * Turns the atlas descriptions in art.xml into finished texture pages in two passes. The first
 * pass reads the descriptions into plans and queues one product per picture, which draws it into a
 * PNG in the cache with a small text file for its grid of cells. The second pass queues one
 * product per atlas, which packs those cached PNGs onto pages and writes a text list of their
 * places. The builder has to run between the passes, because an atlas depends on the digests and
 * files of its pictures. Queued work refers to the plans by reference, so they must stay in place
 * until the last run has ended.
 */
#include "tools/pack/art.h"

#include "tools/pack/sheets.h"
#include "tools/pack/tables.h"

#include <pugixml.hpp>

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <utility>

namespace pack {

namespace {

constexpr int kDrawingVersion = 6; // increase it when pictures are drawn differently
// Only the inputs of atlases contain this number, so raising it packs pages again without drawing
// pictures again. kDrawingVersion is in the inputs of both.
constexpr int kLayoutVersion = 2;  // increase it when pages are arranged differently
// Both sizes must be multiples of 4, because packing counts in blocks of 4 pixels.
constexpr int kPageSize = 2048,
              kSmallPageSize = 1024;  // pixels; small pictures get small pages, so that showing one loads less
constexpr float kPixelsPerUnit = 108; // about the resolution of a phone

// A picture that is drawn and put into an atlas.
struct PictureEntry {
  std::string name, group; // pictures of the same group are on the same pages, if possible
  // Everything that decides what the picture looks like. It is drawn again only if this text changes.
  std::string inputs;
  // Passed on as text to the atlas list without being parsed here, so they must keep their four
  // and two numbers.
  std::string border = "0 0 0 0", pivot = "0.5 0.5";
  // Tells the game how large to show the picture. It stays 1 for UI pictures, where a pixel is a
  // canvas unit.
  float pixelsPerUnit = 1;
  std::function<Sheet()> draw;
  // This and `file` stay empty until addPictures() sets them.
  std::string product; // name of the product in the builder
  // The finished picture.
  fs::path file;
};

// The order of the entries matters: it decides the order of the groups, and so which pictures come
// first on the pages.
struct AtlasPlan {
  std::string name;
  bool separatePages = false; // whether pictures of different groups never share a page
  std::vector<PictureEntry> entries;
};

// Reads up to the first word that is not a number, so "12 x 5" gives just 12. The fallback
// replaces the whole list, and only if no number was read; it does not fill up a short list.
std::vector<float> parseNumbers(const char* text, std::vector<float> fallback) {
  std::istringstream in(text);
  std::vector<float> values;
  for (float value; in >> value;) values.push_back(value);
  return values.empty() ? fallback : values;
}

std::vector<std::string> splitWords(const std::string& text) {
  std::istringstream in(text);
  std::vector<std::string> all;
  for (std::string word; in >> word;) all.push_back(word);
  return all;
}

// Parses the rims of a picture, from the inside out. Each has a width in world units and a colour: "0.05 #FFF6DC 0.01
// #000000".
std::vector<Rim> parseRims(const char* text, float pixelsPerUnit) {
  std::vector<Rim> all;
  const std::vector<std::string> parts = splitWords(text);
  // Takes the words in pairs and ignores a last word without a partner. At 108 pixels per unit,
  // "0.05 #FFF6DC" becomes a rim of 5.4 pixels. A width that is not a number throws, which read()
  // reports for the element.
  for (size_t i = 0; i + 1 < parts.size(); i += 2)
    all.push_back({std::stof(parts[i]) * pixelsPerUnit, parseColour(parts[i + 1])});
  return all;
}

// The raw format adds no indentation or line breaks, and the parser drops white space between
// elements by default. So laying out art.xml differently does not change the inputs of a picture,
// while changing an attribute does.
std::string toXmlText(pugi::xml_node node) {
  std::ostringstream text;
  node.print(text, "", pugi::format_raw);
  return text.str();
}

// Returns an SVG with a white symbol on a coloured disc, with a gold mark in its upper right corner if `corner` is
// true.
std::string makeDisc(const std::string& symbol, const std::string& colour, bool corner) {
  // The symbol must contain an <svg> element. It becomes a nested one, with its place and size
  // inserted right after the tag name. 19 + 62 + 19 = 100, so it is centred in the disc's view
  // box.
  const size_t open = symbol.find("<svg") + 4;
  std::string inner = symbol;
  inner.insert(open, " x=\"19\" y=\"19\" width=\"62\" height=\"62\"");
  std::string svg =
      "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 100 100\"><circle cx=\"50\" cy=\"50\" r=\"50\" fill=\"" +
      colour + "\"/><path d=\"M62 1.5A50 50 0 0 1 62 98.5 A60 60 0 0 0 62 1.5z\" fill=\"#1E1B33\" opacity=\"0.14\"/>" +
      inner;
  // SVG paints in document order, so the mark has to follow the symbol to lie on top of it.
  if (corner)
    svg += "<path d=\"M56 0.4A50 50 0 0 1 99.6 44Q70 30 56 0.4z\" fill=\"#FFD84A\" stroke=\"#1E1B33\" "
           "stroke-width=\"4\" "
           "stroke-linejoin=\"round\"/>";
  return svg + "</svg>";
}

} // namespace

struct Art::Impl {
  Builder& builder;
  DrawingLibrary drawings;
  // Filled by read() and not resized afterwards: the queued products hold references to these
  // plans and their entries, which growing a vector would invalidate.
  std::vector<AtlasPlan> atlases;

  void read();
  void readAtlas(pugi::xml_node node);
  void addCreature(AtlasPlan& atlas, pugi::xml_node node);
  void addHero(AtlasPlan& atlas, pugi::xml_node node);
  void addPicture(AtlasPlan& atlas, pugi::xml_node node);
  void addNumberGlyphs(AtlasPlan& atlas, pugi::xml_node node);
  void addIcons(AtlasPlan& atlas, pugi::xml_node node, const std::vector<Table>& tables);
  std::map<std::string, std::string> usedIcons(const std::string& atlas, const std::vector<Table>& tables) const;
  void writeAtlas(const AtlasPlan& atlas) const;
};

// Adds the sheets of a monster or summon: NAME_run, NAME_die and, if it has an attack animation, NAME_attack.
void Art::Impl::addCreature(AtlasPlan& atlas, pugi::xml_node node) {
  const std::string name = node.attribute("name").value(), drawing = node.attribute("drawing").value();
  const float size = node.attribute("size").as_float(1);
  // Contains the drawing itself besides the node, so that editing the SVG also causes the sheets
  // to be drawn again.
  const std::string svg = drawings.svg(drawing), inputs = toXmlText(node) + svg;
  // Large creatures need fewer pixels per unit. Death animations do, too, because they are short.
  const float density = size > 1.6f ? 0.72f * kPixelsPerUnit : kPixelsPerUnit;
  // A creature of size 2 has a density of 0.72 * 108 = 77.76 and so a box of 155 pixels; one of
  // size 1 has the full 108.
  CreatureDrawing run{svg, static_cast<int>(size * density), 1.3f, parseRims(node.attribute("rim").value(), density)};
  CreatureDrawing die = run;
  die.boxSize = static_cast<int>(run.boxSize * 0.75f);
  die.cellScale = 1.8f;
  // The rims are already in pixels, so they must shrink together with the box. Otherwise they
  // would look a third wider in the death animation.
  for (Rim& rim : die.rims) rim.width *= 0.75f;
  const std::string motion = node.attribute("motion").as_string("squash");
  const std::string attack = node.attribute("attack").value(), crumbs = node.attribute("crumbs").as_string("crumbs");
  const auto add = [&](const std::string& part, const CreatureDrawing& body, std::function<Sheet()> draw) {
    PictureEntry entry;
    entry.name = entry.group = name + part;
    entry.inputs = inputs + part;
    // One unit is the width of the body's box, not a world unit. This makes up for the different
    // resolutions: a running body of 155 pixels and a dying one of 116 both measure one unit, so
    // the creature does not change its size when it dies.
    entry.pixelsPerUnit = static_cast<float>(body.boxSize);
    entry.draw = std::move(draw);
    atlas.entries.push_back(std::move(entry));
  };
  const bool awake = node.attribute("awake").as_bool();
  // The outer lambda must copy what it uses, because the builder calls it long after this function
  // has returned. The inner one may refer to those copies.
  add("_run", run, [=] {
    return drawMotion(
        run, [&](int cell) { return runPose(motion, cell); }, awake);
  });
  if (!attack.empty())
    add("_attack", run, [=] {
      // The "swell" attack is drawn awake even if the creature is not marked so.
      return drawMotion(
          run, [&](int cell) { return attackPose(attack, cell); }, awake || attack == "swell");
    });
  add("_die", die, [=] { return drawDeath(die, crumbs); });
}

// Adds the sheets of a hero: front, side and back, standing and running. The node's attribute "sheets" can select some.
void Art::Impl::addHero(AtlasPlan& atlas, pugi::xml_node node) {
  const std::string name = node.attribute("name").value();
  // The default gives a box of 2.02 * 108 = 218 pixels.
  const float size = node.attribute("size").as_float(2.02f);
  const std::vector<std::string> sheetNames = splitWords(node.attribute("sheets").value());
  for (const char* view : {"front", "side", "back"}) {
    const std::string svg = drawings.svg("hero-" + name + "-" + view);
    const CreatureDrawing body{svg, static_cast<int>(size * kPixelsPerUnit), 1.12f,
                               parseRims(node.attribute("rim").value(), kPixelsPerUnit)};
    for (const bool runs : {false, true}) {
      const std::string sheet = std::string(view) + (runs ? "_run" : "_idle");
      // Without the attribute, all six sheets are made; "front_idle side_run" makes just these
      // two.
      if (!sheetNames.empty() && std::ranges::find(sheetNames, sheet) == sheetNames.end()) continue;
      PictureEntry entry;
      entry.name = entry.group = name + "_" + sheet;
      // The name is part of the inputs because standing and running sheets share the same node and
      // drawing.
      entry.inputs = toXmlText(node) + svg + entry.name;
      // Unlike a creature, a hero keeps real world units here: 218 pixels at 108 per unit show a
      // body about 2.02 units large.
      entry.pixelsPerUnit = kPixelsPerUnit;
      entry.draw = [=] { return drawMotion(body, [=](int cell) { return heroPose(runs, cell); }); };
      atlas.entries.push_back(std::move(entry));
    }
  }
}

void Art::Impl::addPicture(AtlasPlan& atlas, pugi::xml_node node) {
  PictureEntry entry;
  entry.name = node.attribute("name").value();
  // Without a "group", the picture forms a group of its own under its name.
  entry.group = node.attribute("group").as_string(entry.name.c_str());
  entry.inputs = toXmlText(node);
  Sequence sequence;
  for (const std::string& drawing : splitWords(node.attribute("drawing").as_string(entry.name.c_str()))) {
    sequence.drawings.push_back(drawings.svg(drawing));
    // Takes the drawing before the changes below. They depend only on attributes of the node,
    // whose text is in the inputs already.
    entry.inputs += sequence.drawings.back();
  }
  // "size" is in world units, "px" in pixels. Pictures for the UI have no "size": there, a pixel is one canvas unit.
  const std::vector<float> size = parseNumbers(node.attribute("size").value(), {});
  // An explicit "px" wins over the resolution that follows from "size". With neither, the picture
  // is 128 pixels wide.
  const std::vector<float> pixels =
      parseNumbers(node.attribute("px").value(), {size.empty() ? 128 : size[0] * kPixelsPerUnit});
  sequence.width = static_cast<int>(pixels[0]);
  // The height comes from the second number of "px", else from the proportions of "size", else it
  // equals the width. For size "2 1" without "px", the width is 216 and the height 1 * 216 / 2 =
  // 108.
  sequence.height = static_cast<int>(pixels.size() > 1 ? pixels[1]
                                     : size.size() > 1 ? size[1] * pixels[0] / size[0]
                                                       : pixels[0]);
  // Follows the real width, so a picture with size "2" and px "64" gets 32 pixels per unit and
  // still appears 2 units wide.
  entry.pixelsPerUnit = size.empty() ? 1 : pixels[0] / size[0];
  // An SVG keeps its proportions by default, which would leave empty bands in a picture of another
  // shape.
  if (sequence.width != sequence.height)
    for (std::string& svg : sequence.drawings) // stretches the drawing to the shape of the picture
      if (const size_t root = svg.find("<svg "); root != std::string::npos)
        svg.insert(root + 5, "preserveAspectRatio=\"none\" ");
  // Without "cells", there are as many cells as drawings.
  sequence.cells = node.attribute("cells").as_int(static_cast<int>(sequence.drawings.size()));
  sequence.scale = parseNumbers(node.attribute("scale").value(), {1});
  sequence.turn = parseNumbers(node.attribute("turn").value(), {0});
  sequence.alpha = parseNumbers(node.attribute("alpha").value(), {1});
  sequence.cellScale = node.attribute("room").as_float(1);
  // Needs the final pixelsPerUnit from above. For UI pictures it is 1, so their rims are given in
  // pixels.
  sequence.rims = parseRims(node.attribute("rim").value(), entry.pixelsPerUnit);
  entry.border = node.attribute("border").as_string("0 0 0 0");
  entry.pivot = node.attribute("pivot").as_string("0.5 0.5");
  if (node.attribute("awake").as_bool())
    for (std::string& svg : sequence.drawings) { // shows the open eyes instead of the sleepy ones
      // Looks for the hidden state only behind the "awake" mark, so that another hidden part
      // earlier in the drawing is not taken. A drawing that lacks one of the marks stays as it is.
      const size_t eyes = svg.find("id=\"eyes\""), awake = svg.find("display=\"none\"", svg.find("id=\"awake\""));
      if (eyes == std::string::npos || awake == std::string::npos) continue;
      // Removes the 14 characters of display="none". The sleepy eyes must come before the open
      // ones in the drawing: then this removal happens behind `eyes`, and that position is still
      // right for the insertion.
      svg.erase(awake, 14);
      svg.insert(eyes, "display=\"none\" ");
    }
  entry.draw = [=] { return drawSequence(sequence); };
  atlas.entries.push_back(std::move(entry));
}

void Art::Impl::addNumberGlyphs(AtlasPlan& atlas, pugi::xml_node node) {
  PictureEntry entry;
  entry.name = entry.group = node.attribute("name").value();
  const std::string font = node.attribute("font").value(), letters = node.attribute("letters").value(),
                    mark = drawings.svg(node.attribute("mark").value());
  const int cell = node.attribute("px").as_int(64);
  // Rim widths are fractions of the cell: 0.05 at 64 pixels gives 3.2 pixels. Only the first rim
  // is used.
  const std::vector<Rim> edge = parseRims(node.attribute("rim").value(), static_cast<float>(cell));
  entry.inputs = toXmlText(node) + mark;
  entry.pixelsPerUnit = static_cast<float>(cell);
  entry.draw = [=] { return drawGlyphs(letters, font, cell, edge.empty() ? Rim{} : edge[0], mark); };
  atlas.entries.push_back(std::move(entry));
}

// Returns the names of the atlas's pictures that templates use. For "Icon" and "IconPixel", also returns those that
// tables use. The mapped value is the type of the picture's skill class, which decides its background colour; empty if
// it has none.
std::map<std::string, std::string> Art::Impl::usedIcons(const std::string& atlas,
                                                        const std::vector<Table>& tables) const {
  // A map lists each picture once and sorted by name, so the order of the icons does not depend on
  // the order of tables and templates.
  std::map<std::string, std::string> used;
  const Table* classes = findTable(tables, "SkillClass");
  std::map<std::string, std::string> classTypes;
  if (classes)
    for (const auto& row : classes->rows) classTypes[row.at("id")] = row.count("type") ? row.at("type") : "";
  // Atlases whose names do not start with "Icon" skip the tables and get their names from
  // templates alone.
  for (const Table& table : atlas.starts_with("Icon") ? tables : std::vector<Table>())
    for (const auto& row : table.rows) {
      const auto pixel = row.find("pixelAtlas");
      // A row belongs to "IconPixel" if its pixelAtlas is "true", and otherwise to the other icon
      // atlases. For such a pixel row, "Icon" compares true with false and skips it, while
      // "IconPixel" compares true with true and keeps it.
      const bool inOtherAtlas = (pixel != row.end() && pixel->second == "true") != (atlas == "IconPixel");
      if (inOtherAtlas) continue;
      for (const char* column : {"icon", "Icon", "UIIcon", "IconOpen", "IconClose"}) {
        const auto cell = row.find(column);
        if (cell == row.end() || cell->second.empty()) continue;
        // Looking the name up already registers the picture, even if no type is found for it
        // below.
        std::string& classType = used[cell->second];
        const auto skillClass = row.find("Class");
        // Only rows of SkillSelect give a type, and the first one that is not empty stays. A class
        // that is unknown gives an empty type.
        if (classType.empty() && table.name == "SkillSelect" && skillClass != row.end())
          classType = classTypes[skillClass->second];
      }
    }
  // The slash keeps similar names apart: "IconPixel/x" does not start with "Icon/".
  const std::string prefix = atlas + "/";
  for (const fs::path& file : filesBelow(builder.content / "templates", ".xml")) {
    pugi::xml_document document;
    document.load_file(file.c_str());
    // The search is used to walk the whole document: returning false for each node keeps it going
    // to the end.
    document.find_node([&](pugi::xml_node node) {
      const std::string sprite = node.attribute("sprite").value();
      // Adds the name with an empty type, or leaves the type that a table gave it.
      if (sprite.starts_with(prefix)) used[sprite.substr(prefix.size())];
      return false;
    });
  }
  return used;
}

void Art::Impl::addIcons(AtlasPlan& atlas, pugi::xml_node node, const std::vector<Table>& tables) {
  // Pictures that were described one by one take precedence over generated icons. This works only
  // for those that stand before the <icons> element, since later ones are not in the atlas yet.
  std::set<std::string> existing;
  for (const PictureEntry& entry : atlas.entries) existing.insert(entry.name);
  std::map<std::string, std::string> colours, coloursBySymbol;
  std::string neutralColour = "#8E84BC";
  for (pugi::xml_node disc : node.children("disc")) {
    const std::string colour = disc.attribute("colour").value(), type = disc.attribute("type").value();
    // A disc without a type sets the colour for symbols that match nothing else.
    if (type.empty()) neutralColour = colour;
    colours[type] = colour;
    for (const std::string& symbol : splitWords(disc.attribute("symbols").value())) coloursBySymbol[symbol] = colour;
  }
  const int pixels = node.attribute("px").as_int(128);
  for (const auto& [name, skillClassType] : usedIcons(atlas.name, tables)) {
    if (existing.count(name)) continue;
    PictureEntry entry;
    entry.name = name;
    // Icons share two large groups instead of having one each, so skills lie together on pages,
    // and so do items.
    entry.group = name.starts_with("g-") || name.starts_with("w-") ? "skills" : "items";
    Sequence sequence;
    sequence.width = sequence.height = pixels;
    try {
      if (name.starts_with("g-")) {
        const bool corner = name.ends_with("+");
        // Subtracts one more character if there is a plus at the end: "g-sword+" has 8 characters,
        // and 8 - 2 - 1 = 5 leaves "sword".
        const std::string symbol = name.substr(2, name.size() - 2 - corner);
        const auto symbolColour = coloursBySymbol.find(symbol);
        // A colour set for the symbol itself comes first, then that of the skill class's type,
        // then the neutral one.
        const std::string colour = symbolColour != coloursBySymbol.end() ? symbolColour->second
                                   : colours.count(skillClassType)       ? colours[skillClassType]
                                                                         : neutralColour;
        // The corner mark needs no place in the inputs, because it follows from the name, and each
        // name is its own product.
        entry.inputs = drawings.cacheKey("symbol:" + symbol) + colour;
        sequence.drawings = {makeDisc(drawings.svg("symbol:" + symbol), colour, corner)};
      } else {
        // Names with "w-" show the bare symbol without a disc. Others use the drawing of that name
        // if there is one, and else the "flat:" variant.
        const std::string drawing = name.starts_with("w-") ? "symbol:" + name.substr(2)
                                    : drawings.has(name)   ? name
                                                           : "flat:" + name;
        entry.inputs = drawings.cacheKey(drawing);
        sequence.drawings = {drawings.svg(drawing)};
        // Cuts off the wide borders that drawings of guns and heroes have for barrels and hats.
        sequence.trim = name.starts_with("gun-") || name.starts_with("hero-");
      }
    } catch (const ContentError& problem) {
      // Leaves out just this icon and goes on with the next. Exceptions of other types reach
      // read() and end the whole element.
      builder.reportError("atlas " + atlas.name + ": picture \"" + name + "\": " + problem.what());
      continue;
    }
    // The node's text is not in these inputs, so the size has to be added here. In return,
    // changing the colour of one disc leaves icons with other colours untouched.
    entry.inputs += std::to_string(pixels);
    entry.draw = [=] { return drawSequence(sequence); };
    atlas.entries.push_back(std::move(entry));
  }
}

void Art::Impl::read() {
  const fs::path file = builder.content / "art" / "art.xml";
  pugi::xml_document document;
  const pugi::xml_parse_result result = document.load_file(file.c_str());
  // Without the description there is nothing to plan, so this ends the reading, whereas a mistake
  // in a single element is only reported below.
  if (!result) throw ContentError(file.string() + ": " + result.description());
  const std::vector<Table> tables = readTables(builder.content / "tables");
  for (pugi::xml_node node : document.document_element().children("atlas")) {
    AtlasPlan atlas;
    atlas.name = node.attribute("name").value();
    atlas.separatePages = node.attribute("apart").as_bool();
    for (pugi::xml_node child : node.children()) {
      const std::string element = child.name();
      try {
        if (element == "creature") addCreature(atlas, child);
        else if (element == "hero") addHero(atlas, child);
        else if (element == "picture") addPicture(atlas, child);
        else if (element == "glyphs") addNumberGlyphs(atlas, child);
        else if (element == "icons") addIcons(atlas, child, tables);
        else if (child.type() == pugi::node_element) throw ContentError("unknown element <" + element + ">");
      } catch (const std::exception& error) {
        // Reporting instead of throwing lets one run show the mistakes of several elements.
        builder.reportError(file.string() + ": " + atlas.name + "/" + child.attribute("name").value() + ": " +
                            error.what());
      }
    }
    atlases.push_back(std::move(atlas));
  }
}

// Arranges the pictures on pages and writes the atlas. Groups stay together, so that a battle loads only the pages of
// its own monsters.
void Art::Impl::writeAtlas(const AtlasPlan& atlas) const {
  struct PlacedPicture {
    const PictureEntry* entry;
    Image image;
    // The place is in pixels; the page and position stay 0 until the packing below.
    int columns, rows, page, x, y;
  };
  std::vector<PlacedPicture> all;
  for (const PictureEntry& entry : atlas.entries) {
    if (!fs::exists(entry.file)) continue; // its error is already reported
    const std::string text = readFile(entry.file.string() + ".txt");
    const std::vector<float> grid = parseNumbers(text.c_str(), {1, 1});
    all.push_back({&entry, readPng(entry.file), static_cast<int>(grid[0]), static_cast<int>(grid[1]), 0, 0, 0});
  }
  std::map<std::string, size_t> groups; // numbered in the order of their first pictures
  // The size is taken before the insertion, so the first group gets 0, and a known group keeps its
  // number. Groups b, a, b are numbered b = 0 and a = 1 and sorted to b, b, a. The loop below
  // relies on this, as it finds a group as a run of neighbours.
  for (const PlacedPicture& placed : all) groups.try_emplace(placed.entry->group, groups.size());
  std::ranges::stable_sort(all, {}, [&](const PlacedPicture& placed) { return groups[placed.entry->group]; });
  // The context keeps pointers into this vector, so it must live as long as the packing. The
  // packer wants at least as many nodes as the page is wide, which is at most 512 blocks.
  std::vector<stbrp_node> nodes(kPageSize);
  stbrp_context context;
  int page = 0;
  bool hasPage = false;
  for (size_t first = 0; first < all.size();) {
    size_t last = first;
    while (last < all.size() && all[last].entry->group == all[first].entry->group) ++last;
    // Small means that no side of any picture in the group exceeds 1024 / 4 = 256 pixels.
    const bool fitsSmallPage = std::all_of(all.begin() + first, all.begin() + last, [](const PlacedPicture& placed) {
      return std::max(placed.image.w, placed.image.h) <= kSmallPageSize / 4;
    });
    // Here the division by 4 turns pixels into blocks: a page is 256 or 512 blocks wide. The size
    // counts only if this group starts a page; on an open page, the group takes what room is left.
    const int side = (fitsSmallPage ? kSmallPageSize : kPageSize) / 4;
    std::vector<stbrp_rect> rects;
    // Rounds up to whole blocks, so 130 pixels take 33 blocks. The id is the index in `all`, which
    // finds the picture again after packing.
    for (size_t i = first; i < last; ++i)
      rects.push_back({static_cast<int>(i), (all[i].image.w + 3) / 4, (all[i].image.h + 3) / 4, 0, 0, 0});
    // First tries the open page, unless groups must stay apart or there is none yet. What does not
    // fit goes to new pages until nothing is left.
    for (bool newPage = atlas.separatePages || !hasPage; !rects.empty(); newPage = true) {
      if (newPage) {
        // Adds 0 for the very first page and 1 for each later one, so numbers start at 0 without
        // gaps.
        page += std::exchange(hasPage, true);
        stbrp_init_target(&context, side, side, nodes.data(), static_cast<int>(nodes.size()));
      }
      stbrp_pack_rects(&context, rects.data(), static_cast<int>(rects.size()));
      // Notes the place of each packed picture while removing it, so `rects` keeps only those that
      // need another page.
      const size_t placedCount = std::erase_if(rects, [&](const stbrp_rect& rect) {
        if (rect.was_packed) all[rect.id].page = page, all[rect.id].x = rect.x * 4, all[rect.id].y = rect.y * 4;
        return rect.was_packed != 0;
      });
      // If even an empty page takes nothing, further pages would not help, and the loop would
      // never end.
      if (newPage && placedCount == 0)
        throw ContentError("atlas " + atlas.name + ": " + all[rects[0].id].entry->name + " is larger than a page");
    }
    first = last;
  }
  std::ostringstream list;
  for (int number = 0; number <= page; ++number) {
    // An atlas without pictures still gets page 0, as an image of 4 by 4 pixels. Otherwise a page
    // is cut to the area in use: a single picture of 130 by 60 makes a page of that size.
    int width = 4, height = 4;
    for (const PlacedPicture& placed : all)
      if (placed.page == number)
        width = std::max(width, placed.x + placed.image.w), height = std::max(height, placed.y + placed.image.h);
    Image sheet(width, height);
    for (const PlacedPicture& placed : all)
      if (placed.page == number) paste(sheet, placed.image, placed.x, placed.y);
    fs::create_directories(builder.out / "atlas");
    writePng(builder.out / "atlas" / (atlas.name + "-" + std::to_string(number) + ".png"), sheet);
  }
  // Deletes pages left from an earlier build that had more. It stops at the first number without a
  // file, which is enough because pages are numbered without gaps.
  for (int oldPage = page + 1;
       fs::remove(builder.out / "atlas" / (atlas.name + "-" + std::to_string(oldPage) + ".png")); ++oldPage) {}
  for (const PlacedPicture& placed : all)
    list << placed.entry->name << ' ' << placed.page << ' ' << placed.x << ' ' << placed.y << ' ' << placed.image.w
         << ' ' << placed.image.h << ' ' << placed.columns << ' ' << placed.rows << ' ' << placed.entry->border << ' '
         << placed.entry->pivot << ' ' << placed.entry->pixelsPerUnit << '\n';
  // Written last, when the pages are in place, because this list is the output that stands for the
  // whole atlas in the builder.
  writeFile(builder.out / "atlas" / (atlas.name + ".atlas"), list.str());
}

// Queued products refer to this object's plans, so it must live until the builder has run them,
// and the builder must outlive it.
Art::Art(Builder& builder, const fs::path& iconFolder)
    : impl_(new Impl{builder, DrawingLibrary(builder.content / "art", iconFolder), {}}) {}
Art::~Art() = default;

// Call it once, before the first run: reading again would append to the plans and invalidate the
// references of queued products.
void Art::addPictures() {
  impl_->read();
  for (AtlasPlan& atlas : impl_->atlases)
    for (PictureEntry& entry : atlas.entries) {
      entry.product = "art/" + atlas.name + "/" + entry.name;
      entry.file = impl_->builder.cache / (entry.product + ".png");
      entry.inputs += std::to_string(kDrawingVersion);
      // Captures a reference, so the drawing starts only when the builder runs the product, and
      // the entry must not move before.
      impl_->builder.addProduct(entry.product, entry.inputs, {entry.file}, [&entry] {
        const Sheet sheet = entry.draw();
        fs::create_directories(entry.file.parent_path());
        writePng(entry.file, sheet.image);
        // Keeps the grid beside the picture, because writeAtlas() needs it even in a run where the
        // picture was not drawn again.
        writeFile(entry.file.string() + ".txt", std::to_string(sheet.columns) + " " + std::to_string(sheet.rows));
      });
    }
}

// Call it after the builder has run the pictures, since their digests are read right here and not
// when the atlas is built.
void Art::addAtlases() {
  for (const AtlasPlan& atlas : impl_->atlases) {
    std::string inputs =
        std::to_string(kDrawingVersion) + " " + std::to_string(kLayoutVersion) + (atlas.separatePages ? " apart" : "");
    // Uses the digests of the pictures that were drawn. A picture that fails now gets a digest once it succeeds, and
    // then the atlas is built again.
    for (const PictureEntry& entry : atlas.entries)
      inputs += entry.name + entry.group + impl_->builder.lastDigest(entry.product);
    // Only the list is named as output, because the number of pages is not known before packing.
    impl_->builder.addProduct("atlas-" + atlas.name, inputs, {impl_->builder.out / "atlas" / (atlas.name + ".atlas")},
                              [this, &atlas] { impl_->writeAtlas(atlas); });
  }
}

} // namespace pack
