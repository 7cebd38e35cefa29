// Where popups go.
#include "engine/ui/pointers.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"

using namespace engine;

vec3 UIHelper::touchPos2CanvasPos(vec2 touchPos, vec2 size, UILayer layer) {
  constexpr float kMargin = 10;
  const Node root = G::UIManager->GetLayerRect(layer);
  const vec2 half = root.size() / 2.0f, room{size.x / 2, size.y}; // a popup stands on its place or hangs from it
  vec2 place = screenToLocal(root, touchPos);
  for (int axis = 0; axis < 2; ++axis) {
    // With half = 500 and a popup 300 wide, room is 150: a touch at 400 would reach 550, so it
    // moves to 340. The lower edge is checked last and wins if the popup fits neither way.
    if (place[axis] + room[axis] > half[axis]) place[axis] = half[axis] - room[axis] - kMargin;
    if (place[axis] - room[axis] < -half[axis]) place[axis] = room[axis] - half[axis] + kMargin;
  }
  return root.toWorld(vec3(place, 0));
}
