/*
 * Edits the node tree and computes sizes, transforms and opacities from the parent's values when
 * they are read. A typical setter resolves the handle, skips an equal value, stores the new one
 * and marks what depends on it as dirty; refresh() later does the calculation. Moves in the tree
 * run unlink(), link() and then, for a new parent, parentChanged(), which passes the inherited
 * flags down. structureChanged() notes what is drawn differently, and contentChanged() is told
 * when an arrangement or a fitted size may be affected. Searches walk the same sibling links and
 * compare name numbers.
 */
#include "engine/scene/node.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/scene/names.h"
#include "engine/scene/tree.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace engine {
namespace {

using Flag = NodeData::Flag;

// Returns the point of the parent that the anchored position is measured from, relative to the parent's pivot.
vec2 anchorReference(const NodeData& node, const NodeData* parent) {
  if (!parent) return vec2(0);
  const vec2 low{node.margin.left, node.margin.bottom}, high{node.margin.right, node.margin.top};
  // With a parent 200 wide, anchors 0 and 1, both pivots 0.5 and a left margin of 20, x is 200 * 0
  // + 20 * 0.5 = 10. That is the middle of the remaining space from 20 to 200, seen from the
  // parent's pivot at 100.
  return parent->size * (glm::mix(node.anchorMin, node.anchorMax, node.pivot) - parent->pivot) +
         low * (1.0f - node.pivot) - high * node.pivot;
}
// Returns the size of the rectangle between the anchors.
vec2 anchorRectSize(const NodeData& node, const NodeData* parent) {
  if (!parent) return vec2(0);
  // A parent 200 wide, anchors 0.25 and 0.75 and margins of 10 on both sides give 100 - 20 = 80.
  // With equal anchors the parent's size drops out.
  return parent->size * (node.anchorMax - node.anchorMin) -
         vec2(node.margin.left + node.margin.right, node.margin.top + node.margin.bottom);
}

// Returns a child's rotation as it appears below a parent with this scale. Negative scales mirror the rotation.
quat mirrored(quat turn, vec3 scale) {
  // Mirroring one axis reverses turns about the other two: with a scale of (-1, 1, 1), 30 degrees
  // about z become -30. Two negative axes, such as x and y, leave turns about the third unchanged.
  // Applying the function twice restores the rotation, which setWorldRotation() relies on.
  const bool x = scale.x < 0, y = scale.y < 0, z = scale.z < 0;
  if (y != z) turn.x = -turn.x;
  if (x != z) turn.y = -turn.y;
  if (x != y) turn.z = -turn.z;
  return turn;
}

// Lets getters read a destroyed node without a check of their own. Loops over parents and siblings
// rely on its links being 0.
const NodeData kMissingNode;
// Returns a default node if the node was destroyed.
const NodeData& read(Node node) {
  const NodeData* data = tree.get(node);
  return data ? *data : kMissingNode;
}
// The handle is checked first, because upToDate() gets only the index and can't tell a stale
// handle from a live one.
const NodeData& readUpToDate(Node node) { return tree.get(node) ? tree.upToDate(node.index) : kMissingNode; }

} // namespace

Node::operator bool() const { return tree.get(*this) != nullptr; }

void Tree::refresh(NodeData& data) {
  // The parent has to be up to date first, since its size, transform and opacity all enter the
  // results below.
  const NodeData* parent = data.parent ? &upToDate(data.parent) : nullptr;
  // For a node with a rectangle, x and y of the position are results, derived from anchors and
  // anchored position. Only z is kept as it was set.
  if (data.is(Flag::HasRect)) {
    data.size = anchorRectSize(data, parent) + data.sizeDelta;
    const vec2 localPosition = anchorReference(data, parent) + data.anchoredPosition;
    data.position.x = localPosition.x;
    data.position.y = localPosition.y;
  }
  const quat& q = data.rotation;
  Transform local;
  // A unit quaternion without x, y and z parts is no rotation, so the three multiplications can be
  // skipped.
  if (q.x == 0 && q.y == 0 && q.z == 0) {
    local.x = {data.scale.x, 0, 0};
    local.y = {0, data.scale.y, 0};
    local.z = {0, 0, data.scale.z};
  } else {
    local.x = q * vec3(data.scale.x, 0, 0);
    local.y = q * vec3(0, data.scale.y, 0);
    local.z = q * vec3(0, 0, data.scale.z);
  }
  local.origin = data.position;
  // The axes go through direction(), which leaves out the parent's origin; the node's origin needs
  // point(), which adds it.
  if (parent) {
    data.transform = {parent->transform.direction(local.x), parent->transform.direction(local.y),
                      parent->transform.direction(local.z), parent->transform.point(local.origin)};
    data.shownOpacity = parent->shownOpacity * data.opacity;
  } else {
    data.transform = local;
    data.shownOpacity = data.opacity;
  }
  // Both dirty flags must be cleared here, or the next change would stop at this node in
  // markTransformDirty() or markSizeDirty() and not reach its descendants.
  data.flags = (data.flags & ~(Flag::TransformDirty | Flag::SizeDirty)) | Flag::DrawDirty;
}

void Tree::markTransformDirty(uint32_t index) {
  NodeData& data = (*this)[index];
  // The descendants of a dirty node are dirty already, so the walk can stop. This holds because
  // refresh() brings the parent up to date before it clears the node's own flag.
  if (data.is(Flag::TransformDirty)) return;
  data.flags |= Flag::TransformDirty;
  for (uint32_t i = data.first; i; i = (*this)[i].next) markTransformDirty(i);
}

void Tree::markSizeDirty(uint32_t index) {
  NodeData& data = (*this)[index];
  if (data.is(Flag::SizeDirty)) return;
  // The origin of a rectangle depends on sizes as well, and so do the descendants' transforms, so
  // a dirty size implies a dirty transform.
  markTransformDirty(index);
  data.flags |= Flag::SizeDirty;
  // Texts that are as wide as their parent need new line breaks.
  const bool wrapsAtParentWidth = data.flags & (Flag::FitsWidth | Flag::FitsHeight) && data.anchorMin != data.anchorMax;
  if (data.is(Flag::IsContainer) || wrapsAtParentWidth) contentChanged(index);
  // Only children whose anchors lie apart take their size from this node. The others keep their
  // size and may merely move, which the dirty transform covers.
  for (uint32_t i = data.first; i; i = (*this)[i].next)
    if ((*this)[i].is(Flag::HasRect) && (*this)[i].anchorMin != (*this)[i].anchorMax) markSizeDirty(i);
}

// --- Names --------------------------------------------------------------------------------------------------------

const std::string& Node::name() const { return nameOf(read(*this).name); }
void Node::setName(std::string_view name) const {
  if (NodeData* data = tree.get(*this)) data->name = nameId(name);
}
// Puts each ancestor's name in front while it climbs, so B below A below `world` gives "A/B". A
// root or a destroyed node gives an empty string.
std::string Node::path() const {
  std::string path;
  for (Node node = *this; node && node != world && node != ui; node = node.parent())
    path = path.empty() ? node.name() : node.name() + "/" + path;
  return path;
}
int Node::layer() const { return read(*this).layer; }
void Node::setLayer(int layer) const {
  if (NodeData* data = tree.get(*this)) data->layer = layer;
}

// --- Tree ---------------------------------------------------------------------------------------------------------

Node Node::parent() const { return tree.handle(read(*this).parent); }
Node Node::firstChild() const { return tree.handle(read(*this).first); }
Node Node::next() const { return tree.handle(read(*this).next); }
int Node::childCount() const { return static_cast<int>(read(*this).count); }
Node Node::child(int i) const {
  const NodeData& data = read(*this);
  // The count bounds the walk below, so it can't run past the last sibling to index 0. For i = 2
  // it follows two links from the first child.
  if (i < 0 || i >= static_cast<int>(data.count)) return {};
  uint32_t index = data.first;
  for (; i > 0; --i) index = tree[index].next;
  return tree.handle(index);
}
int Node::siblingIndex() const {
  int result = 0;
  for (uint32_t i = read(*this).previous; i; i = tree[i].previous) ++result;
  return result;
}
// Starts at the parent, so a node is not below itself. The walk compares indices only; the final
// conversion rejects a stale handle whose index now belongs to another node.
bool Node::isBelow(Node ancestor) const {
  for (uint32_t i = read(*this).parent; i; i = tree[i].parent)
    if (i == ancestor.index) return static_cast<bool>(ancestor);
  return false;
}

void Tree::structureChanged(uint32_t index) {
  const NodeData& data = (*this)[index];
  // Tests the parent's flag and not the node's own, so that switching the node itself on or off is
  // still noted.
  if (!data.parent || !(*this)[data.parent].is(Flag::Shown)) return; // not visible
  uiChanges += data.is(Flag::InUi);
  // A full list stands for "all top nodes changed", as setSiblingIndex() uses it, so nothing more
  // needs to be added.
  if (!data.is(Flag::InWorld) || changedTopNodes.size() == kMaxChanged) return;
  while ((*this)[index].parent != world.index) index = (*this)[index].parent;
  // Compares with the last entry only. Repeated changes below one top node add it once, but
  // changes below A, B and A again give three entries.
  if (changedTopNodes.empty() || changedTopNodes.back() != index) changedTopNodes.push_back(index);
}

void Tree::unlink(uint32_t index) {
  NodeData& data = (*this)[index];
  if (!data.parent) return;
  NodeData& parent = (*this)[data.parent];
  (data.previous ? (*this)[data.previous].next : parent.first) = data.next;
  (data.next ? (*this)[data.next].previous : parent.last) = data.previous;
  --parent.count;
  // Must run before the parent link is cleared, because structureChanged() climbs from the node to
  // its top node and does nothing without a parent.
  structureChanged(index);
  contentChanged(data.parent);
  data.parent = data.previous = data.next = 0;
  // Otherwise the margin would go on shrinking and shifting the node below its next parent.
  data.margin = {};
}

// Expects a node that is not linked, and as `before` either a child of this parent or 0, which
// appends the node. Flags and dirty marks are not touched, so a new parent also requires
// parentChanged().
void Tree::link(uint32_t index, uint32_t parentIndex, uint32_t before) {
  NodeData& data = (*this)[index];
  NodeData& parent = (*this)[parentIndex];
  data.parent = parentIndex;
  data.next = before;
  // Has to be read before the last of the following assignments overwrites it with the new node.
  data.previous = before ? (*this)[before].previous : parent.last;
  (data.previous ? (*this)[data.previous].next : parent.first) = index;
  (before ? (*this)[before].previous : parent.last) = index;
  ++parent.count;
  contentChanged(parentIndex);
}

// Also runs for a node that has just lost its parent: the parent's flags then count as 0, so the
// node leaves both roots and is hidden.
void Tree::parentChanged(uint32_t index) {
  constexpr uint32_t kRootFlags = Flag::InUi | Flag::InWorld;
  const NodeData& data = (*this)[index];
  const uint32_t parentFlags = data.parent ? (*this)[data.parent].flags : 0;
  // A whole subtree shares these flags, so comparing its top node is enough to skip the walk when
  // a node moves within the same root.
  if ((data.flags ^ parentFlags) & kRootFlags) {
    const auto setRootFlags = [&](auto& self, uint32_t i) -> void {
      (*this)[i].flags = ((*this)[i].flags & ~kRootFlags) | (parentFlags & kRootFlags);
      for (uint32_t child = (*this)[i].first; child; child = (*this)[child].next) self(self, child);
    };
    setRootFlags(setRootFlags, index);
  }
  // Needs the new root flags, which decide whether the change counts for the UI or for a top node
  // of the world.
  structureChanged(index);
  markSizeDirty(index);
  // Comes last because it calls hooks of components, which then find links and flags already
  // updated.
  updateShown(index, parentFlags & Flag::Shown);
}

void Tree::updateShown(uint32_t index, bool parentShown) {
  NodeData& data = (*this)[index];
  const bool shown = parentShown && data.is(Flag::Active);
  // If nothing changes here, nothing changes below either. When a parent appears, for example, the
  // walk ends at a child that is itself inactive.
  if (shown == data.is(Flag::Shown)) return;
  data.set(Flag::Shown, shown);
  if (shown) contentChanged(index);
  // A separate loop, so that updateRunning() has been called for all components of the node before
  // the first shownChanged() hook runs.
  for (Component* c = data.components; c; c = c->next_) updateRunning(*c, shown);
  for (Component* c = data.components; c; c = c->next_)
    if (c->enabled_ && c->type_->hooks & ComponentClass::ShownChanged) c->shownChanged(shown);
  for (uint32_t i = data.first; i; i = (*this)[i].next) updateShown(i, shown);
}

std::vector<uint32_t> Tree::childrenByDepth(uint32_t parent) {
  std::vector<uint32_t> order;
  bool anyDepth = false;
  for (uint32_t i = (*this)[parent].first; i && !anyDepth; i = (*this)[i].next)
    anyDepth = (*this)[i].is(Flag::HasDepth);
  // An empty result tells the caller that no child has a depth and that the sibling order applies.
  if (!anyDepth) return order;
  for (uint32_t i = (*this)[parent].first; i; i = (*this)[i].next) order.push_back(i);
  // Larger depths come first and are thus drawn behind. The sort is stable, so equal depths keep
  // their sibling order: depths 2, none, 5, none give the third, first, second and fourth child.
  std::ranges::stable_sort(order, std::greater(), [&](uint32_t i) { return (*this)[i].depth; });
  return order;
}

void Node::setParent(Node parent, KeepTransform kept) const {
  NodeData* data = tree.get(*this);
  if (!data || *this == world || *this == ui) return;
  // Such a link would close a ring of parents, and the loops that climb to the root would never
  // end.
  if (parent == *this || parent.isBelow(*this)) {
    log(Log::Error, "a node can't become its own descendant: " + path());
    return;
  }
  // These depend on the old ancestors, so they must be read before the node is unlinked.
  const vec3 position = worldPosition(), scale = worldScale();
  const quat rotation = worldRotation();
  tree.unlink(index);
  // An empty or destroyed handle as parent leaves the node detached.
  if (parent) tree.link(index, parent.index, 0);
  tree.parentChanged(index);
  if (kept == KeepTransform::World) {
    // Rotation goes before scale, because setWorldScale() measures the ancestors' scale along the
    // axes that this node has by then.
    setWorldRotation(rotation);
    setWorldScale(scale);
    setWorldPosition(position);
  }
}

void Node::setSiblingIndex(int i) const {
  const uint32_t parent = read(*this).parent;
  if (!parent || i == siblingIndex()) return;
  tree.unlink(index);
  // The child is looked up after unlinking, so i is the final place: moving A to 1 in A, B, C
  // leaves B, C, finds C and gives B, A, C. Past the end, child() returns an empty handle with
  // index 0, and link() appends.
  tree.link(index, parent, tree.handle(parent).child(std::max(i, 0)).index);
  tree.structureChanged(index);
  // Marks all top nodes as changed, because the siblings have moved, too.
  if (parent == world.index) tree.changedTopNodes.assign(Tree::kMaxChanged, index);
}
void Node::toFirst() const { setSiblingIndex(0); }
void Node::toLast() const {
  const NodeData& data = read(*this);
  // The old count is always past the end once the node is unlinked, so the node is appended.
  if (data.next) setSiblingIndex(static_cast<int>(tree[data.parent].count));
}
void Node::detachChildren() const {
  while (const Node child = firstChild()) child.setParent({});
}

// --- State --------------------------------------------------------------------------------------------------------

bool Node::active() const { return read(*this).is(Flag::Active); }
bool Node::shown() const { return read(*this).is(Flag::Shown); }
void Node::setActive(bool on) const {
  NodeData* data = tree.get(*this);
  if (!data || data->is(Flag::Active) == on || *this == world || *this == ui) return;
  data->set(Flag::Active, on);
  // A detached node just stores the flag; parentChanged() takes it into account when the node gets
  // a parent.
  if (!data->parent) return;
  tree.structureChanged(index);
  tree.contentChanged(data->parent);
  tree.updateShown(index, tree[data->parent].is(Flag::Shown));
}

// Defines the getter and the setter of a flag.
#define VT_SWITCH(getter, setter, flag)                                                                                \
  bool Node::getter() const { return read(*this).is(flag); }                                                           \
  void Node::setter(bool on) const {                                                                                   \
    NodeData* data = tree.get(*this);                                                                                  \
    if (!data || data->is(flag) == on) return;                                                                         \
    data->set(flag, on);                                                                                               \
    tree.structureChanged(index);                                                                                      \
  }
// These setters change the flag on this node only and don't write anything to its descendants.
VT_SWITCH(takesInput, setTakesInput, Flag::TakesInput)
VT_SWITCH(interactive, setInteractive, Flag::Interactive)
VT_SWITCH(blocksInput, setBlocksInput, Flag::BlocksInput)
VT_SWITCH(clips, setClips, Flag::Clips)
VT_SWITCH(opaque, setOpaque, Flag::Opaque)
#undef VT_SWITCH

bool Node::ignoresLayout() const { return read(*this).is(Flag::IgnoresLayout); }
void Node::setIgnoresLayout(bool on) const {
  NodeData* data = tree.get(*this);
  if (!data || data->is(Flag::IgnoresLayout) == on) return;
  data->set(Flag::IgnoresLayout, on);
  if (data->parent) tree.contentChanged(data->parent);
}

std::optional<float> Node::depth() const {
  const NodeData& data = read(*this);
  return data.is(Flag::HasDepth) ? std::optional(data.depth) : std::nullopt;
}
void Node::setDepth(std::optional<float> depth) const {
  NodeData* data = tree.get(*this);
  if (!data) return;
  data->set(Flag::HasDepth, depth.has_value());
  // Storing 0 for "no depth" lets childrenByDepth() compare the field without looking at the flag.
  data->depth = depth.value_or(0);
  tree.structureChanged(index);
}

float Node::opacity() const { return read(*this).opacity; }
void Node::setOpacity(float opacity) const {
  NodeData* data = tree.get(*this);
  if (!data || data->opacity == opacity) return;
  data->opacity = opacity;
  // The shown opacity is computed together with the transform in refresh() and inherited in the
  // same way, so it shares the dirty flag.
  tree.markTransformDirty(index);
}
float Node::shownOpacity() const { return readUpToDate(*this).shownOpacity; }

// --- Transform ----------------------------------------------------------------------------------------------------

quat rotationZ(float degrees) {
  const float half = degrees * kToRadians * 0.5f;
  // The arguments are w, x, y and z. For 90 degrees, w and z are the cosine and sine of 45
  // degrees, both about 0.707.
  return quat(cosine(half), 0, 0, sine(half));
}
quat rotationFromAngles(vec3 degrees) {
  const vec3 half = degrees * (kToRadians * 0.5f);
  // The rightmost factor acts first, so the order of the product is the reverse of the order of
  // the turns.
  return quat(cosine(half.y), 0, sine(half.y), 0) * quat(cosine(half.x), sine(half.x), 0, 0) *
         quat(cosine(half.z), 0, 0, sine(half.z));
}
vec3 anglesOf(quat q) {
  const float sinX = 2 * (q.w * q.x - q.y * q.z);
  // Applies from about 89.74 degrees. The whole turn is then given to y, and z is returned as 0:
  // the angles (90, 30, 10) come back as (90, 20, 0), which is the same rotation.
  if (std::abs(sinX) > 0.99999f) // gimbal lock: y and z turn about the same axis
    return {std::copysign(90.0f, sinX), 2 * arcTangent(q.y, q.w) * kToDegrees, 0};
  return {arcSine(sinX) * kToDegrees,
          arcTangent(2 * (q.w * q.y + q.x * q.z), 1 - 2 * (q.x * q.x + q.y * q.y)) * kToDegrees,
          arcTangent(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.x * q.x + q.z * q.z)) * kToDegrees};
}

vec3 Node::localPosition() const {
  const NodeData& data = read(*this);
  // With a rectangle, the stored x and y may be outdated until refresh() has run; without one, the
  // position is exactly what was set.
  return data.is(Flag::HasRect) ? readUpToDate(*this).position : data.position;
}
void Node::setLocalPosition(vec3 position) const {
  NodeData* data = tree.get(*this);
  if (!data) return;
  if (data->is(Flag::HasRect)) {
    // Reverses the calculation in refresh(). The parent must be up to date, because its size
    // enters the reference point.
    const vec2 newAnchoredPosition =
        vec2(position) - anchorReference(*data, data->parent ? &tree.upToDate(data->parent) : nullptr);
    // Compares the anchored position, since x and y of the stored position may be outdated. z has
    // no anchored counterpart and is compared directly.
    if (newAnchoredPosition == data->anchoredPosition && position.z == data->position.z) return;
    data->anchoredPosition = newAnchoredPosition;
  } else if (position == data->position) {
    return;
  }
  data->position = position;
  tree.markTransformDirty(index);
}
quat Node::localRotation() const { return read(*this).rotation; }
void Node::setLocalRotation(quat rotation) const {
  NodeData* data = tree.get(*this);
  if (!data || data->rotation == rotation) return;
  data->rotation = rotation;
  tree.markTransformDirty(index);
}
vec3 Node::localAngles() const { return anglesOf(localRotation()); }
void Node::setLocalAngles(vec3 degrees) const { setLocalRotation(rotationFromAngles(degrees)); }
void Node::setAngleZ(float degrees) const { setLocalRotation(rotationZ(degrees)); }
vec3 Node::localScale() const { return read(*this).scale; }
void Node::setLocalScale(vec3 scale) const {
  NodeData* data = tree.get(*this);
  if (!data || data->scale == scale) return;
  data->scale = scale;
  tree.markTransformDirty(index);
}

const Transform& Node::worldTransform() const { return readUpToDate(*this).transform; }
vec3 Node::worldPosition() const { return worldTransform().origin; }
void Node::setWorldPosition(vec3 position) const {
  const Node parentNode = parent();
  setLocalPosition(parentNode ? parentNode.toLocal(position) : position);
}
// Combines the stored rotations instead of reading them from the transform, whose axes include
// scale and may have length 0. The node's own scale plays no part. An unrotated parent with scale
// (-1, 1, 1) turns a child's 30 degrees about z into -30.
quat Node::worldRotation() const {
  quat rotation = localRotation();
  for (uint32_t i = read(*this).parent; i; i = tree[i].parent)
    rotation = tree[i].rotation * mirrored(rotation, tree[i].scale);
  return rotation;
}
void Node::setWorldRotation(quat rotation) const {
  // Undoes worldRotation() from the root downwards: the recursion handles the ancestors above
  // first, then the conjugate removes this ancestor's rotation and mirrored() its reflection.
  const auto toLocal = [](auto& self, uint32_t i, quat turn) -> quat {
    if (!i) return turn;
    const NodeData& node = tree[i];
    return mirrored(glm::conjugate(node.rotation) * self(self, node.parent, turn), node.scale);
  };
  if (*this) setLocalRotation(toLocal(toLocal, read(*this).parent, rotation));
}
// Measures the transform's axes along the directions of worldRotation(), so a mirrored axis gives
// a negative value. Below a parent with scale (2, 1, 1), a child turned by 90 degrees about z gets
// (1, 2, 1).
vec3 Node::worldScale() const {
  const Transform& transform = worldTransform();
  const quat rotation = worldRotation();
  return {glm::dot(transform.x, rotation * vec3(1, 0, 0)), glm::dot(transform.y, rotation * vec3(0, 1, 0)),
          glm::dot(transform.z, rotation * vec3(0, 0, 1))};
}
void Node::setWorldScale(vec3 scale) const {
  if (!*this) return;
  // With a local scale of 1, the world scale is the ancestors' scale along this node's axes.
  setLocalScale(1.0f);
  const vec3 ancestorScale = worldScale();
  // Dividing is enough because each world scale is proportional to the local one: ancestors at 2
  // and a wanted 3 give 1.5. Where the ancestors' scale is 0 no local scale could help, and 0
  // avoids the division.
  setLocalScale({ancestorScale.x != 0 ? scale.x / ancestorScale.x : 0,
                 ancestorScale.y != 0 ? scale.y / ancestorScale.y : 0,
                 ancestorScale.z != 0 ? scale.z / ancestorScale.z : 0});
}
namespace {
// Uses only the signs of the ancestors' scales, so the direction keeps its length even below a
// scale of 0. For an unrotated node below an unrotated parent with scale (-2, 1, 1), +x becomes
// (-1, 0, 0).
vec3 worldAxis(Node node, vec3 direction) {
  direction = node.localRotation() * direction;
  for (uint32_t i = read(node).parent; i; i = tree[i].parent) {
    const vec3 scale = tree[i].scale;
    direction =
        tree[i].rotation * vec3(scale.x < 0 ? -direction.x : direction.x, scale.y < 0 ? -direction.y : direction.y,
                                scale.z < 0 ? -direction.z : direction.z);
  }
  return direction;
}
} // namespace
vec3 Node::right() const { return worldAxis(*this, {1, 0, 0}); }
vec3 Node::up() const { return worldAxis(*this, {0, 1, 0}); }
vec3 Node::toWorld(vec3 local) const { return worldTransform().point(local); }
vec3 Node::toLocal(vec3 point) const { return worldTransform().inverse(point); }

vec3 Transform::inverse(vec3 p) const {
  const vec3 d = p - origin;
  // Solves d = x * a + y * b + z * c by Cramer's rule, which also holds for axes that are not
  // perpendicular. With x = (2, 0, 0) and the other axes of length 1, the volume is 2, and d = (6,
  // 0, 0) gives a = 6 / 2 = 3.
  const vec3 yz = glm::cross(y, z);
  const float volume = glm::dot(x, yz);
  if (volume != 0) return vec3(glm::dot(d, yz), glm::dot(d, glm::cross(z, x)), glm::dot(d, glm::cross(x, y))) / volume;
  // The node is scaled to 0 along at least one axis: projects the point onto each of the others.
  const auto along = [&](const vec3& a) { return glm::dot(a, a) > 0 ? glm::dot(d, a) / glm::dot(a, a) : 0; };
  // With x of length 0, y = (0, 2, 0) and d = (3, 4, 0), the first value is 0 and the second 8 / 4
  // = 2.
  return {along(x), along(y), along(z)};
}

// --- Rectangle ----------------------------------------------------------------------------------------------------

bool Node::hasRect() const { return read(*this).is(Flag::HasRect); }
void Node::addRect() const {
  NodeData* data = tree.get(*this);
  if (!data || data->is(Flag::HasRect)) return;
  // Saved before the flag is set, because from then on refresh() derives x and y from the anchored
  // position. setLocalPosition() below chooses the anchored position that keeps the node in place.
  const vec3 position = data->position;
  data->flags |= Flag::HasRect;
  tree.markSizeDirty(index);
  setLocalPosition(position);
}
vec2 Node::anchorMin() const { return read(*this).anchorMin; }
vec2 Node::anchorMax() const { return read(*this).anchorMax; }
void Node::setAnchors(vec2 min, vec2 max) const {
  NodeData* data = tree.get(*this);
  if (!data || (data->anchorMin == min && data->anchorMax == max)) return;
  data->anchorMin = min;
  data->anchorMax = max;
  tree.markSizeDirty(index);
}
vec2 Node::pivot() const { return read(*this).pivot; }
void Node::setPivot(vec2 pivot) const {
  NodeData* data = tree.get(*this);
  if (!data || data->pivot == pivot) return;
  data->pivot = pivot;
  tree.markSizeDirty(index);
  // The children's positions are relative to the pivot.
  for (uint32_t i = data->first; i; i = tree[i].next) tree.markTransformDirty(i);
}
vec2 Node::anchoredPosition() const { return read(*this).anchoredPosition; }
void Node::setAnchoredPosition(vec2 position) const {
  NodeData* data = tree.get(*this);
  if (!data || data->anchoredPosition == position) return;
  data->anchoredPosition = position;
  tree.markTransformDirty(index);
}
vec2 Node::sizeDelta() const { return read(*this).sizeDelta; }
void Node::setSizeDelta(vec2 delta) const {
  NodeData* data = tree.get(*this);
  if (!data) return;
  // Has to compare with the old delta, so it comes before the new one is stored. An axis that
  // stays the same keeps its fitting.
  if (delta.x != data->sizeDelta.x) data->flags &= ~Flag::FitsWidth;
  if (delta.y != data->sizeDelta.y) data->flags &= ~Flag::FitsHeight;
  tree.setSizeDelta(index, delta);
}
// Leaves the fitting flags alone, unlike Node::setSizeDelta().
void Tree::setSizeDelta(uint32_t index, vec2 delta) {
  NodeData& data = (*this)[index];
  if (data.sizeDelta == delta) return;
  data.sizeDelta = delta;
  markSizeDirty(index);
  contentChanged(data.parent);
}
void Tree::setMargin(uint32_t index, Insets margin) {
  NodeData& data = (*this)[index];
  if (data.margin == margin) return;
  data.margin = margin;
  markSizeDirty(index);
}
void Node::setSizeLimit(vec2 limit) const {
  NodeData* data = tree.get(*this);
  if (!data || data->sizeLimit == limit) return;
  data->sizeLimit = limit;
  tree.contentChanged(index);
}
Insets Node::insets() const {
  const NodeData& data = read(*this);
  // Offsets of the lower left and upper right corner from the rectangle between the anchors. An
  // anchored position of 5, a delta of -30 and a pivot of 0.5 give 20 and -10, so the insets are
  // 20 on the left and 10 on the right.
  const vec2 low = data.anchoredPosition - data.sizeDelta * data.pivot, high = low + data.sizeDelta;
  return {low.x, -high.y, -high.x, low.y};
}
void Node::setInsets(Insets insets) const {
  const vec2 low{insets.left, insets.bottom}, high{-insets.right, -insets.top};
  // Reverses insets(): 20 on the left and 10 on the right give a delta of -30 and, with a pivot of
  // 0.5, an anchored position of 5. Fitting ends on each axis whose delta changes.
  setSizeDelta(high - low);
  setAnchoredPosition(low + (high - low) * pivot());
}
void Node::setSize(vec2 size) const {
  const NodeData& data = read(*this);
  // Between anchors 0 and 1 of a parent 200 wide, a size of 150 becomes a delta of -50. If the
  // parent later grows to 300, the node grows to 250.
  setSizeDelta(size - anchorRectSize(data, data.parent ? &tree.upToDate(data.parent) : nullptr));
}
vec2 Node::size() const { return readUpToDate(*this).size; }
Rect Node::rect() const {
  const NodeData& data = readUpToDate(*this);
  // A width of 100 with a pivot of 0.25 reaches from -25 to 75.
  const vec2 min = -data.size * data.pivot;
  return {min, min + data.size};
}

// --- Search -------------------------------------------------------------------------------------------------------

namespace {
// Returns the child of a recording node (see makeRecorder()) with this name. Creates it if it is missing.
uint32_t recordedChild(uint32_t index, std::string_view name) {
  for (uint32_t i = tree[index].first; i; i = tree[i].next)
    if (nameOf(tree[i].name) == name) return i;
  const Node child = makeNode(name, tree.handle(index));
  // The new child records as well, so the remaining parts of a path are created below it.
  tree[child.index].flags |= Flag::Recording;
  return child.index;
}
} // namespace

bool detail::isRecording(Node node) { return read(node).is(Flag::Recording); }

Node Node::find(std::string_view path) const {
  if (!*this) return {};
  uint32_t index = this->index;
  while (!path.empty()) {
    const std::size_t end = std::min(path.find('/'), path.size());
    const std::string_view part = path.substr(0, end);
    // Removes the slash too, except after the last part, which has none: "A/B" leaves "B", then
    // nothing.
    path.remove_prefix(std::min(end + 1, path.size()));
    if (tree[index].is(Flag::Recording)) {
      index = recordedChild(index, part);
      continue;
    }
    // An unknown name can't belong to any node, so the search ends without comparing. An empty
    // part, as in "A//B", also gives 0 and finds nothing.
    const uint32_t name = findNameId(part);
    // Takes the first child with the name and never goes back: if two are called A and only the
    // second has a child B, "A/B" is not found.
    index = name ? tree[index].first : 0;
    while (index && tree[index].name != name) index = tree[index].next;
    if (!index) return {};
  }
  return tree.handle(index);
}
Node Node::findDeep(std::string_view name) const {
  if (detail::isRecording(*this)) return find(name);
  const uint32_t id = findNameId(name);
  // Tests each child before its descendants, and those before the next sibling, so a deep match
  // below the first child wins over the second child.
  const auto search = [&](auto& self, uint32_t parent) -> uint32_t {
    for (uint32_t i = tree[parent].first; i; i = tree[i].next) {
      if (tree[i].name == id) return i;
      if (const uint32_t found = self(self, i)) return found;
    }
    return 0;
  };
  // The number 0 must be excluded, because nodes with an empty name carry it and would match.
  return *this && id ? tree.handle(search(search, index)) : Node{};
}

} // namespace engine
