// The way from the simulation to the views: systems compare what they would show with what was shown last and record
// the differences, which are applied once a frame.
#pragma once

#include "engine/ecs/transform.h"
#include "game/combat/presentation/view_scripts.h"
#include "game/combat/presentation/views.h"

#include <vector>

namespace Combat {

// The view of an entity, and what it was told last. It outlives the entity until the view has been given back.
struct HybridTransform {
  static constexpr bool outlives = true;

  Combat::View View;     // none: it could not be made
  vec3 TemplateScale{1}; // of the view by itself
  vec3 Pos_Prev{0};
  vec3 Scale_Prev{0};
  quat Rotation_Prev{0, 0, 0, 0};
};

// Where an entity is to be seen at this moment. Its depth follows from its kind and from how low it stands: the battle
// itself is flat.
WorldTransform GetViewTransform(World& world, Entity entity);

struct SetTransformData {
  Combat::View View;
  vec3 Pos{0};
  vec3 Scale{1};
  quat Rotation{0, 0, 0, 0}; // all zero: it keeps its own
};

struct SetMaterialData {
  Combat::View View;
  Prop Type{};
  vec4 Value{0};
};

struct SetMoveData {
  Combat::View View;
  vec3 FaceForward{0};
  float Speed = 0;
  bool InMove = false;
};

struct SetHybridEventData {
  Combat::View View;
  HybridEvent Event;
};

// On an entity of its own while a battle is shown. Within a frame views are given back first, then placed, tinted and
// set moving; what has happened to them comes last.
struct ViewObjectMgr {
  std::vector<View> Unregister;
  std::vector<SetTransformData> Transform;
  std::vector<SetMaterialData> Material;
  std::vector<SetMoveData> Move;
  std::vector<SetHybridEventData> Event;
};

} // namespace Combat
