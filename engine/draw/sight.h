// What the renderer asks of cameras and lights.
#pragma once

#include "engine/draw/brush.h"
#include "engine/draw/gpu.h"

namespace engine {

struct Camera;

Sight sightOf(const Camera& camera);
Sight uiSight();
void collectLights(LightSet& set);

} // namespace engine
