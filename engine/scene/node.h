// The tree of all nodes. The battle camera draws the descendants of `world`, the UI camera those of `ui`. The children
// of these two roots are called top nodes.
//
// A Node is a handle. When its node has been destroyed, the handle converts to false, getters return defaults, and
// setters do nothing.
#pragma once

#include "engine/base/types.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Component;
template<class T> struct Ref;

// Axes and origin of a node in world space, or in the space of the UI.
struct Transform {
  vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin{0};

  vec3 point(vec3 p) const { return origin + x * p.x + y * p.y + z * p.z; }
  vec3 direction(vec3 d) const { return x * d.x + y * d.y + z * d.z; }
  vec3 inverse(vec3 p) const; // converts a world point to local space; an axis of length 0 gives 0
};

struct Rect {
  vec2 min{0}, max{0};

  vec2 size() const { return max - min; }
  vec2 centre() const { return (min + max) * 0.5f; }
  bool contains(vec2 p) const { return p.x >= min.x && p.y >= min.y && p.x < max.x && p.y < max.y; }
};

// Distances inwards from the sides of a rectangle.
struct Insets {
  float left = 0, top = 0, right = 0, bottom = 0;
  bool operator==(const Insets&) const = default;
};

enum class KeepTransform { Local, World }; // what stays unchanged when a node gets another parent

struct Node {
  uint32_t index = 0, generation = 0;

  explicit operator bool() const;
  friend bool operator==(Node, Node) = default;

  // Lifetime. `destroy` takes effect at the end of the frame, but a child of a row, column or grid is hidden
  // immediately. `keepAcrossScenes` makes the node a top node that closeScene() does not destroy.
  void destroy() const;
  void keepAcrossScenes() const;
  Node clone(Node parent) const;     // with descendants and scripts; same local transform
  Node cloneLook(Node parent) const; // without scripts

  const std::string& name() const;
  void setName(std::string_view name) const;
  std::string path() const; // for messages: names below the root, separated by "/"
  int layer() const;        // stored for the game; the engine ignores it
  void setLayer(int layer) const;

  // Tree
  Node parent() const;
  Node child(int i) const;
  Node firstChild() const;
  Node next() const; // the sibling drawn after this one
  int childCount() const;
  int siblingIndex() const;
  bool isBelow(Node ancestor) const; // whether the node is a descendant of `ancestor`
  void setParent(Node parent, KeepTransform kept = KeepTransform::Local) const;
  // Change the order of siblings. Later ones are drawn in front of earlier ones.
  void toFirst() const;
  void toLast() const;
  void setSiblingIndex(int i) const;
  // Removes all children from the tree without destroying them. They are hidden and their scripts pause.
  void detachChildren() const;

  // State. A node is shown if the node itself and all its ancestors are active.
  bool active() const;
  void setActive(bool on) const;
  bool shown() const;

  // Transform. Angles are in degrees; a positive angle about z turns from +x toward +y. A negative x scale mirrors.
  vec3 localPosition() const;
  void setLocalPosition(vec3 position) const;
  quat localRotation() const;
  void setLocalRotation(quat rotation) const;
  vec3 localAngles() const;
  void setLocalAngles(vec3 degrees) const;
  void setAngleZ(float degrees) const; // about z, without other rotation
  vec3 localScale() const;
  void setLocalScale(vec3 scale) const;
  void setLocalScale(float scale) const { setLocalScale(vec3(scale)); }
  vec3 worldPosition() const;
  void setWorldPosition(vec3 position) const;
  quat worldRotation() const;
  void setWorldRotation(quat rotation) const;
  vec3 worldScale() const;
  void setWorldScale(vec3 scale) const;
  // Returns the direction of the local +x axis in world space. Negative scales of ancestors reverse it; the node's own
  // scale does not.
  vec3 right() const;
  vec3 up() const;
  vec3 toWorld(vec3 local) const;
  vec3 toLocal(vec3 world) const;
  const Transform& worldTransform() const;

  // Rectangle, for nodes of the UI. Anchors are fractions of the parent's rectangle, the pivot is a fraction of the
  // node's own rectangle.
  bool hasRect() const;
  void addRect() const; // turns a node without a rectangle into one with a rectangle
  vec2 anchorMin() const;
  vec2 anchorMax() const;
  void setAnchors(vec2 min, vec2 max) const; // keeps the anchored position and the size delta
  vec2 pivot() const;
  void setPivot(vec2 pivot) const;
  vec2 anchoredPosition() const; // offset of the pivot from the anchors
  void setAnchoredPosition(vec2 position) const;
  vec2 sizeDelta() const;              // size minus the size between the anchors
  void setSizeDelta(vec2 delta) const; // turns off fitting to the content for each changed axis
  Insets insets() const;               // distances from the sides of the rectangle between the anchors
  void setInsets(Insets insets) const;
  void setSize(vec2 size) const; // changes the size delta so that the node has this size now
  vec2 size() const;
  // Sets the maximum width and height, which apply where the node is fitted to its content. 0: no limit.
  void setSizeLimit(vec2 limit) const;
  // If true, the row, column or grid around the node does not move it.
  bool ignoresLayout() const;
  void setIgnoresLayout(bool on) const;
  float width() const { return size().x; }
  float height() const { return size().y; }
  Rect rect() const; // in the node's own space, whose origin is the pivot

  // These properties also apply to all descendants. A node with opacity 0 keeps its space in a layout, and its scripts
  // keep running.
  float opacity() const;
  void setOpacity(float opacity) const;
  float shownOpacity() const; // product of the opacities of the node and all its ancestors
  bool takesInput() const;    // false: pointers pass through the node and its descendants
  void setTakesInput(bool on) const;
  bool interactive() const; // false: controls on the node and its descendants still block pointers, but don't react
  void setInteractive(bool on) const;

  // If true, the node's rectangle blocks pointers. Otherwise they reach the nodes behind it.
  bool blocksInput() const;
  void setBlocksInput(bool on) const;
  // If true, descendants are clipped to the node's rectangle.
  bool clips() const;
  void setClips(bool on) const;
  // If true, the node's rectangle is fully opaque, so the renderer may skip everything behind it.
  bool opaque() const;
  void setOpaque(bool on) const;
  // The depth controls the drawing order.
  //
  // In the world, top nodes with a larger z are drawn first, so they appear behind the others. Descendants are drawn
  // together with their top node. A descendant with a depth is sorted separately, by the top node's z plus its depth.
  //
  // In the UI, siblings with a lower depth are drawn in front. A node without a depth counts as 0.
  std::optional<float> depth() const;
  void setDepth(std::optional<float> depth) const;

  // Search by exact names, inactive nodes included. The path "A/B" finds child B of child A, "" the node itself.
  Node find(std::string_view path) const;
  Node findDeep(std::string_view name) const; // all descendants, depth first
  template<class T> Ref<T> find(std::string_view path) const;

  // Components; T may be a base class. `includeHidden` includes nodes that are not shown. Defined in behaviour.h.
  template<class T> Ref<T> get() const;
  template<class T> Ref<T> getOrAdd() const; // adds the component if it is missing
  template<class T> Ref<T> add() const;      // the component's hook `created` has run on return
  // Returns the nearest component of this class, on this node or an ancestor.
  template<class T> Ref<T> findAbove() const;
  // Returns the first component of this class, on this node or a descendant.
  template<class T> Ref<T> findBelow(bool includeHidden = false) const;
  // Returns all components of this class on the node and its descendants, in tree order.
  template<class T> std::vector<Ref<T>> findAll(bool includeHidden = true) const;
};

inline constexpr Node world{1, 1}; // root of the battle and other scenes
inline constexpr Node ui{2, 1};    // root of all windows

Node makeNode(std::string_view name, Node parent);
Node cloneTemplate(std::string_view templatePath, Node parent);
Node cloneTemplateLook(std::string_view templatePath, Node parent);

quat rotationZ(float degrees);         // a rotation about the z axis
quat rotationFromAngles(vec3 degrees); // about z first, then x, then y
vec3 anglesOf(quat rotation);          // in degrees, each from -180 to 180

} // namespace engine
