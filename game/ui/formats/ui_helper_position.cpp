// The function of UIHelper that finds a position for a popup.
#include "engine/ui/pointers.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"

using namespace engine;

vec3 UIHelper::touchPos2CanvasPos(vec2 touchPos, vec2 size, UILayer layer) {
  constexpr float kMargin = 10;
  const Node root = G::UIManager->GetLayerRect(layer);
  // full height, since a popup may extend up or down from its position
  const vec2 half = root.size() / 2.0f, extent{size.x / 2, size.y};
  vec2 position = screenToLocal(root, touchPos);
  for (int axis = 0; axis < 2; ++axis) {
    if (position[axis] + extent[axis] > half[axis]) position[axis] = half[axis] - extent[axis] - kMargin;
    if (position[axis] - extent[axis] < -half[axis]) position[axis] = extent[axis] - half[axis] + kMargin;
  }
  return root.toWorld(vec3(position, 0));
}
