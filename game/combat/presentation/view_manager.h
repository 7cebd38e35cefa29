// Passes data from the simulation to the views. Systems compare each entity with the values last sent to its view and
// record the differences, which are applied once a frame.
#pragma once

#include "engine/ecs/transform.h"
#include "game/combat/presentation/view_scripts.h"
#include "game/combat/presentation/views.h"

#include <vector>

namespace Combat {

// The view of an entity, and the values last sent to it. This component stays when the entity is destroyed, until the
// view has been returned to its pool.
struct HybridTransform {
  static constexpr bool outlives = true; // the component stays when its entity is destroyed

  Combat::View View;     // null if the view could not be created
  vec3 TemplateScale{1}; // scale of the view in its template
  vec3 Pos_Prev{0};
  vec3 Scale_Prev{0};
  quat Rotation_Prev{0, 0, 0, 0};
};

// Returns where an entity is displayed. The battle is two-dimensional: the depth depends on the type of the entity and
// on its position, so that creatures lower on the screen cover those above.
WorldTransform GetViewTransform(World& world, Entity entity);

// A recorded change of a view's position, size and rotation.
struct SetTransformData {
  Combat::View View;
  vec3 Pos{0};
  vec3 Scale{1};
  quat Rotation{0, 0, 0, 0}; // all zero: the view keeps its rotation
};

// A recorded change of one material property of a view.
struct SetMaterialData {
  Combat::View View;
  Prop Type{}; // the property
  vec4 Value{0};
};

// A recorded change of how a creature moves, which selects the animation of its view.
struct SetMoveData {
  Combat::View View;
  vec3 FaceForward{0};
  float Speed = 0;
  bool InMove = false;
};

// A recorded event for a view.
struct SetHybridEventData {
  Combat::View View;
  HybridEvent Event;
};

// Changes of the views that were recorded in this frame, applied in the order of the fields. A singleton on its own
// entity while a battle is displayed.
struct ViewObjectMgr {
  std::vector<View> RemovedViews; // views to return to their pool
  std::vector<SetTransformData> Transform;
  std::vector<SetMaterialData> Material;
  std::vector<SetMoveData> Move;
  std::vector<SetHybridEventData> Event;
};

} // namespace Combat
