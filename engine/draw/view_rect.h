// What the renderer reads from cameras and lights: the visible areas, and the lights that are on.
#pragma once

#include "engine/draw/draw_list.h"
#include "engine/draw/gpu.h"

namespace engine {

struct Camera;

ViewRect viewRectOf(const Camera& camera);
ViewRect uiViewRect();
void collectLights(LightSet& set);

} // namespace engine
