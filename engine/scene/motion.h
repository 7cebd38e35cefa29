// Key frame animations, written in templates.
#pragma once

#include "engine/scene/behaviour.h"

#include <memory>

namespace engine {

// Key frames of a node, from the attributes keys-pos, keys-turn, keys-scale and keys-opacity. Each has the form
// "time:value time:value" with times in seconds, and is interpolated linearly.
struct Keyframes : Component {
  struct Key {
    float time;
    vec3 value;
  };
  struct Tracks {
    std::vector<Key> position, turn, scale, opacity; // `turn`: rotation in degrees
  };
  std::shared_ptr<const Tracks> tracks;

  float length() const;
  void applyPose(float time) const;

  bool attribute(std::string_view name, std::string_view value) override;
  void copied(const Component& from) override { tracks = static_cast<const Keyframes&>(from).tracks; }
};

enum class Playing : uint8_t { Once, Loop };
NAMES(Playing, Once, Loop)

// Plays the key frames of its node and all descendants while the node is shown. Added by the attribute play="once" or
// play="loop". Uses game time in the world. Uses real time in the UI, so that the UI stays animated while the game is
// paused.
struct Motion : Behaviour {
  static constexpr bool look = true; // cloneLook() copies the animation, too
  Playing play = Playing::Once;
  FIELDS(Motion, play)

  void rewind(); // shows the first pose again
  bool finished() const { return play == Playing::Once && time_ >= length_; }

  void attached() override;
  void update(float dt) override;

private:
  std::vector<Ref<Keyframes>> keyframes_;
  float time_ = 0, length_ = 0;
};

} // namespace engine
