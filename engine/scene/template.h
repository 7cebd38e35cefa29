// Templates: XML files below content/templates, named by their path without extension. Each file is read once into a
// prototype, which is cloned for every use. Scenes are templates below content/scenes, named "Scenes/NAME".
//
// An attribute sets a field of the component that belongs to the element's tag. If that component has no such field,
// the attribute sets a property of the node. Otherwise it sets a field of the first script that has one. All nodes have
// these attributes:
//
//   name active opacity depth layer    as in Node
//   pos turn scale                     position, rotation in degrees, scale
//   hit="yes" input="no"               blocks pointers; lets them pass, also through all descendants
//   clip="yes" opaque="yes"            clips descendants; has no transparent parts, so what it covers is not drawn
//
// Nodes with a rectangle also have the following attributes. A node without a size is fitted to its content. A
// stretched node follows the size of its parent.
//
//   at="tr"                            corner or side of the parent; "top" also takes its width, "fill" its whole size
//   x y w h                            offset and size
//   pad="24"                           distance from the parent's sides, where stretched
//   anchors pivot limit free           see setAnchors, setPivot, setSizeLimit and setIgnoresLayout in Node
//
// More examples; `inner` is the padding around the children:
//
//   <box script="Door Lamp" style="green" use="UI/Comps/Icon" play="loop" keys-pos="0:0 1:5"/>
//   <button lay="row" gap="12" align="c"/>                 any element can lay out its children: row, column or grid
//   <image w="860" lay="column" inner="48" gap="32">       its height follows its children. free="yes" excludes a
//                                                          child, at="top" gives it the full width
//   <text limit="820 0"/>                                  its width follows the text, up to 820
//   <scroll dir="h" lay="grid" cell="100 100" drag="no"/>  its children go into the node "Viewport/Content", or into
//                                                          "Viewport/Grid" with content="Grid"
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
  static Node prototype(std::string_view path); // the nodes that clones are copied from; not part of the tree
  static std::vector<std::string> list();       // paths of all templates and scenes
  static void dropAll();                        // drops all prototypes; they are read again when needed

  // For tests and tools: uses the text instead of a file.
  static void define(std::string_view path, std::string_view xml);
  static void defineStyles(std::string_view xml);

  // Reloads files that have changed and returns their number. Existing clones stay as they are. `watch` calls this
  // function twice a second.
  static int reloadChanged();
  static void watch();

  // Number of errors in templates and styles so far. Each was logged with file and line.
  static int errorCount();

private:
  static void drop(std::string_view path);
};

// Help to write the template of a window whose code already exists. Pass the node from makeRecorder() to the window's
// code: the node creates each child and component that the code looks up. Then skeleton() returns these nodes as the
// XML text of a template.
Node makeRecorder();
std::string skeleton(Node recorded);

// Adds the nodes of a scene. Completes when their `start` hooks have run.
Task<> openScene(std::string path);
// Destroys all top nodes except kept ones. Completes when they are gone.
Task<> closeScene();

} // namespace engine
