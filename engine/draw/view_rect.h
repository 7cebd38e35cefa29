// What the cameras show, and the lights. For the renderer.
#pragma once

#include "engine/draw/draw_list.h"
#include "engine/draw/gpu.h"

namespace engine {

struct Camera;

ViewRect viewRectOf(const Camera& camera);
ViewRect uiViewRect();
void collectLights(LightSet& set);

} // namespace engine
