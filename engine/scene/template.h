// Templates: XML files below content/templates whose path is the template's path, read once and then copied. Scenes
// are templates below content/scenes, named "Scenes/NAME".
//
// An element's attributes go to the class of its tag, then to the node, then to the first script with such a field.
// Those of a node: name active opacity hit opaque clip input depth layer pos turn scale, and for rectangles at x y w h
// pad anchors pivot limit free. An inset or size that is missing follows the parent or the content. `pad` sets an
// element in from its parent's sides, `inner` its children from its own. Further ones:
//
//   <box script="Door Lamp" style="green" use="UI/Comps/Icon" play="loop" keys-pos="0:0 1:5"/>
//   <button lay="row" gap="12" align="c"/>                 any element lays out its children: row, column or grid
//   <image w="860" lay="column" inner="48" gap="32">       as high as its children, but for those with free="yes":
//                                                          they stand where they say; at="top" is as wide as the room
//   <text limit="820 0"/>                                  as wide as its words, up to 820
//   <scroll dir="h" lay="grid" cell="100 100" drag="no"/>  its children lie in "Viewport/Content", or with
//                                                          content="Grid" in "Viewport/Grid"
//   <input hint="Name" numbers="yes" most="12"/>           shows its text in the child "Text"
//   <toggle on="yes"/>                                     shows the child "Mark" while it is on
//   <slider min="0" max="9" value="3"/>                    moves the children "Fill" and "Handle"
#pragma once

#include "engine/async/task.h"
#include "engine/scene/node.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Templates {
  static bool exists(std::string_view path);
  static Node prototype(std::string_view path); // what clones are copied from; stands outside the tree
  static std::vector<std::string> list();       // of all templates and scenes
  static void trim();                           // forgets all patterns: they are read again when needed

  // Text in place of a file, for tests and tools.
  static void define(std::string_view path, std::string_view xml);
  static void defineStyles(std::string_view xml);

  // Files written since they were read are read again for the next clone; the number of them. `watch` looks twice a
  // second.
  static int reloadChanged();
  static void watch();

  // Faults in content so far. Each was written to the log with file and line.
  static int errors();

private:
  static void forget(std::string_view path);
};

// Makes every child and component that it is asked for: run over the code that binds a window, `skeleton` then gives
// the template which that code expects.
Node makeRecorder();
std::string skeleton(Node recorded);

// Adds the scene's nodes; completes when their `start` has run.
Task<> openScene(std::string path);
// Destroys all top nodes that are not kept; completes when they are gone.
Task<> closeScene();

} // namespace engine
