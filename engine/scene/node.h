// The one tree of windows, views and effects. What stands below `world` is drawn by the battle camera, what stands
// below `ui` by the UI camera. A Node is a handle: dead ones test false, find nothing, and ignore every command.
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

// Axes and origin of a node in the space of the world (or of the UI).
struct Transform {
  vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin{0};

  vec3 point(vec3 p) const { return origin + x * p.x + y * p.y + z * p.z; }
  vec3 direction(vec3 d) const { return x * d.x + y * d.y + z * d.z; }
  vec3 inverse(vec3 p) const; // the point whose place p is; an axis of no length gives 0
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

enum class KeepTransform { Local, World }; // which place a node keeps when it changes its parent

struct Node {
  uint32_t index = 0, generation = 0;

  explicit operator bool() const;
  friend bool operator==(Node, Node) = default;

  // Life. A destroyed node stands until the frame's end, hidden when it is one of a row, column or grid; one that is
  // kept outlives its scene.
  void destroy() const;
  void keepAcrossScenes() const;
  Node clone(Node parent) const;     // deep, at its authored local place, with scripts
  Node cloneLook(Node parent) const; // without scripts

  const std::string& name() const;
  void setName(std::string_view name) const;
  std::string path() const; // from below the root, for messages
  int layer() const;        // kept for the game, never read
  void setLayer(int layer) const;

  // Tree
  Node parent() const;
  Node child(int i) const;
  Node firstChild() const;
  Node next() const; // the sibling drawn after this one
  int count() const;
  int siblingIndex() const; // its own number among its siblings
  bool below(Node ancestor) const;
  void setParent(Node parent, KeepTransform kept = KeepTransform::Local) const;
  void toFirst() const;
  void toLast() const;
  void setSiblingIndex(int i) const;
  void detachChildren() const; // the children stand below nothing afterwards: they rest, and no longer count

  // State. `active` is the node's own switch, `shown` asks for those of all above as well.
  bool active() const;
  void setActive(bool on) const;
  bool shown() const;

  // Place. Angles are degrees; a positive angle about z turns from +x toward +y. A negative x scale mirrors.
  vec3 localPosition() const;
  void setLocalPosition(vec3 position) const;
  quat localRotation() const;
  void setLocalRotation(quat rotation) const;
  vec3 localAngles() const;
  void setLocalAngles(vec3 degrees) const;
  void setAngleZ(float degrees) const; // about z alone
  vec3 localScale() const;
  void setLocalScale(vec3 scale) const;
  void setLocalScale(float scale) const { setLocalScale(vec3(scale)); }
  vec3 worldPosition() const;
  void setWorldPosition(vec3 position) const;
  quat worldRotation() const;
  void setWorldRotation(quat rotation) const;
  vec3 worldScale() const;
  void setWorldScale(vec3 scale) const;
  vec3 right() const; // its own +x as it points in the world, mirroring above it included
  vec3 up() const;
  vec3 toWorld(vec3 local) const;
  vec3 toLocal(vec3 world) const;
  const Transform& worldTransform() const;

  // Rectangle, for nodes placed in windows. Anchors are shares of the parent's rectangle, the pivot one of its own.
  bool hasRect() const;
  void addRect() const;
  vec2 anchorMin() const;
  vec2 anchorMax() const;
  void setAnchors(vec2 min, vec2 max) const; // leaves the anchored position and the size delta as they are
  vec2 pivot() const;
  void setPivot(vec2 pivot) const;
  vec2 anchoredPosition() const; // from the anchors' reference point to the pivot
  void setAnchoredPosition(vec2 position) const;
  vec2 sizeDelta() const;              // the size beyond that of the anchors' rectangle
  void setSizeDelta(vec2 delta) const; // a side whose size is changed by code no longer follows the content
  Insets insets() const;               // from the sides of the anchors' rectangle
  void setInsets(Insets insets) const;
  void setSize(vec2 size) const; // by whatever size delta gives it now
  vec2 size() const;             // as laid out
  // A side that follows the content grows up to the limit; 0 is none.
  void setSizeLimit(vec2 limit) const;
  // Outside the flow: the row, column or grid around it leaves it at its own place.
  bool ignoresLayout() const;
  void setIgnoresLayout(bool on) const;
  float width() const { return size().x; }
  float height() const { return size().y; }
  Rect rect() const; // in its own space, whose origin is the pivot

  // Group: multiplied down the tree. Opacity 0 keeps the place in a layout and all frames.
  float opacity() const;
  void setOpacity(float opacity) const;
  float shownOpacity() const;
  bool takesInput() const; // off: pointers fall through it and all below
  void setTakesInput(bool on) const;
  bool interactive() const; // off: controls below keep the pointer but do nothing
  void setInteractive(bool on) const;

  // Its rectangle stops pointers; without it they fall through to what lies behind.
  bool blocksInput() const;
  void setBlocksInput(bool on) const;
  // What stands below is cut off at its rectangle.
  bool clips() const;
  void setClips(bool on) const;
  // Nothing shines through its rectangle: what it covers wholly needs no drawing.
  bool opaque() const;
  void setOpaque(bool on) const;
  // Starts a part of a view that sorts on its own, at the view's z and this much more. In windows it sorts siblings:
  // what has less lies before the others, which have 0.
  std::optional<float> depth() const;
  void setDepth(std::optional<float> depth) const;

  // Search by exact names; inactive nodes are found too, "" is the node itself.
  Node find(std::string_view path) const;
  Node findDeep(std::string_view name) const; // each child is searched before its next sibling
  template<class T> Ref<T> find(std::string_view path) const;

  // Components; a derived class counts. Declared here, defined in behaviour.h.
  template<class T> Ref<T> get() const;
  template<class T> Ref<T> need() const;                                  // added when missing
  template<class T> Ref<T> add() const;                                   // its `created` has run on return
  template<class T> Ref<T> above() const;                                 // the nearest, on itself or a parent
  template<class T> Ref<T> below(bool hiddenToo = false) const;           // the first on itself or below
  template<class T> std::vector<Ref<T>> all(bool hiddenToo = true) const; // in tree order, itself first
};

inline constexpr Node world{1, 1};
inline constexpr Node ui{2, 1};

Node makeNode(std::string_view name, Node parent);
Node cloneTemplate(std::string_view templatePath, Node parent);
Node cloneTemplateLook(std::string_view templatePath, Node parent);

quat rotationZ(float degrees);         // about z
quat rotationFromAngles(vec3 degrees); // about z first, then x, then y
vec3 anglesOf(quat rotation);          // each from -180 to 180

} // namespace engine
