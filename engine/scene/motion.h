// Movement written into templates: nodes with key frames, and the node above them that plays them.
#pragma once

#include "engine/scene/behaviour.h"

#include <memory>

namespace engine {

// keys-pos, keys-turn, keys-scale, keys-opacity = "time:value time:value", straight between them.
struct Keyframes : Component {
  struct Key {
    float time;
    vec3 value;
  };
  struct Tracks {
    std::vector<Key> position, turn, scale, opacity;
  };
  std::shared_ptr<const Tracks> tracks;

  float length() const;
  void pose(float time) const;

  bool attribute(std::string_view name, std::string_view value) override;
  void copied(const Component& from) override { tracks = static_cast<const Keyframes&>(from).tracks; }
};

enum class Playing : uint8_t { Once, Loop };
NAMES(Playing, Once, Loop)

// play="once" or "loop" drives the keys of its node and of those below while it is shown: on game time in the world, on
// real time in windows, which also open while the game stands still.
struct Motion : Behaviour {
  static constexpr bool look = true;
  Playing play = Playing::Once;
  FIELDS(Motion, play)

  void rewind(); // to the first pose
  bool finished() const { return play == Playing::Once && time_ >= length_; }

  void attached() override;
  void update(float dt) override;

private:
  std::vector<Ref<Keyframes>> keyframes_;
  float time_ = 0, length_ = 0;
};

} // namespace engine
