// What the renderer asks of cameras and lights.
#pragma once

#include "engine/draw/draw_list.h"
#include "engine/draw/gpu.h"

namespace engine {

struct Camera;

ViewRect viewRectOf(const Camera& camera);
ViewRect uiViewRect();
void collectLights(LightSet& set);

} // namespace engine
