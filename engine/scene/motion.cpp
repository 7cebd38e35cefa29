/*
 * Parses key frame attributes into tracks and plays them on nodes. Keyframes holds the tracks of
 * one node and can apply the pose for a given time. Motion collects the Keyframes of its node and
 * descendants when attached, advances one shared clock in update(), and applies that time to all
 * of them. Its length is that of the longest track, so shorter ones hold their last value
 * meanwhile.
 */
#include "engine/scene/motion.h"

#include "engine/base/text.h"
#include "engine/scene/loop.h"
#include "engine/scene/tree.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// Parses key frames: "0:1 2 0.5:3" is (1, 2, defaultZ) at 0 s and (3, 3, 3) at 0.5 s.
bool parseKeys(std::string_view text, float defaultZ, std::vector<Keyframes::Key>& keys) {
  int numberCount = 0;
  for (const std::string_view word : words(text)) {
    const std::size_t colon = word.find(':');
    if (colon != std::string_view::npos) {
      const std::optional<float> time = parseFloat(word.substr(0, colon));
      // Times may repeat but not decrease; valueAt() relies on this order. Two keys with the same
      // time make the value jump.
      if (!time || (!keys.empty() && *time < keys.back().time)) return false;
      keys.push_back({*time, vec3(0)});
      numberCount = 0;
    }
    const std::optional<float> number = parseFloat(colon == std::string_view::npos ? word : word.substr(colon + 1));
    if (!number || keys.empty() || numberCount == 3) return false;
    vec3& value = keys.back().value;
    // The first number fills all axes, the second sets y and resets z to the default, and the
    // third sets z. "0:1 2 3" goes through (1, 1, 1), (1, 2, defaultZ) and (1, 2, 3).
    if (numberCount == 0) value = vec3(*number);
    else value[numberCount] = *number;
    if (numberCount == 1) value.z = defaultZ;
    ++numberCount;
  }
  return !keys.empty();
}

// Needs at least one key. Times outside the keys give the first or last value.
vec3 valueAt(const std::vector<Keyframes::Key>& keys, float time) {
  std::size_t next = 0;
  while (next < keys.size() && keys[next].time <= time) ++next;
  if (next == 0) return keys.front().value;
  if (next == keys.size()) return keys.back().value;
  // Here a.time <= time < b.time, so the divisor is positive. Between 0 at 0 s and 10 at 2 s, time
  // 0.5 gives the factor 0.25 and the value 2.5.
  const Keyframes::Key &a = keys[next - 1], &b = keys[next];
  return glm::mix(a.value, b.value, (time - a.time) / (b.time - a.time));
}

} // namespace

bool Keyframes::attribute(std::string_view name, std::string_view value) {
  // Works on a copy, because components filled by copied() share the same tracks.
  auto changed = tracks ? std::make_shared<Tracks>(*tracks) : std::make_shared<Tracks>();
  std::vector<Key>* keys = name == "keys-pos"       ? &changed->position
                           : name == "keys-turn"    ? &changed->turn
                           : name == "keys-scale"   ? &changed->scale
                           : name == "keys-opacity" ? &changed->opacity
                                                    : nullptr;
  if (!keys) return false;
  keys->clear();
  if (!parseKeys(value, name == "keys-scale" ? 1 : 0, *keys)) {
    templateError(formatText("{0} needs \"time:value time:value\", not \"{1}\"", name, value));
    // Parsing may have stored some keys before it failed. The result is still true, since the
    // attribute itself is known.
    keys->clear();
  }
  tracks = std::move(changed);
  return true;
}

float Keyframes::length() const {
  float length = 0;
  if (tracks)
    for (const auto* keys : {&tracks->position, &tracks->turn, &tracks->scale, &tracks->opacity})
      if (!keys->empty()) length = std::max(length, keys->back().time);
  return length;
}

// A track without keys leaves that property of the node as it is.
void Keyframes::applyPose(float time) const {
  if (!tracks) return;
  if (!tracks->position.empty()) node.setLocalPosition(valueAt(tracks->position, time));
  if (!tracks->scale.empty()) node.setLocalScale(valueAt(tracks->scale, time));
  if (!tracks->opacity.empty()) node.setOpacity(valueAt(tracks->opacity, time).x);
  if (!tracks->turn.empty()) node.setAngleZ(valueAt(tracks->turn, time).z);
}

void Motion::attached() {
  keyframes_ = node.findAll<Keyframes>();
  for (const auto& keys : keyframes_) length_ = std::max(length_, keys->length());
  rewind();
}

void Motion::rewind() {
  time_ = 0;
  for (const auto& keys : keyframes_)
    if (keys) keys->applyPose(0);
}

void Motion::update(float dt) {
  // Without this test, a length of 0 would make fmod return NaN.
  if (finished() || length_ <= 0) return;
  time_ += tree[node.index].is(NodeData::InWorld) ? dt : Loop::realFrameTime();
  // With length 2, a step from 1.9 by 0.3 gives 0.2 when looping, so the overshoot isn't lost.
  // Playing once, it gives exactly 2: the last pose is applied, and finished() is true from then
  // on.
  time_ = play == Playing::Loop ? std::fmod(time_, length_) : std::min(time_, length_);
  for (const auto& keys : keyframes_)
    if (keys) keys->applyPose(time_);
}

} // namespace engine
